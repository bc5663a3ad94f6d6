#pragma once

#include <vector>

#include "api/yc_api.h"

namespace api {

// What ChartNodeAttr::firstLayer and nextLayer tell one by one, for callers in C++ that ask for
// each of many nodes. None for a node that isn't in the chart.
int getLayersOf(YcClientId, YcHandle chart, YcHandle node, std::vector<YcHandle>* layers);

}  // namespace api

#pragma once

#include "engine/core/chart/chart.h"

namespace api {

// Gives the client the link layouter that charts of this kind share, unless it has one.
void provideLinkLayouter(const engine::YcChart& chart);

}  // namespace api

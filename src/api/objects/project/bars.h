#pragma once

#include <span>
#include <vector>

#include "api/yc_api.h"
#include "vocabulary/marking.h"

// What bars are made of, for callers in C++ that ask for it, or set it, with each of many nodes.
namespace api {

// What ChartNodeAttr::firstLayer and nextLayer tell one by one. None for a node that isn't in the
// chart.
int getLayersOf(YcClientId, YcHandle chart, YcHandle node, std::vector<YcHandle>* layers);

// Gives a node's bar these layers, and tells whether others had to go for them. The node gets into
// the chart by it.
int setLayersOf(YcClientId, YcHandle chart, YcHandle node, std::span<const YcHandle> layers,
                bool* hadOthers);

// The same, with what else the chart has to know of a node before it can be placed. Overlap bars
// count it, until somebody excludes it again.
struct BarSetup {
  YcHandle calendar;
  vocabulary::BandMarking bandMarking;
  int32_t subRowCode;
  bool excludedFromOverlapBar;
  std::span<const YcHandle> layers;
};
int setUpBar(YcClientId, YcHandle chart, YcHandle node, const BarSetup&, bool* hadOtherLayers);

// What CurveOperation::addNodeBlock would add to a curve, apart from the value. A start of 0 is
// nothing.
struct BarBlock {
  uint32_t start = 0;
  uint32_t end = 0;
  YcHandle calendar = 0;
};
int getBlockOf(YcClientId, YcHandle chart, YcHandle node, YcHandle layer, BarBlock* block);

}  // namespace api

#pragma once

#include <span>
#include <vector>

#include "api/yc_api.h"
#include "vocabulary/marking.h"

namespace api {

// ycCreateNode, with the first reference.
int createHeldNode(YcClientId, YcHandle project, int32_t kind, YcHandle* node);

// What ChartNodeAttr::firstLayer and nextLayer tell one by one. None for a node that isn't in the
// chart.
int getLayersOf(YcClientId, YcHandle chart, YcHandle node, std::vector<YcHandle>* layers);
// ChartNodeAttr::layers. Tells whether others had to go for them.
int setLayersOf(YcClientId, YcHandle chart, YcHandle node, std::span<const YcHandle> layers,
                bool* hadOthers);

// What a chart has to know of a node before it can be placed: the attributes of these names.
struct BarSetup {
  YcHandle calendar;
  vocabulary::BandMarking bandMarking;
  int32_t subRowCode;
  bool excludedFromOverlapBar;
  std::span<const YcHandle> layers;
};
int setUpBar(YcClientId, YcHandle chart, YcHandle node, const BarSetup&, bool* hadOtherLayers);

// The number of its row; 0 while the chart doesn't show it.
int getRowOf(YcClientId, YcHandle chart, YcHandle node, int32_t* row);
// Puts its bar there, in the time column.
int placeInRow(YcClientId, YcHandle chart, YcHandle node, int32_t row);

// What CurveOperation::addNodeBlock would add to a curve, apart from the value. A start of 0 is
// nothing.
struct BarBlock {
  uint32_t start = 0;
  uint32_t end = 0;
  YcHandle calendar = 0;
};
int getBlockOf(YcClientId, YcHandle chart, YcHandle node, YcHandle layer, BarBlock* block);

// From the first to the last of the dates by which the layers of a bar are drawn. A start of 0
// without dates.
struct BarSpan {
  uint32_t start = 0;
  uint32_t end = 0;
  bool hasDuration = false;  // which goes before an end date, and isn't looked at here
};
int getSpansOf(YcClientId, YcHandle chart, std::span<const YcHandle> nodes,
               std::vector<BarSpan>* spans);

}  // namespace api

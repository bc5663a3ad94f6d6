#pragma once

#include <optional>

#include "app/engine_names.h"
#include "wrapper/core/object.h"

// What a view does with the histograms that it shows. Each function answers false, or nothing, for
// a histogram that is not in its pane.
namespace app {

class RyBarChart;
class RyBarView;
class RyCurve;
class RyHistogram;

// The rows of pixels in which a histogram is to be seen, both included.
struct HistogramInView {
  RyHistogram& histogram;
  int top;
  int bottom;
};
std::optional<HistogramInView> identifyHistogram(RyBarView& view, int y);
// At a row of pixels; beyond the scale, the value at its end.
double valueAtPixel(RyBarView& view, RyHistogram& histogram, int y);

// Where the scale of the first one that is shown begins, in world units. Nothing without any.
std::optional<int32_t> getFootOfHistograms(RyBarChart& chart);

// A place down the pane: 0 is its top, 1 its bottom. A value beyond the scale counts as that end.
bool scrollToValue(RyBarView& view, RyHistogram& histogram, int value, double place);

// Stretches the numeric scale until these values, with a gap of further ones above them, fill the
// pane as high as it is now. False also when the scale has none of them.
bool fitToValueRange(RyBarView& view, RyHistogram& histogram, int start, int end, int gap);

// Deletes the free point that lies nearest to a pixel of the histogram, up to five pixels to its
// left or right. Answers its time.
std::optional<uint32_t> deleteCurvePointByDV(RyBarView& view, RyHistogram& histogram,
                                             RyCurve& curve, Point pixel);

}  // namespace app

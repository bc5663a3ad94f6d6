#pragma once

namespace ui {

// The texts of the dialogs for histograms: headings, lists and messages.
enum HistogramText {
  kNumberFormats = 10501,
  kCurveTypes = 10581,
  kEditElement = 14630,
  kElements = 14633,
  kRemoveUsed = 14641,
};

}  // namespace ui

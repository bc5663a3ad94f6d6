#pragma once

namespace ui {

// The texts of the dialogs for histograms: headings, lists and messages.
enum HistogramText {
  kNumberFormats = 10501,
  kCurveTypes = 10581,
  kNoReference = 11322,
  kFlatline = 11329,
  kNotSpecified = 11335,
  kFont = 12017,
  kType = 12023,
  kMajorTicks = 12024,
  kMinorTicks = 12025,
  kLineType = 12031,
  kVisible = 12045,
  kStartValue = 12072,
  kEndValue = 12073,
  kMinimumWidth = 12079,
  kCalendar = 12084,
  kUnitLabel = 12089,
  kTickColor = 12100,
  kUnit = 12110,
  kLineColor = 12111,
  kNumberFormat = 12116,
  kCalendarGridsVisible = 12138,
  kLineGrids = 12140,
  kPattern = 12311,
  kSelected = 12313,
  kWidthPerUnit = 12314,
  kOverloadCalendar = 12315,
  kNumericalRibbon = 13272,
  kTextualRibbon = 13273,
  kEditElement = 14630,
  kElements = 14633,
  kRemoveUsed = 14641,
  kSource = 15495,
  kStackReference = 15497,
  kFillReference = 15498,
  kByDate = 15501,
  kByLayer = 15502,
  kByContainer = 15503,
  kViaApi = 15504,
  kSecondPattern = 15677,
  kSecondFillReference = 15678,
};

}  // namespace ui

#pragma once

namespace ui {

// The texts of the dialogs for scales: headings, lists and messages.
enum ScaleText {
  kTimeUnits = 10341,
  kTickPositions = 10411,
  kRibbonTypes = 10441,
  kAlignments = 10461,
  kUnitSeparations = 10471,
  kRibbonPositions = 10481,
  kDateFormats = 10521,
  kSerialAnnotations = 10561,
  kYesNoOrNotSet = 10638,
  kLabelPlaces = 10661,
  kAddSection = 11010,
  kEditSection = 11011,
  kCopySection = 11012,
  kRemoveSection = 11013,
  kPromoteSection = 11014,
  kDemoteSection = 11015,
  kPromoteRibbon = 11027,
  kDemoteRibbon = 11028,
  kNewGrid = 14517,
  kElementHeading = 14634,
  kNameNotUnique = 15788,
  kNameRequired = 15789,
  kNewSection = 15794,
};

}  // namespace ui

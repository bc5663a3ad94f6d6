#pragma once

#include "app/base/elements/element_usage.h"

namespace app {

// The kinds of named things that a configuration holds.
enum class ElementType : int {
  none = -1,  // where types are chosen: all of them
  layer = 0,
  calendar = 1,
  nodeFormat = 2,
  nodeAppearance = 3,
  boxFormat = 4,
  timeScale = 5,
  table = 6,
  map = 7,
  dateLine = 8,
  filter = 9,
  box = 10,
  mapEntry = 11,
  layerFormat = 12,
  linkFormat = 13,
  linkAppearance = 14,
  histogram = 15,
  curve = 16,
  numericScale = 17,
  ribbon = 18,
  section = 19,
  lineGrid = 20,
  calendarGrid = 21,
  shift = 22,
  interval = 23,
  tableHighlight = 24,
  tableFormat = 25,
  tableRow = 26,
  column = 27,
  dataTable = 28,
  dataTableField = 29,
  hierarchy = 30,
  groupingLevel = 31,
  nodeLevel = 32,
  additionalView = 33,
  lineFormat = 35,
  rowAppearance = 36,
  calendarProfile = 37,
  titleFormat = 38,
  updateBehavior = 39,
  updateContext = 40,
};

static_assert(ElementType::none == kNoElementType);

}  // namespace app

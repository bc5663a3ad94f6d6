#pragma once

#include "ui/elements/base/element_kind.h"

// What a section of a scale is made of.
namespace ui {

ElementKind timeRibbons();
ElementKind dateLineGrids();
ElementKind calendarGrids();

// Those of the section that the grouping has for its rows. Whether they are visible, and by which
// calendar, can depend on the data of the row.
ElementKind dateLineGridsOfRows();
ElementKind calendarGridsOfRows();

}  // namespace ui

#pragma once

#include "ui/elements/base/element_kind.h"

namespace ui {

// The scales for the values of one histogram.
ElementKind numericScales();
// The columns of numbers or texts that such a scale is drawn as.
ElementKind numericRibbons();

}  // namespace ui

#pragma once

#include "platform/graphics/pen.h"

namespace canvas {

inline constexpr platform::Dashes dotted{2, 3}, dashed{5, 3}, dashDotted{5, 3, 2, 3};

// Of a LineType from firstNumbered on; none for solid lines and for types that don't exist.
platform::Dashes numberedDashes(int lineType);

}  // namespace canvas

#pragma once

#include <cstdint>
#include <functional>

#include "canvas/drawing_attributes.h"
#include "platform/graphics/brush.h"

namespace canvas {

class KlTGISystem;

// What the attributes fill a shape with. A gradient runs over the rectangle; a pattern that doesn't
// exist is a hatch that draws nothing.
platform::Brush brushOf(const KlFillAttributes& fill, const platform::RectF& rect,
                        const KlTGISystem& system,
                        const std::function<platform::Argb(std::int32_t index)>& colorAt);

bool isGradient(int pattern);

}  // namespace canvas

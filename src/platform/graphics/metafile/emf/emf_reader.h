#pragma once

#include <cstddef>
#include <span>

#include "platform/graphics/graphics.h"

namespace platform {

// Throws ImageError when the file is no whole EMF. The size is that on the display, in pixels.
Size sizeOfEmf(std::span<const std::byte> file);
void drawEmf(std::span<const std::byte> file, Graphics& graphics, const RectF& target);

}  // namespace platform

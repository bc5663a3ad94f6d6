#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "platform/graphics/graphics.h"

namespace platform {

// The EMF that a WMF holds beside its own records; empty when there is none.
std::vector<std::byte> embeddedEmf(std::span<const std::byte> file);

// Throws ImageError when the file is no whole WMF. The size is that on the display, in pixels.
Size sizeOfWmf(std::span<const std::byte> file);
void drawWmf(std::span<const std::byte> file, Graphics& graphics, const RectF& target);

}  // namespace platform

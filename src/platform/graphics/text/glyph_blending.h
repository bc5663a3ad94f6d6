#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/text/glyph_store.h"

namespace platform {

// Lays the colour (premultiplied, as in Bitmap::row) over the pixels of `clip` that the mask
// covers, with its origin at the given pixel. `clip` must lie within the bitmap.
void blendGlyph(Bitmap& bitmap, const GlyphMask& mask, Point origin, std::uint32_t color,
                const Rect& clip);

}  // namespace platform

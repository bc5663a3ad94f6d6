#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/cairo/cairo_support.h"
#include "platform/graphics/geometry.h"

namespace platform {

// The part `source` of an image as what a context draws with; the matrix maps the image's pixels to
// those of the context. Pixels that stay whole are copied as they are, others are smoothly scaled.
// Only good within `visible`, in the context's pixels, and while the image lives. Null when nothing
// of the image is there.
CairoPattern imagePattern(const Bitmap& image, const RectF& source, const Matrix& matrix,
                          const Rect& visible);

}  // namespace platform

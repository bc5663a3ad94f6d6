#pragma once

#include <cairo.h>

#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"
#include "platform/graphics/pen.h"

namespace platform {

// Draws the path, mapped by the matrix, with the context's source and in the way that Pen promises.
// What lies far outside of `visible` is left out: Cairo's coordinates have limits, and dashes cost
// time where nobody sees them. The context may be scaled, alike in both directions.
void stroke(cairo_t* context, const Path& path, const Matrix& matrix, const Pen& pen,
            const Rect& visible);

// How much wider the mapping makes pens. They stay as wide in all directions, whatever it does.
double penScale(const Matrix& matrix);

// The pen's width after the mapping, in pixels; 1 when it is a thin one.
double strokeWidth(const Pen& pen, const Matrix& matrix);

}  // namespace platform

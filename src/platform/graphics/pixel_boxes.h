#pragma once

#include <optional>
#include <vector>

#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"
#include "platform/graphics/pen.h"

namespace platform {

// Most of a chart is bars, frames and thin lines. They consist of boxes of whole pixels, which can
// be filled without Cairo. The matrices lead to device pixels, whose centres are whole numbers.

// The pixels within a path; nothing when it is not an upright rectangle.
std::optional<Rect> boxWithin(const Path& path, const Matrix& matrix);

// Adds the pixels that a pen of one pixel draws; at least all those in `visible`. False for curves,
// and for dashes that are neither level nor upright.
bool addBoxesOfLines(const Path& path, const Matrix& matrix, const Pen& pen, const Rect& visible,
                     std::vector<Rect>& boxes);

}  // namespace platform

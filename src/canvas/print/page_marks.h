#pragma once

#include <cstdint>

#include "canvas/geometry.h"

namespace canvas {

class KlPainter;

// Marks beside a printed page: where to cut it.
void drawCropMarks(KlPainter& painter);

// Marks for those who join several sheets to a poster. The kind ('A', 'B' or 'C') says which strips
// the sheets are cut into.
void drawPosterMarks(KlPainter& painter, char kind, std::int32_t marginTop,
                     std::int32_t marginBottom, const RectWd& chart, const RectWd& page);

}  // namespace canvas

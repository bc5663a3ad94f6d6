#pragma once

#include <cstdint>

#include "canvas/geometry.h"

namespace canvas {

class KlPainter;

// Marks beside a printed page: where to cut it.
void drawCropMarks(KlPainter& painter);

// Marks along which a poster is folded to A4, after DIN 824. Forms 'A' and 'B' have an edge for
// filing, 'C' has none.
void drawPosterMarks(KlPainter& painter, char form, std::int32_t marginTop,
                     std::int32_t marginBottom, const RectWd& chart, const RectWd& page);

}  // namespace canvas

#pragma once

#include "engine/core/geometry.h"
#include "vocabulary/marking.h"

namespace canvas {
class KlPainter;
}

namespace engine {

class YcHilite;

struct MarkLook {
  const YcHilite* hilite = nullptr;  // of frames, handles and halos; without one they are black
  int distance = 2;                  // of frames and halos from the rectangle, in device units
  int lineWidth = 1;                 // of a frame without a highlight
  int32_t haloColor = 0;             // the same
};

// Draws the types that are a figure of their own: frames, overlays, handles and the halo. The
// painter keeps its line and fill.
void drawMarkFigure(KlPainter& painter, const RectWd& rect, MarkType type, const MarkLook& look);

}  // namespace engine

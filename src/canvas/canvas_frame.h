#pragma once

#include <cstdint>

#include "canvas/geometry.h"

namespace canvas {

class KlPainter;

// What belongs to the canvas, not to the chart. endDrawing draws the first two.
void drawCanvasFrameLines(KlPainter& painter);
void drawCanvasBorders(KlPainter& painter);
// Puts the painter's split-bar symbols onto the borders, without any clip, and notes their areas.
void placeSplitBarSymbols(KlPainter& painter);

// A box in bands of colour that make it look like a rounded bar.
void drawShadedBoxDv(KlPainter& painter, const RectDv& box);

}  // namespace canvas

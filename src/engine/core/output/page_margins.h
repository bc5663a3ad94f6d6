#pragma once

#include "canvas/painter.h"
#include "engine/core/geometry.h"

// What the margins of the pages of a chart's output show: title, footers, page number and date, and
// the marks for cutting and folding. They keep their size at any zoom.
namespace engine {

class YcChart;

// The room that they need, on paper.
Sides<int32_t> reservedPageMargins(YcChart& chart);
// `page` is the part of the chart that the page shows.
void drawPageDecorations(YcChart& chart, KlPainter& painter, const RectWd& page);
// A preview shows in this way that a page would not be printed.
void crossOutPage(KlPainter& painter);

}  // namespace engine

#include "canvas/print/page_marks.h"

#include <algorithm>
#include <utility>

#include "canvas/painter.h"
#include "foundation/core/rounding.h"

namespace canvas {
namespace {

constexpr KlLineAttributes thinLine{0, LineType::solid, 0, 0, 8};

}  // namespace

void drawCropMarks(KlPainter& painter) {
  painter.setLineAttributes(thinLine);
  KlCanvas& canvas = painter.getCanvas();
  const double zoom = canvas.getZoom();
  canvas.setZoom(1.0);
  const PointWd origin = canvas.getOriginWd();
  const SizeWd size = canvas.getExtentWd();
  for (const auto& [x, outwardsX] : {std::pair(origin.x, -1), {origin.x + size.width, 1}}) {
    for (const auto& [y, outwardsY] : {std::pair(origin.y, -1), {origin.y + size.height, 1}}) {
      painter.drawLineWd({x, y + 300 * outwardsY}, {x, y + 100 * outwardsY});
      painter.drawLineWd({x + 300 * outwardsX, y}, {x + 100 * outwardsX, y});
    }
  }
  canvas.setZoom(zoom);
}

void drawPosterMarks(KlPainter& painter, char kind, std::int32_t marginTop,
                     std::int32_t marginBottom, const RectWd& chart, const RectWd& page) {
  painter.setLineAttributes(thinLine);
  const Factors zooms = painter.getCanvas().getZooms();
  const auto across = [&](double length) { return foundation::truncToInt32(length / zooms.x); };
  const auto down = [&](double length) { return foundation::truncToInt32(length / zooms.y); };
  const std::int32_t tickX = across(150);
  const std::int32_t tickY = down(150);

  const std::int32_t left =
      std::max(chart.x1, page.x1) - across(500) - (kind == 'C' ? 0 : across(2000));
  const std::int32_t right = std::min(chart.x2, page.x2) + across(500);
  const std::int32_t top = std::max(chart.y1, page.y1) - down(marginTop + 500.0);
  const std::int32_t bottom = std::min(chart.y2, page.y2) + down(marginBottom + 500.0);
  const auto drawAtTopAndBottom = [&](std::int32_t x) {
    painter.drawLineWd({x, top}, {x, top + tickY});
    painter.drawLineWd({x, bottom}, {x, bottom - tickY});
  };
  const auto drawAtBothSides = [&](std::int32_t y) {
    painter.drawLineWd({left, y}, {left + tickX, y});
    painter.drawLineWd({right, y}, {right - tickX, y});
  };
  drawAtTopAndBottom(left);
  drawAtTopAndBottom(right);
  drawAtBothSides(top);
  drawAtBothSides(bottom);

  // Where the sheets are cut into strips: a first one, an even number of further ones, and what is
  // left over in equal parts.
  const std::int32_t firstStrip = across(kind == 'B' ? 19000 : 21000);
  const std::int32_t strip = std::max(1, across(kind == 'C' ? 21000 : 19000));
  if (right - left > firstStrip) {
    std::int32_t x = left + firstStrip;
    drawAtTopAndBottom(x);
    std::int32_t strips = (right - x) / strip;
    if (strips > 1) strips -= strips % 2;
    std::int32_t parts = 2;
    if (strips > 0 && right - x - strips * strip < across(1000)) {
      --strips;
      parts = 3;
    }
    for (; strips > 0; --strips) drawAtTopAndBottom(x += strip);
    for (; parts > 1; --parts) drawAtTopAndBottom(x += (right - x) / parts);
  }

  if (kind != 'C') {
    std::int32_t y = bottom - down(14850);
    if (y - down(4000) <= top) y = top + (bottom - top) / 2;
    const PointWd tip{left + tickX * 3 / 2, y};
    painter.drawLineWd({left, y - tickY / 2}, tip);
    painter.drawLineWd({left, y + tickY / 2}, tip);
    painter.drawLineWd({left, y - tickY / 2}, {left, y + tickY / 2});
  }

  const std::int32_t sheet = std::max(1, down(29700));
  for (std::int32_t y = bottom - sheet; y > top; y -= sheet) drawAtBothSides(y);
}

}  // namespace canvas

/*
 * Draws what surrounds the inner area of a canvas, namely frame lines, borders and the symbols on
 * them, and also boxes shaded to look round. Borders and symbols share one calculation, borderBar,
 * so a symbol lies on the very bar that its border fills. Positions are worked out in device
 * units, in rectangles whose second corner still belongs to them; the areas noted for the symbols
 * are in world units. Functions that change the painter's attributes save them first.
 */
#include "canvas/canvas_frame.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>
#include <vector>

#include "canvas/graphics_system.h"
#include "canvas/painter.h"
#include "canvas/pictures/free_object.h"
#include "foundation/core/rounding.h"
#include "platform/ui/system_settings.h"

namespace canvas {
namespace {

bool isVertical(Side side) { return side == Side::left || side == Side::right; }

// Leaves the painter's fill attributes changed, so they must be saved before this is called,
// directly or through raise.
void fill(KlPainter& painter, const RectDv& rect, std::int32_t color) {
  painter.setFillAttributes({FillPattern::solid, color, 0, 0});
  painter.drawRectDv(rect, 0);
}

// The border of one side. Where two borders meet, the left or right one has the corner.
std::optional<RectDv> borderBar(const KlCanvas& canvas, Side side) {
  const int width = canvas.getBorderWidth(side);
  const AreaDv outer = canvas.getRectDv();
  const AreaDv inner = canvas.getRectDv(KlCanvas::withoutBorders);
  if (width == 0 || !canvas.has(KlCanvas::hasBorders) || inner.width <= 0 || inner.height <= 0) {
    return std::nullopt;
  }

  // How far it runs towards a neighbouring side: to the end of the area, unless the distance of the
  // frame line leaves a gap there.
  const auto reach = [&](Side neighbour, int extent) {
    // Left and right bars run the full extent, so the upper and lower ones stop beside them. With
    // outer.x 0, inner.x 5 and a left border of 4, the top bar reaches 1 pixel outwards and starts
    // at 4, next to columns 0 to 3.
    if (canvas.getFrameDistance(neighbour) == 0 || canvas.has(KlCanvas::bordersCrossMargins)) {
      return isVertical(side) ? extent : extent - canvas.getBorderWidth(neighbour);
    }
    // With a gap, the bar ends level with the outer edge of the neighbour's frame line, or with
    // the inner area where no line is shown.
    const KlCanvas::FrameLines& lines = canvas.getFrameLines();
    return lines.shown[neighbour] ? int{lines.width} : 0;
  };
  RectDv bar{inner.x - reach(Side::left, inner.x - outer.x),
             inner.y - reach(Side::top, inner.y - outer.y),
             inner.right() - 1 + reach(Side::right, outer.right() - inner.right()),
             inner.bottom() - 1 + reach(Side::bottom, outer.bottom() - inner.bottom())};
  // So far only the length of the bar is right; its thickness is measured inwards from the outer
  // edge. A right border of 4 with outer.right() at 100 fills columns 96 to 99.
  switch (side) {
    case Side::left:
      bar.x1 = outer.x;
      bar.x2 = outer.x + width - 1;
      break;
    case Side::top:
      bar.y1 = outer.y;
      bar.y2 = outer.y + width - 1;
      break;
    case Side::right:
      bar.x1 = outer.right() - width;
      bar.x2 = outer.right() - 1;
      break;
    case Side::bottom:
      bar.y1 = outer.bottom() - width;
      bar.y2 = outer.bottom() - 1;
      break;
  }
  return bar;
}

// Its first line light, its last one dark.
void raise(KlPainter& painter, const RectDv& bar, bool vertical, KlColor color) {
  // A third is taken off each component, so 192 becomes 128. On a bar one pixel thick both lines
  // fall on the same pixels, and the dark one, drawn second, remains.
  const std::int32_t dark = painter.getNextTempColorIndex(
      color.shifted(-color.red() / 3, -color.green() / 3, -color.blue() / 3));
  if (vertical) {
    fill(painter, {bar.x1, bar.y1, bar.x1, bar.y2}, Color::white);
    fill(painter, {bar.x2, bar.y1, bar.x2, bar.y2}, dark);
  } else {
    fill(painter, {bar.x1, bar.y1, bar.x2, bar.y1}, Color::white);
    fill(painter, {bar.x1, bar.y2, bar.x2, bar.y2}, dark);
  }
}

constexpr int kShadedBands = 25;

// Of the bands of a box that looks round: from the light upper edge to the dark lower one, between
// two lines of the outline's colour.
std::array<std::int32_t, kShadedBands> shadesOf(KlPainter& painter, const KlColor& color) {
  constexpr KlColor outline(74, 99, 115);
  // The band counts must add up to 23, which makes 25 with the two outline bands, because the
  // array below starts uninitialised.
  constexpr struct {
    int bands, red, green, blue;
  } shades[] = {{2, 56, 49, 33},    {2, 41, 33, 25},    {2, 25, 16, 25},
                {2, 16, 8, 9},      {8, 0, 0, 0},       {2, -8, -8, -8},
                {2, -17, -17, -22}, {2, -24, -25, -30}, {1, -32, -33, -39}};
  std::array<std::int32_t, kShadedBands> indices;
  indices.front() = indices.back() = painter.getNextTempColorIndex(outline);
  const KlColor opaque(color.red(), color.green(), color.blue());
  auto next = indices.begin() + 1;
  for (const auto& [bands, red, green, blue] : shades) {
    next =
        std::fill_n(next, bands, painter.getNextTempColorIndex(opaque.shifted(red, green, blue)));
  }
  return indices;
}

// The first row of each band, and the one behind the last, spread as evenly as whole rows allow.
// Low boxes have fewer bands.
std::vector<int> topsOfBands(int height) {
  std::vector<int> tops{0};
  // Starting at 12, about half of 25, rounds each top to the nearest row: at a height of 60, with
  // 2.4 rows to a band, the tops are 0, 2, 5, 7, 10 and so on.
  for (int row = 0, sum = 12; row <= height; ++row) {
    sum += kShadedBands;
    // A row ends one band at most, so a height of 10 gives 11 bands of one row. The 25th band
    // takes all rows that remain, and the last row closes the list whatever the sum is.
    if (row < height && (sum < height || tops.size() == kShadedBands)) continue;
    sum -= height;
    tops.push_back(row + 1);
  }
  return tops;
}

}  // namespace

void drawCanvasFrameLines(KlPainter& painter) {
  const KlCanvas& canvas = painter.getCanvas();
  const KlCanvas::FrameLines& lines = canvas.getFrameLines();
  const AreaDv inner = canvas.getRectDv(KlCanvas::withoutBorders);
  if (lines.shown == Sides<bool>{} || lines.color == Color::none) return;

  const auto saved = painter.saveAttributes();
  painter.setLineAttributes({static_cast<std::int16_t>(lines.width),
                             static_cast<std::uint8_t>(lines.style), KlLineAttributes::byPainter,
                             KlLineAttributes::byPainter, lines.color});
  // The middle of the frame line on each side; of the next pixels inside where there is none.
  const int width = std::max<int>(lines.width, 1);
  // Frame lines lie just outside the inner area. With a width of 3 and inner.x 10 the middle is 8,
  // for columns 7 to 9; without a line the point moves to 11, so that the crossing lines end
  // inside the area.
  const auto before = [&](int edge, bool shown) {
    return shown ? edge - (width + 1) / 2 : edge + width / 2;
  };
  const auto behind = [&](int edge, bool shown) {
    return shown ? edge + width / 2 : edge - (width + 1) / 2;
  };
  const PointDv first{before(inner.x, lines.shown.left), before(inner.y, lines.shown.top)};
  const PointDv last{behind(inner.right(), lines.shown.right),
                     behind(inner.bottom(), lines.shown.bottom)};
  if (inner.height > 0) {
    if (lines.shown.left) painter.drawLineDv(first, {first.x, last.y});
    if (lines.shown.right) painter.drawLineDv({last.x, first.y}, last);
  }
  if (inner.width > 0) {
    if (lines.shown.top) painter.drawLineDv(first, {last.x, first.y});
    if (lines.shown.bottom) painter.drawLineDv({first.x, last.y}, last);
  }
}

void drawCanvasBorders(KlPainter& painter) {
  const KlCanvas& canvas = painter.getCanvas();
  const KlCanvas::Borders& borders = canvas.getBorders();
  constexpr int activeBorderColor = 10;
  if (borders.shown == Sides<std::uint8_t>{} || borders.color == Color::none) return;

  const auto saved = painter.saveAttributes();
  const std::int32_t index =
      borders.color != Color::unset
          ? borders.color
          : painter.getNextTempColorIndex(KlColor(platform::systemColor(activeBorderColor)));
  for (const Side side : allSides) {
    const std::optional<RectDv> bar = borderBar(canvas, side);
    if (!bar) continue;
    fill(painter, *bar, index);
    if (borders.shown[side] == KlCanvas::Borders::raised) {
      raise(painter, *bar, isVertical(side), painter.graphicsSystem().getColorAtIndex(index));
    }
  }
}

void placeSplitBarSymbols(KlPainter& painter) {
  painter.removeClip();
  const KlCanvas& canvas = painter.getCanvas();
  const Factors factors = canvas.getFactors();
  // Each side takes two numbers even where it has no bar or symbol; the painter then gets a
  // default area for them, so the numbering stays fixed.
  int index = 0;
  for (const Side side : allSides) {
    const std::optional<RectDv> bar = borderBar(canvas, side);
    const int width = canvas.getBorderWidth(side) - 2;
    for (const bool atEnd : {false, true}) {
      RectWd area;
      KlFreeObject* const symbol = painter.getSplitBarSymbol(index);
      if (bar && symbol) {
        PointDv corner{bar->x1 + 1, bar->y1 + 1};
        // The symbol leaves one pixel of the border free around it. In a border of 10 it measures
        // 8, and at a far end of 99 it begins at 91 and covers up to 98.
        if (atEnd)
          (isVertical(side) ? corner.y : corner.x) = (isVertical(side) ? bar->y2 : bar->x2) - width;
        const PointWd at = canvas.dvToWd(corner);
        const SizeWd size{foundation::truncToInt32(width / factors.x),
                          foundation::truncToInt32(width / factors.y)};
        symbol->drawYourself(nullptr, nullptr, painter, at, size);
        area = {at.x, at.y, at.x + size.width - 1, at.y + size.height - 1};
      }
      painter.setSplitBarArea(index++, area);
    }
  }
}

void drawShadedBoxDv(KlPainter& painter, const RectDv& box) {
  const KlFillAttributes base = painter.getFillAttributes();
  if (painter.getCanvas().isMonochrome()) {
    painter.drawRectDv(box, 0);
    return;
  }
  // Negative indices above firstTemporary draw nothing; those from firstTemporary down go on to be
  // shaded.
  if (base.color1 < 0 && base.color1 > Color::firstTemporary) return;

  const auto saved = painter.saveAttributes();
  const auto shades = shadesOf(painter, painter.graphicsSystem().getColorAtIndex(base.color1));

  // Rows count from the upper edge, whichever way y grows.
  const int height = std::abs(box.y2 - box.y1);
  const int down = box.y1 <= box.y2 ? 1 : -1;
  const auto fillRows = [&](int first, int last, int x1, int x2, int index) {
    fill(painter, {x1, box.y1 + down * first, x2, box.y1 + down * last}, index);
  };

  // Each band reaches under the next one, as some files would show a gap between them.
  constexpr int overlap = 4;
  const std::vector<int> tops = topsOfBands(height);
  for (std::size_t band = 0; band + 1 < tops.size(); ++band) {
    // The next band paints over the overlap, so bands must be drawn in this order. At a height of
    // 50 the first one fills rows 0 to 5 and the second starts at row 2. The minimum keeps the
    // last bands inside the box.
    const int last = std::min(tops[band + 1] - 1 + overlap, height);
    fillRows(tops[band], last, box.x1, box.x2, shades[band]);
  }

  // The same shades at both sides, as if the bar were round there too.
  const int width = std::min(tops[1], (box.x2 - box.x1) / kShadedBands + 1);
  const auto strip = [&](int x, int first, int last, int index) {
    fillRows(first, last, x, x + width - 1, index);
  };
  strip(box.x1, 0, height, shades.front());
  strip(box.x2 - width + 1, 0, height, shades.front());
  // The inner strips need all 25 bands, which means 26 tops. They are offset by one band: the
  // light left strip stops above band 23 and the dark right one starts below band 1, so those two
  // bands keep their own shade there.
  if (tops.size() <= kShadedBands) return;
  strip(box.x1 + width, tops[1], tops[23] - 1, shades[1]);
  strip(box.x2 - 2 * width + 1, tops[2], tops[24] - 1, shades[23]);
}

}  // namespace canvas

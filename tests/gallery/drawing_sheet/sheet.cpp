/*
 * Lays out the cells of a part in rows, with a title above them and a name below each. A Cells
 * keeps the corner of the next cell: next() hands it out and moves on, and bottom() tells where a
 * row below the current one would start. The frame is set on the canvas instead and is left out
 * for a painter that isn't a screen painter.
 */
#include "tests/gallery/drawing_sheet/sheet.h"

namespace sheet {
namespace {

constexpr std::int32_t margin = 1200;
constexpr std::int32_t gap = 300;  // between cells; also the room for their names
constexpr std::int32_t titleHeight = 550;

void write(KlPainter& painter, const std::string& text, PointWd at, int points) {
  const auto font = foundation::make<KlFont>(painter.getCanvas().getSystem(), 8, points, u"Arial");
  painter.setFont(font.get());
  painter.drawTextLineWd(foundation::KlString(text), at);
}

}  // namespace

Cells::Cells(KlPainter& painter, std::int32_t top, SizeWd cell, const std::string& title)
    : painter_(painter), cell_(cell), x_(margin), y_(top + titleHeight) {
  write(painter, title, {margin - gap, top}, 11);
}

RectWd Cells::next(const std::string& name) {
  // The check comes before a cell is handed out, so a full row breaks only when another cell is
  // wanted. Cells 1500 wide advance by 1800, and 21 of them fit: the next would end at 40500,
  // beyond 40300.
  if (x_ + cell_.width > size.width - margin - 500) {
    x_ = margin;
    y_ = bottom();
  }
  const RectWd room{x_, y_, x_ + cell_.width, y_ + cell_.height};
  x_ += cell_.width + gap;
  write(painter_, name, {room.x1, room.y2 + 40}, 7);
  return room;
}

std::int32_t Cells::bottom() const { return y_ + cell_.height + gap + 150; }

void frameSheet(KlPainter& painter) {
  if (!painter.isScreenPainter()) return;
  KlCanvas& canvas = painter.getCanvas();
  // Lengths are in 1/100 mm, so 100 of them times the factor give a millimetre in the canvas's
  // units.
  const double millimetre = 100 * canvas.getFactors().x;
  canvas.set(KlCanvas::hasBorders, true);
  canvas.setDefaultBorderWidth(static_cast<std::uint16_t>(2 * millimetre));
  for (const Side side : allSides) canvas.setBorderShown(side, 1);
  canvas.setFrameLines({.shown = {true, true, true, true}, .width = 2, .color = 10});
  write(painter, "Around the sheet: frame lines and split bars", {margin, 350}, 7);
}

}  // namespace sheet

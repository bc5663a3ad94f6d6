/*
 * Draws the built-in symbols by ranges of numbers, then the port symbols and one symbol put
 * together from points. Each range has its own Cells, whose bottom becomes the top of the next.
 * The line and fill set at the start serve for the built-in symbols. The user's symbol shares the
 * last Cells with those of the ports.
 */
#include "canvas/symbols/port_symbol.h"
#include "canvas/symbols/symbol_painter.h"
#include "canvas/symbols/user_symbol.h"
#include "tests/gallery/drawing_sheet/sheet.h"

namespace sheet {
namespace {

// In the middle of the room, wherever the symbol has its tip.
void drawBuiltIn(KlPainter& painter, std::int32_t id, const RectWd& room) {
  // The offset is a percentage of the size. With 50 in a room 480 wide, the symbol is drawn 240 to
  // the left of the middle.
  const PointWd offset = KlSymbolPainter::getSymbolOffset(id);
  const SizeWd size = sizeOf(room);
  KlSymbolPainter::drawSymbol(painter, id,
                              {(room.x1 + room.x2) / 2 - offset.x * size.width / 100,
                               (room.y1 + room.y2) / 2 - offset.y * size.height / 100},
                              size);
}

void drawPortSymbols(KlPainter& painter, Cells& cells) {
  constexpr int doubled = 0x01, bar = 0x02, filled = 0x08;
  for (int type = 1; type <= 6; ++type) {
    for (const int options : {0, doubled | bar, int{filled}}) {
      // The three variants of a type stand side by side, and only the first carries the name.
      const RectWd room = cells.next(options == 0 ? "type " + std::to_string(type) : "");
      KlPortSymbol symbol;
      // The options stay below 32 and so never run into the type: type 4 with the filled option is
      // 4 * 32 + 8 = 136.
      symbol.code = 32 * type + options;
      symbol.position = {room.x1, (room.y1 + room.y2) / 2};
      symbol.orientation = KlPortSymbol::toRight;
      symbol.draw(painter);
    }
  }
}

}  // namespace

std::int32_t drawSymbols(KlPainter& painter, std::int32_t top) {
  painter.setLineAttributes({1, LineType::solid, 0, 0, Color::darkBlue});
  painter.setFillAttributes({FillPattern::solid, Color::yellow, 0, 0});
  constexpr struct {
    std::int32_t first;
    std::int32_t last;
  } ranges[] = {{1, 42}, {102'000, 102'099}, {103'001, 103'038}};
  for (const auto& range : ranges) {
    Cells cells(painter, top, {480, 500},
                "Symbols " + std::to_string(range.first) + " to " + std::to_string(range.last));
    for (std::int32_t id = range.first; id <= range.last; ++id) {
      // A number without a symbol takes no cell, so the rows have no holes.
      if (KlSymbolPainter::isValidSymbol(id)) {
        // The title has the full numbers, so the last three digits are enough here: 102'042
        // becomes "42".
        drawBuiltIn(painter, id, cells.next(std::to_string(id % 1000)));
      }
    }
    top = cells.bottom();
  }

  Cells cells(painter, top, {480, 500}, "Symbols of ports, and a user's");
  drawPortSymbols(painter, cells);
  const auto house = foundation::make<KlUserSymbol>(painter.getCanvas().getSystem());
  for (const std::int32_t point : {1099, 1040, 5001, 9040, 9099}) house->addPoint(point);
  // Splits the points into two groups, so it has to come between the two loops.
  house->addSeparator();
  for (const std::int32_t point : {-3099, 3060, 5060, 5099}) house->addPoint(point);
  const RectWd room = cells.next("user");
  house->drawYourself(nullptr, nullptr, painter, {room.x1, room.y1}, sizeOf(room));
  return cells.bottom();
}

}  // namespace sheet

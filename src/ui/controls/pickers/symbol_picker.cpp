/*
 * Keeps the symbols for the two ends of a link in ordered tables and works with places in them.
 * The place of a code leads to its icon, to its neighbour and to its cell in the drop-down matrix,
 * and a chosen cell leads back to the code. The drawing of a nine-point position stands apart from
 * this.
 */
#include "ui/controls/pickers/symbol_picker.h"

#include <algorithm>
#include <span>

namespace ui {
namespace {

struct PortSymbol {
  int code;
  Icon icon;
};

// The order is that of the cells, two in a row, and of the steps in portSymbolAfter; it does not
// follow the codes. A code may stand only once in a table, as the search stops at the first.
constexpr PortSymbol kPredecessorSymbols[] = {
    {64, Icon::arrowStart},
    {65, Icon::doubleArrowStart},
    {72, Icon::filledArrowStart},
    {88, Icon::filledDoubleArrowStart},
    {96, Icon::semiCircleStart},
    {97, Icon::doubleSemiCircleStart},
    {104, Icon::filledSemiCircleStart},
    {120, Icon::filledDoubleSemiCircleStart},
    {192, Icon::rhombStart},
    {160, Icon::blankArrowStart},
    {200, Icon::filledRhombStart},
    {0, Icon::plainEnd},
};
constexpr PortSymbol kSuccessorSymbols[] = {
    {32, Icon::arrowEnd},        {33, Icon::doubleArrowEnd},
    {40, Icon::filledArrowEnd},  {56, Icon::filledDoubleArrowEnd},
    {192, Icon::rhombEnd},       {128, Icon::blankArrowEnd},
    {200, Icon::filledRhombEnd}, {0, Icon::plainEnd},
};

// The span refers to tables that live as long as the program, so it may be kept.
std::span<const PortSymbol> symbolsOf(PortSymbols set) {
  if (set == PortSymbols::predecessor) return kPredecessorSymbols;
  return kSuccessorSymbols;
}

int placeOfSymbol(PortSymbols set, int code) {
  const auto symbols = symbolsOf(set);
  const auto found = std::ranges::find(symbols, code, &PortSymbol::code);
  // Callers test for a place below 0, which kNone stands for.
  return found == symbols.end() ? CellMatrix::kNone : static_cast<int>(found - symbols.begin());
}

}  // namespace

Icon iconOfPortSymbol(PortSymbols set, int code) {
  const int place = placeOfSymbol(set, code);
  return place < 0 ? Icon::none : symbolsOf(set)[place].icon;
}

std::optional<int> portSymbolAfter(PortSymbols set, int code, int step) {
  const int place = placeOfSymbol(set, code);
  // In the successor set code 0 has place 7 of 0 to 7, so a step of 1 reaches 8 and gives nothing,
  // while −1 gives 200.
  if (place < 0 || place + step < 0 || place + step >= std::ssize(symbolsOf(set))) return {};
  return symbolsOf(set)[place + step].code;
}

RyPortSymbolPicker::RyPortSymbolPicker() {
  matrix_.onChoose = [this](int item) {
    // The function is copied before the call, so a handler may replace onChoose while it runs.
    if (const std::function<void(int)> tell = onChoose) tell(symbolsOf(set_)[item].code);
  };
  matrix_.onCancel = [this] {
    if (const std::function<void()> tell = onCancel) tell();
  };
}

void RyPortSymbolPicker::open(Control& owner, const Rect& anchor, PortSymbols set, int current) {
  // Set before the matrix opens, because painting and choosing look their symbols up through set_
  // when they happen.
  set_ = set;
  const auto paint = [this](Graphics& graphics, int item, const Rect& area) {
    drawIcon(graphics, matrix_, symbolsOf(set_)[item].icon, area);
  };
  matrix_.open(owner, anchor,
               {.count = static_cast<int>(symbolsOf(set).size()),
                .columns = 2,
                .size = {36, 26},
                .paint = paint},
               placeOfSymbol(set, current));
}

void drawNinePoint(Graphics& graphics, const Control& on, vocabulary::NinePoint point,
                   const Rect& box, Argb color) {
  if (!isValid(point)) return;
  // Takes the mirroring below back at the end, so that it does not reach later drawing.
  const platform::SavedState saved(graphics);
  if (on.isMirrored()) graphics.mirror(toRectF(box));
  // Three dots with 2 pixels on either side: a dot of 4 gives a side of 16. In a box 36 wide the
  // square then begins 10 from the left, and the dot of column 2 begins 2 + 8 = 10 inside it.
  const int dot = on.theme().scaled(4), side = 3 * dot + 4;
  const Rect square{box.x + (box.width - side) / 2, box.y + (box.height - side) / 2, side, side};
  graphics.drawRectangle({Theme::kFieldLines}, toRectF({square.x, square.y, side - 1, side - 1}));
  fill(graphics,
       {square.x + 2 + columnOf(point) * dot, square.y + 2 + rowOf(point) * dot, dot, dot}, color);
}

}  // namespace ui

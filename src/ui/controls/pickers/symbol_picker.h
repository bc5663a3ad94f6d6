#pragma once

#include "platform/ui/controls/icons.h"
#include "platform/ui/controls/pickers/cell_matrix.h"
#include "ui/names.h"
#include "vocabulary/nine_point.h"

namespace ui {

// Each end of a link has its own set of symbols.
enum class PortSymbols { predecessor, successor };

// Icon::none for a code that the set lacks.
Icon iconOfPortSymbol(PortSymbols set, int code);
// The neighbour in the order of the picker, for a step of 1 or −1. Nothing beyond the ends, and for
// a code that the set lacks.
std::optional<int> portSymbolAfter(PortSymbols set, int code, int step);

// The symbols of one set, dropped down from a cell.
class RyPortSymbolPicker {
 public:
  RyPortSymbolPicker();

  // One of the two follows each opening, unless `close` comes first.
  std::function<void(int code)> onChoose;
  std::function<void()> onCancel;

  bool isOpen() const { return matrix_.isOpen(); }
  void open(Control& owner, const Rect& anchor, PortSymbols set, int current);
  void close() { matrix_.close(); }
  // The owner hands its keys over while it is open.
  bool keyDown(const Input& input) { return matrix_.keyDown(input); }

 private:
  PortSymbols set_ = PortSymbols::predecessor;
  CellMatrix matrix_;
};

// A small square in the middle of the box, with a dot at that point; nothing for what is no point.
void drawNinePoint(Graphics& graphics, const Control& on, vocabulary::NinePoint point,
                   const Rect& box, Argb color = Theme::kInk);

}  // namespace ui

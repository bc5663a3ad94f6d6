/*
 * Finds grids on a desktop and works out where a user would have to click in them. The functions
 * return closures rather than points: each closure looks up the grid, scrolls where needed and
 * measures when its step runs, after earlier steps may have moved things. Grid and desktop are
 * held by reference and must outlive the script.
 */
#include "support/ui/grids.h"

#include <stdexcept>

namespace support {
namespace {

using namespace ui;

Point onDesktop(const Control& control, Point point) {
  return {control.boundsOnDesktop().x + point.x, control.boundsOnDesktop().y + point.y};
}

}  // namespace

KlBAGridCtrl& findGrid(const Desktop& desktop, int index) {
  // The last window is the topmost, hence the reverse order. The index falls only for grids that
  // are shown, as the conditions before it are tested first.
  for (auto window = desktop.windows().rbegin(); window != desktop.windows().rend(); ++window) {
    for (Control* const one : (*window)->descendants()) {
      auto* const grid = dynamic_cast<KlBAGridCtrl*>(one);
      if (grid && grid->isShown() && index-- == 0) return *grid;
    }
  }
  throw std::runtime_error("there is no such grid");
}

LatePoint pointOf(const KlBAGridCtrl& grid, CellPosition cell) {
  return [&grid, cell] {
    const Rect box = grid.getCellRect(cell);
    // Ten scaled pixels from the start, but never beyond the middle: a cell 12 wide gives 6. When
    // mirrored, the start is on the right.
    const int inwards = std::min(box.width / 2, grid.theme().scaled(10));
    return onDesktop(grid, {grid.isMirrored() ? box.right() - inwards : box.x + inwards,
                            box.y + box.height / 2});
  };
}

LatePoint pointOf(const KlBAGridCtrl& grid, CellButton button) {
  return [&grid, button] {
    const Rect box = grid.getButtonRect(button);
    if (box.empty()) throw std::runtime_error("the current cell shows no such button");
    return onDesktop(grid, {box.x + box.width / 2, box.y + box.height / 4});
  };
}

LatePoint cellUnder(const Desktop& desktop, TextView heading, int row, int grid) {
  // The heading is copied into a Text, because the view's characters may be gone when the step
  // runs.
  return [=, &desktop, heading = Text(heading)] {
    KlBAGridCtrl& found = findGrid(desktop, grid);
    int column = 0;
    while (found.getColumnDescription(column).heading != heading) ++column;  // throws without one
    // Scrolling comes first, as it changes the rectangle that the point is taken from.
    found.scrollIntoSight({column, row});
    return pointOf(found, CellPosition{column, row})();
  };
}

Script& Script::cell(int column, int row, int grid) {
  return clickAt([=, this] {
    KlBAGridCtrl& found = findGrid(desktop_, grid);
    found.scrollIntoSight({column, row});
    return pointOf(found, CellPosition{column, row})();
  });
}

}  // namespace support

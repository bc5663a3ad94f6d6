#pragma once

#include <cstdint>
#include <vector>

namespace ui {

// How the cells of a column look and are edited. They are joined with "|".
enum class Traits : std::uint32_t {
  none = 0,
  readOnly = 0x1,        // its texts can't be typed
  ellipsisButton = 0x2,  // this and the other buttons are on the current cell only
  spin = 0x4,
  framedFocus = 0x8,  // the current cell keeps its colour, within a frame
  rightAligned = 0x20,
  dropDown = 0x40,         // has a list of entries
  editsAtOnce = 0x80,      // typing starts when a cell becomes current
  sortable = 0x100,        // by a click on its heading
  takesEntryText = 0x200,  // a drop-down whose chosen entry becomes the text of the cell
  rightLine = 0x400,
  sortedEntries = 0x800,
  checkBox = 0x1000,
  focusable = 0x2000,  // although it is read-only
  ownerDrawn = 0x4000,
  centredImage = 0x8000,
  ownerDrawnEntries = 0x10000,  // a drop-down
  greyed = 0x20000,
  arrowButton = 0x40000,  // an ellipsis button that shows an arrow
  noHighlight = 0x80000,
  fixedWidth = 0x100000,
  longRightLine = 0x200000,  // down to the bottom of the grid
  secondButton = 0x400000,
  connectors = 0x800000,  // a line leads on from the text, to the next cell
  iconButton = 0x1000000,
  numbersFrom0 = 0x2000000,  // shows the number of the row
  numbersFrom1 = 0x4000000,
  limitedChecks = 0x8000000,  // a check box, of which only so many are checked
  pathEllipsis = 0x10000000,  // long texts are shortened in the middle
};

constexpr Traits operator|(Traits a, Traits b) {
  return Traits{static_cast<std::uint32_t>(a) | static_cast<std::uint32_t>(b)};
}
constexpr Traits without(Traits all, Traits some) {
  return Traits{static_cast<std::uint32_t>(all) & ~static_cast<std::uint32_t>(some)};
}
constexpr bool hasAny(Traits all, Traits some) { return without(all, some) != all; }

// With those that they imply, such as `dropDown` for `takesEntryText`.
Traits completed(Traits traits);
// Whether a cell of such a column can be the current one.
bool isFocusable(Traits traits);

enum class CellButton { ellipsis, spin, dropDown, arrow, second, icon };

// The buttons of the current cell, from its end inwards.
std::vector<CellButton> buttonsOf(Traits traits);

}  // namespace ui

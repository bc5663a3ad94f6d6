#pragma once

#include "platform/ui/controls/buttons.h"

namespace controls {

// The small pictures of buttons and cells.
enum class Icon {
  none,
  // What is done with the entries of a list.
  add,
  copy,
  remove,
  edit,
  up,
  down,
  first,
  previous,
  next,
  last,
  applyToAll,
  generateMissing,
  insertAbove,
  insertBelow,
  insertLeft,
  insertRight,
  checkAll,
  checkNone,
  more,  // opens a dialog
  // What is said of an entry.
  added,
  modified,
  addedAndModified,
  keptInSample,
  inSample,
  currentRow,
  unmapped,
  mapped,
  mappedCorner,  // a mark for the top right corner of a cell
  // Where the mouse takes hold of a bar.
  move,
  sizeAtStart,
  sizeAtEnd,
  // Previews.
  zoomIn,
  zoomOut,
  originalSize,
  print,
  page,
  pages,
  // The symbols at the end of a link that runs to the right.
  plainEnd,
  arrowEnd,
  doubleArrowEnd,
  filledArrowEnd,
  filledDoubleArrowEnd,
  blankArrowEnd,
  rhombEnd,
  filledRhombEnd,
  // Those at its start.
  arrowStart,
  doubleArrowStart,
  filledArrowStart,
  filledDoubleArrowStart,
  blankArrowStart,
  rhombStart,
  filledRhombStart,
  semiCircleStart,
  doubleSemiCircleStart,
  filledSemiCircleStart,
  filledDoubleSemiCircleStart,
  // Others.
  calendar,
  folder,
  font,
  color,
};
inline constexpr int kIconCount = static_cast<int>(Icon::color) + 1;

// In the middle of the box, as large as that control's theme has its icons. What points forwards
// does so from right to left as well.
void drawIcon(Graphics& graphics, const Control& on, Icon icon, const Rect& box,
              Argb color = Theme::kInk);

// A flat square button, which is known by its tool tip. Its icon may follow a state.
Layout iconButton(Icon icon, TextView toolTip, std::function<void()> action);
Layout iconButton(std::function<Icon()> icon, TextView toolTip, std::function<void()> action);
// One that stays down while its value is true.
Layout iconToggle(Icon icon, TextView toolTip, Value<bool> isDown);

}  // namespace controls

/*
 * Holds one constant table with a row for each action, and answers questions about actions by
 * looking them up there. traitsOf finds the row by its id, and the inline helpers of the header
 * and getPublicInteractionMode read single fields of it. So whether an action counts as a drag or
 * as a copy follows from its row alone, and a new action needs a row here before it can be
 * dragged. Nothing is written at run time.
 */
#include "app/interaction/base/actions.h"

#include <algorithm>
#include <array>

namespace app {
namespace {

using Shown = DragFeedback;

constexpr Aspects kStartAndRow = Aspects::start | Aspects::row;
// Everything but the start: 2 + 4 + 8 gives 14 of the 15 in Aspects::all.
constexpr Aspects kFromTheEnd = Aspects::end | Aspects::duration | Aspects::row;
// Zero can stand for "its own id" because no Action has that value.
constexpr int kOwnId = 0;
// Also given to drags of the world view, so the application is told 2000 for them although they
// show a rubber rectangle.
constexpr int kAsClick = static_cast<int>(Action::none);
// An action that has not been dragged yet is thus reported as 1012 instead of its own 1011.
constexpr int kAsCreation = static_cast<int>(Action::createNodeResizeRight);
constexpr int kAsDragAndDrop = static_cast<int>(Action::dragDropNode);
// No Action has this number, nor the one for link creation below. A public id therefore can't be
// cast back to an Action: the four sashes, 1021 to 1024, all become 1026.
constexpr int kAsSash = 1026;
constexpr int kAsLinkCreation = 1101;

// clang-format off
constexpr auto kActions = [] {
  using enum Action;
  // The fields are positional, in the order of ActionTraits, and a row may stop early to take the
  // defaults: all aspects, any modification, no browser moves. Feedback left at none makes an
  // action a click. The last two fields pair a move with its copy and have to name each other, as
  // moveNode and copyNode do, or the control key could switch one way only. A move writes none in
  // the first of the two, since a value there would make it count as a copy. The row for none has
  // to stay first, as traitsOf falls back on it.
  return std::to_array<ActionTraits>({
    {none},

    // Clicks
    {deleteNode, kOwnId, Shown::none, Cursor::remove},
    {deleteLink, kOwnId, Shown::none, Cursor::remove},
    {insertCurvePoint, kOwnId, Shown::none, Cursor::create},
    {awaitDrop, kOwnId, Shown::none, Cursor::noDrop},
    {toggleGroup},
    {pressSashButton},
    {sortByColumn},

    // Bars
    {moveNode, kOwnId, Shown::wholeNode, Cursor::move, kStartAndRow, Modification::moved,
     BrowserMoves::horizontal | BrowserMoves::vertical, none, copyNode},
    {moveNodeInRow, kOwnId, Shown::nodeInRow, Cursor::moveHorizontally, Aspects::start,
     Modification::moved, BrowserMoves::horizontal, none, copyNodeInRow},
    {moveNodeVertical, kOwnId, Shown::nodeVertical, Cursor::moveVertically, Aspects::row,
     Modification::moved, BrowserMoves::vertical, none, copyNodeVertical},
    {moveGroupInDiagram, kOwnId, Shown::nodeVertical, Cursor::moveVertically, Aspects::row,
     Modification::moved, BrowserMoves::vertical},
    {moveLayer, kOwnId, Shown::oneLayer, Cursor::moveHorizontally, Aspects::start,
     Modification::moved, BrowserMoves::horizontal},
    {resizeLeft, kOwnId, Shown::nodeStart, Cursor::resizeStart, Aspects::start | Aspects::duration,
     Modification::start, BrowserMoves::leftEdge},
    {resizeRight, kOwnId, Shown::nodeEnd, Cursor::resizeEnd, kFromTheEnd, Modification::end,
     BrowserMoves::rightEdge},
    {copyNode, kOwnId, Shown::wholeNode, Cursor::copy, kStartAndRow, Modification::moved,
     BrowserMoves::none, moveNode},
    {copyNodeInRow, kOwnId, Shown::nodeInRow, Cursor::copy, Aspects::all, Modification::moved,
     BrowserMoves::none, moveNodeInRow},
    {copyNodeVertical, kOwnId, Shown::nodeVertical, Cursor::copy, Aspects::row, Modification::moved,
     BrowserMoves::none, moveNodeVertical},
    {createNode, kAsCreation, Shown::nodeEnd, Cursor::create, kFromTheEnd},
    {createNodeResizeRight, kOwnId, Shown::nodeEnd, Cursor::resizeEnd, kFromTheEnd},
    {dragDropNode, kOwnId, Shown::wholeNode, Cursor::drop, kStartAndRow, Modification::moved},
    {createLink, kAsLinkCreation, Shown::rubberLine, Cursor::link, Aspects::start},

    // Table rows
    {moveNodeInTable, kOwnId, Shown::tableRow, Cursor::moveVertically, Aspects::row,
     Modification::moved, BrowserMoves::none, none, copyNodeInTable},
    {moveGroupInTable, kOwnId, Shown::tableRow, Cursor::moveVertically, Aspects::row,
     Modification::moved},
    {copyNodeInTable, kAsDragAndDrop, Shown::tableRow, Cursor::copy, Aspects::row,
     Modification::moved, BrowserMoves::none, moveNodeInTable},

    // Lines
    {moveLeftTableSash, kAsSash, Shown::rubberLine, Cursor::splitColumns},
    {moveRightTableSash, kAsSash, Shown::rubberLine, Cursor::splitColumns},
    {moveHistogramSash, kAsSash, Shown::rubberLine, Cursor::splitRows},
    {moveAdditionalDiagramSash, kAsSash, Shown::rubberLine, Cursor::splitRows},
    {moveDateLine, kOwnId, Shown::rubberLine, Cursor::resizeHorizontally},
    {resizeLeftTableColumn, kOwnId, Shown::rubberLine, Cursor::resizeHorizontally},
    {resizeRightTableColumn, kOwnId, Shown::rubberLine, Cursor::resizeHorizontally},
    {moveSectionStart, kOwnId, Shown::rubberLine, Cursor::splitColumns},
    {resizeUnitWidth, kOwnId, Shown::rubberLine, Cursor::resizeHorizontally},
    {resizeNumericUnitWidth, kOwnId, Shown::rubberLine, Cursor::resizeVertically},
    {dragNumericScaleBottom, kOwnId, Shown::rubberLine, Cursor::resizeVertically},
    {dragNumericScaleTop, kOwnId, Shown::rubberLine, Cursor::resizeVertically},
    {dragNumericScaleMinimum, kOwnId, Shown::rubberLine, Cursor::resizeVertically},
    {dragNumericScaleMaximum, kOwnId, Shown::rubberLine, Cursor::resizeVertically},

    // Curves
    {moveCurvePoint, kOwnId, Shown::curvePoint, Cursor::move},
    {moveCurvePointX, kOwnId, Shown::curvePoint, Cursor::moveHorizontally},
    {moveCurvePointY, kOwnId, Shown::curvePoint, Cursor::moveVertically},

    // Boxes
    {anchorBox, kOwnId, Shown::rubberLine, Cursor::anchor},
    {createBox, kOwnId, Shown::rubberRectangle, Cursor::create},
    {moveBox, kOwnId, Shown::rubberRectangle, Cursor::move},
    {resizeBoxWidth, kOwnId, Shown::rubberRectangle, Cursor::resizeHorizontally},
    {resizeBoxHeight, kOwnId, Shown::rubberRectangle, Cursor::resizeVertically},
    {resizeBox, kOwnId, Shown::rubberRectangle, Cursor::resizeFalling},

    // The world view
    {resizeVisiblePart, kAsClick, Shown::rubberRectangle, Cursor::resizeFalling},
    {moveVisiblePart, kAsClick, Shown::rubberRectangle, Cursor::move},
    {resizeWindow, kAsClick, Shown::rubberRectangle, Cursor::resizeFalling},
    {moveWindow, kAsClick, Shown::rubberRectangle, Cursor::move},
    {closeWindow, kAsClick},
  });
}();
// clang-format on

}  // namespace

// The reference points into the constant table, so it may be kept. The search takes the first row
// with that id; a second one would have no effect.
const ActionTraits& traitsOf(Action action) {
  const auto found = std::ranges::find(kActions, action, &ActionTraits::id);
  // An action without a row behaves like a click with the arrow cursor.
  return found == std::end(kActions) ? kActions[0] : *found;
}

int getPublicInteractionMode(Action action) {
  const int publicId = traitsOf(action).publicId;
  // moveNode has 0 in its row and yields its own 1001, while createLink, 1080, yields 1101.
  return publicId == kOwnId ? static_cast<int>(action) : publicId;
}

}  // namespace app

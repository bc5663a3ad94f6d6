#pragma once

#include <cstdint>

#include "app/chart_types.h"
#include "vocabulary/flags.h"

// What the user can do with the mouse, and one table of all that is known about each action.
namespace app {

// The tool that the application has chosen.
enum class BasicMode {
  arrow = 0,
  stamp = 2,    // creates nodes
  hammer = 3,   // deletes them
  pencil = 4,   // creates links
  scissor = 5,  // deletes them
  insertCurvePoint = 31,
  createBox = 36,
};

enum class Action {
  none = 2000,  // a click is all that can come of it

  deleteNode = 3,
  deleteLink = 5,
  insertCurvePoint = 31,

  moveNode = 1001,
  moveNodeInRow = 1002,
  moveNodeVertical = 1003,
  moveLayer = 1004,
  resizeLeft = 1005,
  resizeRight = 1006,
  copyNode = 1007,
  copyNodeInRow = 1081,
  copyNodeVertical = 1083,
  createNode = 1011,  // not yet dragged
  createNodeResizeRight = 1012,
  moveGroupInDiagram = 1100,
  awaitDrop = 1017,
  dragDropNode = 1018,
  createLink = 1080,

  moveNodeInTable = 1008,
  moveGroupInTable = 1009,
  toggleGroup = 1013,
  copyNodeInTable = 1015,

  moveLeftTableSash = 1021,
  moveRightTableSash = 1022,
  moveHistogramSash = 1023,
  moveAdditionalDiagramSash = 1024,
  pressSashButton = 1025,

  moveDateLine = 1031,

  resizeLeftTableColumn = 1041,
  resizeRightTableColumn = 1042,
  sortByColumn = 1043,

  moveCurvePoint = 1051,
  moveCurvePointX = 1052,
  moveCurvePointY = 1053,

  moveSectionStart = 1061,
  resizeUnitWidth = 1062,
  resizeNumericUnitWidth = 1063,
  dragNumericScaleBottom = 1064,
  dragNumericScaleTop = 1065,
  dragNumericScaleMinimum = 1066,
  dragNumericScaleMaximum = 1067,

  anchorBox = 1071,
  createBox = 1072,
  moveBox = 1073,
  resizeBoxWidth = 1074,
  resizeBoxHeight = 1075,
  resizeBox = 1076,

  // In the world view.
  resizeVisiblePart = 1601,
  moveVisiblePart = 1602,
  resizeWindow = 1603,
  moveWindow = 1604,
  closeWindow = 1605,
};

enum class Cursor {
  arrow,
  move,
  moveHorizontally,
  moveVertically,
  insertAbove,  // the row under the pointer
  insertBelow,
  copy,
  resizeStart,
  resizeEnd,
  resizeHorizontally,
  resizeVertically,
  resizeFalling,  // from the top left to the bottom right
  resizeRising,
  splitColumns,
  splitRows,
  create,
  link,
  anchor,
  remove,
  drop,
  noDrop,
};

// What an action can change of a node.
enum class Aspects : uint32_t { none = 0, start = 1, end = 2, duration = 4, row = 8, all = 15 };
VOCABULARY_FLAGS(Aspects);

// What follows the pointer.
enum class DragFeedback {
  none,
  wholeNode,
  nodeInRow,
  nodeVertical,
  nodeStart,
  nodeEnd,
  oneLayer,
  tableRow,
  rubberLine,
  rubberRectangle,
  curvePoint,
};

// How a browser lets the rectangle of a phantom follow the pointer.
enum class BrowserMoves : uint32_t {
  none = 0,
  horizontal = 1,
  leftEdge = 2,
  rightEdge = 4,
  vertical = 8,
  topEdge = 16,
  bottomEdge = 32,
  inProportion = 64,
};
VOCABULARY_FLAGS(BrowserMoves);

struct ActionTraits {
  Action id;
  int publicId = 0;  // what the application is told; 0 for the id itself
  DragFeedback feedback = DragFeedback::none;
  Cursor cursor = Cursor::arrow;
  Aspects aspects = Aspects::all;
  Modification modification = Modification::anything;
  BrowserMoves browserMoves = BrowserMoves::none;
  Action move = Action::none;  // of a copy, when the control key is let go
  Action copy = Action::none;  // of a move, when it is pressed
};
const ActionTraits& traitsOf(Action action);

// The others happen with a click.
inline bool isDragAction(Action action) { return traitsOf(action).feedback != DragFeedback::none; }
inline bool isCopyAction(Action action) { return traitsOf(action).move != Action::none; }
int getPublicInteractionMode(Action action);

}  // namespace app

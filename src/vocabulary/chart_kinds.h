#pragma once

#include <cstdint>

#include "vocabulary/flags.h"

// The kinds, modes and codes of charts. Their attributes are named in chart.h.
namespace vocabulary {

enum class ChartKind : int32_t { other = 0, tree = 1, net = 2, bar = 3, parent = 4 };

// Where a border box stands beside the diagram.
enum class BorderSide : int32_t { none = 0, top = 20, bottom = 21, left = 22, right = 23 };

// The kinds of work that a chart can put off. They are not counted: one resume ends any number of
// suspensions.
enum class Updates : uint32_t {
  none = 0,
  layout = 1,   // the widths of bands; resuming it resumes `frames` too
  drawing = 2,  // invalidation of the views
  treeRebuild = 4,
  linkRouting = 8,  // and placing nodes again
  formatRelayout = 16,
  frames = 32,
  curves = 64,
  forDeletion = 0x44455354,  // suspends everything, without any work
};
VOCABULARY_FLAGS(Updates);

enum class UpdateState : int32_t { on = 1, off = 2 };

enum class LinkCorners : int32_t { byDefault = 0, rightAngled = 1, bevelled = 2, rounded = 3 };

// Where the symbol of a link's end is drawn.
enum class LinkSymbolPlace : int32_t {
  unset = 0,
  atPort = 101,
  atSections = 1166,
  atPortAndMiddle = 1551,
  inMiddle = 1552,
};

// Why the last output of a chart could not be made.
enum class OutputStatus : int32_t {
  ok = 0,
  unknownType = 1,
  deviceFailed = 2,
  noSpaceAcross = 3,
  noSpaceDown = 4,
  topBoxTooWide = 5,
  bottomBoxTooWide = 6,
  leftBoxTooHigh = 7,
  rightBoxTooHigh = 8,
  rowTooHigh = 9,
  columnTooWide = 10,
  zoomTooSmall = 11,
  timeScaleOverflow = 12,
  tableTooWide = 13,
  tooFewPagesAcross = 14,
  numericBandTooHigh = 15,
  paintingFailed = 16,
  timesReversed = 17,
  timesOutside = 18,
};

// As the text of ChartAttr::printsDiagram and printedColumns: the value is meant for the chart's
// outputs without a page layout, not for its page layout.
inline constexpr char16_t kOwnOutputSetting[] = u"ZUV";

// Which drags of a bar with a calendar count in working time; the others count in elapsed time.
enum class WorkTimeMode : int16_t {
  always = 1,
  never = 2,    // as any other value; a move is led by the edge in front
  ofEnd = 3,    // changes of the end; a move is led by the start
  ofStart = 4,  // changes of the start; a move is led by the end
};

// Which extent of a chart has changed.
enum class ExtentChange : int32_t { height = 23, width = 24 };

// When a client is asked to draw an object.
enum class DrawPhase : int32_t { before = 31, after = 32 };

}  // namespace vocabulary

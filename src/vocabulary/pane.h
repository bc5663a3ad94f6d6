#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/position.h"

namespace vocabulary {

enum class HorizontalBarSide { none = 0, top = 1, bottom = 2 };
enum class VerticalBarSide { none = 0, left = -3, right = -2 };

// The end of its extent at which a pane stays, from left to right.
enum class PaneAlignment { none = 0, start = -3, end = -2 };

// Whether a scroll bar at the top or on the left fills its margin, or leaves room for the view's
// own frame line.
enum class BarLayout { fillsMargin = 1, besideFrameLine = 2 };

// For paneScrollByOption.
enum class PaneScroll {
  lineUp = 1,
  lineDown = 2,
  pageUp = 3,
  pageDown = 4,
  lineLeft = 5,
  lineRight = 6,
  pageLeft = 7,
  pageRight = 8,
  toTop = 11,
  toLeftEnd = 12,
  toBottom = 13,
  toRightEnd = 14,
  // The view starts at the value. It counts in the pane's coordinates, whichever of these is used.
  leftTo = 77,
  leftToPercent = 16,
  leftToThumb = 10015,
  topTo = 78,
  topToPercent = 18,
  topToThumb = 10016,
  recalculate = 1008,  // limits and scroll bars
};

// What a PaneAttr::scrollCodeCallback is told in place of a PaneScroll.
enum class ScrollCode {
  lineBack = 0,
  lineForward = 1,
  pageBack = 2,
  pageForward = 3,
  toStart = 6,
  toEnd = 7,
  other = -9999,
};

enum class ScrollPhase { before = 31, after = 32 };

struct PaneAttr : Names<PaneAttr> {
  static constexpr Get<ViewAttr> view{1007};
  static constexpr Both<int> userValue{200};
  static constexpr Both<Chars> name{1117};
  static constexpr Both<Pointer> window{1018};  // only kept
  static constexpr Set<bool> traced{1199};      // into "panes.ctr"

  // The extent that can be scrolled through.
  static constexpr Both<Coordinates> coordinates{1009};  // world or percent; resets the limits
  static constexpr Both<int> leftLimit{77, 16};
  static constexpr Both<int> rightLimit{79, 17};
  static constexpr Both<int> topLimit{78, 18};
  static constexpr Both<int> bottomLimit{80, 19};
  // Once the pane has these positions, each recalculation takes the limits from them.
  static constexpr Set<PositionKind> makePositions{1};
  static constexpr Get<PositionAttr> startPosition{52};
  static constexpr Get<PositionAttr> endPosition{53};
  static constexpr Set<PaneAlignment> alignment{1017, 1234567};
  static constexpr Set<bool> alwaysKeepsWithinLimits{1021};  // also without a scroll bar
  static constexpr Get<int> left{1022};
  static constexpr Get<int> top{1023};

  // Scrolling.
  static constexpr Both<int> stepsPerPage{1010};
  static constexpr Both<int> snapPercent{1011};  // steps that end so near to an end go there
  static constexpr Set<PaneAttr> addHorizontalFollower{1003};
  static constexpr Set<PaneAttr> addVerticalFollower{1004};

  // Scroll bars.
  static constexpr Get<Pointer> horizontalBar{1005};  // a PaneScrollBar, or null
  static constexpr Get<Pointer> verticalBar{1006};
  static constexpr Both<int> barThickness{1002};  // pixels
  static constexpr Set<BarLayout> barLayout{2408};
  static constexpr Set<bool> frameLineShown{36, Through{39}};  // as of its view

  // Before and after each scroll; the types stand in api/panes/pane_control.h.
  static constexpr Set<bool> callbacksEnabled{1016};
  static constexpr Set<Pointer> scrollCodeCallback{1012};
  static constexpr Both<int> scrollCodeData{1013};
  static constexpr Set<Pointer> scrollCallback{1014};
  static constexpr Both<int> scrollData{1015};
  static constexpr Set<Pointer> wideScrollCallback{1019};
  static constexpr Both<Pointer> wideScrollData{1020};
};

}  // namespace vocabulary

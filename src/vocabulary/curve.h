#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"
#include "vocabulary/time_unit.h"

namespace vocabulary {

// How the points of a curve are joined.
enum class CurveKind : int32_t {
  line = 214,
  capacity = 215,  // a value holds up to the next point
  step = 216,      // it changes half-way between the points
};

// What the area of a curve is filled to.
enum class FillKind : int32_t { none = 0, axis = 131, numericLine = 136, curve = 153 };

enum class CurveFillMode : int32_t {
  plain = 1351,
  aboveAndBelow = 1352,  // below the reference in the second highlight
  overload = 1353,       // above the second reference in the second highlight
};

// The values within each period become one point.
enum class CurvePeriod : int32_t {
  none = 2,
  years = 1338,
  quarters = 1339,
  months = 1340,
  weeks = 1341,
  days = 1342,
  hours = 1343,
  minutes = 1344,
};

// How a curve is put on top of another one.
enum class CurveStacking : int32_t {
  interpolated = 1502,  // its own points rise by the base's value there
  merged = 1503,        // the points of both; values of one time are added
  aligned = 1519,       // the points of both; each is the sum of both curves there
};

// What ycModifyCurveData does with its three numbers and its value.
enum class CurveOperation : int32_t {
  generate = 1361,        // from, to, calendar: replaces the points by one block
  loadSetPoints = 1362,   // takes the curve's own points from its data containers
  addBlock = 1363,        // from, to, calendar
  addNodeBlock = 1364,    // node, layer, kIgnoreNodeCalendar or any other number
  storeSetPoints = 1365,  // writes its own points into the containers, and drops them
  bake = 1380,            // the computed points become those that it starts from
};
inline constexpr int32_t kIgnoreNodeCalendar = 240814120;

struct CurveAttr : Names<CurveAttr, ObjectAttr> {
  static constexpr Both<CurveKind> kind{214};
  static constexpr Set<PositionAttr> position{123};  // none takes it out of the chart
  static constexpr Get<Filled<PositionAttr>> readPosition{123};
  static constexpr Both<bool> visible{25};
  static constexpr Set<bool> visibleQuietly{1842};  // without a repaint
  static constexpr Both<int> priority{60};          // −1000 to 1000

  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Both<HighlightAttr> secondHilite{1335};
  static constexpr Both<CurveFillMode> fillMode{1350};
  // FillKind::none, FillKind::axis, or the handle of a curve or numeric line.
  static constexpr Both<int> fillReference{213};
  static constexpr Both<int> secondFillReference{1327};
  static constexpr Both<CurveAttr> stackedOn{212};

  static constexpr Both<DataContainerAttr> times{210};
  static constexpr Both<DataContainerAttr> values{211};
  static constexpr Both<bool> pointsFromContainers{1367};  // else it has points of its own
  static constexpr Both<TimeUnit> stepUnit{41};
  static constexpr Both<int> unitsPerStep{1378};  // of generated points; 0: at changes only

  static constexpr Both<bool> sortsPoints{1336};
  static constexpr Both<CurvePeriod> period{1337};
  static constexpr Both<bool> accumulates{1329};
  static constexpr Both<int> multiplier{1330};
  static constexpr Both<int> divisor{1331};
  static constexpr Both<int> addend{1332};
  static constexpr Both<int> subtrahend{1333};
  static constexpr Both<Chars> operationOrder{1334};  // of those five: "CMDAS"
  static constexpr Set<> recompute{1328};

  static constexpr Both<MarkType> markType{5, 1182};
  // By the entry of the point in the data containers; −1 unmarks all, and ends the walk.
  static constexpr Set<int> markPointWithHandles{1118};
  static constexpr Set<int> markPointWithFrame{1119};
  static constexpr Set<int> unmarkPoint{1120};
  static constexpr Get<int> firstMarkedPoint{1121};
  static constexpr Get<int> nextMarkedPoint{1122};

  // Also of a collection or selector of curves.
  static constexpr Get<int> lowestValue{1354};
  static constexpr Get<int> highestValue{1355};
  // Where the curve rises above its second reference and comes down again, in turns.
  static constexpr Get<Filled<PositionAttr>> firstOverloadPosition{1516};
  static constexpr Get<Filled<PositionAttr>> nextOverloadPosition{1517};
  static constexpr Get<Filled<PositionAttr>> firstOverloadPoint{1696};
  static constexpr Get<Filled<PositionAttr>> nextOverloadPoint{1697};
};

}  // namespace vocabulary

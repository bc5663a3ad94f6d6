#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Forward from the first operation, or backward from the last one. Everything else is the same.
struct Direction {
  int code;               // 1 or 2, as in the caller's tables
  int step;               // to the next period, and to the next row
  Point PlanRow::*start;  // where the bookings of a row start, seen in this direction,
  Point PlanRow::*end;    //     and where they end: there the next row goes on
};

inline constexpr Direction forward{1, 1, &PlanRow::first, &PlanRow::last};
inline constexpr Direction backward{2, -1, &PlanRow::last, &PlanRow::first};

// The search for room for one operation on one resource.
struct Search {
  Engine& engine;
  TaskPlan& plan;
  PlanRow& row;
  const Direction& direction;

  const PlanRow* neighbour = nullptr;  // the nearest row with bookings that was placed before
  bool overlaps = false;               // the row needn't wait for the neighbour's end
  Point limit = {};  // where the work may start, seen in this direction; none: anywhere

  int column = 0;  // resource column
  int kind = 0;    // ResourceKind

  // Param::spreading: load for the first period, and for each of the others; 0: no limit.
  double firstShare = 0;
  double share = 0;

  // Counted from the first booking on.
  int interruptions = 0;  // periods that were not there for the operation alone
  int idlePeriods = 0;    // periods without a booking

  bool isForward() const { return direction.step > 0; }
  bool isBefore(int period, int other) const { return (other - period) * direction.step > 0; }
  bool isInside(int period) const { return period >= 1 && period < engine.periods; }
  // The row that is placed after this one; null behind the last.
  const PlanRow* after(const PlanRow& other) const {
    return plan.row(other.number + direction.step);
  }
};

// Periods that the next operation waits for the post time of this one.
int postPeriods(const Engine& engine, const PlanRow& row);

// Books the row into the first periods that take it. False when there are none: nothing of the row
// is booked then.
bool findRoom(Search& search);

}  // namespace planning

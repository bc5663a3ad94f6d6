#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Forward from the first operation, or backward from the last one. Everything else is the same.
struct Direction {
  int code;              // 1 or 2, as in the caller's tables
  int step;              // to the next period, and to the next row
  Time PlanRow::*start;  // where the work of a row starts, seen in this direction,
  Time PlanRow::*end;    //     and where it ends
};

inline constexpr Direction forward{1, 1, &PlanRow::start, &PlanRow::end};
inline constexpr Direction backward{2, -1, &PlanRow::end, &PlanRow::start};

// The search for room for one operation on one resource.
struct Search {
  Engine& engine;
  TaskPlan& plan;
  PlanRow& row;
  const Direction& direction;

  const PlanRow* neighbour = nullptr;  // the nearest row with a place that was placed before
  bool overlaps = false;  // the later of the two needn't wait for the earlier one's end
  Time limit = 0;         // where the work may start, seen in this direction,
  Time border = 0;        //     and where it has to end
  int firstItems = 0;     // period before which it makes no item; 0: any

  int column = 0;  // resource column
  int kind = 0;    // ResourceKind

  // Param::spreading: load for the first period, and for each of the others; 0: no limit.
  double firstShare = 0;
  double share = 0;

  // Of the last period without enough material, where that was the reason:
  int missing = 0;         // the material, and
  double loadWithout = 0;  // the load that would have been done with that period

  // Periods that count from the first booking on.
  struct Periods {
    int count = 0;
    int first = 0;
    void add(int period) {
      if (count++ == 0) first = period;
    }
  };
  Periods interruptions = {};  // that were not there for the operation alone
  Periods idle = {};           // without a booking

  // Param::longestRest: periods that the work may rest, and whether a start was refused for them.
  int longestRest = 0;
  bool restsTooLong = false;

  bool isForward() const { return direction.step > 0; }
  bool isBefore(Time time, Time other) const { return (other - time) * direction.step > 0; }
  bool isInside(int period) const { return period >= 1 && period < engine.periods; }
  // The row that is placed after this one; null behind the last.
  const PlanRow* after(const PlanRow& other) const {
    return plan.row(other.number + direction.step);
  }
};

// Finds the place of the row: of a moment at once, else with bookings in the first periods that
// take it. False when there is none: nothing of the row is booked then.
bool findRoom(Search& search);

// Takes the row's bookings back, and all later ones.
void undo(Engine& engine, PlanRow& row);

}  // namespace planning

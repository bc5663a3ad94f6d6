/*
 * Works out the timing rules of a row from its operation columns, the engine's params and the
 * places that rows already have. The gap functions look back, against the direction of the search,
 * to what was placed before; dueDateFits looks ahead to what still has to be placed. Rows without
 * a place give 0 or are passed over, so the rules can be asked while a task is only partly placed.
 * Loads come from work.cpp and hold for the row's present resource. Only spreadEvenly writes
 * anything: the shares in Search.
 */
#include "planning-engine/placing/row_rules.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/modes.h"
#include "planning-engine/numbers.h"
#include "planning-engine/placing/work.h"

namespace planning {
namespace {

// How many periods later than the end of the operation before it the row may start; 0: any number.
double longestGap(const Engine& engine, const PlanRow& row) {
  // The row's own value decides whether there is a limit, the general one how large it is: own 5
  // and general 3 give 3, but own 0 and general 3 give 0.
  const int own = row.operation[OperationColumn::longestGap];
  const double general = engine.params[Param::largestGap];
  return own > 0 && general > 0 ? general : own;
}

}  // namespace

bool onlyPassesTime(const PlanRow& row) {
  return row.operation[OperationColumn::longestGap] == countsForNextGap;
}

bool isUnderWay(const PlanRow& row) { return row.operation[OperationColumn::hasBegun] == 1; }

int preparationPeriods(const PlanRow& row) { return row.operation[OperationColumn::startOffset]; }

// Rounded up to full periods: a time of 25 with a fullPeriod of 10 gives 3.
int postPeriods(const Engine& engine, const PlanRow& row) {
  const int time = row.operation[OperationColumn::postTime];
  if (time == 0 || !engine.on(Param::postTimes)) return 0;
  return toInt(std::ceil(time / engine.fullPeriod));
}

int lastPeriodOf(const Engine& engine, const PlanRow& row) {
  return row.hasPlace() ? row.lastPeriod() + postPeriods(engine, row) : 0;
}

int lastPeriodOf(const Engine& engine, const TaskPlan& plan) {
  int last = 0;
  for (const PlanRow& row : plan.rows) last = std::max(last, lastPeriodOf(engine, row));
  return last;
}

PlanRow* gapNeighbour(const Search& search) {
  if (onlyPassesTime(search.row) || isUnderWay(search.row)) return nullptr;
  const int step = search.direction.step;
  PlanRow* other = search.plan.row(search.row.number - step);
  // Rows that only pass time are skipped, so their duration is part of the gap that is measured.
  while (other != nullptr && (!other->hasPlace() || onlyPassesTime(*other))) {
    other = search.plan.row(other->number - step);
  }
  return other;
}

int excessGap(const Search& search) {
  const Engine& engine = search.engine;
  if (!engine.on(Param::gapRules) || !search.row.hasPlace()) return 0;
  const PlanRow* const neighbour = gapNeighbour(search);
  if (neighbour == nullptr) return 0;
  const PlanRow& earlier = search.isForward() ? *neighbour : search.row;
  const PlanRow& later = search.isForward() ? search.row : *neighbour;
  const double longest = longestGap(engine, later);
  // The limit is that of the later row, whichever of the two was placed first. With the earlier
  // one done in period 12, post periods included, a start in 18 and a limit of 4, the excess is 2.
  return longest > 0 ? toInt(later.firstPeriod() - lastPeriodOf(engine, earlier) - longest) : 0;
}

std::optional<double> loadBeforeOverlap(const Engine& engine, const PlanRow& earlier,
                                        const PlanRow& later) {
  const bool mayOverlap = !earlier.isMoment && !later.isMoment && !onlyPassesTime(earlier);
  if (later.overlap == 0 || !mayOverlap) return std::nullopt;
  // A negative overlap lets the later row start without any load done before it.
  if (later.overlap < 0) return 0;
  // The overlap is itself a load when Param::loadDone is on, else a number of items whose load
  // includes the setup.
  const double load =
      engine.on(Param::loadDone) ? later.overlap : loadOfFirstItems(engine, earlier, later.overlap);
  // The load of the earlier row is what is left to do, so what is done must come off here too. A
  // needed load of 20 with 4 done leaves 16; if the row has no more than 16 left, the later one
  // waits for its end.
  const double open = std::max(load - loadDoneOn(engine, earlier, earlier.resource), 0.0);
  return load > 0 && open < earlier.load ? std::optional(open) : std::nullopt;
}

bool sharesPeriods(const Engine& engine, const PlanRow& row) {
  const int own = row.operation[OperationColumn::longestInterruption];
  return row.operation[OperationColumn::largestLoad] > 0 || own > 0 ||
         engine.params[Param::longestInterruption] > 0;
}

int startAsFormer(const Engine& engine, const PlanRow& row) {
  if (row.operation[OperationColumn::formerOfItems] != 1) return row.firstPeriod();
  const double setup = loadOfFirstItems(engine, row, 0);
  // The tolerance carries the search past a booking that ends exactly with the setup, to the one
  // in which the first item is made.
  return toInt(timeOfLoad(engine, row, setup + loadTolerance));
}

// 0 takes the general value; a negative own value means no tolerance at all, whatever the general
// one says.
double startTolerance(const Engine& engine, const PlanRow& row) {
  const int own = row.operation[OperationColumn::startTolerance];
  return own == 0 ? engine.params[Param::startTolerance] : std::max(own, 0);
}

bool decidesKind(const Engine& engine, const PlanRow& row) {
  const double key = engine.params[Param::kindOperation];
  return key == 0 || key == row.operation[OperationColumn::key];
}

void spreadEvenly(Search& search) {
  const PlanRow& row = search.row;
  int periods = 0;
  for (int period = std::max(row.earliest, 1);
       period <= std::min(row.latest, search.engine.periods - 1); ++period) {
    // Whole capacity counts, not what is free, so bookings of others don't change the shares.
    if (search.engine.capacity.whole(period, search.column) > 0) ++periods;
  }
  search.share = search.firstShare = 0;
  if (periods == 0) return;
  // Load 10 over 4 periods gives shares of 2 and a first one of 4. Load 3 over 4 gives 0, and the
  // first share holds it all.
  search.share = std::floor(row.load / periods);
  search.firstShare = row.load - search.share * (periods - 1);
}

bool dueDateFits(const Search& search, int period) {
  const Engine& engine = search.engine;
  const double key = engine.params[Param::dueDateOperation];
  const double perPeriod = engine.params[Param::dueDateLoad];
  if (key <= 0 || perPeriod <= 0 || search.after(search.row) == nullptr ||
      search.kind != ResourceKind::limited || search.row.operation[OperationColumn::key] != key) {
    return true;
  }
  double open = 0;
  for (const PlanRow* row = &search.row; row != nullptr; row = search.after(*row)) {
    open += row->load - row->booked;
  }
  // Open load 50 at 10 per period is 5 periods of work; one started block of 7 adds lostPeriods
  // once. With 2 of those, a forward start in period 20 ends in 28, a backward one in 12. That end
  // must lie strictly inside the limit.
  const double work = std::ceil(open / perPeriod);
  const double lost = std::ceil(work / 7) * engine.params[Param::lostPeriods];
  const double end = period + search.direction.step * (lost + 1 + work);
  if (search.isForward()) {
    return end < std::min(search.plan.latest + engine.params[Param::toleranceAfter],
                          double(engine.periods));
  }
  return end > std::max(search.plan.earliest - engine.params[Param::toleranceBefore], 1.0);
}

}  // namespace planning

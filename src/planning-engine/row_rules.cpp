/*
 * Checks whether a row may start in a period, and works out even shares of its load. gapFits looks
 * back to the neighbour that has its place and, through nextCanFollow, ahead to the row placed
 * next; dueDateFits estimates the end of all rows still to come. The look ahead reads capacity but
 * books nothing. Distances are multiplied by the search's step, 1 or -1, so that one comparison
 * serves both directions.
 */
#include "planning-engine/row_rules.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"
#include "planning-engine/period.h"

namespace planning {
namespace {

bool isEarlier(const PlanRow& row, const PlanRow& other) { return row.number < other.number; }

// How many periods later than the end of the operation before it the row may start; 0: any number.
double longestGap(const Engine& engine, const PlanRow& row) {
  const int own = row.operation[OperationColumn::longestGap];
  const double general = engine.params[Param::largestGap];
  // The general limit replaces the row's own instead of adding to it: 5 and 3 give 3, 5 and 0 give
  // 5, and 0 stays 0 whatever the general limit is.
  return own > 0 && general > 0 ? general : own;
}

// Whether one of the resources that can do the operation has time for a start in the period.
bool canStart(const Engine& engine, const PlanRow& row, int period) {
  const auto hasTime = [&](int resource) {
    if (resource == 0 || !engine.hasCapacity(resource)) return false;
    const int column = engine.resources[resource][ResourceColumn::column];
    return engine.capacity.free(period, column) > 0 &&
           (engine.on(Param::startInUsedPeriods) || !engine.capacity.used(period, column));
  };
  return row.selected ? std::ranges::any_of(
                            engine.resourcesOfGroup[row.operation[OperationColumn::group]], hasTime)
                      : hasTime(row.resource);
}

// The period in which the row would be done if it started in `period`.
int endFrom(const Search& search, int period) {
  double open = search.row.load - search.engine.capacity.free(period, search.column);
  while (open > 0 && search.isInside(period + search.direction.step)) {
    period += search.direction.step;
    open -= search.engine.capacity.free(period, search.column);
  }
  return period;
}

// Whether the row that is placed next can start near enough to this one, if this one starts in the
// period.
bool nextCanFollow(const Search& search, int period) {
  const Engine& engine = search.engine;
  const PlanRow* const next = search.after(search.row);
  if (next == nullptr || next->isComplete()) return true;
  // In the task's order, whatever the search's direction: the gap limit belongs to the later row,
  // the post time to the earlier.
  const auto [earlier, later] = std::minmax(search.row, *next, isEarlier);
  const double longest = longestGap(engine, later);
  if (longest <= 0) return true;

  const int step = search.direction.step;
  const int end = endFrom(search, period);
  const int wait = postPeriods(engine, earlier);
  int start = end + step * wait;
  if (later.overlap != 0) {
    start = period;
  } else if (start == period) {
    start += step;  // no two start in the same period
  }
  // Forward, with an end in 5, a wait of 2 and a gap of 3, this tries periods 7 to 10.
  for (; (start - end) * step <= longest + wait && search.isInside(start); start += step) {
    if (canStart(engine, *next, start)) return true;
  }
  return false;
}

}  // namespace

double startTolerance(const Engine& engine, const PlanRow& row) {
  const int own = row.operation[OperationColumn::startTolerance];
  // A negative tolerance of the row's own means none at all; 0 hands over to the general one.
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
    if (search.engine.capacity.whole(period, search.column) > 0) ++periods;
  }
  search.share = search.firstShare = 0;
  if (periods == 0) return;
  search.share = std::floor(row.load / periods);
  // A load of 10 over 4 periods gives shares of 2 and a first one of 4.
  search.firstShare = row.load - search.share * (periods - 1);
}

bool gapFits(const Search& search, const Offer& offer, int& period) {
  const Engine& engine = search.engine;
  if (!engine.on(Param::gapRules) || search.row.booked > 0) return true;
  if (const PlanRow* const neighbour = search.neighbour) {
    const double longest = longestGap(engine, std::max(search.row, *neighbour, isEarlier));
    const Point end = search.overlaps ? neighbour->*search.direction.end : search.limit;
    if (longest > 0 && (period - end.period) * search.direction.step > longest) {
      period = search.isForward() ? engine.periods : 1;  // the gap only grows from here on
      return false;
    }
  }
  return offer.load == 0 || nextCanFollow(search, period);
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
  // With an open load of 20, 4 per period and 2 lost periods: 5 periods of work and 2 lost ones,
  // so a start in 10 going forward ends in 18, which must lie before the limit.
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

#include "planning-engine/row_rules.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "planning-engine/numbers.h"
#include "planning-engine/period.h"

namespace planning {
namespace {

// Periods from `period` to the one in which the next operation could be done.
int spanWith(const PlanRow& next, const Search& search, const Offer& offer, int period) {
  const Engine& engine = search.engine;
  if (next.resource == 0 || !engine.hasCapacity(next.resource)) return 0;
  const int column = engine.resources[next.resource][ResourceColumn::column];
  const int step = search.direction.step;
  double open = next.load;
  int last = period;
  int current = period + step * toInt(std::ceil(search.row.load / offer.free));
  for (; open > 0 && search.isInside(current); current += step) {
    const float free = engine.capacity.free(current, column);
    if (free > 0) last = current;
    open -= free;
  }
  return std::abs(last - period);
}

}  // namespace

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
    if (search.engine.capacity.whole(period, search.column) > 0) ++periods;
  }
  search.share = search.firstShare = 0;
  if (periods == 0) return;
  search.share = std::floor(row.load / periods);
  search.firstShare = row.load - search.share * (periods - 1);
}

bool gapFits(const Search& search, const Offer& offer, int& period) {
  const Engine& engine = search.engine;
  const int longest = search.row.operation[OperationColumn::longestGap];
  if (!engine.on(Param::gapRules) || longest <= 0 || search.row.booked > 0) return true;
  const PlanRow* const next = search.after(search.row);
  if (offer.load > 0 && next != nullptr && spanWith(*next, search, offer, period) > longest) {
    return false;
  }
  if (search.neighbour == nullptr) return true;
  const double general = engine.params[Param::largestGap];
  const int end = (search.neighbour->*search.direction.end).period;
  if (std::abs(period - end) <= (general > 0 ? general : longest)) return true;
  period = search.isForward() ? engine.periods : 1;  // the gap only grows from here on
  return false;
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

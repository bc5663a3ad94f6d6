#include "planning-engine/search.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/materials.h"
#include "planning-engine/numbers.h"
#include "planning-engine/period.h"

namespace planning {
namespace {

void reportRefusal(const Search& search, int period, int reason) {
  if (!search.engine.sendsWarnings) return;
  const PlanRow& row = search.row;
  search.engine.reports.send(
      Report::refusal, {search.plan.task, row.number, row.operationRow, toInt(row.load), period,
                        toInt(row.booked), reason, row.resource});
}

// The load of the earlier operation that must be done before the later one may start.
double loadBeforeOverlap(const Engine& engine, const PlanRow& earlier, const PlanRow& later) {
  if (engine.on(Param::loadDone)) return later.overlap;
  return later.overlap * earlier.itemTime * 100 / engine.efficiency(earlier.resource);
}

// Lets the row that is placed next start when enough of this one is done.
void releaseNext(const Search& search) {
  PlanRow& row = search.row;
  const PlanRow* const next = search.after(row);
  if (next == nullptr || next->isComplete() || row.release > 0) return;
  const PlanRow& earlier = search.isForward() ? row : *next;
  const PlanRow& later = search.isForward() ? *next : row;
  const double load = loadBeforeOverlap(search.engine, earlier, later);
  // Backward: what may be done side by side, and what is left to do of this row.
  const bool enough =
      search.isForward() ? row.booked > load : next->load - load > row.load - row.booked;
  if (later.overlap < 0) {
    row.release = (row.*search.direction.start).period;
  } else if (load > 0 && enough) {
    row.release = (row.*search.direction.end).period;
  }
}

void book(const Search& search, const Offer& offer, int period) {
  PlanRow& row = search.row;
  Capacity& capacity = search.engine.capacity;
  const double end = offer.start + search.direction.step * offer.load;
  const Booking booking{row.operationRow, search.column, period, offer.load,
                        search.isForward() ? end : offer.start};
  if (search.kind == ResourceKind::unlimited) {
    search.engine.ledger.book(booking, capacity.free(period, search.column),
                              capacity.whole(period, search.column));
  } else {
    const double rest = offer.free - offer.load;
    search.engine.ledger.book(booking, isDust(rest, offer.whole) ? 0 : static_cast<float>(rest),
                              static_cast<float>(offer.whole));
  }
  if (row.booked == 0) {
    row.*search.direction.start = {period, offer.start};
    row.startedIn = period;
    row.direction = search.direction.code;
  }
  row.*search.direction.end = {period, end};
  row.booked = offer.load == row.load - row.booked ? row.load : row.booked + offer.load;
  row.triedPeriod = period;
  row.triedColumn = search.column;
  releaseNext(search);
}

// Lets the operation end later by its post time; tells why there is no time for that, or for the
// post time of the operation before it.
int addPostTime(const Search& search) {
  const Engine& engine = search.engine;
  PlanRow& row = search.row;
  if (!engine.on(Param::postTimes)) return Reason::none;
  const int end = row.last.period + postPeriods(engine, row);
  if (search.isForward()) {
    if (row.release > 0) return Reason::none;
    if (end >= engine.periods) return Reason::postTimeAfter;
    row.last.period = end;
    return Reason::none;
  }
  if (row.release == 0) {
    const int latest =
        search.neighbour == nullptr ? engine.periods - 1 : search.neighbour->first.period;
    if (end <= latest) row.last.period = end;
  }
  const PlanRow* const before = search.after(row);
  const bool hasTime = before == nullptr || row.first.period > postPeriods(engine, *before);
  return hasTime ? Reason::none : Reason::postTimeBefore;
}

// Overlapping operations keep their order: the later one gets its last items from the earlier one,
// and never starts before it.
bool overtakesNeighbour(const Search& search) {
  if (!search.overlaps || (search.isForward() && search.row.overlap < 0)) return false;
  const auto end = search.direction.end;
  return search.isBefore((search.row.*end).period, (search.neighbour->*end).period);
}

void undo(PlanRow& row, Ledger& ledger, Ledger::Mark mark) {
  ledger.rollbackTo(mark);
  row.booked = row.itemsTaken = 0;
  row.first = row.last = {};
  row.release = 0;
}

// Books one period after the other, from `period` on, until the row is complete. Otherwise returns
// the reason, and in `period` the last one that is of no use.
int bookFrom(Search& search, int& period) {
  Engine& engine = search.engine;
  PlanRow& row = search.row;
  search.interruptions = search.idlePeriods = 0;
  for (; search.isInside(period); period += search.direction.step) {
    Offer offer = offerOf(search, period);
    if (const int reason = refusalOf(search, offer, period); reason != Reason::none) return reason;
    if (offer.load > 0 && engine.on(Param::materials)) {
      const Supply supply = takeMaterials(engine, search.plan, row, period, offer.load);
      if (supply == Supply::forbidden) return Reason::noMaterial;
      if (supply == Supply::later) offer.load = 0;
    }
    if (offer.load > 0) book(search, offer, period);
    if (!row.isComplete()) continue;
    if (overtakesNeighbour(search)) {
      period = row.startedIn;  // the very next start may do
      return Reason::neighbourOrder;
    }
    const int reason = addPostTime(search);
    if (reason != Reason::none) period = search.isForward() ? engine.periods : 1;
    return reason;
  }
  return Reason::endOfPeriods;
}

}  // namespace

int postPeriods(const Engine& engine, const PlanRow& row) {
  if (!engine.on(Param::postTimes)) return 0;
  return toInt(std::ceil(row.operation[OperationColumn::postTime] /
                         toDivisor(engine.params[Param::periodCapacity])));
}

bool findRoom(Search& search) {
  const Engine& engine = search.engine;
  PlanRow& row = search.row;
  if (row.isComplete()) return true;
  const Ledger::Mark mark = engine.ledger.mark();
  const int step = search.direction.step;
  int period = search.isForward()
                   ? std::max(row.earliest + row.operation[OperationColumn::startOffset], 1)
                   : std::min(row.latest, engine.periods - 1);
  for (; search.isInside(period); period += step) {
    if (engine.capacity.free(period, search.column) <= 0) continue;
    const int reason = bookFrom(search, period);
    if (reason == Reason::none) return true;
    reportRefusal(search, period, reason);
    undo(row, search.engine.ledger, mark);
  }
  return false;
}

}  // namespace planning

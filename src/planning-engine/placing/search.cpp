#include "planning-engine/placing/search.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/period.h"
#include "planning-engine/placing/row_rules.h"
#include "planning-engine/placing/work.h"
#include "planning-engine/quantities/materials.h"

namespace planning {
namespace {

void reportRefusal(const Search& search, int period, int reason) {
  if (!search.engine.sendsWarnings) return;
  const PlanRow& row = search.row;
  search.engine.reports.send(
      Report::refusal,
      {search.plan.task, row.number, row.operationRow, toInt(row.load), period, toInt(row.booked),
       reason, row.resource, reason == Reason::noMaterial ? search.missing : 0});
}

void book(const Search& search, const Offer& offer, int period) {
  PlanRow& row = search.row;
  Capacity& capacity = search.engine.capacity;
  const double end = offer.start + search.direction.step * offer.load;
  Booking booking{row.operationRow, search.column, period, offer.load,
                  search.isForward() ? end : offer.start};
  if (offer.waits) booking.queue = {end, search.direction.step};
  if (search.kind == ResourceKind::unlimited) {
    search.engine.ledger.book(booking, capacity.free(period, search.column),
                              capacity.whole(period, search.column));
  } else {
    const double rest = offer.free - offer.load;
    search.engine.ledger.book(booking, isDust(rest, offer.whole) ? 0 : static_cast<float>(rest),
                              static_cast<float>(offer.whole));
  }
  if (row.booked == 0) {
    row.*search.direction.start = timeIn(period, offer.start, offer.whole);
    row.startedIn = period;
    row.direction = search.direction.code;
  }
  row.booked = offer.load == row.load - row.booked ? row.load : row.booked + offer.load;
  if (row.isComplete()) row.*search.direction.end = timeIn(period, end, offer.whole);
  row.triedPeriod = period;
  row.triedColumn = search.column;
}

// Whether work that has begun keeps its resource while it rests: it may not be interrupted.
bool keepsResourceAtRest(const Search& search) {
  const PlanRow& row = search.row;
  return (row.isBooked() || isUnderWay(row)) && search.kind != ResourceKind::unlimited &&
         !sharesPeriods(search.engine, row);
}

// From there on, seen in the direction, the row and its neighbour no longer overlap. In front of
// the first row stands the end of the work that its task continues.
Time endOfOverlap(const Search& search) {
  if (search.neighbour == nullptr) return search.plan.continuation.earliestEnd;
  const PlanRow& neighbour = *search.neighbour;
  return search.isForward() ? neighbour.end : neighbour.start - preparationPeriods(neighbour);
}

// Overlapping operations keep their order: the later one starts when the earlier one has done
// enough, and gets its last items from it.
bool keepsOverlap(const Search& search) {
  const PlanRow& row = search.row;
  if (!search.overlaps) return true;
  if (search.isForward()) return row.overlap < 0 || row.end >= endOfOverlap(search);
  const double load = loadBeforeOverlap(search.engine, row, *search.neighbour).value_or(0);
  return timeOfLoad(search.engine, row, load) <= endOfOverlap(search);
}

// Whether the row starts in time after the work that its task continues.
bool startsInTime(const Search& search) {
  const PlanRow& row = search.row;
  const TaskPlan& plan = search.plan;
  if (row.firstPeriod() <= std::min(plan.continuation.latestStart, plan.latestStart)) return true;
  return std::any_of(plan.rows.begin(), plan.rows.begin() + (row.number - 1),
                     [](const PlanRow& before) { return before.isMoment || before.load > 0; });
}

// Tells why a complete row cannot stay where it is. `period` is then the last one from which no
// start is of use.
int refusalOfPlace(Search& search, int& period) {
  const PlanRow& row = search.row;
  if (search.isBefore(search.border, row.*search.direction.end)) {
    period = search.isForward() ? search.engine.periods : 1;
    return Reason::taskWindow;
  }
  period = row.startedIn;
  if (search.firstItems != 0 && startAsFormer(search.engine, row) < search.firstItems) {
    return Reason::taskWindow;
  }
  if (!startsInTime(search)) {
    if (search.isForward()) period = search.engine.periods;
    return Reason::gap;
  }
  if (!keepsOverlap(search)) {
    const Time end = endOfOverlap(search);
    if (period == toInt(end) && search.isBefore(search.limit, end)) {
      search.limit = end;  // there may be room in the rest of the period
      period -= search.direction.step;
    }
    return Reason::neighbourOrder;
  }
  return row.reach != 0 && search.isBefore(row.triedPeriod, row.reach) ? Reason::gap : Reason::none;
}

// Books one period after the other, from `period` on, until the row is complete. Otherwise returns
// the reason, and in `period` the last one that is of no use.
int bookFrom(Search& search, int& period) {
  Engine& engine = search.engine;
  PlanRow& row = search.row;
  search.interruptions = search.idle = {};
  bool lacksMaterial = false;
  for (; search.isInside(period); period += search.direction.step) {
    Offer offer = offerOf(search, period);
    if (const int reason = refusalOf(search, offer, period); reason != Reason::none) {
      if (lacksMaterial) reportRefusal(search, period, Reason::noMaterial);  // it took the time
      return reason;
    }
    if (offer.load > 0 && engine.on(Param::materials)) {
      const Supply supply = takeMaterials(search, offer, period);
      if (supply == Supply::forbidden) {
        search.loadWithout = row.booked + offer.load;
        return Reason::noMaterial;
      }
      if (supply == Supply::rests && keepsResourceAtRest(search)) {
        if (row.isBooked() && std::abs(period - row.triedPeriod) > search.longestRest) {
          search.restsTooLong = true;
          return Reason::interrupted;
        }
        engine.ledger.book({0, search.column, period, 0, 0}, 0, static_cast<float>(offer.whole));
      }
      if (supply != Supply::enough) {
        offer.load = 0;
        lacksMaterial = true;
      }
    }
    if (offer.load > 0) book(search, offer, period);
    if (row.isComplete()) return refusalOfPlace(search, period);
  }
  return lacksMaterial ? Reason::noMaterial : Reason::endOfPeriods;
}

// The period to begin with: the row would do the load before `border` if it started earlier, unless
// it rests.
int startToReach(const Search& search, int first, int border, double load) {
  int period = border;
  while (load > 0 && search.isBefore(first, period)) {
    period -= search.direction.step;
    if (search.isInside(period) && !mayRest(search, period)) load -= offerOf(search, period).load;
  }
  return period;
}

// Starts before this period are of no use, as far as that can be told without booking anything.
int firstUsefulPeriod(const Search& search) {
  const PlanRow& row = search.row;
  const int first = search.isForward() ? toInt(search.limit) : toInt(std::ceil(search.limit)) - 1;
  int period = first;
  const auto reach = [&](Time border, double load) {
    const int start = startToReach(search, first, toInt(border), load);
    if (search.isBefore(period, start)) period = start;
  };
  if (row.reach != 0) reach(row.reach, row.load);
  if (search.firstItems != 0) reach(search.firstItems, loadOfFirstItems(search.engine, row, 0));
  if (!search.overlaps) return period;
  if (search.isForward()) {
    if (row.overlap > 0) reach(endOfOverlap(search), row.load);
  } else {
    const double load = loadBeforeOverlap(search.engine, row, *search.neighbour).value_or(0);
    reach(endOfOverlap(search), row.load - load);
  }
  return period;
}

// A moment comes as soon as it may, seen in the direction.
bool placeMoment(const Search& search) {
  PlanRow& row = search.row;
  Time time = search.limit;
  if (row.reach != 0) {
    time =
        search.isForward() ? std::max<Time>(time, row.reach + 1) : std::min<Time>(time, row.reach);
  }
  const bool missesLock = search.isForward() && row.startLock != 0 &&
                          std::ceil(time) > row.startLock + startTolerance(search.engine, row);
  if (missesLock || search.isBefore(search.border, time)) return false;
  row.start = row.end = time;
  return true;
}

// The last start that is of no use after one that has met a period without enough material. What is
// in stock stays there: a later start may use it before more comes.
int lastStartWithout(const Search& search, int start, int period) {
  const std::optional<int> supply = nextSupply(search.engine, search.missing, period);
  if (!supply || !search.isForward()) return period;
  return std::max(start, startToReach(search, start, *supply, search.loadWithout) - 1);
}

bool findPeriods(Search& search) {
  const Engine& engine = search.engine;
  const PlanRow& row = search.row;
  int period = firstUsefulPeriod(search);
  for (; search.isInside(period); period += search.direction.step) {
    if (engine.capacity.free(period, search.column) <= 0) continue;
    const int reason = bookFrom(search, period);
    if (reason == Reason::none) return true;
    reportRefusal(search, period, reason);
    const int start = row.isBooked() ? row.startedIn : period;
    undo(search.engine, search.row);
    if (reason == Reason::noMaterial) period = lastStartWithout(search, start, period);
  }
  return false;
}

}  // namespace

bool findRoom(Search& search) {
  if (search.row.isMoment) return placeMoment(search);
  if (search.row.isComplete()) return true;
  const int longestRest = toInt(search.engine.params[Param::longestRest]);
  const bool restsAnyway = longestRest <= 0 || isUnderWay(search.row);
  search.restsTooLong = false;
  search.longestRest = restsAnyway ? search.engine.periods : longestRest;
  if (findPeriods(search)) return true;
  search.longestRest = search.engine.periods;
  return search.restsTooLong && findPeriods(search);
}

void undo(Engine& engine, PlanRow& row) {
  engine.ledger.rollbackTo(row.mark);
  row.booked = row.itemsTaken = 0;
  row.start = row.end = 0;
}

}  // namespace planning

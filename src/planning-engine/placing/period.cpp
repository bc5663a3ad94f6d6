/*
 * Works out what a single period can give an operation, and whether the operation may use it.
 * offerOf turns the capacity of the period into a load and a starting point, and changes nothing
 * but the offer that it returns. refusalOf then holds the offer against the rules in turn and
 * answers with the first one broken. It also counts idle and interrupted periods in the Search, so
 * its answer depends on the periods asked about before.
 */
#include "planning-engine/placing/period.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/row_rules.h"

namespace planning {
namespace {

constexpr std::size_t mostBookings = 100'000;

// The load that each period of the task gets when it is spread over all of them; 0: it isn't.
double shareOfWindow(const Search& search) {
  const double earliest = search.plan.columns[TaskColumn::earliest];
  const double latest = search.plan.columns[TaskColumn::latest];
  if (search.row.operation[OperationColumn::spread] <= 0 || earliest <= 0 || latest <= 0) return 0;
  // Forward both ends count: load 80 with earliest 3 and latest 6 gives 80 / 4 = 20 a period,
  // backward 80 / 3.
  return search.row.load / toDivisor(latest - earliest + (search.isForward() ? 1 : 0));
}

// Percentages are whole numbers: one that misses a whole load by a half of a percent at most stands
// for that.
double shareOf(const Engine& engine, double whole, double percent) {
  const double unit = std::max(engine.params[Param::loadUnit], 1.0);
  const double load = whole * percent / 100;
  const double nearest = std::round(load / unit) * unit;
  // With a whole of 480, 33 percent and a unit of 10, the load of 158.4 is 1.6 away from 160. Half
  // a percent is 2.4, so 160 is taken.
  return std::abs(load - nearest) <= whole * 0.005 + loadTolerance ? nearest : load;
}

double largestLoad(const Search& search, double whole) {
  const double largest = search.row.operation[OperationColumn::largestLoad];
  const double items = search.plan.columns[TaskColumn::quantity];
  const int mode = toInt(search.engine.params[Param::largestLoadMode]);
  if (largest > 0 && mode == LargestLoadMode::percent)
    return shareOf(search.engine, whole, largest);
  // The limit counts items here: load 600 for 20 items, at most 4 a period, makes 600 / 20 * 4 =
  // 120.
  if (largest > 0 && mode == LargestLoadMode::items && search.isForward())
    return search.row.load / items * largest;
  if (largest > 0 && mode == LargestLoadMode::load) return largest;
  return whole;
}

// What has to be free in a period; 0: any.
double smallestCapacity(const Search& search, double whole) {
  const double smallest = search.row.operation[OperationColumn::smallestCapacity];
  const bool isLoad = search.engine.params[Param::largestLoadMode] == LargestLoadMode::load;
  return isLoad || smallest <= 0 ? smallest : shareOf(search.engine, whole, smallest);
}

// An operation may not share the period in which its neighbour starts, unless the two overlap.
bool sharesNeighbour(const Search& search, const Offer& offer, int period) {
  const PlanRow& row = search.row;
  const PlanRow* const neighbour = search.neighbour;
  // The row that lies later in time decides about the overlap. Backward that is the neighbour,
  // since it was placed first and this row goes before it.
  const PlanRow& later = search.isForward() || neighbour == nullptr ? row : *neighbour;
  if (later.overlap != 0) return false;
  const int rule = toInt(search.engine.params[Param::neighbourRule]);
  if (rule == NeighbourRule::laterPeriod) {
    return neighbour != nullptr && neighbour->startedIn == period;
  }
  if (rule != NeighbourRule::afterLastPeriod || row.booked > 0 || offer.load >= row.load)
    return false;
  if (neighbour != nullptr) return !search.isBefore(neighbour->triedPeriod, period);
  const int border = search.isForward() ? search.plan.earliest : search.plan.latest;
  return search.plan.columns[TaskColumn::linkedOperation] > 0 && period == border;
}

bool holdsOtherKind(const Search& search, int period) {
  const Engine& engine = search.engine;
  if (!engine.on(Param::singleKindPeriods)) return false;
  const int group =
      engine
          .periodGroups[static_cast<std::size_t>(period)][static_cast<std::size_t>(search.column)];
  return group > 0 && group != search.row.operation[OperationColumn::group] &&
         decidesKind(engine, search.row);
}

// Counts the period, and tells whether the operation was interrupted for too long. Then `period`
// moves back to the last start that is interrupted as often.
bool isInterrupted(Search& search, const Offer& offer, int& period) {
  const Engine& engine = search.engine;
  const PlanRow& row = search.row;
  if (row.booked <= 0) return false;
  // Forward, with interrupted periods 5, 6 and 7 and at most 2 allowed, the period becomes 4: a
  // start there would meet the same three.
  const auto areTooMany = [&](const Search::Periods& periods, double most) {
    if (periods.count <= most) return false;
    period = periods.first - search.direction.step;
    return true;
  };
  if (offer.load == 0) search.idle.add(period);
  const int longestIdle = row.operation[OperationColumn::longestSetupInterruption];
  if (engine.on(Param::interruptedSetup) && longestIdle > 0 && row.booked < row.setupLoad &&
      areTooMany(search.idle, longestIdle)) {
    return true;
  }
  if (!engine.on(Param::interruptions)) return false;
  const bool full = offer.load == 0 && offer.whole > 0;
  const bool isLast = offer.load == row.load - row.booked;
  const bool shared = offer.load > 0 && !isLast && engine.capacity.used(period, search.column);
  const bool countsShared =
      engine.params[Param::resourceKinds] != ResourceKinds::onlyFullPeriodsInterrupt;
  const bool mayShare = countsShared && row.operation[OperationColumn::largestLoad] > 0;
  // Where shared periods count, an operation with a largest load is spared both kinds. Where only
  // full ones count, they count for it as well.
  if ((full || (shared && countsShared)) && !mayShare) {
    search.interruptions.add(period);
  }
  const int own = row.operation[OperationColumn::longestInterruption];
  return areTooMany(search.interruptions,
                    own > 0 ? own : engine.params[Param::longestInterruption]);
}

// The end must not lie too long before the next operation's lock.
bool endsLongBeforeLock(const Search& search, int period) {
  const Engine& engine = search.engine;
  const PlanRow* const next = search.after(search.row);
  if (!engine.on(Param::lockDistance) || !search.isForward() || search.row.booked > 0 ||
      next == nullptr || next->startLock == 0) {
    return false;
  }
  const double own = engine.params[Param::lockMargin];
  const double margin =
      own == 0 ? next->operation[OperationColumn::longestInterruption] : std::max(own, 0.0);
  const double load = search.row.load + search.row.operation[OperationColumn::postTime];
  const double end = period + std::ceil(load / engine.fullPeriod);
  // Period 10 with load 900, post time 60 and full periods of 480 gives an end of 10 + 2 = 12.
  // With a lock at 15 and a margin of 2 that is before 13, and too early.
  return end < next->startLock - margin;
}

bool missesLock(const Search& search, int period) {
  const PlanRow& row = search.row;
  if (!search.engine.on(Param::locks) || row.startLock == 0 || row.booked > 0) return false;
  return std::abs(period - row.startLock) > startTolerance(search.engine, row);
}

// Where the work may start that has to wait for a point in the period. Operations with a largest
// load work side by side, and don't queue.
double endOfQueue(const Search& search, int period, double wait, double whole) {
  const Capacity::Queue queue = search.engine.capacity.queue(period, search.column);
  if (queue.direction == 0) return wait;
  // A queue that runs the other way leaves no room: offerOf then arrives at a load of 0.
  if (queue.direction != search.direction.step) return search.isForward() ? whole : 0;
  return search.isForward() ? std::max(wait, queue.end) : std::min(wait, queue.end);
}

}  // namespace

Offer offerOf(const Search& search, int period) {
  const PlanRow& row = search.row;
  Offer offer{search.engine.capacity.whole(period, search.column),
              search.engine.capacity.free(period, search.column), 0, 0};
  if (offer.free <= 0) return offer;

  double available = offer.free;
  if (const double share = shareOfWindow(search); share > 0) {
    available = search.isForward() ? std::max(available, share) : share;
    // The share counts as available even where less is free, so the offer takes it for its
    // capacity: 20 free of 480 and a share of 50 make both 50.
    if (offer.free < share) offer.free = offer.whole = share;
  }
  offer.rate = std::min(offer.whole, largestLoad(search, offer.whole));
  available = std::min(available, offer.rate);

  const double open = row.load - row.booked;
  const double share = row.booked == 0 ? search.firstShare : search.share;
  offer.load = std::min({open, available, share > 0 ? share : open});
  // Forward the work fills the tail of the period, backward it runs down from `available` to 0:
  // with 300 of 480 free it starts at 180 or at 300.
  offer.start = search.isForward() ? offer.whole - available : available;
  // A limit on the very border of the period needs no wait. With 7.25 and a whole of 480 the wait
  // is 120: forward 360 remain behind it, backward 120 before it.
  if (search.limit > period && search.limit < period + 1) {
    offer.waits =
        search.kind != ResourceKind::unlimited && row.operation[OperationColumn::largestLoad] == 0;
    const double wait = roundLoad((search.limit - period) * offer.whole);
    const double limit = offer.waits ? endOfQueue(search, period, wait, offer.whole) : wait;
    offer.start = search.isForward() ? std::max(offer.start, limit) : std::min(offer.start, limit);
    const double room = search.isForward() ? offer.whole - offer.start : offer.start;
    offer.load = std::min(offer.load, room);
  }
  // Dust is neither a part of the work, nor does it take a period of its own.
  if (offer.load < open && isDust(offer.load, offer.whole)) offer.load = 0;
  // isInterrupted knows the last booking by an exact comparison, so the load has to be `open`
  // itself.
  if (offer.load > 0 && isDust(open - offer.load, offer.whole)) offer.load = open;
  return offer;
}

int refusalOf(Search& search, const Offer& offer, int& period) {
  const Engine& engine = search.engine;
  const PlanRow& row = search.row;
  const bool starts = row.booked == 0;
  const bool ordered = !engine.on(Param::spreading);

  if (engine.ledger.bookings().size() >= mostBookings) return Reason::tooManyBookings;
  if (offer.free < smallestCapacity(search, offer.whole)) return Reason::smallestCapacity;
  if (!isDust(offer.load - engine.fullPeriod, engine.fullPeriod)) return Reason::aboveFullPeriod;
  if (ordered && sharesNeighbour(search, offer, period)) return Reason::neighbourPeriod;
  if (!engine.on(Param::startInUsedPeriods) && starts &&
      engine.capacity.used(period, search.column) &&
      row.operation[OperationColumn::largestLoad] == 0) {
    return Reason::usedPeriod;
  }
  // Forward the start of the period has to lie before the border, backward its end behind it: a
  // border of 8.5 admits period 8 but not 9, one of 3.5 admits period 3 but not 2.
  if (!search.isBefore(search.isForward() ? period : period + 1, search.border)) {
    period = search.isForward() ? engine.periods : 1;
    return Reason::taskWindow;
  }
  if (holdsOtherKind(search, period)) return Reason::otherKind;
  if (!engine.on(Param::interruptions) && offer.load == 0) return Reason::noCapacity;
  // Counting comes after the checks above, so a period that they refuse isn't counted. It needs a
  // first booking, while the two lock checks apply only before it.
  if (isInterrupted(search, offer, period)) return Reason::interrupted;
  if (endsLongBeforeLock(search, period)) return Reason::lockDistance;
  if (missesLock(search, period)) return Reason::startLock;
  if (!dueDateFits(search, period)) {
    period = search.isForward() ? engine.periods - 1 : 1;
    return Reason::dueDate;
  }
  // This says that the operation can go on, not that it works here: with interruptions on, the
  // load may be 0.
  return Reason::none;
}

}  // namespace planning

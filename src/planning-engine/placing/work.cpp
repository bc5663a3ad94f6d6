/*
 * Turns the setup, items and extra load of a row into load on a given resource, and load back into
 * a point in time. workOn only calculates; useResource stores its result in the row.
 * loadOfFirstItems reads the stored resource and item time, so it needs useResource first, and
 * timeOfLoad needs the row's bookings in the ledger. Efficiency is a percentage: at 50, loads
 * double.
 */
#include "planning-engine/placing/work.h"

#include <algorithm>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

double loadOfItem(const Engine& engine, const PlanRow& row, const int32_t* resource) {
  const int divisor = resource[ResourceColumn::itemDivisor];
  const bool divides = engine.on(Param::divisorTimes) && divisor > 0;
  // The divided time stands in only for rows with neither setup nor item load: 600 with a divisor
  // of 20 gives 30 per item.
  if (divides && row.setupLoad == 0 && row.itemLoad == 0) {
    return engine.params[Param::dividedTime] / divisor;
  }
  return row.itemLoad;
}

double itemTime(const Engine& engine, const PlanRow& row, double itemLoad) {
  // Also keeps the division below from meeting 0 items.
  if (row.items <= 0) return 0;
  if (itemLoad > 0) return itemLoad;
  const bool timed = toInt(engine.params[Param::timedRow]) == row.number &&
                     row.operation[OperationColumn::postTime] == 0;
  return timed ? row.extraLoad / row.items : 0;
}

// All items together; a resource that does several at once needs less.
double loadOfItems(const PlanRow& row, const int32_t* resource, double itemLoad) {
  const double load = itemLoad * std::max(row.items, 0.0);
  const int perCycle = row.operation[OperationColumn::itemsPerCycle];
  const int rate = resource[ResourceColumn::rate];
  // 10 items of load 2 at rate 3 and 6 per cycle need 20 * 3 / 6 = 10.
  return perCycle > 0 && rate != 0 ? load * rate / perCycle : load;
}

// Efficiency makes all loads larger or smaller, but for the setup where that is fixed.
double setupLoadOn(const Engine& engine, const PlanRow& row, int resource) {
  const bool isFixed = row.operation[OperationColumn::efficiencyRule] > EfficiencyRule::allLoads;
  return row.setupLoad * (isFixed ? 1 : 100.0 / engine.efficiency(resource));
}

}  // namespace

Work workOn(const Engine& engine, const PlanRow& row, int resource) {
  const int32_t* const columns = engine.resources[resource];
  if (!row.hasLoad) return {};
  const double itemLoad = loadOfItem(engine, row, columns);
  // The item time stays free of efficiency; loadOfFirstItems applies that later, so scaling it
  // here would count it twice.
  Work work{itemTime(engine, row, itemLoad), 0};
  if (columns[ResourceColumn::kind] == ResourceKind::unmeasured ||
      row.operation[OperationColumn::itemsPerCycle] < 0) {
    return work;
  }
  const double processing = loadOfItems(row, columns, itemLoad) + row.extraLoad;
  const double slower = 100.0 / engine.efficiency(resource);
  work.load = processing * slower + setupLoadOn(engine, row, resource);
  // Processing 40, setup 10 and 5 done at efficiency 50 give 80 + 20 - 10 = 90, or 80 where the
  // setup is fixed. More done than needed gives 0.
  work.load = std::max(work.load - loadDoneOn(engine, row, resource), 0.0);
  return work;
}

void useResource(const Engine& engine, PlanRow& row, int resource) {
  const Work work = workOn(engine, row, resource);
  row.resource = resource;
  row.itemTime = work.itemTime;
  row.load = work.load;
}

double loadDoneOn(const Engine& engine, const PlanRow& row, int resource) {
  return row.loadDone * 100 / engine.efficiency(resource);
}

// With 0 items this is the setup alone.
double loadOfFirstItems(const Engine& engine, const PlanRow& row, double items) {
  return setupLoadOn(engine, row, row.resource) +
         items * row.itemTime * 100 / engine.efficiency(row.resource);
}

Time timeOfLoad(const Engine& engine, const PlanRow& row, double load) {
  const auto bookings = engine.ledger.bookings();
  const bool isForward = row.direction == TaskDirection::asSoonAsPossible;
  for (std::size_t i = 0; i < bookings.size(); ++i) {
    // Backward bookings are made from the last period to the first, so they are read in reverse to
    // run forward in time.
    const Booking& booking = bookings[isForward ? i : bookings.size() - 1 - i];
    if (booking.operation != row.operationRow) continue;
    load -= booking.load;
    if (load > 0) continue;
    // The load is now 0 or less, by as much as the booking goes too far. Of two bookings of 4,
    // load 6 leaves 2, then -2: the time lies 2 before the second one's end.
    return timeIn(booking.period, booking.end + load,
                  engine.capacity.whole(booking.period, booking.column));
  }
  // Reached when the row has fewer bookings than the load asks for, or none.
  return row.end;
}

}  // namespace planning

/*
 * Works out what a plan row costs on a given resource: the time per item and the load that is
 * still to be done. workOn() computes both and leaves the row alone; useResource() stores the
 * result in the row together with the resource. The load of one item is settled first, then that
 * of all items, and efficiency and finished load come last.
 */
#include "planning-engine/work.h"

#include <algorithm>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

double loadOfItem(const Engine& engine, const PlanRow& row, const int32_t* resource) {
  const int divisor = resource[ResourceColumn::itemDivisor];
  const bool divides = engine.on(Param::divisorTimes) && divisor > 0;
  // The shared time stands in only for a row without loads of its own; a setup load alone is
  // enough to keep it out.
  if (divides && row.setupLoad == 0 && row.itemLoad == 0) {
    return engine.params[Param::dividedTime] / divisor;
  }
  return row.itemLoad;
}

double itemTime(const Engine& engine, const PlanRow& row, double itemLoad) {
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
  // With a load of 20, a rate of 1 and 4 items per cycle, 5 remain.
  return perCycle > 0 && rate != 0 ? load * rate / perCycle : load;
}

}  // namespace

Work workOn(const Engine& engine, const PlanRow& row, int resource) {
  const int32_t* const columns = engine.resources[resource];
  if (!row.hasLoad) return {};
  const double itemLoad = loadOfItem(engine, row, columns);
  Work work{itemTime(engine, row, itemLoad), 0};
  if (columns[ResourceColumn::kind] == ResourceKind::unmeasured ||
      row.operation[OperationColumn::itemsPerCycle] < 0) {
    return work;
  }
  const double processing = loadOfItems(row, columns, itemLoad) + row.extraLoad;
  // An efficiency of 80 gives 1.25, so a processing load of 40 becomes 50.
  const double slower = 100.0 / engine.efficiency(resource);
  const bool setupIsFixed = row.operation[OperationColumn::efficiencyRule] > 0;
  work.load = processing * slower + row.setupLoad * (setupIsFixed ? 1 : slower);
  // More load done than planned counts as finished, not as negative load.
  work.load = std::max(work.load - row.loadDone, 0.0);
  return work;
}

void useResource(const Engine& engine, PlanRow& row, int resource) {
  const Work work = workOn(engine, row, resource);
  row.resource = resource;
  row.itemTime = work.itemTime;
  row.load = work.load;
}

}  // namespace planning

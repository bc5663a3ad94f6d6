/*
 * Chooses a resource for a row and the order of the routes for a task. selectResource gives each
 * candidate a cost by the row's strategy, takes the lowest, marks it in engine.tried and loads the
 * row with its work there. Calling it again therefore yields the next best, until none is left and
 * forgetTried clears the marks. These marks belong to the engine and are indexed by resource, so
 * rows with common resources share them. Nothing is booked here; the costs rest on capacity, loads
 * and uses as they stand at the call.
 */
#include "planning-engine/placing/select.h"

#include <algorithm>
#include <limits>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/row_rules.h"
#include "planning-engine/placing/work.h"

namespace planning {
namespace {

// With UnitRule::runOut only the operation named by Param::unitOperation needs units left; all
// others pass. Any rule besides these two admits no resource.
bool hasUnits(const Engine& engine, const PlanRow& row, const int32_t* resource) {
  const double rule = engine.params[Param::unitRule];
  if (rule == UnitRule::none) return true;
  return rule == UnitRule::runOut &&
         (row.operation[OperationColumn::key] != engine.params[Param::unitOperation] ||
          resource[ResourceColumn::units] > 0);
}

// The period in which the resource would be done with the row at the soonest, seen in the
// direction, as its capacity tells; the end of all periods when it has no room.
int completion(const Engine& engine, const TaskPlan& plan, const PlanRow& row, int resource,
               const Direction& direction) {
  // The row may not have this resource yet, so its load is worked out anew instead of taken from
  // row.load.
  const int column = engine.resources[resource][ResourceColumn::column];
  double load = workOn(engine, row, resource).load;
  const bool chained =
      engine.params[Param::chainMode] == ChainMode::sharedResource && row.number == 1;
  // With a shared resource, the first row's estimate also covers one item of the second row.
  if (chained && plan.rows.size() > 1) load += plan.rows[1].itemTime;
  const bool mayShare = sharesPeriods(engine, row);

  double open = load;
  const bool isForward = direction.step > 0;
  // Forward, a start lock takes precedence over the earliest date; backward, the lock plays no
  // part.
  int period = isForward ? std::max(row.startLock > 0 ? row.startLock : row.earliest, 1)
                         : std::min(row.latest, engine.periods - 1);
  for (; period >= 1 && period < engine.periods; period += direction.step) {
    const float free = engine.capacity.free(period, column);
    // This test comes before the one for interruption, so a period that others use in part can
    // still finish the work.
    if (free > 0 && isDust(open - free, free)) return period;
    const bool isInterrupted = !mayShare && engine.capacity.used(period, column);
    // A row that can't be interrupted loses its progress here: load 10 with 6 done before a used
    // period has 10 open again, less what is free there if starting in used periods is allowed.
    if (isInterrupted) open = load;  // it may begin in the rest of the period
    if (!isInterrupted || engine.on(Param::startInUsedPeriods)) open -= free;
  }
  return isForward ? engine.periods : 0;
}

// What the strategy wants to be low.
double cost(const Engine& engine, const TaskPlan& plan, const PlanRow& row, int resource,
            const Direction& direction) {
  const auto column = static_cast<std::size_t>(engine.resources[resource][ResourceColumn::column]);
  switch (row.strategy) {
    case Strategy::leastLoaded:
      return engine.columnLoads[column];
    case Strategy::mostLoaded:
      // Negated, since the lowest cost wins: the highest load becomes the smallest number.
      return -engine.columnLoads[column];
    case Strategy::highestEfficiency:
      return -engine.efficiency(resource);
    case Strategy::leastUsed:
      return engine.columnUses[column];
    case Strategy::firstAvailable:
      // Backward, the step makes later periods cheaper: 8 and 12 become -8 and -12, and 12 wins.
      return completion(engine, plan, row, resource, direction) * direction.step;
    default:
      // Equal costs for all leave the first usable choice in place.
      return 0;  // the first one
  }
}

// Uses of the least used resource that could do an operation of the route.
int usesOfRoute(const Engine& engine, const std::vector<PlanRow>& rows, int route) {
  // A route without a counted resource keeps this maximum and so sorts last.
  int fewest = std::numeric_limits<int>::max();
  const auto compare = [&](int resource) {
    if (!engine.hasCapacity(resource)) return;
    const auto column =
        static_cast<std::size_t>(engine.resources[resource][ResourceColumn::column]);
    fewest = std::min(fewest, engine.columnUses[column]);
  };
  for (const PlanRow& row : rows) {
    const int32_t* const operation = row.operation;
    if (operation[OperationColumn::route] != route || operation[OperationColumn::countsUse] <= 0) {
      continue;
    }
    // A selected row could take any resource of its group, so all of them count and not just its
    // present one.
    if (row.selected) {
      std::ranges::for_each(row.choices, compare);
    } else {
      compare(row.resource);
    }
  }
  return fewest;
}

}  // namespace

bool selectResource(Engine& engine, const TaskPlan& plan, PlanRow& row,
                    const Direction& direction) {
  const bool lastOfEqual =
      row.strategy == Strategy::mostLoaded || row.strategy == Strategy::highestEfficiency;
  int best = 0;
  double lowest = std::numeric_limits<double>::infinity();
  for (const int resource : row.choices) {
    if (engine.tried[static_cast<std::size_t>(resource)] || !engine.hasCapacity(resource) ||
        !hasUnits(engine, row, engine.resources[resource])) {
      continue;
    }
    const double found = cost(engine, plan, row, resource, direction);
    // Decides between equal costs. By firstAvailable the former resource wins a tie; by mostLoaded
    // and highestEfficiency the last one does, so loads 4, 9, 9 give the third. Elsewhere the
    // first stays.
    const bool isPreferred = row.strategy == Strategy::firstAvailable
                                 ? resource == row.operation[OperationColumn::formerResource]
                                 : lastOfEqual;
    if (found < lowest || (isPreferred && found == lowest)) {
      best = resource;
      lowest = found;
    }
  }
  row.resource = best;
  // Resource 0 stands for none, which is why it can serve as the start value of the search.
  if (best == 0) return false;
  row.selected = true;
  row.selectedColumn = engine.resources[best][ResourceColumn::column];
  // The second multiplication by the step undoes the one in cost: -12 backward is period 12 again.
  row.soonestEnd = row.strategy == Strategy::firstAvailable ? toInt(lowest) * direction.step : 0;
  engine.tried[static_cast<std::size_t>(best)] = true;
  useResource(engine, row, best);
  return true;
}

// The estimate in completion knows nothing of materials, gaps or overlaps, so its ranking can
// differ from that of the real places.
bool comparesPlaces(const Search& search) {
  return search.row.mayChange() && search.engine.on(Param::retry) &&
         search.row.strategy == Strategy::firstAvailable;
}

void forgetTried(Engine& engine, const PlanRow& row) {
  for (const int resource : row.choices) {
    engine.tried[static_cast<std::size_t>(resource)] = false;
  }
}

std::vector<int> listRoutes(const Engine& engine, const std::vector<PlanRow>& rows) {
  if (!engine.on(Param::routes) || engine.params[Param::routeLimit] > 3) return {};
  std::vector<int> routes;
  for (const PlanRow& row : rows) {
    const int route = row.operation[OperationColumn::route];
    // Each route is listed once, in the order of the rows; numbers outside 1 to 99 are left out.
    const bool isNew = std::ranges::find(routes, route) == routes.end();
    if (route > 0 && route < 100 && isNew) routes.push_back(route);
  }
  if (routes.size() < 2) return {};
  const double chainMode = engine.params[Param::chainMode];
  if (engine.on(Param::countUses)) {
    // The least used route comes first, and a stable sort keeps the rows' order among equals. When
    // uses count, the chain mode is not looked at.
    std::ranges::stable_sort(routes, {},
                             [&](int route) { return usesOfRoute(engine, rows, route); });
  } else if (chainMode != ChainMode::off && chainMode != ChainMode::allRoutes) {
    return {1};
  }
  return routes;
}

}  // namespace planning

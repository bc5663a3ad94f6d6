/*
 * Finds room for one task and records the outcome. newPlan first nets the demand and builds the
 * rows. The attempts then nest: placeOnAnyRoute goes through the routes, placeEitherWay through
 * former time, normal time, late end or other direction, and placeOnAnyResource through the
 * strategies, until placeTask succeeds. The attempts share one TaskPlan, so the outer levels hold
 * copies from which they reset it. Only a place that was found is kept in the ledger and moves
 * linked tasks; planTask then lists, reports and writes it, while tryTask stops before that.
 */
#include "planning-engine/plan_task.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

#include "planning-engine/data/results.h"
#include "planning-engine/numbers.h"
#include "planning-engine/placing/links.h"
#include "planning-engine/placing/place.h"
#include "planning-engine/placing/row_rules.h"
#include "planning-engine/placing/select.h"
#include "planning-engine/quantities/coverage.h"
#include "planning-engine/quantities/materials.h"
#include "planning-engine/quantities/plan_rows.h"

namespace planning {
namespace {

// A task with more rows than this isn't tried at all and ends as not planned.
constexpr std::size_t mostOperations = 500;  // of a task

// The operations that belong to the route, or to all routes.
std::vector<PlanRow> rowsOfRoute(const std::vector<PlanRow>& rows, int route) {
  // Rows with route 0 belong to all routes. Of rows with the routes 0, 1, 2, 0, route 2 gets the
  // first, third and fourth.
  std::vector<PlanRow> found;
  for (const PlanRow& row : rows) {
    const int own = row.operation[OperationColumn::route];
    if (own != 0 && own != route) continue;
    found.push_back(row);
    // Numbers start again at 1 without gaps, so the rows of the example become 1, 2 and 3.
    found.back().number = static_cast<int>(found.size());
  }
  return found;
}

// Whether a task without room is planned once more, in the other direction.
bool turns(const Engine& engine, const TaskPlan& plan) {
  // With links on, the task itself must allow a second run; after that the parameter for the
  // direction decides. A forward plan with a locked start never turns.
  const bool isLinked = engine.params[Param::linkMode] != LinkMode::off;
  if (isLinked && plan.columns[TaskColumn::secondRun] != secondRunAllowed) return false;
  if (!plan.forward) return engine.on(Param::thenForward);
  const bool isLocked =
      std::ranges::any_of(plan.rows, [](const PlanRow& row) { return row.startLock > 0; });
  return engine.on(Param::thenBackward) && !isLocked;
}

// Writes the operations after a failure too, so they show how far the last attempt got.
bool placeAndShow(Engine& engine, TaskPlan& plan) {
  const bool isPlaced = placeTask(engine, plan);
  writeOperations(engine, plan);
  return isPlaced;
}

// On the resources that are done with it first, whatever the strategies.
bool placeOnFirstAvailable(Engine& engine, TaskPlan& plan, const std::vector<PlanRow>& rows) {
  // Starts from the given rows again, so that nothing of a former attempt stays in them.
  plan.rows = rows;
  for (PlanRow& row : plan.rows) {
    if (row.mayChange()) row.strategy = Strategy::firstAvailable;
  }
  return placeAndShow(engine, plan);
}

// The other strategies don't ask where there is room in time.
bool placeOnAnyResource(Engine& engine, TaskPlan& plan, const std::vector<PlanRow>& rows) {
  plan.rows = rows;
  if (placeAndShow(engine, plan)) return true;
  const bool hasOthers = std::ranges::any_of(rows, [](const PlanRow& row) {
    return row.mayChange() && row.strategy != Strategy::firstAvailable;
  });
  // The second round needs at least one row whose strategy would change; otherwise it would only
  // repeat the first.
  return engine.params[Param::lateSelection] > 0 && hasOthers &&
         placeOnFirstAvailable(engine, plan, rows);
}

// Where it fails, that isn't told: the task has other times.
bool placeAtFormerTime(Engine& engine, TaskPlan& plan, const std::vector<PlanRow>& rows) {
  // The old value is put back rather than true, since warnings may have been off already.
  const bool sendsWarnings = std::exchange(engine.sendsWarnings, false);
  const bool isPlaced = placeOnAnyResource(engine, plan, rows);
  engine.sendsWarnings = sendsWarnings;
  // Both flags change after success as well as after failure, so the attempts that follow are no
  // longer bound to the former time.
  plan.keepsTime = false;
  plan.goesByLock = true;
  return isPlaced;
}

bool placeEitherWay(Engine& engine, TaskPlan& plan) {
  // The rows move out of the plan, and each attempt gets its own copy of them.
  const std::vector<PlanRow> rows = std::move(plan.rows);
  if (plan.keepsTime && placeAtFormerTime(engine, plan, rows)) return true;
  if (placeOnAnyResource(engine, plan, rows)) return true;
  const int lateEnd = toInt(plan.columns[TaskColumn::lateEnd]);
  // A late end counts when it is behind the latest end, or when it is behind the latest start.
  // With latest 10 and late end 14 the first holds; with both at 14 and latest start 9 the second
  // does.
  const bool mayBeLate =
      lateEnd > std::max(plan.latest, 0) || (lateEnd > 0 && plan.latestStart < lateEnd);
  if (!mayBeLate && !turns(engine, plan)) return false;
  // A late plan goes forward whatever its direction was; without a late end the direction is
  // reversed.
  plan.forward = mayBeLate || !plan.forward;
  if (!mayBeLate) return placeOnAnyResource(engine, plan, rows);
  plan.latest = lateEnd;
  // The largest int lifts the limit on the start, so that only the late end remains.
  plan.latestStart = std::numeric_limits<int>::max();
  return placeOnFirstAvailable(engine, plan, rows);
}

// Tries one route after the other, where the task has several.
bool placeOnAnyRoute(Engine& engine, TaskPlan& plan) {
  const std::vector<int> routes = listRoutes(engine, plan.rows);
  if (routes.empty()) return placeEitherWay(engine, plan);
  // placeEitherWay changes direction, dates and flags, so each route has to start from the
  // untouched plan. The search ends at the first route with room, and the plan then holds the rows
  // of that route.
  const TaskPlan whole = plan;
  return std::ranges::any_of(routes, [&](int route) {
    plan = whole;
    plan.rows = rowsOfRoute(whole.rows, route);
    return placeEitherWay(engine, plan);
  });
}

// The order matters: the quantity is rounded, then covered, and only then does the ledger begin
// the task. The rows come after that, once quantity and dates are settled.
TaskPlan newPlan(Engine& engine, int task, int number) {
  TaskPlan plan;
  plan.columns = engine.tasks[task];
  roundQuantity(engine, task);
  // Has to be read before coverDemand, which may bring the quantity down to 0. A task that asks
  // for 10 and gets all from stock is covered and needs no room; one that asked for 0 from the
  // start isn't.
  const bool isAsked = plan.columns[TaskColumn::quantity] > 0;
  plan.surplus = coverDemand(engine, task);
  plan.isCovered = isAsked && plan.columns[TaskColumn::quantity] == 0;
  engine.ledger.begin();
  plan.task = task;
  plan.number = number;
  plan.keepsTime = engine.keepsTime[static_cast<std::size_t>(task)];
  plan.forward = plan.columns[TaskColumn::direction] != TaskDirection::asLateAsPossible;
  const Time earliest = plan.columns[TaskColumn::earliest];
  // A start within a period is kept twice: 5.25 gives period 5 as earliest and 5.25 as linked
  // start.
  plan.earliest = toInt(std::floor(earliest));
  if (earliest > plan.earliest) plan.linkedStart = earliest;
  plan.latest = toInt(plan.columns[TaskColumn::latest]);
  if (const int start = toInt(plan.columns[TaskColumn::latestStart]); start > 0) {
    plan.latestStart = start;
  }
  if (engine.params[Param::linkMode] > 0) {
    if (const Time start = plan.columns[TaskColumn::linkedStart]; start != 0) {
      // The later start wins: 5.25 from above and a link at 6 give 6.
      plan.linkedStart = std::max(plan.linkedStart, start);
    }
    if (const Time end = plan.columns[TaskColumn::linkedEnd]; end != 0) plan.linkedEnd = end;
    if (const auto found = engine.continuations.find(task); found != engine.continuations.end()) {
      plan.continuation = found->second;
    }
  }
  Time& ready = plan.continuation.readyAt;
  ready = std::max(ready, plan.columns[TaskColumn::readyAt]);
  addRows(engine, plan);
  const auto isNew = [](const PlanRow& row) {
    return row.operation[OperationColumn::formerStart] == 0;
  };
  // Goes by the lock from the start only when no row has a former start; otherwise
  // placeAtFormerTime sets this after its attempt.
  plan.goesByLock =
      plan.keepsTime && goesBackward(plan.columns) && std::ranges::all_of(plan.rows, isNew);
  return plan;
}

// Has to run before newPlan, which already changes the quantity of the task.
void noteRows(Engine& engine, int task) {
  engine.journal.note(engine.tasks[task], TaskColumn::count);
  engine.journal.note(engine.results[0], ResultColumn::count);
  engine.journal.note(&engine.params[Param::plannedTasks]);
  for (const int operation : engine.operationsOfTask[task]) {
    engine.journal.note(engine.operations[operation], OperationColumn::count);
  }
}

// Nothing without room.
std::optional<TaskPlan> findPlace(Engine& engine, int task, int number) {
  if (engine.journal.isOpen()) noteRows(engine, task);
  std::optional<TaskPlan> found = newPlan(engine, task, number);
  TaskPlan& plan = *found;
  double* const columns = plan.columns;
  // A covered task counts as placed without any attempt.
  const bool hasPlace =
      plan.isCovered || (plan.rows.size() <= mostOperations && placeOnAnyRoute(engine, plan));
  if (!hasPlace) {
    const bool hasMaterials = toInt(engine.params[Param::materials]) > 0;
    columns[TaskColumn::status] =
        hasMaterials ? TaskStatus::notPlannedWithMaterials : TaskStatus::notPlanned;
    return std::nullopt;
  }
  engine.ledger.keep();
  columns[TaskColumn::status] = TaskStatus::planned;
  ++engine.params[Param::plannedTasks];
  const int mode = toInt(engine.params[Param::mode]);
  // The end is written only in certain modes, and only when the plan has a last period.
  if (const int end = lastPeriodOf(engine, plan);
      end > 0 && std::ranges::count(modesThatWriteEnds, mode)) {
    columns[TaskColumn::end] = end;
  }
  moveLinkedTasks(engine, plan);
  return found;
}

}  // namespace

bool tryTask(Engine& engine, int task, int number) {
  return findPlace(engine, task, number).has_value();
}

void planTask(Engine& engine, int task, int number) {
  const std::optional<TaskPlan> plan = findPlace(engine, task, number);
  if (!plan) return;
  // Comes first of the three, and puts the surplus among the receipts, from which tasks planned
  // later can be covered.
  listDemand(engine, *plan);
  reportMaterials(engine, *plan);
  writeResults(engine, *plan);
}

}  // namespace planning

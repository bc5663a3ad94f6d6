/*
 * Turns the operations of a task into the rows of its plan and works out the task's quantity.
 * addRows walks the operations for as long as they belong to the task: each first borrows values
 * from other operations, then gets its row from describe and its resource from findResource. Part
 * of the state passes through the caller's operation table, so the order counts: the borrowing
 * steps write the resource and start lock that later steps read, and shareResource writes the
 * resource that the next turn of the loop finds.
 */
#include "planning-engine/quantities/plan_rows.h"

#include <algorithm>
#include <utility>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/select.h"
#include "planning-engine/placing/work.h"
#include "planning-engine/quantities/materials.h"

namespace planning {
namespace {

// The first operation of the task, from the row on that the caller names.
int firstOperation(const Engine& engine, const TaskPlan& plan) {
  const auto rows = engine.operationsOfTask[plan.task];
  // lower_bound needs the rows ascending. With rows 4, 5 and 9, a first operation of 6 gives 9;
  // one of 10 gives engine.operationRows, at which the loop in addRows doesn't start.
  const auto first =
      std::ranges::lower_bound(rows, toInt(plan.columns[TaskColumn::firstOperation]));
  return first == rows.end() ? engine.operationRows : *first;
}

void takePartnersPlace(const Engine& engine, int operationRow) {
  int32_t* const operation = engine.operations[operationRow];
  const int partner = operation[OperationColumn::partner];
  if (partner <= 0 || partner == operationRow) return;
  const int rule = toInt(engine.params[Param::partners]);
  const auto copy = [&](int column) {
    const int value = engine.operations[partner][column];
    if (value > 0) operation[column] = value;
  };
  if (rule == Partners::resource || rule == Partners::both) copy(OperationColumn::resource);
  if (rule == Partners::start || rule == Partners::both) copy(OperationColumn::startLock);
}

// Fills in only a resource that is still 0, and takes the one the other operation was booked on,
// not the one it asks for. Without a booking there, nothing changes.
void takeResourceOfOther(const Engine& engine, int32_t* operation) {
  const int other = operation[OperationColumn::sameResourceAs];
  if (operation[OperationColumn::resource] != 0 || other <= 0) return;
  const int32_t* const columns = engine.operations[other];
  if (columns[OperationColumn::bookedColumn] > 0) {
    operation[OperationColumn::resource] = columns[OperationColumn::bookedResource];
  }
}

void subtractWorkInProcess(const Engine& engine, PlanRow& row) {
  const int inProcess = row.operation[OperationColumn::workInProcess];
  const int mode = toInt(engine.params[Param::workInProcessMode]);
  if (mode == WorkInProcessMode::toDo) {
    row.items = inProcess;
  } else if (mode == WorkInProcessMode::done || mode == WorkInProcessMode::doneButOne) {
    row.items -= inProcess;
    if (row.items <= 0) row.items = row.setupLoad = row.itemLoad = row.extraLoad = 0;
    if (mode == WorkInProcessMode::doneButOne && row.items == 0) row.items = row.itemLoad = 1;
  }
  row.hasLoad = row.items > 0 || toInt(engine.params[Param::lostPeriods]) != 0;
}

// Overlap in items; 0 means none. With a divisor of 100, 500 in the table is 5 items: too many for
// a quantity of 4, so it is dropped unless Param::loadDone is on. A negative value passes through,
// and releaseNext in search.cpp takes it as a release from the first booking on.
double overlapOf(const Engine& engine, const TaskPlan& plan, const int32_t* operation) {
  if (!engine.on(Param::overlaps)) return 0;
  const double items =
      operation[OperationColumn::overlap] / toDivisor(engine.params[Param::quantityDivisor]);
  const bool tooMany = items > plan.columns[TaskColumn::quantity];
  return tooMany && !engine.on(Param::loadDone) ? 0 : items;
}

int startLockOf(const Engine& engine, const int32_t* operation) {
  return engine.on(Param::locks) ? operation[OperationColumn::startLock] : 0;
}

PlanRow describe(const Engine& engine, const TaskPlan& plan, int operationRow) {
  int32_t* const operation = engine.operations[operationRow];
  PlanRow row;
  row.operation = operation;
  row.operationRow = operationRow;
  row.number = static_cast<int>(plan.rows.size()) + 1;
  row.setupLoad = operation[OperationColumn::setupLoad];
  row.itemLoad = operation[OperationColumn::itemLoad];
  row.extraLoad = operation[OperationColumn::extraLoad];
  // Judged by the loads in the table, before subtractWorkInProcess may set them to 0: a row whose
  // work is all done isn't a moment.
  row.isMoment = row.setupLoad == 0 && row.itemLoad == 0 && row.extraLoad == 0;
  row.items = plan.columns[TaskColumn::quantity];
  // With Param::loadDone, the amount moves out of the caller's table, so subtractWorkInProcess
  // finds 0 there.
  row.loadDone = engine.on(Param::loadDone)
                     ? std::exchange(operation[OperationColumn::workInProcess], 0)
                     : operation[OperationColumn::loadDone];
  if (engine.on(Param::workInProcess)) subtractWorkInProcess(engine, row);
  row.overlap = overlapOf(engine, plan, operation);
  row.startLock = startLockOf(engine, operation);
  const int strategy = operation[OperationColumn::strategy];
  row.choices = engine.resourcesOfGroup[operation[OperationColumn::group]];
  row.strategy = strategy == Strategy::ofTheRun ? toInt(engine.params[Param::strategy]) : strategy;
  row.earliest = plan.earliest;
  row.latest = plan.latest;
  return row;
}

// The resource of the operation that was planned last, when the group has it; otherwise 0.
int resourceBefore(const Engine& engine, const PlanRow& row) {
  const int last = toInt(engine.results[0][TotalColumn::rows]);
  if (!engine.reschedules || last == 0) return 0;
  const int resource = toInt(engine.results[last][ResultColumn::resource]);
  const int group = engine.resources[resource][ResourceColumn::group];
  return group == row.operation[OperationColumn::group] ? resource : 0;
}

// Of an operation that nobody in its group can do: it stays incomplete.
constexpr double openLoad = 1;

void findResource(Engine& engine, const TaskPlan& plan, PlanRow& row) {
  if (const int fixed = row.operation[OperationColumn::resource]; fixed > 0) {
    useResource(engine, row, fixed);
  } else if (const int before = resourceBefore(engine, row); before > 0) {
    row.selected = true;
    row.selectedColumn = engine.resources[before][ResourceColumn::column];
    useResource(engine, row, before);
  } else {
    forgetTried(engine, row);
    const bool isFound = selectResource(engine, plan, row, plan.forward ? forward : backward);
    const bool needsOne = row.operation[OperationColumn::group] != 0 && row.hasLoad;
    if (!isFound && needsOne && !row.isMoment) row.load = openLoad;
  }
}

// With chained operations, the next one takes the resource that the engine selected.
void shareResource(const Engine& engine, const TaskPlan& plan, const PlanRow& row) {
  const int next = row.operationRow + 1;
  if (engine.params[Param::chainMode] == ChainMode::sharedResource && row.selected &&
      row.resource > 0 && plan.columns[TaskColumn::shareResource] > 0 &&
      next < engine.operationRows && engine.operations[next][OperationColumn::task] == plan.task) {
    // The loop in addRows reaches this operation next and then finds a fixed resource.
    engine.operations[next][OperationColumn::resource] = row.resource;
  }
}

}  // namespace

void roundQuantity(Engine& engine, int task) {
  double* const columns = engine.tasks[task];
  double& quantity = columns[TaskColumn::quantity];
  const double divisor = engine.params[Param::quantityDivisor];
  if (const int other = toInt(columns[TaskColumn::demandTask]);
      other > 0 && engine.params[Param::coverage] > 0) {
    quantity = engine.tasks[other][TaskColumn::demand] / divisor;
  }
  if (divisor < 0) return;
  quantity /= toDivisor(divisor);
  // With a divisor of 100 and a factor of 150, a quantity of 2000 has become 20 here and goes into
  // roundToLot as 20 * 150 / 100 = 30.
  if (const double factor = columns[TaskColumn::quantityFactor]; factor > 0) {
    quantity = roundToLot(engine, toInt(columns[TaskColumn::material]),
                          quantity * factor / toDivisor(divisor));
  }
}

void addRows(Engine& engine, TaskPlan& plan) {
  const bool hasWork =
      plan.columns[TaskColumn::quantity] > 0 && engine.params[Param::taskOrder] < 2;
  int operation = hasWork ? firstOperation(engine, plan) : engine.operationRows;
  plan.rows.reserve(engine.operationsOfTask[plan.task].size());
  // Stops at the first operation of another task, so a task's operations must lie together in the
  // table.
  for (; operation < engine.operationRows &&
         engine.operations[operation][OperationColumn::task] == plan.task;
       ++operation) {
    takeResourceOfOther(engine, engine.operations[operation]);
    takePartnersPlace(engine, operation);
    PlanRow row = describe(engine, plan, operation);
    // Must come before findResource, which searches in the plan's direction. The rows after this
    // one go forward too; those before it had their resource chosen already.
    if (row.startLock != 0) plan.forward = true;
    findResource(engine, plan, row);
    // findResource can give the row a load, so only now is it clear whether it stays a moment.
    row.isMoment = row.isMoment && row.hasLoad && row.load == 0;
    shareResource(engine, plan, row);
    plan.rows.push_back(row);
  }
  engine.results[0][TotalColumn::operations] += static_cast<double>(plan.rows.size());
  engine.results[0][TotalColumn::started] = 1;
}

}  // namespace planning

/*
 * Gives out the waiting tasks one at a time, in table order or by falling priority. next() begins
 * with the outcome of the task it gave out before, so that task must be planned before the next
 * call. If it got no place and the parameters want it, the tasks linked to it are left out, and
 * those linked to them in turn. The caller's task table holds the state: waiting flags, status and
 * quantity.
 */
#include "planning-engine/task_queue.h"

#include <algorithm>
#include <functional>
#include <numeric>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

bool hasNoPlace(const double* task) {
  const int status = toInt(task[TaskColumn::status]);
  return status != TaskStatus::open && status != TaskStatus::planned;
}

}  // namespace

TaskQueue::TaskQueue(Engine& engine)
    : engine_(engine),
      byPriority_(engine.params[Param::taskOrder] >= 1),
      order_(static_cast<std::size_t>(std::max(engine.taskRows - 1, 0))) {
  std::iota(order_.begin(), order_.end(), 1);
  if (byPriority_) {
    // Stable, so tasks of equal priority keep the order of the table.
    std::ranges::stable_sort(order_, std::greater(),
                             [&](int task) { return engine.tasks[task][TaskColumn::priority]; });
  }
  for (int task = 1; task < engine.taskRows; ++task) {
    if (!isWaiting(task) && hasNoPlace(engine.tasks[task])) leaveOutLinked(task);
  }
}

int TaskQueue::next() {
  if (taken_ != 0 && hasNoPlace(engine_.tasks[taken_])) leaveOutLinked(taken_);
  taken_ = 0;
  const int last = toInt(engine_.params[Param::lastTask]);
  while (taken_ == 0 && position_ < order_.size() && number_ < last) {
    const int task = order_[position_++];
    // In table order the number is the task's row, by priority a count: rows 2 and 5 are numbered
    // 2 and 5, or 1 and 2. lastTask limits the one or the other.
    if (!byPriority_) number_ = task;
    if (isWaiting(task)) taken_ = task;
    engine_.tasks[task][TaskColumn::waiting] = 0;
  }
  if (byPriority_ && taken_ != 0) ++number_;
  return taken_;
}

bool TaskQueue::isWaiting(int task) const {
  const double* const columns = engine_.tasks[task];
  if (columns[TaskColumn::waiting] <= 0 || columns[TaskColumn::key] == 0) return false;
  return !byPriority_ || columns[TaskColumn::quantity] != 0 ||
         engine_.params[Param::coverageOfDemand] == alwaysListCoverage;
}

// All tasks wait for their predecessors. Those that go backward wait for their successors too,
// unless they have begun, or something else says when they have to end.
void TaskQueue::leaveOutLinked(int task) {
  if (!engine_.on(Param::leaveOutLinked)) return;
  for (std::vector<int> left{task}; !left.empty();) {
    const int current = left.back();
    left.pop_back();
    for (const int link : engine_.linksFrom[current]) {
      leaveOut(engine_.links[link][LinkColumn::successor], left);
    }
    for (const int link : engine_.linksTo[current]) {
      const int predecessor = engine_.links[link][LinkColumn::predecessor];
      const double* const columns = engine_.tasks[predecessor];
      const bool waits = columns[TaskColumn::direction] == TaskDirection::asLateAsPossible &&
                         columns[TaskColumn::lateEnd] <= 0 &&
                         columns[TaskColumn::latest] >= engine_.periods;
      if (waits) leaveOut(predecessor, left);
    }
  }
}

void TaskQueue::leaveOut(int task, std::vector<int>& left) {
  double* const columns = engine_.tasks[task];
  // A task enters the list once at most, as its flag is cleared below; links in a circle therefore
  // come to an end.
  if (columns[TaskColumn::waiting] <= 0) return;
  columns[TaskColumn::waiting] = 0;
  columns[TaskColumn::status] = TaskStatus::leftOut;
  if (engine_.params[Param::leftOutQuantity] > 0) columns[TaskColumn::quantity] = 0;
  left.push_back(task);
}

}  // namespace planning

/*
 * Hands out task rows one by one, in the order of the rows or by priority, and marks tasks as left
 * out along their links. The constructor fixes the order and deals with tasks that have no place
 * from the start. Each next() first looks at how the task it gave before has ended, so the caller
 * has to be done with that one before it asks again. The waiting column tells which tasks may
 * still have a turn.
 */
#include "planning-engine/order/task_queue.h"

#include <algorithm>
#include <functional>
#include <numeric>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

bool hasNoPlace(const double* task) {
  const int status = statusOf(task);
  return status != TaskStatus::open && status != TaskStatus::planned;
}

}  // namespace

TaskQueue::TaskQueue(Engine& engine)
    : engine_(engine),
      byPriority_(engine.params[Param::taskOrder] >= 1),
      order_(static_cast<std::size_t>(std::max(engine.taskRows - 1, 0))) {
  std::iota(order_.begin(), order_.end(), 1);
  if (byPriority_) {
    // Stable, so that tasks of equal priority keep the order of their rows.
    std::ranges::stable_sort(order_, std::greater(),
                             [&](int task) { return engine.tasks[task][TaskColumn::priority]; });
  }
  for (int task = 1; task < engine.taskRows; ++task) {
    if (!isWaiting(task) && hasNoPlace(engine.tasks[task])) leaveOutAfter(task);
  }
}

int TaskQueue::next() {
  if (taken_ != 0 && hasNoPlace(engine_.tasks[taken_])) leaveOutAfter(taken_);
  taken_ = 0;
  auto& [position, number] = place_;
  const int last = toInt(engine_.params[Param::lastTask]);
  while (taken_ == 0 && position < order_.size() && number < last) {
    const int task = order_[position++];
    // Without priorities the number is the row, also for tasks that are passed over. With them it
    // counts only tasks taken: if rows 7, 2 and 5 come in this order and 2 doesn't wait, 5 gets
    // number 2.
    if (!byPriority_) number = static_cast<int>(position);
    if (isWaiting(task) && !isNeeded(task)) giveUp(task);
    // Asked again, since giveUp() may have left the task out; one that has begun still waits and
    // is taken.
    if (isWaiting(task)) taken_ = task;
    engine_.tasks[task][TaskColumn::waiting] = 0;
  }
  if (byPriority_ && taken_ != 0) ++number;
  return taken_;
}

std::span<int> TaskQueue::tasksFrom(Place place) {
  return std::span(order_).subspan(place.position, place_.position - place.position);
}

bool TaskQueue::isWaiting(int task) const {
  const double* const columns = engine_.tasks[task];
  if (columns[TaskColumn::waiting] <= 0 || columns[TaskColumn::key] == 0) return false;
  return !byPriority_ || columns[TaskColumn::quantity] != 0 ||
         engine_.params[Param::coverageOfDemand] == alwaysListCoverage;
}

bool TaskQueue::isNeeded(int task) const {
  const double* const columns = engine_.tasks[task];
  const bool hasDate = !goesBackward(columns) || columns[TaskColumn::latest] < engine_.periods;
  const auto links = engine_.linksFrom[task];
  return hasDate || links.empty() || !engine_.on(Param::leaveOutLinked) ||
         std::ranges::any_of(links, [&](int link) {
           return !hasNoPlace(engine_.tasks[engine_.links[link][LinkColumn::successor]]);
         });
}

// What has begun goes on all the same.
void TaskQueue::giveUp(int task) {
  double* const columns = engine_.tasks[task];
  if (columns[TaskColumn::lateEnd] <= 0) return leaveOut(task);
  engine_.journal.note(columns, TaskColumn::count);
  columns[TaskColumn::direction] = TaskDirection::asSoonAsPossible;
}

void TaskQueue::leaveOutAfter(int task) {
  if (!engine_.on(Param::leaveOutLinked)) return;
  for (const int link : engine_.linksFrom[task]) {
    leaveOut(engine_.links[link][LinkColumn::successor]);
  }
}

void TaskQueue::leaveOut(int task) {
  for (std::vector<int> left{task}; !left.empty();) {
    const int current = left.back();
    left.pop_back();
    double* const columns = engine_.tasks[current];
    // Ends the walk in a circle of links, and stops it at a task that had its turn: what lies
    // behind that isn't reached through it.
    if (columns[TaskColumn::waiting] <= 0) continue;
    engine_.journal.note(columns, TaskColumn::count);
    columns[TaskColumn::waiting] = 0;
    columns[TaskColumn::status] = TaskStatus::leftOut;
    if (engine_.params[Param::leftOutQuantity] > 0) columns[TaskColumn::quantity] = 0;
    for (const int link : engine_.linksFrom[current]) {
      left.push_back(engine_.links[link][LinkColumn::successor]);
    }
  }
}

}  // namespace planning

#include <tuple>
#include <unordered_set>

#include "app/planning/input/reading.h"

namespace app::RyResourceScheduler {
namespace {

constexpr int kByRow = 0;  // values of Param::taskOrder
constexpr int kByLevel = 2;
constexpr int kByPriorityOfCaller = 3;

void numberTasks(Problem& problem) {
  for (int row = 0; Task & task : problem.tasks) task.row = ++row;
}

// By the rows of the tasks, from 1: one more than the highest level of another job that leads to
// it.
std::vector<int> levelsOf(const Problem& problem) {
  const std::size_t rows = problem.tasks.size() + 1;
  std::vector<std::vector<const Task*>> successors(rows);
  std::vector<int> waitsFor(rows);
  for (const Link& link : problem.links) {
    successors[link.predecessor->row].push_back(link.successor);
    ++waitsFor[link.successor->row];
  }
  std::vector<const Task*> reached;
  for (const Task& task : problem.tasks) {
    if (waitsFor[task.row] == 0) reached.push_back(&task);
  }
  std::vector<int> levels(rows, 1);
  for (std::size_t next = 0; next < reached.size(); ++next) {
    const Task& task = *reached[next];
    for (const Task* const successor : successors[task.row]) {
      int& level = levels[successor->row];
      level = std::max(level, levels[task.row] + (successor->job != task.job));
      if (--waitsFor[successor->row] == 0) reached.push_back(successor);
    }
  }
  if (reached.size() < problem.tasks.size()) throw ScheduleResult{ScheduleResultEnum::cyclic};
  return levels;
}

// What one step of a task's own priority weighs: more than all levels together.
double priorityWeight(const Context& context, const Problem& problem, int levelCount) {
  std::size_t mostTasks = 1;
  for (const Job& job : problem.jobs) mostTasks = std::max(mostTasks, job.tasks.size());
  double weight = 1;
  while (context.has(Field::taskPriority) && weight < levelCount + 1) weight *= 10;
  return weight * static_cast<double>(mostTasks);
}

// The engine moves a task by its links only when the other end is planned before it: those that go
// forward come after their predecessors, and those that go backward after their successors. Among
// equals, jobs without links come last.
void applyStructurePriorities(const Context& context, Problem& problem,
                              const std::vector<int>& levels) {
  std::unordered_set<const Job*> linked;
  for (const Link& link : problem.links) {
    if (link.predecessor->job != link.successor->job) {
      linked.insert({link.predecessor->job, link.successor->job});
    }
  }
  double lowest = std::numeric_limits<double>::max();
  for (const Task& task : problem.tasks) {
    lowest = std::min(lowest, task.columns[TaskColumn::priority]);
  }

  const int levelCount = *std::ranges::max_element(levels);
  const double weight = priorityWeight(context, problem, levelCount);
  for (Task& task : problem.tasks) {
    const int level = levels[task.row];
    const int urgency = !linked.contains(task.job) ? 0
                        : task.goesBackward()      ? level
                                                   : levelCount - level + 1;
    double& priority = task.columns[TaskColumn::priority];
    priority = (priority - lowest + 1) * weight + 1 + urgency;
  }
}

void sortTaskRows(const Context& context, Problem& problem) {
  const bool byPriority = taskOrderOf(context).taskOrder == kByRow || context.hasTaskPerOperation();
  const auto keyOf = [&](const Task& task) {
    return std::tuple(byPriority ? -task.columns[TaskColumn::priority] : 0, task.job->serial,
                      task.goesBackward() ? -task.place : task.place);
  };
  problem.tasks.sort([&](const Task& a, const Task& b) { return keyOf(a) < keyOf(b); });
  numberTasks(problem);
}

void sortOperationRows(Problem& problem) {
  const auto keyOf = [](const Operation& operation) {
    return std::tuple(operation.routeNumber, operation.sequence, operation.serial);
  };
  int next = 1;
  for (Task& task : problem.tasks) {
    task.operations.sort(
        [&](const Operation& a, const Operation& b) { return keyOf(a) < keyOf(b); });
    for (Operation& operation : task.operations) {
      operation.row = next;
      next += operation.supplementLoad > 0 ? 2 : 1;
    }
  }
}

}  // namespace

TaskOrder taskOrderOf(const Context& context) {
  constexpr int kSortedByCaller = 1;
  const int configured = context.raisedParam(Param::taskOrder, kByRow);
  if (configured != kByPriorityOfCaller) return {configured};
  return context.engine.version >= "7.3.36." ? TaskOrder{kByRow, kSortedByCaller}
                                             : TaskOrder{kByLevel};
}

void orderTasks(const Context& context, Problem& problem) {
  numberTasks(problem);
  const std::vector<int> levels = levelsOf(problem);
  if (context.hasTaskPerOperation() || !problem.links.empty()) {
    applyStructurePriorities(context, problem, levels);
  }
  sortTaskRows(context, problem);
  sortOperationRows(problem);
}

}  // namespace app::RyResourceScheduler

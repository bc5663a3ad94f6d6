#include "app/planning/input/phase_links.h"

#include <functional>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"

namespace app::RyResourceScheduler {
namespace {

// Each node is one operation.
const Operation& operationOf(const Task* task) { return task->operations.front(); }

double priorityOf(const Task* task) { return task->columns[TaskColumn::priority]; }

std::vector<Task*> takeOut(std::vector<Task*>& tasks, auto belongs) {
  const auto taken = std::ranges::stable_partition(tasks, std::not_fn(belongs));
  const std::vector<Task*> found(taken.begin(), taken.end());
  tasks.erase(taken.begin(), taken.end());
  return found;
}

}  // namespace

void PhaseLinks::add(const Link& link, RyNode& from, RyNode& to) {
  const RyLogicNode* const one = from.getLogicNode();
  const RyLogicNode* const other = to.getLogicNode();
  if (one && other && !context_.phases.canBeLinked(*one, *other)) return;
  Tasks before = tasksOf(from);
  Tasks after = tasksOf(to);
  if (before.size() <= 1 || after.size() <= 1) return joinDirectly(link, before, after);

  // Of what is done, only the end of the last task still counts.
  const auto readyStepOf = [](const Task* task) { return operationOf(task).readyStep; };
  const Tasks over =
      takeOut(before, [&](const Task* task) { return readyStepOf(task).has_value(); });
  if (!over.empty()) joinDirectly(link, {*std::ranges::max_element(over, {}, readyStepOf)}, after);

  // A milestone has its turn between the tasks that it joins. It goes backward where both do.
  const Tasks backward = takeOut(before, &Task::isJustInTime);
  joinByMilestone(link, before, after, from);
  const Tasks backwardBehind = takeOut(after, &Task::isJustInTime);
  joinByMilestone(link, backward, backwardBehind, to);
  joinByMilestone(link, backward, after, from);
}

PhaseLinks::Tasks PhaseLinks::tasksOf(RyNode& node) const {
  Tasks tasks;
  const auto add = [&](const RyNode* record) {
    if (const Job* const job = lookUp(problem_.jobOfRecord, record))
      tasks.push_back(job->tasks.front());
  };
  if (!context_.isPhase(node)) {
    add(&node);
    return tasks;
  }
  for (const RyLogicNode* const task : context_.phases.tasksBelow(*node.getLogicNode()))
    add(task->getRecord());
  return tasks;
}

void PhaseLinks::joinDirectly(const Link& link, const Tasks& before, const Tasks& after) {
  for (Task* const predecessor : before) {
    for (Task* const successor : after)
      problem_.links.push_back({link.record, predecessor, successor, link.lag, link.type});
  }
}

void PhaseLinks::joinByMilestone(const Link& link, const Tasks& before, const Tasks& after,
                                 RyNode& phase) {
  if (before.empty() || after.empty()) return;
  const bool isBackward = before.front()->isJustInTime() && after.front()->isJustInTime();
  Job& job = problem_.jobs.emplace_back(Job{.record = {}, .phase = &phase});
  Task& milestone = problem_.tasks.emplace_back(Task{.job = &job});
  job.tasks = {&milestone};
  milestone.columns.resize(std::max<int>(context_.widths.tasks, TaskColumn::count));
  milestone.columns[TaskColumn::quantity] = 1;
  milestone.columns[TaskColumn::earliest] = 1;
  milestone.columns[TaskColumn::latest] = context_.time.timeStepCount();
  milestone.columns[TaskColumn::direction] =
      isBackward ? TaskDirection::asLateAsPossible : TaskDirection::asSoonAsPossible;
  milestone.columns[TaskColumn::priority] =
      priorityOf(*std::ranges::max_element(isBackward ? before : after, {}, priorityOf));
  Operation& moment =
      milestone.operations.emplace_back(Operation{.record = {}, .task = &milestone});
  moment.isInstant = true;
  moment.columns.resize(std::max<int>(context_.widths.operations, OperationColumn::count));
  for (Task* const task : before) problem_.links.push_back({link.record, task, &milestone});
  joinDirectly(link, {&milestone}, after);
}

}  // namespace app::RyResourceScheduler

#include "app/planning/input/phase_links.h"

#include <set>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"

namespace app::RyResourceScheduler {

void PhaseLinks::add(const Link& link, RyNode& from, RyNode& to) {
  if (!context_.isPhase(from) && !context_.isPhase(to)) {
    const Job* const before = lookUp(problem_.jobOfRecord, &from);
    const Job* const after = lookUp(problem_.jobOfRecord, &to);
    if (before && after) addLink(link, *before->tasks.front(), *after->tasks.front());
    return;
  }
  const auto contains = [&](const RyNode& phase, const RyNode& node) {
    return context_.isPhase(phase) && node.getLogicNode() &&
           context_.phases.isWithin(*node.getLogicNode(), *phase.getLogicNode());
  };
  if (contains(from, to) || contains(to, from)) return;
  const std::vector<Task*> before = tasksOf(from), after = tasksOf(to);
  if (before.size() > 1 && after.size() > 1) return joinAll(link, before, after);
  for (Task* const predecessor : before) {
    for (Task* const successor : after) addLink(link, *predecessor, *successor);
  }
}

void PhaseLinks::addLink(const Link& link, Task& predecessor, Task& successor) {
  problem_.links.push_back({link.record, &predecessor, &successor, link.lag, link.type});
}

std::vector<Task*> PhaseLinks::tasksOf(RyNode& node) const {
  std::vector<Task*> tasks;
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

// Tasks wait only for those that have their turn before them, and priorities decide that. So there
// is a milestone for each priority of those that wait: the tasks after it, or before it in a plan
// that goes backward.
void PhaseLinks::joinAll(const Link& link, const std::vector<Task*>& before,
                         const std::vector<Task*>& after) {
  const bool isBackward = context_.defaultDirection() == TaskDirection::asLateAsPossible;
  const auto priorityOf = [](const Task* task) { return task->columns[TaskColumn::priority]; };
  std::set<double> priorities;
  for (const Task* const task : isBackward ? before : after) priorities.insert(priorityOf(task));
  for (const double priority : priorities) {
    Task& milestone = addMilestone(priority);
    for (Task* const task : before) {
      if (!isBackward || priorityOf(task) == priority)
        problem_.links.push_back({link.record, task, &milestone});
    }
    for (Task* const task : after) {
      if (isBackward || priorityOf(task) == priority) addLink(link, milestone, *task);
    }
  }
  // Work under way is planned forward, and first: what is planned backward has to know of it.
  for (Task* const task : before) {
    if (!isBackward || task->progress() != Progress::underWay) continue;
    for (Task* const successor : after) addLink(link, *task, *successor);
  }
}

Task& PhaseLinks::addMilestone(double priority) {
  Job& job = problem_.jobs.emplace_back();
  Task& task = problem_.tasks.emplace_back(Task{.job = &job});
  job.tasks = {&task};
  task.columns.resize(std::max<int>(context_.widths.tasks, TaskColumn::count));
  task.columns[TaskColumn::quantity] = 1;
  task.columns[TaskColumn::earliest] = 1;
  task.columns[TaskColumn::latest] = context_.time.timeStepCount();
  task.columns[TaskColumn::direction] = context_.defaultDirection();
  task.columns[TaskColumn::priority] = priority;
  Operation& moment = task.operations.emplace_back(Operation{.record = {}, .task = &task});
  moment.isInstant = true;
  moment.columns.resize(std::max<int>(context_.widths.operations, OperationColumn::count));
  return task;
}

}  // namespace app::RyResourceScheduler

#include "app/planning/input/phase_links.h"

#include <functional>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"

namespace app::RyResourceScheduler {
namespace {

using Tasks = std::vector<Task*>;

bool hadNoPlace(const Task* task) { return task->columns[TaskColumn::hadNoPlace] != 0; }

Tasks takeOut(Tasks& tasks, auto belongs) {
  const auto taken = std::ranges::stable_partition(tasks, std::not_fn(belongs));
  const Tasks found(taken.begin(), taken.end());
  tasks.erase(taken.begin(), taken.end());
  return found;
}

Tasks tasksIn(const Context& context, const Problem& problem, RyLogicNode& node) {
  Tasks tasks;
  for (const RyLogicNode* const each : context.phases.allIn(node)) {
    if (const Job* const job = lookUp(problem.jobOfRecord, each->getRecord()))
      tasks.push_back(job->tasks.front());
  }
  return tasks;
}

void joinDirectly(Problem& problem, const Link& link, const Tasks& before, const Tasks& after) {
  for (Task* const predecessor : before) {
    for (Task* const successor : after)
      problem.links.push_back({link.record, predecessor, successor, link.lag, link.type});
  }
}

// The milestone tells of `phase` where its tasks are waited for.
void joinByMilestone(const Context& context, Problem& problem, const Link& link,
                     const Tasks& before, const Tasks& after, const RyLogicNode& phase) {
  if (before.size() <= 1 || after.size() <= 1) return joinDirectly(problem, link, before, after);
  const bool isBackward = before.front()->isJustInTime() && after.front()->isJustInTime();
  Job& job = problem.jobs.emplace_back(Job{.record = {}, .phase = phase.getRecord()});
  Task& milestone =
      problem.tasks.emplace_back(Task{.job = &job, .columns = context.columnsOfTask()});
  job.tasks = {&milestone};
  milestone.columns[TaskColumn::direction] =
      isBackward ? TaskDirection::asLateAsPossible : TaskDirection::asSoonAsPossible;
  milestone.columns[TaskColumn::priority] = std::numeric_limits<int>::min();  // as its neighbours
  milestone.columns[TaskColumn::hadNoPlace] =
      std::ranges::all_of(before, hadNoPlace) || std::ranges::all_of(after, hadNoPlace);
  Operation& moment =
      milestone.operations.emplace_back(Operation{.record = {}, .task = &milestone});
  moment.isInstant = true;
  moment.columns.resize(std::max<int>(context.widths.operations, OperationColumn::count));
  joinDirectly(problem, link, before, {&milestone});
  joinDirectly(problem, {link.record, nullptr, nullptr}, {&milestone}, after);
}

}  // namespace

void linkTasks(const Context& context, Problem& problem, const Link& link, RyLogicNode& from,
               RyLogicNode& to) {
  if (!context.phases.canBeLinked(from, to)) return;
  Tasks before = tasksIn(context, problem, from);
  Tasks after = tasksIn(context, problem, to);

  // A milestone has its turn between the tasks that it joins. It goes backward where both do.
  const Tasks backward = takeOut(before, &Task::isJustInTime);
  joinByMilestone(context, problem, link, before, after, from);
  const Tasks backwardBehind = takeOut(after, &Task::isJustInTime);
  joinByMilestone(context, problem, link, backward, backwardBehind, to);
  joinByMilestone(context, problem, link, backward, after, from);
}

}  // namespace app::RyResourceScheduler

/*
 * Turns one link between two nodes into links between the tasks found in them. The tasks of each
 * end are split by their direction, and each of the four pairs of such sets is joined on its own.
 * A pair with at most one task on some side is joined directly. Any other goes through an extra
 * job with one instant task, so that 30 tasks before 40 need 70 links and not 1200.
 */
#include <array>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/planning/input/reading.h"

namespace app::RyResourceScheduler {
namespace {

using Tasks = std::vector<Task*>;

// Those that are planned as soon as possible, and those just in time.
std::array<Tasks, 2> tasksIn(const Context& context, const Problem& problem, RyLogicNode& node) {
  std::array<Tasks, 2> tasks;
  for (const RyLogicNode* const each : context.phases.allIn(node)) {
    // A record without a job adds nothing, and a job is stood for by its first task alone.
    if (const Job* const job = lookUp(problem.jobOfRecord, each->getRecord()))
      tasks[job->tasks.front()->isJustInTime()].push_back(job->tasks.front());
  }
  return tasks;
}

void join(Problem& problem, const Link& link, const Tasks& before, const Tasks& after) {
  for (Task* const predecessor : before) {
    for (Task* const successor : after)
      problem.links.push_back({link.record, predecessor, successor, link.lag, link.type});
  }
}

// A moment between the tasks of two phases. It goes backward where both do, and is as urgent as
// they are.
Task& addMilestone(const Context& context, Problem& problem, RyNode* phase, bool isJustInTime) {
  Job& job = problem.jobs.emplace_back(Job{.record = {}, .phase = phase});
  Task& milestone =
      problem.tasks.emplace_back(Task{.job = &job, .columns = context.columnsOfTask()});
  job.tasks = {&milestone};
  milestone.columns[TaskColumn::direction] =
      isJustInTime ? TaskDirection::asLateAsPossible : TaskDirection::asSoonAsPossible;
  milestone.columns[TaskColumn::priority] = std::numeric_limits<int>::min();
  milestone.columns[TaskColumn::hadNoPlace] = planning::neverPlanned;
  Operation& moment =
      milestone.operations.emplace_back(Operation{.record = {}, .task = &milestone});
  moment.isInstant = true;
  moment.columns.resize(std::max<int>(context.widths.operations, OperationColumn::count));
  return milestone;
}

}  // namespace

void linkTasks(const Context& context, Problem& problem, const Link& link, RyLogicNode& from,
               RyLogicNode& to) {
  if (!context.phases.canBeLinked(from, to)) return;
  const std::array<Tasks, 2> allAfter = tasksIn(context, problem, to);
  for (const Tasks& before : tasksIn(context, problem, from)) {
    for (const Tasks& after : allAfter) {
      // An empty side ends here too: the loops in join add nothing, and no milestone is made for
      // it.
      if (before.size() <= 1 || after.size() <= 1) {
        join(problem, link, before, after);
        continue;
      }
      // One side that goes forward is enough to make the milestone go forward.
      const bool areJustInTime = before.front()->isJustInTime() && after.front()->isJustInTime();
      Task& milestone = addMilestone(context, problem, from.getRecord(), areJustInTime);
      join(problem, link, before, {&milestone});
      // Lag and type are spent on the way into the milestone, and would count twice if they were
      // repeated here.
      join(problem, {link.record, nullptr, nullptr}, {&milestone}, after);
    }
  }
}

}  // namespace app::RyResourceScheduler

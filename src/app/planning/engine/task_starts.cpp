#include "app/planning/engine/arrays.h"

namespace app::RyResourceScheduler {
namespace {

class TaskStarts {
 public:
  TaskStarts(const Context& context, const Problem& problem);

  void write(Task& task) const;

 private:
  double slackOf(const Operation& done) const;
  double earliest(const StartFacts& facts, bool withSlack) const;

  const Context& context_;
  std::unordered_map<int, double> loadOfStep_;  // that the best one of a group can do
};

TaskStarts::TaskStarts(const Context& context, const Problem& problem) : context_(context) {
  for (const std::vector<int32_t>& row : problem.resourceRows) {
    const int column = row[ResourceColumn::column];  // the configuration may have written it
    if (column < 1 || column > std::ssize(problem.capacities)) continue;
    double& most = loadOfStep_[row[ResourceColumn::group]];
    const double highest = problem.resourceOf(column).highestCapacity;
    most = std::max(most, highest * row[ResourceColumn::efficiency] / 100);
  }
}

// By so much it may have ended sooner than its dates tell: they are whole steps, and it needn't
// have filled them.
double TaskStarts::slackOf(const Operation& done) const {
  const double most = lookUp(loadOfStep_, done.group) * context_.multiplier;
  if (!context_.isOn(Setting::resultTimesInWholeSteps) || done.stepsTaken <= 0 || most <= 0) {
    return 0;
  }
  const std::vector<int32_t>& columns = done.columns;
  const double load =
      columns[OperationColumn::setupLoad] +
      done.task->columns[TaskColumn::quantity] * columns[OperationColumn::itemLoad] +
      columns[OperationColumn::extraLoad];
  return std::clamp(done.stepsTaken - load / most, 0.0, 1.0);
}

// Where neither a release date nor what has happened tells, time goes by from today on. So that it
// ends one day, it ends no later than in an earlier plan.
double TaskStarts::earliest(const StartFacts& facts, bool withSlack) const {
  std::optional<double> known = facts.release;
  std::optional<double> fromToday;
  if (facts.startsWithToday) fromToday = 1;
  for (const StartFacts::Done& done : facts.done) {
    const double step = done.readyAt - (withSlack ? slackOf(*done.work) : 0);
    std::optional<double>& start = done.overlaps ? fromToday : known;
    start = std::max(start.value_or(step), step);
  }
  if (!known) fromToday = std::max(fromToday.value_or(1), 1.0);
  if (fromToday && facts.former) fromToday = std::min(*fromToday, *facts.former);
  return *std::max(known, fromToday);
}

void TaskStarts::write(Task& task) const {
  const StartFacts& facts = task.start;
  for (const StartFacts::Done& done : facts.done) {
    double& readyAt = task.columns[TaskColumn::readyAt];
    if (done.overlaps) readyAt = std::max(readyAt, done.readyAt);
  }
  if (task.goesOn) return;
  double& start = task.columns[TaskColumn::earliest];
  start = earliest(facts, false);
  if (facts.former && !facts.done.empty()) {
    start = std::clamp(*facts.former, earliest(facts, true), start);
  }
  if (!context_.engine.isOwn) start = std::max(std::trunc(start), 1.0);
}

}  // namespace

void writeStarts(const Context& context, Problem& problem) {
  const TaskStarts starts(context, problem);
  for (Task& task : problem.tasks) starts.write(task);
}

}  // namespace app::RyResourceScheduler

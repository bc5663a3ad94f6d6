#include "app/calendars/calendar.h"
#include "app/planning/engine/arrays.h"

namespace app::RyResourceScheduler {
namespace {

// So many steps later, of those in which there is work time, but not after the limit.
double addWork(double date, double steps, int64_t stepSeconds, const RyCalendar* calendar,
               double limit) {
  while (steps > 0 && date < limit) {
    const auto from = static_cast<uint32_t>(date);
    const bool isWork = !calendar || calendar->isWorktime(from);
    const uint32_t start = isWork ? from : calendar->getStartOfNextWorktime(from);
    const uint32_t border = calendar && start != 0 ? calendar->getNextIntervalBorder(start) : 0;
    if (start != 0) date += (start - from) / stepSeconds * stepSeconds;
    const double worked = border > start ? std::ceil((border - date) / stepSeconds) : steps;
    date += std::min(steps, worked) * stepSeconds;
    steps -= worked;
  }
  return std::min(date, limit);
}

class TaskStarts {
 public:
  TaskStarts(const Context& context, const Problem& problem);

  void write(Task& task) const;

 private:
  struct Group {
    double loadOfStep = 0;  // that the best one can do
    const RyCalendar* calendar = nullptr;
  };
  double stepsOf(const Operation& work, double load) const;
  double stepsAfterItems(const Operation& done) const;
  double slackOf(const Operation& done) const;
  double earliest(const StartFacts& facts, bool withSlack) const;

  const Context& context_;
  std::unordered_map<int, Group> groups_;
};

TaskStarts::TaskStarts(const Context& context, const Problem& problem) : context_(context) {
  for (const std::vector<int32_t>& row : problem.resourceRows) {
    const int column = row[ResourceColumn::column];  // the configuration may have written it
    if (column < 1 || column > std::ssize(problem.capacities)) continue;
    const Resource& resource = problem.resourceOf(column);
    const double load = resource.highestCapacity * row[ResourceColumn::efficiency] / 100;
    Group& group = groups_[row[ResourceColumn::group]];
    if (load > group.loadOfStep) group = {load, resource.calendar.get()};
  }
}

double TaskStarts::stepsOf(const Operation& work, double load) const {
  const double most = lookUp(groups_, work.group).loadOfStep * context_.multiplier;
  return most > 0 ? load / most : 0;
}

// The load after the items has taken as long as it says, but has ended today. Exact dates are those
// of the whole work.
double TaskStarts::stepsAfterItems(const Operation& done) const {
  const double steps = stepsOf(done, done.columns[OperationColumn::extraLoad]);
  if (!context_.isOn(Setting::resultTimesInWholeSteps) || steps <= 0) return 0;
  const TimeBase& time = context_.time;
  const double limit = time.startsToday() ? time.start() : time.end();
  const double end = addWork(done.itemsEnd, steps, time.stepSeconds(),
                             lookUp(groups_, done.group).calendar, limit);
  return std::max(end - done.itemsEnd, 0.0) / time.stepSeconds();
}

// By so much its items may have ended sooner than their dates tell: those are whole steps, and they
// needn't have filled them.
double TaskStarts::slackOf(const Operation& done) const {
  const double steps = stepsOf(
      done, done.task->columns[TaskColumn::quantity] * done.columns[OperationColumn::itemLoad]);
  if (!context_.isOn(Setting::resultTimesInWholeSteps) || done.stepsTaken <= 0 || steps <= 0) {
    return 0;
  }
  return std::clamp(done.stepsTaken - steps, 0.0, 1.0);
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
  StartFacts& facts = task.start;
  for (StartFacts::Done& done : facts.done) {
    done.readyAt += stepsAfterItems(*done.work);
    double& readyAt = task.columns[TaskColumn::readyAt];
    if (done.overlaps) readyAt = std::max(readyAt, done.readyAt);
  }
  if (const Operation* const before = facts.hurriesAfter) {
    task.columns[TaskColumn::latestStart] =
        std::max(std::ceil(*before->latestNext + stepsAfterItems(*before)), 1.0);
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

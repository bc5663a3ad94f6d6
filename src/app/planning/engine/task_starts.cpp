#include <map>

#include "app/calendars/calendar.h"
#include "app/planning/engine/arrays.h"

namespace app::RyResourceScheduler {
namespace {

// So many steps later, of those in which there is work time, but not after the limit. As in the
// plan, a shift begins and ends at the nearest start of a step, and has at least the step in which
// it begins.
double addWork(double date, double steps, int64_t stepSeconds, const RyCalendar* calendar,
               double limit) {
  const double origin = date;
  const auto startOfStep = [&](uint32_t time, double share) {
    return origin + std::floor((time - origin) / stepSeconds + share) * stepSeconds;
  };
  for (auto time = static_cast<uint32_t>(date); steps > 0 && date < limit;) {
    const bool isWithinShift = !calendar || calendar->isWorktime(time);
    const uint32_t start = isWithinShift ? time : calendar->getStartOfNextWorktime(time);
    const uint32_t border = calendar && start != 0 ? calendar->getNextIntervalBorder(start) : 0;
    if (border <= start) {
      return std::min(std::max(date, startOfStep(start, 0.5)) + steps * stepSeconds, limit);
    }

    double first = std::max(date, startOfStep(start, 0.5));
    double end = startOfStep(border, 0.5);
    const bool isRest = isWithinShift && calendar->isWorktime(time - 1);
    if (end <= first && !isRest) {
      first = std::max(date, startOfStep(start, 0));
      end = first + stepSeconds;
    }
    if (end > first) {
      const double worked = (end - first) / stepSeconds;
      date = first + std::min(steps, worked) * stepSeconds;
      steps -= worked;
    }
    time = std::max(border, static_cast<uint32_t>(date));
  }
  return std::min(date, limit);
}

class TaskStarts {
 public:
  TaskStarts(const Context& context, const Problem& problem);

  void write(Task& task) const;

 private:
  struct Worker {
    double loadOfStep = 0;
    const RyCalendar* calendar = nullptr;
  };
  // Who has done it, or the best one of its group.
  Worker workerOf(const Operation& work) const;
  double stepsOf(const Operation& work, double load) const;
  double stepsAfterItems(const Operation& done, double slack = 0) const;
  double slackOf(const Operation& done) const;
  double earliest(const StartFacts& facts, bool withSlack) const;

  const Context& context_;
  std::map<std::pair<int, Text>, Worker> workers_;  // by groups and names; the best without a name
};

TaskStarts::TaskStarts(const Context& context, const Problem& problem) : context_(context) {
  for (const std::vector<int32_t>& row : problem.resourceRows) {
    const int column = row[ResourceColumn::column];  // the configuration may have written it
    if (column < 1 || column > std::ssize(problem.capacities)) continue;
    const Resource& resource = problem.resourceOf(column);
    const double load = resource.highestCapacity * row[ResourceColumn::efficiency] / 100;
    const int group = row[ResourceColumn::group];
    const Worker worker{load, resource.calendar.get()};
    workers_[{group, resource.name}] = worker;
    Worker& best = workers_[{group, {}}];
    if (load > best.loadOfStep) best = worker;
  }
}

TaskStarts::Worker TaskStarts::workerOf(const Operation& work) const {
  const Worker known = lookUp(workers_, {work.group, work.formerResource});
  return known.loadOfStep > 0 ? known : lookUp(workers_, {work.group, {}});
}

double TaskStarts::stepsOf(const Operation& work, double load) const {
  const double most = workerOf(work).loadOfStep * context_.multiplier;
  return most > 0 ? load / most : 0;
}

// The load after the items has taken as long as it says, but has ended today. By so much of the
// last step they may have ended sooner, and it has begun there. Exact dates are those of the whole
// work.
double TaskStarts::stepsAfterItems(const Operation& done, double slack) const {
  if (!context_.isOn(Setting::resultTimesInWholeSteps)) return 0;
  const double steps = stepsOf(done, done.columns[OperationColumn::extraLoad]) - slack;
  if (steps <= 0) return steps;
  const TimeBase& time = context_.time;
  const double limit = time.startsToday() ? time.start() : time.end();
  const double end =
      addWork(done.itemsEnd, steps, time.stepSeconds(), workerOf(done).calendar, limit);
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
    const double slack = withSlack ? slackOf(*done.work) : 0;
    const double step = done.readyAt + stepsAfterItems(*done.work, slack);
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
    if (done.overlaps) readyAt = std::max(readyAt, done.readyAt + stepsAfterItems(*done.work));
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

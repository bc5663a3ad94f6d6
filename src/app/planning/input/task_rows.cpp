/*
 * Turns the record of a task into one Job and its Tasks, each with a row of columns for the
 * engine. addJob() reads the record once, by way of readTaskColumns() and readWindow(), and copies
 * that row into every Task of the job. It then adapts each copy to the progress of its part, so
 * the warnings about a record come once, however many Tasks it gets. Dates become steps counted
 * from 1; a date of 0 means that there is none.
 */
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/planning/input/connections.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

// The release and the due date, by the task and its phases. A phase that is locked to a date
// neither starts before it nor ends after it.
DateLimits limitsOf(const Context& context, const Fields& task) {
  constexpr Field kFields[] = {Field::taskReleaseDate, Field::taskDueDate,
                               Field::operationStartLock, Field::operationEndLock};
  if (std::ranges::none_of(kFields, [&](Field field) { return context.has(field); })) return {};
  const RyLogicNode* const node = task.record().getLogicNode();
  const auto limits = [&](const Fields& fields) {
    return DateLimits{fields.date(Field::taskReleaseDate), fields.date(Field::taskDueDate)};
  };
  if (context.usesTables() || !node) return limits(task);
  return context.phases.limit(*node, [&](const RyLogicNode& each) {
    const Fields fields = context.fieldsOf(*each.getRecord());
    DateLimits own = limits(fields);
    // The lock dates narrow the limits only where they come from a phase. Those in the task's own
    // record are left out, though its release and due date count.
    if (&each != node) {
      own.narrow({fields.date(Field::operationStartLock), fields.date(Field::operationEndLock)});
    }
    return own;
  });
}

int releaseStepOf(Context& context, const Fields& task, uint32_t date) {
  const TimeBase& time = context.time;
  if (date == 0) return 1;
  if (const auto step = time.dateToStep(date, TimeBase::Rounding::nearest)) return *step;
  // Where planning starts today, an earlier release is no mistake: it gives no warning, and isn't
  // raised to step 1 here.
  if (date < time.start() && time.startsToday()) return time.nearestStart(date);
  context.warnings.add(Warning::releaseDateOutOfRange, &task.record());
  return date < time.start() ? 1 : time.timeStepCount();
}

// The last step that may be used. Before step 1, only the tolerance can help.
int dueStepOf(Context& context, const Fields& task, uint32_t date) {
  const TimeBase& time = context.time;
  if (date == 0) return time.timeStepCount();
  // The due date is the first moment that is too late, so the step is that of the moment before. A
  // due date exactly where step 5 begins gives step 4.
  if (const auto step = time.dateToStep(date - 1, TimeBase::Rounding::containing)) return *step;
  context.warnings.add(Warning::dueDateOutOfRange, &task.record());
  return std::clamp(time.lastStepBefore(date), -time.timeStepCount(), time.timeStepCount());
}

void readWindow(Context& context, const Fields& task, std::vector<double>& columns) {
  const DateLimits dates = limitsOf(context, task);
  const int release = releaseStepOf(context, task, dates.start);
  const int due = dueStepOf(context, task, dates.end);
  // Both steps may be used, but a release in step 5 with a due step of 5 already gets
  // dueAtRelease, and one of 4 gets dueBeforeRelease. A due step below 1 gets neither.
  if (dates.start != 0 && dates.end != 0 && due > 0 && due <= release) {
    context.warnings.add(due < release ? Warning::dueBeforeRelease : Warning::dueAtRelease,
                         &task.record());
  }
  columns[TaskColumn::earliest] = release;
  columns[TaskColumn::latest] = due;
}

std::vector<double> readTaskColumns(Context& context, const Fields& task, bool hasWindow) {
  std::vector<double> columns = context.columnsOfTask();
  if (task.has(Field::taskQuantity))
    columns[TaskColumn::quantity] = task.integer(Field::taskQuantity);
  if (columns[TaskColumn::quantity] == 0) {
    context.warnings.add(Warning::quantityIsZero, &task.record());
  }
  if (hasWindow) readWindow(context, task, columns);

  const int direction = task.integer(Field::taskPlanningStrategy);
  // Any other number in the field leaves the direction that columnsOfTask() has put there.
  if (direction == TaskDirection::asSoonAsPossible || direction == TaskDirection::asLateAsPossible)
    columns[TaskColumn::direction] = direction;
  columns[TaskColumn::priority] = task.integer(Field::taskPriority);
  columns[TaskColumn::secondRun] = task.integer(Field::taskLevel);
  // This comes after the fields above, so that a connection has the last word on a column. The
  // span keeps it within the width of the table.
  applyFieldConnections(context, Connection::Table::tasks, task.record(),
                        std::span(columns).first(context.widths.tasks));
  return columns;
}

}  // namespace

const Operation* Task::firstOpen() const {
  const Operation* first = nullptr;
  // The list needn't be in order: the lowest place() wins, and of equal ones the first.
  for (const Operation& each : operations) {
    if (each.progress != Progress::open) continue;
    if (!first || each.place() < first->place()) first = &each;
  }
  return first;
}

Job& addJob(Context& context, Problem& problem, RyNode& record, int serial, const JobParts& parts) {
  const Fields fields = context.fieldsOf(record);
  const DateLimits dates = limitsOf(context, fields);
  const bool isToday = context.time.startsToday();
  const auto goesOn = [&](Progress each) { return isToday && each == Progress::underWay; };
  // When every part is done or goes on, the window isn't read, and its dates can give no warnings.
  const bool hasWindow = std::ranges::any_of(
      parts.tasks, [&](Progress each) { return each != Progress::done && !goesOn(each); });
  const std::vector<double> columns = readTaskColumns(context, fields, hasWindow);

  // Jobs and tasks live in lists, so the pointers to them stay valid while more are added.
  Job& job = problem.jobs.emplace_back(Job{.record = &record, .serial = serial});
  problem.jobOfRecord[&record] = &job;
  for (int place = 0; const Progress progress : parts.tasks) {
    Task& task = problem.tasks.emplace_back(Task{&job, place++, columns});
    job.tasks.push_back(&task);
    // A release can also come from a field connection: without a date, but with 4 in the column,
    // the task still has a release of 4. A plain 1 without a date counts as none.
    if (dates.start != 0 || columns[TaskColumn::earliest] != 1) {
      task.start.release = columns[TaskColumn::earliest];
    }
    if (dates.end != 0) task.due = dates.end;
    task.goesOn = goesOn(progress);
    if (task.goesOn) {
      // This has to be read before the direction is overwritten below, or isJustInTime() would
      // forget it.
      task.wentBackward = task.goesBackward();
      task.columns[TaskColumn::earliest] = 1;
      task.columns[TaskColumn::latest] = context.time.timeStepCount();
      task.columns[TaskColumn::direction] = TaskDirection::asSoonAsPossible;
    } else if (isToday && parts.hasBegun) {
      if (context.engine.isOwn) {
        task.columns[TaskColumn::lateEnd] = context.time.timeStepCount();
      }
      task.columns[TaskColumn::earliest] = 1;  // nobody waits for the release any more
      task.start.release.reset();
      // What is late already has its turn before those that wait for it just in time.
      if (progress != Progress::done && task.columns[TaskColumn::latest] < 1)
        task.columns[TaskColumn::direction] = TaskDirection::asSoonAsPossible;
    }
  }
  return job;
}

}  // namespace app::RyResourceScheduler

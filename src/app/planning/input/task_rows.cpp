#include "app/data/record.h"
#include "app/planning/input/connections.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

int releaseStepOf(Context& context, const Fields& task) {
  const TimeBase& time = context.time;
  const uint32_t date = task.date(Field::taskReleaseDate);
  if (date == 0) return 1;
  if (const auto step = time.dateToStep(date, TimeBase::Rounding::nearest)) return *step;
  if (date < time.start() && time.startsToday()) return 1;
  context.warnings.add(Warning::releaseDateOutOfRange, &task.record());
  return date < time.start() ? 1 : time.timeStepCount();
}

// The last step that may be used. Before step 1, only the tolerance can help.
int dueStepOf(Context& context, const Fields& task) {
  const TimeBase& time = context.time;
  const uint32_t date = task.date(Field::taskDueDate);
  if (date == 0) return time.timeStepCount();
  if (const auto step = time.dateToStep(date - 1, TimeBase::Rounding::containing)) return *step;
  context.warnings.add(Warning::dueDateOutOfRange, &task.record());
  return std::clamp(time.lastStepBefore(date), -time.timeStepCount(), time.timeStepCount());
}

void readWindow(Context& context, const Fields& task, std::vector<double>& columns) {
  const int release = releaseStepOf(context, task);
  const int due = dueStepOf(context, task);
  const bool hasBothDates =
      task.date(Field::taskReleaseDate) != 0 && task.date(Field::taskDueDate) != 0;
  if (hasBothDates && due > 0 && due <= release) {
    context.warnings.add(due < release ? Warning::dueBeforeRelease : Warning::dueAtRelease,
                         &task.record());
  }
  columns[TaskColumn::earliest] = release;
  columns[TaskColumn::latest] = due;
}

std::vector<double> readTaskColumns(Context& context, const Fields& task, Progress progress) {
  std::vector<double> columns(std::max<int>(context.widths.tasks, TaskColumn::count));
  columns[TaskColumn::quantity] =
      task.has(Field::taskQuantity) ? task.integer(Field::taskQuantity) : 1;
  if (columns[TaskColumn::quantity] == 0) {
    context.warnings.add(Warning::quantityIsZero, &task.record());
  }
  // What has begun goes on, however late it is.
  const bool goesOn = progress == Progress::underWay && context.time.startsToday();
  if (goesOn || progress == Progress::done) {
    columns[TaskColumn::earliest] = 1;
    columns[TaskColumn::latest] = context.time.timeStepCount();
  } else {
    readWindow(context, task, columns);
  }

  const int direction = task.integer(Field::taskPlanningStrategy);
  const bool hasOwn =
      direction == TaskDirection::asSoonAsPossible || direction == TaskDirection::asLateAsPossible;
  columns[TaskColumn::direction] = goesOn   ? TaskDirection::asSoonAsPossible
                                   : hasOwn ? direction
                                            : context.defaultDirection();
  columns[TaskColumn::priority] = task.integer(Field::taskPriority);
  columns[TaskColumn::secondRun] = task.integer(Field::taskLevel);
  applyFieldConnections(context, Connection::Table::tasks, task.record(),
                        std::span(columns).first(context.widths.tasks));
  return columns;
}

}  // namespace

Job& addJob(Context& context, Problem& problem, RyNode& record, int serial, const JobSize& size) {
  Job& job = problem.jobs.emplace_back(Job{.record = &record, .serial = serial});
  problem.jobOfRecord[&record] = &job;
  for (int place = 0; place < size.tasks; ++place) {
    job.tasks.push_back(&problem.tasks.emplace_back(Task{&job, place}));
  }
  std::vector<double>& columns = job.tasks.front()->columns;
  columns = readTaskColumns(context, context.fieldsOf(record), size.progress);
  for (Task* const task : job.tasks) task->columns = columns;
  return job;
}

}  // namespace app::RyResourceScheduler

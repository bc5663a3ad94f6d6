/*
 * Sums up the operations of each job in the record of its task: start, end, work time, route and
 * processing step. `writeTaskResults` passes each record through `RecordChanges`, and `writeJob`
 * and `writeProcessing` fill it inside that call. Part of the dates is read back from the records
 * of the operations, which is why those must be written first.
 */
#include "app/calendars/calendar.h"
#include "app/data/record.h"
#include "app/planning/results/record_changes.h"
#include "app/planning/results/write_back.h"

namespace app::RyResourceScheduler {
namespace {

// Those that have dates: what is booked, and what is done.
std::vector<const Operation*> datedOperations(const Job& job, const JobOutcome& outcome) {
  // This starts as a copy of the booked operations, and the finished ones of all tasks of the job
  // are added to it.
  std::vector<const Operation*> operations = outcome.operations;
  for (const Task* const task : job.tasks) {
    for (const Operation& operation : task->operations)
      if (operation.progress == Progress::done) operations.push_back(&operation);
  }
  return operations;
}

// The first date in that field; 0 without one.
uint32_t earliestOf(const Context& context, const std::vector<const Operation*>& operations,
                    Field field) {
  uint32_t earliest = 0;
  for (const Operation* const operation : operations) {
    RyNode* const record = operation->record.get();
    const uint32_t own = record ? context.fieldsOf(*record).date(field) : 0;
    // A date of 0 means none and never wins over a real one. Dates of 0, 50, 30, 0 give 30.
    if (earliest == 0 || (own != 0 && own < earliest)) earliest = own;
  }
  return earliest;
}

// Start, end, and the work time between them.
void writeProcessing(const Context& context, const std::vector<const Operation*>& operations,
                     const Resource* resource, const Fields& task) {
  uint32_t start = 0;
  uint32_t end = 0;
  // Both fields are needed. If one is missing, start and end stay 0, and the task gets no dates
  // and an empty work time.
  if (context.has(Field::operationResultStart) && context.has(Field::operationResultEnd)) {
    start = earliestOf(context, operations, Field::operationResultStart);
    for (const Operation* const operation : operations) {
      if (!operation->record.get()) continue;
      end =
          std::max(end, context.fieldsOf(*operation->record.get()).date(Field::operationResultEnd));
    }
  }
  task.writeDate(Field::taskResultStart, start);
  task.writeDate(Field::taskResultEnd, end);
  // An empty text tells an unknown work time from one of 0.
  if (start == 0 || end == 0) return task.writeText(Field::taskResultProcessingTime, {});
  if (!task.has(Field::taskResultProcessingTime)) return;
  const RyCalendar* const calendar = resource ? resource->calendar.get() : nullptr;
  // The duration counts by the calendar of the resource, in the time unit of the run. Without a
  // calendar it is 0.
  task.writeInteger(Field::taskResultProcessingTime,
                    calendar ? calendar->calcDuration(start, end, context.time.unit()) : 0);
}

// One without bookings loses the dates of an earlier run, unless it has begun.
void writeJob(const Context& context, const Job& job, const JobOutcome& outcome,
              const Fields& task) {
  const bool isBooked = !outcome.operations.empty();
  const auto operations = datedOperations(job, outcome);
  const bool hasBegun = std::ranges::any_of(
      operations, [](const Operation* each) { return each->progress != Progress::open; });
  // What has begun but got no booking keeps all that its record says, the route included.
  if (hasBegun && !isBooked) return;

  uint32_t start = isBooked ? context.time.stepToDate(outcome.firstStep) : 0;
  // Former dates can only move the start of a begun task forward. If it is booked from 500 but an
  // operation started at 300, it starts at 300. `start` is a real date in that case, since begun
  // tasks without bookings have returned above.
  for (const uint32_t former :
       {task.date(Field::taskResultPreparationStart),
        earliestOf(context, operations, Field::operationResultPreparationStart),
        earliestOf(context, operations, Field::operationResultStart)}) {
    if (hasBegun && former != 0) start = std::min(start, former);
  }
  task.writeDate(Field::taskResultPreparationStart, start);
  // `endStep` is the first step after the job, so its beginning is the end of the job. Without
  // bookings, 0 clears the field.
  task.writeDate(Field::taskResultPostEnd, isBooked ? context.time.stepToDate(outcome.endStep) : 0);
  writeProcessing(context, operations, outcome.resource, task);
  if (isBooked && context.has(Field::operationRoute)) {
    // The first booked operation that has a route names it for the task. If none has one, an empty
    // text replaces the former route.
    const auto named = std::ranges::find_if(
        outcome.operations, [](const Operation* each) { return !each->route.empty(); });
    task.writeText(Field::taskResultRoute,
                   named == outcome.operations.end() ? Text() : (*named)->route);
  }
}

}  // namespace

void writeTaskResults(const Context& context, const Problem& problem, const Outcome& outcome,
                      const Reports& reports, RecordChanges& changes) {
  if (!context.writesTasks()) return;
  for (const Job& job : problem.jobs) {
    changes.change(job.record, RecordChanges::Kind::task, [&](RyNode& record) {
      const Fields task = context.fieldsOf(record);
      // Turns count from 1 and processing steps from 0, so turn 1 is written as 0. The first task
      // stands for the job, which must have at least one.
      task.writeInteger(Field::taskResultProcessingStep, reports.turns[job.tasks.front()->row] - 1);
      writeJob(context, job, lookUp(outcome.jobs, &job), task);
    });
  }
}

}  // namespace app::RyResourceScheduler

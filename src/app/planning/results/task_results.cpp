#include "app/calendars/calendar.h"
#include "app/data/record.h"
#include "app/planning/results/record_changes.h"
#include "app/planning/results/write_back.h"

namespace app::RyResourceScheduler {
namespace {

// Start, end, and the work time between them.
void writeProcessingOfJob(const Context& context, const JobOutcome& job, const Fields& task) {
  uint32_t start = 0;
  uint32_t end = 0;
  const bool areWritten =
      context.has(Field::operationResultStart) && context.has(Field::operationResultEnd);
  for (const Operation* const operation : job.operations) {
    if (!areWritten || !operation->record.get()) continue;
    const Fields fields = context.fieldsOf(*operation->record.get());
    const uint32_t own = fields.date(Field::operationResultStart);
    if (start == 0 || (own != 0 && own < start)) start = own;
    end = std::max(end, fields.date(Field::operationResultEnd));
  }
  task.writeDate(Field::taskResultStart, start);
  task.writeDate(Field::taskResultEnd, end);
  if (start == 0 || end == 0) return task.writeText(Field::taskResultProcessingTime, {});
  if (!task.has(Field::taskResultProcessingTime)) return;
  const RyCalendar* const calendar = job.resource ? job.resource->calendar.get() : nullptr;
  task.writeInteger(Field::taskResultProcessingTime,
                    calendar ? calendar->calcDuration(start, end, context.time.unit()) : 0);
}

// One without bookings loses the dates of an earlier run.
void writeJob(const Context& context, const JobOutcome& job, const Fields& task) {
  const bool isBooked = !job.operations.empty();
  task.writeDate(Field::taskResultPreparationStart,
                 isBooked ? context.time.stepToDate(job.firstStep) : 0);
  task.writeDate(Field::taskResultPostEnd, isBooked ? context.time.stepToDate(job.endStep) : 0);
  writeProcessingOfJob(context, job, task);
  if (isBooked && context.has(Field::operationRoute)) {
    task.writeText(Field::taskResultRoute, job.operations.front()->route);
  }
}

}  // namespace

void writeTaskResults(const Context& context, const Problem& problem, const Outcome& outcome,
                      const Reports& reports, RecordChanges& changes) {
  const auto results = {Field::taskResultProcessingStep, Field::taskResultPreparationStart,
                        Field::taskResultStart,          Field::taskResultEnd,
                        Field::taskResultPostEnd,        Field::taskResultProcessingTime,
                        Field::taskResultRoute};
  if (std::ranges::none_of(results, [&](Field field) { return context.has(field); })) return;
  for (const Job& job : problem.jobs) {
    changes.change(job.record, RecordChanges::Kind::task, [&](RyNode& record) {
      const Fields task = context.fieldsOf(record);
      task.writeInteger(Field::taskResultProcessingStep, reports.turns[job.tasks.front()->row] - 1);
      writeJob(context, lookUp(outcome.jobs, &job), task);
    });
  }
}

}  // namespace app::RyResourceScheduler

/*
 * Turns the rows that the engine has written into an outcome for each record, with its status,
 * dates and resource. Result rows with a place are first filed by operation row, then each of them
 * yields its dates and, where tasks are written, its share of a job. After that the records
 * without a place follow, with a status and, where tables are used, guessed dates. Steps count
 * from 1 and are turned into dates by the time base. The outcome keeps pointers into the problem,
 * which therefore has to outlive it.
 */
#include "app/planning/results/outcome.h"

namespace app::RyResourceScheduler {
namespace {

// Dates, not steps. The end is the first moment behind it, so the last step of a stretch is given
// by the date of the step after it.
struct Interval {
  uint32_t start;
  uint32_t end;
};

int wholeOf(double value) { return saturated(std::round(value)); }

// Good for one call of derive(), which hands its outcome away. It only holds references, and views
// into the result rows, so the arrays must stay unchanged while it works.
class Derivation {
 public:
  Derivation(const Context& context, const Problem& problem, const EngineArrays& arrays,
             const Reports& reports)
      : context_(context),
        time_(context.time),
        problem_(problem),
        arrays_(arrays),
        reports_(reports),
        resultOfRow_(arrays.operations.rows()) {}

  Outcome derive();

 private:
  using ResultRow = std::span<const double>;

  void addBooked(int row);
  void addToJob(int row, const Resource* resource);
  int endStepOf(int row) const;
  const Resource* resourceAt(const Operation& operation, int column) const;
  OperationDates datesOfBooked(const Operation& operation) const;
  void keepPast(const Operation& operation, OperationDates& dates) const;
  uint32_t momentIn(int step, int column, double load, uint32_t otherwise) const;

  OperationOutcome unbooked(const OperationRecord& entry) const;
  std::optional<OperationDates> datesOfDone(const Fields& done) const;
  OperationStatus statusOfUnbooked(const OperationRecord& entry) const;
  std::optional<Interval> whereItWasTried(const Operation& operation) const;
  Interval oneStepAtEnd(Interval window, bool atStart) const;

  const Context& context_;
  const TimeBase& time_;
  const Problem& problem_;
  const EngineArrays& arrays_;
  const Reports& reports_;
  // Indexed by operation row, not by result row, so that an operation finds its own result and
  // that of its supplement in the next row.
  std::vector<ResultRow> resultOfRow_;  // empty without a place
  Outcome outcome_;
};

// Two passes are needed: the dates of an operation may depend on its supplement's result, which
// can stand later in the results. So all rows are filed before the first is evaluated.
Outcome Derivation::derive() {
  std::vector<int> booked;
  for (int index = 1; index < arrays_.results.rows(); ++index) {
    const ResultRow result = arrays_.results[index];
    const int row = wholeOf(result[ResultColumn::operationRow]);
    // The row serves as an index below. Row 0 belongs to no operation.
    if (row < 1 || row >= arrays_.operations.rows()) continue;
    // A first period of 0 means that there is no place. The row's view stays empty, which later
    // marks the operation as unbooked.
    if (result[ResultColumn::firstPeriod] == 0) continue;
    resultOfRow_[row] = result;
    booked.push_back(row);
  }
  for (const int row : booked) addBooked(row);
  for (const OperationRecord& entry : problem_.operationRecords) {
    // An entry without an operation has no row to look up, so that is tested first.
    if (!entry.operation || resultOfRow_[entry.operation->row].empty()) {
      outcome_.operations.push_back(unbooked(entry));
    }
  }
  // A member isn't moved by a plain return; without this, the whole outcome would be copied.
  return std::move(outcome_);
}

// What is booked

void Derivation::addBooked(int row) {
  const Operation& operation = *arrays_.operationOfRow[row];
  const ResultRow result = resultOfRow_[row];
  const Resource* const resource =
      resourceAt(operation, wholeOf(result[ResultColumn::firstColumn]));
  // This comes before supplements are sorted out, since their steps still lengthen the job. They
  // get no outcome of their own: their end is part of the dates of the operation before them.
  if (context_.writesTasks()) addToJob(row, resource);
  if (arrays_.isSupplement(row)) return;
  OperationDates dates = datesOfBooked(operation);
  if (operation.progress == Progress::underWay) keepPast(operation, dates);
  outcome_.operations.push_back(
      {operation.record, &operation, OperationStatus::booked, dates, resource});
}

void Derivation::addToJob(int row, const Resource* resource) {
  const Operation& operation = *arrays_.operationOfRow[row];
  const int firstStep = wholeOf(resultOfRow_[row][ResultColumn::firstPeriod]);
  // A new job starts with this row's own first step, as a 0 would win each later minimum. For the
  // end a 0 does no harm, as the maximum replaces it.
  JobOutcome& job =
      outcome_.jobs.try_emplace(operation.task->job, JobOutcome{{}, nullptr, firstStep, 0})
          .first->second;
  job.firstStep = std::min(job.firstStep, firstStep);
  job.endStep = std::max(job.endStep, endStepOf(row));
  if (arrays_.isSupplement(row)) return;
  // Has to be asked before the operation is added, as only the first one sets the resource of the
  // job.
  if (job.operations.empty()) job.resource = resource;
  job.operations.push_back(&operation);
}

// The step behind the last one: a last period of 7 gives 8. The row must have a result, or there
// is nothing to read.
int Derivation::endStepOf(int row) const {
  return wholeOf(resultOfRow_[row][ResultColumn::lastPeriod] + 1);
}

// An instant uses no resource; it happens at the first one that it is assigned to.
const Resource* Derivation::resourceAt(const Operation& operation, int column) const {
  // Groups are numbered from 1, with 0 for none, hence the index less one. The group must have a
  // column.
  if (operation.isInstant && operation.group > 0) {
    column = problem_.groups[operation.group - 1].columns.front();
  }
  // Column 0 and those behind the last resource give null, and so does a resource that isn't used.
  // The lookup itself is only made for a column that exists.
  const bool exists = column >= 1 && column <= std::ssize(problem_.capacities);
  return exists && problem_.resourceOf(column).isUsed ? &problem_.resourceOf(column) : nullptr;
}

// In whole steps, a booking from step 3 to 7 with its processing in 4 to 6 gives preparation from
// 3, start 4, end 7 and post end 8. Without a supplement that has a place, the supplement ends
// with the post time, at 8 too.
OperationDates Derivation::datesOfBooked(const Operation& operation) const {
  const ResultRow result = resultOfRow_[operation.row];
  const int preparationStart = wholeOf(result[ResultColumn::firstPeriod]);
  const int postEnd = endStepOf(operation.row);
  // The load is tested first: only with one does the next row belong to this operation.
  const bool waits = operation.supplementLoad > 0 && !resultOfRow_[operation.row + 1].empty();
  const int supplementEnd = waits ? endStepOf(operation.row + 1) : postEnd;

  const std::optional<Processing>& processing = reports_.processing[operation.row];
  const bool hasPhases = processing && !operation.isInstant;
  const int start = hasPhases ? processing->firstStep() : preparationStart;
  // Without phases the work fills the whole booking. An instant takes no time, so it ends where it
  // starts.
  const int end = hasPhases ? processing->lastStep() + 1 : operation.isInstant ? start : postEnd;
  if (context_.isOn(Setting::resultTimesInWholeSteps)) {
    const uint32_t from = time_.stepToDate(start);
    const uint32_t to = time_.stepToDate(end);
    // Steps that are equal share the date already found, which spares converting them again.
    return {preparationStart == start ? from : time_.stepToDate(preparationStart), from, to,
            postEnd == end ? to : time_.stepToDate(postEnd),
            supplementEnd == end ? to : time_.stepToDate(supplementEnd)};
  }
  if (operation.isInstant) {
    // The share of a step that has passed at the instant. It counts from the beginning of the step
    // before the booked one: a share of 0.5 with steps of 3600 seconds gives 1800 seconds after
    // that.
    const double part =
        result[ResultColumn::lastOffset] / arrays_.params[planning::Param::periodCapacity];
    const auto moment =
        saturated<uint32_t>(time_.stepToDate(start - 1) + std::round(part * time_.stepSeconds()));
    return {moment, moment, moment, moment, moment};
  }
  // The engine tells where the whole work lies in its first and in its last step.
  const int column = wholeOf(result[ResultColumn::firstColumn]);
  // The post time isn't work, so it is taken off the end: with a post end of 8 and a post time of
  // 2 the work ends before step 6, and its last offset belongs to step 5.
  const int workEnd = postEnd - operation.columns[OperationColumn::postTime];
  const uint32_t from = momentIn(preparationStart, column, result[ResultColumn::firstOffset],
                                 time_.stepToDate(preparationStart));
  // Rounded offsets must not let the end come before the start. Where the calendar gives no
  // capacity, the borders of the whole steps are used.
  const uint32_t to = std::max(from, momentIn(workEnd - 1, column, result[ResultColumn::lastOffset],
                                              time_.stepToDate(workEnd)));
  return {from, from, to, to, to};
}

// The plan only has what is left of work under way. That has begun at its start lock, or when an
// earlier plan says, and by today at the latest; first with the preparation, and its items after
// that. When these are done, they have ended as that plan says.
void Derivation::keepPast(const Operation& operation, OperationDates& dates) const {
  if (!operation.record.get()) return;
  const Fields fields = context_.fieldsOf(*operation.record.get());
  // Gives 0 for a date that is of no use, which is one that doesn't lie before the planned start.
  // With today at 1000 and a planned start of 1500, a former 1200 counts as 1000. It reads the
  // start by reference, so all former dates are fetched before that is changed below.
  const auto formerDate = [&](Field field) {
    const uint32_t date = fields.date(field);
    const uint32_t known = time_.startsToday() ? std::min(date, time_.start()) : date;
    return known < dates.start ? known : 0;
  };
  const uint32_t lock = time_.startsToday() ? formerDate(Field::operationStartLock) : 0;
  const uint32_t start = formerDate(Field::operationResultStart);
  const uint32_t preparation = formerDate(Field::operationResultPreparationStart);
  const uint32_t end = formerDate(Field::operationResultEnd);
  const uint32_t today = time_.startsToday() ? time_.start() : 0;
  // The first one known wins, in this order. Today is the last resort, and only if the plan starts
  // today.
  const uint32_t begin = lock != 0          ? lock
                         : preparation != 0 ? preparation
                         : start != 0       ? start
                                            : today;
  // Without an earlier beginning the planned dates stay as they are.
  if (begin == 0 || begin >= dates.start) return;

  dates.preparationStart = begin;
  const std::vector<int32_t>& columns = operation.columns;
  const int32_t setup = columns[OperationColumn::setupLoad];
  // Without a setup the items began at once. With one, they have begun only if more than the setup
  // is done: with a setup of 30, a load done of 50 takes the former start, while 30 keeps the
  // planned one. An unknown former start is 0, so the maximum then gives the beginning.
  if (setup == 0) {
    dates.start = begin;
  } else if (columns[OperationColumn::loadDone] > setup) {
    dates.start = std::max(begin, start);
  }
  const double items =
      operation.task->columns[TaskColumn::quantity] * columns[OperationColumn::itemLoad];
  // With a setup of 30 and 10 items of 5 each, this holds from a load of 80 on.
  const bool areItemsDone = columns[OperationColumn::loadDone] >= setup + items;
  // Exact dates are those of the whole work.
  if (areItemsDone && end > dates.start && context_.isOn(Setting::resultTimesInWholeSteps)) {
    // A known former end lies before the planned start. So this is only reached if the start was
    // moved back above, and the end stays behind it.
    dates.end = end;
  }
}

// When the resource has done that much of the step's work.
uint32_t Derivation::momentIn(int step, int column, double load, uint32_t otherwise) const {
  // The load is taken as a share of the step's capacity, as if the resource worked evenly through
  // the step: a load of 2 out of 8 is reached after 900 of 3600 seconds.
  const RowMatrix<float>& capacities = arrays_.wholeCalendars;
  if (step < 1 || step >= capacities.rows() || column < 1 || column >= capacities.columns()) {
    return otherwise;
  }
  const double capacity = capacities[step][column];
  // A step without capacity would lead to a division by zero.
  if (capacity <= 0) return otherwise;
  return saturated<uint32_t>(time_.stepToDate(step) +
                             std::round(load / capacity * time_.stepSeconds()));
}

// What is not

bool isDone(const OperationRecord& entry) {
  return entry.operation && entry.operation->progress == Progress::done;
}

// The order of the tests counts. What isn't needed or is done is settled before all else, and the
// operation is only read once it is known to exist. Statuses from notPlanned on make the outcome
// incomplete and call for a reason.
OperationStatus Derivation::statusOfUnbooked(const OperationRecord& entry) const {
  if (!entry.isNeeded || isDone(entry)) return OperationStatus::notNeeded;
  if (entry.exceedsTask) return OperationStatus::foundNoRoom;
  if (!entry.operation) return OperationStatus::notPlanned;
  const auto row = arrays_.operations[entry.operation->row];
  const bool hasGroup = row[OperationColumn::group] != 0 && row[OperationColumn::group] != kNobody;
  if (!hasGroup && row[OperationColumn::resource] == 0) return OperationStatus::notPlanned;
  // The task as a whole has its place, so an operation of it without one was left out on purpose
  // and isn't reported.
  if (wholeOf(arrays_.tasks[entry.task->row][TaskColumn::status]) ==
      planning::TaskStatus::planned) {
    return OperationStatus::notNeeded;
  }
  return context_.usesTables() && reports_.isIncomplete[entry.operation->row]
             ? OperationStatus::foundNoRoom
             : OperationStatus::notPlanned;
}

// They stay as they are, also where there are none: the next run would take a guess for what has
// happened. But what has ended sooner than it was planned ends today: from there on
// others wait for it, today and later. All that lies behind today moves along.
std::optional<OperationDates> Derivation::datesOfDone(const Fields& done) const {
  const uint32_t end = done.date(Field::operationResultEnd);
  if (!time_.startsToday() || end <= time_.start()) return std::nullopt;
  // With today at 1000 and a former end of 1300, all moves by 300: a post end of 1450 becomes
  // 1150, and a start of 1100 becomes 800. A start of 900 already lies in the past and stays.
  const auto moved = [&](Field field) {
    const uint32_t date = done.date(field);
    return date < time_.start() ? date : date - (end - time_.start());
  };
  return OperationDates{moved(Field::operationResultPreparationStart),
                        moved(Field::operationResultStart), time_.start(),
                        moved(Field::operationResultPostEnd),
                        moved(Field::operationResultSupplementEnd)};
}

// It stands where the engine has tried it, else at the end of its task's window from which the
// planning goes, else at that of the run's.
OperationOutcome Derivation::unbooked(const OperationRecord& entry) const {
  OperationOutcome outcome{entry.record, entry.operation, statusOfUnbooked(entry)};
  // What is done leaves here, before any guess is made, so its real dates can't be replaced by
  // one. Without dates the record keeps those that it has.
  if (isDone(entry)) {
    if (entry.record.get()) outcome.dates = datesOfDone(context_.fieldsOf(*entry.record.get()));
    return outcome;
  }
  if (!context_.usesTables()) return outcome;

  std::optional<Interval> guess;
  if (entry.operation && context_.engine.family.isCurrent()) {
    guess = whereItWasTried(*entry.operation);
    // The column that was tried last; it stays null if there was none.
    outcome.resource = resourceAt(
        *entry.operation, arrays_.operations[entry.operation->row][OperationColumn::lastColumn]);
  }
  if (!guess && entry.task) {
    // The window is that of the engine's own task row, which may be narrower than the one the task
    // was given.
    const auto task = arrays_.tasks[entry.task->row];
    guess = oneStepAtEnd({time_.stepToDate(wholeOf(task[TaskColumn::earliest])),
                          time_.stepToDate(wholeOf(task[TaskColumn::latest]))},
                         task[TaskColumn::direction] == TaskDirection::asSoonAsPossible);
  }
  // A guess that lies fully outside the planned time would not be seen in it. One that reaches
  // into it is kept, even if it begins before.
  if (!guess || guess->start >= time_.end() || guess->end <= time_.start()) {
    guess = oneStepAtEnd({time_.start(), time_.end()},
                         context_.defaultDirection() == TaskDirection::asSoonAsPossible);
  }
  // A guess has no phases: preparation and work start together, and the work, its post time and
  // its supplement end together.
  outcome.dates = {guess->start, guess->start, guess->end, guess->end, guess->end};
  return outcome;
}

// With steps of 3600 seconds, a window from 1000 to 9000 gives 1000 to 4600 at its start, or 5400
// to 9000 at its end.
Interval Derivation::oneStepAtEnd(Interval window, bool atStart) const {
  if (atStart) return {window.start, saturated<uint32_t>(window.start + time_.stepSeconds())};
  return {saturated<uint32_t>(window.end - time_.stepSeconds()), window.end};
}

std::optional<Interval> Derivation::whereItWasTried(const Operation& operation) const {
  using Column = OperationColumn;
  const auto row = arrays_.operations[operation.row];
  const auto steps = [&](int64_t first, int64_t end) {
    return Interval{time_.stepToDate(first), time_.stepToDate(end)};
  };
  // Both periods must be there, as a 0 stands for none and would be turned into a date before the
  // first step.
  if (row[Column::booked] == 1 && row[Column::firstPeriod] != 0 && row[Column::lastPeriod] != 0) {
    return steps(row[Column::firstPeriod], row[Column::lastPeriod] + int64_t{1});
  }
  const int from = row[Column::startLock] != 0 ? row[Column::startLock] : row[Column::startedIn];
  // Without a direction there is no side to which the load could spread, so a known start gives
  // just its own step.
  if (row[Column::direction] == 0) {
    return from != 0 ? std::optional(steps(from, from + int64_t{1})) : std::nullopt;
  }
  const int column = row[Column::lastColumn];
  const int stepCount = arrays_.calendars.rows();
  // With fewer than two rows there is no step to begin at, and the clamp below would have its
  // limits in the wrong order.
  if (row[Column::load] == 0 || column < 1 || column >= arrays_.calendars.columns() ||
      stepCount < 2) {
    return std::nullopt;
  }

  // As far as its load reaches in what the others have left.
  const int toward = row[Column::direction] == TaskDirection::asSoonAsPossible ? 1 : -1;
  const int start = std::clamp(from, 1, stepCount - 1);
  int reached = start;
  double open = row[Column::load];
  // Each step takes the whole part of its free capacity off the load. A load of 10 from step 5 on,
  // with 4.7 free in each, leaves 6, then 2, then nothing, and so covers 5 to 7. It stops at the
  // first or last step even if some load is left.
  while ((open -= std::trunc(arrays_.calendars[reached][column])) > 0 && reached + toward >= 1 &&
         reached + toward < stepCount) {
    reached += toward;
  }
  // Going backward, the step reached lies before the start, so the two are put in order first.
  return steps(std::min(start, reached), std::max(start, reached) + 1);
}

}  // namespace

// Relies on the order of the statuses: those before notPlanned leave nothing to explain. An empty
// list is complete.
bool Outcome::isComplete() const {
  return std::ranges::all_of(operations, [](const OperationOutcome& operation) {
    return operation.status < OperationStatus::notPlanned;
  });
}

Outcome deriveOutcome(const Context& context, const Problem& problem, const EngineArrays& arrays,
                      const Reports& reports) {
  return Derivation(context, problem, arrays, reports).derive();
}

}  // namespace app::RyResourceScheduler

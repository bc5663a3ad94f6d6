/*
 * Fills the row of columns for one operation, along with the facts kept beside it. addOperation
 * appends the operation to its task, registers it under its record and lets an OperationReader go
 * through the fields once. The steps of the reader share the columns and build on each other:
 * offsets come before former starts, loads before work in process and overlaps, and done work is
 * settled near the end. loadOfPercentage turns a percentage into a load and needs the load columns
 * and the quantity of the task to be set.
 */
#include "app/data/record.h"
#include "app/planning/input/connections.h"
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

class OperationReader {
 public:
  OperationReader(Context& context, Operation& operation, RyNode& record)
      : context_(context),
        operation_(operation),
        task_(*operation.task),
        columns_(operation.columns),
        fields_(context.fieldsOf(record)) {}

  void read(const Timing& timing);

 private:
  void readRoute();
  void readWaitingTimes();
  void keepWaiting();
  void noteFormerStart(int step);
  void settle();
  int32_t longestSupplement() const;
  void readLoadLimits(const Fields& assignment);
  void readStartLock();
  void readEndLock();
  void readLoads(double quantityMultiplier);
  double readLoadPerItem();
  void readWorkInProcess(double quantity);
  int32_t loadDone();
  int32_t loadOfItems(int items);
  void readOverlap(double quantity);

  // Falls back on the integer where the field gives no number, then scales it: 1.5 at a multiplier
  // of 10 becomes 15.
  int32_t loadOf(Field field) const {
    const double load = fields_.number(field).value_or(fields_.integer(field));
    return saturated(std::round(load * context_.multiplier));
  }
  int32_t stepsOf(Field field) const {
    return context_.time.projectUnitsToSteps(fields_.integer(field));
  }
  // Group 0 means no resource, but only when tables are used. Warnings about unassigned operations
  // are held back, which is why read sets the group before the steps that may warn.
  bool isAssigned() const { return operation_.group != 0 || !context_.usesTables(); }
  void warn(Warning warning, TextView reason = {}) {
    if (!isAssigned()) return;
    if (reason.empty()) return context_.warnings.add(warning, &fields_.record());
    context_.warnings.addReason(warning, fields_.record(), reason);
  }

  Context& context_;
  Operation& operation_;
  Task& task_;
  std::vector<int32_t>& columns_;
  const Fields fields_;
};

void OperationReader::read(const Timing& timing) {
  const EngineFamily& family = context_.engine.family;
  // At least as wide as the columns set here, even where the configured width is smaller;
  // connections later see only the configured part.
  columns_.resize(std::max<int>(context_.widths.operations, OperationColumn::count));
  columns_[OperationColumn::hasBegun] = task_.goesOn;
  columns_[OperationColumn::group] = operation_.group = timing.group;
  if (family.isCurrent()) columns_[OperationColumn::strategy] = timing.strategy;
  if (fields_.has(Field::operationSequenceNumber)) {
    operation_.sequence = fields_.integer(Field::operationSequenceNumber);
    columns_[OperationColumn::key] = saturated(operation_.sequence + 1.0);
  }
  readRoute();
  readWaitingTimes();
  if (family.hasLoadLimits() && timing.record) readLoadLimits(context_.fieldsOf(*timing.record));
  readStartLock();
  if (family.isCurrent()) readEndLock();
  readLoads(timing.quantityMultiplier);
  // A milestone that has begun is over.
  if (operation_.isInstant && operation_.progress == Progress::underWay)
    operation_.progress = Progress::done;

  // The preparation counts as the items that could be made meanwhile.
  const double itemLoad = columns_[OperationColumn::itemLoad];
  // A setup of 30 at 5 per item adds 6 items, so a quantity of 20 becomes 26. Without an item load
  // nothing is added, which also avoids dividing by 0.
  const double quantity = task_.columns[TaskColumn::quantity] +
                          (itemLoad > 0 ? columns_[OperationColumn::setupLoad] / itemLoad : 0);
  readWorkInProcess(quantity);
  readOverlap(quantity);
  if (operation_.progress == Progress::done) settle();
  // Comes last, so a connection overrides a column read before, but not what has already been
  // derived from it, such as readyAt.
  applyFieldConnections(context_, Connection::Table::operations, fields_.record(),
                        std::span(columns_).first(context_.widths.operations));
}

// The engine knows few numbers for routes, so each task counts its own.
void OperationReader::readRoute() {
  if (!fields_.has(Field::operationRoute)) return;
  operation_.route = fields_.text(Field::operationRoute);
  if (operation_.route.empty()) return;
  int highest = 0;
  // Looks only at the operations before this one, so the routes A, B, A are numbered 1, 2, 1.
  for (const Operation& other : task_.operations) {
    if (&other == &operation_) break;
    if (other.route == operation_.route) operation_.routeNumber = other.routeNumber;
    highest = std::max(highest, other.routeNumber);
  }
  if (operation_.routeNumber == 0) operation_.routeNumber = highest + 1;
  columns_[OperationColumn::route] = operation_.routeNumber;
}

void OperationReader::readWaitingTimes() {
  if (operation_.progress == Progress::open) {
    columns_[OperationColumn::startOffset] = stepsOf(Field::operationPreparationOffset);
    keepWaiting();
  }
  columns_[OperationColumn::postTime] = stepsOf(Field::operationPostOffset);
  if (context_.hasSupplements()) {
    // Kept as a load, not as steps: 3 steps at a multiplier of 10 give 30, and settle divides by
    // the multiplier to get the steps back.
    operation_.supplementLoad = saturated(std::max(stepsOf(Field::operationMinimumSupplement), 0) *
                                          1.0 * context_.multiplier);
    operation_.hasSupplement = operation_.supplementLoad > 0;
  }
  if (fields_.has(Field::operationMaximumSupplement)) {
    const Text text = fields_.text(Field::operationMaximumSupplement);
    const bool isNumber = !text.empty() && (isDigit(text.front()) || text.front() == u'-');
    columns_[OperationColumn::longestGap] = isNumber ? longestSupplement() : kAnySupplement;
  }
  const Text interruption = fields_.text(Field::operationMaximumInterruption);
  columns_[OperationColumn::longestInterruption] =
      !interruption.empty() && isDigit(interruption.front())
          ? fields_.integer(Field::operationMaximumInterruption)
          : context_.settings[Setting::defaultMaximumInterruption];
}

// The dates of what wasn't planned, or wasn't needed, are a guess.
void OperationReader::keepWaiting() {
  const uint32_t setup = fields_.date(Field::operationResultPreparationStart);
  const uint32_t former = setup != 0 ? setup : fields_.date(Field::operationResultStart);
  const OperationStatus status{fields_.integer(Field::operationResultStatus)};
  const bool isNew = former == 0 && fields_.date(Field::operationResultEnd) == 0;
  // Two cases are told apart here: no former dates at all, or a status from notPlanned on despite
  // such dates. Neither sets a former start.
  if (isNew || status >= OperationStatus::notPlanned) {
    task_.columns[TaskColumn::hadNoPlace] = isNew ? planning::neverPlanned : 1;
    return;
  }
  if (former == 0 || status != OperationStatus::booked || !context_.time.startsToday()) return;
  operation_.formerStart = context_.time.nearestStart(former);
  columns_[OperationColumn::formerStart] = *operation_.formerStart;
  // Exact times are those of the whole work.
  const bool knowsPreparation = setup != 0 || !context_.isOn(Setting::resultTimesInWholeSteps);
  columns_[OperationColumn::formerOfItems] =
      !knowsPreparation && loadOf(Field::operationPreparationTime) > 0;
  noteFormerStart(*operation_.formerStart);
}

void OperationReader::noteFormerStart(int step) {
  // The task keeps the earliest begin of its operations: step 10 with an offset of 2 counts as 8.
  // The offset column must be filled before this is called.
  const double begin = 1.0 * step - columns_[OperationColumn::startOffset];
  task_.start.former = std::min(task_.start.former.value_or(begin), begin);
}

// In steps, of which it has to leave something; 0 is no limit.
int32_t OperationReader::longestSupplement() const {
  const int longest = fields_.integer(Field::operationMaximumSupplement);
  // A limit shorter than one step, such as 10 at a ratio of 60, becomes 1, because 0 would lift
  // it.
  return longest > 0 ? std::max(saturated(longest / context_.time.stepRatio()), 1) : 0;
}

// 0 is no limit. The first field of a table cannot hold one.
void OperationReader::readLoadLimits(const Fields& assignment) {
  constexpr double kAll = 100;      // percent
  constexpr double kSlack = 0.001;  // for what is whole but for its last digits
  const auto limitIn = [&](Field field) {
    return context_.settings[field] > 0 ? std::max(assignment.number(field).value_or(0), 0.0) : 0;
  };
  double least = limitIn(Field::assignmentMinimumLoad);
  double most = limitIn(Field::assignmentMaximumLoad);
  if (context_.is(Setting::loadLimitType, ResSchedLoadLimits::absolute)) {
    const double unit = 1.0 * context_.time.unitsPerStep() * context_.multiplier;
    least *= unit;
    most *= unit;
  } else {
    least = std::min(least, kAll);
    if (most >= kAll) most = 0;
  }
  columns_[OperationColumn::smallestCapacity] = saturated(least + kSlack);
  columns_[OperationColumn::largestLoad] = saturated(most + kSlack);
}

void OperationReader::readStartLock() {
  const uint32_t date = fields_.date(Field::operationStartLock);
  const TimeBase& time = context_.time;
  const bool hasBegun = operation_.progress == Progress::underWay && time.startsToday();
  if (date == 0) return;
  if (operation_.progress == Progress::done) return;
  if (hasBegun && date <= time.start()) return;
  const std::optional<int> step = time.dateToStep(date, TimeBase::Rounding::nearest);
  const int tolerance = time.toleranceInSteps(context_.settings[Setting::toleranceOnStartLocks]);
  const double latest = task_.columns[TaskColumn::latest];
  // A step out of range is only reported and still written below. With a latest step of 20 and no
  // tolerance, 21 is after the due date and 20 gets the text for the last step; with a tolerance
  // above 0 that text doesn't occur.
  if (!step) {
    warn(Warning::startLockOutOfRange);
  } else if (*step < task_.columns[TaskColumn::earliest]) {
    warn(Warning::startLockOutOfRange, u"Its start is locked before its release.");
  } else if (*step >= latest + tolerance) {
    warn(Warning::startLockOutOfRange,
         *step > latest ? u"Its start is locked after its due date."
                        : u"Its start is locked in the last time step before its due date.");
  }
  // Its items may have begun later.
  if (step && operation_.formerStart) noteFormerStart(*step);
  columns_[OperationColumn::startLock] = step.value_or(-1);
  columns_[OperationColumn::hasAppointment] = step.has_value();
}

void OperationReader::readEndLock() {
  const uint32_t date = fields_.date(Field::operationEndLock);
  if (date == 0 || date > context_.time.end()) return;
  // The earliest end lock among its operations wins for the whole task. The lock is the first
  // moment after the work, so 1 is taken off below: an end right on the border of two steps
  // belongs to the earlier one.
  task_.due = std::min(task_.due, date);
  columns_[OperationColumn::endLock] =
      context_.time.dateToStep(date - 1, TimeBase::Rounding::containing).value_or(-1);
}

void OperationReader::readLoads(double quantityMultiplier) {
  const int32_t setup = loadOf(Field::operationPreparationTime);
  const int32_t item =
      saturated(context_.multiplier * readLoadPerItem() * quantityMultiplier + 0.5);
  const int32_t post = loadOf(Field::operationPostTime);
  columns_[OperationColumn::setupLoad] = setup;
  columns_[OperationColumn::itemLoad] = item;
  columns_[OperationColumn::extraLoad] = post;

  const bool hasLoad = setup != 0 || item != 0 || post != 0;
  operation_.isInstant = !hasLoad && context_.engine.family.isCurrent();
  // One negative load is enough to refuse the whole operation. kNobody goes into the column only;
  // operation_.group keeps the assigned group, on which later warnings depend.
  operation_.isRefused = std::min({setup, item, post}) < 0;
  if (operation_.isRefused || (hasLoad && !isAssigned())) {
    columns_[OperationColumn::group] = kNobody;
  } else if (operation_.isInstant && context_.usesTables()) {
    columns_[OperationColumn::group] = kInstants.group;
    columns_[OperationColumn::resource] = kInstants.row;
  }
}

double OperationReader::readLoadPerItem() {
  // The multiplier field wins whenever it is there. The load per item is read only in its absence,
  // and without either field an item counts as 1.
  if (fields_.has(Field::operationQuantityMultiplier) ||
      !fields_.has(Field::operationLoadPerItem)) {
    return fields_.number(Field::operationQuantityMultiplier).value_or(1);
  }
  if (const auto load = fields_.number(Field::operationLoadPerItem)) return *load;
  if (const int load = fields_.integer(Field::operationLoadPerItem); load < 0) return load;
  warn(Warning::operationWithoutLoad);
  return isAssigned() ? 0 : 1;  // without a resource too, it is no milestone but unfinished
}

void OperationReader::readWorkInProcess(double quantity) {
  if (!fields_.has(Field::operationWorkInProcess)) return;
  const int given = fields_.integer(Field::operationWorkInProcess);
  const bool isPercentage =
      context_.is(Setting::workInProcessType, ResSchedWorkInProcess::percentage);
  if (!isPercentage && (given < 0 || given > task_.columns[TaskColumn::quantity])) {
    warn(Warning::workInProcessOutOfRange);
  }
  if (operation_.progress == Progress::done) {
    columns_[OperationColumn::workInProcess] = saturated(std::ceil(quantity));
  } else if (operation_.progress == Progress::underWay) {
    columns_[OperationColumn::loadDone] = loadDone();
  }
}

// Of these items. Whoever has made one has done with the preparation.
int32_t OperationReader::loadOfItems(int items) {
  if (items <= 0) return 0;
  return saturated(columns_[OperationColumn::setupLoad] +
                   1.0 * items * columns_[OperationColumn::itemLoad]);
}

int32_t OperationReader::loadDone() {
  const int given = std::max(fields_.integer(Field::operationWorkInProcess), 0);
  if (context_.is(Setting::workInProcessType, ResSchedWorkInProcess::completed)) {
    return loadOfItems(given);
  }
  if (context_.is(Setting::workInProcessType, ResSchedWorkInProcess::remaining)) {
    // With a setup of 30, 5 per item and a quantity of 20, 5 remaining items mean 15 made and a
    // load of 105, while 5 completed ones would give 55. If more remain than the quantity,
    // loadOfItems returns 0.
    return loadOfItems(saturated(task_.columns[TaskColumn::quantity]) - given);
  }
  return loadOfPercentage(context_, operation_, given, 100);
}

// What has to pass after work that is done goes on from its end, which lies before today.
void OperationReader::settle() {
  const TimeBase& time = context_.time;
  const uint32_t end = fields_.date(Field::operationResultEnd);
  if (end != 0) {
    // In a plan that starts today, done work can't end after that start, so a later end is cut off
    // there.
    const uint32_t known = time.startsToday() ? std::min(end, time.start()) : end;
    const int32_t postTime = columns_[OperationColumn::postTime];
    const double last = 1.0 * time.lastStepBefore(known) + postTime;
    operation_.itemsEnd = known;
    operation_.readyAt =
        time.placeOf(known) + postTime + 1.0 * operation_.supplementLoad / context_.multiplier;
    if (const uint32_t start = fields_.date(Field::operationResultStart)) {
      // Both border steps count: from step 3 to step 5 are 3 steps. The 1 added to the start finds
      // the step that holds it, even if the work began right on a border.
      operation_.stepsTaken = time.lastStepBefore(known) - time.lastStepBefore(start + 1) + 1;
    }
    const int32_t gap = columns_[OperationColumn::longestGap];
    if (gap > 0 && gap != kAnySupplement) operation_.latestNext = saturated(last + gap);
  }
  // Where the end is known, readyAt has already taken in both, so they are cleared to keep them
  // from being waited for twice.
  columns_[OperationColumn::postTime] = operation_.supplementLoad = 0;
}

void OperationReader::readOverlap(double quantity) {
  if (task_.goesOn) {
    columns_[OperationColumn::overlap] = -1;  // with all else that is under way
    return;
  }
  if (!fields_.has(Field::operationOverlapQuantity)) return;
  const int items = fields_.integer(Field::operationOverlapQuantity);
  // Too large an overlap is reported but kept. At a quantity of 26.8, preparation included, 26
  // items pass and 27 are too many.
  if (items > std::trunc(quantity)) warn(Warning::overlapOutOfRange);
  columns_[OperationColumn::overlap] = items;
}

}  // namespace

int32_t loadOfPercentage(const Context& context, const Operation& operation, int percentage,
                         int efficiency) {
  const std::vector<int32_t>& columns = operation.columns;
  const double items = operation.task->columns[TaskColumn::quantity];
  const double all = columns[OperationColumn::setupLoad] +
                     items * columns[OperationColumn::itemLoad] +
                     columns[OperationColumn::extraLoad];
  const double done = all * percentage / 100;
  // Tries whole steps first, then whole units. With a total of 1450, 60 units per step, a
  // multiplier of 1 and full efficiency, 33 percent is 478.5 and goes to 480, within half a
  // percent of the total. 16 percent is 232 and goes up to 240, less than one percent of the total
  // away. 10 percent stays at 145. The second, wider move upwards has to stop short of the total.
  for (const double units : {context.time.unitsPerStep() * efficiency / 100.0, 1.0}) {
    const double unit = units * context.multiplier;
    const double nearest = std::round(done / unit) * unit;
    if (std::abs(done - nearest) <= all * 0.005) return saturated(std::round(nearest));
    const double next = std::ceil(done / unit) * unit;
    if (next < all && next - done < all * 0.01) return saturated(std::round(next));
  }
  return saturated(done);
}

Operation& addOperation(Context& context, Problem& problem, Task& task, RyNode& record,
                        Progress progress, const Timing& timing) {
  Operation& operation = task.operations.emplace_back(
      Operation{.record = &record, .task = &task, .progress = progress});
  // The map keeps the address of the operation, so the operations of a task must not move once
  // they are added. A record that comes twice leads to the later operation.
  problem.operationOfRecord[&record] = &operation;
  OperationReader(context, operation, record).read(timing);
  return operation;
}

}  // namespace app::RyResourceScheduler

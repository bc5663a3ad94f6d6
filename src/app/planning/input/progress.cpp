/*
 * Derives how far an operation has come from its reported work in process and, in progressOf, also
 * from a start lock that has passed. By a setting the report is a percentage, the items done or
 * the items left, and each is turned into an amount done out of a whole.
 */
#include "app/planning/input/rows.h"

namespace app::RyResourceScheduler {
namespace {

constexpr int kAll = 100;  // percent

Progress progressInItems(double done, double quantity) {
  if (done <= 0 || quantity <= 0) return Progress::open;
  return done < quantity ? Progress::underWay : Progress::done;
}

}  // namespace

Progress reportedProgress(const Context& context, const Fields& operation, const Fields& task) {
  // Where the field counts what is left, a given 0 means done, so an empty field has to be told
  // apart first.
  if (!operation.has(Field::operationWorkInProcess) ||
      operation.text(Field::operationWorkInProcess).empty()) {
    return Progress::open;
  }
  const int given = operation.integer(Field::operationWorkInProcess);
  if (context.is(Setting::workInProcessType, ResSchedWorkInProcess::percentage)) {
    return progressInItems(given, kAll);
  }
  const int quantity = task.has(Field::taskQuantity) ? task.integer(Field::taskQuantity) : 1;
  const bool isLeft = context.is(Setting::workInProcessType, ResSchedWorkInProcess::remaining);
  // With 10 items and 3 left, 7 of 10 are done: under way.
  return progressInItems(isLeft ? quantity - given : given, quantity);
}

Progress progressOf(const Context& context, const Fields& operation, const Fields& task) {
  const uint32_t lock = context.time.startsToday() ? operation.date(Field::operationStartLock) : 0;
  const OperationStatus status{operation.integer(Field::operationResultStatus)};
  const bool hadPlace = status == OperationStatus::booked;
  const bool hasBegun = lock != 0 && lock < context.time.start() && hadPlace;
  const Progress reported = reportedProgress(context, operation, task);
  // Relies on the order of the values: a lock lifts open to under way, but leaves done as it is.
  return hasBegun ? std::max(reported, Progress::underWay) : reported;
}

}  // namespace app::RyResourceScheduler

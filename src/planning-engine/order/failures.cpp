/*
 * Copies the rows and reports of a task that found no room, and writes them back at the end if the
 * task is left out.
 */
#include "planning-engine/order/failures.h"

#include <algorithm>
#include <ranges>

namespace planning {

void Failures::add(int task, Reports::Mark reported) {
  const double* const columns = engine_.tasks[task];
  Failure& failure = failures_.emplace_back();
  failure.task = task;
  failure.columns.assign(columns, columns + TaskColumn::count);
  for (const int row : engine_.operationsOfTask[task]) {
    const int32_t* const operation = engine_.operations[row];
    failure.operations.emplace_back(operation, operation + OperationColumn::count);
  }
  failure.reports = engine_.reports.takeFrom(reported);
}

void Failures::tell() {
  // The newest failure comes first. It brings back the status of its time; unless that is
  // `leftOut`, older failures of the task are skipped.
  for (const Failure& failure : failures_ | std::views::reverse) {
    double* const columns = engine_.tasks[failure.task];
    if (statusOf(columns) != TaskStatus::leftOut) continue;
    std::ranges::copy(failure.columns, columns);
    // Copies and rows are matched by position, so the order in `operationsOfTask` must not change
    // in between.
    for (std::size_t i = 0; const int row : engine_.operationsOfTask[failure.task]) {
      std::ranges::copy(failure.operations[i++], engine_.operations[row]);
    }
    engine_.reports.add(failure.reports);
  }
}

}  // namespace planning

/*
 * Tests the filled arrays against the ranges in which the engine can calculate and index, and
 * throws a `ScheduleResult` at the first number outside. Values that aren't finite are refused
 * first, then rows and columns that refer to other arrays, periods and amounts. Nothing is
 * corrected here. The arrays have to be complete, since some limits come from the size or content
 * of another array.
 */
#include "app/planning/engine/arrays.h"

namespace app::RyResourceScheduler {
namespace {

// The engine adds a few periods and offsets in 32 bits.
constexpr double kFarthestPeriod = 1 << 29;
// It reports an amount of material in pieces of two million.
constexpr double kLargestNeed = 1e9;

// The result carries the column and the name of the array, but not the row.
[[noreturn]] void refuseColumn(TextView array, int column) {
  throw ScheduleResult{ScheduleResultEnum::failed, toText(column), Text(array)};
}

struct CheckedRow {
  TextView array;

  // Both limits are allowed. The condition is negated as a whole so that NaN, for which each
  // comparison is false, is refused too.
  void within(auto row, std::initializer_list<int> columns, double least, double most) const {
    for (const int column : columns) {
      if (!(row[column] >= least && row[column] <= most)) refuseColumn(array, column);
    }
  }
  // Three numbers at the limit add up to 1610612736, which still fits into 32 bits with a sign;
  // four would not.
  void arePeriods(auto row, std::initializer_list<int> columns) const {
    within(row, columns, -kFarthestPeriod, kFarthestPeriod);
  }
};

template <class Number>
void checkFinite(TextView array, const RowMatrix<Number>& matrix) {
  // Starts at row 0 and column 0, as these hold totals and modes.
  for (int row = 0; row < matrix.rows(); ++row) {
    for (int column = 0; column < matrix.columns(); ++column) {
      if (!std::isfinite(matrix[row][column])) refuseColumn(array, column);
    }
  }
}

void checkTasks(const EngineArrays& arrays) {
  const CheckedRow check{u"tasks"};
  for (int row = 1; row < arrays.tasks.rows(); ++row) {
    const auto task = arrays.tasks[row];
    // With 3 tasks there are 4 rows, so 0 to 3 pass; 0 is the row of no task.
    check.within(task, {TaskColumn::demandTask}, 0, arrays.tasks.rows() - 1);
    check.arePeriods(task, {TaskColumn::earliest, TaskColumn::latest, TaskColumn::lateEnd,
                            TaskColumn::readyAt, TaskColumn::stockHorizon});
  }
}

void checkOperations(const EngineArrays& arrays) {
  using Column = OperationColumn;
  const CheckedRow check{u"operations"};
  // `adjustOperationRows` may have turned post times from steps into loads, so their limit grows
  // with the capacity of a period. The 1.0 keeps it from shrinking towards zero with a small
  // capacity.
  const double longestPostTime =
      kFarthestPeriod * std::max(std::abs(arrays.params[Param::periodCapacity]), 1.0);
  for (int row = 1; row < arrays.operations.rows(); ++row) {
    const auto operation = arrays.operations[row];
    check.within(operation, {Column::resource, Column::bookedResource, Column::formerResource}, 0,
                 arrays.resources.rows() - 1);
    check.within(operation, {Column::sameResourceAs, Column::partner}, 0,
                 arrays.operations.rows() - 1);
    check.within(operation, {Column::postTime}, -longestPostTime, longestPostTime);
    check.arePeriods(operation,
                     {Column::startLock, Column::endLock, Column::startOffset, Column::spreadEnd});

    // The task needs no test: `writeOperationRow` sets it after copying the configured columns.
    const double quantity = arrays.tasks[operation[Column::task]][TaskColumn::quantity];
    // Pairs of a material and what an item needs of it, from column 1 on.
    for (int perItem = 2; perItem < arrays.requirements.columns(); perItem += 2) {
      const double need = quantity * arrays.requirements[row][perItem];
      // `checkArrays` has no finite test for this array; the negated comparison refuses NaN and
      // infinity here. A quantity of 500 with 3 for an item gives a need of 1500.
      if (!(std::abs(need) <= kLargestNeed)) refuseColumn(u"mats_reqd", perItem);
    }
  }
}

void checkMaterials(const EngineArrays& arrays) {
  constexpr int kHelper = StockInfoColumn::helper;
  for (int row = 1; row < arrays.stockInfos.rows(); ++row) {
    const auto info = arrays.stockInfos[row];
    CheckedRow{u"stockinfos"}.within(info, {kHelper}, 0, arrays.resources.rows() - 1);
    // 0 means that there is no helper. The row has been tested just before, so it can be used as
    // an index, and its resource must have a real column of the calendars.
    if (const int helper = saturated(info[kHelper]); helper > 0) {
      CheckedRow{u"resources"}.within(arrays.resources[helper], {ResourceColumn::column}, 1,
                                      arrays.calendars.columns() - 1);
    }
  }
}

void checkLinks(const EngineArrays& arrays) {
  const CheckedRow check{u"links"};
  // Stops at `linkCount`, because the matrix has spare rows, in which predecessor and successor
  // would fail the lower limit of 1.
  for (int row = 1; row <= arrays.linkCount; ++row) {
    const auto link = arrays.links[row];
    check.within(link, {LinkColumn::predecessor, LinkColumn::successor}, 1,
                 arrays.tasks.rows() - 1);
    check.arePeriods(link, {LinkColumn::longestGap});
    if (link[LinkColumn::type] != planning::LinkType::overlap) {
      check.arePeriods(link, {LinkColumn::lag});
    }
  }
}

}  // namespace

void checkArrays(const EngineArrays& arrays) {
  CheckedRow{u"params"}.arePeriods(std::span(arrays.params),
                                   {Param::linkOffset, Param::segmentOffset});
  checkFinite(u"tasks", arrays.tasks);
  checkFinite(u"calendars", arrays.calendars);
  checkFinite(u"stocks", arrays.stocks);
  checkFinite(u"stockinfos", arrays.stockInfos);
  checkTasks(arrays);
  checkOperations(arrays);
  for (int row = 1; row < arrays.resources.rows(); ++row) {
    // Both limits are 0, so any other number in this column is refused.
    CheckedRow{u"resources"}.within(arrays.resources[row], {ResourceColumn::items}, 0, 0);
  }
  checkMaterials(arrays);
  checkLinks(arrays);
}

}  // namespace app::RyResourceScheduler

#pragma once

#include <array>

#include "app/planning/context.h"
#include "app/planning/engine/row_matrix.h"
#include "app/planning/problem.h"

namespace app::RyResourceScheduler {

// The arguments of the engine, as engine_api.h describes them. Rows are never narrower than it
// says, whatever the family of the engine is.
struct EngineArrays {
  static constexpr int kPerishesAtOnce = 100;  // StockInfoColumn::perishing of work

  std::array<double, Param::count> params{};
  RowMatrix<double> userParams;
  RowMatrix<double> tasks;
  RowMatrix<int32_t> operations;
  RowMatrix<int32_t> resources;
  RowMatrix<float> calendars;
  RowMatrix<double> results;
  RowMatrix<double> requirements;
  RowMatrix<double> stocks;
  RowMatrix<double> stockInfos;
  RowMatrix<int32_t> links;
  int linkCount = 0;

  // The engine uses capacity and stock up. The first is kept only for exact result times.
  RowMatrix<float> wholeCalendars;
  RowMatrix<double> receipts;

  // Of each row; the row of a supplement has the operation of the one before it.
  std::vector<const Operation*> operationOfRow;
  // In base time units for each step.
  int32_t highestCapacity = 0;

  bool isSupplement(int row) const { return operationOfRow[row]->row != row; }
  bool isKeptInStock(int material) const {
    return stockInfos[material][StockInfoColumn::perishing] < kPerishesAtOnce;
  }
  bool hasWork() const {
    return tasks.rows() > 1 && operations.rows() > 1 && calendars.columns() > 1;
  }
};

// The problem is in order. Its resources learn of their calendars and curves.
EngineArrays buildArrays(Context& context, Problem& problem);

// A step of that, once capacities are known: from what is known of the starts of tasks, the columns
// that say when they may start.
void writeStarts(const Context& context, Problem& problem);

// The last step of that: the switches for the engine, with what the configuration says about them.
void fillEngineParameters(const Context& context, const Problem& problem, EngineArrays& arrays);

// The engine trusts its arrays, and the configuration can write anywhere in them. Throws a
// ScheduleResult, which names array and column, for a number that would lead the engine astray.
void checkArrays(const EngineArrays& arrays);

}  // namespace app::RyResourceScheduler

/*
 * Sets what is already there against the demand of a task, and keeps the list of what covers what.
 * Before the planning, coverDemand takes from stock and then from receipts, with a list entry for
 * each amount, and turns the rest into a lot. What the lot has beyond the rest is returned;
 * listDemand makes it a receipt once the task has a place, and coverDemand finds it there for
 * later tasks. Row 0 of the coverage list holds the number of entries.
 */
#include "planning-engine/quantities/coverage.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/row_rules.h"
#include "planning-engine/quantities/materials.h"

namespace planning {
namespace {

// Row 0 holds the count, which leaves one row less for entries.
constexpr int mostEntries = coverageRows - 1;

// Values of CoverageColumn::kind and coverKind.
enum Kind { openDemand = 1, cover = 2, coveredDemand = 3 };
enum CoverKind { none = 0, fromStock = 4, fromReceipt = 5 };

// Where a quantity comes from, and in which period. For demand that is only listed there is no
// source, and the period is the last one of the plan.
struct Cover {
  CoverKind kind;
  int task;  // 0: stock
  int period;
};

bool coversDemand(const Engine& engine) {
  const double mode = engine.params[Param::coverage];
  return mode == Coverage::fromStock || mode == Coverage::fromStockToo;
}

void addEntry(Engine& engine, int task, Kind kind, double quantity, const Cover& cover) {
  double& count = engine.coverage_list[0][0];
  // A full list drops further entries without a message; the covering itself goes on.
  if (count >= mostEntries) return;
  // The count and the entry are noted in the journal before they change.
  engine.journal.note(&count);
  ++count;
  const double* const columns = engine.tasks[task];
  double* const entry = engine.coverage_list[toInt(count)];
  engine.journal.note(entry, CoverageColumn::count);
  entry[CoverageColumn::task] = task;
  entry[CoverageColumn::taskKey] = columns[TaskColumn::coverageKey];
  entry[CoverageColumn::kind] = kind;
  entry[CoverageColumn::material] = columns[TaskColumn::material];
  entry[CoverageColumn::quantity] = entry[CoverageColumn::sameQuantity] = quantity;
  entry[CoverageColumn::period] = cover.period;
  entry[CoverageColumn::coveringTask] = cover.task;
  entry[CoverageColumn::coverKind] = cover.kind;
  entry[CoverageColumn::number] = count;
  // Positive when the cover is there before the latest date: latest 12 and period 9 give 3.
  entry[CoverageColumn::distance] = columns[TaskColumn::latest] - cover.period;
  entry[CoverageColumn::taskNote] = columns[TaskColumn::note];
}

// Covers as much of `open` as `available` has, and returns that.
double coverFrom(Engine& engine, int task, double open, double available, const Cover& source) {
  const double quantity = std::min(open, available);
  // Amounts within the tolerance, and negative stock, cover nothing and get no entry.
  if (quantity <= quantityTolerance) return 0;
  addEntry(engine, task, cover, quantity, source);
  return quantity;
}

// The smallest quantity from `open` on that the task may make.
double lotFor(const Engine& engine, const double* task, int material, double open) {
  double step = task[TaskColumn::lotStep];
  double smallest = task[TaskColumn::smallestLot];
  double largest = task[TaskColumn::largestLot];
  // One lot value at the task is enough to ignore those of the material altogether.
  if (step == 0 && smallest == 0 && largest == 0) {
    const double* const info = engine.stockinfos[material];
    const double divisor = toDivisor(engine.params[Param::quantityDivisor]);
    step = info[StockInfoColumn::coverLotStep] / divisor;
    smallest = info[StockInfoColumn::coverSmallestLot] / divisor;
    largest = info[StockInfoColumn::coverLargestLot] / divisor;
  }
  // With a step of 5 and a smallest lot of 10, an open 23 becomes 25. A largest lot of 20 then
  // cuts it to 20, so the result may be less than what is open.
  double lot = std::max(open, smallest);
  if (step > 0) lot = std::ceil(lot / step - quantityTolerance) * step;
  if (largest > 0) lot = std::min(lot, largest);
  return roundToLot(engine, material, lot);
}

}  // namespace

double coverDemand(Engine& engine, int task) {
  double* const columns = engine.tasks[task];
  double& quantity = columns[TaskColumn::quantity];
  double& demand = columns[TaskColumn::demand];
  if (!coversDemand(engine)) return 0;
  const int material = toInt(columns[TaskColumn::material]);
  // Such a task makes its whole quantity itself, so its demand is simply that quantity.
  if (columns[TaskColumn::coverFromStock] != 1 || material < 1 || material >= engine.materials) {
    demand = quantity;
    return 0;
  }
  const double gross = demand > 0 ? demand : quantity;
  // Never below 1, since row 0 of the stocks holds the modes of the materials and no quantities.
  const int earliest = std::max(toInt(columns[TaskColumn::earliest]), 1);
  const int horizon = toInt(columns[TaskColumn::latest] + columns[TaskColumn::stockHorizon]);
  double open = gross;
  double stockLeft = 0;
  // Goes from the latest period back, so the stock nearest to the horizon is used first. The loop
  // runs on when nothing is open, because stockLeft counts all the periods: an open 10 with stocks
  // of 6 and then 7 takes 6 and 4 and leaves 3.
  for (int period = std::min(horizon, engine.stockPeriods - 1); period >= earliest; --period) {
    const double stock = engine.stocks[period][material];
    const double taken = coverFrom(engine, task, open, stock, {fromStock, 0, period});
    open -= taken;
    stockLeft += stock - taken;
    if (!engine.on(Param::keepStock)) engine.ledger.cover(material, period, taken);
  }
  for (Receipt& receipt : engine.receipts) {
    // Receipts have no lower limit: one before the earliest period covers too.
    if (receipt.material != material || receipt.period > horizon) continue;
    const double taken = coverFrom(engine, task, open, receipt.quantity,
                                   {fromReceipt, receipt.task, receipt.period});
    open -= taken;
    engine.journal.note(&receipt.quantity);
    receipt.quantity -= taken;
  }
  columns[TaskColumn::grossDemand] = gross;
  columns[TaskColumn::stockLeft] = stockLeft;
  // Of a gross demand of 10 with 7 covered, 3 stay open; with a lot step of 5 the task makes 5,
  // and 2 are returned as surplus. When the largest lot is below the open quantity, the surplus is
  // 0.
  quantity = demand = open > quantityTolerance ? lotFor(engine, columns, material, open) : 0;
  return std::max(quantity - open, 0.0);
}

void listDemand(Engine& engine, const TaskPlan& plan) {
  const double* const columns = plan.columns;
  const int period = lastPeriodOf(engine, plan);
  // Comes before the checks for the list, since the surplus can be used even where nothing is
  // listed.
  if (plan.surplus > 0) {
    engine.receipts.push_back(
        {plan.task, toInt(columns[TaskColumn::material]), period, plan.surplus});
  }
  const bool lists =
      coversDemand(engine) || engine.params[Param::coverageOfDemand] == alwaysListCoverage;
  if (!lists || columns[TaskColumn::listCoverage] != 1) return;
  // A demand of 10 with 4 covered gives an entry of 6 as open and one of 4 as covered. The covered
  // entry is added even when it is 0.
  const double open = columns[TaskColumn::demand] - columns[TaskColumn::coveredDemand];
  if (open < 0) return;
  const Cover noCover{none, 0, period};
  if (open > 0) addEntry(engine, plan.task, openDemand, open, noCover);
  addEntry(engine, plan.task, coveredDemand, columns[TaskColumn::coveredDemand], noCover);
}

}  // namespace planning

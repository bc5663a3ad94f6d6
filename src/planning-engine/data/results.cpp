/*
 * Carries a TaskPlan into the caller's tables and the call-back. writeOperations() records the
 * state of the rows, complete or not. writeResults() runs writeRow() for each row, which uses up
 * the resource, claims periods, shows partners their lead, adds to the totals in results row 0 and
 * appends a result row; after that the task's bookings in the ledger are reported. Cells of
 * resources, period groups and new result rows are noted in the journal before they change, so
 * that a trial can take them back.
 */
#include "planning-engine/data/results.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/row_rules.h"

namespace planning {
namespace {

int firstPeriodOf(const PlanRow& row) { return row.hasPlace() ? row.firstPeriod() : 0; }

void writeResultRow(const Engine& engine, const TaskPlan& plan, const PlanRow& row,
                    double* result) {
  const bool isBooked = row.isBooked();
  // Turns a fraction of a period into load. A row without a booking has no column to ask, so the
  // general capacity of a period stands in.
  const auto capacity = [&](int period) {
    return isBooked ? engine.capacity.whole(period, row.triedColumn)
                    : engine.params[Param::periodCapacity];
  };
  result[ResultColumn::task] = plan.task;
  result[ResultColumn::operation] = row.operation[OperationColumn::key];
  result[ResultColumn::resource] = row.resource;
  result[ResultColumn::kind] = row.kind;
  result[ResultColumn::load] = row.load;
  result[ResultColumn::postTime] = row.operation[OperationColumn::postTime];
  result[ResultColumn::earliest] = row.earliest;
  result[ResultColumn::latest] = row.latest;
  result[ResultColumn::direction] = plan.forward ? 1 : 2;
  result[ResultColumn::firstColumn] = isBooked ? row.triedColumn : 0;
  result[ResultColumn::firstPeriod] = firstPeriodOf(row);
  result[ResultColumn::lastColumn] = isBooked ? row.triedColumn : 0;
  result[ResultColumn::lastPeriod] = lastPeriodOf(engine, row);
  result[ResultColumn::selectedColumn] = row.selected ? row.selectedColumn : 0;
  result[ResultColumn::bookedLoad] = row.booked;
  result[ResultColumn::bookedPostTime] = row.operation[OperationColumn::postTime];
  result[ResultColumn::operations] = static_cast<double>(plan.rows.size());
  result[ResultColumn::resourceColumns] = engine.columns;
  result[ResultColumn::operationRow] = row.operationRow;
  result[ResultColumn::efficiency] = engine.efficiency(row.resource);
  result[ResultColumn::missingLoad] = row.load - row.booked;
  result[ResultColumn::firstOffset] = result[ResultColumn::lastOffset] = 0;
  // Without a place there is no period to measure from, so both offsets stay 0.
  if (!row.hasPlace()) return;
  const int first = row.firstPeriod();
  const int last = row.lastPeriod();
  // A start of 3.25 with first period 3 and a whole capacity of 8 gives 2. A start before the
  // first period counts as 0.
  result[ResultColumn::firstOffset] = std::max(row.start - first, 0.0) * capacity(first);
  // An end of 5.5 with last period 5 and a capacity of 8 gives 4: the load up to the end, not what
  // is left after it.
  result[ResultColumn::lastOffset] = (row.end - last) * capacity(last);
}

void addToTotals(const Engine& engine, const TaskPlan& plan, const PlanRow& row) {
  double* const totals = engine.results[0];
  const int first = firstPeriodOf(row);
  const int last = lastPeriodOf(engine, row);
  totals[TotalColumn::bookedLoad] += row.booked;
  totals[TotalColumn::load] += row.load;
  // Loads count for rows of both kinds, the figures about periods only for booked ones.
  if (!row.isBooked()) return;
  totals[TotalColumn::spans] += last - first;
  // With a latest period of 10, an end in 12 adds 2 to late and nothing to reserve; an end in 7
  // adds 3 to reserve and nothing to late.
  totals[TotalColumn::late] += std::max(last - plan.latest, 0);
  totals[TotalColumn::early] += std::max(plan.earliest - first, 0);
  totals[TotalColumn::reserve] += std::max(plan.latest - last, 0);
}

void markPeriods(Engine& engine, const PlanRow& row) {
  if (!engine.on(Param::singleKindPeriods) || !row.isBooked() || !decidesKind(engine, row)) return;
  for (int period = row.firstPeriod(); period <= row.lastPeriod(); ++period) {
    int32_t& group = engine.periodGroups[static_cast<std::size_t>(period)]
                                        [static_cast<std::size_t>(row.triedColumn)];
    engine.journal.note(&group);
    // The first group to claim a period keeps it; later rows leave it as it is.
    if (group == 0) group = row.operation[OperationColumn::group];
  }
}

// Partners of the operation find its resource and its start in the caller's columns.
void showPartners(const Engine& engine, const TaskPlan& plan, const PlanRow& row) {
  int32_t* const operation = engine.operations[row.operationRow];
  const int rule = toInt(engine.params[Param::partners]);
  // Only a row that names itself as partner passes on its values, and only in a forward plan.
  if (!plan.forward || operation[OperationColumn::partner] != row.operationRow) return;
  if (rule == Partners::resource || rule == Partners::both)
    operation[OperationColumn::resource] = row.resource;
  if (rule == Partners::start || rule == Partners::both)
    operation[OperationColumn::startLock] = firstPeriodOf(row);
}

// What planning the operation uses up of its resource.
void useUp(Engine& engine, const TaskPlan& plan, const PlanRow& row) {
  if (row.resource == 0) return;
  int32_t* const resource = engine.resources[row.resource];
  // One note for the whole row covers the writes to both items and units below.
  engine.journal.note(resource, ResourceColumn::count);
  const double items = toInt(plan.columns[TaskColumn::quantity]);
  resource[ResourceColumn::items] = toInt(resource[ResourceColumn::items] + items);
  // Adds the full load of the row, not the part that was booked.
  if (engine.hasCapacity(row.resource)) engine.addLoad(resource[ResourceColumn::column], row.load);
  if (engine.params[Param::countUses] > 0 && row.operation[OperationColumn::countsUse] > 0) {
    int& uses = engine.columnUses[static_cast<std::size_t>(row.triedColumn)];
    engine.journal.note(&uses);
    ++uses;
  }
  if (engine.on(Param::unitRule) &&
      row.operation[OperationColumn::key] == engine.params[Param::unitOperation]) {
    int32_t& units = resource[ResourceColumn::units];
    // Stops at 0: 5 units and 8 items leave 0, not -3.
    units = toInt(std::max(units - items, 0.0));
  }
}

void writeRow(Engine& engine, const TaskPlan& plan, const PlanRow& row) {
  int32_t* const operation = engine.operations[row.operationRow];
  double* const totals = engine.results[0];
  operation[OperationColumn::bookedResource] = row.resource;
  operation[OperationColumn::bookedColumn] = row.isBooked() ? row.triedColumn : 0;
  if (row.isBooked() && operation[OperationColumn::key] == engine.params[Param::markedOperation]) {
    // With several such rows, the last one written decides.
    totals[TotalColumn::markedEnd] = row.lastPeriod();
  }
  useUp(engine, plan, row);
  markPeriods(engine, row);
  showPartners(engine, plan, row);
  addToTotals(engine, plan, row);
  const int next = toInt(totals[TotalColumn::rows]) + 1;
  // Row 0 holds the totals, so 5 rows have room for 4 results. Beyond that the result row is left
  // out and the counter stays, though the totals have already counted the row.
  if (next >= engine.operationRows) return;
  engine.journal.note(engine.results[next], ResultColumn::count);
  writeResultRow(engine, plan, row, engine.results[next]);
  totals[TotalColumn::rows] = next;
}

// A load too large for a word takes several rows.
void reportBookings(Engine& engine, const TaskPlan& plan) {
  const bool together = engine.params[Param::reportTogether] > 0;
  constexpr double largest = std::numeric_limits<int32_t>::max();
  for (const Booking& booking : engine.ledger.bookings()) {
    if (booking.load == 0) continue;  // nobody works then
    const int key = engine.operations[booking.operation][OperationColumn::key];
    // In ten-thousandths: 1.5 becomes 15000. The small addition keeps a product that lies just
    // below a whole number from losing one.
    double load = std::floor(booking.load * 10'000 + 0.0001);
    // A load of 300000 becomes 3000000000 and goes out as 2147483647 and 852516353. A load that
    // rounds down to 0 still gets one row.
    do {
      const double part = std::min(load, largest);
      load -= part;
      const auto words = {plan.task, booking.column, booking.period,
                          key,       toInt(part),    booking.operation};
      if (together) {
        engine.reports.collect(words);
      } else {
        engine.reports.send(Report::booking, words);
      }
    } while (load > 0);
  }
  // The empty report adds a row of zeros behind the collected ones and sends them all.
  if (together && !engine.ledger.bookings().empty()) engine.reports.send(Report::taskBookings, {});
}

}  // namespace

void writeOperations(Engine& engine, const TaskPlan& plan) {
  for (const PlanRow& row : plan.rows) {
    int32_t* const operation = engine.operations[row.operationRow];
    operation[OperationColumn::booked] = row.isComplete();
    operation[OperationColumn::lastColumn] = row.triedColumn;
    operation[OperationColumn::startedIn] = row.startedIn;
    operation[OperationColumn::direction] = row.direction;
    operation[OperationColumn::load] = toInt(row.load);
    operation[OperationColumn::bookedLoad] = toInt(row.booked);
    operation[OperationColumn::triedPeriod] = row.triedPeriod;
    operation[OperationColumn::firstPeriod] = firstPeriodOf(row);
    operation[OperationColumn::lastPeriod] = lastPeriodOf(engine, row);
    if (!row.isComplete() && engine.sendsWarnings) {
      engine.reports.send(Report::incomplete,
                          {plan.task, row.number, row.operationRow, toInt(row.load),
                           row.triedPeriod, toInt(row.booked), Reason::incomplete, row.resource});
    }
  }
}

void writeResults(Engine& engine, const TaskPlan& plan) {
  for (const PlanRow& row : plan.rows) writeRow(engine, plan, row);
  if (engine.sendsReports) reportBookings(engine, plan);
}

}  // namespace planning

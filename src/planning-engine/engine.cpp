/*
 * Sets up the engine over the caller's tables and lets changes to it be tried out. The constructor
 * reads the sizes from params and builds the indexes, the capacity and the ledger with them. A
 * Trial opens the journal and holds reports back; unless keep() is called, its destructor rewinds
 * journal, ledger, reports and receipts together to the marks taken at its start.
 */
#include "planning-engine/engine.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

// The first row behind the links.
int endOfLinks(const int32_t* const* links, int rows) {
  // Row 0 isn't a link. A predecessor of 0 ends the list early; without links the result is 1,
  // which leaves the indexes empty.
  int row = 1;
  while (row < rows && links[row][LinkColumn::predecessor] != 0) ++row;
  return row;
}

}  // namespace

Time timeIn(int period, double load, double whole) {
  if (isDust(load, whole)) return period;
  // In period 4 with a whole of 8, a load of 2 gives 4.25 and a load of 8 gives 5. Remainders that
  // count as dust snap to the border of the period.
  return isDust(whole - load, whole) ? period + 1 : period + load / whole;
}

bool goesBackward(const double* task) {
  return task[TaskColumn::direction] == TaskDirection::asLateAsPossible;
}

int statusOf(const double* task) { return toInt(task[TaskColumn::status]); }

// Members are initialized in the order of their declaration, and some read others: sendsWarnings
// needs sendsReports, operationsOfTask needs operationRows, and ledger needs stockPeriods. Moving
// them in the class can break this.
Engine::Engine(double* params, double** tasks, int32_t** operations, int32_t** resources,
               float** calendars, double** results, double** mats_reqd, double** stocks,
               int32_t** links, double** stockinfos, double** coverage_list,
               ProgressCallback callback)
    : params(params),
      tasks(tasks),
      operations(operations),
      resources(resources),
      calendars(calendars),
      results(results),
      mats_reqd(mats_reqd),
      stocks(stocks),
      links(links),
      stockinfos(stockinfos),
      coverage_list(coverage_list),
      taskRows(toInt(params[Param::taskRows])),
      operationRows(toInt(params[Param::operationRows])),
      resourceRows(toInt(params[Param::resourceRows])),
      periods(toInt(params[Param::periods])),
      columns(toInt(params[Param::resourceColumns])),
      materials(toInt(params[Param::materialColumns])),
      stockPeriods(toInt(params[Param::stockPeriods])),
      fullPeriod(toDivisor(params[Param::periodCapacity])),
      sendsReports(on(Param::reports) && callback != nullptr),
      sendsWarnings(sendsReports && params[Param::warnings] > 0),
      reports(callback),
      operationsOfTask(operations, operationRows, OperationColumn::task),
      resourcesOfGroup(resources, resourceRows, ResourceColumn::group),
      linksFrom(links, endOfLinks(links, toInt(params[Param::linkRows])), LinkColumn::predecessor),
      linksTo(links, endOfLinks(links, toInt(params[Param::linkRows])), LinkColumn::successor),
      latestEnds(static_cast<std::size_t>(endOfLinks(links, toInt(params[Param::linkRows])))),
      capacity(calendars, periods, columns),
      ledger(capacity, stocks, stockPeriods),
      columnLoads(static_cast<std::size_t>(columns)),
      columnUses(static_cast<std::size_t>(columns)),
      tried(static_cast<std::size_t>(resourceRows)) {
  if (on(Param::singleKindPeriods)) {
    periodGroups.assign(static_cast<std::size_t>(periods),
                        std::vector<int32_t>(static_cast<std::size_t>(columns)));
  }
}

void Engine::addLoad(int column, double load) {
  double& sum = columnLoads[static_cast<std::size_t>(column)];
  journal.note(&sum);
  sum += load;
}

void Engine::rewindTo(const Mark& mark) {
  journal.rewindTo(mark.written);
  ledger.rollbackTo(mark.booked);
  reports.dropFrom(mark.reported);
  receipts.resize(mark.receipts);
}

Trial::Trial(Engine& engine)
    : engine_(engine), isPart_(engine.journal.isOpen()), start_(engine.mark()) {
  // Has to follow the setting of isPart_, or every trial would take itself for part of another.
  engine.journal.open();
  engine.reports.hold();
}

Trial::~Trial() {
  if (isKept_) return;
  engine_.rewindTo(start_);
  // Within another trial the journal stays open and reports keep waiting, as the outer one may
  // still rewind.
  if (!isPart_) keep();  // what is left: nothing
}

void Trial::keep() {
  isKept_ = true;
  engine_.journal.close();
  engine_.reports.release();
}

}  // namespace planning

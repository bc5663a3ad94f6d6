/*
 * Books all operations of a task, or none. A task that goes forward begins with the operation that
 * firstOfSegment() gives, goes on to the last and then backward to the first; others go backward
 * from the last. For each row, placeRow() fills one Search step by step: the neighbour placed
 * before gives the limit, the limit gives the dates, and within these the resources are tried.
 * Each step reads what the earlier ones wrote, so their order matters.
 */
#include "planning-engine/place.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"
#include "planning-engine/row_rules.h"
#include "planning-engine/search.h"
#include "planning-engine/select.h"

namespace planning {
namespace {

// The operation with the segment mark is placed first, unless one before it has a lock.
int firstOfSegment(const Engine& engine, const TaskPlan& plan) {
  if (engine.params[Param::segments] <= 0) return 1;
  int segment = 1;
  bool hasLock = false;
  for (const PlanRow& row : plan.rows) {
    // The row's own lock is counted only after its mark: with the mark on row 3, a lock on row 2
    // gives 1, but one on row 3 itself still gives 3. Of several marks the last decides.
    if (row.operation[OperationColumn::startsSegment] == 1) segment = hasLock ? 1 : row.number;
    hasLock = hasLock || row.startLock > 0;
  }
  return segment;
}

// Periods that the operations before the segment will take.
int leadOfSegment(const Engine& engine, const TaskPlan& plan) {
  const double capacity = engine.params[Param::segmentCapacity];
  double lead = 0;
  for (const PlanRow& row : plan.rows) {
    if (row.number >= plan.segment || capacity <= 0) break;
    // Rounded down for each row, not for the sum: at a capacity of 8, two rows of 12 give 1 + 1 =
    // 2 periods, not 3.
    lead += std::floor((row.load + row.operation[OperationColumn::postTime]) / capacity);
  }
  return toInt(lead);
}

// Period in which the operation's partner starts; 0 when it has none.
int startOfPartner(const Engine& engine, const TaskPlan& plan, const PlanRow& row) {
  const int partner = row.operation[OperationColumn::partner];
  if (engine.params[Param::partners] < Partners::start || partner <= 0 ||
      partner == row.operationRow)
    return 0;
  // A partner in another task, or one in this task that isn't booked yet, counts with its start
  // lock, which may be 0 as well.
  const auto found = std::ranges::find(plan.rows, partner, &PlanRow::operationRow);
  return found != plan.rows.end() && found->isBooked()
             ? found->first.period
             : engine.operations[partner][OperationColumn::startLock];
}

void findNeighbour(Search& search) {
  // The neighbour is on the side that was placed already: the row before when going forward, the
  // row after when going backward. Rows that found no room are passed over.
  int number = search.row.number - search.direction.step;
  search.neighbour = search.plan.row(number);
  while (search.neighbour != nullptr && !search.neighbour->isBooked()) {
    number -= search.direction.step;
    search.neighbour = search.plan.row(number);
  }
  // Only the adjacent row can overlap: if row 4 goes forward and row 3 isn't booked, row 2 becomes
  // the neighbour but without overlap.
  search.overlaps = search.neighbour != nullptr && search.neighbour->release > 0 &&
                    number == search.row.number - search.direction.step;
}

// An operation starts together with its partner, whatever its neighbour does.
void followPartner(Search& search) {
  const int start = startOfPartner(search.engine, search.plan, search.row);
  if (start == 0 || !search.isForward()) return;
  // Put in as a lock, so that setDates() refuses the row if the task may only start later than the
  // tolerance allows.
  search.row.startLock = start;
  search.row.overlap = 1;
  search.neighbour = nullptr;
  search.overlaps = false;
}

// An operation starts where its neighbour ended and had its post time, or where a linked task did.
// One that overlaps with its neighbour doesn't start before it.
void setLimit(Search& search) {
  const double* const task = search.plan.columns;
  if (search.neighbour != nullptr && search.overlaps) {
    search.limit = search.neighbour->*search.direction.start;
  } else if (search.neighbour != nullptr) {
    search.limit = search.neighbour->*search.direction.end;
    // Going backward, the row's own post time has to fit in before the neighbour: a limit in
    // period 10 with 2 post periods becomes 8.
    if (!search.isForward()) search.limit.period -= postPeriods(search.engine, search.row);
  } else if (search.engine.params[Param::linkMode] > 0 && task[TaskColumn::linked] > 0) {
    search.limit = search.isForward() ? Point{search.plan.earliest, task[TaskColumn::linkedEnd]}
                                      : Point{search.plan.latest, task[TaskColumn::linkedStart]};
  }
}

int earliestStart(const Search& search) {
  const Engine& engine = search.engine;
  const TaskPlan& plan = search.plan;
  const PlanRow& row = search.row;
  int earliest = plan.earliest;
  if (search.neighbour != nullptr) {
    earliest = search.overlaps ? search.neighbour->release : search.limit.period;
  } else if (plan.segment > 1 && row.startLock == 0) {
    // Concerns a row without a neighbour, such as the first one placed. It leaves room for the
    // operations before it, which are placed backward later: earliest 5, offset 1 and lead 3 give
    // 9.
    const bool shifts = engine.params[Param::segmentRounding] < 2;
    const double offset = shifts ? toInt(engine.params[Param::segmentOffset]) : 0;
    earliest = toInt(offset + earliest + plan.segmentLead);
  }
  return std::max(earliest, row.startLock);
}

int latestEnd(const Search& search) {
  const bool hasLock = search.engine.on(Param::locks);
  const int lock = hasLock ? search.row.operation[OperationColumn::endLock] : 0;
  // Without a neighbour the lock replaces the task's latest period, even if it is later. With one,
  // the earlier of both counts: lock 12 and limit 9 give 9.
  if (search.neighbour == nullptr) return lock > 0 ? lock : search.plan.latest;
  const int latest = search.overlaps ? search.neighbour->release : search.limit.period;
  return lock > 0 ? std::min(lock, latest) : latest;
}

// Finds the periods for the row. False when they lie outside all periods.
bool setDates(Search& search) {
  const Engine& engine = search.engine;
  const TaskPlan& plan = search.plan;
  PlanRow& row = search.row;
  // Spread periods take the place of neighbour and locks; 0 means that none is given, and the
  // task's own period counts.
  if (engine.on(Param::spreading)) {
    const int start = row.operation[OperationColumn::spreadStart];
    const int end = row.operation[OperationColumn::spreadEnd];
    row.earliest = start == 0 ? plan.earliest : std::max(start, 1);
    row.latest = end == 0 ? plan.latest : end;
  } else if (search.isForward()) {
    row.earliest = earliestStart(search);
    // With a lock in period 10 and a tolerance of 2, a start in 12 still passes and one in 13
    // doesn't.
    const bool tooLate = row.earliest > row.startLock + startTolerance(engine, row);
    if (row.startLock > 0 && tooLate) return false;
  } else {
    row.latest = latestEnd(search);
  }
  return search.isForward() ? row.earliest < engine.periods : row.latest >= 1;
}

int kindOf(const Search& search, const int32_t* resource) {
  const double* const params = search.engine.params;
  if (params[Param::resourceKinds] == ResourceKinds::allLimited) return ResourceKind::limited;
  // Tasks up to this number find all resources unlimited: with 3, number 4 is the first for which
  // the resource's own kind counts.
  const bool unlimited = params[Param::resourceKinds] == ResourceKinds::allUnlimited ||
                         search.plan.number <= params[Param::unlimitedTasks];
  return unlimited ? ResourceKind::unlimited : resource[ResourceColumn::kind];
}

// A resource may draw on the capacity of another one.
int columnOf(const Engine& engine, const int32_t* resource) {
  const int pool = resource[ResourceColumn::usesPool];
  for (int other = 1; pool > 0 && other < engine.resourceRows; ++other) {
    const int32_t* const columns = engine.resources[other];
    // The first resource with this pool lends its column; if there is none, the resource keeps its
    // own.
    if (columns[ResourceColumn::pool] == pool) return columns[ResourceColumn::column];
  }
  return resource[ResourceColumn::column];
}

// Finds the capacity of the row's resource. False when there is none.
bool openResource(Search& search) {
  const Engine& engine = search.engine;
  PlanRow& row = search.row;
  if (row.resource == 0) return false;
  const int32_t* const resource = engine.resources[row.resource];
  search.column = columnOf(engine, resource);
  search.kind = kindOf(search, resource);
  if (search.column > 0 && search.column == engine.params[Param::freeColumn]) {
    // From here on the row counts as selected, so placeRow() may go on to other resources when
    // this one has no room.
    row.selected = true;
    row.selectedColumn = search.column;
  }
  const int rule = row.operation[OperationColumn::efficiencyRule];
  if (const int column = toInt(engine.params[Param::chainColumn]);
      column > 0 && engine.params[Param::chainMode] == ChainMode::sharedResource &&
      row.number == 1 &&
      (rule == EfficiencyRule::onChainColumn || rule == EfficiencyRule::onChainColumnToo)) {
    search.column = column;
    search.kind = ResourceKind::unlimited;
  }
  row.kind = search.kind;
  if (search.column < 1 || search.column >= engine.columns) return false;
  if (engine.on(Param::spreading)) spreadEvenly(search);
  return true;
}

// Books one operation, if it finds room on a resource. False when the others needn't try.
bool placeRow(Engine& engine, TaskPlan& plan, PlanRow& row, const Direction& direction) {
  Search search{engine, plan, row, direction};
  findNeighbour(search);
  followPartner(search);
  setLimit(search);
  if (!setDates(search)) return false;
  // engine.tried is kept by resource alone, so what an earlier row tried must be forgotten before
  // this one begins.
  forgetTried(engine, row);
  if (row.selected && engine.params[Param::lateSelection] > 0) selectResource(engine, plan, row);
  for (;;) {
    if (!openResource(search)) return false;
    if (findRoom(search) || !row.selected || !engine.on(Param::retry)) return true;
    engine.tried[static_cast<std::size_t>(row.resource)] = true;
    // True though no room was found: the other rows still have their try, and placeTask() decides
    // by isComplete() whether the task stands.
    if (!selectResource(engine, plan, row)) return true;
  }
}

void placeRows(Engine& engine, TaskPlan& plan) {
  const auto place = [&](int number, const Direction& direction) {
    return placeRow(engine, plan, plan.rows[static_cast<std::size_t>(number - 1)], direction);
  };
  const int last = static_cast<int>(plan.rows.size());
  int number = plan.segment;
  if (plan.forward) {
    while (number <= last && place(number, forward)) ++number;
    if (number <= last) return;
    // With 5 rows and segment 3, the order is 3, 4, 5, 2, 1; row 2 then has row 3 as its
    // neighbour.
    number = plan.segment - 1;
  } else {
    number = last;
  }
  while (number >= 1 && place(number, backward)) --number;
}

}  // namespace

bool placeTask(Engine& engine, TaskPlan& plan) {
  // Emptied first, so that the rollback below takes back the bookings of this task and no others.
  engine.ledger.clear();
  plan.segment = firstOfSegment(engine, plan);
  plan.segmentLead = leadOfSegment(engine, plan);
  const bool hasPeriods = plan.latest >= 1;
  if (hasPeriods) placeRows(engine, plan);
  // all_of is true for an empty list, so a task without operations has to be ruled out separately.
  if (hasPeriods && !plan.rows.empty() && std::ranges::all_of(plan.rows, &PlanRow::isComplete)) {
    return true;
  }
  engine.ledger.rollbackTo({});
  return false;
}

}  // namespace planning

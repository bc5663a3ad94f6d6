#include "planning-engine/placing/place.h"

#include <algorithm>
#include <cmath>

#include "planning-engine/numbers.h"
#include "planning-engine/placing/row_rules.h"
#include "planning-engine/placing/search.h"
#include "planning-engine/placing/select.h"
#include "planning-engine/placing/work.h"

namespace planning {
namespace {

// The operation with the segment mark is placed first, unless one before it has a lock.
int firstOfSegment(const Engine& engine, const TaskPlan& plan) {
  if (engine.params[Param::segments] <= 0) return 1;
  int segment = 1;
  bool hasLock = false;
  for (const PlanRow& row : plan.rows) {
    if (row.operation[OperationColumn::startsSegment] == 1) segment = hasLock ? 1 : row.number;
    hasLock = hasLock || row.startLock > 0;
  }
  return segment;
}

int firstWithLock(const TaskPlan& plan) {
  const auto hasLock = [](const PlanRow& row) { return row.startLock > 0; };
  const auto found = std::ranges::find_if(plan.rows, hasLock);
  return found == plan.rows.end() ? 1 : found->number;
}

// Periods that the operations before the segment will take.
int leadOfSegment(const Engine& engine, const TaskPlan& plan) {
  const double capacity = engine.params[Param::segmentCapacity];
  double lead = 0;
  for (const PlanRow& row : plan.rows) {
    if (row.number >= plan.segment || capacity <= 0) break;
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
  const auto found = std::ranges::find(plan.rows, partner, &PlanRow::operationRow);
  return found != plan.rows.end() && found->isBooked()
             ? found->firstPeriod()
             : engine.operations[partner][OperationColumn::startLock];
}

void findNeighbour(Search& search) {
  if (isUnderWay(search.row)) return;
  const int step = search.direction.step;
  const int nearest = search.row.number - step;
  int number = nearest;
  while (search.plan.row(number) != nullptr && !search.plan.row(number)->hasPlace()) number -= step;
  search.neighbour = search.plan.row(number);
}

// An operation starts together with its partner, whatever its neighbour does.
bool followsPartner(Search& search) {
  const int start = startOfPartner(search.engine, search.plan, search.row);
  if (start == 0 || !search.isForward()) return false;
  search.row.startLock = start;
  search.row.overlap = 1;
  return true;
}

// The tolerances hold where the work ends, seen in the direction; it starts at the dates
// themselves. A task that is to end in time does so too when a lock has it planned forward.
double toleranceBefore(const Search& search) {
  return search.isForward() ? 0 : std::max(search.engine.params[Param::toleranceBefore], 0.0);
}
double toleranceAfter(const Search& search) {
  const bool isExact = !search.isForward() || goesBackward(search.plan.columns);
  return isExact ? 0 : std::max(search.engine.params[Param::toleranceAfter], 0.0);
}

// What has to pass before the work may have begun to pass before the first period. Where linked
// tasks may share no period, there are so many from the last one of the first task to the first one
// of the second.
Time startOfWindow(const Search& search) {
  const TaskPlan& plan = search.plan;
  const double between = search.engine.params[Param::linkOffset];
  const Time linked = between > 0 ? std::ceil(plan.linkedStart) + between - 1 : plan.linkedStart;
  const Time ready = std::max(plan.earliest - toleranceBefore(search), linked);
  return std::max<Time>(ready + preparationPeriods(search.row), 1);
}

// The latest period is that of the work: its post time may pass behind it.
Time endOfWindow(const Search& search) {
  const Engine& engine = search.engine;
  const TaskPlan& plan = search.plan;
  const double between = engine.params[Param::linkOffset];
  const Time linked = between > 0 ? std::floor(plan.linkedEnd) - between + 1 : plan.linkedEnd;
  const Time latest = plan.latest + 1 + toleranceAfter(search);
  const Time end =
      std::min(std::min<Time>(linked, engine.periods) - postPeriods(engine, search.row), latest);
  const int lock = search.row.operation[OperationColumn::endLock];
  const bool hasLock = engine.on(Param::locks) && goesBackward(plan.columns) && lock != 0;
  return hasLock ? std::min<Time>(end, lock + 1) : end;
}

// Whether the row may start before the end of the one before it.
bool overlaps(const Engine& engine, const PlanRow& before, const PlanRow& row) {
  return loadBeforeOverlap(engine, before, row).has_value();
}

// When all rows up to this one are done, with their post times. One that overlaps with the row
// before it may be done first.
Time endOfRowsUpTo(const Search& search, const PlanRow* row) {
  Time end = 0;
  bool overlaps = true;
  for (; overlaps && row != nullptr; row = search.plan.row(row->number - 1)) {
    if (row->hasPlace()) end = std::max(end, row->end + postPeriods(search.engine, *row));
    overlaps = !row->hasPlace() || row->overlap != 0;
  }
  return overlaps ? std::max(end, search.plan.continuation.readyAt) : end;
}

// The start of an operation that is planned forward.
Time earliestStart(Search& search) {
  const Engine& engine = search.engine;
  const TaskPlan& plan = search.plan;
  const PlanRow* const before = search.neighbour;
  Time earliest = search.limit;
  if (before == nullptr && plan.segment > 1 && search.row.startLock == 0) {
    const bool shifts = engine.params[Param::segmentRounding] < 2;
    earliest += plan.segmentLead + (shifts ? toInt(engine.params[Param::segmentOffset]) : 0);
  }
  if (before == nullptr) {
    search.overlaps = plan.continuation.earliestEnd > 0;
    if (search.row.overlap == 0) earliest = std::max(earliest, plan.continuation.readyAt);
  } else {
    const bool isNearest = before->number + 1 == search.row.number;
    const auto load = isNearest ? loadBeforeOverlap(engine, *before, search.row) : std::nullopt;
    search.overlaps = load.has_value();
    const Time end = load ? timeOfLoad(engine, *before, *load) : endOfRowsUpTo(search, before);
    earliest = std::max(earliest, end + preparationPeriods(search.row));
  }
  if (search.row.startLock != 0) return std::max<Time>(earliest, search.row.startLock);
  const int former = plan.keepsTime ? search.row.operation[OperationColumn::formerStart] : 0;
  if (search.row.operation[OperationColumn::formerOfItems] != 1) {
    return std::max<Time>(earliest, former);
  }
  search.firstItems = former;
  return earliest;
}

// The end of one that is planned backward. Where the rows behind it overlap, the first that doesn't
// waits for all before it.
Time latestEnd(Search& search) {
  const Engine& engine = search.engine;
  const PlanRow* const after = search.neighbour;
  if (after == nullptr) return search.limit;
  search.overlaps = after->number - 1 == search.row.number && overlaps(engine, search.row, *after);
  Time end = search.overlaps ? std::min(search.limit, after->end) : search.limit;
  const PlanRow* before = &search.row;
  for (const PlanRow* row = search.plan.row(before->number + 1); row != nullptr;
       row = search.plan.row(row->number + 1)) {
    if (!row->hasPlace()) continue;
    const bool isNearest = before->number + 1 == row->number;
    if (!isNearest || !overlaps(engine, *before, *row)) {
      return std::min(end, row->start - preparationPeriods(*row) - postPeriods(engine, search.row));
    }
    before = row;
  }
  return end;
}

// Finds the periods for the row. False when they lie outside all periods.
bool setDates(Search& search) {
  const Engine& engine = search.engine;
  const TaskPlan& plan = search.plan;
  PlanRow& row = search.row;
  const Time windowStart = startOfWindow(search);
  const Time windowEnd = endOfWindow(search);
  search.limit = search.isForward() ? windowStart : windowEnd;
  search.border = search.isForward() ? windowEnd : windowStart;
  if (engine.on(Param::spreading)) {
    const int start = row.operation[OperationColumn::spreadStart];
    const int end = row.operation[OperationColumn::spreadEnd];
    row.earliest = start == 0 ? plan.earliest : std::max(start, 1);
    row.latest = end == 0 ? plan.latest : end;
    search.limit = search.isForward() ? std::max<Time>(row.earliest, search.limit)
                                      : std::min<Time>(row.latest + 1, search.limit);
  } else if (search.isForward()) {
    search.limit = earliestStart(search);
    row.earliest = toInt(search.limit);
    const bool tooLate =
        row.startLock < 0 || row.earliest > row.startLock + startTolerance(engine, row);
    if (row.startLock != 0 && tooLate) return false;
  } else {
    if (row.overlap == 0) search.border = std::max(search.border, plan.continuation.readyAt);
    search.limit = latestEnd(search);
    row.latest = toInt(std::ceil(search.limit)) - 1;
  }
  return search.isForward() ? search.limit <= engine.periods : search.limit >= 1;
}

int kindOf(const Search& search, const int32_t* resource) {
  const double* const params = search.engine.params;
  if (params[Param::resourceKinds] == ResourceKinds::allLimited) return ResourceKind::limited;
  const bool unlimited = params[Param::resourceKinds] == ResourceKinds::allUnlimited ||
                         search.plan.number <= params[Param::unlimitedTasks];
  return unlimited ? ResourceKind::unlimited : resource[ResourceColumn::kind];
}

// A resource may draw on the capacity of another one.
int columnOf(const Engine& engine, const int32_t* resource) {
  const int pool = resource[ResourceColumn::usesPool];
  for (int other = 1; pool > 0 && other < engine.resourceRows; ++other) {
    const int32_t* const columns = engine.resources[other];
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
    if (!row.selected) forgetTried(search.engine, row);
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

void selectAgain(const Engine& engine, PlanRow& row, int resource) {
  useResource(engine, row, resource);
  row.selectedColumn = engine.resources[resource][ResourceColumn::column];
}

// Whether the row is placed on the resource of an earlier plan, and is no worse off than there:
// forward it starts no later, and backward no earlier. Strategy::firstAvailable looks for the best
// place anyway. What keeps its time stays there if it can.
bool keepsResource(Search& search) {
  Engine& engine = search.engine;
  PlanRow& row = search.row;
  const int former = row.operation[OperationColumn::formerResource];
  const bool mayStay = search.plan.keepsTime || row.strategy != Strategy::firstAvailable;
  if (former <= 0 || !row.mayChange() || !mayStay) return false;
  const int selected = row.resource;
  selectAgain(engine, row, former);
  const int formerStart = row.operation[OperationColumn::formerStart];
  if (openResource(search) && findRoom(search) && excessGap(search) <= 0 &&
      (search.plan.keepsTime ||
       (startAsFormer(engine, row) - formerStart) * search.direction.step <= 0)) {
    return true;
  }
  undo(engine, row);
  selectAgain(engine, row, selected);
  return false;
}

// The last period of the row, seen in the direction.
int lastPeriodIn(const Search& search) {
  return search.isForward() ? search.row.lastPeriod() : search.row.firstPeriod();
}

// The resource that is done with the row first, among those that were tried. Of several, that of an
// earlier plan is preferred.
struct FirstDone {
  int resource = 0;
  int period = 0;

  void compare(const Search& search) {
    const int end = lastPeriodIn(search);
    const bool isSooner = resource == 0 || search.isBefore(end, period);
    const int former = search.row.operation[OperationColumn::formerResource];
    const bool isPreferred =
        search.row.resource == former || (resource != former && search.row.resource < resource);
    if (isSooner || (end == period && isPreferred)) *this = {search.row.resource, end};
  }
};

// Finds a place for the row on one of its resources. Answers 0 also when there is none; else the
// gap to its neighbour is too long by at least so many periods, and the row has no place yet.
int placeRow(Search& search) {
  Engine& engine = search.engine;
  PlanRow& row = search.row;
  const int resource = row.resource;
  int least = 0;
  FirstDone first;
  if (keepsResource(search)) return 0;
  while (row.isMoment || openResource(search)) {
    if (findRoom(search)) {
      const int excess = excessGap(search);
      const bool isLast =
          !comparesPlaces(search) || !search.isBefore(row.soonestEnd, lastPeriodIn(search));
      if (excess > 0) {
        least = least == 0 ? excess : std::min(least, excess);
      } else {
        first.compare(search);
        if (isLast && first.resource == row.resource) return 0;
      }
      undo(engine, row);
      if (isLast && excess <= 0) break;
    }
    if (row.isMoment || !row.mayChange() || !engine.on(Param::retry)) break;
    engine.tried[static_cast<std::size_t>(row.resource)] = true;
    if (!selectResource(engine, search.plan, row, search.direction)) break;
    if (first.resource != 0 && search.isBefore(first.period, row.soonestEnd)) break;
  }
  if (first.resource != 0) {
    selectAgain(engine, row, first.resource);
    openResource(search);
    findRoom(search);
    return 0;
  }
  if (least > 0) useResource(engine, row, resource);
  return least;
}

// Takes back all rows from the row to its neighbour, which will last so many periods longer.
PlanRow& moveNeighbour(const Search& search, int periods) {
  PlanRow& neighbour = *gapNeighbour(search);
  neighbour.reach =
      search.isForward() ? neighbour.lastPeriod() + periods : neighbour.firstPeriod() - periods;
  for (int number = search.row.number; number != neighbour.number;) {
    number -= search.direction.step;
    undo(search.engine, *search.plan.row(number));
  }
  return neighbour;
}

// Places the rows from the given one on, in the direction. False when the others needn't try.
bool placeRows(Engine& engine, TaskPlan& plan, int first, const Direction& direction) {
  bool canMove = true;
  for (PlanRow* row = plan.row(first); row != nullptr;) {
    Search search{engine, plan, *row, direction};
    row->mark = engine.ledger.mark();
    if (!followsPartner(search)) findNeighbour(search);
    if (!setDates(search)) return false;
    if (row->mayChange()) {
      forgetTried(engine, *row);
      if (engine.params[Param::lateSelection] > 0) selectResource(engine, plan, *row, direction);
    }
    if (!row->isMoment && row->resource == 0) {
      row = plan.row(row->number + direction.step);
      continue;
    }
    const int excess = placeRow(search);
    if (excess > 0 && canMove && (gapNeighbour(search)->number - first) * direction.step >= 0) {
      row = &moveNeighbour(search, excess);
    } else {
      canMove = canMove && row->isComplete();  // else the task has no place anyway
      row = plan.row(row->number + direction.step);
    }
  }
  return true;
}

}  // namespace

bool placeTask(Engine& engine, TaskPlan& plan) {
  plan.segment = plan.goesByLock ? firstWithLock(plan) : firstOfSegment(engine, plan);
  plan.segmentLead = leadOfSegment(engine, plan);
  const bool mayBeLate = plan.forward && !goesBackward(plan.columns);
  const double tolerance = mayBeLate ? std::max(engine.params[Param::toleranceAfter], 0.0) : 0;
  const bool hasPeriods = plan.latest + tolerance >= 1;
  if (hasPeriods) {
    const int last = static_cast<int>(plan.rows.size());
    if (!plan.forward) {
      placeRows(engine, plan, last, backward);
    } else if (placeRows(engine, plan, plan.segment, forward)) {
      placeRows(engine, plan, plan.segment - 1, backward);
    }
  }
  if (hasPeriods && !plan.rows.empty() && std::ranges::all_of(plan.rows, &PlanRow::isComplete)) {
    return true;
  }
  engine.ledger.undoTask();
  return false;
}

}  // namespace planning

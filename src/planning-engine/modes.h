#pragma once

// The values of those parameters and columns of engine_api.h that choose between ways of working.
namespace planning {

// Of TaskColumn::direction.
struct TaskDirection {
  static constexpr int asSoonAsPossible = 1;
  static constexpr int asLateAsPossible = 2;
};

// Of TaskColumn::secondRun: Param::thenForward and thenBackward hold although tasks are linked.
inline constexpr int secondRunAllowed = 10'000;

// Of TaskColumn::hadNoPlace: no earlier plan has the task.
inline constexpr int neverPlanned = 2;

struct ChainMode {
  static constexpr int off = 0;             // this and `allRoutes`: all routes count
  static constexpr int sharedResource = 3;  // operations may share a resource
  static constexpr int allRoutes = 4;
};

// Of OperationColumn::longestGap: the operation only lets time pass, which counts as a part of the
// gap between the one before it and the next one.
inline constexpr int countsForNextGap = -1;

// Of OperationColumn::efficiencyRule. With the last two, the first operation of a chain that shares
// its resource lies on Param::chainColumn.
struct EfficiencyRule {
  static constexpr int allLoads = 0;
  static constexpr int withoutSetup = 1;
  static constexpr int onChainColumn = 2;
  static constexpr int onChainColumnToo = 3;
};

struct UnitRule {
  static constexpr int none = 0;
  static constexpr int runOut = 1;  // with any other value no resource is selected
};

// What links do to the dates of tasks.
struct LinkDateRule {
  static constexpr int narrow = 0;
  static constexpr int narrowWithoutLags = 1;
  static constexpr int set = 2;
};

struct LinkMode {
  static constexpr int off = 0;
  static constexpr int sharePeriods = 1;
  static constexpr int moveDates = 2;  // the last shares periods too
};

// Where an operation starts, seen from the one before it.
struct NeighbourRule {
  static constexpr int laterPeriod = 0;
  static constexpr int afterLastPeriod = 2;  // unless it is done in that period
};

// What OperationColumn::workInProcess counts.
struct WorkInProcessMode {
  static constexpr int done = 0;
  static constexpr int toDo = 1;
  static constexpr int doneButOne = 2;
};

struct ResourceKinds {
  static constexpr int allUnlimited = 1;
  static constexpr int allLimited = 2;
  static constexpr int onlyFullPeriodsInterrupt = 3;
};

// What OperationColumn::largestLoad is.
struct LargestLoadMode {
  static constexpr int percent = 0;
  static constexpr int items = 1;
  static constexpr int load = 2;
};

// What partners share.
struct Partners {
  static constexpr int resource = 1;
  static constexpr int start = 2;
  static constexpr int both = 3;
};

// Of Param::coverage: with both values, stock covers the demand of tasks first.
struct Coverage {
  static constexpr int fromStock = 1;
  static constexpr int fromStockToo = 3;
};

// Of Param::coverageOfDemand: coverage entries are written even without that.
inline constexpr int alwaysListCoverage = 2;

struct ShortageRule {
  static constexpr int noted = 0;
  static constexpr int forbidsPeriod = 1;
  static constexpr int waitsForStock = 2;
};

// Of StockInfoColumn::startRule: shortages are allowed from Param::stockRuleStart on.
inline constexpr int shortagesFromStart = 1;

struct LotRounding {
  static constexpr int down = 0;
  static constexpr int up = 1;
  static constexpr int nearest = 2;
};

// Of Param::mode, which numbers the caller's kinds of run. In these, `calendars` stay as they
// are; TaskColumn::end is written; TaskColumn::waiting is the caller's.
inline constexpr int modesThatKeepCalendars[] = {2003, 2004, 2006, 2007, 2009, 2071};
inline constexpr int modesThatWriteEnds[] = {2003, 2004};
inline constexpr int modesThatKeepWaitingFlags[] = {1116, 1118, 2070};

}  // namespace planning

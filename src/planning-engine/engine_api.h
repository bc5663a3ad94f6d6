#pragma once

#include <cstdint>

#include "planning-engine/modes.h"

// The planning engine: a shared library with one function. CALLOMC lays the operations of all
// tasks onto resources whose capacity is given for each period, takes their materials from stock
// and leaves the plan in the arrays that the caller passed in.
//
// Every table is an array of rows. Row 0 is a header; records stand in rows 1 to n, and counts are
// given as n + 1. Numbers in tables of doubles are cut to whole numbers where they serve as row
// numbers, keys, periods or codes. A load is an amount of work in the unit of the caller's choice.

namespace planning {

// Called on the caller's thread while the engine works; `code` is one of Report. Words of a report
// stand in rows[1]; all bookings of a task (Report::taskBookings) in rows[1] and the following, up
// to a row of zeros. The rows belong to the engine. The answer is ignored: to stop the engine, the
// call-back sets params[Param::abort] to 1 while it handles Report::progress.
using ProgressCallback = int32_t (*)(int32_t code, int32_t* const* rows);

// Indices into the parameter block. "On" means 1, "off" any other value.
struct Param {
  enum : int {
    plannedTasks = 1,   // written: tasks planned so far
    taskRows = 4,       // number of tasks + 1
    taskColumns = 5,    // not read, nor are the other widths of rows
    operationRows = 7,  // number of operations + 1
    operationColumns = 8,
    resourceRows = 10,  // number of resources + 1
    resourceRowColumns = 11,
    periods = 13,             // number of periods + 1
    resourceColumns = 14,     // number of columns of `calendars`
    requirementRows = 16,     // number of rows of `mats_reqd`
    requirementColumns = 17,  // number of columns of `mats_reqd`
    reservedRows = 19,        // not read: the size of `reserved_matrix`
    reservedColumns = 20,
    stockPeriods = 22,     // number of periods of `stocks` + 1
    materialColumns = 23,  // number of columns of `stocks`
    linkRows = 25,         // number of links + 1
    linkColumns = 26,
    quantityDivisor = 28,      // divides the quantities of tasks; 0 becomes 1
    materials = 31,            // 1: bookings take materials; above 0: they are reported
    shortageRules = 32,        // above 0: StockInfoColumn says what a shortage does
    divisorTimes = 34,         // on: an operation without loads gets a time per item:
    dividedTime = 35,          //     this one, divided by ResourceColumn::itemDivisor
    unitRule = 37,             // UnitRule
    unitOperation = 38,        // key of the operations that use up units
    chainColumn = 40,          // shared resource: the column of a task's first operation
    chainMode = 41,            // ChainMode
    routeLimit = 42,           // above 3: routes are not told apart
    linkDateRule = 43,         // LinkDateRule
    stored44 = 44,             // not read
    neighbourRule = 46,        // NeighbourRule
    startInUsedPeriods = 47,   // off: an operation starts only in a period without bookings
    setupFactor = 49,          // on: materials of StockMode::byLoad are used during setup only
    lostPeriods = 52,          // periods lost in seven, for dueDateOperation
    stockRuleStart = 53,       // period for StockInfoColumn::startRule
    singleKindPeriods = 55,    // on: a period holds operations of one group only
    kindOperation = 56,        // key of the operations for which that holds; 0: all
    segments = 58,             // above 0: a task is planned from its marked operation on
    segmentOffset = 59,        // periods that this operation starts later
    retryUsed = 60,            // written: copy of `retry`
    retry = 61,                // on: without room, the next resource of the group is tried
    strategy = 62,             // how a resource is selected: Strategy
    thenBackward = 64,         // on: a forward task without room is planned backward
    thenForward = 65,          // on: a backward task without room is planned forward
    postTimes = 67,            // on: the next operation waits for the post time
    frozenStock = 68,          // on: no shortages up to StockInfoColumn::frozenUntil
    workInProcess = 70,        // on: work in process changes the quantity of an operation:
    workInProcessMode = 71,    //     WorkInProcessMode
    interruptions = 73,        // on: periods without room may interrupt an operation,
    longestInterruption = 74,  //     so many, unless it has a number of its own
    longestRest = 75,          // above 0: work that would rest for more periods, since its staff is
                               //     away, begins behind that if there is room for it
    taskOrder = 76,            // 0: by row; 1: by priority; above: nothing is planned
    resourceKinds = 77,        // ResourceKinds
    stockLocations = 79,       // above 0: materials lie at locations that the engine doesn't know
    keepStock = 80,            // on: covering demand leaves the stock as it is
    gapRules = 82,             // on: OperationColumn::longestGap holds;
    largestGap = 83,           //     above 0: this number in its place
    abort = 84,                // set by the call-back to end the run after the current task
    lastTask = 85,             // number of the last task; written when the run is aborted
    leaveOutLinked = 86,       // on: tasks linked to one without a place are left out
    interruptedSetup = 88,     // on: a setup that is interrupted for too long starts anew
    reportPartialCover = 89,   // on: Report::partialCover
    toleranceBefore = 91,      // periods that a task may start too early
    toleranceAfter = 92,       // periods that a task may end too late
    unlimitedTasks = 94,       // for so many tasks, all resources are unlimited
    overlaps = 97,             // on: OperationColumn::overlap holds
    lockMargin = 98,           // periods for lockDistance; 0: the next one's longest interruption
    lockDistance = 100,        // on: no operation ends long before the next one's start lock
    linkOffset = 101,          // periods between linked tasks; 0: they may share one
    freeColumn = 104,          // operations on this resource column may move to another one
    userParameterRows = 106,   // not read: of `ugparams`
    mode = 107,                // the caller's kind of run; see modesThatKeepCalendars
    countUses = 109,           // above 0: uses of resources count; 1: for the routes too
    spreading = 110,           // 1: the load is spread evenly over the operation's own window
    coverLead = 112,           // above 0: shortages are covered by stock so many periods later
    segmentRounding = 113,     // below 2: segmentOffset holds
    loadDone = 115,            // on: work in process is a load, already done
    largestLoadMode = 116,     // LargestLoadMode
    reportMaterials = 118,     // on: Report::material
    reportTogether = 119,      // above 0: Report::taskBookings in place of Report::booking
    reports = 120,             // on: the call-back is called
    warnings = 121,            // above 0: Report::refusal and Report::incomplete
    debugging = 122,           // not read
    loadUnit = 123,            // a whole load, to which shares in percent are rounded; 0: 1
    periodCapacity = 124,      // load that a resource does in a full period
    progressInterval = 125,    // tasks between two reports of progress
    defaultTolerance = 126,    // written: copy of startTolerance
    locks = 127,               // on: start and end locks of operations hold
    startTolerance = 128,      // periods that an operation may start away from its lock
    linkMode = 130,            // LinkMode
    horizon = 131,             // not read: as `periods`
    routes = 133,              // on: a task is planned on one of its routes
    lateSelection = 134,       // above 0: a resource is selected anew when its turn comes
    coverage = 136,            // Coverage
    coverageOfDemand = 137,    // see alwaysListCoverage
    dueDateOperation = 139,    // above 0: operations with this key leave time for the others,
    dueDateLoad = 140,         //     of whose load so much is done in a period
    markedOperation = 142,     // key of the operation for TotalColumn::markedEnd
    leftOutQuantity = 145,     // above 0: tasks that are left out lose their quantity
    segmentCapacity = 146,     // load before the marked operation that is done in a period
    partners = 148,            // Partners
    timedRow = 151,            // number of the operation whose materials go by its whole load
    timedRows = 152,           // above 0: that holds for all operations without a time per item
    count = 153,
  };
};

// Values of Param::strategy and OperationColumn::strategy.
struct Strategy {
  enum : int {
    sequential = 0,
    leastLoaded = 1,
    mostLoaded = 2,
    highestEfficiency = 3,
    leastUsed = 4,
    reschedule = 6,      // Param only: the resource of the operation planned before, else 1
    firstAvailable = 7,  // the one that is done first
    ofTheRun = 100,      // OperationColumn only: the one of Param
  };
};

// Columns of `tasks`.
struct TaskColumn {
  enum : int {
    status = 0,           // written: TaskStatus
    key = 1,              // number of its own row
    quantity = 2,         // items; written: the rounded number
    earliest = 3,         // first and
    latest = 4,           //     last period of the task; links move both. What has to pass before
                          //     its work counts from the first one, even from one before all; 3.5
                          //     is the middle of period 3
    direction = 5,        // TaskDirection
    priority = 6,         // the highest is planned first
    secondRun = 7,        // see secondRunAllowed
    waiting = 8,          // 1: not planned yet
    hadNoPlace = 9,       // 1: in an earlier plan; it takes the place of nobody who had one there;
                          //     see neverPlanned
    note = 10,            // copied into coverage entries
    firstOperation = 11,  // row; 0: the engine looks for it
    coverageKey = 12,     // copied into coverage entries
    material = 14,        // that the task makes; its lot rule rounds the quantity
    demand = 16,          // items asked for
    linkedStart = 17,     // written: linked tasks let it start then, and
    linkedEnd = 18,       //     end then; 3.5 is the middle of period 3, 0 any time
    lateEnd = 19,         // above 0: without room it is planned forward, up to this period
    readyAt = 20,         // period up to which all operations wait that don't overlap, when others
                          //     do so with work that is done
    latestStart = 21,     // above 0: period in which its first operation starts at the latest after
                          //     work that is done. If it can't, lateEnd holds, and this doesn't
    stockHorizon = 22,    // periods after the latest one whose stock may cover the demand
    quantityFactor = 23,  // above 0: the quantity is multiplied by it and rounded
    lotStep = 24,         // the demand that stock leaves is rounded up: to multiples of this,
    smallestLot = 25,     //     to this
    coverFromStock = 26,  // 1: Param::coverage holds for the task
    listCoverage = 27,    // 1: coverage entries are written for the task
    demandTask = 28,      // task whose demand is this one's quantity
    grossDemand = 30,     // written: the demand before stock covered it
    stockLeft = 33,       // written: what is left of the stock
    largestLot = 34,      //     and, at most, to this
    coveredDemand = 42,   // items that are covered already
    end = 44,             // written: the last period, see Param::mode
    shareResource = 78,   // above 0: the operations share a resource (ChainMode)
    linkedOffset = 79,    // written: the part of its first period before the linked task starts
                          //     (with a shared resource)
    linkedOperation = 80,  // written: key of the linked task's first operation
    count = 83,
  };
};

// Values of TaskColumn::status.
struct TaskStatus {
  enum : int {
    open = 0,
    notPlanned = 1,
    notPlannedWithMaterials = 2,
    planned = 3,
    leftOut = 4,  // a task linked to it has no place
  };
};

// Columns of `operations`. The operations of a task stand in consecutive rows.
struct OperationColumn {
  enum : int {
    number = 0,          // of its own row; not read
    task = 1,            // key of its task
    key = 2,             // its own key
    group = 3,           // ResourceColumn::group of the resources that can do it
    resource = 4,        // the one that must do it; 0: the engine selects one
    setupLoad = 5,       // load before the first item
    itemLoad = 6,        // load of an item
    extraLoad = 7,       // load after the last item
    postTime = 8,        // load that passes before the next operation (Param::postTimes)
    itemsPerCycle = 9,   // above 0: items done at once; not 0: no materials are taken
    workInProcess = 10,  // Param::workInProcess
    overlap = 11,        // items of the one before, after which it may start; below 0: at once
    startLock = 12,      // period in which the operation must start (Param::locks)
    route = 13,          // 1 to 99; 0: on every route
    longestInterruption = 14,       // in periods
    longestSetupInterruption = 15,  // in periods (Param::interruptedSetup)
    sameResourceAs = 16,            // operation whose resource this one takes
    bookedColumn = 17,              // written: resource column of the earliest booking
    longestGap = 19,        // so many periods after the last one of the operation before it starts
                            //     at the latest (Param::gapRules); 0: any; see countsForNextGap
    countsUse = 20,         // above 0: see Param::countUses
    startsSegment = 21,     // 1: see Param::segments
    largestLoad = 23,       // in a period; 0: any (Param::largestLoadMode)
    efficiencyRule = 24,    // EfficiencyRule
    smallestCapacity = 25,  // that must be free in a period: percent, or with LargestLoadMode::load
                            //     a load
    formerOfItems = 26,     // 1: formerStart is that of the first item, behind the setup
    bookedResource = 27,    // written: row of the resource
    spreadStart = 27,       // read before: first and
    spreadEnd = 28,         //     last period of the operation (Param::spreading)
    hasBegun = 29,          // 1: it is under way, and its resource is kept for it from the start on
    hasAppointment = 30,    // 1: with what leads to it, it has its turn before others that are not
                            //     under way, and they keep their time (formerStart)
    loadDone = 31,          // of the load, already done
    startOffset = 32,       // periods that pass before it, after the one before it has ended
    spread = 33,            // above 0: a period offers at least an even share of the load
    endLock = 34,           // latest period of an operation that is planned backward; 0: any
    strategy = 35,          // Strategy
    partner = 36,           // Param::partners
    startTolerance = 37,    // above 0 in place of Param::startTolerance; below 0: none
    formerResource = 38,    // that an earlier plan has selected: it is kept as long as the
    formerStart = 39,       //     operation starts in this period, or is better off
    booked = 40,            // written, from here on: 1 when the load is fully booked
    lastColumn = 41,        // resource column of the last booking made
    startedIn = 42,         // period and
    direction = 43,         //     direction of the first booking made
    load = 44,              // load to book
    bookedLoad = 45,        // load booked
    triedPeriod = 47,       // last period booked, even if in vain
    firstPeriod = 48,       // first and
    lastPeriod = 49,  //     last period of the operation, with its post time; without any load
                      //     it comes at the end of the last one, and so before the first
    count = 50,
  };
};

// Columns of `resources`.
struct ResourceColumn {
  enum : int {
    items = 0,        // written: items done by the resource
    key = 1,          // number of its own row; not read
    group = 2,        // resources of a group stand in for each other
    kind = 3,         // ResourceKind
    rate = 4,         // multiplies the load when OperationColumn::itemsPerCycle is set
    efficiency = 5,   // percent; 0 means 100
    column = 6,       // in `calendars`
    itemDivisor = 7,  // Param::divisorTimes
    units = 8,        // left of the resource (Param::unitRule)
    usesPool = 9,     // above 0: capacity comes from the resource with this pool key
    pool = 15,        // its own pool key
    location = 16,    // of its materials; not read
    count = 17,
  };
};

// Values of ResourceColumn::kind.
struct ResourceKind {
  enum : int {
    limited = 1,
    unmeasured = 2,  // limited, but operations have no load on it
    unlimited = 3,   // bookings leave the capacity as it is
  };
};

// Columns of `results` from row 1 on: the operations of planned tasks, in the order of planning.
// The first 30 columns belong to the engine.
struct ResultColumn {
  enum : int {
    task = 1,
    operation = 2,  // key
    resource = 3,   // row
    kind = 4,
    load = 5,
    postTime = 6,
    earliest = 7,
    latest = 8,
    direction = 9,
    firstColumn = 10,  // resource column and
    firstPeriod = 11,  //     period of the earliest booking
    lastColumn = 12,   // the same of the latest one
    lastPeriod = 13,
    selectedColumn = 14,  // 0: the caller chose the resource
    bookedLoad = 15,
    bookedPostTime = 16,
    operations = 17,  // of the task
    resourceColumns = 18,
    operationRow = 19,
    efficiency = 20,
    missingLoad = 21,
    firstOffset = 26,  // load that fits into the first period before the start
    lastOffset = 27,   // load that fits into the last period before the end
    count = 30,
  };
};

// Columns of row 0 of `results`: sums over all planned operations.
struct TotalColumn {
  enum : int {
    bookedLoad = 1,
    spans = 2,    // periods between first and last booking
    late = 3,     // periods behind the latest one of the task
    early = 4,    // periods before the earliest one
    reserve = 5,  // periods left up to the latest one
    load = 6,
    operations = 10,  // that the engine looked at, planned or not
    started = 11,     // 1
    rows = 20,        // result rows
    markedEnd = 28,   // Param::markedOperation
  };
};

// Columns of `links`. A row without a predecessor ends the table.
struct LinkColumn {
  enum : int {
    predecessor = 1,
    successor = 3,
    lag = 5,
    type = 6,
    // Between two tasks that share the operations of one, as the columns of the successor's first
    // operation are within a task:
    overlap = 7,     // above 0: it gets its last items from the predecessor; below 0: it doesn't;
                     //     0: it starts after that. `type` tells where
    longestGap = 8,  // in periods; 0: any
    count = 30
  };
};

// Values of LinkColumn::type; all others mean that the successor follows the predecessor's end.
struct LinkType {
  enum : int {
    startToStart = 1,
    lag = 5,      // periods between end and start, and one more where linked tasks share none;
                  //     below 0: the successor starts earlier
    overlap = 6,  // load of the last operation after which the successor may start
  };
};

// Row 0 of `stocks`: where a booking finds the material.
struct StockMode {
  enum : int {
    byTime = 0,           // in its period; the quantity goes by the time on the resource: staff
    byLoad = 100000,      // in its period; the quantity goes by load, not by items
    samePeriod = 200000,  // in its period
    // other n: in its period and the n periods before it
  };
};

// Columns of `stockinfos`, one row for each material.
struct StockInfoColumn {
  enum : int {
    frozenUntil = 1,      // Param::frozenStock: the last period in which shortages are forbidden
    roundedQuantity = 2,  // written, in row 0: the last quantity that was rounded
    shortageRule = 6,     // ShortageRule
    startRule = 7,        // see shortagesFromStart
    perishing = 8,        // not read: percent that is lost after each period; 100 for work
    lotStep = 12,         // quantities are rounded to multiples of it, up to 1
    lotRounding = 13,     // LotRounding
    coverLotStep = 14,    // in place of TaskColumn::lotStep, smallestLot
    coverSmallestLot = 15,
    coverLargestLot = 16,  //     and largestLot
    coverFrom = 18,        // first period whose stock covers shortages
    restsWithout = 19,     // 1: in a period that never had any, the operation rests
    helper = 20,  // above 0: this resource (row) helps for as long as the work takes. A full
                  //     period of it needs the quantity per item. `stocks` are not read
    count = 27,
  };
};

// With Param::coverage or coverageOfDemand, `coverage_list` needs so many rows.
inline constexpr int coverageRows = 99'999;
inline constexpr int controlBlockWords = 2601;

// Columns of `coverage_list`; row 0 holds the number of entries in column 0.
struct CoverageColumn {
  enum : int {
    task = 1,
    taskKey = 2,  // TaskColumn::coverageKey
    kind = 3,     // 1: demand; 2: cover; 3: demand that was covered
    material = 4,
    quantity = 5,
    period = 6,
    coveringTask = 7,  // 0: stock
    coverKind = 8,     // 4: stock; 5: what another task makes beyond its demand
    sameQuantity = 9,
    number = 10,
    distance = 11,  // periods up to the latest one of the task
    taskNote = 13,  // TaskColumn::note
    count = 14,
  };
};

// Reports through the call-back, and what stands in the words of each row.
struct Report {
  enum : int {
    progress = 1,       // 1 task number in the run, 2 tasks planned, 3 interval, 4 status of the
                        //     next task, 5 its row, 6 its priority
    booking = 2,        // 1 task, 2 resource column, 3 period, 4 operation key, 5 load x 10000,
                        //     6 operation row; a large load takes several reports
    material = 3,       // 1 task, 2 operation row, 3 material, 4 period, x 1000: 5 shortage, 6 what
                        //     is left of it, 7 what later stock covers, 8 quantity taken; 9 pool
                        //     key, 10 location, 11 period of the booking; may take several reports
    refusal = 4,        // 1 task, 2 operation number, 3 operation row, 4 load, 5 period, 6 load
                        //     booked, 7 reason, 8 resource row, 9 material that was missing:
                        //     a period that was refused
    incomplete = 5,     // the same words: an operation without a place
    partialCover = 16,  // 1 task, 2 operation row, 3 material, 4 covering period, x 1000:
                        //     5 shortage, 7 stock of that period; 9 pool key, 10 location
    taskBookings = 21,  // rows as for a booking, all of a task
  };
};

// Why a period was refused.
struct Reason {
  enum : int {
    none = 0,
    endOfPeriods = 1,
    aboveFullPeriod = 2,
    neighbourOrder = 3,   // the operations of a task would change places
    neighbourPeriod = 4,  // the neighbour starts in the same period
    taskWindow = 6,       // too early or too late for the task, with its waiting times
    noCapacity = 10,
    otherKind = 14,  // the period holds operations of another group
    usedPeriod = 15,
    interrupted = 16,
    startLock = 17,
    gap = 18,
    noMaterial = 20,
    lockDistance = 33,
    dueDate = 40,  // no time is left for the other operations
    incomplete = 41,
    smallestCapacity = 42,
    tooManyBookings = 46,
  };
};

}  // namespace planning

extern "C" {

// Plans all tasks in one go. `ugparams`, `reserved_matrix` and `reserved_count` are not read. The
// answer has no meaning: the outcome stands in TaskColumn::status and in the other written columns.
// No exception leaves the function; one that the call-back throws ends the run as an abort does.
[[gnu::visibility("default")]] int32_t CALLOMC(
    double* params, double** ugparams, int32_t* control_block, double** tasks, int32_t** operations,
    int32_t** resources, float** calendars, double** results, double** mats_reqd,
    int32_t** reserved_matrix, double** stocks, int32_t** links, intptr_t reserved_count,
    double** stockinfos, double** coverage_list, planning::ProgressCallback progress_callback);

// "7.3.47.0": the version tells callers how wide the rows are.
[[gnu::visibility("default")]] extern const char tarvusFileVersion[];

// 1. Engines without it plan no work that has begun, though their versions may be the same: they
// take TaskColumn::lateEnd for something else, and only whole periods from 1 on in
// TaskColumn::earliest.
[[gnu::visibility("default")]] extern const int32_t tarvusPlansProgress;
}

#pragma once

#include <cmath>
#include <cstdint>
#include <deque>
#include <limits>
#include <span>
#include <unordered_map>
#include <vector>

#include "planning-engine/data/journal.h"
#include "planning-engine/data/ledger.h"
#include "planning-engine/data/reports.h"
#include "planning-engine/data/row_index.h"
#include "planning-engine/engine_api.h"
#include "planning-engine/numbers.h"

namespace planning {

// A point in time, counted in periods: 3 is the start of period 3. At 3.5 a resource has done half
// of what it can do in that period, however much that is.
using Time = double;

// When a resource that can do `whole` in the period has done `load` of it.
Time timeIn(int period, double load, double whole);

// One operation of the task being planned.
struct PlanRow {
  // What has to be done.
  const int32_t* operation = nullptr;  // the caller's columns, and
  int operationRow = 0;                //     their row
  int number = 0;                      // in the task, from 1
  double setupLoad = 0;
  double itemLoad = 0;
  double extraLoad = 0;
  double items = 0;       // still to do
  bool hasLoad = true;    // off: work in process leaves nothing to do
  bool isMoment = false;  // it never had a load: it takes no time, and needs no resource
  double loadDone = 0;    // already, of the load on the resource
  double overlap = 0;     // items of the operation before, after which this one may start;
                          //     below 0: it starts with that one
  int startLock = 0;      // period in which it must start; 0: any; below 0: one ahead of all

  // Where it is done.
  std::span<const int32_t> choices;  // the resources of its group

  int strategy = 0;        // Strategy by which the engine selects one, and
  int resource = 0;        // its row; 0: none
  bool selected = false;   // by the engine
  int selectedColumn = 0;  // of the resource, when selected
  int soonestEnd = 0;      // with Strategy::firstAvailable: the period in which the selected one is
                           //     done with it, unless more than its capacity holds the work up
  double itemTime = 0;     // load of an item, by which materials are taken
  double load = 0;         // to book on the resource

  // When it may be done.
  int earliest = 0;
  int latest = 0;
  int reach = 0;  // period up to which it has to last at least, so that the row placed next can
                  // follow soon enough; 0: any

  // What is booked.
  Ledger::Mark mark;      // what the rows placed before it have
  int kind = 0;           // ResourceKind that the search went by
  double booked = 0;      // load
  double itemsTaken = 0;  // items whose materials are taken
  Time start = 0;         // 0: it has no place
  Time end = 0;

  // What was tried last, even if it was undone.
  int startedIn = 0;  // period of the first booking, and
  int direction = 0;  //     its direction
  int triedPeriod = 0;
  int triedColumn = 0;

  bool mayChange() const { return selected && choices.size() > 1; }  // to another resource
  bool isBooked() const { return booked > 0; }
  bool hasPlace() const { return start > 0; }
  bool isComplete() const {  // nothing is left to book
    return isMoment ? hasPlace() : load - booked < loadTolerance;
  }

  // Only with a place. A moment comes at the end of the last period, and so before the first.
  int firstPeriod() const { return toInt(start == end ? std::ceil(end) : start); }
  int lastPeriod() const { return toInt(std::ceil(end)) - 1; }
};

// What holds for a task that shares the operations of one with the task before it.
struct Continuation {
  Time earliestEnd = 0;                               // of its first operation, and
  int latestStart = std::numeric_limits<int>::max();  //     the period of that
  Time readyAt =
      0;  // of the task before, with its post time, where that operation overlaps with it
};

// The task being planned.
struct TaskPlan {
  int task = 0;               // row
  double* columns = nullptr;  // the caller's
  int number = 0;             // of the task in the run, from 1
  bool forward = true;        // direction of planning
  bool keepsTime = false;     // its operations start no sooner than in an earlier plan
  bool goesByLock = false;    // those before the first locked one end just in time for that
  int earliest = 0;           // period of the task; 0 and less: it could have started before
  int latest = 0;             // period of the task
  double surplus = 0;         // items beyond the demand, when stock covers demand
  bool isCovered = false;     // as a whole: there is nothing to plan

  // Period in which it has to go on after work that is done.
  int latestStart = std::numeric_limits<int>::max();

  // Where linked tasks let it start, and end.
  Time linkedStart = -std::numeric_limits<Time>::infinity();
  Time linkedEnd = std::numeric_limits<Time>::infinity();
  Continuation continuation = {};

  std::vector<PlanRow> rows;
  int segment = 1;      // number of the row that is placed first; those before it follow backward
  int segmentLead = 0;  // periods that those rows will take

  PlanRow* row(int number) {  // null when there is none
    const bool exists = number >= 1 && number <= std::ssize(rows);
    return exists ? &rows[static_cast<std::size_t>(number - 1)] : nullptr;
  }
};

// What a planned task makes beyond its own demand.
struct Receipt {
  int task;
  int material;
  int period;
  double quantity;
};

// By the caller's columns of a task.
bool goesBackward(const double* task);
int statusOf(const double* task);

// One call: the caller's arrays, and what the engine keeps beside them.
struct Engine {
  Engine(double* params, double** tasks, int32_t** operations, int32_t** resources,
         float** calendars, double** results, double** mats_reqd, double** stocks, int32_t** links,
         double** stockinfos, double** coverage_list, ProgressCallback callback);

  bool on(int param) const { return params[param] == 1; }
  int efficiency(int resource) const {  // in percent
    const int percent = resources[resource][ResourceColumn::efficiency];
    return percent > 0 ? percent : 100;
  }
  bool hasCapacity(int resource) const {  // whether it has a column in `calendars`
    const int column = resources[resource][ResourceColumn::column];
    return column > 0 && column < columns;
  }

  // Adds to the load that strategies compare.
  void addLoad(int column, double load);

  // While the journal is open, all that was written, booked and reported since a mark can be taken
  // back.
  struct Mark {
    Journal::Mark written;
    Ledger::Mark booked;
    Reports::Mark reported;
    std::size_t receipts;
  };
  Mark mark() const { return {journal.mark(), ledger.mark(), reports.mark(), receipts.size()}; }
  void rewindTo(const Mark& mark);

  double* const params;
  double** const tasks;
  int32_t** const operations;
  int32_t** const resources;
  float** const calendars;
  double** const results;
  double** const mats_reqd;
  double** const stocks;
  int32_t** const links;
  double** const stockinfos;
  double** const coverage_list;

  // Numbers of rows and columns: valid indices are smaller.
  const int taskRows;
  const int operationRows;
  const int resourceRows;
  const int periods;
  const int columns;  // of resources
  const int materials;
  const int stockPeriods;
  const double fullPeriod;  // load that a resource does in one

  const bool sendsReports;
  bool sendsWarnings;
  Reports reports;

  const RowIndex operationsOfTask;
  const RowIndex resourcesOfGroup;
  const RowIndex linksFrom;      // by predecessor
  const RowIndex linksTo;        // by successor
  std::vector<Time> latestEnds;  // by links: where a planned successor lets its predecessor end

  Capacity capacity;
  Ledger ledger;
  Journal journal;                  // of all that planning a task writes, beside the ledger
  std::vector<double> columnLoads;  // booked in this run; row 0 of `calendars` gets them at its end
  std::vector<int> columnUses;      // planned operations (Param::countUses)
  std::vector<char> tried;          // resources without room for the current operation
  std::vector<std::vector<int32_t>> periodGroups;       // by period and column (singleKindPeriods)
  std::deque<Receipt> receipts;                         // the journal notes what is used of them
  std::unordered_map<int, Continuation> continuations;  // by task
  std::vector<char> keepsTime;                          // by task: see appointments.h
  bool reschedules = false;                             // Strategy::reschedule
};

// What happens while it lives isn't told, and is taken back in the end, unless it is kept. Within
// another trial, that goes for this part of it.
class Trial {
 public:
  explicit Trial(Engine& engine);
  ~Trial();
  Trial(const Trial&) = delete;
  Trial& operator=(const Trial&) = delete;

  const Engine::Mark& start() const { return start_; }
  // All is final, and told now. Only for one that isn't a part of another.
  void keep();

 private:
  Engine& engine_;
  const bool isPart_;
  const Engine::Mark start_;
  bool isKept_ = false;
};

}  // namespace planning

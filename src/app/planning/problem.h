#pragma once

#include <list>
#include <optional>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "app/planning/names.h"

// What is to be planned, as it was read from the records. `columns` is the row that the engine will
// get, but for the numbers of other rows.
namespace app::RyResourceScheduler {

// What has a column in `calendars` or in `stocks`.
struct Resource {
  Watched<RyNode> record = {};  // none for the two that only keep time
  int type = 0;
  Text name = {};
  int worker = 0;       // column of the capacity that a material is: a person who helps others
  bool isUsed = false;  // the following are looked up only for those that are

  Watched<RyCalendar> calendar = {};
  Text histogram = {};  // with its input curve
  Text curve = {};
  bool hasHistogram = false;
  bool hasCurve = false;
  double highestCapacity = 0;  // of the curve, in base time units for each step
};

// Resources that stand in for each other; most have one member. Its number is its place, from 1.
struct ResourceGroup {
  Watched<RyNode> record = {};  // of a group that members name
  Text key = {};                // the members as nodes name them: "M1", or ",M1,M2"
  std::vector<int> columns = {};
};

// Where tables are used, the first two columns of `calendars` belong to resources without limits.
// Operations without any load happen on the first, supplement times pass on the second.
struct Timekeeper {
  int row;  // and column
  int group;
};
inline constexpr Timekeeper kInstants{1, INT32_MAX - 1};
inline constexpr Timekeeper kSupplements{2, INT32_MAX};

// The group without members, of what nobody can do.
inline constexpr int kNobody = INT32_MAX - 2;

// Of OperationColumn::longestGap while it is read.
inline constexpr int32_t kAnySupplement = INT32_MAX;

struct Requirement {
  int material;  // column
  double perItem;
};

// In the field for the status, which the next run reads.
enum class OperationStatus {
  booked = 0,
  notNeeded = 1,  // it is done, or a phase, or its task is planned on another route
  notPlanned = 1000,
  foundNoRoom = 1001,  // or is one too many for its task
};

// What is under way or done has happened before the planning starts.
enum class Progress { open, underWay, done };

// Between two of its operations, a task is open again.
Progress progressOfAll(const auto& operations, auto progressOf) {
  const auto is = [](Progress wanted) { return [=](Progress each) { return each == wanted; }; };
  if (std::ranges::any_of(operations, is(Progress::underWay), progressOf))
    return Progress::underWay;
  const bool areDone = std::ranges::all_of(operations, is(Progress::done), progressOf);
  return areDone && !operations.empty() ? Progress::done : Progress::open;
}

struct Task;

struct Operation {
  Watched<RyNode> record;
  Task* task = nullptr;
  std::vector<int32_t> columns = {};
  std::vector<Requirement> requirements = {};
  int group = 0;  // 0: none

  // The order within a task.
  int sequence = 0;
  Text route = {};
  int routeNumber = 0;  // from 1 in each task; 0: it is done on every route
  int serial = 0;

  Progress progress = Progress::open;
  Text formerResource = {};             // the name of the one that an earlier run has chosen
  std::optional<int> formerStart = {};  // the step that it has planned for one that is open
  // Of one that is done, as if there were no load after its items: others need not wait for it from
  // `readyAt` on, in steps: 3.5 is the middle of step 3. The next one of its job has to start up to
  // the step `latestNext`.
  uint32_t itemsEnd = 0;
  std::optional<double> readyAt = {};
  std::optional<int> latestNext = {};
  int stepsTaken = 0;  // from its start to its end; 0 when that isn't known

  bool isInstant = false;      // it has no load, and takes no time
  bool isRefused = false;      // its load is negative
  int32_t supplementLoad = 0;  // above 0: a second row behind its own waits that long; the
                               // multiplier is the load of a step
  bool hasSupplement = false;  // also when it is done

  Watched<RyNode> assignment = {};  // that names its timing resource
  bool isAssignedToGroup = false;

  int row = 0;

  auto place() const { return std::tuple(sequence, routeNumber, serial); }  // in its task
  // Whether it may start before the end of the one before it.
  bool overlapsWith(const Operation& before) const;
};

// The record of a task. It has one Task, or one for each of its operations, first to last. What is
// under way is a Task of its own, ahead of the others: only that goes on before all else.
struct Job {
  Watched<RyNode> record;      // none for a milestone that joins the tasks of phases
  Watched<RyNode> phase = {};  // for whose tasks such a one stands
  std::vector<Task*> tasks = {};
  int serial = 0;

  bool hasBegun() const;
};

// What is known of when a task may start, in steps. They may lie before today.
struct StartFacts {
  // Work that is done. From that time on, the task needn't wait for it.
  struct Done {
    const Operation* work;
    double readyAt;
    bool overlaps;  // the two do; then only those of its operations wait that don't
  };
  std::optional<double> release = {};
  std::vector<Done> done = {};
  const Operation* hurriesAfter = nullptr;  // one that is done, and has a `latestNext`
  bool startsWithToday = false;       // it overlaps with what goes on today
  std::optional<double> former = {};  // in an earlier plan, with what has to pass before its work
};

struct Task {
  Job* job = nullptr;
  int place = 0;  // in the job
  std::vector<double> columns = {};
  std::list<Operation> operations = {};
  int row = 0;
  bool goesOn = false;                                  // it is under way, and waits for nobody
  bool wentBackward = false;                            // before it was
  uint32_t due = std::numeric_limits<uint32_t>::max();  // the date, also one before today

  StartFacts start = {};

  bool goesBackward() const {
    return columns[TaskColumn::direction] == TaskDirection::asLateAsPossible;
  }
  // Also when it is under way.
  bool isJustInTime() const { return goesBackward() || wentBackward; }
  Progress progress() const { return progressOfAll(operations, &Operation::progress); }
  const Operation* firstOpen() const;  // null without one
  // The operation is done, and lets it start so many steps later.
  void startAfter(const Operation& work, int lag, bool overlaps) {
    if (work.readyAt) start.done.push_back({&work, *work.readyAt + lag, overlaps});
  }
};

// Where it waits for all items of the one before, it comes after that.
inline bool Operation::overlapsWith(const Operation& before) const {
  const int items = columns[OperationColumn::overlap];
  const bool waitsForAll = items >= before.task->columns[TaskColumn::quantity] &&
                           before.columns[OperationColumn::extraLoad] == 0;
  return items != 0 && !waitsForAll && !before.isInstant && !before.hasSupplement;
}

inline bool Job::hasBegun() const {
  return std::ranges::any_of(tasks, [](const Task* task) {
    return std::ranges::any_of(task->operations, [](const Operation& operation) {
      return operation.progress != Progress::open;
    });
  });
}

struct Link {
  Watched<RyNode> record;  // none between the tasks of one job
  Task* predecessor;
  Task* successor;
  int32_t lag = 0;
  int type = 0;            // planning::LinkType
  int32_t overlap = 0;     // planning::LinkColumn::overlap, and
  int32_t longestGap = 0;  //     longestGap
  bool isSettled = false;  // by what has happened: it only counts for the order of the planning

  // Where it names operations, and not their tasks.
  const Operation* before = nullptr;
  const Operation* after = nullptr;
};

// Every record of the table of operations gets a status, whether it can be planned or not.
struct OperationRecord {
  Watched<RyNode> record;
  const Operation* operation = nullptr;
  const Task* task = nullptr;  // also without an operation, where it names one
  bool exceedsTask = false;    // that has too many operations
  bool isNeeded = true;        // off: it is a phase, or its task has begun on another route
};

struct Problem {
  std::list<Job> jobs;      // in the order of their table
  std::list<Task> tasks;    // in the end, in that of their rows
  std::vector<Link> links;  // those that are settled come last
  std::vector<OperationRecord> operationRecords;

  // By their columns, from 1.
  std::vector<Resource> capacities;
  std::vector<Resource> materials;
  std::vector<ResourceGroup> groups;
  std::vector<std::vector<int32_t>> resourceRows;

  // Only up to the first handler: a record that goes may leave its address to another.
  std::unordered_map<const RyNode*, Job*> jobOfRecord;
  std::unordered_map<const RyNode*, Operation*> operationOfRecord;

  // The assignments that the application has made, and those that an earlier run has, with the
  // records of their operations.
  struct EarlierResult {
    Watched<RyNode> assignment;
    const Operation* operation;  // null for one that has no row in this run
  };
  std::vector<Watched<RyNode>> givenAssignments;
  std::vector<EarlierResult> earlierResults;

  const Resource& resourceOf(int column) const { return capacities.at(column - 1); }
  const Resource& material(int column) const { return materials.at(column - 1); }
};

// The value of a key; null without one.
template <class Map>
auto lookUp(const Map& map, const typename Map::key_type& key) -> typename Map::mapped_type {
  const auto found = map.find(key);
  return found == map.end() ? typename Map::mapped_type{} : found->second;
}

}  // namespace app::RyResourceScheduler

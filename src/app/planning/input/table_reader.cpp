/*
 * Builds a problem from the tables of tasks, operations and assignments, in passes that need each
 * other's results. First each operation is met once and gets its task record, progress and timing
 * assignment. Then those of one task record become a job with one or more tasks, and only after
 * that can operations be added to these tasks, and materials to the operations. All passes share
 * the list of met operations. What can't be planned stays in it, so that the last pass can tell
 * why.
 */
#include <array>
#include <ranges>

#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/planning/input/assignments.h"
#include "app/planning/input/reading.h"
#include "app/planning/input/rows.h"
#include "app/planning/input/table_resources.h"

namespace app::RyResourceScheduler {
namespace {

constexpr std::size_t kMostOperations = 100;  // of one task

class TableReader {
 public:
  TableReader(Context& context, Problem& problem)
      : context_(context),
        problem_(problem),
        resources_(context, problem),
        assignments_(readAssignments(context)) {
    // Has to happen before the first pass, since each pass asks which assignments are results.
    if (!context.has(Field::assignmentIsResult)) findUnmarkedResults();
  }

  void read();

 private:
  // An operation, with what its assignments say.
  struct Assigned {
    RyNode* record;
    RyNode* taskRecord;  // null: it cannot be planned
    int sequence;
    int serial;  // in the order in which assignments name them first
    Text route;
    const Assignment* timing = nullptr;  // likewise, if it has a load
    Progress progress = Progress::open;
    bool isLeft = false;   // its task has begun on another route
    Task* task = nullptr;  // null: that has too many operations

    // One without a route comes before later ones on any route, but one on a route only before
    // those on the same. So 10 on "A" comes before 20 on "A", but not before 20 on "B" or 20
    // without a route.
    bool comesBefore(const Assigned& other) const {
      return std::pair(sequence, serial) < std::pair(other.sequence, other.serial) &&
             (route.empty() || route == other.route);
    }
  };

  using Operations = std::vector<Assigned*>;

  void findUnmarkedResults();
  Assigned& meetOperation(RyNode& record);
  void warnOfMissingTask(RyNode& operation);
  void meetOperations();
  void addJobs();
  void addJob(RyNode& record, Operations operations);
  void openWhatWasMissed(const Operations& operations) const;
  void leaveOtherRoutes(Operations& operations) const;
  std::vector<Operations> tasksOf(Operations operations) const;
  void addOperations();
  void addOperation(const Assigned& assigned);
  Timing timingOf(const Assignment& assignment);
  void addRequirements();
  void listRecords();

  RyNode* findTaskRecord(RyNode& operation) const;
  bool isTiming(const Assignment& assignment) const;
  const Assigned* checkAssignment(const Assignment& assignment);
  double quantityMultiplierOf(const Assignment& assignment) const;
  double consumptionOf(const Assignment& assignment);

  Context& context_;
  Problem& problem_;
  TableResources resources_;
  // Stays as it is once the passes begin, since timing points into it.
  std::vector<Assignment> assignments_;
  // A list, because the map and the operations of each task keep pointers to its elements while it
  // grows.
  std::list<Assigned> assigned_;
  std::unordered_map<const RyNode*, Assigned*> assignedOfRecord_;
};

void TableReader::read() {
  meetOperations();
  addJobs();
  if (assignments_.empty()) context_.warnings.add(Warning::noAssignments);
  addOperations();
  addRequirements();
  listRecords();
}

RyNode* TableReader::findTaskRecord(RyNode& operation) const {
  // Without a field for the task, each operation is its own task.
  if (!context_.has(Field::operationTask)) return &operation;
  return context_.tables.tasks->getDataRecordByIDString(
      context_.fieldsOf(operation).text(Field::operationTask));
}

bool TableReader::isTiming(const Assignment& assignment) const {
  return assignment.type && context_.kindOf(*assignment.type) == ResSchedResourceType::timing;
}

// A run assigns the member of a group after the group itself. One that comes first is a choice of
// the application.
void TableReader::findUnmarkedResults() {
  std::unordered_map<const RyNode*, const RyNode*> firstResources;  // by their operations
  for (Assignment& each : assignments_) {
    if (!each.operation || !each.resource || !isTiming(each)) continue;
    // The first timing resource of an operation stays in the map, and each later one is compared
    // with it. If "G" comes first and then its member "M1", the second is a result. This relies on
    // the order in which the assignments were read.
    const RyNode& first = *firstResources.try_emplace(each.operation, each.resource).first->second;
    each.isResult = resources_.isMember(*each.resource, first);
  }
}

TableReader::Assigned& TableReader::meetOperation(RyNode& record) {
  // A reference to the map's entry, so that a new one is filled in place and the next call finds
  // it.
  Assigned*& assigned = assignedOfRecord_[&record];
  if (!assigned) {
    RyNode* const task = findTaskRecord(record);
    const Fields fields = context_.fieldsOf(record);
    // The serial is the size before the append, so that serials count from 0 in the order of
    // meeting.
    assigned = &assigned_.emplace_back(
        Assigned{&record, task, fields.integer(Field::operationSequenceNumber),
                 static_cast<int>(assigned_.size()), fields.text(Field::operationRoute)});
    // Without a task the progress stays open, since the quantity to measure it by is missing.
    if (task) assigned->progress = progressOf(context_, fields, context_.fieldsOf(*task));
  }
  return *assigned;
}

void TableReader::warnOfMissingTask(RyNode& operation) {
  const bool namesTask = !context_.fieldsOf(operation).text(Field::operationTask).empty();
  context_.warnings.add(namesTask ? Warning::operationTaskNotFound : Warning::operationWithoutTask,
                        &operation);
}

void TableReader::meetOperations() {
  for (const Assignment& assignment : assignments_) {
    if (assignment.isResult || !assignment.operation) continue;
    // Tells whether this assignment is the first to name the operation, so that a missing task is
    // warned of once and not for each assignment.
    const std::size_t known = assigned_.size();
    Assigned& assigned = meetOperation(*assignment.operation);
    if (!assigned.taskRecord && assigned_.size() > known) warnOfMissingTask(*assigned.record);
    if (!assigned.taskRecord || !assignment.resource || !isTiming(assignment)) continue;
    // The first timing assignment wins. A later one only causes a warning, and addOperations
    // passes it over.
    if (assigned.timing) {
      context_.warnings.add(Warning::secondTimingResource, assignment.record);
    } else {
      assigned.timing = &assignment;
    }
  }
  // Those that no assignment names come last and get the highest serials. They can't be left out,
  // as listRecords expects each record of this table to be known.
  for (RyNode* const record : recordsOf(context_.tables.operations)) meetOperation(*record);
}

void TableReader::addJobs() {
  std::unordered_map<const RyNode*, Operations> operationsOfTask;
  for (Assigned& assigned : assigned_) {
    if (assigned.taskRecord) operationsOfTask[assigned.taskRecord].push_back(&assigned);
  }
  // Goes through the table and not through the map, whose order is arbitrary. A task without
  // operations gets no job.
  for (RyNode* const record : recordsOf(context_.tables.tasks)) {
    if (const auto found = operationsOfTask.find(record); found != operationsOfTask.end()) {
      addJob(*record, std::move(found->second));
    }
  }
}

// A locked start that has passed was missed if its order wasn't ready for it, and nobody reports
// that the work has begun.
void TableReader::openWhatWasMissed(const Operations& operations) const {
  // Without this field nobody could report a start, so that a passed lock is all there is to go
  // by.
  if (!context_.has(Field::operationWorkInProcess)) return;
  for (Assigned* const each : operations) {
    if (each->progress != Progress::underWay) continue;
    const Fields fields = context_.fieldsOf(*each->record);
    const Fields task = context_.fieldsOf(*each->taskRecord);
    const bool isReported = reportedProgress(context_, fields, task) != Progress::open;
    const bool mayOverlap = fields.integer(Field::operationOverlapQuantity) != 0;
    // Open and under way both count as missing here, so the answer doesn't depend on which
    // operations the loop has already opened.
    const auto isMissing = [&](const Assigned* other) {
      return other->progress != Progress::done && other->comesBefore(*each);
    };
    if (!isReported && !mayOverlap && std::ranges::any_of(operations, isMissing))
      each->progress = Progress::open;
  }
}

// What is under way goes on, and so does its route.
void TableReader::leaveOtherRoutes(Operations& operations) const {
  // The operations are still in the order of their serials. If several routes have begun, the
  // first one found is kept.
  const auto begun = std::ranges::find_if(operations, [](const Assigned* each) {
    return each->progress != Progress::open && !each->route.empty();
  });
  if (begun == operations.end()) return;
  std::erase_if(operations, [route = (*begun)->route](Assigned* each) {
    // Assigns and tests at once: listRecords needs the mark to tell these from operations that a
    // task has no room for.
    return each->isLeft = !each->route.empty() && each->route != route;
  });
}

// What is under way goes on ahead of its job, and so does all up to its last lock: the rest has its
// turn as if that were another job. So has what is still open before the first that is under way:
// perhaps it is only not reported. Operations on different routes have to stay together.
std::vector<TableReader::Operations> TableReader::tasksOf(Operations operations) const {
  // Stable, so that operations with the same sequence number stay in the order of their serials.
  std::ranges::stable_sort(operations, {}, &Assigned::sequence);
  std::vector<Operations> tasks;
  if (context_.hasTaskPerOperation()) {
    for (Assigned* const operation : operations) tasks.push_back({operation});
    return tasks;
  }
  const auto hasLock = [&](const Assigned* each) {
    return each->progress == Progress::open &&
           context_.fieldsOf(*each->record).date(Field::operationStartLock) != 0;
  };
  const auto hasRoute = [](const Assigned* each) { return !each->route.empty(); };
  // The base of the reverse iterator is the place behind the last lock, or the beginning if there
  // is none. With any route in the job it is the beginning too, so that no lock can part the
  // operations.
  const auto afterLocks =
      std::ranges::any_of(operations, hasRoute)
          ? operations.begin()
          : std::ranges::find_if(operations | std::views::reverse, hasLock).base();
  const auto goesOn = [&](const Assigned* each) {
    return context_.time.startsToday() && each->progress == Progress::underWay;
  };
  const auto begun = std::ranges::find_if(operations, goesOn);
  std::array<Operations, 4> parts;
  for (auto each = operations.begin(); each != operations.end(); ++each) {
    const bool isOvertaken =
        begun != operations.end() && each < begun && (*each)->progress == Progress::open;
    // Take A done, B open, C under way, D open with a lock and E open. B is overtaken and goes to
    // part 0, C to 1, A and D to 2, and E to 3, which makes four tasks: B, C, A with D, and E.
    parts[goesOn(*each) ? 1 : isOvertaken ? 0 : each < afterLocks ? 2 : 3].push_back(*each);
  }
  const auto hasWork = [](const Assigned* each) { return each->progress != Progress::done; };
  for (const Operations& part : parts) {
    if (part.empty()) continue;
    // A part with nothing left to do needs no turn of its own and joins the task before it. The
    // very first part opens a task in any case, so that back() has something to answer.
    if (tasks.empty() || std::ranges::any_of(part, hasWork)) tasks.emplace_back();
    tasks.back().insert(tasks.back().end(), part.begin(), part.end());
  }
  return tasks;
}

void TableReader::addJob(RyNode& record, Operations operations) {
  openWhatWasMissed(operations);
  leaveOtherRoutes(operations);
  // Read before the operations are moved away and sorted, so it is the lowest serial of those that
  // remain. One does remain, since leaveOtherRoutes keeps the one that has begun.
  const int serial = operations.front()->serial;
  // Cut before the sort, so that those with the highest serials go, whatever their sequence
  // numbers. Their task stays null, and listRecords marks them as too many.
  if (!context_.hasTaskPerOperation() && operations.size() > kMostOperations)
    operations.resize(kMostOperations);

  const std::vector<Operations> tasks = tasksOf(std::move(operations));
  JobParts parts;
  for (const Operations& task : tasks) {
    parts.tasks.push_back(progressOfAll(task, &Assigned::progress));
    for (const Assigned* const each : task)
      parts.hasBegun = parts.hasBegun || each->progress != Progress::open;
  }
  const Job& job = RyResourceScheduler::addJob(context_, problem_, record, serial, parts);
  // The job gets one task for each entry of parts, in the same order, so that the place ties them
  // together.
  for (std::size_t place = 0; place < tasks.size(); ++place) {
    for (Assigned* const each : tasks[place]) each->task = job.tasks[place];
  }
}

// Null, after a warning, for one that leads nowhere.
const TableReader::Assigned* TableReader::checkAssignment(const Assignment& assignment) {
  const Assigned* const assigned = lookUp(assignedOfRecord_, assignment.operation);
  if (assignment.resource && assigned) return assigned;
  // Asks for the resource before the operation, so that an assignment with both missing is
  // reported once, for its resource.
  context_.warnings.add(!assignment.type             ? Warning::assignmentWithoutResource
                        : !assignment.resource       ? Warning::assignmentResourceNotFound
                        : !assignment.namesOperation ? Warning::assignmentWithoutOperation
                                                     : Warning::assignmentOperationNotFound,
                        assignment.record);
  return nullptr;
}

void TableReader::addOperations() {
  for (const Assignment& assignment : assignments_) {
    // One without any type is let through to get its warning here, since addRequirements skips it.
    // Those of materials are left to that pass, so that none is warned of twice.
    if (assignment.isResult || (assignment.type && !isTiming(assignment))) continue;
    const Assigned* const assigned = checkAssignment(assignment);
    // Compares addresses: of several timing assignments, only the one noted in the first pass adds
    // the operation.
    if (assigned && assigned->timing == &assignment && assigned->task) addOperation(*assigned);
  }
  // What has no timing resource is added as well, with no record for its limits and group 0, and
  // keeps its place in its task.
  for (const Assigned& assigned : assigned_) {
    if (!assigned.timing && assigned.task) addOperation(assigned);
  }
}

void TableReader::addOperation(const Assigned& assigned) {
  Operation& operation = RyResourceScheduler::addOperation(
      context_, problem_, *assigned.task, *assigned.record, assigned.progress,
      assigned.timing ? timingOf(*assigned.timing) : Timing{nullptr, 0});
  operation.serial = assigned.serial;
  if (!assigned.timing) return;
  operation.assignment = assigned.timing->record;
  const RyNode& resource = *assigned.timing->resource;
  operation.isAssignedToGroup = resources_.isGroup(resource);
  // Without a group there is no choice between members, so a former resource isn't needed.
  if (!operation.isAssignedToGroup) return;
  operation.formerResource = resources_.nameOfMember(
      resource, context_.fieldsOf(*assigned.record).text(Field::operationResultResourceID));
}

Timing TableReader::timingOf(const Assignment& assignment) {
  using planning::Strategy;
  Timing timing{assignment.record, resources_.groupOf(*assignment.resource, *assignment.type),
                quantityMultiplierOf(assignment)};
  const Fields fields = context_.fieldsOf(*assignment.record);
  // A strategy out of range, or no such field, leaves the one of the run.
  if (const int strategy = fields.integer(Field::assignmentSelectionStrategy);
      fields.has(Field::assignmentSelectionStrategy) && strategy >= Strategy::sequential &&
      strategy <= Strategy::firstAvailable) {
    timing.strategy = strategy;
  }
  return timing;
}

double TableReader::quantityMultiplierOf(const Assignment& assignment) const {
  // Where assignments have a field for the load of an item, that tells the amount, and no
  // multiplier is applied on top.
  if (context_.has(Field::assignmentLoadPerItem)) return 1;
  return context_.fieldsOf(*assignment.record)
      .number(Field::assignmentQuantityMultiplier)
      .value_or(1);
}

// For one item of the task.
double TableReader::consumptionOf(const Assignment& assignment) {
  if (context_.has(Field::assignmentLoadPerItem)) {
    const auto amount = context_.fieldsOf(*assignment.record).number(Field::assignmentLoadPerItem);
    if (!amount) context_.warnings.add(Warning::assignmentWithoutLoad, assignment.record);
    return amount.value_or(0);
  }
  // Where operations have a load for each item, the assignment's multiplier stands alone.
  // Otherwise both multiply: 2 at the assignment and 3 at the operation make 6 for an item, and a
  // missing one counts as 1.
  if (context_.has(Field::operationLoadPerItem)) return quantityMultiplierOf(assignment);
  return quantityMultiplierOf(assignment) * context_.fieldsOf(*assignment.operation)
                                                .number(Field::operationQuantityMultiplier)
                                                .value_or(1);
}

void TableReader::addRequirements() {
  for (const Assignment& assignment : assignments_) {
    if (assignment.isResult || !assignment.type || isTiming(assignment)) continue;
    if (!checkAssignment(assignment)) continue;
    // Null for an operation that got no task. It then needs no material, and nobody is warned.
    Operation* const operation = lookUp(problem_.operationOfRecord, assignment.operation);
    if (const double amount = operation ? consumptionOf(assignment) : 0; amount != 0) {
      operation->requirements.push_back(
          {resources_.materialOf(*assignment.resource, *assignment.type),
           saturated<double>(amount * context_.multiplier)});
    }
  }
  // The engine takes the last one first.
  for (const auto& [record, operation] : problem_.operationOfRecord) {
    // Turned around once all are collected, so that the engine takes them in the order of the
    // assignments.
    std::ranges::reverse(operation->requirements);
  }
}

void TableReader::listRecords() {
  for (RyNode* const record : recordsOf(context_.tables.operations)) {
    OperationRecord& entry = problem_.operationRecords.emplace_back(
        OperationRecord{record, lookUp(problem_.operationOfRecord, record)});
    // Would throw for an unknown record, but meetOperations has met each one of this table.
    const Assigned& assigned = *assignedOfRecord_.at(record);
    if (entry.operation) {
      entry.task = entry.operation->task;
    } else if (assigned.taskRecord) {
      // It has a task record but wasn't added: either its task went on along another route, or it
      // was cut off by the limit.
      entry.isNeeded = !assigned.isLeft;
      entry.exceedsTask = entry.isNeeded;
    }
  }
  for (const Assignment& assignment : assignments_) {
    if (!assignment.isResult) {
      problem_.givenAssignments.emplace_back(assignment.record);
    } else if (assignment.operation) {
      Operation* const operation = lookUp(problem_.operationOfRecord, assignment.operation);
      // Listed even if its operation isn't planned, with null in that place.
      problem_.earlierResults.push_back({assignment.record, operation});
      // Replaces what addOperation took from the operation's own field. Of several results, the
      // last with a resource counts.
      if (operation && assignment.resource)
        operation->formerResource = context_.nameOfResource(*assignment.resource, *assignment.type);
    }
  }
}

}  // namespace

Problem readTables(Context& context) {
  Problem problem;
  TableReader(context, problem).read();
  return problem;
}

}  // namespace app::RyResourceScheduler

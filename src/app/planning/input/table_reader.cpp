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
        assignments_(readAssignments(context)) {}

  void read();

 private:
  // An operation that an assignment names.
  struct Assigned {
    RyNode* record;
    int serial;                          // in the order in which they are first named
    RyNode* taskRecord;                  // null: it cannot be planned
    const Assignment* timing = nullptr;  // likewise
    Task* task = nullptr;
  };

  void meetOperations();
  void addJobs();
  void addOperations();
  void addTimedOperation(const Assigned& assigned);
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
  const std::vector<Assignment> assignments_;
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
  if (!context_.has(Field::operationTask)) return &operation;
  return context_.tables.tasks->getDataRecordByIDString(
      context_.fieldsOf(operation).text(Field::operationTask));
}

bool TableReader::isTiming(const Assignment& assignment) const {
  return assignment.type && context_.kindOf(*assignment.type) == ResSchedResourceType::timing;
}

void TableReader::meetOperations() {
  for (const Assignment& assignment : assignments_) {
    RyNode* const record = assignment.operation;
    if (assignment.isResult || !assignment.resource || !record) continue;
    Assigned*& assigned = assignedOfRecord_[record];
    if (!assigned) {
      assigned = &assigned_.emplace_back(
          Assigned{record, static_cast<int>(assigned_.size()), findTaskRecord(*record)});
      if (!assigned->taskRecord) {
        const bool namesTask = !context_.fieldsOf(*record).text(Field::operationTask).empty();
        context_.warnings.add(
            namesTask ? Warning::operationTaskNotFound : Warning::operationWithoutTask, record);
      }
    }
    if (!assigned->taskRecord || !isTiming(assignment)) continue;
    if (assigned->timing) {
      context_.warnings.add(Warning::secondTimingResource, assignment.record);
    } else {
      assigned->timing = &assignment;
    }
  }
}

void TableReader::addJobs() {
  std::unordered_map<const RyNode*, std::vector<Assigned*>> operationsOfTask;
  for (Assigned& assigned : assigned_) {
    if (assigned.timing) operationsOfTask[assigned.taskRecord].push_back(&assigned);
  }
  const bool splits = context_.hasTaskPerOperation();
  for (RyNode* const record : recordsOf(context_.tables.tasks)) {
    std::vector<Assigned*> operations = lookUp(operationsOfTask, record);
    if (operations.empty()) continue;
    const Fields task = context_.fieldsOf(*record);
    const Progress progress = progressOfAll(operations, [&](const Assigned* operation) {
      return progressOf(context_, context_.fieldsOf(*operation->record), task);
    });
    const Job& job = addJob(context_, problem_, *record, operations.front()->serial,
                            {progress, splits ? static_cast<int>(operations.size()) : 1});
    if (splits) {
      std::ranges::stable_sort(operations, {}, [&](const Assigned* operation) {
        return context_.fieldsOf(*operation->record).integer(Field::operationSequenceNumber);
      });
    }
    for (std::size_t place = 0; place < operations.size(); ++place) {
      operations[place]->task = job.tasks[splits ? place : 0];
    }
  }
}

// Null, after a warning, for one that leads nowhere.
const TableReader::Assigned* TableReader::checkAssignment(const Assignment& assignment) {
  const Assigned* const assigned = lookUp(assignedOfRecord_, assignment.operation);
  if (assignment.resource && assigned && assigned->taskRecord) return assigned;
  context_.warnings.add(!assignment.type             ? Warning::assignmentWithoutResource
                        : !assignment.resource       ? Warning::assignmentResourceNotFound
                        : !assignment.namesOperation ? Warning::assignmentWithoutOperation
                                                     : Warning::assignmentOperationNotFound,
                        assignment.record);
  return nullptr;
}

void TableReader::addOperations() {
  for (const Assignment& assignment : assignments_) {
    if (assignment.isResult || (assignment.type && !isTiming(assignment))) continue;
    const Assigned* const assigned = checkAssignment(assignment);
    if (assigned && assigned->timing == &assignment &&
        assigned->task->operations.size() < kMostOperations) {
      addTimedOperation(*assigned);
    }
  }
}

void TableReader::addTimedOperation(const Assigned& assigned) {
  using planning::Strategy;
  const Assignment& assignment = *assigned.timing;
  Timing timing{*assignment.record, resources_.groupOf(*assignment.resource, *assignment.type),
                quantityMultiplierOf(assignment)};
  const Fields fields = context_.fieldsOf(*assignment.record);
  if (const int strategy = fields.integer(Field::assignmentSelectionStrategy);
      fields.has(Field::assignmentSelectionStrategy) && strategy >= Strategy::sequential &&
      strategy <= Strategy::firstAvailable) {
    timing.strategy = strategy;
  }
  Operation& operation = addOperation(context_, problem_, *assigned.task, *assigned.record, timing);
  operation.serial = assigned.serial;
  operation.assignment = assignment.record;
  operation.isAssignedToGroup = resources_.isGroup(*assignment.resource);
}

double TableReader::quantityMultiplierOf(const Assignment& assignment) const {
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
  if (context_.has(Field::operationLoadPerItem)) return quantityMultiplierOf(assignment);
  return quantityMultiplierOf(assignment) * context_.fieldsOf(*assignment.operation)
                                                .number(Field::operationQuantityMultiplier)
                                                .value_or(1);
}

void TableReader::addRequirements() {
  for (const Assignment& assignment : assignments_) {
    if (assignment.isResult || !assignment.type || isTiming(assignment)) continue;
    if (!checkAssignment(assignment)) continue;
    Operation* const operation = lookUp(problem_.operationOfRecord, assignment.operation);
    if (const double amount = operation ? consumptionOf(assignment) : 0; amount != 0) {
      operation->requirements.push_back(
          {resources_.materialOf(*assignment.resource, *assignment.type),
           saturated<double>(amount * context_.multiplier)});
    }
  }
  // The engine takes the last one first.
  for (const auto& [record, operation] : problem_.operationOfRecord) {
    std::ranges::reverse(operation->requirements);
  }
}

void TableReader::listRecords() {
  for (RyNode* const record : recordsOf(context_.tables.operations)) {
    OperationRecord& entry = problem_.operationRecords.emplace_back(
        OperationRecord{record, lookUp(problem_.operationOfRecord, record)});
    if (entry.operation) {
      entry.task = entry.operation->task;
    } else if (const Assigned* const assigned = lookUp(assignedOfRecord_, record);
               assigned && assigned->timing) {
      entry.exceedsTask = true;
    } else if (const Job* const job = lookUp(problem_.jobOfRecord, findTaskRecord(*record))) {
      entry.task = job->tasks.front();
    }
  }
  for (const Assignment& assignment : assignments_) {
    if (!assignment.isResult) {
      problem_.givenAssignments.emplace_back(assignment.record);
    } else if (assignment.operation) {
      Operation* const operation = lookUp(problem_.operationOfRecord, assignment.operation);
      problem_.earlierResults.push_back({assignment.record, operation});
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

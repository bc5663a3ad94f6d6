/*
 * Resolves the records of the assignment table to the resources and operations that they name by
 * ID. readAssignments does so for the whole table, while findOperationOfTask goes through the same
 * table to find the first or last operation of one task.
 */
#include "app/planning/input/assignments.h"

#include "app/data/data_table_handler.h"
#include "app/model/document/project.h"
#include "app/planning/resource_scheduler.h"
#include "app/settings/parameters.h"

namespace app::RyResourceScheduler {
namespace {

Assignment readAssignment(const Context& context, RyNode& record) {
  const Tables& tables = context.tables;
  const Fields fields = context.fieldsOf(record);
  Assignment assignment{&record, fields.integer(Field::assignmentIsResult) == 1, std::nullopt};
  for (int type = 0; type < tables.resourceTypeCount() && !assignment.type; ++type) {
    const Text id = context.fieldsOf(record, type).text(TypeField::assignmentResource);
    if (id.empty()) continue;
    // The type is set even if no resource has this ID: the loop ends here, and resource is then
    // null although a type is known.
    assignment.type = type;
    assignment.resource = tables.resources[type].table->getDataRecordByIDString(id);
  }
  const Text operation = fields.text(Field::assignmentOperation);
  // Kept apart from the pointer, so that an assignment naming an operation that isn't found
  // differs from one that names none.
  assignment.namesOperation = !operation.empty();
  assignment.operation = tables.operations->getDataRecordByIDString(operation);
  return assignment;
}

}  // namespace

std::vector<Assignment> readAssignments(const Context& context) {
  std::vector<Assignment> assignments;
  for (RyNode* const record : recordsOf(context.tables.assignments)) {
    assignments.push_back(readAssignment(context, *record));
  }
  return assignments;
}

Text findOperationOfTask(const RyMultiProject& project, TextView taskID, TaskEnd end) {
  const ResSchedSettings& settings = project.getParameterData().getResSchedSettings();
  const auto tableOf = [&](TextSetting name) {
    return settings[name].empty()
               ? nullptr
               : project.getDataTableHandler().getDataTableByName(settings[name]);
  };
  const RyDataTable* const operations = tableOf(TextSetting::operationTable);
  if (!operations || settings[Field::operationTask] < 0) return {};

  const QuietErrors quiet(*project.getClient());
  const RyNode* best = nullptr;
  int bestNumber = 0;
  // The search starts from the assignments, so an operation without one is not found.
  for (RyNode* const assignment : recordsOf(tableOf(TextSetting::assignmentTable))) {
    RyNode* const operation = operations->getDataRecordByIDString(
        Fields(settings, *assignment).text(Field::assignmentOperation));
    if (!operation) continue;
    const Fields fields(settings, *operation);
    if (fields.text(Field::operationTask) != taskID) continue;
    const int number = fields.integer(Field::operationSequenceNumber);
    // With sequence numbers 10, 30 and 20, the first end gives 10 and the other 30; of equal
    // numbers, the one met first stays. Without a field for the number, all read as 0, and the
    // last one met has to win for the later end.
    const bool isLater = number > bestNumber || !fields.has(Field::operationSequenceNumber);
    if (!best || (end == TaskEnd::first ? number < bestNumber : isLater)) {
      best = operation;
      bestNumber = number;
    }
  }
  return best ? best->getIDString() : Text();
}

}  // namespace app::RyResourceScheduler

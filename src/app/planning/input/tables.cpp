/*
 * Finds the tables that a run reads and checks that the configured field indexes fit them.
 * selectTables picks one of two ways: in nodes mode one main table plays nearly all roles,
 * otherwise the tables are found one after the other, by a configured name or by following the
 * relationship of a field. The assignment table comes first, since resources and operations are
 * reached through its fields, and tasks are reached through the operations. The first problem ends
 * the selection with a thrown ScheduleResult, so callers get complete tables or none. recordsOf
 * then lists the records of such a table.
 */
#include "app/planning/input/tables.h"

#include "app/data/data_table_handler.h"
#include "app/model/document/project.h"
#include "app/planning/fields.h"

namespace app::RyResourceScheduler {
namespace {

// Collects the result in tables_ step by step, and later steps read what earlier ones put there.
// An object is good for one selection, because readResourceTables appends to the list of types.
class TableSelection {
 public:
  TableSelection(const RyMultiProject& project, const ResSchedSettings& settings)
      : project_(project), settings_(settings) {}

  Tables ofNodes();
  Tables ofTables();

 private:
  using enum ScheduleResultEnum;
  using enum ResSchedFieldSettingEnum;
  using TypeText = ResSchedIndexedStringSettingEnum;

  void readAssignmentTable();
  void readResourceTables();
  void readGroupTable(int type);
  void checkResourceFields(int type) const;
  void checkNodeResourceFields() const;
  void checkOperationFields() const;
  void readTaskTable();
  void checkTaskFields() const;
  void readLinkTable();

  // The table of that name, or without a name the one given. Throws when there is none.
  RyDataTable* select(const Text& name, RyDataTable* unnamed, TextView setting) const;
  RyDataTable* getReferencedDataTable(const RyDataTable& table, int field) const;

  void require(std::initializer_list<Field> fields) const;
  void requireEither(Field one, Field other) const;
  void require(TypeField field, int type) const;
  void checkRanges(const RyDataTable& table, std::initializer_list<Field> fields) const;
  void checkRange(const RyDataTable& table, TypeField field, int type) const;

  const RyMultiProject& project_;
  const ResSchedSettings& settings_;
  Tables tables_;
};

// Names the setting of one type in error results: type 2 gives "ResourceTableName(2)".
Text ofType(TextView setting, int type) { return Text(setting) + u'(' + toText(type) + u')'; }

Tables TableSelection::ofNodes() {
  // With an empty name, select only makes sure that the main table exists.
  RyDataTable* const nodes =
      select({}, project_.getRyDataTableByContext(TableKind::mainData), u"TaskTableName");
  tables_ = {.assignments = nodes, .resources = {{nodes}}, .operations = nodes, .tasks = nodes};
  checkNodeResourceFields();
  checkOperationFields();
  checkTaskFields();
  if (settings_[Setting::linksEnabled] != 0) {
    // Not passed through select, so a project without a relation table leaves this null instead of
    // failing.
    tables_.links = project_.getRyDataTableByContext(TableKind::relation);
  }
  return tables_;
}

Tables TableSelection::ofTables() {
  readAssignmentTable();
  readResourceTables();
  // A configured name wins over the table that the operation field of the assignments refers to.
  tables_.operations =
      select(settings_[TextSetting::operationTable],
             getReferencedDataTable(*tables_.assignments, settings_[assignmentOperation]),
             u"OperationTableName");
  // Comes before readTaskTable, which follows operationTask and needs its index to be in range by
  // then.
  checkOperationFields();
  readTaskTable();
  readLinkTable();
  return tables_;
}

void TableSelection::readAssignmentTable() {
  // There is no table to fall back on here, so an empty name ends in tableNotFound.
  tables_.assignments =
      select(settings_[TextSetting::assignmentTable], nullptr, u"AssignmentTableName");
  require({assignmentOperation});
  // Only type 0 must have a resource field at this point. For further types checkResourceFields
  // demands it, once it is known which of them have a table.
  require(TypeField::assignmentResource, 0);
  for (int type = 0; type < kResourceTypes; ++type) {
    checkRange(*tables_.assignments, TypeField::assignmentResource, type);
  }
  checkRanges(*tables_.assignments,
              {assignmentOperation, assignmentIsResult, assignmentIsVisible,
               assignmentQuantityMultiplier, assignmentMinimumLoad, assignmentMaximumLoad,
               assignmentSelectionStrategy, assignmentLoadPerItem});
}

// The types end before the first that leads to no table.
void TableSelection::readResourceTables() {
  for (int type = 0; type < kResourceTypes; ++type) {
    const Text& name = settings_[TypeText::resourceTable][type];
    RyDataTable* const related = getReferencedDataTable(
        *tables_.assignments, settings_[TypeField::assignmentResource][type]);
    // A gap ends the list: with tables for types 0 and 2 but none for type 1, only type 0 is read.
    // A name that is set but unknown doesn't end it, but makes select throw.
    if (name.empty() && !related) break;
    tables_.resources.push_back({select(name, related, ofType(u"ResourceTableName", type))});
  }
  // Groups wait until all types are in the list, since the groups of type 0 can be the records of
  // type 1.
  for (int type = 0; type < tables_.resourceTypeCount(); ++type) readGroupTable(type);
  for (int type = 0; type < tables_.resourceTypeCount(); ++type) checkResourceFields(type);
}

void TableSelection::readGroupTable(int type) {
  const int field = settings_[TypeField::group][type];
  // Without a group field, groupType keeps kResSchedNotSet.
  if (field < 0) return;
  Tables::ResourceType& members = tables_.resources[type];
  checkRange(*members.table, TypeField::group, type);

  const Text& name = settings_[TypeText::groupTable][type];
  const Text setting = ofType(u"GroupResourceTableName", type);
  // Here the relationship of the field comes first and the name only helps out, the reverse of the
  // resource tables.
  const RyDataTable* groups = getReferencedDataTable(*members.table, field);
  if (!groups) groups = select(name, nullptr, setting);
  // The group table must itself be one of the resource tables, because groupType is an index into
  // that list. If two types share a table, the first is taken.
  const auto found = std::ranges::find(tables_.resources, groups, &Tables::ResourceType::table);
  if (found == tables_.resources.end()) throw ScheduleResult{groupTableNotDeclared, setting, name};
  members.groupType = static_cast<int>(found - tables_.resources.begin());
}

void TableSelection::checkResourceFields(int type) const {
  const RyDataTable& table = *tables_.resources[type].table;
  for (const TypeField field :
       {TypeField::name, TypeField::capacityType, TypeField::constraintType, TypeField::calendar,
        TypeField::softConstraintStart, TypeField::efficiency}) {
    checkRange(table, field, type);
  }
  // The kind matters because a timing resource must not have a constraint type field, even one
  // that is in range.
  const ResSchedResourceType kind{settings_[ResSchedIndexedIntSettingEnum::resourceType][type]};
  if (const int field = settings_[TypeField::constraintType][type];
      kind == ResSchedResourceType::timing && field >= 0) {
    throw ScheduleResult{notForTimingResources,
                         ResSchedSettings::nameOf(TypeField::constraintType, type), table.getName(),
                         field};
  }
  // Matters for a type whose table was found by name alone: without this field, assignments could
  // not point to its records.
  require(TypeField::assignmentResource, type);
}

void TableSelection::checkNodeResourceFields() const {
  // Nodes form a single resource type, so only the settings of type 0 count. Its name field is
  // required below, while resource tables may go without.
  for (const TypeField field : {TypeField::name, TypeField::calendar, TypeField::capacityType}) {
    checkRange(*tables_.tasks, field, 0);
  }
  checkRanges(*tables_.tasks, {resourceHistogram, resourceCurve});
  require(TypeField::name, 0);
}

void TableSelection::checkOperationFields() const {
  const auto results = {operationResultStart, operationResultProcessingTime, operationResultEnd};
  // Two of the three are enough, whichever they are. With only the start set, the count is 1 and
  // this throws.
  if (std::ranges::count_if(results, [&](Field field) { return settings_[field] >= 0; }) < 2) {
    throw ScheduleResult{fieldNotSet, u"OperationResultStartDate/EndDate/ProcessingTime"};
  }
  checkRanges(*tables_.operations,
              {operationTask, operationWorkInProcess, operationStartLock, operationEndLock,
               operationResultPreparationStart, operationResultStart, operationResultProcessingTime,
               operationResultEnd, operationResultPostEnd, operationResultSupplementEnd,
               operationResultStatus});
  checkRanges(*tables_.operations,
              {operationPreparationOffset, operationPreparationTime, operationPostTime,
               operationPostOffset, operationMinimumSupplement, operationMaximumSupplement,
               operationSequenceNumber, operationRoute, operationQuantityMultiplier,
               operationOverlapQuantity, operationMaximumInterruption, operationLoadPerItem,
               operationResultResourceID, operationResultResourceName});
}

// Operations that name no task are their own.
void TableSelection::readTaskTable() {
  // If the task field is set but has no relationship, this is null, and the task table must then
  // be given by name.
  RyDataTable* const unnamed =
      settings_[operationTask] < 0
          ? tables_.operations
          : getReferencedDataTable(*tables_.operations, settings_[operationTask]);
  tables_.tasks = select(settings_[TextSetting::taskTable], unnamed, u"TaskTableName");
  require({taskReleaseDate, taskDueDate, taskQuantity});
  // A separate task table can be set by name while operationTask is not, and then nothing would
  // tell which task an operation belongs to.
  if (tables_.tasks != tables_.operations) require({operationTask});
  checkTaskFields();
  checkRanges(*tables_.tasks, {taskResultPreparationStart, taskResultStart, taskResultEnd,
                               taskResultPostEnd, taskResultProcessingTime, taskResultRoute});
}

void TableSelection::checkTaskFields() const {
  checkRanges(*tables_.tasks, {taskReleaseDate, taskDueDate, taskQuantity, taskPriority, taskLevel,
                               taskPlanningStrategy, taskResultProcessingStep});
}

void TableSelection::readLinkTable() {
  // Links are optional in this mode: without a name the table stays null, and the link fields are
  // not checked.
  if (settings_[TextSetting::linkTable].empty()) return;
  tables_.links = select(settings_[TextSetting::linkTable], nullptr, u"LinkTableName");
  // Each end of a link may be given by its task or its operation, and the two ends need not use
  // the same way.
  requireEither(linkPredecessorTask, linkPredecessorOperation);
  requireEither(linkSuccessorTask, linkSuccessorOperation);
  checkRanges(*tables_.links, {linkPredecessorTask, linkPredecessorOperation, linkSuccessorTask,
                               linkSuccessorOperation, linkDuration});
}

RyDataTable* TableSelection::select(const Text& name, RyDataTable* unnamed,
                                    TextView setting) const {
  // A name that is not found is an error even if there is an unnamed table, so a misspelled
  // setting doesn't silently lead to another table.
  RyDataTable* const table =
      name.empty() ? unnamed : project_.getDataTableHandler().getDataTableByName(name);
  if (!table) throw ScheduleResult{tableNotFound, Text(setting), name};
  return table;
}

RyDataTable* TableSelection::getReferencedDataTable(const RyDataTable& table, int field) const {
  // A negative index means that the field is not set. Callers check the upper bound beforehand.
  const Text relationship = field < 0 ? Text() : table.getFieldRelationship(field);
  if (relationship.empty()) return nullptr;
  return project_.getDataTableHandler().getDataTableByName(splitCombination(relationship).table);
}

void TableSelection::require(std::initializer_list<Field> fields) const {
  for (const Field field : fields) {
    // Tells only whether the field is set; whether the table has it is for checkRanges.
    if (settings_[field] < 0) throw ScheduleResult{fieldNotSet, ResSchedSettings::nameOf(field)};
  }
}

void TableSelection::requireEither(Field one, Field other) const {
  if (settings_[one] >= 0 || settings_[other] >= 0) return;
  throw ScheduleResult{fieldNotSet,
                       ResSchedSettings::nameOf(one) + u'/' + ResSchedSettings::nameOf(other)};
}

void TableSelection::require(TypeField field, int type) const {
  if (settings_[field][type] >= 0) return;
  throw ScheduleResult{fieldNotSet, ResSchedSettings::nameOf(field, type)};
}

// Fields that are not set pass, so optional ones can be checked without asking first. The name
// comes as a function, so that its text is built only for a failure.
void checkFieldIndexRange(const RyDataTable& table, int field, const auto& nameOfSetting) {
  if (field < 0 || hasField(table, field)) return;
  throw ScheduleResult{ScheduleResultEnum::fieldOutOfRange, nameOfSetting(), table.getName(), field,
                       table.getDataTableFieldCount()};
}

void TableSelection::checkRanges(const RyDataTable& table,
                                 std::initializer_list<Field> fields) const {
  for (const Field field : fields) {
    checkFieldIndexRange(table, settings_[field], [&] { return ResSchedSettings::nameOf(field); });
  }
}

void TableSelection::checkRange(const RyDataTable& table, TypeField field, int type) const {
  checkFieldIndexRange(table, settings_[field][type],
                       [&] { return ResSchedSettings::nameOf(field, type); });
}

}  // namespace

Tables selectTables(const RyMultiProject& project, const ResSchedSettings& settings,
                    ResSchedMode mode) {
  TableSelection selection(project, settings);
  return mode == ResSchedMode::nodes ? selection.ofNodes() : selection.ofTables();
}

// The pointers lead to the records in the collection itself, not to copies. A table without a
// collection gives an empty list, like no table.
std::vector<RyNode*> recordsOf(const RyDataTable* table) {
  std::vector<RyNode*> records;
  if (RyDataRecordCollection* const all = table ? table->getDataRecordCollection() : nullptr) {
    for (RyNode& record : *all) records.push_back(&record);
  }
  return records;
}

}  // namespace app::RyResourceScheduler

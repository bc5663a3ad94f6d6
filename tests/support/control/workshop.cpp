/*
 * Builds a small production plan from a short text and gives back what the scheduler made of it as
 * text that a test can compare. Lines end with ";" and consist of a kind, names and "field=value"
 * words. shopFields() drives everything: addTables() creates its columns and notes their indexes,
 * use() tells the scheduler about a column, and addRecord() sorts values into tables by it. The
 * constructor therefore needs the tables first, then the basic fields, then the records. plan(),
 * column(), curve() and allRecords() read the results, with dates as days of June.
 */
#include "support/control/workshop.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;
using Planner = YcResourceScheduler2;

// The values number the resource types for the scheduler. kResourceTables must have the same
// order, as addTables() takes the position of a name as its type.
enum ShopResourceType { kMachines, kGroups, kMaterials, kCrews };
const char* const kResourceTables[] = {"Machines", "Groups", "Materials", "Crews"};

constexpr auto kText = YcDataTableFieldType::ycDataTableFieldStringType;
constexpr auto kWhole = YcDataTableFieldType::ycDataTableFieldIntegerType;
constexpr auto kNumber = YcDataTableFieldType::ycDataTableFieldDoubleType;
constexpr auto kDate = YcDataTableFieldType::ycDataTableFieldDateTimeType;

// A column of a data table, and how the scheduler learns its index. A setter that takes just the
// index can be stored in "tell" directly, as std::function calls it on the planner.
struct ShopField {
  std::string table;
  std::string name;
  YcDataTableFieldType type;
  std::function<void(const Planner&, int)> tell = {};
};

// Setters for resources want the type before the index. This binds the type, so that they fit into
// ShopField like the others.
auto ofType(void (Planner::*set)(int, int) const, ShopResourceType type) {
  return [=](const Planner& planner, int field) { (planner.*set)(type, field); };
}

// Each table has the key "ID" before these.
const std::vector<ShopField>& shopFields() {
  // Names must be unique across all tables, because shopField() and indexes_ look them up without
  // the table. The four resource fields of "Assignments" must be named like the resource tables,
  // as assign() uses a table name as the field name. The list is built once, so references to its
  // elements stay valid.
  static const std::vector<ShopField> fields = {
      {"Maindata", "Start", kDate, &Planner::SetOperationResultStartDateFieldIndex},
      {"Maindata", "End", kDate, &Planner::SetOperationResultEndDateFieldIndex},
      {"Maindata", "Duration", kWhole, &Planner::SetOperationResultProcessingTimeFieldIndex},
      {"Maindata", "Done", kWhole, &Planner::SetOperationWorkInProcessFieldIndex},
      {"Maindata", "Team", kText, &Planner::SetOperationResultSelectedTimingResourceIDFieldIndex},
      {"Maindata", "Task", kText, &Planner::SetOperationTaskIDFieldIndex},
      {"Maindata", "Status", kWhole, &Planner::SetOperationResultStatusFieldIndex},
      {"Maindata", "Load", kText, &Planner::SetOperationLoadPerItemFieldIndex},
      {"Maindata", "Factor", kNumber, &Planner::SetOperationQuantityMultiplierFieldIndex},
      {"Maindata", "Sequence", kWhole, &Planner::SetOperationSequenceNumberFieldIndex},
      {"Maindata", "Route", kText, &Planner::SetOperationRouteFieldIndex},
      {"Maindata", "Prepare", kNumber, &Planner::SetOperationPreparationTimeFieldIndex},
      {"Maindata", "Post", kText, &Planner::SetOperationPostTimeFieldIndex},
      {"Maindata", "Before", kWhole, &Planner::SetOperationPreparationOffsetFieldIndex},
      {"Maindata", "After", kWhole, &Planner::SetOperationPostOffsetFieldIndex},
      {"Maindata", "Rest", kWhole, &Planner::SetOperationMinimumSupplementTimeFieldIndex},
      {"Maindata", "MostRest", kWhole, &Planner::SetOperationMaximumSupplementTimeFieldIndex},
      {"Maindata", "Overlap", kWhole, &Planner::SetOperationOverlapQuantityFieldIndex},
      {"Maindata", "Break", kWhole, &Planner::SetOperationMaximumInterruptionTimeFieldIndex},
      {"Maindata", "Lock", kDate, &Planner::SetOperationStartLockDateFieldIndex},
      {"Maindata", "EndLock", kDate, &Planner::SetOperationJITEndLockDateFieldIndex},
      {"Maindata", "PrepareStart", kDate,
       &Planner::SetOperationResultPreparationStartDateFieldIndex},
      {"Maindata", "PostEnd", kDate, &Planner::SetOperationResultPostEndDateFieldIndex},
      {"Maindata", "RestEnd", kDate, &Planner::SetOperationResultSupplementEndDateFieldIndex},
      {"Tasks", "Release", kDate, &Planner::SetTaskReleaseDateFieldIndex},
      {"Tasks", "Due", kDate, &Planner::SetTaskDueDateFieldIndex},
      {"Tasks", "Quantity", kWhole, &Planner::SetTaskQuantityFieldIndex},
      {"Tasks", "Priority", kWhole, &Planner::SetTaskPriorityFieldIndex},
      {"Tasks", "Way", kWhole, &Planner::SetTaskPlanningStrategyFieldIndex},
      {"Tasks", "Turn", kWhole, &Planner::SetTaskResultProcessingStepFieldIndex},
      {"Tasks", "TaskPrepareStart", kDate, &Planner::SetTaskResultPreparationStartDateFieldIndex},
      {"Tasks", "TaskStart", kDate, &Planner::SetTaskResultStartDateFieldIndex},
      {"Tasks", "TaskEnd", kDate, &Planner::SetTaskResultEndDateFieldIndex},
      {"Tasks", "TaskPostEnd", kDate, &Planner::SetTaskResultPostEndDateFieldIndex},
      {"Tasks", "TaskDuration", kWhole, &Planner::SetTaskResultProcessingTimeFieldIndex},
      {"Tasks", "TaskRoute", kText, &Planner::SetTaskResultRouteFieldIndex},
      {"Assignments", "Operation", kText, &Planner::SetAssignmentOperationIDFieldIndex},
      {"Assignments", "Machines", kText,
       ofType(&Planner::SetAssignmentResourceIDFieldIndex, kMachines)},
      {"Assignments", "Groups", kText,
       ofType(&Planner::SetAssignmentResourceIDFieldIndex, kGroups)},
      {"Assignments", "Materials", kText,
       ofType(&Planner::SetAssignmentResourceIDFieldIndex, kMaterials)},
      {"Assignments", "Crews", kText, ofType(&Planner::SetAssignmentResourceIDFieldIndex, kCrews)},
      {"Assignments", "Amount", kNumber, &Planner::SetAssignmentLoadOrConsumptionPerItemFieldIndex},
      {"Assignments", "Share", kNumber, &Planner::SetAssignmentQuantityMultiplierFieldIndex},
      {"Assignments", "Least", kNumber, &Planner::SetAssignmentMinimumLoadFieldIndex},
      {"Assignments", "Most", kNumber, &Planner::SetAssignmentMaximumLoadFieldIndex},
      {"Assignments", "Choice", kWhole, &Planner::SetAssignmentResourceSelectionStrategyFieldIndex},
      {"Assignments", "IsResult", kWhole, &Planner::SetAssignmentIsResultFieldIndex},
      {"Assignments", "IsVisible", kWhole, &Planner::SetAssignmentIsVisibleFieldIndex},
      {"Machines", "Group", kText, ofType(&Planner::SetResourceGroupIDFieldIndex, kMachines)},
      {"Machines", "Efficiency", kWhole,
       ofType(&Planner::SetResourceEfficiencyFieldIndex, kMachines)},
      {"Machines", "Limits", kWhole,
       ofType(&Planner::SetResourceCapacityTypeFieldIndex, kMachines)},
      {"Machines", "Calendar", kText,
       ofType(&Planner::SetResourceCalendarNameFieldIndex, kMachines)},
      {"Materials", "Constraint", kWhole,
       ofType(&Planner::SetResourceConstraintTypeFieldIndex, kMaterials)},
      {"Links", "From", kText, &Planner::SetLinkPredecessorTaskIDFieldIndex},
      {"Links", "To", kText, &Planner::SetLinkSuccessorTaskIDFieldIndex},
      {"Links", "FromOperation", kText, &Planner::SetLinkPredecessorOperationIDFieldIndex},
      {"Links", "ToOperation", kText, &Planner::SetLinkSuccessorOperationIDFieldIndex},
      {"Links", "Lag", kWhole, &Planner::SetLinkDurationFieldIndex},
  };
  return fields;
}

const ShopField& shopField(const std::string& name) {
  const auto found = std::ranges::find(shopFields(), name, &ShopField::name);
  // A misspelt field in a test's text ends the test here instead of being ignored.
  if (found == shopFields().end()) throw std::invalid_argument("no field " + name);
  return *found;
}

std::vector<std::string> piecesOf(const std::string& text, char separator) {
  std::vector<std::string> pieces;
  std::istringstream stream(text);
  for (std::string piece; std::getline(stream, piece, separator);) {
    // Drops empty pieces, so a ";" at the end or several blanks in a row do no harm.
    if (!piece.empty()) pieces.push_back(piece);
  }
  return pieces;
}

// Dates become days of June, with the time as a fraction: noon on 3 June is 3.5. Empty text and
// values of other kinds give "-", so that they still take a place in a list, whereas the number 0
// gives "0".
std::string shopText(const FieldValue& value) {
  std::ostringstream text;
  if (const auto* const date = std::get_if<DateTime>(&value)) {
    text << std::chrono::duration<double, std::chrono::days::period>(*date - june(0)).count();
  }
  if (const auto* const whole = std::get_if<int>(&value)) text << *whole;
  if (const auto* const number = std::get_if<double>(&value)) text << *number;
  if (const auto* const words = std::get_if<std::string>(&value)) text << *words;
  return text.str().empty() ? "-" : text.str();
}

// Puts the separator only between items, so lists neither begin nor end with one.
void append(std::string& list, const std::string& item, const char* separator = " ") {
  list += (list.empty() ? "" : separator) + item;
}

}  // namespace

DateTime june(int day) {
  using namespace std::chrono;
  // Days outside the month run on: 0 is 31 May and 31 is 1 July.
  return local_days{2025y / June / 1} + days{day - 1};
}

Workshop::Workshop(const std::string& records, const std::string& configuration)
    : chart(configuration.empty() ? YcConfigurationStorage() : testLookWith(configuration)),
      scheduler(chart.ResourceScheduler2()) {
  chart.SetVisibleProjectStart(june(1));
  chart.SetVisibleProjectEnd(june(31));
  // The copy has to be made before the active calendar is cleared, as it keeps the former content.
  // A machine can then ask for it with "Calendar=Weekdays".
  chart.CalendarCollection().Copy(chart.CalendarCollection().Active().Name(), "Weekdays");
  chart.CalendarCollection().Active().Clear();
  chart.HistogramCollection().FirstHistogram().CurveCollection().Remove("Load");
  // The handler keeps a pointer to this object, so the workshop must stay where it is as long as
  // the chart can raise the event.
  chart.YcResourceSchedulingWarning([this](auto& event) {
    using enum YcResourceSchedulingWarningType;
    if (event.WarningType == ycResSchedOperationNotPlanned)
      return append(reasons, event.Text, "\n");
    // A warning of type 3 about the record 7 is noted as "3@7", and one without a record as "3".
    append(warnings, std::to_string(static_cast<int>(event.WarningType)) +
                         (event.DataRecord ? "@" + event.DataRecord.ID() : ""));
  });
  addTables();
  // Only these fields are known to the scheduler from the start. Others follow when a record names
  // them or a test calls use(), so a plan is not affected by features it does not mention.
  for (const char* const field :
       {"Start", "End", "Task", "Status", "Release", "Due", "Quantity", "Operation", "Machines",
        "Groups", "Materials", "Crews", "IsResult", "IsVisible"}) {
    use(field);
  }
  add(records);
}

void Workshop::addTables() {
  chart.SetExtendedDataTablesEnabled(true);
  const YcDataTableCollection tables = chart.DataTableCollection();
  for (const char* const name :
       {"Tasks", "Assignments", "Links", "Machines", "Groups", "Materials", "Crews"}) {
    // The ID comes first, which addRecord() relies on. "Maindata" is not in this list, as the
    // chart has that table already.
    tables.Add(name).DataTableFieldCollection().Add("ID").SetPrimaryKey(true);
  }
  for (const ShopField& each : shopFields()) {
    const YcDataTableFieldCollection fields =
        tables.DataTableByName(each.table).DataTableFieldCollection();
    // A field that the table has already keeps its type. The index is looked up afterwards, so it
    // is right in both cases.
    if (!fields.DataTableFieldByName(each.name)) fields.Add(each.name).SetType(each.type);
    indexes_[each.name] = fields.DataTableFieldByName(each.name).Index();
  }
  scheduler.SetTaskDataTableName("Tasks");
  scheduler.SetOperationDataTableName("Maindata");
  scheduler.SetAssignmentDataTableName("Assignments");
  for (int type = 0; const char* const name : kResourceTables) {
    scheduler.SetResourceDataTableName(type++, name);
  }
  // The groups are a resource type of their own, to which work can be assigned, and also the table
  // in which the group of a machine is found.
  scheduler.SetResourceGroupDataTableName(kMachines, "Groups");
  scheduler.SetResourceType(kMaterials, YcResourceSchedulingResourceType::ycResSchedMaterial);
  scheduler.SetResourceType(kCrews, YcResourceSchedulingResourceType::ycResSchedWork);
}

void Workshop::use(const std::string& field) {
  // The scheduler gets the table of links only when one of its fields is used, so plans without
  // links do without it.
  if (shopField(field).table == "Links") scheduler.SetLinkDataTableName("Links");
  shopField(field).tell(scheduler, indexOf(field));
}

int Workshop::indexOf(const std::string& field) const { return indexes_.at(field); }

YcDataRecordCollection Workshop::records(const std::string& table) const {
  return chart.DataTableCollection().DataTableByName(table).DataRecordCollection();
}

// Can be called again for further records, as the IDs for links and assignments go on counting.
// Loading ends once, after the last line.
void Workshop::add(const std::string& records) {
  for (const std::string& line : piecesOf(records, ';')) addLine(line);
  chart.EndLoading();
}

// Takes "op a On=m Quantity=5", for example: this adds the task a with quantity 5, its operation
// a, the machine m if it is new, and an assignment of a to m. Words without "=" count by position,
// the others may stand anywhere. A missing name makes at() throw.
void Workshop::addLine(const std::string& line) {
  std::vector<std::string> words;
  Values values;
  for (const std::string& word : piecesOf(line, ' ')) {
    // Splits at the first "=", so the value may contain others. It may also be empty, which
    // addRecord() treats specially.
    if (const std::size_t sign = word.find('='); sign != word.npos) {
      values[word.substr(0, sign)] = word.substr(sign + 1);
    } else {
      words.push_back(word);
    }
  }
  if (words.empty()) return;
  const std::string& kind = words[0];
  if (kind == "op") {
    const std::string resource = values["On"];
    // "On" is not a field of any table, so addRecord() would throw if it stayed among the values.
    values.erase("On");
    values.try_emplace("Task", words.at(1));
    values.try_emplace("Quantity", "1");
    // The same values serve for two records: first with the ID of the task, then with that of the
    // operation.
    values["ID"] = values["Task"];
    const std::string task = values["Task"];
    // Several operations can share a task, and the first one sets its fields; a quantity given
    // with a later one has no effect. "Task=?" names a task that does not exist, and "Task=" names
    // none.
    if (!task.empty() && task != "?" && !records("Tasks").DataRecordByID(task)) {
      addRecord("Tasks", values);
    }
    values["ID"] = words[1];
    addRecord("Maindata", values);
    // All values are passed on, so the line of an operation can also hold fields of its
    // assignment, such as "Amount".
    if (!resource.empty()) assign(words[1], resource, values);
  } else if (kind == "needs") {
    assign(words.at(1), words.at(2), values);
  } else if (kind == "link" || kind == "oplink") {
    // A "link" connects two tasks and an "oplink" two operations, through different fields of the
    // same table.
    values[kind == "link" ? "From" : "FromOperation"] = words.at(1);
    values[kind == "link" ? "To" : "ToOperation"] = words.at(2);
    values["ID"] = std::to_string(++lastID_);
    addRecord("Links", values);
  } else {
    // Any first word not handled so far, apart from "machine" and "crew", makes a material.
    addResource(kind == "machine" ? "Machines"
                : kind == "crew"  ? "Crews"
                                  : "Materials",
                words.at(1), values);
  }
}

// Those of the values that belong to the table.
void Workshop::addRecord(const std::string& table, const Values& values) {
  FieldValues record{values.at("ID")};
  for (const auto& [name, text] : values) {
    if (name == "ID" || name == "Curve" || shopField(name).table != table) continue;
    // From now on the scheduler reads this field, for the other records of the table too.
    use(name);
    // Values are stored by index, and columns skipped on the way stay empty. With only the ID
    // there, index 7 makes the record 8 long.
    record.resize(std::max<std::size_t>(record.size(), indexOf(name) + 1));
    // With "Due=" the scheduler knows the field, but this record has no value in it.
    if (text.empty()) continue;
    record[indexOf(name)] =
        shopField(name).type == kDate ? FieldValue(june(std::stoi(text))) : text;
  }
  records(table).Add(record);
}

void Workshop::addResource(const std::string& table, const std::string& id, Values values) {
  // The group is entered in resourceFields_ and added as a record only when it is named for the
  // first time. Later machines just refer to it. "Group=?" refers to a group that is not there.
  if (values.contains("Group") && values["Group"] != "?" &&
      resourceFields_.try_emplace(values["Group"], "Groups").second) {
    addRecord("Groups", {{"ID", values["Group"]}});
  }
  resourceFields_[id] = table;
  values["ID"] = id;
  addRecord(table, values);

  // Without a curve, a resource has the value 1 from 1 June on. "Curve=" is kept as given and
  // leaves the resource without a histogram.
  const std::string points = values.try_emplace("Curve", "1:1").first->second;
  if (points.empty()) return;
  const YcCurveCollection curves =
      chart.HistogramCollection().CreateHistogram(id).CurveCollection();
  // The prefix keeps this curve apart from the input, which has the plain ID. curve() cuts it off
  // again to find the histogram.
  curves.Add((table == "Materials" ? "Stock_" : "Load_") + id);
  const YcCurve input = curves.Add(id);
  for (const std::string& point : piecesOf(points, '/')) {
    // In "1:1/5:0", the second point sets 0 from day 5, as std::stoi stops at the colon.
    input.SetValues(june(std::stoi(point)), point.substr(point.find(':') + 1));
  }
}

// The resource "?" is not there.
void Workshop::assign(const std::string& operation, const std::string& resource, Values values) {
  // An unknown name becomes a machine, so simple plans need no line for it. Materials and crews
  // must therefore be added before they are first assigned.
  if (resource != "?" && !resourceFields_.contains(resource)) addResource("Machines", resource, {});
  values["ID"] = std::to_string(++lastID_);
  values.try_emplace("Operation", operation);
  // The table of the resource is also the name of the field for it: a crew goes into "Crews".
  values.try_emplace(resource == "?" ? "Machines" : resourceFields_[resource], resource);
  addRecord("Assignments", values);
}

// Status 0 shows the dates and any other status just its number, so a plan may read "a 1-3.5, b
// 2".
std::string Workshop::plan() const {
  std::string plan;
  for (const YcDataRecord& operation : records("Maindata")) {
    const auto text = [&](const char* field) {
      return shopText(operation.DataField(indexOf(field)));
    };
    append(plan,
           operation.ID() + " " +
               (text("Status") == "0" ? text("Start") + "-" + text("End") : text("Status")),
           ", ");
  }
  return plan;
}

// Has one entry for each record of the field's table, with "-" for empty ones, so positions match
// the records.
std::string Workshop::column(const std::string& field) const {
  std::string column;
  for (const YcDataRecord& record : records(shopField(field).table)) {
    append(column, shopText(record.DataField(indexOf(field))));
  }
  return column;
}

std::string Workshop::curve(const std::string& name) const {
  // "Load_m" leads to the histogram "m". A name without "_" is used whole, since npos + 1 is 0, so
  // the input curve can be read too.
  const YcHistogram histogram =
      chart.HistogramCollection().HistogramByName(name.substr(name.find('_') + 1));
  // Although the method is const, the histogram stays visible in the chart afterwards.
  histogram.SetVisible(true);
  const YcCurve curve = histogram.CurveCollection().CurveByName(name);
  std::string changes;
  double last = 0;
  for (int day = 1; day <= 30; ++day) {
    // Asks at noon, away from midnight, where the days given in a test's text begin.
    const double value = curve.GetValuesEx(june(day) + std::chrono::hours(12)).value().LeftValue;
    // Lists only days on which the value differs from the day before, starting from 0. A curve
    // with 1 until day 4 and 0 from then on gives "1:1 5:0", and one that stays 0 gives an empty
    // text.
    if (std::exchange(last, value) != value) {
      append(changes, std::to_string(day) + ":" + shopText(value));
    }
  }
  return changes;
}

// Covers all tables of the chart, with a line for each record, so two states of the whole plan can
// be compared at once.
std::string Workshop::allRecords() const {
  std::string all;
  for (const YcDataTable& table : chart.DataTableCollection()) {
    for (const YcDataRecord& record : table.DataRecordCollection()) {
      for (const FieldValue& value : record.AllData()) append(all, shopText(value));
      all += '\n';
    }
  }
  return all;
}

}  // namespace support

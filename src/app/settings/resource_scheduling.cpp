/*
 * Keeps the scheduling settings in arrays indexed by enum and moves them between memory and the
 * configuration by means of constant tables of keys in the same order. One walk, forEachKey, pairs
 * each stored key with its member and serves both reading and writing, so a new row in a table is
 * enough for both directions. The value kResSchedNotSet stands for a setting without a key. The
 * functions after the class hold no state: they select their section and then read or change
 * single keys of the configuration, whose names are built from numbers.
 */
#include "app/settings/resource_scheduling.h"

#include <algorithm>
#include <cinttypes>
#include <climits>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"
#include "app/settings/flag_keys.h"

namespace app {
namespace {

constexpr TextView kConnectionsSection = u"ResourceSchedulingConnections";
constexpr TextView kUGParamsSection = u"ResourceSchedulingUGParams";

// The tables have the order of their enums.

struct ResSchedNumberKey {
  // Rows without a key still take up a place, as the position in the table is the index in
  // numbers_. Their settings get the initial value and are passed over by forEachKey.
  TextView key;  // empty for one that isn't stored
  int initial = kResSchedNotSet;
};
constexpr ResSchedNumberKey kResSchedNumbers[] = {
    {u"MaximumTimeSpan"},
    {u"ResourceCapacityType"},
    {u"PlanningStrategy"},
    {u"CompletionType"},
    {u"BaseTimeUnit"},
    {u"BaseTimeUnitsPerStep", 1},
    {u"LinksEnabled"},
    {u"FullUsageOfPlanningUnits"},
    {u"DataRecordEventsEnabled"},
    {u"ResourceSelectionStrategy"},
    {u"Version", static_cast<int>(ResSchedMode::nodes)},
    {u""},
    {u"ToleranceTimeOnASAPDueDates", 0},
    {u"ToleranceTimeOnJITReleaseDates"},
    {u"PlanningStartDate", 0},
    {u"PlanningEndDate", 0},
    {u"DefaultOperationMaxInterruptionTime", 0},
    {u"UGParamsDim1"},
    {u"UGParamsDim2"},
    {u"InternalMultiplier"},
    {u"ExactEvaluationOfResultTimes"},
    {u"InternalEliminationOfUnusedResources"},
    {u"InternalDebugFileForFamilies"},
    {u"StrippedDebugFile"},
    {u"ToleranceTimeOnStartLockDates", 0},
    {u"OneTaskPerOperationMode", 0},
    {u"BaseCalendarUsageForSupplementTimes"},  // stored files have the load limit type under this
    {u"", 0},
};
// This checks the number of rows, not their order. Two swapped rows would still compile, and each
// setting would be stored under the key of the other.
static_assert(std::ssize(kResSchedNumbers) == static_cast<int>(ResSchedIntSettingEnum::count));

struct ResSchedFieldKey {
  TextView key;
  // By default the key without its ending: in "TaskDueDateField" the last "Field" begins at 11,
  // which leaves "TaskDueDate". A key without that ending would be taken whole, since substr
  // accepts npos as a length. The default uses key, so key has to be declared first.
  TextView name = key.substr(0, key.rfind(u"Field"));  // in messages
};
constexpr ResSchedFieldKey kResSchedFields[] = {
    {u"TaskReleaseDateField"},
    {u"TaskDueDateField"},
    {u"TaskQuantityField"},
    {u"OperationCompletionField", u"OperationWorkInProcess"},
    {u"ResourceHistogramField"},
    {u"ResourceCurveField"},
    {u"OperationResultStartDateField"},
    {u"OperationResultProcessingTimeField"},
    {u"OperationResultEndDateField"},
    {u"TaskPriorityField"},
    {u"OperationASAPStartLockDateField"},
    {u"TaskLevelField"},
    {u"TaskPlanningStrategyField"},
    {u"OperationResultStatusField"},
    {u"OperationPreparationTimeField"},
    {u"OperationPostTimeField"},
    {u"OperationMinSupplementTimeField", u"OperationMinimumSupplementTime"},
    {u"TaskResultProcessingStepField"},
    {u"AssignmentOperationIDField"},
    {u"OperationTaskIDField"},
    {u"LinkPreTaskIDField", u"LinkPredecessorTaskID"},
    {u"LinkSucTaskIDField", u"LinkSuccessorTaskID"},
    {u"AssignmentQuantityMultiplierField"},
    {u"OperationSequenceNumberField"},
    {u"OperationRouteField"},
    {u"OperationQuantityMultiplierField"},
    {u"TaskResultStartDateField"},
    {u"TaskResultEndDateField"},
    {u"TaskResultProcessingTimeField"},
    {u"TaskResultRouteField"},
    {u"AssignmentIsResultField"},
    {u"AssignmentIsVisibleField"},
    {u"LinkDurationField"},
    {u"AssignmentMinimumLoadField"},
    {u"AssignmentMaximumLoadField"},
    {u"OperationOverlapQuantityField"},
    {u"OperationMaxInterruptionTimeField", u"OperationMaximumInterruptionTime"},
    {u"OperationMaxSupplementTimeField", u"OperationMaximumSupplementTime"},
    {u"OperationResultSelectedTimingResourceIDField"},
    {u"OperationResultPreparationStartDateField"},
    {u"OperationResultPostEndDateField"},
    {u"OperationResultSupplementEndDateField"},
    {u"AssignmentResourceSelectionStrategyField"},
    {u"OperationJITEndLockDateField"},
    {u"TaskResultPreparationStartDateField"},
    {u"TaskResultPostEndDateField"},
    {u"OperationLoadPerItemField"},
    {u"AssignmentLoadOrConsumptionPerItemField"},
    {u"OperationResultSelectedTimingResourceNameField", u"5909"},
    {u"LinkPreOperationIDField", u"LinkPredecessorOperationID"},
    {u"LinkSucOperationIDField", u"LinkSuccessorOperationID"},
    {u"OperationPreparationOffsetField"},
    {u"OperationPostOffsetField"},
};
static_assert(std::ssize(kResSchedFields) == static_cast<int>(ResSchedFieldSettingEnum::count));

// These are stems: withResourceType adds the type, which gives the key "ResourceNameField(3)" and,
// for messages, "ResourceName(3)". No assertion guards the length here, but forEachKey runs to the
// size of the enum's array, so a new enumerator needs its row.
constexpr ResSchedFieldKey kResSchedTypeFields[] = {
    {u"AssignmentResourceIDField"},
    {u"ResourceGroupIDField"},
    {u"ResourceNameField"},
    {u"ResourceCapacityTypeField"},
    {u"ResourceConstraintTypeField"},
    {u"ResourceSoftConstraintStartDateField"},
    {u"ResourceCalendarField", u"ResourceCalendarName"},
    {u"ResourceEfficiencyField"},
};

struct ResSchedTextKey {
  TextView key;
  // A text that isn't empty here has a second effect: writeResSchedValue then stores an empty
  // value instead of deleting the key.
  TextView initial = {};
};
constexpr ResSchedTextKey kResSchedTexts[] = {
    {u"ResourceLoadCurvePrefix", u"Load_"},
    {u"AssignmentTableName"},
    {u"LinkTableName"},
    {u"DefaultCalendarName"},
    {u"TaskTableName"},
    {u"OperationTableName"},
    {u"ResourceStockCurvePrefix", u"Stock_"},
};
constexpr ResSchedTextKey kResSchedTypeTexts[] = {{u"ResourceTableName"},
                                                  {u"ResourceGroupTableName"}};

Text withResourceType(TextView stem, int type) { return Text(stem) + u'(' + toText(type) + u')'; }

Text paramKey(int number) { return u"Param" + toText(number); }

Text connectionKey(int table, int index) {
  return u"InternalConnection_" + toText(table) + u'_' + toText(index);
}

Text ugParamKey(int index) { return u"UGParam_" + toText(index); }

void readResSchedValue(const KlBAIniFile& ini, TextView key, int& value) {
  // An empty entry counts as missing, so a number keeps the value it had, at first the one from
  // kResSchedNumbers.
  if (const Text text = ini.readString(key); !text.empty()) value = toInt(text);
}

void readResSchedValue(const KlBAIniFile& ini, TextView key, Text& value) {
  // Unlike a number, a text may be stored empty. Testing for the key lets an empty
  // "ResourceLoadCurvePrefix" replace the initial "Load_".
  if (ini.existsKey(key)) value = ini.readString(key);
}

void writeResSchedValue(KlBAIniFile& ini, TextView key, int value) {
  // For settings that are choices this drops a real choice too: ResSchedCapacityType::finite is -1
  // and has no key, while infinite is written as "0". The initial -1 in the table brings finite
  // back when the key is missing.
  ini.writeString(key, value == kResSchedNotSet ? Text() : toText(value),
                  KlBAIniFile::EmptyValue::deletesKey);
}

// An empty prefix is not the usual one: it says that there are to be no curves.
void writeResSchedValue(KlBAIniFile& ini, TextView key, const Text& value) {
  // Keys that aren't in kResSchedTexts, such as "ResourceTableName(3)", end up at the end of the
  // range and count as usually empty, so clearing them deletes the key.
  const auto* const known = std::ranges::find(kResSchedTexts, key, &ResSchedTextKey::key);
  const bool isUsuallyEmpty = known == std::end(kResSchedTexts) || known->initial.empty();
  ini.writeString(key, value,
                  isUsuallyEmpty ? KlBAIniFile::EmptyValue::deletesKey
                                 : KlBAIniFile::EmptyValue::isStored);
}

}  // namespace

// The names of the tables by type need no loop, as a Text starts out empty. Fields must be filled,
// because 0 would be a valid index of a field.
ResSchedSettings::ResSchedSettings() {
  for (std::size_t i = 0; i < numbers_.size(); ++i) numbers_[i] = kResSchedNumbers[i].initial;
  for (std::size_t i = 0; i < texts_.size(); ++i) texts_[i] = kResSchedTexts[i].initial;
  resourceTypes_.fill(kResSchedNotSet);
  fields_.fill(kResSchedNotSet);
  for (ByType<int>& fields : typeFields_) fields.fill(kResSchedNotSet);
}

// The settings come as auto& so that the same walk works for a const object when writing and a
// changeable one when reading. The visitor is called with numbers and with texts, and overloads of
// the helpers above pick the right treatment.
void ResSchedSettings::forEachKey(auto& settings, const auto& visit) {
  const auto visitTypes = [&](TextView stem, auto& values) {
    for (int type = 0; type < kResourceTypes; ++type) {
      visit(withResourceType(stem, type), values[type]);
    }
  };
  // Calls visitOne with the key and value of each row that has a key. For settings by type
  // visitOne is visitTypes, which turns one stem into kResourceTypes keys, from "ResourceType(0)"
  // to "ResourceType(24)" in the case of that stem.
  const auto visitAll = [](const auto& keys, auto& values, const auto& visitOne) {
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (!keys[i].key.empty()) visitOne(keys[i].key, values[i]);
    }
  };
  visitAll(kResSchedNumbers, settings.numbers_, visit);
  visitTypes(u"ResourceType", settings.resourceTypes_);
  visitAll(kResSchedFields, settings.fields_, visit);
  visitAll(kResSchedTypeFields, settings.typeFields_, visitTypes);
  visitAll(kResSchedTexts, settings.texts_, visit);
  visitAll(kResSchedTypeTexts, settings.typeTexts_, visitTypes);
}

void ResSchedSettings::read(KlBAIniFile& ini) {
  if (!ini.existsSection(kResourceSchedulingSection)) return;
  forEachKey(*this, [&](TextView key, auto& value) { readResSchedValue(ini, key, value); });
}

void ResSchedSettings::write(KlBAIniFile& ini) const {
  ini.setSection(kResourceSchedulingSection);
  forEachKey(*this,
             [&](TextView key, const auto& value) { writeResSchedValue(ini, key, value); });
}

Text ResSchedSettings::nameOf(ResSchedFieldSettingEnum which) {
  return Text(kResSchedFields[at(which)].name);
}

Text ResSchedSettings::nameOf(ResSchedIndexedFieldSettingEnum which, int type) {
  return withResourceType(kResSchedTypeFields[at(which)].name, type);
}

// The block has three places for each key; no key reaches the first.
std::vector<ResSchedParam> readResSchedParams(KlBAIniFile& ini) {
  constexpr int kPlaces = 3;
  std::vector<ResSchedParam> params;
  ini.setSection(kResourceSchedulingSection);
  for (int number = 0; number < kResSchedParams; ++number) {
    const Text values = ini.readString(paramKey(number));
    for (const int item : {0, 1}) {
      const Text value = KlBATool::getSubStringWithDefault(values, item);
      // Param4 with the values "8,9" gives index 13 with 8 and index 14 with 9. An empty value
      // adds nothing, so that parameter of the engine isn't replaced.
      if (!value.empty()) params.push_back({kPlaces * number + 1 + item, toInt(value)});
    }
  }
  return params;
}

void setResSchedParam(KlBAIniFile& ini, int code, int value) {
  ini.setSection(kResourceSchedulingSection);
  // Code 42 means the key Param4 and its second value, at place 1. The last digit has to be 1 or
  // 2, as readResSchedParams looks at no other places.
  const Text key = paramKey(code / 10);
  Text values = ini.readString(key);
  KlBATool::replaceSubString(values, toText(value), code % 10 - 1);
  if (values == u",") values.clear();
  ini.writeString(key, values, KlBAIniFile::EmptyValue::deletesKey);
}

std::vector<ResSchedFieldConnection> getResSchedFieldConnections(
    KlBAIniFile& ini, ResSchedFieldConnection::Table table, int count) {
  constexpr int kEndMark = INT_MAX;
  std::vector<ResSchedFieldConnection> connections;
  ini.setSection(kConnectionsSection);
  for (int index = 0; index < count; ++index) {
    const Text values = ini.readString(connectionKey(static_cast<int>(table), index));
    const auto item = [&](int place) { return KlBATool::getSubStringWithDefault(values, place); };
    const Text source = item(0);
    // Looking for a digit tells a missing entry from the source 0, which is valid. The list ends
    // at the first gap: with entries 0 and 2 but no 1, entry 2 isn't found. A source of INT_MAX
    // ends it as well, even if more entries follow.
    if (source.find_first_of(u"0123456789") == Text::npos || toInt(source) == kEndMark) break;
    connections.push_back({toInt(source), toInt(item(1)),
                           static_cast<ResSchedFieldConnection::Kind>(toInt(item(2)))});
  }
  return connections;
}

void setResSchedFieldConnection(KlBAIniFile& ini, int table, int index,
                                const ResSchedFieldConnection& connection) {
  ini.setSection(kConnectionsSection);
  // The table is an int and not the enum so that it can carry this mark. The index and the
  // connection are then ignored.
  if (table == kResSchedNotSet) {
    ini.deleteSection();
    return;
  }
  // The order source, column, kind is the one getResSchedFieldConnections takes apart by place.
  // Indexes have to be filled from 0 without gaps, or the reader stops before this entry.
  ini.writeString(connectionKey(table, index),
                  KlBATool::joinList({toText(connection.source), toText(connection.column),
                                      toText(static_cast<int>(connection.kind))}));
}

Text getResSchedUGParam(KlBAIniFile& ini, int index) {
  ini.setSection(kUGParamsSection);
  return ini.readString(ugParamKey(index));
}

void setResSchedUGParam(KlBAIniFile& ini, int index, TextView text) {
  ini.setSection(kUGParamsSection);
  // Has to come after setSection, as the deletion applies to the section selected there.
  if (index == kResSchedNotSet) {
    ini.deleteSection();
  } else {
    ini.writeString(ugParamKey(index), text);
  }
}

}  // namespace app

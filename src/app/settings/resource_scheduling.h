#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "app/base/texts/text.h"

// The settings of resource scheduling: which tables and fields it works on, and how it plans.
namespace app {

class KlBAIniFile;

inline constexpr int kResSchedNotSet = -1;
// Each kind of resource has a table of its own, and its own value of the indexed settings.
inline constexpr int kResourceTypes = 25;

// A switch is on while it is kResSchedNotSet, unless its line says otherwise.
enum class ResSchedIntSettingEnum {
  maximumTimeSpan,    // in base time units
  capacityType,       // ResSchedCapacityType
  planningStrategy,   // ResSchedStrategy
  workInProcessType,  // ResSchedWorkInProcess
  baseTimeUnit,       // a TimeUnit; not set: the project's time step
  baseTimeUnitsPerStep,
  linksEnabled,
  fullUsageOfPlanningUnits,
  dataRecordEventsDisabled,
  selectionStrategy,  // that of the planning engine, less one
  schedulerMode,      // ResSchedMode
  resultProcessingStepCount,
  toleranceOnDueDates,  // this and the other tolerances in base time units
  toleranceOnReleaseDates,
  planningStart,  // both in seconds; 0: that end of the time scale
  planningEnd,
  defaultMaximumInterruption,
  userParameterRows,
  userParameterColumns,
  internalMultiplier,
  resultTimesInWholeSteps,
  eliminateUnusedResources,
  resourceDescriptionFile,  // on at 0
  compactDebugDump,         // on at 0
  toleranceOnStartLocks,
  oneTaskPerOperation,  // on unless it is 0
  loadLimitType,        // ResSchedLoadLimits
  baseCalendarForSupplements,
  count
};

enum class ResSchedIndexedIntSettingEnum { resourceType, count };  // ResSchedResourceType

// Each is the index of a field in its table.
enum class ResSchedFieldSettingEnum {
  taskReleaseDate,
  taskDueDate,
  taskQuantity,
  operationWorkInProcess,
  resourceHistogram,
  resourceCurve,
  operationResultStart,
  operationResultProcessingTime,
  operationResultEnd,
  taskPriority,
  operationStartLock,
  taskLevel,
  taskPlanningStrategy,
  operationResultStatus,
  operationPreparationTime,
  operationPostTime,
  operationMinimumSupplement,
  taskResultProcessingStep,
  assignmentOperation,
  operationTask,
  linkPredecessorTask,
  linkSuccessorTask,
  assignmentQuantityMultiplier,
  operationSequenceNumber,
  operationRoute,
  operationQuantityMultiplier,
  taskResultStart,
  taskResultEnd,
  taskResultProcessingTime,
  taskResultRoute,
  assignmentIsResult,
  assignmentIsVisible,
  linkDuration,
  assignmentMinimumLoad,
  assignmentMaximumLoad,
  operationOverlapQuantity,
  operationMaximumInterruption,
  operationMaximumSupplement,
  operationResultResourceID,
  operationResultPreparationStart,
  operationResultPostEnd,
  operationResultSupplementEnd,
  assignmentSelectionStrategy,
  operationEndLock,
  taskResultPreparationStart,
  taskResultPostEnd,
  operationLoadPerItem,
  assignmentLoadPerItem,
  operationResultResourceName,
  linkPredecessorOperation,
  linkSuccessorOperation,
  operationPreparationOffset,
  operationPostOffset,
  count
};

// The first is a field of the assignments, the others are those of the type's resources.
enum class ResSchedIndexedFieldSettingEnum {
  assignmentResource,
  group,
  name,
  capacityType,
  constraintType,
  softConstraintStart,
  calendar,
  efficiency,
  count
};

enum class ResSchedStringSettingEnum {
  loadCurvePrefix,
  assignmentTable,
  linkTable,
  defaultCalendar,
  taskTable,
  operationTable,
  stockCurvePrefix,
  count
};

enum class ResSchedIndexedStringSettingEnum { resourceTable, groupTable, count };

// The values of those integer settings that are choices.
enum class ResSchedMode { nodes = 1, tables = 2 };
enum class ResSchedCapacityType { finite = -1, infinite = 0 };
enum class ResSchedStrategy { asSoonAsPossible = -1, justInTime = 0 };
enum class ResSchedWorkInProcess { percentage = -1, completed = 0, remaining = 1 };
enum class ResSchedLoadLimits { percentage = -1, absolute = 1 };
enum class ResSchedResourceType { timing = -1, work = 0, material = 1 };

// The section "ResourceScheduling". A `type` lies below kResourceTypes.
class ResSchedSettings {
 public:
  ResSchedSettings();

  // A key that is missing or empty leaves its value; a value that is not set has no key.
  void read(KlBAIniFile& ini);
  void write(KlBAIniFile& ini) const;

  int operator[](ResSchedIntSettingEnum which) const { return numbers_[at(which)]; }
  int& operator[](ResSchedIntSettingEnum which) { return numbers_[at(which)]; }
  int operator[](ResSchedFieldSettingEnum which) const { return fields_[at(which)]; }
  int& operator[](ResSchedFieldSettingEnum which) { return fields_[at(which)]; }
  const Text& operator[](ResSchedStringSettingEnum which) const { return texts_[at(which)]; }
  Text& operator[](ResSchedStringSettingEnum which) { return texts_[at(which)]; }

  template <class Value>
  using ByType = std::array<Value, kResourceTypes>;
  const ByType<int>& operator[](ResSchedIndexedIntSettingEnum) const { return resourceTypes_; }
  ByType<int>& operator[](ResSchedIndexedIntSettingEnum) { return resourceTypes_; }
  const ByType<int>& operator[](ResSchedIndexedFieldSettingEnum which) const {
    return typeFields_[at(which)];
  }
  ByType<int>& operator[](ResSchedIndexedFieldSettingEnum which) { return typeFields_[at(which)]; }
  const ByType<Text>& operator[](ResSchedIndexedStringSettingEnum which) const {
    return typeTexts_[at(which)];
  }
  ByType<Text>& operator[](ResSchedIndexedStringSettingEnum which) { return typeTexts_[at(which)]; }

  // What messages call a field: "TaskDueDate", "ResourceName(3)".
  static Text nameOf(ResSchedFieldSettingEnum which);
  static Text nameOf(ResSchedIndexedFieldSettingEnum which, int type);

 private:
  template <class Enum, class Value>
  using For = std::array<Value, static_cast<std::size_t>(Enum::count)>;
  static constexpr std::size_t at(auto which) { return static_cast<std::size_t>(which); }
  static void forEachKey(auto& settings, const auto& visit);

  For<ResSchedIntSettingEnum, int> numbers_;
  ByType<int> resourceTypes_;
  For<ResSchedFieldSettingEnum, int> fields_;
  For<ResSchedIndexedFieldSettingEnum, ByType<int>> typeFields_;
  For<ResSchedStringSettingEnum, Text> texts_;
  For<ResSchedIndexedStringSettingEnum, ByType<Text>> typeTexts_;
};

// What follows is for experts of the planning engine, and stands only in the configuration.

// "Param0" to "Param50" each have two values, which replace parameters of the engine.
inline constexpr int kResSchedParams = 51;
struct ResSchedParam {
  int index;  // in the engine's parameter block
  int value;
};
std::vector<ResSchedParam> readResSchedParams(KlBAIniFile& ini);
// The last digit of the code counts the values from 1, the others are the number of the key.
void setResSchedParam(KlBAIniFile& ini, int code, int value);

// Fills one more column of the rows of an array of the engine.
struct ResSchedFieldConnection {
  enum class Table { tasks, operations, resources, links, stockInfos, stocks, calendars, count };
  enum class Kind : uint8_t { integerField, constant, copyOfColumn, numberField };

  int source = 0;  // a field, the constant, or a column
  int column = 0;
  Kind kind = Kind::integerField;

  bool operator==(const ResSchedFieldConnection&) const = default;
};
// Up to the first that is missing, and no more than `count`.
std::vector<ResSchedFieldConnection> getResSchedFieldConnections(
    KlBAIniFile& ini, ResSchedFieldConnection::Table table, int count);
// The table kResSchedNotSet removes all connections.
void setResSchedFieldConnection(KlBAIniFile& ini, int table, int index,
                                const ResSchedFieldConnection& connection);

// Rows of free values. The index kResSchedNotSet removes them all.
Text getResSchedUGParam(KlBAIniFile& ini, int index);
void setResSchedUGParam(KlBAIniFile& ini, int index, TextView text);

}  // namespace app

/*
 * Implements the properties of both resource scheduler interfaces on one set of planning settings
 * that belongs to the project. Small accessor types translate between the public value and the
 * stored form, a Property joins such an accessor with an optional check, and the macros at the end
 * turn each Property into a getter and a setter. Because both interfaces use the same settings, a
 * value set through one is read through the other wherever they name the same setting. Settings
 * that exist once per resource type take an index and go through readOfType and writeOfType
 * instead.
 */
#include "app/data/data_table_handler.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/resource_scheduling.h"
#include "control/base/property.h"
#include "gantt/resource_scheduler.h"

namespace gantt {

using namespace detail;

namespace {

using Setting = ResSchedIntSettingEnum;
using TextSetting = ResSchedStringSettingEnum;
using Field = ResSchedFieldSettingEnum;
using TypeField = ResSchedIndexedFieldSettingEnum;
using TypeText = ResSchedIndexedStringSettingEnum;

// For reading only. Accessors fetch the settings anew on each call and keep no reference between
// calls.
const ResSchedSettings& planningOf(Binding& bound) {
  return bound.project().getParameterData().getResSchedSettings();
}
// The way to write a planning setting. Checks belong before this call, so that a refused value
// never gets as far as asking for changeable settings.
ResSchedSettings& changePlanning(Binding& bound) {
  return bound.project().getParameterData().changeResSchedSettings();
}

// Keeps an int exactly as it is given. The enum type of `which` selects the group of settings, so
// the same accessor serves plain settings and field indexes. It checks nothing itself: limits are
// given to the Property around it.
template <class Which>
struct Kept {
  using Bound = Binding;
  Which which;

  int read(Bound& bound) const { return planningOf(bound)[which]; }
  void write(Bound& bound, int value) const { changePlanning(bound)[which] = value; }
};
// Lets a row say Kept{Field::taskDueDate} without naming the enum type a second time.
template <class Which>
Kept(Which) -> Kept<Which>;

// The public side speaks UTF-8 and the settings hold Text, so both directions convert. Reading
// returns a copy that later changes do not touch.
struct KeptText {
  using Bound = Binding;
  TextSetting which;

  std::string read(Bound& bound) const { return toUtf8(planningOf(bound)[which]); }
  void write(Bound& bound, const std::string& text) const {
    changePlanning(bound)[which] = fromUtf8(text);
  }
};

// Dates are kept as unsigned seconds in an int setting. Later dates therefore look negative there:
// 3,000,000,000 seconds are stored as -1,294,967,296. Compare such settings only after casting
// them back.
struct KeptDate {
  using Bound = Binding;
  Setting which;

  DateTime read(Bound& bound) const {
    // The cast to unsigned restores the full range, so the stored -1,294,967,296 becomes
    // 3,000,000,000 again. Without it a late date would be taken for a negative number.
    return toDateTime(bound.control(), static_cast<uint32_t>(planningOf(bound)[which]));
  }
  void write(Bound& bound, DateTime date) const {
    const uint32_t seconds = toSeconds(bound.control(), date);
    changePlanning(bound)[which] = static_cast<int>(seconds);
  }
};

// A yes or no that is kept as an int. Reading takes any value other than 0 as set, so other code
// should test these settings against 0 and not against 1.
struct Switch {
  using Bound = Binding;
  Setting which;
  // True for a setting that says the contrary of its property, such as one that disables what the
  // property enables.
  bool isOpposite = false;

  // With isOpposite, a stored 0 gives false != true, which reads as on. Any other stored value
  // gives true != true, which reads as off.
  bool read(Bound& bound) const { return (planningOf(bound)[which] != 0) != isOpposite; }
  void write(Bound& bound, bool on) const {
    // The mirror of read: switching on an opposite setting gives true != true and so stores 0, and
    // switching it off stores kResSchedNotSet. For a plain setting it is the other way round.
    changePlanning(bound)[which] = on != isOpposite ? kResSchedNotSet : 0;
  }
};

// Nodes have one type of resources.
struct OfFirstType {
  using Bound = Binding;
  // Names a list with one field index for each resource type, of which this accessor uses entry 0
  // alone. The second interface reaches the same entry when it is called with type 0, so the two
  // always agree on it.
  TypeField which;

  int read(Bound& bound) const { return planningOf(bound)[which][0]; }
  void write(Bound& bound, int field) const { changePlanning(bound)[which][0] = field; }
};

// It reads as the unit of the project until it is set, and is another thing once it is set to that.
struct BaseUnit {
  using Bound = Binding;

  // Asks for the stored value and not for what read returns. If nothing is set and the project
  // uses days, read gives days, yet holds says no to days, so that setting days is still carried
  // out and fixes the unit.
  bool holds(Bound& bound, int unit) const {
    return planningOf(bound)[Setting::baseTimeUnit] == unit;
  }
  // The project's unit is looked up at each reading and never stored here. As long as the setting
  // is unset, a change of the project's unit shows at once; afterwards it has no effect.
  int read(Bound& bound) const {
    return holds(bound, kResSchedNotSet)
               ? static_cast<int>(bound.project().getProjectData().getTimeUnit())
               : planningOf(bound)[Setting::baseTimeUnit];
  }
  // Storing kResSchedNotSet would make the unit follow the project again.
  void write(Bound& bound, int unit) const { changePlanning(bound)[Setting::baseTimeUnit] = unit; }
};

// The public values lie one above the stored ones: a stored 0 reads as 1, and writing 2 stores 1.
// Both directions must shift by the same amount, or a value would wander each time it is read and
// set again.
struct LoadLimitType {
  using Bound = Binding;

  int read(Bound& bound) const { return planningOf(bound)[Setting::loadLimitType] + 1; }
  void write(Bound& bound, int type) const {
    changePlanning(bound)[Setting::loadLimitType] = type - 1;
  }
};

// Not a planning setting but a parameter flag, so it bypasses planningOf and changePlanning. It is
// read through the control and written through the project's parameter data, and both must use the
// same flag.
struct DebugSwitch {
  using Bound = Binding;
  static constexpr ParameterFlag kFlag = ParameterFlag::resourceSchedulingDebug;

  bool read(Bound& bound) const { return bound.control().getFlag(kFlag); }
  void write(Bound& bound, bool on) const { bound.project().getParameterData().setFlag(kFlag, on); }
};

// In the table of the chart's links, or in the one that the settings name.
void checkLinkField(Binding& bound, int field) {
  // A missing table has no fields. Otherwise an index up to the field count will do, and a higher
  // one only if the table knows it as an ID: with 10 fields, 7 passes at once, while 25 has to be
  // found.
  const auto mayHave = [field](const RyDataTable* table) {
    return table &&
           (field <= table->getDataTableFieldCount() || table->getDataTableFieldByID(field));
  };
  const RyMultiProject& project = bound.project();
  // The table name is taken from the settings at the moment of the check. A field that only the
  // named table has is therefore accepted only after that name has been set, so the order of the
  // two setters matters.
  const Text& named = planningOf(bound)[TextSetting::linkTable];
  // Values from kResSchedNotSet up to 0 pass without a look at the tables, so the field can be
  // cleared even while no link table exists. For a positive one, either table is enough.
  checkRange(field >= kResSchedNotSet &&
             (field <= 0 || mayHave(project.getRyDataTableByContext(TableKind::relation)) ||
              mayHave(project.getDataTableHandler().getDataTableByName(named))));
}

// Turns the first and last choice of an enum into int limits. This suits only enums whose values
// follow each other without gaps, since a number in between that names no choice would pass as
// well. A choice added beyond an end needs new limits in the rows below.
template <class Choice>
constexpr Range between(Choice least, Choice most) {
  return {static_cast<int>(least), static_cast<int>(most)};
}

// The rows from here on that have names are mostly used by both interfaces, so that a value is
// checked alike whichever way it comes in. The lower limit here lets the caller take the limit
// away again.
constexpr Property kTimeSpanLimit{Kept{Setting::maximumTimeSpan}, Range{kResSchedNotSet, 100'000}};
// The limits come from the internal enum, although the property has a public enum type. As the
// number is stored unchanged, both enums have to give the same strategy the same number. The same
// goes for the capacity type and the work in process type.
constexpr Property kPlanningStrategy{
    Kept{Setting::planningStrategy},
    between(ResSchedStrategy::asSoonAsPossible, ResSchedStrategy::justInTime)};
constexpr Property kCapacityType{
    Kept{Setting::capacityType},
    between(ResSchedCapacityType::finite, ResSchedCapacityType::infinite)};
constexpr Property kWorkInProcessType{
    Kept{Setting::workInProcessType},
    between(ResSchedWorkInProcess::percentage, ResSchedWorkInProcess::remaining)};
// Here the limits are taken from the public enum itself.
constexpr Property kSelectionStrategy{
    Kept{Setting::selectionStrategy},
    between(YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSSequential,
            YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSFirstAvailable)};
// BaseUnit brings its own holds, which decides whether setting the unit counts as a change.
constexpr Property kBaseTimeUnit{BaseUnit{}};
constexpr Property kUnitsPerStep{Kept{Setting::baseTimeUnitsPerStep}, Range{0}};
constexpr Property kFullUsage{Switch{Setting::fullUsageOfPlanningUnits}};
// The setting tells whether events are disabled, hence the second argument: enabling them stores
// 0.
constexpr Property kRecordEvents{Switch{Setting::dataRecordEventsDisabled, true}};
constexpr Property kDebugFiles{DebugSwitch{}};
constexpr Property kDefaultInterruption{Kept{Setting::defaultMaximumInterruption}, Range{0}};
// Uses a function because the valid fields depend on the tables of the project at hand, which a
// fixed Range cannot express.
constexpr Property kLinkDuration{Kept{Field::linkDuration}, checkLinkField};

// Value cannot be deduced from the arguments, so the caller names it. `which` may come from any of
// the enums for settings by type, and its type picks the list that is read.
template <class Value>
Value readOfType(const Handle& scheduler, auto which, int type) {
  return call(scheduler, [&](Binding& bound) {
    // Valid types run from 0 to kResourceTypes - 1. The check has to come before the type is used
    // as an index below.
    checkRange(type >= 0 && type < kResourceTypes);
    // Only the branch that fits Value is compiled, which is necessary because the text conversion
    // does not accept a number.
    if constexpr (std::is_same_v<Value, std::string>) {
      return toUtf8(planningOf(bound)[which][type]);
    } else {
      // Numbers and enums are both stored as int, and the cast gives the caller back the type
      // asked for.
      return static_cast<Value>(planningOf(bound)[which][type]);
    }
  });
}

// The counterpart of readOfType, with Value deduced from what is passed. Only the type is checked
// here; the value is stored as it comes.
template <class Value>
void writeOfType(const Handle& scheduler, auto which, int type, const Value& value) {
  call(scheduler, [&](Binding& bound) {
    // Stands before changePlanning, so a refused type leaves the settings as they were.
    checkRange(type >= 0 && type < kResourceTypes);
    if constexpr (std::is_same_v<Value, std::string>) {
      changePlanning(bound)[which][type] = fromUtf8(value);
    } else {
      changePlanning(bound)[which][type] = static_cast<int>(value);
    }
  });
}

}  // namespace

// The class name is built into this macro, which is defined anew for the second interface further
// down. A FIELD line moved from one block to the other would thus declare its property for another
// class.
#define FIELD(Name, field) \
  GANTT_PROPERTY(YcResourceScheduler1, Name, int, Property{Kept{Field::field}})

// Several properties differ in name between the interfaces but share a setting.
// ReleaseDateNodeDataField here and TaskReleaseDateFieldIndex below both use taskReleaseDate, and
// ModifyEventsEnabled is the same switch as DataRecordEventsEnabled. Changing what one of them
// stores changes the other as well.
GANTT_PROPERTY(YcResourceScheduler1, PlanningStrategy, YcResourceSchedulingPlanningStrategy,
               kPlanningStrategy)
GANTT_PROPERTY(YcResourceScheduler1, PlanningTimeSpanLimit, int, kTimeSpanLimit)
GANTT_PROPERTY(YcResourceScheduler1, BaseTimeUnit, YcTimeUnit, kBaseTimeUnit)
GANTT_PROPERTY(YcResourceScheduler1, BaseTimeUnitsPerStep, int, kUnitsPerStep)
GANTT_PROPERTY(YcResourceScheduler1, FullUsageOfPlanningUnitsEnabled, bool, kFullUsage)
GANTT_PROPERTY(YcResourceScheduler1, ResourceCapacityType, YcResourceSchedulingCapacityType,
               kCapacityType)
GANTT_PROPERTY(YcResourceScheduler1, WorkInProcessType, YcResourceSchedulingWorkInProcessType,
               kWorkInProcessType)
GANTT_PROPERTY(YcResourceScheduler1, WritingDebugFilesEnabled, bool, kDebugFiles)
GANTT_PROPERTY(YcResourceScheduler1, LinksEnabled, bool, Property{Switch{Setting::linksEnabled}})
GANTT_PROPERTY(YcResourceScheduler1, DefaultMaximumInterruptionTime, int, kDefaultInterruption)
GANTT_PROPERTY(YcResourceScheduler1, ModifyEventsEnabled, bool, kRecordEvents)

GANTT_PROPERTY(YcResourceScheduler1, ResourceNameNodeDataField, int,
               Property{OfFirstType{TypeField::name}})
GANTT_PROPERTY(YcResourceScheduler1, ResourceCapacityTypeNodeDataField, int,
               Property{OfFirstType{TypeField::capacityType}})
GANTT_PROPERTY(YcResourceScheduler1, ResourceCalendarNameNodeDataField, int,
               Property{OfFirstType{TypeField::calendar}})
FIELD(ResourceCapacityHistogramNameNodeDataField, resourceHistogram)
FIELD(ResourceCapacityCurveNameNodeDataField, resourceCurve)
FIELD(ReleaseDateNodeDataField, taskReleaseDate)
FIELD(DueDateNodeDataField, taskDueDate)
FIELD(LockDateNodeDataField, operationStartLock)
FIELD(PriorityNodeDataField, taskPriority)
FIELD(LevelNodeDataField, taskLevel)
FIELD(PlanningStrategyNodeDataField, taskPlanningStrategy)
FIELD(QuantityNodeDataField, taskQuantity)
FIELD(WorkInProcessNodeDataField, operationWorkInProcess)
FIELD(PreparationTimeNodeDataField, operationPreparationTime)
FIELD(VariableTimeNodeDataField, operationQuantityMultiplier)
FIELD(FixTimeNodeDataField, operationPostTime)
FIELD(PostTimeNodeDataField, operationMinimumSupplement)
FIELD(MaximumInterruptionTimeNodeDataField, operationMaximumInterruption)
FIELD(MinimumLoadNodeDataField, assignmentMinimumLoad)
FIELD(MaximumLoadNodeDataField, assignmentMaximumLoad)
GANTT_PROPERTY(YcResourceScheduler1, LinkDurationDataField, int, kLinkDuration)

FIELD(ResultStartDateNodeDataField, operationResultStart)
FIELD(ResultEndDateNodeDataField, operationResultEnd)
FIELD(ResultDurationNodeDataField, operationResultProcessingTime)
FIELD(ResultStatusNodeDataField, operationResultStatus)
FIELD(ResultResourceNameNodeDataField, operationResultResourceID)
FIELD(ResultProcessingOrderNodeDataField, taskResultProcessingStep)
GANTT_PROPERTY(YcResourceScheduler1, ResultResourceLoadCurveNamePrefix, std::string,
               Property{KeptText{TextSetting::loadCurvePrefix}})
#undef FIELD

#define FIELD(Name, field) \
  GANTT_PROPERTY(YcResourceScheduler2, Name, int, Property{Kept{Field::field}})
#define BY_TYPE(Name, Value, which)                                          \
  Value YcResourceScheduler2::Name(int type) const {                         \
    return readOfType<Value>(*this, which, type);                            \
  }                                                                          \
  void YcResourceScheduler2::Set##Name(int type, Given<Value> value) const { \
    writeOfType(*this, which, type, value);                                  \
  }

GANTT_READ_ONLY(YcResourceScheduler2, ResultProcessingStepCount, int,
                Property{Kept{Setting::resultProcessingStepCount}})

GANTT_PROPERTY(YcResourceScheduler2, PlanningStartDate, DateTime,
               Property{KeptDate{Setting::planningStart}})
GANTT_PROPERTY(YcResourceScheduler2, PlanningEndDate, DateTime,
               Property{KeptDate{Setting::planningEnd}})
GANTT_PROPERTY(YcResourceScheduler2, PlanningStrategy, YcResourceSchedulingPlanningStrategy,
               kPlanningStrategy)
GANTT_PROPERTY(YcResourceScheduler2, PlanningTimeSpanLimit, int, kTimeSpanLimit)
GANTT_PROPERTY(YcResourceScheduler2, BaseTimeUnit, YcTimeUnit, kBaseTimeUnit)
GANTT_PROPERTY(YcResourceScheduler2, BaseTimeUnitsPerStep, int, kUnitsPerStep)
GANTT_PROPERTY(YcResourceScheduler2, FullUsageOfPlanningUnitsEnabled, bool, kFullUsage)
GANTT_PROPERTY(YcResourceScheduler2, ResourceCapacityType, YcResourceSchedulingCapacityType,
               kCapacityType)
GANTT_PROPERTY(YcResourceScheduler2, WorkInProcessType, YcResourceSchedulingWorkInProcessType,
               kWorkInProcessType)
GANTT_PROPERTY(YcResourceScheduler2, WritingDebugFilesEnabled, bool, kDebugFiles)
GANTT_PROPERTY(YcResourceScheduler2, ResourceSelectionStrategy,
               YcResourceSchedulingResourceSelectionStrategy, kSelectionStrategy)
GANTT_PROPERTY(YcResourceScheduler2, ToleranceTimeOnASAPDueDates, int,
               Property{Kept{Setting::toleranceOnDueDates}, Range{0}})
GANTT_PROPERTY(YcResourceScheduler2, ToleranceTimeOnJITReleaseDates, int,
               Property{Kept{Setting::toleranceOnReleaseDates}, Range{0}})
GANTT_PROPERTY(YcResourceScheduler2, ToleranceTimeOnStartLockDates, int,
               Property{Kept{Setting::toleranceOnStartLocks}, Range{0}})
GANTT_PROPERTY(YcResourceScheduler2, DefaultOperationMaximumInterruptionTime, int,
               kDefaultInterruption)
GANTT_PROPERTY(YcResourceScheduler2, BaseCalendarUsageForSupplementTimes, bool,
               Property{Switch{Setting::baseCalendarForSupplements}})
GANTT_PROPERTY(YcResourceScheduler2, DataRecordEventsEnabled, bool, kRecordEvents)

GANTT_PROPERTY(YcResourceScheduler2, TaskDataTableName, std::string,
               Property{KeptText{TextSetting::taskTable}})
FIELD(TaskReleaseDateFieldIndex, taskReleaseDate)
FIELD(TaskDueDateFieldIndex, taskDueDate)
FIELD(TaskQuantityFieldIndex, taskQuantity)
FIELD(TaskPriorityFieldIndex, taskPriority)
FIELD(TaskPlanningStrategyFieldIndex, taskPlanningStrategy)
FIELD(TaskResultPreparationStartDateFieldIndex, taskResultPreparationStart)
FIELD(TaskResultStartDateFieldIndex, taskResultStart)
FIELD(TaskResultEndDateFieldIndex, taskResultEnd)
FIELD(TaskResultPostEndDateFieldIndex, taskResultPostEnd)
FIELD(TaskResultProcessingTimeFieldIndex, taskResultProcessingTime)
FIELD(TaskResultRouteFieldIndex, taskResultRoute)
FIELD(TaskResultProcessingStepFieldIndex, taskResultProcessingStep)

GANTT_PROPERTY(YcResourceScheduler2, OperationDataTableName, std::string,
               Property{KeptText{TextSetting::operationTable}})
FIELD(OperationTaskIDFieldIndex, operationTask)
FIELD(OperationSequenceNumberFieldIndex, operationSequenceNumber)
FIELD(OperationRouteFieldIndex, operationRoute)
FIELD(OperationLoadPerItemFieldIndex, operationLoadPerItem)
FIELD(OperationQuantityMultiplierFieldIndex, operationQuantityMultiplier)
FIELD(OperationPreparationTimeFieldIndex, operationPreparationTime)
FIELD(OperationPreparationLoadFieldIndex, operationPreparationTime)
FIELD(OperationPostTimeFieldIndex, operationPostTime)
FIELD(OperationPostLoadFieldIndex, operationPostTime)
FIELD(OperationPreparationOffsetFieldIndex, operationPreparationOffset)
FIELD(OperationPostOffsetFieldIndex, operationPostOffset)
FIELD(OperationMinimumSupplementTimeFieldIndex, operationMinimumSupplement)
FIELD(OperationMaximumSupplementTimeFieldIndex, operationMaximumSupplement)
FIELD(OperationOverlapQuantityFieldIndex, operationOverlapQuantity)
FIELD(OperationMaximumInterruptionTimeFieldIndex, operationMaximumInterruption)
FIELD(OperationWorkInProcessFieldIndex, operationWorkInProcess)
FIELD(OperationStartLockDateFieldIndex, operationStartLock)
FIELD(OperationJITEndLockDateFieldIndex, operationEndLock)
FIELD(OperationResultStartDateFieldIndex, operationResultStart)
FIELD(OperationResultEndDateFieldIndex, operationResultEnd)
FIELD(OperationResultProcessingTimeFieldIndex, operationResultProcessingTime)
FIELD(OperationResultPreparationStartDateFieldIndex, operationResultPreparationStart)
FIELD(OperationResultPostEndDateFieldIndex, operationResultPostEnd)
FIELD(OperationResultSupplementEndDateFieldIndex, operationResultSupplementEnd)
FIELD(OperationResultStatusFieldIndex, operationResultStatus)
FIELD(OperationResultSelectedTimingResourceIDFieldIndex, operationResultResourceID)

GANTT_PROPERTY(YcResourceScheduler2, AssignmentDataTableName, std::string,
               Property{KeptText{TextSetting::assignmentTable}})
FIELD(AssignmentOperationIDFieldIndex, assignmentOperation)
BY_TYPE(AssignmentResourceIDFieldIndex, int, TypeField::assignmentResource)
FIELD(AssignmentLoadOrConsumptionPerItemFieldIndex, assignmentLoadPerItem)
FIELD(AssignmentQuantityMultiplierFieldIndex, assignmentQuantityMultiplier)
FIELD(AssignmentMinimumLoadFieldIndex, assignmentMinimumLoad)
FIELD(AssignmentMaximumLoadFieldIndex, assignmentMaximumLoad)
GANTT_PROPERTY(YcResourceScheduler2, AssignmentMinimumMaximumLoadType,
               YcResourceSchedulingMinimumMaximumLoadType, Property{LoadLimitType{}})
FIELD(AssignmentResourceSelectionStrategyFieldIndex, assignmentSelectionStrategy)
FIELD(AssignmentIsResultFieldIndex, assignmentIsResult)
FIELD(AssignmentIsVisibleFieldIndex, assignmentIsVisible)

BY_TYPE(ResourceDataTableName, std::string, TypeText::resourceTable)
BY_TYPE(ResourceType, YcResourceSchedulingResourceType, ResSchedIndexedIntSettingEnum::resourceType)
BY_TYPE(ResourceNameFieldIndex, int, TypeField::name)
BY_TYPE(ResourceGroupIDFieldIndex, int, TypeField::group)
BY_TYPE(ResourceGroupDataTableName, std::string, TypeText::groupTable)
BY_TYPE(ResourceCapacityTypeFieldIndex, int, TypeField::capacityType)
BY_TYPE(ResourceEfficiencyFieldIndex, int, TypeField::efficiency)
BY_TYPE(ResourceConstraintTypeFieldIndex, int, TypeField::constraintType)
BY_TYPE(ResourceSoftConstraintStartDateFieldIndex, int, TypeField::softConstraintStart)
BY_TYPE(ResourceCalendarNameFieldIndex, int, TypeField::calendar)
GANTT_PROPERTY(YcResourceScheduler2, DefaultResourceCalendarName, std::string,
               Property{KeptText{TextSetting::defaultCalendar}})
GANTT_PROPERTY(YcResourceScheduler2, ResourceResultLoadCurveNamePrefix, std::string,
               Property{KeptText{TextSetting::loadCurvePrefix}})
GANTT_PROPERTY(YcResourceScheduler2, ResourceResultStockCurveNamePrefix, std::string,
               Property{KeptText{TextSetting::stockCurvePrefix}})

GANTT_PROPERTY(YcResourceScheduler2, LinkDataTableName, std::string,
               Property{KeptText{TextSetting::linkTable}})
FIELD(LinkPredecessorTaskIDFieldIndex, linkPredecessorTask)
FIELD(LinkSuccessorTaskIDFieldIndex, linkSuccessorTask)
FIELD(LinkPredecessorOperationIDFieldIndex, linkPredecessorOperation)
FIELD(LinkSuccessorOperationIDFieldIndex, linkSuccessorOperation)
GANTT_PROPERTY(YcResourceScheduler2, LinkDurationFieldIndex, int, kLinkDuration)
#undef BY_TYPE
#undef FIELD

}  // namespace gantt

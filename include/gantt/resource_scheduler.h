#pragma once

#include <optional>
#include <string>

#include "gantt/enums/scheduling.h"
#include "gantt/enums/time.h"
#include "gantt/handle.h"
#include "gantt/values.h"

// Lays work onto resources of limited capacity, step by step, and writes the dates into the
// records. Both classes share one set of settings, which is saved with the configuration. A field
// is named by its YcDataTableField::Index, which it keeps when others go; −1 is none.
//
// A resource "M1" needs a histogram "M1" with a curve "M1" of points that are set. That is its
// capacity: 1 does a load of one base time unit in each such unit of its calendar's work time, and
// 2 does it in half the time; for two tasks side by side, each has a maximum load of 50 percent. Of
// a material it is what arrives in each unit: the second scheduler keeps what is left in stock,
// and in the first it serves only that unit. Where that histogram has a curve "Load_M1", or
// "Stock_M1" for a material, a run sets its points.
//
// What isn't planned keeps its dates, and looks as if it were: set a field for the status, and read
// it before you save. The status of an operation is 0 when it is planned, 1 when there is nothing
// to plan (it is done, a phase, or its task is planned without it), and 1000 or 1001 when it isn't
// planned; with 1001 it has found no room itself, as only the second scheduler tells. A
// YcResourceSchedulingWarning of the type ycResSchedOperationNotPlanned tells the reason for each.
//
// To plan anew while work is under way:
// - Let today be YcResourceScheduler2::PlanningStartDate, also for the first scheduler.
// - Say how much is done in the field for the work in process. Without that, what has begun has all
//   of its work before it.
// - Give what has begun its start as a lock date, unless it has progress. A lock date before today
//   means just that, but for an operation that had no place, or, where progress is told, one that
//   waits for work that isn't done: then it can't be kept any more.
// - Let the curve of a material begin today with what is in stock: what came before isn't counted.
//
// What is done then keeps its dates, but has ended today at the latest. What is under way keeps its
// start and, where it had the choice, its resource, as far as records tell it. What is left of it
// is planned from today on and before all else, however urgent, and whatever it was linked to. The
// operations after it have their turn as ever, but an order that has begun may be late where it
// can't be in time. Nothing else starts before today. What has to wait for work that is done, waits
// from its end on. The curves of loads and stocks begin today. So without any news, the plan of
// today is that of yesterday. For that, an order that is done has to stay, with its links, until
// what waited for it is done, too: without a link, that has its turn after others.
//
// What is planned keeps every rule: order and lags, dates, capacity, calendars, waiting times and
// stock. Orders have their turns by priority, then by their links, and then as their table has them
// or, in the second scheduler, as the assignments name them first. Due dates don't count: sort by
// them, or give priorities. As soon as possible, an order comes after those that it waits for, just
// in time after those that wait for it. All that an urgent one waits for is as urgent, and just in
// time also what waits for it, and all that links connect there have their turns together, the most
// urgent first. One that is planned just in time comes after those that it waits for, where these
// are planned as soon as possible. What is to be just in time for one that starts as soon as it can
// is planned as soon as possible, too, unless it has the earlier due date.
//
// An operation with a lock date and all that leads to it have their turn before others, and keep
// their time from one plan to the next. So a lock where the work is planned anyway moves nothing
// else, neither now nor later. In its first plan, that is the time of the usual turn. Only where
// the date would be missed then, the operations before it in its order are done just in time for
// it. Those after it have their usual turn. A new order that is more urgent than all others still
// comes first, unless such a date would be missed for that.
//
// When an operation finds no room, or nobody can do it, the others of its order are not planned
// either, but for those that have begun or lead to a lock date, and nor is what comes after it.
// Just in time, what waits for an order and leaves it the least time isn't planned then: the order
// is planned by its own due date, or for the others that wait for it, and without any, it isn't
// planned either. Where not all that links connect has room, who had a place in the plan before
// keeps it, as far as the field for the status tells.
//
// Time is cut into steps, and dates are those of steps:
// - Work that ends within a step has the end of that step as its date, and so has a milestone; work
//   that starts in it has the start. While steps are used in full, the next operation or task goes
//   on in the same step, and their dates overlap by it; both together never do more than fits into
//   it, one after the other.
// - A release and a start lock count from the nearest start of a step on. A step within which a due
//   date or an end lock lies may be used to its end.
// - Lags and waiting times are rounded up to whole steps, the longest time between two operations
//   down to at least one.
// - A step is work time as a whole or not at all: work time begins and ends at the nearest start of
//   one. A shift that would vanish by that, such as one from 14 to 22 o'clock where steps are days,
//   makes the step in which it begins work time, unless its calendar has shifts more than twice as
//   long. The points of a capacity curve count likewise, and equidistant ones each for its step.
//
// Loads have two decimals. Quantities, progress, lags and waiting times are whole numbers, and a
// fraction is rounded, or cut in a text: 2.5 m take as long as three, drying for a quarter of a day
// is no wait, and 4.17 percent are 4. So where steps are short, the rest of a long job can be a
// step longer the next morning, and what comes after it moves. Smaller units help, such as
// centimetres, or hours as "TimeStepUnit".
//
// Lags and waiting times count in time steps of the project, where YcScheduler counts lags in time
// units: with time steps of 15 minutes, 60 is an hour there and 15 hours here. Switch off its
// AutomaticSchedulingEnabled: the next change of a node would pull linked jobs to the earliest date
// that their links allow, over others on the same machine.
//
// Work with a load of 0 is a milestone: it takes no time and no capacity, and comes when what it
// waits for has ended, or just in time before what waits for it. In the first scheduler, an empty
// load counts as 1.
//
// A run answers false when an operation gets one of the last two, when it is stopped, and when the
// settings ask for what the engine cannot do. YcResourceSchedulingWarning tells what is wrong with
// which record. A run throws one of the YcResourceScheduling exceptions for tables and fields that
// are missing, for links in a circle, and within another run of the same chart.
//
// A stop at YcResourceSchedulingWarning about the input leaves records and curves as they were, and
// so does a handler that throws before the planning is done. After a stop at
// YcResourceSchedulingProgressing the task that was announced is still planned, and the plan so far
// *is written*.
namespace gantt {

// Each node is a task with one operation, and the time scale is the time that is planned. Links
// mean that one comes after the other, whatever their types say ("FS"). In an outline that is on,
// phases are not planned, but their tasks are. Links of a phase bind all of them, and none of them
// starts before the phase is released or locked to start, or ends after it is due or locked to end.
// From YcGantt::ResourceScheduler1.
//
//   YcGantt shop;
//   shop.SetVisibleProjectStart(start);
//   shop.SetVisibleProjectEnd(start + weeks{4});
//   const YcHistogram saw = shop.HistogramCollection().CreateHistogram("Saw");
//   saw.CurveCollection().Add("Saw").SetValues(start, "1");
//   const YcCurve load = saw.CurveCollection().CurveByName("Load");  // so far that of all nodes
//   load.SetName("Load_Saw");
//   load.SetSource(YcCurveSource::ycSetCurve);
//   saw.NumericScaleCollection().Active().SetUnitLabel("Saw");
//   saw.SetVisible(true);
//   shop.InsertNodeRecord({"1", "Doors", {}, {}, 3, {}, {}, "Saw"});
//   shop.InsertNodeRecord({"2", "Stairs", {}, {}, 4, {}, {}, "Saw"});
//
//   const YcResourceScheduler1 scheduler = shop.ResourceScheduler1();
//   scheduler.SetResourceNameNodeDataField(7);     // Team
//   scheduler.SetVariableTimeNodeDataField(4);     // Duration
//   scheduler.SetResultStartDateNodeDataField(2);  // "Stairs" starts when "Doors" is done
//   scheduler.SetResultEndDateNodeDataField(3);
//   scheduler.Run();
class YcResourceScheduler1 : public Handle {
 public:
  bool Run() const;

  // ---- How it plans

  YcResourceSchedulingPlanningStrategy PlanningStrategy() const;  // for tasks without their own
  void SetPlanningStrategy(YcResourceSchedulingPlanningStrategy strategy) const;
  int PlanningTimeSpanLimit() const;  // in base time units, up to 100,000; −1: none
  void SetPlanningTimeSpanLimit(int units) const;
  // The length of a step. Without a unit of its own, it is the time step of the project:
  // "TimeStepUnit" in the configuration, at first days.
  YcTimeUnit BaseTimeUnit() const;
  void SetBaseTimeUnit(YcTimeUnit unit) const;
  int BaseTimeUnitsPerStep() const;
  void SetBaseTimeUnitsPerStep(int units) const;
  // An operation may begin in a step that others have used in part. Otherwise it waits for one that
  // its resource has not used yet, unless it has a maximum load, and linked tasks share no step;
  // two operations of one task still may, on two resources.
  bool FullUsageOfPlanningUnitsEnabled() const;
  void SetFullUsageOfPlanningUnitsEnabled(bool on) const;
  YcResourceSchedulingCapacityType ResourceCapacityType() const;  // for those without their own
  void SetResourceCapacityType(YcResourceSchedulingCapacityType kind) const;
  // A percentage of a single item is a part of its load; of several, it counts whole ones.
  YcResourceSchedulingWorkInProcessType WorkInProcessType() const;
  void SetWorkInProcessType(YcResourceSchedulingWorkInProcessType kind) const;
  // "TRV_debug.txt" in the current directory tells what the engine has got, and made of it.
  bool WritingDebugFilesEnabled() const;
  void SetWritingDebugFilesEnabled(bool on) const;
  bool LinksEnabled() const;
  void SetLinksEnabled(bool on) const;
  int DefaultMaximumInterruptionTime() const;  // steps
  void SetDefaultMaximumInterruptionTime(int steps) const;
  bool ModifyEventsEnabled() const;  // YcDataRecordModifying and YcDataRecordModified
  void SetModifyEventsEnabled(bool on) const;

  // ---- The fields that it reads

  // Needed: "M1", or "(M1,M2)" for either of them, of whom ResourceSelectionStrategy of the second
  // scheduler chooses one. Further names are what it needs beside that:
  // "(M1, M2), Fitter, Oil". Of a material, that is one for each item. Who stands first in another
  // node is no material: he is there for as long as the work takes, and does nothing else
  // meanwhile. On days on which one of them isn't there at all, the work rests, and keeps its place
  // on M1 unless it may be interrupted.
  int ResourceNameNodeDataField() const;
  void SetResourceNameNodeDataField(int field) const;
  // These four count in the first node that names a resource. Without a calendar here, it has the
  // one of its own name, or else the active one.
  int ResourceCapacityTypeNodeDataField() const;  // 1 finite, 2 infinite
  void SetResourceCapacityTypeNodeDataField(int field) const;
  int ResourceCalendarNameNodeDataField() const;
  void SetResourceCalendarNameNodeDataField(int field) const;
  int ResourceCapacityHistogramNameNodeDataField() const;
  void SetResourceCapacityHistogramNameNodeDataField(int field) const;
  int ResourceCapacityCurveNameNodeDataField() const;
  void SetResourceCapacityCurveNameNodeDataField(int field) const;

  int ReleaseDateNodeDataField() const;
  void SetReleaseDateNodeDataField(int field) const;
  int DueDateNodeDataField() const;
  void SetDueDateNodeDataField(int field) const;
  int LockDateNodeDataField() const;  // it has to start then
  void SetLockDateNodeDataField(int field) const;
  int PriorityNodeDataField() const;  // the highest is planned first
  void SetPriorityNodeDataField(int field) const;
  int LevelNodeDataField() const;
  void SetLevelNodeDataField(int field) const;
  int PlanningStrategyNodeDataField() const;  // a YcResourceSchedulingType
  void SetPlanningStrategyNodeDataField(int field) const;
  int QuantityNodeDataField() const;
  void SetQuantityNodeDataField(int field) const;
  int WorkInProcessNodeDataField() const;
  void SetWorkInProcessNodeDataField(int field) const;
  // Loads: before the first item, of each item, and after the last.
  int PreparationTimeNodeDataField() const;
  void SetPreparationTimeNodeDataField(int field) const;
  int VariableTimeNodeDataField() const;
  void SetVariableTimeNodeDataField(int field) const;
  int FixTimeNodeDataField() const;
  void SetFixTimeNodeDataField(int field) const;
  int PostTimeNodeDataField() const;  // has no effect on the plan
  void SetPostTimeNodeDataField(int field) const;
  int MaximumInterruptionTimeNodeDataField() const;
  void SetMaximumInterruptionTimeNodeDataField(int field) const;
  int MinimumLoadNodeDataField() const;  // both in percent of the capacity
  void SetMinimumLoadNodeDataField(int field) const;
  int MaximumLoadNodeDataField() const;
  void SetMaximumLoadNodeDataField(int field) const;
  int LinkDurationDataField() const;  // of the links
  void SetLinkDurationDataField(int field) const;

  // ---- What it writes. Two of the first three are needed.

  int ResultStartDateNodeDataField() const;
  void SetResultStartDateNodeDataField(int field) const;
  int ResultEndDateNodeDataField() const;
  void SetResultEndDateNodeDataField(int field) const;
  int ResultDurationNodeDataField() const;
  void SetResultDurationNodeDataField(int field) const;
  int ResultStatusNodeDataField() const;
  void SetResultStatusNodeDataField(int field) const;
  int ResultResourceNameNodeDataField() const;
  void SetResultResourceNameNodeDataField(int field) const;
  int ResultProcessingOrderNodeDataField() const;  // from 0
  void SetResultProcessingOrderNodeDataField(int field) const;
  std::string ResultResourceLoadCurveNamePrefix() const;
  void SetResultResourceLoadCurveNamePrefix(const std::string& prefix) const;

  // For experts of the planning engine. An unknown code changes nothing.
  void SetInternalParam(int code, int value) const;
};

// Tasks consist of operations, and assignments say which resources each of those needs. The name of
// a table may stay empty where a field has a relationship with it. From
// YcGantt::ResourceScheduler2; examples/control/scheduled_workshop.cpp shows it at work.
//
// An operation that is not planned gets dates too: a guess, so that its bar can be shown. One that
// is done keeps its own.
class YcResourceScheduler2 : public Handle {
 public:
  bool Process() const;

  // Among the operations that have an assignment. Both tables have to be named.
  std::optional<std::string> DetermineIDOfFirstOperationByTaskID(const std::string& taskID) const;
  std::optional<std::string> DetermineIDOfLastOperationByTaskID(const std::string& taskID) const;

  // ---- How it plans

  // With kNoDate, that end of the time scale. A start means today: what lies before it has
  // happened, and the material that is left then has to come into stock on that day.
  DateTime PlanningStartDate() const;
  void SetPlanningStartDate(DateTime date) const;
  DateTime PlanningEndDate() const;
  void SetPlanningEndDate(DateTime date) const;
  YcResourceSchedulingPlanningStrategy PlanningStrategy() const;  // for tasks without their own
  void SetPlanningStrategy(YcResourceSchedulingPlanningStrategy strategy) const;
  int PlanningTimeSpanLimit() const;  // in base time units, up to 100,000; −1: none
  void SetPlanningTimeSpanLimit(int units) const;
  // The length of a step. Without a unit of its own, it is the time step of the project:
  // "TimeStepUnit" in the configuration, at first days.
  YcTimeUnit BaseTimeUnit() const;
  void SetBaseTimeUnit(YcTimeUnit unit) const;
  int BaseTimeUnitsPerStep() const;
  void SetBaseTimeUnitsPerStep(int units) const;
  // An operation may begin in a step that others have used in part. Otherwise it waits for one that
  // its resource has not used yet, unless it has a maximum load, and linked tasks share no step;
  // two operations of one task still may, on two resources.
  bool FullUsageOfPlanningUnitsEnabled() const;
  void SetFullUsageOfPlanningUnitsEnabled(bool on) const;
  YcResourceSchedulingCapacityType ResourceCapacityType() const;  // for those without their own
  void SetResourceCapacityType(YcResourceSchedulingCapacityType kind) const;
  // A percentage of a single item is a part of its load; of several, it counts whole ones.
  YcResourceSchedulingWorkInProcessType WorkInProcessType() const;
  void SetWorkInProcessType(YcResourceSchedulingWorkInProcessType kind) const;
  // "TRV_debug.txt" in the current directory tells what the engine has got, and made of it.
  bool WritingDebugFilesEnabled() const;
  void SetWritingDebugFilesEnabled(bool on) const;
  // Within groups. The default fills the first member as long as it has room by the due date, also
  // when others could begin weeks before. ycResSchedRSFirstAvailable takes who is done first, and
  // just in time who can start last; of several, the one that the last plan has chosen. So do all
  // others where an order would find no room else, or has begun and is late.
  YcResourceSchedulingResourceSelectionStrategy ResourceSelectionStrategy() const;
  void SetResourceSelectionStrategy(YcResourceSchedulingResourceSelectionStrategy strategy) const;
  // By how many base time units these dates may be missed; a step that is begun counts. Without the
  // first one, an order that cannot meet its due date is not planned at all: its bars are a guess.
  int ToleranceTimeOnASAPDueDates() const;
  void SetToleranceTimeOnASAPDueDates(int units) const;
  int ToleranceTimeOnJITReleaseDates() const;
  void SetToleranceTimeOnJITReleaseDates(int units) const;
  int ToleranceTimeOnStartLockDates() const;
  void SetToleranceTimeOnStartLockDates(int units) const;
  int DefaultOperationMaximumInterruptionTime() const;  // steps
  void SetDefaultOperationMaximumInterruptionTime(int steps) const;
  // Supplement times pass only in the work time of the current calendar. It isn't saved.
  bool BaseCalendarUsageForSupplementTimes() const;
  void SetBaseCalendarUsageForSupplementTimes(bool on) const;
  // Each record that is changed, made or deleted raises its YcDataRecord events.
  bool DataRecordEventsEnabled() const;
  void SetDataRecordEventsEnabled(bool on) const;

  // ---- Tasks. Without a table or OperationTaskIDFieldIndex, each operation is its own.

  std::string TaskDataTableName() const;
  void SetTaskDataTableName(const std::string& name) const;
  // These three have to be set; a task may leave its dates empty.
  int TaskReleaseDateFieldIndex() const;
  void SetTaskReleaseDateFieldIndex(int field) const;
  int TaskDueDateFieldIndex() const;
  void SetTaskDueDateFieldIndex(int field) const;
  int TaskQuantityFieldIndex() const;
  void SetTaskQuantityFieldIndex(int field) const;
  int TaskPriorityFieldIndex() const;  // the highest is planned first
  void SetTaskPriorityFieldIndex(int field) const;
  int TaskPlanningStrategyFieldIndex() const;  // a YcResourceSchedulingType
  void SetTaskPlanningStrategyFieldIndex(int field) const;

  int TaskResultPreparationStartDateFieldIndex() const;
  void SetTaskResultPreparationStartDateFieldIndex(int field) const;
  int TaskResultStartDateFieldIndex() const;
  void SetTaskResultStartDateFieldIndex(int field) const;
  int TaskResultEndDateFieldIndex() const;
  void SetTaskResultEndDateFieldIndex(int field) const;
  int TaskResultPostEndDateFieldIndex() const;
  void SetTaskResultPostEndDateFieldIndex(int field) const;
  int TaskResultProcessingTimeFieldIndex() const;  // in base time units
  void SetTaskResultProcessingTimeFieldIndex(int field) const;
  int TaskResultRouteFieldIndex() const;
  void SetTaskResultRouteFieldIndex(int field) const;
  int TaskResultProcessingStepFieldIndex() const;  // its turn in the planning, from 0
  void SetTaskResultProcessingStepFieldIndex(int field) const;
  int ResultProcessingStepCount() const;  // of those turns in the last run; −1 before the first

  // ---- Operations: up to 100 for each task

  std::string OperationDataTableName() const;
  void SetOperationDataTableName(const std::string& name) const;
  int OperationTaskIDFieldIndex() const;
  void SetOperationTaskIDFieldIndex(int field) const;
  int OperationSequenceNumberFieldIndex() const;  // else their assignments give the order
  void SetOperationSequenceNumberFieldIndex(int field) const;
  // A task takes the first route that has room. What names none belongs to all of them.
  int OperationRouteFieldIndex() const;
  void SetOperationRouteFieldIndex(int field) const;
  // The load of each item, with two decimals.
  int OperationLoadPerItemFieldIndex() const;
  void SetOperationLoadPerItemFieldIndex(int field) const;
  int OperationQuantityMultiplierFieldIndex() const;
  void SetOperationQuantityMultiplierFieldIndex(int field) const;
  // The loads before the first item and after the last. Each has two names.
  int OperationPreparationTimeFieldIndex() const;
  void SetOperationPreparationTimeFieldIndex(int field) const;
  int OperationPreparationLoadFieldIndex() const;
  void SetOperationPreparationLoadFieldIndex(int field) const;
  int OperationPostTimeFieldIndex() const;
  void SetOperationPostTimeFieldIndex(int field) const;
  int OperationPostLoadFieldIndex() const;
  void SetOperationPostLoadFieldIndex(int field) const;
  // Times without the resource, in time steps of the project: before it, after it, and the least
  // and the most that pass until the next operation. The first three also pass between linked
  // tasks, the first one after the release, or without a release date after the day on which it is
  // first planned, and the third one before the due date. What passes after the last operation may
  // go beyond that.
  int OperationPreparationOffsetFieldIndex() const;
  void SetOperationPreparationOffsetFieldIndex(int field) const;
  int OperationPostOffsetFieldIndex() const;
  void SetOperationPostOffsetFieldIndex(int field) const;
  int OperationMinimumSupplementTimeFieldIndex() const;
  void SetOperationMinimumSupplementTimeFieldIndex(int field) const;
  // It counts from the start of the operation's last step, or of that of its post offset: 1 allows
  // no wait. 0 is no limit.
  int OperationMaximumSupplementTimeFieldIndex() const;
  void SetOperationMaximumSupplementTimeFieldIndex(int field) const;
  // It may start when the one before it has done so many items, and ends no earlier than that; with
  // −1, it may start together with that. Where a least time has to pass between them, it waits.
  int OperationOverlapQuantityFieldIndex() const;
  void SetOperationOverlapQuantityFieldIndex(int field) const;
  int OperationMaximumInterruptionTimeFieldIndex() const;
  void SetOperationMaximumInterruptionTimeFieldIndex(int field) const;
  int OperationWorkInProcessFieldIndex() const;
  void SetOperationWorkInProcessFieldIndex(int field) const;
  int OperationStartLockDateFieldIndex() const;  // it has to start then, and is planned forward
  void SetOperationStartLockDateFieldIndex(int field) const;
  int OperationJITEndLockDateFieldIndex() const;  // just in time, it ends by then
  void SetOperationJITEndLockDateFieldIndex(int field) const;

  // Two of the first three are needed: they are those of the items alone. The load before those
  // begins at the preparation start; the load after them and the post offset end at the post end,
  // and the least time until the next operation at the supplement end.
  int OperationResultStartDateFieldIndex() const;
  void SetOperationResultStartDateFieldIndex(int field) const;
  int OperationResultEndDateFieldIndex() const;
  void SetOperationResultEndDateFieldIndex(int field) const;
  int OperationResultProcessingTimeFieldIndex() const;
  void SetOperationResultProcessingTimeFieldIndex(int field) const;
  int OperationResultPreparationStartDateFieldIndex() const;
  void SetOperationResultPreparationStartDateFieldIndex(int field) const;
  int OperationResultPostEndDateFieldIndex() const;
  void SetOperationResultPostEndDateFieldIndex(int field) const;
  int OperationResultSupplementEndDateFieldIndex() const;
  void SetOperationResultSupplementEndDateFieldIndex(int field) const;
  int OperationResultStatusFieldIndex() const;
  void SetOperationResultStatusFieldIndex(int field) const;
  // Where the assignments of the last plan aren't kept, it tells who does what is under way.
  int OperationResultSelectedTimingResourceIDFieldIndex() const;
  void SetOperationResultSelectedTimingResourceIDFieldIndex(int field) const;

  // ---- Assignments. The table, the operation and the resource of type 0 are needed.

  std::string AssignmentDataTableName() const;
  void SetAssignmentDataTableName(const std::string& name) const;
  int AssignmentOperationIDFieldIndex() const;
  void SetAssignmentOperationIDFieldIndex(int field) const;
  int AssignmentResourceIDFieldIndex(int type) const;
  void SetAssignmentResourceIDFieldIndex(int type, int field) const;
  // What each item needs of work or material. The multiplier counts only without the first, and for
  // a timing resource too.
  int AssignmentLoadOrConsumptionPerItemFieldIndex() const;
  void SetAssignmentLoadOrConsumptionPerItemFieldIndex(int field) const;
  int AssignmentQuantityMultiplierFieldIndex() const;
  void SetAssignmentQuantityMultiplierFieldIndex(int field) const;
  // Of a timing resource in each step: in percent, or as absolute values in loads of a base time
  // unit. Field 0 counts as not set.
  int AssignmentMinimumLoadFieldIndex() const;
  void SetAssignmentMinimumLoadFieldIndex(int field) const;
  int AssignmentMaximumLoadFieldIndex() const;
  void SetAssignmentMaximumLoadFieldIndex(int field) const;
  YcResourceSchedulingMinimumMaximumLoadType AssignmentMinimumMaximumLoadType() const;
  void SetAssignmentMinimumMaximumLoadType(YcResourceSchedulingMinimumMaximumLoadType kind) const;
  int AssignmentResourceSelectionStrategyFieldIndex() const;  // a ResourceSelectionStrategy plus 1
  void SetAssignmentResourceSelectionStrategyFieldIndex(int field) const;
  // For an assignment to a group, a run makes a second one that names the member, with 1 in the
  // first field; the next run uses it again. Without that field, a member that is assigned after
  // its group counts as such a result, and one before it as your choice. The second field gets 1 in
  // those that hold, else 0.
  int AssignmentIsResultFieldIndex() const;
  void SetAssignmentIsResultFieldIndex(int field) const;
  int AssignmentIsVisibleFieldIndex() const;
  void SetAssignmentIsVisibleFieldIndex(int field) const;

  // ---- Resources: a table for each type, from 0 up to 24 without a gap

  std::string ResourceDataTableName(int type) const;
  void SetResourceDataTableName(int type, const std::string& name) const;
  // Each operation needs one timing resource. Work is lost unless it is used in its step, and the
  // operation rests while there is none, as at night. Others can use its timing resource then only
  // if it has a maximum interruption time or load; else it rather begins after a rest of more than
  // a week, if there is room for it then. Material stays in stock.
  YcResourceSchedulingResourceType ResourceType(int type) const;
  void SetResourceType(int type, YcResourceSchedulingResourceType kind) const;
  int ResourceNameFieldIndex(int type) const;  // else the ID is its name
  void SetResourceNameFieldIndex(int type, int field) const;
  // The groups are the records of another type. Only timing resources can have them: people with
  // one skill are one resource, with a curve that says how many there are.
  int ResourceGroupIDFieldIndex(int type) const;
  void SetResourceGroupIDFieldIndex(int type, int field) const;
  std::string ResourceGroupDataTableName(int type) const;
  void SetResourceGroupDataTableName(int type, const std::string& name) const;
  int ResourceCapacityTypeFieldIndex(int type) const;  // 1 finite, 2 infinite
  void SetResourceCapacityTypeFieldIndex(int type, int field) const;
  int ResourceEfficiencyFieldIndex(int type) const;  // percent
  void SetResourceEfficiencyFieldIndex(int type, int field) const;
  // Not for timing resources. 0: a shortage forbids the step; 1 and 2: it is allowed, but 2 counts
  // as 0 where the field of the date is set and empty; 3: the operation waits.
  int ResourceConstraintTypeFieldIndex(int type) const;
  void SetResourceConstraintTypeFieldIndex(int type, int field) const;
  int ResourceSoftConstraintStartDateFieldIndex(int type) const;
  void SetResourceSoftConstraintStartDateFieldIndex(int type, int field) const;
  // Without one: the calendar that has the name of the resource, the default one, the current one.
  int ResourceCalendarNameFieldIndex(int type) const;
  void SetResourceCalendarNameFieldIndex(int type, int field) const;
  std::string DefaultResourceCalendarName() const;
  void SetDefaultResourceCalendarName(const std::string& name) const;
  std::string ResourceResultLoadCurveNamePrefix() const;  // empty: no curve is written
  void SetResourceResultLoadCurveNamePrefix(const std::string& prefix) const;
  std::string ResourceResultStockCurveNamePrefix() const;
  void SetResourceResultStockCurveNamePrefix(const std::string& prefix) const;

  // ---- Links between tasks. Each end names the task, or one of its operations. A link to a task
  // without any timing resource binds nothing.

  std::string LinkDataTableName() const;
  void SetLinkDataTableName(const std::string& name) const;
  int LinkPredecessorTaskIDFieldIndex() const;
  void SetLinkPredecessorTaskIDFieldIndex(int field) const;
  int LinkSuccessorTaskIDFieldIndex() const;
  void SetLinkSuccessorTaskIDFieldIndex(int field) const;
  int LinkPredecessorOperationIDFieldIndex() const;
  void SetLinkPredecessorOperationIDFieldIndex(int field) const;
  int LinkSuccessorOperationIDFieldIndex() const;
  void SetLinkSuccessorOperationIDFieldIndex(int field) const;
  int LinkDurationFieldIndex() const;
  void SetLinkDurationFieldIndex(int field) const;

  // ---- For experts of the planning engine

  // An unknown code changes nothing.
  void SetInternalParam(int code, int value) const;
  // Fills a column of one of its arrays. The table −1 removes all connections.
  void SetInternalConnection(int table, int index, int source, int column, int kind) const;
  // A row of its free parameters. The index −1 removes them all.
  void SetInternalParam2(int index, const std::string& text) const;
};

}  // namespace gantt

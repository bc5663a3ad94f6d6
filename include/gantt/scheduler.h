#pragma once

#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// Works out the dates and floats of the nodes from their durations, links and calendars. It knows
// nothing of resources: see gantt/resource_scheduler.h for those. From YcGantt::Scheduler.
//
//   YcGantt chart;  // tables and these fields change while there are no records
//   const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
//   const YcDataTableField slack = tasks.DataTableFieldCollection().Add("Float");
//   slack.SetType(YcDataTableFieldType::ycDataTableFieldIntegerType);
//   chart.Scheduler().SetTotalFloatDataFieldIndex(slack.DataFieldIndex());
//   chart.InsertNodeRecord({"1", "Survey", {}, {}, 5});
//   chart.Scheduler().ScheduleProject(start, kNoDate);  // those with a float of 0 are critical
//
// Files have their columns in the order of the fields. Where a sheet has a ninth column of its own,
// such as "Cost", add a field for that first. Otherwise "Float" is that column, and planning
// overwrites it.
//
// In an outline that is on, a phase begins with its first task and ends with its last. Its links
// and the dates between which it has to lie hold for each of its tasks; its actual dates say
// nothing. Its floats are the smallest of its tasks: by its total float, all of it can move.
//
// A task that may not end later than a date of its own has its float up to that date, even where
// the project ends earlier: to find the critical path, leave that date empty. A task under way has
// none, and so counts as critical, unless LateDatesExtendable=YES stands in section [Scheduler] of
// the configuration.
//
// Maps of colours on that field paint the critical path, as in the example critical_path.cpp.
class YcScheduler : public Handle {
 public:
  // Forward from the start, and backward from the end; either may be kNoDate. True when a record
  // has changed. What handlers of YcNodeModifying correct meanwhile moves what follows. Links in a
  // circle give YcErrorOccurred, and YcNode::Marked tells which nodes they join. Throws
  // YcSchedulingNotEnabledException where the configuration has switched time scheduling off.
  bool ScheduleProject(DateTime start, DateTime end) const;
  // Of the last run; kNoDate before the first.
  DateTime ScheduledProjectStartDate() const;
  DateTime ScheduledProjectEndDate() const;

  // A run after each change of a node or link: a linked task that is dragged to a later date goes
  // back, as each starts as soon as its links allow. A lag or a date that it may not start before
  // keeps it away. It lays linked tasks over others on the same machine: switch it off where
  // gantt/resource_scheduler.h plans resources. The configuration keeps whether it is on.
  bool AutomaticSchedulingEnabled() const;
  void SetAutomaticSchedulingEnabled(bool on) const;
  // Where these are kNoDate, the next ScheduleProject sets them; later ones leave them. Whoever
  // then plans from another date sets them too, or the next change takes the plan back.
  DateTime StartDateForAutomaticScheduling() const;
  void SetStartDateForAutomaticScheduling(DateTime date) const;
  DateTime EndDateForAutomaticScheduling() const;
  void SetEndDateForAutomaticScheduling(DateTime date) const;
  // Nodes without a predecessor stay where they are.
  bool ScheduleSuccessorsOnlyEnabled() const;
  void SetScheduleSuccessorsOnlyEnabled(bool on) const;

  // ---- The fields that it reads, as YcDataTableField::DataFieldIndex names them; −1 for none.
  // They can be set only while no table has a record.

  int DurationDataFieldIndex() const;
  void SetDurationDataFieldIndex(int index) const;
  int LinkDurationDataFieldIndex() const;  // the lag of a link
  void SetLinkDurationDataFieldIndex(int index) const;
  int ActualStartDateDataFieldIndex() const;
  void SetActualStartDateDataFieldIndex(int index) const;
  int ActualEndDateDataFieldIndex() const;
  void SetActualEndDateDataFieldIndex(int index) const;
  int StartDateNotEarlierThanDataFieldIndex() const;
  void SetStartDateNotEarlierThanDataFieldIndex(int index) const;
  int EndDateNotLaterThanDataFieldIndex() const;
  void SetEndDateNotLaterThanDataFieldIndex(int index) const;

  // ---- and those that it writes. At first the early dates are the start and the end of a node.
  // With −1 for both, a plan keeps its own dates, and still gets the floats of the early ones.

  int EarlyStartDateDataFieldIndex() const;
  void SetEarlyStartDateDataFieldIndex(int index) const;
  int EarlyEndDateDataFieldIndex() const;
  void SetEarlyEndDateDataFieldIndex(int index) const;
  int LateStartDateDataFieldIndex() const;
  void SetLateStartDateDataFieldIndex(int index) const;
  int LateEndDateDataFieldIndex() const;
  void SetLateEndDateDataFieldIndex(int index) const;
  int TotalFloatDataFieldIndex() const;
  void SetTotalFloatDataFieldIndex(int index) const;
  int FreeFloatDataFieldIndex() const;
  void SetFreeFloatDataFieldIndex(int index) const;
};

}  // namespace gantt

/*
 * Schedules the project on request and gives access to the settings behind automatic scheduling.
 * ScheduleProject works on the project's Scheduling object, whose GsProject also yields the
 * scheduled start and end dates. The properties go through three small accessor types that turn
 * public values into stored ones and back: the switches belong to Scheduling, while the window and
 * the field indexes belong to RyScheduleData. The accessors hold no values of their own, only what
 * to read and write.
 */
#include "gantt/scheduler.h"

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/settings/schedule_data.h"
#include "control/base/property.h"
#include "control/gantt/session.h"
#include "wrapper/scheduling.h"

namespace gantt {

using namespace detail;

namespace {

struct SchedulingSwitch {
  using Bound = Binding;
  bool (Scheduling::*get)() const;
  void (Scheduling::*set)(bool);

  // The brackets around the member access are needed, as a call binds tighter than .* does.
  bool read(Bound& bound) const { return (bound.project().scheduling().*get)(); }
  void write(Bound& bound, bool on) const { (bound.project().scheduling().*set)(on); }
};

struct WindowEnd {
  using Bound = Binding;
  const Text& (RyScheduleData::*get)() const;
  void (RyScheduleData::*set)(TextView);

  // The date goes through withinTimeBase here; write doesn't repeat that and stores the date that
  // it is given.
  DateTime prepare(Bound& bound, DateTime date) const {
    return withinTimeBase(bound.control(), date);
  }
  DateTime read(Bound& bound) const {
    return fromStoredDate((bound.project().getScheduleData().*get)());
  }
  void write(Bound& bound, DateTime date) const {
    (bound.project().getScheduleData().*set)(toStoredDate(date));
  }
};

struct ScheduleField {
  using Bound = Binding;
  ScheduleEntry entry;

  int prepare(Bound& bound, int index) const {
    bound.control().checkForInitializing();
    // The converted value is dropped here, and the public index goes on unchanged, because write
    // converts it itself. Returning the reference instead would have it converted twice.
    toFieldReference(bound.control(), index);
    return index;
  }
  int read(Bound& bound) const {
    return toFieldIndex(bound.control(), bound.project().getScheduleData().getFieldIndex(entry));
  }
  void write(Bound& bound, int index) const {
    bound.project().getScheduleData().setFieldIndex(entry,
                                                    toFieldReference(bound.control(), index));
  }
};

DateTime scheduledDate(const YcScheduler& scheduler, decltype(GsProjectAttr::start) which) {
  return call(scheduler, [&](Binding& bound) {
    // Without a GsProject there is nothing to read, and the answer is kNoDate rather than a
    // refusal.
    const GfgsProject* const scheduled = bound.project().scheduling().getGsProject();
    return scheduled ? fromStoredDate(scheduled->get(which)) : kNoDate;
  });
}

}  // namespace

YcScheduler YcGantt::Scheduler() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcScheduler>(std::make_shared<Binding>(control));
  });
}

bool YcScheduler::ScheduleProject(DateTime start, DateTime end) const {
  return call(*this, [&](Binding& bound) {
    Scheduling& scheduling = bound.project().scheduling();
    // This comes first, so that a refused call neither ends the loading nor suspends updates.
    if (!scheduling.getGsProject()) refuse<YcSchedulingNotEnabledException>();
    const Scheduling::Request request{.force = true,
                                      .start = toSeconds(bound.control(), start),
                                      .end = toSeconds(bound.control(), end)};
    bound.control().endLoading();
    // Updates of the chart are suspended during the run, and its answer passes through to the
    // caller.
    return bound.chart().updates().whileSuspended(
        [&] { return scheduling.scheduleProject(request); });
  });
}

DateTime YcScheduler::ScheduledProjectStartDate() const {
  return scheduledDate(*this, GsProjectAttr::start);
}
DateTime YcScheduler::ScheduledProjectEndDate() const {
  return scheduledDate(*this, GsProjectAttr::end);
}

// Each property pairs a getter with its setter. ENTRY below does the like for field indexes:
// ENTRY(TotalFloatDataFieldIndex, totalFloat) makes a property that reads and writes
// ScheduleEntry::totalFloat.
GANTT_PROPERTY(YcScheduler, AutomaticSchedulingEnabled, bool,
               Property{
                   SchedulingSwitch{&Scheduling::getAutoSchedule, &Scheduling::setAutoSchedule}})
GANTT_PROPERTY(YcScheduler, ScheduleSuccessorsOnlyEnabled, bool,
               Property{SchedulingSwitch{&Scheduling::getScheduleSuccessorsOnly,
                                         &Scheduling::setScheduleSuccessorsOnly}})
GANTT_PROPERTY(YcScheduler, StartDateForAutomaticScheduling, DateTime,
               Property{
                   WindowEnd{&RyScheduleData::getScheduleStart, &RyScheduleData::setScheduleStart}})
GANTT_PROPERTY(YcScheduler, EndDateForAutomaticScheduling, DateTime,
               Property{
                   WindowEnd{&RyScheduleData::getScheduleEnd, &RyScheduleData::setScheduleEnd}})

#define ENTRY(Name, entry) \
  GANTT_PROPERTY(YcScheduler, Name, int, Property{ScheduleField{ScheduleEntry::entry}})
ENTRY(DurationDataFieldIndex, duration)
ENTRY(LinkDurationDataFieldIndex, linkDuration)
ENTRY(ActualStartDateDataFieldIndex, actualStart)
ENTRY(ActualEndDateDataFieldIndex, actualEnd)
ENTRY(StartDateNotEarlierThanDataFieldIndex, plannedStart)
ENTRY(EndDateNotLaterThanDataFieldIndex, plannedEnd)
ENTRY(EarlyStartDateDataFieldIndex, earlyStart)
ENTRY(EarlyEndDateDataFieldIndex, earlyEnd)
ENTRY(LateStartDateDataFieldIndex, lateStart)
ENTRY(LateEndDateDataFieldIndex, lateEnd)
ENTRY(TotalFloatDataFieldIndex, totalFloat)
ENTRY(FreeFloatDataFieldIndex, freeFloat)
#undef ENTRY

}  // namespace gantt

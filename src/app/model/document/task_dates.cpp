/*
 * Makes the start, end and duration of a task agree after some of them, or its calendar, have
 * changed. The entry functions read the former and the new values, tell which are new, and leave
 * the choice of what follows to agreeingDates(). That counts with two workers, one for the
 * calendar of the new values and one for that of the former. Only what differs is written back. A
 * parent that shows its children's dates has its own values uncovered before the choice and
 * covered again after it. A calculated date of 0 means none, and then no result is written.
 */
#include "app/model/document/task_dates.h"

#include <algorithm>

#include "app/calendars/calendar_handler.h"
#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/record_transfer.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "foundation/time/duration_text.h"
#include "wrapper/data.h"

namespace app {
namespace {

// Which of the three values were written, also as they had been before.
struct WrittenDates {
  bool start, end, duration;

  bool areAll() const { return start && end && duration; }
};

class TaskFields {
 public:
  TaskFields(const RyInterface& interface, TimeUnit unit)
      : unit_(unit),
        start_(interface.getEncryptedYcDCEntry(PseudoField::start)),
        end_(interface.getEncryptedYcDCEntry(PseudoField::finish)),
        duration_(interface.getEncryptedYcDCEntry(PseudoField::duration)) {}

  TaskDates read(const GfDCUser& task) const {
    return {dateIn(task, start_), dateIn(task, end_), durationIn(task, duration_, unit_)};
  }
  WrittenDates writtenIn(const WrittenFields& written) const {
    // A position below 0 is passed on as it is: it counts as written when all fields are, else
    // only if the list itself has it.
    const auto has = [&](int entry) {
      return written.has(entry < 0 ? entry : fieldOfEntry(entry));
    };
    return {has(start_), has(end_), has(duration_)};
  }
  // `before` has to be what the record holds now, because a value equal to it is skipped. A
  // missing duration empties its field, as 0 would be a duration.
  void write(GfDCUser& task, const TaskDates& before, const TaskDates& dates) const {
    if (dates.start != before.start) task.writeSecondsEntry(start_, dates.start);
    if (dates.end != before.end) task.writeSecondsEntry(end_, dates.end);
    if (dates.duration != before.duration)
      task.writeEntry(duration_, dates.duration ? toText(*dates.duration) : Text());
  }

 private:
  static uint32_t dateIn(const GfDCUser& task, int field) {
    return field < 0 ? 0 : task.readSecondsEntry(field).value_or(0);
  }

  TimeUnit unit_;
  int start_, end_, duration_;
};

// Whether what was written says all of a task, and nothing in it contradicts itself.
bool isWholeTask(const TaskWork& work, const TaskDates& given, const WrittenDates& written) {
  // isTrue() reads the duration unchecked, so a task without one has to be answered before that.
  if (given.start == 0 || given.end < given.start || !written.areAll()) return false;
  return !given.duration || work.isTrue(given);
}

// By the present calendar, and by that of the former values.
struct Work {
  TaskWork now, former;
  // Calendars are compared as objects, not by what they contain.
  bool isByAnother() const { return !now.countsLike(former); }
};

// Whether this is the first that anybody says of the dates of a task with a length, but for one
// that was left empty on purpose.
bool lacksDateByNow(const TaskDates& was, const TaskDates& given, const WrittenDates& written) {
  const int known = (was.start != 0) + (was.end != 0) + was.duration.has_value();
  const bool isMissing =
      given.start == 0 ? given.end != 0 && !written.start : given.end == 0 && !written.end;
  // An empty duration compares less than 0, so this also ensures that withMissingDate() finds one
  // to read. Where a start and a duration were known before, two values count, and an end that is
  // missing now stays so.
  return known < 2 && given.duration >= 0 && isMissing;
}

TaskDates withMissingDate(const TaskWork& work, TaskDates task) {
  if (task.start == 0) {
    task.start = work.startBefore(task.end, *task.duration);
  } else {
    task.end = work.endAfter(task.start, {work.unit(), *task.duration});
  }
  return task;
}

// One missing date drops the whole answer, so that no half of it gets into the record.
std::optional<TaskDates> ifInCalendar(const TaskDates& task) {
  return task.start == 0 || task.end == 0 ? std::nullopt : std::optional(task);
}

// Nothing when the calendar has no such dates.
std::optional<TaskDates> agreeingDates(const Work& works, const TaskDates& was,
                                       const TaskDates& given, const WrittenDates& written) {
  const TaskWork& work = works.now;
  // Under the same calendar, unchanged values are left alone even if they don't agree with each
  // other.
  if (given == was && !works.isByAnother()) return given;
  if (lacksDateByNow(was, given, written)) return ifInCalendar(withMissingDate(work, given));
  // Below this line both dates are there.
  if (given.start == 0 || given.end == 0 || isWholeTask(work, given, written)) return given;

  // Of a whole task only the values that differ are new.
  const bool namesNew = !written.areAll();
  // If only some fields are written, naming one is enough to make it new. A new start written
  // together with the old end thus keeps that end, and the duration follows. If all three are
  // written with the same values and don't agree, only the start is new, and the end moves.
  const bool hasNewStart = given.start != was.start || (namesNew && written.start);
  const bool hasNewEnd = given.end != was.end || (namesNew && written.end);
  const bool hasNewDuration =
      given.duration && (given.duration != was.duration || (namesNew && written.duration));
  if (hasNewStart && hasNewEnd && hasNewDuration) return given;
  // Only such a task keeps a rounded duration. Whoever gets its record, and has the former one,
  // must come to the same dates.
  const bool isMoved = given.start != was.start && (given.end != was.end || was.start == 0);

  TaskDates dates = given;
  if (hasNewDuration && hasNewEnd) {
    dates.start = work.startBefore(given.end, *given.duration);
  } else if (hasNewDuration) {
    dates.end = work.endAfter(given.start, {work.unit(), *given.duration});
  } else if ((hasNewStart || works.isByAnother()) && !hasNewEnd && was.start != 0) {
    // Carries the former length to the new start. The end isn't new here, so the former one equals
    // the given one and can't be 0.
    dates = work.startingAt(given.start, {was.start, was.end, given.duration}, works.former);
  } else if (given.duration && !(isMoved && work.isTrue(given))) {
    // An end before the start must not give a duration below 0. An empty duration stays empty.
    dates.duration = std::max(work.unitsBetween(given.start, given.end), 0);
  }
  return ifInCalendar(dates);
}

struct Change {
  TaskDates was, given;
};

// `values` must hold what `change.given` says, since only differences from that are written. On
// false they are left as they are.
bool letAgree(const Work& work, const TaskFields& fields, const Change& change,
              const WrittenDates& written, GfDCUser& values) {
  const std::optional<TaskDates> dates = agreeingDates(work, change.was, change.given, written);
  if (dates) fields.write(values, change.given, *dates);
  return dates.has_value();
}

// What new values for a parent mean that shows the dates of its children: a value that is shown
// stands for its own one, unless all three are given and agree.
Change changeOfCovered(RyMultiProject& project, const TaskWork& work, const OwnDates& own,
                       const TaskFields& fields, const WrittenDates& written,
                       const GfDCUser& former, GfDCUser& values) {
  const Change shown{fields.read(former), fields.read(values)};
  // The former record can't be altered, so its own values are uncovered in a carrier.
  RyDCCarrier before(project, former);
  own.reveal(before);
  own.reveal(values);
  const Change meant{fields.read(before), fields.read(values)};
  if (shown.given != shown.was && isWholeTask(work, shown.given, written)) {
    fields.write(values, meant.given, shown.given);
    // Equal former and new values leave agreeingDates() nothing to adjust. If the calendar is
    // another, its check for a whole task still keeps them.
    return {shown.given, shown.given};
  }
  // A new start moves an end that isn't written with it.
  const bool movesEnd = meant.given.start != meant.was.start && (written.areAll() || !written.end);
  // Say its own dates are the 10th to the 12th, the shown ones the 1st to the 20th, and the 5th is
  // written as the end. That lies before its own start, so the shown pair is taken, from the 1st
  // to the 5th.
  if (movesEnd || meant.given.end == 0 || meant.given.start <= meant.given.end) return meant;
  // A new date that fits only the other one that is shown.
  fields.write(values, meant.given, shown.given);
  return shown;
}

// Each record is asked for its own calendar, so a change of calendar is seen even if no date has
// changed.
Work workOf(const RyMultiProject& project, const GfDCUser& former, const GfDCUser& values) {
  const NodeCalendars& calendars = project.nodeCalendars();
  return {TaskWork(project, calendars.getCalendarOfTask(values)),
          TaskWork(project, calendars.getCalendarOfTask(former))};
}

}  // namespace

std::optional<int> durationIn(const GfDCUser& task, int field, TimeUnit unit) {
  return durationIn(task, field, unit, task.readEntry(field).value_or(Text()));
}

std::optional<int> durationIn(const GfDCUser& task, int field, TimeUnit unit, const Text& text) {
  if (text.empty()) return std::nullopt;
  if (const std::optional<int> duration = foundation::readDuration(text, unit)) return duration;
  // The text didn't read as a duration. It can still count as a plain number, but only if the
  // definition of its field allows fractions; a container that isn't a node has no definition to
  // ask.
  const auto* const record =
      dynamic_cast<const RyNode*>(task.getDataContainer(tableOfEntry(field)));
  const GqTableInfo* const table = record ? record->getDataTable().getInterface().getTableInfo(
                                                record->getDataTable().getInterfaceTableIndex())
                                          : nullptr;
  const GqDefinitionField* const definition =
      table ? table->getFieldByID(fieldOfEntry(field)) : nullptr;
  const bool takesFractions =
      definition && isNumberType(definition->type) && !isWholeType(definition->type);
  return takesFractions && isValueOf(*definition, text) ? std::optional(toInt(text)) : std::nullopt;
}

TaskWork::TaskWork(const RyMultiProject& project, const GfCalendar& calendar, TimeUnit unit)
    : project_(project), calendar_(calendar), unit_(unit) {}

TaskWork::TaskWork(const RyMultiProject& project, const GfCalendar& calendar)
    : TaskWork(project, calendar, project.getProjectData().getTimeUnit()) {}

// What a date has beyond the start of its unit, as the hour of a day.
uint32_t TaskWork::restOf(uint32_t date) const {
  // Taken from the date as it is shown: with days as the unit, 14:00 leaves 50400 seconds.
  return RyTool::convertFromDateSeconds(project_, date) % RyTool::secondsOf(unit_);
}

int TaskWork::unitsBetween(uint32_t start, uint32_t end) const {
  const int units =
      project_.nodeCalendars().calculateDurationWithCalendar(start, end, calendar_, unit_);
  if (start == 0 || end <= start) return units;
  // Adding units may lead elsewhere than counting them, so the neighbours are tried as well. The
  // count itself goes first, and 0 is left out because it would lead back to the start. If none
  // fits, the count stands.
  for (const int each : {units, units - 1, units + 1})
    if (each > 0 && endAfter(start, {unit_, each}) == end) return each;
  return units;
}

uint32_t TaskWork::endAfter(uint32_t start, WorkLength length) const {
  return length.amount == 0 ? start
                            : project_.nodeCalendars().addDurationWithCalendar(
                                  start, length.amount, calendar_, length.unit);
}

uint32_t TaskWork::startBefore(uint32_t end, int units) const {
  return units == 0
             ? end
             : project_.nodeCalendars().subtractDurationWithCalendar(end, units, calendar_, unit_);
}

int TaskWork::secondsBetween(uint32_t start, uint32_t end) const {
  return project_.nodeCalendars().calculateDurationWithCalendar(start, end, calendar_,
                                                                TimeUnit::second);
}

bool TaskWork::isFree(uint32_t one, uint32_t other) const {
  return secondsBetween(one, other) == 0;
}

uint32_t TaskWork::wholeEndBy(uint32_t date) const {
  // Subtracting 0 still asks the calendar, which startBefore() doesn't do for 0 units. So that
  // can't stand in here.
  return project_.nodeCalendars().subtractDurationWithCalendar(date, 0, calendar_, unit_);
}

WorkLength TaskWork::between(uint32_t start, uint32_t end) const {
  if (end <= start) return {unit_};
  const int seconds = secondsBetween(start, end);
  if (seconds == 0) {
    // There is no work to count, so all time counts: Saturday 0:00 to Monday 0:00 makes 2 days.
    const GfCalendar& allTime =
        *project_.getCalendarHandler().getCalendarWithoutProfile().getGfCalendar();
    return {unit_,
            project_.nodeCalendars().calculateDurationWithCalendar(start, end, allTime, unit_)};
  }
  // Whole units also lead to a whole one: not to the hour at which a day's work ends.
  const int units = unitsBetween(start, end);
  // Compares the work and not the dates, as the end may lie behind days off. With work from Monday
  // to Friday, Monday 0:00 to Sunday 0:00 is still 5 days.
  const bool isEven = units > 0 && restOf(end) == 0 &&
                      secondsBetween(start, endAfter(start, {unit_, units})) == seconds;
  return isEven ? WorkLength{unit_, units} : WorkLength{TimeUnit::second, seconds};
}

bool TaskWork::isAllWork(uint32_t start, uint32_t end) const {
  return static_cast<uint32_t>(secondsBetween(start, end)) == end - start;
}

uint32_t TaskWork::endByClock(const TaskDates& task, uint32_t start) const {
  const auto shown = [&](uint32_t date) { return RyTool::convertFromDateSeconds(project_, date); };
  // Keeps the length that the clock shows: 22:00 to 6:00 stays so in a night with a clock change,
  // though 7 or 9 hours pass.
  return RyTool::convertToDateSeconds(project_, shown(start) + shown(task.end) - shown(task.start));
}

// Who never rests works as many hours as the clocks show, also in a night in which they change.
uint32_t TaskWork::endAfterHoursOf(const TaskDates& task, const TaskWork& former,
                                   uint32_t start) const {
  const uint32_t end = endAfter(start, former.between(task.start, task.end));
  const auto shown = [&](uint32_t date) { return RyTool::convertFromDateSeconds(project_, date); };
  const uint32_t length = shown(task.end) - shown(task.start);
  // In a night that loses an hour, 8 hours of work from 22:00 would end at 7:00 instead of 6:00.
  // An end of 0 fails the first test and stays 0.
  const bool isOther = end > start && shown(end) - shown(start) != length;
  return isOther && former.isAllWork(task.start, task.end) && isAllWork(start, end)
             ? endByClock(task, start)
             : end;
}

int64_t TaskWork::unitsTouched(uint32_t start, uint32_t end) const {
  const auto unitOf = [&](uint32_t date) {
    return RyTool::convertFromDateSeconds(project_, date) / RyTool::secondsOf(unit_);
  };
  // The end is exclusive: Monday 8:00 to Wednesday 0:00 touches 2 days, not 3.
  return end <= start ? 0 : int64_t{unitOf(end - 1)} - unitOf(start) + 1;
}

bool TaskWork::hasRoomForDuration(const TaskDates& task) const {
  if (!task.duration || task.start == 0 || task.end < task.start) return true;
  // In days, Monday 8:00 to 17:00 touches 1 unit, so a duration of 9, which counts hours, has no
  // room.
  return *task.duration >= 0 && *task.duration <= unitsTouched(task.start, task.end);
}

// Whether the duration has all days between the dates, as many sheets count them. Days off that the
// next weeks lack are new holidays, for which a task that is moved makes up.
bool TaskWork::countsWeekends(const TaskDates& task) const {
  constexpr uint32_t kWeek = 7 * 24 * 3600;
  const int64_t units = task.duration.value_or(0), unitsPerWeek = kWeek / RyTool::secondsOf(unit_);
  if (units <= unitsPerWeek || units != unitsTouched(task.start, task.end) ||
      units == unitsBetween(task.start, task.end))
    return false;
  // Whole weeks, and enough of them to get past the task, keep the days of the week the same.
  const uint32_t later = ((task.end - task.start) / kWeek + 1) * kWeek;
  const int64_t off = units - unitsBetween(task.start + later, task.end + later);
  // Monday to Friday of the next week touches 12 days with 10 of work. So 2 are off, and 14 > 12 -
  // 7 holds.
  return 7 * off > units - unitsPerWeek;  // a day in each week
}

// The task must have a duration, which is read unchecked.
bool TaskWork::isTrue(const TaskDates& task) const {
  if (task.duration == unitsBetween(task.start, task.end) ||
      endAfter(task.start, {unit_, *task.duration}) == task.end)
    return true;
  if (restOf(task.start) == 0 && restOf(task.end) == 0) return false;
  const auto workOf = [&](int units) {
    return secondsBetween(task.start, endAfter(task.start, {unit_, units}));
  };
  const int work = secondsBetween(task.start, task.end);
  // With 8 hours of work a day, 12 hours pass as 2 days, since 8 < 12 < 24, but not as 3, which
  // would need more than 16.
  return workOf(*task.duration - 1) < work && work < workOf(*task.duration + 1);
}

uint32_t TaskWork::endOnFreeDays(uint32_t start, const TaskDates& task,
                                 const TaskWork& former) const {
  if (task.end <= task.start || former.secondsBetween(task.start, task.end) != 0) return 0;
  const int passing = former.between(task.start, task.end).amount;
  // A duration that is neither empty, 0 nor the time that passes speaks against such a task.
  if (task.duration.value_or(0) != 0 && task.duration != passing) return 0;
  const auto shown = [&](uint32_t date) { return RyTool::convertFromDateSeconds(project_, date); };
  const auto midnight = [&](uint32_t day) {
    return RyTool::convertToDateSeconds(project_, day * RyTool::secondsOf(TimeUnit::day));
  };
  const uint32_t end = shown(start) + shown(task.end) - shown(task.start);
  const uint32_t firstDay = shown(start) / RyTool::secondsOf(TimeUnit::day);
  const uint32_t lastDay = (end - 1) / RyTool::secondsOf(TimeUnit::day);
  // Each day that the moved task touches must be free as a whole. A show on Saturday from 10:00 to
  // 16:00 can go to a free Sunday; for a working Monday the answer is 0, and startingAt() goes on
  // with its other rules.
  return secondsBetween(midnight(firstDay), midnight(lastDay + 1)) == 0
             ? RyTool::convertToDateSeconds(project_, end)
             : 0;
}

// As much work as before, and the same length if that is only a matter of days off at its end.
TaskDates TaskWork::withWeekendsFrom(uint32_t start, const TaskDates& task,
                                     const TaskWork& former) const {
  TaskDates moved{start, endAfterHoursOf(task, former, start)};
  if (moved.end == 0) return moved;
  const uint32_t end = endByClock(task, start);
  if (isFree(moved.end, end)) moved.end = end;
  // Has to be set before countsWeekends() reads it. The 12 days above, moved to a Wednesday, need
  // 14 for their 10 of work. If the new dates hold too few days off, the work is the duration.
  moved.duration = static_cast<int>(unitsTouched(start, moved.end));
  if (!countsWeekends(moved)) moved.duration = unitsBetween(start, moved.end);
  return moved;
}

TaskDates TaskWork::startingAt(uint32_t start, TaskDates task, const TaskWork& former) const {
  if (const uint32_t end = endOnFreeDays(start, task, former)) return {start, end, task.duration};
  if (former.countsWeekends(task)) return withWeekendsFrom(start, task, former);
  const bool hasRoom = former.hasRoomForDuration(task);
  const bool lasts = hasRoom && task.duration > 0;
  // A duration that doesn't match the former dates isn't worth their hours; the end then comes
  // from the duration alone.
  const bool keepsHours = !lasts || former.isTrue(task);
  // Needs the old start, so it comes before that is replaced. 0 marks an end still to be found.
  task.end = keepsHours ? endAfterHoursOf(task, former, start) : 0;
  task.start = start;
  // Hours that were right may not fit the duration at the new place or in the new calendar. Then
  // the duration wins.
  if (lasts && (task.end == 0 || !isTrue(task)))
    task.end = endAfter(start, {unit_, *task.duration});
  // A duration of 0 is counted again from the new dates. One that had no room stays as written.
  if (!lasts && hasRoom && task.duration) task.duration = unitsBetween(start, task.end);
  return task;
}

bool WrittenFields::has(int field) const {
  return !some_ || std::ranges::find(*some_, field) != some_->end();
}

bool letDatesAgree(RyMultiProject& project, const RyLogicNode& node, const GfDCUser& former,
                   GfDCUser& values, const WrittenFields& written) {
  const OwnDates& own = node.ownDates();
  if (!own.areCoveredIn(former)) return letShownDatesAgree(project, former, values, written);
  const TaskFields fields(project.getInterface(), project.getProjectData().getTimeUnit());
  const QuietErrors mayFail(project.getGlobalDataHolder().getGfClient());
  const Work work = workOf(project, former, values);
  const WrittenDates dates = fields.writtenIn(written);
  // Uncovers `values` and leaves in them what `change` gives, which letAgree() relies on.
  const Change change = changeOfCovered(project, work.now, own, fields, dates, former, values);
  const bool agree = letAgree(work, fields, change, dates, values);
  // Follows the writing, and also runs when no dates were found, as `values` has been uncovered in
  // either case.
  own.coverUnlessChanged(values);
  return agree;
}

bool letShownDatesAgree(RyMultiProject& project, const GfDCUser& former, GfDCUser& values,
                        const WrittenFields& written) {
  const TaskFields fields(project.getInterface(), project.getProjectData().getTimeUnit());
  const QuietErrors mayFail(project.getGlobalDataHolder().getGfClient());
  return letAgree(workOf(project, former, values), fields,
                  {fields.read(former), fields.read(values)}, fields.writtenIn(written), values);
}

}  // namespace app

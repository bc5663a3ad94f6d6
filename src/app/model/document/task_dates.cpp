#include "app/model/document/task_dates.h"

#include <optional>

#include "app/calendars/calendar_handler.h"
#include "app/data/interface.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "wrapper/data.h"

namespace app {
namespace {

struct TaskDates {
  uint32_t start = 0;  // 0 is none
  uint32_t end = 0;
  std::optional<int> duration = {};
};

class TaskFields {
 public:
  explicit TaskFields(const RyInterface& interface)
      : start_(interface.getEncryptedYcDCEntry(PseudoField::start)),
        end_(interface.getEncryptedYcDCEntry(PseudoField::finish)),
        duration_(interface.getEncryptedYcDCEntry(PseudoField::duration)) {}

  TaskDates read(const GfDCUser& task) const {
    TaskDates dates{dateIn(task, start_), dateIn(task, end_)};
    if (const Text text = task.readEntry(duration_).value_or(Text()); !text.empty())
      dates.duration = toInt(text);
    return dates;
  }
  void write(GfDCUser& task, const TaskDates& before, const TaskDates& dates) const {
    if (dates.start != before.start) task.writeSecondsEntry(start_, dates.start);
    if (dates.end != before.end) task.writeSecondsEntry(end_, dates.end);
    if (dates.duration != before.duration) task.writeEntry(duration_, *dates.duration);
  }

 private:
  static uint32_t dateIn(const GfDCUser& task, int field) {
    return field < 0 ? 0 : task.readSecondsEntry(field).value_or(0);
  }

  int start_, end_, duration_;
};

// As midnight is, where the project counts in days.
bool isWholeUnit(const RyMultiProject& project, uint32_t date) {
  const int length = RyTool::secondsOf(project.getProjectData().getTimeUnit());
  return RyTool::convertFromDateSeconds(project, date) % length == 0;
}

}  // namespace

WorkLength workBetween(const RyMultiProject& project, const GfDCUser& task, uint32_t start,
                       uint32_t end) {
  const NodeCalendars& calendars = project.nodeCalendars();
  const TimeUnit unit = project.getProjectData().getTimeUnit();
  if (end <= start) return {unit};
  const int seconds = calendars.calculateDuration(start, end, &task, TimeUnit::second);
  if (seconds == 0) {
    const GfCalendar& allTime =
        *project.getCalendarHandler().getCalendarWithoutProfile().getGfCalendar();
    return {unit, calendars.calculateDurationWithCalendar(start, end, allTime)};
  }
  // Whole units also lead to a whole one: not to the hour at which a day's work ends.
  const int units = calendars.calculateDuration(start, end, &task);
  const uint32_t evenEnd = calendars.addDuration(start, units, &task);
  const bool isEven =
      units > 0 && isWholeUnit(project, end) &&
      calendars.calculateDuration(start, evenEnd, &task, TimeUnit::second) == seconds;
  return isEven ? WorkLength{unit, units} : WorkLength{TimeUnit::second, seconds};
}

uint32_t endAfter(const NodeCalendars& calendars, const GfDCUser& task, uint32_t start,
                  WorkLength length) {
  return length.amount == 0 ? start
                            : calendars.addDuration(start, length.amount, &task, length.unit);
}

void letDatesAgree(const RyMultiProject& project, const GfDCUser& former, GfDCUser& task) {
  const TaskFields fields(project.getInterface());
  const TaskDates was = fields.read(former), given = fields.read(task);
  const bool hasNewStart = given.start != was.start, hasNewEnd = given.end != was.end;
  const bool hasNewDuration = given.duration != was.duration;
  if (!hasNewStart && !hasNewEnd && !hasNewDuration) return;
  if (hasNewStart && hasNewEnd && hasNewDuration) return;

  const NodeCalendars& calendars = project.nodeCalendars();
  const TimeUnit unit = project.getProjectData().getTimeUnit();
  TaskDates dates = given;
  if (hasNewDuration && given.duration) {
    if (hasNewEnd && given.start != 0 && given.end != 0) {
      dates.start = calendars.subtractDuration(given.end, *given.duration, &task);
    } else if (given.start != 0 && given.end != 0) {
      dates.end = endAfter(calendars, task, given.start, {unit, *given.duration});
    }
  } else if (given.start != 0 && given.end != 0) {
    bool isStillTrue = false;
    if (!hasNewEnd && was.start != 0) {
      dates.end =
          endAfter(calendars, task, given.start, workBetween(project, task, was.start, was.end));
      // Between hours of the day, the same work may elsewhere round to other days.
      const bool isRounded = !isWholeUnit(project, dates.start) || !isWholeUnit(project, dates.end);
      const int work = calendars.calculateDuration(was.start, was.end, &task);
      isStillTrue = isRounded && work != 0 && work == given.duration;
    }
    if (given.duration && !isStillTrue)
      dates.duration = calendars.calculateDuration(dates.start, dates.end, &task);
  }
  // What the calendar can't work out stays.
  if (dates.start == 0) dates.start = given.start;
  if (dates.end == 0) dates.end = given.end;
  fields.write(task, given, dates);
}

}  // namespace app

#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "app/engine_names.h"
#include "vocabulary/time_unit.h"

namespace app {

class RyLogicNode;
class RyMultiProject;

struct TaskDates {
  uint32_t start = 0;  // 0 is none
  uint32_t end = 0;
  std::optional<int> duration = {};

  bool operator==(const TaskDates&) const = default;
};

// What a field tells as a duration in these units. Nothing for an empty one, which is no duration
// of 0, and for one that means something else, as "2 wks". Fractions don't count.
std::optional<int> durationIn(const GfDCUser& task, int field, TimeUnit unit);
// The same for a text that may stand there.
std::optional<int> durationIn(const GfDCUser& task, int field, TimeUnit unit, const Text& text);

// In units of the project, or in seconds where those would not come out even.
struct WorkLength {
  TimeUnit unit;
  int amount = 0;
};

// Counts the work of a task by its calendar. Dates are 0 where that has none.
class TaskWork {
 public:
  TaskWork(const RyMultiProject& project, const GfCalendar& calendar, TimeUnit unit);
  TaskWork(const RyMultiProject& project, const GfCalendar& calendar);  // in the project's unit

  TimeUnit unit() const { return unit_; }
  // Those that lead from one to the other, also over shorter days; else as many as there is work.
  int unitsBetween(uint32_t start, uint32_t end) const;
  uint32_t endAfter(uint32_t start, WorkLength length) const;
  uint32_t startBefore(uint32_t end, int units) const;
  bool isAllWork(uint32_t start, uint32_t end) const;  // nobody rests between the two

  // The end of the unit on which the last work before a date is done, as a midnight.
  uint32_t wholeEndBy(uint32_t date) const;
  bool isWhole(uint32_t date) const { return restOf(date) == 0; }
  bool isFree(uint32_t one, uint32_t other) const;  // nobody works between the two

  // A task without any work, as on a weekend, takes as many units as pass.
  WorkLength between(uint32_t start, uint32_t end) const;
  // Whether the dates touch as many units as the duration has. Else that can't be true, as where it
  // counts hours or the last day, and a task that is moved keeps the work between its dates.
  bool hasRoomForDuration(const TaskDates& task) const;
  // Whether a duration is that of the dates. Whole days have to be right; where there are hours,
  // the work between them may differ by less than a day.
  bool isTrue(const TaskDates& task) const;
  // What becomes of a task that has both dates when it starts at another one, or has had another
  // calendar, by which `former` counts. It keeps its duration; where that only rounds the hours
  // between its dates, has no room there, counts weekends, or is none, it keeps those. What takes
  // place where nobody works, as a show on a Saturday, lasts by the clock on other free days, too.
  TaskDates startingAt(uint32_t start, TaskDates task, const TaskWork& former) const;
  TaskDates startingAt(uint32_t start, TaskDates task) const {
    return startingAt(start, task, *this);
  }
  bool countsLike(const TaskWork& other) const { return &calendar_ == &other.calendar_; }

 private:
  uint32_t restOf(uint32_t date) const;
  int64_t unitsTouched(uint32_t start, uint32_t end) const;
  bool countsWeekends(const TaskDates& task) const;
  TaskDates withWeekendsFrom(uint32_t start, const TaskDates& task, const TaskWork& former) const;
  uint32_t endByClock(const TaskDates& task, uint32_t start) const;
  int secondsBetween(uint32_t start, uint32_t end) const;
  uint32_t endOnFreeDays(uint32_t start, const TaskDates& task, const TaskWork& former) const;
  uint32_t endAfterHoursOf(const TaskDates& task, const TaskWork& former, uint32_t start) const;

  const RyMultiProject& project_;
  const GfCalendar& calendar_;
  TimeUnit unit_;
};

// The fields of a record that somebody has written, also those that had the same value before.
class WrittenFields {
 public:
  static WrittenFields all() { return WrittenFields(); }
  static WrittenFields only(std::vector<int> fields) { return WrittenFields(std::move(fields)); }

  bool areAll() const { return !some_; }
  bool has(int field) const;

 private:
  WrittenFields() = default;
  explicit WrittenFields(std::vector<int> fields) : some_(std::move(fields)) {}

  std::optional<std::vector<int>> some_;
};

// The one rule for a task whose values change, wherever that is: its duration is the work between
// its start and its end. What was written and agrees stays as it is, as does a whole task without a
// duration. Else a new start or calendar moves the end, a new end changes the duration, and a new
// duration moves the end. When two are new, the third follows; when all three are, they stay as
// they are given, and empty fields stay empty. Only a task that gets its first date gets the other
// one, too, if it has a duration. An end before the start moves along with that, unless it is new.
//
// `values` are the new ones of the node, and `former` those that it had. A parent that shows the
// dates of its children has its own ones changed: a value that is shown, or its own, is no change,
// but all three are taken as they are if they agree. False when the calendar has no dates for them.
bool letDatesAgree(RyMultiProject& project, const RyLogicNode& node, const GfDCUser& former,
                   GfDCUser& values, const WrittenFields& written);
// The same for a parent whose own dates will be those that are shown.
bool letShownDatesAgree(RyMultiProject& project, const GfDCUser& former, GfDCUser& values,
                        const WrittenFields& written);

}  // namespace app

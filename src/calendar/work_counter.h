#pragma once

#include <algorithm>
#include <limits>

#include "calendar/scheduling/project.h"
#include "calendar/time_math.h"

namespace calendar {

// Counts work time as an activity or a link does: by its calendar, in its unit.
class WorkCounter {
 public:
  WorkCounter(const GsProject& project, const GsSchedulObject& object)
      : calendar_(project.calendarOf(object)), unit_(project.unitOf(object)) {}

  // The date so much work later or earlier; a negative count goes the other way.
  Seconds add(Seconds date, std::int32_t count) const {
    return count >= 0 ? calendar_.addDuration(date, count, unit_)
                      : calendar_.subtractDuration(date, negative(count), unit_);
  }
  Seconds subtract(Seconds date, std::int32_t count) const {
    return count >= 0 ? calendar_.subtractDuration(date, count, unit_)
                      : calendar_.addDuration(date, negative(count), unit_);
  }
  // The work from one date to another; negative when that is earlier.
  std::int32_t between(Seconds from, Seconds to) const {
    return from == to ? 0 : calendar_.calcDuration(to, from, unit_);
  }

  // The first date from one on at which work can start, or end. Where work time ends it can end,
  // but not start; also at the full unit to which durations round that end.
  Seconds nextWorkStart(Seconds date) const { return calendar_.getStartOfNextWorktime(date, true); }
  Seconds nextWorkEnd(Seconds date) const {
    const Seconds start = nextWorkStart(date);
    if (start == date) return date;
    const Seconds end = previousWorkEnd(date);
    return end == date || calendar_.roundToUnit(end, unit_) == date ? date : start;
  }
  Seconds previousWorkEnd(Seconds date) const {
    return calendar_.getEndOfPreviousWorktime(date, true);
  }
  // Durations round the date from which they count. Where that would let work go on after the
  // date, the unit before.
  Seconds notBeyond(Seconds date) const {
    const Seconds rounded = calendar_.roundToUnit(date, unit_);
    const bool worksOn = rounded > date && nextWorkStart(date) < rounded;
    return worksOn ? calendar_.roundToUnit(rounded - getSecondsPerUnit(unit_), unit_) : date;
  }
  // The last end of work up to a date, rounded in the same way unless that leads beyond the date.
  Seconds lastRoundEnd(Seconds date) const {
    const Seconds end = previousWorkEnd(date), rounded = calendar_.roundToUnit(end, unit_);
    return rounded <= date ? rounded : end;
  }

  // The full unit that holds a date.
  Seconds unitAt(Seconds date) const { return calendar_.roundToUnit(notBeyond(date), unit_); }
  // The next unit that has work, and one so many units of work before.
  Seconds startAfter(Seconds start) const {
    return nextWorkStart(calendar_.roundToUnit(start, unit_) + getSecondsPerUnit(unit_));
  }
  Seconds startBefore(Seconds start, std::int32_t units) const {
    return nextWorkStart(subtract(start, units));
  }
  bool countsDays() const { return unit_ == TimeUnit::day; }

 private:
  static std::int32_t negative(std::int32_t count) {
    return -std::max(count, -std::numeric_limits<std::int32_t>::max());
  }

  GsCalendar& calendar_;
  TimeUnit unit_;
};

}  // namespace calendar

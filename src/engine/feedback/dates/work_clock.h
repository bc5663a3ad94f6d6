#pragma once

#include <cstdint>

#include "calendar/interval.h"
#include "calendar/time_math.h"
#include "engine/core/geometry.h"

namespace calendar {
class GsCalendar;
}

namespace engine {

using calendar::Bound;

// Counts in the work time of a calendar; without one all time is work. It holds neither the
// calendar nor the clock. Result::notEnoughWorkTime where a calendar runs out of work.
class WorkClock {
 public:
  WorkClock(const LocalClock& clock, calendar::GsCalendar* calendar)
      : clock_(clock), calendar_(calendar) {}

  bool hasCalendar() const { return calendar_; }
  bool isWork(Seconds time) const;
  int64_t secondsOf(TimeUnit unit) const;  // of work: a calendar's day may have only eight hours

  // Back for a negative amount; 0 leaves the time where it is.
  Seconds add(Seconds time, int64_t amount, TimeUnit unit = TimeUnit::second) const;
  int64_t between(Seconds from, Seconds to, TimeUnit unit = TimeUnit::second) const;
  // By whole units. What the time has beyond the start of its own, as the hour of a day, it keeps,
  // also on a day on which the clocks change.
  Seconds shift(Seconds time, int64_t units, TimeUnit unit) const;

  // A time outside of work moves to where work starts next, or to where it ended last.
  Seconds next(Seconds time) const;
  Seconds previous(Seconds time) const;
  // The first for the start of a bar, the second for its end.
  Seconds intoWork(Seconds time, Bound bound) const {
    return bound == Bound::start ? next(time) : previous(time);
  }

  Seconds round(Seconds time, TimeUnit unit) const {
    return calendar::roundTime(clock_, unit, time);
  }
  // To the whole unit that the calendar wants, if it does: a shift starts on its own day.
  Seconds roundForCalendar(Seconds time, TimeUnit unit) const;
  // Where the unit of a start begins, and that of an end ends.
  Seconds borderOfUnit(Seconds time, TimeUnit unit, Bound bound) const;

 private:
  const LocalClock& clock_;
  calendar::GsCalendar* calendar_;
};

// So many seconds of the clock later or earlier, as far as there are times.
Seconds elapse(Seconds time, int64_t seconds);

}  // namespace engine

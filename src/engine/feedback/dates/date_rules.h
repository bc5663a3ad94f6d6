#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>

#include "engine/feedback/dates/work_clock.h"
#include "foundation/axis/time_axis.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/phantom.h"

namespace engine {

struct DragDates {
  Seconds start = 0;
  Seconds end = 0;

  Seconds& operator[](Bound bound) { return bound == Bound::start ? start : end; }
  Seconds operator[](Bound bound) const { return bound == Bound::start ? start : end; }
  bool operator==(const DragDates&) const = default;
};

struct TimeLimits {
  std::optional<Seconds> lower;
  std::optional<Seconds> upper;

  const std::optional<Seconds>& operator[](Bound bound) const {
    return bound == Bound::start ? lower : upper;
  }
  bool isTooEarly(Seconds time) const { return lower && time < *lower; }
  bool isTooLate(Seconds time) const { return upper && time > *upper; }
  // The time lies beyond the limit of that end of a bar.
  bool stops(Seconds time, Bound bound) const {
    return bound == Bound::start ? isTooEarly(time) : isTooLate(time);
  }
  bool holds(DragDates dates) const { return !isTooEarly(dates.start) && !isTooLate(dates.end); }
  // Where the two contradict each other, the lower one wins.
  Seconds clamp(Seconds time) const {
    return std::max(std::min(time, upper.value_or(time)), lower.value_or(0));
  }
};

// All that restricts the dates of a dragged bar.
struct DateRules {
  WorkClock work;
  WorkTimeMode workTimeMode = WorkTimeMode::always;
  int32_t duration = 0;  // seconds of work, which a move keeps

  // The raster has steps of `count` units.
  TimeUnit unit = TimeUnit::second;
  int32_t count = 1;  // at least 1

  TimeLimits frame = {};   // the times at the edges of the limit rectangle
  TimeLimits layers = {};  // the limits of the bar's layers, in work time

  IntervalSnapping snapping = IntervalSnapping::none;
  calendar::GsCalendar* intervals = nullptr;  // needed for snapping

  // The notch that attracts a time, and the axis that shows the bar. Either may be missing.
  std::function<std::optional<Seconds>(Seconds)> notchNear = {};
  const foundation::KlTimeAxis* axis = nullptr;

  int64_t step() const { return int64_t{count} * calendar::getSecondsPerUnit(unit); }
  Seconds round(Seconds time) const { return work.round(time, unit); }
  // No date lies in a unit that the axis hides: a start goes to the next one that is shown, and an
  // end to the last one. So it looks as if it had stayed.
  Seconds intoShownUnit(Seconds time, Bound bound) const;
  // How far two times lie apart in the picture, in seconds.
  int64_t shownApart(Seconds a, Seconds b) const;
  // The calendar's dates may have to be whole units.
  Seconds roundForCalendar(Seconds time) const { return work.roundForCalendar(time, unit); }
  bool isRounded(Seconds time) const { return roundForCalendar(time) == time; }
  // Only one at which the bar can stay.
  std::optional<Seconds> notchAt(Seconds time) const {
    const std::optional<Seconds> notch = notchNear ? notchNear(time) : std::nullopt;
    return notch && isRounded(*notch) ? notch : std::nullopt;
  }

  DragDates from(Seconds start) const { return {start, work.add(start, duration)}; }
  DragDates until(Seconds end) const { return {work.add(end, -int64_t{duration}), end}; }

  bool snaps(Bound bound) const {
    return snapping == (bound == Bound::start ? IntervalSnapping::start : IntervalSnapping::end);
  }
  // The first interval that ends after a time.
  DragDates intervalOf(Seconds time) const;
};

// Each of these makes both dates of one, and keeps the duration. The bar snaps to the intervals and
// stays in the frame; the limits of the layers are the caller's business.
DragDates placeFromStart(Seconds start, const DateRules& rules);
DragDates placeFromEnd(Seconds end, const DateRules& rules);
DragDates placeWithoutCalendar(Seconds start, const DateRules& rules);
// The same for a date that has moved in elapsed time, and leads the other one.
DragDates placeByLeadingEdge(Seconds time, Bound leading, const DateRules& rules);

}  // namespace engine

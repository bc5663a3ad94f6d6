#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "calendar/interval.h"

namespace calendar {

// A stretch of time, divided without gaps into intervals. What is painted covers what was there;
// neighbours that say the same become one.
class TimeLine {
 public:
  TimeLine() = default;  // empty
  TimeLine(Seconds start, Seconds end, const IntervalTraits& traits);

  bool isEmpty() const { return intervals_.empty(); }
  Seconds start() const { return isEmpty() ? 0 : intervals_.front().start; }
  Seconds end() const { return isEmpty() ? 0 : intervals_.back().end; }
  std::span<const Interval> intervals() const { return intervals_; }

  // Only what lies on this line. Quick where the last interval was painted.
  void paint(const Interval& interval);
  // Intervals in order and without overlaps, in one pass over the line.
  void paint(std::span<const Interval> sequence);

  // Joins a line that starts where this one ends, or the other way round.
  void append(TimeLine later);
  void prepend(TimeLine earlier);

  // The place of the interval that holds a second of this line.
  std::size_t indexOf(Seconds second) const;
  const Interval& at(Seconds second) const { return intervals_[indexOf(second)]; }

 private:
  std::vector<Interval>::iterator placeOf(std::size_t index) {
    return intervals_.begin() + static_cast<std::ptrdiff_t>(index);
  }
  // Makes an interval start at a time; its place.
  std::size_t splitAt(Seconds time);

  std::vector<Interval> intervals_;
  mutable std::size_t lastFound_ = 0;
};

}  // namespace calendar

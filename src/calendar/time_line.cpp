/*
 * Keeps a stretch of time as a row of intervals that follow each other without gaps, and paints
 * other intervals over it. Neighbours that say the same are merged as they arise, so the row stays
 * short. A single interval is painted by splitting the row at its ends and replacing what lies
 * between; a sequence is painted in one sweep that builds the row anew.
 */
#include "calendar/time_line.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace calendar {
namespace {

// Whether two intervals that touch say the same.
bool isMergeable(const IntervalTraits& a, const IntervalTraits& b) {
  // The percentage counts for work only: other intervals merge even if theirs differ.
  return a.type == b.type && a.userCode == b.userCode &&
         (a.type != IntervalType::work || a.percentage == b.percentage);
}

}  // namespace

TimeLine::TimeLine(Seconds start, Seconds end, const IntervalTraits& traits) {
  if (start < end) intervals_.push_back({traits, start, end});
}

// lastFound_ is only a guess, checked against the row each time, so changes to the row need not
// reset it. A time at or after the end gives the size of the row, one before the start gives 0.
std::size_t TimeLine::indexOf(Seconds second) const {
  // Mostly the one that was found last, or the next one.
  for (std::size_t i = lastFound_; i < std::min(lastFound_ + 2, intervals_.size()); ++i) {
    if (intervals_[i].start <= second && second < intervals_[i].end) return lastFound_ = i;
  }
  const auto found = std::ranges::upper_bound(intervals_, second, {}, &Interval::end);
  return lastFound_ = static_cast<std::size_t>(found - intervals_.begin());
}

// Answers the index of the interval that starts at this time, which has to lie within the line.
// Splitting 0 to 10 at 4 leaves 0 to 4 and 4 to 10, and gives the index of the second.
std::size_t TimeLine::splitAt(Seconds time) {
  if (time == end()) return intervals_.size();
  const std::size_t index = indexOf(time);
  if (intervals_[index].start == time) return index;
  const auto before = intervals_.insert(placeOf(index), intervals_[index]);
  before->end = std::next(before)->start = time;
  return index + 1;
}

void TimeLine::paint(const Interval& interval) {
  Interval painted = interval;
  painted.start = std::max(painted.start, start());
  painted.end = std::min(painted.end, end());
  if (painted.start >= painted.end) return;
  const Interval& below = at(painted.start);
  if (painted.end <= below.end && isMergeable(below, painted)) return;

  // The start goes first: the split at the later end inserts nothing before it, so `first` stays
  // right. `below` may no longer be used from here on.
  std::size_t first = splitAt(painted.start), last = splitAt(painted.end);
  if (first > 0 && isMergeable(intervals_[first - 1], painted)) {
    painted.start = intervals_[--first].start;
  }
  if (last < intervals_.size() && isMergeable(intervals_[last], painted)) {
    painted.end = intervals_[last++].end;
  }
  // Painting 4 to 6 back to what surrounds it widens it to 0 to 10, and one interval is left of
  // three.
  intervals_[first] = std::move(painted);
  intervals_.erase(placeOf(first + 1), placeOf(last));
}

// The sequence has to be in order of time, as nothing before `reached` is painted any more. With A
// from 0 to 10 and B from 10 to 20, painting C from 5 to 15 gives A to 5, C to 15 and B to 20.
void TimeLine::paint(std::span<const Interval> sequence) {
  std::vector<Interval> below = std::exchange(intervals_, {});
  if (below.empty()) return;
  intervals_.reserve(below.size() + sequence.size());
  Seconds reached = below.front().start;
  const Seconds lineEnd = below.back().end;
  auto next = below.begin();
  const auto add = [&](const IntervalTraits& traits, Seconds end) {
    if (intervals_.empty() || !isMergeable(intervals_.back(), traits)) {
      intervals_.push_back({traits, reached, end});
    }
    intervals_.back().end = reached = end;
  };
  // Moves on only when an interval is used up; the rest of a cut one can still follow later.
  const auto keepUntil = [&](Seconds time) {
    for (; reached < time; next += next->end == reached) add(*next, std::min(next->end, time));
  };

  for (const Interval& painted : sequence) {
    const Seconds end = std::min(painted.end, lineEnd);
    if (std::max(painted.start, reached) >= end) continue;
    keepUntil(painted.start);
    // Nothing would change, so this stretch is left to the next keepUntil().
    if (end <= next->end && isMergeable(*next, painted)) continue;
    add(painted, end);
    // After a merge the back still has its former traits; the painted ones win, as in the other
    // paint().
    static_cast<IntervalTraits&>(intervals_.back()) = painted;
    while (next != below.end() && next->end <= reached) ++next;
  }
  keepUntil(lineEnd);
}

// The later line has to begin where this one ends: this is not checked, and a merge would cover a
// gap.
void TimeLine::append(TimeLine later) {
  if (!isEmpty() && !later.isEmpty() && isMergeable(intervals_.back(), later.intervals_.front())) {
    later.intervals_.front().start = intervals_.back().start;
    intervals_.pop_back();
  }
  intervals_.insert(intervals_.end(), std::make_move_iterator(later.intervals_.begin()),
                    std::make_move_iterator(later.intervals_.end()));
}

void TimeLine::prepend(TimeLine earlier) {
  earlier.append(std::move(*this));
  *this = std::move(earlier);
}

}  // namespace calendar

#include "calendar/time_line.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace calendar {
namespace {

// Whether two intervals that touch say the same.
bool isMergeable(const IntervalTraits& a, const IntervalTraits& b) {
  return a.type == b.type && a.userCode == b.userCode &&
         (a.type != IntervalType::work || a.percentage == b.percentage);
}

}  // namespace

TimeLine::TimeLine(Seconds start, Seconds end, const IntervalTraits& traits) {
  if (start < end) intervals_.push_back({traits, start, end});
}

std::size_t TimeLine::indexOf(Seconds second) const {
  // Mostly the one that was found last, or the next one.
  for (std::size_t i = lastFound_; i < std::min(lastFound_ + 2, intervals_.size()); ++i) {
    if (intervals_[i].start <= second && second < intervals_[i].end) return lastFound_ = i;
  }
  const auto found = std::ranges::upper_bound(intervals_, second, {}, &Interval::end);
  return lastFound_ = static_cast<std::size_t>(found - intervals_.begin());
}

void TimeLine::paint(const Interval& interval) {
  Interval painted = interval;
  painted.start = std::max(painted.start, start());
  painted.end = std::min(painted.end, end());
  if (painted.start >= painted.end) return;

  // What it covers, wholly or in part, and the neighbours that it merges with.
  std::size_t first = indexOf(painted.start);
  std::size_t last = painted.end <= intervals_[first].end ? first : indexOf(painted.end - 1);
  if (first == last && isMergeable(intervals_[first], painted)) return;
  if (first > 0 && painted.start == intervals_[first].start &&
      isMergeable(intervals_[first - 1], painted)) {
    --first;
  }
  if (last + 1 < intervals_.size() && painted.end == intervals_[last].end &&
      isMergeable(intervals_[last + 1], painted)) {
    ++last;
  }

  Interval before = intervals_[first], behind = intervals_[last];
  if (isMergeable(before, painted)) painted.start = before.start;
  if (isMergeable(behind, painted)) painted.end = behind.end;
  before.end = painted.start;
  behind.start = painted.end;

  // What is left of the old ones and the new one take their place.
  std::array<Interval, 3> pieces;
  std::size_t count = 0;
  for (Interval* piece : {&before, &painted, &behind}) {
    if (piece->start < piece->end) pieces[count++] = std::move(*piece);
  }
  const auto place = intervals_.begin() + static_cast<std::ptrdiff_t>(first);
  const auto placeEnd = intervals_.begin() + static_cast<std::ptrdiff_t>(last) + 1;
  const auto kept = std::min<std::ptrdiff_t>(static_cast<std::ptrdiff_t>(count), placeEnd - place);
  const auto next = std::move(pieces.begin(), pieces.begin() + kept, place);
  intervals_.erase(next, placeEnd);
  intervals_.insert(next, std::make_move_iterator(pieces.begin() + kept),
                    std::make_move_iterator(pieces.begin() + count));
  lastFound_ = first;
}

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

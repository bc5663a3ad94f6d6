/*
 * Turns times into counts of shown seconds and back, leaving out what a calendar hides. Everything
 * else relies on count, which merges work periods, expected in order of time, into spans with gaps
 * between them. Starts and the seconds shown before each span both ascend, so lastUpTo can search
 * by either.
 */
#include "foundation/axis/shown_time.h"

#include <algorithm>
#include <iterator>

namespace foundation {

void ShownTime::count(const Basis& basis, WorkCalendar& calendar) {
  basis_ = basis;
  spans_.clear();
  if (basis.end < basis.start) return;
  // The last second of a section is its end, which belongs to it.
  const Seconds last = std::max(basis.end, basis.end + 1);
  // Rounds down to a range border, counted from the section's start. The range length must not be
  // 0.
  const auto rangeStart = [&](Seconds time) {
    return basis.start + (time - basis.start) / basis.rangeLength * basis.rangeLength;
  };
  Seconds shown = 0;
  for (const WorkCalendar::Period& work : calendar.getWorkPeriods(basis.start, last)) {
    if (work.start >= work.end) continue;
    const auto start = static_cast<Seconds>(rangeStart(work.start));
    // The - 1 keeps work that ends on a border out of the next range: with ranges of 10 from 0,
    // work from 12 to 20 shows 10 to 20, not 10 to 30.
    const auto end = static_cast<Seconds>(
        std::min<std::uint64_t>(rangeStart(work.end - 1) + basis.rangeLength, last));
    if (!spans_.empty() && start <= spans_.back().end) {
      // Only what lies beyond the span is new: work from 16 to 23 widens 10 to 20 into 10 to 30
      // and adds 10.
      shown += std::max(end, spans_.back().end) - spans_.back().end;
      spans_.back().end = std::max(end, spans_.back().end);
      spans_.back().lastWork = work.end;
    } else {
      spans_.push_back({start, end, shown, work.start, work.end});
      shown += end - start;
    }
  }
}

const ShownTime::Span* ShownTime::lastUpTo(std::uint64_t place, Seconds Span::*border) const {
  const auto behind = std::ranges::upper_bound(spans_, place, {}, border);
  return behind == spans_.begin() ? nullptr : &*std::prev(behind);
}

Seconds ShownTime::before(Seconds time) const {
  const Span* span = lastUpTo(time, &Span::start);
  // A hidden time counts up to the end of the span before it. With spans 10 to 30 and 50 to 60,
  // time 40 gives 20 and 55 gives 25.
  return span ? span->shownBefore + std::min(time, span->end) - span->start : 0;
}

Seconds ShownTime::at(std::uint64_t shown) const {
  // Where one span ends and the next begins, the later one is found: in the same example 20 leads
  // to 50, not 30.
  const Span* span = lastUpTo(shown, &Span::shownBefore);
  if (!span) return basis_.end;
  const std::uint64_t time = span->start + (shown - span->shownBefore);
  return time < span->end ? static_cast<Seconds>(time) : basis_.end;
}

bool ShownTime::includes(Seconds time) const {
  const Span* span = lastUpTo(time, &Span::start);
  return span && time < span->end;
}

std::optional<Seconds> ShownTime::nextWork(Seconds time) const {
  const Span* span = lastUpTo(time, &Span::start);
  const Span* next = span ? span + 1 : spans_.data();
  // Without spans both sides are equal, so nothing is read.
  if (next == spans_.data() + spans_.size()) return std::nullopt;
  return next->firstWork;
}

std::optional<Seconds> ShownTime::previousWork(Seconds time) const {
  const Span* span = lastUpTo(time, &Span::start);
  if (!span) return std::nullopt;
  return span->lastWork;
}

}  // namespace foundation

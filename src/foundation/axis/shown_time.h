#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "foundation/core/work_calendar.h"

namespace foundation {

// The time of a section that a calendar leaves visible, counted once for all conversions: each of
// them is a binary search.
class ShownTime {
 public:
  // What the count depends on.
  struct Basis {
    Seconds start;
    Seconds end;
    std::uint64_t rangeLength;  // 1 unless whole ranges are shown or hidden
    std::uint32_t workStamp;    // of the calendar
    bool operator==(const Basis&) const = default;
  };

  const Basis& basis() const { return basis_; }
  void count(const Basis& basis, WorkCalendar& calendar);

  // Shown seconds from the start up to a time.
  Seconds before(Seconds time) const;
  // The time that has so many shown seconds before it and is shown itself; the end without one.
  Seconds at(std::uint64_t shown) const;

  bool includes(Seconds time) const;
  // The start of the next work behind a hidden time, and the end of the last work before it.
  std::optional<Seconds> nextWork(Seconds time) const;
  std::optional<Seconds> previousWork(Seconds time) const;

 private:
  struct Span {
    Seconds start;
    Seconds end;
    Seconds shownBefore;
    Seconds firstWork;  // start of the first work and end of the last one: a range shows more
    Seconds lastWork;
  };
  // The last span whose start, or shown time before it, is at most this.
  const Span* lastUpTo(std::uint64_t place, Seconds Span::*border) const;

  Basis basis_{};
  std::vector<Span> spans_;
};

}  // namespace foundation

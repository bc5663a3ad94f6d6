#pragma once

#include <cstdint>
#include <vector>

#include "foundation/core/object.h"
#include "foundation/core/time_unit.h"

namespace foundation {

// What axes ask a calendar, so that they can hide the time in which nobody works.
class WorkCalendar : public KlObject {
 public:
  struct Period {
    Seconds start;
    Seconds end;  // the first second after it
  };
  // The periods of work within a span of time, in order and cut to the span. Periods that touch may
  // be given as one.
  virtual std::vector<Period> getWorkPeriods(Seconds from, Seconds to) = 0;

  // Another number after every change of what is work time.
  virtual std::uint32_t getWorkStamp() const = 0;
};

}  // namespace foundation

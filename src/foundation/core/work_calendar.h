#pragma once

#include "foundation/core/object.h"
#include "foundation/core/time_unit.h"

namespace foundation {

// What axes ask a calendar. A time on a border belongs to the period that starts there.
class WorkCalendar : public KlObject {
 public:
  virtual bool isWorktime(Seconds time) = 0;

  // The time that lies `count` units of work behind another one. With `ignorePercentages` work time
  // of less than 100 % counts whole.
  virtual Seconds addDuration(Seconds time, std::int32_t count, TimeUnit unit,
                              bool ignorePercentages) = 0;
  // Units of work from `second` to `first`; negative when `first` is the earlier one.
  virtual std::int32_t calcDuration(Seconds first, Seconds second, TimeUnit unit,
                                    bool ignorePercentages) = 0;

  // With `keepWorktime` a time inside work time stays.
  virtual Seconds getStartOfNextWorktime(Seconds time, bool keepWorktime) = 0;
  virtual Seconds getEndOfPreviousWorktime(Seconds time, bool keepWorktime) = 0;
};

}  // namespace foundation

#pragma once

#include <chrono>

#include "app/calendars/calendar.h"
#include "control/base/element.h"
#include "gantt/calendar.h"

// What the public classes of calendars, profiles and intervals share.
namespace gantt::detail {

YcInterval intervalHandle(ActXBaseControl& control, RyInterval& interval);
YcIntervalCollection intervalsOf(ElementBinding& calendarOrProfile);

inline void checkSubType(bool fits) {
  if (!fits) refuse<YcInvalidElementSubTypeException>();
}

// Refuses a name that is no profile's, and a profile that intervals of this owner cannot have.
void checkProfileName(RyCalendarAndProfileBase& owner, TextView name);

// As "hh,mm,ss". A time that is not within a day is refused.
Text timeOfDayText(std::chrono::seconds time);

}  // namespace gantt::detail

#pragma once

#include "calendar/command/call.h"

namespace calendar {

// Give profiles to calendars, and day or week profiles to other profiles, or take them away.
void addMember(const Call& call);
void removeMember(const Call& call);

// Moves a time by work time, or measures it. Without a calendar all time is work time.
void calculate(const Call& call);

}  // namespace calendar

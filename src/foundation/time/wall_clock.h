#pragma once

#include "foundation/time/day_number.h"

namespace foundation {

// What the clock of the machine shows, in its own time zone.
struct WallClock {
  DayNumber day = 0;  // 0: there is no clock to read
  int hour = 0;
  int minute = 0;
  int second = 0;
};

WallClock readWallClock();

}  // namespace foundation

/*
 * Reads the machine's clock once and splits it into a day number and a local time of day.
 */
#include "foundation/time/wall_clock.h"

#include <algorithm>
#include <ctime>

namespace foundation {

WallClock readWallClock() {
  const std::time_t now = ::time(nullptr);
  std::tm local;
  if (!::localtime_r(&now, &local)) return {};
  // tm_mon counts from 0 and tm_year from 1900.
  return {julianDayFromDate(local.tm_mon + 1, local.tm_mday, local.tm_year + 1900), local.tm_hour,
          local.tm_min, std::min(local.tm_sec, 59)};  // a leap second shows 60
}

}  // namespace foundation

/*
 * Replaces the C library's time() and clock_gettime() with a counter that only tests move; clocks
 * other than CLOCK_REALTIME still reach the library's function, found through dlsym().
 */
#include "control/following/clock.h"

#include <dlfcn.h>

#include <ctime>

namespace {
constexpr std::time_t kNoon = 1'803'902'400;
std::time_t now = kNoon;
}  // namespace

extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
  using Function = int (*)(clockid_t, timespec*);
  static const auto original = reinterpret_cast<Function>(dlsym(RTLD_NEXT, "clock_gettime"));
  if (clock != CLOCK_REALTIME) return original(clock, time);
  *time = {now, 0};
  return 0;
}
extern "C" std::time_t time(std::time_t* out) noexcept {
  if (out) *out = now;
  return now;
}

namespace support {

using namespace std::chrono;

void ClockTest::setClockBack() { now = kNoon; }
void ClockTest::pass(seconds time) { now += time.count(); }
// From noon, passTo(8h) adds 86400 + 28800 - 43200 = 72000 seconds, which is 20 hours and ends at
// 8:00 the next day.
void ClockTest::passTo(seconds timeOfDay) { pass(days{1} + timeOfDay - seconds{now % 86400}); }

gantt::DateTime today() { return gantt::DateTime{floor<days>(local_seconds{seconds{now}})}; }

}  // namespace support

/*
 * Measures how long a time axis takes to turn times into world coordinates and back, once without
 * a calendar and once with one that has two shifts on working days. The axis spans 20 years in a
 * single section. The random times are drawn before the clock starts, so just the conversions
 * count.
 */
#include <random>

#include "bench/foundation/cases.h"
#include "bench/growth.h"
#include "foundation/axis/time_axis.h"

using namespace foundation;

namespace {

constexpr Seconds kStart = 3000000000, kDay = 86400, kYears = 20;

// Two shifts on every day but two of each week.
struct ShiftCalendar : WorkCalendar {
  std::vector<Period> getWorkPeriods(Seconds from, Seconds to) override {
    std::vector<Period> periods;
    for (Seconds day = from; day < to; day += kDay) {
      // Weeks are counted from `from`, not from a weekday: days 0 to 4 have shifts, 5 and 6 none,
      // and 7 has them again.
      if ((day - from) / kDay % 7 >= 5) continue;
      periods.push_back({day + 6 * 3600, day + 12 * 3600});
      periods.push_back({day + 13 * 3600, day + 19 * 3600});
    }
    return periods;
  }
  std::uint32_t getWorkStamp() const override { return 1; }
};

void benchConversions(const char* name, WorkCalendar* calendar) {
  Local<KlTimeAxis> axis;
  axis.setStartTime(kStart);
  axis.setEndTime(kStart + kYears * 365 * kDay);
  const Ref<KlTimeSection> section = make<KlTimeSection>();
  axis.addSection(section.get());
  section->setCalendar(calendar);

  std::mt19937 random(1);
  std::uniform_int_distribution<Seconds> anyTime(axis.getStartTime(), axis.getEndTime());
  Seconds sum = 0;
  bench::growth(name, 500'000, [&](int n) {
    std::vector<Seconds> times;
    for (int i = 0; i < n; ++i) times.push_back(anyTime(random));
    return [&, times] {
      for (const Seconds time : times) sum += axis.tWorldToTime(axis.timeToWorld(time));
    };
  });
}

}  // namespace

void benchAxes() {
  benchConversions("time to world and back", nullptr);
  // The temporary reference keeps the calendar alive until the call returns.
  benchConversions("the same with a calendar of 20 years", make<ShiftCalendar>().get());
}

// How work with calendars through the public classes grows.

#include <malloc.h>

#include <memory>

#include "bench/control/plans.h"
#include "bench/growth.h"

namespace {

using namespace bench;
using namespace gantt;
using namespace std::chrono_literals;

// Pauses begin four hours apart and last one hour, then two: the second goes from 4:00 to 5:00,
// then to 6:00. Two hours stay free before the next, so growing one never makes it touch its
// neighbour.
auto addAndChangeIntervals(int count) {
  return [count, chart = std::make_shared<YcGantt>()] {
    const YcCalendar calendar = chart->CalendarCollection().Add("Machine");
    calendar.IsWorktime(day(0));
    for (int i = 0; i < count; ++i)
      calendar.AddNonWorkInterval(day(0) + i * 4h, day(0) + i * 4h + 1h);
    for (const YcInterval& pause : calendar.IntervalCollection()) {
      pause.SetEndDateTime(pause.EndDateTime() + 1h);
    }
    calendar.CalcDuration(day(0), day(100));
  };
}

// The chart is made, loaded and kept by the returned function, which itself only adds the holiday
// and updates the calendar.
auto updateUnderHistogram(int count) {
  const auto chart = std::make_shared<YcGantt>(screenOf());
  chart->HistogramCollection().FirstHistogram().SetVisible(true);
  load(*chart, count);
  return [chart] {
    const YcCalendar calendar = chart->CalendarCollection().Active();
    calendar.AddNonWorkInterval(day(100), day(101));
    calendar.Update();
  };
}

void addDurations() {
  constexpr int count = 100'000;
  YcGantt chart;
  const YcCalendar calendar = chart.CalendarCollection().Active();
  const auto run = [&](int calls) {
    for (int i = 0; i < calls; ++i) calendar.AddDuration(day(i % 700), 20);
  };
  // Visits each of the 700 start days once. The measured calls come back to the same days, so
  // memory that grows then is due to repeated calls, not to new dates.
  run(700);
  // Held as a double, so that the difference printed below can be negative and does not wrap
  // round.
  const double before = ::mallinfo2().uordblks;
  const double seconds = secondsOf([&] { run(count); });
  std::printf("%-44s %9d %10.3f ms, %.0f bytes more in use\n", "AddDuration", count, seconds * 1e3,
              ::mallinfo2().uordblks - before);
}

}  // namespace

int main() {
  growth("add intervals, change each, one query", 10'000, addAndChangeIntervals);
  growth("a holiday for all nodes, with a histogram", 10'000, updateUnderHistogram, 3);
  addDurations();
}

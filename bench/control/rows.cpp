/*
 * Times the rows of a table at two plan sizes and prints how the cost grows. For either size a
 * fresh chart is loaded, prepared and drawn once before timing starts, and the median of several
 * runs counts. All runs of one size work on the same chart, so what one run changes is still there
 * in the next, and the run's number lets the work differ.
 */
#include "bench/control/rows.h"

#include <cstdio>
#include <optional>

#include "bench/growth.h"

namespace bench {
namespace {

// What one run does, from the request to its reply.
std::function<void()> timedPartOf(const Row& row, Page& page, int count, int run) {
  // This setup runs while the argument of processorSecondsOf is evaluated, before timing begins;
  // the function it answers is what gets timed.
  if (const Before* const before = std::get_if<Before>(&row.work))
    return (*before)(page, count, run);
  return [&, count, run] {
    std::get<Work>(row.work)(page.chart(), count, run);
    page.chart().RenderPng();
  };
}

double millisecondsOf(const Row& row, int count) {
  std::optional<gantt::YcGantt> chart = screenOf();
  row.load(*chart, count);
  if (row.prepare) row.prepare(*chart, count);
  chart->RenderPng();
  Page page(*chart);
  if (std::holds_alternative<Before>(row.work)) page.refresh();
  // The numbers of runs are odd, so a full series has a middle value. A slow series stops once its
  // runs add up to a second, but the first run always happens.
  const int runs = row.of == Of::once ? 1 : row.of == Of::one ? 11 : 3;
  Times times;
  double sum = 0;
  for (int run = 0; run < runs && sum < 1; ++run) {
    times.seconds.push_back(processorSecondsOf(timedPartOf(row, page, count, run)));
    sum += times.seconds.back();
  }
  return 1e3 * times.median();
}

}  // namespace

void addHoliday(gantt::YcGantt& chart, int, int run) {
  const gantt::YcCalendar calendar = chart.CalendarCollection().Active();
  // Each run adds another day off, a week after the last: days 300 to 301, then 307 to 308.
  calendar.AddNonWorkInterval(day(300 + 7 * run), day(301 + 7 * run));
  calendar.Update();
}

void scheduleAll(gantt::YcGantt& chart, int, int run) {
  // The start alternates between day 0 and day 1, so no run repeats the schedule of the one
  // before.
  chart.Scheduler().ScheduleProject(day(run % 2), gantt::kNoDate);
}

void measure(std::span<const Row> rows, std::string_view part, int activities) {
  for (const Row& row : rows) {
    if (std::string_view(row.title).find(part) == part.npos) continue;
    const int count = activities > 0 ? activities : row.activities;
    const double once = millisecondsOf(row, count), twice = millisecondsOf(row, 2 * count);
    std::printf("%-44s %6d %9.2f ms %6d %9.2f ms  x %.2f", row.title, count, once, 2 * count, twice,
                twice / once);
    if (row.goal > 0) std::printf("  goal %g ms%s", row.goal, twice <= row.goal ? "" : "  MISSED");
    std::puts("");
  }
}

}  // namespace bench

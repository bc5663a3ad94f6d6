/*
 * Checks moving a time by working days across a weekend, with and without a final adjustment to
 * working time.
 */
#include "app/calendars/calculation_time.h"

#include <gtest/gtest.h>

#include "app/calendars/calendar_handler.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(CalculationTime, MovesInWorkingTime) {
  using enum RyCalculationTime::Adjust;
  support::ChartFixture plan;
  const GfCalendar* weekdays =
      plan.project().getCalendarHandler().getCurrCalendar().getGfCalendar();
  // Days 6 and 7 are free. Two working days from 4 use up 4 and 5 and end at 6, which
  // toWorkingTime moves on to 8. Backwards from 9 they use up 8 and 5.
  const struct {
    int from;
    int duration;
    RyCalculationTime::Adjust adjust;
    int to;
  } cases[] = {{4, 2, no, 6}, {4, 2, toWorkingTime, 8}, {4, 3, no, 9}, {9, -2, toWorkingTime, 5}};
  for (const auto& c : cases) {
    RyCalculationTime time(plan.project(), weekdays, TimeUnit::day);
    time.set(TimeAttr::seconds, plan.seconds(c.from));
    // A duration of 0 returns 0 and leaves the time where it was, since the next call still starts
    // from it.
    EXPECT_EQ(time.addWorkingDuration(0), 0u);
    EXPECT_EQ(time.addWorkingDuration(c.duration, c.adjust), plan.seconds(c.to)) << c.to;
  }
}

}  // namespace
}  // namespace app

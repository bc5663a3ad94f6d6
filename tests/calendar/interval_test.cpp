/*
 * Checks how an interval settles its two bounds when they are given as dates, durations, clock
 * times or text, and how a collection of intervals adds and takes away spans. The first test works
 * on one interval throughout, so its steps build on each other and cannot change places. The
 * second builds a new collection for each row of a table and compares it as text.
 */
#include "calendar/interval.h"

#include <gtest/gtest.h>

#include "calendar/patterns.h"

namespace calendar {
namespace {

TEST(Intervals, GetTheirBoundsInManyWays) {
  const auto system = makeSystem(true);
  const Seconds summer = kMonday;  // an hour earlier than it reads
  const auto interval = make<GsInterval>(system.get());
  interval->setDuration(90 * 60);
  EXPECT_EQ(interval->getStartSeconds(), 31536000u);
  EXPECT_EQ(interval->getEndSeconds(), 31541400u);

  // With the start removed and the end known, a duration fills in the start.
  interval->setTime(Bound::start, nullptr);
  interval->setSeconds(Bound::end, summer);
  interval->setDuration(2 * kDay);
  EXPECT_EQ(interval->getStartSeconds(), summer - 2 * kDay);
  // Now both bounds are known: the start stays, and the end moves to one hour after it.
  interval->setDuration(kHour);
  EXPECT_EQ(interval->getEndSeconds(), summer - 2 * kDay + kHour);
  // 2^40 seconds do not fit into the date, so the end stops at the largest value instead of
  // wrapping round.
  interval->setDuration(std::int64_t{1} << 40);
  EXPECT_EQ(interval->getEndSeconds(), ~0u);

  interval->setStandardSeconds(Bound::start, summer);
  EXPECT_EQ(interval->getStartSeconds(), summer - kHour);
  // A zero leaves the start as it was, unlike the null pointer above.
  interval->setSeconds(Bound::start, 0);
  EXPECT_EQ(interval->getStartSeconds(), summer - kHour);

  EXPECT_TRUE(interval->setText(Bound::start, u"03.06.2013;01:00:00;"));
  EXPECT_EQ(interval->getStartSeconds(), summer);
  // June has 30 days. Text that is refused must leave the earlier start in place.
  EXPECT_FALSE(interval->setText(Bound::start, u"31.06.2013;01:00:00;"));
  EXPECT_FALSE(interval->setText(Bound::start, u""));
  EXPECT_EQ(interval->getStartSeconds(), summer);
}

TEST(Intervals, RangesUniteAndShrink) {
  // Spans are days after kMonday, and the end is not part of them: 1-5 and 5-9 join, and removing
  // 1-5 takes nothing from 5-9.
  const struct {
    const char* what;
    std::vector<std::array<int, 2>> added, removed;
    const char* ranges;
  } cases[] = {
      {"touching", {{1, 5}, {5, 9}}, {}, "1-9"},
      {"in front", {{5, 9}, {1, 3}}, {}, "1-3 5-9"},
      {"over all", {{2, 3}, {5, 9}, {12, 14}, {1, 20}}, {}, "1-20"},
      {"over the first two", {{2, 3}, {5, 9}, {12, 14}, {1, 7}}, {}, "1-9 12-14"},
      {"inside", {{1, 9}, {3, 4}}, {}, "1-9"},
      {"a hole", {{1, 9}}, {{3, 4}}, "1-3 4-9"},
      {"several", {{1, 3}, {5, 9}, {12, 14}}, {{2, 13}}, "1-2 13-14"},
      {"beside", {{5, 9}}, {{1, 5}, {9, 10}}, "5-9"},
      {"all", {{5, 9}}, {{5, 9}}, ""},
  };
  const auto system = makeSystem();
  const auto days = [&](const std::array<int, 2>& span) {
    return makeInterval(system.get(), kMonday + static_cast<Seconds>(span[0]) * kDay,
                        kMonday + static_cast<Seconds>(span[1]) * kDay);
  };
  for (const auto& c : cases) {
    const auto ranges = make<GsIntervalCltn>();
    for (const auto& span : c.added) ranges->unionSpan(system.get(), *days(span));
    for (const auto& span : c.removed) ranges->subtractSpan(system.get(), *days(span));
    std::ostringstream text;
    for (const GsInterval* range : *ranges) {
      text << (text.tellp() > 0 ? " " : "") << (range->getStartSeconds() - kMonday) / kDay << "-"
           << (range->getEndSeconds() - kMonday) / kDay;
    }
    EXPECT_EQ(text.str(), c.ranges) << c.what;
  }
}

}  // namespace
}  // namespace calendar

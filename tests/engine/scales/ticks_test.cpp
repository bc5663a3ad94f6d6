/*
 * Checks which ticks a YcTimeIterator yields for a TickRule, and their rank, number and time,
 * against a local clock with summer time. The tests send a rule through walk, which collects ticks
 * up to an end, and mostly compare them as texts made by textsOf. Others ask labelBefore and
 * labelAfter directly and expect the same labels as a walk. All use the fixture's clock, whose
 * week rule some of them change before they walk.
 */
#include "engine/scales/ticks.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>
#include <vector>

namespace engine {
namespace {

using Texts = std::vector<std::string>;

struct Ticks : testing::Test {
  // Mind the order: the parameters run from year to day, but julianDayFromDate takes month, day,
  // year.
  Seconds at(int year, int month, int day, int hour = 0, int minute = 0) const {
    return clock.secondsAt(julianDayFromDate(month, day, year), hour, minute);
  }

  // Both ends need care. The first tick may lie before `from`, as a unit begins before a start in
  // its middle: a quarter rule from 10 February yields 1 January. A tick at `to` itself still
  // counts. Ranks rise from minor over major to labelled, so `lowest` admits its own rank and
  // those above it.
  std::vector<Tick> walk(const TickRule& rule, Seconds from, Seconds to,
                         Tick::Rank lowest = Tick::labelled) const {
    YcTimeIterator ticks(clock, rule);
    ticks.skipTo(from);
    std::vector<Tick> found;
    for (auto tick = ticks.next(); tick && tick->time <= to; tick = ticks.next()) {
      if (tick->rank >= lowest) found.push_back(*tick);
    }
    return found;
  }

  // "2014-03-30", with " 06:00" unless that is midnight.
  Texts textsOf(const std::vector<Tick>& ticks) const {
    Texts texts;
    for (const Tick& tick : ticks) {
      const MonthDayYear date = dateFromJulianDay(clock.dayOf(tick.time));
      char text[40];
      std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d", date.year, date.month, date.day,
                    clock.getHour(tick.time), clock.getMinute(tick.time));
      // Keeps 16 characters, or just the 10 of the date at midnight.
      texts.emplace_back(text, std::string_view(text).ends_with(" 00:00") ? 10 : 16);
    }
    return texts;
  }

  // Not const, so that tests can set the week rule. gtest makes a new fixture for each test, so a
  // change does not reach the next one.
  LocalClock clock;
};

TEST_F(Ticks, FollowTheCalendar) {
  // Steps follow the local time of day, not elapsed time. With 480 minutes from a reference at
  // 06:00, the labels 22:00 and 06:00 around 26 October are nine real hours apart. With 12 hours
  // from 02:00, the tick on 30 March moves to 03:00, as 02:00 does not exist that day, and the
  // next is at 14:00 again. `precedingEnd` keeps a unit that the section before has shown from
  // being labelled twice.
  const struct {
    const char* what;
    TickRule rule;
    // Inclusive, and in several cases exactly the time of the last label.
    Seconds to;
    Texts labelled;
  } cases[] = {
      {"the first unit holds the start",
       {.unit = TimeUnit::quarter, .start = at(2014, 2, 10)},
       at(2014, 7, 1),
       {"2014-01-01", "2014-04-01", "2014-07-01"}},
      {"a month that the section before has shown",
       {.unit = TimeUnit::month, .start = at(2014, 2, 10), .precedingEnd = at(2014, 2, 9)},
       at(2014, 3, 1),
       {"2014-03-01"}},
      {"one that it has not, although its month has the larger number",
       {.unit = TimeUnit::month, .start = at(2015, 1, 5), .precedingEnd = at(2014, 12, 31, 17)},
       at(2015, 2, 1),
       {"2015-01-01", "2015-02-01"}},
      {"a later section that starts with a week",
       {.unit = TimeUnit::week, .start = at(2014, 3, 3), .precedingEnd = at(2014, 3, 3) - 1},
       at(2014, 3, 10),
       {"2014-03-03", "2014-03-10"}},
      {"fiscal years",
       {.unit = TimeUnit::month,
        .major = 12,
        .start = at(2014, 10, 1),
        .reference = at(2010, 10, 1)},
       at(2016, 12, 1),
       {"2014-10-01", "2015-10-01", "2016-10-01"}},
      {"seven days begin with a week",
       {.unit = TimeUnit::day, .major = 7, .start = at(2014, 1, 1)},
       at(2014, 1, 14),
       {"2014-01-06", "2014-01-13"}},
      {"days from a reference in summer keep its time of day",
       {.unit = TimeUnit::day,
        .major = 3,
        .start = at(2014, 10, 23, 9),
        .reference = at(2014, 7, 1, 8),
        .shortUnitsFromReference = true},
       at(2014, 10, 30),
       {"2014-10-23 08:00", "2014-10-26 08:00", "2014-10-29 08:00"}},
      {"eight hours from a winter's morning",
       {.unit = TimeUnit::hour,
        .major = 8,
        .minor = 8,
        .start = at(2014, 7, 5),
        .reference = at(2014, 1, 1, 6),
        .shortUnitsFromReference = true},
       at(2014, 7, 6),
       {"2014-07-05 06:00", "2014-07-05 14:00", "2014-07-05 22:00"}},
      {"from an hour that the clocks skip in spring",
       {.unit = TimeUnit::hour,
        .major = 12,
        .minor = 12,
        .start = at(2014, 3, 29, 12),
        .reference = at(2014, 1, 1, 2),
        .shortUnitsFromReference = true},
       at(2014, 3, 31),
       {"2014-03-29 14:00", "2014-03-30 03:00", "2014-03-30 14:00"}},
      {"and show twice in autumn",
       {.unit = TimeUnit::hour,
        .major = 12,
        .minor = 12,
        .start = at(2014, 10, 25, 12),
        .reference = at(2014, 1, 1, 2),
        .shortUnitsFromReference = true},
       at(2014, 10, 27),
       {"2014-10-25 14:00", "2014-10-26 02:00", "2014-10-26 14:00"}},
      {"as many minutes, while summer time ends",
       {.unit = TimeUnit::minute,
        .major = 480,
        .minor = 480,
        .start = at(2014, 10, 25, 12),
        .reference = at(2014, 7, 1, 6),
        .shortUnitsFromReference = true},
       at(2014, 10, 26, 15),
       {"2014-10-25 14:00", "2014-10-25 22:00", "2014-10-26 06:00", "2014-10-26 14:00"}},
      {"months from the 31st",
       {.unit = TimeUnit::month,
        .start = at(2014, 2, 1),
        .reference = at(2013, 12, 31),
        .longUnitsFromReference = true},
       at(2014, 4, 1),
       {"2014-01-31", "2014-02-28", "2014-03-31"}},
      {"six hours as summer time begins",
       {.unit = TimeUnit::hour, .major = 6, .start = at(2014, 3, 29, 23)},
       at(2014, 3, 30, 18),
       {"2014-03-30", "2014-03-30 06:00", "2014-03-30 12:00", "2014-03-30 18:00"}},
      {"and as it ends",
       {.unit = TimeUnit::hour, .major = 6, .minor = 6, .start = at(2014, 10, 25, 23)},
       at(2014, 10, 26, 18),
       {"2014-10-26", "2014-10-26 06:00", "2014-10-26 12:00", "2014-10-26 18:00"}},
      {"thinned hours as summer time begins",
       {.unit = TimeUnit::hour, .labelStep = 6, .start = at(2014, 3, 29, 5)},
       at(2014, 3, 30, 12),
       {"2014-03-29 06:00", "2014-03-29 12:00", "2014-03-29 18:00", "2014-03-30",
        "2014-03-30 06:00", "2014-03-30 12:00"}},
      {"thinned minutes keep to full hours",
       {.unit = TimeUnit::minute,
        .major = 15,
        .minor = 5,
        .labelStep = 2,
        .start = at(2014, 1, 1, 8, 7)},
       at(2014, 1, 1, 9, 20),
       {"2014-01-01 08:30", "2014-01-01 09:00"}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(textsOf(walk(c.rule, c.rule.start, c.to)), c.labelled) << c.what;
  }
}

TEST_F(Ticks, NewYearEndsAWeekOnlyUnderThatRule) {
  const Seconds start = at(2014, 12, 22);
  for (const TickRule& rule : {TickRule{.unit = TimeUnit::week, .start = start},
                               TickRule{.unit = TimeUnit::day, .major = 7, .start = start}}) {
    // Set before each walk, because the second rule of the loop would otherwise start with the 1
    // left by the first. Under 0, Thursday 1 January 2015 gets a label between two Mondays; a week
    // and seven days must agree on that.
    clock.weeks.rule = 0;
    EXPECT_EQ(textsOf(walk(rule, start, at(2015, 1, 6))),
              (Texts{"2014-12-22", "2014-12-29", "2015-01-01", "2015-01-05"}));
    clock.weeks.rule = 1;
    EXPECT_EQ(textsOf(walk(rule, start, at(2015, 1, 6))),
              (Texts{"2014-12-22", "2014-12-29", "2015-01-05"}));
  }
}

TEST_F(Ticks, MinorOnesBeginAnewAtEachMajorOne) {
  const Seconds start = at(2014, 1, 1);
  // Minor ticks come every 3 seconds but restart at each major one, so 9 is followed by 10 and
  // then 13, not 12. Every second major tick is labelled: 0 and 20 are, 10 is not.
  const TickRule rule{
      .unit = TimeUnit::second, .major = 10, .minor = 3, .labelStep = 2, .start = start};
  std::string ranks;
  for (const Tick& tick : walk(rule, start, start + 20, Tick::minor)) {
    // Uses the rank as an index, so the ranks must stay 0, 1 and 2 in this order.
    ranks += std::to_string(tick.time - start) + ".mL"[tick.rank];
  }
  EXPECT_EQ(ranks, "0L3.6.9.10m13.16.19.20L");
}

TEST_F(Ticks, AreNumberedFromTheReference) {
  const auto numbers = [&](TimeUnit unit, Numbering numbering, Seconds from, Seconds to) {
    std::vector<int> found;
    // The unit that holds the reference is 0, or 1 where zero is left out, and the one before it
    // is -1 in both cases. Walking months from 9 April starts with the tick of 1 April, which is
    // -2 for a reference in June.
    const TickRule rule{
        .unit = unit, .start = from, .reference = at(2014, 6, 4), .numbering = numbering};
    for (const Tick& tick : walk(rule, from, to)) found.push_back(tick.number);
    return found;
  };
  EXPECT_EQ(numbers(TimeUnit::day, Numbering::withoutZero, at(2014, 6, 2), at(2014, 6, 5)),
            (std::vector{-2, -1, 1, 2}));
  EXPECT_EQ(numbers(TimeUnit::month, Numbering::withZero, at(2014, 4, 9), at(2014, 7, 5)),
            (std::vector{-2, -1, 0, 1}));
  EXPECT_EQ(numbers(TimeUnit::hour, Numbering::withZero, at(2014, 6, 3, 23), at(2014, 6, 4, 1)),
            (std::vector{-1, 0, 1}));
}

// Else texts would jump about while a chart is scrolled.
TEST_F(Ticks, DoNotDependOnWhereTheWalkBegins) {
  for (const int16_t weekRule : {0, 2}) {
    clock.weeks.rule = weekRule;
    // The counts are in units and long enough to cross the irregular places: 900 hours from 1
    // October pass the end of summer time, the 100 and 400 days and the 120 weeks also pass New
    // Year.
    for (const auto& [unit, major, count] : {std::tuple{TimeUnit::week, 2, 120},
                                             {TimeUnit::day, 7, 400},
                                             {TimeUnit::day, 1, 100},
                                             {TimeUnit::hour, 5, 900},
                                             {TimeUnit::hour, 2, 900}}) {
      const TickRule rule{
          .unit = unit, .major = major, .labelStep = 3, .start = at(2014, 10, 1, 9)};
      const std::vector<Tick> all = walk(rule, rule.start, rule.start + count * secondsOf(unit));
      // Can be const, since labelBefore and labelAfter do not move the iterator.
      const YcTimeIterator ticks(clock, rule);
      for (std::size_t i = 1; i < all.size(); ++i) {
        // One second before a label, the nearest earlier one is its predecessor. labelAfter looks
        // strictly behind its argument, so asking at a label gives the next.
        EXPECT_EQ(ticks.labelBefore(all[i].time - 1)->time, all[i - 1].time);
        EXPECT_EQ(ticks.labelAfter(all[i - 1].time)->time, all[i].time);
        // A walk that begins just one second before the label must still find it, although it has
        // not counted the skipped ticks.
        EXPECT_EQ(walk(rule, all[i].time - 1, all[i].time).back().time, all[i].time);
      }
    }
  }
}

TEST_F(Ticks, EndWithTheTimeThat32BitsHold) {
  // Starts close to the largest 32-bit time and returns the last tick found. Another 365 days
  // after 4291833600 would give 4323369600, and another week after 4294598400 would give
  // 4295203200, both above 4294967295. Seconds reach the limit itself.
  const auto last = [&](TimeUnit unit, Seconds before) {
    const Seconds start = UINT32_MAX - before;
    return walk({.unit = unit, .start = start}, start, UINT32_MAX).back().time;
  };
  EXPECT_EQ(last(TimeUnit::year, 100'000'000), 4291833600);
  EXPECT_EQ(last(TimeUnit::week, 10'000'000), 4294598400);
  EXPECT_EQ(last(TimeUnit::second, 100), UINT32_MAX);
  // At the lower end, the year that holds second 1 gets no label; the first one is the next New
  // Year.
  EXPECT_EQ(textsOf(walk({.unit = TimeUnit::year, .start = 1}, 1, at(1902, 6, 1))),
            Texts{"1902-01-01"});

  // The two steps multiply to about 4.6e18 hours, which in seconds exceeds even 64 bits. The
  // answer must be that no label follows, not a time from a wrapped product.
  const YcTimeIterator rare(clock, {.unit = TimeUnit::hour,
                                    .major = INT32_MAX,
                                    .labelStep = INT32_MAX,
                                    .start = at(2014, 1, 1)});
  EXPECT_FALSE(rare.labelAfter(at(2014, 1, 2)));
}

}  // namespace
}  // namespace engine

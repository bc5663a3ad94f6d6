/*
 * Checks the clock that turns local dates and times into seconds and back. The count runs in
 * standard time from the start of its origin year, so summer times lie an hour lower than the
 * digits suggest, one hour is skipped in spring and one comes twice in autumn. The start and end
 * of daylight saving come from rules, or from moments set for single years, and the last test
 * fills them from time zone texts.
 */
#include "foundation/time/local_clock.h"

#include <gtest/gtest.h>

#include "foundation/time/days.h"
#include "foundation/time/time_zone.h"

namespace foundation {
namespace {

// Month, week, weekday, hour and minute, where week 5 is the last of the month and weekday 7 is
// Sunday.
constexpr DaylightRule kLastSundayOfOctober{10, 5, 7, 2, 0}, kFirstSundayOfApril{4, 1, 7, 3, 0};

TEST(LocalClock, CountsLocalTimesFrom1901) {
  const LocalClock clock;
  // 1 July 2014 is 41454 days after the origin, or 3581625600 seconds; summer time takes 3600 off.
  // In autumn 2:00 means its second occurrence, so the count jumps by 3601 seconds from 1:59:59.
  // Day 0 gives 0 whatever the hour, and a date before the origin becomes the first day but keeps
  // its hour.
  const struct {
    DayNumber day;
    int hour, minute, second;
    Seconds time;
  } cases[] = {
      {day(24, 12, 2014), 13, 5, 9, 3596879109},
      {day(1, 7, 2014), 0, 0, 0, 3581622000},
      // 30 March 2014: the clocks go from 2:00 to 3:00.
      {day(30, 3, 2014), 1, 59, 59, 3573597599},
      {day(30, 3, 2014), 2, 0, 0, 3573597600},
      {day(30, 3, 2014), 2, 30, 0, 3573599400},
      {day(30, 3, 2014), 3, 0, 0, 3573597600},
      // 26 October 2014: from 3:00 back to 2:00.
      {day(26, 10, 2014), 1, 59, 59, 3591737999},
      {day(26, 10, 2014), 2, 0, 0, 3591741600},
      {day(1, 1, 1901), 0, 0, 0, 0},
      {0, 12, 0, 0, 0},
      // Beyond 32 bits the last day takes over.
      {day(1, 1, 2049), 0, 0, 0, clock.secondsAt(day(5, 2, 2037))},
      {day(1, 1, 1850), 7, 0, 0, 25200},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(clock.secondsAt(c.day, c.hour, c.minute, c.second), c.time)
        << c.day << " " << c.hour << ":" << c.minute << ":" << c.second;
  }
  // 49709 full days. The day after would end beyond 4294967296, the limit of 32 bits.
  EXPECT_EQ(clock.secondsAt(day(5, 2, 2037)), 4294857600u);
}

// Reading a time off the clock and counting it again gives the time, whatever the rules; only the
// first occurrence of an hour that comes twice becomes the second one.
TEST(LocalClock, ReadsWhatItCounts) {
  LocalClock plain, southern, shifted, none;
  southern.setDaylightRules(kLastSundayOfOctober, kFirstSundayOfApril);
  shifted.offset = -5 * 3600;
  // A bias of 0 switches daylight saving off, whatever the rules say.
  none.daylightBias = 0;
  for (const LocalClock* clock : {&plain, &southern, &shifted, &none}) {
    int repeated = 0;
    const Seconds end = clock->secondsAt(day(1, 6, 2036));
    // Steps of half an hour hit each repeated hour twice. The odd 7 seconds are handed back to
    // secondsAt() as they are, since no rule here touches seconds.
    for (Seconds time = clock->secondsAt(day(1, 6, 1976)) + 7; time < end; time += 1800) {
      const Seconds counted =
          clock->secondsAt(clock->dayOf(time), clock->getHour(time), clock->getMinute(time), 7);
      if (counted == time) continue;
      ASSERT_EQ(counted, time + 3600);
      ASSERT_TRUE(clock->isDaylightSavingTime(time) && !clock->isDaylightSavingTime(counted));
      ++repeated;
    }
    // Sixty years from June to June hold sixty ends of daylight saving, each with two steps in the
    // hour that comes twice, which makes 120.
    EXPECT_EQ(repeated, clock == &none ? 0 : 2 * 60);
  }
}

TEST(LocalClock, ChangesWhenEuropeDid) {
  const LocalClock clock;
  // getSecondsAtHour() counts in standard time, so the end at 3:00 in summer time is hour 2 here.
  const auto standard = [&](DayNumber date) { return clock.getSecondsAtHour(date, 2); };
  EXPECT_EQ(clock.getDaylightSavingStart(1986), standard(day(27, 4, 1986)));
  EXPECT_EQ(clock.getDaylightSavingStart(2014), standard(day(30, 3, 2014)));
  // The rules depend on the year: the end lies in September up to 1995 and in October from 1996.
  EXPECT_EQ(clock.getDaylightSavingEnd(1995), standard(day(24, 9, 1995)));
  EXPECT_EQ(clock.getDaylightSavingEnd(1996), standard(day(27, 10, 1996)));

  const Seconds start = clock.getDaylightSavingStart(2014);
  // The first second of daylight saving already counts as inside, so 0 must not be taken for "no";
  // outside the answer is -1.
  EXPECT_EQ(clock.getDaylightSavingSeconds(start), 0);
  EXPECT_EQ(clock.getDaylightSavingSeconds(start + 5000), 5000);
  EXPECT_EQ(clock.getDaylightSavingSeconds(start - 1), -1);
}

TEST(LocalClock, KeepsSouthernSummersInEveryYear) {
  LocalClock clock;
  clock.setDaylightRules(kLastSundayOfOctober, kFirstSundayOfApril);
  for (int year = 1990; year < 2030; ++year) {
    EXPECT_TRUE(clock.isDaylightSavingTime(clock.getSecondsAtHour(day(1, 1, year), 12))) << year;
    EXPECT_FALSE(clock.isDaylightSavingTime(clock.getSecondsAtHour(day(1, 7, year), 12))) << year;
  }
  // On 1 January the running summer began in October of the year before, so a search in the same
  // year alone would not find it.
  EXPECT_GE(clock.getDaylightSavingSeconds(clock.getSecondsAtHour(day(1, 1, 2014), 0)), 3600);
  // A month that starts with the day of the rule.
  clock.setDaylightRules({3, 1, 7, 2, 0}, kFirstSundayOfApril);
  // 1 March 2015 is itself a Sunday; the rule has to take it and not the 8th.
  EXPECT_EQ(clock.getDaylightSavingStart(2015), clock.getSecondsAtHour(day(1, 3, 2015), 2));
}

TEST(LocalClock, BeginsAYearOnTimeWhoseDaylightSavingIsSetToStartLongBefore) {
  LocalClock clock;
  const Seconds newYear = clock.firstMomentAt(day(1, 1, 2026), 0);
  clock.setDstStart(2026, clock.getSecondsAtHour(day(1, 5, 1960), 0));
  // Such a start may shift New Year by the hour of daylight saving, but not drag it back towards
  // 1960.
  EXPECT_NEAR(clock.firstMomentAt(day(1, 1, 2026), 0), newYear, 3600);
}

TEST(LocalClock, KeepsMomentsOfAYearUntilTheOriginChanges) {
  LocalClock clock;
  const Seconds own = clock.getSecondsAtHour(day(1, 5, 2014), 0);
  // Kept to show below that the new rules do change a year without a moment of its own.
  const Seconds byRule = clock.getDaylightSavingStart(2015);
  clock.setDstStart(2014, own);
  clock.setDstStart(2040, own);  // no such year in the count
  clock.setDaylightRules({4, 5, 7, 2, 0}, clock.daylightEnd());
  EXPECT_EQ(clock.getDaylightSavingStart(2014), own);
  EXPECT_NE(clock.getDaylightSavingStart(2015), byRule);
  EXPECT_NE(clock.getDaylightSavingStart(2040), own);
  EXPECT_FALSE(clock.isDaylightSavingTime(own - 1));
  EXPECT_TRUE(clock.isDaylightSavingTime(own));

  // The moment set for 2014 is hidden while the bias is 0, and the start reads as 0.
  clock.daylightBias = 0;
  EXPECT_EQ(clock.getDaylightSavingStart(2014), 0u);
  EXPECT_FALSE(clock.isDaylightSavingTime(own));
  clock.daylightBias = -60;

  clock.setTimeOrigin(1950);
  EXPECT_EQ(clock.getOriginYear(), 1950);
  // The count spans 136 years after the origin, as 1901 leads to 2037.
  EXPECT_EQ(clock.getLastYear(), 2086);
  // The moment set for 2014 is gone, but the rule of April still holds, and its last Sunday is the
  // 27th.
  EXPECT_EQ(clock.getDaylightSavingStart(2014), clock.getSecondsAtHour(day(27, 4, 2014), 2));
}

TEST(LocalClock, TruncatesToUnits) {
  const LocalClock clock;
  const Seconds time = clock.secondsAt(day(15, 8, 2013), 13, 47, 12);  // a Thursday in summer
  // Several weeks are counted in blocks from week 1: blocks of five begin at 1, 6 and so on up to
  // 31, so week 33 goes back to 29 July, while blocks of four begin at 33 itself. A count of 0
  // works like 1, and quarters leave the time as it is.
  const struct {
    int count;
    TimeUnit unit;
    Seconds start;
  } cases[] = {
      {1, TimeUnit::year, clock.secondsAt(day(1, 1, 2013))},
      {10, TimeUnit::year, clock.secondsAt(day(1, 1, 2010))},
      {1, TimeUnit::quarter, time},
      {3, TimeUnit::month, clock.secondsAt(day(1, 7, 2013))},
      {0, TimeUnit::month, clock.secondsAt(day(1, 8, 2013))},
      {1, TimeUnit::week, clock.secondsAt(day(12, 8, 2013))},
      {4, TimeUnit::week, clock.secondsAt(day(12, 8, 2013))},  // week 33
      {5, TimeUnit::week, clock.secondsAt(day(29, 7, 2013))},
      // Days by the count, which runs in standard time.
      {1, TimeUnit::day, clock.getSecondsAtHour(day(15, 8, 2013), 0)},
      {1, TimeUnit::hour, clock.secondsAt(day(15, 8, 2013), 13)},
      {15, TimeUnit::minute, clock.secondsAt(day(15, 8, 2013), 13, 45)},
      {30, TimeUnit::minute, clock.secondsAt(day(15, 8, 2013), 13, 30)},
      {1, TimeUnit::second, time},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(clock.truncateToUnit(time, c.count, c.unit), c.start)
        << c.count << " of unit " << static_cast<int>(c.unit);
  }
  EXPECT_EQ(clock.truncateToUnit(0, 1, TimeUnit::year), 0u);

  // The clocks go from Saturday, 24:00, to Sunday, 1:00.
  LocalClock santiago;
  // Weeks begin on Sunday here, so that the start of the week falls on the midnight that is
  // skipped.
  santiago.weeks.firstWeekday = 7;
  santiago.setDaylightRules({9, 1, 7, 0, 0}, {4, 1, 7, 0, 0});
  const DayNumber sunday = day(1, 9, 2013);
  EXPECT_EQ(santiago.secondsAt(sunday), santiago.secondsAt(sunday, 1));
  EXPECT_EQ(santiago.truncateToUnit(santiago.secondsAt(sunday + 2, 9), 1, TimeUnit::week),
            santiago.secondsAt(sunday, 1));
}

TEST(LocalClock, FindsTheFirstMomentOfATimeOfDay) {
  const LocalClock clock;
  const DayNumber spring = day(30, 3, 2014), autumn = day(26, 10, 2014);
  // Unlike secondsAt(), this takes the first occurrence of 2:30 in autumn, 9000 seconds after
  // midnight, and the moment of the change for the missing 2:30 in spring. 24:00 comes after 23
  // hours in spring, or 82800 seconds, and after 25 hours in autumn.
  const struct {
    DayNumber day;
    Seconds timeOfDay;
    Seconds sinceMidnight;
  } cases[] = {
      {spring, 7199, 7199}, {spring, 9000, 7200},   {spring, 28800, 25200}, {spring, 86400, 82800},
      {autumn, 9000, 9000}, {autumn, 10800, 14400}, {autumn, 86400, 90000},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(clock.firstMomentAt(c.day, c.timeOfDay) - clock.startOfDay(c.day), c.sinceMidnight)
        << c.day << " " << c.timeOfDay;
  }
  // The clocks go from 1:00 back to 0:00: the day has begun an hour before.
  LocalClock azores;
  azores.setDaylightRules({3, 5, 7, 0, 0}, {10, 5, 7, 1, 0});
  // Midnight comes twice on this day: secondsAt() takes the second one, the day starts with the
  // first.
  EXPECT_EQ(azores.startOfDay(autumn), azores.secondsAt(autumn) - 3600);
}

TEST(TimeZone, ReadsTheRulesOfZoneFiles) {
  // Zone texts count hours to the west, so -1 becomes a bias of +60 minutes. M10.5.0/3 is the last
  // Sunday of October at 3:00; without an hour 2:00 applies.
  const auto berlin = parseTimeZone("CET-1CEST,M3.5.0,M10.5.0/3");
  ASSERT_TRUE(berlin);
  EXPECT_EQ(berlin->bias, 60);
  EXPECT_EQ(berlin->daylightBias, -60);
  LocalClock clock;
  // A leftover moment that the new zone has to clear away.
  clock.setDstStart(2014, 12345);
  clock.setTimeZone(*berlin);
  EXPECT_EQ(clock.getDaylightSavingStart(2014), LocalClock().getDaylightSavingStart(2014));
  EXPECT_EQ(clock.getDaylightSavingEnd(2014), LocalClock().getDaylightSavingEnd(2014));

  // Ireland: the winter is told as the exception.
  clock.setTimeZone(*parseTimeZone("IST-1GMT0,M10.5.0,M3.5.0/1"));
  // Start and end have to change places, with the hours turned into standard time: 2:00 on the
  // summer clock in October is hour 1.
  EXPECT_EQ(clock.getDaylightSavingStart(2014), clock.getSecondsAtHour(day(30, 3, 2014), 1));
  EXPECT_EQ(clock.getDaylightSavingEnd(2014), clock.getSecondsAtHour(day(26, 10, 2014), 1));

  // Hours before and after the day of the rule.
  clock.setTimeZone(*parseTimeZone("<-02>2<-01>,M3.5.0/-1,M10.5.0/0"));
  EXPECT_EQ(clock.timeZoneBias, -120);
  // One hour before the Sunday begins is 23:00 on Saturday.
  EXPECT_EQ(clock.getDaylightSavingStart(2014), clock.getSecondsAtHour(day(29, 3, 2014), 23));

  // Lord Howe Island moves its clocks by half an hour only.
  clock.setTimeZone(*parseTimeZone("<+1030>-10:30<+11>-11,M10.1.0,M4.1.0"));
  const Seconds summer = clock.secondsAt(day(5, 1, 2015), 12);
  // The bias is in minutes and negative, so subtracting it adds 1800 seconds.
  EXPECT_EQ(clock.getLocalSeconds(summer), summer - clock.daylightBias * 60);

  // These zones are accepted, but without a pair of M rules they get no daylight saving; the texts
  // further down give no zone at all.
  for (const char* withoutRules : {"UTC0", "EST5EDT", "CET-1CEST,J60,J300", "CET-1CEST,M3.5.0"}) {
    const auto zone = parseTimeZone(withoutRules);
    EXPECT_TRUE(zone && zone->daylightBias == 0) << withoutRules;
  }
  for (const char* none : {"", "Europe/Berlin", "CET", "1CET"}) {
    EXPECT_FALSE(parseTimeZone(none)) << none;
  }
}

}  // namespace
}  // namespace foundation

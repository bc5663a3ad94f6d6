/*
 * Builds the systems, profiles and calendars that the tests share, and turns dates and work into
 * short text that can be compared. Profiles are put together from recurring times and intervals,
 * then handed to a calendar, whose intervals workOf prints. Dates are seconds, counted from
 * kMonday where a test needs a known weekday.
 */
#pragma once

#include <algorithm>
#include <chrono>
#include <sstream>
#include <string>

#include "calendar/calendar.h"
#include "foundation/time/base_system.h"

namespace calendar {

constexpr Seconds kMonday = 3547670400;  // 3 June 2013, 0:00, without daylight saving

// "2. 8:30" is half past eight on the day after kMonday.
inline std::string dayAndHour(Seconds date) {
  using namespace std::chrono;
  if (date == 0) return "none";
  // Signed, since dates before kMonday must give negative numbers. Rounding down then keeps the
  // time of day positive: an hour before kMonday is day -1 with 23 hours left, written "0. 23".
  const seconds sinceMonday(std::int64_t{date} - kMonday);
  const auto day = floor<days>(sinceMonday);
  const hh_mm_ss time(sinceMonday - day);
  std::string text = std::to_string(day.count() + 1) + ". " + std::to_string(time.hours().count());
  if (time.minutes() != minutes(0)) text += ":" + std::to_string(time.minutes().count());
  if (time.seconds() != seconds(0)) text += "." + std::to_string(time.seconds().count());
  return text;
}

// A client whose clocks never change, or do so as in Central Europe.
inline Ref<foundation::KlBaseSystem> makeSystem(bool daylightSaving = false) {
  const auto system = make<foundation::KlBaseSystem>();
  system->clock.daylightSaving = daylightSaving;
  return system;
}

inline Ref<GsInterval> makeInterval(KlSystem* system, Seconds start, Seconds end,
                                    std::int32_t percentage = 100) {
  const auto interval = make<GsInterval>(system, Interval{{}, start, end});
  interval->percentage = percentage;
  return interval;
}

inline Ref<GsRecurrentTime> makeTime(KlSystem* system, TimeField field, int value) {
  const auto time = make<GsRecurrentTime>(system);
  time->setComponent(field, value);
  return time;
}

// Weekdays from 1 to 7, or days of a month.
inline Ref<GsInterval> makeDays(KlSystem* system, TimeField field, int first, int last) {
  // Both bounds belong to the interval, so 3 to 3 is one whole day. The first may be greater than
  // the last: weekdays 5 to 1 lead over Sunday.
  const auto days = make<GsInterval>(system);
  days->setTime(Bound::start, makeTime(system, field, first).get());
  days->setTime(Bound::end, makeTime(system, field, last).get());
  return days;
}

// Work from 8:00 to 16:00.
inline Ref<GsDayProfile> makeWorkday(KlSystem* system) {
  // Hours that no interval names count as work once a day has been edited, so it is enough to take
  // away both ends of the day.
  const auto day = make<GsDayProfile>(system);
  day->addNonWorkInterval(*makeInterval(system, 0, 8 * kHour));
  day->addNonWorkInterval(*makeInterval(system, 16 * kHour, kDay));
  return day;
}

// Such days from Monday to a weekday, then days off.
inline Ref<GsWeekProfile> makeWeek(KlSystem* system, int lastWorkday = 5) {
  const auto week = make<GsWeekProfile>(system);
  // The later entry wins, so the days off must come first. An unedited day profile has no work.
  week->addDayProfileInterval(*makeDays(system, TimeField::dayInWeek, 1, 7),
                              make<GsDayProfile>(system).get());
  week->addDayProfileInterval(*makeDays(system, TimeField::dayInWeek, 1, lastWorkday),
                              makeWorkday(system).get());
  return week;
}

// Callers pass profiles held by a temporary Ref, so the calendar itself has to keep them alive.
inline Ref<GsCalendar> makeCalendar(KlSystem* system, GsProfile* profile) {
  const auto calendar = make<GsCalendar>(system);
  calendar->addProfile(profile);
  calendar->roundTimes = false;
  return calendar;
}

// The work of some days, in hours since the first midnight: "8-16 32-40", "8-16:50%".
inline std::string workOf(GsCalendar& calendar, Seconds from, int days) {
  // These are hours that have passed, not hours on the clock: on the day when summer time begins,
  // work from 8:00 is printed as starting at 7.
  const Seconds to = from + static_cast<Seconds>(days) * kDay;
  std::ostringstream text;
  // Intervals may reach beyond the days asked for and are cut to them before subtracting, which
  // also keeps the unsigned differences from wrapping.
  for (const Interval& interval : calendar.getIntervals(from, to)) {
    if (interval.type != IntervalType::work) continue;
    text << (text.tellp() > 0 ? " " : "") << (std::max(from, interval.start) - from) / 3600.0 << "-"
         << (std::min(to, interval.end) - from) / 3600.0;
    if (interval.percentage != 100) text << ":" << interval.percentage << "%";
  }
  return text.str();
}

}  // namespace calendar

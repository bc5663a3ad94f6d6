/*
 * Converts between calendar days with a time of day and seconds counted from the time origin,
 * including the zone's offset and daylight saving. The table years_ holds, for each counted year,
 * its first second and the moments when clocks change, all in standard local time. Setters for the
 * origin, the rules, the zone or single moments end in applyRules, which renews the effective
 * moments. Queries then find their year with yearOf and compare in isDaylight. The time 0 stands
 * for no time.
 */
#include "foundation/time/local_clock.h"

#include <algorithm>

#include "foundation/time/time_zone.h"

namespace foundation {
namespace {

constexpr Seconds kDay = 86400;
constexpr Seconds kHour = 3600;
constexpr std::int16_t kUsualMonth = 13;

DayNumber dayOf(const DaylightRule& rule, int month, int year) {
  if (month < 1 || month > 12) return 0;
  // Week 5 or more means the last such weekday: 31 March 2025 is a Monday, so the rule for Sunday
  // goes back one day to the 30th.
  if (rule.week >= 5) {
    const DayNumber last = julianDayFromDate(month, daysInMonth(month, year), year);
    return last - static_cast<DayNumber>((dayOfWeek(last) - rule.dayOfWeek + 7) % 7);
  }
  // The n-th weekday lies in the seven days from (n - 1) * 7 + 1. For the second Sunday of March
  // 2024 that is the 8th, a Friday, and two more days lead to the 10th. Week 0 counts as 1.
  const DayNumber first = julianDayFromDate(month, (std::max<int>(rule.week, 1) - 1) * 7 + 1, year);
  return first + static_cast<DayNumber>((rule.dayOfWeek - dayOfWeek(first) + 7) % 7);
}

}  // namespace

LocalClock::LocalClock() { setTimeOrigin(1901); }

Seconds LocalClock::standardSecondsAt(DayNumber day, int hour) const {
  return (static_cast<Seconds>(hour) + (day - originDay_) * 24) * kHour;
}

// Days outside the clock's range move to its first or last day. Suppose clocks go from 2:00 to
// 3:00 in spring and from 3:00 back to 2:00 in autumn. A spring reading of 2:30, which no clock
// shows, is taken as standard time, and so is the autumn 2:30, which occurs twice: this picks the
// later moment.
Seconds LocalClock::secondsAt(DayNumber day, int hour, int minute, int second) const {
  if (day == 0) return 0;
  const Seconds read = standardSecondsAt(std::clamp(day, originDay_, getLastDayNumber()), hour) +
                       static_cast<Seconds>(minute) * 60 + static_cast<Seconds>(second);
  // The clocks show `read` at one of two moments: that of standard time, or an hour before it when
  // daylight saving applies then.
  const bool isSummer = isDaylight(read) && isDaylight(read - kHour);
  return (isSummer ? read - kHour : read) - static_cast<Seconds>(offset);
}

// Unlike secondsAt, this takes the earlier moment when a reading occurs twice. When clocks jump
// over the reading, the result is the jump itself: if they go from 0:00 to 1:00, asking for 0:30
// finds 1800 seconds of daylight saving and goes back by them.
Seconds LocalClock::firstMomentAt(DayNumber day, Seconds timeOfDay) const {
  if (day <= originDay_) return timeOfDay;
  const Seconds standard = getSecondsAtHour(std::min(day, getLastDayNumber()), 0) + timeOfDay;
  if (isDaylightSavingTime(standard - kHour)) return standard - kHour;
  // The clocks jumped within the last hour, whatever moment was set as the start for this year.
  const auto sinceJump = static_cast<Seconds>(std::max(getDaylightSavingSeconds(standard), 0));
  return standard - std::min<Seconds>(sinceJump, kHour);
}

Seconds LocalClock::getSecondsAtHour(DayNumber day, int hour) const {
  return standardSecondsAt(day, hour) - static_cast<Seconds>(offset);
}

Seconds LocalClock::getLocalSeconds(Seconds time) const {
  return time + static_cast<Seconds>(offset) + (isDaylightSavingTime(time) ? kHour : 0);
}

DayNumber LocalClock::dayOf(Seconds time) const {
  return time ? originDay_ + getLocalSeconds(time) / kDay : 0;
}

Seconds LocalClock::truncateToUnit(Seconds time, int count, TimeUnit unit) const {
  if (time == 0) return 0;
  count = std::max(count, 1);
  // Rounds down to a multiple of count. Months are passed from 0, so steps of 3 turn August, 7,
  // into 6, which is July.
  const auto inSteps = [count](int number) { return number / count * count; };
  const auto inSeconds = [time, count](Seconds unitLength) {
    // Multiplied in 64 bits, as many long units may exceed the range of Seconds. A length beyond
    // the time gives 0.
    const std::uint64_t length = std::uint64_t{unitLength} * static_cast<std::uint64_t>(count);
    return static_cast<Seconds>(time / length * length);
  };
  switch (unit) {
    case TimeUnit::year:
      return startOfDay(julianDayFromDate(1, 1, inSteps(dateFromJulianDay(dayOf(time)).year)));
    case TimeUnit::month: {
      const MonthDayYear date = dateFromJulianDay(dayOf(time));
      return startOfDay(julianDayFromDate(inSteps(date.month - 1) + 1, 1, date.year));
    }
    case TimeUnit::week: {
      const DayNumber start = truncateToStartOf(dayOf(time), TimeUnit::week, weeks);
      // Goes back to the first week of the group, counted from week 1: in steps of 4, week 6 goes
      // back (6 - 1) % 4 = 1 week, to week 5.
      return startOfDay(start - 7 * static_cast<DayNumber>((weeks.weekNumber(start) - 1) % count));
    }
    case TimeUnit::day:
      return inSeconds(kDay);
    case TimeUnit::hour:
      return inSeconds(kHour);
    case TimeUnit::minute:
      return inSeconds(60);
    default:
      return time;
  }
}

bool LocalClock::isDaylight(Seconds standard) const {
  if (!daylightSaving || daylightBias == 0) return false;
  const Moments& change = yearOf(standard).effective;
  // A start after the end means that summer spans New Year, as in the south, so the year's first
  // and last parts count. The start belongs to the period, the end does not.
  return change.start <= change.end ? standard >= change.start && standard < change.end
                                    : standard >= change.start || standard < change.end;
}

bool LocalClock::isDaylightSavingTime(Seconds time) const {
  return time != 0 && isDaylight(time + static_cast<Seconds>(offset));
}

std::int32_t LocalClock::getDaylightSavingSeconds(Seconds time) const {
  if (!isDaylightSavingTime(time)) return -1;
  const Seconds standard = time + static_cast<Seconds>(offset);
  const Year& year = yearOf(standard);
  // A period that began in the year before is counted from that year's last day.
  const Seconds start =
      standard >= year.effective.start ? year.effective.start : year.firstSecond - kDay;
  return static_cast<std::int32_t>(standard - start);
}

const LocalClock::Year& LocalClock::yearOf(Seconds standard) const {
  // Leap years make this one too few at most.
  const std::size_t index = standard / (366 * kDay);
  // With the origin 1901, 1 January 1902 is day 365, and 365 / 366 gives 0; the next entry has
  // already begun and is taken. The size test keeps the last year from looking beyond the table.
  return index + 1 < years_.size() && years_[index + 1].firstSecond <= standard ? years_[index + 1]
                                                                                : years_[index];
}

Seconds LocalClock::momentOf(const DaylightRule& rule, int usualMonth, int year) const {
  const int month = rule.month == kUsualMonth ? usualMonth : rule.month;
  // The qualified name is needed because the member dayOf hides the function of that name above.
  return standardSecondsAt(foundation::dayOf(rule, month, year), rule.hour) +
         60 * static_cast<Seconds>(rule.minute);
}

LocalClock::Moments LocalClock::byRule(int year) const {
  // The months in which Europe changed its clocks. The end is told in daylight time.
  return {momentOf(startRule_, year <= 1986 ? 4 : 3, year),
          momentOf(endRule_, year <= 1995 ? 9 : 10, year) - kHour};
}

void LocalClock::applyRules() {
  int number = originYear_;
  for (Year& year : years_) {
    const Moments moments = byRule(number++);
    // A moment set for the single year goes before the rule; 0 means that none is set.
    year.effective.start = year.set.start ? year.set.start : moments.start;
    year.effective.end = year.set.end ? year.set.end : moments.end;
  }
}

void LocalClock::setTimeOrigin(int year) {
  originYear_ = year;
  // Must be set before the loop, since standardSecondsAt counts from this day. Starting the table
  // anew also drops moments set for single years.
  originDay_ = julianDayFromDate(1, 1, year);
  for (Year& entry : years_) {
    entry = {standardSecondsAt(julianDayFromDate(1, 1, year++), 0), {}, {}};
  }
  applyRules();
}

void LocalClock::setDaylightRules(const DaylightRule& start, const DaylightRule& end) {
  startRule_ = start;
  endRule_ = end;
  applyRules();
}

void LocalClock::setTimeZone(const TimeZone& zone) {
  timeZoneBias = zone.bias;
  // Clocks move by an hour here, also those of Lord Howe Island (half of one) and Troll (two).
  daylightBias = zone.daylightBias == 0 ? 0 : -60;
  for (Year& year : years_) year.set = {};
  // A zone without daylight saving leaves the old rules in place; a daylightBias of 0 already
  // keeps isDaylight from using them.
  if (zone.daylightBias != 0) {
    startRule_ = zone.start;
    endRule_ = zone.end;
  }
  applyRules();
}

LocalClock::Moments LocalClock::momentsOf(int year) const {
  if (daylightBias == 0) return {};
  // Years outside the table have no entry of their own, so their moments come straight from the
  // rules.
  if (!isCounted(year)) return byRule(year);
  return years_[static_cast<std::size_t>(year - originYear_)].effective;
}

Seconds LocalClock::getDaylightSavingStart(int year) const { return momentsOf(year).start; }
Seconds LocalClock::getDaylightSavingEnd(int year) const { return momentsOf(year).end; }

void LocalClock::setDstStart(int year, Seconds moment) { setMoment(year, &Moments::start, moment); }
void LocalClock::setDstEnd(int year, Seconds moment) { setMoment(year, &Moments::end, moment); }

void LocalClock::setMoment(int year, Seconds Moments::*which, Seconds moment) {
  if (!isCounted(year)) return;
  // Setting 0 takes the single moment back, and applyRules returns that year to the rule.
  years_[static_cast<std::size_t>(year - originYear_)].set.*which = moment;
  applyRules();
}

}  // namespace foundation

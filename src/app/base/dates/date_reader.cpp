/*
 * Turns a text into a local time in two stages: valuesOf lets a DateForm divide the text and
 * stores its numbers by unit, and timeOf makes a time of them or refuses what is no date. In
 * between, gaps are filled: `read` takes them from today or the start of a period, `readChange`
 * from the former date. For a change, datesMeant lists the candidates, likeliest first, and a
 * typed weekday picks among them.
 */
#include "app/base/dates/date_reader.h"

#include <array>

#include "app/base/texts/number_format.h"

namespace app {

using std::chrono::days;
using Unit = foundation::DateField;

namespace {

constexpr int kMonthsOfYear = 12;

}  // namespace

// By their units.
class DateReader::Values {
 public:
  Values() = default;
  // Sets the hour even at midnight, so timeOf doesn't take such values for a bare date.
  explicit Values(Time time) {
    const auto day = std::chrono::floor<days>(time);
    const std::chrono::year_month_day date(day);
    const std::chrono::hh_mm_ss clock(time - day);
    (*this)[Unit::year] = static_cast<int>(date.year());
    (*this)[Unit::month] = static_cast<int>(static_cast<unsigned>(date.month()));
    (*this)[Unit::day] = static_cast<int>(static_cast<unsigned>(date.day()));
    (*this)[Unit::hour] = static_cast<int>(clock.hours().count());
    (*this)[Unit::minute] = static_cast<int>(clock.minutes().count());
    (*this)[Unit::second] = static_cast<int>(clock.seconds().count());
  }

  std::optional<int>& operator[](Unit unit) { return values_.at(static_cast<std::size_t>(unit)); }
  int operator()(Unit unit) const { return values_.at(static_cast<std::size_t>(unit)).value_or(0); }
  bool has(Unit unit) const { return values_.at(static_cast<std::size_t>(unit)).has_value(); }

  // Counts months through from year 0, so that a step can cross into another year: December 2027
  // and 1 make 2027 * 12 + 11 + 1 = 24336, which is January 2028. The day stays and may not exist
  // there; timeOf refuses it then.
  Values afterMonths(int count) const {
    const Values& all = *this;
    const int months = all(Unit::year) * kMonthsOfYear + all(Unit::month) - 1 + count;
    Values values = *this;
    values[Unit::year] = months / kMonthsOfYear;
    values[Unit::month] = months % kMonthsOfYear + 1;
    return values;
  }

  std::vector<int> weekdays;  // that a word can mean
  bool hasParts = false;      // and not only a weekday

 private:
  std::array<std::optional<int>, static_cast<std::size_t>(Unit::second) + 1> values_;
};

std::optional<DateReader::Values> DateReader::valuesOf(TextView text, const DateForm& writtenIn,
                                                       int formerMonth) {
  const std::optional<DateForm::Reading> reading =
      writtenIn.read(withNarrowSigns(text), formerMonth);
  if (!reading) return std::nullopt;
  Values values;
  values.weekdays = reading->weekdays;
  values.hasParts = !reading->parts.empty();
  for (const DatePart& part : reading->parts) values[part.unit] = part.value;
  // With hourOfTwelve 0 the hour 12 becomes 0; with 1 it stays 12, and 3 becomes 15. The word
  // without an hour is refused, since a missing hour reads as 0.
  if (values.has(Unit::hourOfTwelve)) {
    const int hour = values(Unit::hour);
    if (hour < 1 || hour > 12) return std::nullopt;
    values[Unit::hour] = hour % 12 + 12 * values(Unit::hourOfTwelve);
  }
  return values;
}

std::optional<DateReader::Time> DateReader::timeOf(const Values& values) const {
  const auto date = std::chrono::year(values(Unit::year)) / values(Unit::month) / values(Unit::day);
  const int hour = values(Unit::hour), minute = values(Unit::minute), second = values(Unit::second);
  const bool isMidnight = hour == 24 && minute == 0 && second == 0;
  if (!date.ok() || (hour > 23 && !isMidnight) || minute > 59 || second > 59) return std::nullopt;
  // Without an hour the date means its end: "31.12.2027" gives 1 January 2028, 00:00. A given
  // hour, even 0, adds no day.
  const days toEnd(form_.endsPeriod() && !values.has(Unit::hour) ? 1 : 0);
  return std::chrono::local_days(date) + toEnd + std::chrono::hours(hour) +
         std::chrono::minutes(minute) + std::chrono::seconds(second);
}

std::optional<DateReader::Time> DateReader::read(TextView text) const { return read(text, form_); }

std::optional<DateReader::Time> DateReader::read(TextView text, const DateForm& writtenIn) const {
  std::optional<Values> values = valuesOf(text, writtenIn);
  if (!values || !values->hasParts) return std::nullopt;
  std::optional<Values> today;
  bool isWithin = false;
  // Goes from the largest unit down. Gaps before the first given unit come from today, those
  // behind it become 1: "12.2027" in a format without a day is 1 December. A gap refuses the text
  // if the format has that unit, or names a week or a quarter.
  for (const Unit unit : {Unit::year, Unit::month, Unit::day}) {
    if (values->has(unit)) {
      isWithin = true;
    } else if (form_.has(unit) || form_.has(Unit::week) || form_.has(Unit::quarter)) {
      return std::nullopt;
    } else if (isWithin) {
      (*values)[unit] = 1;
    } else {
      if (!today) {
        KlBADateTime now;
        now.setToNow();
        today = Values(now.getLocalTime().value());
      }
      (*values)[unit] = (*today)(unit);
    }
  }
  return timeOf(*values);
}

DateError DateReader::findFault(TextView text) const {
  const std::optional<Values> values = valuesOf(text, form_);
  if (!values || !values->hasParts) return DateError::syntax;
  const auto isWrong = [&](Unit unit, int least, int most) {
    return values->has(unit) && ((*values)(unit) < least || (*values)(unit) > most);
  };
  if (isWrong(Unit::month, 1, 12)) return DateError::month;
  if (isWrong(Unit::second, 0, 59)) return DateError::second;
  if (isWrong(Unit::minute, 0, 59)) return DateError::minute;
  if (isWrong(Unit::hour, 0, 23)) return DateError::hour;
  // A missing month counts as January, so days up to 31 pass. 29 February passes too, and in a
  // common year ends as DateError::day in the last line.
  const std::chrono::month month(values->has(Unit::month) ? (*values)(Unit::month) : 1);
  const std::chrono::day day(values->has(Unit::day) ? (*values)(Unit::day) : 1);
  if (!(month / day).ok()) return DateError::day;  // in no year

  const auto isMissing = [&](Unit unit) { return form_.has(unit) && !values->has(unit); };
  if (isMissing(Unit::year)) return DateError::yearMissing;
  if (isMissing(Unit::month)) return DateError::monthMissing;
  return isMissing(Unit::day) ? DateError::dayMissing : DateError::day;
}

DateReader::Time DateReader::toShownDay(Time time) const {
  return form_.endsPeriod() && time == std::chrono::floor<days>(time) ? time - days(1) : time;
}

DateReader::Time DateReader::fromShownDay(Time day) const {
  return form_.endsPeriod() && day == std::chrono::floor<days>(day) ? day + days(1) : day;
}

// What is typed anew

std::optional<DateReader::Time> DateReader::readChange(Time before, TextView text) const {
  return readChange(before, text, form_);
}

namespace {

constexpr days kSoon(60);
constexpr std::chrono::hours kSomeHours(12);

}  // namespace

int DateReader::weekdayOf(Time time) const {
  const auto day = std::chrono::floor<days>(toShownDay(time));
  return static_cast<int>(std::chrono::weekday(day).iso_encoding());
}

// Over 08:30:15, in a format without seconds, "08:30" keeps the 15 seconds, while "09:30" ends
// isSame and leaves them at 0. With no time typed or shown, the hour stays unset, and timeOf sees
// a bare date.
void DateReader::takeTimeLeftOut(Values& values, const Values& former) const {
  constexpr Unit kUnits[] = {Unit::hour, Unit::minute, Unit::second};
  const auto isTyped = [&](Unit unit) { return values.has(unit); };
  const auto* const first = std::ranges::find_if(kUnits, isTyped);
  if (first == std::end(kUnits) && !form_.namesTime()) return;
  bool isSame = true;  // as far as the format tells the time
  for (const Unit& unit : kUnits) {
    // A unit behind the first typed one that the format has stays unset: "08" over 08:30 gives
    // 08:00. Addresses are compared here, so the loop has to go over kUnits by reference.
    if (!values.has(unit) && isSame && (&unit < first || !form_.has(unit)))
      values[unit] = former(unit);
    isSame = isSame && values(unit) == former(unit);
  }
}

// Where only the weekday is another one.
std::optional<DateReader::Time> DateReader::toWeekday(Time typed, Time before,
                                                      const std::vector<int>& weekdays) const {
  if (weekdays.size() != 1) return std::nullopt;
  const Time ofSameWeek = typed + days(weekdays.front() - weekdayOf(before));
  // With Sunday 23:00 before and "Mon 01:00" typed, the same week gives a Monday six days back;
  // seven days more give the one two hours ahead, which is taken.
  for (const Time ofOtherWeek : {ofSameWeek - days(7), ofSameWeek + days(7)}) {
    if (form_.namesTime() && std::chrono::abs(ofOtherWeek - before) < kSomeHours)
      return ofOtherWeek;
  }
  return ofSameWeek;
}

// What a text can mean that leaves out the year, or the month where the format has none: the
// likeliest date comes first.
std::vector<DateReader::Time> DateReader::datesMeant(Values typed, Time before) const {
  const bool lacksYear = typed.has(Unit::month) && !typed.has(Unit::year);
  const bool lacksMonth =
      typed.has(Unit::day) && !typed.has(Unit::month) && !form_.has(Unit::month);
  const Values former(toShownDay(before));
  for (const Unit unit : {Unit::year, Unit::month, Unit::day}) {
    if (!typed.has(unit)) typed[unit] = former(unit);
  }
  std::vector<Time> dates;
  // Month 13 has to stop here, since afterMonths would turn it into a January.
  if (!std::chrono::month(typed(Unit::month)).ok()) return dates;
  const auto addIfNear = [&](int months, std::chrono::seconds limit) {
    const std::optional<Time> date = timeOf(typed.afterMonths(months));
    if (date && std::chrono::abs(*date - before) < limit) dates.push_back(*date);
  };
  const int step = lacksYear ? kMonthsOfYear : 1;
  const std::chrono::seconds someHours = form_.namesTime() ? kSomeHours : std::chrono::hours(0);
  if (lacksYear || lacksMonth) {
    // With 15 December 2027 before, "3.1." is first of all 3 January 2028, 19 days ahead, and not
    // the January of 2027.
    addIfNear(step, lacksYear ? kSoon : someHours);
    addIfNear(-step, someHours);
  }
  if (const std::optional<Time> date = timeOf(typed)) dates.push_back(*date);
  if (lacksYear) addIfNear(-step, kSoon);  // only a weekday can tell
  return dates;
}

std::optional<DateReader::Time> DateReader::readChange(Time before, TextView text,
                                                       const DateForm& writtenIn) const {
  const Time shown = toShownDay(before);
  const Values former(shown);
  std::optional<Values> values = valuesOf(text, writtenIn, former(Unit::month));
  if (!values) return std::nullopt;
  // At a midnight shown as the day before, the former hour 0 must not be copied: timeOf would take
  // it as typed and not add the day that leads to the end of the period.
  if (shown == before) takeTimeLeftOut(*values, former);
  const std::vector<Time> dates = datesMeant(*values, before);
  if (dates.empty()) return std::nullopt;

  const std::vector<int>& weekdays = values->weekdays;
  const auto isRight = [&](Time date) { return std::ranges::count(weekdays, weekdayOf(date)) > 0; };
  // The weekday typed is still the former one. It may then choose among near dates, but can't make
  // a date wrong.
  const bool isLeft = form_.namesWeekday() && isRight(before);
  if (weekdays.empty()) return dates.front();
  const auto isMeant = [&](Time date) {
    return isRight(date) && (!isLeft || std::chrono::abs(date - before) < kSoon);
  };
  // For Friday, 1 January 2027 and "Thu 31 Dec" without times, 31 December 2027 is a Friday, so
  // the search goes on to 31 December 2026.
  if (const auto date = std::ranges::find_if(dates, isMeant); date != dates.end()) return *date;
  if (isLeft) return dates.front();
  const bool hasDate = values->has(Unit::day) || values->has(Unit::month);
  const bool isSameDay =
      std::chrono::floor<days>(toShownDay(dates.front())) == std::chrono::floor<days>(shown);
  // "Fri 23.12.2027" in place of Thursday the 23rd leads to the 24th, as the date itself is
  // unchanged. Beside another date a weekday that doesn't fit is refused.
  const bool isOnlyWeekday = !hasDate || (isSameDay && form_.namesWeekday());
  return isOnlyWeekday ? toWeekday(dates.front(), before, weekdays) : std::nullopt;
}

}  // namespace app

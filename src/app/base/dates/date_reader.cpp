#include "app/base/dates/date_reader.h"

#include <array>

#include "app/base/texts/number_format.h"

namespace app {

using std::chrono::days;
using Unit = foundation::DateField;

// By their units.
class DateReader::Values {
 public:
  Values() = default;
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

  std::optional<int> weekday;
  bool hasParts = false;  // and not only a weekday

 private:
  std::array<std::optional<int>, static_cast<std::size_t>(Unit::second) + 1> values_;
};

std::optional<DateReader::Values> DateReader::valuesOf(TextView text, int formerMonth) const {
  const std::optional<DateForm::Reading> reading = form_.read(withNarrowSigns(text), formerMonth);
  if (!reading) return std::nullopt;
  Values values;
  values.weekday = reading->weekday;
  values.hasParts = !reading->parts.empty();
  for (const DatePart& part : reading->parts) values[part.unit] = part.value;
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
  const days toEnd(form_.endsPeriod() && !values.has(Unit::hour) ? 1 : 0);
  return std::chrono::local_days(date) + toEnd + std::chrono::hours(hour) +
         std::chrono::minutes(minute) + std::chrono::seconds(second);
}

std::optional<DateReader::Time> DateReader::read(TextView text) const {
  std::optional<Values> values = valuesOf(text);
  if (!values || !values->hasParts) return std::nullopt;
  std::optional<Values> today;
  bool isWithin = false;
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
  const std::optional<Values> values = valuesOf(text);
  if (!values || !values->hasParts) return DateError::syntax;
  const auto isWrong = [&](Unit unit, int least, int most) {
    return values->has(unit) && ((*values)(unit) < least || (*values)(unit) > most);
  };
  if (isWrong(Unit::month, 1, 12)) return DateError::month;
  if (isWrong(Unit::second, 0, 59)) return DateError::second;
  if (isWrong(Unit::minute, 0, 59)) return DateError::minute;
  if (isWrong(Unit::hour, 0, 23)) return DateError::hour;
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

namespace {

// Where a date was typed anew, and a weekday with it.
std::optional<days> toWeekday(int weekday, DateReader::Time former, DateReader::Time typed) {
  const auto numberOf = [](DateReader::Time time) {
    return int(std::chrono::weekday(std::chrono::floor<days>(time)).iso_encoding());
  };
  if (weekday == numberOf(typed)) return days(0);
  const bool isSameDay = std::chrono::floor<days>(former) == std::chrono::floor<days>(typed);
  if (isSameDay) return days(weekday - numberOf(former));
  return weekday == numberOf(former) ? std::optional(days(0)) : std::nullopt;
}

}  // namespace

std::optional<DateReader::Time> DateReader::readChange(Time before, TextView text) const {
  const Time shown = toShownDay(before);
  const Values former(shown);
  std::optional<Values> values = valuesOf(text, former(Unit::month));
  if (!values) return std::nullopt;
  for (const Unit unit : {Unit::year, Unit::month, Unit::day}) {
    if (!values->has(unit)) (*values)[unit] = former(unit);
  }
  const bool keepsTime = !values->has(Unit::hour) && shown == before;
  bool isSame = values->has(Unit::hour);  // as far as the format tells the time
  for (const Unit unit : {Unit::hour, Unit::minute, Unit::second}) {
    if (keepsTime) (*values)[unit] = form_.has(unit) ? former(unit) : 0;
    if (isSame && !form_.has(unit) && !values->has(unit)) (*values)[unit] = former(unit);
    isSame = isSame && (*values)(unit) == former(unit);
  }
  const std::optional<Time> typed = timeOf(*values);
  if (!typed || !values->weekday) return typed;
  const std::optional<days> shift = toWeekday(*values->weekday, shown, toShownDay(*typed));
  return shift ? std::optional(*typed + *shift) : std::nullopt;
}

}  // namespace app

/*
 * Turns a text into seconds of the format's clock and tests whether a text fits the format.
 * stringToTime chooses between two readers: one walks the tokens of template_ and lets fields be
 * shorter than in the format, the other reads each field exactly where its letters stand. Both
 * complete years of two digits and pass the date through julianDayFromDate to the clock's
 * secondsAt, so a date that does not exist ends as 0. isWrittenSo stands apart: it answers yes or
 * no and never calls fail.
 */
#include <algorithm>
#include <array>
#include <climits>

#include "foundation/core/characters.h"
#include "foundation/time/date_format.h"
#include "foundation/time/wall_clock.h"

namespace foundation {
namespace {

// The digits that a text starts with.
struct Number {
  int value = 0;
  std::size_t digits = 0;
};

// Counts every leading digit, but the value stops growing once it has reached 100000, so a long
// run cannot overflow: 12345678 gives the value 123456 and 8 digits. Without a leading digit both
// are 0.
Number numberIn(std::u16string_view text) {
  Number number;
  for (; number.digits < text.size() && isDigit(text[number.digits]); ++number.digits) {
    if (number.value < 100000) number.value = number.value * 10 + text[number.digits] - u'0';
  }
  return number;
}

// What a text says about a time.
struct Parts {
  MonthDayYear date{1, 1, 0};
  int hour = 0;
  int minute = 0;
  int second = 0;

  // The pointer leads into this object, so a later token for the same field overwrites an earlier
  // one. Null tells the caller to skip a field that does not enter the time, such as the quarter
  // or the week.
  int* of(DateField field) {
    switch (field) {
      case DateField::year:
        return &date.year;
      case DateField::month:
        return &date.month;
      case DateField::day:
        return &date.day;
      case DateField::hour:
      case DateField::hourOfTwelve:
        return &hour;
      case DateField::minute:
        return &minute;
      case DateField::second:
        return &second;
      default:
        return nullptr;
    }
  }
};

// Months and days have no limit here; julianDayFromDate turns an impossible date into 0 later.
// Hour 24 passes because it can name the end of a day.
int largestOf(DateField field) {
  if (field == DateField::hour || field == DateField::hourOfTwelve) return 24;
  return field == DateField::minute || field == DateField::second ? 59 : INT_MAX;
}

}  // namespace

void KlDateFormat::checkParsing(const char* operation) const {
  if (!isParseFormat_) fail(Result::badDateText, this, operation);
}

// Puts a year of two digits into the hundred years that start with the time origin or, with the
// usual origin, with 1950.
int KlDateFormat::completeYear(int year) const {
  // With the usual origin 49 becomes 2049 and 50 becomes 1950. With the origin 1980, 79 becomes
  // 2079 and 80 becomes 1980.
  const int origin = settings().clock.getOriginYear();
  const int first = origin == 1901 ? 1950 : origin;
  return first / 100 * 100 + year + (year < first % 100 ? 100 : 0);
}

int KlDateFormat::monthOf(std::u16string_view abbreviation, const char* operation) const {
  for (int month = 1; month <= 12; ++month) {
    if (KlString(abbreviation).isEqualNoCase(getMonthAbbreviation(month, language_))) return month;
  }
  // No value is returned after this call, so fail must not come back.
  fail(Result::badDateText, this, operation);
}

Seconds KlDateFormat::stringToTime(std::u16string_view text) const {
  return variableParsing_ ? variableStringToTime(text) : constStringToTime(text);
}

Seconds KlDateFormat::constStringToTime(std::u16string_view text) const {
  constexpr const char* operation = "KlDateFormat::constStringToTime";
  checkParsing(operation);
  const bool endOfPeriod = template_.endOfPeriod;
  Parts parts;
  // Hour 24 on 31 December is the midnight that ends the year. Fields that the format lacks keep
  // these values, so a format with only a year yields the end of that year.
  if (endOfPeriod) parts = {{12, 31, 0}, 24, 0, 0};

  std::size_t missing = 0;  // digits that the text has fewer than the format
  // Each digit left out moves the later fields forward. For "DD.MM.YYYY" and "1.2.2024" the day is
  // read at 0, the month at 2 instead of 3 and the year at 4 instead of 6.
  for (const DateToken& token : template_.tokens) {
    int* const part = token.isPrefixed ? nullptr : parts.of(token.field);
    if (!part) continue;
    // The positions are unsigned, so the shift must not exceed the position.
    const std::size_t start = token.position - std::min(missing, token.position);
    const std::u16string_view field = text.substr(std::min(start, text.size()), token.length);
    if (field.empty()) {
      // A text that ends before its date is complete has no time at all. One that ends before the
      // hour, minute or second keeps the preset value.
      if (token.field <= DateField::day) return 0;
    } else if (token.field == DateField::month && token.length == 3) {
      *part = monthOf(field, operation);
    } else {
      const Number number = numberIn(field);
      *part = number.value;
      missing += token.length - number.digits;
    }
  }

  MonthDayYear& date = parts.date;
  const bool hasMonth = template_.find(DateField::month), hasDay = template_.find(DateField::day);
  // Without a year, today fills the gaps from the largest unit down. A format with a month but no
  // day keeps the preset day, and one with only a time of day gets today's date.
  if (!template_.find(DateField::year)) {
    const MonthDayYear today = dateFromJulianDay(readWallClock().day);
    date.year = today.year;
    if (!hasMonth) date.month = today.month;
    if (!hasMonth && !hasDay) date.day = today.day;
  } else if (date.year < 100) {
    date.year = completeYear(date.year);
  }
  // The preset 31 does not fit every month: for February 2024 it becomes 29. A 31 taken from today
  // stays, since its month has that many days.
  if (endOfPeriod && !hasDay && date.day == 31) date.day = daysInMonth(date.month, date.year);
  return settings().clock.secondsAt(julianDayFromDate(date.month, date.day, date.year), parts.hour,
                                    parts.minute, parts.second);
}

// Consumes the text from the front, token by token. A text that ends early still fits, even an
// empty one, so a beginning such as "12.0" is accepted for "DD.MM.YYYY".
bool KlDateFormat::isWrittenSo(std::u16string_view text) const {
  std::size_t end = 0;  // of the last token
  for (const DateToken& token : template_.tokens) {
    for (const char16_t sign :
         std::u16string_view(template_.text).substr(end, token.position - end)) {
      if (text.empty()) return true;
      // A letter or digit must be the format's own, but other signs may replace each other:
      // "1/2/24" fits "DD.MM.YY", while "010224" fails at its third character.
      if (isAlphanumeric(text.front()) && text.front() != sign) return false;
      text.remove_prefix(1);
    }
    if (text.empty()) return true;
    end = token.position + token.length;
    const bool isName = token.isPrefixed || (token.field == DateField::month && token.length == 3);
    const Number number = numberIn(text.substr(0, token.length));
    if (!isName && (number.digits == 0 || number.value > largestOf(token.field))) return false;
    // A number gives up only the digits it has, which leaves the separator after a short one for
    // the next round. Names are skipped by length without a look at their letters.
    const std::size_t length = isName ? token.length : number.digits;
    text.remove_prefix(std::min(length, text.size()));
  }
  return std::ranges::none_of(text, isAlphanumeric);
}

// Walks the format and the text by the same index, so here a short field does not shift the later
// ones. A missing month or day stays 0 and makes the whole result 0.
Seconds KlDateFormat::variableStringToTime(std::u16string_view text) const {
  checkParsing("KlDateFormat::variableStringToTime");
  constexpr std::u16string_view letters = u"YMDhms";
  std::array<std::optional<int>, letters.size()> values;
  const std::size_t end = std::min(template_.text.size(), text.size());
  for (std::size_t position = 0; position < end;) {
    const std::size_t letter = letters.find(template_.text[position]);
    // Only the first run of a letter counts; later ones are passed over like separators.
    if (letter == letters.npos || values[letter]) {
      ++position;
    } else {
      values[letter] = determinePositionAndValue(text, position);
    }
  }
  // The names must keep the order of `letters`, since the index of a letter is also its index in
  // the array.
  const auto [year, month, day, hour, minute, second] = values;
  const int fullYear = year && *year < 100 ? completeYear(*year) : year.value_or(0);
  return settings().clock.secondsAt(julianDayFromDate(month.value_or(0), day.value_or(0), fullYear),
                                    hour.value_or(0), minute.value_or(0), second.value_or(0));
}

// Reads the field whose letters start at a position, and moves the position behind them.
int KlDateFormat::determinePositionAndValue(std::u16string_view text, std::size_t& position) const {
  const char16_t letter = template_.text[position];
  const std::size_t start = position;
  position = std::min(template_.text.find_first_not_of(letter, start), template_.text.size());
  // The caller's position lies inside the text, so substr cannot throw; the end of the text may
  // cut the field short.
  const std::u16string_view field = text.substr(start, position - start);
  return letter == u'M' && position - start == 3
             ? monthOf(field, "KlDateFormat::determinePositionAndValue")
             : numberIn(field).value;
}

}  // namespace foundation

/*
 * Writes dates as text, by a field's format or in the manner of another date, and tries spellings
 * until the given reader gets the same moment back. By format, writeFieldDate goes through
 * textInFormatOfField, which formats the date and reads it again at once. By example,
 * writeDateLike has the reader split the other text into parts, and withDate puts the new values
 * in their places. explainFormatOfField puts a sample day through the first of these tests. No
 * state is shared, but the reader has to belong to the format, as one from readerOfFieldDates
 * does.
 */
#include "app/data/field_dates.h"

#include <algorithm>

#include "app/base/dates/date_format.h"
#include "app/base/dates/date_time.h"
#include "foundation/core/characters.h"
#include "foundation/time/names.h"

namespace app {
namespace {

using std::chrono::days;
using std::chrono::local_seconds;

constexpr TextView kCommonFormat = u"YYYY-MM-DD hh:mm:ss";
constexpr TextView kEndOfPeriod = u"/e";

Text textIn(TextView format, local_seconds date) {
  KlBADateTime time;
  time.setLocalTime(date);
  Text text;
  time.formatDateString(text, format);
  return text;
}

// Puts "24" for the first run of "h": "DD.MM.YY hh:mm" becomes "DD.MM.YY 24:mm", which leaves the
// minutes to the formatter. Without an "h" the format stays as it is.
Text withHour24(Text format) {
  const std::size_t start = format.find(u'h');
  if (start == format.npos) return format;
  const std::size_t end = std::min(format.find_first_not_of(u'h', start), format.size());
  return format.replace(start, end - start, u"24");
}

using Unit = foundation::DateField;

bool isNumber(TextView text, const DatePart& part) { return isDigit(text[part.start]); }

// In the language and the length of another name.
Text monthLike(TextView other, int month) {
  using namespace foundation;
  // Abbreviations come before full names, and English before German, so a name that stands in
  // several lists is answered from the first of them.
  for (const auto nameOf : {getMonthAbbreviation, getMonthName}) {
    for (const Language language : {Language::english, Language::german}) {
      for (int each = 1; each <= 12; ++each) {
        if (equalIgnoringCase(other, nameOf(each, language))) return Text(nameOf(month, language));
      }
    }
  }
  return {};
}

// In the language and the length of another name, as "Thu" or "Do" for "Fri" and "Fr".
Text weekdayLike(TextView other, local_seconds date) {
  using namespace foundation;
  const std::chrono::weekday day(std::chrono::floor<days>(date));
  const auto number = static_cast<int>(day.iso_encoding());
  for (const auto& [language, shortest] :
       {std::pair(Language::english, 3), {Language::german, 2}}) {
    for (int each = 1; each <= 7; ++each) {
      const TextView name = getDayName(each, language);
      if (equalIgnoringCase(other, name)) return Text(getDayName(number, language));
      if (equalIgnoringCase(other, name.substr(0, shortest)))
        return Text(getDayName(number, language).substr(0, shortest));
    }
  }
  return {};
}

int valueOf(Unit unit, local_seconds date) {
  // A cast would round towards zero, and before 1970 the time of day would then count backwards
  // from the next midnight.
  const auto day = std::chrono::floor<days>(date);
  const std::chrono::year_month_day calendar(day);
  const std::chrono::hh_mm_ss clock(date - day);
  switch (unit) {
    case Unit::year:
      return static_cast<int>(calendar.year());
    case Unit::month:
      return static_cast<int>(static_cast<unsigned>(calendar.month()));
    case Unit::day:
      return static_cast<int>(static_cast<unsigned>(calendar.day()));
    case Unit::hour:
      return static_cast<int>(clock.hours().count());
    case Unit::minute:
      return static_cast<int>(clock.minutes().count());
    default:
      return static_cast<int>(clock.seconds().count());
  }
}

// Days, months and hours below ten have a zero before them, unless the text has one without it.
Text digitsLike(const std::vector<DatePart>& parts, const DatePart& part, int value) {
  const bool isYear = part.unit == Unit::year;
  // Parts up to the day and those behind it are judged apart, so "3/5/2027 08:30" keeps the zero
  // of its hour although its month has one digit.
  const auto isShortBeside = [&](const DatePart& each) {
    return each.length == 1 && (each.unit > Unit::day) == (part.unit > Unit::day);
  };
  const bool isPadded = part.unit > Unit::hour || std::ranges::none_of(parts, isShortBeside);
  const Text digits = toText(isYear && part.length == 2 ? value % 100 : value);
  return (digits.size() < 2 && isPadded ? u"0" : u"") + digits;
}

// What stands between the parts of a date, with the weekday of another one. Nothing where it has
// another word.
std::optional<Text> withWeekday(TextView between, local_seconds date) {
  const auto word = std::ranges::find_if(between, foundation::isAlphanumeric);
  const auto end = std::find_if_not(word, between.end(), foundation::isAlphanumeric);
  const TextView former(word, end);
  // "T" stands between date and time in ISO 8601 and is no weekday, so it is copied. In "Fri, 5
  // Mar 2027" the word is "Fri", which has to change with the date.
  if (former.empty() || former == u"T") return Text(between);
  const Text weekday = weekdayLike(former, date);
  if (weekday.empty() || std::any_of(end, between.end(), foundation::isAlphanumeric))
    return std::nullopt;
  return Text(between.begin(), word) + weekday + Text(end, between.end());
}

// Nothing where words stand beside the parts that another date may not have.
std::optional<Text> withDate(TextView text, const std::vector<DatePart>& parts,
                             local_seconds date) {
  Text result;
  std::size_t done = 0;
  // Copies from the end of the last part to the start of the next one, so the parts must come in
  // the order of the text.
  const auto copyUpTo = [&](std::size_t end) {
    const std::optional<Text> between = withWeekday(text.substr(done, end - done), date);
    result += between.value_or(Text());
    return between.has_value();
  };
  const bool hasHalves = std::ranges::count(parts, Unit::hourOfTwelve, &DatePart::unit) > 0;
  for (const DatePart& part : parts) {
    if (!copyUpTo(part.start)) return std::nullopt;
    done = part.start + part.length;
    const int value = valueOf(part.unit, date);
    if (isNumber(text, part)) {
      // The hour 0 gives 11 % 12 + 1 = 12, 12 gives 23 % 12 + 1 = 12, and 13 gives 24 % 12 + 1 =
      // 1.
      const bool isOfTwelve = part.unit == Unit::hour && hasHalves;
      result += digitsLike(parts, part, isOfTwelve ? (value + 11) % 12 + 1 : value);
    } else if (part.unit == Unit::month) {
      result += monthLike(text.substr(part.start, part.length), value);
    } else {
      // The first letter is exchanged in its own case and the rest is copied, so "p.m." can turn
      // into "a.m." and "PM" into "AM".
      const bool isSmall = text[part.start] >= u'a';
      const bool isMorning = valueOf(Unit::hour, date) < 12;
      result += isMorning ? (isSmall ? u'a' : u'A') : (isSmall ? u'p' : u'P');
      result += text.substr(part.start + 1, part.length - 1);
    }
  }
  return copyUpTo(text.size()) ? std::optional(std::move(result)) : std::nullopt;
}

// Nothing where the format would not tell the date whole, or has words.
std::optional<Text> textInFormatOfField(local_seconds date, TextView format,
                                        const DateReader& reader) {
  Text own(formatOfDates(format));
  local_seconds shown = date;
  if (const std::size_t mark = own.find(kEndOfPeriod); mark != own.npos) {
    own.erase(mark, kEndOfPeriod.size());
    // Midnight of 25 December 2027 under "YYYY-MM-DD hh:mm/e" becomes "2027-12-24 24:00". Since a
    // whole day is taken off, the minutes are still 00.
    if (date == std::chrono::floor<days>(date)) {
      own = withHour24(own);
      shown -= days(1);
    }
  }
  const Text text = own.find(u'T') == own.npos ? textIn(own, shown) : Text();
  // Whatever the format leaves out shows here: a text without a time of day can't give 08:30 back,
  // so the caller has to try another format.
  return reader.read(text) == date ? std::optional(text) : std::nullopt;
}

}  // namespace

TextView formatOfDates(TextView ofField) { return ofField.empty() ? kDefaultDateFormat : ofField; }

std::optional<Text> explainFormatOfField(TextView format) {
  if (format.empty()) return std::nullopt;
  using enum KlBATool::KlBACheckDateFormatEnum;
  if (std::optional<Text> reason = KlBATool::explainDateFormat(format, anyPart)) return reason;

  // It is midnight, so that a format without a time can pass, and 24 can't be taken for a month.
  constexpr local_seconds kDay = std::chrono::local_days(std::chrono::year(2027) / 12 / 24);
  const DateReader reader = readerOfFieldDates(format, DateReader::kUsualFirstYear);
  const bool hasWords = format.find(u'T') != format.npos;
  // textInFormatOfField doesn't fill in a format with a "T", so for such a one it is enough that
  // it names the whole date.
  const bool serves =
      reader.form().namesWholeDate() && (hasWords || textInFormatOfField(kDay, format, reader));
  return serves ? std::nullopt
                : std::optional<Text>(
                      u"Dates that are written so can't be read again: that takes DD, MM or MMM, "
                      u"and YY or YYYY.");
}

DateReader readerOfFieldDates(TextView format, int firstYear) {
  return DateReader(formatOfDates(format), firstYear);
}

Text writeFieldDate(local_seconds date, TextView format, const DateReader& reader) {
  std::optional<Text> text = textInFormatOfField(date, format, reader);
  if (!text) text = textInFormatOfField(date, kCommonFormat, reader);
  // With the day before the month, as "YYYY-DD-MM" has them.
  if (!text) text = textInFormatOfField(date, Text(formatOfDates(format)) + u" hh:mm:ss", reader);
  // The last resort isn't read back, so the caller gets a text even when each attempt above has
  // failed.
  return text.value_or(textIn(kCommonFormat, date));
}

Text writeDateLike(TextView other, local_seconds date, const DateReader& reader) {
  const std::optional<std::vector<DatePart>> parts = reader.form().partsOf(other);
  if (!parts) return {};
  const TextView whole = withoutFraction(other);
  Text fraction(other.substr(whole.size()));
  // The new date has whole seconds, so ".250" turns into ".000" and keeps its width.
  std::ranges::replace_if(fraction, foundation::isDigit, u'0');
  const bool hasTime = std::ranges::count(*parts, Unit::hour, &DatePart::unit) > 0;
  // A time is added when the date needs one: for 08:30 on 7 March, the example "5 Mar 2027" first
  // gives "7 Mar 2027", which lacks the time, and then "7 Mar 2027 08:30".
  for (const TextView time : {u"", u" hh:mm", u" hh:mm:ss"}) {
    // An end may be written as the day before.
    for (const local_seconds shown : {date, date - days(1)}) {
      const std::optional<Text> day = withDate(whole, *parts, shown);
      if (!day) return {};
      Text text = *day + (time.empty() ? Text() : textIn(time, shown));
      if (reader.read(text) == date) return text + fraction;
    }
    // withDate has already replaced the time that the example has, and a second one must not
    // follow it.
    if (hasTime) break;
  }
  return {};
}

}  // namespace app

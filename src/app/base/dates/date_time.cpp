/*
 * Converts between texts and the fields of a std::tm, led by a format in which runs of letters
 * stand for components and other signs for themselves. One table, kComponents, ties the letters to
 * a field and a presence flag and serves both directions. Parsing resets the state, walks format
 * and text side by side, completes short years by baseYear_ and then checks the ranges. The fields
 * keep the counting of std::tm, months from 0 and years from 1900, so each way in or out has to
 * convert.
 */
#include "app/base/dates/date_time.h"

#include <algorithm>
#include <array>

#include "app/base/texts/resource_text.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Presence = KlBADateTime::Presence;

constexpr int kMonthNames = 17021;  // three letters each, in one text
constexpr int kNameLength = 3;

TextView monthName(int month) {
  if (month < 0 || month > 11) return {};
  return loadString(kMonthNames).substr(month * kNameLength, kNameLength);
}

int monthOfName(TextView name) {
  for (int month = 0; month < 12; ++month) {
    if (equalIgnoringCase(name, monthName(month))) return month;
  }
  return -1;
}

// A component of the date: its letters, its flag and its field.
struct Component {
  // Any one of these letters names the component, and case matters: "M" is the month, "m" the
  // minute.
  TextView letters;
  bool Presence::*present;
  int std::tm::*field;
};

constexpr Component kDay{u"DT", &Presence::day, &std::tm::tm_mday};
constexpr Component kMonth{u"M", &Presence::month, &std::tm::tm_mon};
constexpr Component kYear{u"YJ", &Presence::year, &std::tm::tm_year};
constexpr std::array kComponents = {
    kDay,
    kMonth,
    kYear,
    Component{u"Hh", &Presence::hour, &std::tm::tm_hour},
    Component{u"mN", &Presence::minute, &std::tm::tm_min},
    Component{u"s", &Presence::second, &std::tm::tm_sec},
};

const Component* componentOf(char16_t letter) {
  const auto* found = std::find_if(kComponents.begin(), kComponents.end(), [letter](const auto& c) {
    return c.letters.find(letter) != TextView::npos;
  });
  return found == kComponents.end() ? nullptr : found;
}

// The format must not be empty. If it is a single run to its end, the search gives npos, which the
// minimum turns into the size.
std::size_t runLength(TextView format) {
  return std::min(format.find_first_not_of(format.front()), format.size());
}

struct Reading {
  int value = 0;
  bool found = false;  // anything at all
  DateError error = DateError::none;
};

// Takes the number or month name at the start of the text; a month counts from 1. A fixed width is
// that of the run of letters: the next component follows without a separator.
Reading takeValue(TextView& text, char16_t letter, std::size_t width, bool fixed) {
  // "MMM" directly before another component takes no digits, just a name.
  const bool nameOnly = letter == u'M' && width == kNameLength && fixed;
  const std::size_t most = nameOnly ? 0 : fixed ? width : text.size();
  std::size_t digits = 0;
  int value = 0;
  while (digits < std::min(most, text.size()) && isDigit(text[digits])) {
    // The cap keeps a long row of digits from overflowing. It lies above 32767, so such a number
    // is still refused below.
    value = std::min(value * 10 + (text[digits++] - u'0'), 100'000);
  }
  if (digits > 0 && value <= 32767) {
    text.remove_prefix(digits);
    return {value, true};
  }
  if (letter == u'M' && (width == kNameLength || !fixed)) {
    // Three letters are compared and taken, even if they name no month. An unknown name gives 0
    // here, which the caller stores as -1.
    const int month = monthOfName(text.substr(0, kNameLength));
    text.remove_prefix(std::min<std::size_t>(kNameLength, text.size()));
    return {month + 1, month >= 0, month < 0 ? DateError::monthName : DateError::none};
  }
  text.remove_prefix(digits);
  // No digits at all are no error here: the value is 0 and `found` is false, which readComponents
  // notes for years.
  return {0, false, digits > 0 ? DateError::syntax : DateError::none};
}

Text padded(int number, std::size_t width) {
  const Text digits = toText(std::max(number, 0));
  // The minimum keeps the unsigned difference from wrapping; a number longer than the width is
  // written in full.
  return Text(width - std::min(width, digits.size()), u'0') + digits;
}

// A run of letters with the value of its component in its place.
Text fieldText(const std::tm& fields, const Component& component, std::size_t width) {
  const int value = fields.*component.field;
  if (component.present == &Presence::month) {
    return width == kNameLength ? Text(monthName(value)) : padded(value + 1, width);
  }
  if (component.present == &Presence::year) {
    // 2027 is stored as 127 and written as "2027" for "YYYY" and "27" for "YY"; other widths write
    // the stored number.
    return padded(width == 4 ? value + 1900 : width == 2 ? (value + 1900) % 100 : value, width);
  }
  return padded(value, width);
}

Text localeText(char16_t code, const std::tm& fields, locale_t locale) {
  const char* pattern = code == u'L' ? "%A, %d %B %Y" : code == u'S' ? "%x" : "%X";
  std::array<char, 256> buffer;
  // The size is 0 when the result doesn't fit the buffer, and the text is then empty. "%A" reads
  // tm_wday, which therefore has to be set before.
  const std::size_t size = ::strftime_l(buffer.data(), buffer.size(), pattern, &fields, locale);
  return fromUtf8({buffer.data(), size});
}

// Nothing when the fields are no date of the calendar.
std::optional<std::chrono::local_days> dayOf(const std::tm& fields) {
  using namespace std::chrono;
  // Comes before the casts, since a negative field would turn into a large unsigned number. What
  // is left for date.ok() are days such as 31 April.
  if (fields.tm_mon < 0 || fields.tm_mon > 11 || fields.tm_mday < 1 || fields.tm_mday > 31) {
    return std::nullopt;
  }
  const year_month_day date = year(fields.tm_year + 1900) /
                              month(static_cast<unsigned>(fields.tm_mon + 1)) /
                              day(static_cast<unsigned>(fields.tm_mday));
  if (!date.ok()) return std::nullopt;
  return local_days(date);
}

// The present time, rounded down to whole steps.
Text nowText(TextView format, std::chrono::seconds step) {
  KlBADateTime now;
  now.setToNow();
  if (const auto time = now.getLocalTime()) {
    // Counted in local time, so a step of 24 hours leads back to the local midnight.
    now.setLocalTime(*time - time->time_since_epoch() % step);
  }
  Text text;
  now.formatDateString(text, format);
  return text;
}

}  // namespace

// baseYear_ has to be set before the parsing, which completes years by it. The error is dropped
// here.
KlBADateTime::KlBADateTime(TextView text, TextView format, int baseYear) : baseYear_(baseYear) {
  parseDateString(text, format);
}

DateError KlBADateTime::parseDateString(TextView text, TextView format) {
  fields_ = {};
  presence_ = {};
  yearGuessed_ = false;
  if (const DateError error = readComponents(text, format); error != DateError::none) return error;

  if (!presence_.day) {
    if (presence_.month || presence_.year) return DateError::dayMissing;
    // A text with a time alone gets 30 December 1899 as its day.
    fields_.tm_mday = 30;
    fields_.tm_mon = 11;
    fields_.tm_year = -1;
  } else if (!presence_.month) {
    return DateError::monthMissing;
  } else if (!presence_.year) {
    return DateError::yearMissing;
  }
  if (const auto day = dayOf(fields_)) {
    fields_.tm_wday = static_cast<int>(std::chrono::weekday(*day).c_encoding());
  }
  // `format` is still whole here, as readComponents shortens its own copy. What is left of the
  // text is accepted if it begins with the last sign of the format.
  if (!text.empty() && !format.ends_with(text.front())) return DateError::textLeft;
  return validateFields();
}

// Walks format and text together until one of them ends; `text` is then what is left.
DateError KlBADateTime::readComponents(TextView& text, TextView format) {
  while (!text.empty() && !format.empty()) {
    const char16_t letter = format.front();
    const Component* component = componentOf(letter);
    if (!component) {
      if (text.front() != letter) return DateError::syntax;
      text.remove_prefix(1);
      format.remove_prefix(1);
      continue;
    }
    if (presence_.*component->present) return DateError::componentTwice;

    const std::size_t width = runLength(format);
    format.remove_prefix(width);
    // In "DDMMYYYY" the day and the month are fixed, so "24122027" is cut after two digits each;
    // the year ends the format and takes all the digits that follow.
    const bool fixed = !format.empty() && componentOf(format.front());
    text = trimLeft(text);
    const Reading reading = takeValue(text, letter, width, fixed);
    // A space that the format has next must stay in the text, to be matched as a sign in the next
    // round.
    if (!format.starts_with(u' ')) text = trimLeft(text);

    presence_.*component->present = true;
    int& field = fields_.*component->field;
    field = reading.value;
    if (component->present == &Presence::month) --field;
    if (component->present == &Presence::year) {
      field = completeYear(reading.value) - 1900;
      yearGuessed_ = !reading.found;
    }
    if (reading.error != DateError::none) return reading.error;
  }
  return DateError::none;
}

int KlBADateTime::completeYear(int year) const {
  if (year > 99) return year;
  // The window starts at baseYear_ itself: with 2010, 27 gives 2010 + 17 = 2027, and 5 gives 2010
  // + 95 = 2105.
  if (baseYear_ >= 2000) return baseYear_ + (year - baseYear_ % 100 + 100) % 100;
  // With 1950, 49 becomes 2049 and 50 becomes 1950. With a negative baseYear_, 35 becomes 2035 and
  // 36 becomes 1936, which validateFields refuses as too old.
  const int firstOfLastCentury = baseYear_ < 0 ? 36 : baseYear_ % 100;
  return (year < firstOfLastCentury ? 2000 : 1900) + year;
}

DateError KlBADateTime::validateFields() const {
  const int year = fields_.tm_year + 1900;
  if (baseYear_ < 0 && year < 1970) return DateError::tooOld;
  if (baseYear_ < 0 && year > 2035) return DateError::tooNew;
  // Has to come before dayOf, which refuses a wrong month too and would have it reported as a
  // wrong day.
  if (fields_.tm_mon < 0 || fields_.tm_mon > 11) return DateError::month;
  if (!dayOf(fields_)) return DateError::day;
  if (fields_.tm_hour < 0 || fields_.tm_hour > 23) return DateError::hour;
  if (fields_.tm_min < 0 || fields_.tm_min > 59) return DateError::minute;
  if (fields_.tm_sec < 0 || fields_.tm_sec > 59) return DateError::second;
  return DateError::none;
}

// Builds the result apart and assigns it last, so `format` may be a view into `text`. Answers
// whether day, month and year were each written by their own letters; a locale code such as "TS"
// doesn't count.
bool KlBADateTime::formatDateString(Text& text, TextView format, locale_t locale) const {
  Text result;
  Presence written;
  while (!format.empty()) {
    const char16_t letter = format.front();
    const char16_t next = format.size() > 1 ? format[1] : u'\0';
    const Component* component = componentOf(letter);
    std::size_t length = 1;
    if (letter == u'\\') {
      length = 2;
      result += format.substr(1, 1);
    } else if (letter == u'T') {
      length = 2;
      const bool ofLocale = next == u'L' || next == u'S' || next == u'T';
      result += ofLocale ? localeText(next, fields_, locale) : Text(format.substr(0, 2));
    } else if (!component || written.*component->present) {
      // A component is written once. Its letters are copied when they come again: "DD DD" gives
      // "24 DD".
      result += letter;
    } else {
      length = runLength(format);
      written.*component->present = true;
      result += fieldText(fields_, *component, length);
    }
    format.remove_prefix(std::min(length, format.size()));
  }
  text = std::move(result);
  return written.year && written.month && written.day;
}

void KlBADateTime::setToNow(std::chrono::seconds offset) {
  const std::time_t time = std::time(nullptr) + offset.count();
  ::localtime_r(&time, &fields_);
}

void KlBADateTime::setLocalTime(std::chrono::local_seconds time) {
  using namespace std::chrono;
  // Rounds down, also before 1970, so that the time of day isn't negative.
  const local_days day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(time - day);
  fields_ = {};
  fields_.tm_sec = static_cast<int>(clock.seconds().count());
  fields_.tm_min = static_cast<int>(clock.minutes().count());
  fields_.tm_hour = static_cast<int>(clock.hours().count());
  fields_.tm_mday = static_cast<int>(static_cast<unsigned>(date.day()));
  fields_.tm_mon = static_cast<int>(static_cast<unsigned>(date.month())) - 1;
  fields_.tm_year = static_cast<int>(date.year()) - 1900;
  fields_.tm_wday = static_cast<int>(weekday(day).c_encoding());
  // Has to stay behind the year, month and day, which getDayOfYear reads.
  fields_.tm_yday = getDayOfYear() - 1;
}

std::optional<std::chrono::local_seconds> KlBADateTime::getLocalTime() const {
  using namespace std::chrono;
  const auto day = dayOf(fields_);
  if (!day) return std::nullopt;
  // The time of day isn't checked: an hour of 25 would run into the next day.
  return *day + hours(fields_.tm_hour) + minutes(fields_.tm_min) + seconds(fields_.tm_sec);
}

void KlBADateTime::addYears(int years) {
  fields_.tm_year += years;
  // Looks at the new year: 29 February 2028 and one year make 28 February 2029.
  if (fields_.tm_mon == 1 && fields_.tm_mday == 29 && !isLeapYear()) fields_.tm_mday = 28;
}

int KlBADateTime::getDayOfYear() const {
  using namespace std::chrono;
  const auto day = dayOf(fields_);
  if (!day) return 0;
  return static_cast<int>((*day - local_days(year(fields_.tm_year + 1900) / January / 1)).count()) +
         1;
}

bool KlBADateTime::isLeapYear() const {
  return std::chrono::year(fields_.tm_year + 1900).is_leap();
}

bool KlBADateTime::convertDateString(Text& result, TextView outputFormat, TextView text,
                                     TextView inputFormat) {
  if (outputFormat.empty() || text.empty()) {
    result = text;
    return true;
  }
  KlBADateTime date;
  // The error isn't looked at. What counts is whether the components that inputFormat names were
  // reached, a year was found, and day and month lie in their ranges.
  date.parseDateString(text, inputFormat);
  const auto lacks = [&](const Component& component) {
    return inputFormat.find_first_of(component.letters) != TextView::npos &&
           !(date.presence_.*component.present);
  };
  const std::tm& fields = date.fields_;
  if (date.yearGuessed_ || lacks(kDay) || lacks(kMonth) || lacks(kYear) || fields.tm_mday < 1 ||
      fields.tm_mday > 31 || fields.tm_mon < 0 || fields.tm_mon > 11) {
    result.clear();
    return false;
  }
  // The result is filled even if this is false because outputFormat leaves out a part of the date.
  return date.formatDateString(result, outputFormat);
}

Text KlBADateTime::getTimenowString(TextView format) { return nowText(format, 1s); }
Text KlBADateTime::getDatenowString(TextView format) { return nowText(format, 24h); }

}  // namespace app

/*
 * Reads integers, amounts, doubles, dates and quoted strings from the front of a text view, and
 * turns amounts, doubles and dates back into texts. A reader shortens the caller's view, so calls
 * can follow one another along a condition. takeInteger and takeDouble leave the view as it was
 * when they find no number. Dates pass through readDate, which accepts one only if it parses and
 * has a day.
 */
#include "app/filters/literals.h"

#include <langinfo.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "app/base/dates/date_time.h"
#include "app/settings/tools.h"

namespace app {
namespace {

constexpr TextView kCompactDateFormat = u"DDMMYY";

// Far beyond any amount, and far from overflowing.
constexpr std::int64_t kMostHundredths = 100'000'000'000'000'000;

std::size_t countLeadingDigits(TextView text) {
  return std::ranges::find_if_not(text, isDigit) - text.begin();
}

bool takeOneOf(TextView& text, TextView characters) {
  if (text.empty() || characters.find(text.front()) == TextView::npos) return false;
  text.remove_prefix(1);
  return true;
}

std::optional<std::chrono::local_seconds> readDate(TextView text, TextView format, int baseYear) {
  KlBADateTime date(baseYear);
  if (date.parseDateString(text, format) != DateError::none || !date.presence().day) return {};
  return date.getLocalTime();
}

}  // namespace

Text takeQuotedString(TextView& text) {
  Text plain;
  while (!text.empty() && !takeOneOf(text, u"\"")) {
    // A backslash is an escape only before another backslash or a quote; otherwise it stays in the
    // result. The escaped character is added untested, so a\"b" gives a"b. Without a closing quote
    // the whole rest is taken.
    if (text.starts_with(u"\\\\") || text.starts_with(u"\\\"")) text.remove_prefix(1);
    plain += text.front();
    text.remove_prefix(1);
  }
  return plain;
}

std::size_t findOutsideQuotes(TextView text, TextView characters) {
  bool quoted = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == u'"') {
      quoted = !quoted;
    } else if (quoted) {
      // Skips the escaped character, so that \" inside a string doesn't switch `quoted` off.
      if (text[i] == u'\\') ++i;
    } else if (characters.find(text[i]) != TextView::npos) {
      return i;
    }
  }
  return text.size();
}

std::int32_t takeInteger(TextView& text) {
  TextView rest = trimLeft(text);
  takeOneOf(rest, u"+-");
  const std::size_t digits = countLeadingDigits(rest);
  if (digits == 0) return 0;
  return toInt(std::exchange(text, rest.substr(digits)));
}

FixedPoint takeFixedPoint(TextView& text) {
  const std::size_t start = text.find_first_of(u"0123456789-.,");
  if (start == TextView::npos) return {};
  text.remove_prefix(start);

  const bool negative = takeOneOf(text, u"-");
  const auto takeDigit = [&] {
    const int digit = text.front() - u'0';
    text.remove_prefix(1);
    return digit;
  };
  const auto hasDigit = [&] { return !text.empty() && isDigit(text.front()); };

  // Counted in hundredths from the start: "12,5" goes 100, 1200, 1250. The limit is applied at
  // each digit, so the next multiplication by ten stays within 64 bits.
  std::int64_t hundredths = 0;
  while (hasDigit()) hundredths = std::min(hundredths * 10 + takeDigit() * 100, kMostHundredths);
  if (takeOneOf(text, u".,")) {
    if (hasDigit()) hundredths += takeDigit() * 10;
    if (hasDigit()) hundredths += takeDigit();
  }
  return {negative ? -hundredths : hundredths};
}

double takeDouble(TextView& text) {
  TextView rest = trimLeft(text);
  takeOneOf(rest, u"+");
  const char16_t localPoint = *nl_langinfo_l(RADIXCHAR, processLocale());
  // A copy for from_chars, which knows only the point and takes no plus sign. It has one char for
  // each unit of `rest`, so the length read fits both. Narrowing a unit beyond "z" could make a
  // digit of it: U+0131 would become "1".
  std::string number;
  for (const char16_t unit : rest) {
    if (unit > u'z') break;
    number += unit == localPoint ? '.' : static_cast<char>(unit);
  }
  double value = 0;
  const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
  if (error != std::errc::invalid_argument) text = rest.substr(end - number.data());
  return value;
}

FixedPoint roundToFixedPoint(double number) {
  constexpr auto kMost = static_cast<double>(kMostHundredths);
  // Clamped before rounding, as llround has no defined result for NaN or a number out of range.
  // Halves go away from zero: 0.125 gives 13.
  return {std::isnan(number) ? 0 : std::llround(std::clamp(number * 100, -kMost, kMost))};
}

Text fixedPointText(FixedPoint number) {
  const std::int64_t amount = std::abs(number.hundredths);
  // The sign is written apart, since -5 / 100 is 0 and would lose it. Adding 100 keeps the leading
  // zero of the decimals: -5 gives "-0.05".
  return (number.hundredths < 0 ? u"-" : u"") + toText(amount / 100) + u'.' +
         toText(100 + amount % 100).substr(1);
}

Text exactDoubleText(double number) {
  const Text usual = toText(number, 6);
  // Reads the text back to see whether six decimals lose anything. 1e-7 would come back as 0, so
  // it takes the shortest form instead.
  if (TextView rest = usual; takeDouble(rest) == number) return usual;
  char shortest[32];
  return Text(shortest, std::to_chars(std::begin(shortest), std::end(shortest), number).ptr);
}

std::optional<TextView> takeDateMask(TextView& text) {
  const std::size_t end = text.find_first_of(u"$&|\"");
  if (!text.starts_with(u'^') || end == TextView::npos || text[end] != u'$') return {};
  return std::exchange(text, text.substr(end + 1)).substr(1, end - 1);
}

FilterDate takeDate(TextView& text, int baseYear) {
  const auto take = [&](std::size_t length) {
    length = std::min(length, text.size());
    return std::exchange(text, text.substr(length)).substr(0, length);
  };
  // Exactly six digits in front make the compact form: "010224" has six, "01.02.2024" only two. A
  // mask behind it is taken but not used; the minute mask applies.
  if (countLeadingDigits(text) == kCompactDateFormat.size()) {
    const TextView digits = take(kCompactDateFormat.size());
    takeDateMask(text);
    return {readDate(digits, kCompactDateFormat, baseYear), Text(kMinuteMask)};
  }
  const std::size_t caret = text.find(u'^');
  const TextView date = take(caret == TextView::npos ? kDefaultDateFormat.size() : caret);
  return {convertDateStringToDate(date, baseYear), Text(takeDateMask(text).value_or(kDayMask))};
}

std::optional<std::chrono::local_seconds> convertDateStringToDate(TextView text, int baseYear) {
  return readDate(text, kDefaultDateFormat, baseYear);
}

Text convertDateToDateString(std::optional<std::chrono::local_seconds> time) {
  Text text;
  if (!time) return text;
  KlBADateTime date;
  date.setLocalTime(*time);
  date.formatDateString(text, kDefaultDateFormat);
  return text;
}

}  // namespace app

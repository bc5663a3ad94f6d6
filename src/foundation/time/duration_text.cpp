/*
 * Reads a whole number of time units from a text that a person typed, with an optional English or
 * German word for the unit. readDuration splits the trimmed text behind its number, checks the
 * word against kWords, drops decimals that are zero and converts the rest. Whatever does not fit
 * completely gives no value.
 */
#include "foundation/time/duration_text.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "foundation/core/characters.h"
#include "foundation/core/code_page.h"

namespace foundation {
namespace {

// The words must be in lower case, because only the text is lowered for the comparison. A unit
// without words here accepts just the bare number.
constexpr struct {
  TimeUnit unit;
  std::u16string_view word;
} kWords[] = {
    {TimeUnit::day, u"d"},          {TimeUnit::day, u"day"},       {TimeUnit::day, u"days"},
    {TimeUnit::day, u"t"},          {TimeUnit::day, u"tag"},       {TimeUnit::day, u"tage"},
    {TimeUnit::hour, u"h"},         {TimeUnit::hour, u"hour"},     {TimeUnit::hour, u"hours"},
    {TimeUnit::hour, u"std"},       {TimeUnit::hour, u"stunde"},   {TimeUnit::hour, u"stunden"},
    {TimeUnit::minute, u"min"},     {TimeUnit::minute, u"minute"}, {TimeUnit::minute, u"minutes"},
    {TimeUnit::minute, u"minuten"},
};

std::u16string_view trimmed(std::u16string_view text) {
  constexpr std::u16string_view kBlanks = u" \t\u00A0";
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  // If nothing is left, find_last_not_of gives npos, and adding 1 wraps it to 0, so the result is
  // empty.
  return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

bool isWordFor(TimeUnit unit, std::u16string_view word) {
  return word.empty() || std::ranges::any_of(kWords, [&](const auto& known) {
           return known.unit == unit &&
                  std::ranges::equal(known.word, word, {}, {}, &foundation::toLower);
         });
}

}  // namespace

std::u16string_view withoutZeroDecimals(std::u16string_view number) {
  const std::size_t point = number.find_first_of(u".,");
  if (point == number.npos || point == 0 || !isDigit(number[point - 1])) return number;
  const std::size_t decimals = number.size() - point - 1;
  const bool areZeros = number.find_first_not_of(u'0', point + 1) == number.npos;
  // Three zeros may be the end of a thousand, and a bare point has no decimals to drop, so both
  // stay. The sign of "-5.0" is kept and gives "-5".
  return areZeros && decimals != 0 && decimals != 3 ? number.substr(0, point) : number;
}

std::optional<std::int32_t> readDuration(std::u16string_view text, TimeUnit unit) {
  text = trimmed(text);
  const std::size_t end = std::min(text.find_first_not_of(u"+-0123456789.,"), text.size());
  // The word is checked first: "5,00 Days" splits into "5,00" and "Days", which fits for days
  // only.
  if (!isWordFor(unit, trimmed(text.substr(end)))) return std::nullopt;
  // from_chars does not accept a leading plus, so it is cut off here.
  const std::string number = toUtf8(
      withoutZeroDecimals(text.substr(text.starts_with(u'+'), end - text.starts_with(u'+'))));
  std::int32_t duration = 0;
  const char* const last = number.data() + number.size();
  const auto [stop, error] = std::from_chars(number.data(), last, duration);
  // Both tests are needed. "9.5" stops at the point without an error, while an empty number or one
  // too large for 32 bits can reach the end and is told by the error alone.
  return stop == last && error == std::errc() ? std::optional(duration) : std::nullopt;
}

}  // namespace foundation

/*
 * Trims, compares, converts and searches UTF-16 texts. Trimming and taking lines return views into
 * the caller's text, which must outlive them, while functions that change units build a new text.
 * Equality and hash without case share one folding, and numbers are written through small ASCII
 * buffers.
 */
#include "app/base/texts/text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>

#include "foundation/core/characters.h"

namespace app {
namespace {

// Widens each char by itself, which is right for ASCII only.
Text fromAscii(const char* begin, const char* end) { return Text(begin, end); }

}  // namespace

TextView trimLeft(TextView text) {
  const auto first = std::find_if_not(text.begin(), text.end(), isSpace);
  return text.substr(static_cast<std::size_t>(first - text.begin()));
}

TextView trimRight(TextView text) {
  while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
  return text;
}

TextView trim(TextView text) { return trimLeft(trimRight(text)); }

TextView firstLine(TextView text) { return text.substr(0, text.find_first_of(u"\r\n")); }

TextView takeLine(TextView& text) {
  const TextView line = firstLine(text);
  text.remove_prefix(line.size());
  // CR and LF together are one end, so "a\r\nb" leaves "b" without an empty line before it. An
  // empty line and an empty text both give an empty view: look at `text` to know whether more
  // follows.
  text.remove_prefix(text.starts_with(u"\r\n") ? 2 : text.empty() ? 0 : 1);
  return line;
}

char16_t foldCase(char16_t unit) {
  if (unit >= 0x80) return foundation::toUpper(unit);
  return unit >= u'a' && unit <= u'z' ? unit - (u'a' - u'A') : unit;
}

Text inCapitals(TextView text) {
  Text capitals(text);
  for (char16_t& unit : capitals) unit = foundation::toUpper(unit);
  return capitals;
}

bool equalIgnoringCase(TextView a, TextView b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char16_t x, char16_t y) { return x == y || foldCase(x) == foldCase(y); });
}

std::size_t IgnoringCase::operator()(TextView text) const {
  std::uint64_t hash = 0xcbf29ce484222325;  // FNV-1a
  // Must fold as equalIgnoringCase does, since equal keys need equal hashes. The product wraps
  // around at 64 bits, as FNV-1a expects.
  for (const char16_t unit : text) hash = (hash ^ foldCase(unit)) * 0x100000001b3;
  return hash;
}

int toInt(TextView text) {
  text = trimLeft(text);
  const bool negative = text.starts_with(u'-');
  if (negative || text.starts_with(u'+')) text.remove_prefix(1);
  std::int64_t value = 0;
  for (std::size_t i = 0; i < text.size() && isDigit(text[i]); ++i) {
    // Held at 2147483648 in each step, so long input can't overflow. That is one above the largest
    // int, which lets "-2147483648" come out whole; without the minus it is cut to 2147483647
    // below.
    value = std::min<std::int64_t>(value * 10 + (text[i] - u'0'),
                                   std::int64_t{std::numeric_limits<int>::max()} + 1);
  }
  if (negative) value = -value;
  return static_cast<int>(std::min<std::int64_t>(value, std::numeric_limits<int>::max()));
}

double toDouble(TextView text) {
  const std::string number = toUtf8(trimLeft(text));
  double value = 0;
  // from_chars accepts no plus sign, so it is stepped over. On failure `value` stays 0.
  std::from_chars(number.data() + number.starts_with('+'), number.data() + number.size(), value);
  return value;
}

Text toText(std::int64_t number) {
  std::array<char, 24> digits;
  const auto [end, _] = std::to_chars(digits.data(), digits.data() + digits.size(), number);
  return fromAscii(digits.data(), end);
}

Text toText(double number, int decimals) {
  // The largest double has 309 digits before the point.
  std::array<char, 512> digits;
  // A sign, 309 digits, a point and at most 100 decimals take 411 places, so the buffer is large
  // enough.
  const auto [end, _] = std::to_chars(digits.data(), digits.data() + digits.size(), number,
                                      std::chars_format::fixed, std::min(decimals, 100));
  return fromAscii(digits.data(), end);
}

Text replaceAll(TextView text, TextView word, TextView replacement) {
  Text result;
  // An empty word would be found at 0 without end. With "aa" replaced by "a", "aaa" gives "aa":
  // the search goes on behind the match.
  while (!word.empty()) {
    const std::size_t found = text.find(word);
    if (found == TextView::npos) break;
    result.append(text.substr(0, found)).append(replacement);
    text.remove_prefix(found + word.size());
  }
  return result.append(text);
}

}  // namespace app

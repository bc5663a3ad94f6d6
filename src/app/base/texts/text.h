#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/core/code_page.h"

namespace app {

// The text of the application: positions and lengths count UTF-16 units.
using Text = std::u16string;
using TextView = std::u16string_view;

using foundation::fromUtf8;
using foundation::toUtf8;

constexpr bool isDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }
constexpr bool isSpace(char16_t unit) { return unit == u' ' || (unit >= u'\t' && unit <= u'\r'); }

TextView trimLeft(TextView text);
TextView trimRight(TextView text);
TextView trim(TextView text);

// The first line of a text, without its end: LF, CR or both. `takeLine` leaves what stands below.
TextView firstLine(TextView text);
TextView takeLine(TextView& text);

// Ignoring case means unit by unit, whatever the locale.
char16_t foldCase(char16_t unit);
Text inCapitals(TextView text);
bool equalIgnoringCase(TextView a, TextView b);

// Hash and equality for the keys of an unordered map.
struct IgnoringCase {
  using is_transparent = void;
  std::size_t operator()(TextView text) const;
  bool operator()(TextView a, TextView b) const { return equalIgnoringCase(a, b); }
};

// The whole number at the start of a text, behind blanks and a sign. 0 when there is none, the
// nearest limit when it is too large.
int toInt(TextView text);
// The same for a decimal number with a point; 0 also when it is out of range.
double toDouble(TextView text);

Text toText(std::int64_t number);
Text toText(double number, int decimals);

// In one pass: a replacement is not searched again. An empty word changes nothing.
Text replaceAll(TextView text, TextView word, TextView replacement);

}  // namespace app

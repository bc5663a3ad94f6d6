#pragma once

namespace foundation {

// Single UTF-16 units, by the rules of Unicode whatever the locale of the process.
char16_t toUpper(char16_t unit);
char16_t toLower(char16_t unit);
bool isAlphanumeric(char16_t unit);

constexpr bool isDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }
inline bool isLetter(char16_t unit) { return isAlphanumeric(unit) && !isDigit(unit); }
constexpr bool isHighSurrogate(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool isLowSurrogate(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

}  // namespace foundation

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/time/names.h"
#include "foundation/time/user_locale.h"

namespace foundation {

// What a run of letters in a date format stands for.
enum class DateField : std::int8_t {
  year = 0,          // Y
  quarter = 1,       // Q
  month = 2,         // M
  week = 3,          // W
  day = 4,           // D: of the month or of the week
  hour = 5,          // h
  hourOfTwelve = 6,  // H
  minute = 7,        // m or N
  second = 9,        // s
  sign = 10,         // X, for derived formats
  minus = 11,        // x, for derived formats
  longDate = 13,     // TL
  counter0 = 15,     // "C" and a digit, up to 24, for derived formats
};

struct DateToken {
  DateField field;
  bool isPrefixed;  // "TM" in place of "MM"; also all of TL and C
  std::size_t position;
  std::size_t length;
};

// A date format taken apart.
struct DateTemplate {
  std::u16string text;  // as a text would look, with the letters in place of the fields
  std::vector<DateToken> tokens;
  bool endOfPeriod = false;

  // The last token without prefix; null when the field does not occur.
  const DateToken* find(DateField field) const;
};

// The patterns that "TS", "TT" and "TL" stand for, in the letters of operating systems:
// "dd.MM.yyyy".
struct DatePatterns {
  std::u16string shortDate;
  std::u16string time;
  std::u16string longDate = u"dddd, MMMM d, yyyy";

  // The dates are those of the user's locale; in the plain one they follow the language.
  static DatePatterns usualIn(Language language, locale_t locale = userLocale());
};

DateTemplate parseDateTemplate(std::u16string_view format, const DatePatterns& patterns);

}  // namespace foundation

#pragma once

#include <optional>

#include "app/base/texts/text.h"

namespace app {

// The form of date texts within the application, and that of the engine's client between calls.
inline constexpr TextView kDefaultDateFormat = u"DD.MM.YYYY;hh:mm:ss;";

}  // namespace app

// Formats of dates as users type them, such as "DD.MM.YYYY hh:mm".
namespace app::KlBATool {

// What a format must name, and which "T" codes it may hold: those of a locale's dates ("TS", "TL"),
// or those that name a part of a date in words ("TW", "TM").
enum class KlBACheckDateFormatEnum {
  wholeDate = 0,
  wholeDateInWords = 1,
  anyPart = 2,
  anyPartInWords = 3
};

bool checkDateFormat(TextView format, KlBACheckDateFormatEnum mode);
// Why it is no such format, in a sentence; nothing if it is one.
std::optional<Text> explainDateFormat(TextView format, KlBACheckDateFormatEnum mode);

// For a format that tells how long something lasts: "C3 days" as "C3 \\d\\a\\y\\s". A word stays
// one, unless all of it is made of parts of a date, as "hh" is.
Text withPlainWords(TextView format);

}  // namespace app::KlBATool

#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/time/day_number.h"

namespace foundation {

enum class Language : std::int16_t { english = 1, german = 2 };

// Names in the two languages of the system; empty for numbers that name no month or weekday.
std::u16string_view getMonthName(int month, Language language);
std::u16string_view getMonthAbbreviation(int month, Language language);
std::u16string_view getDayName(int dayOfWeek, Language language);

// The number of a name in either language, English first; 0 when none starts with the text. Of
// several matches the last one counts: "Ju" is July. Case matters.
int monthFromName(std::u16string_view text);
int weekdayFromName(std::u16string_view text);

// The next or previous day with the named weekday, strictly after or before a day; 0 when no
// weekday has that name.
DayNumber nextWeekday(DayNumber day, std::u16string_view dayName);
DayNumber previousWeekday(DayNumber day, std::u16string_view dayName);

}  // namespace foundation

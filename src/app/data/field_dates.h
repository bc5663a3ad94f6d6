#pragma once

#include <chrono>
#include <optional>

#include "app/base/texts/text.h"

// Dates as texts in the formats of their fields. Without a format, kDefaultDateFormat holds.
//
// Beside the letters of KlBADateTime, "/e" in a format means the end of a period: midnight is
// written as 24:00 of the day before, and read so when a text lacks its time of day.
namespace app {

// Years of two digits lie in the hundred years from the first one on. Nothing for a text that names
// no existing date. One that has not the field's format may have a common one that can't be taken
// for it: "2027-12-24 08:30:00", or kDefaultDateFormat.
std::optional<std::chrono::local_seconds> readFieldDate(TextView text, TextView format,
                                                        int firstYear);

// A date that the format would not tell whole, such as a time of day or the name of a month, is
// written as "2027-12-24 08:30:00".
Text writeFieldDate(std::chrono::local_seconds date, TextView format, int firstYear);

}  // namespace app

#pragma once

#include "app/base/dates/date_reader.h"

// Dates of data files, in the formats of their fields. Without a format, kDefaultDateFormat holds.
//
// "/e" in a format means the end of a period: midnight is written as 24:00 of the day before, and
// read so when a text lacks its time of day.
namespace app {

DateReader readerOfFieldDates(TextView format, int firstYear);

// A date that the format would not tell whole, such as a time of day, is written as
// "2027-12-24 08:30:00". So are those with words, since another system may have other ones.
Text writeFieldDate(std::chrono::local_seconds date, TextView format, const DateReader& reader);

}  // namespace app

#pragma once

#include "app/base/dates/date_reader.h"

// Dates of data files, in the formats of their fields.
//
// "/e" in a format means the end of a period: midnight is written as 24:00 of the day before, and
// read so when a text lacks its time of day.
namespace app {

// That of a field; kDefaultDateFormat where it has none.
TextView formatOfDates(TextView ofField);

// Why dates that are written so can't be read again, in a sentence; nothing for a format that
// serves. "D-MMM-YY" doesn't, where "D" is the first letter of a weekday.
std::optional<Text> explainFormatOfField(TextView format);

DateReader readerOfFieldDates(TextView format, int firstYear);

// A date that the format would not tell whole, such as a time of day, is written as
// "2027-12-24 08:30:00". So are those with words, since another system may have other ones. Where
// that would be read as another day, the time stands behind the field's own format.
Text writeFieldDate(std::chrono::local_seconds date, TextView format, const DateReader& reader);

// In the way in which another date is written, "5 Mar 2027" or "3/5/27"; empty when that can't be.
Text writeDateLike(TextView other, std::chrono::local_seconds date, const DateReader& reader);

}  // namespace app

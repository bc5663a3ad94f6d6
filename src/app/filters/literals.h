#pragma once

#include "app/filters/condition.h"

// The constants of a condition as texts. Each `take…` removes what it has read from the text.
namespace app {

// Undoes RyTool::quoteString. The text begins behind the opening quote; the closing one is taken.
Text takeQuotedString(TextView& text);

// The first of the characters that stands outside double quotes; the text's length without one.
std::size_t findOutsideQuotes(TextView text, TextView characters);

// Without a number each answers 0. One that is too large gives the nearest limit.
std::int32_t takeInteger(TextView& text);
// Skips what stands before the number, and reads two decimals at most, behind a point or a comma.
FixedPoint takeFixedPoint(TextView& text);
// With a point, or with the decimal sign of the process's locale.
double takeDouble(TextView& text);

FixedPoint roundToFixedPoint(double number);
Text fixedPointText(FixedPoint number);
// Six decimals, or as many digits as it takes to read the same number back.
Text exactDoubleText(double number);

// "^mask$"; nothing when the text doesn't begin so.
std::optional<TextView> takeDateMask(TextView& text);
// "DD.MM.YYYY;hh:mm:ss;" or its beginning, with or without a mask behind it, or "DDMMYY". What
// can't be read gives an empty date.
FilterDate takeDate(TextView& text, int baseYear);

// Both are about the form "DD.MM.YYYY;hh:mm:ss;", and take no date for an empty text.
std::optional<std::chrono::local_seconds> convertDateStringToDate(TextView text, int baseYear);
Text convertDateToDateString(std::optional<std::chrono::local_seconds> time);

}  // namespace app

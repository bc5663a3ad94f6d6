#pragma once

#include "app/base/texts/text.h"

// Numbers and yes/no values as texts.
namespace app::KlBATool {

Text convertDToA(double value);  // six decimals, no exponent
// "Plan (3)" becomes "Plan (4)"; without parentheses the text stays as it is.
Text incrementNumberInParentheses(TextView text);

// Whether the first character behind leading blanks is a digit.
bool beginsWithDigit(TextView text);

// The number that ends the text, without a sign; the default when the text ends in no digit, or in
// more than 18.
std::int64_t getTrailingNumber(TextView text, std::int64_t defaultNumber);

// Blanks, at most one sign, at most ten digits, in this order; a point may stand anywhere behind
// the blanks and the sign. A lone sign or point counts as a number, an empty text doesn't.
bool isNumericString(TextView text, bool allowPoint);

// What follows a leading number, such as its unit. A text without a number comes back whole.
Text getTextAfterNumber(TextView text);

// Turns a sample such as "12.5 %" into a format for foundation::formatNumber, with the same unit.
// Types: 2 a whole number, 3 and 6 a decimal one; others, and a second sign, give an empty text.
Text createNumberFormatString(TextView sample, int type, int decimals);
int countLetterD(TextView text);

// "YES", "YC_YES", "YC_ON" and "1" are true in any case and with white space behind them. White
// space in front makes them false.
bool evaluateYesString(TextView text);

}  // namespace app::KlBATool

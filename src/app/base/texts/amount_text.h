#pragma once

#include <optional>

#include "app/base/texts/text.h"

// Amounts as people and spreadsheets write them: "1.200,50", "1,200.50", "1'200.50" and "1 200,50"
// are the same one.
namespace app {

// Without groups, such as "1200,50 EUR" for "1.200,50 EUR"; nothing for a text that doesn't begin
// with a number, or that has marks of no amount, such as "1.2.3". "1.200" may be 1.2 or 1200: it is
// the latter where other amounts have shown that a comma stands before their decimals.
std::optional<Text> withoutGroups(TextView amount, char16_t decimalMark = 0);

// The point or the comma before the decimals; 0 for an amount that doesn't tell it.
char16_t decimalMarkOf(TextView amount);

// The number that a text begins with, such as "2,5 days".
std::optional<double> leadingAmount(TextView text);

}  // namespace app

#pragma once

#include <optional>
#include <vector>

#include "app/base/texts/text.h"

// Finding, taking out and replacing pieces of a text.
namespace app::KlBATool {

int compareNoCase(TextView a, TextView b);  // 0: equal

void insertString(Text& text, TextView piece, std::size_t position);

// Takes out the first occurrence and tells where it stood.
std::optional<std::size_t> removeSubString(Text& text, TextView piece);

// Makes a text unreadable, and readable again with the same start value of the counter.
Text scrambleString(TextView text, int& counter);

// The sum of the units, taken as signed 16-bit numbers.
int getCharacterSum(TextView text);

// Patterns for whole texts: "*" stands for any run of characters, "?" for one. Case counts. In the
// second form a backslash takes the meaning from the "*" or "?" behind it.
bool matchWildcard(TextView pattern, TextView text);
bool matchWildcardWithEscapes(TextView pattern, TextView text);

}  // namespace app::KlBATool

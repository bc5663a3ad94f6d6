#pragma once

#include <optional>
#include <vector>

#include "app/base/texts/text.h"

// Finding, taking out and replacing pieces of a text.
namespace app::KlBATool {

int compareNoCase(TextView a, TextView b);                                 // 0: equal
int findStringNoCase(TextView text, const std::vector<Text>& candidates);  // −1: not among them

Text removePrefix(TextView text, TextView prefix);

void insertString(Text& text, TextView piece, std::size_t position);

// Takes out the first occurrence and tells where it stood.
std::optional<std::size_t> removeSubString(Text& text, TextView piece);
Text removeAllOccurrences(TextView text, TextView piece);

// False when nothing was replaced. To replace all occurrences call app::replaceAll, not this one
// again and again: the replacement may hold the word.
bool replaceFirst(Text& text, TextView word, TextView replacement);

// How often the character repeats from the position on; moves the position behind the last one.
int countRepeatedCharacter(char16_t character, TextView text, std::size_t& position,
                           std::size_t end);

// The next word, or the next text in double quotes, without them. At the end of the text the
// result is empty and the position 0 again.
Text getNextToken(TextView text, std::size_t& position);

// Makes a text unreadable, and readable again with the same start value of the counter.
Text scrambleString(TextView text, int& counter);

// The sum of the units, taken as signed 16-bit numbers.
int getCharacterSum(TextView text);

// Patterns for whole texts: "*" stands for any run of characters, "?" for one. Case counts. In the
// second form a backslash takes the meaning from the "*" or "?" behind it.
bool matchWildcard(TextView pattern, TextView text);
bool matchWildcardWithEscapes(TextView pattern, TextView text);

}  // namespace app::KlBATool

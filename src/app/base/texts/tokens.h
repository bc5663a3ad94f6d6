#pragma once

#include "app/base/texts/text.h"

// A text is read piece by piece; the position moves on.
namespace app::KlBATool {

// The next word, or the next text in double quotes, without them. At the end of the text the
// result is empty and the position 0 again.
Text getNextToken(TextView text, std::size_t& position);

// How often the character repeats from the position on, but no farther than to `end`.
int countRepeatedCharacter(char16_t character, TextView text, std::size_t& position,
                           std::size_t end);

}  // namespace app::KlBATool

#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/text/text_layout.h"

namespace platform {

// Whether the text has characters that join, stack, combine or run from right to left, so that it
// takes more than one glyph after the other.
bool needsShaping(std::u16string_view text);

// Whether a text is read so, where texts usually are or aren't. A sentence takes its direction
// from its first letter, but among Hebrew ones it may begin with a foreign name. A text without
// letters has no direction of its own.
bool readsRightToLeft(std::u16string_view text, bool usually);

// Which way each code unit of a line runs: true from right to left.
std::vector<bool> directionsIn(std::u16string_view text, bool rightToLeft);

// The letters of a line from left to right, for devices that only put one after the other, and so
// know none beyond the first plane.
std::u16string lettersFromLeft(std::u16string_view text, bool rightToLeft);

// Appends the glyphs of a line, from left to right and starting at x = 0, and gives its width. The
// glyphs' characters count from the start of the text.
double shapeLine(std::u16string_view text, const Font& font, bool rightToLeft,
                 std::vector<TextLayout::Glyph>& glyphs);

}  // namespace platform

#pragma once

#include "app/base/texts/text.h"

// Colours as texts. A colour value holds alpha, red, green and blue from the highest byte down.
namespace app::KlBATool {

// Reads "RGB(r,g,b)", "ARGB(a,r,g,b)", "r,g,b" and names such as "YC_RED", also within quotes.
// What a text leaves out keeps the value of the default colour, and so does what follows a fault
// in it. Components count modulo 256. An unreadable text gives the default.
std::uint32_t getGFCOLOR(TextView text, std::uint32_t defaultColor);

// Whether a text has the shape of one of the first two, in any case and with any blanks.
bool isColorString(TextView text);

// "RGB(r,g,b)" for an opaque colour, else "ARGB(a,r,g,b)".
Text getColorString(std::uint32_t color);

// Reads a comma list of colours, whose own commas don't end an item: the bare triple 1,2,3 comes
// out as "RGB(1,2,3)". Positions as in getNextSubString.
Text getNextColorSubString(TextView list, int& position, char16_t separator = u',');

// The same list with each colour but the names in double quotes, as one item.
Text quoteColorList(TextView list);

}  // namespace app::KlBATool

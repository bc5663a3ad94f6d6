#pragma once

#include <string_view>

namespace platform {

// The font "Symbol" has Greek letters and signs of mathematics in the places of Latin letters.
bool isSymbolFont(std::u16string_view family);

// The character that this font shows for a code, which may also lie in the private area.
char16_t fromSymbolFont(char16_t code);

}  // namespace platform

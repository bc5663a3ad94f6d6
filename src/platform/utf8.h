#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

// Between UTF-16 and UTF-8. Unpaired surrogates and broken sequences become U+FFFD.
std::string toUtf8(std::u16string_view text);
std::u16string fromUtf8(std::string_view bytes);

// The character at `place`, which moves on to the next one. An unpaired surrogate gives U+FFFD.
char32_t nextCharacter(std::u16string_view text, std::size_t& place);
// Where the character before `place` begins; 0 at the start.
std::size_t previousCharacter(std::u16string_view text, std::size_t place);

}  // namespace platform

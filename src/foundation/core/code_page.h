#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/utf8.h"

namespace foundation {

// The two 8-bit character sets in which text files are stored.
enum class CodePage { windows1252, dos850 };

// Every byte has a character: the five bytes that windows-1252 leaves open stand for themselves.
std::u16string decode(CodePage page, std::string_view bytes);

// The byte of one UTF-16 unit; nothing when the code page lacks it.
std::optional<char> encode(CodePage page, char16_t unit);

// The same for a whole text; "?" takes the place of what the code page lacks.
std::string encode(CodePage page, std::u16string_view text);

using platform::fromUtf8;
using platform::toUtf8;

}  // namespace foundation

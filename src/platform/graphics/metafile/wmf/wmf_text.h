#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// The texts of WMF files are bytes in a code page, which the font names by its character set.
struct WmfText {
  std::uint8_t charset = 0;
  std::string bytes;  // one for each character, except in East Asian code pages
};

// In the first code page that has all characters; when there is none, in Western European with "?"
// for those that it lacks.
WmfText encodeWmfText(std::u16string_view text);
// The longest start of a text that one code page has. East Asian ones only count for their own
// characters: those fonts have wide letters of other scripts, and some readers lack them.
std::size_t lengthInOneCodePage(std::u16string_view text);
std::u16string decodeWmfText(const WmfText& text);

}  // namespace platform

#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace platform {

// Where a font is installed.
struct FontFile {
  std::filesystem::path path;
  int index = 0;  // of the font in its file
  std::u16string family;
};

// The family's file that is closest to the style; none when the family is not installed.
std::optional<FontFile> findFontFile(std::u16string_view family, bool bold, bool italic);
// A file with the character, if there is one; look into it before believing that.
std::optional<FontFile> findFontFile(char32_t character, bool bold, bool italic);

// Those that can be scaled.
std::set<std::u16string> installedFontFamilies();

}  // namespace platform

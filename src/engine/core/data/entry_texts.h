#pragma once

#include <string_view>
#include <vector>

namespace engine {

// The pieces between the separators: always one more than there are of those.
inline std::vector<std::u16string_view> splitRecord(std::u16string_view text, char16_t separator) {
  std::vector<std::u16string_view> pieces;
  for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1)) {
    pieces.push_back(text.substr(0, end));
  }
  pieces.push_back(text);
  return pieces;
}

}  // namespace engine

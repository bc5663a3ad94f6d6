/*
 * Takes one trimmed piece at a time from a text, with the caller's `position` as the only state
 * between calls.
 */
#include "canvas/figures/text_token.h"

#include <algorithm>

namespace canvas {

std::optional<std::u16string_view> nextTextToken(std::u16string_view text, std::size_t& position,
                                                 char16_t delimiter) {
  position = std::min(position, text.size());
  if (delimiter == u' ') position = std::min(text.find_first_not_of(u' ', position), text.size());
  std::u16string_view token = text.substr(position);
  token = token.substr(0, token.find(delimiter));
  // Moves on for an empty piece too: "a, ,b" gives "a", nothing, then "b". Only the position tells
  // the end.
  position = std::min(position + token.size() + 1, text.size());

  const std::size_t first = token.find_first_not_of(u' ');
  if (first == token.npos) return std::nullopt;
  return token.substr(first, token.find_last_not_of(u' ') - first + 1);
}

}  // namespace canvas

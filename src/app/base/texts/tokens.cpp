/*
 * Reads pieces of a text from a position that the caller keeps and passes in again for the next
 * piece.
 */
#include "app/base/texts/tokens.h"

#include <algorithm>

namespace app::KlBATool {

Text getNextToken(TextView text, std::size_t& position) {
  while (position < text.size() && isSpace(text[position])) ++position;
  // Empty quotes give an empty token too, but leave the position behind them, so a position of 0
  // marks the end.
  if (position >= text.size()) {
    position = 0;
    return {};
  }
  const bool quoted = text[position] == u'"';
  if (quoted) ++position;
  const std::size_t start = position;
  while (position < text.size() && !(quoted ? text[position] == u'"' : isSpace(text[position])))
    ++position;
  const Text token(text.substr(start, position - start));
  // Otherwise the next call would take the closing quote for an opening one.
  if (quoted && position < text.size()) ++position;
  return token;
}

int countRepeatedCharacter(char16_t character, TextView text, std::size_t& position,
                           std::size_t end) {
  const std::size_t start = position;
  end = std::min(end, text.size());
  while (position < end && text[position] == character) ++position;
  return static_cast<int>(position - start);
}

}  // namespace app::KlBATool

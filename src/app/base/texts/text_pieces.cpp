/*
 * Edits, compares and matches texts as sequences of 16-bit units, with no state kept between
 * calls. Both wildcard forms share one loop that consumes pattern and text from the front; they
 * differ only in whether a backslash escapes.
 */
#include "app/base/texts/text_pieces.h"

#include <algorithm>

namespace app::KlBATool {
namespace {

// How many units of the pattern the character uses up; 0 when it doesn't match.
std::size_t matchOne(TextView pattern, char16_t character, bool escapes) {
  if (pattern.empty()) return 0;
  if (escapes && pattern[0] == u'\\') {
    if (pattern.size() == 1) return 0;
    const bool escaped = pattern[1] == u'*' || pattern[1] == u'?';
    if (escaped) return character == pattern[1] ? 2 : 0;
    return character == u'\\' ? 1 : 0;
  }
  return pattern[0] == u'?' || pattern[0] == character ? 1 : 0;
}

// Remembers only the latest star: whatever an earlier one could still take, this one can take too.
bool matches(TextView pattern, TextView text, bool escapes) {
  bool starSeen = false;
  TextView behindStar;
  TextView restart;  // of the text, when the star takes one character more
  while (true) {
    if (pattern.starts_with(u'*')) {
      pattern.remove_prefix(1);
      starSeen = true;
      behindStar = pattern;
      restart = text;
      if (pattern.empty()) return true;
      continue;
    }
    // Stars are handled before this test, so "a*" still matches "a" with nothing left for the
    // star.
    if (text.empty()) return pattern.empty();
    if (const std::size_t used = matchOne(pattern, text[0], escapes)) {
      pattern.remove_prefix(used);
      text.remove_prefix(1);
    } else if (starSeen) {
      // The text is a non-empty tail of restart here, so a unit can be dropped. With "*ab" and
      // "aab", the first try fails at the second "a"; restart becomes "ab" and matches.
      restart.remove_prefix(1);
      pattern = behindStar;
      text = restart;
    } else {
      return false;
    }
  }
}

}  // namespace

int compareNoCase(TextView a, TextView b) {
  // The result is no sort order across lengths: unequal sizes give 1 whichever is longer.
  if (a.size() != b.size()) return 1;
  for (std::size_t i = 0; i < a.size(); ++i) {
    const int difference = foldCase(a[i]) - foldCase(b[i]);
    if (difference != 0) return difference;
  }
  return 0;
}

void insertString(Text& text, TextView piece, std::size_t position) {
  text.insert(std::min(position, text.size()), piece);
}

std::optional<std::size_t> removeSubString(Text& text, TextView piece) {
  const std::size_t found = text.find(piece);
  // An empty piece would be found at 0, so it is ruled out separately.
  if (piece.empty() || found == Text::npos) return std::nullopt;
  text.erase(found, piece.size());
  return found;
}

Text scrambleString(TextView text, int& counter) {
  Text result(text);
  for (char16_t& unit : result) {
    // Only the low four bits change, so this test decides the same way when the text is turned
    // back. With a counter of 3, 0x41 becomes 0x42, and 0x42 becomes 0x41 again.
    if (unit & 0xF0) unit = static_cast<char16_t>(unit ^ (counter & 0x0F));
    ++counter;
  }
  return result;
}

int getCharacterSum(TextView text) {
  int sum = 0;
  for (const char16_t unit : text) sum += static_cast<std::int16_t>(unit);
  return sum;
}

bool matchWildcard(TextView pattern, TextView text) { return matches(pattern, text, false); }

bool matchWildcardWithEscapes(TextView pattern, TextView text) {
  return matches(pattern, text, true);
}

}  // namespace app::KlBATool

#include "app/base/texts/wildcard.h"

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

// Most patterns are plain texts, and begin like those that they are compared with.
void skipCommonStart(TextView& pattern, TextView& text) {
  const std::size_t most = std::min(pattern.size(), text.size());
  std::size_t same = 0;
  while (same < most && pattern[same] == text[same] && pattern[same] != u'*' &&
         pattern[same] != u'\\') {
    ++same;
  }
  pattern.remove_prefix(same);
  text.remove_prefix(same);
}

// Remembers only the latest star: whatever an earlier one could still take, this one can take too.
bool matches(TextView pattern, TextView text, bool escapes) {
  skipCommonStart(pattern, text);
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
    if (text.empty()) return pattern.empty();
    if (const std::size_t used = matchOne(pattern, text[0], escapes)) {
      pattern.remove_prefix(used);
      text.remove_prefix(1);
    } else if (starSeen) {
      restart.remove_prefix(1);
      pattern = behindStar;
      text = restart;
    } else {
      return false;
    }
  }
}

}  // namespace

bool matchWildcard(TextView pattern, TextView text) { return matches(pattern, text, false); }

bool matchWildcardWithEscapes(TextView pattern, TextView text) {
  return matches(pattern, text, true);
}

}  // namespace app::KlBATool

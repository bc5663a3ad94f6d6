/*
 * Fills the numbered places of a text in one pass; a place without a value stays as written.
 */
#include "platform/ui/controls/common_texts.h"

namespace controls {

Text fillPlaces(TextView pattern, std::initializer_list<TextView> values) {
  Text text;
  for (std::size_t at = 0; at < pattern.size(); ++at) {
    const bool isPlace = pattern[at] == u'%' && at + 1 < pattern.size();
    // For "%0" this wraps to a huge number, which is no value.
    const std::size_t value = isPlace ? pattern[at + 1] - u'1' : values.size();
    if (value < values.size()) {
      text += values.begin()[value];
      ++at;
    } else {
      text += pattern[at];
    }
  }
  return text;
}

}  // namespace controls

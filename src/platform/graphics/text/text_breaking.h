#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

namespace platform {

// What happens to a text that is too long for its box.
enum class Trim : unsigned char {
  none,               // the line goes on and is clipped
  character,          // ends after the last character that fits
  word,               // ends after the last word that fits
  ellipsisCharacter,  // the same two with "..." at the end
  ellipsisWord,
  ellipsisPath,  // "..." in the middle
};

constexpr std::u16string_view ellipsis = u"...";

// A text and the width that each of its characters adds to a line. A code unit without a width
// belongs to the character before it.
struct MeasuredText {
  std::u16string_view text;
  std::span<const double> widths;
};

struct LineRules {
  double width;          // of the box; infinite when nothing limits it
  std::size_t maxLines;  // those below are left out
  bool wrap;
  Trim trim;
  double ellipsisWidth = 0;
};

// What one line shows: `head`, then perhaps an ellipsis, and then `tail`.
struct BrokenLine {
  std::u16string_view head;
  bool ellipsis = false;
  std::u16string_view tail = {};
  std::size_t charactersShown = 0;  // with blanks and the end of the line
};

bool isBlank(char16_t character);
std::u16string_view withoutTrailingBlanks(std::u16string_view text);

// Replaces `lines`. Trailing blanks hang over the edge of the box, and stay in `head`.
void breakLines(const MeasuredText& text, const LineRules& rules, std::vector<BrokenLine>& lines);

}  // namespace platform

#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "engine/formats/paint.h"
#include "vocabulary/field.h"

// Breaking and cutting texts, without any font or device. A line of n characters is measured
// about log n times, and what lies beyond the last line is never measured.
namespace engine {

using TextWidth = std::function<int32_t(std::u16string_view)>;

struct LineRules {
  int32_t width = 0;
  int lineCount = 1;
  bool wordWrap = true;  // else only line feeds begin a line
  CutMode cutMode = kUsualCutMode;
  bool keepsEnd = false;  // a line whose rest is dropped loses its start instead
};

// Without the line feed that would begin one more.
std::u16string_view firstParagraphs(std::u16string_view text, int count);

// What is shown of the first paragraph on a single line.
std::u16string_view fitLine(std::u16string_view text, const LineRules& rules,
                            const TextWidth& widthOf);

// Replaces `lines` by at most as many pieces of the text as the rules allow.
TextCut breakLines(std::u16string_view text, const LineRules& rules, const TextWidth& widthOf,
                   std::vector<std::u16string_view>& lines);

// About the least width at which the text fits the number of lines without a broken word. It is
// sought in steps of a tenth. The width of the rules is not read.
int32_t widthForLines(std::u16string_view text, LineRules rules, const TextWidth& widthOf);

}  // namespace engine

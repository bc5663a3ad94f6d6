#include "engine/formats/fields/text_lines.h"

#include <gtest/gtest.h>

#include "foundation/core/text.h"

namespace engine {
namespace {

int32_t hundredEach(std::u16string_view text) { return 100 * static_cast<int32_t>(text.size()); }

TEST(TextLines, BreaksAtBlanksThenAtCharacters) {
  using enum TextCut;
  // Ten units fit exactly, so "aaaa bbbbb" stays whole, and the blank at a break is dropped.
  // Twelve units split into 10 + 2, which counts as a broken word and not as lost text. The
  // surrogate pair needs 200 and is kept together. With room for half a unit, one empty line
  // results, not 30'000.
  const struct {
    const char16_t* text;
    LineRules rules;
    const char* lines;
    TextCut cut;
  } cases[] = {
      {u"aaaa bbbb cccc", {1000, 2}, "aaaa bbbb|cccc|", none},
      {u"aaaa bbbbb cccc", {1000, 2}, "aaaa bbbbb|cccc|", none},
      {u"aaaa bbbb cccccccccccc", {1000, 3}, "aaaa bbbb|cccccccccc|cc|", wordBroken},
      {u"aaaa bbbb cccc dddd eeee ffff", {1000, 2}, "aaaa bbbb|cccc dddd|", textLost},
      {u"aaaa bbbb cccc ddddddd", {1000, 2}, "aaaa bbbb|cccc ddddd|", textLost},
      {u"one\r\n\ntwo\n", {1000, 3}, "one||two|", none},
      {u"one\ntwo", {1000, 1}, "one|", textLost},
      {u"aaaa bbbb cccc\nd", {1000, 3, false}, "aaaa bbbb |d|", textLost},
      {u"abcdefg hi", {400, 2, true, CutMode::clipWords}, "abcd|hi|", textLost},
      {u"abcdefg hi", {400, 2, true, CutMode::clipWords, true}, "defg|hi|", textLost},
      {u"abcdefg hi", {400, 2, true, CutMode::keepWordsComplete}, "abcdefg|hi|", wordBroken},
      {u"a\U0001F600b", {200, 3}, "a|\U0001F600|b|", wordBroken},
      {u"abc", {50, 30'000}, "|", textLost},
      {u"", {1000, 2}, "", none},
  };
  // Shared by all cases, so breakLines must empty it: the last case expects no line although the
  // one before left one.
  std::vector<std::u16string_view> lines;
  for (const auto& c : cases) {
    EXPECT_EQ(breakLines(c.text, c.rules, hundredEach, lines), c.cut) << c.lines;
    std::string joined;
    for (const std::u16string_view line : lines) joined += KlString(line).toUtf8() + "|";
    EXPECT_EQ(joined, c.lines);
  }
}

TEST(TextLines, CutsASingleLineAtOneEnd) {
  constexpr CutMode keep = CutMode::keepWordsComplete;
  EXPECT_EQ(fitLine(u"ABCDEF", {.width = 400}, hundredEach), u"ABCD");
  EXPECT_EQ(fitLine(u"ABCDEF", {.width = 400, .keepsEnd = true}, hundredEach), u"CDEF");
  EXPECT_EQ(fitLine(u"one\ntwo", {.width = 1000}, hundredEach), u"one");
  // Five units end inside "bbbb". The word is completed, so the result is 800 wide in a room of
  // 500.
  EXPECT_EQ(fitLine(u"aaa bbbb ccc", {.width = 500, .cutMode = keep}, hundredEach), u"aaa bbbb");
  EXPECT_EQ(
      fitLine(u"aaa bbbb ccc", {.width = 500, .cutMode = keep, .keepsEnd = true}, hundredEach),
      u"bbbb ccc");
  EXPECT_EQ(fitLine(std::u16string(500, u'x'), {.width = 33'333}, hundredEach).size(), 333u);
}

TEST(TextLines, TheSearchForAWidthEnds) {
  const LineRules twoLines{.lineCount = 2, .cutMode = CutMode::keepWordsComplete};
  // The word cannot be split in this mode, so no width below 800 will do.
  EXPECT_EQ(widthForLines(u"Workshop", twoLines, hundredEach), 864);
  EXPECT_EQ(widthForLines(u"aaaa bbbb", twoLines, hundredEach), 450);
  // Three given lines do not fit into two at any width, so the search has to give up by itself.
  EXPECT_GE(widthForLines(u"a\nb\nc", twoLines, hundredEach), 500);
}

}  // namespace
}  // namespace engine

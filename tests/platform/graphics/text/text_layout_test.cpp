/*
 * Pins down how TextLayout breaks, trims, aligns, orders and underlines text. The tables count in
 * characters and lines: squareFont() makes a character one unit wide, and heights are multiplied
 * by its line spacing. A row builds a layout from text, font, box and format, then reads it back
 * through lines(), bounds() and charactersShown(). Arial takes over where real advances, joined
 * letters and marks matter.
 */
#include "platform/graphics/text/text_layout.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace platform {
namespace {

std::vector<std::u16string> linesOf(const TextLayout& layout) {
  std::vector<std::u16string> lines;
  for (const TextLayout::Line& line : layout.lines()) lines.emplace_back(layout.text(line));
  return lines;
}

// Each character is one unit wide, and lines are two units apart.
Font squareFont() {
  Font font = Font::make(u"Courier New", 1);
  // A glyph is drawn advance * size / em wide, so a size of em / advance makes that 1: for an em
  // of 2000 and an advance of 1200 the size is 1.667. Measuring 'm' is enough because the font is
  // monospaced.
  font.size = font.face->em() / double(font.face->advance(font.face->glyph(u'm')));
  return font;
}

// AVATAR is made of pairs that kerning would draw together, so its expected width is the plain sum
// of the advances.
TEST(TextLayout, MeasuresWithoutKerningAndPadding) {
  const Font font = Font::ofLineHeight(u"Arial", 350.0 / 22);
  EXPECT_NEAR(TextLayout(u"Task 17", font).bounds().width, 49.213, 0.001);
  EXPECT_NEAR(TextLayout(u"AVATAR", font).bounds().width, 55.354, 0.001);
  EXPECT_NEAR(TextLayout(u"AVATAR", font).bounds().height, 350.0 / 22, 0.001);
  EXPECT_EQ(TextLayout(u"", font, {3, 4, 0, 0}).bounds(), (RectF{3, 4, 0, 0}));
}

TEST(TextLayout, BreaksAndTrimsLines) {
  constexpr TextFormat wrapped;
  constexpr TextFormat single{.wrap = false};
  // Without wrapping, the width alone decides where a line is cut. The last rows pass true, to see
  // the trimming act on the line at which the height ends the text.
  const auto trimmed = [](Trim trim, bool wrap = false) {
    return TextFormat{.trim = trim, .wrap = wrap};
  };
  const double pitch = squareFont().lineSpacing();
  const struct {
    const char* what;
    std::u16string_view text;
    double width;   // in characters
    // Zero sets no limit. By default a line must fit whole, so 0.9 shows none; with wholeLines
    // off, 1.1 lets in a second line when clipping, and all three when not.
    double height;  // in lines
    TextFormat format;
    std::vector<std::u16string> lines;
    // Counts the characters of the source that are used up, including blanks and line ends
    // swallowed at a break, but not the dots of an ellipsis. "dig a hole" wrapped into one line of
    // 5 gives 5 + 1 = 6. Cut to "dig a..." it gives 5: six characters and three dots would fill
    // the width of 9, but the blank before the dots is dropped.
    std::size_t shown;
  } cases[] = {
      {"no box", u"dig a hole", 0, 0, wrapped, {u"dig a hole"}, 10},
      {"fits exactly", u"dig a hole", 10, 1, wrapped, {u"dig a hole"}, 10},
      {"wraps between words", u"dig a hole", 9, 0, wrapped, {u"dig a", u"hole"}, 10},
      {"blanks hang over the edge", u"dig    a hole", 4, 0, wrapped, {u"dig", u"a", u"hole"}, 13},
      {"breaks long words", u"a landscape", 4, 0, wrapped, {u"a", u"land", u"scap", u"e"}, 11},
      {"too narrow for a character", u"abc", 0.5, 0, wrapped, {u"a", u"b", u"c"}, 3},
      {"after hyphens",
       u"sub-project 2014-12-24",
       11,
       0,
       wrapped,
       {u"sub-project", u"2014-12-24"},
       22},
      {"inside of compounds", u"sub-project", 10, 0, wrapped, {u"sub-", u"project"}, 11},
      {"between ideographs", u"計画、表", 2.5, 0, wrapped, {u"計", u"画、", u"表"}, 4},
      {"new lines", u"a\r\n\nbc\n", 0, 0, wrapped, {u"a", u"", u"bc"}, 7},
      {"line limit", u"dig a hole", 5, 1, wrapped, {u"dig a"}, 6},
      {"a number of lines", u"dig a hole", 4, 9, {.maxLines = 2}, {u"dig", u"a"}, 6},
      {"no room for a whole line", u"dig", 9, 0.9, wrapped, {}, 0},
      {"a part of the last line",
       u"a b c",
       1,
       1.1,
       {.wholeLines = false, .clip = true},
       {u"a", u"b"},
       4},
      {"lines below the box", u"a b c", 1, 1.1, {.wholeLines = false}, {u"a", u"b", u"c"}, 5},
      {"goes on without wrapping", u"dig a hole", 5, 0, single, {u"dig a hole"}, 10},

      {"character", u"dig a hole", 8, 0, trimmed(Trim::character), {u"dig a ho"}, 8},
      {"word", u"dig a hole", 8, 0, trimmed(Trim::word), {u"dig a"}, 5},
      {"word longer than the box", u"landscape", 4, 0, trimmed(Trim::word), {u"land"}, 4},
      {"ellipsis", u"dig a hole", 9, 0, trimmed(Trim::ellipsisCharacter), {u"dig a..."}, 5},
      {"ellipsis after a word", u"dig a hole", 7, 0, trimmed(Trim::ellipsisWord), {u"dig..."}, 3},
      {"ellipsis in a path",
       u"c:\\plans\\house",
       12,
       0,
       trimmed(Trim::ellipsisPath),
       {u"c:\\...\\house"},
       9},
      {"long last name", u"c:\\landscape", 7, 0, trimmed(Trim::ellipsisPath), {u"...cape"}, 4},
      {"ellipsis in the middle",
       u"landscaping",
       9,
       0,
       trimmed(Trim::ellipsisPath),
       {u"lan...ing"},
       6},
      {"no room for an ellipsis", u"landscape", 2, 0, trimmed(Trim::ellipsisWord), {u"la"}, 2},
      {"all of it fits", u"dig a hole", 10, 0, trimmed(Trim::ellipsisPath), {u"dig a hole"}, 10},

      {"last line by words", u"dig a deep hole", 8, 1, trimmed(Trim::word, true), {u"dig a"}, 6},
      {"last line by characters",
       u"dig a deep hole",
       8,
       1,
       trimmed(Trim::character, true),
       {u"dig a de"},
       8},
      {"last line with ellipsis",
       u"dig a deep hole now",
       8,
       2,
       trimmed(Trim::ellipsisCharacter, true),
       {u"dig a", u"deep..."},
       10},
      {"hidden lines show in the last one",
       u"dig\na\nhole",
       9,
       2,
       trimmed(Trim::ellipsisWord, true),
       {u"dig", u"a..."},
       6},
  };
  for (const auto& c : cases) {
    const TextLayout layout(c.text, squareFont(), {0, 0, c.width, c.height * pitch}, c.format);
    EXPECT_EQ(linesOf(layout), c.lines) << c.what;
    EXPECT_EQ(layout.charactersShown(), c.shown) << c.what;
  }
}

// Centring halves the spare room, for the bounds by the widest line and for a line by its own
// width. With "ab\nabcd" in a box at x 5 and 10 wide, the bounds begin at 5 + (10 - 4) / 2 = 8 and
// "ab" at 5 + (10 - 2) / 2 = 9. The room may be negative: around a point, "abcd" begins at 5 - 4 /
// 2 = 3.
TEST(TextLayout, AlignsLinesInTheBox) {
  const double pitch = squareFont().lineSpacing();
  using enum Align;
  const struct {
    const char* what;
    std::u16string_view text;
    RectF box;  // sizes and results in characters and lines
    TextFormat format;
    RectF bounds;
    // The x of each line's start. Trailing blanks shift it only if they are to count: at the far
    // edge 15 - 4 = 11 without them, 15 - 6 = 9 with them.
    std::vector<double> starts;
  } cases[] = {
      {"near", u"ab\nabcd", {5, 5, 10, 4}, {}, {5, 5, 4, 2}, {5, 5}},
      {"centre", u"ab\nabcd", {5, 5, 10, 4}, {center, center}, {8, 6, 4, 2}, {9, 8}},
      {"far", u"ab\nabcd", {5, 5, 10, 4}, {far, far}, {11, 7, 4, 2}, {13, 11}},
      {"right to left", u"ab\nabcd", {5, 5, 10, 4}, {.rightToLeft = true}, {11, 5, 4, 2}, {13, 11}},
      {"around a point", u"abcd", {5, 5, 0, 0}, {center, far}, {3, 4, 4, 1}, {3}},
      {"wider than the box",
       u"abcd",
       {5, 5, 2, 0},
       {center, near, Trim::none, false},
       {4, 5, 4, 1},
       {4}},
      {"trailing blanks hang out", u"abcd  ", {5, 5, 10, 0}, {far}, {11, 5, 4, 1}, {11}},
      {"trailing blanks count",
       u"abcd  ",
       {5, 5, 10, 0},
       {.horizontal = far, .trailingBlanks = true},
       {9, 5, 6, 1},
       {9}},
      {"only blanks", u"  ", {5, 5, 10, 0}, {}, {5, 5, 0, 1}, {5}},
  };
  for (const auto& c : cases) {
    const TextLayout layout(c.text, squareFont(),
                            {c.box.x, c.box.y * pitch, c.box.width, c.box.height * pitch},
                            c.format);
    const RectF& bounds = layout.bounds();
    EXPECT_NEAR(bounds.x, c.bounds.x, 1e-9) << c.what;
    EXPECT_NEAR(bounds.y, c.bounds.y * pitch, 1e-9) << c.what;
    EXPECT_NEAR(bounds.width, c.bounds.width, 1e-9) << c.what;
    EXPECT_NEAR(bounds.height, c.bounds.height * pitch, 1e-9) << c.what;
    // A mismatch has to stop the test here, since the loop below indexes the lines by the expected
    // starts.
    ASSERT_EQ(layout.lines().size(), c.starts.size()) << c.what;
    double baseline = bounds.y + squareFont().ascent();
    for (std::size_t i = 0; i < c.starts.size(); ++i, baseline += pitch) {
      EXPECT_NEAR(layout.lines()[i].start.x, c.starts[i], 1e-9) << c.what;
      EXPECT_NEAR(layout.lines()[i].start.y, baseline, 1e-9) << c.what;
    }
  }
}

TEST(TextLayout, OrdersAndJoinsComplexScripts) {
  // Gives the text indices of the first line's glyphs as they stand from left to right, which is
  // why x may not fall. Glyph 0 is what fonts keep for a missing character, so it must not turn
  // up.
  const auto order = [](const TextLayout& layout) {
    std::vector<std::uint32_t> characters;
    double x = 0;
    for (const TextLayout::Glyph& glyph : layout.glyphs(layout.lines()[0])) {
      characters.push_back(glyph.character);
      EXPECT_GE(glyph.x, x);
      x = glyph.x;
      EXPECT_NE(glyph.index, 0u);
    }
    return characters;
  };
  const Font font = Font::make(u"Arial", 12);
  using Order = std::vector<std::uint32_t>;
  // The line runs left to right, so "ab" leads. The Hebrew letters 3 and 4 are reversed, and the
  // number after them goes to their left, while its digits 6 and 7 keep their order.
  EXPECT_EQ(order({u"ab אב 12", font}), (Order{0, 1, 2, 6, 7, 5, 4, 3}));
  // A full stop follows its sentence, whatever the direction around it.
  EXPECT_EQ(order({u"אב.", font}), (Order{2, 1, 0}));
  EXPECT_EQ(order({u"ab.", font, {}, {.rightToLeft = true}}), (Order{0, 1, 2}));
  EXPECT_EQ(order({u"Bo אב", font, {}, {.rightToLeft = true}}), (Order{4, 3, 2, 0, 1}));
  // A minus parted from the number by a blank moves to its other side, one that touches the number
  // stays on its left. After a Hebrew letter it lands on the right of the digit instead.
  EXPECT_EQ(order({u"1 -", font, {}, {.rightToLeft = true}}), (Order{2, 1, 0}));
  EXPECT_EQ(order({u"-5", font, {}, {.rightToLeft = true}}), (Order{0, 1}));
  EXPECT_EQ(order({u"א -5", font}), (Order{3, 2, 1, 0}));

  // Lam and alef become one glyph; a letter between others is narrower than alone.
  EXPECT_EQ(TextLayout(u"لا", font).glyphs(TextLayout(u"لا", font).lines()[0]).size(), 1u);
  EXPECT_LT(TextLayout(u"ععع", font).bounds().width, 3 * TextLayout(u"ع", font).bounds().width);

  // A mark adds nothing to the width, and is not torn from its letter.
  const double letter = TextLayout(u"a", font).bounds().width;
  EXPECT_EQ(TextLayout(u"a\u0301\u0323", font).bounds().width, letter);
  // The box is exactly one letter wide, so a mark that took up room would force a break inside its
  // pair.
  EXPECT_EQ(linesOf({u"a\u0323a\u0323", font, {0, 0, letter, 0}}),
            (std::vector<std::u16string>{u"a\u0323", u"a\u0323"}));
}

TEST(TextLayout, UnderlinesAndStrikesOut) {
  const Font font = Font::make(u"Arial", 40, 4 | 8);
  const TextLayout layout(u"dig a\nhole", font, {10, 20, 0, 0});
  // Two bars for each of the two lines, the underline before the strikeout. The test must stop on
  // a mismatch, because both are indexed below.
  ASSERT_EQ(layout.bars().size(), 4u);
  const double baseline = 20 + font.ascent();
  const RectF& underline = layout.bars()[0];
  EXPECT_EQ(underline.x, 10);
  EXPECT_EQ(underline.width, layout.lines()[0].width);
  EXPECT_GT(underline.y, baseline);
  EXPECT_LT(underline.bottom(), baseline + font.descent());
  const RectF& strikeout = layout.bars()[1];
  EXPECT_LT(strikeout.bottom(), baseline - 5);
  EXPECT_GT(strikeout.y, baseline - 20);
}

}  // namespace
}  // namespace platform

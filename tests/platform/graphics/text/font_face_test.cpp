/*
 * Checks how names of fonts lead to font faces, what the faces measure, and what happens when a
 * family, a style, a character or all fonts are missing. The expected values belong to the
 * Liberation and DejaVu fonts, so these must be installed. The last test needs a process of its
 * own.
 */
#include "platform/graphics/text/font_face.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <stdexcept>
#include <string>

#include "scratch_folder.h"

namespace platform {
namespace {

TEST(FontFace, HasTheMeasuresOfArial) {
  const FontFace& arial = FontFace::find(u"Arial", false, false);
  // Measures are in units of the font, 2048 to the em. The line spacing exceeds ascent plus
  // descent, 2288, by a gap of 67.
  EXPECT_EQ(arial.em(), 2048);
  EXPECT_EQ(arial.ascent(), 1854);
  EXPECT_EQ(arial.descent(), 434);
  EXPECT_EQ(arial.lineSpacing(), 2355);
  EXPECT_EQ(arial.advance(arial.glyph(U'A')), 1366);
  EXPECT_EQ(arial.advance(arial.glyph(U'a')), 1139);
  EXPECT_EQ(arial.advance(arial.glyph(U' ')), 569);
}

TEST(FontFace, FindsFamilies) {
  const struct {
    std::u16string_view asked, found;
  } cases[] = {
      {u"Arial", u"Liberation Sans"},        {u"", u"Liberation Sans"},
      {u"No Such Font", u"Liberation Sans"}, {u"TIMES new Roman", u"Liberation Serif"},
      {u"Courier New", u"Liberation Mono"},  {u"Verdana", u"DejaVu Sans"},
      {u"Tahoma", u"DejaVu Sans"},           {u"dejavu serif", u"DejaVu Serif"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(FontFace::find(c.asked, false, false).family(), c.found);
    EXPECT_EQ(FontFace::find(c.asked, true, true).family(), c.found);
  }
  // The addresses are compared: names that lead to the same font share one face.
  EXPECT_EQ(&FontFace::find(u"Arial", false, false), &FontFace::find(u"Nothing", false, false));
}

TEST(FontFace, MakesTheStylesThatAFamilyLacks) {
  const FontFace& bold = FontFace::find(u"Arial", true, true);
  EXPECT_EQ(bold.slant(), 0);
  EXPECT_EQ(bold.embolden(), 0);
  EXPECT_EQ(bold.advance(bold.glyph(U'b')), 1251);
  // This one exists upright and regular only.
  const FontFace& made = FontFace::find(u"DejaVu Math TeX Gyre", true, true);
  EXPECT_GT(made.slant(), 0);
  EXPECT_GT(made.embolden(), 0);
}

TEST(FontFace, LooksForCharactersInOtherFonts) {
  const FontFace& arial = FontFace::find(u"Arial", false, false);
  EXPECT_EQ(&arial.faceFor(U'a'), &arial);
  // Glyph 0 stands for a character that the font lacks. When no other font has it either, as with
  // the last code point below, the face returns itself.
  ASSERT_EQ(arial.glyph(U'ა'), 0u);
  EXPECT_NE(arial.faceFor(U'ა').glyph(U'ა'), 0u);
  EXPECT_EQ(&arial.faceFor(0x10FFFF), &arial);
}

TEST(Font, IsMadeForALineHeight) {
  // 350 / 22 is 15.909, and a line takes 2355 / 2048 = 1.15 of the size, which gives 13.835. Of
  // the style bits, 1 is bold and 8 strikes out.
  const Font font = Font::ofLineHeight(u"Arial", 350.0 / 22, 1 | 8);
  EXPECT_NEAR(font.size, 13.835, 0.001);
  EXPECT_NEAR(font.lineSpacing(), 350.0 / 22, 1e-9);
  EXPECT_TRUE(font.face->bold() && font.strikeout);
  EXPECT_FALSE(font.face->italic() || font.underline);
}

// On a machine without fonts; fontconfig reads its settings once, so this needs a process that has
// not asked for a font yet.
TEST(FontFaceDeathTest, NamesThePackageThatIsMissing) {
  // This style runs the test program anew for the child, which therefore starts without any font
  // loaded.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto messageWithoutFonts = []() -> std::string {
    const ScratchFolder folder;
    folder.write("fonts.conf", "<fontconfig><dir>/nowhere</dir></fontconfig>");
    ::setenv("FONTCONFIG_FILE", (folder / "fonts.conf").c_str(), 1);
    try {
      FontFace::find(u"Verdana", false, false);
    } catch (const std::runtime_error& error) {
      return error.what();
    }
    return "found one";
  };
  // `EXPECT_EXIT` sees just the exit code and what goes to stderr, so the message is printed
  // there. If a font were found, "found one" would not match.
  const auto tell = [&] {
    std::cerr << messageWithoutFonts();
    std::exit(0);
  };
  EXPECT_EXIT(tell(), testing::ExitedWithCode(0), "Install the package fonts-liberation2");
}

}  // namespace
}  // namespace platform

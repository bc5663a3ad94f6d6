/*
 * Checks the conversion between color texts and 32-bit values with alpha in the top byte, and the
 * splitting of lists whose colors contain commas themselves. getGFCOLOR is lenient and fills gaps
 * from a default, whereas isColorString insists on the complete form.
 */
#include "app/base/texts/color_text.h"

#include <gtest/gtest.h>

namespace app::KlBATool {
namespace {

TEST(ColorText, ReadsWhatStoredChartsHold) {
  constexpr std::uint32_t kDefault = 0x11223344;
  // Components that are not read come from the default: RGB(10,20) takes its blue 0x44 from
  // 0x11223344, yet alpha becomes 0xFF. Numbers keep their low byte, so 300 (0x12C) gives 0x2C. A
  // blank before a comma ends the reading, hence RGB(1 ,2,3) yields just its red.
  const struct {
    TextView text;
    std::uint32_t color;
  } cases[] = {
      {u"RGB(10,20)", 0xFF0A1444},
      {u"ARGB(0,255,0,0)", 0x00FF0000},
      {u" RGB ( 1, 2, 3 ) ", 0xFF010203},
      {u"300,0,0", 0xFF2C0000},
      {u"RGB(-1,4294967297,2)", 0xFFFF0102},
      {u"\"RGB(1,2,3)\"", 0xFF010203},
      {u"RGB(1 ,2,3)", 0xFF013344},
      {u"7", 0xFF073344},
      {u"RGB", 0xFF223344},
      {u"YC_PALE_BLUE", 0xFF000080},
      {u"YC_PALE_GRAY", 0xFFC0C0C0},
      {u"\"", kDefault},
      {u"yc_red", kDefault},
      {u"YC_TRANSPARENT", kDefault},
      {u"", kDefault},
  };
  for (const auto& c : cases) EXPECT_EQ(getGFCOLOR(c.text, kDefault), c.color) << toUtf8(c.text);
}

TEST(ColorText, WritesAlphaOnlyWhenItMatters) {
  EXPECT_EQ(getColorString(0xFF102030), u"RGB(16,32,48)");
  EXPECT_EQ(getColorString(0x80102030), u"ARGB(128,16,32,48)");
}

TEST(ColorText, KnowsTheShapeOfAColor) {
  EXPECT_TRUE(isColorString(u"rgb (1, 2, 3)"));
  EXPECT_TRUE(isColorString(u"ARGB(1,2,3,4)"));
  for (const TextView other : {u"ARGB(1,2,3)", u"RGB(1,2)", u"RGB(1,2,3", u"YC_RED", u""}) {
    EXPECT_FALSE(isColorString(other)) << toUtf8(other);
  }
}

TEST(ColorText, KeepsColorsOfAListTogether) {
  // Three bare numbers in a row are one color and come back wrapped in RGB(), quotes are taken
  // off, and nothing between two commas is an empty item.
  const Text list = u"255,0,128,YC_RED, RGB(1, 2, 3),ARGB(9,1,2,3),\"RGB(4,5,6)\",,x";
  const TextView colors[] = {
      u"RGB(255,0,128)", u"YC_RED", u"RGB(1, 2, 3)", u"ARGB(9,1,2,3)", u"RGB(4,5,6)", u"", u"x"};
  int position = 0;
  for (const TextView color : colors) EXPECT_EQ(getNextColorSubString(list, position), color);
  EXPECT_EQ(getNextColorSubString(list, position), u"");
  EXPECT_EQ(position, -1);

  const Text quoted =
      u"\"RGB(255,0,128)\",YC_RED,\"RGB(1, 2, 3)\",\"ARGB(9,1,2,3)\",\"RGB(4,5,6)\",,x";
  EXPECT_EQ(quoteColorList(list), quoted);
  // Quoting a list that is quoted already must not change it.
  EXPECT_EQ(quoteColorList(quoted), quoted);
}

}  // namespace
}  // namespace app::KlBATool

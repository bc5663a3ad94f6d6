/*
 * Checks small helpers that find numbers in texts, split off units, build formats from samples and
 * count up names. They work on the characters as written, so several results differ from those of
 * a strict number parser.
 */
#include "app/base/texts/number_text.h"

#include <gtest/gtest.h>

#include "foundation/core/format_number.h"

namespace app::KlBATool {
namespace {

TEST(NumberText, TellsNumbersFromTexts) {
  // The check goes by the kind of characters, not by a value: a lone sign or dot passes. Ten
  // digits pass and eleven do not. Blanks may lead but not trail.
  const struct {
    TextView text;
    bool whole;
    bool decimal;
  } cases[] = {
      {u"  +12", true, true},
      {u"-12.5", false, true},
      {u"12 ", false, false},
      {u"1234567890", true, true},
      {u"12345678901", false, false},
      {u"1.2.3", false, false},
      {u"-", true, true},
      {u".", false, true},
      {u"", false, false},
      {u"--1", false, false},
      {u"5 kg", false, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(isNumericString(c.text, false), c.whole) << toUtf8(c.text);
    EXPECT_EQ(isNumericString(c.text, true), c.decimal) << toUtf8(c.text);
  }
}

TEST(NumberText, FindsTheTrailingNumber) {
  // The minus counts as a separator, so the result is 5 and not -5.
  EXPECT_EQ(getTrailingNumber(u"Layer-5", 9), 5);
  EXPECT_EQ(getTrailingNumber(u"Layer", 9), 9);
  EXPECT_EQ(getTrailingNumber(u"x123456789012345678", 9), 123456789012345678);
  // Eighteen digits are still read, but nineteen give the default.
  EXPECT_EQ(getTrailingNumber(u"x1234567890123456789", 9), 9);
}

TEST(NumberText, SplitsOffTheUnit) {
  EXPECT_EQ(getTextAfterNumber(u" - 12,5 kg"), u" kg");
  EXPECT_EQ(getTextAfterNumber(u"12.5"), u"");
  EXPECT_EQ(getTextAfterNumber(u"  "), u"");
  EXPECT_EQ(getTextAfterNumber(u" kg"), u" kg");
}

TEST(NumberText, MakesFormatsThatNumbersCanBeWrittenWith) {
  const Text format = createNumberFormatString(u" 12.5 %", 3, 2);
  // The percent sign of the unit is doubled, or formatNumber would take it for the start of a
  // placeholder.
  EXPECT_EQ(format, u"%.2f %%");
  // 0.125 is exact in binary and lies halfway, so it is rounded to the even digit, 0.12.
  EXPECT_EQ(foundation::formatNumber(toUtf8(format), 0.125), "0.12 %");
  EXPECT_EQ(createNumberFormatString(u"-12 d", 2, 0), u"%d d");
  EXPECT_EQ(createNumberFormatString(u"12 d", 1, 0), u"");
  EXPECT_EQ(createNumberFormatString(u"-1-2", 2, 0), u"");
}

TEST(NumberText, ReadsYesWithoutLeadingBlanks) {
  for (const TextView yes : {u"yes  ", u"Yc_Yes", u"YC_ON", u"1"}) {
    EXPECT_TRUE(evaluateYesString(yes)) << toUtf8(yes);
  }
  for (const TextView no : {u" yes", u"TRUE", u"NO", u"", u"11"}) {
    EXPECT_FALSE(evaluateYesString(no)) << toUtf8(no);
  }
}

TEST(NumberText, CountsUpInParentheses) {
  EXPECT_EQ(incrementNumberInParentheses(u"Plan (9) x"), u"Plan (10) x");
  // Parentheses without a number count as 0, so the text in them is replaced by 1.
  EXPECT_EQ(incrementNumberInParentheses(u"Plan (copy)"), u"Plan (1)");
  EXPECT_EQ(incrementNumberInParentheses(u"Plan )("), u"Plan )(");
}

TEST(NumberText, WritesNumbers) {
  EXPECT_EQ(convertDToA(-1.5), u"-1.500000");
  // 1e300 has 301 digits before the point, and the point and six decimals make 308.
  EXPECT_EQ(convertDToA(1e300).size(), 308u);
}

}  // namespace
}  // namespace app::KlBATool

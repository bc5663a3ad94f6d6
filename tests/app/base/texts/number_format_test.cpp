/*
 * Checks that typed numbers are read by the format in which they are shown, with groups and units
 * taken out but the decimal mark left as typed.
 */
#include "app/base/texts/number_format.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(NumberFormats, ReadWhatTheyShow) {
  // With I.III,DD the dot separates groups, so it needs exactly three digits behind it and 1.5 is
  // refused. With I.DDD a comma is accepted as decimal mark in 1,5, but 1,234 could also be a
  // group and is refused rather than guessed.
  const struct {
    TextView format;
    TextView typed;
    TextView number;  // empty: refused
  } cases[] = {
      {u"I.III,DD", u"1.000", u"1000"},
      {u"I.III,DD", u"1000", u"1000"},
      {u"I.III,DD", u" -1.234.567,5 ", u"-1234567,5"},
      {u"I.III,DD", u"1.5", u""},
      {u"I.III,DD", u"10.00", u""},
      {u"I.III,DD", u"1.0000", u""},
      {u"I.III,DD", u".000", u""},
      {u"I,III.DD", u"1,234.5", u"1234.5"},
      {u"I,III.DD", u"1,5", u""},
      {u"I.DDD", u"1.234", u"1.234"},
      {u"I.DDD", u"1,5", u"1,5"},
      {u"I.DDD", u"1,234", u""},
      {u"I,DD", u"1.000", u""},
      {u"I,DD", u",5", u",5"},
      {u"I", u"12", u"12"},
      {u"I,DD", u"\uFF11\uFF12\uFF0C\uFF15", u"12,5"},
      {u"I.III,DD €", u"1.234,50 €", u"1234,50"},
      {u"$ I,III.DD", u"$ 3.5", u"3.5"},
      {u"I.DDD", u"75 %", u"75"},
      {u"", u"0.5", u"0.5"},
      {u"I.DDD", u"", u""},
      {u"I.DDD", u"-", u""},
      {u"I.DDD", u"x", u""},
      {u"I.DDD", u"1.2.3", u""},
      {u"I.DDD", u"1e5", u""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(NumberFormat(c.format).read(c.typed).value_or(Text()), c.number)
        << toUtf8(c.format) << ": " << toUtf8(c.typed);
  }
  // The example leaves out the unit of the format.
  EXPECT_EQ(NumberFormat(u"I.III,DD €").example(), u"1.234,5");
}

}  // namespace
}  // namespace app

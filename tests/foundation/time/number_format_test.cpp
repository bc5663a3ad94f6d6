#include "foundation/time/number_format.h"

#include <gtest/gtest.h>

namespace foundation {
namespace {

TEST(NumberFormat, WritesNumbers) {
  const struct {
    const char16_t* format;
    double value;
    const char* text;
  } cases[] = {
      {u"I.DDDDDD", 3.14159265, "3.141593"},
      {u"I.DDDDDD", -2.5, "-2.500000"},
      {u"I.DDDDDD", -0.5, "-0.500000"},
      {u"I.DDDDDD", 0.9999999, "1.000000"},
      {u"I.DDDDDD", -0.9999999, "-1.000000"},
      {u"I.DDDDDD", -0.0000001, "0.000000"},
      {u"I.DDDDDD", 0, "0.000000"},
      {u"I.DD", 1.005, "1.01"},
      {u"I,III.DD", 1234567.891, "1,234,567.89"},
      {u"I,III.DD", -1234.5, "-1,234.50"},
      {u"I,III.DD", -123.5, "-123.50"},
      {u"I", 3.7, "3"},
      {u"I", -1.5, "-1"},
      {u"I", 1.23e30, "1229999999999999959718843908096"},
      {u"IDD", 3.5, "350"},
      {u"I.DD h", 2.25, "2.25 h"},
      {u"  I.D", 2.25, "2.3"},
      {u"(a) I.D (b) I.D (c)", 2.5, "(a) 2.5 (b) 2.5 (c)"},
      {u"", 2.5, ""},
  };
  for (const auto& c : cases) {
    // Starting from another pattern shows that setFormat() leaves nothing of the old one.
    Local<KlDoubleFormat> format(u"a.I.D.z");
    format.setFormat(c.format);
    EXPECT_EQ(format.doubleToString(c.value).toUtf8(), c.text) << c.value;
  }
  const Local<KlDoubleFormat> manyDecimals(u"I.DDDDDDDDDDDDDDDDDDDD");
  // Twenty decimals are asked for, but only fifteen are written, after "0.".
  EXPECT_EQ(manyDecimals.doubleToString(0.5).length(), 17u);
  EXPECT_EQ(KlDoubleFormat::stringToDouble(u"12.5"), 12.5);
}

}  // namespace
}  // namespace foundation

#include "app/base/texts/amount_text.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(AmountText, ReadsAmountsOfManyCountries) {
  constexpr std::optional<double> kNone;
  const struct {
    TextView text;
    std::optional<double> number;
    char16_t decimalMark;
  } cases[] = {
      {u"1.200,50", 1200.5, u','},
      {u" -1,200.50", -1200.5, u'.'},
      {u"1'200.50 CHF", 1200.5, u'.'},
      {u"1\u2019200", 1200, 0},
      {u"+1\u202F200\u202F300,5", 1200300.5, u','},
      {u"1.200.300", 1200300, u','},
      {u"1.200", 1.2, 0},
      {u"0,125", 0.125, u','},
      {u"1234.567", 1234.567, u'.'},
      {u",5 h", 0.5, u','},
      {u"40,", 40, u','},
      {u"2,5 days, or 3", 2.5, u','},
      {u"12 40 8", 12, 0},
      {u"1e3", 1000, 0},
      // Neither dates, nor numbers of versions, nor lists
      {u"12.03.2027", kNone, 0},
      {u"1,2,3", kNone, 0},
      {u"1,200.500,5", kNone, 0},
      {u"nan", kNone, 0},
      {u"-", kNone, 0},
      {u"", kNone, 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(leadingAmount(c.text), c.number) << toUtf8(c.text);
    EXPECT_EQ(decimalMarkOf(c.text), c.decimalMark) << toUtf8(c.text);
  }
}

TEST(AmountText, OtherAmountsTellGroupsFromDecimals) {
  EXPECT_EQ(withoutGroups(u"1.200", u','), u"1200");
  EXPECT_EQ(withoutGroups(u"1.200", u'.'), u"1.200");
  EXPECT_EQ(withoutGroups(u"1.25", u','), u"1.25") << "no group";
}

}  // namespace
}  // namespace app

/*
 * Checks how amounts are read when either a dot or a comma may be the decimal mark. leadingAmount
 * reads one text by itself, while a DecimalMark collects through look() which mark the texts prove
 * and answers with told(), or 0 if nothing is proven. A mark proven elsewhere in a column then
 * settles amounts that are ambiguous alone.
 */
#include "app/base/texts/amount_text.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(AmountText, ReadsAmountsOfManyCountries) {
  constexpr std::optional<double> kNone;
  // One mark before exactly three digits proves nothing, so 1.200 reads as 1.2 and tells 0. A
  // leading 0 or four digits before the mark rule out a group, as in 0,125 and 1234.567. The
  // repeated dot of 1.200.300 must separate groups, which leaves the comma for decimals.
  const struct {
    TextView text;
    std::optional<double> number;
    char16_t decimalMark = 0;
  } cases[] = {
      {u"1.200,50", 1200.5, u','},
      {u" -1,200.50", -1200.5, u'.'},
      {u"1'200.50 CHF", 1200.5, u'.'},
      {u"1\u2019200", 1200},
      {u"+1\u202F200\u202F300,5", 1200300.5, u','},
      {u"1.200.300", 1200300, u','},
      {u"1.200", 1.2},
      {u"0,125", 0.125, u','},
      {u"1234.567", 1234.567, u'.'},
      {u",5 h", 0.5, u','},
      {u"40,", 40, u','},
      {u"2,5 days, or 3", 2.5, u','},
      {u"12 40 8", 12},
      {u"1e3", 1000},
      // Neither dates, nor numbers of versions, nor lists
      {u"12.03.2027", kNone},
      {u"1,2,3", kNone},
      {u"1,200.500,5", kNone},
      {u"nan", kNone},
      {u"-", kNone},
      {u"", kNone},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(leadingAmount(c.text), c.number) << toUtf8(c.text);
    DecimalMark mark;
    mark.look(c.text);
    EXPECT_EQ(mark.told(), c.decimalMark) << toUtf8(c.text);
  }
}

TEST(AmountText, OtherAmountsTellGroupsFromDecimals) {
  EXPECT_EQ(withoutGroups(u"1.200", u','), u"1200");
  EXPECT_EQ(withoutGroups(u"1.200", u'.'), u"1.200");
  EXPECT_EQ(withoutGroups(u"1.25", u','), u"1.25") << "no group";
  EXPECT_EQ(leadingAmount(u"1.200 EUR", u','), 1200);
}

TEST(AmountText, AColumnTellsItsDecimalMark) {
  // 950,50 proves the comma and so turns 1.200 from 1.2 into 1200, which is why it gives meaning.
  // 2.5 proves the dot, but 2.375 is read that way already.
  const struct {
    const char* what;
    std::vector<TextView> amounts;
    char16_t told, ofNewAmounts;
    bool givesMeaning;
  } cases[] = {{"none tells it", {u"12", u"2.375"}, 0, u'.', false},
               {"one tells what others mean", {u"1.200", u"950,50"}, u',', u',', true},
               {"one tells what they mean anyway", {u"2.375", u"2.5"}, u'.', u'.', false},
               {"two disagree", {u"1.200", u"950,50", u"950.50"}, 0, 0, true}};
  for (const auto& c : cases) {
    DecimalMark mark;
    for (const TextView amount : c.amounts) mark.look(amount);
    EXPECT_EQ(mark.told(), c.told) << c.what;
    EXPECT_EQ(mark.ofNewAmounts(0), c.ofNewAmounts) << c.what;
    EXPECT_EQ(mark.givesMeaning(0), c.givesMeaning) << c.what;
  }
}

}  // namespace
}  // namespace app

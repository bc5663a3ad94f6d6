/*
 * Checks the two-way mapping between symbolic names and the integers they stand for. One test
 * walks the name tables of categories 1 to 37, sending each name through getValue and each value
 * through getYCDefineString; two lists of cases then pin the edges of either direction. A name is
 * looked up on its own, whereas a number needs its category.
 */
#include "app/settings/symbolic_names.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using namespace RyDefineMapper;

TEST(SymbolicNames, EveryNameOfEveryCategoryLeadsToItsValueAndBack) {
  EXPECT_EQ(allNames().size(), 439u);
  for (int number = 1; number <= 37; ++number) {
    const YCDefineContext category{number};
    EXPECT_FALSE(namesOf(category).empty()) << number;
    for (const auto& [name, value] : namesOf(category)) {
      EXPECT_EQ(getValue(name), value) << toUtf8(name);
      EXPECT_EQ(getYCDefineString(category, value), name) << toUtf8(name);
    }
  }
}

// Leading spaces are skipped, but a trailing space, a tab or lower case makes the name unknown.
// Unknown gives an empty optional, not 0, because 0 is the value of YC_NIL.
TEST(SymbolicNames, ReadsNames) {
  const struct {
    TextView name;
    std::optional<int> value;
  } cases[] = {
      {u"HatchStyleWeave", 2034},
      {u"RUSSIAN_CHARSET", 204},
      {u"YC_AND_SYMBOL", 5},
      {u"GS_BACKWARD", 5},
      {u"YC_UNUSED", -9999},
      {u"YC_NIL", 0},
      {u"  YC_LEFT", -3},
      {u"YC_LEFT ", {}},
      {u"\tYC_LEFT", {}},
      {u"yc_left", {}},
      {u"", {}},
      {u"  ", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(getValue(c.name), c.value) << toUtf8(c.name);
}

// The same 2 is YC_BOTTOM as an alignment and YC_SOLID as a line type. Values without a name, and
// categories 0 and 38 just outside the range, give empty text.
TEST(SymbolicNames, WritesANameOnlyWithinItsCategory) {
  using enum YCDefineContext;
  const struct {
    YCDefineContext category;
    int value;
    TextView name;
  } cases[] = {
      {alignment, 2, u"YC_BOTTOM"},
      {lineType, 2, u"YC_SOLID"},
      {lineType, 118, u"YC_LINE_TYPE_18"},
      {lineType, 119, u""},
      {color, 0, u""},
      {color, 10, u"YC_PALE_BLUE"},
      {fillPattern, 2046, u"HatchStyleSolidDiamond"},
      {fontStyle, 16, u"YC_BOLD_ITALIC_UNDERLINED_STRIKED_OUT"},
      {fontStyle, 17, u""},
      {layerShape, 36866, u"YC_RECTANGLE_NW_SE"},
      {YCDefineContext{0}, 1, u""},
      {YCDefineContext{38}, 1, u""},
  };
  for (const auto& c : cases) EXPECT_EQ(getYCDefineString(c.category, c.value), c.name) << c.value;
}

}  // namespace
}  // namespace app

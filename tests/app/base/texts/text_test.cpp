/*
 * Checks the basic text functions and the filling of text patterns. Malformed input is answered
 * with a defined result: toInt gives 0 or the nearest limit, formatText leaves a place it cannot
 * fill as it stands, and loadString gives an empty text.
 */
#include "app/base/texts/text.h"

#include <gtest/gtest.h>

#include "app/base/texts/resource_text.h"

namespace app {
namespace {

TEST(Text, ReadsWholeNumbersLikeStoredFilesNeedIt) {
  // Reading stops at the first character that does not fit, and a sign must touch its digits, so
  // "- 3" is 0. Values beyond the range of int are clamped.
  const struct {
    TextView text;
    int number;
  } cases[] = {
      {u"12abc", 12},
      {u" \t-7", -7},
      {u"+3", 3},
      {u"- 3", 0},
      {u"", 0},
      {u"abc", 0},
      {u"2147483648", 2147483647},
      {u"-99999999999999999999", -2147483647 - 1},
  };
  for (const auto& c : cases) EXPECT_EQ(toInt(c.text), c.number) << toUtf8(c.text);
}

TEST(Text, IgnoresCaseUnitByUnit) {
  EXPECT_TRUE(equalIgnoringCase(u"Größe Ж", u"gRÖßE ж"));
  EXPECT_FALSE(equalIgnoringCase(u"ab", u"abc"));
  // Texts that are equal without regard to case must have the same hash, or a hashed container
  // would not find them.
  EXPECT_EQ(IgnoringCase()(u"Größe"), IgnoringCase()(u"GRÖßE"));
}

TEST(Text, TrimsOnlyWhiteSpaceAtTheEnds) {
  EXPECT_EQ(trim(u" \r\na b\t "), u"a b");
  EXPECT_EQ(trimLeft(u"  "), u"");
  EXPECT_EQ(trimRight(u""), u"");
}

TEST(Text, ReplacesInOnePass) {
  // Inserted text is not searched again; otherwise replacing X by XX would never end.
  EXPECT_EQ(replaceAll(u"aXbX", u"X", u"XX"), u"aXXbXX");
  EXPECT_EQ(replaceAll(u"abc", u"", u"x"), u"abc");
}

TEST(ResourceText, FillsPlacesAndLeavesTheRest) {
  // %1 picks a value by number, while %s and %ld take the next one in turn. With two values, a
  // third place such as %d stays in the text.
  const struct {
    TextView pattern;
    TextView result;
  } cases[] = {
      {u"%2 before %1", u"b before a"}, {u"%s, %ld%%, %d", u"a, b%, %d"},
      {u"%s%n%s%s", u"a%nb%s"},         {u"100%", u"100%"},
      {u"%9 %x %l", u"%9 %x %l"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(formatText(c.pattern, {u"a", u"b"}), c.result) << toUtf8(c.pattern);
  }
  EXPECT_EQ(formatText(u"%1%2", {u"%2", u"x"}), u"%2x") << "values are no patterns";
}

TEST(ResourceText, FindsTextsByTheirNumber) {
  EXPECT_EQ(loadString(10001), u"String;1;");
  EXPECT_EQ(loadString(11383), u"\n\nThe correct syntax is \"%s\".");
  EXPECT_EQ(loadString(10006), u"");
  EXPECT_EQ(loadString(1'000'000), u"");
}

}  // namespace
}  // namespace app

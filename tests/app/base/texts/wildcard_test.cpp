#include "app/base/texts/wildcard.h"

#include <gtest/gtest.h>

namespace app::KlBATool {
namespace {

TEST(Wildcard, MatchesWholeTexts) {
  const struct {
    TextView pattern;
    TextView text;
    bool matches;
  } cases[] = {
      {u"a*c", u"abbc", true},  {u"a*c", u"abcd", false}, {u"*", u"", true},
      {u"", u"", true},         {u"", u"a", false},       {u"*ab?", u"aabxabc", true},
      {u"a?", u"a", false},     {u"a\\*c", u"a*c", true}, {u"a\\*c", u"abc", false},
      {u"a\\b", u"a\\b", true}, {u"a\\", u"a\\", false},  {u"a**", u"a", true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(matchWildcardWithEscapes(c.pattern, c.text), c.matches) << toUtf8(c.pattern);
  }
}

}  // namespace
}  // namespace app::KlBATool

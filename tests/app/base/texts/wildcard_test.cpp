/*
 * Checks that a wildcard pattern must cover the whole text, with and without the backslash as an
 * escape.
 */
#include "app/base/texts/wildcard.h"

#include <gtest/gtest.h>

namespace app::KlBATool {
namespace {

TEST(Wildcard, MatchesWholeTexts) {
  // Matching *ab? against aabxabc needs a second try: the first "ab" with x for ? leaves "abc"
  // over, so the star has to stretch to the last "ab". A backslash at the end matches itself only
  // without escapes.
  const struct {
    TextView pattern;
    TextView text;
    bool plain;
    bool withEscapes;
  } cases[] = {
      {u"a*c", u"abbc", true, true},    {u"a*c", u"abcd", false, false},
      {u"*", u"", true, true},          {u"", u"", true, true},
      {u"", u"a", false, false},        {u"*ab?", u"aabxabc", true, true},
      {u"a?", u"a", false, false},      {u"a\\*c", u"a*c", false, true},
      {u"a\\*c", u"abc", false, false}, {u"a\\b", u"a\\b", true, true},
      {u"a\\", u"a\\", true, false},    {u"a**", u"a", true, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(matchWildcard(c.pattern, c.text), c.plain) << toUtf8(c.pattern);
    EXPECT_EQ(matchWildcardWithEscapes(c.pattern, c.text), c.withEscapes) << toUtf8(c.pattern);
  }
}

}  // namespace
}  // namespace app::KlBATool

/*
 * Checks wildcard matching, cutting out a piece, reversible scrambling and comparison without
 * regard to case. Scrambling depends on a counter that the caller owns and that moves on with each
 * character, so restoring needs the same start value.
 */
#include "app/base/texts/text_pieces.h"

#include <gtest/gtest.h>

namespace app::KlBATool {
namespace {

TEST(Wildcard, MatchesWholeTexts) {
  // A backslash is an ordinary character for matchWildcard, but makes the star literal for
  // matchWildcardWithEscapes.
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

TEST(TextPieces, TakesOutAPiece) {
  Text text = u"1 two";
  // The result is the index where the piece was; an empty piece is not found anywhere.
  EXPECT_EQ(removeSubString(text, u"two"), 2u);
  EXPECT_EQ(removeSubString(text, u""), std::nullopt);
}

TEST(TextPieces, ScramblesAndRestores) {
  const Text text = u"Layer\n[Größe]\x01";
  int counter = 3;
  const Text scrambled = scrambleString(text, counter);
  EXPECT_EQ(counter, 3 + static_cast<int>(text.size()));
  EXPECT_EQ(scrambled.substr(0, 6), u"Oe|cu\n");
  // The first call has moved the counter on by the size of the text, so it must be set back to 3
  // before the second call can undo the first.
  counter = 3;
  EXPECT_EQ(scrambleString(scrambled, counter), text);
  // The unit U+FFFF counts as -1, so units are summed as signed 16-bit values.
  EXPECT_EQ(getCharacterSum(u"a\uFFFF"), 'a' - 1);
}

TEST(TextPieces, ComparesIgnoringCase) {
  EXPECT_EQ(compareNoCase(u"Ärger", u"äRGER"), 0);
  // The shorter text gives 1 here, not a negative number as strcmp would.
  EXPECT_EQ(compareNoCase(u"a", u"ab"), 1);
  EXPECT_LT(compareNoCase(u"A", u"b"), 0);
}

}  // namespace
}  // namespace app::KlBATool

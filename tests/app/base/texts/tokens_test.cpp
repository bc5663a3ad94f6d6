/*
 * Checks splitting a text into words and quoted texts, and counting a repeated character, both by
 * a position that the caller passes along.
 */
#include "app/base/texts/tokens.h"

#include <gtest/gtest.h>

namespace app::KlBATool {
namespace {

TEST(Tokens, AreWordsAndQuotedTexts) {
  // The last quote is never closed, so its token runs to the end of the text. The empty token
  // after it sets the position back to 0, so a loop has to stop there or it would start over.
  const Text text = u"  one \"two three\" \"four";
  std::size_t position = 0;
  for (const TextView token : {u"one", u"two three", u"four", u""}) {
    EXPECT_EQ(getNextToken(text, position), token);
  }
  EXPECT_EQ(position, 0u);
}

TEST(Tokens, RepeatUpToTheEndGiven) {
  std::size_t position = 1;
  // The end is exclusive: from 1 up to 4 there are three of the four D.
  EXPECT_EQ(countRepeatedCharacter(u'D', u"xDDDD", position, 4), 3);
  EXPECT_EQ(position, 4u);
}

}  // namespace
}  // namespace app::KlBATool

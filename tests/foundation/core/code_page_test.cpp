/*
 * Converts between single-byte code pages and UTF-16 and back, for all 256 bytes and for chosen
 * characters.
 */
#include "foundation/core/code_page.h"

#include <gtest/gtest.h>

namespace foundation {
namespace {

TEST(CodePage, EveryByteComesBack) {
  for (const CodePage page : {CodePage::windows1252, CodePage::dos850}) {
    for (int byte = 0; byte < 256; ++byte) {
      const char character = static_cast<char>(byte);
      const std::u16string text = decode(page, {&character, 1});
      ASSERT_EQ(text.size(), 1u);
      EXPECT_EQ(encode(page, text[0]), character) << byte;
    }
  }
}

TEST(CodePage, KnowsTheCharactersOfBothPages) {
  EXPECT_EQ(decode(CodePage::windows1252, "5 \x80, \x9C\xE4\xFF"), u"5 €, œäÿ");
  EXPECT_EQ(decode(CodePage::dos850, "\x80\x9F\x84\xB0\xE1\xFE"), u"Çƒä░ß■");
  // Byte 0x80 is the euro sign here, so U+0080 has no byte and becomes a question mark, as ж does.
  EXPECT_EQ(encode(CodePage::windows1252, u"ä€ж\x80"), "\xE4\x80??");
  EXPECT_EQ(encode(CodePage::dos850, u"ä€"), "\x84?");
}

}  // namespace
}  // namespace foundation

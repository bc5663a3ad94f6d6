/*
 * Checks conversion between UTF-16 and UTF-8: sound text must survive in both directions, at the
 * edges of the encoded lengths, while malformed input on either side must come out as U+FFFD.
 */
#include "platform/utf8.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(Utf8, GoesBothWays) {
  const struct {
    std::u16string_view text;
    std::string_view bytes;
  } cases[] = {
      {u"", ""},
      {u"aä€😀", "a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80"},
      {u"\x7F\x80\u07FF\u0800\uFFFF", "\x7F\xC2\x80\xDF\xBF\xE0\xA0\x80\xEF\xBF\xBF"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(toUtf8(c.text), c.bytes);
    EXPECT_EQ(fromUtf8(c.bytes), c.text);
  }
}

// A sequence cut short gives one U+FFFD for its valid start, as F0 9F 98 does; ED A0 80 gives
// three, since A0 may not follow ED.
TEST(Utf8, ReplacesWhatIsBroken) {
  const struct {
    const char* what;
    std::string_view bytes;
    std::u16string_view text;
  } cases[] = {
      {"lone continuation", "a\x80z", u"a\uFFFDz"},
      {"overlong", "\xC0\xAF", u"\uFFFD\uFFFD"},
      {"encoded surrogate", "\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},
      {"beyond the last character", "\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},
      {"cut short by a character", "\xE2\x82z", u"\uFFFDz"},
      {"cut short by the end", "\xF0\x9F\x98", u"\uFFFD"},
  };
  for (const auto& c : cases) EXPECT_EQ(fromUtf8(c.bytes), c.text) << c.what;

  const char16_t unpaired[] = {u'a', 0xD83D, u'b', 0xDE00, 0xD83D};
  // Split before the b, which would otherwise be read as another hex digit of \xBD.
  EXPECT_EQ(toUtf8({unpaired, 5}),
            "a\xEF\xBF\xBD"
            "b\xEF\xBF\xBD\xEF\xBF\xBD");
}

}  // namespace
}  // namespace platform

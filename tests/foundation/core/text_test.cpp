/*
 * Checks a UTF-16 string that owns its memory or writes into a borrowed buffer, and number
 * formatting with patterns that may not fit the number. Positions count 16-bit units, so a
 * character outside the basic plane takes two.
 */
#include "foundation/core/text.h"

#include <gtest/gtest.h>

#include <functional>

#include "foundation/core/error.h"
#include "foundation/core/format_number.h"

namespace foundation {
namespace {

TEST(KlString, ChangesItsText) {
  // Positions past the end are drawn back to it, and a missing length means the rest. Overwriting
  // three units with x and filling turns abcdef into ax, two blanks and ef. Replacing a by aa in
  // aba counts 2, as inserted text is not searched again. 1e30 needs 38 characters, so a small
  // fixed buffer would not do.
  const struct {
    const char* what;
    std::u16string text;
    std::function<void(KlString&)> change;
    std::u16string result;
  } cases[] = {
      {"append itself", u"ab", [](KlString& s) { s.append(s); }, u"abab"},
      {"append some", u"ab", [](KlString& s) { s.append(u"xyz", 2); }, u"abxy"},
      {"remove the rest", u"abcd", [](KlString& s) { s.remove(1); }, u"a"},
      {"remove some", u"abcd", [](KlString& s) { s.remove(1, 2); }, u"ad"},
      {"remove behind", u"abcd", [](KlString& s) { s.remove(4, 1); }, u"abcd"},
      {"insert past the end", u"ab", [](KlString& s) { s.insertString(9, u"c"); }, u"abc"},
      {"overwrite a part", u"abcd", [](KlString& s) { s.overwriteAt(1, u"xyz", 2); }, u"axyd"},
      {"overwrite and fill", u"abcdef", [](KlString& s) { s.overwriteAt(1, u"x", 3, true); },
       u"ax  ef"},
      {"overwrite past the end", u"ab", [](KlString& s) { s.overwriteAt(1, u"xyz"); }, u"axyz"},
      {"trim", u"  a b  ", [](KlString& s) { s.trimLeft(), s.trimRight(); }, u"a b"},
      {"trim blanks only", u"   ", [](KlString& s) { s.trimRight(); }, u""},
      {"reverse keeps pairs", u"a\U0001F600b", [](KlString& s) { s.reverse(); }, u"b\U0001F600a"},
      {"case", u"aÄß", [](KlString& s) { s.toUpper(); }, u"AÄß"},
      {"replace", u"aba", [](KlString& s) { EXPECT_EQ(s.replaceAll(u"a", u"aa"), 2); }, u"aabaa"},
      {"large number", u"", [](KlString& s) { s.appendDouble(1e30); },
       u"1000000000000000019884624838656.000000"},
  };
  for (const auto& c : cases) {
    KlString text(c.text);
    c.change(text);
    EXPECT_EQ(text.toUtf8(), KlString(c.result).toUtf8()) << c.what;
  }
}

TEST(KlString, FindsWithinAWindow) {
  const KlString text(u"abc");
  EXPECT_EQ(text.find(u"b", 0, 1), 1);  // a match right behind the window counts
  EXPECT_EQ(text.find(u"c", 0, 1), -1);
  EXPECT_EQ(text.find(u"a", 3), -1);
  // A negative start counts as 0.
  EXPECT_EQ(text.findOneOf(u"xc", -5), 2);
}

TEST(KlString, StepsBackByCharacters) {
  const KlString text(u"a\U0001F600b");
  // The pair fills units 1 and 2, so going back from 3 leads to 1, and from its middle, 2, to its
  // start. 0 stays, and places outside of 0 to 4 give -1.
  const std::pair<int, int> places[] = {{4, 3}, {3, 1}, {2, 1}, {1, 0}, {0, 0}, {5, -1}, {-1, -1}};
  for (const auto& [from, to] : places) EXPECT_EQ(text.prevCharIndex(from), to) << from;
}

TEST(KlString, ReadsNumbers) {
  EXPECT_EQ(KlString(u" +12abc").toLong(), 12);
  // Too small for 32 bits, so the result stops at the limit.
  EXPECT_EQ(KlString(u"-99999999999").toLong(), INT32_MIN);
  EXPECT_EQ(KlString(u"x").toLong(), 0);
  EXPECT_EQ(KlString(u"1.5e2,").toDouble(), 150.0);
  // The C library's strtod would read the first three letters as infinity.
  EXPECT_EQ(KlString(u"Info").toDouble(), 0.0);
}

TEST(KlString, WritesIntoABorrowedBuffer) {
  // Room for three characters and the closing zero. A fourth needs 5 units, and a borrowed buffer
  // cannot grow, so append fails and leaves the text as it was.
  char16_t buffer[4] = u"abc";
  KlString first = KlString::borrow(buffer, 4);
  KlString text = std::move(first);  // takes the buffer along
  text.clear();
  text.append(u"xyz");
  EXPECT_EQ(std::u16string(buffer), u"xyz");
  try {
    text.append(u"!");
    FAIL();
  } catch (const KlError& error) {
    EXPECT_EQ(error.getErrorCode(), 7);
    EXPECT_STREQ(error.what(), "KlString::internalResize: bufferSize of 5 needed!");
  }
  EXPECT_EQ(std::u16string(buffer), u"xyz");
}

TEST(FormatNumber, TakesOneSoundConversion) {
  EXPECT_EQ(formatNumber("no. %03ld%%", std::int64_t{-7}), "no. -07%");
  // Only 32 bits are printed, despite the 64-bit argument.
  EXPECT_EQ(formatNumber("%lx", std::int64_t{-1}), "ffffffff");
  // The nearest double lies just below 1.005, so it rounds down.
  EXPECT_EQ(formatNumber("%-6.2f|", 1.005), "1.00  |");
  EXPECT_EQ(formatNumber("%g", 0.5), "0.5");
  // A pattern needs exactly one conversion that fits a number; others come back unchanged, since
  // printf would read arguments that are not there or of another type.
  for (const char* unsound : {"%s", "%d %d", "%n", "%"}) {
    EXPECT_EQ(formatNumber(unsound, std::int64_t{1}), unsound);
  }
}

}  // namespace
}  // namespace foundation

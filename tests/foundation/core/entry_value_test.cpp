/*
 * Checks a value that is empty or holds a text, integer, time, number or object. Copies must be
 * independent of their origin, while a value tied to a text source follows that source until it is
 * replaced.
 */
#include "foundation/core/entry_value.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "foundation/core/text.h"

namespace foundation {
namespace {

TEST(EntryValue, KeepsTextsOfAnyLengthUpToTheirFirstZero) {
  using namespace std::string_view_literals;
  const struct {
    std::u16string_view given;
    std::u16string_view kept;
  } cases[] = {
      {u""sv, u""sv},
      {u"1234567"sv, u"1234567"sv},  // the longest without memory of its own
      {u"12345678"sv, u"12345678"sv},
      {u"1234\0005678"sv, u"1234"sv},
      {u"12345678\0009"sv, u"12345678"sv},
  };
  for (const auto& [given, kept] : cases) {
    EntryValue value(given);
    EXPECT_TRUE(value.isText());
    EXPECT_EQ(value.text(), kept);
    const EntryValue copy = value;
    const EntryValue moved = std::move(value);
    // Overwriting the origin must not reach the texts of the copy and the moved value, whether
    // they lie inside the value or in memory of their own.
    value = EntryValue(42);
    EXPECT_EQ(copy.text(), kept);
    EXPECT_EQ(moved.text(), kept);
    EXPECT_FALSE(value.isText());
  }
}

TEST(EntryValue, IsOfOneKind) {
  // All but the empty value hold some kind of 7, yet each answers only for its own kind: the text
  // \"7\" is no integer, and the integer is no time.
  const EntryValue values[] = {{}, EntryValue(u"7"), std::int32_t{7}, Seconds{7}, 7.0};
  const std::vector<bool> kinds[] = {{false, false, false, false},
                                     {true, false, false, false},
                                     {false, true, false, false},
                                     {false, false, true, false},
                                     {false, false, false, true}};
  for (std::size_t i = 0; i < std::size(values); ++i) {
    const EntryValue& value = values[i];
    EXPECT_EQ((std::vector{value.isText(), value.integer() == 7, value.time() == 7u,
                           value.number() == 7.0}),
              kinds[i])
        << i;
    EXPECT_EQ(value.object(), nullptr);
  }
}

TEST(EntryValue, HasTheTextOfItsSourceUntilItIsReplaced) {
  struct Source final : TextSource {
    std::u16string present = u"1.2";
    int replacements = 0;
    std::u16string_view text() const override { return present; }
    void replaced() override { ++replacements; }
  } source;
  std::vector<EntryValue> values;
  values.emplace_back(source);
  // The vector moves its elements only if moving cannot throw. A copy would keep 1.2 as a plain
  // text and lose the tie to the source.
  values.resize(99);  // moves it
  const EntryValue copy = values[0];
  source.present = u"a text that is too long for an entry";
  EXPECT_TRUE(values[0].isText());
  EXPECT_EQ(values[0].text(), source.present);
  EXPECT_EQ(copy.text(), u"1.2");
  // Neither moving the value nor destroying what was moved from counts as a replacement.
  EXPECT_EQ(source.replacements, 0);
  values[0] = copy;
  EXPECT_EQ(source.replacements, 1);
}

TEST(EntryValue, HoldsItsObject) {
  const Ref<KlObject> object = make<KlString>(u"held");
  const std::uint32_t alone = object->referenceCount();
  {
    EntryValue value(object.get());
    std::vector<EntryValue> copies(3, value);
    copies[1] = {};
    EXPECT_EQ(copies[2].object(), object.get());
    // The value and three copies make four holders, and clearing one copy leaves three.
    EXPECT_EQ(object->referenceCount(), alone + 3);
  }
  EXPECT_EQ(object->referenceCount(), alone);
}

}  // namespace
}  // namespace foundation

/*
 * Checks where the caret stands in text that runs left to right, right to left or both. Places
 * count characters in reading order, while spans and carets are positions on the line, and the
 * tests go from one to the other and back.
 */
#include "platform/graphics/text/caret_places.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace platform {
namespace {

// The letters in the order in which they stand, from left to right.
std::u16string asItStands(std::u16string_view text, const CaretPlaces& places) {
  // Sorting by the left edge of each letter's span gives the visible order. `find` takes the first
  // match, so the letters of a text must differ.
  std::u16string letters(text);
  std::ranges::sort(letters, {}, [&](char16_t letter) {
    const std::size_t place = text.find(letter);
    return places.spansOf(place, place + 1).at(0).from;
  });
  return letters;
}

TEST(CaretPlaces, FollowTheLettersWhateverWayTheyAreRead) {
  const struct {
    const char* what;
    std::u16string text, standing;
    bool usually, rightToLeft;
    std::size_t selected;  // parts of the selection of its second to fourth letter
  } cases[] = {
      {"English", u"abcde", u"abcde", false, false, 1},
      {"Hebrew", u"אבגדה", u"הדגבא", false, true, 1},
      {"a Hebrew word behind an English one", u"ab אגד", u"ab דגא", false, false, 2},
      {"an English word in a Hebrew line", u"אב cd", u"cd בא", true, true, 2},
      {"Arabic, whose letters join", u"بتثجح", u"حجثتب", false, true, 1},
      {"digits where all is read from right to left", u"12345", u"12345", true, true, 1},
  };
  const Font font = Font::make(u"Arial", 20);
  for (const auto& c : cases) {
    const CaretPlaces places(c.text, font, c.usually);
    EXPECT_EQ(places.rightToLeft(), c.rightToLeft) << c.what;
    EXPECT_EQ(asItStands(c.text, places), c.standing) << c.what;
    EXPECT_EQ(places.spansOf(1, 4).size(), c.selected) << c.what;
    for (std::size_t place = 0; place <= c.text.size(); ++place) {
      const double x = places.caretAt(place);
      // Positions are compared, not places, because two places can share one position where the
      // reading direction changes.
      EXPECT_EQ(places.caretAt(places.placeAt(x + 0.1)), x) << c.what << place;
    }
  }
  EXPECT_EQ(CaretPlaces(u"", font, true).placeAt(7), 0u);
}

}  // namespace
}  // namespace platform

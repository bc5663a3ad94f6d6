/*
 * Walks through texts with nextTextToken, which returns the next token without the blanks around
 * it and moves the position behind the delimiter.
 */
#include "canvas/figures/text_token.h"

#include <gtest/gtest.h>

#include <vector>

namespace canvas {
namespace {

TEST(TextToken, CutsAtDelimiters) {
  struct Step {
    std::optional<std::u16string_view> token;
    std::size_t position;
    bool operator==(const Step&) const = default;
  };
  const struct {
    std::u16string_view text;
    char16_t delimiter;
    std::vector<Step> steps;
  } cases[] = {
      {u"  12 34", u' ', {{u"12", 5}, {u"34", 7}, {std::nullopt, 7}}},
      {u"a, b ,, c d", u',', {{u"a", 2}, {u"b", 6}, {std::nullopt, 7}, {u"c d", 11}}},
      {u"   ", u' ', {{std::nullopt, 3}}},
      {u"", u'-', {{std::nullopt, 0}}},
  };
  for (const auto& c : cases) {
    std::size_t position = 0;
    // No token does not mean the end: between the two commas of the second text the answer is
    // empty at position 7, and "c d" still follows.
    for (const Step& step : c.steps) {
      const auto token = nextTextToken(c.text, position, c.delimiter);
      EXPECT_EQ((Step{token, position}), step) << step.position;
    }
  }
}

}  // namespace
}  // namespace canvas

/*
 * Renders glyphs into masks of coverage and checks their shape, their place and their lifetime. A
 * `GlyphStore` hands out one `GlyphSet` for a face and a transform, and the set gives a mask for a
 * glyph and a shift in quarters of a pixel. Callers keep the store they got from `current` while
 * they use its masks, since a full store is replaced by a new one. The last test has eight threads
 * ask for the same masks in different orders.
 */
#include "platform/graphics/text/glyph_store.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <thread>
#include <vector>

#include "platform/graphics/text/text_layout.h"

namespace platform {
namespace {

// Where the ink of a glyph has its centre, from the origin.
PointF centreOf(const GlyphMask& mask) {
  // The mean of the pixel centres, weighted by coverage, in pixels from the origin with y
  // downwards. A mask without ink would give 0 / 0, so it must have some.
  double sum = 0, x = 0, y = 0;
  for (int row = 0; row < mask.height; ++row) {
    for (int column = 0; column < mask.width; ++column) {
      const double ink = mask.coverage[row * mask.width + column];
      sum += ink;
      x += ink * (mask.left + column + 0.5);
      y += ink * (mask.top + row + 0.5);
    }
  }
  return {x / sum, y / sum};
}

TEST(GlyphSet, FollowsTheShape) {
  const FontFace& arial = FontFace::find(u"Arial", false, false);
  const std::uint32_t letter = arial.glyph(U'L');
  const Matrix upright = Matrix::scaling(100, 100);
  const auto store = GlyphStore::current();
  const PointF centre = centreOf(store->find(arial, upright).mask(letter, 0));
  EXPECT_GT(centre.x, 15);
  EXPECT_LT(centre.y, -20);

  // `quarter` is how far one step shifts the glyph: a quarter of a pixel along x, or along y where
  // the text runs straight up or down. A turn of 30 degrees still shifts along x.
  const struct {
    const char* what;
    Matrix change;
    PointF quarter;
  } cases[] = {
      {"as it is", {}, {0.25, 0}},
      {"wide", Matrix::scaling(3, 1), {0.25, 0}},
      {"upside down", Matrix::scaling(1, -1), {0.25, 0}},
      {"mirrored", Matrix::scaling(-1, 1), {0.25, 0}},
      {"slightly turned", Matrix::rotation(30), {0.25, 0}},
      {"upwards", Matrix::rotation(-90), {0, 0.25}},
      {"downwards", Matrix::rotation(90), {0, 0.25}},
  };
  for (const auto& c : cases) {
    const GlyphSet& set = store->find(arial, c.change * upright);
    const PointF expected = c.change.map(centre);
    for (int quarter = 0; quarter < GlyphSet::quarters; ++quarter) {
      const PointF found = centreOf(set.mask(letter, quarter));
      EXPECT_NEAR(found.x, expected.x + quarter * c.quarter.x, 0.5) << c.what;
      EXPECT_NEAR(found.y, expected.y + quarter * c.quarter.y, 0.5) << c.what;
    }
    // Two masks of the same shape differ by the shift alone, so this can be far stricter than the
    // comparison with the mapped centre.
    const PointF first = centreOf(set.mask(letter, 0)), second = centreOf(set.mask(letter, 1));
    EXPECT_NEAR(second.x - first.x, c.quarter.x, 0.02) << c.what;
    EXPECT_NEAR(second.y - first.y, c.quarter.y, 0.02) << c.what;
  }
}

TEST(GlyphSet, MakesMissingStyles) {
  const auto sum = [](const GlyphMask& mask) {
    double ink = 0;
    for (int i = 0; i < mask.width * mask.height; ++i) ink += mask.coverage[i] / 255.0;
    return ink;
  };
  const std::u16string_view family = u"DejaVu Math TeX Gyre";  // regular only
  const auto store = GlyphStore::current();
  const auto mask = [&](bool bold, bool italic) -> const GlyphMask& {
    const FontFace& face = FontFace::find(family, bold, italic);
    return store->find(face, Matrix::scaling(100, 100)).mask(face.glyph(U'I'), 0);
  };
  // Emboldening adds ink. Slanting makes the letter wider but keeps its area, so its ink stays
  // nearly the same.
  EXPECT_GT(sum(mask(true, false)), sum(mask(false, false)) * 1.1);
  EXPECT_GT(mask(false, true).width, mask(false, false).width + 10);
  EXPECT_NEAR(sum(mask(false, true)), sum(mask(false, false)), 5);
}

TEST(GlyphSet, HasNothingForImpossibleSizes) {
  const FontFace& arial = FontFace::find(u"Arial", false, false);
  const auto store = GlyphStore::current();
  for (const double size : {0.0, 1e9, std::numeric_limits<double>::quiet_NaN()}) {
    // A size of zero, one far too large and one that is not a number give an empty mask instead of
    // an error.
    EXPECT_EQ(store->find(arial, Matrix::scaling(size, size)).mask(arial.glyph(U'L'), 0).width, 0);
  }
}

// A visitor's zoom and font size are a new set each.
TEST(GlyphStore, BeginsAnewBeforeItFillsTheMemory) {
  const FontFace& arial = FontFace::find(u"Arial", false, false);
  const auto store = GlyphStore::current();
  const GlyphMask& first = store->find(arial, Matrix::scaling(12, 12)).mask(arial.glyph(U'L'), 0);
  // A copy, to compare with the mask itself once the store has been replaced.
  const std::vector<std::uint8_t> coverage(first.coverage,
                                           first.coverage + first.width * first.height);
  for (int size = 1000; !store->isFull(); size += 20) {
    // The store must report that it is full within the 53 sizes from 1000 to 2040; otherwise the
    // loop would not end by itself.
    ASSERT_LT(size, 2048);
    for (const char32_t letter : U"HMOW") {
      store->find(arial, Matrix::scaling(size, size)).mask(arial.glyph(letter), 0);
    }
  }
  EXPECT_NE(GlyphStore::current(), store);
  EXPECT_FALSE(GlyphStore::current()->isFull());
  // `store` still holds the old store, so its masks must be unchanged although `current` now
  // returns another.
  EXPECT_TRUE(std::ranges::equal(coverage, std::span(first.coverage, coverage.size())));
}

// Everything that threads share is made here for the first time.
TEST(GlyphSet, GivesAllThreadsTheSame) {
  const auto draw = [](int start) {
    const auto store = GlyphStore::current();
    std::vector<std::string> masks;
    TextLayout layout;
    for (int i = 0; i < 40; ++i) {
      const int number = (start * 5 + i) % 40;  // each thread begins somewhere else
      const Font font =
          Font::make(number % 2 == 0 ? u"Arial" : u"Verdana", 10 + number % 5, number % 4);
      // Latin, Hebrew and Georgian letters in one line make the layout go to other fonts, too.
      layout.arrange(u"Task 17 שלום ა", font);
      std::string& drawn = masks.emplace_back();
      for (const TextLayout::Glyph& glyph : layout.glyphs(layout.lines()[0])) {
        const GlyphSet& set = store->find(*glyph.face, Matrix::scaling(font.size, font.size));
        // The fraction of x in quarters: 5.6 * 4 is 22 when cut off, and 22 & 3 is 2, half a
        // pixel.
        const GlyphMask& mask = set.mask(glyph.index, static_cast<int>(glyph.x * 4) & 3);
        drawn.append(reinterpret_cast<const char*>(mask.coverage),
                     static_cast<std::size_t>(mask.width * mask.height));
      }
    }
    // Puts the masks back in the order of their numbers. Thread 1 began with number 5, so number 0
    // is its mask 35, and (40 - 5) % 40 brings that to the front.
    std::rotate(masks.begin(), masks.begin() + (40 - start * 5) % 40, masks.end());
    return masks;
  };
  std::vector<std::vector<std::string>> results(8);
  std::vector<std::thread> threads;
  // Each thread writes to its own element of a vector that no longer grows, so no lock is needed.
  for (int i = 0; i < 8; ++i) threads.emplace_back([&, i] { results[i] = draw(i); });
  for (std::thread& thread : threads) thread.join();
  for (const auto& result : results) EXPECT_EQ(result, draw(0));
}

}  // namespace
}  // namespace platform

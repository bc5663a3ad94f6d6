/*
 * Draws laid out text in black on white and measures where its ink ends up. `drawn` renders a
 * `TextLayout` under a transform, and `inkOf` finds the box of what is no longer white. The tests
 * compare that box with the bounds that the layout itself reports, mapped through the same
 * transform, or with the clip that cuts the text off.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

constexpr int size = 200;

// The smallest rectangle around all pixels that are not white.
Rect inkOf(const Bitmap& bitmap) {
  Rect ink;
  for (int y = 0; y < bitmap.height(); ++y) {
    for (int x = 0; x < bitmap.width(); ++x) {
      if (bitmap.pixel(x, y) == 0xFFFFFFFF) continue;
      if (ink.empty()) ink = {x, y, 1, 1};
      // The right edge is taken before `x` moves, since it is computed from `x` and the width.
      // Rows come from top to bottom, so `y` stays at the first row with ink and just the height
      // grows.
      const int right = std::max(ink.right(), x + 1);
      ink.x = std::min(ink.x, x);
      ink.width = right - ink.x;
      ink.height = y + 1 - ink.y;
    }
  }
  return ink;
}

Bitmap drawn(const TextLayout& layout, const Matrix& transform) {
  Bitmap bitmap(size, size);
  bitmap.clear(0xFFFFFFFF);
  RasterGraphics graphics(bitmap);
  graphics.setTransform(transform);
  graphics.drawText(layout, 0xFF000000);
  return bitmap;
}

TEST(RasterTexts, InkStaysInTheTextsBox) {
  // The box lies around the origin, so turning and mirroring keep it in the middle of the bitmap;
  // `middle` is applied after the change.
  const RectF box{-60, -40, 120, 80};
  const Matrix middle = Matrix::translation(size / 2.0, size / 2.0);
  const struct {
    const char* what;
    std::u16string_view text;
    Font font;
    TextFormat format;
    Matrix change;
  } cases[] = {
      {"one line", u"Hop", Font::make(u"Arial", 12), {}, {}},
      {"to the right, at the bottom",
       u"Hop",
       Font::make(u"Arial", 13.835, 1),
       {Align::far, Align::far},
       {}},
      {"in the middle",
       u"Hop",
       Font::make(u"Times New Roman", 30),
       {Align::center, Align::center},
       {}},
      {"wrapped and underlined", u"Hip hop hip hop hip hop", Font::make(u"Verdana", 14, 4), {}, {}},
      {"upwards", u"Hop, hop", Font::make(u"Arial", 12), {}, Matrix::rotation(-90)},
      {"turned", u"Hop, hop", Font::make(u"Arial", 12), {}, Matrix::rotation(150)},
      {"mirrored", u"Hop, hop", Font::make(u"Arial", 12), {}, Matrix::scaling(-1, 1)},
      {"small units", u"Hop, hop", Font::make(u"Arial", 6), {}, Matrix::scaling(1.5, 1.5)},
  };
  for (const auto& c : cases) {
    const TextLayout layout(c.text, c.font, box, c.format);
    const Matrix transform = middle * c.change;
    const Bitmap bitmap = drawn(layout, transform);
    const Rect ink = inkOf(bitmap);
    // Smoothing may tint a neighbouring pixel, hence the tolerance of one on each side.
    const RectF bounds = transform.map(layout.bounds());
    EXPECT_GE(ink.x, bounds.x - 1) << c.what;
    EXPECT_GE(ink.y, bounds.y - 1) << c.what;
    EXPECT_LE(ink.right(), bounds.right() + 1) << c.what;
    EXPECT_LE(ink.bottom(), bounds.bottom() + 1) << c.what;
    // It fills most of the box, too.
    EXPECT_GT(ink.width * ink.height, 0.5 * bounds.width * bounds.height) << c.what;

    // A second drawing must repeat the first exactly. The rows are compared as one block, up to
    // the end of the last.
    const Bitmap again = drawn(layout, transform);
    EXPECT_TRUE(std::equal(bitmap.row(0), bitmap.row(size), again.row(0))) << c.what;
  }
}

TEST(RasterTexts, EndAtTheEdgesOfTheirClip) {
  // The text is larger than its box in both directions, and the format lets a line show that does
  // not fit whole. So the ink ends exactly at 20 + 50 = 70 and 30 + 25 = 55, while on the left and
  // at the top it may start further in.
  const TextFormat format{.wrap = false, .wholeLines = false, .clip = true};
  const TextLayout layout(u"HHHHHH", Font::make(u"Arial", 40), {20, 30, 50, 25}, format);
  const Rect ink = inkOf(drawn(layout, {}));
  EXPECT_GE(ink.x, 20);
  EXPECT_GE(ink.y, 30);
  EXPECT_EQ(ink.right(), 70);
  EXPECT_EQ(ink.bottom(), 55);
}

}  // namespace
}  // namespace platform

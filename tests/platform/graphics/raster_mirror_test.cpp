/*
 * Draws each case twice, once plainly and once through a mirrored RasterGraphics, and compares the
 * bitmaps as text dumps. Shapes must come out as the exact mirror image, so the plain drawing is
 * flipped before it is compared. Texts and images must stay readable: only their box moves to the
 * other side, so the two boxes are compared as they stand.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

constexpr Size sheet{90, 40};

Bitmap drawnOn(double ratio, bool mirrored, void (*draw)(Graphics&)) {
  Bitmap bitmap = Bitmap::ofUnits(sheet, ratio);
  bitmap.clear(0xFFFFFFFF);
  RasterGraphics graphics(bitmap);
  // The mirror is set before anything is drawn, so it applies to the whole case. Its width is in
  // units of the sheet, not in pixels of the bitmap.
  if (mirrored) graphics.mirror({0, 0, sheet.width, 0});
  draw(graphics);
  return bitmap;
}

Bitmap flipped(const Bitmap& bitmap) {
  Bitmap result(bitmap.width(), bitmap.height());
  for (int y = 0; y < bitmap.height(); ++y) {
    for (int x = 0; x < bitmap.width(); ++x) {
      result.setPixel(bitmap.width() - 1 - x, y, bitmap.pixel(x, y));
    }
  }
  return result;
}

TEST(MirroredGraphics, DrawsThePixelsOfTheMirrorImage) {
  const struct {
    const char* what;
    void (*draw)(Graphics&);
    bool onlyWholePixels = false;
  } cases[] = {
      {"areas up to the edges",
       [](Graphics& g) {
         g.fillRectangle(0xFFFF0000, {0, 0, 7, 9});
         // 71 and 19 make 90, the width of the sheet, so the two areas touch opposite edges.
         g.fillRectangle(0xFF0000FF, {71, 3, 19, 30});
       }},
      {"lines of any width",
       [](Graphics& g) {
         for (int width = 1; width < 5; ++width) {
           g.drawLine({0xFF000000, double(width)}, {width * 12.0, 2}, {width * 12.0, 30});
           g.drawRectangle({0xFF00FF00, double(width)}, {width * 13.0 + 3, 5, 8, 20});
         }
       }},
      {"dashes",
       [](Graphics& g) {
         g.drawLine({.color = 0xFF000000, .dashes = {3, 2}}, {5, 5}, {80, 5});
       }},
      {"hatches that do not look the same from both sides",
       [](Graphics& g) {
         g.setHatchOrigin({3, 1});
         g.fillRectangle(Hatch{2, 0xFF000000, 0xFFFFFF00}, {10, 4, 33, 21});
       },
       true},
      {"a gradient",
       [](Graphics& g) {
         const RectF area{20, 4, 40, 21};
         g.fillRectangle(
             Gradient(area, Gradient::Direction::horizontal, {{0, 0xFFFF0000}, {1, 0xFF0000FF}}),
             area);
       }},
      {"within a clip",
       [](Graphics& g) {
         g.clipTo({30, 10, 11, 11});
         g.translate(5, 0);
         // After the move the area runs from 5 to 39 and the clip from 30 to 41, so the clip cuts
         // one side and the other is the area's own edge.
         g.fillRectangle(0xFFFF0000, {0, 0, 34, 40});
       }},
  };
  for (const double ratio : {1.0, 1.25, 1.5, 2.0}) {
    for (const auto& c : cases) {
      // Hatches are compared at ratios 1 and 2 only; 1.25 and 1.5 are passed over.
      if (c.onlyWholePixels && ratio != std::floor(ratio)) continue;
      EXPECT_EQ(dump(drawnOn(ratio, true, c.draw)), dump(flipped(drawnOn(ratio, false, c.draw))))
          << c.what << " at " << ratio;
    }
  }
}

TEST(MirroredGraphics, TurnsTextsAndImagesBackWithinTheirBox) {
  constexpr Rect here{12, 5, 40, 30};
  // The box ends at 52, so its mirror image starts at 90 - 52 = 38.
  const Rect there{sheet.width - here.right(), here.y, here.width, here.height};
  const struct {
    const char* what;
    void (*draw)(Graphics&);
  } cases[] = {
      {"a text in a box",
       [](Graphics& g) {
         g.drawText(u"Dig a hole", Font::make(u"Arial", 11), 0xFF000000, RectF{12, 5, 40, 30});
       }},
      {"an image",
       [](Graphics& g) {
         Bitmap image(5, 5);
         // Only the upper left corner is filled, so an image left the wrong way round would
         // differ.
         image.fill({0, 0, 2, 3}, 0xFFFF0000);
         g.drawImage(image, {12, 5, 40, 30}, {0, 0, 5, 5});
       }},
      {"shapes, a text and an image that are turned back as a whole",
       [](Graphics& g) {
         const SavedState saved(g);
         g.turnBack({12, 5, 40, 30});
         g.fillRectangle(0xFFFF0000, {12, 5, 3, 3});
         g.drawText(u"Dig", Font::make(u"Arial", 11), 0xFF000000, PointF{20, 12});
         Bitmap image(5, 5);
         image.fill({0, 0, 2, 3}, 0xFF0000FF);
         g.drawImage(image, PointF{40, 20});
       }},
  };
  for (const auto& c : cases) {
    const Bitmap mirrored = drawnOn(1, true, c.draw), usual = drawnOn(1, false, c.draw);
    EXPECT_EQ(dump(mirrored, there), dump(usual, here)) << c.what;
  }
}

}  // namespace
}  // namespace platform

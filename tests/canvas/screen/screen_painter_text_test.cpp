/*
 * Checks the painter's text in three respects: how wide it is, where it lands in a rectangle, and
 * that a mirrored canvas moves it without turning its letters around. Widths are compared in world
 * units, of which a pixel takes 22 here. The arranging test uses a font with letters of equal
 * width, so its table can count in characters and lines. The mirroring test draws each case twice
 * on fresh bitmaps and compares the ink that inkOf() cuts out of them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "canvas/plain_canvas.h"
#include "canvas/screen_picture.h"

namespace canvas {
namespace {

using foundation::Local;
using platform::Rect;
using platform::RectF;

TEST(ScreenPainterText, MeasuresInWorldUnits) {
  ScreenPicture picture(1, 1, 1);
  KlPainter& painter = *picture.painter;
  painter.setFont(new KlFont(picture.system.get(), 8, 10, u"Arial"));
  EXPECT_EQ(painter.getTextWidthWd(u"Task 17"), 1082);
  EXPECT_EQ(painter.getTextWidthWd(u"AVATAR"), 1217) << "without kerning";
  EXPECT_EQ(painter.getTextWidthWd(u"Task 17", 4), 994);
  EXPECT_EQ(painter.getTextWidthWd(u""), 0);
  // 1082 / 22 is a little over 49, so the width in pixels is rounded up to cover the whole text.
  EXPECT_EQ(painter.measureTextWidthDv(u"Task 17"), 50);
}

TEST(ScreenPainterText, ArrangesTextsInRectangles) {
  constexpr std::u16string_view path = u"c:\\plans\\house";
  constexpr std::uint32_t single = textUnwrapped, inMiddle = textCentered | textMiddle;
  // A wrapped "dig a hole" makes the lines "dig a" and "hole", so 5 characters are the widest. The
  // used rectangle follows from the alignment: "digs" centered in 10 characters starts at (10 - 4)
  // / 2 = 3. A line taller than its box of 0.5 keeps its middle and starts at 1 + 0.25 - 0.5 =
  // 0.75.
  const struct {
    const char* what;
    std::u16string_view text;
    RectF box;  // in characters and lines, like the result
    TextOptions options;
    RectF used;
  } cases[] = {
      {"wrapped", u"dig a hole", {1, 1, 6, 3}, {}, {1, 1, 5, 2}},
      {"only whole lines", u"dig a hole", {0, 0, 5, 1.9}, {}, {0, 0, 5, 1}},
      {"line limit", u"dig a hole", {0, 0, 5, 3}, {.maximumLines = 1}, {0, 0, 5, 1}},
      {"at least one line", u"dig a hole", {0, 0, 5, 0.5}, {.maximumLines = 2}, {0, 0, 5, 1}},
      {"which stays in the middle", u"dig", {0, 1, 5, 0.5}, {textMiddle, 0, 1}, {0, 0.75, 3, 1}},
      {"centred", u"digs", {0, 0, 10, 3}, {inMiddle}, {3, 1, 4, 1}},
      {"at the right and the bottom",
       u"   dig",
       {0, 0, 10, 3},
       {textRight | textBottom},
       {7, 2, 3, 1}},

      {"not trimmed", u"dig a hole", {0, 0, 8, 1}, {single}, {0, 0, 10, 1}},
      {"by characters", u"dig a hole", {0, 0, 8, 1}, {single | textTrimCharacter}, {0, 0, 8, 1}},
      {"by words", u"dig a hole", {0, 0, 8, 1}, {single | textTrimWord}, {0, 0, 5, 1}},
      {"with an ellipsis",
       u"dig a hole",
       {0, 0, 9, 1},
       {single | textTrimCharacterEllipsis},
       {0, 0, 8, 1}},
      {"after a word", u"dig a hole", {0, 0, 7, 1}, {single | textTrimWordEllipsis}, {0, 0, 6, 1}},
      {"in a path", path, {0, 0, 12, 1}, {single | textTrimPath}, {0, 0, 12, 1}},
      {"beyond the right edge", u"dig a hole", {0, 0, 5, 1}, {textUnclipped}, {0, 0, 10, 1}},
      {"beyond it, and so from the left on",
       u"dig a hole",
       {0, 0, 5, 1},
       {textInFrame | textRight},
       {0, 0, 10, 1}},

      {"shrunk", u"dig a hole", {0, 0, 5, 1}, {textShrinks, 0, 1}, {0, 0, 5, 0.5}},
      {"shrunk as far as allowed",
       u"dig a hole",
       {0, 0, 4, 1},
       {single | textShrinks, 0, 1, 52},
       {0, 0, 5, 0.5}},
      {"or nothing", u"dig a hole", {2, 0, 4, 1}, {textOrNothing, 0, 1, 52}, {2, 0, 0, 0}},
  };
  // Characters of 89 x 168 pixels; no smaller ones are so close to whole pixels.
  const RectF cell{0, 0, 89, 168};
  ScreenPicture picture(1, 1, 1);
  KlFont* const font = new KlFont(picture.system.get(), 8, 10, u"Courier New");
  font->setHeightWd(168 * 22, true);
  picture.painter->setFont(font);
  // Turns characters and lines into pixels and drops fractions: a box of 6 characters by 3 lines
  // at 1, 1 becomes 534 x 504 pixels at 89, 168.
  const auto inPixels = [&cell](const RectF& rect) {
    return Rect{int(rect.x * cell.width), int(rect.y * cell.height), int(rect.width * cell.width),
                int(rect.height * cell.height)};
  };
  for (const auto& c : cases) {
    const Rect box = inPixels(c.box);
    TextOptions options = c.options;
    // Without this flag the returned rectangle could not be compared with the expected one.
    options.flags |= textReportsRect;
    const RectDv used = picture.painter->drawTextInRectDv(
        c.text, {box.x, box.y, box.right() - 1, box.bottom() - 1}, options);
    const Rect expected = inPixels(c.used);
    // The box goes in with its last pixel as corner, hence the - 1 above, but the result has its
    // right and lower limit just behind the text. For the first case that is 89, 168 to 534, 504.
    EXPECT_EQ(used, (RectDv{expected.x, expected.y, expected.right(), expected.bottom()}))
        << c.what << ": " << used.x1 << ", " << used.y1 << " to " << used.x2 << ", " << used.y2;
  }
  // Two of the cases shrink the text; the height set above must survive them, or later cases would
  // measure another font.
  EXPECT_EQ(font->getHeightWd(), 168 * 22) << "the font itself does not shrink";
}

TEST(ScreenPainterText, FontsMeasureAsPaintersDraw) {
  const foundation::Ref<KlTGISystem> system = new KlTGISystem;
  Local<KlFont> font(system.get(), 8, 10, u"Arial");
  const std::int32_t width = font.getTextWidthWd(u"hole");
  const KlFont::Measured level = font.measureTextInRect(u"dig a\nhole", {}, {});
  EXPECT_EQ(level.lines, 2);
  // A line of this font is 350 units high, and the line break in the text makes two.
  EXPECT_EQ(level.rect.y2, 2 * 350);
  // The rectangle is just wide enough for "hole", so "a" has to go on a line of its own.
  EXPECT_EQ(font.measureTextInRect(u"a hole", {0, 0, width, 0}, {}).lines, 2);
  // Turned by 90 degrees, the line height becomes the extent in x and the text's width the one in
  // y.
  const RectWd turned = font.measureTextInRect(u"hole", {}, {0, 90}).rect;
  EXPECT_EQ(turned.x2 - turned.x1, 350);
  EXPECT_EQ(turned.y2 - turned.y1, width + 2 * 22) << "with a pixel at both ends";
}

// The pixels within the smallest rectangle around everything that is drawn.
struct Ink {
  Rect box;
  std::vector<platform::Argb> pixels;
};

// Finds the box in a first pass and copies its pixels row by row in a second, so that equal ink at
// different places gives equal vectors.
Ink inkOf(const platform::Bitmap& bitmap) {
  Ink ink;
  int right = 0, bottom = 0;
  // Starts beyond the far corner, so the first pixel found sets the position. If nothing is drawn,
  // the size turns negative and no pixels are copied.
  ink.box = {bitmap.width(), bitmap.height(), 0, 0};
  for (int y = 0; y < bitmap.height(); ++y) {
    for (int x = 0; x < bitmap.width(); ++x) {
      if (bitmap.pixel(x, y) == 0) continue;
      ink.box.x = std::min(ink.box.x, x);
      ink.box.y = std::min(ink.box.y, y);
      // right and bottom lie one past the last pixel, which makes the differences below the width
      // and height.
      right = std::max(right, x + 1);
      bottom = std::max(bottom, y + 1);
    }
  }
  ink.box.width = right - ink.box.x;
  ink.box.height = bottom - ink.box.y;
  for (int y = ink.box.y; y < bottom; ++y) {
    for (int x = ink.box.x; x < right; ++x) ink.pixels.push_back(bitmap.pixel(x, y));
  }
  return ink;
}

TEST(ScreenPainterText, StaysReadableWhereEverythingIsMirrored) {
  // The room limits where the ink may be, not its exact place. Upwards from (20, 50) the text must
  // stay in rows 26 to 49, above its starting point.
  const struct {
    const char* what;
    Rect room;  // of the text in a picture that is not mirrored
    void (*draw)(KlPainter& painter);
  } cases[] = {
      {"at a point",
       {20, 30, 24, 16},
       [](KlPainter& p) {
         p.drawTextDv(u"dig", {20, 30});
       }},
      {"upwards",
       {20, 26, 16, 24},
       [](KlPainter& p) {
         p.setFontAngle(90);
         p.drawTextDv(u"dig", {20, 50});
       }},
      {"in a rectangle",
       {10, 10, 60, 40},
       [](KlPainter& p) {
         p.drawTextInRectDv(u"dig a hole", {10, 10, 69, 49}, {textMiddle});
       }},
      {"upwards in it",
       {10, 10, 40, 60},
       [](KlPainter& p) {
         p.drawTextInRectDv(u"dig a hole", {10, 10, 49, 69}, {textCentered, 90});
       }},
      {"downwards in it",
       {10, 10, 40, 60},
       [](KlPainter& p) {
         p.drawTextInRectDv(u"dig a hole", {10, 10, 49, 69}, {textCentered, 270});
       }},
  };
  constexpr int side = 100;
  // Each call builds its own system and sets the direction before the canvas exists, so no state
  // passes from the plain to the mirrored picture.
  const auto drawn = [](const auto& draw, bool mirrored) {
    const foundation::Ref<KlTGISystem> system = new KlTGISystem;
    system->rightToLeftSetting = mirrored;
    platform::Bitmap bitmap(side, side);
    platform::RasterGraphics graphics(bitmap);
    Local<PlainCanvas> canvas(system.get());
    canvas.setScale({1.0 / 22, 1.0 / 22});
    canvas.setSize(side, side);
    canvas.setGraphics(&graphics);
    const foundation::Ref<KlPainter> painter = new KlScreenPainter(&canvas);
    painter->beginDrawing();
    draw(*painter);
    painter->endDrawing();
    return inkOf(bitmap);
  };
  for (const auto& c : cases) {
    const Ink plain = drawn(c.draw, false), mirrored = drawn(c.draw, true);
    // Equal pixels in the same order mean that the letters are not reversed, whatever their
    // position.
    EXPECT_EQ(plain.pixels, mirrored.pixels) << c.what;
    // The room as seen from the other side: with 20 + 24 = 44 as its right limit it now starts at
    // 100 - 44 = 56, at the same height.
    const Rect there{side - c.room.right(), c.room.y, c.room.width, c.room.height};
    // The intersection equals the box exactly when the ink lies wholly within the room.
    EXPECT_EQ(intersection(plain.box, c.room), plain.box) << c.what;
    EXPECT_EQ(intersection(mirrored.box, there), mirrored.box) << c.what;
  }
}

}  // namespace
}  // namespace canvas

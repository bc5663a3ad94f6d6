/*
 * Draws the frame around a canvas into a bitmap of 14 by 9 pixels and compares it as text, with a
 * letter for a colour and a dot for an untouched pixel. The fixture sets the colour and width of
 * the borders, each test shows some of them, and the painter's beginDrawing and endDrawing put
 * them on the bitmap. Split bar symbols are placed in a second drawing after that. The last test
 * reads the colours of a shaded box from a larger bitmap.
 */
#include "canvas/canvas_frame.h"

#include <gtest/gtest.h>

#include "canvas/graphics_system.h"
#include "canvas/pictures/free_object.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/screen/screen_painter.h"
#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"

namespace canvas {
namespace {

using foundation::Local;

constexpr std::int32_t white = 1, red = 3, green = 5;

class CanvasFrame : public testing::Test {
 protected:
  CanvasFrame() {
    system_.setScreenDiagonal(-100);
    canvas_.setDeviceRect({0, 0, 14, 9});
    canvas_.setOutsideTarget({.graphics = &graphics_});
    canvas_.setBorderColor(red);
    canvas_.setDefaultBorderWidth(3);
  }

  // Nothing is drawn between the two calls, so what shows is the frame alone. Clearing removes
  // what an earlier call left.
  std::string drawn() {
    bitmap_.clear(0);
    painter_->beginDrawing();
    painter_->endDrawing();
    return platform::dump(bitmap_);
  }

  // The canvas points to the system and the graphics, and the painter to the canvas, so they are
  // declared in this order and go in the reverse one.
  Local<KlTGISystem> system_;
  platform::Bitmap bitmap_{14, 9};
  platform::RasterGraphics graphics_{bitmap_};
  Local<KlScreenCanvas> canvas_{&system_};
  foundation::Ref<KlPainter> painter_ = new KlScreenPainter(&canvas_);
};

TEST_F(CanvasFrame, SurroundsTheDrawingArea) {
  // Colour and width alone show no border; each side has to be switched on.
  EXPECT_EQ(drawn().find_first_not_of(".\n"), std::string::npos);

  // The sides run left, top, right, bottom: here only the right one has no line.
  canvas_.setFrameLines({.shown = {true, true, false, true}, .width = 1, .color = green});
  canvas_.setBorderShown(Side::left, 2);
  canvas_.setBorderShown(Side::top, 1);
  canvas_.setBorderWidth(Side::top, 2);
  EXPECT_EQ(drawn(),
            "rrrwwwwwwwwwww\n"
            "rrr???????????\n"
            "rrrggggggggggg\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrggggggggggg\n");
}

TEST_F(CanvasFrame, LeavesAGapForFrameDistances) {
  canvas_.setFrameLines({.shown = {true, true, false, false}, .width = 1, .color = green});
  canvas_.setBorderShown(Side::left, 2);
  // Leaves three rows free above. The left border starts below them until bordersCrossMargins lets
  // it through to the edge.
  canvas_.setFrameDistance(Side::top, 3);
  const std::string dump = drawn();
  EXPECT_EQ(dump,
            "..............\n"
            "..............\n"
            "..............\n"
            "rrrggggggggggg\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrg..........\n"
            "rrrg..........\n");
  canvas_.set(KlCanvas::bordersCrossMargins, true);
  EXPECT_TRUE(drawn().starts_with("rrr...........\nrrr...........\n"));
}

TEST_F(CanvasFrame, TakesTheSystemsColourWithoutTouchingThePalette) {
  canvas_.setBorderShown(Side::left, 2);
  canvas_.setBorderColor(0);
  drawn();
  EXPECT_EQ(bitmap_.pixel(0, 0), 0xFFB4B4B4);
  // Index 0 gives the border the grey above, yet the entry itself stays black.
  EXPECT_EQ(system_.getColorAtIndex(0), KlColor(0, 0, 0));
}

struct Symbol : KlFreeObject {
  void drawYourself(foundation::KlObject*, foundation::KlObject*, KlPainter& painter,
                    PointWd corner, SizeWd size) override {
    painter.setFillAttributes({FillPattern::solid, green, 0, 0});
    painter.drawRectWd({corner.x, corner.y, corner.x + size.width - 1, corner.y + size.height - 1},
                       0);
  }
};

TEST_F(CanvasFrame, PlacesSymbolsAtTheEndsOfBorders) {
  canvas_.setBorderShown(Side::right, 2);
  canvas_.setBorderWidth(Side::right, 4);
  const foundation::Ref<Symbol> symbol = new Symbol;
  painter_->setSplitBarSymbol(4, symbol.get());
  painter_->setSplitBarSymbol(5, symbol.get());
  drawn();
  canvas_.beginDrawing();
  placeSplitBarSymbols(*painter_);
  canvas_.endDrawing();
  EXPECT_EQ(platform::dump(bitmap_, {10, 0, 4, 9}),
            "rrrr\nrggr\nrggr\nrrrr\nrrrr\nrrrr\nrggr\nrggr\nrrrr\n");
  // 25 units make a pixel, so this asks for pixel (11, 7), which lies in the lower symbol.
  EXPECT_EQ(painter_->findSplitBarArea({11 * 25, 7 * 25, 11 * 25, 7 * 25}), 5);

  canvas_.setBorderShown(Side::right, 0);
  canvas_.beginDrawing();
  // Placing again with the border hidden drops both areas, or the search over the whole canvas
  // would still find one.
  placeSplitBarSymbols(*painter_);
  canvas_.endDrawing();
  EXPECT_EQ(painter_->findSplitBarArea({0, 0, 1000, 1000}), -1);
}

TEST(ShadedBox, GrowsDarkerFromBandToBand) {
  Local<KlTGISystem> system;
  platform::Bitmap bitmap(100, 60);
  platform::RasterGraphics graphics(bitmap);
  Local<KlScreenCanvas> canvas(&system);
  canvas.setDeviceRect({0, 0, 100, 60});
  canvas.setOutsideTarget({.graphics = &graphics});
  const foundation::Ref<KlPainter> painter = new KlScreenPainter(&canvas);
  constexpr platform::Argb outline = 0xFF4A6373;
  // The middle column, without repetitions.
  const auto draw = [&](std::int32_t color, int height) {
    bitmap.clear(0);
    canvas.beginDrawing();
    painter->setFillAttributes({FillPattern::solid, color, 0, 0});
    drawShadedBoxDv(*painter, {0, 0, 99, height - 1});
    canvas.endDrawing();
    std::vector<platform::Argb> colors;
    for (int y = 0; y < height; ++y) {
      const platform::Argb pixel = bitmap.pixel(50, y);
      if (colors.empty() || colors.back() != pixel) colors.push_back(pixel);
    }
    return colors;
  };

  constexpr std::int32_t grey = 9;
  // The colour itself, 808080, stands in the middle of nine bands, with four lighter ones before
  // it and four darker ones after.
  const std::vector<platform::Argb> shades{outline,    0xFFB8B1A1, 0xFFA9A199, 0xFF999099,
                                           0xFF908889, 0xFF808080, 0xFF787878, 0xFF6F6F6A,
                                           0xFF686762, 0xFF605F59, outline};
  EXPECT_EQ(draw(grey, 51), shades);
  // These read the box of the call before: the lightest band runs along the left side as well, the
  // darkest along the right.
  EXPECT_EQ(bitmap.pixel(0, 20), outline);
  EXPECT_EQ(bitmap.pixel(2, 20), shades[1]);
  EXPECT_EQ(bitmap.pixel(97, 20), shades[9]);
  EXPECT_EQ(system.getColorAtIndex(grey), KlColor(128, 128, 128));

  EXPECT_EQ(draw(grey, 4), (std::vector<platform::Argb>{outline, shades[1], shades[2]}));
  // A colour of -1 draws nothing, not even the outline.
  EXPECT_EQ(draw(-1, 20), std::vector<platform::Argb>{0});
  EXPECT_EQ(draw(white, 51)[1], 0xFFFFFFFF) << "no lighter than white";
}

}  // namespace
}  // namespace canvas

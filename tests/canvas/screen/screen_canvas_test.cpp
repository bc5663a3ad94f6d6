/*
 * Checks how a screen canvas follows its window: which area it covers, what it marks for
 * repainting, and where its drawing ends up. The fixture gives each test a window of 100 x 60
 * pixels that has just been painted. Tests of invalidation change the canvas and then compare the
 * invalid region; they call paint() between two steps because regions otherwise add up. Tests of
 * drawing bracket it with beginDrawing() and endDrawing() and look at the pixels of the window or
 * of a bitmap set as outside target.
 */
#include "canvas/screen/screen_canvas.h"

#include <gtest/gtest.h>

#include "canvas/plain_canvas.h"
#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"
#include "platform/ui/window.h"

namespace canvas {
namespace {

using foundation::Local;
using platform::Rect;

class ScreenCanvas : public testing::Test {
 protected:
  ScreenCanvas() {
    // The members are complete by now, so painting here also clears what attaching the canvas may
    // have marked. Tests then see their own changes alone.
    window_.invalidate(false);
    paint();
  }

  // The temporary lives until the end of the statement; after that the invalid region is empty.
  void paint() { platform::WindowPaint{window_}; }
  Rect invalid() const { return window_.invalidRegion().bounds(); }

  // The order matters: the canvas is built from the system and the window's handle, and is
  // destroyed before both.
  foundation::Ref<KlTGISystem> system_ = newSystem();
  platform::Window window_{{0, 0, 100, 60}};
  Local<KlScreenCanvas> canvas_{system_.get(), window_.handle()};
};

TEST_F(ScreenCanvas, FollowsTheSizeOfItsWindow) {
  EXPECT_EQ(canvas_.getRectDv(), (AreaDv{0, 0, 100, 60}));
  EXPECT_EQ(canvas_.getScale(), (Factors{1.0 / 22, 1.0 / 22}));
  // The last world unit that still falls on pixel 100 or 60: 101 * 22 - 1 = 2221 and 61 * 22 - 1 =
  // 1341.
  EXPECT_EQ(canvas_.getExtentWd(), (SizeWd{2221, 1341}));
  canvas_.setArea({10, 5, 50, KlCanvas::unchanged});
  // The height was left open and so reaches the window's end: 60 - 5 = 55.
  EXPECT_EQ(canvas_.getRectDv(), (AreaDv{10, 5, 50, 55}));
  canvas_.setDeviceRect({-1, -1, 20, 30});
  // The origin from setArea() stays, and the size shrinks to what is left: 20 - 10 = 10 and 30 - 5
  // = 25.
  EXPECT_EQ(canvas_.getRectDv(), (AreaDv{10, 5, 10, 25})) << "the limit does not fit";

  Local<KlScreenCanvas> alone(system_.get());
  EXPECT_EQ(alone.getRectDv(), AreaDv());
  alone.setDeviceRect({3, 4, 20, 30});
  EXPECT_EQ(alone.getRectDv(), (AreaDv{3, 4, 20, 30}));
}

TEST_F(ScreenCanvas, InvalidatesWhatAChangeMoves) {
  // Regions reach one pixel past the area when only its size changes: from 50 to 60 wide, columns
  // 50 to 60 are marked, which makes 11. A move marks the old and the new area together, columns 0
  // to 54.
  const struct {
    const char* what;
    bool fitsWindow;
    AreaDv area;
    Rect invalid;
  } cases[] = {
      {"wider", false, {0, 0, 60, 30}, {50, 0, 11, 30 + 1}},
      {"lower", false, {0, 0, 50, 20}, {0, 20, 51, 11}},
      {"everything when the zoom follows", true, {0, 0, 60, 30}, {0, 0, 60, 30}},
      {"moved", false, {5, 0, 50, 30}, {0, 0, 55, 30}},
      {"the same", false, {0, 0, 50, 30}, {}},
  };
  for (const auto& c : cases) {
    // Back to the common start; painting afterwards drops what this step itself has marked.
    canvas_.setDeviceRect({0, 0, 50, 30});
    paint();
    canvas_.set(KlCanvas::fitsWindow, c.fitsWindow);
    canvas_.setDeviceRect(c.area);
    EXPECT_EQ(invalid(), c.invalid) << c.what;
  }
}

TEST_F(ScreenCanvas, InvalidatesRectanglesWithinItsArea) {
  canvas_.setFrameDistance(Side::left, 8);
  paint();
  canvas_.invalidateRectDv({10, 10, 0, 0});
  // Zero as the right and lower limit means up to the canvas's end: 100 - 10 = 90 and 60 - 10 =
  // 50.
  EXPECT_EQ(invalid(), (Rect{10, 10, 90, 50}));
  paint();
  canvas_.invalidateRectDv({0, 0, 20, 20});
  // Both corners belong to the rectangle, and the frame distance cuts off the first 8 columns, so
  // 8 to 20 remain: 13 columns, 21 rows.
  EXPECT_EQ(invalid(), (Rect{8, 0, 13, 21}));
}

TEST_F(ScreenCanvas, RepaintsWhatDoesNotScrollAlong) {
  Local<foundation::KlObject> heading;
  // In world units; at 22 per pixel the area begins at pixel 10 and ends at 20. The object's
  // address is the key for removing it later.
  canvas_.setAdditionalUpdateArea(&heading, 'x', {220, 220, 440, 440});
  canvas_.scrollWindowDv(0, -5);
  EXPECT_EQ(invalid(), (Rect{0, 55, 100, 5}));
  paint();
  canvas_.scrollWindowDv(-5, 0);
  // Bounds would span the heading and the uncovered strip at the right, so single points are
  // tested, with one between them that must stay valid.
  EXPECT_TRUE(window_.invalidRegion().contains({11, 11}));
  EXPECT_TRUE(window_.invalidRegion().contains({99, 30}));
  EXPECT_FALSE(window_.invalidRegion().contains({30, 30}));
  paint();
  canvas_.removeAdditionalUpdateArea(&heading);
  canvas_.scrollWindowDv(-5, 0);
  EXPECT_FALSE(window_.invalidRegion().contains({11, 11}));
  canvas_.setFrameLines({.shown = {true, true, true, true}, .width = 1});
  paint();
  canvas_.scrollWindowDv(5, 0);
  EXPECT_EQ(invalid(), (Rect{1, 1, 5, 58})) << "all between the frame lines scrolls";
  canvas_.repaintOptions = KlCanvas::wholeWindow;
  canvas_.scrollWindowDv(-5, 0);
  EXPECT_EQ(invalid(), (Rect{0, 0, 100, 60}));
}

TEST_F(ScreenCanvas, PaintsOnlyTheInvalidPartOfTheWindow) {
  window_.invalidate({10, 10, 5, 5}, false);
  canvas_.setBackgroundColorIndex(3);
  canvas_.beginDrawing();
  canvas_.eraseRectDv({0, 0, 99, 59});
  canvas_.endDrawing();
  EXPECT_EQ(platform::boxOf(window_.pixels(), 0xFFFF0000), (Rect{10, 10, 5, 5}));
  EXPECT_TRUE(window_.invalidRegion().empty());
  EXPECT_EQ(canvas_.graphics(), nullptr);
}

// The order of the two must not matter.
TEST_F(ScreenCanvas, CopiesAllThatWasErasedFromItsBuffer) {
  // The first area crosses the clip's edge at column 45, so column 44 is its last one to arrive.
  // The gap between both areas must stay untouched.
  const RectDv areas[] = {{40, 30, 49, 39}, {0, 0, 9, 9}};
  for (const bool swapped : {false, true}) {
    platform::Bitmap bitmap(100, 60);
    platform::RasterGraphics graphics(bitmap);
    graphics.clipTo({0, 0, 45, 60});
    const platform::Region clip = graphics.clip();
    canvas_.setOutsideTarget({.graphics = &graphics});
    canvas_.bufferedDrawing = true;
    canvas_.setBackgroundColorIndex(3);
    canvas_.beginDrawing();
    canvas_.eraseRectDv(areas[swapped]);
    canvas_.eraseRectDv(areas[!swapped]);
    EXPECT_EQ(platform::boxOf(bitmap, 0xFFFF0000), Rect{});
    canvas_.endDrawing();
    EXPECT_EQ(bitmap.pixel(9, 9), 0xFFFF0000);
    EXPECT_EQ(bitmap.pixel(44, 39), 0xFFFF0000);
    EXPECT_EQ(bitmap.pixel(20, 20), 0u);
    EXPECT_EQ(graphics.clip(), clip);
    // The canvas outlives the graphics of this round, so it has to let go of them here.
    canvas_.setOutsideTarget({});
  }
}

TEST_F(ScreenCanvas, GivesTheCallersContextBackAsItWas) {
  platform::Bitmap bitmap(100, 60);
  platform::BitmapContext context(bitmap);
  // A transform other than the identity shows whether the old one is restored or merely reset.
  context.graphics()->translate(1, 2);
  const platform::Matrix transform = context.graphics()->transform();
  canvas_.setOutsideTarget({.context = context.handle()});
  canvas_.beginDrawing();
  ASSERT_EQ(canvas_.graphics(), context.graphics());
  canvas_.graphics()->translate(5, 5);
  canvas_.endDrawing();
  EXPECT_EQ(context.graphics()->transform(), transform);

  // An error has ended the pass before its end.
  canvas_.beginDrawing();
  canvas_.graphics()->translate(5, 5);
  // Taking the target away in the middle of a pass has to undo the translation too, and leaves no
  // graphics behind.
  canvas_.setOutsideTarget({});
  EXPECT_EQ(context.graphics()->transform(), transform);
  EXPECT_EQ(canvas_.graphics(), nullptr);
}

TEST_F(ScreenCanvas, InvertsPixelsWhereItHasSome) {
  EXPECT_FALSE(canvas_.invertRectDv({1, 1, 4, 2})) << "outside of a drawing pass";
  for (const bool mirrored : {false, true}) {
    system_->rightToLeftSetting = mirrored;
    platform::Bitmap bitmap(100, 60);
    bitmap.clear(0xFFFFFFFF);
    platform::BitmapContext context(bitmap);
    Local<KlScreenCanvas> child(system_.get());
    child.setDeviceRect({3, 0, 50, 50});
    canvas_.setOutsideTarget({.context = context.handle()});
    canvas_.beginDrawing();
    child.setOutsideTarget({.graphics = canvas_.graphics()});
    child.beginDrawing();
    EXPECT_TRUE(child.invertRectDv({1, 1, 4, 2}));
    child.endDrawing();
    canvas_.endDrawing();
    // The child starts at column 3, so of columns 1 to 4 just 3 and 4 are inverted. Mirrored,
    // column c lies at 99 - c, which gives 95 and 96.
    EXPECT_EQ(platform::boxOf(bitmap, 0xFF000000), (Rect{mirrored ? 95 : 3, 1, 2, 2}))
        << "only within the child";
  }
}

TEST_F(ScreenCanvas, CountsFromTheRightInMirroredWindows) {
  system_->rightToLeftSetting = 1;
  canvas_.setArea({5, 0, 30, KlCanvas::unchanged});
  paint();
  canvas_.invalidateRectDv({10, 10, 19, 19});
  // Columns 10 to 19 counted from the right are 80 to 89 from the left.
  EXPECT_EQ(invalid(), (Rect{80, 10, 10, 10}));
  canvas_.setBackgroundColorIndex(3);
  canvas_.beginDrawing();
  canvas_.eraseRectDv({10, 10, 14, 19});
  canvas_.endDrawing();
  EXPECT_EQ(platform::boxOf(window_.pixels(), 0xFFFF0000), (Rect{85, 10, 5, 10}));
  canvas_.scrollWindowDv(5, 0);
  // Scrolling by a positive distance moves the pixels to the left here, from 85 to 80.
  EXPECT_EQ(platform::boxOf(window_.pixels(), 0xFFFF0000), (Rect{80, 10, 5, 10}));
}

TEST_F(ScreenCanvas, IsFilledByAPreviewedSheet) {
  Local<KlScreenCanvas> preview(system_.get(), window_.handle(), true);
  preview.setPreviewProperties(nullptr, emfOutput, {});
  preview.setPreviewProperties(nullptr, printerOutput, {});
  EXPECT_EQ(preview.getScale(), (Factors{1.0 / 22, 1.0 / 22}));
}

}  // namespace
}  // namespace canvas

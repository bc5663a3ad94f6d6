#include <gtest/gtest.h>

#include <cstring>
#include <thread>
#include <vector>

#include "canvas/canvas_frame.h"
#include "canvas/graphics_system.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/screen/screen_painter.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"

namespace canvas {
namespace {

using foundation::Ref;

constexpr int width = 400, height = 200;

// A client of its own with one picture: bars of all sorts, texts and lines, as in a chart.
class Picture {
 public:
  explicit Picture(int number = 0) : number_(number) {
    canvas_->setDeviceRect({0, 0, width, height});
    canvas_->setOutsideTarget({.graphics = &graphics_});
  }

  void scrollTo(PointDv position) {
    canvas_->setOrigin(0, {position.x * pixel, position.y * pixel});
  }

  void paint(const AreaDv& part = {0, 0, width, height}) {
    painter_->beginDrawing();
    canvas_->visibleBands = {0, 0, 0x7FFFFFFF, 0x7FFFFFFF};
    painter_->setClipRect({part.x, part.y, part.right() - 1, part.bottom() - 1});
    canvas_->eraseRectDv({0, 0, width - 1, height - 1});
    for (int row = 0; row < 12; ++row) drawRow(row);
    painter_->setLineAttributes({2, LineType::solid, 0, 0, 3});
    painter_->drawLineWd({pixel * 20, pixel * 10}, {pixel * 380, pixel * 190});
    painter_->drawMarkingOverlayWd({pixel * 100, pixel * 50, pixel * 250, pixel * 90}, 0, 2);
    painter_->endDrawing();
  }

  const platform::Bitmap& bitmap() const { return bitmap_; }

 private:
  static constexpr int pixel = 22;  // in world units

  void drawRow(int row) {
    const int y = row * 20 * pixel;
    painter_->setLineAttributes({1, static_cast<std::uint8_t>(100 + row), 0, 0, 9});
    painter_->drawLineWd({-1000 * pixel, y}, {2000 * pixel, y});
    const auto pattern = static_cast<std::uint16_t>(row % 2 ? 2000 + row : 2 + row / 2);
    const std::int32_t color = painter_->getNextTempColorIndex(KlColor(20 * row, 30 * number_, 99));
    painter_->setLineAttributes({});
    painter_->setFillAttributes({pattern, color, 1, 0});
    const RectWd bar{(30 + 7 * row) * pixel, y + 3 * pixel, (200 + 9 * row) * pixel,
                     y + 15 * pixel};
    painter_->drawRectWd(bar, row % 3 == 0 ? allEdges | allCorners : allEdges);
    painter_->drawRectWd({bar.x2 + 500, bar.y1, bar.x2 + 1500, bar.y2}, shadedBox);
    painter_->drawTextLineWd(u"Task " + std::u16string(1, char16_t(u'A' + row + number_)),
                             {bar.x1 + 100, bar.y1});
    painter_->drawTextInRectWd(u"Dig a hole", bar, {textCentered | textMiddle, 0, 1});
    painter_->drawArcWd({bar.x2 - 600, bar.y1, bar.x2 + 600, bar.y2 + 300}, 20, 250);
  }

  int number_;
  platform::Bitmap bitmap_{width, height};
  platform::RasterGraphics graphics_{bitmap_};
  Ref<KlTGISystem> system_ = new KlTGISystem;
  Ref<KlScreenCanvas> canvas_ = new KlScreenCanvas(system_.get());
  Ref<KlPainter> painter_ = new KlScreenPainter(canvas_.get());
};

// The first place where two pictures differ, when the second one shows what lies `shift` further.
testing::AssertionResult same(const platform::Bitmap& a, const platform::Bitmap& b,
                              PointDv shift = {}) {
  for (int y = 0; y < height - shift.y; ++y) {
    for (int x = 0; x < width - shift.x; ++x) {
      if (a.pixel(x + shift.x, y + shift.y) == b.pixel(x, y)) continue;
      return testing::AssertionFailure() << "another pixel at " << x << ", " << y;
    }
  }
  return testing::AssertionSuccess();
}

TEST(ChartPicture, LooksTheSameWhereverItIsScrolledTo) {
  Picture still, scrolled;
  still.paint();
  const PointDv shift{13, 5};
  scrolled.scrollTo(shift);
  scrolled.paint();
  EXPECT_TRUE(same(still.bitmap(), scrolled.bitmap(), shift));
}

TEST(ChartPicture, IsRepaintedInParts) {
  Picture whole, parts;
  whole.paint();
  for (const AreaDv part : {AreaDv{0, 0, 150, height}, {150, 0, 250, 77}, {150, 77, 250, 123}}) {
    parts.paint(part);
  }
  EXPECT_TRUE(same(whole.bitmap(), parts.bitmap()));
}

TEST(ChartPicture, IsDrawnForClientsOnManyThreads) {
  constexpr int clients = 8;
  std::vector<std::unique_ptr<Picture>> alone, together;
  for (int i = 0; i < clients; ++i) {
    alone.push_back(std::make_unique<Picture>(i));
    alone.back()->paint();
    together.push_back(std::make_unique<Picture>(i));
  }
  std::vector<std::thread> threads;
  for (const auto& picture : together) {
    threads.emplace_back([&picture] {
      for (int round = 0; round < 5; ++round) picture->paint();
    });
  }
  for (std::thread& thread : threads) thread.join();
  for (int i = 0; i < clients; ++i) {
    EXPECT_TRUE(same(alone[i]->bitmap(), together[i]->bitmap())) << i;
  }
  EXPECT_FALSE(same(alone[0]->bitmap(), alone[1]->bitmap()));
}

// The texts stay readable.
TEST(ChartPicture, IsMirroredForLanguagesFromRightToLeft) {
  const auto draw = [](bool rightToLeft, PointWd text) {
    foundation::Local<KlTGISystem> system;
    system.rightToLeftSetting = rightToLeft;
    platform::Bitmap bitmap(width, height);
    platform::BitmapContext context(bitmap);
    foundation::Local<KlScreenCanvas> canvas(&system);
    canvas.setDeviceRect({0, 0, width, height});
    canvas.setOutsideTarget({.context = context.handle()});
    const Ref<KlPainter> painter = canvas.createPainter();
    painter->beginDrawing();
    painter->setFillAttributes({FillPattern::solid, 3, 0, 0});
    painter->drawRectWd({0, 0, 22 * 99, 22 * 49}, 0);
    painter->drawTextLineWd(u"Task 17", text);
    painter->endDrawing();
    return bitmap;
  };
  const platform::Bitmap mirrored = draw(true, {22 * 200, 22 * 100});
  EXPECT_EQ(platform::boxOf(mirrored, 0xFFFF0000), (platform::Rect{width - 100, 0, 100, 50}));

  const platform::Bitmap usual = draw(false, {22 * 150, 22 * 100});
  EXPECT_EQ(platform::dump(mirrored, {100, 90, 100, 40}),
            platform::dump(usual, {100, 90, 100, 40}));
}

}  // namespace
}  // namespace canvas

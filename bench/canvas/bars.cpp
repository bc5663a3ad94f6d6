// What canvas and painter add to the cost of bars with texts, as a chart draws them by thousands.

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <ctime>
#include <vector>

#include "bench/allocations.h"
#include "bench/growth.h"
#include "canvas/graphics_system.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/screen/screen_painter.h"
#include "platform/graphics/raster_graphics.h"

namespace {

constexpr int width = 1920, height = 1080;
constexpr char16_t text[] = u"Task 0123 done";

// Of 60 x 14 pixels, row by row and over one another when there are more than fit.
struct Place {
  int x;
  int y;
};
// Thirty bars at 64 pixels fill the width of 1,920. The remainder keeps the lower edge inside the
// picture: bar 1,800 would start at 1,080 and starts at 14 instead, over earlier bars.
Place placeOfBar(int i) { return {i % 30 * 64, i / 30 * 18 % (height - 14)}; }

void drawPlain(platform::Graphics& graphics, int bars) {
  // Made on the first call and kept, so that later runs do not pay for the font.
  static const platform::Font font = platform::Font::ofLineHeight(u"Arial", 12);
  for (int i = 0; i < bars; ++i) {
    const Place place = placeOfBar(i);
    const double x = place.x, y = place.y;
    graphics.fillRectangle(0xFF00FFFF, {x, y, 60, 14});
    // One pixel less each way than the filled area, so that the line along the right and lower
    // edges still falls within the 60 x 14 pixels.
    graphics.drawRectangle({.color = 0xFF000000}, {x, y, 59, 13});
    graphics.drawText(text, font, 0xFF000000, {x + 1, y + 1, 58, 12}, {.wrap = false});
  }
}

// The same through a canvas and its painter, in world units.
class Chart {
 public:
  // Draws into the graphics it is given, so main can let both ways of drawing work on the same
  // bitmap.
  explicit Chart(platform::Graphics& graphics) {
    canvas_.setOutsideTarget({.graphics = &graphics});
    canvas_.setDeviceRect({0, 0, width, height});
  }

  void draw(int bars) {
    // World units to a pixel. The font height of 264 below is 12 of these pixels, the same line
    // height as in drawPlain, so both draw texts of equal size.
    constexpr std::int32_t pixel = 22;
    painter_->beginDrawing();
    painter_->setFont(font_.get());
    painter_->setFillAttributes({canvas::FillPattern::solid, 6});
    for (int i = 0; i < bars; ++i) {
      const Place place = placeOfBar(i);
      const std::int32_t x = place.x * pixel, y = place.y * pixel;
      painter_->drawRectWd({x, y, x + 59 * pixel, y + 13 * pixel}, canvas::allEdges);
      painter_->drawTextInRectWd(text, {x + pixel, y + pixel, x + 58 * pixel, y + 12 * pixel},
                                 {.flags = canvas::textUnwrapped});
    }
    painter_->endDrawing();
  }

 private:
  // Each of these members is built from one above it, the painter from the canvas and the canvas
  // from the system. Their order must stay, also for destruction, which runs from the last to the
  // first.
  foundation::Ref<canvas::KlTGISystem> system_ = new canvas::KlTGISystem;
  foundation::Local<canvas::KlScreenCanvas> canvas_{system_.get()};
  foundation::Ref<canvas::KlPainter> painter_ = new canvas::KlScreenPainter(&canvas_);
  foundation::Ref<canvas::KlFont> font_ = new canvas::KlFont(system_.get(), 8, -264, u"Arial");
};

template <class Work>
double processorSeconds(Work work) {
  const std::clock_t start = std::clock();
  work();
  return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

// Sorts the caller's values in place and needs at least one. With the 25 runs of main it returns
// the value at index 12, the exact middle, so a few slow runs do not matter.
double median(std::vector<double>& values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

}  // namespace

int main() {
  constexpr int bars = 20'000;
  platform::Bitmap bitmap(width, height);
  platform::RasterGraphics graphics(bitmap);
  Chart chart(graphics);
  std::vector<double> plain, painted;
  // Takes the two ways in turn, so that a machine that slows down or speeds up meanwhile affects
  // both alike.
  for (int run = 0; run < 25; ++run) {
    plain.push_back(processorSeconds([&] { drawPlain(graphics, bars); }));
    painted.push_back(processorSeconds([&] { chart.draw(bars); }));
  }
  std::printf("%-44s %8.2f ms\n", "20,000 bars with texts, plain", 1e3 * median(plain));
  std::printf("%-44s %8.2f ms, %.2f times as long\n", "the same through canvas and painter",
              1e3 * median(painted), median(painted) / median(plain));

  const auto allocationsOf = [&](int count) {
    const std::size_t before = bench::allocations;
    chart.draw(count);
    return bench::allocations - before;
  };
  // The difference removes what each drawing allocates regardless of the bars. If that were 50,
  // with 2 more for each bar, 80,050 less 40,050 over 20,000 bars would give 2.
  std::printf("%-44s %8.4f\n", "allocations for each further bar",
              static_cast<double>(allocationsOf(2 * bars) - allocationsOf(bars)) / bars);

  bench::growth("bars through canvas and painter", bars,
                [&](int count) { return [&chart, count] { chart.draw(count); }; });
}

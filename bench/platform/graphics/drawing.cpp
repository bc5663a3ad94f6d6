// How fast bars with texts are drawn, packed as PNG, and served by several threads.

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <cstdio>
#include <span>
#include <thread>
#include <vector>

#include "bench/growth.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/raster_graphics.h"

namespace {

using namespace platform;

constexpr int width = 1920, height = 1080;

// Of 60 x 14 pixels, row by row and over one another when there are more than fit.
Rect placeOfBar(int i) { return {i % 30 * 64, i / 30 * 18 % (height - 14), 60, 14}; }

void drawBars(Bitmap& bitmap, int count) {
  static const Font font = Font::make(u"Arial", 12);
  RasterGraphics graphics(bitmap);
  graphics.clear(0xFFFFFFFF);
  for (int i = 0; i < count; ++i) {
    const Rect bar = placeOfBar(i);
    const double x = bar.x, y = bar.y;
    const Argb color = 0xFF80A0C0 + static_cast<Argb>(i % 8) * 0x080402;
    graphics.fillRectangle(color, {x, y, 60, 14});
    graphics.drawRectangle({.color = 0xFF203040}, {x, y, 59, 13});
    graphics.drawText(u"Task 0123 done", font, 0xFF000000, PointF{x + 2, y});
  }
}

std::size_t packed(const Bitmap& bitmap) {
  std::size_t size = 0;
  encodeImage(bitmap, ImageKind::png,
              [&](std::span<const std::byte> part) { size += part.size(); });
  return size;
}

template <class Work>
double secondsOf(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

struct Times {
  std::vector<double> seconds;
  double median() {
    std::ranges::sort(seconds);
    return seconds[seconds.size() / 2];
  }
  void print(const char* title) {
    const double middle = median();
    std::printf("%-44s %8.2f ms at best, %8.2f ms median\n", title, 1e3 * seconds.front(),
                1e3 * middle);
  }
};

// Against plain writes of as many pixels, so that the ratio says more than the machine's mood.
void measureBars() {
  constexpr int bars = 20'000;
  Times drawing, filling;
  Bitmap bitmap(width, height);
  for (int run = 0; run < 25; ++run) {
    drawing.seconds.push_back(secondsOf([&] { drawBars(bitmap, bars); }));
    filling.seconds.push_back(secondsOf([&] {
      for (int i = 0; i < bars; ++i) bitmap.fill(placeOfBar(i), 0xFF000000 + i);
    }));
  }
  drawing.print("20,000 bars with texts");
  filling.print("the same 16.8 million pixels, plain writes");
  std::printf("%-44s %8.1f\n", "ratio of the medians", drawing.median() / filling.median());
}

void measureChart() {
  Times drawing, packing;
  Bitmap bitmap(width, height, Bitmap::Format::rgb);
  for (int run = 0; run < 25; ++run) {
    drawing.seconds.push_back(secondsOf([&] { drawBars(bitmap, 162); }));
    packing.seconds.push_back(secondsOf([&] { packed(bitmap); }));
  }
  drawing.print("chart of 162 bars, drawing");
  packing.print("chart of 162 bars, packing as PNG");
}

double picturesPerSecond(int threads) {
  constexpr int picturesEach = 40;
  const double seconds = secondsOf([&] {
    std::vector<std::jthread> running;
    for (int i = 0; i < threads; ++i) {
      running.emplace_back([] {
        for (int picture = 0; picture < picturesEach; ++picture) {
          Bitmap bitmap(width, height, Bitmap::Format::rgb);
          drawBars(bitmap, 1080);
          packed(bitmap);
        }
      });
    }
  });
  return threads * picturesEach / seconds;
}

void measureThreads() {
  const double one = picturesPerSecond(1), eight = picturesPerSecond(8);
  std::printf("%-44s %8.0f a second with 1 thread, %.0f with 8: %.1f times\n",
              "charts of 1,080 bars, drawn and packed", one, eight, eight / one);
}

}  // namespace

int main() {
  measureBars();
  bench::growth("bars with texts", 20'000, [](int count) {
    return [count, bitmap = Bitmap(width, height)]() mutable { drawBars(bitmap, count); };
  });
  measureChart();
  measureThreads();
}

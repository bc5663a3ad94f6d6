// How fast bars with texts are drawn, packed as PNG, and served by several threads.

#include <cstdio>
#include <thread>
#include <vector>

#include "bench/growth.h"
#include "bench/platform/graphics/plain_bars.h"

namespace {

using namespace bench;
using namespace platform;

// Against plain writes of as many pixels, so that the ratio says more than the machine's mood.
void measureBars() {
  constexpr int bars = 20'000;
  Times drawing, filling;
  Bitmap bitmap(width, height);
  for (int run = 0; run < 25; ++run) {
    // Both kinds of work take turns, so that a slow spell of the machine hits both and hardly
    // moves the ratio.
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
    // Packs the picture just drawn, so drawing has to come first.
    packing.seconds.push_back(secondsOf([&] { packed(bitmap); }));
  }
  drawing.print("chart of 162 bars, drawing");
  packing.print("chart of 162 bars, packing as PNG");
}

double picturesPerSecond(int threads) {
  constexpr int picturesEach = 40;
  const double seconds = secondsOf([&] {
    // A `jthread` joins when it's destroyed: the vector goes at the end of this lambda, so the
    // time includes the last picture of the slowest thread.
    std::vector<std::jthread> running;
    for (int i = 0; i < threads; ++i) {
      running.emplace_back([] {
        for (int picture = 0; picture < picturesEach; ++picture) {
          // A new one for each picture, so that no two threads draw into the same bitmap.
          Bitmap bitmap(width, height, Bitmap::Format::rgb);
          drawBars(bitmap, 1080);
          packed(bitmap);
        }
      });
    }
  });
  // With 8 threads, 320 pictures divided by the time on the clock; perfect scaling would give
  // eight times the rate of one thread.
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
    // The bitmap is made before the clock starts, and `mutable` lets the work draw into it.
    return [count, bitmap = Bitmap(width, height)]() mutable { drawBars(bitmap, count); };
  });
  measureChart();
  measureThreads();
}

// The speed of the control as its users meet it, each case against its goal. Most goals are told in
// references: the time that the platform layer needs to draw and pack a chart of 162 bars.
//
// bench_control [NAME] runs only the cases of that name; see the end of this file.

#include <malloc.h>

#include <cstdio>
#include <memory>
#include <string_view>
#include <thread>

#include "bench/control/plans.h"
#include "bench/growth.h"
#include "bench/platform/graphics/plain_bars.h"
#include "support/control/plans.h"

namespace {

using namespace bench;
using gantt::YcGantt;

constexpr int kLargest = 70'000;

template <class Work>
double medianOf(int runs, const Work& work) {
  Times times;
  for (int run = 0; run < runs; ++run) times.seconds.push_back(secondsOf([&] { work(run); }));
  return times.median();
}

double reference() {
  static const double seconds = [] {
    platform::Bitmap bitmap(width, height, platform::Bitmap::Format::rgb);
    return medianOf(51, [&](int) { drawBars(bitmap, 162), packed(bitmap); });
  }();
  return seconds;
}

void report(const char* title, double seconds, double base, const char* baseName, double goal) {
  std::printf("%-52s %9.2f ms %7.2f x %-16s goal %g%s\n", title, 1e3 * seconds, seconds / base,
              baseName, goal, seconds <= goal * base ? "" : "  MISSED");
}

void report(const char* title, double seconds, double goal) {
  report(title, seconds, reference(), "the reference", goal);
}

YcGantt loaded(int count) {
  YcGantt chart = screenOf();
  load(chart, count);
  chart.RenderPng();
  return chart;
}

double scrollAndDraw(YcGantt& chart, int around) {
  return medianOf(51, [&](int run) {
    scrollTo(chart, around + run % 10);
    chart.RenderPng();
  });
}

double changeAndDraw(YcGantt& chart, int count) {
  scrollTo(chart, count / 2);
  return medianOf(51, [&](int run) {
    gantt::FieldValues values = activity(count / 2 + 5, count);
    values[support::kEnd] = day(380 + run % 2);
    chart.UpdateNodeRecord(values);
    chart.RenderPng();
  });
}

void pictures() {
  YcGantt small = loaded(100), medium = loaded(1'000), large = loaded(kLargest);
  const double ofSmall = scrollAndDraw(small, 40);
  report("scroll and draw, 100 activities", ofSmall, 2);
  report("  in the middle of 70,000", scrollAndDraw(large, kLargest / 2), ofSmall, "that", 1.5);
  report("  at their end", scrollAndDraw(large, kLargest - 50), ofSmall, "that", 1.5);
  report("change one activity and draw, among 70,000", changeAndDraw(large, kLargest),
         changeAndDraw(medium, 1'000), "among 1,000", 1.5);
}

double picturesPerSecond(int count) {
  constexpr int picturesEach = 200;
  std::vector<YcGantt> charts;
  for (int i = 0; i < count; ++i) charts.push_back(loaded(100));
  const double seconds = secondsOf([&] {
    std::vector<std::jthread> running;
    for (YcGantt& chart : charts) {
      running.emplace_back([&chart] {
        for (int i = 0; i < picturesEach; ++i) scrollTo(chart, i % 50), chart.RenderPng();
      });
    }
  });
  return count * picturesEach / seconds;
}

void threads() {
  const double one = picturesPerSecond(1), eight = picturesPerSecond(8);
  std::printf("%-52s %9.0f /s %7.2f x %-16s goal at least 6\n", "pictures of eight controls", eight,
              eight / one, "those of one");
}

void starting() {
  report("make and destroy an empty control", medianOf(51, [](int) { YcGantt{}; }), 2);
}

// The control ends after the time has been taken.
auto loadAndDraw(const std::string& configuration, Links links) {
  return [storage = support::builtInWith(configuration), links](int count) {
    return [count, links, chart = std::make_shared<YcGantt>(screenOf(storage))] {
      load(*chart, count, links);
      chart->RenderPng();
    };
  };
}

constexpr char kOutline[] = "[Grouping]\nGroupingOn=YES\nArrangement=2";
constexpr char kTeams[] = "[Grouping]\nGroupingOn=YES\nArrangement=1";

void loading() {
  const double flat = growth("load and draw", 5'000, loadAndDraw("", Links::half));
  growth("  as an outline", 5'000, loadAndDraw(kOutline, Links::half));
  growth("  grouped", 5'000, loadAndDraw(kTeams, Links::half));
  report("load 10,000 activities with links, first picture", flat, 100);
}

void loadingMany() {
  growth("load and draw, all linked", kLargest / 2, loadAndDraw("", Links::all), 1);
  growth("  as an outline", kLargest / 2, loadAndDraw(kOutline, Links::all), 1);
  const support::ScratchFolder folder;
  const auto open = [&](int count) {
    loaded(count).Save(folder / "plan.csv");
    return [&, chart = std::make_shared<YcGantt>(screenOf())] {
      chart->Open(folder / "plan.csv");
      chart->RenderPng();
    };
  };
  growth("open a file and draw", kLargest / 2, open, 1);
}

void printing() {
  YcGantt chart = loaded(10'000);
  chart.Printer().SetScalingMode(gantt::YcScalingMode::ycZoomFactor);
  const support::ScratchFolder folder;
  report("10,000 activities as a PDF of many pages",
         secondsOf([&] { chart.PrintToPdf(folder / "plan.pdf"); }), 1000);
}

void memory() {
  const auto inUse = [] { return ::mallinfo2().uordblks + ::mallinfo2().hblkhd; };
  loaded(1);  // fonts, and what else all controls share
  const std::size_t before = inUse();
  const YcGantt chart = loaded(kLargest);
  std::printf("%-52s %9.2f KB %26s goal 3\n", "memory for each of 70,000 activities",
              double(inUse() - before) / kLargest / 1024, "");
}

}  // namespace

int main(int argc, char** argv) {
  const std::pair<std::string_view, void (*)()> cases[] = {
      {"pictures", pictures}, {"threads", threads},         {"starting", starting},
      {"loading", loading},   {"loadingMany", loadingMany}, {"printing", printing},
      {"memory", memory}};
  std::printf("%-52s %9.2f ms\n", "the reference", 1e3 * reference());
  for (const auto& [name, run] : cases) {
    if (argc < 2 || name == argv[1]) run();
  }
}

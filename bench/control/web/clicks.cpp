// What a visitor waits for: from the request to the bytes of the picture, at 1200 × 600.

#include "bench/control/page.h"
#include "bench/control/plans.h"
#include "bench/growth.h"

namespace {

using namespace gantt;

// Names no picture, unlike Page::postAt; the request carries just the gantt.seen that Page::post
// adds.
YcRequest pointerAt(const char* command, int x, int y) {
  return {{"gantt.cmd", command}, {"gantt.x", std::to_string(x)}, {"gantt.y", std::to_string(y)}};
}

// Posts 200 requests one after the other. Each is put together before its time starts, so the time
// covers the post and its reply.
template <class MakeRequest>
void measure(bench::Page& page, const std::string& title, MakeRequest requestOf) {
  bench::Times times;
  for (int turn = 0; turn < 200; ++turn) {
    const YcRequest request = requestOf(turn);
    times.seconds.push_back(bench::secondsOf([&] { page.post(request); }));
  }
  times.print(title.c_str());
}

}  // namespace

int main() {
  for (const int count : {10'000, 70'000}) {
    YcGantt chart;
    bench::load(chart, count, bench::Links::all);
    bench::scrollTo(chart, count / 2);
    const std::string among = " among " + std::to_string(count);
    // scrollTo puts the start of the middle bar 100 from the left edge of the diagram, so 120 lies
    // 20 inside it.
    const int onBars = chart.ComponentRect(YcComponentType::ycDiagramComponent).Left + 120;

    bench::Page page(chart);
    int clicked = 0;
    chart.YcNodeLeftClicking([&](auto&) { ++clicked; });
    // Goes through ten heights, 60 to 330 in steps of 30, and then starts again at 60.
    measure(page, "click on a bar" + among,
            [&](int turn) { return pointerAt("click", onBars, 60 + turn % 10 * 30); });
    // Clicks that miss every bar would give times for something else, so the program ends here
    // with exit code 1.
    if (clicked == 0) return std::puts("no click has hit a bar"), 1;
    // Moves down by one at each turn, from 60 to 259, so neighbouring requests often ask about the
    // same row.
    measure(page, "tooltip" + among,
            [&](int turn) { return pointerAt("tooltip", onBars, 60 + turn); });
    measure(page, "scroll" + among, [](int) {
      return YcRequest{{"gantt.cmd", "scroll"},
                       {"gantt.pane", "6"},
                       {"gantt.vertical", "1"},
                       {"gantt.lines", "1"}};
    });
  }
}

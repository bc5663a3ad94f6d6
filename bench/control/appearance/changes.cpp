// What a change of the chart's look costs, in a small chart and in a large one.

#include <map>

#include "bench/control/plans.h"
#include "bench/growth.h"

namespace {

using namespace gantt;

YcGantt& planOf(int nodes) {
  static std::map<int, YcGantt> plans;
  const auto [plan, isNew] = plans.try_emplace(nodes);
  if (isNew) {
    bench::load(plan->second, nodes);
    plan->second.RenderPng();
  }
  return plan->second;
}

YcLayer tasksOf(YcGantt& chart) { return chart.LayerCollection().LayerByName("Task"); }

// `change(chart, color)` should take the same time at both sizes.
void recolor(const char* what, const auto& change) {
  for (const int nodes : {1'000, 70'000}) {
    YcGantt& chart = planOf(nodes);
    const double seconds = bench::secondsOf([&] {
      for (Argb step = 0; step < 1'000; ++step) change(chart, 0xFF000000 + step % 100);
    });
    std::printf("1,000 colours of %-27s %9d %10.3f ms\n", what, nodes, seconds * 1e3);
  }
}

// Twenty of them should take about the time of one.
void rebuild(const char* name, int changes) {
  const auto prepare = [changes](int nodes) {
    return [changes, &chart = planOf(nodes)] {
      const YcLayer tasks = tasksOf(chart);
      chart.SuspendUpdate(true);
      for (int i = 0; i < changes; ++i) tasks.SetVerticalOffset(tasks.VerticalOffset() + 1);
      chart.SuspendUpdate(false);
    };
  };
  bench::growth(name, 35'000, prepare, 3);
}

}  // namespace

int main() {
  recolor("a layer", [](YcGantt& chart, Argb color) { tasksOf(chart).SetBackgroundColor(color); });
  recolor("a label", [](YcGantt& chart, Argb color) {
    tasksOf(chart).Format().FormatField(0).SetTextFontColor(color);
  });
  recolor("the links", [](YcGantt& chart, Argb color) {
    chart.LinkAppearanceCollection().FirstLinkAppearance().SetLineColor(color);
  });
  recolor("a ribbon", [](YcGantt& chart, Argb color) {
    chart.TimeScaleCollection().Active().Ribbon(0, 0).SetBackgroundColor(color);
  });
  rebuild("one change that moves all bars", 1);
  rebuild("twenty of them, suspended", 20);
}

// How the work with groups grows, through the public classes. Every ten nodes make a group.

#include <memory>

#include "bench/control/plans.h"
#include "bench/growth.h"
#include "support/control/plans.h"

namespace {

using namespace gantt;

constexpr int kNodes = 15'000;
constexpr int kNodesInGroup = 10;
constexpr int kNewNodes = 100;

// Node i belongs to team i / 10, so nodes 20 to 29 make group "2", and 15,000 nodes make groups
// "0" to "1499". Grouping is switched on while the chart is still empty.
std::shared_ptr<YcGantt> groupedPlan(int count) {
  const auto chart = std::make_shared<YcGantt>();
  chart->SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart->GroupNodes(true);
  for (int i = 0; i < count; ++i) {
    FieldValues values = bench::activity(i, count);
    values[support::kTeam] = std::to_string(i / kNodesInGroup);
    chart->InsertNodeRecord(values);
  }
  chart->EndLoading();
  return chart;
}

// Each is a new last child of its chapter.
auto growOutline(int count) {
  // Loading and the first picture happen here, before the returned function runs. That adds one
  // node to each of the first 100 chapters, with codes "1.20" to "100.20", and ends the loading
  // after each, so they count as 100 separate insertions.
  const auto chart = std::make_shared<YcGantt>(bench::screenOf());
  chart->GroupNodes(true);
  bench::load(*chart, count);
  chart->RenderPng();
  return [=] {
    for (int chapter = 1; chapter <= kNewNodes; ++chapter) {
      FieldValues values = bench::activity(count / 2, count);
      values[support::kId] = "new " + std::to_string(chapter);
      values[support::kCode] = std::to_string(chapter) + ".20";
      chart->InsertNodeRecord(values);
      chart->EndLoading();
    }
  };
}

}  // namespace

int main() {
  // Both plans serve all the measurements made with `measure`, so what one leaves changed is there
  // for the next. A new case must leave them grouped, with the same names.
  const auto once = groupedPlan(kNodes), twice = groupedPlan(2 * kNodes);
  const auto measure = [&](const char* title, auto work) {
    // `n` is copied, because it is a parameter that has ended when the inner function runs. The
    // rest may be held by reference, as it lives until growth returns.
    bench::growth(
        title, kNodes, [&](int n) { return [&, n] { work(n == kNodes ? *once : *twice, n); }; }, 3);
  };

  measure("look up every group", [](YcGantt& chart, int count) {
    const YcGroupCollection groups = chart.GroupCollection();
    // Asks for just the names that groupedPlan has given, "0" up to count / 10 - 1.
    for (int i = 0; i < count / kNodesInGroup; ++i) groups.GroupByName(std::to_string(i)).Name();
  });
  measure("collapse and expand each, suspended", [](YcGantt& chart, int) {
    chart.SuspendUpdate(true);
    for (const bool collapsed : {true, false}) {
      for (const YcGroup& group : chart.GroupCollection()) group.SetCollapsed(collapsed);
    }
    chart.SuspendUpdate(false);
  });
  measure("1,000 colours of the rows (flat)", [](YcGantt& chart, int) {
    // Only the lower bytes change, so each call sets a colour that differs from the last.
    for (Argb i = 0; i < 1000; ++i) chart.NodeLevelLayout().SetRowBackgroundColor(0xFFFF0000 + i);
  });
  for (const int setters : {1, 20}) {
    measure(setters == 1 ? "one new line interval" : "twenty, suspended", [&](YcGantt& chart, int) {
      const YcNodeLevelLayout rows = chart.NodeLevelLayout();
      chart.SuspendUpdate(true);
      for (int i = 0; i < setters; ++i) {
        // Goes round 1, 2, 3 and back to 1, so every setter changes the value, also within one
        // suspension.
        rows.SetSeparationLineInterval(rows.SeparationLineInterval() % 3 + 1);
      }
      chart.SuspendUpdate(false);
    });
  }
  bench::growth("100 new nodes in an outline (flat)", kNodes, growOutline, 1, kNewNodes);
  measure("group anew", [](YcGantt& chart, int) { chart.GroupNodes(true); });
}

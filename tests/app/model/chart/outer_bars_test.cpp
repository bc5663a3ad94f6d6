#include "app/model/chart/dates/outer_bars.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>

#include "app/base/texts/number_text.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_collections.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(OuterBars, TellWhereAllBarsLieUntilFewAreLeft) {
  support::ChartFixture plan;
  std::vector<support::Task> tasks;
  for (int i = 0; i < 320; ++i) tasks.push_back({toText(i)});
  plan.load(tasks);
  const std::vector<RyLogicNode*> nodes = plan.chart().nodes().getAllNodes();
  ASSERT_EQ(nodes.size(), 320u);

  std::mt19937 random(1);
  std::map<GfNode*, DateSpan> shown;
  OuterBars lastBars(OuterBars::Side::last);
  const auto lettersOf = [](const GfNode& node) { return toInt(*node.readEntry(0)) * 7 % 320; };
  int timesRead = 0;
  constexpr int steps = 3'000;
  for (int step = 0; step < steps; ++step) {
    GfNode* const node = nodes[random() % nodes.size()];
    lastBars.removeThose([node](const GfNode& one) { return &one == node; });
    if (random() % 3 == 0) {
      shown.erase(node);
    } else {  // many on the last day, which comes nearer
      shown[node] = {1, std::min<uint32_t>(100 + random() % 90, 180 - step / 50)};
      lastBars.add(std::vector<DatedNode>{{node, shown[node]}}, lettersOf);
    }
    if (shown.empty()) continue;
    const auto addAll = [&] {
      std::vector<DatedNode> all;
      for (const auto& [one, dates] : shown) all.push_back({one, dates});
      lastBars.clear();
      lastBars.add(all, lettersOf);
      ++timesRead;
    };
    if (!lastBars.areOutermost()) addAll();

    // The one with the longest label, of those on the last day.
    std::pair<uint32_t, int> known, last;
    for (const auto& [one, dates] : lastBars.get())
      known = std::max(known, {dates.end, lettersOf(*one)});
    for (const auto& [one, dates] : shown) last = std::max(last, {dates.end, lettersOf(*one)});
    ASSERT_EQ(known, last) << step;
  }
  EXPECT_GT(timesRead, 2);
  EXPECT_LT(timesRead, steps / 10);
}

}  // namespace
}  // namespace app

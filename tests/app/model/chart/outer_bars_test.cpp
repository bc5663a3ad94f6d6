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
  int timesRead = 0;
  constexpr int steps = 3'000;
  for (int step = 0; step < steps; ++step) {
    GfNode* const node = nodes[random() % nodes.size()];
    lastBars.removeThose([node](const GfNode& one) { return &one == node; });
    if (random() % 3 == 0) {
      shown.erase(node);
    } else {  // many on the last day, which comes nearer
      shown[node] = {1, std::min<uint32_t>(100 + random() % 90, 180 - step / 50)};
      lastBars.add({{node, shown[node]}});
    }
    if (shown.empty()) continue;
    const auto addAll = [&] {
      std::vector<DatedNode> all;
      for (const auto& [one, dates] : shown) all.push_back({one, dates});
      lastBars.clear();
      lastBars.add(all);
      ++timesRead;
    };
    if (!lastBars.areOutermost()) addAll();

    uint32_t known = 0, end = 0;
    for (const DatedNode& bar : lastBars.get()) known = std::max(known, bar.dates.end);
    for (const auto& [one, dates] : shown) end = std::max(end, dates.end);
    ASSERT_EQ(known, end) << step;
  }
  EXPECT_GT(timesRead, 2);
  EXPECT_LT(timesRead, steps / 10);
}

}  // namespace
}  // namespace app

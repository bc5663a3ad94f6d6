/*
 * Fills a chart with more tasks than it has rows for, and checks that the overflow is told once
 * and that freed rows go to tasks without one. Task by task, a bar's position in the view shows
 * whether it got a row.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

bool hasBar(const YcGantt& chart, const std::string& id) {
  return chart.NodeByID(id)
      .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft, YcNodeReferencePoint::ycNRPCenterLeft)
      .has_value();
}

TEST(MoreTasksThanRows, OneMessageTellsOfThemAndTheyGetTheRowsOfOthers) {
  constexpr int kMostRows = 71'582;
  YcGantt chart(testLook());
  std::string messages;
  // Each message adds one line end, so counting line ends counts messages.
  chart.YcErrorOccurred([&](auto& error) { messages += error.Text + '\n'; });
  addStaircase(chart, kMostRows);  // a few rows go to the time scale and the titles
  const std::string told = messages;
  EXPECT_TRUE(told.starts_with("The chart can't have more than 715")) << told;
  EXPECT_EQ(std::ranges::count(told, '\n'), 1);
  const std::string last = std::to_string(kMostRows);
  EXPECT_FALSE(hasBar(chart, last));

  // The deletions are bundled into one update.
  const auto deleteSome = [&](int from) {
    chart.SuspendUpdate(true);
    for (int id = from; id < from + 20; ++id) chart.DeleteNodeRecord({std::to_string(id)});
    chart.SuspendUpdate(false);
  };
  deleteSome(100);
  EXPECT_TRUE(hasBar(chart, last));

  // As many tasks come as were deleted, so the rows run out a second time.
  for (int id = 1; id <= 20; ++id) chart.InsertNodeRecord({"new " + std::to_string(id)});
  chart.GroupNodes(true);
  EXPECT_FALSE(hasBar(chart, "new 20"));
  deleteSome(200);
  EXPECT_TRUE(hasBar(chart, "new 20"));
  EXPECT_EQ(std::ranges::count(messages, '\n'), 2) << messages;  // one for each time
}

}  // namespace
}  // namespace support

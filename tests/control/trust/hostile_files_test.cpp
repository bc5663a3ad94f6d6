// What tools/fuzz has found. Some of it does harm only under the sanitizers.

#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

TEST(HostileFiles, ConfigurationsAreLoadedAndDrawn) {
  for (const char* const changes : {
           "[LayoutAttributes]\nBarRowHeight=4294967296",
           "[Table_1]\nInteractiveColumnWidth=4294967296,1924,1924,1456",
           "[Parameter]\nTableDCIndexForRelation=2147483647",
       }) {
    SCOPED_TRACE(changes);
    YcGantt chart(testLookWith(changes));
    chart.YcErrorOccurred([](YcErrorOccurredEventArgs&) {});
    addStaircase(chart, 3);
    chart.SetSize(600, 240);
    EXPECT_EQ(Png(chart.RenderPng()).width(), 600);
    chart.GroupNodes(true);
    EXPECT_EQ(Png(chart.RenderPng()).width(), 600);
  }
}

}  // namespace
}  // namespace support

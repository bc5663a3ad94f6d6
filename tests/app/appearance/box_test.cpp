/*
 * Checks that a box owns its format and its text record, from a first text through a format reset
 * to its destruction.
 */
#include "app/appearance/box.h"

#include <gtest/gtest.h>

#include "app/settings/client.h"
#include "support/app/chart_fixture.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

TEST(Box, OwnsItsFormatAndItsRecord) {
  support::ChartFixture plan;
  RyBarChart& chart = plan.chart();
  {
    RyBox box(chart.getGfChart(), BoxMode::free, RyBox::Use::legend, &plan.project());
    box.setFieldText(1, u"Title");
    EXPECT_EQ(box.readEntry(1), u"Title");

    // Taken before the reset, after which the client must find nothing under it.
    const Handle former = box.getFormat().getHandle();
    const GfFormat& fresh = box.resetFormat();
    EXPECT_EQ(box.get(BoxAttr::format), &fresh);
    EXPECT_EQ(chart.getClient().getObjectByHandle(former), nullptr);

    RyBox(chart.getGfChart(), BoxMode::free, RyBox::Use::legend).setFieldText(0, u"Nowhere");
  }
  // Stands after the inner scope, so that errors raised while the boxes are destroyed count as
  // well.
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

}  // namespace
}  // namespace app

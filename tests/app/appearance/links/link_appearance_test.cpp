/*
 * Checks the appearances of links: how they are read from old and new settings, how a change or a
 * deletion reaches links already drawn, and which layers and formats they hold on to. The tests
 * get the handler from the chart of a fixture, change it, pass the change on with applyToChart or
 * updateChart, and then count pixels or look at the reported errors.
 */
#include "app/appearance/links/link_appearance.h"

#include <gtest/gtest.h>

#include "app/base/configuration/ini_file.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using support::ChartFixture;

// The routing of the whole chart is only a default for the first appearance. The second has its
// own, the third has neither and gets the corridor, and -1 in the fourth means that no routing is
// set.
TEST(LinkAppearance, TheRoutingOfAnOlderChartGoesToTheFirstOne) {
  const ChartFixture plan(
      u"[GraphicAttributes]\nBARLinkRoutingType=YC_STRAIGHT\n"
      u"[Link_Appearance_2]\nName=B\nRoutingType=YC_IN_BANDS\n[Link_Appearance_3]\nName=C\n"
      u"[Link_Appearance_4]\nName=D\nRoutingType=-1\nVisible=no\n");
  const RyLinkAppearanceHandler& appearances = plan.chart().getLinkAppearanceHandler();
  ASSERT_EQ(appearances.size(), 4);
  EXPECT_EQ(appearances.at(0)->getRoutingType(), RoutingKind::direct);
  EXPECT_EQ(appearances.at(1)->getRoutingType(), RoutingKind::bands);
  EXPECT_EQ(appearances.at(2)->getRoutingType(), RoutingKind::corridor);
  EXPECT_EQ(appearances.at(3)->getRoutingType(), std::nullopt);
  EXPECT_TRUE(appearances.at(2)->isVisible());
  // The value is normalized while it is read: "no" comes back as "NO".
  EXPECT_EQ(appearances.at(3)->getString(RyLinkAppearance::kVisible), u"NO");
}

TEST(LinkAppearance, AChangedLineShows) {
  ChartFixture plan;
  plan.load({{u"A", 1, 4}, {u"B", 8, 12}}, {{u"A", u"B"}});
  const int drawn = plan.picture().count(support::PlanColor::link);
  EXPECT_GT(drawn, 20);

  RyLinkAppearanceHandler& appearances = plan.chart().getLinkAppearanceHandler();
  appearances.at(0)->getHighlight()->setString(RyHighlight::kLineColor, u"RGB(255,0,255)");
  appearances.applyToChart(plan.chart());
  // The same line is drawn in another color, so the pixel counts must match exactly, and no pixel
  // may stay behind in the old one.
  EXPECT_EQ(plan.picture().count(0xFF00FF), drawn);
}

// The highlight belongs to its appearance by name: HighlightName=Over ties the magenta line to the
// second one.
TEST(LinkAppearance, OneThatLinksShowCanBeDeleted) {
  ChartFixture plan(
      u"[Link_Appearance_2]\nName=Over\n"
      u"[LINK_HIGHLIGHT_2]\nHighlightName=Over\nLineColor=RGB(255,0,255)\n");
  plan.load({{u"A", 1, 4}, {u"B", 8, 12}}, {{u"A", u"B"}});
  const int drawn = plan.picture().count(0xFF00FF);
  EXPECT_GT(drawn, 20);

  RyLinkAppearanceHandler& appearances = plan.chart().getLinkAppearanceHandler();
  EXPECT_TRUE(appearances.removeAppearance(u"Over"));
  // The link is not deleted with its appearance. After this call it is drawn again with the
  // remaining one, in the standard link color.
  appearances.updateChart(plan.chart());
  EXPECT_EQ(plan.picture().count(0xFF00FF), 0);
  EXPECT_GE(plan.picture().count(support::PlanColor::link), drawn);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(LinkAppearance, HoldsItsLayersButNoNodeFormat) {
  ChartFixture plan(u"[LINK_HIGHLIGHT_1]\nFormatName=Label\n");
  RyLinkAppearanceHandler& appearances = plan.chart().getLinkAppearanceHandler();
  const auto uses = [&appearances](ElementType type, TextView name) {
    // A new descriptor for each question, so that a hit from an earlier one cannot carry over.
    KlBAElementUsageCheckAndBreakDescriptor usage;
    usage.elementType = type;
    usage.name = name;
    appearances.handleElementUsage(usage);
    return usage.hit;
  };
  // False until some appearance names a layer for one of its ports; a single name, here for the
  // successor's side, is enough.
  EXPECT_FALSE(appearances.usesPortLayers());
  appearances.at(0)->setRefElementName(ElementType::layer, u"Done",
                                       {RyLinkAppearance::kSucPortLayerName});
  EXPECT_TRUE(appearances.usesPortLayers());
  EXPECT_TRUE(uses(ElementType::layer, u"Done"));
  EXPECT_TRUE(uses(ElementType::linkFormat, u"Label"));
  // The same name asked for as a node format: the kind of element counts as well as the name.
  EXPECT_FALSE(uses(ElementType::nodeFormat, u"Label"));
}

TEST(LinkAppearance, RefusesATakenNameAndAnUnknownSymbol) {
  ChartFixture plan;
  RyLinkAppearanceHandler& appearances = plan.chart().getLinkAppearanceHandler();
  auto twin = std::make_unique<RyLinkAppearance>();
  twin->setName(u"STANDARD");
  // 222 is the last number accepted. A refused one returns false and leaves the former value in
  // place.
  EXPECT_TRUE(twin->setPrePortSymbol(222));
  EXPECT_FALSE(twin->setPrePortSymbol(223));
  EXPECT_EQ(twin->getPrePortSymbol(), 222);
  // The name is taken, so the handler refuses the appearance and reports it once.
  EXPECT_FALSE(appearances.addAppearance(std::move(twin)));
  EXPECT_EQ(plan.view.errors.size(), 1u);

  // The file starts out with the section of the appearance that is deleted below, so writing has
  // to remove what no longer exists and not merely add the rest.
  KlBAIniFile ini(plan.holder);
  ASSERT_TRUE(ini.existsSection(u"LINK_HIGHLIGHT_1"));
  appearances.deleteElement(*appearances.at(0));
  appearances.writeSettings(ini);
  EXPECT_FALSE(ini.existsSection(u"LINK_HIGHLIGHT_1"));
}

}  // namespace
}  // namespace app

/*
 * Checks links as the chart shows them: the ports they share at a node, marking, the walk along
 * their path, and saving. Links that meet on the same side of a node use one port, which therefore
 * has to count its marked links, choose its symbol and disappear with the last of them. The tests
 * add, change and remove links through the client's interface and look at the engine's port and
 * section objects behind them.
 */
#include "engine/links/chart_link.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "scratch_folder.h"
#include "support/link_scene.h"

namespace support {
namespace {

using engine::LinkEnd;

struct ChartLinkTest : testing::Test {
  const LinkScene scene;
  // The second and third bar cover the same time in different lanes, so links from the first bar
  // to either leave by the same port.
  const Object<NodeAttr> from = scene.bar(1, 4600, 5500);
  const Object<NodeAttr> second = scene.bar(2, 7000, 7600);
  const Object<NodeAttr> third = scene.bar(3, 7000, 7600);
};

TEST_F(ChartLinkTest, PortsCountTheirMarkedLinks) {
  engine::YcChartLink& one = scene.chartLinkOf(scene.link(from, second));
  engine::YcChartLink& other = scene.chartLinkOf(scene.link(from, third, RoutingKind::bands));
  const engine::YcPort& port = *one.getPort(LinkEnd::start);
  ASSERT_EQ(other.getPort(LinkEnd::start), &port);

  one.setMarkType(MarkType::handles);
  // Going from one kind of marking to another must not count the link again: the port has 2 marked
  // links, not 3. Detaching a link takes it out of the count although nobody unmarked it.
  one.setMarkType(MarkType::frame);
  other.setMarkType(MarkType::handles);
  EXPECT_EQ(port.getMarkedLinkCount(), 2);
  one.detach();
  EXPECT_EQ(port.getMarkedLinkCount(), 1);
  other.setMarkType(MarkType::none);
  EXPECT_EQ(port.getMarkedLinkCount(), 0);
}

TEST_F(ChartLinkTest, ShowsTheMarkingHighlightOnAllItsSections) {
  constexpr uint32_t red = 0xFF0000, blue = 0x0000FF;
  scene.chart.set(ChartAttr::linkMarkingHilite, scene.look(red));
  engine::YcChartLink& link = scene.chartLinkOf(scene.link(from, second, RoutingKind::bands));
  const Picture plain = scene.paint();
  link.setMarkType(MarkType::unseen);
  // The highlight replaces the link's own colour, so red must cover exactly as many pixels as that
  // colour did before.
  EXPECT_EQ(scene.paint().count(red), plain.count(Gantt::linkColor));
  // The new highlight has to reach a link that is already marked, without marking it again.
  scene.chart.set(ChartAttr::linkMarkingHilite, scene.look(blue));
  EXPECT_EQ(scene.paint().count(blue), plain.count(Gantt::linkColor));
  link.setMarkType(MarkType::none);
  EXPECT_EQ(scene.paint(), plain);
}

TEST_F(ChartLinkTest, APortGoesWithItsLastLink) {
  const auto one = scene.link(from, second);
  const auto other = scene.link(from, third);
  // The node is fetched through the port beforehand, because it stays when the port is gone.
  const engine::YcStructNode& node = *scene.chartLinkOf(one).getPort(LinkEnd::start)->getNode();
  check(one.remove());
  EXPECT_EQ(node.getPorts().size(), 1u);
  EXPECT_EQ(scene.pathOf(other).front(), (canvas::PointWd{5500, 1350}));
  check(other.remove());
  EXPECT_TRUE(node.getPorts().empty());
}

TEST_F(ChartLinkTest, APortShowsTheArrowOfTheLinkThatArrivesThereWhicheverMadeIt) {
  for (const RoutingKind kind : {RoutingKind::corridor, RoutingKind::bands}) {
    for (const bool arrivingMakesIt : {false, true}) {
      const auto arrive = [&] { return scene.link(from, second, kind); };
      std::optional<Object<LinkAttr>> arriving;
      if (arrivingMakesIt) arriving = arrive();
      // Leaves from the left side of the second bar, where the other link arrives, so both use one
      // port whichever comes first.
      const auto leaving = scene.link(second, third, kind, LinkScene::left, LinkScene::left);
      // The reference stays valid while the arriving link comes and goes, as the leaving link
      // still holds the port.
      const engine::YcPort& port = *scene.chartLinkOf(leaving).getPort(LinkEnd::start);
      EXPECT_EQ(port.getSymbolType(), arriving ? LinkScene::arrow : 0);
      if (!arriving) arriving = arrive();
      EXPECT_EQ(port.getSymbolType(), LinkScene::arrow);
      check(arriving->remove());
      EXPECT_EQ(port.getSymbolType(), 0);
      // Clears the port away, so that the next round can make it in the other order.
      check(leaving.remove());
    }
  }
}

TEST_F(ChartLinkTest, WalksItsPathBothWaysAndCanSkipStraightRuns) {
  // Both bars lie in one lane, so the path is straight and yet has points between its ends, such
  // as the one at 6610.
  const auto handle = scene.link(from, scene.bar(1, 7000, 7600));
  engine::YcChartLink& link = scene.chartLinkOf(handle);
  EXPECT_EQ(link.nextCoordinate(PathStep::next), std::nullopt) << "no walk has begun";
  EXPECT_EQ(link.nextCoordinate(PathStep::last), (canvas::PointWd{7000, 1350}));
  EXPECT_EQ(link.nextCoordinate(PathStep::previous), (canvas::PointWd{6610, 1350}));

  scene.bar(1, 6000, 6200);
  const auto turning = scene.link(from, second);
  EXPECT_EQ(scene.pathOf(turning).size(), 4u);
  // The full path has four points. Corners only leaves three: the two ends and the turn at (5500,
  // 2050).
  turning.set(ChartLinkAttr::pathPoints, PathPoints::corners);
  EXPECT_EQ(scene.pathOf(turning), (Path{{5500, 1350}, {5500, 2050}, {7000, 2050}}));
}

TEST_F(ChartLinkTest, LooksTheSameAfterSavingAndLoading) {
  scene.link(from, second);
  scene.link(from, third, RoutingKind::bands);
  scene.link(third, second, RoutingKind::bands, LinkScene::top, LinkScene::left);
  scene.link(second, third, RoutingKind::direct, LinkScene::right, 253);
  const ScratchFolder folder;
  const std::u16string file = (folder / "links.ycp").u16string();
  check(ycSaveProject(scene.client, scene.project, file.c_str()));
  Handle loaded = 0;
  check(ycLoadProject(scene.client, file.c_str(), 0, &loaded));

  // Collects the paths of a project and checks the arrows on the way. Loading need not keep the
  // order of the links, so the paths are sorted by length and then by the x of their second point;
  // each path must have at least two points.
  const auto linksOf = [&](Handle handle) {
    auto& project = scene.client.engineObject<engine::YcProject>(handle);
    std::vector<Path> paths;
    for (engine::YcProjectLink* const each : project.getMainNet().getLinks()) {
      engine::YcChartLink& shown = *each->getChartLinks()[0];
      paths.push_back(shown.getSection()->getPoints());
      EXPECT_EQ(shown.getPort(LinkEnd::end)->getSymbolType(), LinkScene::arrow);
    }
    std::ranges::sort(paths, {},
                      [](const Path& path) { return std::pair(path.size(), path[1].x); });
    return paths;
  };
  EXPECT_EQ(linksOf(loaded), linksOf(scene.project));
  // Two empty lists would be equal as well, so the number is checked too.
  EXPECT_EQ(linksOf(loaded).size(), 4u);
}

}  // namespace
}  // namespace support

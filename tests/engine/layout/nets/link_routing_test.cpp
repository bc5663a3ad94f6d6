/*
 * Checks how links between the nodes of a net are routed through the grid: which tracks they
 * share, how often they bend and which cell holds their annotation. A scene is spelled as text,
 * where "A>B>C" makes two links, and its nodes are placed by the layouter or by hand. Most tests
 * then ask the scene for faults, an empty string meaning none, and add the counts that matter to
 * them.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/links/chart_link.h"
#include "engine/links/unique_section.h"
#include "engine/raster/raster.h"
#include "support/net_scene.h"
#include "vocabulary/client.h"

namespace support {
namespace {

// Adds up the tracks of all rank bands on both axes. One sub-band is the band itself, so a band
// with four of them counts as three tracks.
int tracksOf(const NetScene& scene) {
  const engine::YcRaster& raster =
      scene.client.engineObject<engine::YcChart>(scene.chart).getRaster();
  int tracks = 0;
  for (const engine::Axis axis : engine::bothAxes) {
    for (const engine::YcBand* band : raster.bands(axis)) {
      if (band->is(engine::BandType::rank)) tracks += std::ssize(band->subBands()) - 1;
    }
  }
  return tracks;
}

std::pair<int, int> annotationCellOf(const NetScene& scene, const std::string& link) {
  const auto position = scene.cell(1, 1);
  // The position only serves as a container: get overwrites it, so the cell it was made with does
  // not matter. The result is column first, then row.
  scene.link(link).get(ChartLinkAttr::annotationCell, position);
  std::pair<int, int> cell;
  check(ycGetPosition(scene.client, 0, position, int(Coordinates::bandNumbers), &cell.first,
                      &cell.second));
  return cell;
}

TEST(NetRouting, SharesTracksBetweenLinksOfOnePortAndLinksThatLieApart) {
  // The numbers are totals for the whole chart. In the third net the links of A and those of B lie
  // apart and fit into one track; the chain runs straight and needs none.
  const std::pair<const char*, int> cases[] = {
      {"A>p A>q A>r A>s", 1},
      {"p>Z q>Z r>Z s>Z", 1},
      {"A>p A>q B>r B>s", 1},
      {"A>B>C", 0},
  };
  for (const auto& [net, tracks] : cases) {
    NetScene scene(net);
    scene.layOut();
    EXPECT_EQ(tracksOf(scene), tracks) << net;
    EXPECT_EQ(scene.faults(), "") << net;
  }
}

TEST(NetRouting, KeepsCrossingLinksApart) {
  NetScene scene("A>X A>Y B>X B>Y");
  scene.layOut();
  EXPECT_EQ(scene.faults(), "");

  // Placed by hand, so that no layouter can undo the crossing: A in row 1 goes to Y in row 2, and
  // B in row 2 to X in row 1.
  NetScene swapped("A>Y B>X");
  for (const auto& [name, column, row] :
       {std::tuple("A", 1, 1), {"B", 1, 2}, {"X", 2, 1}, {"Y", 2, 2}}) {
    swapped.place(name, column, row);
  }
  EXPECT_EQ(swapped.faults(), "");
}

TEST(NetRouting, GivesTracksAWidthAlsoWithRightAngles) {
  const auto widthWith = [](LinkCorners corners) {
    NetScene scene("A>X A>Y B>X B>Y");
    // Set before the layout, so that the chart is laid out with these corners from the start.
    scene.chart.set(ChartAttr::linkCorners, corners);
    scene.layOut();
    return scene.chart.get(ChartAttr::width);
  };
  EXPECT_EQ(widthWith(LinkCorners::rightAngled), widthWith(LinkCorners::bevelled));
}

TEST(NetRouting, CrossesStraightTracksAtASlant) {
  const auto slantsOf = [](const NetScene& scene, const char* link) {
    const std::vector<engine::PointWd> points =
        scene.client.engineObject<engine::YcProjectLink>(scene.link(link))
            .findChartLink(scene.client.engineObject<engine::YcChart>(scene.chart))
            ->getSection()
            ->getPoints();
    int slants = 0;
    // The points are read in pairs, 0 with 1, then 2 with 3, each pair being one piece of the
    // line. A piece slants if its ends differ in both x and y.
    for (std::size_t i = 1; i < points.size(); i += 2) {
      slants += points[i].x != points[i - 1].x && points[i].y != points[i - 1].y;
    }
    return slants;
  };
  for (const MainFlow flow : {MainFlow::leftToRight, MainFlow::topToBottom}) {
    NetScene scene("A>B>D>A A>C>D");
    scene.layouter.set(NodeLayouterAttr::flow, flow);
    scene.layOut();
    scene.chart.set(ChartAttr::straightTracks, true);
    EXPECT_EQ(slantsOf(scene, "A>B"), 0);
    EXPECT_EQ(slantsOf(scene, "A>C"), 1);
    EXPECT_EQ(slantsOf(scene, "C>D"), 1);
    EXPECT_EQ(slantsOf(scene, "D>A"), 0);  // it turns back in its tracks
    // A chart that was saved and loaded has to paint the same slants.
    EXPECT_TRUE(scene.paint(scene.saveAndLoad()) == scene.paint());

    scene.chart.set(ChartAttr::straightTracks, false);
    EXPECT_EQ(scene.faults(), "");
  }
}

TEST(NetRouting, ReportsEveryTenthLink) {
  static std::string reports;
  // The lambda is stored as a plain function pointer and so cannot capture anything, which is why
  // reports is static.
  int32_t (*const report)(int32_t, int32_t) = [](int32_t done, int32_t total) {
    reports += std::to_string(done) + "/" + std::to_string(total) + " ";
    return 0;
  };
  NetScene scene;
  for (int i = 0; i < 25; ++i) scene.addLink("A", std::to_string(i));
  check(ycSetClientPtrAttr(scene.client, scene.client, ClientAttr::linkProgressCallback,
                           reinterpret_cast<int64_t>(report)));
  scene.layOut();
  // There is no report for the last five links: 25 is not a multiple of ten.
  EXPECT_EQ(reports, "10/25 20/25 ");
}

TEST(NetRouting, GivesWayToANodeAndCanBeStraightenedAfterIt) {
  NetScene scene("A>B");
  scene.place("A", 1, 1);
  scene.place("B", 5, 1);
  scene.place("X", 3, 1);
  // X stands in the straight way, so the link leaves the row, passes it and comes back, with two
  // corners on each side.
  EXPECT_EQ(scene.cornersOf("A>B"), 4);
  EXPECT_EQ(scene.faults(), "");

  scene.place("X", 3, 2);
  // Moving the node away does not straighten the link by itself. Only the optimizer does, and the
  // track then goes too.
  EXPECT_EQ(scene.cornersOf("A>B"), 4);
  const auto optimizer = scene.project.create<LayouterAttr>(LayouterKind::linkOptimizer);
  check(ycOptimizeLinks(scene.client, optimizer, scene.chart, scene.collect("A>B X")));
  EXPECT_EQ(scene.cornersOf("A>B"), 0);
  EXPECT_EQ(tracksOf(scene), 0);
}

TEST(NetRouting, TakesTheLaneThatIsWishedElseTheTargetsOrTheSources) {
  NetScene scene("A>B");
  scene.link("A>B").set(ChartLinkAttr::format, scene.format);
  scene.place("A", 1, 1);
  scene.place("B", 5, 2);
  // Unasked, the annotation takes row 2 of the target B, in the column right after A.
  EXPECT_EQ(annotationCellOf(scene, "A>B"), std::pair(2, 2));

  scene.link("A>B").set(ChartLinkAttr::routeThrough, scene.cell(4, 3));
  EXPECT_EQ(annotationCellOf(scene, "A>B"), std::pair(4, 3));

  const auto offsets = scene.cell(1, 1);
  // The offsets must be read while the link still runs through (4, 3). Routing it through (3, 1)
  // and then setting them has to bring it back.
  scene.link("A>B").get(ChartLinkAttr::presentOffsets, offsets);
  scene.link("A>B").set(ChartLinkAttr::routeThrough, scene.cell(3, 1));
  scene.link("A>B").set(ChartLinkAttr::routeAtOffsets, offsets);
  EXPECT_EQ(annotationCellOf(scene, "A>B"), std::pair(4, 3));

  scene.chart.set(ChartAttr::linkLayouter,
                  scene.project.create<LayouterAttr>(LayouterKind::rightDownLinks));
  check(ycRouteLink(scene.client, scene.chart, scene.link("A>B"), 0));
  // With this layouter the annotation lies in row 1 of the source instead.
  EXPECT_EQ(annotationCellOf(scene, "A>B"), std::pair(2, 1));
  EXPECT_EQ(scene.faults(), "");
}

TEST(NetRouting, GivesEachAnnotationALaneOfItsOwn) {
  NetScene scene("A>B A>C>D B>D D>A");
  const auto parallel = scene.addLink("A", "B");
  scene.layOut();
  // Noted before any annotation exists. The same text is expected at the end, when annotations
  // have come and two links have gone.
  const std::string cells = scene.cells();
  scene.collect("A>B A>C C>D B>D D>A")
      .as<LinkAttr>()
      .in(scene.chart)
      .set(ChartLinkAttr::format, scene.format);
  EXPECT_EQ(scene.faults(), "");
  EXPECT_EQ(annotationCellOf(scene, "A>C").first, 2);
  EXPECT_EQ(annotationCellOf(scene, "C>D").first, 4);
  // Two links join A and B, and this one is expected to give up the straight way.
  EXPECT_GT(scene.cornersOf("A>B"), 0);

  check(parallel.remove());
  check(scene.link("A>C").remove());
  EXPECT_EQ(scene.cells(), cells);
}

TEST(NetRouting, TakesNeitherAnnotationNorFlowFromTheTemplateOfLinks) {
  NetScene scene;
  // Object 0 stands for the template. It is changed before the link is added, so that the new link
  // is made under its influence.
  scene.client.object<LinkAttr>(0).in(scene.chart).set(ChartLinkAttr::endSymbol, 1);
  scene.add("A>B");
  scene.layouter.set(NodeLayouterAttr::flow, MainFlow::topToBottom);
  scene.layOut();
  EXPECT_EQ(scene.cornersOf("A>B"), 0);
  // This pair is what a link without an annotation yields.
  EXPECT_EQ(annotationCellOf(scene, "A>B"), std::pair(0, -1));
}

TEST(NetRouting, JoinsPortsOnAnySides) {
  constexpr int kTop = 1, kRight = 2, kBottom = 3, kLeft = 4;
  const std::pair<int, int> targets[] = {{5, 2}, {5, 3}, {3, 4}, {1, 1}, {1, 2}, {4, 1}};
  // B stands in turn at six places around A, and X is the neighbour to the right of A. At (5, 2),
  // for example, X lies right between the two.
  for (const auto& [column, row] : targets) {
    NetScene scene("A>B");
    scene.place("A", 3, 2);
    scene.place("B", column, row);
    scene.place("X", 4, 2);
    const auto link = scene.link("A>B");
    link.set(ChartLinkAttr::startPortFixed, true).set(ChartLinkAttr::endPortFixed, true);
    // Besides the plain sides this tries 502 and -503, and 804 for the end. With six starts and
    // five ends, each place of B is routed 30 times.
    for (const int start : {kTop, kRight, kBottom, kLeft, 500 + kRight, -500 - kBottom}) {
      for (const int end : {kTop, kRight, kBottom, kLeft, 800 + kLeft}) {
        link.set(ChartLinkAttr::startPort, start).set(ChartLinkAttr::endPort, end);
        check(ycRouteLink(scene.client, scene.chart, link, 0));
        EXPECT_EQ(scene.faults(), "") << scene.cells() << " from " << start << " to " << end;
        // Column 3 occurs only with B at (3, 4), straight below A, so going from bottom to top
        // needs no corner.
        if (start == kBottom && end == kTop && column == 3) {
          EXPECT_EQ(scene.cornersOf("A>B"), 0);
        }
      }
    }
  }
}

}  // namespace
}  // namespace support

/*
 * Checks the paths that links take between bars, and the bands that they occupy in the chart's
 * grid. A scene holds bars in lanes; creating a link, calling ycRouteLink() or changing the chart
 * makes the layouter lay a path, which the tests read back as points. The first tests compare
 * exact paths and count bands, the later ones create many links or obstacles and check rules: no
 * shared lines, no names crossed, no long detours. Random scenes come from LinkedBars, where a
 * seed fixes bars and links.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <random>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/links/band_lines.h"
#include "support/bars.h"
#include "support/link_scene.h"
#include "vocabulary/layouter.h"

namespace support {
namespace {

constexpr int32_t kTop = LinkScene::top, kRight = LinkScene::right;
constexpr int32_t kBottom = LinkScene::bottom, kLeft = LinkScene::left;

// Lane 1 has its middle at 1350 and lane 2 at 2050. A link leaves a bar for 180, cuts the corner
// by 60 and so runs down 240 beside the end, at 5500 + 240 = 5740. Between two finishes the later
// one counts, 6100 + 240 = 6340, and between two starts the earlier one, 4600 - 240 = 4360.
// Backwards, it has to cross over along the edge between the rows, at 1648.
TEST(BarLinkLayouter, LaysLinksOnTracks) {
  const struct {
    const char* what;
    int lane;
    int32_t x1, x2, startPort, endPort;
    Path path;
  } cases[] = {
      {"straight on", 1, 7000, 7600, kRight, kLeft, {{5500, 1350}, {7000, 1350}}},
      {"ahead",
       2,
       7000,
       7600,
       kRight,
       kLeft,
       {{5500, 1350}, {5680, 1350}, {5740, 1410}, {5740, 1990}, {5800, 2050}, {7000, 2050}}},
      {"backwards",
       2,
       5500,
       6100,
       kRight,
       kLeft,
       {{5500, 1350},
        {5680, 1350},
        {5740, 1410},
        {5740, 1588},
        {5680, 1648},
        {5320, 1648},
        {5260, 1708},
        {5260, 1990},
        {5320, 2050},
        {5500, 2050}}},
      {"finish to finish",
       2,
       5500,
       6100,
       kRight,
       kRight,
       {{5500, 1350}, {6280, 1350}, {6340, 1410}, {6340, 1990}, {6280, 2050}, {6100, 2050}}},
      {"start to start",
       2,
       5500,
       6100,
       kLeft,
       kLeft,
       {{4600, 1350}, {4420, 1350}, {4360, 1410}, {4360, 1990}, {4420, 2050}, {5500, 2050}}},
      {"bottom to top, for which the rows grow",
       2,
       7000,
       7600,
       kBottom,
       kTop,
       {{5050, 1540}, {5050, 1668}, {5110, 1728}, {7240, 1728}, {7300, 1788}, {7300, 2020}}},
  };
  for (const auto& c : cases) {
    // A new scene for each case, since the links of earlier ones would occupy tracks and push this
    // one aside.
    const LinkScene scene;
    const auto link = scene.link(scene.bar(1, 4600, 5500), scene.bar(c.lane, c.x1, c.x2),
                                 RoutingKind::bands, c.startPort, c.endPort);
    EXPECT_EQ(scene.pathOf(link), c.path) << c.what;
    check(link.remove());
    // A removed link must give back all its bands, or the rows and columns would keep growing.
    EXPECT_EQ(scene.countLinkBands(), 0) << c.what;
  }
}

struct BarLinkLayouterTest : testing::Test {
  // Declared first because the bars below are created in it, and members are initialised in the
  // order of their declaration.
  const LinkScene scene;
  const Object<NodeAttr> from = scene.bar(1, 4600, 5500);
  const Object<NodeAttr> second = scene.bar(2, 7000, 7600);
  const Object<NodeAttr> third = scene.bar(3, 7000, 7600);
  const Path toSecond{{5500, 1350}, {5680, 1350}, {5740, 1410},
                      {5740, 1990}, {5800, 2050}, {7000, 2050}};
};

TEST_F(BarLinkLayouterTest, ASecondLinkMovesAside) {
  const auto first = scene.link(from, second, RoutingKind::bands);
  const auto other = scene.link(from, third, RoutingKind::bands);
  // The track at 5740 is taken by the first link, so this one runs 120 further right, at 5860.
  // Only the beginning at the bar's end is shared.
  const Path aside{{5500, 1350}, {5800, 1350}, {5860, 1410},
                   {5860, 2690}, {5920, 2750}, {7000, 2750}};
  EXPECT_EQ(scene.pathOf(other), aside);

  const int bands = scene.countLinkBands();
  // Routing again must not count the link's own bands as taken; otherwise it would move aside for
  // itself.
  check(ycRouteLink(scene.client, scene.chart, first, 0));
  EXPECT_EQ(scene.pathOf(first), toSecond) << "it is not in its own way";
  EXPECT_EQ(scene.countLinkBands(), bands);
  check(first.remove());
  // Removing a link frees its track, but the others are not laid again for that.
  EXPECT_EQ(scene.pathOf(other), aside);
}

// Along that edge they share a line, too.
TEST(BarLinkLayouter, LinksToTheEdgeOfARowLeaveABarOnOneLine) {
  const LinkScene scene;
  const auto from = scene.bar(1, 4600, 5500);
  const auto first = scene.link(from, scene.bar(2, 5500, 6100), RoutingKind::bands);
  const auto other = scene.link(from, scene.bar(3, 5500, 6100), RoutingKind::bands);
  const auto beginOf = [&](const auto& link) {
    Path path = scene.pathOf(link);
    // Compares only the way out of the bar, down and onto the edge of the row; from there on the
    // links go to different lanes.
    path.resize(5);
    return path;
  };
  EXPECT_EQ(beginOf(first),
            (Path{{5500, 1350}, {5680, 1350}, {5740, 1410}, {5740, 1588}, {5680, 1648}}));
  EXPECT_EQ(beginOf(other), beginOf(first));
}

TEST_F(BarLinkLayouterTest, WaitsForTheLayout) {
  scene.chart.set(ChartAttr::layoutOn, false);
  const auto link = scene.link(from, second, RoutingKind::bands);
  const auto deleted = scene.link(from, third, RoutingKind::bands);
  // Removed before it was ever laid, so nothing of it may appear once the layout is switched on
  // again.
  check(deleted.remove());
  EXPECT_EQ(scene.countLinkBands(), 0);
  scene.chart.set(ChartAttr::layoutOn, true);
  EXPECT_EQ(scene.pathOf(link), toSecond);
  // One band for each straight stretch of the path: level, upright, level.
  EXPECT_EQ(scene.countLinkBands(), 3);
}

TEST_F(BarLinkLayouterTest, FollowsABarIntoAnotherRow) {
  const auto link = scene.link(from, second, RoutingKind::bands);
  second.set(ChartNodeAttr::placeAt, scene.cell(Gantt::timeColumn, 4));
  // Only the end moves, from 2050 to 2750; the upright track stays at the same x. The count shows
  // that the old bands were replaced, not added to.
  EXPECT_EQ(scene.pathOf(link).back(), (canvas::PointWd{7000, 2750}));
  EXPECT_EQ(scene.pathOf(link)[4], (canvas::PointWd{5800, 2750}));
  EXPECT_EQ(scene.countLinkBands(), 3);
}

TEST_F(BarLinkLayouterTest, FollowsABarThatGetsOtherDates) {
  const auto link = scene.link(from, second, RoutingKind::bands);
  scene.moveBar(from, 5200, 6100);
  // The track keeps its distance of 240 from the new finish, 6100 + 240 = 6340.
  EXPECT_EQ(scene.pathOf(link)[2], (canvas::PointWd{6340, 1410}));
  EXPECT_EQ(scene.countLinkBands(), 3);
}

TEST_F(BarLinkLayouterTest, FollowsRowsThatGrowAndAScaleThatIsStretched) {
  const auto link = scene.link(from, second, RoutingKind::bands);
  // The row of lane 1 grows from 700 to 900, so its middle moves by 100 and lane 2, below it, by
  // the full 200.
  scene.cell(Gantt::tableColumn, 2).as<BandAttr>().set(BandAttr::rowHeight, 900);
  EXPECT_EQ(
      scene.pathOf(link),
      (Path{{5500, 1450}, {5680, 1450}, {5740, 1510}, {5740, 2190}, {5800, 2250}, {7000, 2250}}));
  scene.section.set(SectionAttr::unitWidth, 2 * Gantt::dayWidth);
  const Path stretched = scene.pathOf(link);
  ASSERT_EQ(stretched.size(), 6u);
  // Stretching the scale moves the bars, but the distance between a bar and its track stays at
  // 240.
  EXPECT_EQ(stretched[2].x, stretched[0].x + 240);
  EXPECT_NEAR(stretched[0].x, 8798, 1);
}

TEST_F(BarLinkLayouterTest, ALinkTypeChoosesTheSidesThatLookAtEachOther) {
  const auto type = scene.project.create<LinkTypeAttr>(LayouterKind::linkType);
  // The type offers several ports for each end. The second one here carries a tolerance of 100,000
  // on top of port 503, and only the port itself is stored in the link. The other bar lies to the
  // right, so 503 is chosen although the left side was added first.
  type.set(LinkTypeAttr::addStartPort, kLeft).set(LinkTypeAttr::addStartPort, 100'503);
  type.set(LinkTypeAttr::addEndPort, kRight).set(LinkTypeAttr::addEndPort, kBottom);
  const auto link = scene.link(from, second).set(ChartLinkAttr::linkType, type);
  check(ycRouteLink(scene.client, scene.chart, link, 0));
  EXPECT_EQ(link.get(ChartLinkAttr::startPort), 503) << "without its tolerance";
  EXPECT_EQ(link.get(ChartLinkAttr::endPort), kRight) << "none looks there: the first";

  // A fixed port overrides the offer of the type: the path begins at the middle of the upper side,
  // x = (4600 + 5500) / 2 = 5050.
  link.set(ChartLinkAttr::startPortFixed, true).set(ChartLinkAttr::startPort, kTop);
  check(ycRouteLink(scene.client, scene.chart, link, 0));
  EXPECT_EQ(scene.pathOf(link).front(), (canvas::PointWd{5050, 1240}));
}

// Its dates can come into sight later, and don't change the rows.
TEST_F(BarLinkLayouterTest, ALinkToABarOutsideOfTheTimeScaleLeavesTowardsItsRow) {
  const auto type = scene.project.create<LinkTypeAttr>(LayouterKind::linkType);
  type.set(LinkTypeAttr::addStartPort, kTop).set(LinkTypeAttr::addStartPort, kBottom);
  type.set(LinkTypeAttr::addEndPort, kBottom).set(LinkTypeAttr::addEndPort, kTop);
  // This puts the bar far outside the time scale, so it has no place from which a side could be
  // judged; its row, below the first, decides instead. In both lists the expected port comes
  // second, so simply taking the first would fail.
  scene.moveBar(second, 500'000, 501'000);
  const auto link =
      scene.link(from, second, RoutingKind::direct).set(ChartLinkAttr::linkType, type);
  check(ycRouteLink(scene.client, scene.chart, link, 0));
  EXPECT_EQ(link.get(ChartLinkAttr::startPort), kBottom);
  EXPECT_EQ(link.get(ChartLinkAttr::endPort), kTop);
}

// The stretch that two paths have in common; crossings don't count.
std::optional<canvas::PointWd> findCommonLine(const Path& a, const Path& b) {
  // The strict comparison leaves out stretches that only meet in a point. The ends may come in
  // either order, as paths run both ways.
  const auto common = [](int32_t a1, int32_t a2, int32_t b1, int32_t b2) {
    return std::min(std::max(a1, a2), std::max(b1, b2)) >
           std::max(std::min(a1, a2), std::min(b1, b2));
  };
  for (std::size_t i = 1; i < a.size(); ++i) {
    for (std::size_t j = 1; j < b.size(); ++j) {
      const auto [a1, a2, b1, b2] = std::tie(a[i - 1], a[i], b[j - 1], b[j]);
      // Slanted corner pieces are neither upright nor level, so they are never compared. The
      // result is the start of the piece of the first path, not necessarily the point where the
      // common stretch begins.
      const bool upright = a1.x == a2.x && b1.x == b2.x && a1.x == b1.x;
      const bool level = a1.y == a2.y && b1.y == b2.y && a1.y == b1.y;
      if (upright && common(a1.y, a2.y, b1.y, b2.y)) return a1;
      if (level && common(a1.x, a2.x, b1.x, b2.x)) return a1;
    }
  }
  return {};
}

// Bars of which many start on one day, and links of all types between them.
struct LinkedBars {
  enum End { start, finish };
  struct Link {
    int from, to;
    End leaves, enters;
    Object<LinkAttr> link;
  };
  static constexpr int barCount = 14, linkCount = 20;

  explicit LinkedBars(unsigned seed, RoutingKind routing = RoutingKind::bands,
                      const std::u16string& name = {}, int perLane = 1)
      : random(seed) {
    scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
    for (int i = 0; i < barCount; ++i) {
      // Starts fall on six possible places, 600 apart, so many bars share one. With several bars
      // in a lane, the latest finish is 5000 + 3000 + 1800 = 9800 and the next bar starts at
      // 12,400 at the earliest, which leaves at least 2600 for a name.
      const int32_t x = 5000 + 7400 * (i % perLane) + 600 * below(6);
      const int32_t end = x + 600 * (1 + below(3));
      bars.push_back(scene.addBar(LinkScene::scaleRow + 1 + i / perLane, LinkScene::dayAt(x),
                                  LinkScene::dayAt(end), name));
    }
    for (int i = 0; i < linkCount; ++i) {
      // Adding 1 to 13 to the index, modulo 14, can never give the same bar again, so no link
      // leads from a bar to itself.
      const int from = below(barCount), to = (from + 1 + below(barCount - 1)) % barCount;
      const End leaves = below(3) ? finish : start, enters = below(3) ? start : finish;
      const auto type = scene.project.create<LinkTypeAttr>(LayouterKind::linkType);
      if (routing == RoutingKind::bands) {
        // With bands the type offers two ports on the leaving side, so that the layouter has a
        // choice; a negative code means the start of the bar.
        for (const int port : {503, 501}) {
          type.set(LinkTypeAttr::addStartPort, leaves == finish ? port : -port);
        }
      } else {
        type.set(LinkTypeAttr::addStartPort, leaves == finish ? kRight : kLeft);
      }
      type.set(LinkTypeAttr::addEndPort, enters == finish ? kRight : kLeft);
      const auto link = scene.link(bars[from], bars[to], routing);
      link.set(ChartLinkAttr::linkType, type);
      // Links are laid one after another, each finding the tracks of the earlier ones taken.
      check(ycRouteLink(scene.client, scene.chart, link, 0));
      links.push_back({from, to, leaves, enters, link});
    }
  }
  // A plain modulo instead of a library distribution: std::mt19937 gives the same sequence
  // everywhere, but the results of distributions differ between libraries, and a seed would no
  // longer name one scene.
  int below(int limit) { return static_cast<int>(random() % limit); }

  std::mt19937 random;
  const LinkScene scene{barCount, 200};
  std::vector<Object<NodeAttr>> bars;
  std::vector<Link> links;
};

TEST(BarLinkLayouter, LinksShareALineOnlyWhereTheyLeaveOrEnterOneEndOfABar) {
  for (unsigned seed = 1; seed <= 20; ++seed) {
    const LinkedBars all(seed);
    for (const LinkedBars::Link& a : all.links) {
      for (const LinkedBars::Link& b : all.links) {
        const bool haveOneStart = a.from == b.from && a.leaves == b.leaves;
        const bool haveOneEnd = a.to == b.to && a.enters == b.enters;
        // Such links may run together near the common end. This also skips the comparison of a
        // link with itself.
        if (haveOneStart || haveOneEnd) continue;
        const Path first = all.scene.pathOf(a.link), second = all.scene.pathOf(b.link);
        EXPECT_FALSE(findCommonLine(first, second))
            << "seed " << seed << ": " << testing::PrintToString(first) << " and "
            << testing::PrintToString(second);
      }
    }
  }
}

// Whether a link runs through the name of a bar, or lengthwise through the bar.
bool isStruckBy(const Path& path, const LinkScene& scene, const Object<NodeAttr>& node) {
  const engine::YcCompoundObj& bar = barOf(scene, node);
  for (std::size_t i = 1; i < path.size(); ++i) {
    const engine::RectWd piece = engine::rectAround(path[i - 1], path[i]);
    const bool isLevel = path[i - 1].y == path[i].y;
    // A name may not be touched by any piece, even a slanted one. A bar may be crossed upright,
    // which cannot be avoided between distant lanes, but not followed lengthwise.
    if (bar.hasLabelAt(piece) || (isLevel && engine::overlaps(bar.getLayerBox(), piece))) {
      return true;
    }
  }
  return false;
}

int countStrikingLinks(const LinkedBars& all) {
  // Counts a link once, however many bars or names it strikes; the two bars that it connects are
  // looked at as well.
  return static_cast<int>(std::ranges::count_if(all.links, [&](const LinkedBars::Link& each) {
    const Path path = all.scene.pathOf(each.link);
    return std::ranges::any_of(
        all.bars, [&](const auto& bar) { return isStruckBy(path, all.scene, bar); });
  }));
}

TEST(BarLinkLayouter, LinksGoAroundBarsAndTheNamesBesideThem) {
  for (const RoutingKind routing : {RoutingKind::bands, RoutingKind::corridor}) {
    for (const int perLane : {1, 3}) {
      for (const char16_t* const name : {u"", u"Carpenters"}) {
        int struck = 0;
        for (unsigned seed = 1; seed <= 20; ++seed) {
          struck += countStrikingLinks(LinkedBars(seed, routing, name, perLane));
        }
        // The limit is 20 * 20 / 50 = 8 links out of the 400 of each combination of routing, bars
        // per lane and name. A single crossing is therefore no failure, but a general loss of
        // quality is.
        EXPECT_LE(struck, 20 * LinkedBars::linkCount / 50)
            << "one in fifty finds no other way, with " << perLane << " bars in a row";
      }
    }
  }
}

TEST(BarLinkLayouter, LinksPassNamesOnTheNearerSide) {
  const LinkScene scene(4, 200);
  scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
  const auto addBar = [&](int lane, int32_t x1, int32_t x2, const std::u16string& name) {
    return scene.addBar(LinkScene::scaleRow + lane, LinkScene::dayAt(x1), LinkScene::dayAt(x2),
                        name);
  };
  const auto from = addBar(1, 9000, 9600, u""), to = addBar(4, 9600, 10'200, u"");
  // Names stand to the right of their bars. The long one begins at 6100, so passing it on the left
  // would lead far back; the link must stay right of 8800, the end of the bar in lane 3, yet not
  // swing out beyond 12,500.
  addBar(2, 5500, 6100, u"Carpenters, masons and plumbers");
  addBar(3, 8200, 8800, u"Carpenters");
  const Path path =
      scene.pathOf(scene.link(from, to, RoutingKind::bands, LinkScene::bottom, LinkScene::left));
  const auto [left, right] = std::ranges::minmax_element(path, {}, &canvas::PointWd::x);
  EXPECT_GT(left->x, 8800);
  EXPECT_LT(right->x, 12'500);
}

TEST(BarLinkLayouter, LinksOverManyRowsGoAroundTheNamesNearTheirEnds) {
  for (const RoutingKind routing : {RoutingKind::bands, RoutingKind::corridor}) {
    constexpr int lanes = 120;
    const LinkScene scene(lanes, 200);
    scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
    const auto addBar = [&](int lane, int32_t x, const std::u16string& name) {
      return scene.addBar(LinkScene::scaleRow + lane, LinkScene::dayAt(x), LinkScene::dayAt(x + 600),
                          name);
    };
    const auto from = addBar(1, 6000, u""), to = addBar(lanes, 12'000, u"");
    // One name stands two lanes below the start and one two lanes above the end, with over a
    // hundred lanes between them. Names close to both ends must be seen even when the link spans
    // that many rows.
    const Object<NodeAttr> named[] = {addBar(3, 5400, u"Carpenters"),
                                      addBar(lanes - 2, 10'800, u"Carpenters")};
    const Path path = scene.pathOf(scene.link(from, to, routing));
    ASSERT_GE(path.size(), 2u);
    for (const auto& node : named) EXPECT_FALSE(isStruckBy(path, scene, node));
  }
}

// The lines on the near side of the last bar are soon taken.
TEST(BarLinkLayouter, ManyLinksToOneBarDontGoFarBack) {
  constexpr int lanes = 50;
  const LinkScene scene(lanes, 200);
  const auto to = scene.bar(lanes, 11'000, 11'600);
  // Begins with the nearest lane, so each further link is longer than those before and finds more
  // of the tracks beside the last bar occupied.
  for (int lane = lanes - 1; lane > 0; --lane) {
    const Path path = scene.pathOf(scene.link(scene.bar(lane, 9000, 9600), to, RoutingKind::bands,
                                              LinkScene::bottom, LinkScene::left));
    const auto [left, right] = std::ranges::minmax_element(path, {}, &canvas::PointWd::x);
    // The bars lie between 9000 and 11,600. The limits leave room for 49 links side by side, but
    // not for a detour across the chart.
    EXPECT_GT(left->x, 6000) << lane;
    EXPECT_LT(right->x, 16'000) << lane;
  }
}

// A link from the first lane to the last would pass the one between them at x = 12,000.
TEST(BarLinkLayouter, LinksPassNeitherThroughMilestonesNorThroughNamesBehindManyBars) {
  for (const RoutingKind routing : {RoutingKind::bands, RoutingKind::corridor}) {
    for (const bool isMilestone : {true, false}) {
      const LinkScene scene(3, 200);
      const auto from = scene.bar(1, 6000, 12'000), to = scene.bar(3, 12'000, 12'600);
      const auto between = scene.bar(2, isMilestone ? 12'000 : 3000, isMilestone ? 12'000 : 11'300);
      // A milestone has a start but no width of its own, so the layer with a bar is exchanged for
      // a symbol that surrounds x = 12,000.
      if (isMilestone) {
        between.set(ChartNodeAttr::removeLayer, scene.layer)
            .set(ChartNodeAttr::addLayer, newLayer(scene, LayerKind::symbol, 0));
      } else {
        const auto named = newLayer(scene, LayerKind::rectangle, 0);
        named.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
        between.set(ChartNodeAttr::addLayer, named)
            .set(NodeAttr::dataContainer,
                 scene.record(LinkScene::dayAt(3000), LinkScene::dayAt(11'300), u"Carpenters"));
        // Twelve short bars in the same lane, all over the long one, so that the name at its end
        // is not the first thing found there.
        for (int32_t x = 3300; x < 9000; x += 500) scene.bar(2, x, x + 300);
      }
      const canvas::RectWd obstacle = barOf(scene, between).getBoundingBox();
      // Makes sure that the obstacle really lies on the direct way at 12,000. In the second case
      // the bar ends at 11,300, so only its name can reach that far.
      ASSERT_TRUE(obstacle.x1 < 11'900 && obstacle.x2 > 12'050);

      const Path path = scene.pathOf(scene.link(from, to, routing));
      ASSERT_GE(path.size(), 2u);
      for (std::size_t i = 1; i < path.size(); ++i) {
        const int32_t x = path[i].x;
        // Counts only an upright piece that runs from above the obstacle to below it. For a name,
        // the zone begins at 11,400, just behind the end of the bar, because crossing the bar
        // itself is allowed.
        const bool passes = path[i - 1].x == x &&
                            std::min(path[i - 1].y, path[i].y) < obstacle.y1 &&
                            std::max(path[i - 1].y, path[i].y) > obstacle.y2;
        EXPECT_FALSE(passes && x > (isMilestone ? obstacle.x1 : 11'400) && x < obstacle.x2)
            << (isMilestone ? "a milestone, " : "a name, ") << testing::PrintToString(path);
      }
    }
  }
}

}  // namespace
}  // namespace support

/*
 * Checks that links follow their bars while the chart changes under them, and that bars are still
 * found after being moved or removed. Tangle makes random changes to one scene, and after each
 * change every link is compared with its ports. The other tests build small scenes by hand and
 * expect exact coordinates, equal pictures or a certain bar.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "support/link_scene.h"

namespace support {
namespace {

using engine::LinkEnd;

constexpr int kLanes = 6;

// Bars and links of all kinds, changed at random.
class Tangle {
 public:
  // bars_ never shrinks, so anyOf(bars_) always has something to pick and addLink always finds two
  // bars.
  explicit Tangle(unsigned seed) : random_(seed) {
    for (int i = 0; i < 10; ++i) addBar();
  }

  // Two of the nine cases add a link and one removes one, so the links tend to grow in number over
  // a run.
  void change() {
    switch (below(9)) {
      case 0:
        return addBar();
      case 1:
      case 2:
        return addLink();
      case 3: {
        const int32_t x = anyX();
        return scene.moveBar(anyOf(bars_), x, x + 300 + below(900));
      }
      case 4:
        anyOf(bars_).set(ChartNodeAttr::placeAt, scene.cell(Gantt::timeColumn, anyRow()));
        return;
      case 5:
        anyBand().set(BandAttr::rowHeight, 500 + below(900));
        return;
      case 6:
        anyBand().set(BandAttr::packRow, below(2) ? RowPacking::pack : RowPacking::unpack);
        return;
      case 7:
        scene.section.set(SectionAttr::unitWidth, 150 + below(150));
        return;
      default:
        if (links.empty()) return;
        // Swapping the chosen link to the end lets pop_back drop it without shifting the others;
        // their order does not matter here.
        std::swap(anyOf(links), links.back());
        check(links.back().remove());
        links.pop_back();
    }
  }

  // Declared first, so that it exists before the constructor adds bars and is destroyed after the
  // handles in links and bars_.
  const LinkScene scene{kLanes};
  std::vector<Object<LinkAttr>> links;

 private:
  int below(int limit) { return static_cast<int>(random_() % limit); }
  template <class T>
  T& anyOf(std::vector<T>& list) {
    return list[below(static_cast<int>(list.size()))];
  }
  int32_t anyX() { return 3500 + below(5000); }
  int anyRow() { return Gantt::scaleRow + 1 + below(kLanes); }
  Object<BandAttr> anyBand() { return scene.cell(Gantt::timeColumn, anyRow()).as<BandAttr>(); }

  void addBar() {
    const int32_t x = anyX();
    bars_.push_back(scene.bar(1 + below(kLanes), x, x + 300 + below(900)));
  }
  void addLink() {
    // The start always has a smaller index than the target: to = 4 allows from = 0 to 3. That
    // rules out loops and cycles, and needs at least two bars.
    const int to = 1 + below(static_cast<int>(bars_.size()) - 1);
    // Bands stand twice among the four kinds, so about half of the links take them.
    constexpr RoutingKind kinds[] = {RoutingKind::corridor, RoutingKind::bands, RoutingKind::bands,
                                     RoutingKind::direct};
    const auto from = bars_[below(to)];
    const RoutingKind kind = kinds[below(4)];
    const int32_t start = below(3) ? LinkScene::right : LinkScene::left;
    links.push_back(
        scene.link(from, bars_[to], kind, start, below(3) ? LinkScene::left : LinkScene::right));
  }

  std::mt19937 random_;
  std::vector<Object<NodeAttr>> bars_;
};

TEST(MovingLinks, StayAtTheirPortsAndLeaveNoBandsBehind) {
  for (unsigned seed = 1; seed <= 12; ++seed) {
    Tangle tangle(seed);
    for (int step = 0; step < 80; ++step) {
      SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step);
      tangle.change();
      // Painting only at steps 0, 20, 40 and 60 means that the ends mostly have to be right
      // without a paint in between.
      if (step % 20 == 0) tangle.scene.paint();
      for (const Handle link : tangle.links) {
        const Path path = tangle.scene.pathOf(link);
        const engine::YcChartLink& shown = tangle.scene.chartLinkOf(link);
        ASSERT_GE(path.size(), 2u);
        ASSERT_EQ(path.front(), shown.getPort(LinkEnd::start)->findPoint());
        ASSERT_EQ(path.back(), shown.getPort(LinkEnd::end)->findPoint());
      }
    }
    // The bars stay, so any link band still counted afterwards was left behind by a link.
    for (const auto& link : tangle.links) check(link.remove());
    EXPECT_EQ(tangle.scene.countLinkBands(), 0) << "seed " << seed;
  }
}

TEST(MovingLinks, FindTheTracksInTheirWayAfterRowsHaveCome) {
  const LinkScene scene(3);
  const auto from = scene.bar(1, 4600, 5500);
  const auto first = scene.link(from, scene.bar(2, 7000, 7600), RoutingKind::bands);
  const auto last = scene.bar(3, 7000, 7600);
  // The cell is looked up anew each time, so every new row goes before the one that is row 2 by
  // then.
  for (int i = 0; i < 5; ++i) {
    check(ycInsertBand(scene.client, scene.chart, int32_t(BandKind::row),
                       int32_t(Placement::before), scene.cell(Gantt::timeColumn, 2)));
  }
  const auto second = scene.link(from, last, RoutingKind::bands);
  // Both links leave the same bar. The second must notice the track of the first, though rows have
  // come since, and turn 120 further right.
  EXPECT_EQ(scene.pathOf(first)[2].x, 5740);
  EXPECT_EQ(scene.pathOf(second)[2].x, 5860);
}

TEST(MovingLinks, KeepTheirCornersWhenTheirRowHasBeenHidden) {
  const LinkScene scene(2);
  scene.link(scene.bar(1, 4600, 5500), scene.bar(2, 5500, 6100), RoutingKind::bands);
  const Picture before = scene.paint();
  auto& raster = scene.client.engineObject<engine::YcChart>(scene.chart).getRaster();
  engine::YcBand* const row = raster.getBandAt(engine::Axis::row, 1350);
  // The width is updated after each change of the flag. The last round shows the row again, so the
  // picture has to be the old one.
  for (const bool hidden : {true, false}) {
    row->setHiddenFlag(hidden);
    raster.updateBandWidth(row);
  }
  EXPECT_TRUE(scene.paint() == before);
}

TEST(CrowdedRow, FindsEachBarWhereItLiesNow) {
  const LinkScene scene(1, 200);
  std::vector<Object<NodeAttr>> bars;
  // Fifty bars, each 300 wide with a gap of 300 after it. Bar 20 lies from 15000 to 15300, so
  // 15100 hits it and 15450 falls into the gap.
  for (int32_t x = 3000; x < 33000; x += 600) bars.push_back(scene.bar(1, x, x + 300));
  auto& raster = scene.client.engineObject<engine::YcChart>(scene.chart).getRaster();
  const auto barAt = [&](int32_t x) {
    return identifyAt(raster, {x, 1350, x + 1, 1351}, {.rowsOnly = true}).owner;
  };
  const auto nodeOf = [&](int i) {
    return &scene.client.engineObject<engine::YcProjectNode>(bars[i]);
  };

  EXPECT_EQ(barAt(3000 + 20 * 600 + 100), nodeOf(20));
  EXPECT_EQ(barAt(3000 + 20 * 600 + 450), nullptr);
  scene.moveBar(bars[0], 3000, 40000);  // under all others
  EXPECT_EQ(barAt(3000 + 20 * 600 + 100), nodeOf(20));
  // Bar 0 now fills the gap at 15450 although it starts 12450 before it. A search that looked only
  // at bars starting nearby would miss it.
  EXPECT_EQ(barAt(3000 + 20 * 600 + 450), nodeOf(0));
  check(bars[20].remove());
  EXPECT_EQ(barAt(3000 + 20 * 600 + 100), nodeOf(0));
}

}  // namespace
}  // namespace support

/*
 * Checks in which order a chart draws and hits its objects, which of them it leaves out of a
 * picture, and how links are found from the rows they pass. Probes stand in for objects of various
 * classes: when the chart is painted they append their letters to one shared string, which then
 * spells the drawing order. The tests of links scroll a real view and look for the link's colour,
 * after bars have moved and rows have been inserted. The last test compares the row index with a
 * plain search over random ranges.
 */
#include "engine/core/chart/draw_list.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/views/view.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/bands/band.h"
#include "engine/raster/raster.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/value_lines.h"
#include "support/bars.h"
#include "support/pages.h"

namespace engine {
namespace {

using support::Gantt;

// Passes for an object of any class, and writes its name down when it is drawn.
class Probe : public YcGraphObject {
 public:
  Probe(char name, ClassId id, RectWd box, std::string& drawn)
      : name(name), id_(id), box_(box), drawn_(drawn) {}
  ClassId isA() const override { return id_; }
  int compare(const KlObject*) const override { return 0; }
  RectWd getBoundingBox() const override { return box_; }
  UpdateBox getUpdateBox() const override { return {box_, lineWidth}; }
  // Returns itself for any touch of its box, so overlapping probes leave the choice of the hit to
  // the order of the chart.
  KlObject* identify(const RectWd& rect) override { return touches(rect, box_) ? this : nullptr; }
  void drawItself(YcView&) override { drawn_ += name; }

  const char name;
  int lineWidth = 0;

 private:
  const ClassId id_;
  const RectWd box_;
  std::string& drawn_;
};

struct DrawOrder : testing::Test {
  Ref<Probe> add(char name, int16_t priority, ClassId id = YcGraphObject::classId) {
    const Ref<Probe> probe = make<Probe>(name, id, box, drawn);
    chart.setObjectPriority(*probe, priority);
    return probe;
  }
  std::string paint() {
    drawn.clear();
    gantt.paint();
    return drawn;
  }

  // Declared ahead of gantt and so destroyed after it, because probes that the chart may still
  // hold refer to this string.
  std::string drawn;
  const Gantt gantt;
  YcChart& chart = support::barChartOf(gantt);
  RectWd box{support::worldX(2), 800, support::worldX(4), 1200};
};

TEST_F(DrawOrder, GoesByPriorityThenClassThenArrival) {
  add('f', 5, YcFreeRectOC::classId);
  add('l', 5, YcDateLine::classId);
  const Ref<Probe> top = add('Z', 6);
  add('c', 5, YcCalendarGrid::classId);
  add('a', 5);
  add('b', 5);
  add('N', -7);
  // Priority 5 is shared by five probes. Among them the class decides, plain objects first, then
  // grid, date line and free rectangle; a and b are of one class and keep the order in which they
  // came.
  EXPECT_EQ(paint(), "NabclfZ");

  chart.setObjectPriority(*top, -8);
  EXPECT_EQ(paint(), "ZNabclf");
  // Priority 0 takes the probe out of the list, so Z is no longer drawn at all.
  chart.setObjectPriority(*top, 0);
  EXPECT_EQ(paint(), "Nabclf");
}

TEST_F(DrawOrder, IsTheOtherWayRoundForHits) {
  const RectWd point{support::worldX(3), 990, support::worldX(3) + 1, 991};
  const Ref<Probe> behind = add('N', -7);
  const Ref<Probe> line = add('l', 5, YcDateLine::classId);
  const Ref<Probe> plain = add('a', 5);
  const auto node = gantt.addBar(2, 1, 5);
  // The front object is hit first. Removing it uncovers the next, down to the bar, which lies
  // between the positive and the negative priorities.
  for (const Ref<Probe>& next : {line, plain}) {
    EXPECT_EQ(chart.identify(point).object, next.get());
    chart.removePrioritizedObject(*next);
  }
  EXPECT_EQ(chart.identify(point).object, &support::barOf(gantt, node));
  support::check(node.remove());
  EXPECT_EQ(chart.identify(point).object, behind.get());
}

TEST_F(DrawOrder, LeavesOutWhatTheLinesOfAnObjectDoNotReach) {
  const Ref<Probe> probe = add('a', 1);
  YcView& view = gantt.client.engineObject<YcView>(gantt.view);
  const auto isDrawn = [&](int lineWidth, int32_t distance) {
    drawn.clear();
    probe->lineWidth = lineWidth;
    chart.drawList()
        .pictureOf({box.x2 + distance, 0, 9000, 9000}, {0, 0, 9000, 9000})
        .draw(view, DrawList::Picture::Layer::foreground);
    return !drawn.empty();
  };
  EXPECT_TRUE(isDrawn(4, 100));  // pixels
  EXPECT_FALSE(isDrawn(4, 101));
  EXPECT_TRUE(isDrawn(5, 3));  // world units
  EXPECT_FALSE(isDrawn(5, 4));
}

TEST(DrawnLinks, AreFoundInTheRowsBetweenTheirBarsWhereverThoseGo) {
  const Gantt gantt(200);
  const auto first = gantt.addBar(2, 1, 3);
  const auto second = gantt.addBar(20, 10, 12);
  gantt.addLink(first, second);
  const auto isSeenAt = [&](int row) {
    // This finds the top of a row only while the rows have equal heights, so rows inserted later
    // are given the same height.
    gantt.view.set(ViewAttr::top, (row - 1) * Gantt::rowHeight);
    return gantt.paint().count(Gantt::linkColor) > 0;
  };
  EXPECT_TRUE(isSeenAt(10));
  EXPECT_FALSE(isSeenAt(100));

  second.set(ChartNodeAttr::placeAt, gantt.cell(Gantt::timeColumn, 190));
  EXPECT_TRUE(isSeenAt(100));
  first.set(ChartNodeAttr::placeAt, gantt.cell(Gantt::timeColumn, 180));
  EXPECT_FALSE(isSeenAt(100));
  EXPECT_TRUE(isSeenAt(182));

  for (int row = 0; row < 100; ++row) {
    support::check(
        ycInsertBand(gantt.client, gantt.chart, int(BandKind::row), int(Placement::atStart), 0));
    gantt.cell(1, 1).as<BandAttr>().set(BandAttr::rowHeight, Gantt::rowHeight);
  }
  gantt.view.set(ViewAttr::startAt, gantt.cell(1, 1));
  // A hundred new rows above have moved the bars from 180 and 190 to 280 and 290, and the link
  // must be found there.
  EXPECT_FALSE(isSeenAt(182));
  EXPECT_TRUE(isSeenAt(282));
}

// What is painted anew when a bar that they pass changes.
TEST(DrawnLinks, ReachUpToRowsThatHaveComeSinceAllWereFiled) {
  const Gantt gantt(200);
  const auto last = gantt.addBar(100, 10, 12);
  // Painting first makes the list file the links by the rows there are now; the rows inserted next
  // are unknown to it then.
  gantt.paint();
  for (int row = 0; row < 50; ++row) {
    support::check(
        ycInsertBand(gantt.client, gantt.chart, int(BandKind::row), int(Placement::atStart), 0));
    gantt.cell(1, 1).as<BandAttr>().set(BandAttr::rowHeight, Gantt::rowHeight);
  }
  // The last bar has moved from row 100 to 150, so the link from row 2 passes the row that is
  // asked about.
  gantt.addLink(gantt.addBar(2, 1, 3), last);
  YcChart& chart = support::barChartOf(gantt);
  const BandList& rows = chart.getRaster().bands(Axis::row);
  EXPECT_LE(chart.drawList().reachOfLinksNear(rows.at(100)->span()).from, rows.at(2)->from());
}

TEST(RowIndexes, FindWhatAPlainSearchFinds) {
  // The fixed seed repeats the same steps in each run, so a failure can be reproduced.
  std::mt19937 random(7);
  const auto someRows = [&] {
    const uint32_t first = random() % 1000;
    // The length is drawn from a random power of two, from 1 to 1024, which gives many short
    // ranges and some long ones.
    return RowRange{first, uint32_t(first + random() % (1u << random() % 11))};
  };
  RowIndex<int> index;
  std::map<int, RowRange> items{{-1, {}}};
  index.insert(-1, {});
  for (int step = 0; step < 2000; ++step) {
    const int item = random() % 200;
    // The item may be absent, so erase has to put up with that. About one step in three then
    // leaves it out.
    index.erase(item);
    items.erase(item);
    if (random() % 3 != 0) index.insert(item, items[item] = someRows());

    const RowRange asked = someRows();
    std::vector<int> expected;
    for (const auto& [each, rows] : items) {
      if (rows.first <= asked.last && asked.first <= rows.last) expected.push_back(each);
    }
    std::vector<int> found = index.meeting(asked);
    // The map yields the expected items in ascending order, while the index promises none.
    std::ranges::sort(found);
    ASSERT_EQ(found, expected);
  }
}

}  // namespace
}  // namespace engine

/*
 * Times the feedback while something is dragged: a bar, a group of linked bars, a list of them, or
 * a point of a curve. A drag has a fixed order: a phantom is made for the object, it gets its
 * start position, and then each ycDrawPhantom is one move. Chain supplies the bars and the
 * grabbing; the curve case sets its start position itself. Setup stays outside the timed
 * functions, except where grabbing is what they measure.
 */
#include <memory>

#include "bench/growth.h"
#include "support/bars.h"
#include "support/scale_chart.h"
#include "vocabulary/phantom.h"

namespace {

using namespace support;
using bench::growth;

constexpr int kMoves = 1000;

// A bar in each row, each linked to the next.
struct Chain : Gantt {
  Chain(int rows, bool linked) : Gantt(rows, 90) {
    const auto calendar = newWorkWeek(*this, 8, 16);
    chart.set(ChartAttr::layoutOn, false);
    for (int i = 0; i < rows; ++i) {
      nodes.push_back(addBar(2 + i, 1, 4)
                          .set(NodeAttr::timeUnit, TimeUnit::hour)
                          .set(NodeAttr::calendar, calendar));
    }
    chart.set(ChartAttr::layoutOn, true);
    // Links start at the second bar, so n rows have n - 1 of them, and none if linked is false.
    // They are added when the layout is on again.
    for (int i = 1; linked && i < rows; ++i) addLink(nodes[i - 1], nodes[i]);
  }

  // Also takes the handle of a list in place of a node, as prepareList does.
  Object<PhantomAttr> phantomOf(Handle node) const {
    return chart.create<PhantomAttr>(PhantomKind::node)
        .set(NodePhantomAttr::node, node)
        .set(NodePhantomAttr::showsLinks, true);
  }
  // The position must be filled before the phantom gets it, and the phantom needs it before it is
  // drawn. All phantoms of a chain use the same position object, which every grab overwrites.
  void grab(const Object<PhantomAttr>& phantom, int y) const {
    check(ycSetPosition(client, view, start, static_cast<int>(Coordinates::device), xOf(2), y));
    phantom.set(PhantomAttr::startAt, start);
    check(ycDrawPhantom(client, view, phantom, xOf(2), y));
  }

  std::vector<Handle> nodes;
  const Object<PositionAttr> start = chart.create<PositionAttr>(PositionKind::point);
};

void moveOneBar(int rows) {
  const Chain chain(rows, false);
  // Rows of bars begin at 2, so the last of them is rows + 1.
  const int y = Gantt::middleOf(rows + 1);
  const auto phantom = chain.phantomOf(chain.nodes.back());
  chain.grab(phantom, y);
  bench::Times times;
  for (int run = 0; run < 5; ++run) {
    times.seconds.push_back(bench::secondsOf([&] {
      // The pointer runs through 700 columns and 90 heights that repeat on their own: move 750 is
      // at x = 170 and 30 above the start.
      for (int i = 0; i < kMoves; ++i)
        check(ycDrawPhantom(chain.client, chain.view, phantom, 120 + i % 700, y - i % 90));
    }));
  }
  times.print(("1000 moves in the last of " + std::to_string(rows) + " rows").c_str());
}

auto moveGroup(int bars) {
  const auto chain = std::make_shared<Chain>(bars, true);
  std::vector<Object<PhantomAttr>> group;
  for (const Handle node : chain->nodes) {
    group.push_back(chain->phantomOf(node));
    // The phantom is already in the group when this is set, so the first becomes its own master
    // and that of all others.
    group.back().set(NodePhantomAttr::master, group.front());
    chain->grab(group.back(), Gantt::middleOf(2));
  }
  // One move of the group is one drawing for every bar in it, so the calls grow with the group
  // even before the links count.
  return [=] {
    for (const auto& phantom : group)
      check(ycDrawPhantom(chain->client, chain->view, phantom, 300, 80));
  };
}

// Here the grab is timed and not the moves: a single phantom stands for the whole list and shows
// each of its bars.
auto prepareList(int bars) {
  const auto chain = std::make_shared<Chain>(bars, true);
  const auto list = chain->project.create<CollectionAttr>(CollectionKind::ordered);
  for (const Handle node : chain->nodes) check(ycAddToCltn(chain->client, list, node, nullptr));
  const auto phantom = chain->phantomOf(list).set(NodePhantomAttr::showsEachOfList, true);
  return [=] { chain->grab(phantom, Gantt::middleOf(2)); };
}

auto moveCurvePoint(int count) {
  const uint32_t start = localTime(2014, 1, 1);
  const auto scene = std::make_shared<ScaleChart>(start, start + 3600 * count, 24 * 220);
  ScaleChart::Points points;
  // One point per hour, with values that climb from 0 to 9 and start again.
  for (int i = 0; i < count; ++i) points.emplace_back(start + 3600 * i, i % 10);
  const auto curve =
      scene->addCurve(scene->addHistogram(0, 10, 220).cell, CurveKind::capacity, points);
  scene->paint(400, 110);
  const auto grabbed = scene->chart.create<PositionAttr>(PositionKind::point);
  check(ycSetPosition(scene->client, scene->view, grabbed, static_cast<int>(Coordinates::device),
                      155, 50));
  const auto phantom =
      scene->chart.create<PhantomAttr>(PhantomKind::curve).set(CurvePhantomAttr::curve, curve);
  return [=] {
    // Set in each run, so that every run begins its drag at the same point. The moves then go
    // straight up and down, from 50 to 99.
    phantom.set(PhantomAttr::startAt, grabbed);
    for (int i = 0; i < kMoves; ++i)
      check(ycDrawPhantom(scene->client, scene->view, phantom, 155, 50 + i % 50));
  };
}

}  // namespace

int main() {
  for (const int rows : {1000, 70000}) moveOneBar(rows);
  growth("one move of a linked group", 2000, moveGroup, 3);
  growth("grabbing a list with its links", 2000, prepareList, 3);
  growth("1000 moves of a curve point", 20000, moveCurvePoint, 3, kMoves);
}

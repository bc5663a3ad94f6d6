/*
 * Applies random edits to a chart and expects the same picture as from a chart built at once in
 * the final state. EditedPlan records the outcome of each edit in its own lists of bars and links,
 * and the comparison chart is built from these lists alone. The chart is also painted between
 * edits, so that whatever painting leaves behind has to survive the next change. A fixed seed per
 * plan makes a failing sequence repeatable.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <vector>

#include "support/gantt.h"

namespace support {
namespace {

// Bars and links as a caller remembers them, beside the chart in which they are edited.
class EditedPlan {
 public:
  explicit EditedPlan(unsigned seed) : random_(seed) {}

  // The first calls add bars until there are three. Of the eight numbers drawn later, 6 and 7 both
  // try to add a link. A step may change nothing, as when both picks are the same bar.
  void editOnce() {
    if (bars_.size() < 3) return addBar();
    Bar& bar = bars_[below(bars_.size())];
    const Bar& other = bars_[below(bars_.size())];
    switch (below(8)) {
      case 0:
        return addBar();
      case 1:
        bar.row = anyRow();
        // Takes the bar out of the chart before placing it; the next case moves it directly.
        bar.node.set(ChartNodeAttr::placeAt, 0);
        return place(bar);
      case 2:
        bar.row = anyRow();
        return place(bar);
      case 3:
        bar.from = below(24);
        // New data shifts the bar in time without placing it again.
        bar.node.set(NodeAttr::dataContainer, gantt_.record(bar.from, bar.from + 2));
        return;
      case 4:
        // The handle is passed by value, because erasing from bars_ invalidates the reference bar.
        return deleteBar(bar.node);
      case 5:
        // Giving the link this end would join the bar to itself.
        if (links_.empty() || links_.back().from == bar.node) return;
        links_.back().to = bar.node;
        links_.back().link.set(LinkAttr::successor, bar.node);
        return;
      default:
        if (&bar != &other)
          links_.push_back({gantt_.addLink(bar.node, other.node), bar.node, other.node});
    }
  }

  Picture paint() const { return gantt_.paint(); }
  Picture paintBuiltAnew() const {
    const Gantt fresh(rows);
    std::map<Handle, Handle> twins;
    // Maps the handles of the edited chart to those of the new one, so that links can be rebuilt
    // between the matching bars.
    for (const Bar& bar : bars_) twins[bar.node] = fresh.addBar(bar.row, bar.from, bar.from + 2);
    for (const Link& link : links_) fresh.addLink(twins[link.from], twins[link.to]);
    return fresh.paint();
  }

 private:
  static constexpr int rows = 6;
  struct Bar {
    Object<NodeAttr> node;
    int row, from;
  };
  struct Link {
    Object<LinkAttr> link;
    Handle from, to;
  };

  int below(std::size_t limit) { return static_cast<int>(random_() % limit); }
  int anyRow() { return Gantt::scaleRow + 1 + below(rows); }
  void addBar() {
    const int row = anyRow(), from = below(24);
    bars_.push_back({gantt_.addBar(row, from, from + 2), row, from});
    // The parent is drawn from the earlier bars only, never the new one: with four bars, an index
    // from 0 to 2. The chart built anew has no such hierarchy, so the picture must not depend on
    // it.
    check(ycInsertNode(gantt_.client, bars_.back().node, int32_t(TreePlace::lastChild),
                       bars_.size() > 1 ? Handle(bars_[below(bars_.size() - 1)].node) : 0));
  }
  void place(const Bar& bar) const {
    bar.node.set(ChartNodeAttr::placeAt, gantt_.cell(Gantt::timeColumn, bar.row));
  }
  void deleteBar(Handle node) {
    check(ycDeleteNode(gantt_.client, node));
    std::erase_if(bars_, [&](const Bar& bar) { return bar.node == node; });
    std::erase_if(links_, [&](const Link& link) { return link.from == node || link.to == node; });
  }

  Gantt gantt_{rows};
  std::mt19937 random_;
  std::vector<Bar> bars_;
  std::vector<Link> links_;
};

TEST(Editing, LeavesThePictureOfAPlanThatWasBuiltThatWay) {
  for (unsigned seed = 1; seed <= 10; ++seed) {
    EditedPlan plan(seed);
    for (int step = 0; step < 40; ++step) {
      plan.editOnce();
      if (step % 7 == 0) plan.paint();
    }
    EXPECT_TRUE(plan.paint() == plan.paintBuiltAnew()) << "seed " << seed;
  }
}

}  // namespace
}  // namespace support

/*
 * Puts a tree through random edits and checks that it stays free of faults and looks the same as
 * when it is drawn anew. RandomTree keeps the names of its nodes beside the chart, and every
 * random choice draws from one generator, so an added or dropped draw changes all that follows for
 * a seed. The test compares the geometry after edits with the geometry after drawAnew.
 */
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "support/link_scene.h"
#include "support/tree_scene.h"
#include "vocabulary/field.h"

namespace support {
namespace {

// Edits at random. What the chart refuses is part of the game.
class RandomTree : public TreeScene {
 public:
  explicit RandomTree(unsigned seed) : random_(seed) {
    chart.set(ChartAttr::showsExpandButtons, below(2)).set(ChartAttr::wrapsLists, below(2));
    wide_.set(FormatAttr::layoutDefinition, u"[[$a/$b]]").set(FormatAttr::allMargins, 200);
    wide_.field().set(FieldAttr::width, 2500);
    pile_.set(NodeAttr::pileMaxDepth, 1);  // links would cross the copies behind its top
    for (int made = 0; made < 25; ++made) insert();
  }

  void edit() {
    const std::string name = any();
    const auto node = (*this)[name];
    // One of the entries runs, and the draws inside the others are not made. Repeating an entry
    // makes it likelier, as with the three inserts. Values are shifted into range: below(3) - 1
    // gives -1 to 1, and 50 * below(5) - 100 gives -100 to 100 in steps of 50.
    const std::function<void()> edits[] = {
        [&] { insert(); },
        [&] { insert(); },
        [&] { insert(); },
        [&] { node.trySet(ChartNodeAttr::arrangement, 1 + below(2)); },
        [&] { node.trySet(ChartNodeAttr::arrangement, TreeArrangement::vertical); },
        [&] { node.set(ChartNodeAttr::expansion, 1 + (below(5) == 0)); },
        [&] { node.set(ChartNodeAttr::parentAlignment, -1 - below(3)); },
        [&] { node.trySet(ChartNodeAttr::changeRowOffset, below(3) - 1); },
        [&] { node.trySet(ChartNodeAttr::pile, below(4) ? pile_.handle : 0); },
        [&] { pile_.set(NodeAttr::rotatePile, 1); },
        [&] { chart.set(ChartAttr::isolatedNodes, 1 + below(5)); },
        [&] { chart.set(ChartAttr::wrapsLists, below(2)); },
        [&] { chart.set(ChartAttr::trunkOffset, 50 * below(5) - 100); },
        [&] { chart.set(ChartAttr::listAlignment, 1 + below(3)); },
        [&] { chart.set(ChartAttr::listIndent, 100 * below(2)); },
        [&] { node.set(ChartNodeAttr::format, wide_); },
        [&] { chart.set(ChartAttr::columnsOverlap, below(2)); },
        [&] { move(name); },
        [&] {
          check(node.remove());
          // The name must go before insert draws a neighbour, or any() could pick the removed
          // node. The insert keeps the number of names from shrinking.
          std::erase(names_, name);
          insert();
        },
    };
    edits[below(std::size(edits))]();
  }

  // The boxes of all nodes and the paths of all links.
  std::vector<Path> geometry() const {
    // Paths follow the order of names_ and hidden nodes are skipped, so two results compare equal
    // only if the same number of nodes is shown. Nodes on level 1 add no link.
    std::vector<Path> all;
    for (const std::string& name : names_) {
      if (!(*this)[name].get(ChartNodeAttr::isShown)) continue;
      const canvas::RectWd box = boxOf(name);
      all.push_back({{box.x1, box.y1}, {box.x2, box.y2}});
      if ((*this)[name].get(NodeAttr::level) > 1) all.push_back(pathTo(name));
    }
    return all;
  }

  void drawAnew() const {
    for (const std::string& name : names_) (*this)[name].set(ChartNodeAttr::placeAt, 0);
    chart.set(ChartAttr::treeRebuildOn, false).set(ChartAttr::treeRebuildOn, true);
  }

 private:
  // Yields 0 to limit - 1, so the limit must not be 0.
  int below(std::size_t limit) { return static_cast<int>(random_() % limit); }
  std::string any() { return names_[below(names_.size())]; }
  TreePlace anyPlace() {
    using enum TreePlace;
    // Children come up in 6 of 11 draws.
    const TreePlace places[] = {firstChild, firstChild, lastChild, lastChild, lastChild, lastChild,
                                before,     after,      after,     leftChild, rightChild};
    return places[below(std::size(places))];
  }

  void insert() {
    const std::string name = "N" + std::to_string(made_++);
    // The first node has no neighbour to refer to. Later ones draw a new place and neighbour until
    // the chart accepts, and made_ only counts up, so no name comes back after a removal.
    if (names_.empty()) check(tryInsert(name, TreePlace::lastChild));
    while (!names_.empty() && tryInsert(name, anyPlace(), any()) != Result::ok) continue;
    names_.push_back(name);
    if (below(6) == 0) (*this)[name].trySet(ChartNodeAttr::arrangement, TreeArrangement::vertical);
  }

  void move(const std::string& name) {
    const auto node = (*this)[name];
    if (node.get(ChartNodeAttr::parentLevel) != ParentLevel::none) return;
    check(ycCutNodes(client, node));
    // The target may be the cut node itself, as its name is still listed. After a refusal it is
    // pasted without a reference, so that names_ does not list a node that is off the chart.
    if (ycPasteNodes(client, node, int32_t(anyPlace()), (*this)[any()]) != Result::ok) {
      check(ycPasteNodes(client, node, int32_t(TreePlace::firstChild), 0));
    }
  }

  std::mt19937 random_;
  std::vector<std::string> names_;
  int made_ = 0;
  const Object<FormatAttr> wide_ = chart.create<FormatAttr>(FormatKind::node);
  // Nodes share this one pile, so an edit that rotates it concerns all that use it.
  const Object<NodeAttr> pile_ = project.create<NodeAttr>(NodeKind::pile);
};

TEST(RandomTrees, StayCleanAndLookAsIfDrawnAtOnce) {
  for (unsigned seed = 0; seed < 20; ++seed) {
    RandomTree tree(seed);
    for (int step = 1; step <= 60; ++step) {
      SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step);
      tree.edit();
      if (seed % 2 == 0) tree.chart.get(ChartAttr::width);  // else edits pile up before a layout
      // Checks come at steps 10, 20 and so on up to 60. Later edits go on from the redrawn tree.
      if (step % 10 != 0) continue;
      ASSERT_EQ(tree.faults(), "");
      // Must be taken before drawAnew, which changes the very chart that geometry reads.
      const std::vector<Path> edited = tree.geometry();
      tree.drawAnew();
      ASSERT_EQ(edited, tree.geometry());
    }
  }
}

}  // namespace
}  // namespace support

// How building, rebuilding, changing and deleting a tree chart grow with the number of its nodes.

#include <memory>
#include <string>
#include <vector>

#include "bench/growth.h"
#include "support/tree_scene.h"
#include "vocabulary/highlight.h"

namespace {

using namespace support;

struct Shape {
  const char* name;
  int children;     // of each parent
  int firstInList;  // the nodes from this one on are vertical
  bool highlighted = false;
};

// Stands for no limit: as `children` it makes node 0 the parent of all others, as `firstInList` it
// leaves no node vertical. Both hold while a tree has at most a million nodes, and `growth` also
// runs 2n.
constexpr int kAll = 1'000'000;
// With five children a node, the first three levels hold 1, 5 and 25 nodes, so the fourth starts
// at node 31.
constexpr Shape kShapes[] = {
    {"five children a node", 5, kAll},
    {"five, lists from level 4", 5, 31},
    {"five, all in lists", 5, 0},
    {"one row", kAll, kAll},
    {"one list", kAll, 0},
    {"one list, highlighted", kAll, 0, true},
    {"one chain", 1, kAll},
};

struct Tree : TreeScene {
  // The nodes are made, and wait to be put into the tree.
  Tree(Shape shape, int n) : shape(shape) {
    if (shape.highlighted) {
      client.object<LinkAttr>(0).in(chart).set(ChartLinkAttr::addHilite,
                                               chart.create<HighlightAttr>());
    }
    for (int i = 0; i < n; ++i) nodes.push_back(make(std::to_string(i)));
    for (int i = shape.firstInList; i < n; ++i) {
      nodes[i].set(ChartNodeAttr::arrangement, TreeArrangement::vertical);
    }
  }

  void build() const {
    // Parents go in before their children, since (i - 1) / children is less than i: with five
    // children, nodes 1 to 5 go under node 0, and 6 to 10 under node 1. Node 0 has no parent, and
    // gets 0.
    for (int i = 0; i < std::ssize(nodes); ++i) {
      check(ycInsertNode(client, nodes[i], int32_t(TreePlace::lastChild),
                         i == 0 ? 0 : nodes[(i - 1) / shape.children].handle));
    }
    look();
  }

  // Which lays the tree out.
  void look() const { chart.get(ChartAttr::width); }

  Shape shape;
  std::vector<Object<NodeAttr>> nodes;
};

// `built` decides what is timed: when set, the tree is built and laid out before the clock starts.
template <class Work>
void measure(const char* what, Shape shape, int n, bool built, Work work) {
  const auto prepare = [&](int size) {
    const auto tree = std::make_shared<Tree>(shape, size);
    if (built) tree->build();
    return [tree, work] { work(*tree); };
  };
  bench::growth((std::string(shape.name) + ": " + what).c_str(), n, prepare, 3);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::stoi(argv[1]) : 4000;
  for (const Shape& shape : kShapes) {
    measure("built", shape, n, false, [](Tree& tree) { tree.build(); });
    measure("rebuilt", shape, n, true, [](Tree& tree) {
      tree.nodes[0].set(ChartNodeAttr::expansion, Expansion::collapsed);
      // Without this look in between, no layout would be asked for while the root is collapsed.
      tree.look();
      tree.nodes[0].set(ChartNodeAttr::expansion, Expansion::expanded);
      tree.look();
    });
    measure("one more", shape, n, true, [](Tree& tree) {
      // Refers to the node named 40, so n must be at least 41.
      check(tree.tryInsert("new", TreePlace::after, "40"));
      tree.look();
    });
    measure("emptied node by node", shape, n, true, [](Tree& tree) {
      // From the back, so that each node has lost its children before it goes itself.
      for (; !tree.nodes.empty(); tree.nodes.pop_back()) check(tree.nodes.back().remove());
      tree.look();
    });
    measure("deleted", shape, n, true, [](Tree& tree) { check(tree.chart.remove()); });
  }
}

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "support/net_scene.h"

namespace support {
namespace {

// A net with cycles, loops, parallel links, annotations and nested clusters, and edits of it.
class RandomNet {
 public:
  explicit RandomNet(unsigned seed) : random_(seed), count_(8 + below(14)) {
    scene.chart.set(ChartAttr::orientation, below(2) ? 1 : 3);
    for (int i = 0; i < count_; ++i) scene[nameOf(i)];
    for (int i = count_ + below(count_); i > 0; --i) addLink();
    std::vector<std::string> free;
    for (int i = 0; i < count_; ++i) free.push_back(nameOf(i));
    for (int i = below(5); i > 0; --i) {
      std::ranges::shuffle(free, random_);
      std::string members;
      for (int k = 1 + below(4); k > 0 && !free.empty(); --k, free.pop_back()) members += free.back() + " ";
      clusters_.push_back(scene.addCluster("K" + std::to_string(i), members));
      free.push_back("K" + std::to_string(i));
    }
  }

  // Tells what it has done.
  std::string edit() {
    const std::string name = nameOf(below(count_));
    const bool shown = !scene.cellOf(name).empty();
    switch (below(9)) {
      case 0:
        check(ycRouteLink(scene.client, scene.chart, addLink(), 0));
        return "link";
      case 1:
        if (links_.empty()) return "nothing";
        std::ranges::shuffle(links_, random_);
        check(links_.back().remove());
        links_.pop_back();
        return "unlink";
      case 2:
      case 3:
        return toggleCluster();
      case 4:
        if (!shown) return "nothing";
        check(ycInsertGraphicNode(scene.client, scene.chart, scene[nameOf(below(count_))], 1 + below(4), scene[name]));
        return "insert " + name;
      case 5:
        return layOutOtherwise(name);
      default:
        if (shown) scene[name].set(ChartNodeAttr::placeAt, scene.cell(1 + below(12), 1 + below(12)));
        return "move " + name;
    }
  }

  NetScene scene;

 private:
  int below(int limit) { return static_cast<int>(random_() % limit); }
  static std::string nameOf(int number) { return std::string(1, static_cast<char>('a' + number)); }

  Object<LinkAttr> addLink() {
    const int from = below(count_);
    const int to = below(5) == 0 ? below(count_) : std::min(from + 1 + below(5), count_ - 1);
    const auto link = links_.emplace_back(scene.addLink(nameOf(from), nameOf(to)));
    if (below(6) == 0) link.set(ChartLinkAttr::format, scene.format);
    if (below(10) == 0) link.set(ChartLinkAttr::startPort, 1 + below(4)).set(ChartLinkAttr::startPortFixed, true);
    if (below(10) == 0) link.set(ChartLinkAttr::endPort, 1 + below(4)).set(ChartLinkAttr::endPortFixed, true);
    return link;
  }

  std::string toggleCluster() {
    if (clusters_.empty()) return "nothing";
    const auto cluster = clusters_[below(std::ssize(clusters_))];
    cluster.set(NodeAttr::collapseAnchor, int(NinePoint::topLeft) + below(9));
    const bool collapses = cluster.get(ChartNodeAttr::expansion) == Expansion::expanded;
    check((collapses ? ycCollapseNodeInStructure : ycExpandNodeInStructure)(
        scene.client, scene.project, cluster, scene.clusters, scene.chart, 0, 0));
    return collapses ? "collapse" : "expand";
  }

  std::string layOutOtherwise(const std::string& name) {
    using Layout = NodeLayouterAttr;
    if (below(2)) return check(scene.tryLayOut(scene.collect(name))), "lay out " + name;
    scene[name].set(NodeAttr::fixedPosition, below(6));
    scene.layouter.set(Layout::usesFixedPositions, below(2))
        .set(Layout::compactsFixedPositions, below(2))
        .set(Layout::matrixPlace, 1 + below(5))
        .set(Layout::usesClusterCells, below(4) == 0)
        .set(Layout::bundleSide, below(3));
    scene.layOut();
    return "lay out";
  }

  std::mt19937 random_;
  const int count_;
  std::vector<Object<LinkAttr>> links_;
  std::vector<Object<NodeAttr>> clusters_;
};

TEST(RandomNets, StayCleanThroughLayoutsAndEdits) {
  const char* const more = std::getenv("RANDOM_NETS");
  for (int seed = 1; seed <= (more ? std::atoi(more) : 25); ++seed) {
    RandomNet net(seed);
    net.scene.layOut();
    std::string story = "lay out";
    for (int step = 0; step < 20 && net.scene.faults().empty(); ++step) story += ", " + net.edit();
    EXPECT_EQ(net.scene.faults(), "") << "seed " << seed << ": " << story << "\n" << net.scene.cells();
  }
}

TEST(RandomNets, LookTheSameForTheSameData) {
  for (int seed = 1; seed <= 3; ++seed) {
    RandomNet first(seed);
    RandomNet second(seed);
    first.scene.layOut();
    second.scene.layOut();
    second.scene.layOut();
    EXPECT_TRUE(first.scene.paint() == second.scene.paint()) << seed;
  }
}

}  // namespace
}  // namespace support

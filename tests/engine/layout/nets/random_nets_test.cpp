/*
 * Builds nets from a seed, changes them in random steps and checks that charts stay free of faults
 * and paint alike. RandomNet draws everything from one generator, so the order of the draws is
 * part of what a seed means: an added or moved draw changes the nets that follow. Its lists of
 * links and clusters have to be kept in step with the scene, because later edits pick from them.
 * The tests lay a net out first, then edit it, and put seed and story into the message so that a
 * failure can be repeated.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "support/net_scene.h"

namespace support {
namespace {

// A net with cycles, loops, parallel links, annotations and nested clusters, and edits of it.
class RandomNet {
 public:
  // Makes 8 to 21 nodes, so the one-letter names run from a to u at most.
  explicit RandomNet(unsigned seed) : random_(seed), count_(8 + below(14)) {
    scene.chart.set(ChartAttr::orientation, below(2) ? 1 : 3);
    // Called for its effect, so that nodes without links are in the net too.
    for (int i = 0; i < count_; ++i) scene[nameOf(i)];
    // Between count_ and 2 * count_ - 1 links.
    for (int i = count_ + below(count_); i > 0; --i) addLink();
    // Names that have no parent yet. A cluster takes one to four of them and then joins the list
    // itself, so a later cluster can contain it; joining only after its members are taken keeps it
    // out of itself.
    std::vector<std::string> free;
    for (int i = 0; i < count_; ++i) free.push_back(nameOf(i));
    for (int i = below(5); i > 0; --i) {
      std::ranges::shuffle(free, random_);
      std::string members;
      for (int k = 1 + below(4); k > 0 && !free.empty(); --k, free.pop_back())
        members += free.back() + " ";
      free.push_back(clusters_.emplace_back("K" + std::to_string(i)));
      scene.addCluster(clusters_.back(), members);
    }
  }

  // Tells what it has done.
  std::string edit() {
    const std::string name = nameOf(below(count_));
    // A node without a cell cannot be moved or serve as the place for an insertion, so those edits
    // do nothing then.
    const bool shown = !scene.cellOf(name).empty();
    // Thirteen values have cases of their own; 13 to 17 fall to the default, so 5 edits in 18 are
    // moves.
    switch (below(18)) {
      case 0:
        // A link added after the layout is routed here, as no layout follows that would do it.
        check(ycRouteLink(scene.client, scene.chart, addLink(), 0));
        return "link";
      case 1:
        if (links_.empty()) return "nothing";
        // Shuffling and taking the last picks a random link, and popping it keeps a removed one
        // from being used again.
        std::ranges::shuffle(links_, random_);
        check(links_.back().remove());
        links_.pop_back();
        return "unlink";
      case 2:
      case 3:
        return toggleCluster();
      case 4:
        if (!shown) return "nothing";
        check(ycInsertGraphicNode(scene.client, scene.chart, scene[nameOf(below(count_))],
                                  1 + below(4), scene[name]));
        return "insert " + name;
      case 5:
        return layOutOtherwise(name);
      case 6:
      case 7:
        // The condition covers the whole alternative: without clusters the node's name is used and
        // anyCluster() is not called.
        return changeParent(below(2) || clusters_.empty() ? name : anyCluster());
      case 8:
        return deleteCluster();
      case 9:
        return changeFrame();
      case 10:
        return changeChart();
      case 11:
        return tieBundle();
      case 12:
        return editWhileSuspended();
      default:
        if (shown)
          scene[name].set(ChartNodeAttr::placeAt, scene.cell(1 + below(12), 1 + below(12)));
        return "move " + name;
    }
  }

  NetScene scene;

 private:
  // Gives 0 to limit - 1. The limit must be positive, since the remainder by zero is undefined.
  int below(int limit) { return static_cast<int>(random_() % limit); }
  static std::string nameOf(int number) { return std::string(1, static_cast<char>('a' + number)); }

  Object<LinkAttr> addLink() {
    const int from = below(count_);
    // One link in five may go anywhere, which gives cycles. The others go one to five nodes
    // further, cut off at the last node: with 8 nodes, a link from number 7 ends at 7 and is a
    // loop.
    const int to = below(5) == 0 ? below(count_) : std::min(from + 1 + below(5), count_ - 1);
    const auto link = links_.emplace_back(scene.addLink(nameOf(from), nameOf(to)));
    if (below(6) == 0) link.set(ChartLinkAttr::format, scene.format);
    if (below(10) == 0)
      link.set(ChartLinkAttr::startPort, 1 + below(4)).set(ChartLinkAttr::startPortFixed, true);
    if (below(10) == 0)
      link.set(ChartLinkAttr::endPort, 1 + below(4)).set(ChartLinkAttr::endPortFixed, true);
    return link;
  }

  // Needs at least one cluster, as below(0) is not allowed; callers test for that first.
  std::string anyCluster() { return clusters_[below(std::ssize(clusters_))]; }

  // Edits that change parents, delete clusters or tie bundles ask this first and do nothing while
  // any cluster is collapsed.
  bool isAnyCollapsed() {
    return std::ranges::any_of(clusters_, [&](const std::string& name) {
      return scene[name].get(ChartNodeAttr::expansion) == Expansion::collapsed;
    });
  }

  std::string changeParent(const std::string& name) {
    if (clusters_.empty() || isAnyCollapsed()) return "nothing";
    const std::string parent = below(3) ? anyCluster() : "";
    scene.setParent(name, parent);
    return name + " into " + parent;
  }

  std::string deleteCluster() {
    if (clusters_.empty() || isAnyCollapsed()) return "nothing";
    const std::string name = anyCluster();
    // The name is a copy, so it stays valid after its entry is erased and can still be used for
    // the removal.
    std::erase(clusters_, name);
    scene.remove(name);
    return "delete " + name;
  }

  // A cluster loses its frame, or gets one by hand.
  std::string changeFrame() {
    if (clusters_.empty()) return "nothing";
    const std::string name = anyCluster();
    Value frame;
    // A query that fails and a handle of 0 both mean that there is no frame to delete.
    if (scene[name].tryGet(ChartNodeAttr::clusterFrame, frame) == Result::ok && frame.number) {
      check(ycDeleteFrame(scene.client, frame.number));
      return "unframe " + name;
    }
    // The frame needs both the structure and the node to know which cluster it surrounds.
    scene.chart.create<FrameAttr>(FrameKind::cluster)
        .set(FrameAttr::structure, scene.clusters)
        .set(FrameAttr::clusterNode, scene[name]);
    return "frame " + name;
  }

  std::string changeChart() {
    int32_t deleted = 0;
    switch (below(4)) {
      case 0:
        // Link bands that were left in the other direction would take numbers of cells.
        if (scene.chart.get(ChartAttr::hasLinkBands)) return "nothing";
        scene.chart.set(ChartAttr::orientation, below(2) ? 1 : 3);
        return "turn";
      case 1:
        scene.chart.set(ChartAttr::linkBandOption, below(3));
        return "band option";
      case 2:
        scene.chart.set(ChartAttr::hasLinkBands, true);
        return "link bands";
      default:
        check(ycDeleteEmptyBands(scene.client, scene.chart, 1 + below(6), &deleted));
        return "delete empty bands";
    }
  }

  std::string tieBundle() {
    if (isAnyCollapsed()) return "nothing";
    const auto chosen = scene.collect("");
    // About half of the links go into the collection. It may also stay empty, and tying has to
    // succeed then too.
    for (const Object<LinkAttr>& link : links_) {
      if (below(2)) check(ycAddToCltn(scene.client, chosen, link, nullptr));
    }
    const BundleSide side = below(2) ? BundleSide::successors : BundleSide::predecessors;
    Handle bundle = 0;
    check(ycTieBundle(scene.client, scene.project, scene.chart, chosen, int(BundlePart::node),
                      int(side), &bundle));
    return "tie";
  }

  std::string editWhileSuspended() {
    scene.chart.set(ChartAttr::layoutOn, false);
    std::string story = "suspend";
    // An edit in here may itself suspend and resume, so layout can be on again before the outer
    // edit is done. The recursion ends because three edits with a chance of 1 in 18 start only a
    // sixth of a nested round on average.
    for (int i = 0; i < 3; ++i) story += ", " + edit();
    scene.chart.set(ChartAttr::layoutOn, true);
    return story + ", resume";
  }

  std::string toggleCluster() {
    if (clusters_.empty()) return "nothing";
    const auto cluster = scene[anyCluster()];
    // Adds 0 to 8 to the first anchor, so any of the nine can come up.
    cluster.set(NodeAttr::collapseAnchor, int(NinePoint::topLeft) + below(9));
    // The present state decides the direction, so the same edit collapses a cluster and later
    // expands it.
    const bool collapses = cluster.get(ChartNodeAttr::expansion) == Expansion::expanded;
    check((collapses ? ycCollapseNodeInStructure : ycExpandNodeInStructure)(
        scene.client, scene.project, cluster, scene.clusters, scene.chart, 0, 0));
    return collapses ? "collapse" : "expand";
  }

  std::string layOutOtherwise(const std::string& name) {
    using Layout = NodeLayouterAttr;
    // The comma operator runs the layout and its check before the text is returned. Only the one
    // node is laid out here.
    if (below(2)) return check(scene.tryLayOut(scene.collect(name))), "lay out " + name;
    scene[name].set(NodeAttr::fixedPosition, below(6));
    // These settings remain in the layouter, so they also govern the layouts of later edits,
    // including those of single nodes.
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
  std::vector<std::string> clusters_;
};

// RANDOM_NETS asks for another number.
int countOfNets(int usual) {
  // Text that is not a number gives 0, and then the loops run no nets.
  const char* const wanted = std::getenv("RANDOM_NETS");
  return wanted ? std::atoi(wanted) : usual;
}

TEST(RandomNets, StayCleanThroughLayoutsAndEdits) {
  for (int seed = 1; seed <= countOfNets(40); ++seed) {
    RandomNet net(seed);
    net.scene.layOut();
    std::string story = "lay out";
    // Stops at the first fault, so the last entry of the story is the edit that caused it.
    for (int step = 0; step < 20 && net.scene.faults().empty(); ++step) {
      // If an edit throws, its text has not been appended yet: the story then tells what came
      // before it.
      ASSERT_NO_THROW(story += ", " + net.edit()) << "seed " << seed << " after " << story;
    }
    EXPECT_EQ(net.scene.faults(), "") << "seed " << seed << ": " << story << "\n"
                                      << net.scene.cells();
  }
}

TEST(RandomNets, LookTheSameAfterSavingAndLoading) {
  for (int seed = 1; seed <= countOfNets(4); ++seed) {
    RandomNet net(seed);
    NetScene& scene = net.scene;
    scene.layOut();
    for (int step = 0; step < 10; ++step) net.edit();
    // The loaded project is painted and compared with the one still in memory, so whatever an edit
    // changes visibly has to be saved.
    EXPECT_TRUE(scene.paint(scene.saveAndLoad()) == scene.paint()) << seed;
  }
}

TEST(RandomNets, LookTheSameForTheSameData) {
  for (int seed = 1; seed <= 3; ++seed) {
    RandomNet first(seed);
    RandomNet second(seed);
    first.scene.layOut();
    second.scene.layOut();
    // The extra layout must change nothing, so this covers repeated layouts as well as equal
    // seeds.
    second.scene.layOut();
    EXPECT_TRUE(first.scene.paint() == second.scene.paint()) << seed;
  }
}

}  // namespace
}  // namespace support

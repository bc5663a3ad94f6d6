/*
 * Replaces links between several members and the same neighbours with a bundle node and one
 * carrier link for each outer node. formBundles runs a BundleSearch that collects matching links
 * in a BundlePlan, while tieBundle fills a plan from links that the caller has chosen; either way
 * the plan is tied only if it holds enough nodes. dissolveBundles takes back the bundles that lie
 * within a run. The search reads the graph afresh for each bundle, so tied links must no longer
 * turn up there as plain ones.
 */
#include "engine/netchart/bundling.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/bundle_looks.h"

namespace engine {
namespace {

using NodesOfRun = std::unordered_set<const YcProjectNode*>;

// The links that are to be tied. Those of one member, and those of one neighbour, are alike.
class BundlePlan {
 public:
  BundlePlan(YcChartStructure& net, LinkEnd shared) : net_(&net), shared_(shared) {}

  // A link is compared with the first one known at each of its two nodes, not with the whole plan.
  // A node that the plan does not know yet sets no condition, so links without a common node may
  // differ.
  bool accepts(const YcProjectLink& link) const {
    return std::ranges::all_of(bothEnds, [&](LinkEnd end) {
      const auto first = firstAt(end).find(link.getEnd(end));
      return first == firstAt(end).end() || linksAlike(net_->getChart(), *first->second, link, end);
    });
  }
  void add(YcProjectLink& link) {
    // try_emplace keeps the first link of a node as the pattern that later ones are held against.
    for (const LinkEnd end : bothEnds) firsts_[int(end)].try_emplace(link.getEnd(end), &link);
    links_.push_back(&link);
  }
  bool hasNeighbour(const YcProjectNode* node) const { return firstAt(shared_).contains(node); }
  const YcProjectNode& firstNeighbour() const { return *links_.front()->getEnd(shared_); }
  std::size_t neighbourCount() const { return firstAt(shared_).size(); }
  std::size_t memberCount() const { return firstAt(opposite(shared_)).size(); }
  // With so many nodes, and the bundle's own, the chart's threshold is reached.
  bool isWorthIt(std::size_t nodes) const {
    // With a threshold of 5, four nodes are enough, as 4 + 1 >= 5.
    return int64_t(nodes) + 1 >= net_->getChart().settings.links.bundlingThreshold;
  }

  YcBundleNode& tie() const;

 private:
  using FirstLinks = std::unordered_map<const YcProjectNode*, const YcProjectLink*>;
  const FirstLinks& firstAt(LinkEnd end) const { return firsts_[int(end)]; }

  YcChartStructure* net_;
  LinkEnd shared_;
  LinkList links_;
  FirstLinks firsts_[2];  // by LinkEnd
};

// Each planned link ends up on two carriers, one for each half of its way. With `shared` at the
// end, links from a to x, a to y, b to x and b to y first give carriers from a and b to the
// bundle, then carriers from the bundle to x and y.
YcBundleNode& BundlePlan::tie() const {
  YcBundleNode& bundle = net_->createBundleNode();
  for (const LinkEnd end : {opposite(shared_), shared_}) {
    std::unordered_map<const YcProjectNode*, YcBundleLink*> carriers;
    for (YcProjectLink* link : links_) {
      YcProjectNode& node = *link->getEnd(end);
      YcBundleLink*& carrier = carriers[&node];
      if (!carrier) {
        const bool leadsToBundle = end == LinkEnd::start;
        carrier = leadsToBundle ? &net_->createBundleLink(node, bundle)
                                : &net_->createBundleLink(bundle, node);
        carrier->reversed = leadsToBundle;
        carrier->getChartLink(net_->getChart()).setRoutingState(RoutingState::routed);
      }
      net_->addBundleMember(*link, *carrier);
    }
  }
  // Comes last because it reads the member links of the finished carriers.
  takeOverLooks(*net_, bundle, shared_);
  return bundle;
}

// The search for bundles among the nodes of one run of the layout.
class BundleSearch {
 public:
  BundleSearch(YcChartStructure& net, std::span<YcProjectNode* const> nodes, LinkEnd shared,
               const YcStructure* clusters)
      : net_(net), nodes_(nodes.begin(), nodes.end()), shared_(shared), clusters_(clusters) {}

  // Null when there is no more around this member.
  YcBundleNode* tieAround(const YcProjectNode& member);

 private:
  LinkList linksOf(const YcProjectNode& node, LinkEnd far) const;
  BundlePlan groupLinksByNeighbour(const YcProjectNode& member) const;
  void join(BundlePlan& plan, const YcProjectNode& other) const;

  YcChartStructure& net_;
  NodesOfRun nodes_;
  LinkEnd shared_;
  const YcStructure* clusters_;
};

// The plain links whose `far` end is another node of the run and of the same cluster.
LinkList BundleSearch::linksOf(const YcProjectNode& node, LinkEnd far) const {
  const auto clusterOf = [&](const YcProjectNode& member) {
    return clusters_ ? clusters_->graph().mainPredecessor(member) : nullptr;
  };
  LinkList links = net_.graph().links(
      node, far == LinkEnd::end ? LinkDirection::outgoing : LinkDirection::incoming);
  std::erase_if(links, [&](const YcProjectLink* link) {
    const YcProjectNode* const other = link->getEnd(far);
    return link->isA() == YcBundleLink::classId || other == &node || !nodes_.contains(other) ||
           clusterOf(*other) != clusterOf(node);
  });
  return links;
}

// The first of its links that are alike and lead to two neighbours or more.
BundlePlan BundleSearch::groupLinksByNeighbour(const YcProjectNode& member) const {
  const LinkList links = linksOf(member, shared_);
  for (auto first = links.begin(); first != links.end(); ++first) {
    BundlePlan plan(net_, shared_);
    // Takes one link for each neighbour, from `first` onwards. If the link to x differs from those
    // to y and z, the round that starts at x finds one neighbour, and the next round finds y and
    // z.
    for (auto link = first; link != links.end(); ++link) {
      if (!plan.hasNeighbour((*link)->getEnd(shared_)) && plan.accepts(**link)) plan.add(**link);
    }
    if (plan.neighbourCount() >= 2) return plan;
  }
  return {net_, shared_};
}

// Only a node that reaches all neighbours of the plan becomes a member.
void BundleSearch::join(BundlePlan& plan, const YcProjectNode& other) const {
  // The links are gathered in a plan of their own and enter `plan` only when all neighbours are
  // reached, so a node that falls short leaves it unchanged. `plan` checks them at the neighbours,
  // `own` checks them against each other at this node.
  BundlePlan own(net_, shared_);
  LinkList fitting;
  for (YcProjectLink* link : linksOf(other, shared_)) {
    const YcProjectNode* const neighbour = link->getEnd(shared_);
    if (!plan.hasNeighbour(neighbour) || own.hasNeighbour(neighbour)) continue;
    if (!plan.accepts(*link) || !own.accepts(*link)) continue;
    own.add(*link);
    fitting.push_back(link);
  }
  // `own` holds only neighbours of the plan, so equal counts mean that none is missing.
  if (own.neighbourCount() < plan.neighbourCount()) return;
  for (YcProjectLink* link : fitting) plan.add(*link);
}

YcBundleNode* BundleSearch::tieAround(const YcProjectNode& member) {
  BundlePlan plan = groupLinksByNeighbour(member);
  if (plan.neighbourCount() == 0) return nullptr;
  // Whoever reaches all neighbours reaches the first one.
  const LinkEnd own = opposite(shared_);
  // Starts with the member itself, whose links are in the plan already, and keeps parallel links
  // from asking a node twice.
  NodesOfRun asked{&member};
  for (const YcProjectLink* link : linksOf(plan.firstNeighbour(), own)) {
    if (asked.insert(link->getEnd(own)).second) join(plan, *link->getEnd(own));
  }
  // The plan has links of `member` here, so the count is at least 1 and the subtraction cannot
  // wrap.
  const std::size_t others = plan.memberCount() - 1;
  return others > 0 && plan.isWorthIt(others + plan.neighbourCount()) ? &plan.tie() : nullptr;
}

}  // namespace

YcBundleNode* tieBundle(YcChartStructure& net, std::span<YcProjectLink* const> links,
                        LinkEnd shared) {
  BundlePlan plan(net, shared);
  std::unordered_set<const YcProjectLink*> seen;
  // Unlike the search, this does not ask that each member reaches each neighbour; the choice of
  // links is the caller's.
  for (YcProjectLink* link : links) {
    const bool isFree = link->isA() != YcBundleLink::classId &&
                        net.hasLinkObj(link->getPredecessor(), link->getSuccessor(), link);
    if (isFree && seen.insert(link).second && plan.accepts(*link)) plan.add(*link);
  }
  const std::size_t members = plan.memberCount();
  return members > 0 && plan.isWorthIt(members + plan.neighbourCount()) ? &plan.tie() : nullptr;
}

std::vector<YcBundleNode*> formBundles(YcChartStructure& net, std::span<YcProjectNode* const> nodes,
                                       LinkEnd shared, const YcStructure* clusters) {
  BundleSearch search(net, nodes, shared, clusters);
  std::vector<YcBundleNode*> bundles;
  // One node can be the centre of several bundles, so it is asked again until nothing more can be
  // tied around it.
  for (const YcProjectNode* node : nodes) {
    while (YcBundleNode* const bundle = search.tieAround(*node)) bundles.push_back(bundle);
  }
  return bundles;
}

std::vector<int32_t> dissolveBundles(YcChartStructure& net, std::span<YcProjectNode* const> nodes) {
  const NodesOfRun run(nodes.begin(), nodes.end());
  std::vector<int32_t> gone;
  for (YcBundleNode* bundle : net.getBundleNodes()) {
    const LinkList links = net.graph().links(*bundle);
    const auto staysInRun = [&](const YcProjectLink* link) {
      return run.contains(link->getPredecessor() == bundle ? link->getSuccessor()
                                                           : link->getPredecessor());
    };
    // A single outer node beyond the run keeps the whole bundle, while a bundle without links is
    // dissolved.
    if (!std::ranges::all_of(links, staysInRun)) continue;
    // The handles are read before the deletion, as bundle and links may be gone after it.
    gone.push_back(bundle->getHandle());
    for (const YcProjectLink* link : links) gone.push_back(link->getHandle());
    net.deleteBundleNode(*bundle);
  }
  return gone;
}

YcProjectLink* createGeneratedLink(YcStructure& structure, YcProjectNode& from, YcProjectNode& to,
                                   YcChart& chart) {
  if (&from == &to || !(from.isCollapsedIn(chart) || to.isCollapsedIn(chart))) return nullptr;
  KlSet& generated = structure.getProject()->getGeneratedLinks();
  for (const YcProjectLink* link : structure.graph().linksBetween(from, to)) {
    if (generated.contains(link)) return nullptr;
  }
  const auto link = make<YcProjectLink>(structure.getSystem());
  enter(structure, *link);
  YcProjectSystem::of(structure.getSystem()).getDefaultLink().copyAttributesTo(*link);
  setLinkEnd(*link, LinkEnd::start, &from);
  setLinkEnd(*link, LinkEnd::end, &to);
  // Being in this set is what makes a later call for the same two nodes answer null.
  generated.add(link.get());
  return link.get();
}

}  // namespace engine

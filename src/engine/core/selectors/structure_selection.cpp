// Selections that follow the links of a structure.

#include <algorithm>
#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/core/data/collections.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/selectors/selection.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"

namespace engine {
namespace {

// The nodes from which a walk starts. Where they were given as a set, its members are no
// neighbours, and links between them cross no border.
struct StartNodes {
  NodeList nodes;
  // Empty when a single node was named. Then no neighbour counts as a member, so each link of the
  // node passes as a border link.
  std::unordered_set<const YcProjectNode*> set;
};

// The dispatcher yields the nodes that the handle stands for. Only when the handle names a group
// do they also go into the set, since just then is there an inside and an outside to tell apart.
StartNodes startNodesNamedBy(KlSystem& system, Handle handle) {
  StartNodes starts;
  for (YcProjectNode& node : YcDispatcher<YcProjectNode>(system, handle)) {
    starts.nodes.push_back(&node);
  }
  const KlObject* const named = objectOf(system, handle);
  if (named && isGroup(*named)) starts.set.insert(starts.nodes.begin(), starts.nodes.end());
  return starts;
}

// Which neighbours a criterion asks for.
struct Neighbourhood {
  enum What { nodes, borderLinks, innerLinks };
  What what;
  LinkDirection direction;
};

// Covers the criteria that reach one link far. The words for trees and for nets meet here: parent
// is the same as predecessors, children the same as successors, and parentLink the same as
// incomingLinks. Criteria that walk further give nullopt and are left to walkFrom.
std::optional<Neighbourhood> neighbourhoodOf(Criterion criterion) {
  using enum LinkDirection;
  switch (criterion) {
    case Criterion::incomingLinks:
    case Criterion::parentLink:
      return {{Neighbourhood::borderLinks, incoming}};
    case Criterion::outgoingLinks:
      return {{Neighbourhood::borderLinks, outgoing}};
    case Criterion::borderLinks:
      return {{Neighbourhood::borderLinks, both}};
    case Criterion::innerLinks:
      // Both ends of an inner link are start nodes, so looking at outgoing links alone already
      // meets each one, from the node where it starts.
      return {{Neighbourhood::innerLinks, outgoing}};
    case Criterion::predecessors:
    case Criterion::parent:
      return {{Neighbourhood::nodes, incoming}};
    case Criterion::successors:
    case Criterion::children:
      return {{Neighbourhood::nodes, outgoing}};
    case Criterion::neighbours:
      return {{Neighbourhood::nodes, both}};
    default:
      return std::nullopt;
  }
}

// The links of a bundle node are known only to its chart.
NodeGraph graphAround(const YcProjectNode& node, const YcStructure& structure) {
  const auto* const bundle = dynamic_cast<const YcBundleNode*>(&node);
  const YcChartStructure* const own = bundle ? chartStructureOf(*bundle) : nullptr;
  // The chart's graph is used only if it was made for the structure that is asked about. Otherwise
  // the walk would mix in links of another structure.
  return own && &own->getStructure() == &structure ? own->graph() : structure.graph();
}

void addNeighbourhood(Selection& selection, const YcStructure& structure, const StartNodes& starts,
                      Neighbourhood wanted) {
  const auto visit = [&](YcProjectLink& link, YcProjectNode* neighbour) {
    // A neighbour in the set makes the link an inner one. With the set {A, B} and the links A to B
    // and B to C, innerLinks takes the first and skips the second. borderLinks does the reverse,
    // and successors gives C alone, since B is a member.
    if (starts.set.contains(neighbour) != (wanted.what == Neighbourhood::innerLinks)) return;
    wanted.what == Neighbourhood::nodes ? selection.add(neighbour) : selection.add(&link);
  };
  for (const YcProjectNode* node : starts.nodes) {
    const NodeGraph graph = graphAround(*node, structure);
    // For each start node the outgoing links come before the incoming ones, which fixes the order
    // of the result. The far end of an outgoing link is its end, that of an incoming link its
    // start. A neighbour reached from several start nodes is listed once, at its first place.
    for (const LinkEnd far : {LinkEnd::end, LinkEnd::start}) {
      const auto way = far == LinkEnd::end ? LinkDirection::outgoing : LinkDirection::incoming;
      if (wanted.direction != way && wanted.direction != LinkDirection::both) continue;
      for (YcProjectLink* link : graph.links(*node, way)) visit(*link, link->getEnd(far));
    }
  }
}

// Leaves out the start node, whichever walk is used. walkFrom adds it beforehand when a subtree is
// wanted, so the two criteria differ in that node alone.
void addDescendants(Selection& selection, const YcStructure& structure, YcProjectNode& node) {
  const NodeGraph graph = structure.graph();
  selection.addThose(structure.isTree() ? subtreeOf(graph, node) : descendantsOf(graph, node),
                     [&](const YcProjectNode& other) { return &other != &node; });
}

// Unlike in addDescendants, the start node isn't filtered out. If the walk returns it and it is an
// end itself, it counts as its own leaf.
void addLeaves(Selection& selection, const YcStructure& structure, YcProjectNode& node) {
  const NodeGraph graph = structure.graph();
  selection.addThose(structure.isTree() ? subtreeOf(graph, node) : descendantsOf(graph, node),
                     [&](const YcProjectNode& other) { return graph.isEnd(other); });
}

void addVisible(Selection& selection, const YcStructure& structure, const NodeList& starts) {
  const auto* const chart = tryFind<YcChart>(selection.system(), selection.rule.chart);
  // What is visible depends on what a chart has collapsed, so these criteria can't be answered
  // until the rule names a chart.
  if (!chart) refuse(Result::badSelectorSource);
  for (YcProjectNode* node : starts) {
    if (selection.rule.criterion == Criterion::visibleAncestor) {
      // Several start nodes below one collapsed node can have the same visible ancestor. It is
      // listed once, because add drops repeats.
      selection.add(&visibleAncestorOf(structure.graph(), *node, *chart));
    } else {
      selection.addAll(visibleLeavesOf(structure.graph(), *node, *chart));
    }
  }
}

// The criteria that start from nodes.
void walkFrom(Selection& selection, const YcStructure& structure, const StartNodes& starts) {
  // Expects start nodes that already fit the source. An empty list gives an empty result for the
  // criteria that loop over the nodes, but an unknown criterion is refused all the same.
  const Criterion criterion = selection.rule.criterion;
  if (const auto wanted = neighbourhoodOf(criterion)) {
    return addNeighbourhood(selection, structure, starts, *wanted);
  }
  switch (criterion) {
    case Criterion::subtree:
    case Criterion::descendants:
      for (YcProjectNode* node : starts.nodes) {
        if (criterion == Criterion::subtree) selection.add(node);
        addDescendants(selection, structure, *node);
      }
      return;
    // These three mean the same here. A caller that wants endNodes treated differently has to
    // catch it before the walk, as selectAroundNode does.
    case Criterion::leaves:
    case Criterion::endNodes:
    case Criterion::descendantLeaves:
      for (YcProjectNode* node : starts.nodes) addLeaves(selection, structure, *node);
      return;
    case Criterion::startNodes:
    case Criterion::roots:
      for (YcProjectNode* node : starts.nodes)
        selection.addAll(startNodesOf(structure.graph(), node));
      return;
    case Criterion::visibleAncestor:
    case Criterion::visibleLeaves:
      return addVisible(selection, structure, starts.nodes);
    case Criterion::nodesOnPaths:
      // Takes the start nodes together instead of one by one, since the paths run between them.
      return selection.addAll(nodesOnPathsBetween(structure.graph(), starts.nodes));
    default:
      refuse(Result::badCriterion);
  }
}

// All its nodes in the order of the project, or all its links. False for another criterion.
bool addWhole(Selection& selection, const YcProject& project, const YcStructure& structure) {
  // Goes through the project's nodes and asks the graph about each, which is what gives the
  // project's order.
  if (selection.rule.criterion == Criterion::nodes) {
    selection.addThose(project.getNodes(),
                       [&](const YcProjectNode& node) { return structure.graph().contains(node); });
  } else if (selection.rule.criterion == Criterion::links) {
    selection.addThose(structure.getLinks(), [](const YcProjectLink& link) {
      // The exact class is compared, so links of derived classes, such as bundle links, are left
      // out.
      return link.isA() == YcProjectLink::classId;
    });
  } else {
    return false;
  }
  return true;
}

// A repertoire is shared by all sources of a kind. This narrows it to what one source can answer,
// and does so before anything is looked up or walked.
void requireCriterion(const Selection& selection, std::initializer_list<Criterion> known) {
  if (std::ranges::find(known, selection.rule.criterion) == known.end()) {
    refuse(Result::badCriterion);
  }
}

// For the sources of the network and tree kinds, the criterion value names the structure to
// follow. In selectInStructure the structure is the source, and the same value names the start
// nodes.
const YcStructure& structureOr(const Selection& selection, const YcStructure& standard) {
  const YcStructure* const named = selection.criterionObject<YcStructure>();
  return named ? *named : standard;
}

void selectAroundNode(Selection& selection) {
  using enum Criterion;
  requireCriterion(selection, {incomingLinks, outgoingLinks, predecessors, successors, endNodes,
                               descendants, descendantLeaves, visibleAncestor, visibleLeaves});
  const YcStructure& net = structureOr(selection, selection.project.getMainNet());
  auto* const node = findOrNull<YcProjectNode>(selection.system(), selection.rule.sourceValue);
  if (!node) {
    // Without a node, successors gives the nodes at which the net begins, as if they followed on
    // nothing. The other criteria give an empty result and aren't refused.
    if (selection.rule.criterion == successors)
      selection.addAll(startNodesOf(net.graph(), nullptr));
  } else if (selection.rule.criterion == endNodes) {
    // Caught before walkFrom, which would answer endNodes through addLeaves.
    selection.addAll(endNodesOf(net.graph(), node));
  } else if (node->isA() != YcBundleNode::classId) {
    // The empty set marks a single start node, so all its neighbours count. A bundle node doesn't
    // get here and yields nothing.
    walkFrom(selection, net, {{node}, {}});
  }
}

void selectAroundSet(Selection& selection) {
  using enum Criterion;
  // The collection's own project supplies the standard net, which needn't be the net of the
  // selector's project.
  const YcProject* const project = YcProject::of(selection.source<YcUserCltn>());
  if (!project) refuse(Result::badSelectorSource);
  requireCriterion(selection,
                   {incomingLinks, outgoingLinks, borderLinks, innerLinks, predecessors, successors,
                    neighbours, descendants, descendantLeaves, visibleAncestor, visibleLeaves});
  StartNodes members = startNodesNamedBy(selection.system(), selection.rule.sourceValue);
  // Bundle nodes are dropped as starting points only. They stay in the set, so a link between a
  // member and such a node still counts as an inner one.
  std::erase_if(members.nodes, [](auto* node) { return node->isA() == YcBundleNode::classId; });
  walkFrom(selection, structureOr(selection, project->getMainNet()), members);
}

// What a structure yields when no nodes to start from are named.
void selectWithoutStart(Selection& selection, const YcProject& project,
                        const YcStructure& structure) {
  // The main tree hangs from the project's root node, so walks can begin there. Other structures
  // have no such node, and their start or end nodes are asked for with null, meaning the whole
  // structure.
  const bool isMainTree = &structure == &project.getMainTree();
  YcProjectNode& root = project.getRootNode();
  switch (selection.rule.criterion) {
    case Criterion::startNodes:
    case Criterion::roots:
      // The root has no handle and would be passed over by add, so the nodes right below it stand
      // for the roots of the main tree.
      return selection.addAll(isMainTree ? structure.graph().successors(root)
                                         : startNodesOf(structure.graph(), nullptr));
    case Criterion::subtree:
    case Criterion::descendants:
    case Criterion::leaves:
    case Criterion::endNodes:
      // In the main tree these fall through to the walk from the root. In other structures all
      // four give the end nodes.
      if (!isMainTree) return selection.addAll(endNodesOf(structure.graph(), nullptr));
      [[fallthrough]];
    default:
      // Outside the main tree the start list is empty. walkFrom is still called, because it
      // refuses a criterion that it doesn't know.
      walkFrom(selection, structure, {isMainTree ? NodeList{&root} : NodeList(), {}});
  }
}

}  // namespace

void selectInNetwork(Selection& selection) {
  switch (selection.rule.source) {
    case SelectorSource::node:
      return selectAroundNode(selection);
    case SelectorSource::nodeSet:
      return selectAroundSet(selection);
    case SelectorSource::project: {
      const YcProject& project = selection.source<YcProject>();
      // addWhole adds nothing when it returns false, so the refusal below leaves no partial
      // result.
      if (addWhole(selection, project, structureOr(selection, project.getMainNet()))) return;
      refuse(Result::badCriterion);
    }
    default:
      refuse(Result::badSelectorSource);
  }
}

void selectInTree(Selection& selection) {
  const SelectionRule& rule = selection.rule;
  // A rule that was given no criterion yields an empty list and is not refused, whatever its
  // source.
  if (rule.criterion == Criterion::none) return;
  if (rule.criterion == Criterion::nodes) {
    if (rule.source != SelectorSource::project) refuse(Result::badSelectorSource);
    const YcProject& project = selection.source<YcProject>();
    // The result can be ignored, as the criterion is known to be nodes here.
    addWhole(selection, project, structureOr(selection, project.getMainTree()));
    return;
  }
  // Leaves may be asked of a whole project. The other criteria left at this point need a node as
  // source.
  if (rule.source != SelectorSource::node && rule.criterion != Criterion::leaves) {
    refuse(Result::badSelectorSource);
  }
  const YcStructure& tree = structureOr(selection, selection.project.getMainTree());
  // The named structure may be a net, in which words such as parent and subtree don't hold.
  if (!tree.isTree()) refuse(Result::notATree);
  auto* node = findOrNull<YcProjectNode>(selection.system(), rule.sourceValue);
  // With neither a node nor a structure named, the tree is the main tree and the walk starts at
  // its root. The root belongs to that tree, so it can't stand in when another structure was
  // named.
  if (!node && rule.criterionValue == 0) node = &selection.project.getRootNode();
  if (node) {
    walkFrom(selection, tree, {{node}, {}});
  } else if (rule.criterion == Criterion::children) {
    // A named structure without a node is taken as a whole: its start nodes serve as children and
    // its end nodes as leaves. Other criteria yield nothing.
    selection.addAll(startNodesOf(tree.graph(), nullptr));
  } else if (rule.criterion == Criterion::leaves) {
    selection.addAll(endNodesOf(tree.graph(), nullptr));
  }
}

void selectInStructure(Selection& selection) {
  const SelectionRule& rule = selection.rule;
  const YcStructure& structure =
      rule.source == SelectorSource::structure  ? selection.source<YcStructure>()
      : rule.source == SelectorSource::mainTree ? selection.source<YcProject>().getMainTree()
                                                : selection.source<YcProject>().getMainNet();
  const YcProject& project = *structure.getProject();
  // Comes first, so that nodes and links give the whole structure even if a criterion value is
  // set.
  if (addWhole(selection, project, structure)) return;
  if (rule.criterion == Criterion::bundles) {
    // Each chart bundles the structure in its own way, so the bundles are gathered chart by chart.
    // A bundle node is followed by its links, and a link between two bundle nodes is listed once,
    // with the first.
    for (const YcChartStructure* own : structure.getChartStructures()) {
      for (YcBundleNode* bundle : own->getBundleNodes()) {
        selection.add(bundle);
        selection.addAll(own->graph().links(*bundle));
      }
    }
  } else if (rule.criterionValue == 0) {
    selectWithoutStart(selection, project, structure);
  } else {
    // For example, successors with value 12 walks from the nodes that handle 12 stands for.
    walkFrom(selection, structure, startNodesNamedBy(selection.system(), rule.criterionValue));
  }
}

void selectInBundle(Selection& selection) {
  using enum Criterion;
  KlObject& source = selection.source<KlObject>();
  if (const auto* const link = dynamic_cast<YcBundleLink*>(&source)) {
    requireCriterion(selection, {bundleMembers});
    return selection.addAll(link->getMemberLinks());
  }
  auto* const bundle = dynamic_cast<YcBundleNode*>(&source);
  const YcChartStructure* const own = bundle ? chartStructureOf(*bundle) : nullptr;
  // Reached for an object that is no bundle, and also for a bundle node that has no chart
  // structure.
  if (!own) refuse(Result::badCriterion);
  if (selection.rule.criterion != bundleMembers) {
    requireCriterion(selection, {incomingLinks, outgoingLinks, borderLinks, predecessors,
                                 successors, neighbours});
    // The structure passed is that of the bundle's own chart structure. That makes graphAround
    // choose the chart's graph, where the links of the bundle node are found.
    return walkFrom(selection, own->getStructure(), {{bundle}, {}});
  }
  // The members of a bundle node are those of the bundle links around it. Its other links carry
  // none and are skipped.
  for (YcProjectLink* link : own->graph().links(*bundle)) {
    if (auto* const carrier = dynamic_cast<YcBundleLink*>(link)) {
      selection.addAll(carrier->getMemberLinks());
    }
  }
}

}  // namespace engine

/*
 * Answers which neighbours and links a node has in a net, and builds walks on those answers. The
 * NodeGraph methods look up the node's place in the logic structure and turn its objects into
 * project nodes and links; neighbour and link queries for a node that is not there come back empty
 * or null. The free functions below use only these methods and keep their own record of what they
 * have met, which is what stops them on cycles. Lists are returned as copies, so a caller may
 * change the net while going through one.
 */
#include "engine/core/structure/node_graph.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"

namespace engine {
namespace {

using NodeSet = std::unordered_set<const YcProjectNode*>;
using Neighbours = NodeList (NodeGraph::*)(const YcProjectNode&) const;

// A structure from a file may hold anything.
template <class T>
std::vector<T*> those(const std::vector<KlObject*>& objects) {
  std::vector<T*> typed;
  typed.reserve(objects.size());
  for (KlObject* object : objects) {
    // Null objects and those of another class are dropped, so positions in the result need not
    // match those in the input.
    if (T* const member = dynamic_cast<T*>(object)) typed.push_back(member);
  }
  return typed;
}

// Depth first from the node, which comes first; `next` says where the way goes on.
template <class Next>
NodeList walkDepthFirst(YcProjectNode& start, Next next) {
  NodeList reached;
  NodeSet seen;
  for (NodeList open{&start}; !open.empty();) {
    YcProjectNode* const node = open.back();
    open.pop_back();
    // A node can wait in the list several times, once for each way to it. It is marked when taken
    // out, not when put in, which keeps the depth-first order.
    if (!seen.insert(node).second) continue;
    reached.push_back(node);
    const NodeList followers = next(*node);
    // The followers go in backwards because the last one is taken next. With followers B and C the
    // list ends in C, B, so B and all that is newly reached from it come before C.
    open.insert(open.end(), followers.rbegin(), followers.rend());
  }
  return reached;
}

NodeList reachableFrom(const NodeGraph& graph, YcProjectNode& start, Neighbours neighbours) {
  return walkDepthFirst(start, [&](YcProjectNode& node) { return (graph.*neighbours)(node); });
}

int levelOfFirstLink(const NodeGraph& graph, const YcProjectNode& from, const YcProjectNode& to) {
  // Parallel links are judged by the first alone, as in mainPredecessor. No link and a link of
  // level 0 give the same answer.
  const LinkList links = graph.linksBetween(from, to);
  return links.empty() ? 0 : links.front()->level;
}

// Up to two of the origins from which a node is reached: enough to tell whether there is another.
struct Origins {
  // The second is set only after the first and differs from it.
  const YcProjectNode* first = nullptr;
  const YcProjectNode* second = nullptr;

  // True means that the origin was new here, which happens at most twice. Adding A, A, B and C
  // gives true, false, true and false.
  bool add(const YcProjectNode* origin) {
    if (second || first == origin) return false;
    (first ? second : first) = origin;
    return true;
  }
};

std::unordered_map<const YcProjectNode*, Origins> findOrigins(
    const NodeGraph& graph, std::span<YcProjectNode* const> origins, Neighbours neighbours) {
  std::unordered_map<const YcProjectNode*, Origins> found;
  for (YcProjectNode* origin : origins) {
    for (NodeList open{origin}; !open.empty();) {
      const YcProjectNode* const node = open.back();
      open.pop_back();
      // Stopping at a node that takes no more origins loses nothing, because what lies beyond it
      // has been offered the same ones. As a node is passed at most twice, the cost does not grow
      // with the number of origins times the size of the net. An origin counts as reached from
      // itself.
      if (!found[node].add(origin)) continue;
      for (YcProjectNode* next : (graph.*neighbours)(*node)) open.push_back(next);
    }
  }
  return found;
}

// Takes nodes out of `rest` until each has one of its neighbours `ahead` left.
void peel(const NodeGraph& graph, NodeSet& rest, Neighbours ahead, Neighbours behind) {
  std::unordered_map<const YcProjectNode*, std::ptrdiff_t> waitsFor;
  std::vector<const YcProjectNode*> loose;
  for (const YcProjectNode* node : rest) {
    // Counts the neighbours ahead that are still in the set. A node with a loop counts itself, so
    // it never gets to zero and stays.
    waitsFor[node] = std::ranges::count_if(
        (graph.*ahead)(*node), [&](YcProjectNode* next) { return rest.contains(next); });
    if (waitsFor[node] == 0) loose.push_back(node);
  }
  while (!loose.empty()) {
    const YcProjectNode* const node = loose.back();
    loose.pop_back();
    rest.erase(node);
    for (const YcProjectNode* other : (graph.*behind)(*node)) {
      // Neighbour lists name each node once, so one step down matches one counted neighbour. A
      // count reaches zero only once, and so a node is put in the list only once.
      if (rest.contains(other) && --waitsFor[other] == 0) loose.push_back(other);
    }
  }
}

}  // namespace

bool NodeGraph::contains(const YcProjectNode& node) const { return logic_.findNode(&node); }

NodeList NodeGraph::nodes() const {
  std::vector<KlObject*> objects;
  for (const KlLogicNode* node : logic_.allNodes()) objects.push_back(node->getObject());
  return those<YcProjectNode>(objects);
}

NodeList NodeGraph::predecessors(const YcProjectNode& node) const {
  const KlLogicNode* const place = logic_.findNode(&node);
  return place ? those<YcProjectNode>(place->distinctPredecessors()) : NodeList();
}

NodeList NodeGraph::successors(const YcProjectNode& node) const {
  std::vector<KlObject*> objects;
  const KlLogicNode* const place = logic_.findNode(&node);
  // A node that is not in the net has no place, and the loop does not start.
  for (int i = 0; place && i < place->getNumSuc(); ++i) {
    objects.push_back(place->getSuc(i)->getObject());
  }
  return those<YcProjectNode>(objects);
}

LinkList NodeGraph::links(const YcProjectNode& node, LinkDirection direction) const {
  const KlLogicNode* const place = logic_.findNode(&node);
  if (!place) return {};
  LinkList links;
  if (direction != LinkDirection::outgoing) links = those<YcProjectLink>(place->getPreLinkObjs());
  if (direction == LinkDirection::incoming) return links;
  for (int i = 0; i < place->getNumSuc(); ++i) {
    const KlLogicNode& successor = *place->getSuc(i);
    // With both directions, a loop is already among the incoming links, so it is left out here.
    // When only outgoing links are asked for, it is kept.
    if (&successor == place && direction == LinkDirection::both) continue;
    for (YcProjectLink* link : those<YcProjectLink>(logic_.linkObjects(*place, successor)))
      links.push_back(link);
  }
  return links;
}

LinkList NodeGraph::linksBetween(const YcProjectNode& from, const YcProjectNode& to) const {
  const KlLogicNode* const predecessor = logic_.findNode(&from);
  const KlLogicNode* const successor = logic_.findNode(&to);
  if (!predecessor || !successor) return {};
  // Gives all parallel links in this direction; those that lead back are not included.
  return those<YcProjectLink>(logic_.linkObjects(*predecessor, *successor));
}

YcProjectNode* NodeGraph::mainPredecessor(const YcProjectNode& node) const {
  const KlLogicNode* const place = logic_.findNode(&node);
  if (!place) return nullptr;
  // The two lists belong together: link i comes from source i. They are kept unfiltered for that
  // reason, since dropping objects of another class would shift one against the other.
  const std::vector<KlObject*> sources = place->getPreObjs();
  const std::vector<KlObject*> links = place->getPreLinkObjs();
  // The first source is the answer if no project link decides otherwise.
  KlObject* main = sources.empty() ? nullptr : sources.front();
  // Lies below level 0, so that a link of level 0 can still win.
  int highest = -1;
  std::unordered_set<const KlObject*> seen;  // only the first link from each one counts
  for (std::size_t i = 0; i < sources.size(); ++i) {
    const auto* link = dynamic_cast<const YcProjectLink*>(links[i]);
    // The source is marked before its link is judged, so a later link from it never counts. With A
    // at level 1, B at 3, A again at 5 and C at 3, the answer is B: the second A is passed over
    // and C does not exceed 3.
    if (!seen.insert(sources[i]).second || !link || link->level <= highest) continue;
    main = sources[i];
    highest = link->level;
  }
  return dynamic_cast<YcProjectNode*>(main);
}

bool NodeGraph::isStart(const YcProjectNode& node) const { return logic_.getNumPre(&node) == 0; }
bool NodeGraph::isEnd(const YcProjectNode& node) const { return logic_.getNumSuc(&node) == 0; }

NodeList subtreeOf(const NodeGraph& graph, YcProjectNode& node) {
  return reachableFrom(graph, node, &NodeGraph::successors);
}

NodeList descendantsOf(const NodeGraph& graph, YcProjectNode& node) {
  NodeList reached{&node};
  NodeSet seen{&node};
  // The result is also the queue. It is walked by index because adding to it can move its
  // elements.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    for (YcProjectNode* successor : graph.successors(*reached[i])) {
      if (seen.contains(successor)) continue;
      const YcProjectNode* const main = graph.mainPredecessor(*successor);
      // If C follows A with level 0 and B with level 2, B is its main predecessor and C is not
      // taken from A. It comes in when B is reached, and stays out if B never is.
      if (main && main != reached[i] && levelOfFirstLink(graph, *main, *successor) > 0) continue;
      seen.insert(successor);
      reached.push_back(successor);
    }
  }
  // The start was needed only to begin. It has been marked as seen from the outset, so a cycle
  // cannot bring it back.
  reached.erase(reached.begin());
  return reached;
}

// A node whose ways back all run into cycles has no start node, and the list is empty.
NodeList startNodesOf(const NodeGraph& graph, YcProjectNode* node) {
  NodeList nodes = node ? reachableFrom(graph, *node, &NodeGraph::predecessors) : graph.nodes();
  std::erase_if(nodes, [&](const YcProjectNode* other) { return !graph.isStart(*other); });
  return nodes;
}

NodeList endNodesOf(const NodeGraph& graph, YcProjectNode* node) {
  NodeList nodes = node ? subtreeOf(graph, *node) : graph.nodes();
  std::erase_if(nodes, [&](const YcProjectNode* other) { return !graph.isEnd(*other); });
  return nodes;
}

NodeList nodesOnPathsBetween(const NodeGraph& graph, std::span<YcProjectNode* const> nodes) {
  // Walking forwards from the given nodes tells which of them lie before a node; walking backwards
  // tells which lie after it.
  auto before = findOrigins(graph, nodes, &NodeGraph::successors);
  auto after = findOrigins(graph, nodes, &NodeGraph::predecessors);
  NodeList between = graph.nodes();
  std::erase_if(between, [&](const YcProjectNode* node) {
    // A node that no walk has reached gets an empty entry here.
    const Origins from = before[node];
    const Origins to = after[node];
    // A node stays if two different given nodes can be its two sides. With A and C given in A-B-C
    // and a branch B-D, B has A before and C after it and stays, while D has none after it and
    // goes. A given node linked to no other has only itself on both sides and goes too.
    return !from.first || !to.first || (from.first == to.first && !from.second && !to.second);
  });
  return between;
}

LinkList cycleLinksOf(const NodeGraph& graph) {
  const NodeList nodes = graph.nodes();
  NodeSet rest(nodes.begin(), nodes.end());
  // The first pass takes away what leads to no cycle, the second what comes from none. In A-B-C-B
  // with a branch C-D, the first removes D and the second A, which leaves B and C.
  peel(graph, rest, &NodeGraph::successors, &NodeGraph::predecessors);
  peel(graph, rest, &NodeGraph::predecessors, &NodeGraph::successors);

  LinkList links;
  // Goes through the nodes of the net rather than the set, whose order is not defined, so that the
  // links come in the order of the nodes.
  for (const YcProjectNode* node : nodes) {
    if (!rest.contains(node)) continue;
    for (YcProjectLink* link : graph.links(*node, LinkDirection::outgoing)) {
      if (rest.contains(link->getSuccessor())) links.push_back(link);
    }
  }
  return links;
}

YcProjectNode& visibleAncestorOf(const NodeGraph& graph, YcProjectNode& node,
                                 const YcChart& chart) {
  YcProjectNode* visible = &node;
  NodeSet seen{&node};
  // Climbs along main predecessors to the top and does not stop at the first collapsed node, since
  // a higher one hides that as well. With R above M above the node and both collapsed, R is
  // returned. A node met twice ends the climb.
  for (YcProjectNode* above = graph.mainPredecessor(node); above && seen.insert(above).second;
       above = graph.mainPredecessor(*above)) {
    if (above->isCollapsedIn(chart)) visible = above;
  }
  return *visible;
}

NodeList visibleLeavesOf(const NodeGraph& graph, YcProjectNode& node, const YcChart& chart) {
  const auto isLeaf = [&](const YcProjectNode& other) {
    // The start is never a leaf, even when it is collapsed or has no successors; so what lies
    // below it is still walked, and it is dropped from the result.
    return &other != &node && (graph.isEnd(other) || other.isCollapsedIn(chart));
  };
  NodeList shown = walkDepthFirst(node, [&](const YcProjectNode& parent) {
    NodeList children = isLeaf(parent) ? NodeList() : graph.successors(parent);
    // A child is followed only from its main predecessor, so a node with several predecessors
    // appears under that one alone.
    std::erase_if(children, [&](auto* child) { return graph.mainPredecessor(*child) != &parent; });
    return children;
  });
  // The walk also gathers the nodes in between, which are taken out here.
  std::erase_if(shown, [&](const YcProjectNode* other) { return !isLeaf(*other); });
  return shown;
}

}  // namespace engine

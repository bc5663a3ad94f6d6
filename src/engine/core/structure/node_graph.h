#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/geometry.h"
#include "foundation/logic/structure.h"

namespace engine {

class YcChart;
class YcProjectLink;
class YcProjectNode;

using NodeList = std::vector<YcProjectNode*>;
using LinkList = std::vector<YcProjectLink*>;

// Which links of a node are meant.
enum class LinkDirection : uint8_t { both, outgoing, incoming };

// A view of a logic structure whose objects are project nodes and project links. It moves no
// cursor, so walks may be nested. What it answers is not held.
class NodeGraph {
 public:
  explicit NodeGraph(const KlLogicStructure& logic) : logic_(logic) {}

  bool contains(const YcProjectNode& node) const;
  NodeList nodes() const;  // in the order in which they came
  // Each neighbour once.
  NodeList predecessors(const YcProjectNode& node) const;
  NodeList successors(const YcProjectNode& node) const;
  // The incoming ones first, then successor by successor. A loop is listed once.
  LinkList links(const YcProjectNode& node, LinkDirection direction = LinkDirection::both) const;
  LinkList linksBetween(const YcProjectNode& from, const YcProjectNode& to) const;
  // The first of those predecessors whose link has the highest level; null without one.
  YcProjectNode* mainPredecessor(const YcProjectNode& node) const;
  bool isStart(const YcProjectNode& node) const;  // it has no predecessor
  bool isEnd(const YcProjectNode& node) const;    // it has no successor

 private:
  const KlLogicStructure& logic_;
};

// Walks. All of them end on cycles, and none is recursive.

// The node and all that follows it, each once, depth first.
NodeList subtreeOf(const NodeGraph& graph, YcProjectNode& node);
// What follows the node, breadth first. A node whose main predecessor's link has a level is reached
// from there only.
NodeList descendantsOf(const NodeGraph& graph, YcProjectNode& node);
// The nodes without predecessors from which a way leads to the node, or those without successors
// to which one leads from it; that may be the node itself. For null: all such nodes.
NodeList startNodesOf(const NodeGraph& graph, YcProjectNode* node);
NodeList endNodesOf(const NodeGraph& graph, YcProjectNode* node);
// The nodes that lie on a way from one of these nodes to another one of them, its ends included.
NodeList nodesOnPathsBetween(const NodeGraph& graph, std::span<YcProjectNode* const> nodes);
// The links that lie on cycles, or on the way from one cycle to another. O(nodes + links).
LinkList cycleLinksOf(const NodeGraph& graph);

// What a chart shows in place of the node: its topmost collapsed ancestor, else the node itself.
YcProjectNode& visibleAncestorOf(const NodeGraph& graph, YcProjectNode& node, const YcChart& chart);
// The leaves below the node as a chart shows them: a collapsed node counts as one.
NodeList visibleLeavesOf(const NodeGraph& graph, YcProjectNode& node, const YcChart& chart);

}  // namespace engine

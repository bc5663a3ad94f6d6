// The attributes that a node has in a tree chart.

#include "api/objects/project/items.h"
#include "engine/core/project/group_nodes.h"
#include "engine/netchart/tree/tree_node.h"
#include "vocabulary/node.h"

namespace api {
namespace {

// Runs before a row is used and finds the tree node that it works on. checkChart must come first,
// because the next test already follows call.chart. Rows that need only a chart are not turned
// away here for want of a tree.
int findTreeNodeFor(Call& call, uint32_t needs) {
  const auto& node = static_cast<const YcProjectNode&>(*call.object);
  if (const int result = checkChart(node, call, needs)) return result;
  if (asks(needs, Needs::chartNode) && !call.chart->isTreeChart()) {
    // A set and a get on a chart that is not a tree fail with different results.
    return call.sets ? Result::unknownAttribute : Result::notATree;
  }
  return findChartNodeFor(call, needs);
}

void setExpansion(YcWBSNode& node, Expansion expansion) {
  expansion == Expansion::collapsed ? node.collapse() : node.expand();
}

// The stored type is narrower than the number that callers give.
int setAlignment(YcWBSNode& node, Call& call) {
  // Clamping keeps the sign and direction of large numbers: 40000 becomes 32767, where a plain
  // conversion to 16 bits would give -25536.
  return node.setParentAlignment(ParentAlignment(std::clamp(call.value, INT16_MIN, INT16_MAX)));
}

void setPile(YcWBSNode& node, YcPileNode* pile) {
  // A null pile skips the check and is passed on to the node; a pile foreign to the node's chart
  // is refused before anything changes.
  if (pile && pile->isForeignTo(*node.getChart())) refuse(Result::foreignObject);
  node.setPile(pile);
}

// Its row asks only for a chart, so the tree is checked here. A member that has no node in this
// chart, or that lies in another pile, is left alone and the call still succeeds.
int bringToPileTop(YcPileNode& pile, YcProjectNode& member, Call& call) {
  if (!call.chart->isTreeChart()) return Result::unknownChartKind;
  YcWBSNode* const node = treeNodeOf(&member, *call.chart);
  if (node && node->getPile() == &pile) node->bringToPileTop();
  return Result::ok;
}

constexpr Needs kOfTreeNode = Needs::chartNode | Needs::noLegend;
// Setters use this stricter form, which shuts out templates, while getters use kOfTreeNode and can
// read from a template as well.
constexpr Needs kOfNodeInTree = kOfTreeNode | Needs::noTemplate;

constexpr AttributeRows kTreeNodeRows = attributes({
    sets<setAlignment>(ChartNodeAttr::parentAlignment).on(kOfNodeInTree),
    gets<&YcWBSNode::getParentAlignment>(ChartNodeAttr::parentAlignment).on(kOfTreeNode),
    sets<&YcWBSNode::setSubtreeArrangement>(ChartNodeAttr::arrangement)
        .oneOf<TreeArrangement::horizontal, TreeArrangement::vertical>()
        .on(kOfNodeInTree),
    gets<&YcWBSNode::getArrangement>(ChartNodeAttr::arrangement).on(kOfTreeNode),
    sets<setExpansion>(ChartNodeAttr::expansion)
        .oneOf<Expansion::expanded, Expansion::collapsed>()
        .on(kOfNodeInTree),
    sets<&YcWBSNode::changeRowOffset>(ChartNodeAttr::changeRowOffset).on(kOfNodeInTree),
    gets<&YcWBSNode::getRowOffset>(ChartNodeAttr::rowOffset).on(kOfTreeNode),
    gets<&YcWBSNode::getNodeType>(ChartNodeAttr::treeNodeType).on(kOfTreeNode),
    gets<&YcWBSNode::parentLevelKind>(ChartNodeAttr::parentLevel).on(kOfTreeNode),
    sets<setPile>(ChartNodeAttr::pile).on(kOfNodeInTree),
    gets<&YcWBSNode::getPile>(ChartNodeAttr::pile).on(kOfTreeNode),
    sets<bringToPileTop>(ChartNodeAttr::bringToPileTop).on(Needs::chart),
});

}  // namespace

// Attributes without a row here are left to kBarNodeAttributes.
constexpr Attributes kTreeNodeAttributes{
    .rows = kTreeNodeRows,
    .base = &kBarNodeAttributes,
    .before = findTreeNodeFor,
};

}  // namespace api

#pragma once

#include <cstdint>

#include "engine/graph/chart_node.h"
#include "vocabulary/tree.h"

namespace engine {

class YcPileNode;
class YcProjectNode;
class YcWBSChart;

// What a node of the project is in a tree chart: a cell, and the wishes for its place there. After
// each change of those the chart asks for a new layout.
class YcWBSNode : public YcStructNode {
  KL_CLASS(36, 36, YcStructNode::classId, chartNodeKind, KlFreeObject::classId)

 public:
  YcWBSNode();  // to be loaded
  YcWBSNode(YcWBSChart& chart, YcProjectNode& node);
  ~YcWBSNode() noexcept override;

  YcWBSChart& getTreeChart() const;
  // Relatives in the project's tree; null, and false, for those that have no node in this chart.
  YcWBSNode* getParentNode() const;
  bool hasChildNodes() const;

  // Result::outOfRange for another value than the two. Result::badInsertMode for a vertical
  // subtree that would hold a left child.
  TreeArrangement getArrangement() const { return arrangement_; }
  void setSubtreeArrangement(TreeArrangement arrangement);
  bool isVertical() const;       // by its own arrangement or that of an ancestor
  bool isDrawnVertical() const;  // the same in constant time, while it is placed

  // Result::notSupported for numbers from 0 on and for −4, Result::outOfRange for those below.
  ParentAlignment getParentAlignment() const { return alignment_; }
  int setParentAlignment(ParentAlignment alignment);

  // More rows between it and its parent; in a list, columns. Result::badRowOffset when it would
  // become negative, and for a placed node without a parent, which keeps the offset all the same.
  int getRowOffset() const { return rowOffset_; }
  int changeRowOffset(int delta);

  ParentLevel parentLevelKind = ParentLevel::none;  // set as it enters the project's tree

  // False when it is so already.
  bool collapse() { return setCollapsed(true); }
  bool expand() { return setCollapsed(false); }
  bool isCollapsed() const { return hasStructureFlag(); }

  TreeNodeType getNodeType() const;
  HotRegion identifyHotRegion(PointWd point) const override;

  // Piles. Result::notSiblings, and no change, for one whose top has another parent or chart.
  YcPileNode* getPile() const { return pile_.get(); }
  void setPile(YcPileNode* pile);
  void leavePile();  // without a new layout
  bool isHiddenInPile() const;
  void bringToPileTop();
  // The member so many places behind this one, or before it, round and round the siblings.
  YcWBSNode& getPileNeighbour(int steps);

  // On the top of a pile, its own format is the one that the pile's follows.
  YcFormat* getOwnFormat() const;
  void setFormat(YcFormat* format, bool passing = false) override;

  // The target's row offset grows by this one's.
  void copyAttributesTo(YcStructNode& target, const CopyMap* copies) const override;
  void fields(Fields& fields) override;

 private:
  bool setCollapsed(bool collapsed);
  bool isPileTop() const;
  void showChange();

  Ref<YcPileNode> pile_;
  int16_t rowOffset_ = 0;
  ParentAlignment alignment_ = ParentAlignment::center;
  TreeArrangement arrangement_ = TreeArrangement::horizontal;
};

// Null for null, and for a node that has none in that chart.
YcWBSNode* treeNodeOf(const KlObject* projectNode, const YcChart& chart);

}  // namespace engine

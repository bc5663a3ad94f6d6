/*
 * Gives a tree chart's node its relatives, its wishes for a place, its hot regions and its pile.
 * Relatives are looked up, not stored: from the chart node to its project node, on to the place in
 * the project's tree, and back through treeNodeOf to a node of the same chart. Setters check a
 * value before they store it and ask for a layout. Members of a pile share one YcPileNode, whose
 * top node stands for its format.
 */
#include "engine/netchart/tree/tree_node.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/command_system.h"
#include "engine/core/copy_map.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/bands/band.h"
#include "foundation/core/fields.h"
#include "foundation/logic/tree.h"

namespace engine {
namespace {

// Null for the default node, and for one that is not in the tree.
const KlTreeNode* placeInTreeOf(const YcStructNode& node) {
  const YcProjectNode* const owner = projectNodeOf(node);
  const YcProject* const project = owner ? owner->getProject() : nullptr;
  return project ? static_cast<KlTreeNode*>(project->getTree().findNode(owner)) : nullptr;
}

const KlTreeNode* placeOfParent(const YcStructNode& node) {
  const KlTreeNode* const place = placeInTreeOf(node);
  return place ? place->getParent() : nullptr;
}

bool holdsLeftChild(const YcWBSNode& top) {
  // This test comes first because the lines below dereference the owner and its project.
  if (!placeInTreeOf(top)) return false;
  YcProjectNode& owner = *projectNodeOf(top);
  const NodeList subtree = subtreeOf(owner.getProject()->getMainTree().graph(), owner);
  return std::ranges::any_of(subtree, [&](const YcProjectNode* member) {
    const YcWBSNode* const node = treeNodeOf(member, *top.getChart());
    return node && node->parentLevelKind == ParentLevel::left;
  });
}

}  // namespace

// The class id must match exactly, which makes the static_cast valid; a chart node of another
// class gives null.
YcWBSNode* treeNodeOf(const KlObject* projectNode, const YcChart& chart) {
  const auto* const node = dynamic_cast<const YcProjectNode*>(projectNode);
  YcStructNode* const shown = node ? node->findChartNode(chart) : nullptr;
  return shown && shown->isA() == YcWBSNode::classId ? static_cast<YcWBSNode*>(shown) : nullptr;
}

YcWBSNode::YcWBSNode() = default;

YcWBSNode::YcWBSNode(YcWBSChart& chart, YcProjectNode& node) : YcStructNode(&chart) {
  const auto cell = make<YcCell>(chart.getSystem());
  cell->setOwner(&node);
  setCompoundObject(cell.get());
}

YcWBSNode::~YcWBSNode() noexcept = default;

YcWBSChart& YcWBSNode::getTreeChart() const { return static_cast<YcWBSChart&>(*chart_); }

// Relatives

YcWBSNode* YcWBSNode::getParentNode() const {
  const KlTreeNode* const parent = placeOfParent(*this);
  return parent ? treeNodeOf(parent->getObject(), *chart_) : nullptr;
}

bool YcWBSNode::hasChildNodes() const {
  const KlTreeNode* const place = placeInTreeOf(*this);
  for (int index = 0; place && index < place->getNumSuc(); ++index) {
    if (treeNodeOf(place->getSuc(index)->getObject(), *chart_)) return true;
  }
  return false;
}

// Its place

void YcWBSNode::showChange() {
  if (isShown()) getTreeChart().requestLayout();
}

void YcWBSNode::setSubtreeArrangement(TreeArrangement arrangement) {
  if (arrangement == arrangement_) return;
  if (arrangement != TreeArrangement::horizontal && arrangement != TreeArrangement::vertical) {
    fail(Result::outOfRange, this, "YcWBSNode::setArrangement");
  }
  if (arrangement == TreeArrangement::vertical && holdsLeftChild(*this)) {
    fail(Result::badInsertMode, this, "ParentLevel-LeftChild not allowed in vertical subtree");
  }
  arrangement_ = arrangement;
  showChange();
}

// Climbs until a vertical node is found or the chart has no parent node: a horizontal node under a
// horizontal one under a vertical one gives true after two steps.
bool YcWBSNode::isVertical() const {
  const YcWBSNode* node = this;
  while (node && node->arrangement_ != TreeArrangement::vertical) node = node->getParentNode();
  return node != nullptr;
}

bool YcWBSNode::isDrawnVertical() const {
  return arrangement_ == TreeArrangement::vertical ||
         (getColumn() && getColumn()->isVerticalAligned());
}

// Takes −3 up to center: −5 gives outOfRange, −4 notSupported. Setting the value that it has
// already succeeds without a new layout.
int YcWBSNode::setParentAlignment(ParentAlignment alignment) {
  constexpr ParentAlignment givenUp{-4};
  if (alignment < givenUp) return Result::outOfRange;
  if (alignment == givenUp || alignment > ParentAlignment::center) return Result::notSupported;
  if (std::exchange(alignment_, alignment) != alignment) showChange();
  return Result::ok;
}

int YcWBSNode::changeRowOffset(int delta) {
  // Summed in 64 bits, so that no delta can overflow. An offset of 3 with a delta of −5 gives −2,
  // which is refused, and 3 stays.
  const int64_t offset = int64_t{rowOffset_} + delta;
  if (delta == 0) return Result::ok;
  if (offset < 0 || offset > INT16_MAX) return Result::badRowOffset;
  rowOffset_ = static_cast<int16_t>(offset);
  // A child just asks for a layout. Without a parent in this chart the waiting trees are laid out
  // at once, since the result depends on whether the node is placed afterwards.
  if (getParentNode()) return showChange(), Result::ok;
  layOutWaitingTrees(YcCmdSystem::of(getSystem()));
  return isPlaced() ? Result::badRowOffset : Result::ok;
}

bool YcWBSNode::setCollapsed(bool collapsed) {
  if (collapsed == isCollapsed()) return false;
  collapsed ? setStructureFlag() : clearStructureFlag();
  showChange();
  return true;
}

// Hot regions

TreeNodeType YcWBSNode::getNodeType() const {
  using enum TreeNodeType;
  // The parent decides first: under a vertical one the node is listed, whatever its own
  // arrangement. Further down, isVertical can be true only through the node's own arrangement.
  const YcWBSNode* const above = getParentNode();
  if (above && above->isVertical()) {
    return isCollapsed() ? listedCollapsed : hasChildNodes() ? listedParent : listedLeaf;
  }
  if (isCollapsed()) return collapsed;
  if (isVertical()) return hasChildNodes() ? verticalParent : verticalLeaf;
  return hasChildNodes() ? parent : leaf;
}

HotRegion YcWBSNode::identifyHotRegion(PointWd point) const {
  const RectWd box = getBoundingBox();
  if (!contains(widened(box, -1), point)) return HotRegion::none;
  const YcActivationSchema& schema =
      YcProjectSystem::of(getSystem()).getActivationSchema(static_cast<int>(getNodeType()));
  const auto code = getFormat()->getHotRegionCode(schema, {point.x - box.x1, point.y - box.y1});
  return static_cast<HotRegion>(code.value_or(0));
}

// Piles

bool YcWBSNode::isPileTop() const { return pile_ && pile_->getTopNode() == this; }
bool YcWBSNode::isHiddenInPile() const { return pile_ && pile_->getTopNode() && !isPileTop(); }

void YcWBSNode::setPile(YcPileNode* pile) {
  if (pile_ == pile) return;
  const YcStructNode* const top = pile ? pile->getTopNode() : nullptr;
  // Checked before leavePile, so that a refused node stays in its old pile. A pile without a top
  // has nothing to compare with.
  if (top && (top->getChart() != chart_ || placeOfParent(*top) != placeOfParent(*this))) {
    refuse(Result::notSiblings);
  }
  leavePile();
  pile_ = pile;
  if (pile) pile->addNode(*this);
  getTreeChart().requestLayout();
}

void YcWBSNode::leavePile() {
  if (!pile_) return;
  const Ref<YcWBSNode> self = this;
  // Found before pile_ is cleared, because getPileNeighbour knows the members by it. removeNode
  // gets null when the node is not the top, and also when the top is the pile's only member.
  YcWBSNode* const next = isPileTop() ? &getPileNeighbour(1) : this;
  std::exchange(pile_, nullptr)->removeNode(*this, next == this ? nullptr : next);
}

void YcWBSNode::bringToPileTop() {
  if (!pile_ || isPileTop()) return;
  pile_->setTopNode(this);
  getTreeChart().requestLayout();
}

YcWBSNode& YcWBSNode::getPileNeighbour(int steps) {
  const KlTreeNode* const parent = pile_ ? placeOfParent(*this) : nullptr;
  if (!parent) return *this;
  std::vector<YcWBSNode*> members;
  for (int index = 0; index < parent->getNumSuc(); ++index) {
    YcWBSNode* const sibling = treeNodeOf(parent->getSuc(index)->getObject(), *chart_);
    if (sibling && sibling->pile_ == pile_) members.push_back(sibling);
  }
  const auto own = std::ranges::find(members, this) - members.begin();
  const auto count = std::ssize(members);
  // The added count keeps the index from going negative, as % takes the sign of steps: with 3
  // members, own place 0 and steps −4, 0 − 1 + 3 = 2 picks the last.
  return *members[(own + steps % count + count) % count];
}

YcFormat* YcWBSNode::getOwnFormat() const {
  YcFormat* const own = isPileTop() ? pile_->getBaseFormat() : currentFormat();
  return own ? own->getSharedFormat() : nullptr;
}

void YcWBSNode::setFormat(YcFormat* format, bool passing) {
  // A passing format goes to the node itself even on the top of a pile, and the pile's base format
  // stays.
  isPileTop() && !passing ? pile_->setBaseFormat(format) : YcStructNode::setFormat(format, passing);
}

// Copies and files

void YcWBSNode::copyAttributesTo(YcStructNode& target, const CopyMap* copies) const {
  if (&target == this) return;
  YcStructNode::copyAttributesTo(target, copies);
  // The pile keeps the top's own format, so it is handed over separately. A target in another
  // chart gets its copy from the map, or null without a map.
  if (isPileTop()) {
    YcFormat* const own = getOwnFormat();
    target.setFormat(target.getChart() == chart_ ? own : copies ? copies->copyOf(own) : nullptr);
  }
  auto* const other = dynamic_cast<YcWBSNode*>(&target);
  if (!other) return;
  // Added as int and capped: 20000 on top of 20000 gives 32767, where int16_t would wrap to a
  // negative number.
  other->rowOffset_ = static_cast<int16_t>(std::min(other->rowOffset_ + rowOffset_, INT16_MAX));
  other->alignment_ = alignment_;
  other->arrangement_ = arrangement_;
  other->parentLevelKind = parentLevelKind;
  other->showChange();
}

void YcWBSNode::fields(Fields& f) {
  YcStructNode::fields(f);
  bool vertical = !f.loading() && isDrawnVertical();  // it follows from the rest
  // Loading and storing run through the same calls, so their order is the order in the file. What
  // is loaded into vertical is dropped.
  f.i16(rowOffset_).i16(alignment_).i8(arrangement_);
  f.since(31, 10, 1992).i32(vertical);
  f.since(13, 5, 1994).i8(parentLevelKind);
  f.since(13, 8, 1996).ref(pile_);
  if (!f.loading()) return;
  const YcAreaObject* const cell = getCompoundObject();
  // Other methods rely on this: getTreeChart casts chart_ without a check, and changeRowOffset
  // starts from an offset that is not negative.
  if (rowOffset_ < 0 || !dynamic_cast<YcWBSChart*>(chart_) || !cell ||
      cell->isA() != YcCell::classId) {
    f.archive().corrupted();
  }
}

}  // namespace engine

/*
 * Works out what a group contains and shows from its own flags, the options of its level and the
 * state of the groups above it. Nothing derived is stored here, so an answer holds only until the
 * tree changes. Questions about what lies above climb through getParent(), those about contents
 * use the totals of the entry list or walk down the shown entries. The raster rows build on
 * getDiagramRow(), and each of them passes kNoRow on.
 */
#include "app/grouping/group.h"

#include "app/data/record.h"
#include "app/grouping/display/summary_bar.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/grouped_chart.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_record.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Starts above the group, so a group is never its own ancestor. The way up includes the root and
// follows where entries are shown.
template <class Test>
bool anyAncestor(const RyBarGroup& group, Test test) {
  for (const RyBarGroup* above = group.getParent(); above; above = above->getParent()) {
    if (test(*above)) return true;
  }
  return false;
}

}  // namespace

Text getOutlineKey(const GroupTree& tree, const RyLogicNode& parent) {
  const bool hasCode =
      tree.project().getParameterData().getStructureType() == StructureType::hierarchy;
  return hasCode ? parent.readEntry(tree.handler().getHierarchyBy()).value_or(Text())
                 : parent.getRecord()->getIDString();
}

// The summary bar keeps a reference to this group, which must therefore stay at its address. Until
// the tree sets level and entry, the new group answers as a root.
RyBarGroup::RyBarGroup(GroupTree& tree, RyLogicNode* node, Text code, GroupFlags flags,
                       std::unique_ptr<GroupRecord> ownRecord)
    : tree_(tree),
      ownRecord_(std::move(ownRecord)),
      node_(node),
      summaryBar_(std::make_unique<RyBarGroupSummaryBar>(*this)),
      code_(std::move(code)),
      flags_(flags) {}

// Stands here because the unique pointers need the complete types of the record and the summary
// bar, which the header only declares.
RyBarGroup::~RyBarGroup() = default;

GfNode* RyBarGroup::getSummaryNode() const { return summaryBar_->getNode(); }

Text RyBarGroup::getCode() const {
  if (!tree_.isHierarchy() || isRoot()) return code_;
  // Read from the node at each call, so that a changed structure code is seen at once; code_
  // serves grouping by levels.
  return node_->readEntry(tree_.handler().getHierarchyBy()).value_or(Text());
}

Text RyBarGroup::getGroupKey() const {
  if (tree_.isHierarchy() && !isRoot()) return getOutlineKey(tree_, *node_);
  Text key = getCode();
  // Puts each code in front on the way up: C becomes B|C and then A|B|C. The root adds nothing.
  for (const RyBarGroup* above = getParent(); above && !above->isRoot();
       above = above->getParent()) {
    key = above->code_ + u'|' + key;
  }
  return key;
}

RyBarGroupLevelInfo* RyBarGroup::getInfo() const {
  return isRoot() ? nullptr : tree_.levelInfo(level_);
}

bool RyBarGroup::isDescendantOf(const RyBarGroup& group) const {
  return anyAncestor(*this, [&](const RyBarGroup& above) { return &above == &group; });
}

bool RyBarGroup::isAncestorOf(const RyBarGroup& group) const {
  return !isRoot() && group.isDescendantOf(*this);
}

RyBarGroup* RyBarGroup::getSubgroupAt(int index) const {
  const GroupEntry* const entry = entries_.at(index);
  return entry ? entry->subgroup.get() : nullptr;
}

RyLogicNode* RyBarGroup::getNodeAt(int index) const {
  const GroupEntry* const entry = entries_.at(index);
  return entry && !entry->subgroup ? entry->node : nullptr;
}

RyBarGroup* RyBarGroup::findSubgroup(const Text& code) const {
  // Several subgroups may have the same code. lower_bound() gives the first of them, whereas
  // find() on a multimap may give any.
  const auto first = subgroupsByCode_.lower_bound(code);
  return first != subgroupsByCode_.end() && first->first == code ? first->second : nullptr;
}

int RyBarGroup::getNoOfElements(Depth depth) const {
  // The direct count comes from the totals without a walk; the recursive one visits each shown
  // entry.
  if (depth == Depth::direct) return entries_.totals().shown();
  int count = 0;
  walkShownBelow(*this, [&](GroupEntry&) { ++count; });
  return count;
}

std::vector<RyLogicNode*> RyBarGroup::getNodes(Depth depth) const {
  std::vector<RyLogicNode*> nodes;
  walkShownBelow(*this, [&](GroupEntry& entry) {
    if (!entry.subgroup) nodes.push_back(entry.node);
    // The returned value tells the walk whether to go below the entry.
    return depth == Depth::recursive;
  });
  return nodes;
}

std::vector<RyBarGroup*> RyBarGroup::getSubgroups(Depth depth) const {
  std::vector<RyBarGroup*> groups;
  if (getNoOfSubgroups() == 0) return groups;
  walkShownBelow(*this, [&](GroupEntry& entry) {
    if (!entry.subgroup) return false;
    groups.push_back(entry.subgroup.get());
    // Groups without subgroups are not entered, which spares a walk through their members.
    return depth == Depth::recursive && entry.subgroup->getNoOfSubgroups() > 0;
  });
  return groups;
}

bool RyBarGroup::isEmpty() const {
  bool empty = getNoOfMembers() == 0;
  if (!empty) return false;
  walkShownBelow(*this, [&](GroupEntry& entry) {
    // The walk goes down only from groups without members, so each entry is taken for a subgroup
    // without a test. Once a member is found, nothing deeper is visited.
    empty = empty && entry.subgroup->getNoOfMembers() == 0;
    return empty;
  });
  return empty;
}

bool RyBarGroup::isChildOfCollapsed() const {
  return anyAncestor(*this, [](const RyBarGroup& above) { return above.isCollapsed(); });
}

bool RyBarGroup::isChildOfInvisible() const {
  return anyAncestor(*this, [](const RyBarGroup& above) { return above.isInvisible(); });
}

bool RyBarGroup::isShown() const {
  // The root has no entry and cannot be hidden.
  const bool isHidden = entry_ && entry_->isHidden;
  return !isHidden && !isInvisible() && !isChildOfInvisible() && !isChildOfCollapsed();
}

bool RyBarGroup::areNodesInGroupRow() const {
  if (!areNodesBelow()) return true;
  const RyBarGroupLevelInfo* const info = getInfo();
  // A collapsed group with nodes below shows them in its row only if its level wants that and has
  // no summary bars to stand for them. The root has no level info, hence the test for null.
  return isCollapsed() && info && info->isOn(RyBarGroupLevelInfo::kShowCollapsed) &&
         !info->getSummaryBarsVisible();
}

bool RyBarGroup::showsSummaryBars() const {
  const RyBarGroupLevelInfo* const info = getInfo();
  return info && info->getSummaryBarsVisible();
}

bool RyBarGroup::isSummaryBarShown() const {
  if (!showsSummaryBars()) return false;
  // Overlaid members in the group's row take the place of the bar. Only a group of a level whose
  // node stands for a related record shows it all the same.
  return areNodesBelow() || !areNodesOverlaid() || (!tree_.isHierarchy() && !ownsGroupNode());
}

bool RyBarGroup::isGroupNodeShownInDiagram() const {
  const RyBarGroupLevelInfo* const info = getInfo();
  if (!info) return false;
  // In an outline the parent's bar and the summary bar exclude each other, as both hang on the
  // same option.
  if (tree_.isHierarchy()) return !info->getSummaryBarsVisible();
  return !ownsGroupNode() && info->isOn(RyBarGroupLevelInfo::kGroupNodeVisible);
}

RyBarGroup* RyBarGroup::getElementsDisplayGroup() const {
  if (isRoot()) return nullptr;
  // Gives this group itself, but without const, as the result is not const.
  RyBarGroup* host = entry_->subgroup.get();
  for (RyBarGroup* group = host; !group->isRoot(); group = group->getParent()) {
    if (group->isInvisible()) return nullptr;
    // The last one found wins, which is the topmost. With A above B above C, and A and C
    // collapsed, the host of C is A.
    if (group->isCollapsed()) host = group;
  }
  // Under grouping by levels a collapsed ancestor hides the members instead of taking them in.
  if (host != this && !tree_.isHierarchy()) return nullptr;
  return host->areNodesInGroupRow() ? host : nullptr;
}

RyBarGroup* RyBarGroup::getHierarchyParentGroup() const {
  RyBarGroup* const host = getElementsDisplayGroup();
  return host != this ? host : nullptr;
}

int RyBarGroup::rowsWhenShown() const {
  const int ownRows = isRoot() ? 0 : 1;
  // A collapsed group takes one row, whatever it contains. The root adds none for itself.
  return ownRows + (isCollapsed() ? 0 : entries_.totals().rows(areNodesBelow()));
}

int RyBarGroup::getDiagramRow() const { return isRoot() ? 0 : tree_.rowOf(*entry_); }

int RyBarGroup::getStartRow() const {
  const int row = getDiagramRow();
  // Without the test, kNoRow plus the offset could pass for a real row.
  return row == kNoRow ? kNoRow : row + tree_.chart().firstRasterRow();
}

int RyBarGroup::getEndRow() const {
  const int row = getStartRow();
  // The start row is one of those counted: start 10 with 5 rows ends at 14.
  return row == kNoRow ? kNoRow : row + rowsWhenShown() - 1;
}

int RyBarGroup::getLastMemberRow() const {
  const int row = getStartRow();
  const bool membersFollow = row != kNoRow && haveNodesOwnRows() && !tree_.isHierarchy();
  // Members come before subgroups here, so start 10 with 3 members gives 13. In an outline, and
  // where members have no own rows, it is the group's own row.
  return membersFollow ? row + getNoOfMembers() : row;
}

}  // namespace app

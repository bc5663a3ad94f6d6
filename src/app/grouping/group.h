#pragma once

#include <map>
#include <memory>
#include <vector>

#include "app/engine_names.h"
#include "app/grouping/tree/entry_list.h"
#include "app/grouping/tree/group_flags.h"

namespace app {

class GroupRecord;
class GroupTree;
class RyBarGroupLevelInfo;
class RyBarGroupSummaryBar;
class RyLogicNode;

// One group of a chart's tree: a row of its own, and a list of member nodes and subgroups.
//
// An outline holds all tasks, whatever a filter hides of it. Its entries, their indexes and levels
// are those of the whole outline; all else tells what the filter shows.
//
// This class answers questions. Groups are changed by the operations in grouping/operations/,
// which keep the chart in step. Rows and indexes cost O(log n) for each level above the group.
class RyBarGroup {
 public:
  static constexpr int kRootLevel = -1;
  static constexpr int kNoRow = -1;

  // The root has no node. `ownRecord` has one that was made for the group.
  RyBarGroup(GroupTree& tree, RyLogicNode* node, Text code, GroupFlags flags,
             std::unique_ptr<GroupRecord> ownRecord);
  ~RyBarGroup();

  GroupTree& tree() const { return tree_; }
  const LifeToken& lifeToken() const { return life_; }

  // What stands for the group in the tables and carries its data: a node made for it, the node of
  // a record of a related table, or in a hierarchy the parent activity itself.
  RyLogicNode* getNode() const { return node_; }
  bool ownsGroupNode() const { return ownRecord_ != nullptr; }
  GroupRecord* getOwnRecord() const { return ownRecord_.get(); }
  // The node that draws the summary bar, while its level shows any.
  GfNode* getSummaryNode() const;
  RyBarGroupSummaryBar& summaryBar() const { return *summaryBar_; }
  // The value that the members share, or the structure code of the parent activity.
  Text getCode() const;
  // Names the group across rebuilds: the codes from the top down, joined by "|". For an outline see
  // getOutlineKey.
  Text getGroupKey() const;
  RyBarGroupLevelInfo* getInfo() const;  // null for the root

  // Its place in the tree.
  RyBarGroup* getParent() const { return entry_ ? &entry_->shownIn() : nullptr; }
  GroupEntry* entry() const { return entry_; }  // in the parent's list
  int getLevel() const { return level_; }
  bool isRoot() const { return level_ == kRootLevel; }
  bool isDescendantOf(const RyBarGroup& group) const;
  bool isAncestorOf(const RyBarGroup& group) const;  // the root is nobody's

  // Its entries, in display order. Under grouping by levels the members precede the subgroups.
  const EntryList& entries() const { return entries_; }
  RyBarGroup* getSubgroupAt(int index) const;  // null for a member, and outside of the list
  RyLogicNode* getNodeAt(int index) const;
  RyBarGroup* findSubgroup(const Text& code) const;  // by value; the first that has got this one
  int getNoOfSubgroups() const { return entries_.totals().subgroups; }
  int getNoOfMembers() const { return entries_.totals().members; }
  enum class Depth { direct, recursive };
  int getNoOfElements(Depth depth = Depth::direct) const;                 // members and subgroups
  std::vector<RyLogicNode*> getNodes(Depth depth = Depth::direct) const;  // members only
  std::vector<RyBarGroup*> getSubgroups(Depth depth = Depth::direct) const;
  bool isEmpty() const;  // there is no member in it or below it

  // Its state.
  const GroupFlags& flags() const { return flags_; }
  Arrangement getArrangementState() const { return flags_.arrangement(); }
  bool isCollapsed() const { return flags_.isCollapsed(); }
  bool areNodesBelow() const { return flags_.nodesBelow; }
  bool areNodesOverlaid() const { return flags_.nodesOverlaid; }
  bool areNodesOptimized() const { return flags_.areNodesOptimized(); }
  bool isInvisible() const { return flags_.invisible; }
  bool isChildOfCollapsed() const;
  bool isChildOfInvisible() const;
  // It has a row: it is not invisible, and no ancestor is invisible or collapsed.
  bool isShown() const;
  bool isSelected() const { return selected_; }

  // What it shows when it is shown.
  bool haveNodesOwnRows() const { return areNodesBelow() && !isCollapsed(); }
  bool areNodesInGroupRow() const;
  bool showsSummaryBars() const;  // as its level wants
  bool isSummaryBarShown() const;
  bool isGroupNodeShownInDiagram() const;  // as a bar in the group's row
  // The group in whose row the members' bars lie; null when they have own rows or are not seen.
  // In a hierarchy a collapsed ancestor takes them all.
  RyBarGroup* getElementsDisplayGroup() const;
  // The same, but only if that is an ancestor.
  RyBarGroup* getHierarchyParentGroup() const;

  // Its own row and those of its contents. The root has none of its own, and starts at 0.
  int getNoOfRows() const { return isShown() ? rowsWhenShown() : 0; }
  int getDiagramRow() const;  // counted from 0; kNoRow unless it is shown
  int getStartRow() const;    // the same as a row of the raster
  int getEndRow() const;
  // The last raster row that its own members take.
  int getLastMemberRow() const;
  int rowsWhenShown() const;

  // While they are active, members carry their index in a field, and keep their order when the
  // groups are built again.
  bool areRowNumbersActive() const { return rowNumbersActive_; }

  const Text& getUpdateBehaviorName() const { return updateBehaviorName_; }
  void setUpdateBehaviorName(Text name) { updateBehaviorName_ = std::move(name); }

 private:
  friend class GroupTree;
  friend class OutlineCodes;
  using ByCode = std::multimap<Text, RyBarGroup*>;

  LifeToken life_;
  GroupTree& tree_;
  std::unique_ptr<GroupRecord> ownRecord_;
  RyLogicNode* node_;
  std::unique_ptr<RyBarGroupSummaryBar> summaryBar_;
  Text code_;
  GroupFlags flags_;
  int level_ = kRootLevel;
  GroupEntry* entry_ = nullptr;
  EntryList entries_;
  ByCode subgroupsByCode_;
  ByCode::iterator placeByCode_;  // in the parent's table
  bool selected_ = false;
  bool rowNumbersActive_ = false;
  Text updateBehaviorName_;
};

// The structure code of a parent activity. Without codes its ID, since it shares its level, or the
// name of its own parent, with others.
Text getOutlineKey(const GroupTree& tree, const RyLogicNode& parent);

}  // namespace app

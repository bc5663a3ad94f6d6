#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "app/engine_names.h"
#include "app/grouping/levels/grouping_levels.h"

namespace app {

class GroupTree;
class GroupedChart;
class RyBarChart;
class RyBarGroup;
class RyLogicNode;
class SameNodes;
class UpdatePass;

// Arranges the nodes of a Gantt chart in a tree of groups: by the values of fields, by the records
// of related tables, or as an outline. While the state is not `none`, the diagram's rows from the
// first on are the tree's, and nobody else puts nodes or table boxes into them.
//
// Operations change the tree and mark what they touched; when the outermost one ends, one pass
// brings rows, summary bars, lines and grids in line. Others are free functions in operations/:
//
//   regrouping.h      a node is new, has changed, is dropped or leaves; groups are removed
//   group_names.h     the values of groups as people write them, and other ones for them
//   outline.h         where the nodes of an outline lie, and all that changes it
//   outline_filter.h  which nodes of an outline a filter shows
//   arranging.h       collapse, expand, hide, arrange; summary bars on and off; forced states
//   ordering.h        the order of groups and of their members
//   selection.h       selected groups, counting, the keyboard's way through the rows
//   level_changes.h   a level's definition has changed
//   related_tables.h  what grouping by the records of other tables allows
//   group_grids.h     grids, date lines and calendars of groups and rows
class RyGroupHandler : public GroupingLevels {
 public:
  explicit RyGroupHandler(RyBarChart& chart);
  ~RyGroupHandler() override;

  // Building and dissolving.

  // Builds the tree anew for the present state, whichever of the three ways that means, sorts it
  // and shows it. The nodes may be in the chart; the diagram's former rows are deleted. Under
  // related tables they must have their related records, and one that finds no group stays out of
  // the chart.
  void createGroupsForNodes(std::span<RyLogicNode* const> nodes);
  struct Ungrouping {
    bool saveStates = true;       // for the groups that get the same keys, with persistence
    bool endGrouping = false;     // the state becomes `none`
    bool deleteRecords = false;   // those of related tables that stood for groups
    bool onlyFirstLevel = false;  // the other levels become inactive
  };
  // Dissolves the tree. Its nodes leave the chart and keep their records; placing them again is
  // the caller's business. False when there was no tree.
  bool ungroup(Ungrouping how);
  // Has the chart lay its nodes out anew, without groups or as the arrangement says. False when
  // that has no field, and grouping is off then. Also false when the levels' tables don't lead to
  // each other: the view gets that as its last error, and the chart stays as it is.
  bool groupNodes(bool on);

  // Finding.

  RyBarGroup* getRoot() const;  // null without grouping, and until there is a tree
  // Of a member the group that holds it, and of a group node its own. The root counts as none.
  RyBarGroup* getMappedGroupForNode(const RyLogicNode* node, bool rootIfMissing = false) const;
  // In an outline; null for one at the top.
  RyLogicNode* getParentOf(const RyLogicNode& node) const;
  RyBarGroup* getGroupForSummaryBarNode(const GfNode* node) const;
  RyBarGroup* findGroupForRow(int diagramRow) const;
  // The group node or the member that a diagram row belongs to.
  RyLogicNode* getNodeOfRow(int diagramRow) const;
  // Without the root, each group before those below it. Hold them as `Watched` across events.
  std::vector<RyBarGroup*> getGroups() const;
  int getNoOfRows() const;  // the diagram rows that the tree occupies
  bool holdsNode(const RyLogicNode& node) const;
  // Under related tables only: the node stands for a group.
  bool isHierarchySummaryNode(const GfDCUser* node, bool mustBeVisible = false) const;
  // The value of the level's field, or the structure code. A negative level is the object's own.
  Text getGroupStringForDCUser(const GfDCUser* object, int level = -1) const;
  // The deepest level at which the object is grouped; −1 without grouping.
  int determineLevelForNode(const GfDCUser& object) const;

  // Renewing what no operation here can know of. Each waits while its kind of update is suspended.

  // Runs what is still marked: what a chart does for the updates that groups have put off.
  void updateGraphicalObjects();
  // After layers or calendars have changed. One changed record needs only updateGroupingOfNode.
  void updateAllSumBars();
  // After the widths of bars have changed.
  void updateAllOptimizedGroups();
  // Notes that of one, for the next pass.
  void noteOtherWidth(const RyLogicNode& node);
  // After levels, highlights or tables have changed: every row gets its boxes, bars and look anew.
  void relayoutAllGroups();
  // After a node's data have changed in a way that cannot affect its group; also without groups.
  void updateTableRowFormat(RyLogicNode& node);

  // As the handler of the levels.

  void writeSettings(KlBAIniFile& ini) override;  // with persistence, the groups' states too
  // Regroups or sorts, as the levels' pending changes ask.
  void applyToChart(RyBarChart& chart) override;
  // Grouping by levels is off while one of them is deleted.
  void releaseChartObjects(RyAttribute& level, RyBarChart& chart) override;
  void updateChart(RyBarChart& chart) override;

  // The order of nodes within their groups, and the selected groups. The groups' states come
  // before, while the tree is built: see SavedStates::withStatesOf.
  void takeOver(RyGroupHandler& former, const SameNodes& same);
  // While `work` copies the records, parents in the outline have their own dates in theirs.
  void withOwnDates(const std::function<void()>& work);

  // For the operations: runs `work` on the tree, and then the pass unless another change is open.
  void change(const std::function<void()>& work);
  GroupTree& tree() const { return *tree_; }
  UpdatePass& pass() const { return *pass_; }

 private:
  std::unique_ptr<GroupedChart> rows_;
  std::unique_ptr<GroupTree> tree_;
  std::unique_ptr<UpdatePass> pass_;
  bool changing_ = false;
  bool groupsAgainAfterDeletion_ = false;
};

}  // namespace app

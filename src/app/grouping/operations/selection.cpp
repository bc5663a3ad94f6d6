/*
 * Changes and reads which groups are selected, and finds the node that an arrow key leads to. The
 * tree holds the set of selected groups. In a hierarchy, selecting or deselecting a group does the
 * same to its node in the chart's selection, and bulk changes go through selectGroup and
 * deselectGroup one by one so that this pairing holds. The keyboard part reads the tree's entries:
 * within a shared row it walks the bars by start date, elsewhere it steps from row to row until
 * one yields a member.
 */
#include "app/grouping/operations/selection.h"

#include <algorithm>

#include "app/chart_view.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/selection/edits.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

// Without a view nobody is asked and the answer is yes. A handler that leaves the status as it is
// also confirms, since only `refused` stops the change. An empty span announces that all groups
// are to be deselected.
bool isMarkingConfirmed(const RyGroupHandler& groups, std::span<RyBarGroup* const> marked) {
  EventStatus status = EventStatus::byDefault;
  if (ChartView* const view = groups.getChart().getView()) view->eventGroupsMark(marked, status);
  return status != EventStatus::refused;
}

// The first or last member whose bar lies in the row of this entry.
RyLogicNode* memberInRowOf(const GroupEntry& row, bool last) {
  // An entry without a subgroup is a node in a row of its own. The row of a group yields a member
  // only if its nodes do not lie below it; the check for members also keeps front() and back() off
  // an empty vector.
  if (!row.subgroup) return row.node;
  if (row.subgroup->areNodesBelow() || row.subgroup->getNoOfMembers() == 0) return nullptr;
  const std::vector<RyLogicNode*> members = row.subgroup->getNodes();
  return last ? members.back() : members.front();
}

// The members that stand in the row of their group, in the order of their dates, whatever that of
// their records is.
std::vector<RyLogicNode*> barsInRowOf(const RyGroupHandler& groups, const RyBarGroup& group) {
  std::vector<std::pair<uint32_t, RyLogicNode*>> bars;
  for (const GroupEntry& entry : group.entries()) {
    if (entry.subgroup || entry.isHidden || entry.showing != Showing::inSharedRow) continue;
    const auto dates = groups.getChart().dates().getNodeStartEnd(*entry.node);
    // A node without dates counts as starting at 0 and so comes first. The sort is stable, so bars
    // with equal starts keep the order of their entries.
    bars.emplace_back(dates ? dates->start : 0, entry.node);
  }
  std::ranges::stable_sort(bars, {}, &std::pair<uint32_t, RyLogicNode*>::first);
  std::vector<RyLogicNode*> nodes;
  for (const auto& [start, node] : bars) nodes.push_back(node);
  return nodes;
}

// Round at the ends.
RyLogicNode* memberBeside(const RyGroupHandler& groups, const GroupEntry& member, bool before) {
  std::vector<RyLogicNode*> bars = barsInRowOf(groups, *member.holder);
  if (before) std::ranges::reverse(bars);
  const auto own = std::ranges::find(bars, member.node);
  // A node that is not among the bars, such as a hidden one, leads to itself. With bars A, B, C,
  // going right from C gives A; going left from A searches C, B, A, finds A at the end and gives
  // C.
  if (own == bars.end()) return member.node;
  return own + 1 == bars.end() ? bars.front() : own[1];
}

// A phase is selected as a group and as its task.
bool isAloneSelected(const RyGroupHandler& groups, const RyBarGroup& group) {
  // In a hierarchy one selected node is still compatible with the group being alone, as the group
  // brings its own node along. Elsewhere no node may be selected.
  const std::size_t ownTasks = groups.tree().isHierarchy() ? 1 : 0;
  return group.isSelected() && groups.tree().selectedGroups().size() == 1 &&
         groups.getChart().selection().size() <= ownTasks;
}

}  // namespace

void selectGroup(RyGroupHandler& groups, RyBarGroup& group, GroupClick click) {
  GroupTree& tree = groups.tree();
  const bool replaces = !click.shift && !click.control;
  if (group.isRoot() || (replaces && isAloneSelected(groups, group))) return;
  // The handler runs before anything changes and might delete the group, so the group is watched
  // and not touched again once it is gone. A control click that will deselect asks the handler
  // too.
  const Watched<RyBarGroup> watched(&group);
  RyBarGroup* const marked[] = {&group};
  if (click.fireEvent && !(isMarkingConfirmed(groups, marked) && watched.get())) return;
  if (click.control && group.isSelected()) return deselectGroup(groups, group);

  Selection& selection = groups.getChart().selection();
  // The old selection has to go before the group is marked, or clearing would take the new mark
  // away again. Clicks with shift or control skip this and leave the range alone.
  if (replaces && click.deselectNodes) selection.clearSelection();
  if (replaces) setAllGroupsSelected(groups, false);
  tree.setSelected(group, true);
  if (tree.isHierarchy()) selection.addToSelection(*group.getNode());
  if (replaces) selection.setRange({group.getNode(), group.getNode()});
}

void deselectGroup(RyGroupHandler& groups, RyBarGroup& group) {
  if (!group.isSelected()) return;
  groups.tree().setSelected(group, false);
  if (groups.tree().isHierarchy())
    groups.getChart().selection().removeFromSelection(*group.getNode());
}

void deselectAllGroups(RyGroupHandler& groups, bool fireEvent) {
  if (!isAnyGroupSelected(groups) || (fireEvent && !isMarkingConfirmed(groups, {}))) return;
  setAllGroupsSelected(groups, false);
}

void setAllGroupsSelected(RyGroupHandler& groups, bool selected) {
  GroupTree& tree = groups.tree();
  if (!selected) {
    // A copy, because each deselectGroup call takes a group out of the set that would otherwise be
    // iterated.
    const std::vector<RyBarGroup*> former(tree.selectedGroups().begin(),
                                          tree.selectedGroups().end());
    for (RyBarGroup* group : former) deselectGroup(groups, *group);
    return;
  }
  // With shift each call adds its group; a plain click would drop the one selected before. No
  // event is fired, and the root is skipped by selectGroup.
  for (RyBarGroup* group : groups.getGroups()) selectGroup(groups, *group, {.shift = true});
}

bool isAnyGroupSelected(const RyGroupHandler& groups) {
  return !groups.tree().selectedGroups().empty();
}

std::vector<RyBarGroup*> getSelectedGroups(const RyGroupHandler& groups) {
  if (!isAnyGroupSelected(groups)) return {};
  // Filtering the full list, not copying the selected set, is what gives the display order. The
  // check above spares this walk when nothing is selected.
  std::vector<RyBarGroup*> selected = groups.getGroups();
  std::erase_if(selected, [](const RyBarGroup* group) { return !group->isSelected(); });
  return selected;
}

RyLogicNode* getLastSelected(const RyBarChart& chart) {
  const Selection& selection = chart.selection();
  RyLogicNode* const last = selection.getCurrent();
  const RyBarGroup* const group = last ? last->getHeadedGroup() : nullptr;
  // The current node may have been deselected since, so it counts only if it is still selected
  // itself or heads a selected group. Otherwise the single selected node is the answer.
  const bool isSelected = last && (selection.isSelected(*last) || (group && group->isSelected()));
  return isSelected ? last : selection.getSingleSelectedNode();
}

void editSelectedGroups(RyGroupHandler& groups) {
  RyBarChart& chart = groups.getChart();
  const std::vector<RyBarGroup*> selected = getSelectedGroups(groups);
  if (selected.empty() || !chart.getView()) return;
  // Without a summary bar, the node of an outline's group is an activity like any other.
  if (groups.tree().isHierarchy() && !selected.front()->showsSummaryBars()) {
    editSelectedNodes(chart, Edited::existing);
    return;
  }
  RyDCList<RyLogicNode> edits;
  for (const RyBarGroup* group : selected) {
    // The editor works on copies of the records, which reach the project only if editRecords
    // answers true.
    edits.add(*group->getNode(), copyRecords(chart.getProject(), *group->getNode()));
  }
  if (chart.getView()->editRecords(edits, false)) applyEdits(chart, edits);
}

bool matches(const RyBarGroup& group, GroupChoice choice) {
  switch (choice) {
    case GroupChoice::collapsed:
      return group.isCollapsed();
    case GroupChoice::expanded:
      return !group.isCollapsed();
    case GroupChoice::selected:
      return group.isSelected();
    case GroupChoice::visible:
      return group.isShown();
    case GroupChoice::invisible:
      return !group.isShown();
    case GroupChoice::all:
      break;
  }
  return true;
}

int getNoOfGroups(const RyGroupHandler& groups, GroupChoice choice, const RyBarGroup* parent) {
  if (!parent) parent = groups.getRoot();
  if (!parent) return 0;
  if (choice == GroupChoice::all) return parent->getNoOfSubgroups();
  return static_cast<int>(std::ranges::count_if(
      parent->getSubgroups(), [&](const RyBarGroup* group) { return matches(*group, choice); }));
}

bool isInSharedRow(const RyGroupHandler& groups, const RyLogicNode& node) {
  const GroupEntry* const entry = groups.tree().entryOf(&node);
  return entry && entry->showing == Showing::inSharedRow && !entry->subgroup;
}

RyLogicNode* getFirstInSharedRow(const RyGroupHandler& groups, ArrowKey key,
                                 const RyBarGroup& group) {
  const std::vector<RyLogicNode*> bars = barsInRowOf(groups, group);
  if (bars.empty()) return nullptr;
  return key == ArrowKey::left ? bars.back() : bars.front();
}

RyLogicNode* getNeighbourNode(const RyGroupHandler& groups, ArrowKey key, const RyLogicNode& node) {
  const GroupTree& tree = groups.tree();
  const GroupEntry* const entry = tree.entryOf(&node);
  if (!entry || entry->showing == Showing::nothing) return nullptr;
  const bool goesBack = key == ArrowKey::left || key == ArrowKey::up;
  const bool isShared = entry->showing == Showing::inSharedRow;
  if (isShared && !entry->subgroup && (key == ArrowKey::left || key == ArrowKey::right)) {
    return memberBeside(groups, *entry, goesBack);
  }
  const int step = goesBack ? -1 : 1;
  // A member in a shared row has no row to step from, so the search starts at the row of its host.
  // Rows that yield no member are passed over: going down from row 4, if row 5 is a group with its
  // nodes below and row 6 a node, the answer is the node in row 6. Going back takes the last
  // member of a shared row, going forward the first.
  for (int row = tree.rowOf(isShared ? *hostOf(*entry).entry() : *entry) + step;; row += step) {
    const GroupEntry* const owner = tree.entryAtRow(row);
    if (!owner) return nullptr;
    if (RyLogicNode* const member = memberInRowOf(*owner, goesBack)) return member;
  }
}

}  // namespace app

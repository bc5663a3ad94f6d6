/*
 * Works out what a row of the grouped diagram shows: background, separation lines and page break.
 * lookOfRow takes one of two ways: under levels, the level of a group or member brings its own
 * settings; in a hierarchy, level info 0 serves all lines and breaks. Both use groupsEndingIn to
 * climb from the row to the groups that end with it, as page breaks belong to a group's last row.
 * Rows without groups get only a background, set directly on the chart.
 */
#include "app/grouping/display/row_look.h"

#include "app/elements/engine_context.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

bool takesLastRowsOf(const RyBarGroup& group, const GroupEntry& entry) {
  const bool below = group.areNodesBelow();
  // Entries behind it that show no rows make no difference: it is enough that the rows up to its
  // end make the total.
  return entry.shownBefore().rows(below) + entry.rows(below) ==
         group.entries().totals().rows(below);
}

// From the innermost outwards; the root is among them in the last row of all.
std::vector<const RyBarGroup*> groupsEndingIn(const GroupEntry& row) {
  std::vector<const RyBarGroup*> groups;
  if (row.subgroup) {
    // A group that shows more than its own row goes on below it, so nothing ends here.
    if (row.subgroup->rowsWhenShown() > 1) return groups;
    groups.push_back(row.subgroup.get());
  }
  for (const GroupEntry* entry = &row; entry;) {
    const RyBarGroup& group = entry->shownIn();
    if (!takesLastRowsOf(group, *entry)) break;
    groups.push_back(&group);
    entry = group.entry();
  }
  return groups;
}

PageBreak pageBreakOf(const RyBarGroupLevelInfo& level) {
  switch (level.getPagebreakAfterEachGroup()) {
    case GroupPageBreak::hardAfter:
      return PageBreak::forced;
    case GroupPageBreak::softAfter:
      return PageBreak::allowed;
    default:
      return PageBreak::none;
  }
}

PageBreak stronger(PageBreak a, PageBreak b) {
  return a == PageBreak::forced || b == PageBreak::none ? a : b;
}

bool hasLineAboveGroup(const GroupEntry& entry, const RyBarGroupLevelInfo& level) {
  if (!level.getSeparationLines()) return false;
  const EntryTotals before = entry.totalsBefore();
  // Rows of a group before it in the same holder are enough for a line; otherwise the setting for
  // first lines decides.
  if (before.subgroupRows > 0) return true;
  // The first row of the diagram has the time scale above it.
  return level.getFirstSeparationLines() && (before.members > 0 || !entry.holder->isRoot());
}

bool hasLineAboveMember(const GroupEntry& entry, const RyBarGroupLevelInfo& level) {
  if (!level.getSeparationLines()) return false;
  const int index = entry.totalsBefore().members;
  if (index == 0) return level.getFirstSeparationLines();
  // An interval of 3 gives lines above the members with index 3, 6 and so on. Zero turns them off
  // and must not reach the modulo.
  const int interval = level.getNoOfNodesPerSeparationLine();
  return interval > 0 && index % interval == 0;
}

GroupRowLook lookUnderLevels(const GroupTree& tree, const GroupEntry& entry) {
  RyBarGroupLevelInfo* const level =
      entry.subgroup ? entry.subgroup->getInfo() : tree.handler().getNodeLevelInfo();
  GroupRowLook look{.node = entry.node, .background = level};
  if (level && (entry.subgroup ? hasLineAboveGroup : hasLineAboveMember)(entry, *level)) {
    look.lineAbove = level;
  }

  const std::vector<const RyBarGroup*> ending = groupsEndingIn(entry);
  // The list ends with the outermost group, so a root there means the last row of all. It gets the
  // top level's line below and no page break.
  if (!ending.empty() && ending.back()->isRoot()) {
    RyBarGroupLevelInfo* const top = tree.levelInfo(0);
    if (top && top->getSeparationLines()) look.lineBelow = top;
    return look;
  }
  for (const RyBarGroup* group : ending) {
    if (const RyBarGroupLevelInfo* const info = group->getInfo()) {
      look.pageBreak = stronger(look.pageBreak, pageBreakOf(*info));
    }
  }
  return look;
}

GroupRowLook lookInHierarchy(const GroupTree& tree, const GroupEntry& entry) {
  GroupRowLook look{.node = entry.node, .background = tree.handler().getNodeLevelInfo()};
  RyBarGroupLevelInfo* const hierarchy = tree.levelInfo(0);
  if (hierarchy->isOn(RyBarGroupLevelInfo::kNodeSeparationLines)) look.lineBelow = hierarchy;

  const int deepestBreak = hierarchy->getMaxLevelForPagebreak();
  for (const RyBarGroup* group : groupsEndingIn(entry)) {
    if (group->isRoot()) break;
    if (hierarchy->getSeparationLines()) look.lineBelow = hierarchy;
    // A negative limit lets groups of every level break; with 1, a group of level 2 ends without a
    // break. All share one level info, so a repeated assignment changes nothing.
    if (deepestBreak < 0 || group->getLevel() <= deepestBreak) {
      look.pageBreak = pageBreakOf(*hierarchy);
    }
  }
  return look;
}

}  // namespace

GroupRowLook lookOfRow(const GroupTree& tree, const GroupEntry& entry) {
  return tree.isHierarchy() ? lookInHierarchy(tree, entry) : lookUnderLevels(tree, entry);
}

void showRowsOfUngroupedNodes(RyBarChart& chart, std::span<const RyLogicNode* const> nodes,
                              int row) {
  RyBarGroupLevelInfo& level = *chart.getGroupHandler().getNodeLevelInfo();
  const auto lookOf = [&](const RyLogicNode* node) {
    return &level.provideGfHighlight(chart.context(), node);
  };
  for (std::size_t next = 0; next < nodes.size();) {
    const std::size_t first = next;
    // Highlights are compared by address, and neighbours with the same one go out in one call: A,
    // A, B from row 5 give two rows at 5 and one at 7.
    const GfHighlight* const look = lookOf(nodes[next]);  // mostly of all of them
    while (++next < nodes.size() && lookOf(nodes[next]) == look) continue;
    const int count = static_cast<int>(next - first);
    chart.getGfChart().setRowOverlay(row + static_cast<int>(first), count, *look);
  }
}

void showRowOfUngroupedNode(RyBarChart& chart, const RyLogicNode& node, int row) {
  const RyLogicNode* const one = &node;
  showRowsOfUngroupedNodes(chart, {&one, 1}, row);
}

bool dependsOnMemberIndex(const GroupTree& tree) {
  const RyBarGroupLevelInfo* const level = tree.handler().getNodeLevelInfo();
  // At an interval of 1 each index but 0 has a line anyway, so only larger intervals make the look
  // change with the index.
  return !tree.isHierarchy() && level->getSeparationLines() &&
         level->getNoOfNodesPerSeparationLine() > 1;
}

}  // namespace app

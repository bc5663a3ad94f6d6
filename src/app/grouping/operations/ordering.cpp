/*
 * Changes the order in which groups and their members stand. The sorts over all groups first
 * gather an order for each group and then apply them in a single change. The functions for one
 * node or for the rows of bars move nothing themselves: they set marks on entries, within a change
 * of their own.
 */
#include "app/grouping/operations/ordering.h"

#include "app/data/sort_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_tree.h"

namespace app {
namespace {

// The chart is left alone when everything stands in order already.
template <class OrderOf>
void reorderAllGroups(RyGroupHandler& groups, OrderOf orderOf) {
  GroupTree& tree = groups.tree();
  if (!groups.getRoot() || tree.isHierarchy()) return;
  std::vector<RyBarGroup*> all = groups.getGroups();
  all.push_back(groups.getRoot());
  std::vector<std::pair<RyBarGroup*, std::vector<GroupEntry*>>> orders;
  for (RyBarGroup* group : all) {
    // An empty order means that the group needs no reordering, so it isn't kept.
    std::vector<GroupEntry*> order = orderOf(*group);
    if (!order.empty()) orders.emplace_back(group, std::move(order));
  }
  if (orders.empty()) return;
  groups.change([&] {
    tree.keepingRows([&] {
      for (const auto& [group, order] : orders) tree.reorder(*group, order);
    });
  });
}

}  // namespace

void sortGroupsOfAllLevels(RyGroupHandler& groups) {
  reorderAllGroups(
      groups, [&](const RyBarGroup& group) { return withSubgroupsSorted(groups.tree(), group); });
}

void sortNodesInGroups(RyGroupHandler& groups, TextView sortText) {
  const RySortHandler order =
      sortText.empty() ? memberOrderOf(groups.tree()) : RySortHandler(sortText);
  reorderAllGroups(groups, [&](const RyBarGroup& group) {
    return withMembersSorted(groups.tree(), group, order);
  });
}

void sortGroupOfNode(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  GroupEntry* const entry = tree.entryOf(&node);
  if (!entry) return;
  groups.change([&] {
    tree.marks().set(*entry, Mark::stray);
    // In a shared row the host may sort its bars as well, so its entry is marked besides that of
    // the node.
    if (entry->showing == Showing::inSharedRow && sortsItsBars(hostOf(*entry))) {
      tree.marks().set(hostOf(*entry).entry(), Mark::barOrder);
    }
  });
}

void sortGroupRowsNodes(RyGroupHandler& groups, int level) {
  groups.change([&] {
    for (const RyBarGroup* group : groups.getGroups()) {
      // With −1 no group is skipped; with 1, only groups of level 1 are marked.
      if (level >= 0 && group->getLevel() != level) continue;
      groups.tree().marks().set(group->entry(), Mark::barOrder);
    }
  });
}

}  // namespace app

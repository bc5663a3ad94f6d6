/*
 * Finds where members and subgroups belong in their group, and the order of the bars in a shared
 * row. A new entry or a single stray gets its index by binary search, which needs the others in
 * its range to be in order already; several strays or a whole group go through a full sort.
 * Members come first in the list of a group and subgroups behind them, so searches and sorts of
 * entries stay inside one of these two ranges. Between equal keys, the rank of the records
 * decides.
 */
#include "app/grouping/tree/entry_order.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/sort_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/document/project.h"

namespace app {
namespace {

struct IndexRange {
  int begin;
  int end;
};

// Half-open: with 3 members and 5 entries in all, the members have 0 to 3 and the subgroups 3 to
// 5.
IndexRange membersOf(const RyBarGroup& group) { return {0, group.getNoOfMembers()}; }
IndexRange subgroupsOf(const RyBarGroup& group) {
  return {group.getNoOfMembers(), group.entries().size()};
}

// Only the first key counts. With persistence, groups keep the order that they were given.
RySortHandler subgroupOrderOf(const GroupTree& tree, const RyBarGroup& holder) {
  // Empty means no sort. That is the answer also when there is no level below the holder, or when
  // its method is neither of the two below.
  RySortHandler order;
  const RyBarGroupLevelInfo* const level = tree.levelInfo(holder.getLevel() + 1);
  if (!level || !level->isSorted() || tree.handler().getPersistence()) return order;
  const RyGroupSortMethodEnum method = level->getSortMethod(0);
  if (method == RyGroupSortMethodEnum::ascending) {
    order.addSortInfo({level->getSortFieldID(0), SortInfo::kAscending});
  } else if (method == RyGroupSortMethodEnum::descending) {
    order.addSortInfo({level->getSortFieldID(0), SortInfo::kDescending});
  }
  return order;
}

RySortHandler barOrderOf(const RyBarGroup& group) {
  const RyBarGroupLevelInfo* const level = group.getInfo();
  const bool overlaid = group.areNodesOverlaid();
  const Slot sortOn =
      overlaid ? RyBarGroupLevelInfo::kOverlaidSortOn : RyBarGroupLevelInfo::kOptimizedSortOn;
  // Members in rows of their own share none, so there are no bars to order. A level without this
  // sort gets the same empty answer.
  if (!level || group.areNodesBelow() || !level->isOn(sortOn)) return {};
  return RySortHandler(
      level->getSortInfosForNodes(overlaid ? SharedRow::overlaid : SharedRow::optimized));
}

// The first index in the range whose entry belongs behind the one in question.
template <class LiesBehind>
int upperBound(const RyBarGroup& group, IndexRange range, LiesBehind liesBehind) {
  const auto isBefore = [&](int index) { return !liesBehind(*group.entries().at(index)); };
  const auto indexes = std::views::iota(range.begin, range.end);
  // What is loaded in order goes to the end.
  if (indexes.empty() || isBefore(range.end - 1)) return range.end;
  // The last entry is known to belong behind, so the search ends inside the range and its result
  // can be read.
  return *std::ranges::partition_point(indexes, isBefore);
}

uint64_t rankOf(const RyLogicNode& node) { return node.getRecord()->getRank(); }

// What the order leaves open follows the records.
bool goesBefore(const GroupTree& tree, const RySortHandler& order, const RyLogicNode& node,
                const RyLogicNode& other) {
  const int compared = order.compare(tree.project().getDataTableHandler(), node, other);
  return compared != 0 ? compared < 0 : rankOf(node) < rankOf(other);
}

int sortedIndex(const GroupTree& tree, const RyBarGroup& group, IndexRange range,
                const RySortHandler& order, const RyLogicNode& node) {
  return upperBound(group, range, [&](const GroupEntry& entry) {
    return goesBefore(tree, order, node, *entry.node);
  });
}

std::vector<GroupEntry*> withRangeSorted(const GroupTree& tree, const RyBarGroup& group,
                                         IndexRange range, const RySortHandler& order) {
  if (order.infos().empty() || range.end - range.begin < 2) return {};
  // The result covers the whole group, with what lies outside the range in its present place.
  std::vector<GroupEntry*> entries;
  for (GroupEntry& entry : group.entries()) entries.push_back(&entry);
  const auto first = entries.begin() + range.begin;
  std::vector<GroupEntry*> sorted(first, entries.begin() + range.end);
  // The weaker criterion comes first and the keys after it, for the same precedence as in
  // goesBefore.
  std::ranges::stable_sort(sorted, {},
                           [](const GroupEntry* entry) { return rankOf(*entry->node); });
  order.sort(tree.project().getDataTableHandler(), sorted, TextOrder::collated,
             [](GroupEntry* entry) -> RyLogicNode& { return *entry->node; });
  if (std::equal(sorted.begin(), sorted.end(), first)) return {};
  std::ranges::copy(sorted, first);
  return entries;
}

// All are of one kind and in one group.
void sortStraysOfGroup(GroupTree& tree, const std::vector<GroupEntry*>& strays) {
  GroupEntry& stray = *strays.front();
  RyBarGroup& group = *stray.holder;
  // Row numbers fix the places of members, so the sort leaves them alone.
  if (!stray.subgroup && group.areRowNumbersActive()) return;
  const RySortHandler order = stray.subgroup ? subgroupOrderOf(tree, group) : memberOrderOf(tree);
  if (order.infos().empty()) return;
  const IndexRange range = stray.subgroup ? subgroupsOf(group) : membersOf(group);
  // Several strays rule out a binary search, as each may be out of order in the range that another
  // one searches.
  if (strays.size() > 1) return tree.reorder(group, withRangeSorted(tree, group, range, order));

  const int present = stray.index();
  // The stray is left out of both searches, since its changed key would break the order they rely
  // on. The indexes count it where it still stands: one at 4 that belongs behind those at 5 and 6
  // gets 7.
  const int earlier = sortedIndex(tree, group, {range.begin, present}, order, *stray.node);
  if (earlier < present) return tree.move(stray, group, earlier);
  tree.move(stray, group, upperBound(group, {present + 1, range.end}, [&](const GroupEntry& entry) {
              return !goesBefore(tree, order, *entry.node, *stray.node);
            }));
}

}  // namespace

int indexForNewMember(GroupTree& tree, const RyBarGroup& holder, const RyLogicNode& node) {
  const IndexRange members = membersOf(holder);
  if (holder.areRowNumbersActive()) {
    const GroupInfo* const saved = tree.savedStates().find(holder.getLevel(), holder.getGroupKey());
    // Those that have come since then stand behind the others, in the order of their records.
    const auto placeOf = [&](const RyLogicNode& member) {
      return std::pair(
          saved->rowNumberOf(tree.project().getInterface().getMainDataIDString(member)),
          member.getRecord()->getRank());
    };
    // placeOf reads the saved state, so this has to come before its first call. Without one, the
    // member goes behind the others.
    if (!saved) return members.end;
    const auto place = placeOf(node);
    return upperBound(holder, members,
                      [&](const GroupEntry& entry) { return place < placeOf(*entry.node); });
  }
  // A tree that is being built gets its nodes in order.
  if (!tree.isOnDisplay()) return members.end;
  const RySortHandler order = memberOrderOf(tree);
  if (!order.infos().empty()) return sortedIndex(tree, holder, members, order, node);
  return upperBound(holder, members, [&](const GroupEntry& entry) {
    return entry.node->getRecord()->getRank() > node.getRecord()->getRank();
  });
}

int indexForNewGroup(GroupTree& tree, const RyBarGroup& holder, const NewGroup& group,
                     const Text& key) {
  const IndexRange groups = subgroupsOf(holder);
  if (tree.handler().getPersistence()) {
    const auto indexOf = [&](const Text& groupKey) {
      const GroupInfo* const saved = tree.savedStates().find(holder.getLevel() + 1, groupKey);
      return saved ? saved->index : GroupInfo::kLast;
    };
    const int index = indexOf(key);
    // Groups without a saved state share kLast. The strict comparison puts a new one behind its
    // equals, so these stay in the order in which they come.
    return upperBound(holder, groups, [&](const GroupEntry& entry) {
      return index < indexOf(entry.subgroup->getGroupKey());
    });
  }
  const RySortHandler order = subgroupOrderOf(tree, holder);
  // A tree that is being built is sorted at the end.
  if (!order.infos().empty())
    return tree.isOnDisplay() ? sortedIndex(tree, holder, groups, order, group.node) : groups.end;
  Arrivals& arrivals = tree.arrivals();
  // On display, a group with ownRecord hands over a number behind the last group present: with a
  // rank of 5 and 8 for the last one, that is 9. Without ownRecord the rank alone decides, and the
  // group can land between others.
  uint64_t earliest = group.rank;
  if (tree.isOnDisplay() && groups.begin < groups.end)
    earliest = std::max(earliest, arrivals.numberOf(*holder.getSubgroupAt(groups.end - 1)) + 1);
  const uint64_t number =
      group.ownRecord ? arrivals.numberOf(holder.getLevel() + 1, key, earliest) : group.rank;
  return upperBound(holder, groups, [&](const GroupEntry& entry) {
    return number < arrivals.numberOf(*entry.subgroup);
  });
}

RySortHandler memberOrderOf(const GroupTree& tree) {
  const RyBarGroupLevelInfo* const level = tree.handler().getNodeLevelInfo();
  return level->isOn(RyBarGroupLevelInfo::kSortOn) ? RySortHandler(level->getSortInfos())
                                                   : RySortHandler();
}

bool areSubgroupsSorted(const GroupTree& tree, const RyBarGroup& group) {
  return !subgroupOrderOf(tree, group).infos().empty();
}

std::vector<GroupEntry*> withSubgroupsSorted(const GroupTree& tree, const RyBarGroup& group) {
  if (group.getNoOfSubgroups() < 2) return {};
  return withRangeSorted(tree, group, subgroupsOf(group), subgroupOrderOf(tree, group));
}

std::vector<GroupEntry*> withMembersSorted(const GroupTree& tree, const RyBarGroup& group,
                                           const RySortHandler& order) {
  if (group.areRowNumbersActive()) return {};
  return withRangeSorted(tree, group, membersOf(group), order);
}

void sortStrays(GroupTree& tree, std::vector<GroupEntry*> strays) {
  if (tree.isHierarchy()) return;
  // Split by holder and kind, because members and subgroups differ in range and order, and because
  // the size of a batch decides between a single move and a full sort.
  std::map<std::pair<const RyBarGroup*, bool>, std::vector<GroupEntry*>> byGroupAndKind;
  for (GroupEntry* stray : strays) {
    byGroupAndKind[{stray->holder, stray->subgroup != nullptr}].push_back(stray);
  }
  for (const auto& [place, ofGroup] : byGroupAndKind) sortStraysOfGroup(tree, ofGroup);
}

bool sortsItsBars(const RyBarGroup& group) {
  // A first key without a field counts as no order, whatever follows it.
  return barOrderOf(group).getSortInfo(0).field != kNoField;
}

// The nodes stay as they are when the answer is false.
bool sortBars(const GroupTree& tree, const RyBarGroup& group, std::vector<RyLogicNode*>& nodes) {
  if (!sortsItsBars(group)) return false;
  barOrderOf(group).sort(tree.project().getDataTableHandler(), nodes);
  return true;
}

}  // namespace app

/*
 * Moves the records of nodes that have been given a new place, so that the order of records agrees
 * with what the chart shows. One entry point picks the way by the kind of chart: by rows in a
 * plain list, by branch in an outline, by member or whole group in a grouped chart. Each way looks
 * for a neighbouring record and ends in the same move before or after it. That move also keeps the
 * arrival numbers of the groups in step, which decide the order of groups that no level sorts.
 */
#include "app/model/records/record_order.h"

#include <algorithm>
#include <span>
#include <vector>

#include "app/data/record_collection.h"
#include "app/data/sort_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/project.h"

namespace app {
namespace {

RyNode& recordOf(const GroupEntry& entry) { return *entry.node->getRecord(); }

// Groups that no level sorts refer to the order of the tasks. After a move in a plain list, they
// come in that order when they are shown again.
void moveRecords(RyBarChart& chart, std::span<RyNode* const> records, Placement where,
                 RyNode& neighbour) {
  const RankShift shift =
      neighbour.getDataRecordCollection().moveRecords(records, where, neighbour);
  // Only the ranks of tasks count for the arrival numbers.
  if (neighbour.getDRObjectType() != DRObjectType::node) return;
  Arrivals& arrivals = chart.getGroupHandler().tree().arrivals();
  if (!chart.isGrouped()) return arrivals.forgetAll();
  if (shift.by != 0) arrivals.follow(shift);
}

void moveRecord(RyBarChart& chart, const RyLogicNode& node, Placement where,
                const RyLogicNode& neighbour) {
  RyNode* const record = node.getRecord();
  moveRecords(chart, {&record, 1}, where, *neighbour.getRecord());
}

// Beside what stands in its row, or else in the nearest one above it, or below.
void followRow(RyBarChart& chart, const RyLogicNode& node, const RyLogicNode* unseen) {
  const std::optional<int> row = chart.placement().positionOf(node);
  // Where a sort decides the rows, moving the record would change nothing to be seen, so it stays.
  if (!row || !keepsOrderOfRecords(chart) || chart.placement().sortedRows().areSorted()) return;
  if (unseen) return moveRecord(chart, node, Placement::after, *unseen);
  const auto moveBesideRow = [&](int other, Placement where) {
    for (const RyLogicNode* const neighbour : chart.placement().getOwnersOfRow(other)) {
      if (neighbour == &node) continue;
      moveRecord(chart, node, where, *neighbour);
      return true;
    }
    return false;
  };
  // The search starts in the node's own row, which it may share with others; hence the node itself
  // is skipped above.
  for (int above = *row; above >= chart.rows().getFirstDiagramRow(); --above)
    if (moveBesideRow(above, Placement::after)) return;
  // Reached only if no other node stands in this row or above it. If there is none below either,
  // the record stays where it is.
  for (int below = *row + 1; below < chart.rows().getFirstFreeRow(); ++below)
    if (moveBesideRow(below, Placement::before)) return;
}

// A sort leaves it a choice only among its equals.
void followMember(const GroupTree& tree, const GroupEntry& entry, const RyLogicNode* unseen) {
  // Next to a neighbour that the sort tells apart from the node, the order of records has no say,
  // so only equal neighbours count. If none is equal, the record isn't moved.
  const RySortHandler order = memberOrderOf(tree);
  const auto isEqual = [&](const RyLogicNode& other) {
    return order.compare(tree.project().getDataTableHandler(), *entry.node, other) == 0;
  };
  RyBarChart& chart = tree.handler().getChart();
  const GroupEntry* const previous = entry.previous();
  const GroupEntry* const next = entry.next();
  if (unseen && isEqual(*unseen)) {
    moveRecord(chart, *entry.node, Placement::after, *unseen);
  } else if (previous && isEqual(*previous->node)) {
    moveRecord(chart, *entry.node, Placement::after, *previous->node);
  } else if (next && !next->subgroup && isEqual(*next->node)) {
    moveRecord(chart, *entry.node, Placement::before, *next->node);
  }
}

// In their own order, since a sort may decide that of the rows.
std::vector<RyNode*> recordsIn(GroupEntry& group) {
  // A group that doesn't own its node stands for one record, that of the node. Otherwise the
  // records of its members count, at any depth, but not those of its subgroups.
  if (!group.subgroup->ownsGroupNode()) return {&recordOf(group)};
  std::vector<RyNode*> records;
  walkFrom(group, [&](const GroupEntry& entry) {
    if (!entry.subgroup) records.push_back(&recordOf(entry));
  });
  // The records are moved as one block, and sorting by rank keeps their order within it.
  std::ranges::sort(records, {}, &RyNode::getRank);
  return records;
}

// A new chart has groups in the order of their first records.
void followGroup(GroupTree& tree, GroupEntry& moved) {
  if (areSubgroupsSorted(tree, *moved.holder)) return;
  GroupEntry* const next = moved.next();
  GroupEntry* const neighbour = next ? next : moved.previous();
  if (!neighbour || !neighbour->subgroup) return;
  // Those behind it make room.
  Arrivals& arrivals = tree.arrivals();
  // The group takes the number of the one behind it, or one more than that of the group before it
  // if it is now last.
  uint64_t number = arrivals.numberOf(*neighbour->subgroup) + (next ? 0 : 1);
  arrivals.setNumber(*moved.subgroup, number);
  // Numbers go up only as far as they collide. If the moved group takes 4 from the next one and 4,
  // 5 and 9 follow, these become 5, 6 and 9.
  for (const GroupEntry* each = next;
       each && each->subgroup && arrivals.numberOf(*each->subgroup) <= number; each = each->next())
    arrivals.setNumber(*each->subgroup, ++number);

  const std::vector<RyNode*> records = recordsIn(moved), others = recordsIn(*neighbour);
  // An empty group has no records to move or to stand beside; its new number is all that it gets.
  if (records.empty() || others.empty()) return;
  // The block must clear the whole neighbour, whose records may be scattered: it goes before the
  // lowest rank or after the highest.
  RyNode& other = next ? **std::ranges::min_element(others, {}, &RyNode::getRank)
                       : **std::ranges::max_element(others, {}, &RyNode::getRank);
  moveRecords(tree.handler().getChart(), records, next ? Placement::before : Placement::after,
              other);
}

// The records of an outline by levels stand as its rows do. In others those of siblings do, while
// children may stand anywhere.
void followOutline(RyBarChart& chart, GroupEntry& top) {
  std::vector<RyNode*> records;
  walkFrom(top, [&](const GroupEntry& entry) { records.push_back(&recordOf(entry)); });
  // The next sibling gives the place directly. Without one, it has to be found from the rows
  // above.
  if (const GroupEntry* const next = top.next())
    return moveRecords(chart, records, Placement::before, recordOf(*next));
  std::vector<RyNode*> above;
  if (!top.holder->isRoot()) above.push_back(top.holder->getNode()->getRecord());
  // Goes down from the previous sibling through the last child at each depth, to the row right
  // above. As children may stand anywhere, the highest rank among these and the parent decides:
  // with 3 for the parent, 9 for the sibling and 5 for its last child, the block goes behind 9.
  for (const GroupEntry* entry = top.previous(); entry;
       entry = entry->subgroup ? entry->subgroup->entries().last() : nullptr)
    above.push_back(&recordOf(*entry));
  if (above.empty()) return;
  moveRecords(chart, records, Placement::after,
              **std::ranges::max_element(above, {}, &RyNode::getRank));
}

}  // namespace

void takeRecordAlong(RyBarChart& chart, RyLogicNode& node, const RyLogicNode* unseen) {
  // The project counts as modified even if no record moves in the end, since the node has already
  // got its new place.
  chart.getProject().setModified(true);
  if (!chart.isGrouped()) return followRow(chart, node, unseen);
  GroupTree& tree = chart.getGroupHandler().tree();
  GroupEntry* const entry = tree.entryOf(&node);
  if (!entry) return;
  if (tree.isHierarchy()) return followOutline(chart, *entry);
  tree.whileMovingRecords(*entry, [&] {
    entry->subgroup ? followGroup(tree, *entry) : followMember(tree, *entry, unseen);
  });
}

}  // namespace app

/*
 * Works off the marks that changes to the tree have left, and passes the outcome on to the chart.
 * Data goes upwards first: the dates of members are summed up into their groups, and the fields
 * that depend on state and index are written. Then the entries are placed from the top down, those
 * with changed data are refreshed, and at last shared rows are ordered and packed and looks
 * renewed. The steps talk to each other through the shared marks, so their order in run() matters:
 * a step marks work that a later one takes up in the same run.
 */
#include "app/grouping/display/update_pass.h"

#include <algorithm>
#include <map>

#include "app/data/record.h"
#include "app/grouping/display/row_look.h"
#include "app/grouping/display/state_fields.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/grouped_chart.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/outline_filter.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_record.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "app/model/selection/record_events.h"

namespace app {
namespace {

// It follows from the entry's own state and from what the chart has of its group.
Showing wantedShowing(const GroupTree& tree, const GroupEntry& entry) {
  // The showing of the holder has to be settled before that of its entries, because it is read
  // here. The root has no entry and counts as a group with its own row.
  const RyBarGroup& holder = entry.shownIn();
  const Showing ofHolder = holder.isRoot() ? Showing::inOwnRow : holder.entry()->showing;
  if (entry.subgroup && entry.subgroup->isInvisible()) return Showing::nothing;
  // What lies in a folded or unseen group shares its fate: below a holder in a shared row,
  // everything is in that shared row too.
  if (ofHolder != Showing::inOwnRow) return ofHolder;
  // A subgroup only needs an open holder, a member also needs nodes below. So in an open group
  // that keeps its nodes in its row, subgroups get rows and members go on to the test for sharing.
  if (entry.subgroup ? !holder.isCollapsed() : holder.haveNodesOwnRows()) return Showing::inOwnRow;
  // Under grouping by levels a collapsed group never takes in its subgroups. They get
  // Showing::nothing, and their contents inherit it.
  const bool canShare = !entry.subgroup || tree.isHierarchy();
  return canShare && holder.areNodesInGroupRow() ? Showing::inSharedRow : Showing::nothing;
}

// A subgroup that is folded into an ancestor's row shows no summary bar there, nor a bar in its
// place.
bool hasSharedBar(const GroupEntry& entry) {
  return entry.showing == Showing::inSharedRow &&
         (!entry.subgroup || entry.subgroup->isGroupNodeShownInDiagram());
}

BarRole roleOf(const GroupTree& tree, const GroupEntry& entry) {
  const bool isPacked = entry.showing == Showing::inSharedRow && hostOf(entry).areNodesOptimized();
  return isPacked && !tree.isHierarchy() ? BarRole::packedMember : BarRole::member;
}

// What the parent has for itself is unknown to those who have only seen it with the dates of its
// children. So the application hears of it when it is shown again.
void noteDatesOfChildren(GroupTree& tree, RyLogicNode& parent, int layers) {
  if (!tree.isHierarchy() || !parent.noteDatesOfChildren(layers)) return;
  tree.project().records().markRecordModified(parent, NodeFlag::modified);
  tellRecordModified(tree.project(), *parent.getRecord(), Modification::start | Modification::end);
}

SharedRow kindOfRow(const RyBarGroup& group) {
  return group.areNodesOptimized() ? SharedRow::optimized : SharedRow::overlaid;
}

}  // namespace

UpdatePass::UpdatePass(GroupTree& tree) : tree_(tree), chart_(tree.chart()), marks_(tree.marks()) {}

void UpdatePass::run() {
  // The marks are not touched here, so a later run finds them when the tree is on display.
  if (!tree_.root() || !tree_.isOnDisplay()) return;
  if (tree_.codes().areRequested() && !chart_.defers(Update::structureCodes)) tree_.codes().renew();
  // Runs up to three times in a pass, since sorting and filtering can both leave new marks for
  // dates.
  const auto renewSummariesIfDue = [&] {
    const bool isAny = wantsAllSummaries_ || marks_.any(Mark::dates) || marks_.any(Mark::summary);
    if (isAny && !chart_.defers(Update::summaryBars)) renewSummaries();
  };
  renewSummariesIfDue();
  if (isDue(Mark::stray, Update::groupSorting)) {
    sortStrays(tree_, marks_.takeAll(Mark::stray));
    renewSummariesIfDue();  // those above a group that has moved
    // Summing up marks each group as stray again. Without this line the sums just renewed would
    // have the same groups sorted once more in the next run.
    marks_.clearAll(Mark::stray);
  }
  // Turns shifted entries into marks for state fields, and therefore comes before the step that
  // writes them.
  renewIndexes();
  renewStateFields();
  if (tree_.isHierarchy()) {
    // The filter needs the marks for data that the steps above have set. As it may change which
    // groups there are to see, sums and state fields follow once more.
    renewFiltering();
    renewSummariesIfDue();  // those of groups that come or go
    renewStateFields();
  }
  // Placing comes before refreshing, because it clears the mark for data of what it places. Both
  // leave marks for the shared rows and the looks, which come last.
  placeEntries();
  refreshEntries();
  arrangeSharedRows();
  renewLooks();
  SavedStates& states = tree_.savedStates();
  if (states.hasChanges() && !chart_.defers(Update::groupGraphics)) states.saveChanged();
  chart_.fitRows();
}

bool UpdatePass::isDue(Mark mark, Update kind) { return marks_.any(mark) && !chart_.defers(kind); }

// Asks neither for marks nor for what the chart defers. The marks for data that it leaves are
// worked off by the next run.
void UpdatePass::renewData() {
  tree_.codes().renew();
  renewSummaries();
  renewStateFields();
}

void UpdatePass::renewIndexes() {
  if (!isDue(Mark::shifted, Update::groupGraphics)) return;
  const bool linesCount = dependsOnMemberIndex(tree_);
  std::vector<GroupEntry*> shifted = marks_.takeAll(Mark::shifted);
  // Drops entries whose index nobody reads: neither does the look of the lines depend on it, nor
  // does their group number its entries. Their marks are already taken, so they cause no work.
  std::erase_if(shifted, [&](const GroupEntry* entry) {
    return !linesCount && !numbersItsEntries(tree_, *entry->holder);
  });
  // An index that changes moves those behind it as well, so one start for each group is enough. If
  // the entries 2 and 4 of five members are shifted, the loop starts at 2 and marks 2, 3 and 4.
  for (GroupEntry* first : firstInEachGroup(std::move(shifted))) {
    const bool isNumbered = numbersItsEntries(tree_, *first->holder);
    // Without numbering only members matter, and the loop ends at the first subgroup.
    for (GroupEntry* entry = first; entry && (isNumbered || !entry->subgroup);
         entry = entry->next()) {
      marks_.set(*entry, isNumbered ? Mark::stateFields : Mark::look);
    }
  }
}

void UpdatePass::renewStateFields() {
  while (GroupEntry* const entry = marks_.take(Mark::stateFields)) {
    writeStateFields(tree_, *entry);
    // The fields are part of what the filter, the bar and the table read, so the entry has to be
    // looked at again.
    marks_.set(*entry, Mark::data);
  }
}

// A filter judges the nodes of an outline by what they tell now.
void UpdatePass::renewFiltering() {
  NodeCollections& nodes = tree_.handler().getChart().nodes();
  if (!nodes.isFiltered()) return;
  // The marks are only read here, since refreshEntries() still needs them.
  marks_.forEach(Mark::data, [&](const GroupEntry& entry) { nodes.noteChangedNode(*entry.node); });
  if (nodes.hasUntestedNodes() && !chart_.defers(Update::filteredNodes))
    followFilter(tree_.handler());
}

void UpdatePass::renewSummaries() {
  RyBarChart& chart = tree_.handler().getChart();
  // A group of a level tells its dates also without a bar; a parent in the outline has its own.
  SummaryLayers layers;
  if (!tree_.isHierarchy()) {
    layers = findGroupDates(chart);
  } else if (getSummaryBarsVisible(tree_.handler())) {
    layers = findSummaryLayers(chart);
  }
  // The exchange stands first, so that a request is used up even when the layers have changed too.
  // New layers make the old tallies useless, as these are kept by layer.
  if (std::exchange(wantsAllSummaries_, false) || layers != summaryLayers_) {
    summaryLayers_ = std::move(layers);
    startSummariesAnew();
  }

  while (GroupEntry* const entry = marks_.take(Mark::dates)) {
    if (entry->subgroup) {
      // A subgroup has no dates to read at this point; it gets them from its entries further down.
      marks_.set(*entry, Mark::summary);
      continue;
    }
    noteDatesOfChildren(tree_, *entry->node, 0);
    RyBarGroup& holder = *entry->holder;
    // setDates() is false for dates that the entry already had, and then nothing above it is
    // summed up again.
    if (!holder.isRoot() && !summaryLayers_.empty() &&
        holder.summaryBar().setDates(*entry,
                                     readSummaryDates(chart, *entry->node, summaryLayers_))) {
      marks_.set(holder.entry(), Mark::summary);
    }
  }

  // The deepest first, so that each group is summed up once.
  std::map<int, std::vector<GroupEntry*>, std::greater<>> byLevel;
  for (GroupEntry* entry : marks_.takeAll(Mark::summary)) {
    // Only subgroups may bear this mark, as the subgroup is used without a test.
    byLevel[entry->subgroup->getLevel()].push_back(entry);
  }
  // Parents are added during the loop. With the descending order, level - 1 comes after the
  // current level, and inserting into a map leaves its iterators valid. A change at level 2 so
  // reaches level 1 and then level 0, where the root as parent ends it.
  for (const auto& [level, entries] : byLevel) {
    // Several children may have added the same parent. Going through the marks lets it be summed
    // up once.
    for (GroupEntry* entry : entries) marks_.set(*entry, Mark::summary);
    while (GroupEntry* const entry = marks_.take(Mark::summary)) {
      if (renewSummary(*entry->subgroup)) byLevel[level - 1].push_back(entry->holder->entry());
    }
  }
}

void UpdatePass::startSummariesAnew() {
  // Only forgets and marks. The tallies fill again when renewSummaries() works off the marks for
  // dates, which must therefore come afterwards.
  walkBelow(*tree_.root(), [&](GroupEntry& entry) {
    if (entry.subgroup) entry.subgroup->summaryBar().forgetAll();
    marks_.set(entry, Mark::dates);
  });
}

// True when the parent has to follow.
bool UpdatePass::renewSummary(RyBarGroup& group) {
  RyBarChart& chart = tree_.handler().getChart();
  if (group.getOwnRecord()) group.getOwnRecord()->catchUp(group);
  RyBarGroupSummaryBar& bar = group.summaryBar();
  DatesByLayer dates = bar.datesOfEntries(summaryLayers_.size());
  if (!tree_.isHierarchy() && group.isGroupNodeShownInDiagram()) {
    const DatesByLayer own = readSummaryDates(chart, *group.getNode(), summaryLayers_);
    // The bar of a related record counts in its group's span, as if it were one more entry.
    for (std::size_t layer = 0; layer < dates.size(); ++layer) dates[layer].add(own[layer]);
  }

  // Layers may exist without a GfLayer to draw them. Then the dates still go into the group's row,
  // but no bar is made.
  const bool hasBar =
      group.showsSummaryBars() && !summaryLayers_.empty() && summaryLayers_.front().layer;
  // Counted before the gaps are filled below, so that an outline parent's own dates are not taken
  // for those of its children.
  const auto layersOfChildren = std::ranges::count_if(dates, &SummaryDates::hasStart);
  if (!tree_.isHierarchy() || (hasBar && layersOfChildren > 0)) {
    // Happens before the gaps are filled, so the row receives only what was summed up.
    bar.writeIntoGroup(chart, summaryLayers_, dates);
  } else if (group.getNode()->showOwnDates()) {
    chart.changes().refreshNode(*group.getNode());
  }
  // With a start in the first of two layers only, the second gets the parent's own dates in an
  // outline, and empty ones under grouping by levels. The result serves both the bar and the
  // parent's sum.
  for (std::size_t layer = 0; layer < dates.size(); ++layer) {
    if (dates[layer].hasStart) continue;
    dates[layer] =
        tree_.isHierarchy() ? ownDatesOf(*group.getNode(), summaryLayers_[layer]) : SummaryDates();
  }

  if (hasBar && !group.entry()->isHidden) {
    // Has to be asked before the node is provided, since afterwards it would always be there. A
    // new node still lacks the state fields.
    if (!group.getSummaryNode()) marks_.set(group.entry(), Mark::stateFields);
    tree_.provideSummaryNode(group);
    bar.write(chart, summaryLayers_, dates);
  } else if (group.getSummaryNode()) {
    tree_.removeSummaryNode(group);
  }
  if (hasBar) noteDatesOfChildren(tree_, *group.getNode(), layersOfChildren);
  chart.changes().datesChanged(*group.getNode());
  marks_.set(group.entry(), Mark::data);
  marks_.set(group.entry(), Mark::stray);  // groups may be sorted by their dates
  RyBarGroup& parent = *group.entry()->holder;
  // Empty dates mean that there are no layers, as in an outline without summary bars. Then nothing
  // rises to the parent.
  return !parent.isRoot() && !dates.empty() &&
         parent.summaryBar().setDates(*group.entry(), std::move(dates));
}

void UpdatePass::placeEntries() {
  while (GroupEntry* const top = marks_.take(Mark::place)) {
    walkFrom(*top, [&](GroupEntry& entry) {
      // A hidden entry gets no place itself, but the walk goes on below it, as its contents may be
      // shown further up.
      if (entry.isHidden) return true;
      // What already has a place keeps it, and its contents are not visited from here.
      if (entry.showing != Showing::nothing) return false;
      // Stored before the walk goes down, because the entries below read it from their holder.
      entry.showing = wantedShowing(tree_, entry);
      if (entry.showing == Showing::nothing) return false;
      const bool hasOwnRow = entry.showing == Showing::inOwnRow;
      place(entry, tree_.rowOf(hasOwnRow ? entry : *hostOf(entry).entry()));
      return true;
    });
  }
}

void UpdatePass::place(GroupEntry& entry, int row) {
  // Placing shows the present data, so a refresh in the same run would only repeat it.
  marks_.clear(entry, Mark::data);
  if (entry.showing == Showing::inSharedRow) {
    // Written at once, as the step for state fields is already over when entries are placed.
    if (tree_.isHierarchy()) writeStateFields(tree_, entry);
    if (hasSharedBar(entry)) chart_.placeBar(*entry.node, row, roleOf(tree_, entry));
    RyBarGroup& host = hostOf(entry);
    if (sortsItsBars(host)) marks_.set(host.entry(), Mark::barOrder);
    marks_.set(host.entry(), Mark::packing);
    return;
  }
  if (entry.subgroup) {
    showGroupRow(*entry.subgroup, row);
  } else {
    chart_.placeBar(*entry.node, row, BarRole::member);
    chart_.showTableRow(*entry.node, row);
  }
  marks_.set(entry, Mark::look);
  marks_.set(entry, Mark::grids);
}

void UpdatePass::refreshEntries() {
  while (GroupEntry* const entry = marks_.take(Mark::data)) {
    if (entry->showing != Showing::nothing) refresh(*entry);
  }
}

void UpdatePass::refresh(GroupEntry& entry) {
  if (entry.showing == Showing::inSharedRow) {
    if (hasSharedBar(entry)) chart_.refreshBar(*entry.node, roleOf(tree_, entry));
    RyBarGroup& host = hostOf(entry);
    // A new bar always has its row sorted if the host sorts its bars; a changed one does so only
    // while sorting is immediate.
    if (tree_.handler().getSortImmediately() && sortsItsBars(host)) {
      marks_.set(host.entry(), Mark::barOrder);
    }
    if (host.areNodesOptimized()) marks_.set(host.entry(), Mark::packing);
    return;
  }
  if (entry.subgroup) {
    showGroupRow(*entry.subgroup, tree_.rowOf(entry));
  } else {
    chart_.refreshBar(*entry.node, BarRole::member);
    chart_.showTableRow(*entry.node, tree_.rowOf(entry));
  }
  marks_.set(entry, Mark::look);
  marks_.set(entry, Mark::grids);
}

// Serves placing and refreshing alike: a bar that is no longer wanted is removed, and a missing
// node is passed over. Whether the summary bar has dates was settled by the last write in
// renewSummary().
void UpdatePass::showGroupRow(RyBarGroup& group, int row) {
  const auto show = [&](GfNode* node, bool wanted) {
    if (node) wanted ? chart_.placeBar(*node, row, BarRole::head) : chart_.removeBar(*node);
  };
  const bool hasOwnBar = group.isGroupNodeShownInDiagram();
  const bool hasSummaryBar = group.isSummaryBarShown() && group.summaryBar().hasDates();
  show(group.getNode(), hasOwnBar);
  show(group.getSummaryNode(), hasSummaryBar);
  if (hasOwnBar && hasSummaryBar && group.getSummaryNode())
    chart_.stackByLayers(*group.getNode(), *group.getSummaryNode());
  chart_.showTableRow(*group.getNode(), row);
  if (group.isSelected()) chart_.showMark(*group.getNode(), true);
  if (!group.areNodesBelow()) marks_.set(group.entry(), Mark::packing);
}

void UpdatePass::arrangeSharedRows() {
  if (isDue(Mark::barOrder, Update::groupSorting)) {
    while (GroupEntry* const host = marks_.take(Mark::barOrder)) {
      const RyBarGroup& group = *host->subgroup;
      // The mark is used up without effect if the host has lost its row or now has its nodes
      // below.
      if (host->showing != Showing::inOwnRow || group.areNodesBelow()) continue;
      std::vector<RyLogicNode*> nodes;
      walkShownBelow(group, [&](GroupEntry& entry) {
        if (hasSharedBar(entry)) nodes.push_back(entry.node);
        return entry.showing == Showing::inSharedRow;
      });
      const bool isSorted = sortBars(tree_, group, nodes);
      // Three sorted bars get the ranks 1, 2 and 3. If sortBars() returns false, each gets 0.
      for (int rank = 0; RyLogicNode * node : nodes) {
        chart_.rankBar(*node, kindOfRow(group), isSorted ? ++rank : 0);
      }
      marks_.set(*host, Mark::packing);
    }
  }
  // Sorting above leaves marks for packing, so the new ranks are in place before the row is
  // arranged.
  if (!isDue(Mark::packing, Update::optimizedGroups)) return;
  while (GroupEntry* const host = marks_.take(Mark::packing)) {
    if (host->showing != Showing::inOwnRow || host->subgroup->areNodesBelow()) continue;
    chart_.arrangeRow(tree_.rowOf(*host), kindOfRow(*host->subgroup));
  }
}

void UpdatePass::renewLooks() {
  if (!marks_.any(Mark::look) && !marks_.any(Mark::grids) && !marks_.any(Mark::gridEnds)) return;
  // Returns before any mark is taken, so that looks and grids are made up for later.
  if (chart_.defers(Update::groupGraphics)) return;
  const auto forEachRow = [&](Mark mark, const auto& renew) {
    while (GroupEntry* const entry = marks_.take(mark)) {
      // Entries without their own row lose the mark here; place() sets it again once they get one.
      if (entry->showing == Showing::inOwnRow) renew(*entry);
    }
  };
  forEachRow(Mark::look, [&](GroupEntry& entry) {
    chart_.setLook(tree_.rowOf(entry), lookOfRow(tree_, entry));
  });
  forEachRow(Mark::grids, [&](GroupEntry& entry) {
    // Renewed grids need no stretching, hence grids come before grid ends.
    marks_.clear(entry, Mark::gridEnds);
    chart_.renewGrids(*entry.node);
  });
  forEachRow(Mark::gridEnds, [&](GroupEntry& entry) { chart_.stretchGrids(*entry.node); });
}

}  // namespace app

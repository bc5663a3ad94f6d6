/*
 * Holds the groups as a tree of entries and keeps the diagram's rows in step with it. A primitive
 * calls withdraw() while the totals still tell the old rows, changes the tree, has recount() carry
 * the new totals up, and then calls present(), which inserts rows by them; detach() and attach()
 * are the two halves of this for entries that go and come. What needs no answer at once is marked
 * for a later pass. offDisplay() and keepingRows() switch onDisplay_ off for larger work and bring
 * the rows up to date once, at its end.
 */
#include "app/grouping/tree/group_tree.h"

#include <algorithm>
#include <ranges>

#include "app/data/record.h"
#include "app/grouping/display/state_fields.h"
#include "app/grouping/display/summary_bar.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/grouped_chart.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/display_order.h"
#include "app/grouping/tree/group_record.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "foundation/collections/longest_ascent.h"
#include "vocabulary/node.h"

namespace app {
namespace {

// What the entry counts for in its group.
EntryTotals ownTotalsOf(const GroupEntry& entry) {
  if (!entry.subgroup) return {.entries = 1, .members = !entry.isHidden};
  const RyBarGroup& group = *entry.subgroup;
  EntryTotals own = group.entries().totals();
  if (!entry.isHidden) {
    // A group that is shown counts as one subgroup with its rows, and of its contents only the
    // folded groups are added up. A hidden one passes its totals on: with three shown members it
    // brings its holder members = 3.
    own = {.subgroups = 1,
           .subgroupRows = group.isInvisible() ? 0 : group.rowsWhenShown(),
           .folded = own.folded + group.isCollapsed()};
  }
  // Whatever lies below, the holder has one entry here. Without this a hidden group would count as
  // many as it contains.
  own.entries = 1;
  return own;
}

int rowsOf(const GroupEntry& entry) { return entry.rows(entry.shownIn().areNodesBelow()); }

// The last step is also taken when the work fails.
void runBefore(const std::function<void()>& lastStep, const std::function<void()>& work) {
  try {
    work();
  } catch (...) {
    lastStep();
    throw;
  }
  // Outside the try block, so that a last step that throws is not taken twice.
  lastStep();
}

}  // namespace

// Remembers for each holder the place of its candidate in `firsts` and replaces it when an entry
// with a lower index turns up. Entries 5 and 2 of one group and 4 of another give 2 and 4.
// Duplicates do no harm.
std::vector<GroupEntry*> firstInEachGroup(std::vector<GroupEntry*> entries) {
  std::unordered_map<const RyBarGroup*, std::size_t> places;
  std::vector<GroupEntry*> firsts;
  for (GroupEntry* entry : entries) {
    const auto [place, isNew] = places.try_emplace(entry->holder, firsts.size());
    if (isNew) firsts.push_back(entry);
    if (entry->index() < firsts[place->second]->index()) firsts[place->second] = entry;
  }
  return inDisplayOrder(firsts);
}

// Climbs as long as the group's own entry lies in a shared row too. The root ends the climb, since
// it has no entry to ask.
RyBarGroup& hostOf(const GroupEntry& entry) {
  RyBarGroup* host = &entry.shownIn();
  while (!host->isRoot() && host->entry()->showing == Showing::inSharedRow)
    host = host->getParent();
  return *host;
}

// savedStates_ and codes_ get the tree while it is still being built: members declared after them,
// such as root_, do not exist yet and must not be used by their constructors.
GroupTree::GroupTree(RyGroupHandler& handler, GroupedChart& chart)
    : handler_(handler), chart_(chart), savedStates_(*this), codes_(*this) {}

// Ends the entries while the marks, maps and codes that refer to them are still there.
GroupTree::~GroupTree() { clear(); }

RyMultiProject& GroupTree::project() const { return handler_.getChart().getProject(); }

RyBarGroup& GroupTree::provideRoot() {
  const bool wantsHierarchy = handler_.getCurrentState() == RyBarGroupingState::hierarchy;
  if (root_ && isHierarchy_ == wantsHierarchy) return *root_;
  clear();
  // Changed only after clear(), because detach() and endGroup() go by the kind of the tree that is
  // being dissolved.
  isHierarchy_ = wantsHierarchy;
  root_ = std::make_unique<RyBarGroup>(*this, nullptr, Text(), GroupFlags(), nullptr);
  codes_.readSettings();
  savedStates_.load();
  return *root_;
}

// An outline has one definition for all its levels. Otherwise a level outside 0 to n - 1 gives
// null: with three levels, 3 does.
RyBarGroupLevelInfo* GroupTree::levelInfo(int level) const {
  if (isHierarchy_) return handler_.getHierarchyLevelInfo();
  return level >= 0 && level < handler_.getNoOfGroupingLevels() ? handler_.getLevelInfo(level)
                                                                : nullptr;
}

GroupEntry* GroupTree::entryOf(const RyLogicNode* node) const {
  return node ? node->getGroupEntry() : nullptr;
}

RyBarGroup* GroupTree::groupOfSummaryNode(const GfNode* node) const {
  const auto found = groupsBySummaryNode_.find(node);
  return found == groupsBySummaryNode_.end() ? nullptr : found->second;
}

int GroupTree::rowOf(const GroupEntry& entry) const {
  return entry.isHidden ? RyBarGroup::kNoRow : firstRowOf(entry);
}

// Of a hidden entry that of its contents.
int GroupTree::firstRowOf(const GroupEntry& entry) const {
  if (!onDisplay_ || rowsOf(entry) == 0) return RyBarGroup::kNoRow;
  int row = -1;  // the root has no row of its own
  for (const GroupEntry* step = &entry; step;) {
    const RyBarGroup& group = step->shownIn();
    if (group.isCollapsed() || group.isInvisible()) return RyBarGroup::kNoRow;
    // Each step adds the rows before the entry and 1 for the row of the group above; the 1 too
    // many at the root is made up for by starting at -1. With two rows before it in a group that
    // has three before itself, an entry is in row -1 + (1 + 2) + (1 + 3) = 6.
    row += 1 + step->shownBefore().rows(group.areNodesBelow());
    step = group.entry();
  }
  return row;
}

GroupEntry* GroupTree::entryAtRow(int row) const {
  bool nodesBelow = true;
  for (const RyBarGroup* group = onDisplay_ ? root_.get() : nullptr; group;) {
    GroupEntry* const entry = group->entries().atRow(row, nodesBelow);
    if (!entry) return nullptr;
    // From here on the row is counted from the first row of this entry.
    row -= entry->totalsBefore().rows(nodesBelow);
    group = entry->subgroup.get();
    // A hidden entry has no row to step over, and its contents follow the setting of the group
    // they are shown in, so nodesBelow stays as it is.
    if (entry->isHidden) continue;
    // Row 0 is the entry's own; otherwise the count steps past it into the group. Looking for row
    // 5 with a group in row 3 leaves 2, then 1, the second row inside.
    if (row-- == 0) return entry;
    nodesBelow = group->areNodesBelow();
  }
  return nullptr;
}

GroupEntry& GroupTree::insertMember(RyBarGroup& holder, int index, RyLogicNode& node) {
  auto entry = std::make_unique<GroupEntry>(node);
  entry->isHidden = isHierarchy_ && chart_.hides(node);
  node.setGroupEntry(entry.get());
  GroupEntry& attached = attach(holder, index, std::move(entry));
  // After attach(), since the way up starts at the entry's holder.
  tellRecordsAbove(attached, &GroupRecord::noteEntry);
  return attached;
}

RyBarGroup& GroupTree::insertGroup(RyBarGroup& holder, int index,
                                   std::unique_ptr<RyBarGroup> owned) {
  ++shape_;
  RyBarGroup& group = *owned;
  auto entry = std::make_unique<GroupEntry>(std::move(owned));
  entry->isHidden = isHierarchy_ && chart_.hides(*group.node_);
  // The entry keeps its address when its ownership passes to the holder. These links must be there
  // before attach(), which recounts and finds rows by way of them.
  group.entry_ = entry.get();
  group.node_->setGroupEntry(entry.get());
  group.node_->setHeadedGroup(&group);
  attach(holder, index, std::move(entry));
  marks_.set(group.entry_, Mark::summary);
  return group;
}

void GroupTree::move(GroupEntry& entry, RyBarGroup& holder, int index) {
  if (entry.holder == &holder) {
    const int present = entry.index();
    // Taking the entry out moves those behind it up by one. From 1 to 4 it is put in at 3, and
    // from 1 to 2 it stays where it is.
    if (present < index) --index;
    if (present == index) return;
    attach(holder, index, detach(entry));
    return;
  }
  ++shape_;
  // The old groups are told while the entry still names its old holder, the new ones once it has
  // the new holder. A move within a group needs neither, as the groups above stay the same.
  tellRecordsAbove(entry, &GroupRecord::forgetEntry);
  attach(holder, index, detach(entry));
  tellRecordsAbove(entry, &GroupRecord::noteEntry);
}

void GroupTree::setHidden(GroupEntry& entry, bool hidden) {
  if (hidden == entry.isHidden) return;
  // Takes away the rows by the old state. The flag changes what the entry counts for, so it is
  // switched and recounted between withdraw() and present().
  withdraw(entry);
  entry.isHidden = hidden;
  recount(&entry);
  present(entry);
  // Entries directly below the root have no group entry to mark; Marks::set passes over the null.
  marks_.set(entry.shownIn().entry_, Mark::stateFields);
  if (entry.subgroup) marks_.set(entry, Mark::summary);
}

void GroupTree::whileMovingRecords(const GroupEntry& entry, const std::function<void()>& move) {
  tellRecordsAbove(entry, &GroupRecord::forgetEntry);
  move();
  tellRecordsAbove(entry, &GroupRecord::noteEntry);
}

void GroupTree::reorder(RyBarGroup& group, std::span<GroupEntry* const> order) {
  // The places before `index` are final already, so an entry never comes from there. To turn A B C
  // into C A B only C moves; A and B are then in place and move() returns at once. `order` must
  // hold each entry of the group once.
  for (int index = 0; GroupEntry * entry : order) move(*entry, group, index++);
}

void GroupTree::erase(GroupEntry& entry) {
  // Must come before detach(), which takes the holder from the entry and with it the way up.
  tellRecordsAbove(entry, &GroupRecord::forgetEntry);
  destroy(detach(entry));
}

void GroupTree::clear() {
  if (!root_) return;
  offDisplay([&] {
    while (GroupEntry* const last = root_->entries().last()) erase(*last);
    // With the root gone, presentAll() puts no rows back; withdrawAll() has deleted the old ones.
    root_.reset();
  });
}

void GroupTree::setFlags(RyBarGroup& group, GroupFlags flags) {
  if (group.isRoot() || flags == group.flags_) return;
  // A held layout costs a pass over all rows, and spares more for each that comes or goes.
  const int rowsInside = group.entries_.totals().rows(true);
  // With 400 rows in the diagram, a group with more than 50 inside holds the layout. With 80 rows
  // the limit is 16, not 10.
  if (rowsInside > std::max(16, root_->rowsWhenShown() / 8)) chart_.holdLayout();
  // While rows are kept, withdraw() does nothing. Taking the group's own bar and boxes out here
  // makes withdrawAllBut() treat it as one to be placed anew.
  keepsRows_ ? void(takeOneOutOfChart(*group.entry_)) : withdraw(*group.entry_);
  group.flags_ = flags;
  // The totals of the group depend on its flags, so present() would insert the wrong number of
  // rows without this.
  recount(group.entry_);
  present(*group.entry_);
  marks_.set(group.entry_, Mark::stateFields);
  for (GroupEntry& entry : group.entries_) {
    if (!entry.subgroup) marks_.set(entry, Mark::stateFields);
  }
}

void GroupTree::setCode(RyBarGroup& group, Text code) {
  if (code == group.code_) return;
  arrivals_.rename(group, [&] {
    RyBarGroup::ByCode& siblings = group.entry_->holder->subgroupsByCode_;
    // The code is the key of the map, so the group has to leave before it changes and come back
    // under the new one. It is erased by its iterator, as siblings may have the same code.
    siblings.erase(group.placeByCode_);
    group.code_ = std::move(code);
    group.placeByCode_ = siblings.emplace(group.code_, &group);
  });
}

// The flag and the set change together, so that isSelected questions and selectedGroups() agree.
// The root cannot be selected.
void GroupTree::setSelected(RyBarGroup& group, bool selected) {
  if (group.isRoot() || selected == group.selected_) return;
  group.selected_ = selected;
  if (selected) {
    selected_.insert(&group);
  } else {
    selected_.erase(&group);
  }
  chart_.showMark(*group.node_, selected);
}

void GroupTree::setRowNumbersActive(RyBarGroup& group) {
  // Works one way only, and only the first call marks. The mark on the first entry stands for all
  // behind it.
  if (!std::exchange(group.rowNumbersActive_, true)) {
    marks_.set(group.entries_.first(), Mark::shifted);
  }
}

void GroupTree::touch(GroupEntry& entry) {
  marks_.set(entry, Mark::data);
  marks_.set(entry, entry.subgroup ? Mark::summary : Mark::dates);
  tellRecordsAbove(entry, &GroupRecord::noteEntry);
}

// Calls `tell` on each group above that has a record of its own, up to but not including the root,
// and marks the summary of those whose record has to catch up. The entry must have a holder.
void GroupTree::tellRecordsAbove(const GroupEntry& entry,
                                 bool (GroupRecord::*tell)(const GroupEntry&)) {
  if (isHierarchy_) return;
  for (const RyBarGroup* above = entry.holder; !above->isRoot(); above = above->getParent()) {
    if (above->getOwnRecord() && (above->getOwnRecord()->*tell)(entry))
      marks_.set(above->entry_, Mark::summary);
  }
}

GfNode& GroupTree::provideSummaryNode(RyBarGroup& group) {
  if (!group.getSummaryNode()) {
    GfNode& node = group.summaryBar().createSummaryNode(project());
    // Lets the summary node be traced to the group's node, as the map does to the group itself.
    node.set(NodeAttr::standsFor, group.getNode());
    groupsBySummaryNode_[&node] = &group;
  }
  return *group.getSummaryNode();
}

void GroupTree::removeSummaryNode(RyBarGroup& group) {
  GfNode* const node = group.getSummaryNode();
  if (!node) return;
  // The chart and the map are told by the node, so they let go of it before the summary bar does.
  chart_.removeBar(*node);
  chart_.forgetNode(*node);
  groupsBySummaryNode_.erase(node);
  group.summaryBar().removeSummaryNode();
}

void GroupTree::offDisplay(const std::function<void()>& work) {
  // Within work that is off display already, the outermost call alone puts the rows back.
  if (!onDisplay_) return work();
  withdrawAll();
  runBefore([this] { presentAll(); }, work);
}

void GroupTree::withdrawAll() {
  // From now on firstRowOf() finds no rows and present() does nothing, so the primitives leave the
  // rows alone during the work.
  onDisplay_ = false;
  chart_.holdLayout();
  if (!root_) return;
  for (GroupEntry& entry : root_->entries_) takeOutOfChart(entry);
  chart_.deleteRows(0, root_->rowsWhenShown());
}

void GroupTree::presentAll() {
  onDisplay_ = true;
  if (!root_) return;
  chart_.deleteAllRows();
  chart_.insertRows(0, root_->rowsWhenShown());
  // The top entries are enough, since this mark covers all that lies below them.
  for (GroupEntry& entry : root_->entries_) marks_.set(entry, Mark::place);
}

void GroupTree::keepingRows(const std::function<void()>& work) {
  if (!onDisplay_ || !root_) return offDisplay(work);
  int formerRows = 0;
  // The walk goes from the top down, so the running number is the row the entry has in the diagram
  // now.
  for (GroupEntry* entry : entriesWithRows()) entry->keptRow = formerRows++;
  onDisplay_ = false;
  // With this, withdraw() returns at once, and with onDisplay_ off so does present(). The diagram
  // keeps exactly formerRows rows until `show` runs.
  keepsRows_ = true;
  chart_.holdLayout();
  const auto show = [&] {
    onDisplay_ = true;
    keepsRows_ = false;
    const std::vector<GroupEntry*> entries = entriesWithRows();
    // Deletion goes by the former row numbers and insertion by the new ones, so all deleting has
    // to be done first.
    withdrawAllBut(inFormerOrder(entries), formerRows);
    insertMissingRows(entries);
  };
  runBefore(show, work);
}

// From the top of the diagram down.
std::vector<GroupEntry*> GroupTree::entriesWithRows() const {
  std::vector<GroupEntry*> entries;
  walkShownBelow(*root_, [&](GroupEntry& entry) {
    if (rowsOf(entry) == 0) return false;
    entries.push_back(&entry);
    return entry.subgroup && !entry.subgroup->isCollapsed();
  });
  return entries;
}

// As many as possible, whose rows can stay as they are.
std::vector<GroupEntry*> GroupTree::inFormerOrder(const std::vector<GroupEntry*>& entries) {
  std::vector<GroupEntry*> shown;
  std::ranges::copy_if(entries, std::back_inserter(shown),
                       [](const GroupEntry* entry) { return entry->showing == Showing::inOwnRow; });
  std::vector<int64_t> rows;
  for (const GroupEntry* const entry : shown) rows.push_back(entry->keptRow);
  std::vector<GroupEntry*> kept;
  // Kept rows must be in the same order before and after. Former rows 0, 3, 1, 2 keep 0, 1 and 2,
  // and the entry from row 3 is taken out and placed anew.
  for (const std::size_t index : foundation::longestAscent(rows)) kept.push_back(shown[index]);
  return kept;
}

void GroupTree::withdrawAllBut(const std::vector<GroupEntry*>& kept, int formerRows) {
  std::vector<GroupEntry*> leaving;
  walkBelow(*root_, [&, next = kept.begin()](GroupEntry& entry) mutable {
    if (entry.subgroup) {
      // Rows in which a grid ends cannot be deleted, and any row may go below.
      chart_.liftGrids(*entry.node);
      marks_.set(entry, Mark::gridEnds);
    }
    // `kept` is in the order of this walk, so one iterator that moves along is enough.
    if (next != kept.end() && *next == &entry) {
      ++next;
      return;
    }
    if (entry.showing != Showing::nothing) leaving.push_back(&entry);
    if (!entry.isHidden) marks_.set(entry, Mark::place);
  });
  // From the last row up, where the boxes of a table go cheaply.
  for (GroupEntry* entry : leaving | std::views::reverse) takeOneOutOfChart(*entry);

  GroupEntry* below = nullptr;
  // Deletes the rows between two kept entries. Going from the bottom up leaves the former numbers
  // above valid: of 6 rows with 1 and 4 kept, it deletes row 5, then 2 and 3, then 0.
  const auto deleteBetween = [&](GroupEntry* above) {
    const int first = above ? above->keptRow + 1 : 0;
    const int count = (below ? below->keptRow : formerRows) - first;
    if (count == 0) return;
    chart_.deleteRows(first, count);
    // These two become neighbours. At either end of the diagram one of them is null and is passed
    // over.
    marks_.set(above, Mark::look);
    marks_.set(below, Mark::look);
  };
  for (GroupEntry* entry : kept | std::views::reverse) {
    deleteBetween(entry);
    below = entry;
  }
  deleteBetween(nullptr);
}

// An entry that is new or has moved has got the mark for its state fields, or once those are
// written that for its data.
void GroupTree::insertMissingRows(const std::vector<GroupEntry*>& entries) {
  const int count = static_cast<int>(entries.size());
  const auto renewLook = [&](int row) {
    if (row >= 0 && row < count) marks_.set(*entries[row], Mark::look);
  };
  // Goes one step past the last entry, so that new rows at the very end are inserted too.
  for (int row = 0, firstNew = 0; row <= count; ++row) {
    // After withdrawAllBut() only kept entries still show something, so all others lack a row.
    const bool isNew = row < count && entries[row]->showing == Showing::nothing;
    if (!isNew) {
      // A run of new rows goes in at once when the next kept row is met. With new entries in rows
      // 2 and 3, two rows are inserted at 2 when row 4 is reached.
      chart_.insertRows(firstNew, row - firstNew);
      firstNew = row + 1;
    }
    const auto has = [&](Mark mark) { return row < count && Marks::has(*entries[row], mark); };
    if (isNew || has(Mark::stateFields) || has(Mark::data)) {
      // The first row behind the entry and its contents. For a group in row 4 with three rows in
      // all this is 7, and rows 3, 6 and 7 get a new look.
      const int behind = row + rowsOf(*entries[row]);
      for (const int beside : {row - 1, behind - 1, behind}) renewLook(beside);
    }
  }
}

GroupEntry& GroupTree::attach(RyBarGroup& holder, int index, std::unique_ptr<GroupEntry> owned) {
  GroupEntry& entry = holder.entries_.insert(index, std::move(owned));
  entry.holder = &holder;
  if (RyBarGroup* const group = entry.subgroup.get()) {
    group->placeByCode_ = holder.subgroupsByCode_.emplace(group->code_, group);
    if (group->level_ != holder.level_ + 1) setLevels(entry);
    marks_.set(holder.entry_, Mark::stateFields);
  }
  // The entry's own totals come first, as recount() starts one level higher, with the holder.
  holder.entries_.setOwnTotals(entry, ownTotalsOf(entry));
  recount(holder.entry_);
  if (isHierarchy_) marks_.set(entry, Mark::codes);

  for (const Mark mark : {Mark::shifted, Mark::stateFields, Mark::dates}) marks_.set(entry, mark);
  // Last, since the row is found from the totals of all groups above.
  present(entry);
  return entry;
}

std::unique_ptr<GroupEntry> GroupTree::detach(GroupEntry& entry) {
  RyBarGroup& holder = *entry.holder;
  // Needs the holder and the old totals to find the rows.
  withdraw(entry);
  if (isHierarchy_) {
    // Codes are worked out from the place in the tree, so they are written down while the entry
    // still has one.
    codes_.keepBelow(entry);
    marks_.set(entry.next(), Mark::codes);
  }
  if (entry.subgroup) {
    holder.subgroupsByCode_.erase(entry.subgroup->placeByCode_);
    marks_.set(holder.entry_, Mark::stateFields);
  }
  holder.summaryBar().forget(entry);
  marks_.set(holder.entry_, Mark::summary);
  // Marked before the removal, after which the entry no longer knows who follows it.
  marks_.set(entry.next(), Mark::shifted);

  std::unique_ptr<GroupEntry> owned = holder.entries_.remove(entry);
  entry.holder = nullptr;
  recount(holder.entry_);
  return owned;
}

// From the last to the first, so that no destructor has more than one entry to end.
void GroupTree::destroy(std::unique_ptr<GroupEntry> top) {
  const bool keepsFields = handler_.getChart().state().destroying;
  const std::vector<GroupEntry*> doomed = collectFrom(*top);
  for (GroupEntry* entry : doomed | std::views::reverse) {
    takeOneOutOfChart(*entry);  // unless it has been withdrawn
    // The queues hold plain pointers and must lose them before the entry ends.
    marks_.forget(*entry);
    entry->node->setGroupEntry(nullptr);
    if (!keepsFields) clearStateFields(*entry->node);
    if (entry->subgroup) endGroup(*entry->subgroup);
    // Ends the entry. The top one has no holder any more and ends with `top`.
    if (entry->holder) entry->holder->entries_.remove(*entry);
  }
}

void GroupTree::endGroup(RyBarGroup& group) {
  ++shape_;
  selected_.erase(&group);
  removeSummaryNode(group);
  RyLogicNode& node = *group.node_;
  node.setHeadedGroup(nullptr);
  // The node of an outline outlives its group, so it stays known to the chart.
  if (isHierarchy_) return;
  chart_.forgetNode(node);
  if (!group.ownsGroupNode()) node.getRecord()->releaseGfDCUser();
}

void GroupTree::setLevels(GroupEntry& top) {
  walkFrom(top, [&](GroupEntry& entry) {
    // Holders are visited before their contents, so the level above is right already.
    if (entry.subgroup) entry.subgroup->level_ = entry.holder->level_ + 1;
    marks_.set(entry, Mark::stateFields);
  });
}

void GroupTree::recount(GroupEntry* changed) {
  for (GroupEntry* entry = changed; entry; entry = entry->holder->entry_) {
    // When the totals of an entry come out the same, nothing above it can change either.
    if (!entry->holder->entries_.setOwnTotals(*entry, ownTotalsOf(*entry))) return;
  }
}

void GroupTree::withdraw(GroupEntry& entry) {
  if (keepsRows_) return;
  // Has to come before takeOutOfChart(), which resets `showing`, by which the host is found.
  if (entry.isHidden || entry.showing == Showing::inSharedRow)
    marks_.set(hostOf(entry).entry_, Mark::packing);
  takeOutOfChart(entry);
  const int row = firstRowOf(entry);
  if (row == RyBarGroup::kNoRow) return;
  markAround(entry, row, rowsOf(entry));
  // A row in which a grid ends cannot be deleted.
  for (const RyBarGroup* above = entry.holder; !above->isRoot(); above = above->getParent()) {
    chart_.liftGrids(*above->node_);
  }
  chart_.deleteRows(row, rowsOf(entry));
}

void GroupTree::present(GroupEntry& entry) {
  if (!onDisplay_) return;
  // Set even when the entry has no row, as its bar may lie in the row of a group.
  marks_.set(entry, Mark::place);
  const int row = firstRowOf(entry);
  if (row == RyBarGroup::kNoRow) return;
  chart_.insertRows(row, rowsOf(entry));
  markAround(entry, row, rowsOf(entry));
}

void GroupTree::takeOutOfChart(GroupEntry& top) {
  // The result says whether to go on below. The contents of a hidden entry can show although it
  // does not.
  walkFrom(top, [&](GroupEntry& entry) { return entry.isHidden || takeOneOutOfChart(entry); });
}

// False when it was not there. Then its contents aren't either.
bool GroupTree::takeOneOutOfChart(GroupEntry& entry) {
  // Resetting it at once makes a second call for the same entry harmless.
  const Showing was = std::exchange(entry.showing, Showing::nothing);
  if (was == Showing::nothing) return false;
  if (was == Showing::inOwnRow) {
    chart_.removeGrids(*entry.node);
    chart_.removeTableRow(*entry.node);
  } else if (isHierarchy_) {
    marks_.set(entry, Mark::stateFields);  // they were those of the row's group
  }
  chart_.removeBar(*entry.node);
  GfNode* const summary = entry.subgroup ? entry.subgroup->getSummaryNode() : nullptr;
  if (summary) chart_.removeBar(*summary);
  return true;
}

// The look of a row depends on its neighbours, and grids reach to the end of their groups.
void GroupTree::markAround(const GroupEntry& entry, int row, int count) {
  marks_.set(entryAtRow(row - 1), Mark::look);
  marks_.set(entryAtRow(row + count), Mark::look);
  for (GroupEntry* above = entry.holder->entry_; above; above = above->holder->entry_) {
    marks_.set(*above, Mark::gridEnds);
  }
}

}  // namespace app

/*
 * Keeps the entries of a group in a tree whose nodes carry the sums of what hangs below them, so
 * that an index, a row or a count comes from one path. A change to a node's own totals or its
 * children calls for a recount of it and of those above. Numbering is lazy: a count leaves marks
 * on whole subtrees, number() reads them on its way up, and changes of structure first push them
 * down along the path they touch.
 */
#include "app/grouping/tree/entry_list.h"

#include <utility>

#include "app/grouping/group.h"

// The list is a treap: in the order of the entries from left to right, and a heap by their random
// priorities.
namespace app {

EntryTotals& EntryTotals::operator+=(const EntryTotals& more) {
  entries += more.entries;
  members += more.members;
  subgroups += more.subgroups;
  subgroupRows += more.subgroupRows;
  folded += more.folded;
  return *this;
}

GroupEntry::GroupEntry(RyLogicNode& member) : node(&member), own_{.entries = 1, .members = 1} {}

// The node is read before the group is moved from, since node is declared before subgroup.
GroupEntry::GroupEntry(std::unique_ptr<RyBarGroup> group)
    : node(group->getNode()), subgroup(std::move(group)), own_{.entries = 1, .subgroups = 1} {}

GroupEntry::~GroupEntry() = default;

GroupEntry* GroupEntry::neighbour(Side side) const {
  if (GroupEntry* entry = below_[side]) {
    while (entry->below_[1 - side]) entry = entry->below_[1 - side];
    return entry;
  }
  const GroupEntry* entry = this;
  while (entry->above_ && entry->above_->below_[side] == entry) entry = entry->above_;
  return entry->above_;
}

EntryTotals GroupEntry::totalsBefore() const {
  EntryTotals sum = below_[kLeft] ? below_[kLeft]->totals_ : EntryTotals{};
  for (const GroupEntry* entry = this; entry->above_; entry = entry->above_) {
    const GroupEntry& above = *entry->above_;
    // A parent stands before this entry, together with its left subtree, only if the way up comes
    // from its right child.
    if (above.below_[kRight] != entry) continue;
    sum += above.own_;
    if (above.below_[kLeft]) sum += above.below_[kLeft]->totals_;
  }
  return sum;
}

int GroupEntry::number() const {
  int number = number_;
  int before = entriesOnTheLeft();
  for (const GroupEntry* entry = this;; entry = entry->above_) {
    // The highest mark wins: it stems from the latest count and makes those below it stale.
    if (entry->countedBefore_ != kNotCounted) number = entry->countedBefore_ + before + 1;
    if (!entry->above_) return number;
    if (entry->above_->below_[kRight] == entry) before += entry->above_->entriesOnTheLeft() + 1;
  }
}

// Before entries come or go below it.
void GroupEntry::passNumbersOn() {
  const int before = std::exchange(countedBefore_, kNotCounted);
  if (before == kNotCounted) return;
  // With a mark of 4 and two entries on the left, this one becomes 7, the left subtree is marked 4
  // and the right one 7. Older marks there are overwritten.
  number_ = before + entriesOnTheLeft() + 1;
  if (below_[kLeft]) below_[kLeft]->countedBefore_ = before;
  if (below_[kRight]) below_[kRight]->countedBefore_ = number_;
}

RyBarGroup& GroupEntry::shownIn() const {
  RyBarGroup* group = holder;
  while (!group->isRoot() && group->entry()->isHidden) group = group->entry()->holder;
  return *group;
}

EntryTotals GroupEntry::shownBefore() const {
  EntryTotals sum = totalsBefore();
  for (const GroupEntry* above = holder->entry(); above && above->isHidden;
       above = above->holder->entry()) {
    sum += above->totalsBefore();
  }
  return sum;
}

void GroupEntry::recount() {
  totals_ = own_;
  for (const GroupEntry* side : below_) {
    if (side) totals_ += side->totals_;
  }
}

EntryList::~EntryList() {
  while (top_) remove(*last());
}

// Descends with a position relative to the subtree. With 3 on the left and 1 of its own, position
// 5 becomes 1 on the right. An entry that measures 0 is passed over; a position below 0 or past
// the end runs into null.
template <class Measure>
GroupEntry* EntryList::find(int position, Measure measure) const {
  for (GroupEntry* entry = top_; entry;) {
    GroupEntry* const left = entry->below_[GroupEntry::kLeft];
    const int start = left ? measure(left->totals_) : 0;
    const int end = start + measure(entry->own_);
    if (position < start) {
      entry = left;
    } else if (position < end) {
      return entry;
    } else {
      position -= end;
      entry = entry->below_[GroupEntry::kRight];
    }
  }
  return nullptr;
}

GroupEntry* EntryList::at(int index) const {
  return find(index, [](const EntryTotals& totals) { return totals.entries; });
}

GroupEntry* EntryList::atRow(int row, bool nodesBelow) const {
  return find(row, [=](const EntryTotals& totals) { return totals.rows(nodesBelow); });
}

GroupEntry& EntryList::insert(int index, std::unique_ptr<GroupEntry> owned) {
  GroupEntry& entry = *owned.release();
  GroupEntry** link = &top_;
  while (GroupEntry* const above = *link) {
    above->passNumbersOn();
    const GroupEntry* const left = above->below_[GroupEntry::kLeft];
    const int before = left ? left->totals_.entries : 0;
    // An index equal to the count on the left goes left, so the new entry lands before the one
    // that had this index.
    const bool goesRight = index > before;
    if (goesRight) index -= before + 1;
    entry.above_ = above;
    link = &above->below_[goesRight];
  }
  *link = &entry;
  entry.priority_ = nextPriority();
  // The sums must be right before the rotations, which recount just the two nodes they turn.
  recountUpwards(&entry);
  while (entry.above_ && entry.above_->priority_ < entry.priority_) rotateUp(entry);
  entry.number_ = entry.previous() ? entry.previous()->number() : 0;
  return entry;
}

// Turns the entry down to a leaf, each time below its child of higher priority, which keeps the
// heap order among the rest. left and right are references and follow the rotations.
std::unique_ptr<GroupEntry> EntryList::remove(GroupEntry& entry) {
  passNumbersOnTo(entry);
  auto& [left, right] = entry.below_;
  while (left || right) {
    rotateUp(!right || (left && left->priority_ > right->priority_) ? *left : *right);
  }
  linkTo(entry) = nullptr;
  recountUpwards(entry.above_);
  entry.above_ = nullptr;
  return std::unique_ptr<GroupEntry>(&entry);
}

// With first at index 3 and two entries in its right subtree, it gets 4, the subtree a mark of 4
// for 5 and 6, and the next one behind them 7.
void EntryList::count(GroupEntry& first) {
  passNumbersOnTo(first);
  int number = first.index();
  for (GroupEntry *entry = &first, *from = nullptr; entry; from = entry, entry = entry->above_) {
    GroupEntry* const right = entry->below_[GroupEntry::kRight];
    if (from && from == right) continue;  // it stands before the first
    entry->number_ = ++number;
    if (!right) continue;
    right->countedBefore_ = number;
    number += right->totals_.entries;
  }
}

// Marks have to go down from the top, so the path is found by index instead of being climbed.
void EntryList::passNumbersOnTo(const GroupEntry& entry) {
  int index = entry.index();
  for (GroupEntry* step = top_;;) {
    step->passNumbersOn();
    const int before = step->entriesOnTheLeft();
    if (index == before) return;
    step = step->below_[index > before];
    if (index > before) index -= before + 1;
  }
}

bool EntryList::setOwnTotals(GroupEntry& entry, const EntryTotals& own) {
  if (entry.own_ == own) return false;
  entry.own_ = own;
  recountUpwards(&entry);
  return true;
}

GroupEntry*& EntryList::linkTo(const GroupEntry& entry) {
  if (!entry.above_) return top_;
  return entry.above_->below_[entry.above_->below_[GroupEntry::kRight] == &entry];
}

void EntryList::rotateUp(GroupEntry& entry) {
  GroupEntry& above = *entry.above_;
  // The parent has no mark left at this point. That of the child must reach its own children
  // before one of them changes parents.
  entry.passNumbersOn();
  const bool isRight = above.below_[GroupEntry::kRight] == &entry;
  linkTo(above) = &entry;
  entry.above_ = above.above_;

  GroupEntry* const between = entry.below_[!isRight];
  above.below_[isRight] = between;
  if (between) between->above_ = &above;
  entry.below_[!isRight] = &above;
  above.above_ = &entry;

  // The former parent goes first, as its sum now enters that of the entry.
  above.recount();
  entry.recount();
}

void EntryList::recountUpwards(GroupEntry* entry) {
  for (; entry; entry = entry->above_) entry->recount();
}

uint32_t EntryList::nextPriority() {
  random_ ^= random_ << 13;
  random_ ^= random_ >> 17;
  random_ ^= random_ << 5;
  return random_;
}

}  // namespace app

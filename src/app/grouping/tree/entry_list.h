#pragma once

#include <cstdint>
#include <memory>

#include "app/grouping/tree/marks.h"
#include "app/grouping/tree/summary_dates.h"
#include "foundation/core/entry_value.h"

namespace app {

class RyBarGroup;
class RyLogicNode;

// What a run of entries adds up to. Members, subgroups and rows are those that a filter shows; the
// contents of a hidden subgroup stand in its place.
struct EntryTotals {
  int entries = 0;
  int members = 0;
  int subgroups = 0;
  int subgroupRows = 0;
  int folded = 0;  // groups on any level

  int shown() const { return members + subgroups; }
  // Members take rows only in a group that shows them below its own.
  int rows(bool nodesBelow) const { return subgroupRows + (nodesBelow ? members : 0); }
  EntryTotals& operator+=(const EntryTotals& more);
  bool operator==(const EntryTotals&) const = default;
};

// What the chart has of an entry at present.
enum class Showing : uint8_t {
  nothing,
  inSharedRow,  // its bar lies in the row of a group above it
  inOwnRow,
};

// A member node or a subgroup, in the list of the group that holds it. An outline holds all nodes,
// also those that a filter hides.
class GroupEntry final : public foundation::TextSource {
 public:
  explicit GroupEntry(RyLogicNode& member);
  explicit GroupEntry(std::unique_ptr<RyBarGroup> group);
  ~GroupEntry();

  RyLogicNode* const node;  // of a subgroup its group node
  const std::unique_ptr<RyBarGroup> subgroup;
  RyBarGroup* holder = nullptr;
  Showing showing = Showing::nothing;
  bool isHidden = false;  // by a filter; GroupTree::setHidden changes it
  int keptRow = 0;        // see GroupTree::keepingRows
  DatesByLayer dates;     // that the summary bar of its group counts
  Marks::Places marks{};

  // Null at the ends of the list.
  GroupEntry* next() const { return neighbour(kRight); }
  GroupEntry* previous() const { return neighbour(kLeft); }
  EntryTotals totalsBefore() const;
  int index() const { return totalsBefore().entries; }
  // Its place among its siblings when they were last counted, from 1. One that has come since has
  // that of the one before it.
  int number() const;
  int rows(bool nodesBelow) const { return own_.rows(nodesBelow); }

  // Whether its record has its structure code from here, and that code. See OutlineCodes.
  bool tellsCode = false;
  std::u16string_view text() const override;
  void replaced() override;

  // The group in which it shows: the nearest one above it that is not hidden. And what shows before
  // it there.
  RyBarGroup& shownIn() const;
  EntryTotals shownBefore() const;

 private:
  friend class EntryList;
  enum Side { kLeft, kRight };
  static constexpr int kNotCounted = -1;

  GroupEntry* neighbour(Side side) const;
  void recount();
  int entriesOnTheLeft() const { return below_[kLeft] ? below_[kLeft]->totals_.entries : 0; }
  void passNumbersOn();

  GroupEntry* above_ = nullptr;
  GroupEntry* below_[2] = {};
  uint32_t priority_ = 0;
  EntryTotals own_;
  EntryTotals totals_;  // of this entry and all that hang below it
  int number_ = 0;
  // How many came before those, if they have been counted together since each has got its number.
  int countedBefore_ = kNotCounted;
  mutable foundation::EntryValue code_;
};

// Owns the entries of a group. It is a balanced tree that counts, so that everything but a walk
// over all entries costs O(log n).
class EntryList {
 public:
  EntryList() = default;
  EntryList(const EntryList&) = delete;
  EntryList& operator=(const EntryList&) = delete;
  ~EntryList();

  EntryTotals totals() const { return top_ ? top_->totals_ : EntryTotals{}; }
  int size() const { return totals().entries; }
  bool empty() const { return !top_; }

  // All answer null outside of the list.
  GroupEntry* at(int index) const;
  GroupEntry* first() const { return at(0); }
  GroupEntry* last() const { return at(size() - 1); }
  // The entry that takes a row, counted from the first row of the first entry.
  GroupEntry* atRow(int row, bool nodesBelow) const;

  GroupEntry& insert(int index, std::unique_ptr<GroupEntry> entry);
  std::unique_ptr<GroupEntry> remove(GroupEntry& entry);
  // Numbers this entry and all behind it anew.
  void count(GroupEntry& first);
  // False when the entry counts as that already.
  bool setOwnTotals(GroupEntry& entry, const EntryTotals& own);

  struct Iterator {
    GroupEntry* entry;
    GroupEntry& operator*() const { return *entry; }
    void operator++() { entry = entry->next(); }
    bool operator==(const Iterator&) const = default;
  };
  Iterator begin() const { return {first()}; }
  Iterator end() const { return {nullptr}; }

 private:
  template <class Measure>
  GroupEntry* find(int position, Measure measure) const;
  GroupEntry*& linkTo(const GroupEntry& entry);
  void rotateUp(GroupEntry& entry);
  void passNumbersOnTo(const GroupEntry& entry);
  static void recountUpwards(GroupEntry* entry);
  uint32_t nextPriority();

  GroupEntry* top_ = nullptr;
  uint32_t random_ = 0x9e3779b9;
};

}  // namespace app

#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace app {

class GroupEntry;

// What the chart still lacks of an entry, in the order in which the pass sees to it.
enum class Mark {
  codes,        // of an outline: those of this entry and of all that follow it
  shifted,      // this entry and those behind it have other indexes
  stateFields,  // the fields that tell its level and its group's state
  dates,        // what it adds to the summary bar of its group
  summary,      // of a group: its summary bar
  stray,        // it may no longer stand where the sort wants it
  place,        // its bars and table boxes, with all below it
  data,         // what it shows depends on data that have changed
  barOrder,     // of a group: the order of the bars in its row
  packing,      // of a group: the sub-rows of its row
  look,         // the lines and the format of its row
  grids,        // its grids and date lines
  gridEnds,     // of a group: how far they reach
};

// For each mark a queue of the entries that have it, each once. All of it costs O(1).
class Marks {
 public:
  static constexpr std::size_t kKinds = static_cast<std::size_t>(Mark::gridEnds) + 1;
  // Kept by each entry: where it stands in the queues, counted from 1.
  using Places = std::array<uint32_t, kKinds>;

  void set(GroupEntry& entry, Mark mark);
  void set(GroupEntry* entry, Mark mark) {
    if (entry) set(*entry, mark);
  }
  static bool has(const GroupEntry& entry, Mark mark);
  void clear(GroupEntry& entry, Mark mark);
  void forget(GroupEntry& entry);  // before it ends

  std::size_t count(Mark mark) const { return queues_[static_cast<std::size_t>(mark)].waiting; }
  bool any(Mark mark) const { return count(mark) > 0; }
  // The one that has waited longest, which loses the mark; null when none is left.
  GroupEntry* take(Mark mark);
  std::vector<GroupEntry*> takeAll(Mark mark);
  void clearAll(Mark mark);
  template <class Visit>
  void forEach(Mark mark, Visit visit) const {
    for (GroupEntry* entry : queues_[static_cast<std::size_t>(mark)].entries)
      if (entry) visit(*entry);
  }

 private:
  struct Queue {
    std::vector<GroupEntry*> entries;  // with nulls for those that have lost the mark
    std::size_t next = 0;
    std::size_t waiting = 0;
  };
  std::array<Queue, kKinds> queues_;
};

}  // namespace app

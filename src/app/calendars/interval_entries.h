#pragma once

#include <memory>
#include <vector>

#include "app/engine_names.h"

namespace app {

class RyInterval;

// The engine's copies of an interval bear a number, its data index. By that, shift ribbons find its
// text and calendar grids its look: in the two containers that this class keeps for a document.
class IntervalEntries {
 public:
  explicit IntervalEntries(GfProject& project);
  ~IntervalEntries();

  GfDataContainer& texts() const { return *texts_; }
  GfDataContainer& highlights() const { return *highlights_; }
  RyInterval* ownerOf(int index) const;  // null for a number that is free

 private:
  friend class IntervalEntry;

  std::unique_ptr<GfDataContainer> texts_;
  std::unique_ptr<GfDataContainer> highlights_;
  std::vector<RyInterval*> owners_;
  std::vector<int> free_;
};

// Holds one data index. Its end empties both entries.
class IntervalEntry {
 public:
  IntervalEntry(IntervalEntries& entries, RyInterval& owner);
  ~IntervalEntry();
  IntervalEntry(const IntervalEntry&) = delete;
  IntervalEntry& operator=(const IntervalEntry&) = delete;

  int index() const { return index_; }
  void setText(TextView text);
  void setHighlight(const GfHighlight* highlight);

 private:
  IntervalEntries& entries_;
  int index_;
};

}  // namespace app

/*
 * Gives each interval that asks for one a number, and writes its text and its look into two
 * containers under that number. IntervalEntry takes the number when it is made and gives it back
 * at its end. Free numbers form a stack, so the one freed last is used first, and owners_ grows
 * only when none is free.
 */
#include "app/calendars/interval_entries.h"

#include "wrapper/appearance.h"
#include "wrapper/data.h"

namespace app {

IntervalEntries::IntervalEntries(GfProject& project)
    : texts_(std::make_unique<GfSetDataContainer>(project)),
      highlights_(std::make_unique<GfSetDataContainer>(project)) {
  highlights_->set(DataContainerAttr::countsHighlightUses, true);
}

IntervalEntries::~IntervalEntries() = default;

RyInterval* IntervalEntries::ownerOf(int index) const {
  return index >= 0 && index < std::ssize(owners_) ? owners_[index] : nullptr;
}

IntervalEntry::IntervalEntry(IntervalEntries& entries, RyInterval& owner) : entries_(entries) {
  if (entries.free_.empty()) {
    entries.free_.push_back(static_cast<int>(entries.owners_.size()));
    entries.owners_.emplace_back();
  }
  index_ = entries.free_.back();
  entries.free_.pop_back();
  entries.owners_[index_] = &owner;
}

// Both entries are emptied while the number is still held. Once it is among the free ones, the
// next interval may take it.
IntervalEntry::~IntervalEntry() {
  setText({});
  setHighlight(nullptr);
  entries_.owners_[index_] = nullptr;
  entries_.free_.push_back(index_);
}

void IntervalEntry::setText(TextView text) { entries_.texts_->writeEntry(index_, text); }

void IntervalEntry::setHighlight(const GfHighlight* highlight) {
  entries_.highlights_->writeObjectEntry(index_, highlight);
}

}  // namespace app

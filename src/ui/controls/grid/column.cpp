/*
 * Holds the entries of a drop-down list, and beside them a multiset of their texts in capitals
 * that answers whether a text is there without a walk through the list. Every change has to reach
 * both. Sorting waits until the entries are read, so many can be added at the cost of one sort.
 */
#include "ui/controls/grid/column.h"

#include <algorithm>
#include <utility>

#include "app/base/texts/text.h"

namespace ui {

const std::vector<ComboEntry>& ComboEntries::inOrder() const {
  // While sorting is off the flag stays untouched, so entries added then are still sorted once it
  // is turned on.
  if (keepsSorted_ && !std::exchange(isSorted_, true)) {
    std::ranges::stable_sort(entries_, {}, &ComboEntry::text);
  }
  return entries_;
}

bool ComboEntries::contains(TextView text) const {
  return capitals_.contains(app::inCapitals(text));
}

int ComboEntries::findWhole(TextView text) const {
  // The exact case wins: with "AB" and "ab" in the list, "ab" finds its own entry.
  auto found = std::ranges::find(inOrder(), text, &ComboEntry::text);
  if (found == entries_.cend()) {
    found = std::ranges::find_if(
        entries_, [&](const ComboEntry& one) { return app::equalIgnoringCase(one.text, text); });
  }
  return found == entries_.cend() ? -1 : static_cast<int>(found - entries_.cbegin());
}

int ComboEntries::find(TextView text) const {
  if (contains(text)) return findWhole(text);
  // Every text begins with an empty one, so that is not looked for as a beginning.
  for (int index = 0; index < size() && !text.empty(); ++index) {
    if (app::equalIgnoringCase(TextView(at(index).text).substr(0, text.size()), text)) return index;
  }
  return -1;
}

void ComboEntries::add(ComboEntry entry) {
  capitals_.insert(app::inCapitals(entry.text));
  entries_.push_back(std::move(entry));
  isSorted_ = false;
}

void ComboEntries::remove(TextView text) {
  const int index = findWhole(text);
  if (index < 0) return;
  // Erases by iterator, as erasing by key would also drop the equal texts of other entries.
  capitals_.erase(capitals_.find(app::inCapitals(entries_[index].text)));
  entries_.erase(entries_.begin() + index);
}

void ComboEntries::clear() {
  entries_.clear();
  capitals_.clear();
}

}  // namespace ui

/*
 * Keeps an ordered list of keyed texts, reads and writes it under numbered keys, and merges
 * changes from a source into an edited copy. Lookups by key go through a hash index that is
 * derived from the list for its current revision. Each method that changes the list therefore ends
 * with noteChange, without which the index would give outdated positions. Positions and entry
 * pointers hold only until the next change.
 */
#include "app/elements/caching_attribute.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"

namespace app {
namespace {

RyCachingAttribute::Entry parseEntry(TextView text) {
  int position = 0;
  Text key = KlBATool::getNextSubString(text, position);
  // The position may lie beyond the end when there is no comma, and substr would throw then; the
  // limit makes the value empty instead.
  return {std::move(key), Text(text.substr(std::min<std::size_t>(position, text.size())))};
}

}  // namespace

// Negative indexes give null, including kNotDone and kKeyInUse, so lookup can pass on the answer
// of indexOfKey unchecked. For an empty list the last index is -1 and nothing passes.
const RyCachingAttribute::Entry* RyCachingAttribute::getEntry(int index) const {
  return index >= 0 && index <= getIndexForLastMapEntry() ? &entries_[index] : nullptr;
}

Text RyCachingAttribute::getEntryText(int index) const {
  const Entry* entry = getEntry(index);
  return entry ? KlBATool::quoteListItem(entry->key) + u',' + entry->value : Text();
}

int RyCachingAttribute::indexOfKey(TextView key) const {
  const Index& index = index_.get(revision(), [this] {
    Index byKey;
    // With duplicate keys try_emplace keeps the first position, and later entries are not
    // reachable by key.
    for (int i = 0; i <= getIndexForLastMapEntry(); ++i) byKey.try_emplace(entries_[i].key, i);
    return byKey;
  });
  const auto found = index.find(key);
  return found == index.end() ? kNotDone : found->second;
}

const RyCachingAttribute::Entry* RyCachingAttribute::lookupByValue(TextView firstItem) const {
  const auto found = std::ranges::find_if(entries_, [firstItem](const Entry& entry) {
    return KlBATool::getSubStringWithDefault(entry.value, 0) == firstItem;
  });
  return found == entries_.end() ? nullptr : &*found;
}

// Duplicates are not refused here; setAtOnce does that.
int RyCachingAttribute::addEntry(TextView key, TextView value) {
  if (entries_.size() >= kMostEntries) return kNotDone;
  entries_.push_back({Text(key), Text(value)});
  noteChange();
  return getIndexForLastMapEntry();
}

int RyCachingAttribute::setAtOnce(TextView key, TextView value) {
  return lookup(key) ? kKeyInUse : addEntry(key, value);
}

// To change only the value, newKey must be empty, because the entry's own key counts as in use
// too.
int RyCachingAttribute::update(TextView key, TextView newKey, TextView newValue) {
  const int index = indexOfKey(key);
  if (index < 0) return kNotDone;
  if (!newKey.empty() && lookup(newKey)) return kKeyInUse;
  setEntry(index, {Text(newKey.empty() ? key : newKey),
                   newValue.empty() ? entries_[index].value : Text(newValue)});
  return index;
}

bool RyCachingAttribute::setEntry(int index, Entry entry) {
  if (!getEntry(index)) return false;
  entries_[index] = std::move(entry);
  noteChange();
  return true;
}

// Only the first entry with the key goes. An unknown key gives -1, which removeAt refuses.
bool RyCachingAttribute::removeKey(TextView key) { return removeAt(indexOfKey(key)); }

bool RyCachingAttribute::removeAt(int index) {
  if (!getEntry(index)) return false;
  entries_.erase(entries_.begin() + index);
  noteChange();
  return true;
}

void RyCachingAttribute::removeAll() {
  if (entries_.empty()) return;
  entries_.clear();
  noteChange();
}

// The order of the entries counts as well.
bool RyCachingAttribute::isEqual(const KlBANamedObject& other) const {
  const auto* that = dynamic_cast<const RyCachingAttribute*>(&other);
  return that && RyAttribute::isEqual(other) && entries_ == that->entries_;
}

// Both arguments must be caching attributes, as the casts are not checked. If both sides changed
// the list, entries are merged by key: from a=1, b=2, an own b=3 and a source with a=5, b=4, c=6
// give a=5, b=3, c=6.
void RyCachingAttribute::followChanges(const RyAttribute& former, const RyAttribute& present) {
  RyAttribute::followChanges(former, present);
  const auto& before = static_cast<const RyCachingAttribute&>(former);
  const auto& after = static_cast<const RyCachingAttribute&>(present);
  if (after.entries_ == before.entries_) return;
  if (entries_ == before.entries_) {
    entries_ = after.entries_;
    return noteChange();
  }
  // False also for an entry that the copy has removed, so a change in the source does not bring it
  // back.
  const auto isAsBefore = [this](const Entry& entry) {
    const Entry* const own = lookup(entry.key);
    return own && *own == entry;
  };
  for (const Entry& entry : before.entries_) {
    if (!after.lookup(entry.key) && isAsBefore(entry)) removeKey(entry.key);
  }
  for (const Entry& entry : after.entries_) {
    const Entry* const known = before.lookup(entry.key);
    // A known entry is replaced only if untouched here, a new one added only if its key is free.
    if (known ? isAsBefore(*known) : !lookup(entry.key)) {
      known ? void(setEntry(indexOfKey(entry.key), entry)) : void(addEntry(entry.key, entry.value));
    }
  }
}

void RyCachingAttribute::readEntries(KlBAIniFile& ini) {
  entries_.clear();
  // Gaps close up: the keys "1" and "3" become positions 0 and 1 and are written back as "1" and
  // "2".
  for (int number = 1; number <= kMostEntries; ++number) {
    const Text text = ini.readString(toText(number));
    if (!text.empty()) entries_.push_back(parseEntry(text));
  }
  noteChange();
}

// Because reading passes over gaps, a higher number left in the section would return as an entry;
// hence the deletion after the last one.
void RyCachingAttribute::writeExtras(KlBAIniFile& ini) const {
  const int count = getIndexForLastMapEntry() + 1;
  for (int i = 0; i < count; ++i) ini.writeString(toText(i + 1), getEntryText(i));
  // The section may have held a longer list, of this element or of another.
  for (int number = count + 1; number <= kMostEntries + 1; ++number) ini.deleteKey(toText(number));
}

}  // namespace app

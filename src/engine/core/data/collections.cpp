/*
 * Keeps handles and keyed numbers for a caller, each with a walk that survives removals. Both
 * classes pair a store in order of coming with an index for lookup, so add(), remove() and the
 * like must change the two together. The walk over handles holds list iterators, which remove()
 * moves on before it erases. The walk over a dictionary holds only a serial number, so it needs no
 * such care.
 */
#include "engine/core/data/collections.h"

#include <iterator>

#include "engine/core/data/dispatcher.h"

namespace engine {

YcUserCltn::YcUserCltn(KlSystem* system, CollectionKind kind) : KlRObj(system), kind_(kind) {
  if (kind != CollectionKind::set && kind != CollectionKind::ordered) {
    refuse(Result::wrongCollectionKind);
  }
}

// A walk that has run out picks up the newcomer: after the last member was returned, `next_` is
// the end, and now becomes the new place.
int YcUserCltn::add(Handle handle) {
  if (handle == 0 || (kind_ == CollectionKind::set && contains(handle))) return 0;
  const Place place = members_.insert(members_.end(), handle);
  places_.emplace(handle, place);
  if (current_ == members_.end()) current_ = place;
  if (next_ == members_.end()) next_ = place;
  return 1;
}

// The copy made by handles() lets a collection be added to itself without chasing its own growing
// end.
int YcUserCltn::addAll(const YcUserCltn& others) {
  int added = 0;
  for (const Handle handle : others.handles()) added += add(handle);
  return added;
}

// The index appends equal handles behind each other, so lower_bound() finds the earliest member.
int YcUserCltn::remove(Handle handle) {
  const auto found = places_.lower_bound(handle);
  if (found == places_.end() || found->first != handle) return 0;
  const Place place = found->second;
  // Erasing would leave these iterators dangling. With 5, 7, 9 and the walk on 7, removing 7 puts
  // both on 9: getNext() gives 9, getPrev() gives 5.
  if (current_ == place) ++current_;
  if (next_ == place) ++next_;
  members_.erase(place);
  places_.erase(found);
  return 1;
}

int YcUserCltn::removeDuplicates() {
  const int before = size();
  assign(withoutDuplicates(handles()));
  return before - size();
}

int YcUserCltn::clear() {
  const int before = size();
  places_.clear();
  members_.clear();
  current_ = next_ = members_.end();
  return before;
}

void YcUserCltn::assign(const std::vector<Handle>& handles) {
  clear();
  for (const Handle handle : handles) add(handle);
}

// Meeting the end leaves the walk where it was, so the last member stays current.
Handle YcUserCltn::walkTo(Place place) {
  if (place == members_.end()) return 0;
  current_ = place;
  next_ = std::next(place);
  return *place;
}

Handle YcUserCltn::getFirst() { return walkTo(members_.begin()); }

Handle YcUserCltn::getNext() { return walkTo(next_); }

Handle YcUserCltn::getLast() {
  if (kind_ != CollectionKind::ordered) refuse(Result::wrongCollectionKind);
  return members_.empty() ? 0 : walkTo(std::prev(members_.end()));
}

Handle YcUserCltn::getPrev() {
  return current_ == members_.begin() ? 0 : walkTo(std::prev(current_));
}

YcUserDict::YcUserDict(KlSystem* system, DictionaryKind kind) : KlRObj(system), kind_(kind) {
  switch (kind) {
    case DictionaryKind::byNumber:
    case DictionaryKind::byNumberInOrder:
    case DictionaryKind::byText:
    case DictionaryKind::byTextInOrder:
      return;
  }
  refuse(Result::unknownDictionaryKind);
}

bool YcUserDict::hasTextKeys() const {
  return kind_ == DictionaryKind::byText || kind_ == DictionaryKind::byTextInOrder;
}

YcUserDict::Key YcUserDict::keyOf(int32_t number, std::u16string_view text) const {
  return hasTextKeys() ? Key{.text = std::u16string(text)} : Key{.number = number};
}

int YcUserDict::add(const Key& key, int32_t value) {
  if (hasTextKeys() && key.text.empty()) return Result::emptyKey;
  // The serial number advances only for a new key. Numbers start at 1, which leaves 0 to mean
  // "before the first".
  if (serials_.emplace(key, lastSerial_ + 1).second) entries_[++lastSerial_] = {key, value};
  return Result::ok;
}

int YcUserDict::remove(const Key& key) {
  if (hasTextKeys() && key.text.empty()) return Result::emptyKey;
  // An absent key yields an empty node, and the answer is still `ok`.
  if (const auto removed = serials_.extract(key)) entries_.erase(removed.mapped());
  return Result::ok;
}

const YcUserDict::Entry* YcUserDict::entryAt(const Key& key) const {
  const auto found = serials_.find(key);
  return found == serials_.end() ? nullptr : &entries_.at(found->second);
}

const YcUserDict::Entry* YcUserDict::entryWith(int32_t value) const {
  for (const auto& [serial, entry] : entries_) {
    if (entry.value == value) return &entry;
  }
  return nullptr;
}

const YcUserDict::Entry* YcUserDict::getFirst() {
  walkedTo_ = 0;
  return getNext();
}

const YcUserDict::Entry* YcUserDict::getNext() {
  // Works even if the entry last visited is gone: after 2 was removed, the search from 2 finds 3.
  const auto next = entries_.upper_bound(walkedTo_);
  if (next == entries_.end()) return nullptr;
  walkedTo_ = next->first;
  return &next->second;
}

}  // namespace engine

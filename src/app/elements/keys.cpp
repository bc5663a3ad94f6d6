#include "app/elements/keys.h"

namespace app {

KeyTable::KeyTable(std::span<const Key> keys, const Options& options)
    : rows_(kLastSlot - kIdSlot + 1, -1),
      lastCompared_(options.lastCompared),
      nameKey_(options.nameKey) {
  const auto add = [this](const Key& key) {
    int& row = rows_.at(key.slot - kIdSlot);
    if (row >= 0) {
      keys_[row] = key;
      return;
    }
    row = static_cast<int>(keys_.size());
    keys_.push_back(key);
  };
  if (options.base) {
    for (const Key& key : options.base->keys()) add(key);
  }
  for (const Key& key : keys) add(key);
}

const KeyTable& KeyTable::empty() {
  static const KeyTable& table = *new KeyTable(std::span<const Key>{});
  return table;
}

int KeyTable::rowOf(Slot slot) const {
  return slot >= kIdSlot && slot <= kLastSlot ? rows_[slot - kIdSlot] : -1;
}

const Key* KeyTable::find(Slot slot) const {
  const int row = rowOf(slot);
  return row < 0 ? nullptr : &keys_[row];
}

}  // namespace app

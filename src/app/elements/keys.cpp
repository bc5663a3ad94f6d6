/*
 * Turns the list of keys of a class into a table that is searched by slot, and tells what the text
 * of a value counts as. rows_ leads from a slot to a position in keys_, which keeps the order of
 * writing.
 */
#include "app/elements/keys.h"

#include <stdexcept>
#include <string>

#include "app/base/texts/number_text.h"
#include "app/settings/symbolic_names.h"

namespace app {

int Key::numberOf(TextView value) const { return toInt(value.empty() ? ifEmpty : value); }

int Key::symbolOf(TextView value) const {
  if (const std::optional<int> known = RyDefineMapper::getValue(value)) return *known;
  // The fallback may itself be a name or a plain number.
  return RyDefineMapper::getValue(ifEmpty, toInt(ifEmpty));
}

// Some keys also take numbers, and answers may be "YES" as well as "YC_YES". A plain "OFF" means
// what it counts as.
bool Key::understands(TextView value) const {
  using enum YCDefineContext;
  if (kind == Key::color) return !RyDefineMapper::isMisspelt(value);
  const bool isOneOfNames =
      !list && names != YCDefineContext() && names != yesNo && names != yesNoOrNotSet;
  // A number must survive the way there and back: "12" does, "12x" becomes "12" and fails.
  return !isOneOfNames || RyDefineMapper::getValue(value) || toText(toInt(value)) == value ||
         RyDefineMapper::getValue(u"YC_" + inCapitals(value)) == symbolOf(value);
}

KeyTable::KeyTable(std::span<const Key> keys, const Options& options)
    : rows_(kLastSlot - kIdSlot + 1, -1),
      lastCompared_(options.lastCompared),
      nameKey_(options.nameKey) {
  const auto add = [this](Key key) {
    if (key.kind == Key::dataField && key.ifEmpty.empty()) key.ifEmpty = u"-1";
    // kIdSlot is −2, so it has row 0 and slot 0 has row 2. A slot out of range throws.
    int& row = rows_.at(key.slot - kIdSlot);
    if (row >= 0) {
      // Replaced in place, so the key keeps the position that the base gave it.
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

const Key& KeyTable::at(Slot slot) const {
  if (const Key* const key = find(slot)) return *key;
  throw std::out_of_range("the attribute has no slot " + std::to_string(slot));
}

}  // namespace app

// How a copy that is edited follows what happens to its source meanwhile.

#include <algorithm>

#include "app/base/texts/comma_list.h"
#include "app/elements/attribute.h"

namespace app {
namespace {

// A three-way choice: a value that the copy has not touched takes the source's present state, and
// one that it has changed stays. With former 3 and present 5, an own 3 becomes 5 and an own 4
// stays 4.
template <class T>
T followed(const T& own, const T& former, const T& present) {
  return own == former ? present : own;
}

// Item by item, so that each side can change another one.
Text followedList(const Text& own, const Text& former, const Text& present) {
  // Unless both sides have changed the text, one of them is taken whole, without being split and
  // joined again.
  if (own == former || present == former) return followed(own, former, present);
  std::vector<Text> items = KlBATool::splitList(own);
  std::vector<Text> formerItems = KlBATool::splitList(former);
  std::vector<Text> presentItems = KlBATool::splitList(present);
  const std::size_t count = std::max({items.size(), formerItems.size(), presentItems.size()});
  // Shorter lists are filled up with empty items, so one appended in the source counts as a change
  // from empty. Former "a,b", own "a,c" and present "d,b,e" give "d,c,e".
  for (std::vector<Text>* const list : {&items, &formerItems, &presentItems}) list->resize(count);
  for (std::size_t i = 0; i < count; ++i) {
    items[i] = followed(items[i], formerItems[i], presentItems[i]);
  }
  return KlBATool::joinList(items);
}

}  // namespace

// The slots come from this object's key table but are read from all three, so former and present
// must have the same slots.
void RyAttribute::followChanges(const RyAttribute& former, const RyAttribute& present) {
  const auto follow = [&](const auto& get, const auto& set) {
    const auto own = get(*this);
    const auto value = followed(own, get(former), get(present));
    // A value that stays the same does not go through its setter.
    if (value != own) set(value);
  };
  follow([](const RyAttribute& one) { return one.getElementSubType(); },
         [this](int subType) { setElementSubType(subType); });
  follow([](const RyAttribute& one) { return one.getName(); },
         [this](const Text& name) { setName(name); });
  follow([](const RyAttribute& one) { return one.getIDString(); },
         [this](const Text& id) { setIDString(id); });
  for (const Key& key : keys_->keys()) {
    const Text& own = getString(key.slot);
    const Text& before = former.getString(key.slot);
    const Text& after = present.getString(key.slot);
    const Text value = key.list ? followedList(own, before, after) : followed(own, before, after);
    if (value != own) setString(key.slot, value);
  }
}

}  // namespace app

/*
 * Merges several highlights into one and keeps the result where it can be found. join takes a use
 * of each component and enters this object in their combinations_ under the whole list, and the
 * destructor undoes both. resolve then works out the values. When loading, join waits until the
 * archive has read its objects.
 */
#include "engine/formats/combined_highlight.h"

#include <algorithm>

#include "foundation/collections/sorted.h"
#include "foundation/core/fields.h"

namespace engine {

void sortByPriority(std::vector<YcHilite*>& hilites) {
  std::ranges::stable_sort(hilites, {},
                           [](const YcHilite* hilite) { return hilite->values.priority; });
}

YcCombiHilite::YcCombiHilite(std::vector<YcHilite*> components)
    : YcHilite(components.front()->getSystem()) {
  join(std::move(components));
  resolve();
}

YcCombiHilite::~YcCombiHilite() noexcept {
  for (YcHilite* const component : components_) {
    // Several combinations may stand under the same list, so the pointer decides which entry is
    // this one. components_ is the key and must not change while the entries stand.
    const auto [first, end] = component->combinations_.equal_range(components_);
    component->combinations_.erase(
        std::find_if(first, end, [this](const auto& entry) { return entry.second == this; }));
  }
  for (YcHilite* const component : components_) component->removeUse();
}

void YcCombiHilite::join(std::vector<YcHilite*> components) {
  components_ = std::move(components);
  for (YcHilite* const component : components_) {
    component->addUse();
    component->combinations_.emplace(components_, this);
  }
}

void YcCombiHilite::resolve() {
  std::vector<YcHilite*> ascending = components_;  // their priorities may have changed
  sortByPriority(ascending);
  values = {};
  // From the lowest priority up, so the later one wins: if priorities 1 and 5 both set a colour,
  // that of 5 stays.
  for (const YcHilite* const component : ascending) values.overlay(component->values);
}

void YcCombiHilite::fields(Fields& f) {
  YcHilite::fields(f);
  Ref<KlOrdCltn> list = make<KlSortedCltn>();
  for (YcHilite* const component : components_) list->KlOrdCltn::add(component);
  int32_t uses = getUseCount();  // holders take theirs when they are read
  f.required(list).since(24, 7, 1992).i32(uses);
  if (!f.loading()) return;

  f.archive().whenLoaded([this, list, &archive = f.archive()] {
    std::vector<YcHilite*> components;
    for (KlObject* const member : *list) {
      if (member->isA() != YcHilite::classId) archive.corrupted();
      components.push_back(static_cast<YcHilite*>(member));
    }
    // The list has to have a member, as the combining constructor also takes for granted.
    if (components.empty()) archive.corrupted();
    join(std::move(components));
  });
}

}  // namespace engine

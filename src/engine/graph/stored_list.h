#pragma once

#include <vector>

#include "engine/core/geometry.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"

namespace engine {

// A list that files keep as one reference to a collection, or to nothing while it is empty. A
// loaded one is filled once everything is read; a member of another class is an error.
template <class Collection, class T>
void storedList(Fields fields, std::vector<Ref<T>>& list) {
  Ref<KlOrdCltn> collection;
  if (!fields.loading() && !list.empty()) {
    collection = make<Collection>();
    for (const Ref<T>& member : list) collection->add(member.get());
  }
  fields.ref(collection);
  if (!fields.loading() || !collection) return;
  fields.archive().whenLoaded([collection, &list, &archive = fields.archive()] {
    for (KlObject* member : *collection) {
      T* const typed = dynamic_cast<T*>(member);
      if (!typed) archive.corrupted();
      list.emplace_back(typed);
    }
  });
}

}  // namespace engine

#pragma once

#include <type_traits>

#include "engine/core/geometry.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"

namespace engine {

// A list that files keep as one reference to a collection, or to nothing while it is empty. A
// loaded one is filled once everything is read; a member of another class is an error.
template <class Collection, class List>
void storedList(Fields fields, List& list) {
  using Member = std::remove_reference_t<decltype(**list.begin())>;
  Ref<KlOrdCltn> collection;
  if (!fields.loading() && !list.empty()) {
    collection = make<Collection>();
    for (const Ref<Member>& member : list) collection->add(member.get());
  }
  fields.ref(collection);
  if (!fields.loading() || !collection) return;
  fields.archive().whenLoaded([collection, &list, &archive = fields.archive()] {
    for (KlObject* member : *collection) {
      auto* const typed = dynamic_cast<Member*>(member);
      if (!typed) archive.corrupted();
      list.push_back(typed);
    }
  });
}

}  // namespace engine

#pragma once

#include <vector>

#include "engine/core/geometry.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"
#include "foundation/core/text.h"
#include "foundation/core/time_unit.h"

// Members that are plain values here, and objects of their own in files.
namespace engine {

// It gets its value once everything is read; null leaves it.
void textField(Fields fields, KlString& text);

// An element of another class is a damaged file.
template <class T>
void listField(Fields& fields, std::vector<Ref<T>>& list) {
  Ref<KlOrdCltn> stored = make<KlOrdCltn>();
  for (const Ref<T>& element : list) stored->add(element.get());
  fields.ref(stored);
  if (!fields.loading() || !stored) return;
  fields.archive().whenLoaded([&archive = fields.archive(), &list, stored] {
    list.clear();
    for (KlObject* const element : *stored) {
      T* const typed = dynamic_cast<T*>(element);
      if (!typed) archive.corrupted();
      list.emplace_back(typed);
    }
  });
}

}  // namespace engine

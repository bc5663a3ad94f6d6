#pragma once

#include <functional>
#include <utility>

#include "engine/core/geometry.h"
#include "foundation/collections/one_or_many.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"
#include "foundation/core/time_unit.h"

// Members that files keep in another form than the objects do. Each gets its loaded value once
// everything is read.
namespace engine {

// As an object of its own.
void timeUnitField(Fields fields, TimeUnit& unit);

// As one reference: to nothing, to the only member, or to a list. A member of another class, and
// one that `claim` turns down, is a damaged file.
template <class T>
void oneOrManyField(Fields& fields, OneOrMany<Ref<T>>& members, std::function<bool(T&)> claim) {
  Archive& archive = fields.archive();
  if (!fields.loading()) {
    if (!members.isList()) return archive.store(members.empty() ? nullptr : members[0].get());
    const Ref<KlOrdCltn> list = make<KlOrdCltn>();
    for (const Ref<T>& member : members) list->add(member.get());
    return archive.store(list.get());
  }
  members.clear();
  KlObject* const stored = archive.load();
  if (!stored) return;
  archive.whenLoaded([&archive, &members, stored, claim = std::move(claim)] {
    auto* const list = dynamic_cast<KlOrdCltn*>(stored);
    for (const Ref<KlObject>& object : list ? list->members() : std::vector{Ref(stored)}) {
      T* const member = dynamic_cast<T*>(object.get());
      if (!member || !claim(*member)) archive.corrupted();
      members.push_back(member);
    }
  });
}

}  // namespace engine

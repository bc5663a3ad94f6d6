#pragma once

#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"

namespace foundation {

// Stores or loads the list of a node, null when it is empty. Files hold up to two members as such,
// more as a list; the second one of two is missing in files of before 10.02.1995.
template <class Member>
void neighbourFields(Fields& f, Ref<KlOrdCltn>& list) {
  Archive& archive = f.archive();
  if (!f.loading()) {
    const bool few = !list || list->size() <= 2;
    archive.store(!few ? list.get() : list ? list->at(0) : nullptr);
    archive.store(few && list ? list->at(1) : nullptr);
    return;
  }
  KlObject* const first = archive.load();
  Ref<Member> second;
  f.since(10, 2, 1995).ref(second);
  list = dynamic_cast<KlOrdCltn*>(first);
  if (list || !first) return;
  if (!dynamic_cast<Member*>(first)) archive.corrupted();
  list = make<KlOrdCltn>();
  list->add(first);
  if (second) list->add(second.get());
}

}  // namespace foundation

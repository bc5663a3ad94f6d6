#include "foundation/collections/linked_list.h"

#include <algorithm>

#include "foundation/core/fields.h"

namespace foundation {

// Lets the followers that nobody else holds go one by one: a long chain would overrun the stack.
KlDoubleLinkedObject::~KlDoubleLinkedObject() {
  while (next_ && next_->referenceCount() == 2) next_ = Ref(std::move(next_->next_));
}

void KlDoubleLinkedObject::fields(Fields& f) { f.link(prev_).ref(next_).ref(object_); }

int KlDoubleLinkedList::placeOf(const KlObject* object) const {
  const auto found = std::ranges::find(
      members_, object, [](const Member& member) { return member.object.get(); });
  return static_cast<int>(found - members_.begin());
}

void KlDoubleLinkedList::insert(int place, KlObject* object) {
  if (object) members_.insert(members_.begin() + place, {object});
}

void KlDoubleLinkedList::addAfter(const KlObject* existing, KlObject* object) {
  if (includes(existing)) insert(placeOf(existing) + 1, object);
}

void KlDoubleLinkedList::addBefore(const KlObject* existing, KlObject* object) {
  if (includes(existing)) insert(placeOf(existing), object);
}

int KlDoubleLinkedList::remove(const KlObject* object) {
  if (!includes(object)) return Result::absent;
  members_.erase(members_.begin() + placeOf(object));
  return 0;
}

void KlDoubleLinkedList::fields(Fields& f) {
  Archive& archive = f.archive();
  if (!f.loading()) {
    archive.writeLong(size());
    for (KlObject* const member : *this) archive.store(member);
    return;
  }
  const bool holdsElements = archive.isVersionBefore(13, 9, 1996);
  for (std::size_t left = archive.readElementCount(); left > 0; --left) {
    KlObject* const member = archive.load();
    if (!holdsElements) add(member);
  }
  // Older files tell the chain of elements; those of before 28.03.1995 only its parts, which do not
  // make a list.
  if (holdsElements && !archive.isVersionBefore(28, 3, 1995)) {
    Ref<KlDoubleLinkedObject> current, last;
    f.ref(loadedFirst_).ref(current).ref(last);
    archive.addToReorganize(this, 0);
  }
}

// The elements of an old file hold each other, so they are taken apart.
void KlDoubleLinkedList::reorganize() {
  while (loadedFirst_) {
    const Ref<KlDoubleLinkedObject> element = std::exchange(loadedFirst_, nullptr);
    loadedFirst_ = std::exchange(element->next_, nullptr);
    add(element->object_.get());
  }
}

}  // namespace foundation

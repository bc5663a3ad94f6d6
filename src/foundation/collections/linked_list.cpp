#include "foundation/collections/linked_list.h"

#include <vector>

#include "foundation/core/fields.h"

namespace foundation {

// Lets the followers that nobody else holds go one by one: a long chain would overrun the stack.
KlDoubleLinkedObject::~KlDoubleLinkedObject() {
  while (next_ && next_->referenceCount() == 2) next_ = Ref(std::move(next_->next_));
}

KlDoubleLinkedObject* KlDoubleLinkedObject::getFollower() const {
  KlDoubleLinkedObject* element = getNext();
  while (element && !element->list_) element = element->getNext();
  return element;
}

// Elements stand in files of before 13.09.1996 only.
void KlDoubleLinkedObject::fields(Fields& f) { f.link(prev_).ref(next_).ref(object_); }

KlDoubleLinkedList::~KlDoubleLinkedList() {
  while (first_) leave(first_.get());
}

KlDoubleLinkedObject* KlDoubleLinkedList::findElement(const KlObject* object) const {
  if (!object) return nullptr;
  if (lookup_) {
    if (KlObject* const element = lookup_->atKey(object)) {
      return static_cast<KlDoubleLinkedObject*>(element);
    }
  }
  auto* const element = dynamic_cast<KlDoubleLinkedObject*>(object->getLinkedObject());
  return element && element->list_ == this && element->getObject() == object ? element : nullptr;
}

// Puts the object into an element and remembers the way back.
void KlDoubleLinkedList::enter(KlDoubleLinkedObject* element, KlObject* object) {
  element->setObject(object);
  if (!object->getLinkedObject()) object->setLinkedObject(element);
  if (object->getLinkedObject() == element) return;
  if (!lookup_) lookup_ = make<KlPointerKeyDictionary>();
  lookup_->addKey(object, element);
}

void KlDoubleLinkedList::forget(KlDoubleLinkedObject* element) {
  KlObject* const object = element->getObject();
  if (object->getLinkedObject() == element) {
    object->setLinkedObject(nullptr);
  } else if (lookup_) {
    lookup_->removeKey(object);
  }
}

// Behind `prev`, or at the front without one.
KlDoubleLinkedObject* KlDoubleLinkedList::insert(KlDoubleLinkedObject* prev, KlObject* object) {
  const Ref<KlDoubleLinkedObject> element = make<KlDoubleLinkedObject>();
  Ref<KlDoubleLinkedObject>& place = prev ? prev->next_ : first_;
  KlDoubleLinkedObject* const next = place.get();
  element->list_ = this;
  element->prev_ = prev;
  element->next_ = place;
  place = element;
  (next ? next->prev_ : last_) = element.get();
  ++count_;
  enter(element.get(), object);
  return element.get();
}

void KlDoubleLinkedList::leave(KlDoubleLinkedObject* element) {
  const Ref<KlDoubleLinkedObject> leaving = element;
  KlDoubleLinkedObject* const prev = element->prev_;
  KlDoubleLinkedObject* const next = element->getNext();
  if (current_ == element) current_ = next ? next : prev;
  (prev ? prev->next_ : first_) = next;
  (next ? next->prev_ : last_) = prev;
  --count_;
  forget(element);
  element->list_ = nullptr;
  element->prev_ = nullptr;
  element->found_ = nullptr;
}

void KlDoubleLinkedList::replace(KlDoubleLinkedObject* element, KlObject* object) {
  if (!element || !object || findElement(object)) return;
  const Ref<KlObject> replaced = element->getObject();
  forget(element);
  enter(element, object);
}

void KlDoubleLinkedList::add(KlObject* object) {
  if (object && !findElement(object)) current_ = insert(last_, object);
}

void KlDoubleLinkedList::addAfter(const KlObject* existing, KlObject* object) {
  KlDoubleLinkedObject* const element = findElement(existing);
  if (element && object && !findElement(object)) insert(element, object);
}

void KlDoubleLinkedList::addBefore(const KlObject* existing, KlObject* object) {
  KlDoubleLinkedObject* const element = findElement(existing);
  if (element && object && !findElement(object)) insert(element->getPrev(), object);
}

int KlDoubleLinkedList::remove(const KlObject* object) {
  KlDoubleLinkedObject* const element = findElement(object);
  if (!element) return Result::absent;
  leave(element);
  return 0;
}

void KlDoubleLinkedList::moveToEnd(const KlObject* object) {
  const Ref<KlDoubleLinkedObject> moving = findElement(object);
  if (!moving || moving == last_) return;
  KlDoubleLinkedObject* const prev = moving->prev_;
  moving->getNext()->prev_ = prev;
  (prev ? prev->next_ : first_) = std::exchange(moving->next_, nullptr);
  moving->prev_ = last_;
  last_->next_ = moving;
  last_ = moving.get();
}

KlObject* KlDoubleLinkedList::moveTo(KlDoubleLinkedObject* element) {
  if (!element) return nullptr;
  current_ = element;
  return element->getObject();
}

KlObject* KlDoubleLinkedList::getNextOf(const KlObject* object) {
  const KlDoubleLinkedObject* const element = findElement(object);
  return element ? moveTo(element->getNext()) : nullptr;
}

KlObject* KlDoubleLinkedList::getPrevOf(const KlObject* object) {
  const KlDoubleLinkedObject* const element = findElement(object);
  return element ? moveTo(element->getPrev()) : nullptr;
}

void KlDoubleLinkedList::printOn(std::ostream& out) const {
  for (const KlObject* member : *this) member->printOn(out);
}

void KlDoubleLinkedList::fields(Fields& f) {
  Archive& archive = f.archive();
  if (!f.loading()) {
    archive.writeLong(count_);
    for (KlObject* member : *this) archive.store(member);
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

// Makes the list of the elements in an old file. They hold each other, so they are taken apart.
void KlDoubleLinkedList::reorganize() {
  while (loadedFirst_) {
    const Ref<KlDoubleLinkedObject> element = std::exchange(loadedFirst_, nullptr);
    loadedFirst_ = std::exchange(element->next_, nullptr);
    add(element->getObject());
  }
}

}  // namespace foundation

/*
 * Steps through a collection in one of two ways: along the chain of elements in a linked list, or
 * by place number in any other collection. attach chooses the way and puts the position before the
 * first member, so getNext has to come before getCurrent.
 */
#include "foundation/collections/iterator.h"

#include "foundation/collections/linked_list.h"

namespace foundation {

KlIterator::KlIterator() = default;
KlIterator::KlIterator(KlCollection* collection) { attach(collection); }
KlIterator::~KlIterator() = default;

void KlIterator::attach(KlCollection* collection) {
  collection_ = collection;
  list_ = dynamic_cast<const KlDoubleLinkedList*>(collection);
  element_ = nullptr;
  index_ = -1;
}

// In a list, index_ only tells the two ends apart while element_ is null: -1 is before the first
// element, 0 behind the last.
KlObject* KlIterator::moveTo(KlDoubleLinkedObject* element, int indexWithout) {
  index_ = element ? 0 : indexWithout;
  element_ = element;
  return getCurrent();
}

KlObject* KlIterator::getNext() {
  if (list_) {
    KlDoubleLinkedObject* const first = index_ < 0 ? list_->getFirstElement() : nullptr;
    return moveTo(element_ ? element_->getFollower() : first, 0);
  }
  while (collection_ && index_ < collection_->places()) {
    // With 3 places the last step leaves index_ at 3, from where getPrev starts again at place 2.
    if (KlObject* const member = collection_->memberAt(++index_)) return member;
  }
  return nullptr;
}

KlObject* KlIterator::getPrev() {
  if (list_) {
    KlDoubleLinkedObject* const last = index_ < 0 ? nullptr : list_->getLastElement();
    return moveTo(element_ ? element_->getPrev() : last, -1);
  }
  for (int index = index_ - 1; index >= 0; --index) {
    // The position moves only when a member is found, so a failed step back stays where it was.
    if (KlObject* const member = collection_->memberAt(index)) return index_ = index, member;
  }
  return nullptr;
}

KlObject* KlIterator::getLast() {
  if (list_) return moveTo(list_->getLastElement(), -1);
  index_ = collection_ ? collection_->places() : -1;
  return getPrev();
}

KlObject* KlIterator::getCurrent() const {
  if (list_) return element_ ? element_->getObject() : nullptr;
  return collection_ ? collection_->memberAt(index_) : nullptr;
}

}  // namespace foundation

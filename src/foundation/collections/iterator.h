#pragma once

#include "foundation/collections/collection.h"

namespace foundation {

class KlDoubleLinkedList;
class KlDoubleLinkedObject;

// Walks any collection with a position of its own and leaves the collection's cursor alone. It
// holds the collection: one on the stack must be a Local.
class KlIterator : public KlObject {
 public:
  KlIterator();  // without a collection all answers are null
  explicit KlIterator(KlCollection* collection);
  ~KlIterator() override;

  void attach(KlCollection* collection);  // null detaches

  // getNext starts with the first member. Behind the last one, getPrev answers it again.
  KlObject* getNext();
  KlObject* getPrev();
  KlObject* getLast();
  KlObject* getCurrent() const;

 private:
  KlObject* moveTo(KlDoubleLinkedObject* element, int indexWithout);

  Ref<KlCollection> collection_;
  int index_ = -1;
  const KlDoubleLinkedList* list_ = nullptr;  // the collection, when it is one
  Ref<KlDoubleLinkedObject> element_;         // the position there; null before and behind all
};

}  // namespace foundation

#pragma once

#include "foundation/collections/collection.h"

namespace foundation {

class KlDoubleLinkedObject;

// Walks any collection with a position of its own and leaves the collection's cursor alone. It
// holds the collection: one on the stack must be a Local.
class KlIterator : public KlObject {
 public:
  KlIterator();
  explicit KlIterator(KlCollection* collection);
  ~KlIterator() override;

  void attach(KlCollection* collection);  // null detaches
  void setIndex(int index) { index_ = index; }

  // These answer null at the ends. getNext starts with the first member.
  KlObject* getNext();
  KlObject* getPrev();
  KlObject* getLast();
  KlObject* getCurrent() const;

 private:
  Ref<KlCollection> collection_;
  int index_ = -1;
  Ref<KlDoubleLinkedObject> element_;  // in a linked list
};

}  // namespace foundation

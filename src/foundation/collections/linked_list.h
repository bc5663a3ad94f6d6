#pragma once

#include "foundation/collections/dictionary.h"

namespace foundation {

class KlDoubleLinkedList;

// One element of a linked list; made by the list only. An element that has left its list keeps its
// object and still knows what followed it, so a walk that stands there can go on.
class KlDoubleLinkedObject : public KlObject {
  KL_CLASS(1017)

 public:
  ~KlDoubleLinkedObject() override;
  KlDoubleLinkedObject* getPrev() const { return prev_; }
  KlDoubleLinkedObject* getNext() const { return next_.get(); }
  KlObject* getObject() const { return object_.get(); }
  KlDoubleLinkedObject* getFollower() const;  // the next one that is in a list

  void fields(Fields& fields) override;

 private:
  friend class KlDoubleLinkedList;
  // Counted twice, for the element and for the way back to it: files tell the number of holders.
  void setObject(KlObject* object) { object_ = found_ = object; }

  const KlDoubleLinkedList* list_ = nullptr;
  KlDoubleLinkedObject* prev_ = nullptr;
  Ref<KlDoubleLinkedObject> next_;
  Ref<KlObject> object_;
  Ref<KlObject> found_;
};

// A list in which members come and go next to each other without moving the others. It holds an
// object once. The way from an object to its element is kept by the object itself when it can
// (setLinkedObject), otherwise by the list.
//
// The list remembers a current element: the one of the last step or of the last `add`.
class KlDoubleLinkedList : public KlCollection {
  KL_CLASS(1006, 1006, 94)

 public:
  KlDoubleLinkedList() = default;
  ~KlDoubleLinkedList() override;

  int size() const override { return count_; }
  void add(KlObject* object) override;  // at the end; nothing when it is there already
  // Nothing when the existing object is no member, or the new one is.
  void addAfter(const KlObject* existing, KlObject* object);
  void addBefore(const KlObject* existing, KlObject* object);
  int remove(const KlObject* object) override;  // 0, or Result::absent when absent
  void moveToEnd(const KlObject* object);       // it can't fail; a walk that stands there ends
  int occurrencesOf(const KlObject* object) const override {
    return findElement(object) != nullptr;
  }

  // Steps beyond an end answer null and leave the current element.
  KlObject* getFirst() override { return moveTo(first_.get()); }
  KlObject* getNext() override { return current_ ? moveTo(current_->getNext()) : nullptr; }
  KlObject* getPrev() { return current_ ? moveTo(current_->getPrev()) : nullptr; }
  KlObject* getLast() { return moveTo(last_); }
  KlObject* getNextOf(const KlObject* object);
  KlObject* getPrevOf(const KlObject* object);

  // Null when the object is no member of this list.
  KlDoubleLinkedObject* findElement(const KlObject* object) const;
  KlDoubleLinkedObject* getFirstElement() const { return first_.get(); }
  KlDoubleLinkedObject* getLastElement() const { return last_; }
  KlDoubleLinkedObject* getCurrentElement() const { return current_; }
  void setCurrentElement(KlDoubleLinkedObject* element) { current_ = element; }
  // Put another object, which is no member yet, in the place of one.
  void setFirstObject(KlObject* object) { replace(first_.get(), object); }
  void setLastObject(KlObject* object) { replace(last_, object); }
  void setCurrentObject(KlObject* object) { replace(current_, object); }

  class Iterator {
   public:
    explicit Iterator(KlDoubleLinkedObject* element) : element_(element) {}
    KlObject* operator*() const { return element_->getObject(); }
    Iterator& operator++() {
      element_ = element_->getFollower();
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return !element_; }

   private:
    Ref<KlDoubleLinkedObject> element_;
  };
  Iterator begin() const { return Iterator(first_.get()); }
  std::default_sentinel_t end() const { return {}; }

  void printOn(std::ostream& out) const override;
  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  KlObject* moveTo(KlDoubleLinkedObject* element);
  KlDoubleLinkedObject* insert(KlDoubleLinkedObject* prev, KlObject* object);
  void leave(KlDoubleLinkedObject* element);
  void replace(KlDoubleLinkedObject* element, KlObject* object);
  void enter(KlDoubleLinkedObject* element, KlObject* object);
  void forget(KlDoubleLinkedObject* element);

  Ref<KlDoubleLinkedObject> first_;
  KlDoubleLinkedObject* last_ = nullptr;
  KlDoubleLinkedObject* current_ = nullptr;
  int count_ = 0;
  Ref<KlPointerKeyDictionary> lookup_;     // of the members that do not keep their element
  Ref<KlDoubleLinkedObject> loadedFirst_;  // of an old file, until reorganize
};

}  // namespace foundation

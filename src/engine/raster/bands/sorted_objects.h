#pragma once

#include <functional>
#include <vector>

#include "engine/graph/graph_object.h"
#include "engine/raster/gap_list.h"

namespace engine {

// The objects of a band in the order of their `compare`; equal ones in the order of their arrival.
class SortedObjects {
 public:
  int size() const { return entries_.size(); }
  bool empty() const { return entries_.empty(); }
  YcGraphObject* at(int index) const {  // null outside
    return index >= 0 && index < size() ? entries_[index].object.get() : nullptr;
  }
  YcGraphObject* last() const { return at(size() - 1); }
  IndexIterator<SortedObjects> begin() const { return {*this, 0}; }
  IndexIterator<SortedObjects> end() const { return {*this, size()}; }
  std::vector<Ref<YcGraphObject>> copy() const;

  // The band neither draws nor finds a guest, and need not look at a list that has no others.
  void add(YcGraphObject& object, bool guest = false);
  Ref<YcGraphObject> remove(const YcGraphObject& object);  // null when it is absent
  void resort(YcGraphObject& object, bool guest = false);
  void sort();
  bool hasOnlyGuests() const { return guests_ == size(); }

  // The first index from `first` on whose object fails a test that all before it pass.
  template <class Test>
  int partitionPoint(Test passes, int first = 0) const {
    return entries_.partitionPoint([&](const Entry& entry) { return passes(*entry.object); },
                                   first);
  }

  // Loaded objects are there once everything is read. `isGuest` is asked then.
  void fields(Fields& fields, std::function<bool(const YcGraphObject&)> isGuest);

 private:
  struct Entry {
    Ref<YcGraphObject> object;
    bool guest = false;
  };
  int placeFor(const YcGraphObject& object) const;
  int indexOf(const YcGraphObject& object) const;

  [[no_unique_address]] GapList<Entry> entries_;  // its last bytes are free
  int guests_ = 0;
};

}  // namespace engine

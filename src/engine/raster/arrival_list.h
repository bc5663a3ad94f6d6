#pragma once

#include <cstddef>
#include <deque>

#include "engine/graph/graph_object.h"
#include "foundation/collections/collection.h"
#include "foundation/tables/place_index.h"

namespace engine {

// Objects in the order of their arrival, each once. They come, go and are found in constant time,
// and take some twenty bytes each. A loop stands on a place, and so survives changes.
//
// It counts as two holders of each: files tell their number, and older readers of the list that
// stands for this one in files let go of each object twice.
class ArrivalList {
 public:
  ArrivalList() = default;
  ~ArrivalList() { clear(); }
  ArrivalList(const ArrivalList&) = delete;
  ArrivalList& operator=(const ArrivalList&) = delete;

  std::size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  bool includes(const YcGraphObject& object) const { return placeOf(object) >= 0; }
  int places() const { return static_cast<int>(places_.size()); }
  YcGraphObject* memberAt(int place) const { return places_[place].get(); }  // null where one left
  auto begin() const { return foundation::as<YcGraphObject>(*this).begin(); }
  std::default_sentinel_t end() const { return {}; }

  void add(YcGraphObject& object);              // nothing when it is there already
  void remove(const YcGraphObject& object);     // nothing when it is absent
  void moveToEnd(const YcGraphObject& object);  // if that fails, it stays where it was
  void clear();

 private:
  int placeOf(const YcGraphObject& object) const;
  void addTo(PlaceIndex& index, const YcGraphObject& object, std::size_t place) const;
  void makeRoom();
  void closeGaps();

  std::deque<Ref<YcGraphObject>> places_;  // null where one has left
  PlaceIndex index_;
  std::size_t size_ = 0;
};

}  // namespace engine

#pragma once

#include <cstddef>
#include <deque>
#include <ranges>

#include "engine/graph/graph_object.h"
#include "foundation/tables/place_index.h"

namespace engine {

// Objects in the order of their arrival, each once. They come, go and are found in constant time,
// and take some twenty bytes each. Nothing may come while the list is walked.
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
  auto members() const {
    return places_ | std::views::filter([](const Ref<YcGraphObject>& place) { return !!place; });
  }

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

#include "engine/raster/arrival_list.h"

#include "foundation/collections/hash_table.h"

namespace engine {
namespace {

uint32_t hashOfAddress(const YcGraphObject* object) {
  return foundation::hashOf(static_cast<const void*>(object));
}

}  // namespace

int ArrivalList::placeOf(const YcGraphObject& object) const {
  return index_.find(hashOfAddress(&object),
                     [&](int place) { return places_[place].get() == &object; });
}

void ArrivalList::addTo(PlaceIndex& index, const YcGraphObject& object, std::size_t place) const {
  index.add(hashOfAddress(&object), static_cast<int>(place),
            [this](int other) { return !places_[other]; });
}

// The index goes last: without the memory for a new one, all stays as it was.
void ArrivalList::closeGaps() {
  PlaceIndex index;
  index.startAnew(size_);
  std::erase(places_, nullptr);
  for (std::size_t place = 0; place < places_.size(); ++place) {
    addTo(index, *places_[place], place);
  }
  index_ = std::move(index);
}

// The index may never be full: it gives the slots of those who left to others with their address.
void ArrivalList::makeRoom() {
  constexpr std::size_t fewGaps = 16;
  if (index_.isFull() || places_.size() >= 2 * size_ + fewGaps) closeGaps();
}

void ArrivalList::add(YcGraphObject& object) {
  if (includes(object)) return;
  makeRoom();
  places_.emplace_back(&object);
  KlObject::reference(&object);
  addTo(index_, object, places_.size() - 1);
  ++size_;
}

void ArrivalList::remove(const YcGraphObject& object) {
  const int place = placeOf(object);
  if (place < 0) return;
  const Ref<YcGraphObject> leaving = std::move(places_[place]);
  leaving->release();
  if (--size_ == 0) clear();
}

void ArrivalList::moveToEnd(const YcGraphObject& object) {
  makeRoom();
  const int place = placeOf(object);
  if (place < 0) return;
  places_.push_back(places_[place]);
  places_[place] = nullptr;
  addTo(index_, object, places_.size() - 1);
}

void ArrivalList::clear() {
  if (places_.empty()) return;  // a new deque takes memory
  std::deque<Ref<YcGraphObject>> leaving;
  leaving.swap(places_);
  index_ = {};
  size_ = 0;
  for (const Ref<YcGraphObject>& object : leaving) KlObject::unreference(object.get());
}

}  // namespace engine

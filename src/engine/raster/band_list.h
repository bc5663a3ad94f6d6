#pragma once

#include <span>
#include <vector>

#include "engine/raster/bands/band.h"
#include "engine/raster/gap_list.h"

namespace engine {

// The rows or the columns of a raster, in their order. It holds them, and they know their index.
//
// A change costs the distance from the one before, however many bands follow. That also goes for
// shifting them: the bands behind the gap of the list share one drift, which they add to their
// coordinates.
class BandList {
 public:
  BandList() = default;
  ~BandList() { clear(); }
  BandList(const BandList&) = delete;
  BandList& operator=(const BandList&) = delete;

  int size() const { return bands_.size(); }
  YcBand* at(int index) const {  // null outside
    return index >= 0 && index < size() ? bands_[index].get() : nullptr;
  }
  YcBand* first() const { return at(0); }
  YcBand* last() const { return at(size() - 1); }
  IndexIterator<BandList> begin() const { return {*this, 0}; }
  IndexIterator<BandList> end() const { return {*this, size()}; }
  int indexOf(const YcBand& band) const {  // −1 for sub-bands and strangers
    return band.list_ == this ? bands_.indexOfSlot(band.slot_) : -1;
  }
  // Grows whenever a band comes or goes, for those who remember indexes.
  uint64_t changes() const { return changes_; }
  // Whether these two can answer for that number of changes: there were not too many since, and the
  // bands have kept their order.
  bool remembers(uint64_t changes) const { return changes_ - changes <= shifts_.size(); }
  // Where a present band was then, and where one of then is now. One that wasn't there, or has
  // gone, has the index of the next. O(changes since)
  int indexAt(uint64_t changes, int index) const;
  int indexSince(uint64_t changes, int index) const;
  // The first band that ends at or behind a coordinate, where bands do not overlap; else size().
  int firstReaching(int32_t coordinate) const;

  void insert(int index, YcBand& band);
  Ref<YcBand> take(int index);
  void clear();
  // Puts bands of the list into another order, from an index on.
  void reorder(int first, std::span<const Ref<YcBand>> bands);

  // Moves the bands from an index on, without telling them.
  void driftFrom(int index, int32_t delta);

  // Opening and closing bands cut the list into sections: each is the last band of one.
  int sectionOf(int index) const;
  std::vector<int> sectionSizes() const;

 private:
  auto settler();

  GapList<Ref<YcBand>> bands_;
  std::vector<const YcBand*> clusterBorders_;  // in the order of the list
  uint32_t drift_ = 0;
  uint64_t changes_ = 0;

  struct Shift {  // of the bands behind
    int index;
    int by;
  };
  void noteShift(Shift shift) noexcept;
  std::vector<Shift> shifts_;  // the last ones
};

}  // namespace engine

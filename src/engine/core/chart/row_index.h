#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <map>
#include <unordered_map>
#include <vector>

namespace engine {

// Rows by their places in the list, both ends included.
struct RowRange {
  uint32_t first = 0;
  uint32_t last = 0x7FFFFFFF;
  bool operator==(const RowRange&) const = default;
};

// Finds the items whose rows meet some rows, in about as many steps as it finds. An item comes and
// goes in O(log n).
//
// Items of about the same length share a level. Its buckets are at least as long as they are, so
// that each reaches from the bucket where it starts into the next one at most. Short items, which
// most are, share buckets of sixteen rows: one for each would take more memory than they do.
template <class Item>
class RowIndex {
 public:
  // The item must not be there yet.
  void insert(Item item, RowRange rows) {
    const unsigned level = std::max<int>(std::bit_width(rows.last - rows.first), kLeastLevel);
    const uint32_t key = keyOf(level, rows.first >> level);
    std::vector<Filed>& bucket = buckets_[key];
    bucket.push_back({item, rows});
    try {
      places_[item] = {key, static_cast<uint32_t>(bucket.size()) - 1};
    } catch (...) {  // without memory it isn't there at all
      bucket.pop_back();
      throw;
    }
    usedLevels_ |= 1u << level;
  }

  void erase(Item item) {
    const auto found = places_.find(item);
    if (found == places_.end()) return;
    const Place place = found->second;
    std::vector<Filed>& bucket = buckets_[place.key];
    bucket[place.index] = bucket.back();
    places_[bucket.back().item] = place;
    bucket.pop_back();
    places_.erase(item);
    if (bucket.empty()) buckets_.erase(place.key);
  }

  void clear() { *this = {}; }
  bool isEmpty() const { return places_.empty(); }

  std::vector<Item> meeting(RowRange rows) const {
    std::vector<Item> found;
    forEachMeeting(rows, [&](Item item, RowRange) { found.push_back(item); });
    return found;
  }

  template <class Visit>
  void forEachMeeting(RowRange rows, Visit visit) const {
    const auto look = [&](const std::vector<Filed>& bucket) {
      for (const auto& [item, own] : bucket) {
        if (own.first <= rows.last && rows.first <= own.last) visit(item, own);
      }
    };
    for (uint32_t levels = usedLevels_; levels != 0; levels &= levels - 1) {
      const unsigned level = std::countr_zero(levels);
      const auto end = buckets_.upper_bound(keyOf(level, rows.last >> level));
      const uint32_t first = std::max(rows.first >> level, 1u) - 1;
      for (auto at = buckets_.lower_bound(keyOf(level, first)); at != end; ++at) look(at->second);
    }
  }

 private:
  struct Filed {
    Item item;
    RowRange rows;
  };
  struct Place {
    uint32_t key;
    uint32_t index;
  };
  static constexpr int kLeastLevel = 4;
  static constexpr int kBucketBits = 31 - kLeastLevel;
  // Whatever is asked for beyond the last row ends in the last bucket.
  static uint32_t keyOf(unsigned level, uint32_t bucket) {
    return level << kBucketBits | std::min(bucket, (1u << kBucketBits) - 1);
  }

  std::map<uint32_t, std::vector<Filed>> buckets_;
  std::unordered_map<Item, Place> places_;
  uint32_t usedLevels_ = 0;
};

}  // namespace engine

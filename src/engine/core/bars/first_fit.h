#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/layers/layer_object.h"

// The arithmetic of packing, apart from bands and bars.
namespace engine {

// What a bar, or a cluster of bars, covers. The dates decide where two meet at one coordinate.
struct BarExtent {
  RectWd box;
  LayerDates dates;
};

// Whether bars that meet at one coordinate lie on each other.
enum class Touching { always, ifDatesOverlap };

// Whether a place along the row, with its time (0: none), lies clear of a later one.
struct RowPlace {
  int32_t x;
  Seconds time;
};
bool liesBefore(RowPlace first, RowPlace second, Touching touching);

struct PackItem {
  BarExtent extent;
  int32_t key = 0;
  int64_t sequence = 0;
};

// The order of packing: larger keys first, then from left to right. At one start milestones go
// before long bars and these before short ones; equal extents by their sequences.
bool isPackedBefore(const PackItem& a, const PackItem& b);

// Gives each item, in that order, the first sub-row that has room for it; they count from 0. With
// `groupByKey`, items that share a key other than 0 keep together as far as they can.
//
// O(n log n), and one more look at each sub-row for each change of the key.
std::vector<int> packSubRows(std::span<const PackItem> items, Touching touching,
                             bool groupByKey = false);

// Whether any two of the extents lie on each other, both ways. O(n log n) while few lie above
// each other.
bool anyOverlap(std::vector<BarExtent> extents, Touching touching);

}  // namespace engine

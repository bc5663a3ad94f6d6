#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/raster/bands/sorted_objects.h"

namespace engine {

inline constexpr Span kNowhereAlong{INT32_MAX, INT32_MIN};  // the reach of nothing

// Tells which objects of a crowded row may lie within a range of x. Bars stand in the order of
// their dates, but they and their labels reach out by any length, so the order alone does not tell.
class BarReaches {
 public:
  // Rows with fewer objects are searched faster than they are measured.
  static constexpr int worthwhile = 32;

  BarReaches(const YcBand& row, const SortedObjects& objects);

  // It holds while the objects stay as they are, and the chart has the same layout stamp.
  uint32_t stamp() const { return stamp_; }
  // The index of the last object there that passes the test, or −1. All that is no bar is asked
  // too, unless it is a guest. O(log n) for each one that is asked.
  int findLast(Span x, const std::function<bool(int)>& test) const { return findLast(1, x, test); }

 private:
  int findLast(std::size_t node, Span x, const std::function<bool(int)>& test) const;

  uint32_t stamp_;
  // A tree: node 1 is the root, and node n has the children 2n and 2n + 1. Each has the reach of
  // all objects below it. The leaves are those of single objects.
  std::vector<Span> reaches_;
};

}  // namespace engine

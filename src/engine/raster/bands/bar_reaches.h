#pragma once

#include <cstdint>
#include <vector>

#include "engine/raster/bands/sorted_objects.h"

namespace engine {

// Tells which objects of a crowded row may lie within a range of x. Bars stand in the order of
// their dates, but their labels reach out by any length, so the order alone does not tell.
class BarReaches {
 public:
  // Rows with fewer objects are searched faster than they are measured.
  static constexpr int worthwhile = 32;

  BarReaches(const YcBand& row, const SortedObjects& objects);

  // It holds while the objects stay as they are, and the chart has the same change stamp.
  uint32_t stamp() const { return stamp_; }
  // Their indexes, rising. All that is no bar is among them, unless it is a guest.
  std::vector<int> within(Span x) const;

 private:
  struct Bar {
    int index;
    int32_t rightmostSoFar;      // of it and those before it
    int32_t leftmostFromHereOn;  // of it and those behind it
  };
  uint32_t stamp_;
  std::vector<Bar> bars_;
  std::vector<int> others_;
};

}  // namespace engine

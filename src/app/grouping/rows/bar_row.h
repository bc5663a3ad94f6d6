#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "app/chart_types.h"

namespace app {

// The time that is taken in one diagram row, while bars are packed into it from left to right. Bars
// may touch.
class RyBarRow {
 public:
  // The bars that stand there already, in any order.
  explicit RyBarRow(std::vector<DateSpan> fixedBars = {});

  // Takes a bar if it fits behind the one that it took last. O(log n).
  bool tryPlace(DateSpan bar);
  // No bar that starts before this is taken any more.
  uint32_t earliestStart() const { return filledUntil_; }

 private:
  std::vector<DateSpan> fixed_;  // by start, without overlaps
  std::size_t next_ = 0;         // the first of them that lies behind the bar that was taken last
  uint32_t filledUntil_ = 0;
};

// Puts each bar, by ascending start, into the first row that takes it, and adds empty rows where
// none does. Answers the index of each bar's row. O(n log n).
std::vector<int> packIntoRows(std::span<const DateSpan> bars, std::vector<RyBarRow> rows = {});

}  // namespace app

#pragma once

#include <cstdint>
#include <vector>

namespace app {

// What a member or a group covers in one layer of the summary bars; 0 is no date.
struct SummaryDates {
  uint32_t earliest = 0;
  uint32_t latest = 0;
  bool hasStart = false;  // an end alone counts only beside another's start

  void add(const SummaryDates& other);
  bool operator==(const SummaryDates&) const = default;
};
using DatesByLayer = std::vector<SummaryDates>;

}  // namespace app

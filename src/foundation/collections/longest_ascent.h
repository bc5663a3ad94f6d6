#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <span>
#include <vector>

namespace foundation {

// Where the numbers are that can stay when the others move to bring all of them into ascending
// order: as many as possible, in the order in which they stand. O(n log n).
inline std::vector<std::size_t> longestAscent(std::span<const int64_t> numbers) {
  constexpr std::size_t kNone = SIZE_MAX;
  std::vector<std::size_t> before(numbers.size());  // in the run that ends there
  std::vector<std::size_t> byLength;                // the run of each length that ends lowest
  for (std::size_t index = 0; index < numbers.size(); ++index) {
    const auto place = std::ranges::lower_bound(byLength, numbers[index], {},
                                                [&](std::size_t last) { return numbers[last]; });
    before[index] = place == byLength.begin() ? kNone : *std::prev(place);
    place == byLength.end() ? byLength.push_back(index) : void(*place = index);
  }
  std::vector<std::size_t> ascent(byLength.size());
  std::size_t index = byLength.empty() ? kNone : byLength.back();
  for (auto place = ascent.rbegin(); place != ascent.rend(); ++place) {
    *place = index;
    index = before[index];
  }
  return ascent;
}

}  // namespace foundation

/*
 * Sorts a copy of one table column once and answers each look-up by binary search; later changes
 * to the column don't show.
 */
#include "planning-engine/row_index.h"

#include <algorithm>
#include <numeric>

namespace planning {

RowIndex::RowIndex(const int32_t* const* rows, int end, int column)
    : rows_(static_cast<std::size_t>(std::max(end - 1, 0))) {
  std::iota(rows_.begin(), rows_.end(), 1);
  std::ranges::stable_sort(rows_, {}, [&](int32_t row) { return rows[row][column]; });
  keys_.reserve(rows_.size());
  for (const int32_t row : rows_) keys_.push_back(rows[row][column]);
}

// Keys 3, 5, 5 with rows 4, 1, 2: key 5 gives rows 1 and 2, key 4 an empty span.
std::span<const int32_t> RowIndex::operator[](int32_t key) const {
  const auto found = std::ranges::equal_range(keys_, key);
  return std::span(rows_).subspan(static_cast<std::size_t>(found.begin() - keys_.begin()),
                                  found.size());
}

}  // namespace planning

/*
 * Sorts the row numbers by key and keeps for each key where its stretch begins and how long it is;
 * an unknown key gives an empty span.
 */
#include "planning-engine/data/row_index.h"

#include <algorithm>
#include <numeric>

namespace planning {

RowIndex::RowIndex(const int32_t* const* rows, int end, int column)
    : rows_(static_cast<std::size_t>(std::max(end - 1, 0))) {
  std::iota(rows_.begin(), rows_.end(), 1);
  std::ranges::stable_sort(rows_, {}, [&](int32_t row) { return rows[row][column]; });
  for (std::size_t place = 0; const int32_t row : rows_) {
    // Keys 7, 3, 7 in rows 1 to 3 give the order 2, 1, 3, and for key 7 first 1 and count 2.
    ++ranges_.try_emplace(rows[row][column], place++).first->second.count;
  }
}

std::span<const int32_t> RowIndex::operator[](int32_t key) const {
  const auto found = ranges_.find(key);
  if (found == ranges_.end()) return {};
  return std::span(rows_).subspan(found->second.first, found->second.count);
}

}  // namespace planning

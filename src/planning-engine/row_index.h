#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace planning {

// Finds the rows of a table by the key in one of their columns.
class RowIndex {
 public:
  // Looks at rows 1 to `end` - 1.
  RowIndex(const int32_t* const* rows, int end, int column);

  // Rows with this key, in the order of the table.
  std::span<const int32_t> operator[](int32_t key) const;

 private:
  std::vector<int32_t> keys_;  // sorted, with
  std::vector<int32_t> rows_;  // the row of each
};

}  // namespace planning

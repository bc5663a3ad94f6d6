#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <unordered_map>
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
  struct Range {
    std::size_t first;
    std::size_t count = 0;
  };
  std::vector<int32_t> rows_;  // those with the same key together
  std::unordered_map<int32_t, Range> ranges_;
};

}  // namespace planning

#pragma once

#include <span>
#include <vector>

#include "app/planning/schedule_result.h"

namespace app::RyResourceScheduler {

// Rows of equal width in one block of memory, all 0 at first.
template <class Number>
class RowMatrix {
 public:
  // Seconds as the steps of a year are a mistake, and no reason to use up the server's memory.
  static constexpr int64_t kMostCells = int64_t{1} << 27;

  RowMatrix() = default;
  // Throws a ScheduleResult with that name for one that is too large.
  RowMatrix(TextView name, int64_t rows, int64_t columns) {
    if (rows > kMostCells || columns > kMostCells || rows * columns > kMostCells) {
      throw ScheduleResult{ScheduleResultEnum::failed, {}, Text(name)};
    }
    rows_ = static_cast<int>(rows);
    columns_ = static_cast<int>(columns);
    cells_.resize(rows * columns);
  }

  int rows() const { return rows_; }
  int columns() const { return columns_; }
  std::span<Number> operator[](int row) {
    return std::span(cells_).subspan(row * columns_, columns_);
  }
  std::span<const Number> operator[](int row) const {
    return std::span(cells_).subspan(row * columns_, columns_);
  }

  // As the engine takes it.
  std::vector<Number*> rowPointers() {
    std::vector<Number*> pointers;
    for (int row = 0; row < rows_; ++row) pointers.push_back((*this)[row].data());
    return pointers;
  }

 private:
  int rows_ = 0;
  int columns_ = 0;
  std::vector<Number> cells_;
};

}  // namespace app::RyResourceScheduler

#pragma once

#include <cstdint>

#include "foundation/core/object.h"

namespace foundation {

// Numbers the cells of a grid: the lower decimal digits of a number are its column, the others its
// row. With two column digits, cell 1203 stands in row 12, column 3. The sign of a number is the
// caller's.
class KlMatrix : public KlObject {
  KL_CLASS(1022)

 public:
  explicit KlMatrix(std::int32_t minimum = 0, std::int32_t maximum = 0, std::int32_t current = 0,
                    std::int32_t columnDigits = 0)
      : minimum_(minimum), maximum_(maximum), current_(current), columnDigits_(columnDigits) {}

  std::int32_t getMinimum() const { return minimum_; }
  std::int32_t getMaximum() const { return maximum_; }
  void setMaximum(std::int32_t cell) { maximum_ = cell; }
  std::int32_t getColumnDigits() const { return columnDigits_; }
  std::int32_t getCurrent() const { return current_; }
  int setCurrent(std::int32_t cell);  // 0, or Result::cellOffGrid and no change for an invalid cell

  // 0 for a cell from the minimum to the maximum, whatever its sign, else Result::cellOffGrid.
  int isValidCell(std::int32_t cell) const;

  struct Cell {
    std::int32_t row;
    std::int32_t column;
    int sign;
  };
  Cell decompose(std::int32_t cell) const;

  // Where the current cell stands among the valid ones: 0 in the first row or column, 1 in the
  // last. A rest is 1 less its fraction.
  struct Position {
    double rowFraction;
    double columnFraction;
    double rowRest;
    double columnRest;
  };
  Position getRelativePosition() const;

  void fields(Fields& fields) override;

 private:
  std::int32_t minimum_;
  std::int32_t maximum_;
  std::int32_t current_;
  std::int32_t columnDigits_;
};

}  // namespace foundation

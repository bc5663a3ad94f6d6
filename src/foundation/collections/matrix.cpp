/*
 * Checks cell numbers against the limits of a grid, splits them into row and column, and tells how
 * far the current cell lies between the first and the last. The sign plays no part in checks and
 * distances.
 */
#include "foundation/collections/matrix.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/core/fields.h"

namespace foundation {
namespace {

constexpr std::int32_t divisors[] = {1, 10, 100, 1000};

// The part of the way from `first` to `last`; 0 when they are the same.
double fraction(std::int32_t at, std::int32_t first, std::int32_t last) {
  return first == last ? 0.0 : static_cast<double>(at - first) / (last - first);
}

}  // namespace

int KlMatrix::isValidCell(std::int32_t cell) const {
  // Widened first, because the magnitude of the lowest 32-bit number does not fit into 32 bits.
  // Cell 0 is refused even when the minimum is 0.
  const std::int64_t magnitude = std::abs(std::int64_t{cell});
  return cell != 0 && minimum_ <= magnitude && magnitude <= maximum_ ? Result::ok
                                                                     : Result::cellOffGrid;
}

int KlMatrix::setCurrent(std::int32_t cell) {
  const int result = isValidCell(cell);
  if (result == 0) current_ = cell;
  return result;
}

KlMatrix::Cell KlMatrix::decompose(std::int32_t cell) const {
  const std::int64_t magnitude = std::abs(std::int64_t{cell});
  // The constructor takes any digit count, so it is limited to the table here. Without column
  // digits the whole number is the row.
  const std::int32_t divisor = divisors[std::clamp(columnDigits_, 0, 3)];
  return {static_cast<std::int32_t>(magnitude / divisor),
          static_cast<std::int32_t>(magnitude % divisor), cell < 0 ? -1 : 1};
}

KlMatrix::Position KlMatrix::getRelativePosition() const {
  const Cell current = decompose(current_);
  const Cell first = decompose(minimum_);
  const Cell last = decompose(maximum_);
  // From 101 to 1109 with two column digits, cell 603 gives (6 - 1) / (11 - 1) = 0.5 for the row
  // and (3 - 1) / (9 - 1) = 0.25 for the column.
  const double row = fraction(current.row, first.row, last.row);
  const double column = fraction(current.column, first.column, last.column);
  return {row, column, 1.0 - row, 1.0 - column};
}

void KlMatrix::fields(Fields& f) {
  f.i32(minimum_).i32(maximum_).i32(current_).i32(columnDigits_);
  if (columnDigits_ < 0 || columnDigits_ > 3) f.archive().corrupted();
}

}  // namespace foundation

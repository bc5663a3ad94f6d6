/*
 * Checks how a cell number splits into row, column and sign, and where the current cell lies
 * between the smallest and the largest one. With two column digits, 1205 is row 12 and column 5.
 */
#include "foundation/collections/matrix.h"

#include <gtest/gtest.h>

namespace foundation {
namespace {

TEST(KlMatrix, KnowsItsCells) {
  KlMatrix matrix(101, 1210, 605, 2);
  // The cases share one matrix, so a refused cell must leave the current one from the case before.
  const struct {
    std::int32_t cell;
    int result;
    std::int32_t current;
  } cases[] = {{1205, 0, 1205},   {99, 456, 1205},    {0, 456, 1205},
               {-1205, 0, -1205}, {1211, 456, -1205}, {INT32_MIN, 456, -1205}};
  for (const auto& c : cases) {
    EXPECT_EQ(matrix.setCurrent(c.cell), c.result) << c.cell;
    EXPECT_EQ(matrix.getCurrent(), c.current) << c.cell;
  }
  const KlMatrix::Cell cell = matrix.decompose(-1205);
  EXPECT_EQ(cell.row, 12);
  EXPECT_EQ(cell.column, 5);
  EXPECT_EQ(cell.sign, -1);
}

TEST(KlMatrix, PlacesTheCurrentCell) {
  // Rows run from 1 to 12 and columns from 1 to 10, so 605 lies at (6 - 1) / 11 and (5 - 1) / 9. A
  // single row or column gives 0, not a division by zero.
  const struct {
    const char* what;
    KlMatrix matrix;
    double row, column;
  } cases[] = {
      {"inside", KlMatrix(101, 1210, 605, 2), 5.0 / 11, 4.0 / 9},
      {"one row", KlMatrix(101, 110, 105, 2), 0, 4.0 / 9},
      {"one column", KlMatrix(101, 1201, 601, 2), 5.0 / 11, 0},
      {"too many digits", KlMatrix(1001, 3005, 2001, 7), 0.5, 0},
      {"too few digits", KlMatrix(1, 5, 2, -1), 0.25, 0},
  };
  for (const auto& c : cases) {
    const KlMatrix::Position position = c.matrix.getRelativePosition();
    EXPECT_DOUBLE_EQ(position.rowFraction, c.row) << c.what;
    EXPECT_DOUBLE_EQ(position.columnFraction, c.column) << c.what;
    EXPECT_DOUBLE_EQ(position.rowRest, 1 - c.row) << c.what;
    EXPECT_DOUBLE_EQ(position.columnRest, 1 - c.column) << c.what;
  }
}

}  // namespace
}  // namespace foundation

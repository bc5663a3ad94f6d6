/*
 * Checks the rule by which bars share a row: a bar fits if it starts no earlier than the last one
 * ended and keeps clear of the bars fixed there. tryPlace applies this to one row and remembers a
 * bar that fits, while packIntoRows finds the first fitting row for each bar. Both expect the bars
 * in the order of their starts.
 */
#include "app/grouping/rows/bar_row.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace app {
namespace {

struct Attempt {
  DateSpan bar;
  bool fits;
};

// The row is a copy that keeps what was placed, so each attempt depends on those before it.
void expectAttempts(RyBarRow row, std::initializer_list<Attempt> attempts) {
  for (const auto& [bar, fits] : attempts)
    EXPECT_EQ(row.tryPlace(bar), fits) << bar.start << " to " << bar.end;
}

TEST(BarRow, TakesBarsOneBehindTheOther) {
  // The refused bar up to 40 leaves no trace, so one without length still fits at 30.
  expectAttempts(RyBarRow(),
                 {{{10, 20}, true}, {{20, 30}, true}, {{25, 40}, false}, {{30, 30}, true}});
}

TEST(BarRow, FillsTheGapsBetweenFixedBarsFromLeftToRight) {
  expectAttempts(RyBarRow({{40, 50}, {10, 20}}), {{{0, 10}, true},
                                                  {{5, 8}, false},
                                                  {{20, 40}, true},
                                                  {{45, 60}, false},
                                                  {{50, 70}, true},
                                                  {{60, 80}, false},
                                                  {{70, 75}, true}});
  // 0 to 5 is free, but a row takes nothing to the left of its last bar.
  expectAttempts(RyBarRow({{10, 20}}), {{{20, 30}, true}, {{0, 5}, false}});
  // The inner fixed bar ends at 30, yet the outer one holds the row until 50.
  expectAttempts(RyBarRow({{10, 50}, {20, 30}}), {{{30, 40}, false}, {{50, 60}, true}});
}

TEST(PackIntoRows, GivesEachBarTheFirstRowThatTakesIt) {
  const std::vector<DateSpan> bars{{1, 10}, {5, 15}, {10, 20}, {12, 13}, {15, 16}};
  EXPECT_EQ(packIntoRows(bars), (std::vector{0, 1, 0, 2, 1}));
  // The bars from 5, 10 and 12 overlap the fixed 11 to 14 and go to rows 1, 2 and 3. The one from
  // 15 lies behind it and takes row 0.
  EXPECT_EQ(packIntoRows(bars, {RyBarRow({{11, 14}})}), (std::vector{0, 1, 2, 3, 0}));
  EXPECT_TRUE(packIntoRows({}).empty());
}

TEST(PackIntoRows, AgreesWithTryingEveryRow) {
  std::mt19937 random(7);
  std::vector<DateSpan> bars(300);
  for (DateSpan& bar : bars) {
    bar.start = random() % 500;
    bar.end = bar.start + random() % 60;
  }
  std::ranges::stable_sort(bars, {}, &DateSpan::start);
  std::vector<RyBarRow> rows{RyBarRow({{100, 140}, {300, 310}}), RyBarRow({{0, 400}})};
  const std::vector<int> packed = packIntoRows(bars, rows);

  // packIntoRows must have left the two rows as they were, since they are filled again here. The
  // search below has no bound and relies on finding a row among these 300.
  rows.resize(bars.size());
  for (std::size_t i = 0; i < bars.size(); ++i) {
    int row = 0;
    while (!rows[row].tryPlace(bars[i])) ++row;
    ASSERT_EQ(packed[i], row) << "bar " << i;
  }
}

}  // namespace
}  // namespace app

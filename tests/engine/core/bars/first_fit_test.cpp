/*
 * Bars are packed into sub-rows here as plain values, without a chart. Items are sorted with
 * isPackedBefore, packSubRows returns one sub-row index per item in the same order, and anyOverlap
 * checks that the placed boxes keep apart. Fixed cases pin down single rules, while random bars
 * test the three functions together. The last test traces tree lines from a bare list of levels.
 */
#include "engine/core/bars/first_fit.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "engine/core/bars/tree_lines.h"

namespace engine {
namespace {

// Its dates are its coordinates.
PackItem bar(int32_t from, int32_t to, int32_t key = 0) {
  return {{{from, 0, to, 10}, {Seconds(from), Seconds(to)}}, key};
}

// Items are packed in the order written. In the chain, 5 to 15 meets 1 to 10 and moves to sub-row
// 1, while 12 to 20 fits behind 10 in sub-row 0. In the kept group, 20 to 30 would fit in sub-row
// 0 but follows its partner of key 7 into sub-row 1.
TEST(FirstFit, GivesEachBarTheFirstSubRowWithRoom) {
  using enum Touching;
  const struct {
    const char* what;
    std::vector<PackItem> items;
    Touching touching;
    bool groupByKey;
    std::vector<int> subRows;
  } cases[] = {
      {"a chain", {bar(1, 10), bar(5, 15), bar(12, 20)}, always, false, {0, 1, 0}},
      {"touching, strictly", {bar(1, 10), bar(10, 20)}, always, false, {0, 1}},
      {"touching, by dates", {bar(1, 10), bar(10, 20)}, ifDatesOverlap, false, {0, 0}},
      {"one pixel, other dates",
       {{{{1, 0, 10, 10}, {1, 11}}}, bar(10, 20)},
       ifDatesOverlap,
       false,
       {0, 1}},
      {"a lower key finds gaps",
       {bar(5, 10, 5), bar(20, 30, 5), bar(1, 3, 3), bar(12, 18, 3)},
       always,
       false,
       {0, 0, 0, 0}},
      {"a gap that is too short",
       {bar(1, 10, 5), bar(20, 30, 5), bar(12, 25)},
       always,
       false,
       {0, 0, 1}},
      {"a group keeps together",
       {bar(1, 10, 9), bar(5, 15, 7), bar(20, 30, 7), bar(40, 50)},
       always,
       true,
       {0, 1, 1, 0}},
      {"a group that cannot", {bar(1, 10, 7), bar(5, 15, 7)}, always, true, {0, 1}},
      {"no bars", {}, always, false, {}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(packSubRows(c.items, c.touching, c.groupByKey), c.subRows) << c.what;
  }
}

// Each item differs from its neighbour in the next weaker criterion: higher key, earlier start,
// zero length, greater length, lower sequence. Checking both directions shows the order is strict,
// as std::sort requires.
TEST(FirstFit, PacksByKeyThenStartThenMilestonesAndLongBars) {
  PackItem packedEarlier = bar(10, 20);
  packedEarlier.sequence = -1;
  const PackItem inOrder[] = {bar(90, 95, 5), bar(5, 6),     bar(10, 10),
                              bar(10, 30),    packedEarlier, bar(10, 20)};
  for (std::size_t i = 1; i < std::size(inOrder); ++i) {
    EXPECT_TRUE(isPackedBefore(inOrder[i - 1], inOrder[i])) << i;
    EXPECT_FALSE(isPackedBefore(inOrder[i], inOrder[i - 1])) << i;
  }
}

TEST(FirstFit, NeverLetsBarsOfOneSubRowMeet) {
  // The fixed seed makes a failing round repeatable.
  std::mt19937 random(7);
  for (int round = 0; round < 200; ++round) {
    std::vector<PackItem> items;
    for (int i = 0; i < 60; ++i) {
      const int32_t from = 1 + random() % 100;
      items.push_back(bar(from, from + 1 + random() % 20, random() % 4));
    }
    std::ranges::sort(items, isPackedBefore);
    const std::vector<int> subRows = packSubRows(items, Touching::always, round % 2);
    std::vector<BarExtent> stacked;
    for (std::size_t i = 0; i < items.size(); ++i) {
      // Boxes are 10 high and sub-rows 20 apart, so bars of different sub-rows cannot touch and
      // any overlap found lies within one sub-row.
      stacked.push_back({moved(items[i].extent.box, {0, 20 * subRows[i]}), {}});
    }
    ASSERT_FALSE(anyOverlap(stacked, Touching::always)) << round;
  }
}

TEST(FirstFit, FindsOverlapsAlongAndAcrossTheRow) {
  const auto at = [](int32_t from, int32_t to, int32_t top = 0) {
    return BarExtent{{from, top, to, top + 10}, {}};
  };
  EXPECT_TRUE(anyOverlap({at(50, 60), at(1, 100), at(20, 30, 50)}, Touching::always));
  EXPECT_TRUE(anyOverlap({at(1, 10), at(10, 20)}, Touching::ifDatesOverlap)) << "touching counts";
  // Sharing no pixel is enough: 11 follows 10 along the row, and the third bar starts at 11, just
  // below the others' bottom edge at 10.
  EXPECT_FALSE(anyOverlap({at(1, 10), at(11, 20), at(5, 15, 11)}, Touching::always));
}

// Entry n of a row is true if a later row of level n comes before any row of a lower level;
// trailing false entries are dropped. Row 5 gives {0, 1}: no further level 0 follows, but row 6
// has level 1.
TEST(TreeLines, GoOnWhileALaterRowOfTheirLevelFollows) {
  const int levels[] = {0, 1, 2, 2, 1, 0, 1};
  const std::vector<std::vector<bool>> lines = {{1, 1}, {1, 1, 1}, {1, 1, 1}, {1, 1},
                                                {1},    {0, 1},    {}};
  EXPECT_EQ(traceTreeLines(levels), lines);
}

}  // namespace
}  // namespace engine

// The cells of all kinds of trees are tested with the tree chart.

#include "engine/layout/trees/tree_layout.h"

#include <gtest/gtest.h>

#include <tuple>

namespace engine {
namespace {

using vocabulary::TreeArrangement;

// Three children side by side take three levels and, with their root, two rows. As a vertical list
// they need 1 + 3 = 4 rows. Limits are computed anew for each call, so changes to the items count
// at once.
TEST(TreeLayout, CountsLevelsAndRows) {
  std::vector<TreeItem> items{{}, {0}, {0}, {0}};
  const auto limitsOf = [&](int node) {
    const RowLimitValues limits = layOutTrees(items).limits[node];
    return std::tuple(limits.levels, limits.rows, limits.depth);
  };
  EXPECT_EQ(limitsOf(3), std::tuple(1, 1, 1));
  EXPECT_EQ(limitsOf(0), std::tuple(3, 2, 0));
  items[0].arrangement = TreeArrangement::vertical;
  EXPECT_EQ(limitsOf(0), std::tuple(3, 4, 0));
  items[1].hidesChildren = items[2].hidesChildren = true;  // these are no leaves
  EXPECT_EQ(limitsOf(0), std::tuple(2, 4, 0));
}

TEST(TreeLayout, WrapsNothingBesideAVeryLongChain) {
  // Items name their parent by index. Items 1 to 3 hang below item 0; item 4 starts a second tree
  // in which each further item hangs below the one before. That chain has 29,996 nodes, so its
  // last row, counted from 0, is 29,995.
  std::vector<TreeItem> items{{.arrangement = TreeArrangement::vertical}, {0}, {0}, {0}, {}};
  while (items.size() < 30'000) items.push_back({static_cast<int>(items.size()) - 1});
  const TreeLayout layout = layOutTrees(items, {.wrapsLists = true});
  EXPECT_EQ(layout.levelCount, 0);
  EXPECT_EQ(layout.cells[3].row, 3);
  EXPECT_EQ(layout.cells.back().row, 29'995);
}

}  // namespace
}  // namespace engine

#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "vocabulary/tree.h"

// Lays trees out in whole cells. It knows no chart: nodes are numbers from 0, and so are the rows
// and columns that hold them.
//
//   horizontal        vertical        vertical, wrapped
//       R             R               R
//    ┌──┼──┐          ├ A             ├────┐
//    A  B  C          │ └ D           ├ A  └ C
//                     └ B             └ B
namespace engine {

inline constexpr int kNoParent = -1;

// Each node is followed by its subtree, child by child.
struct TreeItem {
  int parent = kNoParent;
  vocabulary::TreeArrangement arrangement = vocabulary::TreeArrangement::horizontal;
  vocabulary::ParentAlignment alignment = vocabulary::ParentAlignment::center;
  // A first child may stand to the left, a last one to the right, when all below it is one chain
  // of such nodes; and nothing stands to the left of a node in a list. Else it is a normal child.
  vocabulary::ParentLevel level = vocabulary::ParentLevel::none;
  int offset = 0;  // more rows between it and its parent; in a list, columns
  bool hidesChildren = false;
};

struct TreeOptions {
  bool wrapsLists = false;  // where they would grow below the `levelCount`
  vocabulary::IsolatedNodes isolatedNodes = vocabulary::IsolatedNodes::amongTrees;
};

// How a node hangs on its parent. The values are the numbers of a tree chart's link types.
enum class Branch : uint8_t { none = 0, below = 1, listed = 2, left = 3, right = 4 };

struct TreeCell {
  int row = 0;
  int column = 0;
  Branch branch = Branch::none;
};

// The columns of a list follow that of the node at its top. A wrapped one takes the children for
// which the column before had no room.
enum class TreeColumn : uint8_t { plain, list, wrapped };

// The height of a subtree, its top included.
struct RowLimitValues {
  int levels = 1;  // when its lists are wrapped; leaves may stand two deep
  int rows = 1;    // when they are not
  int depth = 0;   // of its top
};

struct TreeLayout {
  std::vector<TreeCell> cells;  // of each node; no two are the same
  std::vector<TreeColumn> columns;
  std::vector<bool> rows;              // for each, whether links run along below it
  std::vector<RowLimitValues> limits;  // of each node
  int levelCount = 0;  // the most levels of any tree; above 255 there is no limit, 0
};

// The trees stand side by side. O(nodes + rows + columns), without recursion.
TreeLayout layOutTrees(std::span<const TreeItem> items, TreeOptions options = {});

}  // namespace engine

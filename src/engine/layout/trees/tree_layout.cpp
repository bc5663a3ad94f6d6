/*
 * Gives each node of a set of trees a row and a column, and tells which columns are plain and
 * which belong to lists. It works in passes that build on each other: branches are chosen from the
 * top down, sizes measured from the bottom up, then rows, slots and finally columns assigned.
 * Items must come depth first, each parent before its children, because forward passes read
 * finished parents, backward ones finished children, and the rows depend on complete elder
 * siblings.
 */
#include "engine/layout/trees/tree_layout.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

using vocabulary::IsolatedNodes;
using vocabulary::ParentAlignment;
using vocabulary::ParentLevel;
using vocabulary::TreeArrangement;

constexpr int kMostLevels = 255;
constexpr int kLeavesDeep = 2;
constexpr int kNoNode = -1;

bool isBeside(Branch branch) { return branch == Branch::left || branch == Branch::right; }

// Across the page the layout counts in slots. A slot is one plain column, with the columns of the
// list that may hang from a node in it.
class TreeLayouter {
 public:
  TreeLayouter(std::span<const TreeItem> items, TreeOptions options)
      : items_(items), options_(options), count_(static_cast<int>(items.size())), nodes_(count_) {
    layout_.cells.resize(count_);
    layout_.limits.resize(count_);
  }

  TreeLayout run() && {
    findChildren();
    chooseBranches();
    measureLevels();
    placeInRows();
    measureSlots();
    placeInSlots();
    spreadSlots();
    return std::move(layout_);
  }

 private:
  struct Node {
    int firstChild = kNoNode;
    int lastChild = kNoNode;
    int nextSibling = kNoNode;
    bool isChain = true;  // all below it is one line of nodes on its own side
    bool vertical = false;
    bool inList = false;  // it has no slot of its own

    // Lists. Their columns count from that of the slot.
    int listColumn = 0;
    int rightmost = 0;  // of its subtree so far
    int lowest = 0;     // likewise, the row
    int runColumn = 1;  // to which its next child goes,
    int runEnd = 0;     // below this row
    bool startsRun = false;
    bool hasLinkRow = false;

    // Slots; the two in the middle count from the first one of its subtree.
    int width = 1;
    int anchor = 0;    // its own
    int nextSlot = 0;  // of its next child
    int slot = 0;
  };

  TreeCell& cell(int node) { return layout_.cells[node]; }

  void findChildren() {
    // Going backwards and putting each node in front leaves the children in ascending order, and
    // the first one met is the last child. It also settles a node's isChain before its parent
    // reads it.
    for (int node = count_ - 1; node >= 0; --node) {
      if (items_[node].parent == kNoParent) continue;
      Node& parent = nodes_[items_[node].parent];
      // A second child ends the chain, as does a child whose own level differs from the parent's.
      // This must be read before lastChild is set below.
      parent.isChain = parent.lastChild == kNoNode && nodes_[node].isChain &&
                       items_[node].level == items_[items_[node].parent].level;
      if (parent.lastChild == kNoNode) parent.lastChild = node;
      nodes_[node].nextSibling = std::exchange(parent.firstChild, node);
    }
  }

  Branch branchOf(int node) {
    const int parent = items_[node].parent;
    if (parent == kNoParent) return Branch::none;
    const Branch above = cell(parent).branch;
    // Below a node that stands beside its parent, the whole chain goes on to the same side.
    if (isBeside(above)) return above;
    // Only a chain may stand beside its parent, since a branching subtree would not fit in one
    // line. Right is for the last child and left for the first, so each side holds one chain at
    // most; in a list there is no left.
    const ParentLevel level = nodes_[node].isChain ? items_[node].level : ParentLevel::none;
    if (level == ParentLevel::right && node == nodes_[parent].lastChild) return Branch::right;
    if (level == ParentLevel::left && node == nodes_[parent].firstChild &&
        above != Branch::listed) {
      return Branch::left;
    }
    return nodes_[parent].vertical ? Branch::listed : Branch::below;
  }

  void chooseBranches() {
    for (int node = 0; node < count_; ++node) {
      const Branch branch = cell(node).branch = branchOf(node);
      // A node beside one in a list belongs to that list as well and takes no slot. The parent's
      // flag is final, as parents come first.
      nodes_[node].inList =
          branch == Branch::listed || (isBeside(branch) && nodes_[items_[node].parent].inList);
      // Whatever hangs in a list goes on as a list, whatever arrangement its item asks for.
      nodes_[node].vertical =
          branch == Branch::listed || items_[node].arrangement == TreeArrangement::vertical;
    }
  }

  // A node with hidden children is no leaf, though none of them is among the items.
  bool isLeaf(int node) const {
    return nodes_[node].firstChild == kNoNode && !items_[node].hidesChildren;
  }

  void measureLevels() {
    std::vector<RowLimitValues>& limits = layout_.limits;
    for (int node = count_ - 1; node >= 0; --node) {
      int leaves = 0, levels = 0, rows = 0;
      for (int child = nodes_[node].firstChild; child != kNoNode;
           child = nodes_[child].nextSibling) {
        leaves += isLeaf(child);
        levels = std::max(levels, limits[child].levels);
        rows =
            nodes_[node].vertical ? rows + limits[child].rows : std::max(rows, limits[child].rows);
      }
      // Leaves count for two levels at most, however many there are. A node with three leaves gets
      // 1 + 2 = 3 levels; it takes 1 + 3 = 4 rows if it is vertical, and 1 + 1 = 2 otherwise.
      limits[node] = {1 + std::max(std::min(leaves, kLeavesDeep), levels), 1 + rows};
      layout_.levelCount = std::max(layout_.levelCount, limits[node].levels);
    }
    // Zero switches wrapping off in outgrowsLimit.
    if (layout_.levelCount > kMostLevels) layout_.levelCount = 0;
    for (int node = 0; node < count_; ++node) {
      if (items_[node].parent != kNoParent)
        limits[node].depth = limits[items_[node].parent].depth + 1;
    }
  }

  // A node in a list needs to know how far the subtrees of its elder siblings reach.
  void placeInRows() {
    int last = kNoParent;
    // Climbs from the node placed last to the parent of the next one and reports each finished
    // list subtree on the way, lower ones first. The parent has to be on that path, which
    // depth-first order ensures.
    const auto closeUpTo = [&](int parent) {
      for (; last != parent; last = items_[last].parent) {
        if (nodes_[last].inList) reportExtent(last);
      }
    };
    for (int node = 0; node < count_; ++node) {
      closeUpTo(items_[node].parent);
      if (items_[node].parent != kNoParent) placeAtParent(node);
      Node& own = nodes_[node];
      // The subtree so far is the node alone. Its listed children start one row below it and one
      // column to the right.
      own.lowest = own.runEnd = cell(node).row;
      own.rightmost = own.listColumn;
      own.runColumn = own.listColumn + 1;
      last = node;
    }
    closeUpTo(kNoParent);
  }

  void reportExtent(int node) {
    Node& parent = nodes_[items_[node].parent];
    parent.rightmost = std::max(parent.rightmost, nodes_[node].rightmost);
    parent.lowest = std::max(parent.lowest, nodes_[node].lowest);
    // Not a maximum, unlike `lowest`: after a wrap the current run may end higher up than an
    // earlier one.
    parent.runEnd = nodes_[node].lowest;
  }

  bool outgrowsLimit(int node, int row) const {
    // Rows count from 0. With 4 levels, a subtree of 2 still fits at row 2, since 2 + 2 = 4, but
    // not at row 3.
    return options_.wrapsLists && layout_.levelCount > 0 &&
           row + layout_.limits[node].levels > layout_.levelCount;
  }

  void placeAtParent(int node) {
    Node& parent = nodes_[items_[node].parent];
    const int parentRow = cell(items_[node].parent).row;
    if (cell(node).branch == Branch::below) {
      cell(node).row = parentRow + 1 + items_[node].offset;
      parent.hasLinkRow = true;
    } else if (cell(node).branch == Branch::listed) {
      // An empty run is not wrapped, as a new one would begin at the same row. A vertical root
      // with four leaves and no offsets has 3 levels, so with wrapping on they go to rows 1, 2, 1,
      // 2 in list columns 1, 1, 2, 2.
      if (parent.runEnd > parentRow && outgrowsLimit(node, parent.runEnd + 1)) {
        parent.runColumn = parent.rightmost + 1;
        parent.runEnd = parentRow;
        parent.hasLinkRow = nodes_[node].startsRun = true;
      }
      cell(node).row = parent.runEnd + 1;
      // In a list the offset moves a node to the right, while below a parent it moves it down.
      nodes_[node].listColumn = parent.runColumn + items_[node].offset;
    } else {
      cell(node).row = parentRow;
      // Right of everything that the elder siblings take up, as the one beside is the last child.
      if (nodes_[node].inList) nodes_[node].listColumn = parent.rightmost + 1;
    }
  }

  void measureSlots() {
    for (int node = count_ - 1; node >= 0; --node) {
      if (nodes_[node].inList) continue;
      if (!isBeside(cell(node).branch)) {
        measureSlotsOf(node);
      } else if (const int next = nodes_[node].firstChild; next != kNoNode) {
        // A chain has one child per node, so the widths add up: three nodes beside each other take
        // 3 slots.
        nodes_[node].width += nodes_[next].width;
      }
    }
  }

  void measureSlotsOf(int node) {
    Node& own = nodes_[node];
    int below = 0, first = 0, last = 0, left = 0, right = 0;
    for (int child = own.firstChild; child != kNoNode; child = nodes_[child].nextSibling) {
      if (cell(child).branch == Branch::left) left = nodes_[child].width;
      if (cell(child).branch == Branch::right) right = nodes_[child].width;
      if (cell(child).branch != Branch::below) continue;
      last = below + nodes_[child].anchor;
      // Widths are at least 1, so `below` is zero for the first of these children alone.
      if (below == 0) first = last;
      below += nodes_[child].width;
    }
    const ParentAlignment alignment = items_[node].alignment;
    const int over = alignment == ParentAlignment::firstChild  ? first
                     : alignment == ParentAlignment::lastChild ? last
                                                               : (first + last) / 2;
    // The left chain needs its slots before the node. If the children leave too few there, they
    // move right by the difference. Children of widths 1 and 3 with anchors 0 and 1 put a centred
    // parent over slot (0 + 2) / 2 = 1. A left chain of 2 then shifts them by 1, giving anchor 2
    // and width 5.
    own.nextSlot = std::max(left - over, 0);
    own.anchor = own.nextSlot + over;
    own.width = std::max(own.nextSlot + below, own.anchor + 1 + right);
  }

  bool standsApart(int node) const {
    return options_.isolatedNodes != IsolatedNodes::amongTrees &&
           items_[node].parent == kNoParent && isLeaf(node);
  }

  void placeInSlots() {
    std::vector<int> apart;
    int nextTreeSlot = 0;
    for (int node = 0; node < count_; ++node) {
      Node& own = nodes_[node];
      Node* const parent =
          items_[node].parent == kNoParent ? nullptr : &nodes_[items_[node].parent];
      if (standsApart(node)) {
        apart.push_back(node);
      } else if (own.inList) {
        own.slot = parent->slot;
      } else if (isBeside(cell(node).branch)) {
        own.slot = parent->slot + (cell(node).branch == Branch::left ? -1 : 1);
      } else {
        int& next = parent ? parent->nextSlot : nextTreeSlot;
        // Each subtree takes its width from the parent's running slot: roots of widths 4 and 2
        // start at 0 and 4.
        const int start = std::exchange(next, next + own.width);
        own.slot = start + own.anchor;
        // From here on nextSlot counts from the first slot of the page, as the children read it.
        // They come later, so they find it converted.
        own.nextSlot += start;
      }
    }
    if (!apart.empty()) placeInSquare(apart, nextTreeSlot);
  }

  // Beside the trees the square is filled column by column, above and below them row by row.
  void placeInSquare(const std::vector<int>& apart, int treeSlots) {
    const int count = static_cast<int>(apart.size());
    const int side = static_cast<int>(std::ceil(std::sqrt(count)));
    const int lines = (count + side - 1) / side;
    const IsolatedNodes where = options_.isolatedNodes;
    int treeRows = 0;
    for (int node = 0; node < count_; ++node) {
      if (standsApart(node)) continue;
      if (where == IsolatedNodes::left) nodes_[node].slot += lines;
      if (where == IsolatedNodes::above) cell(node).row += lines;
      treeRows = std::max(treeRows, cell(node).row + 1);
    }
    const bool beside = where == IsolatedNodes::left || where == IsolatedNodes::right;
    const int firstLine = where == IsolatedNodes::right   ? treeSlots
                          : where == IsolatedNodes::below ? treeRows
                                                          : 0;
    for (int index = 0; index < count; ++index) {
      const int line = firstLine + index / side;
      nodes_[apart[index]].slot = beside ? line : index % side;
      cell(apart[index]).row = beside ? index % side : line;
    }
  }

  void spreadSlots() {
    std::vector<int> listColumns;  // of each slot
    for (const Node& node : nodes_) {
      if (node.slot >= std::ssize(listColumns)) listColumns.resize(node.slot + 1);
      // A slot must be as wide as the longest list in it needs, whichever of its nodes that comes
      // from.
      listColumns[node.slot] = std::max(listColumns[node.slot], node.listColumn);
    }
    std::vector<int> firstColumns;
    // List columns of 0, 2 and 0 give 5 columns in all, and the slots begin at 0, 1 and 4.
    for (const int more : listColumns) {
      firstColumns.push_back(static_cast<int>(layout_.columns.size()));
      layout_.columns.push_back(TreeColumn::plain);
      layout_.columns.insert(layout_.columns.end(), more, TreeColumn::list);
    }
    for (int node = 0; node < count_; ++node) {
      const Node& own = nodes_[node];
      const int row = cell(node).row;
      const int column = cell(node).column = firstColumns[own.slot] + own.listColumn;
      // The run's own column is marked, so the offset of the node that opens it is taken off
      // again.
      if (own.startsRun) layout_.columns[column - items_[node].offset] = TreeColumn::wrapped;
      if (row >= std::ssize(layout_.rows)) layout_.rows.resize(row + 1);
      if (own.hasLinkRow) layout_.rows[row] = true;
    }
  }

  const std::span<const TreeItem> items_;
  const TreeOptions options_;
  const int count_;
  std::vector<Node> nodes_;
  TreeLayout layout_;
};

}  // namespace

TreeLayout layOutTrees(std::span<const TreeItem> items, TreeOptions options) {
  return TreeLayouter(items, options).run();
}

}  // namespace engine

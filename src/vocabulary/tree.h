#pragma once

#include <cstdint>

// How tree charts arrange their nodes.
namespace vocabulary {

// The children of a node stand side by side below it, or in a list. Within a list all are vertical.
enum class TreeArrangement : int8_t { horizontal = 1, vertical = 2 };

// Over which of its children a parent stands.
enum class ParentAlignment : int16_t { firstChild = -3, lastChild = -2, center = -1 };

// A child that stands in the row of its parent, on one side of it.
enum class ParentLevel : int8_t { none = 0, left = -3, right = -2 };

// Chooses the hot regions of a node. "Listed" ones have a vertical parent.
enum class TreeNodeType : int32_t {
  collapsed = 1,
  parent = 2,
  leaf = 3,
  listedCollapsed = 4,
  listedParent = 5,
  listedLeaf = 6,
  verticalParent = 7,
  verticalLeaf = 8,
};

// Where top-level nodes without children stand: among the trees, or in a square on one side.
enum class IsolatedNodes : int16_t { amongTrees = 1, left = 2, right = 3, above = 4, below = 5 };

// Of nodes that are smaller than their band.
enum class TreeRowAlignment : int32_t { center = 1, top = 4, bottom = 5 };
enum class TreeListAlignment : int32_t { center = 1, left = 2, right = 3 };

}  // namespace vocabulary

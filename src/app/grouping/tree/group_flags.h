#pragma once

#include <cstdint>

namespace app {

// How a group shows its members: over each other in its own row, packed into sub-rows of that
// row, or each in a row below it.
enum class Arrangement : uint8_t {
  overlaidCollapsed,
  optimizedCollapsed,
  optimized,
  overlaid,
  belowCollapsed,
  below,
};

// A state that a drag has put a group in for the time being. It hides the plain one.
enum class ForcedState : int8_t { collapsed = -1, none = 0, expanded = 1 };

// The display state that is a group's own. Whether it is shown follows from its ancestors.
struct GroupFlags {
  bool collapsed = false;
  bool nodesBelow = true;
  bool nodesOverlaid = false;
  bool invisible = false;
  ForcedState forced = ForcedState::none;

  bool isCollapsed() const {
    return forced == ForcedState::none ? collapsed : forced == ForcedState::collapsed;
  }
  bool areNodesOptimized() const { return !nodesBelow && !nodesOverlaid; }
  Arrangement arrangement() const;

  bool operator==(const GroupFlags&) const = default;
};

struct CollapseOptions {
  bool keepArrangement = false;  // otherwise packed nodes are overlaid while collapsed
  bool forced = false;
};

// The flags after each change that a group can undergo.
GroupFlags afterCollapse(GroupFlags flags, CollapseOptions options = {});
GroupFlags afterExpand(GroupFlags flags, CollapseOptions options = {});
GroupFlags afterTogglingNodesBelow(GroupFlags flags);

}  // namespace app

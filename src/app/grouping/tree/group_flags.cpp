/*
 * Computes the flags of a group after a collapse, an expansion or a switch of its member rows. The
 * flags are read as one arrangement, a table names the one that follows, and arranged() writes
 * that back into the flags. The table must match the enum in order and length, since the enum
 * value is the index.
 */
#include "app/grouping/tree/group_flags.h"

namespace app {
namespace {

using enum Arrangement;

// What an arrangement is made of, and where each change leads from it.
struct Transitions {
  bool isCollapsed, nodesBelow, nodesOverlaid;
  Arrangement collapse, collapseKeeping, expand, expandKeeping, toggleBelow;
};

// In the order of Arrangement.
constexpr Transitions kTransitions[] = {
    {true, false, true, overlaidCollapsed, overlaidCollapsed, optimized, overlaid, belowCollapsed},
    {true, false, false, optimizedCollapsed, optimizedCollapsed, optimized, optimized,
     belowCollapsed},
    {false, false, false, overlaidCollapsed, optimizedCollapsed, optimized, optimized, below},
    {false, false, true, overlaidCollapsed, overlaidCollapsed, overlaid, overlaid, below},
    {true, true, true, belowCollapsed, belowCollapsed, below, below, overlaidCollapsed},
    {false, true, false, belowCollapsed, belowCollapsed, below, below, optimized},
};

const Transitions& transitionsOf(Arrangement arrangement) {
  return kTransitions[static_cast<int>(arrangement)];
}

// A forced change leaves collapsed as it was, so the plain state shows again once forced returns
// to none. The two node flags change in either case.
GroupFlags arranged(GroupFlags flags, Arrangement arrangement, bool forced) {
  const Transitions& target = transitionsOf(arrangement);
  flags.nodesBelow = target.nodesBelow;
  flags.nodesOverlaid = target.nodesOverlaid;
  if (forced) {
    flags.forced = target.isCollapsed ? ForcedState::collapsed : ForcedState::expanded;
  } else {
    flags.collapsed = target.isCollapsed;
  }
  return flags;
}

}  // namespace

Arrangement GroupFlags::arrangement() const {
  // nodesBelow is asked first: while it is set, nodesOverlaid makes no difference.
  if (nodesBelow) return isCollapsed() ? belowCollapsed : below;
  if (nodesOverlaid) return isCollapsed() ? overlaidCollapsed : overlaid;
  return isCollapsed() ? optimizedCollapsed : optimized;
}

GroupFlags afterCollapse(GroupFlags flags, CollapseOptions options) {
  const Transitions& to = transitionsOf(flags.arrangement());
  return arranged(flags, options.keepArrangement ? to.collapseKeeping : to.collapse,
                  options.forced);
}

// After a plain collapse, both optimized and overlaid are overlaidCollapsed. A plain expansion
// leads from there to optimized, and one with keepArrangement to overlaid.
GroupFlags afterExpand(GroupFlags flags, CollapseOptions options) {
  const Transitions& to = transitionsOf(flags.arrangement());
  return arranged(flags, options.keepArrangement ? to.expandKeeping : to.expand, options.forced);
}

GroupFlags afterTogglingNodesBelow(GroupFlags flags) {
  // Collapsed stays collapsed. Two toggles from overlaid lead to below and then to optimized, not
  // back.
  return arranged(flags, transitionsOf(flags.arrangement()).toggleBelow, false);
}

}  // namespace app

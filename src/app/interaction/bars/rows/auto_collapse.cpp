/*
 * Remembers in forced_ which groups it has collapsed or expanded, so that they can be put back.
 * When the pointer reaches another group, followPointer() first restores the ones that are wanted
 * back and then forces others. takeBack() restores the whole list, while finish() leaves the
 * result to restoreForcedStates().
 */
#include "app/interaction/bars/rows/auto_collapse.h"

#include <utility>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/operations/arranging.h"

namespace app {
namespace {

bool leadsTo(const RyBarGroup& group, const RyBarGroup* other) {
  return other && (&group == other || group.isAncestorOf(*other));
}

// A collapsed group is wanted back when the pointer comes, an expanded one when it has left.
bool isWantedBack(const RyBarGroup& group, bool isPointedAt) {
  const RyBarGroupLevelInfo* const level = group.getInfo();
  if (!level || group.isCollapsed() != isPointedAt) return false;
  return level->isOn(isPointedAt ? RyBarGroupLevelInfo::kRestoreAutoCollapsedGroups
                                 : RyBarGroupLevelInfo::kRestoreAutoExpandedGroups);
}

}  // namespace

void AutoCollapse::followPointer(RyBarGroup* pointed, const RyBarGroup* home) {
  if (!pointed || pointed == pointed_.get() || !(allowed_.collapsing || allowed_.expanding)) return;
  pointed_ = pointed;
  groups_.change([&] {
    std::erase_if(forced_, [&](const Watched<RyBarGroup>& watched) {
      RyBarGroup* const group = watched.get();
      // A group that stays forced keeps its entry; one that is restored or no longer exists leaves
      // the list.
      if (group && !isWantedBack(*group, leadsTo(*group, pointed))) return false;
      if (group) autoCollapseExpand(groups_, *group, AutoChange::restore, RestoreMode::restore);
      return true;
    });
    if (allowed_.expanding) force(*pointed, false);
    if (!allowed_.collapsing) return;
    for (RyBarGroup* const group : groups_.getGroups()) {
      if (!leadsTo(*group, pointed) && !leadsTo(*group, home)) force(*group, true);
    }
  });
}

void AutoCollapse::force(RyBarGroup& group, bool collapsed) {
  const AutoChange change = collapsed ? AutoChange::collapse : AutoChange::expand;
  if (!isAutoCollapseExpandPossible(group, change)) return;
  // A group that is in a forced state already gets no second entry, and the state is read before
  // the change below.
  if (group.flags().forced == ForcedState::none) forced_.emplace_back(&group);
  autoCollapseExpand(groups_, group, change);
}

void AutoCollapse::takeBack() {
  // The list is emptied before anything is restored, so a second call, as after a cancelled drag,
  // finds nothing to do.
  for (const Watched<RyBarGroup>& group : std::exchange(forced_, {})) {
    if (!group.get()) continue;
    autoCollapseExpand(groups_, *group.get(), AutoChange::restore, RestoreMode::restore);
  }
}

void AutoCollapse::finish() {
  if (!std::exchange(forced_, {}).empty()) restoreForcedStates(groups_);
}

}  // namespace app

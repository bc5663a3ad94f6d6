/*
 * Collapses, expands and arranges groups by computing new GroupFlags and handing them to the tree
 * through changeFlags(), which also tells the saved states. Collapsing or arranging single or
 * selected groups passes mayBeArranged() first; applying a level's definition does not. A change
 * during a drag is marked as forced, and the restoring functions later end that mark, either
 * returning to the former state or making the forced one permanent. Summary bars are a setting of
 * the levels, so changing them renews rows instead of flags.
 */
#include "app/grouping/operations/arranging.h"

#include <algorithm>

#include "app/chart_view.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/level_changes.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"

namespace app {
namespace {

using Level = RyBarGroupLevelInfo;

bool levelSays(const RyBarGroup& group, Slot slot) {
  return group.getInfo() && group.getInfo()->isOn(slot);
}

// The root is refused even in API mode, where otherwise the level's setting does not count.
bool mayBeArranged(const RyGroupHandler& groups, const RyBarGroup& group) {
  const ChartView* const view = groups.getChart().getView();
  return !group.isRoot() &&
         (levelSays(group, Level::kAllowCollapseExpand) || (view && view->isInApiMode()));
}

void changeFlags(RyGroupHandler& groups, RyBarGroup& group, GroupFlags flags) {
  // Some callers are already inside change(), as arrangeNodesInGroup() is, so it has to allow
  // nesting.
  groups.change([&] {
    groups.tree().setFlags(group, flags);
    groups.tree().savedStates().noteChange();
  });
}

GroupFlags collapsedOrExpanded(const RyBarGroup& group, bool collapse, CollapseCause cause) {
  // A drag marks the result as forced, so that endForcedState() can undo it later. Only a
  // program's change to a group with subgroups asks to keep the arrangement.
  const CollapseOptions options{
      .keepArrangement = cause == CollapseCause::program && group.getNoOfSubgroups() > 0,
      .forced = cause == CollapseCause::drag};
  return (collapse ? afterCollapse : afterExpand)(group.flags(), options);
}

template <class FlagsFor>
void changeFlagsOfEach(RyGroupHandler& groups, std::vector<RyBarGroup*> chosen, FlagsFor flagsFor) {
  // From so many on it is cheaper to lay all rows anew than to make room for each group in turn.
  constexpr std::size_t kManyGroups = 100;
  // flagsFor is asked here and again when the change is made, so it must not have side effects.
  // With unchanged groups gone, the limit counts real changes: of 500 groups with 3 to change,
  // those 3 are done one by one.
  std::erase_if(chosen,
                [&](const RyBarGroup* group) { return flagsFor(*group) == group->flags(); });
  const auto changeEach = [&] {
    for (RyBarGroup* group : chosen) changeFlags(groups, *group, flagsFor(*group));
  };
  groups.change(
      [&] { chosen.size() < kManyGroups ? changeEach() : groups.tree().offDisplay(changeEach); });
}

void collapseOrExpandEach(RyGroupHandler& groups, std::vector<RyBarGroup*> chosen, bool collapse) {
  changeFlagsOfEach(groups, std::move(chosen), [&](const RyBarGroup& group) {
    if (!mayBeArranged(groups, group)) return group.flags();
    return collapsedOrExpanded(group, collapse, CollapseCause::program);
  });
}

// What a level's definition says holds whether or not the user may change it, and also for groups
// that a filter hides. One that this changes shares its row as a new one of the level would.
void applyToLevel(RyGroupHandler& groups, int level, bool GroupFlags::*flag) {
  const bool isHierarchy = groups.getCurrentState() == RyBarGroupingState::hierarchy;
  // The hierarchy is addressed by a negative level, grouping levels by 0 up to the number of
  // active ones less one; anything else is ignored.
  if (isHierarchy ? level >= 0 : level < 0 || level >= groups.getNoOfActiveLevels()) return;
  const GroupFlags wanted = groups.getLevelInfo(level)->getGroupingFlags();
  const auto changed = [&](GroupFlags flags) {
    if (flags.*flag == wanted.*flag) return flags;
    flags.*flag = wanted.*flag;
    // Nodes below one another are not overlaid even if the level wants it. So where a level newly
    // wants overlaid nodes, a group with nodes below gets its old flags back and is skipped.
    flags.nodesOverlaid = wanted.nodesOverlaid && !flags.nodesBelow;
    return flags;
  };
  groups.tree().savedStates().changeFlags(level, changed);
  std::vector<RyBarGroup*> all;
  const auto note = [&](const GroupEntry& entry) {
    if (entry.subgroup) all.push_back(entry.subgroup.get());
  };
  // The groups are collected before they are changed, so the walk does not run over a tree that is
  // changing.
  if (groups.getRoot()) walkBelow(*groups.getRoot(), note);
  changeFlagsOfEach(groups, std::move(all), [&](const RyBarGroup& group) {
    const bool isMeant = isHierarchy || group.getLevel() == level;
    return isMeant ? changed(group.flags()) : group.flags();
  });
}

// The hierarchy where that is or would be in use; otherwise one level, or all that can be active.
std::vector<Level*> levelsMeantBy(const RyGroupHandler& groups, int level) {
  const RyBarGroupingState state = groups.getCurrentState();
  const bool isOff = state == RyBarGroupingState::none;
  if (state == RyBarGroupingState::hierarchy ||
      (isOff && level < 0 && groups.getArrangement() == RyArrangementTypeEnum::hierarchical)) {
    return {groups.getHierarchyLevelInfo()};
  }
  if (Level* const one = groups.at(level)) return {one};
  return isOff ? groups.getLevelsThatCanBeActive() : groups.getActiveLevels();
}

bool isConcerned(const RyBarGroup& group, const ForcedGroups& which) {
  const ForcedState forced = group.flags().forced;
  if (&group == which.except || forced == ForcedState::none) return false;
  if (which.onlyChildrenOf && group.getParent() != which.onlyChildrenOf) return false;
  return forced == ForcedState::collapsed ? which.collapsed : which.expanded;
}

bool endForcedState(RyGroupHandler& groups, RyBarGroup& group, RestoreMode mode) {
  // isCollapsed() tells the state in force, flags().collapsed the group's own. For an expanded
  // group that a drag collapsed they are true and false. If the level restores such groups, it
  // expands again and the result is true; if not, it stays collapsed as its own state and the
  // result is false.
  const bool wasCollapsed = group.isCollapsed();
  const Slot restores =
      wasCollapsed ? Level::kRestoreAutoCollapsedGroups : Level::kRestoreAutoExpandedGroups;
  const bool keeps =
      mode == RestoreMode::keep || (mode == RestoreMode::byLevel && !levelSays(group, restores));
  const bool changes = !keeps && group.flags().collapsed != wasCollapsed;

  GroupFlags flags = group.flags();
  flags.forced = ForcedState::none;
  // The state in force becomes the group's own first, so that afterExpand() or afterCollapse()
  // starts from it.
  flags.collapsed = wasCollapsed;
  if (changes) flags = wasCollapsed ? afterExpand(flags) : afterCollapse(flags);
  changeFlags(groups, group, flags);
  return changes;
}

}  // namespace

// The result tells that the change was permitted, not that it made a difference.
bool collapseExpandGroup(RyGroupHandler& groups, RyBarGroup& group, bool collapse,
                         CollapseCause cause) {
  if (!mayBeArranged(groups, group)) return false;
  changeFlags(groups, group, collapsedOrExpanded(group, collapse, cause));
  return true;
}

void collapseAllGroups(RyGroupHandler& groups) {
  // A selection takes precedence here, while expandAllGroups() regards it only on request.
  collapseOrExpandEach(
      groups, isAnyGroupSelected(groups) ? getSelectedGroups(groups) : groups.getGroups(), true);
}

void expandAllGroups(RyGroupHandler& groups, bool selectedOnly) {
  const bool onlySome = selectedOnly && isAnyGroupSelected(groups);
  collapseOrExpandEach(groups, onlySome ? getSelectedGroups(groups) : groups.getGroups(), false);
}

bool arrangeNodesInGroup(RyGroupHandler& groups, RyBarGroup& group, bool optimized,
                         bool withSubgroups) {
  if (!mayBeArranged(groups, group)) return false;
  groups.change([&] {
    GroupFlags flags = group.flags();
    flags.nodesOverlaid = !optimized;
    changeFlags(groups, group, flags);
    if (!withSubgroups) return;
    for (RyBarGroup* subgroup : group.getSubgroups()) {
      arrangeNodesInGroup(groups, *subgroup, optimized);
    }
  });
  // The arrangement is stored in any case; the result tells whether it matters for the display
  // now, which it does not for a hidden group or one with nodes below.
  return group.isShown() && !group.areNodesBelow();
}

bool toggleNodesBelowInOneLine(RyGroupHandler& groups, RyBarGroup& group) {
  if (!mayBeArranged(groups, group)) return false;
  changeFlags(groups, group, afterTogglingNodesBelow(group.flags()));
  return true;
}

// Does not ask mayBeArranged(), so it also works where the level forbids collapsing.
void showGroup(RyGroupHandler& groups, RyBarGroup& group, bool visible) {
  GroupFlags flags = group.flags();
  flags.invisible = !visible;
  changeFlags(groups, group, flags);
}

void optimizeRows(RyGroupHandler& groups, RyBarGroup& group) {
  if (const RyBarGroup* const host = group.getElementsDisplayGroup()) {
    groups.change([&] { groups.tree().marks().set(host->entry(), Mark::packing); });
  }
}

void collapseExpandGroupForLevel(RyGroupHandler& groups, int level) {
  applyToLevel(groups, level, &GroupFlags::collapsed);
}

void arrangeNodesInGroupForLevel(RyGroupHandler& groups, int level) {
  applyToLevel(groups, level, &GroupFlags::nodesOverlaid);
}

void toggleNodesBelowInOneLineForLevel(RyGroupHandler& groups, int level) {
  applyToLevel(groups, level, &GroupFlags::nodesBelow);
}

void groupNodesVisibleForLevel(RyGroupHandler& groups, int level) {
  groups.change([&] {
    for (const RyBarGroup* group : groups.getGroups()) {
      if (group->getLevel() == level) groups.tree().touch(*group->entry());
    }
  });
}

bool getSummaryBarsVisible(const RyGroupHandler& groups, int level) {
  return std::ranges::any_of(levelsMeantBy(groups, level), &Level::getSummaryBarsVisible);
}

bool setSummaryBarsVisible(RyGroupHandler& groups, int level, bool visible) {
  const bool former = getSummaryBarsVisible(groups, level);
  const bool isHierarchy = groups.getCurrentState() == RyBarGroupingState::hierarchy;
  // Without this exit, a level beyond the last could make levelsMeantBy() fall back to several
  // levels, and those would change instead.
  if (!isHierarchy && level >= groups.getNoOfGroupingLevels()) return former;
  std::vector<Level*> levels = levelsMeantBy(groups, level);
  // Levels that already agree are dropped, and if none is left no rows are renewed. With level 0
  // visible and level 1 not, showing both changes only level 1 and returns true, as one was
  // visible before.
  std::erase_if(levels,
                [&](const Level* each) { return each->getSummaryBarsVisible() == visible; });
  for (Level* each : levels) each->setSummaryBarsVisible(visible);
  if (levels.empty()) return former;
  groups.noteChange();
  renewRowsOfAllLevels(groups);
  // Without summary bars, the parents of an outline have dates of their own.
  if (isHierarchy) groups.getChart().changes().allChanged(Shared::net);
  return former;
}

// Repeating the same forced state is refused, forcing the opposite one is not. Restoring needs
// only a forced state here; the level's say in it comes in endForcedState().
bool isAutoCollapseExpandAllowed(const RyBarGroup& group, AutoChange change) {
  const ForcedState forced = group.flags().forced;
  switch (change) {
    case AutoChange::collapse:
      return forced != ForcedState::collapsed && levelSays(group, Level::kAutoCollapseGroups);
    case AutoChange::expand:
      return forced != ForcedState::expanded && levelSays(group, Level::kAutoExpandTargetGroup);
    case AutoChange::restore:
      break;
  }
  return forced != ForcedState::none;
}

// The change must also alter the present state: collapse suits an expanded group, expand a
// collapsed one. For restore this is false.
bool isAutoCollapseExpandPossible(const RyBarGroup& group, AutoChange change) {
  return change == (group.isCollapsed() ? AutoChange::expand : AutoChange::collapse) &&
         isAutoCollapseExpandAllowed(group, change);
}

bool autoCollapseExpand(RyGroupHandler& groups, RyBarGroup& group, AutoChange change,
                        RestoreMode mode) {
  if (!isAutoCollapseExpandAllowed(group, change)) return false;
  if (change == AutoChange::restore) return endForcedState(groups, group, mode);
  // This asks mayBeArranged() too, so besides the automatic change the level must allow
  // collapsing, unless the chart is in API mode.
  return collapseExpandGroup(groups, group, change == AutoChange::collapse, CollapseCause::drag);
}

bool restoreForcedStates(RyGroupHandler& groups, ForcedGroups which) {
  bool changed = false;
  groups.change([&] {
    for (RyBarGroup* group : groups.getGroups()) {
      // The ancestors of the excepted group stay forced too, so that the groups around it keep
      // their state.
      if (!isConcerned(*group, which) || (which.except && group->isAncestorOf(*which.except))) {
        continue;
      }
      // With |= endForcedState() runs for the remaining groups even once changed is true. A group
      // that merely keeps its forced state does not count as changed.
      changed |= endForcedState(groups, *group, RestoreMode::byLevel);
    }
  });
  return changed;
}

// Asks only whether a group may be collapsed, not expanded, and looks just at the subgroups of
// onlyChildrenOf where that is given.
bool hasAutoCollapseExpandAllowed(const RyGroupHandler& groups, const RyBarGroup* except,
                                  const RyBarGroup* onlyChildrenOf) {
  return std::ranges::any_of(onlyChildrenOf ? onlyChildrenOf->getSubgroups() : groups.getGroups(),
                             [&](const RyBarGroup* group) {
                               return group != except &&
                                      isAutoCollapseExpandAllowed(*group, AutoChange::collapse);
                             });
}

}  // namespace app

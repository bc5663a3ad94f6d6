#pragma once

// How groups are shown: collapsed, hidden, with their nodes below, packed or overlaid.
//
// A change by the user, or one outside of the view's programming-interface mode, needs a level that
// allows it; those that answer say false otherwise. A level is an index of the active ones, or −1
// for the hierarchy.
namespace app {

class RyBarGroup;
class RyGroupHandler;

enum class CollapseCause {
  program,  // a group with subgroups keeps its nodes packed or overlaid as they are
  user,
  drag,  // for the time being: see the forced states below
};
bool collapseExpandGroup(RyGroupHandler& groups, RyBarGroup& group, bool collapse,
                         CollapseCause cause = CollapseCause::program);
// Only the selected groups, if there are any.
void collapseAllGroups(RyGroupHandler& groups);
void expandAllGroups(RyGroupHandler& groups, bool selectedOnly = false);

// Packed or overlaid. Answers true only when that is to be seen at once.
bool arrangeNodesInGroup(RyGroupHandler& groups, RyBarGroup& group, bool optimized,
                         bool withSubgroups = false);
bool toggleNodesBelowInOneLine(RyGroupHandler& groups, RyBarGroup& group);
void showGroup(RyGroupHandler& groups, RyBarGroup& group, bool visible);
// Has the row that shows the group's members packed again.
void optimizeRows(RyGroupHandler& groups, RyBarGroup& group);

// Bring the groups of a level to what its definition now says.
void collapseExpandGroupForLevel(RyGroupHandler& groups, int level);
void arrangeNodesInGroupForLevel(RyGroupHandler& groups, int level);
void toggleNodesBelowInOneLineForLevel(RyGroupHandler& groups, int level);
void groupNodesVisibleForLevel(RyGroupHandler& groups, int level);

// In a hierarchy its own switch. Otherwise that of the level; outside of the list, of any level.
bool getSummaryBarsVisible(const RyGroupHandler& groups, int level = -1);
// A negative level means all. Answers the former value; the bars follow.
bool setSummaryBarsVisible(RyGroupHandler& groups, int level, bool visible);

// Forced states: while a node is dragged over them, groups may collapse and expand by themselves.

enum class AutoChange { collapse = -1, restore = 0, expand = 1 };
bool isAutoCollapseExpandAllowed(const RyBarGroup& group, AutoChange change);
bool isAutoCollapseExpandPossible(const RyBarGroup& group, AutoChange change);  // and has an effect

// Whether a forced state ends in the plain state before it, or becomes the plain one.
enum class RestoreMode { byLevel, restore, keep };
// True when the group has collapsed or expanded.
bool autoCollapseExpand(RyGroupHandler& groups, RyBarGroup& group, AutoChange change,
                        RestoreMode mode = RestoreMode::byLevel);

// The groups that an operation on forced states concerns.
struct ForcedGroups {
  bool collapsed = true;
  bool expanded = true;
  const RyBarGroup* except = nullptr;  // when restoring, its ancestors too
  const RyBarGroup* onlyChildrenOf = nullptr;
};
bool restoreForcedStates(RyGroupHandler& groups, ForcedGroups which = {});
bool hasAutoCollapseExpandAllowed(const RyGroupHandler& groups, const RyBarGroup* except,
                                  const RyBarGroup* onlyChildrenOf = nullptr);

}  // namespace app

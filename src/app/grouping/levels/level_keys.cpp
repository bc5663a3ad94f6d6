/*
 * Maps the settings that a level stores to slots, separately for grouping levels, hierarchies and
 * node levels. Constant arrays of entries go into KeyTable objects chained by their base: the
 * grouping and hierarchy tables rest on one for levels with groups, which like the node level's
 * rests on the common table. Slots such as kGroupByOn get no name in these tables, because their
 * text joins a switch and a value; the switched keys cover them. A caller needs both sets for the
 * same kind of level.
 */
#include "app/grouping/levels/level_keys.h"

#include "app/grouping/levels/level.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

using Level = RyBarGroupLevelInfo;

// One default goes to fresh and missing alike; ifEmpty stays unset, so a builder that needs it
// sets it itself.
constexpr Key value(Slot slot, TextView name, TextView byDefault) {
  return {.slot = slot, .name = name, .fresh = byDefault, .missing = byDefault};
}
constexpr Key yes(Slot slot, TextView name = {}) { return value(slot, name, u"YES"); }
constexpr Key no(Slot slot, TextView name = {}) { return value(slot, name, u"NO"); }
// The text -1 means no field, in line with namesField() in old_configuration.cpp, which accepts
// only numbers from 0 up.
constexpr Key field(Slot slot, TextView name = {}) {
  return {.slot = slot, .name = name, .kind = Key::dataField, .fresh = u"-1", .missing = u"-1"};
}
constexpr Key pageBreak(TextView name) {
  Key key = value(Level::kPageBreak, name, u"YC_NO");
  key.ifEmpty = key.fresh;
  key.names = YCDefineContext::pageBreak;
  return key;
}
constexpr Key mostLevelForPageBreak(TextView name) {
  Key key = value(Level::kMaxLevelForPageBreak, name, u"-1");
  key.ifEmpty = key.fresh;
  return key;
}
// An empty list is a value of its own here, hence keepsEmpty: takeOverParameters() in
// old_configuration.cpp stores CalendarGrid empty where the grids do not come from the scale.
constexpr Key grids(Slot slot, TextView name, ElementType type, TextView byDefault = {}) {
  return {.slot = slot,
          .name = name,
          .refersTo = type,
          .list = true,
          .fresh = byDefault,
          .missing = byDefault,
          .keepsEmpty = true};
}

// Every slot is here; one without a name is stored only by the kinds that give it one.
constexpr Key kKeysOfAllLevels[] = {
    grids(Level::kCalendarGrid, u"CalendarGrid", ElementType::calendarGrid),
    grids(Level::kLineGrid, u"LineGrid", ElementType::lineGrid),
    grids(Level::kDateLine, u"DateLine", ElementType::dateLine),
    no(Level::kCalendarGridVisible, u"CalendarGridVisible"),
    no(Level::kLineGridVisible, u"LineGridVisible"),
    no(Level::kDateLineVisible, u"DateLineVisible"),

    yes(Level::kGroupByOn),
    field(Level::kGroupBy),
    field(Level::kCalendarField),
    yes(Level::kSortOn),
    no(Level::kSortByAppearance),
    field(Level::kSortField),
    field(Level::kSortField + 1),
    field(Level::kSortField + 2),
    value(Level::kSortDirection, {}, u"A"),
    value(Level::kSortDirection + 1, {}, u"A"),
    value(Level::kSortDirection + 2, {}, u"A"),
    yes(Level::kOverlaidSortOn),
    field(Level::kOverlaidSortField),
    value(Level::kOverlaidSortDirection, {}, u"A"),
    yes(Level::kOptimizedSortOn),
    field(Level::kOptimizedSortField),
    value(Level::kOptimizedSortDirection, {}, u"A"),
    no(Level::kTitlesOn),
    {.slot = Level::kTitleField, .kind = Key::dataField, .ifEmpty = u"-1"},
    {Level::kToggleMode},
    {Level::kNodesPerSeparationLine},
    {Level::kSavedGroups},
    pageBreak({}),
    mostLevelForPageBreak({}),
    yes(Level::kAllowCollapseExpand),
    yes(Level::kMarkPrefersSummaryBar),
    yes(Level::kMoveVerticallyInDiagram),
    no(Level::kMoveVerticallyInTable),
    no(Level::kNodesInOneLine),
    no(Level::kNodesOverlaid),
    no(Level::kGroupsCollapsed),
    no(Level::kSummaryBars),
    no(Level::kShowCollapsed),
    no(Level::kSeparationLines),
    no(Level::kFirstSeparationLine),
    no(Level::kNodeSeparationLines),
    no(Level::kGroupForEmptyEntry),
    no(Level::kNodesAlwaysSorted),
    no(Level::kShowCollapseFields),
    no(Level::kGroupNodeVisible),
    no(Level::kCalendarGridUpToLastChild),
    no(Level::kLineGridUpToLastChild),
    no(Level::kDateLineUpToLastChild),
    {Level::kAutoCollapseGroups},
    {Level::kRestoreAutoCollapsedGroups},
    {Level::kAutoExpandTargetGroup},
    {Level::kRestoreAutoExpandedGroups},
};

// Names the slots whose keys grouping levels and hierarchies share. One that each stores under its
// own name, such as kGroupsCollapsed, is named in their own tables instead.
constexpr Key kKeysOfLevelsWithGroups[] = {
    no(Level::kSummaryBars, u"BarSummaryBarsVisible"),
    no(Level::kShowCollapseFields, u"ShowCollapseFields"),
    no(Level::kCalendarGridUpToLastChild, u"GroupwiseCalendarGridsUpToLastChild"),
    no(Level::kLineGridUpToLastChild, u"GroupwiseLineGridsUpToLastChild"),
    no(Level::kDateLineUpToLastChild, u"GroupwiseDateLinesUpToLastChild"),
    no(Level::kNodesInOneLine, u"NodesInOneLine"),
    no(Level::kNodesOverlaid, u"NodesCollapsed"),
    pageBreak(u"BarGroupingPagebreakAfterEachGroup"),
    {Level::kAutoCollapseGroups, u"AutoCollapseGroups"},
    {Level::kRestoreAutoCollapsedGroups, u"RestoreAutoCollapsedGroups"},
    {Level::kAutoExpandTargetGroup, u"AutoExpandTargetGroup"},
    {Level::kRestoreAutoExpandedGroups, u"RestoreAutoExpandedGroups"},
    {Level::kSavedGroups, u"Groups"},
};

// kCalendarGrid is listed again, although the common table names it, because its default here is
// kFromScale. The other entries repeat the defaults of the common table, so a change to one must
// be made in both to keep them in step.
constexpr Key kGroupingLevelKeys[] = {
    grids(Level::kCalendarGrid, u"CalendarGrid", ElementType::calendarGrid, kFromScale),
    no(Level::kSortByAppearance, u"SortGroupsByAppearance"),
    no(Level::kShowCollapsed, u"BarGroupingShowCollapsed"),
    yes(Level::kAllowCollapseExpand, u"BarGroupingAllowCollapseExpand"),
    no(Level::kSeparationLines, u"BarGroupingSeparationLine"),
    no(Level::kFirstSeparationLine, u"BarGroupingFirstSeparationLine"),
    no(Level::kGroupForEmptyEntry, u"CreateGroupForEmptyEntry"),
    no(Level::kNodesAlwaysSorted, u"NodesAlwaysSorted"),
    field(Level::kCalendarField, u"CalendarFieldID"),
    no(Level::kGroupNodeVisible, u"GroupNodeVisible"),
    yes(Level::kMarkPrefersSummaryBar, u"GroupNodeMarkPreferSumbar"),
    no(Level::kGroupsCollapsed, u"GroupsCollapsed"),
    {Level::kToggleMode, u"PlusMinusUI"},
    yes(Level::kMoveVerticallyInDiagram, u"MoveVerticallyInDiagram"),
    no(Level::kMoveVerticallyInTable, u"MoveVerticallyInTable"),
};

constexpr Key kHierarchyKeys[] = {
    no(Level::kSeparationLines, u"BarHierarchySeparationLines"),
    no(Level::kGroupsCollapsed, u"BarHierarchyInitiallyCollapsed"),
    mostLevelForPageBreak(u"MaxLevelForPagebreak"),
    no(Level::kNodeSeparationLines, u"BarHierarchyNodeSeparationLines"),
};

// kSeparationLines is not named here, since for a node level it is the switch of
// BarNodeSeparationLines below.
constexpr Key kNodeLevelKeys[] = {
    no(Level::kFirstSeparationLine, u"BarGroupingFirstSeparationLine"),
    no(Level::kSortByAppearance, u"SortGroupsByAppearance"),
};

using Form = SwitchedKey::Form;
// By its form this covers kSortField + 1 and kSortField + 2 as well, so the three slots must stay
// consecutive.
constexpr SwitchedKey kSortGroupsBy{u"SortGroupsBy", Level::kSortOn, Level::kSortField,
                                    Form::groupOrder};
// For YES:3/D the switch goes to kOverlaidSortOn, 3 to kOverlaidSortField and D to the slot behind
// it, so the direction's slot must directly follow the field's.
constexpr SwitchedKey kSortOverlaidNodesBy{u"SortOverlaidNodesBy", Level::kOverlaidSortOn,
                                           Level::kOverlaidSortField, Form::nodeOrder};
constexpr SwitchedKey kSortOptimizedNodesBy{u"SortOptimizedNodesBy", Level::kOptimizedSortOn,
                                            Level::kOptimizedSortField, Form::nodeOrder};

constexpr SwitchedKey kSwitchedGroupingKeys[] = {
    {u"BarGroupBy", Level::kGroupByOn, Level::kGroupBy},
    {u"GroupTitlesBy", Level::kTitlesOn, Level::kTitleField},
    kSortGroupsBy,
    kSortOverlaidNodesBy,
    kSortOptimizedNodesBy,
};
constexpr SwitchedKey kSwitchedHierarchyKeys[] = {
    {u"BarHierarchyBy", Level::kGroupByOn, Level::kGroupBy, Form::plain, false},
    kSortOverlaidNodesBy,
    kSortOptimizedNodesBy,
};
// YES:5 turns kSeparationLines on and puts 5 into kNodesPerSeparationLine; without the key the
// lines are off.
constexpr SwitchedKey kSwitchedNodeLevelKeys[] = {
    {u"BarNodeSeparationLines", Level::kSeparationLines, Level::kNodesPerSeparationLine,
     Form::plain, false},
    kSortGroupsBy,
};

}  // namespace

// The tables are built on the first call and never destroyed, so the references stay valid until
// the program ends. A base has to be built before the table that takes its address, which fixes
// the order of these statements. A kind other than hierarchy or nodeLevel gets the grouping table.
const KeyTable& levelKeysOf(ElementType kind) {
  static const KeyTable& all = *new KeyTable(kKeysOfAllLevels);
  static const KeyTable& withGroups = *new KeyTable(kKeysOfLevelsWithGroups, {.base = &all});
  static const KeyTable& grouping = *new KeyTable(kGroupingLevelKeys, {.base = &withGroups});
  static const KeyTable& hierarchy = *new KeyTable(kHierarchyKeys, {.base = &withGroups});
  static const KeyTable& nodeLevel = *new KeyTable(kNodeLevelKeys, {.base = &all});
  if (kind == ElementType::hierarchy) return hierarchy;
  return kind == ElementType::nodeLevel ? nodeLevel : grouping;
}

// Must tell the kinds apart just as levelKeysOf() does, or a level would mix the keys of two
// kinds. The spans refer to static arrays and stay valid.
std::span<const SwitchedKey> switchedKeysOf(ElementType kind) {
  if (kind == ElementType::hierarchy) return kSwitchedHierarchyKeys;
  if (kind == ElementType::nodeLevel) return kSwitchedNodeLevelKeys;
  return kSwitchedGroupingKeys;
}

}  // namespace app

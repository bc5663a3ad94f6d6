#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/data.h"
#include "gantt/enums/printing.h"
#include "gantt/handle.h"
#include "gantt/values.h"

// How the rows of a chart are grouped and sorted, and what they look like in the diagram.
//
// A change shows in the next picture, unless its member says otherwise. Plain colours, patterns and
// lines cost the same in a chart of any size; all else goes over all rows, so put SuspendUpdate
// around several such changes.
//
// A data field is −1 for none. One that doesn't exist throws YcIndexOutOfRangeException, and so do
// the negative pseudo fields. A map has to be one of colours, or for a pattern one of patterns.
//
// Grids and date lines are named by lists like "Weeks, Months"; each row gets copies of its own.
// The grids are those of YcGantt::CalendarGridCollection and DateLineGridCollection, and
// "FromScale" is that of the time scale, while it is itself invisible there. An unknown grid throws
// YcElementDoesNotExistException.
namespace gantt {

// One level of groups. The built-in configuration has "Team".
//
//   YcGroupLevelLayoutCollection levels = chart.GroupLevelLayoutCollection();
//   YcGroupLevelLayout byName = levels.Add("Name");
//   byName.SetGroupDataFieldIndex(1);
//   byName.SetSummaryBarsVisible(true);
//   levels.Update();
class YcGroupLevelLayout : public Handle {
 public:
  std::string Name() const;
  void SetName(const std::string& name) const;  // one that is empty or taken throws
  // The whole level as one text, for AddBySpecification of any control.
  std::string Specification() const;
  int Level() const;  // 0 at the top

  // ---- What makes its groups. These wait for the collection's Update.

  // The levels count up to the first that is invisible or has no field.
  bool Visible() const;
  void SetVisible(bool visible) const;
  // With a field of a related table, each of its records is a group, also one without nodes. Nodes
  // that name none stand above.
  int GroupDataFieldIndex() const;
  void SetGroupDataFieldIndex(int field) const;
  // Otherwise such nodes stay in the group above. The top level always has one.
  bool CreateGroupsOnEmptyEntry() const;
  void SetCreateGroupsOnEmptyEntry(bool creates) const;
  // The only key is 0. Without a field, groups stand in the order in which they came.
  int SortDataFieldIndex(int key) const;
  void SetSortDataFieldIndex(int key, int field) const;
  YcNodeSortingOrder SortOrder(int key) const;  // without a field it reads ycDescending
  void SetSortOrder(int key, YcNodeSortingOrder order) const;

  // ---- How its groups start. A change also reaches the groups that there are; see YcGroup.

  bool Collapsed() const;
  void SetCollapsed(bool collapsed) const;
  // Links lie over the bars of such a row: see YcLinkAppearance::SetVisible.
  bool AllNodesInOneRow() const;
  void SetAllNodesInOneRow(bool inOneRow) const;
  bool NodesArrangedOptimized() const;  // in that row; otherwise they are overlaid
  void SetNodesArrangedOptimized(bool optimized) const;
  // Bars that come later in these orders are drawn on top, and packed first.
  int OverlaidNodesSortDataFieldIndex() const;
  void SetOverlaidNodesSortDataFieldIndex(int field) const;
  YcNodeSortingOrder OverlaidNodesSortOrder() const;
  void SetOverlaidNodesSortOrder(YcNodeSortingOrder order) const;
  int OptimizedNodesSortDataFieldIndex() const;
  void SetOptimizedNodesSortDataFieldIndex(int field) const;
  YcNodeSortingOrder OptimizedNodesSortOrder() const;
  void SetOptimizedNodesSortOrder(YcNodeSortingOrder order) const;

  // ---- The row of a group

  bool SummaryBarsVisible() const;
  void SetSummaryBarsVisible(bool visible) const;
  bool GroupNodesVisible() const;  // the record of a related table has a bar of its own
  void SetGroupNodesVisible(bool visible) const;
  Argb RowBackgroundColor() const;  // both colours keep their alpha
  void SetRowBackgroundColor(Argb color) const;
  std::string RowBackColorMapName() const;
  void SetRowBackColorMapName(const std::string& name) const;
  int RowBackColorDataFieldIndex() const;
  void SetRowBackColorDataFieldIndex(int field) const;
  YcFillPattern RowPattern() const;
  void SetRowPattern(YcFillPattern pattern) const;
  std::string RowPatternMapName() const;
  void SetRowPatternMapName(const std::string& name) const;
  int RowPatternDataFieldIndex() const;
  void SetRowPatternDataFieldIndex(int field) const;
  Argb RowPatternColor() const;
  void SetRowPatternColor(Argb color) const;
  std::string RowPatternColorMapName() const;
  void SetRowPatternColorMapName(const std::string& name) const;
  int RowPatternColorDataFieldIndex() const;
  void SetRowPatternColorDataFieldIndex(int field) const;

  // ---- Lines between its groups, and pages

  bool SeparationLinesVisible() const;
  void SetSeparationLinesVisible(bool visible) const;
  bool SeparationLinesVisibleAtTop() const;  // also above the first group of a parent
  void SetSeparationLinesVisibleAtTop(bool visible) const;
  YcLineType SeparationLineType() const;
  void SetSeparationLineType(YcLineType type) const;
  int SeparationLineThickness() const;  // from 1
  void SetSeparationLineThickness(int thickness) const;
  Argb SeparationLineColor() const;
  void SetSeparationLineColor(Argb color) const;
  std::string SeparationLineColorMapName() const;
  void SetSeparationLineColorMapName(const std::string& name) const;
  int SeparationLineColorDataFieldIndex() const;
  void SetSeparationLineColorDataFieldIndex(int field) const;
  // It needs YcPrinter::TableTimeScaleOnAllPages, and with ycFitToPageCount a MaxVerticalPagesCount
  // with room for the breaks. The picture marks them with a line.
  YcPagebreakMode PagebreakMode() const;
  void SetPagebreakMode(YcPagebreakMode mode) const;

  // ---- Grids and date lines. They lie over a group's own nodes, or also over its subgroups.
  //
  // An empty CalendarGridName becomes "FromScale".

  int CalendarNameDataFieldIndex() const;  // names the calendar of each group
  void SetCalendarNameDataFieldIndex(int field) const;
  std::string CalendarGridName() const;
  void SetCalendarGridName(const std::string& names) const;
  bool CalendarGridsVisible() const;
  void SetCalendarGridsVisible(bool visible) const;
  bool CalendarGridsWithChildGroups() const;
  void SetCalendarGridsWithChildGroups(bool reaches) const;
  std::string DateLineGridName() const;
  void SetDateLineGridName(const std::string& names) const;
  bool DateLineGridsVisible() const;
  void SetDateLineGridsVisible(bool visible) const;
  bool DateLineGridsWithChildGroups() const;
  void SetDateLineGridsWithChildGroups(bool reaches) const;
  std::string DateLineName() const;
  void SetDateLineName(const std::string& names) const;
  bool DateLinesVisible() const;
  void SetDateLinesVisible(bool visible) const;
  bool DateLinesWithChildGroups() const;
  void SetDateLinesWithChildGroups(bool reaches) const;

  // ---- What a user may do

  bool ModificationsAllowed() const;  // collapse, expand and arrange
  void SetModificationsAllowed(bool allowed) const;
  bool MovingGroupsVerticallyViaTableAllowed() const;
  void SetMovingGroupsVerticallyViaTableAllowed(bool allowed) const;
  bool MovingGroupsVerticallyViaDiagramAllowed() const;
  void SetMovingGroupsVerticallyViaDiagramAllowed(bool allowed) const;
  // These four are only kept in the configuration, since a drag changes the chart when it ends.
  bool AutoCollapseGroups() const;
  void SetAutoCollapseGroups(bool on) const;
  bool RestoreAutoCollapsedGroups() const;
  void SetRestoreAutoCollapsedGroups(bool on) const;
  bool AutoExpandTargetGroup() const;
  void SetAutoExpandTargetGroup(bool on) const;
  bool RestoreAutoExpandedGroups() const;
  void SetRestoreAutoExpandedGroups(bool on) const;
};

// The group levels from the top down, at most 25: YcGantt::GroupLevelLayoutCollection.
class YcGroupLevelLayoutCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcGroupLevelLayout GroupLevelLayoutByName(const std::string& name) const;
  YcGroupLevelLayout GroupLevelLayoutByIndex(int index) const;
  Iterator<YcGroupLevelLayout> begin() const;
  Iterator<YcGroupLevelLayout> end() const;
  YcGroupLevelLayout FirstGroupLevelLayout() const;
  YcGroupLevelLayout NextGroupLevelLayout() const;  // empty behind the last

  // A new deepest level, which shows after Update. It has summary bars if the one above has, and
  // its colours and lines. An empty or taken name throws.
  YcGroupLevelLayout Add(const std::string& name) const;
  YcGroupLevelLayout Copy(const std::string& name, const std::string& newName) const;
  YcGroupLevelLayout AddBySpecification(const std::string& specification) const;
  bool Remove(const std::string& name) const;  // the groups are built anew at once
  // Sorts the groups, or builds them anew, as the changes ask; building switches grouping on, and
  // throws as YcGantt::GroupNodes does. Nothing happens unless the arrangement is groupwise.
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

// The outline: YcGantt::HierarchyLevelLayout.
//
// It follows codes such as "1.2". A configuration can have it follow the IDs of the parents, or
// levels that count up from 0 or 1, in the order of the nodes; the numbers are those of the fields:
//
//   [Parameter]                   [Parameter]
//   StructureType=PARENT-CHILD    StructureType=LEVEL
//   [EncryptedDataFieldIDs]       [EncryptedDataFieldIDs]
//   WBSParentNodeFieldID=6        IF_SC2=6
//   WBSChildNodeFieldID=0
class YcHierarchyLevelLayout : public Handle {
 public:
  // It has codes like "1.2". A new field switches the outline off.
  int HierarchyDataFieldIndex() const;
  void SetHierarchyDataFieldIndex(int field) const;
  // They write the span of its children into the record of each parent.
  bool SummaryBarsVisible() const;
  void SetSummaryBarsVisible(bool visible) const;

  // ---- How its groups start. A change also reaches the groups that there are; see YcGroup.

  bool Collapsed() const;
  void SetCollapsed(bool collapsed) const;
  bool AllNodesInOneRow() const;
  void SetAllNodesInOneRow(bool inOneRow) const;
  bool NodesArrangedOptimized() const;  // in that row; otherwise they are overlaid
  void SetNodesArrangedOptimized(bool optimized) const;

  // ---- Lines and pages

  bool SeparationLinesVisible() const;  // below the last row of each group
  void SetSeparationLinesVisible(bool visible) const;
  bool NodeSeparationLinesVisible() const;  // below every row
  void SetNodeSeparationLinesVisible(bool visible) const;
  YcLineType SeparationLineType() const;
  void SetSeparationLineType(YcLineType type) const;
  int SeparationLineThickness() const;  // from 1
  void SetSeparationLineThickness(int thickness) const;
  Argb SeparationLineColor() const;
  void SetSeparationLineColor(Argb color) const;
  YcPagebreakMode PagebreakMode() const;
  void SetPagebreakMode(YcPagebreakMode mode) const;
  int LevelMaximumForPagebreaks() const;  // 0 is the top; −1 means all
  void SetLevelMaximumForPagebreaks(int level) const;

  // These four are only kept in the configuration, since a drag changes the chart when it ends.
  bool AutoCollapseGroups() const;
  void SetAutoCollapseGroups(bool on) const;
  bool RestoreAutoCollapsedGroups() const;
  void SetRestoreAutoCollapsedGroups(bool on) const;
  bool AutoExpandTargetGroup() const;
  void SetAutoExpandTargetGroup(bool on) const;
  bool RestoreAutoExpandedGroups() const;
  void SetRestoreAutoExpandedGroups(bool on) const;
};

// The rows of nodes, with and without groups: YcGantt::NodeLevelLayout.
class YcNodeLevelLayout : public Handle {
 public:
  // The keys are 0 to 2. A change sorts at once, within each group; an outline keeps its order.
  // Taking the last field away builds the groups anew.
  int SortDataFieldIndex(int key) const;
  void SetSortDataFieldIndex(int key, int field) const;
  YcNodeSortingOrder SortOrder(int key) const;  // without a field it reads ycDescending
  void SetSortOrder(int key, YcNodeSortingOrder order) const;

  // ---- The row of a node

  Argb RowBackgroundColor() const;  // both colours keep their alpha
  void SetRowBackgroundColor(Argb color) const;
  std::string RowBackGroundColorMapName() const;
  void SetRowBackGroundColorMapName(const std::string& name) const;
  int RowBackGroundColorDataFieldIndex() const;
  void SetRowBackGroundColorDataFieldIndex(int field) const;
  YcFillPattern RowPattern() const;
  void SetRowPattern(YcFillPattern pattern) const;
  std::string RowPatternMapName() const;
  void SetRowPatternMapName(const std::string& name) const;
  int RowPatternDataFieldIndex() const;
  void SetRowPatternDataFieldIndex(int field) const;
  Argb RowPatternColor() const;
  void SetRowPatternColor(Argb color) const;
  std::string RowPatternColorMapName() const;
  void SetRowPatternColorMapName(const std::string& name) const;
  int RowPatternColorDataFieldIndex() const;
  void SetRowPatternColorDataFieldIndex(int field) const;

  // ---- Lines between the rows. An outline has its own.

  bool SeparationLinesVisible() const;
  void SetSeparationLinesVisible(bool visible) const;
  bool SeparationLinesVisibleAtTop() const;  // also above the first node of a group
  void SetSeparationLinesVisibleAtTop(bool visible) const;
  int SeparationLineInterval() const;  // nodes from line to line; below 1 is ignored
  void SetSeparationLineInterval(int nodes) const;
  YcLineType SeparationLineType() const;
  void SetSeparationLineType(YcLineType type) const;
  int SeparationLineThickness() const;  // from 1
  void SetSeparationLineThickness(int thickness) const;
  Argb SeparationLineColor() const;
  void SetSeparationLineColor(Argb color) const;

  // ---- Grids and date lines

  std::string CalendarGridName() const;
  void SetCalendarGridName(const std::string& names) const;
  bool CalendarGridsVisible() const;
  void SetCalendarGridsVisible(bool visible) const;
  std::string DateLineGridName() const;
  void SetDateLineGridName(const std::string& names) const;
  bool DateLineGridsVisible() const;
  void SetDateLineGridsVisible(bool visible) const;
  std::string DateLineName() const;
  void SetDateLineName(const std::string& names) const;
  bool DateLinesVisible() const;
  void SetDateLinesVisible(bool visible) const;
};

}  // namespace gantt

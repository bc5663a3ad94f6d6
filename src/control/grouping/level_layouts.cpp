/*
 * Offers the settings of the grouping levels as properties of three public classes: the group
 * levels, the hierarchy level and the level of the nodes. A property joins a row, which reads and
 * writes a slot of the level info, with a way of showing the change: kOfLevel tells the group
 * handler, kLevelLook renews highlights or rows, and kOnlyForDrags names none. Macros bundle the
 * properties that several classes share, so an edit there reaches each class that uses the bundle.
 * Group levels are elements of a list over the group handler, whereas the other two levels are
 * fetched from it singly.
 */
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/level_changes.h"
#include "app/model/chart/bar_chart.h"
#include "control/base/look_properties.h"
#include "control/gantt/session.h"
#include "gantt/level_layout.h"

namespace gantt {

using namespace detail;

namespace {

using LevelInfo = RyBarGroupLevelInfo;
using enum YcNodeSortingOrder;

// Expects the new value to be stored already, as setArrangedOptimized() and setSortOrder() do
// before they call it. The slot tells the handler which setting to follow.
void showLevelChange(ElementBinding& level, Place changed) {
  followLevelChange(level.chart().getGroupHandler(), level.as<LevelInfo>(), changed.slot);
}

// A mapping takes the heavier way and renews the rows of all levels, not just of the changed one.
// Other changes of the look are left to showHighlightChange().
void showLevelLook(ElementBinding& level, Place changed) {
  if (!isMappingOfHighlight(changed.slot)) return showHighlightChange(level, changed);
  renewRowsOfAllLevels(level.chart().getGroupHandler());
}

constexpr Slots kOfLevel{showLevelChange};
// Names no function for showing a change, unlike the two constants beside it, so writing such a
// switch doesn't reach the group handler from here.
constexpr Slots kOnlyForDrags{};
constexpr Look kLevelLook{showLevelLook};

// Kinds of their own

constexpr auto plainField(const Slots& slots, Slot slot) {
  // The data field properties of these classes share FieldIndex::refused and so treat an unfit
  // index alike. HierarchyField has to name it again, because it brings a writer of its own.
  return slots.row(FieldIndex{slots.at(slot), FieldIndex::refused});
}

// Kept as a letter. D reads as descending and everything else, also an empty text, as ascending.
// Writing is strict the other way round: ycAscending alone gives A, any other value gives D.
struct BarOrder {
  using Bound = ElementBinding;
  static constexpr YcNodeSortingOrder kNeutral = ycAscending;
  Place at;

  YcNodeSortingOrder read(Bound& level) const {
    return at.read(level) == u"D" ? ycDescending : ycAscending;
  }
  void write(Bound& level, YcNodeSortingOrder order) const {
    at.write(level, order == ycAscending ? u"A" : u"D");
  }
};

// An empty name is replaced by kFromScale and bypasses the preparation of references, which the
// other names go through.
struct GroupCalendarGrids : Reference {
  std::string prepare(Bound& level, const std::string& names) const {
    return names.empty() ? toUtf8(kFromScale) : Reference::prepare(level, names);
  }
};

// A value below 1 is replaced by the present one: with 5 stored, 0 and -3 both give 5, while 2
// gives 2.
struct LineInterval : Number {
  int prepare(Bound& level, int nodes) const { return nodes > 0 ? nodes : read(level); }
};

// Reads its slot like any field index but leaves writing to the handler's operation. The property
// is therefore built without kOfLevel, and showLevelChange() is not called for it.
struct HierarchyField : FieldIndex {
  void write(Bound& level, int field) const {
    changeHierarchyField(level.chart().getGroupHandler(), field);
  }
};

// What is set also when it seems to be so already

bool isArrangedOptimized(const Handle& handle) {
  return readElement(handle, false, [](ElementBinding& level) {
    return !level.as<LevelInfo>().areNodesOverlaid();
  });
}

// Single groups may have been arranged otherwise.
void setArrangedOptimized(const Handle& handle, bool optimized) {
  call(handle, [&](ElementBinding& level) {
    // Stored the other way round: optimized writes a no into kNodesOverlaid. The present value
    // isn't compared, so the handler is told on every call.
    level.object().setYesNoString(LevelInfo::kNodesOverlaid, !optimized);
    showLevelChange(level, {LevelInfo::kNodesOverlaid});
  });
}

// The slots of the sort fields follow one another, so the key is simply added: key 1 is kSortField
// + 1. The check has to come first, since a key equal to keys would reach a slot beyond the sort
// fields.
auto sortFieldRow(int key, int keys) {
  checkIndex(key, 0, keys - 1);
  return plainField(kOfLevel, LevelInfo::kSortField + key);
}

// Any method other than ascending reads as ycDescending, so this answer doesn't prove that
// descending was ever set. A key out of range is refused before the handle is looked at.
YcNodeSortingOrder getSortOrder(const Handle& handle, int key, int keys) {
  checkIndex(key, 0, keys - 1);
  return readElement(handle, ycDescending, [&](ElementBinding& level) {
    const RyGroupSortMethodEnum method = level.as<LevelInfo>().getSortMethod(key);
    return method == RyGroupSortMethodEnum::ascending ? ycAscending : ycDescending;
  });
}

// The order may be set before its field, while it still reads ycDescending.
void setSortOrder(ElementBinding& level, int key, int keys, YcNodeSortingOrder order) {
  checkIndex(key, 0, keys - 1);
  const RyGroupSortMethodEnum method =
      order == ycAscending ? RyGroupSortMethodEnum::ascending : RyGroupSortMethodEnum::descending;
  // Compares the stored method, not the order that getSortOrder() would read. A method that is
  // neither of the two reads as ycDescending, and comparing the public values would then skip a
  // first setting to ycDescending.
  if (level.as<LevelInfo>().getSortMethod(key) == method) return;
  level.as<LevelInfo>().setSortMethod(method, key);
  // The directions are numbered like the fields, one slot per key.
  showLevelChange(level, {LevelInfo::kSortDirection + key});
}

class GroupLevelList final : public ElementList {
 public:
  using ElementList::ElementList;

  // The update returns nothing, so an error it leaves behind is picked up right after it.
  void update() override {
    ElementList::update();
    control().handleLastError();
  }
};

// The getter is passed as a member pointer and its result is dereferenced untested, so it has to
// deliver a level.
template <class Public>
Public singleLevel(const YcGantt& gantt, LevelInfo* (GroupingLevels::*which)() const) {
  return handleFor<Public>(call(gantt, [&](ActXBaseControl& control) {
    return std::make_shared<ElementBinding>(control, *(control.chart().getGroupHandler().*which)(),
                                            nullptr);
  }));
}

}  // namespace

// What several of the classes have

#define LEVEL_SWITCH(Class, Name, slot) \
  GANTT_PROPERTY(Class, Name, bool, kOfLevel.yesNo(LevelInfo::slot))
// Stores its value just as LEVEL_SWITCH does; the difference lies in what happens afterwards.
#define DRAG_SWITCH(Class, Name, slot) \
  GANTT_PROPERTY(Class, Name, bool, kOnlyForDrags.yesNo(LevelInfo::slot))
#define LEVEL_FIELD(Class, Name, slot) \
  GANTT_PROPERTY(Class, Name, int, plainField(kOfLevel, LevelInfo::slot))
// Makes two properties from one mapping: RowPattern becomes RowPatternMapName and
// RowPatternDataFieldIndex. Both go through kLevelLook, where showLevelLook() sorts out the slots
// of mappings.
#define LEVEL_MAPPED(Class, Name, mapping)                                       \
  GANTT_PROPERTY(Class, Name##MapName, std::string, kLevelLook.mapName(mapping)) \
  GANTT_PROPERTY(Class, Name##DataFieldIndex, int, plainField(kLevelLook, (mapping).field))

// The argument keys is the number of sort keys, not the highest index: with 1 just key 0 is
// accepted. The getters check the key before they turn to the handle, the setters inside the call
// on it.
#define LEVEL_SORTING(Class, keys)                                                              \
  int Class::SortDataFieldIndex(int key) const {                                                \
    return getProperty<int>(sortFieldRow(key, keys), *this);                                    \
  }                                                                                             \
  void Class::SetSortDataFieldIndex(int key, int field) const {                                 \
    call(*this, [&](ElementBinding& it) { setProperty(sortFieldRow(key, keys), it, field); });  \
  }                                                                                             \
  YcNodeSortingOrder Class::SortOrder(int key) const { return getSortOrder(*this, key, keys); } \
  void Class::SetSortOrder(int key, YcNodeSortingOrder order) const {                           \
    call(*this, [&](ElementBinding& it) { setSortOrder(it, key, keys, order); });               \
  }

// Whether there are lines is a setting of the level and goes to the group handler. How they look
// belongs to the highlight and goes through kLevelLook.
#define LEVEL_LINES(Class)                                                        \
  LEVEL_SWITCH(Class, SeparationLinesVisible, kSeparationLines)                   \
  GANTT_PROPERTY(Class, SeparationLineType, YcLineType, kLevelLook.lineType())    \
  GANTT_PROPERTY(Class, SeparationLineThickness, int, kLevelLook.lineThickness()) \
  GANTT_PROPERTY(Class, SeparationLineColor, Argb, kLevelLook.lineColor())

// For the levels that form groups. NodesArrangedOptimized is written out by hand, because it must
// take effect even when the value seems unchanged.
#define LEVEL_WITH_GROUPS(Class)                                                            \
  LEVEL_SWITCH(Class, SummaryBarsVisible, kSummaryBars)                                     \
  LEVEL_SWITCH(Class, Collapsed, kGroupsCollapsed)                                          \
  LEVEL_SWITCH(Class, AllNodesInOneRow, kNodesInOneLine)                                    \
  bool Class::NodesArrangedOptimized() const { return isArrangedOptimized(*this); }         \
  void Class::SetNodesArrangedOptimized(bool on) const { setArrangedOptimized(*this, on); } \
  GANTT_PROPERTY(Class, PagebreakMode, YcPagebreakMode,                                     \
                 kOfLevel.symbol(LevelInfo::kPageBreak, Symbol::asEmpty))                   \
  DRAG_SWITCH(Class, AutoCollapseGroups, kAutoCollapseGroups)                               \
  DRAG_SWITCH(Class, RestoreAutoCollapsedGroups, kRestoreAutoCollapsedGroups)               \
  DRAG_SWITCH(Class, AutoExpandTargetGroup, kAutoExpandTargetGroup)                         \
  DRAG_SWITCH(Class, RestoreAutoExpandedGroups, kRestoreAutoExpandedGroups)

// Shared by the group levels and the node level. The mapping of the background colour is missing
// here because the two classes spell it differently, RowBackColor and RowBackGroundColor, and both
// spellings are part of their public names.
#define LEVEL_WITH_ROWS(Class)                                                          \
  GANTT_PROPERTY(Class, RowBackgroundColor, Argb, kLevelLook.backgroundColor())         \
  GANTT_PROPERTY(Class, RowPattern, YcFillPattern, kLevelLook.pattern())                \
  LEVEL_MAPPED(Class, RowPattern, kMappedPattern)                                       \
  GANTT_PROPERTY(Class, RowPatternColor, Argb, kLevelLook.patternColor())               \
  LEVEL_MAPPED(Class, RowPatternColor, kMappedPatternColor)                             \
  LEVEL_SWITCH(Class, SeparationLinesVisibleAtTop, kFirstSeparationLine)                \
  LEVEL_SWITCH(Class, CalendarGridsVisible, kCalendarGridVisible)                       \
  GANTT_PROPERTY(Class, DateLineGridName, std::string,                                  \
                 kOfLevel.reference(LevelInfo::kLineGrid, ElementType::lineGrid))       \
  LEVEL_SWITCH(Class, DateLineGridsVisible, kLineGridVisible)                           \
  GANTT_PROPERTY(Class, DateLineName, std::string, kOfLevel.text(LevelInfo::kDateLine)) \
  LEVEL_SWITCH(Class, DateLinesVisible, kDateLineVisible)

// A group level

GANTT_NAME(YcGroupLevelLayout)
GANTT_SPECIFICATION(YcGroupLevelLayout)

int YcGroupLevelLayout::Level() const {
  // The level is the position in the list, counted by the handler that holds the element. The
  // neutral answer is -1, which can't be mistaken for a position.
  return readElement(*this, -1,
                     [](ElementBinding& it) { return it.handler()->indexOf(it.object()); });
}

// Group levels have a single sort key, so their sorting properties accept no key but 0.
LEVEL_SORTING(YcGroupLevelLayout, 1)
LEVEL_LINES(YcGroupLevelLayout)
LEVEL_WITH_GROUPS(YcGroupLevelLayout)
LEVEL_WITH_ROWS(YcGroupLevelLayout)
LEVEL_SWITCH(YcGroupLevelLayout, Visible, kGroupByOn)
LEVEL_FIELD(YcGroupLevelLayout, GroupDataFieldIndex, kGroupBy)
LEVEL_SWITCH(YcGroupLevelLayout, CreateGroupsOnEmptyEntry, kGroupForEmptyEntry)
LEVEL_FIELD(YcGroupLevelLayout, OverlaidNodesSortDataFieldIndex, kOverlaidSortField)
GANTT_PROPERTY(YcGroupLevelLayout, OverlaidNodesSortOrder, YcNodeSortingOrder,
               kOfLevel.row(BarOrder{{LevelInfo::kOverlaidSortDirection}}))
LEVEL_FIELD(YcGroupLevelLayout, OptimizedNodesSortDataFieldIndex, kOptimizedSortField)
GANTT_PROPERTY(YcGroupLevelLayout, OptimizedNodesSortOrder, YcNodeSortingOrder,
               kOfLevel.row(BarOrder{{LevelInfo::kOptimizedSortDirection}}))
LEVEL_SWITCH(YcGroupLevelLayout, GroupNodesVisible, kGroupNodeVisible)
LEVEL_MAPPED(YcGroupLevelLayout, RowBackColor, kMappedBackgroundColor)
LEVEL_MAPPED(YcGroupLevelLayout, SeparationLineColor, kMappedLineColor)
LEVEL_FIELD(YcGroupLevelLayout, CalendarNameDataFieldIndex, kCalendarField)
GANTT_PROPERTY(YcGroupLevelLayout, CalendarGridName, std::string,
               kOfLevel.row(GroupCalendarGrids{
                   {{LevelInfo::kCalendarGrid}, ElementType::calendarGrid}}))
LEVEL_SWITCH(YcGroupLevelLayout, CalendarGridsWithChildGroups, kCalendarGridUpToLastChild)
LEVEL_SWITCH(YcGroupLevelLayout, DateLineGridsWithChildGroups, kLineGridUpToLastChild)
LEVEL_SWITCH(YcGroupLevelLayout, DateLinesWithChildGroups, kDateLineUpToLastChild)
LEVEL_SWITCH(YcGroupLevelLayout, ModificationsAllowed, kAllowCollapseExpand)
DRAG_SWITCH(YcGroupLevelLayout, MovingGroupsVerticallyViaTableAllowed, kMoveVerticallyInTable)
DRAG_SWITCH(YcGroupLevelLayout, MovingGroupsVerticallyViaDiagramAllowed, kMoveVerticallyInDiagram)

GANTT_ELEMENTS(YcGroupLevelLayoutCollection, YcGroupLevelLayout, GroupLevelLayout)
GANTT_ADMIN(YcGroupLevelLayoutCollection)
GANTT_ADD_AND_COPY(YcGroupLevelLayoutCollection, YcGroupLevelLayout)
GANTT_ADD_BY_SPECIFICATION(YcGroupLevelLayoutCollection, YcGroupLevelLayout)
GANTT_REMOVE(YcGroupLevelLayoutCollection)
GANTT_UPDATE(YcGroupLevelLayoutCollection)

YcGroupLevelLayoutCollection YcGantt::GroupLevelLayoutCollection() const {
  // The group handler itself is the object of the list, so the elements are the levels the chart
  // groups by and not copies.
  return handleFor<YcGroupLevelLayoutCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<GroupLevelList>(control, control.chart().getGroupHandler());
  }));
}

// The outline

LEVEL_LINES(YcHierarchyLevelLayout)
LEVEL_WITH_GROUPS(YcHierarchyLevelLayout)
GANTT_PROPERTY(YcHierarchyLevelLayout, HierarchyDataFieldIndex, int,
               Property{HierarchyField{{{LevelInfo::kGroupBy}, FieldIndex::refused}}})
LEVEL_SWITCH(YcHierarchyLevelLayout, NodeSeparationLinesVisible, kNodeSeparationLines)
GANTT_PROPERTY(YcHierarchyLevelLayout, LevelMaximumForPagebreaks, int,
               kOfLevel.number(LevelInfo::kMaxLevelForPageBreak))

YcHierarchyLevelLayout YcGantt::HierarchyLevelLayout() const {
  // This class takes neither the sorting nor the row bundle, so it has no sort keys and no row
  // colours.
  return singleLevel<YcHierarchyLevelLayout>(*this, &GroupingLevels::getHierarchyLevelInfo);
}

// The rows of nodes

LEVEL_SORTING(YcNodeLevelLayout, LevelInfo::kSortKeys)
LEVEL_LINES(YcNodeLevelLayout)
LEVEL_WITH_ROWS(YcNodeLevelLayout)
LEVEL_MAPPED(YcNodeLevelLayout, RowBackGroundColor, kMappedBackgroundColor)
GANTT_PROPERTY(YcNodeLevelLayout, CalendarGridName, std::string,
               kOfLevel.reference(LevelInfo::kCalendarGrid, ElementType::calendarGrid))
GANTT_PROPERTY(YcNodeLevelLayout, SeparationLineInterval, int,
               kOfLevel.row(LineInterval{{{LevelInfo::kNodesPerSeparationLine}}}))

YcNodeLevelLayout YcGantt::NodeLevelLayout() const {
  // Sorts by as many keys as LevelInfo::kSortKeys says. Its calendar grid is an ordinary
  // reference, so an empty name isn't turned into kFromScale as it is for a group level.
  return singleLevel<YcNodeLevelLayout>(*this, &GroupingLevels::getNodeLevelInfo);
}

}  // namespace gantt

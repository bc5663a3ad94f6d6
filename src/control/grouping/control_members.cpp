// What YcGantt itself has of grouping and sorting.
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/views/bar_view.h"
#include "control/base/conversions.h"
#include "control/gantt/session.h"
#include "gantt/level_layout.h"

namespace gantt {

using namespace detail;

namespace {

// Empty for a level that isn't there yet.
YcGroupLevelLayout findGroupLevel(const YcGantt& gantt, int level) {
  // A level outside 0 to kMostLevels - 1 is an error, but one within it that hasn't been added
  // gives an empty layout. The getters below test for that and answer with a default, so reading
  // adds no level.
  checkIndex(level, 0, GroupingLevels::kMostLevels - 1);
  return gantt.GroupLevelLayoutCollection().GroupLevelLayoutByIndex(level);
}

// `field` is checked before a level is added for it.
YcGroupLevelLayout provideGroupLevel(YcGantt& gantt, int level, int field = kNoField) {
  // Setters use this in place of findGroupLevel, because they need the level to exist. The default
  // kNoField passes the check of the field, for setters that have none.
  checkIndex(level, 0, GroupingLevels::kMostLevels - 1);
  checkIndex(field, kNoField, INT_MAX);
  call(gantt, [&](ActXBaseControl& control) {
    // Called for its check alone; the result isn't used. A field that is refused here leaves the
    // number of levels as it was.
    toFieldReference(control, field);
    // Levels are added without gaps: on a chart with one level, asking for level 3 adds levels 1,
    // 2 and 3, until the count is 4.
    RyGroupHandler& groups = control.chart().getGroupHandler();
    while (groups.getNoOfGroupingLevels() <= level) groups.addNewLevel();
  });
  return findGroupLevel(gantt, level);
}

}  // namespace

YcArrangementType YcGantt::Arrangement() const {
  return call(*this, [](ActXBaseControl& control) {
    return static_cast<YcArrangementType>(control.chart().getGroupHandler().getArrangement());
  });
}

void YcGantt::SetArrangement(YcArrangementType arrangement) {
  checkRange(arrangement == YcArrangementType::ycArrangementTypeGroupwise ||
             arrangement == YcArrangementType::ycArrangementTypeHierarchical);
  call(*this, [&](ActXBaseControl& control) {
    RyGroupHandler& groups = control.chart().getGroupHandler();
    const RyArrangementTypeEnum former = groups.getArrangement();
    groups.setArrangement(static_cast<RyArrangementTypeEnum>(arrangement));
    // The arrangement is read back, because the handler may not have taken it. If it is unchanged,
    // or the chart isn't grouped, there is nothing to regroup and the setting simply stays as it
    // now is.
    if (groups.getArrangement() == former || !control.chart().isGrouped()) return;
    control.endLoading();
    // It has been refused if the former groups are still there.
    if (!control.view().groupNodes(true) && control.chart().isGrouped())
      groups.setArrangement(former);
    control.handleLastError();
  });
}

// Loading ends first, so that all inserted records take part in the grouping. A failure is both
// reported through handleLastError and returned as false.
bool YcGantt::GroupNodes(bool on) {
  return call(*this, [&](ActXBaseControl& control) {
    control.endLoading();
    const bool done = control.view().groupNodes(on);
    if (!done) control.handleLastError();
    return done;
  });
}

int YcGantt::GroupingField(int level) const {
  const YcGroupLevelLayout layout = findGroupLevel(*this, level);
  return layout ? layout.GroupDataFieldIndex() : kNoField;
}
// The field is passed twice: provideGroupLevel checks it before it adds levels, and the layout
// then stores it.
void YcGantt::SetGroupingField(int level, int field) {
  provideGroupLevel(*this, level, field).SetGroupDataFieldIndex(field);
}

int YcGantt::GroupingOrderField(int level) const {
  const YcGroupLevelLayout layout = findGroupLevel(*this, level);
  return layout ? layout.SortDataFieldIndex(0) : kNoField;
}
// Works on sort key 0 of the level, as do GroupingOrderField and the two members for the sort
// order.
void YcGantt::SetGroupingOrderField(int level, int field) {
  provideGroupLevel(*this, level, field).SetSortDataFieldIndex(0, field);
}

// A level that hasn't been added answers ycDescending.
YcNodeSortingOrder YcGantt::GroupingSortOrder(int level) const {
  const YcGroupLevelLayout layout = findGroupLevel(*this, level);
  return layout ? layout.SortOrder(0) : YcNodeSortingOrder::ycDescending;
}
void YcGantt::SetGroupingSortOrder(int level, YcNodeSortingOrder order) {
  provideGroupLevel(*this, level).SetSortOrder(0, order);
}

int YcGantt::GroupingNodeSortField(int level) const {
  const YcGroupLevelLayout layout = findGroupLevel(*this, level);
  return layout ? layout.OverlaidNodesSortDataFieldIndex() : kNoField;
}
// Sets the field for overlaid and for optimized nodes alike, while the getter reads the one for
// overlaid nodes. If the two have been set apart through the layout, it shows only that one.
void YcGantt::SetGroupingNodeSortField(int level, int field) {
  const YcGroupLevelLayout layout = provideGroupLevel(*this, level, field);
  layout.SetOverlaidNodesSortDataFieldIndex(field);
  layout.SetOptimizedNodesSortDataFieldIndex(field);
}

// A missing level counts as allowing modifications.
bool YcGantt::GroupingModificationsAllowed(int level) const {
  const YcGroupLevelLayout layout = findGroupLevel(*this, level);
  return !layout || layout.ModificationsAllowed();
}
void YcGantt::SetGroupingModificationsAllowed(int level, bool allowed) {
  provideGroupLevel(*this, level).SetModificationsAllowed(allowed);
}

bool YcGantt::SummaryBarsVisible(int level) const {
  // Here kAnyLevel is valid too, as the lower end of the range, and is passed on to
  // getSummaryBarsVisible.
  checkIndex(level, GroupingLevels::kAnyLevel, GroupingLevels::kMostLevels - 1);
  return call(*this, [&](ActXBaseControl& control) {
    return getSummaryBarsVisible(control.chart().getGroupHandler(), level);
  });
}
void YcGantt::SetSummaryBarsVisible(int level, bool visible) {
  // A single level is checked and added if need be; kAnyLevel names no level, so none is added for
  // it.
  if (level != GroupingLevels::kAnyLevel) provideGroupLevel(*this, level);
  call(*this, [&](ActXBaseControl& control) {
    setSummaryBarsVisible(control.chart().getGroupHandler(), level, visible);
  });
}

int YcGantt::HierarchyDataFieldIndex() const {
  return HierarchyLevelLayout().HierarchyDataFieldIndex();
}
void YcGantt::SetHierarchyDataFieldIndex(int field) {
  HierarchyLevelLayout().SetHierarchyDataFieldIndex(field);
}

// These sorting members pass on to the layout of the node level, where `key` picks one of its sort
// keys.
int YcGantt::SortField(int key) const { return NodeLevelLayout().SortDataFieldIndex(key); }
void YcGantt::SetSortField(int key, int field) {
  NodeLevelLayout().SetSortDataFieldIndex(key, field);
}

YcNodeSortingOrder YcGantt::SortOrder(int key) const { return NodeLevelLayout().SortOrder(key); }
void YcGantt::SetSortOrder(int key, YcNodeSortingOrder order) {
  NodeLevelLayout().SetSortOrder(key, order);
}

// Ends loading before it sorts, so that records inserted just before are sorted too.
bool YcGantt::SortNodes() {
  return call(*this, [](ActXBaseControl& control) {
    control.endLoading();
    return sortNodes(control.chart());
  });
}

}  // namespace gantt

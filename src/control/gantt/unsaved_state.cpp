#include "control/gantt/unsaved_state.h"

#include <algorithm>
#include <unordered_map>

#include "app/appearance/boxes/box_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/histograms/curve_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/options.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/control_project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/selection.h"
#include "app/views/bar_view.h"

namespace gantt::detail {
namespace {

void copyCurves(RyBarChart& opened, RyBarChart& former) {
  RyHistogramHandler* const histograms = former.histograms().getHandler();
  if (!histograms) return;
  for (RyHistogram& histogram : *histograms) {
    for (const RyCurve& curve : histogram.getCurveHandler()) {
      if (curve.getPoints().empty() && !curve.isMarked()) continue;
      RyHistogram& same = *opened.histograms().provideHandler().find(histogram.getName());
      RyCurve& sameCurve = *same.getCurveHandler().find(curve.getName());
      for (const SetPoint& point : curve.getPoints()) sameCurve.addValues(point.time, point.values);
      if (curve.isMarked()) sameCurve.markCurve(true);
    }
  }
}

void copyMarksOfBoxes(RyMultiProject& opened, RyMultiProject& former) {
  for (const RyObjectContainer& box : former.getObjectContainerHandler()) {
    if (box.getMarkedFieldName().empty()) continue;
    opened.getObjectContainerHandler()
        .find(box.getName())
        ->markFormatField(box.getMarkedFieldName());
  }
}

// Both in the order of their records.
template <class Object>
std::unordered_map<const Object*, Object*> pairUp(const std::vector<Object*>& former,
                                                  const std::vector<Object*>& opened) {
  std::unordered_map<const Object*, Object*> pairs;
  for (std::size_t i = 0; i < std::min(former.size(), opened.size()); ++i) {
    pairs.emplace(former[i], opened[i]);
  }
  return pairs;
}

using SameNodes = std::unordered_map<const RyLogicNode*, RyLogicNode*>;

void copySelectedNodes(RyBarChart& opened, const std::vector<RyLogicNode*>& selected,
                       const SameNodes& same) {
  for (const RyLogicNode* node : selected) {
    const auto copy = same.find(node);
    if (copy != same.end()) opened.selection().selectNode(*copy->second, SelectMode::extend);
  }
}

void copyFilter(RyBarChart& opened, RyBarChart& former, const SameNodes& same) {
  NodeCollections& nodes = former.nodes();
  if (!nodes.isFiltered()) return;
  if (!nodes.getManualSelectionFlag()) return opened.setDataFilter(nodes.getDataFilterName());
  copySelectedNodes(opened, nodes.getNodeCollection({.withoutInterfaceNodes = true}), same);
  opened.setDataFilter(nodes.getDataFilterName(), ManualSelection::on);
  opened.selection().clearSelection();
}

// Without groups, a user may have dragged nodes into other rows.
void copyRows(RyBarChart& opened, const RyBarChart& former, SameNodes& same) {
  if (former.isGrouped()) return;
  std::vector<std::pair<int, RyLogicNode*>> rows;
  bool differ = false;
  for (const RyLogicNode* node : former.nodes().getAllNodes()) {
    RyLogicNode* const copy = same[node];
    if (!copy) continue;
    const std::optional<int> row = former.placement().positionOf(*node);
    if (row) rows.emplace_back(*row, copy);
    differ |= row != opened.placement().positionOf(*copy);
  }
  if (!differ) return;
  std::ranges::stable_sort(rows, {}, &std::pair<int, RyLogicNode*>::first);
  opened.updates().whileSuspended([&] {
    startSelection(opened);
    for (const auto& [row, node] : rows) opened.placement().positionNode(*node, row);
    opened.rows().topUpRows();
    updateNodeSeparationLines(opened);
  });
}

// The same within a group. Its members stand before its subgroups.
void copyOrder(GroupTree& opened, const RyBarGroup& former, SameNodes& same) {
  std::vector<GroupEntry*> order;
  bool differs = false;
  for (const RyLogicNode* node : former.getNodes()) {
    GroupEntry* const entry = opened.entryOf(same[node]);
    if (!entry || (!order.empty() && entry->holder != order.front()->holder)) return;
    differs |= entry->index() != std::ssize(order);
    order.push_back(entry);
  }
  if (differs) opened.reorder(*order.front()->holder, order);
}

void copyOrderInGroups(RyGroupHandler& opened, const RyGroupHandler& former, SameNodes& same) {
  if (opened.tree().isHierarchy()) return;  // its codes say the order
  opened.change([&] {
    for (const RyBarGroup* group : former.getGroups()) copyOrder(opened.tree(), *group, same);
  });
}

void copySelection(RyBarChart& opened, const RyBarChart& former, SameNodes& same) {
  const Selection& selection = former.selection();
  copySelectedNodes(opened, selection.nodes(), same);
  opened.selection().setRange(same[selection.getAnchor()], same[selection.getCurrent()]);
}

void copySelectedLinks(RyBarChart& opened, RyBarChart& former) {
  const std::vector<RyLink*> selected = former.links().selection().links();
  if (selected.empty()) return;
  auto same = pairUp(former.getProject().records().getAllLinks(),
                     opened.getProject().records().getAllLinks());
  for (RyLink* link : selected) {
    if (same[link]) opened.links().selection().selectLink(*same[link], SelectMode::extend);
  }
}

void copySelectedGroups(RyGroupHandler& opened, RyGroupHandler& former) {
  if (!isAnyGroupSelected(former)) return;
  std::unordered_map<Text, RyBarGroup*> groups;
  for (RyBarGroup* group : opened.getGroups()) groups.emplace(group->getGroupKey(), group);
  for (const RyBarGroup* group : getSelectedGroups(former)) {
    if (RyBarGroup* const same = groups[group->getGroupKey()]) {
      selectGroup(opened, *same, {.shift = true});
    }
  }
}

}  // namespace

void takeOver(ActXBaseControl& opened, ActXBaseControl& former) {
  RyBarChart& chart = opened.chart();
  RyBarChart& formerChart = former.chart();
  constexpr ChartSwitch kUnsaved = ChartSwitch::directDataWriting;
  setOption(chart, kUnsaved, getOption(formerChart, kUnsaved));
  opened.view().scrollPanes(former.view().getScrollPosition());
  copyCurves(chart, formerChart);

  SameNodes same;
  RyGroupHandler& formerGroups = formerChart.getGroupHandler();
  chart.getGroupHandler().tree().savedStates().withStatesOf(formerGroups.tree(), [&] {
    opened.project().loadData(former.project());
    same = pairUp(formerChart.nodes().getAllNodes(), chart.nodes().getAllNodes());
    copyFilter(chart, formerChart, same);
  });

  copyRows(chart, formerChart, same);
  copyOrderInGroups(chart.getGroupHandler(), formerGroups, same);
  copySelection(chart, formerChart, same);
  copySelectedLinks(chart, formerChart);
  copySelectedGroups(chart.getGroupHandler(), formerGroups);
  copyMarksOfBoxes(opened.project(), former.project());
}

}  // namespace gantt::detail

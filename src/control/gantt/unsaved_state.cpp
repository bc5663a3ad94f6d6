/*
 * Moves the state of a running chart into a newly opened control. The records come first, because
 * nodes can be matched between the two charts only once both have them; placement, groups,
 * selection and view then use that match to find their counterparts.
 */
#include "control/gantt/unsaved_state.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/tree/group_tree.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/options.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/selection.h"
#include "app/views/bar_view.h"

namespace gantt::detail {

SameNodes takeOver(ActXBaseControl& opened, ActXBaseControl& former) {
  RyBarChart& chart = opened.chart();
  RyBarChart& formerChart = former.chart();
  constexpr ChartSwitch kUnsaved = ChartSwitch::directDataWriting;
  setOption(chart, kUnsaved, getOption(formerChart, kUnsaved));
  if (RyHistogramHandler* const histograms = formerChart.histograms().getHandler()) {
    chart.histograms().provideHandler().takeOver(*histograms);
  }

  // Groups get their states as they are made.
  RyGroupHandler& groups = chart.getGroupHandler();
  // Optional because it can be filled only inside the function below, after loadData has created
  // the new nodes.
  std::optional<SameNodes> same;
  // loadData has to run within this call: the groups it makes look up their states from the former
  // tree at that moment.
  groups.tree().savedStates().withStatesOf(formerChart.getGroupHandler().tree(), [&] {
    opened.project().loadData(former.project());
    same.emplace(formerChart.nodes().getAllNodes(), chart.nodes().getAllNodes());
    chart.nodes().takeOver(formerChart.nodes(), *same);
  });
  chart.placement().takeOver(formerChart.placement(), *same);
  groups.takeOver(formerChart.getGroupHandler(), *same);
  chart.selection().takeOver(formerChart.selection(), *same);
  chart.links().selection().takeOver(formerChart.links().selection());
  opened.project().getObjectContainerHandler().takeOver(
      former.project().getObjectContainerHandler());
  opened.view().takeOver(former.view(), *same);
  return std::move(*same);
}

}  // namespace gantt::detail

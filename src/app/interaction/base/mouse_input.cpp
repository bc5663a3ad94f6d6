#include "app/interaction/base/mouse_input.h"

#include "app/appearance/tables/band_box.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/settings/client.h"
#include "app/views/bar_view.h"
#include "wrapper/boxes.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

NodeAndGroup ownerOfBar(RyBarChart& chart, GfNode& bar) {
  if (RyBarGroup* const group = chart.getGroupHandler().getGroupForSummaryBarNode(&bar)) {
    return {group->getNode(), group};
  }
  return {dynamic_cast<RyLogicNode*>(&bar), chart.placement().getHeadedGroup(bar)};
}

NodeAndGroup ownerOfRow(RyBarChart& chart, const RyBandBox& row) {
  RyLogicNode* const node = chart.placement().getNodeAndGroupForBox(row).node;
  return {node, node ? chart.placement().getHeadedGroup(*node) : nullptr};
}

void identifyField(Hit& hit, Point pixel) {
  GfView::FieldHit found = hit.view->identifyField(pixel, hit.object);
  hit.field = std::move(found.field);
  hit.symbol = found.symbol;
}

}  // namespace

Hit identifyObjects(RyBarView& view, Point pixel) {
  Hit hit{.component = view.getViewComponent(pixel)};
  if (hit.component == RyBarChartComponent::None) return hit;
  hit.view = view.getViewComponent(hit.component).getGfChildView();
  if (!hit.view) return hit;

  RyBarChart& chart = view.getChart();
  const QuietErrors quiet(chart.getClient());
  const GfView::ObjectHit found = hit.view->identifyObject(pixel);
  if (!found.object) return hit;
  hit.type = found.type;
  hit.object = found.object;

  NodeAndGroup owner;
  if (auto* const bar = dynamic_cast<GfNode*>(hit.object)) {
    owner = ownerOfBar(chart, *bar);
  } else if (const auto* const row = dynamic_cast<RyBandBox*>(hit.object)) {
    owner = ownerOfRow(chart, *row);
  }
  hit.node = owner.node;
  hit.group = owner.group;
  if (hit.type == ObjectType::box || hit.type == ObjectType::container) identifyField(hit, pixel);
  return hit;
}

}  // namespace app

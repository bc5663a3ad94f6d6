/*
 * Finds out what lies at a pixel and which node and group it belongs to. identifyObjects narrows
 * the search from the component to its pane and then to an object, and returns what it has as soon
 * as a stage finds nothing. Bars and table rows then get their owners by different ways, and boxes
 * and containers also their field and symbol.
 */
#include "app/interaction/base/mouse_input.h"

#include <algorithm>

#include "app/appearance/tables/band_box.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/lines/date_line_manager.h"
#include "app/interaction/links/link_manager.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/links/link.h"
#include "app/settings/client.h"
#include "app/views/bar_view.h"
#include "wrapper/boxes.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

// A summary bar stands for its group, so it is answered with the node that heads the group rather
// than with the bar itself.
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

// Bars can be taken hold of also where something crosses them that stays where it is. A link is hit
// from some distance, where another one can lie nearer.
GfView::ObjectHit identifyObject(RyBarChart& chart, const GfView& pane, Point pixel) {
  const GfView::ObjectHit hit = pane.identifyObject(pixel);
  if (!hit.object) return hit;
  // Grid lines and value lines that can't be moved give way to a bar at the same pixel. A date
  // line that can be moved keeps the hit, or it could not be grasped in front of a bar.
  if (hit.type == ObjectType::grid ||
      (hit.type == ObjectType::valueLine && !isMoveableDateLine(chart, *hit.object))) {
    GfNode* const bar = pane.identifyNode(pixel);
    return bar ? GfView::ObjectHit{ObjectType::node, bar} : hit;
  }
  if (hit.type == ObjectType::link) {
    const std::vector<RyLink*> nearest = getLinksAtPoint(chart, pane, pixel);
    // The link that was hit is kept if it is among the nearest; otherwise the first of those
    // replaces it.
    if (!nearest.empty() && std::ranges::find(nearest, hit.object) == nearest.end())
      return {hit.type, nearest.front()};
  }
  return hit;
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
  const GfView::ObjectHit found = identifyObject(chart, *hit.view, pixel);
  if (!found.object) return hit;
  hit.type = found.type;
  hit.object = found.object;

  NodeAndGroup owner;
  if (auto* const bar = dynamic_cast<GfNode*>(hit.object)) {
    owner = ownerOfBar(chart, *bar);
  } else if (const auto* const row = dynamic_cast<RyBandBox*>(hit.object)) {
    owner = ownerOfRow(chart, *row);
  }
  // Both stay null for an object that is neither a bar nor a table row, such as a link.
  hit.node = owner.node;
  hit.group = owner.group;
  if (hit.type == ObjectType::box || hit.type == ObjectType::container) identifyField(hit, pixel);
  return hit;
}

}  // namespace app

/*
 * Applies one change to a chart link and then has its picture brought up to date. The setters for
 * type and layer return early when nothing changes, so that no link is routed in vain. Routing
 * goes through routeLink, and for a change of type, layer or format only if the link is drawn.
 */
#include "engine/links/link_changes.h"

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/routing.h"
#include "engine/links/link_type.h"

namespace engine {
namespace {

void routeIfDrawn(YcChartLink& link) {
  if (link.isDrawn()) routeLink(*link.getChart(), *link.getProjectLink());
}

}  // namespace

void showLink(YcChartLink& link, bool shown) {
  if (shown == (link.getVisibility() == Visibility::shown)) return;
  // Invalidated on both sides of the change: once in the old state, once in the new one.
  link.invalidate();
  link.setVisibility(shown ? Visibility::shown : Visibility::hidden);
  link.invalidate();
}

void changeLinkType(YcChartLink& link, YcLinkType* type) {
  if (type == link.getOwnLinkType()) return;
  link.setLinkType(type);
  routeIfDrawn(link);
}

void changeLinkLayer(YcChartLink& link, LinkEnd end, YcLayerDef* layer) {
  if (layer == link.getLayerDef(end)) return;
  link.setLayerDef(end, layer);
  routeIfDrawn(link);
}

void changeLinkFormat(YcChartLink& link, YcFormat* format) {
  link.setFormat(format);
  // In a net its route depends on whether it has an annotation.
  if (link.getChart()->isNetChart() && !format == link.getAnnotationBox().has_value()) {
    // Reached when format and box disagree: null while a box is still there, or a format without a
    // box yet.
    routeIfDrawn(link);
  }
}

void measureAnnotationOffsets(YcChartLink& link) {
  const YcProjectNode* const predecessor = link.getProjectLink()->getPredecessor();
  const YcStructNode* const from =
      predecessor ? predecessor->findChartNode(*link.getChart()) : nullptr;
  // Without a predecessor that has a node in this chart, the offsets stay as they were.
  if (from) link.computeAnnotationOffsets(*from->getCompoundObject(), true);
}

void routeAtOffsets(YcChartLink& link, const YcChartLink::AnnotationOffsets& offsets) {
  YcProjectLink& projectLink = *link.getProjectLink();
  YcChart& chart = *link.getChart();
  link.annotationOffsets = offsets;
  if (projectLink.hasBothEnds() && projectLink.getPredecessor()->isShownIn(chart) &&
      projectLink.getSuccessor()->isShownIn(chart)) {
    routeLink(chart, projectLink);
  }
  // Cleared even if an end isn't shown and nothing was routed, so that no later routing picks them
  // up.
  link.annotationOffsets = {};
}

}  // namespace engine

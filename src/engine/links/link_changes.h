#pragma once

#include "engine/links/chart_link.h"

// Changes of one link in a chart after which its picture is right: it is painted anew, and routed
// anew where its way depends on what has changed. The members of YcChartLink leave the routing to
// their callers.
namespace engine {

void showLink(YcChartLink& link, bool shown);
void changeLinkType(YcChartLink& link, YcLinkType* type);
// The layer of a bar at which it starts or ends.
void changeLinkLayer(YcChartLink& link, LinkEnd end, YcLayerDef* layer);
void changeLinkFormat(YcChartLink& link, YcFormat* format);  // null: no annotation

// Nets: measures how far the annotation lies from the first node now.
void measureAnnotationOffsets(YcChartLink& link);
// Puts the annotation that far from the first node, this once.
void routeAtOffsets(YcChartLink& link, const YcChartLink::AnnotationOffsets& offsets);

}  // namespace engine

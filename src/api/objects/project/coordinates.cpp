// Where nodes, links and boxes lie. The four functions take any of them.

#include "api/objects/project/items.h"
#include "engine/core/bars/bar_node.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/box.h"

namespace api {
namespace {

PointWd coordinatesOf(const RectWd& box, BoxMeasure wanted) {
  switch (wanted) {
    case BoxMeasure::topLeft:
      return {box.x1, box.y1};
    case BoxMeasure::center:
      return {along(box, Axis::x).middle(), along(box, Axis::y).middle()};
    case BoxMeasure::bottomRight:
      return {box.x2, box.y2};
    case BoxMeasure::size:
      return {widthOf(box), heightOf(box)};
  }
  // Reached because BoxMeasure{mode} takes any number that a caller passes, even one that names no
  // measure.
  refuse(Result::unknownMode);
}

RectWd boxOfNode(const YcProjectNode& node, const YcChart& chart, const YcLayerDef* layer) {
  const YcStructNode* const chartNode = node.findChartNode(chart);
  if (!chartNode) refuse(Result::nodeNotPlaced);
  const auto* const barNode = dynamic_cast<const YcBarNode*>(chartNode);
  // The layer counts only if the node is a bar that has an object for it; otherwise the box of the
  // whole node is measured.
  if (!barNode || !layer || !barNode->findLayerObj(layer)) return chartNode->getBoundingBox();
  // The bar has the layer at this point, so a missing box means that none of it is to be seen; a
  // default rectangle then takes its place, and the answer is measured on that.
  return layerBoxOf(*barNode, *layer).value_or(RectWd{});
}

std::optional<PointWd> pointOfLink(const YcProjectLink& link, const YcChart& chart, int32_t mode) {
  YcChartLink* const chartLink = link.findChartLink(chart);
  if (!chartLink) refuse(Result::linkNotShown);
  // One number serves two enumerations: the path steps are tried first, and everything else is
  // taken as a measure of the annotation's box. Their values must therefore not overlap.
  switch (PathStep{mode}) {
    case PathStep::first:
    case PathStep::last:
    case PathStep::next:
    case PathStep::previous:
      return chartLink->nextCoordinate(PathStep{mode});
  }
  const std::optional<RectWd> box = chartLink->getAnnotationBox();
  // Worked out even without a box, so that an unknown mode is refused in any case instead of
  // passing for a link without an annotation.
  const PointWd point = coordinatesOf(box.value_or(RectWd{}), BoxMeasure{mode});
  return box ? std::optional(point) : std::nullopt;
}

std::optional<PointWd> pointOf(YcClient& client, Handle chart, KlObject& object, Handle layer,
                               int32_t mode) {
  if (const auto* const node = dynamic_cast<const YcProjectNode*>(&object)) {
    const RectWd box =
        boxOfNode(*node, client.find<YcChart>(chart), client.tryFind<YcLayerDef>(layer));
    return coordinatesOf(box, BoxMeasure{mode});
  }
  if (const auto* const box = dynamic_cast<const YcBox*>(&object)) {
    return coordinatesOf(box->bandObject().getBoundingBox(), BoxMeasure{mode});
  }
  return pointOfLink(objectAs<YcProjectLink>(object), client.find<YcChart>(chart), mode);
}

int getCoordinates(YcClientId clientId, Handle chart, Handle object, Handle layer, int32_t mode,
                   int32_t* x, int32_t* y) {
  constexpr char name[] = "ycGetNodeCoord/ycGetNodeCoordEx/ycGetLinkCoord/ycGetBoxCoord";
  return query(name, clientId, {chart, object, mode, x, y}, [&](YcClient& client) {
    // Written before the search, so that both outputs hold -1 when the object is refused or has no
    // point.
    put(x, -1);
    put(y, -1);
    if (const auto point = pointOf(client, chart, client.find(object), layer, mode)) {
      put(x, point->x);
      put(y, point->y);
    }
  });
}

}  // namespace
}  // namespace api

int ycGetNodeCoord(YcClientId client, YcHandle chart, YcHandle node, int32_t mode, int32_t* x,
                   int32_t* y) {
  return api::getCoordinates(client, chart, node, 0, mode, x, y);
}

int ycGetNodeCoordEx(YcClientId client, YcHandle chart, YcHandle node, YcHandle layer, int32_t mode,
                     int32_t* x, int32_t* y) {
  return api::getCoordinates(client, chart, node, layer, mode, x, y);
}

int ycGetLinkCoord(YcClientId client, YcHandle chart, YcHandle link, int32_t mode, int32_t* x,
                   int32_t* y) {
  return api::getCoordinates(client, chart, link, 0, mode, x, y);
}

// The chart is passed on but not looked up for a box; pointOf asks the box alone.
int ycGetBoxCoord(YcClientId client, YcHandle chart, YcHandle box, int32_t mode, int32_t* x,
                  int32_t* y) {
  return api::getCoordinates(client, chart, box, 0, mode, x, y);
}

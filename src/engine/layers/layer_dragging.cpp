/*
 * Answers what dragging a bar has to know: the extent of its layers, the limits set by the node's
 * data, and durations in work time. Points and times are converted through the time band of the
 * bar's site. Without a site getPositionsOfLayers answers empty positions, while the two duration
 * functions fail.
 */
#include "engine/layers/layer_dragging.h"

#include "engine/layers/bar_pieces.h"
#include "engine/layers/layer_dates.h"
#include "engine/layers/layer_definition.h"
#include "engine/raster/bands/graph_band.h"

namespace engine {
namespace {

std::vector<YcLayerObj*> draggedLayers(const YcCompoundObj& bar, LayerFilter filter) {
  std::vector<YcLayerObj*> layers = bar.selectLayers(filter);
  return layers.empty() ? bar.selectLayers({}) : layers;
}

BarSite siteForDragging(const YcCompoundObj& bar) {
  const std::optional<BarSite> site = bar.getSite();
  if (!site) fail(Result::noTimeBand, nullptr, "");
  return *site;
}

Seconds timeAtPoint(const BarSite& site, PointWd point) {
  const YcGraphObjBand* const grid = withGridRows(site.row);
  return site.timeBand.worldToTime(point.x, grid ? grid->getGridRowAt(point.y) : 0).time;
}

}  // namespace

LayerPositions getPositionsOfLayers(const YcCompoundObj& bar, LayerFilter filter) {
  LayerPositions positions;
  const std::optional<BarSite> site = bar.getSite();
  if (!site) return positions;

  int32_t leastLead = INT32_MAX, mostSlack = INT32_MIN;
  for (const YcLayerObj* layer : draggedLayers(bar, filter)) {
    const std::optional<RectWd> rect = layer->getRectangle(*site, true);
    if (!rect) continue;
    YcLayerDef& definition = layer->getLayerDef();
    // Must come before extent is set: the first layer with a rectangle finds it empty and is
    // noted, and a second one finds it filled and clears the note for good.
    positions.onlyLayer = positions.extent ? nullptr : &definition;
    positions.extent = unite(positions.extent.value_or(*rect), *rect);

    const LayerDates dates = layer->getDates(site->data);
    if (const Seconds limit = timeAt(bar.getDC(), definition.lowerLimitField)) {
      const int32_t lead = bar.getWorkBetween(limit, dates.start);
      // With leads of 7200 and 3600 seconds the limit of the second layer is kept; on a tie the
      // first one stays.
      if (lead < leastLead) std::tie(leastLead, positions.earliestLimit) = std::pair(lead, limit);
    }
    if (const Seconds limit = timeAt(bar.getDC(), definition.upperLimitField)) {
      // Here the largest value wins, unlike above: of 3600 and 7200 seconds the limit with 7200 is
      // kept.
      const int32_t slack = bar.getWorkBetween(dates.end, limit);
      if (slack > mostSlack) std::tie(mostSlack, positions.latestLimit) = std::pair(slack, limit);
    }
  }
  return positions;
}

DurationBetween getDurationForPositions(const YcCompoundObj& bar, PointWd from, PointWd to,
                                        LayerFilter filter) {
  const BarSite site = siteForDragging(bar);
  std::optional<Span> height;
  for (const YcLayerObj* layer : draggedLayers(bar, filter)) {
    const int32_t middle = layer->getCenterLine(nullptr);
    const int32_t half = layer->getLayerDef().getHeight() / 2;
    // A height of 40 around a middle of 100 gives 80 to 120; the result spans all the layers.
    const Span own{middle - half, middle + half};
    height = unite(height.value_or(own), own);
  }
  return {bar.getWorkBetween(timeAtPoint(site, from), timeAtPoint(site, to)),
          height.value_or(Span{})};
}

int32_t getDurationForGeometry(const YcCompoundObj& bar, LayerFilter filter) {
  const BarSite site = siteForDragging(bar);
  const LayerDates dates = bar.getTimeRange(filter);
  if (dates.start == 0 || dates.end == 0) return 0;
  // Going from time to position and back gives the times at the drawn ends, which may differ from
  // the dates in the data.
  const auto asDrawn = [&](TimeSpot spot) {
    return site.timeBand.worldToTime(spot.x, spot.gridRow).time;
  };
  return bar.getWorkBetween(asDrawn(spotOf(site, dates.start)), asDrawn(spotOfEnd(site, dates)));
}

}  // namespace engine

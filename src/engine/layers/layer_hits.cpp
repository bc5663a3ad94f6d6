/*
 * Answers what a search rectangle hits on a layer: a region of the bar or symbol, or a field of
 * its label. Symbols and plain bars are tested as one rectangle, while a bar over grid rows is
 * tested part by part. A hit then becomes a column and a row within the rectangle that was hit.
 * The search for a field fits the label first, because its fields stand where the last layout put
 * them.
 */
#include "engine/layers/bar_pieces.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/layer_object.h"
#include "engine/raster/areas/area_object.h"

namespace engine {
namespace {

// The column goes by the middle of the search rectangle, the row by its top. An open end is no end
// to take hold of.
HotRegion hotRegionIn(const RectWd& rect, const RectWd& search, int32_t endZone,
                      ClosedEnds ends = {}) {
  // Both end zones shrink to a third of a narrow bar, so that a middle remains: at width 20 a zone
  // of 10 becomes 6.
  if (widthOf(rect) < 3 * int64_t{endZone}) endZone = widthOf(rect) / 3;
  const int32_t x = along(search, Axis::x).middle();
  int column = x > rect.x2 - endZone ? 2 : x >= rect.x1 + endZone ? 1 : 0;
  if ((column == 0 && !ends.left) || (column == 2 && !ends.right)) column = 1;

  const int32_t rim = heightOf(rect) / 5;
  const int row = search.y1 < rect.y1 + rim ? 0 : search.y1 < rect.y2 - rim ? 1 : 2;
  return hotRegionAt(column, row);
}

// A bar that is narrower than the search rectangle is also hit from one such width beside it.
bool hitsBar(const RectWd& rect, const RectWd& search) {
  if (!overlaps(along(rect, Axis::y), along(search, Axis::y))) return false;
  const int32_t reach = widthOf(search);
  // With a search from 10 to 16, a bar from 20 to 22 is hit: it is narrower than 6, and 4 to 22
  // touches it.
  return overlaps(along(rect, Axis::x), along(search, Axis::x)) ||
         (widthOf(rect) < reach &&
          touches(along(rect, Axis::x), {search.x1 - reach, search.x2 + reach}));
}

HotRegion identifyOverRows(const YcLayerObj& layer, const BarSite& site, const RectWd& search) {
  const LayerDates dates = layer.getDates(site.data);
  if (dates.start == 0 || dates.end <= dates.start) return HotRegion::none;
  const YcLayerDef& definition = layer.getLayerDef();
  const KlTimeAxis& axis = *site.timeBand.getTimeAxis();
  const int32_t reach = widthOf(search);
  // The window is wider than the search by its width on both sides, because hitsBar() accepts
  // narrow parts at that distance.
  const LayerDates window{
      axis.getStartOfRange(site.timeBand.worldToTime(search.x1 - reach).time),
      axis.getEndOfRange(site.timeBand.worldToTime(search.x2 + reach).time) + 1};

  BarParts parts(site, {dates}, window);
  while (const std::optional<BarPart> part = parts.next()) {
    const RectWd rect = layer.getRectOf(site, *part);
    if (!hitsBar(rect, search)) continue;
    // A part that is open at both ends has no end to grip, so its rows do not matter either.
    if (!part->ends.left && !part->ends.right) return HotRegion::center;
    return hotRegionIn(rect, search, definition.hotRegionWidth, part->ends);
  }
  return HotRegion::none;
}

}  // namespace

RectWd YcLayerObj::getRectOf(const BarSite& site, const BarPart& part) const {
  const int32_t y = getCenterLine(site.row, part.gridRow), half = definition_->getHeight() / 2;
  return {part.x.from, y - half, part.x.to, y + half};
}

HotRegion YcLayerObj::identify(const BarSite& site, const RectWd& search, bool withLabel) const {
  const bool symbol = definition_->isSymbol();
  if (!symbol && withGridRows(site.row)) return identifyOverRows(*this, site, search);
  const std::optional<RectWd> rect = withLabel ? getBoundingBox(site) : getRectangle(site);
  if (!rect || !(symbol ? overlaps(*rect, search) : hitsBar(*rect, search))) return HotRegion::none;
  return hotRegionIn(*rect, search, definition_->hotRegionWidth);
}

KlObject* YcLayerObj::identifyField(const BarSite& site, KlPainter& painter, const RectWd& search,
                                    KlString& name) const {
  // Cleared before the search, so the name is empty when nothing is hit.
  name.clear();
  const std::optional<RectWd> box = getBoundingBox(site);
  const std::optional<PointWd> origin =
      box && overlaps(*box, search) ? layOutLabel(site) : std::nullopt;
  if (!origin) return nullptr;
  return site.node->identifyFieldOf(*definition_->getLabelFormat(), *origin, painter, search, name);
}

}  // namespace engine

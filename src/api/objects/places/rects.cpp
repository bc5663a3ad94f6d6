/*
 * Puts rectangles and areas behind the attribute interface, as tables of setters and getters that
 * are handed to the macros at the end. A rectangle's corners are held either as bands or as
 * points, and setting, reading and placing by them each ask holdsCells() first. An area takes a
 * rectangle's corners to build its band object, and from then on mark type and highlight have to
 * reach that object as well as the area. Area changes flagged with kAreaBands end in a
 * recalculation of the raster's bands.
 */
#include "api/objects/places/places.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/raster/areas/area.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "vocabulary/frame.h"

// Rectangles, and the areas that are placed by them.
namespace api {
namespace {

constexpr ObjectKind kRectKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      return make<YcRect>(&client.system(), RectKind{kind});
    },
    .includes = is<YcRect>,
};

// The corner is a template argument, so one body serves both. The chart is compared before either
// form is stored, because bands belong to the raster of one chart. A rectangle that holds cells
// needs a cell position, any other takes the point of whatever position is given.
template <YcRect::Corner YcRect::*corner>
void setCorner(YcRect& rect, YcPosition& position) {
  if (position.getChart() != rect.getChart()) refuse(Result::foreignObject);
  if (rect.holdsCells()) {
    (rect.*corner).setBands(objectAs<YcCellPosition>(position).getBands());
  } else {
    (rect.*corner).setFromPosition(position);
  }
}

// The bands of a point, with those before a cluster's border in its place.
Crossing cellAt(const YcRaster& raster, PointWd point) {
  Crossing bands = raster.getBandsAtPoint(point);
  // The axes are stepped back independently. An axis without a band stays null, and the caller has
  // to test for it.
  for (YcBand** band : {&bands.row, &bands.column}) {
    if (!*band || !(*band)->is(BandType::clusterBorder)) continue;
    *band = raster.getNeighbor(**band, Edge::start, BandType::any & ~BandType::clusterBorder);
  }
  return bands;
}

// Reading a corner makes no bands.
template <YcRect::Corner YcRect::*which>
void fillCorner(YcRect& rect, YcPosition& position) {
  const YcRect::Corner& corner = rect.*which;
  if (rect.holdsCells()) {
    // Only bands tie the answer to the rectangle's chart. A corner held as a point is resolved
    // further down in the chart of the position instead.
    if (position.getChart() != rect.getChart()) refuse(Result::foreignObject);
    return objectAs<YcCellPosition>(position).setPositionViaBands(corner.getBands());
  }
  // Works on a copy, so the rectangle keeps its zeros: a first corner at {0, 250} is read as {1,
  // 250}, while a second corner at 0 stays there.
  PointWd point = corner.point;
  // At 0 lie the fixed bands too.
  if (which == &YcRect::first) point = {point.x == 0 ? 1 : point.x, point.y == 0 ? 1 : point.y};

  // A free point needs no raster, so it is served before a chart is looked up.
  if (auto* const free = dynamic_cast<YcPointPosition*>(&position)) {
    free->setWorldPoint(point);
    return free->setCachedTime(corner.time);
  }
  YcChart& chart = chartOfPlace(position);
  const Crossing bands = cellAt(chart.getRaster(), point);
  // Bands are used only if both axes have one. A cell position that misses one goes the way of the
  // other kinds and is moved to the point.
  if (bands.row && bands.column && is<YcCellPosition>(position)) {
    return position.setPositionViaBands(bands);
  }
  moveWithoutNewBands(position, point);
}

constexpr AttributeRows kRectRows = attributes({
    sets<setCorner<&YcRect::first>>(RectAttr::setFirstCorner),
    sets<setCorner<&YcRect::second>>(RectAttr::setSecondCorner),
    gets<fillCorner<&YcRect::first>>(RectAttr::firstCorner),
    gets<fillCorner<&YcRect::second>>(RectAttr::secondCorner),
});
constexpr Attributes kRect{.rows = kRectRows};

constexpr ObjectKind kAreaKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      return make<YcArea>(&client.system());
    },
    .includes = is<YcArea>,
    .remove =
        [](KlObject& area) {
          // An area that still has its band object is refused, so it must be taken out of the
          // chart before it can be deleted.
          if (static_cast<YcArea&>(area).getBandObject()) refuse(Result::stillInUse);
          deleteFromOwner(area);
        },
};

// With cells, only the two bands on the chosen axis count and those of the other axis are ignored.
// With points the whole rectangle is passed on.
template <Axis axis>
int placeArea(YcArea& area, YcRect& rect) {
  YcChart& chart = chartOfPlace(area);
  if (rect.getChart() != &chart) return Result::foreignObject;
  if (!rect.holdsCells()) return area.buildBandObject(chart, axis, rect.getRect());
  return area.buildBandObject(chart, axis, rect.first.getBands()[axis],
                              rect.second.getBands()[axis]);
}

int setAreaMarkType(YcArea& area, MarkType type) {
  // The band object comes first: if it rejects the type, the area keeps its old one and the two
  // stay in step. An unplaced area just stores the type.
  if (YcBandObj* const strip = area.getBandObject()) {
    if (const int code = strip->setMarkType(type)) return code;
    chartOfPlace(area).invalidateGraphObject(strip);
  }
  area.markType = type;
  return Result::ok;
}

MarkType markTypeOfArea(YcArea& area) {
  return area.getBandObject() ? area.getBandObject()->getMarkType() : MarkType::byFormat;
}

void setAreaHilite(YcArea& area, YcHilite* hilite) {
  area.setHilite(hilite);
  YcBandObj* const strip = area.getBandObject();
  if (!strip) return;
  YcChart& chart = chartOfPlace(area);
  // Without a highlight of its own the strip is drawn with the chart's default for areas, while
  // the area itself keeps null, so that reading the attribute still tells there is none.
  strip->setHilite(hilite ? hilite : chart.hilites().area.get());
  chart.invalidateGraphObject(strip);
}

constexpr uint32_t kAreaBands = 1;

void afterAreaChange(Call& call, uint32_t effect) {
  // Mark type and highlight carry no such flag, since their setters redraw the strip themselves
  // and move no bands.
  if (!(effect & kAreaBands)) return;
  YcRaster& raster = chartOfPlace(static_cast<YcArea&>(*call.object)).getRaster();
  for (const Axis axis : bothAxes) raster.recalcBands(axis);
}

constexpr AttributeRows kAreaRows = attributes({
    sets<placeArea<Axis::row>>(AreaAttr::placeOverRows).then(kAreaBands),
    sets<placeArea<Axis::column>>(AreaAttr::placeOverColumns).then(kAreaBands),
    sets(AreaAttr::remove, [](YcArea& area) { area.reset(chartOfPlace(area)); }).then(kAreaBands),
    gets(AreaAttr::state,
         [](YcArea& area) {
           return area.getBandObject() ? AreaState::placed : AreaState::unplaced;
         }),
    sets(AreaAttr::ownBand, [](YcArea& area, bool on) { area.setOwnBand(chartOfPlace(area), on); })
        .then(kAreaBands),
    gets<&YcArea::hasOwnBand>(AreaAttr::ownBand),
    value<setAreaMarkType, markTypeOfArea>(AreaAttr::markType),
    value<setAreaHilite, &YcArea::getHilite>(AreaAttr::hilite).noneIs(Result::noHighlight),
});
constexpr Attributes kArea{.rows = kAreaRows, .after = afterAreaChange};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Rect, kRectKind)
YC_ATTRIBUTE_FUNCTIONS(Rect, only<YcRect, kRect>)
YC_LIFE_FUNCTIONS(Area, kAreaKind)
YC_ATTRIBUTE_FUNCTIONS(Area, only<YcArea, kArea>)

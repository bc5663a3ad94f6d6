/*
 * Draws the value axis of a histogram and, as a variant, the row numbers beside a band grid. For
 * values, the scale's own range is first cut to that of the band, then to that of each section,
 * and what remains is turned into a span of y for the ribbons. A step that leaves nothing returns
 * an empty optional, and the callers then draw or measure nothing. The grid scale replaces this
 * chain by the rows of the grid and is drawn with its column instead of by priority.
 */
#include "engine/scales/numeric_scale.h"

#include <algorithm>
#include <cmath>

#include "engine/core/chart/chart.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "engine/scales/grids/band_grid.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Without the bands around the diagram, which hold the titles and legends of a page.
RectWd diagramOf(const YcRaster& raster) {
  return {raster.getBandAtIndex(Axis::column, 0)->to(), raster.getBandAtIndex(Axis::row, 1)->to(),
          raster.getAdjustBand(Axis::column).from(), raster.getAdjustBand(Axis::row).from()};
}

Span spanOf(ValueRange range, const YcNumericBand& band) {
  // Larger values lie higher up, at smaller y, so the end of the range gives the start of the
  // span.
  return {band.valueToWorld(range.to), band.valueToWorld(range.from)};
}

}  // namespace

void YcNumericScale::checkBands(const Crossing& bands) const {
  const auto* const band = dynamic_cast<const YcNumericBand*>(bands.row);
  // Relies on fail() not returning, since the band is used right after it.
  if (!band) fail(Result::notANumericBand, this, getInsertionName());
  if (band->getNumericAxis() != getAxis()) {
    fail(Result::otherNumericAxis, this, "YcNumercicScale::insertInRaster");
  }
}

Ref<YcGraphSection> YcNumericScale::createGraphSection(KlSection* axisSection) const {
  return make<YcGraphNumericSection>(axisSection);
}

const YcNumericBand* YcNumericScale::getNumericBand() const {
  const auto* const band = dynamic_cast<const YcNumericBand*>(getRow());
  return band && band->isComplete() ? band : nullptr;
}

std::optional<ValueRange> YcNumericScale::getVisibleRange() const {
  const YcNumericBand* const band = getNumericBand();
  if (!band) return std::nullopt;
  const ValueRange range{std::max(startValue, band->getMinValue()),
                         std::min(endValue, band->getMaxValue())};
  // A single value is still a range here, while getShownRange() wants two different ones. With 0
  // to 100 on the scale and 20 to 80 in the band, 20 to 80 is visible; a section from 50 to 200
  // shows 50 to 80, and one from 80 to 200 shows nothing.
  return range.from <= range.to ? std::optional(range) : std::nullopt;
}

std::optional<ValueRange> YcNumericScale::getShownRange(const YcGraphSection& section) const {
  const auto* const values = dynamic_cast<const KlNumericSection*>(section.getAxisSection());
  const auto visible = getVisibleRange();
  if (!values || !visible || !getAxis()) return std::nullopt;
  // Values of a section on another axis cannot be compared with those of the band.
  if (values->getAxis() != getNumericBand()->getNumericAxis()) return std::nullopt;
  const ValueRange range{std::max(visible->from, values->getStartValue()),
                         std::min(visible->to, values->getEndValue())};
  return range.from < range.to ? std::optional(range) : std::nullopt;
}

std::optional<Span> YcNumericScale::getSectionSpan(const YcGraphSection& section) const {
  const auto range = getShownRange(section);
  return range ? std::optional(spanOf(*range, *getNumericBand())) : std::nullopt;
}

Span YcNumericScale::getRibbonRoom() const {
  const Span column = getColumn()->span();
  // Kept at the right side: in a column from 1000 to 3000, an extent of 800 gives 2200 to 3000.
  return spansColumnBand ? column : Span{column.to - getExtent(), column.to};
}

std::optional<int32_t> YcNumericScale::getExtensionStart() const {
  if (!extendsLeft) return std::nullopt;
  const YcBand* const first =
      getChart()->getRaster().getFirstBand(Axis::column, BandType::columnContent);
  // Nothing to extend when the first content column does not begin further left than the ribbons.
  if (!first || first->from() >= getRibbonRoom().from) return std::nullopt;
  return first->from();
}

RectWd YcNumericScale::getBoundingBox() const {
  const auto range = getVisibleRange();
  if (!range || !isPlaced() || getRow()->isHidden()) return {};
  const Span room = getRibbonRoom();
  if (room.length() <= 2) return {};
  return rectOf(Axis::x, {getExtensionStart().value_or(room.from), room.to},
                spanOf(*range, *getNumericBand()));
}

int32_t YcNumericScale::getHeight() const {
  const YcNumericBand* const band = getNumericBand();
  // Measures the whole range of the band, not the part that the scale shows.
  return band ? spanOf({band->getMinValue(), band->getMaxValue()}, *band).length() : 0;
}

void YcNumericScale::drawPrioritized(YcView& view, const RectWd& painted) {
  const RectWd box = getBoundingBox();
  if (isHidden() || box == RectWd{} || !overlaps(box, view.getCanvas().getRectWd())) return;
  KlPainter& painter = view.getPainter();
  const bool onPage = getChart()->isOutputActive();
  // Declared outside of the condition, so that the clip lasts for the sections and the frame.
  std::optional<Clip> clip;
  if (onPage) clip.emplace(painter, diagramOf(getChart()->getRaster()));

  for (const Ref<YcGraphSection>& section : getGraphSections()) {
    drawSection(view, *section, along(painted, Axis::y));
  }
  if (onPage) {
    RectDv frame = view.getCanvas().rectWdToDv(box);
    // A box that begins left of the canvas, say at pixel -40, gets its left edge at pixel 0, where
    // it can be seen.
    frame.x1 = std::max(frame.x1, 0);
    painter.setLineAttributes({.color = getChart()->settings.frameColor});
    painter.drawRectDv(frame, allEdges | noFill);
  }
}

void YcNumericScale::drawSection(YcView& view, const YcGraphSection& section, Span y) const {
  const auto shown = getShownRange(section);
  if (!shown) return;
  const YcNumericBand& band = *getNumericBand();
  const Span own = spanOf(*shown, band);
  if (!touches(own, y)) return;

  const KlNumericAxis& axis = *band.getNumericAxis();
  // The cast holds because getShownRange() has a value only for numeric sections.
  const auto& values = static_cast<const KlNumericSection&>(*section.getAxisSection());
  // By the scale, as large values lie further out than any coordinate.
  const auto valueAt = [&](double at) {
    // own.to is the y of the lowest shown value, and the scale is the height of one value. With
    // own.to 5000, a lowest value of 0 and a scale of 10, y 4000 gives 100. The clamp keeps strips
    // that reach past the section within its values.
    return std::clamp<double>(shown->from + (own.to - at) / values.getScale(), shown->from,
                              shown->to);
  };
  // The lower edge gives the smaller value and so comes first. One unit more on each side takes in
  // what lies right on the edge.
  const ValueStrip::Painted drawn{valueAt(y.to + 1.0), valueAt(y.from - 1.0)};
  // Pages are put together: what is cut at the end of one goes on at the start of the next.
  const Span inSight =
      getChart()->isOutputActive() ? own : along(view.getCanvas().getRectWd(), Axis::y);
  // The y at which nValueToWorld() would be 0, which may lie outside of the section. Subtracting
  // the world value of shown->from from it leads back to own.to.
  const int32_t originY = own.to + axis.nValueToWorld(shown->from);
  for (const auto& [ribbon, x] : placeRibbons(section)) {
    if (auto* const numbers = dynamic_cast<YcNumericRibbon*>(&ribbon)) {
      numbers->draw(view.getPainter(), {axis, values, *shown, drawn, inSight, originY, x});
    }
  }
}

void YcNumericScale::fields(Fields& f) {
  YcScale::fields(f);
  f.i32(startValue).i32(endValue);
  // The local pair fills its two places in the file, so the fields behind it are found; what is
  // read into it is dropped.
  ValueRange shown{startValue, endValue};  // what the band leaves of them is found anew
  f.i32(shown.from).i32(shown.to);
  sectionFields(f);
  f.since(1, 2, 2000).i32(spansColumnBand);
}

// Grid scales

const YcBandGrid* YcGridScale::getBandGrid() const {
  const auto* const band = dynamic_cast<const YcGraphObjBand*>(getRow());
  return band ? band->getBandGrid() : nullptr;
}

int32_t YcGridScale::getRowTop(int row) const {
  const YcBandGrid& grid = *getBandGrid();
  // The band tells the centre of row 0, not the top of the grid. With that centre at 1050 and an
  // offset of 50 the grid begins at 1000, and a row whose top is 300 down lies at 1300. Needs a
  // band grid, which callers check first.
  const int32_t centre = static_cast<const YcGraphObjBand*>(getRow())->getGridRowCenter(0);
  return centre - grid.getRowCenterOffset(0) + grid.getRowTop(row);
}

Span YcGridScale::getRowSpan() const {
  const int rows = getBandGrid()->getRowCount();
  // The end is the top of row endValue, so 2 to 5 covers rows 2, 3 and 4. A negative end takes the
  // row count, which stands for the lower edge of the last row.
  return {getRowTop(std::max(startValue, 0)), getRowTop(endValue < 0 ? rows : endValue)};
}

std::optional<Span> YcGridScale::getSectionSpan(const YcGraphSection&) const {
  return getBandGrid() ? std::optional(getRowSpan()) : std::nullopt;
}

RectWd YcGridScale::getBoundingBox() const {
  if (!hasShownBands() || !getBandGrid()) return {};
  return rectOf(Axis::x, getColumn()->span(), getRowSpan());
}

void YcGridScale::draw(YcView& view, YcBand& band) {
  // Drawing is asked for by band; the test for the column keeps the scale from being drawn again
  // with its row.
  if (isHidden() || &band != getColumn() || !hasShownBands() || !getBandGrid()) return;
  KlPainter& painter = view.getPainter();
  painter.setLineAttributes({});
  painter.drawRectWd(getBoundingBox(), allEdges | noFill);
  for (const Ref<YcGraphSection>& section : getGraphSections()) {
    for (const auto& [ribbon, x] : placeRibbons(*section)) {
      if (auto* const rows = dynamic_cast<YcGridRibbon*>(&ribbon)) {
        // The ribbon counts from row 0, so it gets the top of the grid even when startValue lies
        // further down.
        rows->drawRows(painter, *getBandGrid(), getRowTop(0), x,
                       along(view.getPaintedArea(), Axis::y));
      }
    }
  }
}

}  // namespace engine

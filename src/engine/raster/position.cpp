/*
 * Converts a place in a chart between pixels, world coordinates, bands, band numbers, times and
 * values. A point stores coordinates and looks up its bands on each query, while a cell stores its
 * bands and derives coordinates from them. Most setters funnel into a few: pixels go through world
 * coordinates, and band numbers are resolved to bands first. Times and values are turned into a
 * world point and handed to the virtual setPositionViaWd, so each kind stores them in its own way.
 * In a chart that extends itself, the setters first make sure that the bands exist.
 */
#include "engine/raster/position.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_growth.h"
#include "engine/raster/rect.h"

namespace engine {
namespace {

// Only a cluster border is exchanged for the band behind it; any other band, and null, comes back
// as it is. The result can be null for a border with nothing suitable behind it, so callers test
// for that.
YcBand* behindClusterBorders(const YcRaster& raster, YcBand* band) {
  if (!band || !band->is(BandType::clusterBorder)) return band;
  return raster.getNeighbor(*band, Edge::end, BandType::nodesOrLinks);
}

// The bands of these numbers; null for a number below 0. Numbers before the first band stand for
// that one in a chart that extends itself.
Crossing bandsNumbered(YcRaster& raster, BandNumbers numbers) {
  const bool extends = raster.getChart().isAutoExtend();
  if (extends) numbers = ensureBandNumbers(raster, numbers);
  Crossing bands;
  for (const Axis axis : bothAxes) {
    if (numbers[axis] < 0) continue;
    YcBand& first = needBand(raster.getFirstBand(axis, contentOf(axis)));
    // If the first content band has number 2, then number 1 yields that band in a chart that
    // extends itself and is refused with noBand in any other.
    const bool tooLow = numbers[axis] < raster.getBandNo(first);
    if (tooLow && !extends) refuse(Result::noBand);
    bands[axis] = tooLow ? &first : &needBand(raster.getBandByNo(axis, numbers[axis]));
  }
  return bands;
}

YcTimeBand& timeBandAt(const YcRaster& raster, int32_t x) {
  const std::vector<YcBand*> columns = raster.getBandsAt(Axis::column, x);
  for (YcBand* column : columns) {
    if (auto* const band = dynamic_cast<YcTimeBand*>(column)) return *band;
  }
  // No column at x means that the place is outside of the bands; columns without a time band among
  // them get the more specific error.
  refuse(columns.empty() ? Result::noBand : Result::noTimeBand);
}

// On a border between two rows the numeric one counts.
const YcNumericBand& numericBandOf(const YcPosition& position, const YcRaster& raster) {
  const Crossing bands = position.getRasterPosition(raster);
  // The column is required too, though only the row carries values: a place beside the columns is
  // refused before the row is looked at.
  if (!bands.row || !bands.column) refuse(Result::noBand);
  if (auto* const band = dynamic_cast<YcNumericBand*>(bands.row)) return *band;
  if (position.getKind() == PositionKind::point) {
    for (YcBand* row : raster.getBandsAt(Axis::row, position.getWorldPosition().y)) {
      if (auto* const band = dynamic_cast<YcNumericBand*>(row)) return *band;
    }
  }
  refuse(Result::rowNotNumeric);
}

// A span of length 10 loses one unit at each side. One of length 1 loses only its end, since the
// second test then finds nothing left, and an empty one stays as it is, so the ends never cross.
Span withoutEdges(Span span) {
  if (span.length() > 0) --span.to;
  if (span.length() > 0) ++span.from;
  return span;
}

}  // namespace

YcBand& needBand(YcBand* band) {
  if (!band) refuse(Result::noBand);
  return *band;
}

// The far border still counts as inside: with a width of 100, x = 120 becomes 100, and x = -5
// becomes 0.
PointWd insideOf(const YcChart& chart, PointWd point) {
  return {std::max(std::min(point.x, chart.getWidth()), 0),
          std::max(std::min(point.y, chart.getHeight()), 0)};
}

YcChart* YcPosition::getChart() const { return ownerOf<YcChart>(*this); }

bool YcPosition::addresses(Axis axis) const {
  // An axis is left out only if the mode names the other one, so `both` addresses the two of them.
  return bandToWorldMode != (axis == Axis::row ? BandAddressing::column : BandAddressing::row);
}

// The base versions answer for kinds that do not override them. A curve point, for instance, has
// no world position, so the inherited setTime ends in notImplemented as well.
void YcPosition::setPositionViaDv(YcView&, YcRaster&, PointDv) {
  notImplemented("YcPosition::setPositionViaDv");
}
void YcPosition::setPositionViaWd(YcRaster&, PointWd) {
  notImplemented("YcPosition::setPositionViaWd");
}
void YcPosition::setPositionViaBands(Crossing) {
  notImplemented("YcPosition::setPositionViaBands");
}
void YcPosition::setPositionViaBandNo(YcRaster&, BandNumbers) {
  notImplemented("YcPosition::setPositionViaBandNo");
}
void YcPosition::assertToChart(YcChart&) { notImplemented("YcPosition::assertToChart"); }
PointWd YcPosition::getWorldPosition(ClusterBorders) const {
  notImplemented("YcPosition::getWorldPosition");
}
Crossing YcPosition::getRasterPosition(const YcRaster&, ClusterBorders) const {
  notImplemented("YcPosition::getRasterPosition");
}
BandNumbers YcPosition::getBandNoPosition(const YcRaster&) const {
  notImplemented("YcPosition::getBandNoPosition");
}

RectWd YcPosition::getArea(const YcRaster& raster) const {
  const Crossing bands = getRasterPosition(raster);
  // Neighboring bands meet at a border, so the edges are taken off to keep the area from touching
  // the next cell.
  return rectOf(Axis::row, withoutEdges(needBand(bands.row).span()),
                withoutEdges(needBand(bands.column).span()));
}

// In a row with a band grid, y tells which of the periods at x is meant.
Seconds YcPosition::getTime(YcChart& chart) const {
  const PointWd point = getWorldPosition();
  const YcTimeBand& band = timeBandAt(chart.getRaster(), point.x);
  const auto* const row =
      dynamic_cast<YcGraphObjBand*>(chart.getRaster().getBandAt(Axis::y, point.y));
  // Without a row that has a grid, the first grid row is assumed rather than refusing.
  return band.worldToTime(point.x, row ? row->getGridRowAt(point.y) : 0).time;
}

void YcPosition::setTime(YcChart& chart, Seconds time) {
  YcRaster& raster = chart.getRaster();
  PointWd point = getWorldPosition();
  const auto* const row =
      dynamic_cast<YcGraphObjBand*>(&needBand(raster.getBandAt(Axis::y, point.y)));
  // Both bands are looked up at the old place, so the position must already lie in a time band.
  // Only its coordinates change within it.
  const YcTimeBand& band = timeBandAt(raster, point.x);
  point.x = band.timeToWorld(time).x;
  if (row && row->getNumberOfGridRows() > 1) {
    // The period picks the grid row, the reverse of getTime, which reads the period back from y.
    point.y = row->getGridRowCenter(band.getPeriodIndex(time));
  }
  setPositionViaWd(raster, point);
}

double YcPosition::getValue(YcChart& chart) const {
  return numericBandOf(*this, chart.getRaster()).worldToValue(getWorldPosition().y);
}

void YcPosition::setValue(YcChart& chart, double value) {
  const int32_t y = numericBandOf(*this, chart.getRaster()).valueToWorld(value);
  setPositionViaWd(chart.getRaster(), {getWorldPosition().x, y});
}

// Points.

void YcPointPosition::setWorldPoint(PointWd point) {
  // Pixel and time belong to the point that is being replaced. Setters that want to keep either
  // must store it after this call.
  point_ = requested_ = point;
  pixelEnd_.reset();
  time_.reset();
}

// Of the world units in a pixel it takes the last: a border at the pixel's start is passed then.
void YcPointPosition::setPositionViaDv(YcView& view, YcRaster& raster, PointDv pixel) {
  const PointWd start = view.getCanvas().dvToWd(pixel);
  const PointWd next = view.getCanvas().dvToWd({pixel.x + 1, pixel.y + 1});
  PointWd point = start;
  for (const Axis axis : bothAxes) {
    // If a pixel covers x from 100 to 109, the next one starts at 110 and the point becomes 109.
    // Where the next pixel starts beyond the raster, or both start at the same unit, the start is
    // kept.
    if (along(start, axis) < along(next, axis) && along(next, axis) <= raster.getExtent(axis)) {
      along(point, axis) = along(next, axis) - 1;
    }
  }
  setPositionViaWd(raster, point);
  devicePoint = pixel;
  requested_ = start;
  // Must follow setPositionViaWd, which clears the pixel's end by way of setWorldPoint.
  pixelEnd_ = {next.x - 1, next.y - 1};
}

void YcPointPosition::setPositionViaWd(YcRaster& raster, PointWd point) {
  setWorldPoint(point);
  if (!raster.getChart().isAutoExtend()) return;
  ensureWorldPoint(raster, point);
  for (const Axis axis : bothAxes) {
    int32_t& at = along(point_, axis);
    const YcBand* const band = raster.getBandAt(axis, at);
    const YcBand* const first = raster.getFirstBand(axis, contentOf(axis));
    // Coordinates before the raster or within a fixed band move to the middle of the first content
    // band. Exactly 0 is exempt and stays at the chart's edge.
    if (first && (at < 0 || (at > 0 && band && band->is(BandType::fixed)))) {
      at = first->span().middle();
    }
  }
}

void YcPointPosition::setPositionViaBands(Crossing bands) {
  PointWd point = point_;
  for (const Axis axis : bothAxes) {
    if (const YcBand* const band = bands[axis]) {
      // With both bands given the point goes to their inner centers; with one alone it goes to the
      // middle of that band's whole span, and the other coordinate stays.
      along(point, axis) = bands[across(axis)] ? band->getInnerCenter() : band->span().middle();
    }
  }
  setWorldPoint(point);
}

void YcPointPosition::setPositionViaBandNo(YcRaster& raster, BandNumbers numbers) {
  const Crossing bands = bandsNumbered(raster, numbers);
  // Two calls with one band each, so that each coordinate gets the middle of the span instead of
  // the inner center. A number below 0 gives a null band, which leaves its coordinate alone.
  setPositionViaBands({bands.row, nullptr});
  setPositionViaBands({nullptr, bands.column});
}

void YcPointPosition::assertToChart(YcChart& chart) { point_ = insideOf(chart, point_); }

Crossing YcPointPosition::getRasterPosition(const YcRaster& raster, ClusterBorders borders) const {
  const Crossing bands = raster.getBandsAtPoint(point_);
  if (borders == ClusterBorders::kept) return bands;
  return {behindClusterBorders(raster, bands.row), behindClusterBorders(raster, bands.column)};
}

// A closing band counts to the band before it, and the very corner of the chart to its first cell.
BandNumbers YcPointPosition::getBandNoPosition(const YcRaster& raster) const {
  BandNumbers numbers{-1, -1};
  for (const Axis axis : bothAxes) {
    const YcBand* const band = raster.getBandAt(axis, along(point_, axis));
    if (!band) continue;
    // A closing band with number 7 is reported as 6.
    numbers[axis] = raster.getBandNo(*band) - band->is(BandType::closing);
    if (band->is(BandType::fixed) && band->span() == Span{}) {
      numbers[axis] = std::max(numbers[axis], fixedBandsOf(axis));
    }
  }
  return numbers;
}

BandNumbers YcPointPosition::getVirtualBandNoPosition(const YcRaster& raster) const {
  BandNumbers numbers = getBandNoPosition(raster);
  for (const Axis axis : bothAxes) {
    const int32_t at = along(point_, axis);
    const int32_t size = raster.getDefaultSize(axis);
    const int32_t end = raster.getAdjustBand(axis).from();
    if (at < 0) {
      // The division rounds toward zero. With a size of 100, -50 gives column -1 but row 0, and
      // -150 gives column -2 but row -1; rows come out one higher because callers count them one
      // lower.
      numbers[axis] = at / size - (axis == Axis::column);
    } else if (at < end) {
      if (axis == Axis::row && numbers.row == 0) numbers.row = 1;
    } else if (const YcBand* const last = raster.getLastBand(axis, BandType::nodesOrLinks)) {
      // With the last band numbered 8, an end at 1000 and a size of 100, 1250 lies in the third
      // imagined band: 8 + 2 + 1 = 11.
      numbers[axis] = raster.getBandNo(*last) + (at - end) / size + 1;
    }
  }
  return numbers;
}

RectWd YcPointPosition::getArea(const YcRaster&) const {
  // The far corner is the last world unit of the pixel that set the point; without a pixel the
  // area is the point alone.
  const PointWd end = pixelEnd_.value_or(point_);
  return {point_.x, point_.y, end.x, end.y};
}

Seconds YcPointPosition::getTime(YcChart& chart) const {
  return time_ ? *time_ : YcPosition::getTime(chart);
}

void YcPointPosition::setTime(YcChart& chart, Seconds time) {
  YcPosition::setTime(chart, time);
  // Stored last, since the call above replaces the point and thereby forgets any time. The next
  // change of the point drops it again.
  time_ = time;
}

// Cells.

void YcCellPosition::setPositionViaDv(YcView& view, YcRaster& raster, PointDv point) {
  setPositionViaWd(raster, view.getCanvas().dvToWd(point));
  devicePoint = point;
}

// Before the diagram lies its first cell.
void YcCellPosition::setPositionViaWd(YcRaster& raster, PointWd point) {
  const bool extends = raster.getChart().isAutoExtend();
  if (extends) ensureWorldPoint(raster, point);
  Crossing bands;
  for (const Axis axis : bothAxes) {
    YcBand* band = behindClusterBorders(raster, raster.getBandAt(axis, along(point, axis)));
    const bool fixed = band && band->is(BandType::fixed);
    if (fixed || along(point, axis) < 0) {
      // A place in a fixed band always resolves to the first content band, but one below 0 does so
      // only in a chart that extends itself; elsewhere it ends in noBand.
      band = fixed || extends ? raster.getFirstBand(axis, contentOf(axis)) : nullptr;
    }
    bands[axis] = &needBand(band);
  }
  // Stored only once both axes are resolved, so a refusal leaves the old cell in place.
  setPositionViaBands(bands);
}

void YcCellPosition::setPositionViaBandNo(YcRaster& raster, BandNumbers numbers) {
  Crossing bands = bandsNumbered(raster, numbers);
  for (const Axis axis : bothAxes) {
    if (!bands[axis]) {
      // A number below 0 keeps the band that the position already has on this axis.
      bands[axis] = bands_[axis].get();
    } else if (bands[axis]->is(BandType::fixed | BandType::adjust)) {
      refuse(Result::noBand);
    }
  }
  setPositionViaBands(bands);
}

PointWd YcCellPosition::getWorldPosition(ClusterBorders borders) const {
  PointWd point;
  for (const Axis axis : bothAxes) {
    YcBand* band = addresses(axis) ? bands_[axis].get() : nullptr;
    // An axis that is not addressed, or has no band, keeps the default coordinate.
    if (!band) continue;
    if (borders == ClusterBorders::skipped) {
      // A border with nothing behind it still answers for itself.
      if (YcBand* const behind = behindClusterBorders(band->getRaster(), band)) band = behind;
    }
    // A band less than 2 units wide counts as a single coordinate, so all anchors agree on its
    // start.
    const Span span{band->from(), band->extent() < 2 ? band->from() : band->to()};
    along(point, axis) = anchor == CellAnchor::start ? span.from
                         : anchor == CellAnchor::end ? span.to
                                                     : span.middle();
  }
  return point;
}

BandNumbers YcCellPosition::getBandNoPosition(const YcRaster& raster) const {
  const auto numberOf = [&](const YcBand* band) { return band ? raster.getBandNo(*band) : 0; };
  return {numberOf(bands_.row.get()), numberOf(bands_.column.get())};
}

// Cells of clusters.

YcClusterPosition::YcClusterPosition(KlSystem* system) : YcCellPosition(system) {}
// The header only declares the node and structure classes; here their full definitions are
// included, as the references need for releasing them.
YcClusterPosition::~YcClusterPosition() noexcept = default;

void YcClusterPosition::setClusterNode(YcProjectNode* node) { node_ = node; }
void YcClusterPosition::setClusterStructure(YcStructure* structure) { structure_ = structure; }

// A collapsed cluster has no bands: the position keeps the numbers.
void YcClusterPosition::setPositionViaBandNo(YcRaster& raster, BandNumbers numbers) {
  if (!node_ || !structure_) return YcCellPosition::setPositionViaBandNo(raster, numbers);
  YcStructNode* const cluster = node_->findChartNode(raster.getChart());
  if (cluster && cluster->hasStructureFlag()) {
    // Row 3 and column 5 are kept as x = 4 and y = 2, and getBandNoPosition adds the 1 back. The
    // bands held so far are not touched.
    stored = {numbers.column - 1, numbers.row - 1};
    return;
  }
  const YcFrame* const frame = cluster ? cluster->getClusterFrame() : nullptr;
  Crossing bands;
  for (const Axis axis : bothAxes) {
    const YcBand* const first = frame ? frame->getBand(axis, Edge::start) : nullptr;
    // Numbers count from 1 at the frame's first band: if that is band 10 of the raster, 1 means
    // band 10 and 3 means band 12. Reading reverses this, 12 + 1 - 10 = 3.
    const int number = numbers[axis] + (first ? raster.getBandNo(*first) : 0) - 1;
    bands[axis] = raster.getBandByNo(axis, ensureBandNo(raster, axis, number));
  }
  setPositionViaBands(bands);
}

BandNumbers YcClusterPosition::getBandNoPosition(const YcRaster& raster) const {
  BandNumbers numbers = YcCellPosition::getBandNoPosition(raster);
  if (!node_ || !structure_) return numbers;
  const YcStructNode* const cluster = node_->findChartNode(raster.getChart());
  if (cluster && cluster->hasStructureFlag()) return {stored.y + 1, stored.x + 1};
  const YcFrame* const frame = cluster ? cluster->getClusterFrame() : nullptr;
  // A frame must be placed before its start bands can be dereferenced below.
  if (!frame || !frame->isPlaced()) return {};
  for (const Axis axis : bothAxes) {
    numbers[axis] += 1 - raster.getBandNo(*frame->getBand(axis, Edge::start));
  }
  return numbers;
}

Ref<YcPosition> makePosition(PositionKind kind, KlSystem* system) {
  switch (kind) {
    case PositionKind::point:
      return make<YcPointPosition>(system);
    case PositionKind::cell:
      return make<YcCellPosition>(system);
    case PositionKind::cluster:
      return make<YcClusterPosition>(system);
    case PositionKind::curvePoint:
      return make<YcCurvePointPosition>(system);
  }
  return nullptr;
}

ReferenceArea resolveReferenceArea(KlObject& reference) {
  if (auto* const chart = dynamic_cast<YcChart*>(&reference)) {
    // The whole chart is taken as everything from the origin on, without asking for its current
    // size.
    return {chart, {0, 0, INT32_MAX, INT32_MAX}};
  }
  // A rectangle that belongs to no chart falls through and is then refused, as it is not a
  // position either.
  if (const auto* const rect = dynamic_cast<YcRect*>(&reference); rect && rect->getChart()) {
    return {rect->getChart(), rect->getRectInChart(*rect->getChart())};
  }
  const YcPosition& position = objectAs<YcPosition>(reference);
  // The area depends on the raster of the owning chart, so a position without an owner cannot be
  // resolved.
  if (!position.getChart()) refuse(Result::wrongObject);
  return {position.getChart(), position.getArea(position.getChart()->getRaster())};
}

}  // namespace engine

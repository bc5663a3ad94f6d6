// Makes the chart one of its pages, and puts that on the sheet.

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/output/pagination.h"
#include "engine/core/views/chart_view.h"
#include "engine/links/connector_route.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

// What the alignment on the paper leaves of the spare room before the chart. One that runs from
// right to left begins there.
int32_t roomBefore(NinePoint alignment, const KlCanvas& canvas, Axis axis, int64_t spare) {
  // Columns count 0, 1, 2 from the left, so reading from right to left swaps 0 and 2. The product
  // is halved last: with 100 to spare, column 0 leaves 0 before the chart, column 1 leaves 50 and
  // column 2 leaves 100. The factor is taken in 64 bits and limited afterwards.
  const int column = canvas.isRightToLeft() ? 2 - columnOf(alignment) : columnOf(alignment);
  return limited(spare * (axis == Axis::x ? column : rowOf(alignment)) / 2);
}

Side canvasSideOf(BorderSide side) {
  return side == BorderSide::top      ? Side::top
         : side == BorderSide::bottom ? Side::bottom
         : side == BorderSide::left   ? Side::left
                                      : Side::right;
}

}  // namespace

// Hides the bands of the other pages and notes where this page lies in the whole chart. The
// padding of the page before is set to zero first, or its width would count in the new layout.
// Columns come before rows, because layOutColumns may show all rows again. The offset stays zero
// and the window empty when the pages are plain tiles.
void ChartOutput::layOutPage() {
  pageOffset_ = {};
  window_.reset();
  for (const Side side : allSides) {
    if (!padding_[side]) continue;
    padding_[side]->setWidth(0);
    chart_.getRaster().remeasureBand(padding_[side].get());
  }
  if (cutsAtBands()) {
    const std::optional<PageStretch> columns = layOutColumns();
    const std::optional<PageStretch> rows = pagination_->showPage(Axis::row, getPagePlace().row);
    chart_.getRaster().recalcLayout(Axis::row);
    if (columns) pageOffset_.x = columns->offset;
    if (rows) pageOffset_.y = rows->offset;
    // The window needs a stretch on both axes. Without it, a chart cut at bands has an empty page,
    // which isPageEmpty relies on.
    if (columns && rows) {
      window_ = {{rows->content(), columns->content()}, {rows->body, columns->body}};
    }
  }
}

// To be called before the rows of the page are chosen: in a tree chart it undoes the hiding of
// rows, and showPage for the rows has to follow it.
std::optional<PageStretch> ChartOutput::layOutColumns() {
  // The columns of a tree are as wide as the nodes of all its rows make them.
  if (chart_.isTreeChart()) pagination_->showAll(Axis::row);
  const std::optional<PageStretch> columns = showColumnPage(getPagePlace().column);
  chart_.getRaster().recalcLayout(Axis::column);
  return columns;
}

std::optional<PageStretch> ChartOutput::showColumnPage(int32_t column) {
  return pagination_->showPage(Axis::column, column);
}

std::vector<int32_t> ChartOutput::getPageEdges(Axis axis) const {
  return pagination_->getPageEdges(axis);
}

// The pages of a poster are equally large.
void ChartOutput::measureTiles(const RectWd& page) {
  if (freePlaces_->areNone()) return;
  for (const Axis axis : bothAxes) {
    const int64_t length = along(page, axis).length() + 1;
    // Steps back from this page to where the first one begins. On the third page, with page.from
    // at 200, a length of 100 and no offset, that is 200 - 2 * 100 = 0. The length has one added
    // because the rectangle ends one unit before the next page.
    int64_t edge =
        along(page, axis).from + along(pageOffset_, axis) - (getPagePlace()[axis] - 1) * length;
    pageEdges_[axis].clear();
    // One edge more than there are pages, since the end of the last page belongs to the list.
    for (int32_t count = 0; count <= pages_[axis]; ++count, edge += length) {
      pageEdges_[axis].push_back(limited(edge));
    }
  }
}

// What objects across several pages ask

std::optional<RowRange> ChartOutput::getPageRows() const {
  return pagination_ ? pagination_->getShownRows() : std::nullopt;
}

// Turns a position in the whole chart into one on this page, also for a band that is hidden now.
// With an offset of 500, a band saved at 620 to 680 is reported at 120 to 180. The result may lie
// outside the page.
std::optional<Span> ChartOutput::getSavedBandPosition(const YcBand& band) const {
  const std::optional<Span> saved = window_ ? pagination_->getSavedPosition(band) : std::nullopt;
  if (!saved) return {};
  const int32_t offset = along(pageOffset_, band.getOrientation());
  return Span{saved->from - offset, saved->to - offset};
}

std::optional<Route> ChartOutput::getSavedRoute(const YcPortConnector&) const { return {}; }

// The spans of the window end where the next band begins, while the clip includes its last unit: a
// body from 10 to 50 is clipped to 10 to 49.
std::optional<RectWd> ChartOutput::getPageClip() const {
  if (!window_) return {};
  const RectWd body = rectOf(Axis::x, window_->body.column, window_->body.row);
  return RectWd{body.x1, body.y1, body.x2 - 1, body.y2 - 1};
}

KlPainter::Clip ChartOutput::applyPageClip(KlPainter& painter) const {
  const std::optional<RectWd> clip = isActive() ? getPageClip() : std::nullopt;
  return clip ? painter.setClipRectWd(*clip) : nullptr;
}

// Alignment

void ChartOutput::alignPage(KlCanvas& shown) {
  PointWd origin;
  if (hasPages() && settings().alignsByBands) {
    const PointWd shift = alignByBands();
    aligned_ = shift.x > 0 && shift.y > 0;
  } else if (hasPages()) {
    aligned_ = true;
    for (const Axis axis : bothAxes) {
      // Where the cuts lie between bands, the chart has shrunk to one page and is compared with
      // one. Otherwise it is compared with the tiles of all pages together, so that the picture is
      // aligned as a whole.
      const int64_t pages = cutsAtBands() ? 1 : pages_[axis];
      const int64_t spare =
          along(canvas_->getExtentWd(), axis) * pages - along(chart_.getExtent(), axis);
      const double factor = factorOf(shown, axis);
      // Rounds to whole pixels and then back, so that the origin falls on a pixel. A room of 51 at
      // a factor of 0.5 makes 25 pixels and an origin of -50. The sign is negative because moving
      // the origin back moves the chart forward.
      const int32_t pixels =
          truncToInt32(roomBefore(settings().alignment, *canvas_, axis, spare) * factor);
      along(origin, axis) = -truncToInt32(pixels / factor);
      aligned_ = aligned_ && spare > 0;
    }
  }
  shown.setOrigin(OriginLevel::alignment, origin);
}

// The adjust bands give way to the padding: they only make up for long border boxes.
PointWd ChartOutput::alignByBands() {
  // Tells whether the paper holds the complete picture, as tiles or as a single fitted page. If
  // not, one page of many is padded just at its end, so that its bands begin at the same place as
  // those of the other pages.
  const bool whole =
      !cutsAtBands() || (settings().scaling == Scaling::fitToPages && getPageCount() == 1);
  PointWd shift;
  for (const Axis axis : {Axis::column, Axis::row}) {
    const YcAdjustBand& adjust = chart_.getRaster().getAdjustBand(axis);
    // The chart's extent includes the adjust band, whose room may be used up, so it is added back.
    // Paper of 1000 and a chart of 950 with an adjust band of 30 leave 80 to spare.
    const int64_t room = int64_t{along(canvas_->getExtentWd(), axis)} * (whole ? pages_[axis] : 1);
    const int32_t spare = limited(room + adjust.extent() - along(chart_.getExtent(), axis) -
                                  (axis == Axis::column ? adjust.getTreeOverlap() : 0));
    if (spare < 1) continue;
    const int32_t before = along(shift, axis) =
        whole ? roomBefore(settings().alignment, *canvas_, axis, spare) : 0;
    // Centred content gets equal padding on both sides, and an odd unit is left over: 81 to spare
    // gives 40 and 40. In the other cases the rest goes behind, so 80 with nothing before it gives
    // 80.
    const int32_t after = before == spare / 2 ? before : spare - before;
    setPadding(axis == Axis::x ? BorderSide::left : BorderSide::top, before);
    setPadding(axis == Axis::x ? BorderSide::right : BorderSide::bottom, after);
  }

  // The padding pushes the bands along, so the offset shrinks by as much and their sum still gives
  // the place in the whole chart. With a shift of 40, a band goes from 10 to 50 and the offset
  // from 500 to 460: both make 510.
  pageOffset_ = {pageOffset_.x - shift.x, pageOffset_.y - shift.y};
  for (const Axis axis : bothAxes) {
    if (!window_) break;
    const Span body = window_->body[axis];
    window_->body[axis] = {body.from + along(shift, axis), body.to + along(shift, axis)};
  }
  return shift;
}

// Bands are created on first use and kept for later pages. The bottom borrows the raster's own
// adjust band for rows, while the other sides get a border box. A width of zero doesn't create
// one.
void ChartOutput::setPadding(BorderSide side, int32_t width) {
  YcRaster& raster = chart_.getRaster();
  Ref<YcBand>& band = padding_[canvasSideOf(side)];
  if (!band && width == 0) return;
  if (!band) {
    band = side == BorderSide::bottom ? &raster.getAdjustBand(Axis::row)
                                      : chart_.addBorderBox(nullptr, side);
  }
  band->setWidth(width);
  raster.remeasureBand(band.get());
}

void ChartOutput::removePadding() {
  YcRaster& raster = chart_.getRaster();
  for (const Side side : allSides) {
    const Ref<YcBand> band = padding_[side];
    if (!band) continue;
    band->setWidth(0);
    raster.remeasureBand(band.get());
    // The bottom band belongs to the raster and is just shrunk. The others were added for the
    // padding, and go unless something else has been put into them.
    if (side != Side::bottom) raster.deleteBandIfEmpty(band.get());
    padding_[side] = nullptr;
  }
}

PointWd ChartOutput::getPadding() const {
  return {padding_.left ? padding_.left->extent() : 0, padding_.top ? padding_.top->extent() : 0};
}

// A side without padding has the extreme integer as its edge, so it sets no limit to a comparison.
// Widening such a rectangle with 32-bit arithmetic would overflow.
RectWd ChartOutput::getUnpaddedArea() const {
  return {padding_.left ? padding_.left->to() : INT32_MIN,
          padding_.top ? padding_.top->to() : INT32_MIN,
          padding_.right ? padding_.right->from() : INT32_MAX,
          padding_.bottom ? padding_.bottom->from() : INT32_MAX};
}

// Containers that stand by themselves don't move with the bands.
std::optional<FreePlaces::Place> ChartOutput::getPlaceOnPage(const YcFreeRectOC& container) const {
  // Nothing is found until the free places exist. The page's body is filled in just for a page
  // with a window, and the tile edges come from measureTiles, which has to run first.
  if (!freePlaces_) return {};
  PagePart page{pageOffset_, {}, pageEdges_, getPagePlace(), !cutsAtBands()};
  if (window_) page.body = rectOf(Axis::x, window_->body.column, window_->body.row);
  return freePlaces_->find(container, page);
}

}  // namespace engine

/*
 * Answers for rows and columns alike whether an object may be listed, is only a guest, is hit or
 * has to be painted, and fits table rows to their columns. Drawing sifts the objects in steps:
 * guests and those left out of an output go first, then those whose cross span misses the view,
 * then those whose outlined box misses the painted area. For tables, sizesColumnsFrom has to agree
 * before sizeColumnsBy may run, while refitTableRows tries a new width on the column and puts the
 * old extent back.
 */
#include "engine/raster/bands/band_contents.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/view.h"
#include "engine/formats/table_format.h"
#include "engine/links/link_section.h"
#include "engine/links/port.h"
#include "engine/raster/areas/annotation.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/scales/grids/areas_and_labels.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Compares the class id itself, where the other tests here use isKindOf; the static_cast rests on
// that match.
const YcBandObj* asBandObject(const YcGraphObject& object) {
  return object.isA() == YcBandObj::classId ? static_cast<const YcBandObj*>(&object) : nullptr;
}

YcTableFormat* tableFormatOf(const YcBandObj* object) {
  return object ? dynamic_cast<YcTableFormat*>(object->getFormat()) : nullptr;
}

// Where an object lies along its band, as far as that decides whether a view shows it. A link runs
// on from the cross band that it names, so only its box tells.
std::optional<Span> crossSpanOf(const YcGraphObject& object, Axis crossAxis) {
  if (object.isKindOf(YcLinkSection::classId)) return std::nullopt;
  if (asBandObject(object)) return along(object.getBoundingBox(), crossAxis);
  if (object.isKindOf(YcGridAndLineBase::classId)) {
    return static_cast<const YcGridAndLineBase&>(object).getOuterLimits();
  }
  const YcBand* const cross = object.getRowOrColumn(crossAxis);
  // Without a cross band there is no span, and drawIfVisible then goes by the outlined box alone.
  return cross ? std::optional(cross->span()) : std::nullopt;
}

RectWd boxWithOutline(const YcGraphObject& object, const KlCanvas& canvas) {
  constexpr int widestInPixels = 4;
  const UpdateBox update = object.getUpdateBox();
  // Widths up to 4 are pixels and are divided by the canvas factor, wider ones are taken as they
  // are. At a factor of 0.1 a line of 2 becomes 20 and adds 10 on each side; a line of 5 adds 3.
  // The cap keeps a tiny factor from giving a value that the cast can't hold.
  const double width = update.lineWidth > widestInPixels
                           ? update.lineWidth
                           : std::min(update.lineWidth / canvas.getFactors().x, 1e9);
  const int64_t half = width > 0 ? (static_cast<int64_t>(width) + 1) / 2 : 0;
  const RectWd& box = update.box;
  return {limited(box.x1 - half), limited(box.y1 - half), limited(box.x2 + half),
          limited(box.y2 + half)};
}

}  // namespace

bool canLieInBands(const YcGraphObject& object) {
  const ClassId others[] = {YcPort::classId, YcFreeOC::classId, YcFreeAnnotation::classId,
                            YcDummyAreaObject::classId};
  return std::ranges::none_of(others, [&](ClassId other) { return object.isKindOf(other); });
}

bool isGuestIn(const YcBand& band, const YcGraphObject& object) {
  if (const YcBandObj* const bandObject = asBandObject(object)) return !bandObject->isInBand(band);
  return object.isKindOf(YcFrame::classId) ||
         (object.getDrawingPriority() != 0 && object.isKindOf(YcLinkSection::classId));
}

Hit hitOf(YcGraphObject& object, const RectWd& rect) {
  KlObject* const owner = object.identify(rect);
  return owner ? Hit{&object, owner} : Hit{};
}

void drawIfVisible(YcView& view, YcBand& band, YcGraphObject& object, const RectWd& painted,
                   Span visible) {
  if (isGuestIn(band, object)) return;
  const YcChart& chart = *band.getChart();
  if (chart.isOutputActive() && !chart.output().isToBeDrawn(object)) return;
  // From here each way out, an exception included, passes through endDraw; the returns above come
  // before beginDraw and need none.
  object.beginDraw();
  const OnExit finished([&] { object.endDraw(); });
  if (asBandObject(object)) static_cast<YcBandObj&>(object).fitFormatToBox(false);
  const std::optional<Span> cross = crossSpanOf(object, across(band.getOrientation()));
  if (cross && !overlaps(*cross, visible)) return;
  if (touches(boxWithOutline(object, view.getCanvas()), painted)) object.draw(view, band);
}

bool isTableRowIn(const YcBand& column, const YcGraphObject& object) {
  return !column.isRow() && tableFormatOf(asBandObject(object));
}

bool sizesColumnsFrom(const YcBand& column, const YcGraphObject& object) {
  const YcBandObj* const row = asBandObject(object);
  // isTableRowIn comes first because it proves that both the row and its format exist. The test
  // for a first band is what lets sizeColumnsBy dereference it.
  return isTableRowIn(column, object) && tableFormatOf(row)->sizesColumns &&
         row->getLastBand() == &column && row->getFirstBand();
}

void sizeColumnsBy(const YcGraphObject& tableRow) {
  const YcBandObj* const row = asBandObject(tableRow);
  const Ref<YcTableFormat> format = tableFormatOf(row);  // a new width can give the row another one
  format->optimizeColumnWidths(*row->getFirstBand());
}

void refitTableRows(YcBand& column, int32_t width) {
  const YcChart& chart = *column.getChart();
  if (!chart.isBarChart() || chart.isLayoutSuspended()) return;
  if (column.isHidden() || !column.isInRaster()) return;

  const YcRaster& raster = chart.getRaster();
  const int index = raster.getBandIndex(column);
  // The new extent is only tried on: the old one, copied here, comes back on every way out, so the
  // caller still finds the column as it was.
  const OnExit restore([&column, extent = column.extent()] { column.setExtent(extent); });
  for (const Ref<YcBox>& box : chart.objectsOf<YcBox>()) {
    const YcBandObj& row = box->bandObject();
    YcTableFormat* const format = tableFormatOf(&row);
    YcBand* const first = row.getFirstBand();
    if (!format || !row.getBand() || !row.getBand()->isRow()) continue;
    if (!first || first->isHidden()) continue;
    // Only rows whose range includes the column are fitted: for column 4, a row over columns 2 to
    // 5 is, one over 5 to 7 is not.
    if (raster.getBandIndex(*first) > index || raster.getBandIndex(*row.getLastBand()) < index) {
      continue;
    }
    // The width is without margins, the extent with them: 100 with margins of 5 and 5 gives 110.
    // It has to be set before the format measures the columns.
    column.setExtent(width + column.getMargin(Edge::start) + column.getMargin(Edge::end));
    format->adjustToBand(*first);
    box->followFormat();
  }
}

}  // namespace engine

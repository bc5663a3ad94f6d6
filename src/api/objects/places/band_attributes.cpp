/*
 * Reads and sets the attributes of the rows and columns of a raster. There are three tables, one
 * for rows, one for columns and one for addressed bands, and they share two hooks:
 * beforeBandAccess repaints the old look, then the row's function does its work, and
 * afterBandChange repaints the new look or lays out a changed axis. Which of this happens depends
 * on the effect bits of the attribute's row. The setters near the end hand sizes and margins to
 * the raster and write looks into the band, and can be called without going through a table.
 */
#include "api/objects/places/band_attributes.h"

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/row_overlaps.h"
#include "engine/core/bars/row_packing.h"
#include "engine/core/project/project.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/overlap.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "engine/scales/grids/band_grid.h"

namespace api {
namespace {

using Look = YcBand::Look;

// The band is repainted before and after.
constexpr uint32_t kBandLook = 1;
// Everything in the band moves.
constexpr uint32_t kBandAxis = 2;

// The area is marked before the change because the old look may cover a different area than the
// new one. The unnamed argument holds the row's needs, so the effect is taken from the row itself.
// Reading marks nothing.
int beforeBandAccess(Call& call, uint32_t) {
  auto& band = static_cast<YcBand&>(*call.object);
  if (call.sets && (call.row->effect & kBandLook)) band.invalidate();
  return Result::ok;
}

// Both bits are tested separately, so a row could carry both. A changed axis alters the width of
// the band and shifts what lies in it, hence the repaint of the whole chart instead of the band
// alone.
void afterBandChange(Call& call, uint32_t effect) {
  auto& band = static_cast<YcBand&>(*call.object);
  YcChart& chart = *band.getChart();
  if (effect & kBandLook) band.invalidate();
  if (effect & kBandAxis) {
    // The width is brought up to date before the chart is marked for painting.
    band.getRaster().updateBandWidth(&band);
    chart.advanceChangeStamp();
    chart.invalidateAll();
  }
}

// Width and extent of the same node band are separate answers: this one is read back where the
// size can be set, takenBandSize only where it is read.
int32_t askedBandSize(YcBand& band) { return band.getNodeBand()->getWidth(); }
int32_t takenBandSize(YcBand& band) { return band.getNodeBand()->extent(); }

// The start edge is the top of a row or the left of a column, the end edge the bottom or the
// right.
template <Edge edge>
void setBandMargin(YcBand& band, int32_t margin) {
  band.getRaster().setBandMargin(band, edge, margin);
}
template <Edge edge>
int32_t bandMargin(YcBand& band) {
  return band.getMargin(edge);
}
// Couples setter and getter of one edge and admits margins from 0 up. The word template is needed
// because the type before it depends on the template parameter.
template <Edge edge>
constexpr Attribute marginAt(const auto& name) {
  return value<setBandMargin<edge>, bandMargin<edge>>(name).template atLeast<0>();
}

// Asks the root band including its sub-bands, so a sub-band is not empty as long as anything lies
// elsewhere under the same root.
bool holdsNothing(YcBand& band) { return band.getRootBand()->isEmpty(Depth::withSubBands); }
void fillBandRect(YcBand& band, YcRect& rect) { rect.setRect(band.getSeparatorGeometry().rect); }

// For a band of kind other the answer is the value that is already in the call, not the number of
// that kind.
void answerBandKind(YcBand& band, Call& call) {
  const BandKind kind = kindOfBand(band);
  call.answer(kind == BandKind::other ? call.value : static_cast<int32_t>(kind));
}

// A break behind a column that must stay on one page with others goes behind the last of those.
YcBand& endOfPageGroup(YcBand& band) {
  // Rows have no such groups and stand for themselves.
  return band.isRow() ? band : band.getChart()->getPageGroupEnd(band);
}

// Sets only what the band itself has for this part; null is handed on as well.
template <BandPart part>
void setHilite(YcBand& band, YcHilite* hilite) {
  band.setOwnHilite(part, hilite);
}
template <BandPart part>
YcHilite* hiliteOf(YcBand& band) {
  return band.getOwnHilite(part);
}
// Marked as a look, so the band is repainted both before and after the hilite changes.
template <BandPart part>
constexpr Attribute ownHilite(const auto& name) {
  return value<setHilite<part>, hiliteOf<part>>(name).then(kBandLook);
}

// Index 0 is the first overlaid hilite, index 1 the next. Null comes back without an overlay and
// also when the index is past its last component, so with a single component index 1 gives null.
template <size_t index>
YcHilite* overlaidPart(YcBand& band) {
  const YcHilite* const overlay = band.getOwnHilite(BandPart::overlay);
  if (!overlay) return nullptr;
  const auto parts = overlay->getComponents();
  return index < parts.size() ? parts[index] : nullptr;
}

// Rows of bars.

YcBarChart& barChartOf(YcBand& row, int otherKind) {
  // The caller chooses the error: packing reports notABarChart, the overlap layer and the band
  // grid report wrongClass.
  return objectAs<YcBarChart>(*row.getChart(), otherKind);
}

// Packing runs each time it is asked for, unpacking only if the row is packed. Pack, pack, unpack,
// unpack thus optimizes twice and restores once.
void packRow(YcGraphObjBand& row, RowPacking packing) {
  YcBarChart& chart = barChartOf(row, Result::notABarChart);
  if (packing != RowPacking::unpack) {
    const bool changed = optimizeRowBand(chart, row, packing == RowPacking::packAndCompare);
    // Remembers whether packing moved anything; both states count as packed for a later unpack.
    row.optimizationState = changed ? PackingState::packedAndChanged : PackingState::packed;
  } else if (row.optimizationState != PackingState::unpacked) {
    unoptimizeRowBand(chart, row);
    row.optimizationState = PackingState::unpacked;
  }
}

// The row is looked at within a column, which the call brings along as its context. Without one
// the result is noBand.
YcGraphObjBand& rowInTimeColumn(YcBand& row, Call& call) {
  if (!call.context) refuse(Result::noBand);
  // Called only for its refusal: the column must have times, but is not used further.
  objectAs<YcTimeBand>(*call.context, kColumnWithoutTimes);
  return objectAs<YcGraphObjBand>(row, Result::unsuitableBand);
}

// rowInTimeColumn comes first, so a missing or wrong column is reported before a wrong chart.
bool hasOverlappingBars(YcBand& row, Call& call) {
  YcGraphObjBand& bars = rowInTimeColumn(row, call);
  return hasOverlappingObjects(barChartOf(row, Result::notABarChart), bars);
}

// The layer may be null, but a symbol layer or one that refuseForeign turns down never reaches the
// chart.
void setOverlapLayer(YcGraphObjBand& row, YcLayerDef* layer) {
  YcBarChart& chart = barChartOf(row, Result::wrongClass);
  if (layer && layer->isSymbol()) refuse(Result::wrongClass);
  refuseForeign(chart, layer);
  chart.updateOverlapBar(row, layer);
}

// Null if the row has no overlap bar or the bar found is of another class.
YcLayerDef* overlapLayerOf(YcGraphObjBand& row) {
  const auto* const bar =
      dynamic_cast<YcOverlapBar*>(barChartOf(row, Result::wrongClass).getOverlapBar(row));
  return bar ? bar->getLayerDef() : nullptr;
}

// The row is measured again after the grid is set, because the measuring has to see the new grid.
void setGridOfRow(YcGraphObjBand& row, YcBandGrid* grid) {
  row.setBandGrid(grid);
  row.getRaster().remeasureBand(&row);
}

// The chart is not used; the call is there to refuse rows outside bar charts.
YcBandGrid* gridOfRow(YcGraphObjBand& row) {
  barChartOf(row, Result::wrongClass);
  return row.getOwnBandGrid();
}

// Bands of other classes are passed over without an error, and isStriped answers false for them.
// An unchanged value causes no repaint.
void setStriped(YcBand& band, bool striped) {
  auto* const row = dynamic_cast<YcBarSuperRowBand*>(&band);
  if (!row || row->isStriped() == striped) return;
  row->setStriped(striped);
  row->getChart()->invalidateAll();
}

bool isStriped(YcBand& band) {
  const auto* const row = dynamic_cast<YcBarSuperRowBand*>(&band);
  return row && row->isStriped();
}

// Axes.

template <auto set>
void setBandTime(YcTimeBand& band, Call& call) {
  // A time of 0 means that the call brought none, so the setter is not called and the band keeps
  // its time.
  if (const Seconds time = timeOrZero(call)) (band.*set)(time);
}

// A wrong class of band gives wrongClass on setting, while the getters below have more telling
// results for it. That is why axis attributes have one row for setting and another for reading.
template <auto function>
constexpr Attribute setsAxis(const auto& name) {
  return sets<function>(name).otherClassIs(Result::wrongClass).then(kBandAxis);
}
// Asking a band without a time scale for times gives kColumnWithoutTimes.
template <auto function>
constexpr Attribute getsOfTimeBand(const auto& name) {
  return gets<function>(name).otherClassIs(kColumnWithoutTimes);
}
template <auto function>
constexpr Attribute getsOfNumericBand(const auto& name) {
  return gets<function>(name).otherClassIs(Result::notANumericBand);
}

// Minimum, maximum and numeric axis appear twice, once to set and once to read. The grid row
// measures its band in setGridOfRow and still has kBandAxis, which makes the whole chart repaint.
constexpr AttributeRows kRowRows = attributes({
    value<kRowHeight.set, askedBandSize>(kRowHeight.attribute).atLeast<0>(),
    gets<takenBandSize>(BandAttr::rowExtent),
    gets<fillBandRect>(BandAttr::rowRect),
    marginAt<Edge::start>(BandAttr::topMargin),
    marginAt<Edge::end>(BandAttr::bottomMargin),
    sets<kRowMargins.set>(kRowMargins.attribute).atLeast<0>(),
    gets<answerBandKind>(BandAttr::rowKind),
    gets<holdsNothing>(BandAttr::rowIsEmpty),
    value<kDeleteEmptiedRow.set, &YcBand::goesWhenEmptied>(kDeleteEmptiedRow.attribute),
    sets<kSeparatorsInTimeArea.set>(kSeparatorsInTimeArea.attribute).then(kBandLook),
    gets(BandAttr::separatorsInTimeArea, [](YcBand& row) { return row.look.separatorsInTimeArea; }),
    value<setStriped, isStriped>(BandAttr::striped),

    sets<packRow>(BandAttr::packRow)
        .oneOf<RowPacking::pack, RowPacking::packAndCompare, RowPacking::unpack>()
        .otherClassIs(Result::unsuitableBand),
    gets(BandAttr::packingState,
         [](YcBand& row, Call& call) { return rowInTimeColumn(row, call).optimizationState; }),
    gets<hasOverlappingBars>(BandAttr::hasOverlappingBars),
    value<setOverlapLayer, overlapLayerOf>(BandAttr::overlapLayer).otherClassIs(Result::wrongClass),
    value<setGridOfRow, gridOfRow>(BandAttr::bandGrid)
        .otherClassIs(Result::wrongClass)
        .then(kBandAxis),

    setsAxis<&YcNumericBand::setMinValue>(BandAttr::minValue),
    setsAxis<&YcNumericBand::setMaxValue>(BandAttr::maxValue),
    setsAxis<&YcNumericBand::setNumericAxis>(BandAttr::numericAxis),
    getsOfNumericBand<&YcNumericBand::getMinValue>(BandAttr::minValue),
    getsOfNumericBand<&YcNumericBand::getMaxValue>(BandAttr::maxValue),
    getsOfNumericBand<&YcNumericBand::getNumericAxis>(BandAttr::numericAxis),
});

// Start and end time share the result noStartTime if the band has none. Size and margins lack an
// effect here, as the raster carries out the change itself.
constexpr AttributeRows kColumnRows = attributes({
    value<setBandSize, askedBandSize>(BandAttr::columnWidth).atLeast<0>(),
    gets<takenBandSize>(BandAttr::columnExtent),
    gets<fillBandRect>(BandAttr::columnRect),
    marginAt<Edge::start>(BandAttr::leftMargin),
    marginAt<Edge::end>(BandAttr::rightMargin),
    sets<setBandMargins>(BandAttr::columnMargins).atLeast<0>(),
    gets<answerBandKind>(BandAttr::columnKind),
    gets<holdsNothing>(BandAttr::columnIsEmpty),
    value<letGoWhenEmptied, &YcBand::goesWhenEmptied>(BandAttr::deleteEmptiedColumn),

    setsAxis<setBandTime<&YcTimeBand::setStartTime>>(BandAttr::startTime),
    setsAxis<setBandTime<&YcTimeBand::setEndTime>>(BandAttr::endTime),
    setsAxis<&YcTimeBand::setTimeAxis>(BandAttr::timeAxis),
    getsOfTimeBand<&YcTimeBand::getStartTime>(BandAttr::startTime).noneIs(Result::noStartTime),
    getsOfTimeBand<&YcTimeBand::getEndTime>(BandAttr::endTime).noneIs(Result::noStartTime),
    getsOfTimeBand<&YcTimeBand::getTimeAxis>(BandAttr::timeAxis),
});

// Separators can be read in two ways: the plain attribute raises values below none to none, the
// own one gives the stored value. The page break is read from the end of the page group, which is
// where setPageBreak stores it.
constexpr AttributeRows kAddressedRows = attributes({
    sets<setBandSize>(BandAttr::minimumSize).atLeast<0>(),
    value<kMarkType.set, &YcBand::getMarkType>(kMarkType.attribute)
        .oneOf<MarkType::frame, MarkType::inverted, MarkType::handles, MarkType::none,
               MarkType::color, MarkType::handlesInside, MarkType::darkened, MarkType::brightened,
               MarkType::frameInside, MarkType::markedRow, MarkType::markedColumn,
               MarkType::counted>()
        .then(kBandLook),
    gets<&YcBand::getMarkType>(BandAttr::ownMarkType),
    sets<kSeparators.set>(kSeparators.attribute)
        .in<SeparatorKind::byChart, SeparatorKind::both, SeparatorKind::atStart,
            SeparatorKind::atEnd>()
        .then(kBandLook),
    gets(BandAttr::separators,
         [](YcBand& band) { return std::max(band.look.separators, SeparatorKind::none); }),
    member<&YcBand::look, &Look::separators>(BandAttr::ownSeparators),
    sets<kPageBreak.set>(kPageBreak.attribute),
    gets(BandAttr::pageBreak, [](YcBand& band) { return endOfPageGroup(band).look.pageBreak; }),

    value<&YcBand::setBackgroundColor, &YcBand::getBackgroundColor>(BandAttr::backgroundColor)
        .then(kBandLook),
    ownHilite<BandPart::whole>(BandAttr::hilite),
    ownHilite<BandPart::startSeparator>(BandAttr::startSeparatorHilite),
    ownHilite<BandPart::endSeparator>(BandAttr::endSeparatorHilite),
    sets<setHilite<BandPart::overlay>>(BandAttr::overlaidHilite).then(kBandLook),
    sets<&YcBand::addOverlaidHilite>(BandAttr::addOverlaidHilite).then(kBandLook),
    sets<&YcBand::removeOverlaidHilite>(BandAttr::removeOverlaidHilite).then(kBandLook),
    gets<overlaidPart<0>>(BandAttr::firstOverlaidHilite),
    gets<overlaidPart<1>>(BandAttr::nextOverlaidHilite),
});

// There is no base table, so each of the three tables answers only for its own rows.
constexpr Attributes bandTable(Attributes::Rows rows) {
  return {.rows = rows, .base = nullptr, .before = beforeBandAccess, .after = afterBandChange};
}

}  // namespace

void setBandSize(YcBand& band, int32_t size) { band.getRaster().setBandSize(band, size); }

// No edge is named, so the one value is not tied to the start or the end.
void setBandMargins(YcBand& band, int32_t margin) {
  band.getRaster().setBandMargin(band, std::nullopt, margin);
}

// The two cases are different operations, not two values of a flag: true takes a user off the
// band, false tells it to stay.
void letGoWhenEmptied(YcBand& band, bool goes) {
  goes ? band.removeUser() : band.keepWhenEmptied();
}

// Only 1 switches on; every other number switches off.
void separateInTimeArea(YcBand& row, int on) { row.look.separatorsInTimeArea = on == 1; }

// Stores the kind without repainting; a caller from outside the tables has to see to that.
void setSeparators(YcBand& band, SeparatorKind kind) { band.look.separators = kind; }

void markBand(YcBand& band, MarkType type) { band.setMarkType(type); }

// The break belongs behind the last column of a page group. If the group of the third column ends
// with the fifth, the break goes to the fifth, and the other columns from getBandsBetween lose
// theirs. For a row the last band is the row itself.
void setPageBreak(YcBand& band, PageBreak pageBreak) {
  const auto change = [](YcBand& member, PageBreak to) {
    // exchange returns the old value, so a band is repainted only if its break really changes. The
    // table row has no look effect and relies on this.
    if (std::exchange(member.look.pageBreak, to) != to) member.invalidate();
  };
  YcBand& last = endOfPageGroup(band);
  if (&last != &band) {
    for (YcBand* const member : band.getRaster().getBandsBetween(band, last)) {
      // The last column is left out so that it is not cleared first and repainted for nothing when
      // its break stays the same.
      if (member != &last) change(*member, PageBreak::none);
    }
  }
  change(last, pageBreak);
}

constexpr Attributes kRowAttributes = bandTable(kRowRows);
constexpr Attributes kColumnAttributes = bandTable(kColumnRows);
// Mark types, hilites and page breaks have rows in this table only.
constexpr Attributes kAddressedBandAttributes = bandTable(kAddressedRows);

}  // namespace api

/*
 * Prepares a bar chart for output on pages: it picks the table columns and the stretch of time,
 * fits the time scale to the pages, packs rows anew for the zoom, and shows page after page.
 * chooseContents fills `scale_`, which the fitting, counting and paging go by, and
 * restoreAfterOutput undoes the changes and clears it. Each fitting starts again from the widths
 * before the output, so trials do not add up. Positions and routes are recorded before the first
 * page is laid out, because later pages show only parts of the scale.
 */
#include "engine/core/output/bar_output.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/row_packing.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/output/pagination.h"
#include "engine/layers/compound.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/links/port.h"
#include "engine/links/port_connector.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/error.h"
#include "foundation/core/guards.h"
#include "foundation/core/rounding.h"

namespace engine {

BarOutput::BarOutput(YcBarChart& chart) : ChartOutput(chart), bars_(chart), table_(chart) {}
BarOutput::~BarOutput() = default;

std::unique_ptr<ChartOutput> YcBarChart::makeOutput() { return std::make_unique<BarOutput>(*this); }

void BarOutput::setOwnPrintsDiagram(bool prints) {
  // Setting the value that is already there leaves a running output alone.
  if (std::exchange(ownPrintsDiagram_, prints) != prints) endOutput();
}

void BarOutput::setOwnTableColumns(int32_t count) {
  if (std::exchange(ownTableColumns_, count) != count) endOutput();
}

Seconds BarOutput::getPrintStartTime() const {
  const YcTimeBand* const band = bars_.findTimeBand();
  return band ? band->getStartTime() : 0;
}

Seconds BarOutput::getPrintEndTime() const {
  const YcTimeBand* const band = bars_.findTimeBand();
  return band ? band->getEndTime() : 0;
}

// What is left out

void BarOutput::adaptSettings(PageSettings& settings) {
  if (usesPageSettings()) return;
  settings.printsDiagram = ownPrintsDiagram_;
  settings.tableColumns = ownTableColumns_;
}

void BarOutput::adjustForOutput() {
  chooseContents();
  // The sizes of pictures and pages are those with all links in place. A scale that is fitted to
  // pages moves all of them later.
  if (!wantsFittedScale()) routeWaitingLinks(bars_);
}

// The order counts. The axis gets its ends before `wholeWidth` is taken, and chooseTimes narrows
// the band to the printed part before `printedWidth` is. The table columns are chosen even when
// the time band is not complete; `scale_.band` then stays null, and the other methods take that as
// having no scale. With no time to show, the band is hidden until restoreAfterOutput.
void BarOutput::chooseContents() {
  YcTimeBand* const band = bars_.findTimeBand();
  if (!band) return;
  chooseTableColumns();
  if (!band->isComplete()) return;
  scale_.band = band;
  fitAxisToScale();
  scale_.wholeWidth = band->extent();
  chooseTimes();
  scale_.printedWidth = band->extent();
  if (scale_.isShown) return;
  band->setHiddenFlag(true);
  bars_.getRaster().updateBandWidth(band);
}

void BarOutput::chooseTableColumns() {
  const int32_t wanted = settings().tableColumns;
  if (wanted != 0 && settings().adoptsTableWidth) {
    // Without a width on screen nothing is cut.
    if (const std::optional<int32_t> width = tableWidthOnScreen(bars_)) table_.cutAt(*width);
  } else if (wanted < 0) {
    table_.showOnly(parseColumnList(settings().tableColumnList, table_.count()));
  } else {
    // The first `wanted` columns are shown: 2 of 5 gives two true and three false. A number beyond
    // the count shows all, and 0 shows none.
    std::vector<bool> shown(std::min(wanted, table_.count()), true);
    shown.resize(table_.count());
    table_.showOnly(shown);
  }
}

// The axis may have the ends of an earlier plan, or those of the day on which the chart was made.
// Places are rounded by their distance from its start, and stretched to the pages a countdown of
// seconds would have no room on an axis of a year.
void BarOutput::fitAxisToScale() {
  KlTimeAxis& axis = *scale_.band->getTimeAxis();
  const Seconds start = scale_.band->getStartTime(), end = scale_.band->getEndTime();
  const foundation::KlTimeSection* const first = axis.getSection(start);
  const foundation::KlTimeSection* const last = axis.getSection(end);
  const foundation::KlOrdCltn& sections = axis.getSections();
  // Saved before either end moves, for restoreAfterOutput to put back.
  scale_.axis = {axis.getStartTime(), axis.getEndTime()};
  // An end moves only inside the outermost section, so no section drops out of the axis, and only
  // when that section is not folded. Otherwise the axis keeps the end it has.
  if (last && sections.at(sections.size() - 1) == last && !last->isFolded()) axis.setEndTime(end);
  if (first && sections.at(0) == first && !first->isFolded()) axis.setStartTime(start);
  scale_.band->updateWidthWithTracks();
}

void BarOutput::chooseTimes() {
  // The wish is cut to what the band holds, and an end time of 0 leaves the end open. On a band
  // from 100 to 500, a wish for 50 to 300 prints 100 to 300.
  scale_.start = std::max(settings().startTime, scale_.band->getStartTime());
  scale_.end = scale_.band->getEndTime();
  if (settings().endTime != 0) scale_.end = std::min(scale_.end, settings().endTime);
  scale_.isShown = settings().printsDiagram && scale_.start < scale_.end;
  if (scale_.isShown) measurePrintedPart();
}

void BarOutput::measurePrintedPart() {
  // Where the axis lays periods on top of each other, all of them.
  const KlTimeAxis& axis = *scale_.band->getTimeAxis();
  const auto xOf = [&](Seconds time, Seconds (KlTimeAxis::*folded)(Seconds) const) {
    return scale_.band->timeToWorld(axis.isFoldedAt(time) ? (axis.*folded)(time) : time).x;
  };
  const Span whole = scale_.band->getWholeSpan();
  // Counted from the start of the whole band, as showPart takes it: x 1200 to 1500 on a band that
  // starts at 1000 becomes 200 to 500.
  scale_.printed = {xOf(scale_.start, &KlTimeAxis::getStartOfRange) - whole.from,
                    xOf(scale_.end, &KlTimeAxis::getEndOfRange) - whole.from};
  showPrintedPart();
}

void BarOutput::showPrintedPart() {
  const bool isWhole = scale_.printed.length() == scale_.band->getWholeSpan().length();
  scale_.band->showPart(isWhole ? std::nullopt : std::optional(scale_.printed));
}

void BarOutput::restoreAfterOutput() {
  savedPositions_.clear();
  savedRoutes_.reset();
  if (scale_.band) {
    scale_.band->setHiddenFlag(false);
    scale_.band->showPart({});
    if (scale_.band->isInRaster()) {
      try {
        restoreTimeScale(YcTimeBand::ExactPlaces::forget);
        // An end of 0 counts as an axis whose ends were not saved.
        if (KlTimeAxis* const axis = scale_.band->getTimeAxis(); axis && scale_.axis.end != 0) {
          axis->setStartTime(scale_.axis.start);
          axis->setEndTime(scale_.axis.end);
          scale_.band->updateWidthWithTracks();
        }
      } catch (const foundation::KlError&) {
        // A caller has ended the axis before one of its sections. The output must end all the same.
      }
    }
  }
  table_.restore();
  // Comes after the time scale is back, because rows are packed for the scale they stand on. A
  // zoom of 0 means that no rows were packed for this output.
  if (packedAtZoom_ != 0) repackRows();
  packedAtZoom_ = 0;
  // Saved section widths are the sign that the scale was adjusted and links have to follow it. So
  // `scale_` may be cleared only after this.
  if (!scale_.sectionWidths.empty()) repositionChartNodes(bars_, {.kind = RoutingKind::bands});
  scale_ = {};
}

// The time scale

bool BarOutput::wantsFittedScale() const {
  return scale_.band && !scale_.band->isHidden() &&
         (settings().fitsTimeScale || settings().alwaysFitsTimeScale());
}

// Else the scale only fills the pages that the zoom has given.
bool BarOutput::hasFittedScale() const {
  return wantsFittedScale() && settings().scaling != Scaling::zoom;
}

// The least that is left for the diagram: beside a table on every page, a fifth of that, but as
// much as the table itself while a zoom is searched.
int32_t BarOutput::getTimeScaleTargetWidth() const {
  constexpr int32_t narrowest = 10;
  // A table 900 wide gives 300 where pages do not cut at bands, 900 under fitToPages and 180
  // otherwise. The printed width is the upper limit, even when it is below `narrowest`.
  const int32_t share = !cutsAtBands() ? 3 : settings().scaling == Scaling::fitToPages ? 1 : 5;
  return std::min(scale_.printedWidth, std::max(tableWidth_ / share, narrowest));
}

// What so many pages leave for the diagram.
int32_t BarOutput::widthOfPages(int32_t pages) const {
  // With an inner page width of 1000 and strips of 200 and 100, three pages leave 3000 - 300 - 1 =
  // 2699. Where pages cut at bands the strips take nothing off, which leaves 2999.
  const int64_t edges = cutsAtBands() ? 0 : int64_t{strips_.left} + strips_.right;
  return limited(int64_t{getInnerPageSize().width} * pages - edges - 1);
}

// As it was before the output, if it has been adjusted.
void BarOutput::restoreTimeScale(YcTimeBand::ExactPlaces places) {
  // Without saved widths the scale has not been adjusted, and nothing is touched.
  if (scale_.sectionWidths.empty()) return;
  scale_.band->rescaleToWidth(scale_.wholeWidth, places);
  if (KlTimeAxis* const axis = scale_.band->getTimeAxis()) {
    axis->setSectionWidths(scale_.sectionWidths);  // without its rounding
  }
  scale_.band->updateWidthWithTracks();
}

// The printed part gets that width, whichever it had for a trial before.
bool BarOutput::adjustTimeScale(int32_t width) {
  // The whole band must be showing, since the widths saved and scaled here are those of the whole.
  // Going back first makes the widths read next the original ones again, also on a second trial.
  scale_.band->showPart({});
  restoreTimeScale(YcTimeBand::ExactPlaces::keep);
  scale_.sectionWidths = scale_.band->getTimeAxis()->getSectionWidths();
  // The whole band grows or shrinks in proportion: with 2500 printed out of 10000, a wish for 1000
  // scales the whole to 4000.
  const int64_t whole = int64_t{width} * scale_.wholeWidth /
                        std::max(scale_.printedWidth, 1);  // of a time without any width
  const bool scaled = width > 0 && scale_.band->rescaleToWidth(limited(whole));
  // Measured even when the scaling failed, as showPart was cleared above and the places may have
  // moved.
  measurePrintedPart();
  return scaled || setOutputError(OutputStatus::timeScaleOverflow,
                                  "TimeScale overflow while using AdjustTimeScale!");
}

void BarOutput::measureEdges() {
  // The base goes first, because the widths and heights below are added to the strips it leaves.
  ChartOutput::measureEdges();
  const YcRaster& raster = bars_.getRaster();
  int32_t* side = &strips_.left;
  tableWidth_ = 0;
  for (const YcBand* const column : raster.bands(Axis::column)) {
    // Columns before the time band count to the left strip, those after it to the right one. The
    // table width is the sum of both sides.
    if (column->is(BandType::time)) side = &strips_.right;
    if (column->is(BandType::time | BandType::fixed | BandType::adjust)) continue;
    *side += column->extent();
    tableWidth_ += column->extent();
  }
  if (!cutsAtBands()) return;
  side = &strips_.top;
  for (const YcBand* const row : raster.bands(Axis::row)) {
    if (!row->is(BandType::content)) continue;
    // Of the content rows only those with a scale count. The first content row alone can add to
    // the top; whatever follows it belongs to the bottom.
    if (holdsScale(*row)) *side += row->extent();
    side = &strips_.bottom;
  }
}

void BarOutput::beforeZoomToFit() {
  // The zoom is searched with the diagram at its least width. calcOutputPages stretches it to the
  // pages afterwards.
  if (hasFittedScale()) adjustTimeScale(getTimeScaleTargetWidth());
}

bool BarOutput::calcOutputPages() {
  if (settings().endTime != 0 && settings().startTime > settings().endTime) {
    return setOutputError(OutputStatus::timesReversed,
                          "The printed part of the time scale ends before it starts.");
  }
  // Equal start and end times are not refused as lying outside the project. A wish for 600 to 900
  // on a scale that ends at 500 is, since it leaves a start of 600 and an end of 500.
  const bool wantsDiagram = settings().printsDiagram && settings().startTime != settings().endTime;
  if (scale_.band && wantsDiagram && scale_.start >= scale_.end) {
    return setOutputError(OutputStatus::timesOutside,
                          "The printed part of the time scale holds nothing of the project.");
  }
  if (!ChartOutput::calcOutputPages()) return false;
  if (wantsFittedScale()) {
    if (hasFittedScale()) pages_.column = std::max(settings().maxPages.column, 1);
    // The scale is stretched to this number of pages. Packing rows or laying links can count the
    // pages again, so the number is kept here and put back at the end.
    const int32_t across = pages_.column;
    // Under fitToPages the packing is left to refreshAfterZoom, during the search for a zoom.
    const bool repacks = settings().repacksRows && settings().scaling != Scaling::fitToPages;
    const bool stretched = repacks ? reoptimizeRowBands(across) && countPages()
                                   : adjustTimeScale(widthOfPages(across));
    if (!stretched || !relayLinks()) return false;
    pages_.column = across;
  }
  // Only now do the columns have their final widths.
  if (cutsAtBands()) pagination().measure(Axis::column);
  return true;
}

// Links on lines of their own pass the names where these stand at the scale on paper. The rows that
// hold such lines can get other heights.
bool BarOutput::relayLinks() {
  repositionChartNodes(bars_, {.kind = RoutingKind::bands});
  routeWaitingLinks(bars_);
  // Without links of this kind the rows keep their heights, and the page count still holds.
  if (bars_.routingQueue().counts->ofKind(RoutingKind::bands) == 0) return true;
  if (cutsAtBands()) pagination().measure(Axis::row);
  return countPages();
}

// Packing rows for the scale on paper

bool BarOutput::repackRows() {
  bool any = false;
  const BandList& rows = bars_.getRaster().bands(Axis::row);
  for (int index = 0; index < rows.size(); ++index) {
    auto* const row = dynamic_cast<YcGraphObjBand*>(rows.at(index));
    if (!row || !row->is(BandType::content) || row->isHidden() ||
        row->optimizationState == PackingState::unpacked) {
      continue;
    }
    // The old packing is undone first, so that the new one does not build on places from another
    // scale.
    unoptimizeRowBand(bars_, *row);
    optimizeRowBand(bars_, *row);
    any = true;
  }
  return any;
}

bool BarOutput::reoptimizeRowBands(int32_t pagesAcross) {
  // The bars need their places on the new scale before rows can be packed by them.
  if (!adjustTimeScale(widthOfPages(pagesAcross))) return false;
  // Tells refreshAfterZoom how far the zoom has moved since, and restoreAfterOutput that rows must
  // be packed back.
  packedAtZoom_ = getCanvas()->getZoom();
  if (!repackRows()) {
    // With no packed rows in the chart, further zooms in the search need no repacking.
    repacksInSearch_ = false;
  } else if (cutsAtBands()) {
    pagination().measure(Axis::row);
  }
  return true;
}

// Labels take more of the time at a smaller zoom, but small steps are not worth a new packing.
bool BarOutput::refreshAfterZoom() {
  // Rows packed at zoom 1 stay as they are at 0.9, a ratio of 1.11, and are packed anew at 0.7, a
  // ratio of 1.43. Before any packing the ratio is 0, so the first call in a search packs.
  const double ratio = packedAtZoom_ / getCanvas()->getZoom();
  if (!repacksInSearch_ || (ratio >= 0.8 && ratio <= 1.25)) return true;
  const bool packed = reoptimizeRowBands(settings().maxPages.column);
  // Packing has stretched the scale to the full pages. The search goes on with the least width.
  beforeZoomToFit();
  return packed;
}

std::optional<double> BarOutput::afterZoomToFit(std::optional<double> zoom) {
  if (!zoom || !wantsFittedScale() || !settings().repacksRows) return zoom;
  // Lets refreshAfterZoom repack while zooms are tried, and only then.
  const Restore searching(repacksInSearch_, true);
  const int32_t first = truncToInt32(std::ceil(*zoom * kZoomSteps));
  // Repacked rows can need another zoom, so the search is repeated around the one found. If that
  // is 50 steps, it looks between 40 and 60, and if nothing fits there, between 1 and 41.
  const int32_t least = std::max(first * 8 / 10, 1);
  zoom = findZoomForPages(least, std::min(first * 12 / 10, 10 * kZoomSteps));
  if (!zoom) zoom = findZoomForPages(1, least + 1);
  if (zoom && repacksInSearch_) {
    // The last zoom tried need not be the one chosen, so the rows are brought in line with the
    // result.
    setOutputZoom(*zoom);
    refreshAfterZoom();
  }
  return zoom;
}

// What must fit on a page

bool BarOutput::checkPageSpace() {
  if (!ChartOutput::checkPageSpace()) return false;
  const int32_t page = getInnerPageSize().width;
  const int32_t diagram = getTimeScaleTargetWidth();
  // Where pages cut at bands, even the least width of a fitted diagram must go on a single page.
  if (cutsAtBands() && wantsFittedScale() && diagram > page) {
    return setOutputError(OutputStatus::tableTooWide,
                          misfitText("Table too wide while using AdjustTimeScale! Page width: ",
                                     page, "width for table", diagram));
  }
  if (cutsAtBands()) return checkRowsFit();

  // Here table and diagram run on across the pages, so their sum counts. Strips of 800 and 100 and
  // a diagram of 300 need 1200, too much for one page of 1000 but not for two. It is an error only
  // when the scale always has to fit.
  const int64_t needed = int64_t{strips_.left} + (scale_.isShown ? diagram : 0) + strips_.right;
  const int64_t allowed = int64_t{settings().maxPages.column} * page;
  return !settings().alwaysFitsTimeScale() || needed <= allowed ||
         setOutputError(
             OutputStatus::tooFewPagesAcross,
             KlString("Column page count too low! Page count: " + std::to_string(needed) +
                      ", maximum allowed: " + std::to_string(allowed)));
}

bool BarOutput::checkRowsFit() {
  const int32_t page = getInnerPageSize().height;
  for (YcBand* const row : bars_.getRaster().bands(Axis::row)) {
    if (row->extent() <= page) continue;
    // A numeric band that is higher than the page is refused outright, while a content row may
    // still pass by its sub-rows.
    if (row->is(BandType::numeric)) {
      return setOutputError(OutputStatus::numericBandTooHigh,
                            misfitText("Numeric Band too high! Page height: ", page,
                                       "height for band", row->extent()));
    }
    if (!row->is(BandType::content) || row->subBands().empty()) continue;
    int32_t needed = bars_.getRowBandHeight(*row);
    const int32_t margins = row->getMargin(Edge::start) + row->getMargin(Edge::end);
    for (const Ref<YcBand>& subRow : row->subBands()) {
      // Stops at the first height that does not fit, so that the message names it. With a page of
      // 1000 and margins of 20 in all, a sub-row of 600 passes and one of 1100 is reported as
      // 1120.
      if (needed <= page) needed = subRow->extent() + margins;
    }
    if (needed > page) {
      return setOutputError(
          OutputStatus::rowTooHigh,
          misfitText("Row band too high! Page height: ", page, "height for band", needed));
    }
  }
  return true;
}

// Pages across

int32_t BarOutput::countColumnPages(bool honoursBreaks) {
  if (!scale_.band) return ChartOutput::countColumnPages(honoursBreaks);
  if (hasFittedScale()) return settings().maxPages.column;
  const int64_t page = getInnerPageSize().width;
  // Rounded up: a printed part 2500 wide takes three pages of 1000.
  return limited((scale_.printed.length() + page - 1) / page);
}

std::optional<PageStretch> BarOutput::showColumnPage(int32_t column) {
  if (!scale_.band) return ChartOutput::showColumnPage(column);
  // An empty stretch at the place of the band, so a page without a diagram still has its position.
  if (!scale_.isShown) return PageStretch{{scale_.band->from(), scale_.band->from()}};
  const int64_t page = getInnerPageSize().width;
  // Columns count from 1. With pages of 1000 and a printed part from 200 to 2700, column 3 has
  // offset 2000 and shows 2200 to 2700. A column past the end shows nothing, as its start is held
  // at 2700.
  const int32_t offset = limited((column - 1) * page);
  const int32_t start =
      limited(std::min(int64_t{scale_.printed.from} + offset, int64_t{scale_.printed.to}));
  scale_.band->showPart(Span{start, limited(std::min(start + page, int64_t{scale_.printed.to}))});
  return PageStretch{scale_.band->span(), offset};
}

std::vector<int32_t> BarOutput::getPageEdges(Axis axis) const {
  if (axis == Axis::row || !scale_.band) return ChartOutput::getPageEdges(axis);
  std::vector<int32_t> edges;
  // A band from 0 to 2500 on pages of 1000 gives 0, 1000, 2000 and, added below, 2500. Counting in
  // 64 bits keeps the last step from overflowing.
  for (int64_t edge = scale_.band->from(); edge < scale_.band->to();
       edge += getInnerPageSize().width) {
    edges.push_back(static_cast<int32_t>(edge));
  }
  edges.push_back(scale_.band->to());
  return edges;
}

// Links and attached containers lead to bars of other pages, which have no place on this one.
void BarOutput::recordPositions() {
  if (!scale_.band) return;
  // Positions have to be taken with the whole printed part in view, not with a single page of it.
  if (scale_.isShown) showPrintedPart();
  std::vector<SavedPoint> points;
  for (const Ref<YcFreeRectOC>& container : bars_.objectsOf<YcFreeRectOC>()) {
    if (container->getReferenceObject() && !container->isHidden()) {
      points.push_back({container, container->getReferencePoint()});
    }
  }
  for (const Ref<YcGraphObject>& object : scale_.band->getObjects()) {
    const auto* const bar = dynamic_cast<const YcCompoundObj*>(object.get());
    if (!bar || !bar->getBarNode()) continue;
    for (const Ref<YcPort>& port : bar->getBarNode()->getPorts()) {
      points.push_back({port, port->getRefPoint()});
    }
  }
  for (const SavedPoint& saved : points) savedPositions_.emplace(saved.object.get(), saved);
}

std::optional<PointWd> BarOutput::getSavedPosition(const KlObject& object) const {
  const auto found = savedPositions_.find(&object);
  if (found == savedPositions_.end()) return {};
  const PointWd point = found->second.point;
  // Shifting this marker by the page offset would turn it into an ordinary point.
  if (point == kNowhere) return point;
  // A point saved at (900, 300) is given as (200, 300) on a page with offset (700, 0).
  return PointWd{point.x - getPageOffset().x, point.y - getPageOffset().y};
}

// A link keeps its way through the whole chart on each page that it passes, and in each stripe.
void BarOutput::recordRoutes() {
  // Set even when the chart has no links, so that layOutPage does not record again on the next
  // page.
  savedRoutes_.emplace();
  for (const Ref<YcGraphObject>& object : bars_.drawList().all()) {
    auto* const link = dynamic_cast<YcPortConnector*>(object.get());
    if (link) savedRoutes_->emplace(link, SavedRoute{link, link->getRoute()});
  }
}

// Records them before the first page hides the others. Who only counts pages never gets here.
void BarOutput::layOutPage() {
  // Positions go first, since recordRoutes sets `savedRoutes_`, which both conditions take as the
  // sign that recording is done.
  if (!savedRoutes_ && cutsAtBands()) recordPositions();
  if (!savedRoutes_ && (cutsAtBands() || hasStripes())) recordRoutes();
  ChartOutput::layOutPage();
}

std::optional<Route> BarOutput::getSavedRoute(const YcPortConnector& link) const {
  if (!savedRoutes_) return {};
  const auto found = savedRoutes_->find(&link);
  if (found == savedRoutes_->end()) return {};
  return found->second.route.movedBy({-getPageOffset().x, -getPageOffset().y});
}

std::optional<RectWd> BarOutput::getPageClip() const {
  // The band's extent is that of the part it shows, so a difference from the whole span means that
  // only a part is printed. The clip then keeps drawing within that part, over the full height of
  // the chart.
  const bool printsPart =
      scale_.band && scale_.band->extent() != scale_.band->getWholeSpan().length();
  if (cutsAtBands() || !printsPart) return ChartOutput::getPageClip();
  return RectWd{scale_.band->from(), 0, scale_.band->to(), bars_.getHeight()};
}

}  // namespace engine

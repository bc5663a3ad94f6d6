/*
 * Works out which rows and columns of the raster each component takes, and keeps what is built on
 * that: the rectangles of diagram and histogram, the rows of the histograms and the cover over a
 * hidden diagram. rowsOf() and columnsOf() give the bands, getComponentArea() checks them against
 * the raster, and the functions for cells, world coordinates and rectangles go through it. Only
 * the top title and the legend are found by a search for their bands. Histograms lie between two
 * marker rows that the first insertHistogramCell() creates; until then they have no area.
 */
#include "app/model/chart/raster/chart_areas.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/layout_attributes.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using Component = RyBarChartComponent;

constexpr int kLeastHistogramHeight = 100;
// Rows without a height take a unit each. An area of nothing but these has none.
constexpr int kLeastAreaHeight = 3;

}  // namespace

// Two rows without a height that enclose the histograms. `bottom` is inserted after `top`, so
// `top` has to be declared, and thereby constructed, first.
struct ChartAreas::HistogramMarkers {
  HistogramMarkers(GfChart& chart, Placement placement, const Cell& reference)
      : top(chart, placement, &reference), bottom(chart, Placement::after, &top) {}

  DummyRow top;
  DummyRow bottom;
};

ChartAreas::ChartAreas(RyBarChart& chart) : chart_(chart) {}

ChartAreas::~ChartAreas() { setDiagramCover(false); }

bool ChartAreas::has(Component component) const {
  return chart_.components().hasComponent(component);
}

void ChartAreas::installTimeScales() {
  const auto cellOf = [&](Component component) -> std::unique_ptr<Cell> {
    // A null cell tells the time scale handler that the chart lacks this component.
    if (!has(component)) return nullptr;
    auto cell = std::make_unique<Cell>(chart_.getGfChart());
    setCellPositionsToComponentArea(component, cell.get(), nullptr);
    // Addresses the column, so that the separators set below belong to it and not to the row.
    cell->set(PositionAttr::addressing, BandAddressing::column);
    chart_.getGfChart().band(*cell).set(BandAttr::separators, SeparatorKind::atStart);
    chart_.getGfChart().band(*cell).set(BandAttr::startSeparatorHilite,
                                        chart_.decoration().getPaneBorderHighlight());
    return cell;
  };
  const std::unique_ptr<Cell> top = cellOf(Component::TimeScale);
  const std::unique_ptr<Cell> bottom = cellOf(Component::BottomTimeScale);
  chart_.getTimeScaleHandler().installCurrentScaleIntoChart(chart_, top.get(), bottom.get());
}

// The cells of components

int ChartAreas::centreRow() const {
  const DiagramRows& rows = chart_.rows();
  return (rows.getAllDiagramDummyRow(RyBarDiagramTBLR::top) + rows.getLastDiagramRow()) / 2;
}

// Titles and time scales take the single row next to the diagram's bounds: with bounds of 3 and 20
// these are rows 2 and 21.
std::optional<ChartAreas::Bands> ChartAreas::rowsOf(Component component,
                                                    AreaOptions options) const {
  using enum RyBarChartComponent;
  const DiagramRows& rows = chart_.rows();
  const int top = rows.getDiagramRowBound(RyBarDiagramTBLR::top);
  const int bottom = rows.getDiagramRowBound(RyBarDiagramTBLR::bottom);
  switch (component) {
    case ListTitle:
    case TimeScale:
    case RightListTitle:
      return Bands{top - 1, top - 1};
    case List:
    case Diagram:
    case RightList: {
      // The whole diagram reaches to the outermost dummy rows and isn't cut at the centre below,
      // so it includes the additional diagram.
      Bands bands = options.wholeDiagram
                        ? Bands{rows.getAllDiagramDummyRow(RyBarDiagramTBLR::top),
                                rows.getAllDiagramDummyRow(RyBarDiagramTBLR::bottom)}
                        : Bands{top, bottom};
      if (options.withTimeScale && has(TimeScale)) bands.first = top - 1;
      // Without a table for its rows, the additional diagram only repeats them.
      if (has(AdditionalDiagram) && has(AdditionalList) && !options.wholeDiagram)
        bands.last = centreRow();
      return bands;
    }
    case AdditionalList:
    case AdditionalDiagram:
      return Bands{centreRow() + 1, rows.getAllDiagramDummyRow(RyBarDiagramTBLR::bottom)};
    case BottomListTitle:
    case BottomTimeScale:
    case BottomRightListTitle:
      return Bands{bottom + 1, bottom + 1};
    case HistogramVerScale:
    case Histogram:
      if (!histogramMarkers_) return std::nullopt;
      // Asked of the markers each time, because their numbers change when rows are inserted before
      // them.
      return Bands{histogramMarkers_->top.row(), histogramMarkers_->bottom.row()};
    case HistogramHorScale:
      if (!histogramMarkers_) return std::nullopt;
      // The horizontal scale stands in the row of the lower marker itself.
      return Bands{histogramMarkers_->bottom.row(), histogramMarkers_->bottom.row()};
    default:
      return std::nullopt;
  }
}

// The diagram has one column, with the tables on both sides. If it is column 4 of 6, the left
// table has 1 to 3 and the right one 5 to 6. Without a left table the diagram is column 1 and the
// result is 1 to 0, which getComponentArea() takes as no area.
ChartAreas::Bands ChartAreas::columnsOf(Component component) const {
  const int diagram = chart_.rows().getDiagramColumn();
  if (getTablePositionOfComponent(component) == RyTablePosition::right)
    return {diagram + 1, chart_.getGfChart().getLastBands().column};
  const bool isLeft = getTablePositionOfComponent(component) == RyTablePosition::left ||
                      component == Component::AdditionalList ||
                      component == Component::HistogramVerScale;
  return isLeft ? Bands{1, diagram - 1} : Bands{diagram, diagram};
}

std::optional<CellArea> ChartAreas::getComponentArea(Component component,
                                                     AreaOptions options) const {
  const std::optional<Bands> rows = rowsOf(component, options);
  // A component can be asked for without having a row: a title above a diagram that starts in row
  // 1 would be in row 0.
  if (!rows || rows->first < 1 || rows->last > chart_.getGfChart().getLastBands().row)
    return std::nullopt;
  const Bands columns = columnsOf(component);
  if (columns.last < columns.first) return std::nullopt;
  return CellArea{{columns.first, rows->first}, {columns.last, rows->last}};
}

// Either corner may be null if only the other is wanted. When the result is false, neither has
// been changed.
bool ChartAreas::setCellPositionsToComponentArea(Component component, GfPosition* first,
                                                 GfPosition* last, AreaOptions options) const {
  if (component == Component::TopTitle || component == Component::Legend) {
    const GfChart& chart = chart_.getGfChart();
    const BandSearch band =
        component == Component::TopTitle ? BandSearch::topBand : BandSearch::bottomBand;
    for (const auto& [corner, column] :
         {std::pair(first, Placement::atStart), std::pair(last, Placement::atEnd)}) {
      if (!corner) continue;
      chart.getNextRasterPosition(nullptr, BandSearch::allColumns, column, *corner);
      chart.getNextRasterPosition(nullptr, band, Placement::atStart, *corner);
    }
    return true;
  }
  const std::optional<CellArea> area = getComponentArea(component, options);
  if (!area) return false;
  if (first) first->setViaBandNumbers(area->first.column, area->first.row);
  if (last) last->setViaBandNumbers(area->last.column, area->last.row);
  return true;
}

std::optional<WorldArea> ChartAreas::getWorldArea(Component component, AreaOptions options) const {
  WorldArea area;
  if (const std::optional<CellArea> cells = getComponentArea(component, options)) {
    const GfChart::Corners corners = chart_.getGfChart().getCorners(cells->first, cells->last);
    area = {corners.topLeft, corners.bottomRight};
  } else {  // the top title and the legend have positions alone
    Cell first(chart_.getGfChart());
    Cell last(chart_.getGfChart());
    if (!setCellPositionsToComponentArea(component, &first, &last, options)) return std::nullopt;
    // The start of the first cell and the end of the last are the outer corners of the area.
    first.set(PositionAttr::anchor, CellAnchor::start);
    last.set(PositionAttr::anchor, CellAnchor::end);
    area = {first.getWorldCoordinates().value_or(Point{}),
            last.getWorldCoordinates().value_or(Point{})};
  }
  // Two histogram markers with nothing between them measure 2 units, which is below 3, so the area
  // shrinks to its top edge.
  if (area.height() < kLeastAreaHeight) area.bottomRight.y = area.topLeft.y;
  return area;
}

std::optional<WorldArea> ChartAreas::getObjectContainerArea() const {
  return getWorldArea(Component::Diagram, {.wholeDiagram = true});
}

std::unique_ptr<GfRect> ChartAreas::makeRect(Component component, AreaOptions options) const {
  const std::optional<CellArea> area = getComponentArea(component, options);
  return area ? std::make_unique<CellRect>(chart_.getGfChart(), area->first, area->last) : nullptr;
}

GfRect& ChartAreas::getDiagramAreaRect() {
  // Made on the first call and kept, as it stays with its bands. The diagram must have an area by
  // then, since the result is dereferenced.
  if (!diagramArea_) diagramArea_ = makeRect(Component::Diagram, {.wholeDiagram = true});
  return *diagramArea_;
}

GfRect* ChartAreas::getHistogramAreaRect() {
  // Before the first histogram this yields null, which isn't kept as an answer: the next call
  // tries again.
  if (!histogramArea_) histogramArea_ = makeRect(Component::Histogram);
  return histogramArea_.get();
}

void ChartAreas::getNextComponentPosition(GfPosition& position) const {
  const DiagramRows& rows = chart_.rows();
  position.setViaBandNumbers(rows.getDiagramColumn(),
                             rows.getAllDiagramDummyRow(RyBarDiagramTBLR::top));
}

// Histograms

// Numeric scales stand in the columns of the left table, so there has to be one. A table that is
// hidden while there is no histogram takes all of them along.
void ChartAreas::provideScaleColumn() {
  // In column 1 the diagram has nothing to its left, so a column is inserted before it.
  if (chart_.rows().getDiagramColumn() > 1) return;
  GfColumnBand column(chart_.getGfChart(), Placement::atStart);
  column.set(BandAttr::columnWidth, kLeastScaleColumnWidth);
  column.set(BandAttr::deleteEmptiedColumn, false);
}

void ChartAreas::createHistogramMarkers() {
  GfChart& chart = chart_.getGfChart();
  const DiagramRows& rows = chart_.rows();
  if (chart_.components().areHistogramsAboveDiagram()) {
    // A top title keeps row 1, so the markers go before row 2 then.
    const int firstBelowTitle = has(Component::TopTitle) ? 2 : 1;
    histogramMarkers_ =
        std::make_unique<HistogramMarkers>(chart, Placement::before, rows.cell(firstBelowTitle));
  } else {
    histogramMarkers_ = std::make_unique<HistogramMarkers>(chart, Placement::after,
                                                           rows.cell(chart.getLastBands().row));
  }
}

void ChartAreas::insertHistogramCell(GfPosition& position, int index,
                                     const GfHighlight* background) {
  // This and the markers come before any number is read, since both insert bands. A new scale
  // column moves the diagram from column 1 to 2.
  provideScaleColumn();
  if (!histogramMarkers_) createHistogramMarkers();
  const int end = histogramMarkers_->bottom.row();
  // A negative index appends; others count from the row below the upper marker and end at the
  // lower one. With markers in rows 10 and 13, index 0 gives row 11, while 5 and −1 both give 13.
  // The new row then takes that number and the lower marker moves on to 14.
  const int row = index < 0 ? end : std::min(histogramMarkers_->top.row() + 1 + index, end);
  const DiagramRows& rows = chart_.rows();
  const Cell below = rows.cell(row);
  chart_.getGfChart().insertBand(BandKind::numericRow, Placement::before, &below);
  // The band went in before `row`, so this number now means the new row, while `below` has moved
  // on with its own.
  position.setViaBandNumbers(rows.getDiagramColumn(), row);

  RowBand band = rows.band(row);
  band.set(BandAttr::rowHeight, kLeastHistogramHeight);
  band.set(BandAttr::deleteEmptiedRow, false);
  band.set(BandAttr::hilite, background);
  const bool above = chart_.components().areHistogramsAboveDiagram();
  // The line is on the side towards the diagram: at the end of a row above it, at the start of one
  // below.
  band.set(BandAttr::separators, above ? SeparatorKind::atEnd : SeparatorKind::atStart);
  band.set(above ? BandAttr::endSeparatorHilite : BandAttr::startSeparatorHilite,
           chart_.decoration().getHistoSeparationLineHighlight());
}

void ChartAreas::removeHistogramRow(int row) {
  const Cell cell = chart_.rows().cell(row);
  // This deletes empty bands, so the histogram has to be out of the row before.
  chart_.getGfChart().deleteEmptyBands(EmptyBands::rows, &cell);
}

// Hiding the diagram

void ChartAreas::showDiagram() { setDiagramShown(true); }

void ChartAreas::hideDiagram() { setDiagramShown(false); }

void ChartAreas::setDiagramShown(bool shown) {
  RyLayoutAttributesData& layout = chart_.getLayoutAttributesData();
  // Nothing to do when the diagram is already as wanted. A chart of histograms alone keeps its
  // components.
  if (has(Component::Diagram) == shown || layout.getBarHistogramOnlyFlag()) return;
  chart_.updates().whileSuspended([&] {
    // The grids are taken away before the components change and come back when the cover is
    // settled, so that they fit the new areas.
    hideAllGrids(chart_);
    Components& components = chart_.components();
    components.setComponent(Component::Diagram, shown);
    components.setComponent(Component::List, shown);
    // The right table returns only if the layout has it switched on, whereas the left one always
    // follows the diagram.
    components.setComponent(Component::RightList,
                            shown && layout.getBarComponentSwitch(Component::RightList));
    setDiagramCover(!shown);
    showAllGrids(chart_);
    layout.setBarDiagramVisibleFlag(shown);
    chart_.updates().updatePanes(PaneUpdate::rows | PaneUpdate::tables);
  });
}

void ChartAreas::renewDiagramCover() {
  // Without a cover nothing is owed. If the update is put off, the table of owed updates calls
  // this method again later.
  if (cover_ && !chart_.updates().defer(Update::diagramCover)) setDiagramCover(true);
}

// Takes off the former cover in either case, so that calling it with true again puts a new one
// over the present area.
void ChartAreas::setDiagramCover(bool on) {
  // The area uses the highlight, so it has to go first.
  if (cover_) cover_->set(AreaAttr::remove);
  cover_.reset();
  coverHighlight_.reset();
  if (!on) return;
  GfChart& chart = chart_.getGfChart();
  chart.set(ChartAttr::areaSize, 0);
  coverHighlight_ = std::make_unique<GfHighlight>(chart);
  coverHighlight_->set(HighlightAttr::lineType, LineType::none);
  cover_ = std::make_unique<GfArea>(chart);
  cover_->set(AreaAttr::hilite, coverHighlight_.get());
  // The rectangle spans the whole diagram, including an additional one.
  cover_->set(AreaAttr::placeOverRows, &getDiagramAreaRect());
}

}  // namespace app

/*
 * Holds the attributes that grids and value lines have in common: where they lie, how they look,
 * their data and their labels. Areas come in as positions or rectangles and are turned into
 * crossings of bands, which must belong to the object's own chart; the object joins the draw list
 * once it has an area. Data and labels are reached through indexes kept in the object. A caller
 * therefore sets dataIndex, currentLabel or labelDataIndex first, and later calls work on what
 * these select.
 */
#include "api/objects/scales/grids_and_lines.h"

#include "engine/core/chart/chart.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/annotation.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "engine/scales/grids/band_grid.h"

namespace api {
namespace {

using GridOrLine = YcGridAndLineBase;

// Areas

void removeAllAreas(GridOrLine& object) {
  object.removeFromRaster();
  leaveDrawList(object);
}

template <void (GridOrLine::*setCorner)(const Crossing&)>
void placeCorner(GridOrLine& object, YcPosition* position) {
  // No position, or one that lacks a row or a column, removes every area of the object and not
  // just this corner. Rectangles are treated differently: there cellAt refuses a missing band.
  const Crossing cell = position ? cellOf(*position, chartOf(object)) : Crossing{};
  if (!cell.row || !cell.column) return removeAllAreas(object);
  (object.*setCorner)(cell);
  enterDrawList(object);
}

template <YcBand* GridOrLine::Area::*end>
void readCorner(GridOrLine& object, YcPosition& position) {
  if (!object.isPlaced()) refuse(Result::lineNotPlaced);
  // Only the first area is reported, however many there are. If the object is placed but has no
  // areas, the position is left as it was.
  const auto areas = object.getAreas();
  if (!areas.empty()) position.setPositionViaBands(object.cornerAt(areas.front().*end));
}

Crossing cellAt(const YcRect& rect, const YcRect::Corner& corner, YcChart& chart) {
  // Bands of another chart are refused before missing ones, so the two cases get different codes.
  const Crossing cell = checkedCell(rect.getBandsAt(corner, chart), chart);
  if (!cell.row || !cell.column) refuse(Result::noBand);
  return cell;
}

void addArea(GridOrLine& object, YcRect& rect) {
  YcChart& chart = chartOf(object);
  // Both corners are worked out before the call, so if either is refused no area is added and the
  // draw list stays as it is.
  object.addGridOrLineArea(cellAt(rect, rect.first, chart), cellAt(rect, rect.second, chart));
  enterDrawList(object);
}

void removeArea(GridOrLine& object, YcRect& rect) {
  YcChart& chart = chartOf(object);
  object.removeGridOrLineArea(cellAt(rect, rect.first, chart), cellAt(rect, rect.second, chart));
}

template <std::optional<GridOrLine::Area> (GridOrLine::*step)()>
bool readArea(GridOrLine& object, YcRect& rect) {
  if (!object.isPlaced()) refuse(Result::noArea);
  // The template argument is either getFirstArea, which starts the walk, or getNextArea, which
  // goes on with it. At the end the answer is false and the rectangle keeps its corners; an object
  // that is not placed is refused instead.
  const auto area = (object.*step)();
  if (!area) return false;
  rect.first.setBands(object.cornerAt(area->from));
  rect.second.setBands(object.cornerAt(area->to));
  return true;
}

// Labels

GridOrLine::Label& currentLabel(GridOrLine& object) {
  // The row for currentLabel admits 0 to 2, so labels must have at least three entries. Widening
  // that range means enlarging labels too.
  return object.labels[static_cast<std::size_t>(object.currentAnnotation)];
}

// Setters come through here, so they also work on a label that has no annotation yet. The getters
// look at the annotation directly and answer null without one, so that asking does not create it.
YcFreeAnnotation& changedAnnotation(GridOrLine& object) {
  return object.createAnnotation(currentLabel(object));
}

YcFormat* getLabelFormat(GridOrLine& object) {
  const auto& annotation = currentLabel(object).annotation;
  return annotation ? annotation->getOwnFormat() : nullptr;
}

YcHilite* getLabelHilite(GridOrLine& object) {
  const auto& annotation = currentLabel(object).annotation;
  return annotation ? annotation->getOwnHilite() : nullptr;
}

// Two indexes are at work: the object's picks the label, and the label's own picks the slot. With
// currentLabel 1 and labelDataIndex 5 the data goes to slot 5 of label 1; after a switch to label
// 2 that label's own index applies.
void setLabelData(GridOrLine& object, YcDataContainer* data) {
  changedAnnotation(object).dataRecord().set(currentLabel(object).currentDataContainer, data);
}

YcDataContainer* getLabelData(GridOrLine& object) {
  const GridOrLine::Label& label = currentLabel(object);
  return label.annotation ? label.annotation->dataRecord().at(label.currentDataContainer) : nullptr;
}

// The object's data and the data of its labels have separate indexes, each from 0 to 99. The place
// of a label is either kNoLabel or one from topLeft to bottomRight, given as two ranges.
constexpr AttributeRows kGridAndLineRows = attributes({
    repainting(value<&GridOrLine::hilite>(GridAndLineAttr::hilite)),
    repainting(value<setVisible, isVisible>(GridAndLineAttr::visible).onOff()),
    sets<setVisible>(GridAndLineAttr::visibleQuietly).onOff(),
    value<setCallersPriority, getCallersPriority>(GridAndLineAttr::priority)
        .in<-1000, 1000>()
        .then(kRepaint),
    value<&GridOrLine::setIdentifiable, &GridOrLine::isIdentifiable>(GridAndLineAttr::identifiable)
        .onOff(),
    gets<&GridOrLine::isSnapTarget>(GridAndLineAttr::isSnapTarget),

    sets<placeCorner<&GridOrLine::setAreaFromBands>>(GridAndLineAttr::fromPosition),
    sets<placeCorner<&GridOrLine::setAreaToBands>>(GridAndLineAttr::toPosition),
    gets<readCorner<&GridOrLine::Area::from>>(GridAndLineAttr::readFromPosition),
    gets<readCorner<&GridOrLine::Area::to>>(GridAndLineAttr::readToPosition),
    sets<addArea>(GridAndLineAttr::addArea),
    sets<removeArea>(GridAndLineAttr::removeArea),
    sets<removeAllAreas>(GridAndLineAttr::removeAllAreas),
    gets<readArea<&GridOrLine::getFirstArea>>(GridAndLineAttr::firstArea),
    gets<readArea<&GridOrLine::getNextArea>>(GridAndLineAttr::nextArea),
    gets<&GridOrLine::isPlaced>(GridAndLineAttr::isPlaced),

    value<&GridOrLine::collapseMarking>(GridAndLineAttr::collapseMarking)
        .in<CollapseMarking::bySection, CollapseMarking::on>()
        .then(kRepaint),
    value<&GridOrLine::multiUnitLineMode>(GridAndLineAttr::foldedBorders)
        .oneOf<FoldedBorders::inTheirRow, FoldedBorders::fullLines>()
        .then(kRepaint),
    value<&GridOrLine::lineStyleMode>(GridAndLineAttr::foldedDayLines)
        .oneOf<FoldedDayLines::betweenRows, FoldedDayLines::upright>()
        .then(kRepaint),

    value<&GridOrLine::currentDataContainer>(GridAndLineAttr::dataIndex).in<0, 99>(),
    repainting(value(
        GridAndLineAttr::data,
        [](GridOrLine& object, YcDataContainer* data) {
          object.dataRecord().set(object.currentDataContainer, data);
        },
        [](GridOrLine& object) { return object.getData().at(object.currentDataContainer); })),

    value<&GridOrLine::currentAnnotation>(GridAndLineAttr::currentLabel).in<0, 2>(),
    repainting(sets(
        GridAndLineAttr::labelFormat,
        [](GridOrLine& object, YcFormat* format) { changedAnnotation(object).setFormat(format); })),
    gets<getLabelFormat>(GridAndLineAttr::labelFormat),
    repainting(sets(
        GridAndLineAttr::labelHilite,
        [](GridOrLine& object, YcHilite* hilite) { changedAnnotation(object).setHilite(hilite); })),
    gets<getLabelHilite>(GridAndLineAttr::labelHilite),
    member<currentLabel, &GridOrLine::Label::currentDataContainer>(GridAndLineAttr::labelDataIndex)
        .in<0, 99>(),
    repainting(value<setLabelData, getLabelData>(GridAndLineAttr::labelData)),
    repainting(member<currentLabel, &GridOrLine::Label::place>(GridAndLineAttr::labelPlace))
        .in<kNoLabel, kNoLabel, NinePoint::topLeft, NinePoint::bottomRight>(),
    repainting(member<currentLabel, &GridOrLine::Label::vertical>(GridAndLineAttr::labelVertical))
        .onOff(),
    repainting(member<currentLabel, &GridOrLine::Label::clipped>(GridAndLineAttr::labelClipped))
        .onOff(),
});

}  // namespace

// This stands outside the unnamed namespace because other files use it as a base. The extern
// declaration in the header gives it external linkage, which a constexpr variable would not have
// by itself.
constexpr Attributes kGridAndLine = repaintingTable(kGridAndLineRows);

void followGridOrLine(YcGridAndLineBase& object) {
  if (!is<YcBandGrid>(object)) return repaint(object);
  // The height applies to whole rows, so the raster works them out again instead of repainting one
  // object. A band grid that is not placed affects no rows, and its chart is not asked for.
  if (object.isPlaced()) chartOf(object).getRaster().recalcBands(Axis::row);
}

}  // namespace api

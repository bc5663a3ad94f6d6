/*
 * Turns the dates of one node into the rectangle of a layer, and derives from it the box with the
 * label, the boxes of the label's fields and the points where links meet it. Dates become a body
 * first, and the other answers build on that body. The label format belongs to the definition and
 * holds only its last layout, so it must be fitted to this layer before its fields are asked for
 * their places. Marks and the edit value sit in a block that is made on demand or on loading.
 */
#include "engine/layers/layer_object.h"

#include <algorithm>

#include "engine/core/bars/bar_node.h"
#include "engine/formats/fields/text_field.h"
#include "engine/layers/bar_pieces.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_dates.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/symbol_layer.h"
#include "engine/links/port_code.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/bands/graph_band.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Widens the two ends of a bar that is wrapped over grid rows to the corners of all its parts.
void includeWrappedParts(const BarSite& site, const YcGraphObjBand& grid, LayerDates dates,
                         TimeSpot& start, TimeSpot& end) {
  const YcTimeBand& band = site.timeBand;
  const Span firstPeriod = band.getEndOfPeriod(dates.start);
  // The first period reaches at least as far right as the end, so its width becomes that of the
  // box, and both grid rows stay as they were.
  if (firstPeriod.to >= end.x) {
    start.x = firstPeriod.from;
    end.x = firstPeriod.to;
    return;
  }
  const Span lastPeriod = band.getEndOfPeriod(dates.end - 1);
  const int periods = band.getTimeAxis()->getMaxPeriodsPerRange(
      std::max(dates.start, band.getStartTime()), band.worldToTime(lastPeriod.from - 1).time);
  // The clamp needs a grid with at least one row. With 5 grid rows, a count of 3 gives last row 2,
  // and a count of 0 gives row 0.
  const int lastRow = std::clamp(periods, 1, grid.getNumberOfGridRows()) - 1;
  // An end keeps its own x only while no other row passes it: rows below the start begin at the
  // left of a period, and rows above the end run on to the right of one.
  if (start.gridRow != lastRow) start.x = firstPeriod.from;
  if (end.gridRow != 0) end.x = lastPeriod.to;
  start.gridRow = 0;
  end.gridRow = lastRow;
}

bool isWrapped(const BarSite& site, LayerDates dates) {
  const Seconds first = std::max(dates.start, site.timeBand.getStartTime());
  // The end is exclusive, so end - 1 is the last second of the bar. It must lie beyond the first
  // visible period, and the axis must be folded at one of the visible ends.
  return site.timeBand.moveToEndOfPeriod(first) < dates.end - 1 &&
         (site.timeBand.getTimeAxis()->isFoldedAt(first) ||
          site.timeBand.getTimeAxis()->isFoldedAt(std::min(dates.end, site.timeBand.getEndTime())));
}

}  // namespace

YcLayerObj::YcLayerObj(YcLayerDef* definition, int32_t offset) : rowOffset(offset) {
  setLayerDef(definition);
}

YcLayerObj::~YcLayerObj() noexcept { setLayerDef(nullptr); }

void YcLayerObj::setLayerDef(YcLayerDef* definition) {
  // The new definition is counted before the old one is given up, so setting the same one again
  // never lets its count drop in between. The old one is still held while its count changes.
  if (definition) ++definition->useCount_;
  if (definition_) --definition_->useCount_;
  definition_ = definition;
}

int YcLayerObj::compare(const KlObject* object) const {
  if (!object) return 1;
  const auto* const other = dynamic_cast<const YcLayerObj*>(object);
  if (!other) fail(Result::notFound, this, "YcLayerObj::compare");
  const int difference =
      definition_->getDrawingPriority() - other->definition_->getDrawingPriority();
  return std::clamp(difference, -1, 1);
}

LayerDates YcLayerObj::getDates(const LayerData& data) const { return datesOf(*definition_, data); }

// Geometry

int32_t YcLayerObj::getCenterLine(const YcBand* row, int gridRow) const {
  // Without a row the line counts from 0. A grid row with its centre at 40, a row offset of 5 and
  // a vertical offset of -3 give 42.
  const YcGraphObjBand* const grid = withGridRows(row);
  const int32_t line = grid ? grid->getGridRowCenter(gridRow) : row ? row->getCenter() : 0;
  return line + rowOffset + definition_->getVerticalOffset();
}

std::optional<LayerGeometry> YcLayerObj::calcGeometry(const BarSite& site, LayerDates dates,
                                                      bool fromEndToEnd) const {
  if (dates.start == 0 || dates.end == 0) return std::nullopt;
  TimeSpot start = spotOf(site, dates.start), end = spotOfEnd(site, dates);
  // Both ends on the same side of the time band leave nothing to see. A bar that covers the whole
  // band starts before it and ends after it, so it goes on.
  if (start.place == end.place && start.place != TimePlace::inside) return std::nullopt;
  const YcGraphObjBand* const grid = withGridRows(site.row);
  if (grid && !fromEndToEnd && isWrapped(site, dates)) {
    includeWrappedParts(site, *grid, dates, start, end);
  }

  const auto halfHeightIn = [&](int gridRow) {
    // A hidden grid row adds no height, so there the box ends at the centre line.
    return grid && grid->isGridRowHidden(gridRow) ? 0 : definition_->getHeight() / 2;
  };
  int32_t top = getCenterLine(site.row, start.gridRow);
  int32_t bottom = getCenterLine(site.row, end.gridRow);
  // From end to end the order is kept: the top stays with the start and the bottom with the end,
  // even when the start lies lower.
  if (!fromEndToEnd && top > bottom) std::swap(top, bottom);
  LayerGeometry geometry{
      .rect{start.x, top - halfHeightIn(start.gridRow), end.x, bottom + halfHeightIn(end.gridRow)},
      .cutLeft = start.place == TimePlace::before,
      .cutRight = end.place == TimePlace::after};

  // The shape may extend past its dates. A cut end gets no such extra, since the bar continues
  // there beyond the time band.
  const int32_t reach = reachOf(definition_->shape, definition_->getHeight());
  if (!geometry.cutLeft) geometry.rect.x1 -= reach;
  if (!geometry.cutRight) geometry.rect.x2 += reach;
  return geometry;
}

std::optional<LayerGeometry> YcLayerObj::findBody(const BarSite& site, bool fromEndToEnd) const {
  switch (definition_->layerType) {
    case LayerKind::rectangle:
    case LayerKind::line:
      return calcGeometry(site, getDates(site.data), fromEndToEnd);
    case LayerKind::symbol:
      if (const std::optional<PointWd> anchor = findSymbolAnchor(*this, site)) {
        return LayerGeometry{symbolRectAt(*definition_, *anchor, definition_->getHeight())};
      }
  }
  return std::nullopt;
}

std::optional<RectWd> YcLayerObj::getRectangle(const BarSite& site, bool fromEndToEnd) const {
  const std::optional<LayerGeometry> body = findBody(site, fromEndToEnd);
  return body ? std::optional(body->rect) : std::nullopt;
}

std::optional<YcLayerObj::Boxes> YcLayerObj::getBoxes(const BarSite& site) const {
  const std::optional<LayerGeometry> body = findBody(site, false);
  if (!body) return std::nullopt;
  const RectWd& rect = body->rect;
  YcLayerFormat* const label = definition_->getLabelFormat();
  // A bar of zero length that is not drawn gets no room for its label either, so both boxes are
  // the same.
  const bool drawn = definition_->isSymbol() || definition_->drawZeroLength || rect.x1 != rect.x2;
  if (!label || !drawn) return Boxes{rect, rect};

  Sides<int32_t> overhang = fitLabel(site, rect);
  // At a cut end the label adds nothing. A body from 100 to 200 with overhangs of 30 and 20 gives
  // 70 to 220, but 100 to 220 when cut on the left.
  if (body->cutLeft) overhang.left = 0;
  if (body->cutRight) overhang.right = 0;
  return Boxes{rect, widened(rect, overhang)};
}

std::optional<RectWd> YcLayerObj::getBoundingBox(const BarSite& site) const {
  const std::optional<Boxes> boxes = getBoxes(site);
  return boxes ? std::optional(boxes->withLabel) : std::nullopt;
}

Sides<int32_t> YcLayerObj::fitLabel(const BarSite& site, const RectWd& rect) const {
  const YcCompoundObj* const bar = asBar(site.node);
  // Room given by the site wins over what the bar's node reports; with neither, the label is
  // fitted without any. The definition must have a label format.
  const YcBarNode* const node = bar && !site.roomForLinks ? bar->getBarNode() : nullptr;
  return definition_->getLabelFormat()->layout(
      {widthOf(rect), heightOf(rect)}, &site.data.record, site.node,
      node ? node->getRoomForLinks() : site.roomForLinks.value_or(Sides<int32_t>{}));
}

std::optional<PointWd> YcLayerObj::layOutLabel(const BarSite& site) const {
  YcLayerFormat* const label = definition_->getLabelFormat();
  const std::optional<RectWd> rect = label ? getRectangle(site) : std::nullopt;
  if (!rect) return std::nullopt;
  // Called for its effect on the format: callers place the fields from the returned origin, and
  // that holds until the format is fitted again.
  fitLabel(site, *rect);
  return PointWd{rect->x1, rect->y1};
}

std::vector<RectWd> YcLayerObj::getLabelBoxes(const BarSite& site) const {
  std::vector<RectWd> boxes;
  const std::optional<PointWd> origin = layOutLabel(site);
  if (!origin) return boxes;
  const DataRecord* const record = &site.data.record;
  for (YcFmtLeaf* const leaf : definition_->getLabelFormat()->getFieldList()) {
    if (YcTextField* const text = asText(leaf)) {
      // A text that is empty for this record takes no box. Other fields are added whatever their
      // content.
      if (!text->getText(record, site.node).empty())
        boxes.push_back(text->getTextRect(record, site.node, *origin));
    } else if (const auto* const field = dynamic_cast<const YcFmtField*>(leaf)) {
      boxes.push_back(field->getContentRect(*origin));
    }
  }
  return boxes;
}

// Above and below a symbol, links meet it at its date.
std::optional<PointWd> YcLayerObj::getPortPosition(const BarSite& site, PortCode code) const {
  // At its sides, links meet the symbol's own rectangle. The other ports use the rectangle of the
  // dates, from end to end, so that a wrapped bar is met where it really starts or ends.
  std::optional<LayerGeometry> body = definition_->isSymbol() && !code.isTopOrBottom()
                                          ? findBody(site, true)
                                          : calcGeometry(site, getDates(site.data), true);
  if (!body) return std::nullopt;
  const Axis axis = code.isTopOrBottom() ? Axis::x : Axis::y;
  const Span side = along(body->rect, axis), depth = along(body->rect, across(axis));
  // Maps the offset onto the side: -maxOffset is its start, 0 its middle and maxOffset its end. On
  // a side of 100, offset 0 gives 50. The product is taken in 64 bits so that it cannot overflow.
  const int64_t passed =
      int64_t{side.length()} * (code.offset() + PortCode::maxOffset) / (2 * PortCode::maxOffset);
  return pointOf(axis, limited(side.from + passed), code.outwardSign() < 0 ? depth.from : depth.to);
}

YcLayerObj::Extras& YcLayerObj::extras() {
  if (!extras_) extras_ = std::make_unique<Extras>();
  return *extras_;
}

void YcLayerObj::setMarkType(MarkType type) {
  // Comparing first keeps a layer without extras from getting them just to store a default.
  if (getMarkType() != type) extras().markType = type;
}

void YcLayerObj::setEditValue(int64_t value) {
  if (getEditValue() != value) extras().editValue = value;
}

// The marked field

void YcLayerObj::markField(MarkType type, std::u16string_view name) {
  const YcLayerFormat* const label = definition_->getLabelFormat();
  const YcFmtField* const field = label ? label->getField(name) : nullptr;
  if (!field) fail(Result::unknownField, nullptr, "");
  // The type byFormat marks nothing when the field's own type is none; the name is then emptied,
  // which removes an earlier mark too. The name must exist even when a mark is being removed.
  const bool marked = (type == MarkType::byFormat ? field->markType : type) != MarkType::none;
  extras().fieldMarkType = type;
  extras().markedFieldName = EntryText(marked ? name : u"");
}

YcFmtField* YcLayerObj::getMarkedField() const {
  const YcLayerFormat* const label = definition_->getLabelFormat();
  const std::u16string_view name = extras_ ? extras_->markedFieldName.view() : u"";
  return label && !name.empty() ? label->getField(name) : nullptr;
}

MarkType YcLayerObj::getFieldMarkType() const {
  const YcFmtField* const field = getMarkedField();
  if (!field) return MarkType::none;
  // A marked field implies that extras exist, since its name comes from there. The stored byFormat
  // is resolved only here, so a later change of the field's type counts.
  const MarkType type = extras_->fieldMarkType;
  return type == MarkType::byFormat ? field->markType : type;
}

void YcLayerObj::fields(Fields& f) {
  // The archive works on a local reference, and setLayerDef() takes over the result, so that the
  // use count follows a loaded definition.
  Ref<YcLayerDef> definition = definition_;
  f.required(definition);
  setLayerDef(definition.get());
  f.since(7, 11, 1994).i32(rowOffset);
  Extras stored = extras_ ? *extras_ : Extras();
  // This stands when the archive supplies no mark type.
  if (f.loading()) stored.markType = MarkType::byFormat;
  f.since(5, 8, 1998).i32(stored.markType);

  KlObject* field = f.loading() ? nullptr : getMarkedField();
  Ref<KlString> name = f.loading() ? nullptr : make<KlString>(stored.markedFieldName.view());
  f.since(10, 8, 1998).i32(stored.fieldMarkType).link(field).ref(name);
  if (!f.loading()) return;
  extras_ = std::make_unique<Extras>(stored);
  if (name) {
    // The text of the name is copied only once loading is done. The callback holds the string
    // until then, and needs the extras made above as well as this layer still alive.
    f.archive().whenLoaded([this, name] { extras_->markedFieldName = EntryText(name->view()); });
  }
}

}  // namespace engine

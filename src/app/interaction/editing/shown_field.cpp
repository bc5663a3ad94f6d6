/*
 * Describes one named field at the place where the chart shows it: in a table row, on the label of
 * a bar, or in a box. A ShownField keeps the node with its side or layer, or the box, but not the
 * row or layer object that draws the field. getShowingObject looks that up at each use and gives
 * null once it has gone; the drawn format, the rectangles, marking and scrolling build on it.
 * Fields are made from the mark, from the last selection, or from a lasting name, which `find`
 * reads in the way getLastingName writes it.
 */
#include "app/interaction/editing/shown_field.h"

#include <algorithm>

#include "app/appearance/box.h"
#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/layers/layer.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/row_appearances.h"
#include "app/appearance/tables/table_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/editing/row_name.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/components.h"
#include "app/model/document/project.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"
#include "wrapper/chart.h"

namespace app {
namespace {

std::optional<WorldArea> areaBetween(std::optional<Point> topLeft,
                                     std::optional<Point> bottomRight) {
  if (!topLeft || !bottomRight) return {};
  return WorldArea{*topLeft, *bottomRight};
}

// `fill` has the engine write into a rectangle, and answers its result.
std::optional<WorldArea> filledArea(GfChart& chart, const auto& fill) {
  GfRect rect(chart);
  GfPointPosition first(chart), second(chart);
  // The order matters: the positions are read after the rectangle has been filled, and a failure
  // of either call gives nothing.
  if (fill(rect) != Result::ok || rect.getPositions(&first, &second) != Result::ok) return {};
  return areaBetween(first.getWorldCoordinates(), second.getWorldCoordinates());
}

// The lower part of a divided diagram has panes of its own.
RyBarChartComponent paneOfRow(RyBarView& view, RyTablePosition side, const WorldArea& row) {
  using enum RyBarChartComponent;
  if (side == RyTablePosition::right) return RightList;
  const bool isTable = side == RyTablePosition::left;
  const RyBarChartComponent lower = isTable ? AdditionalList : AdditionalDiagram;
  // A row belongs to the lower pane once its top reaches the top of that pane: with the pane at
  // 500, a row at 500 is in it and one at 499 is not. Where the lower pane has no area, the upper
  // one is meant.
  const std::optional<WorldArea> area = view.getComponentArea(lower);
  return area && row.topLeft.y >= area->topLeft.y ? lower : isTable ? List : Diagram;
}

// With `a` from 10 to 60 and `b` from 30 to 130, x becomes 30 and the width 60 - 30 = 30. With `a`
// from 0 to 20 the difference is -10 and the width 0, so an area outside ends up empty on the edge
// of `b`. The size of `b` must not be negative, or clamp has no valid range.
PixelArea overlapOf(PixelArea a, PixelArea b) {
  const int32_t x = std::clamp(a.x, b.x, b.x + b.width);
  const int32_t y = std::clamp(a.y, b.y, b.y + b.height);
  return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0),
          std::max(std::min(a.y + a.height, b.y + b.height) - y, 0)};
}

std::optional<FieldRects> inPane(RyBarView& view, RyBarChartComponent pane, const WorldArea& field,
                                 const WorldArea& object) {
  // The points below are dereferenced on the strength of this test.
  if (!view.getVisibleArea(pane)) return {};
  const auto pixelsOf = [&](const WorldArea& area) {
    const Point from = *pixelOfPoint(view, pane, area.topLeft);
    const Point to = *pixelOfPoint(view, pane, area.bottomRight);
    return PixelArea{from.x, from.y, to.x - from.x, to.y - from.y};
  };
  // The visible parts are cut to the inner rectangle of the pane, while the whole ones may reach
  // beyond it.
  const PixelArea shown = view.getViewComponent(pane).getViewRect().inner;
  return FieldRects{pixelsOf(field), overlapOf(pixelsOf(field), shown), pixelsOf(object),
                    overlapOf(pixelsOf(object), shown)};
}

}  // namespace

ShownField::ShownField(RyBarChart& chart, GfDCUser& node, GfObject& shownBy, TextView name)
    : chart_(&chart), node_(dynamic_cast<RyLogicNode*>(&node)), name_(name) {
  // A summary bar is drawn from another node than the group's own. The group's node is kept in its
  // place, and onSummaryBar_ lets getBar find the way back.
  if (const RyBarGroup* const group =
          chart.getGroupHandler().getGroupForSummaryBarNode(dynamic_cast<GfNode*>(&node))) {
    node_ = group->getNode();
    onSummaryBar_ = true;
  }
  if (const auto* const row = dynamic_cast<RyBandBox*>(&shownBy)) side_ = row->getTablePosition();
  // The base is kept instead of the layer passed in, and getShowingObject finds the bar's layer
  // again from it.
  if (const auto* const layer = dynamic_cast<RyLayer*>(&shownBy)) layer_ = &layer->getLayerBase();
}

ShownField::ShownField(RyBarChart& chart, RyObjectContainer& box, TextView name)
    : chart_(&chart), box_(&box), name_(name) {}

std::optional<ShownField> ShownField::marked(RyBarChart& chart) {
  const MarkedField::Field field = chart.markedField().getMarkedField();
  // An incomplete mark counts as none, so both pointers can be dereferenced below.
  if (!field.node || !field.box || field.name.empty()) return {};
  return ShownField(chart, *field.node, *field.box, field.name);
}

std::vector<ShownField> ShownField::ofLastSelected(RyBarChart& chart) {
  RyLogicNode* const node = getLastSelected(chart);
  if (!node) return {};
  std::vector<ShownField> fields;
  const auto addFieldsOf = [&](GfObject& shownBy, const GfFormat* format) {
    if (!format) return;
    for (const Text& name : format->fieldNames()) fields.emplace_back(chart, *node, shownBy, name);
  };
  // Callers rely on this order: describeLastSelected takes the first field for the place to read
  // out, and the editor opens the first one that suits it.
  for (const RyTablePosition side : {RyTablePosition::left, RyTablePosition::right}) {
    if (RyBandBox* const row = chart.getTableHandler().getRowOf(*node, side))
      addFieldsOf(*row, row->get(BoxAttr::format));
  }
  if (!chart.placement().isInChart(*node)) return fields;  // a folded one has no bar
  for (GfLayer* const layer : chart.layers().getLayersOf(*node))
    addFieldsOf(*layer, layer->get(LayerAttr::labelFormat));
  return fields;
}

std::optional<ShownField> ShownField::inMarkedColumn(RyBarChart& chart) {
  // Joins two things that change separately: the column of the mark and the row of the last
  // selected object. That row may have a format without the column's field, and then there is no
  // answer.
  const MarkedField::Column& column = chart.markedField().getColumn();
  RyLogicNode* const node = getLastSelected(chart);
  RyBandBox* const row = node && column.table != RyTablePosition::none
                             ? chart.getTableHandler().getRowOf(*node, column.table)
                             : nullptr;
  if (!row || std::ranges::count(row->get(BoxAttr::format)->fieldNames(), column.name) == 0)
    return {};
  return ShownField(chart, *node, *row, column.name);
}

// First what shows the field: "table", "bar" or "summary" with a number, or "box". Then the field,
// and the name of its row or box, which may have blanks.
Text ShownField::getLastingName() const {
  // For instance, "bar2 Name 0:17" is the field Name on layer 2 of the row "0:17". `find` splits
  // at the first two blanks, so a field's name must not contain one.
  const auto join = [this](const Text& shownBy, const Text& object) {
    return shownBy + u' ' + name_ + u' ' + object;
  };
  if (const RyObjectContainer* const box = getBox()) return join(u"box", box->getName());
  if (!getNode() || (side_ == RyTablePosition::none && !getLayer())) return {};
  const Text shownBy = side_ != RyTablePosition::none
                           ? u"table" + toText(static_cast<int>(side_))
                           : (onSummaryBar_ ? u"summary" : u"bar") +
                                 toText(chart_->getLayerHandler().indexOf(*getLayer()));
  return join(shownBy, rowNameOf(*getNode()));
}

std::optional<ShownField> ShownField::find(RyBarChart& chart, TextView lastingName) {
  // Cuts a word and the blank behind it from the front of lastingName. Without a blank the word is
  // all that is left, and the min keeps remove_prefix from going past the end. It has to be called
  // for the showing place first and the field second; what remains is the name of the row or box.
  const auto takeWord = [&lastingName] {
    const TextView word = lastingName.substr(0, lastingName.find(u' '));
    lastingName.remove_prefix(std::min(word.size() + 1, lastingName.size()));
    return word;
  };
  const TextView shownBy = takeWord();
  ShownField field(chart, takeWord());
  const auto numberAfter = [&](TextView word) -> std::optional<int> {
    return shownBy.starts_with(word) ? std::optional(toInt(shownBy.substr(word.size())))
                                     : std::nullopt;
  };
  if (shownBy == u"box") {
    field.box_ = chart.getProject().getObjectContainerHandler().find(lastingName);
    return field.getBox() ? std::optional(field) : std::nullopt;
  }
  RyLogicNode* const node = findRow(chart, lastingName);
  // A row that is folded away gives nothing, for a table as well as for a bar.
  if (!node || !chart.placement().isInChart(*node)) return {};
  field.node_ = node;
  if (const std::optional<int> side = numberAfter(u"table")) {
    field.side_ = *side == 0 ? RyTablePosition::left : RyTablePosition::right;
    return field;
  }
  field.onSummaryBar_ = shownBy.starts_with(u"summary");
  // A first word that is none of the known ones gives no number, so the layer stays null and the
  // answer is empty.
  const std::optional<int> layer = numberAfter(field.onSummaryBar_ ? u"summary" : u"bar");
  if (layer) field.layer_ = chart.getLayerHandler().at(*layer);
  return field.getLayer() ? std::optional(field) : std::nullopt;
}

bool ShownField::operator==(const ShownField& other) const {
  // A summary bar shares its node with the group's own row, so onSummaryBar_ has to be compared as
  // well. The chart is left out of the comparison.
  return getNode() == other.getNode() && getLayer() == other.getLayer() &&
         getBox() == other.getBox() && side_ == other.side_ &&
         onSummaryBar_ == other.onSummaryBar_ && name_ == other.name_;
}

int ShownField::getIndex() const { return getFieldIndexByName(name_); }

ShownField ShownField::withName(TextView name) const {
  ShownField other = *this;
  other.name_ = name;
  return other;
}

GfNode* ShownField::getBar() const {
  const RyLogicNode* const node = getNode();
  if (!node || !onSummaryBar_) return getNode();
  // Null once the node no longer heads a group, and getShowingObject then finds nothing either.
  return node->getHeadedGroup() ? node->getHeadedGroup()->getSummaryNode() : nullptr;
}

GfObject* ShownField::getShowingObject() const {
  if (getBox()) return getBox()->getBox();
  if (!getNode()) return nullptr;
  if (side_ != RyTablePosition::none) return chart_->getTableHandler().getRowOf(*getNode(), side_);
  const GfNode* const bar = getBar();
  return bar && getLayer() ? chart_->layers().getLayerOf(*bar, *getLayer()) : nullptr;
}

GfFormat* ShownField::getGfFormat() const {
  const GfObject* const object = getShowingObject();
  if (const auto* const box = dynamic_cast<const GfBox*>(object)) return box->get(BoxAttr::format);
  // The cast holds because getShowingObject gives a box, a table row, which is a box too, or a
  // layer. Another kind of object there would need a case of its own here.
  return object ? static_cast<const GfLayer*>(object)->get(LayerAttr::labelFormat) : nullptr;
}

RyFormat* ShownField::getRyFormat() const {
  if (getBox()) {
    return chart_->getProject().getObjectContainerHandler().getRyFormatForRyObjectContainer(
        *getBox());
  }
  if (getLayer()) return &getLayer()->getRyFormat();
  if (!getNode() || side_ == RyTablePosition::none) return nullptr;
  // Rows of one table may differ in their format, so it is chosen by the entry that the table uses
  // for this node.
  const RyTable* const table = chart_->getTableHandler().getCurrentTable(side_);
  return table ? table->getFormatOf(getEntryOfRow(*chart_, *table, *getNode())) : nullptr;
}

std::optional<FieldRects> ShownField::getRects(RyBarView& view) const {
  const GfObject* const shown = getShowingObject();
  if (!shown) return {};
  GfChart& chart = chart_->getGfChart();
  view.getPictureSize();  // boxes find their places when the panes are laid out
  // Keeps the engine's errors quiet until the function returns. A failed measurement shows as an
  // empty result instead.
  const QuietErrors quiet(*chart.getClient());

  std::optional<WorldArea> field, object;
  if (const RyObjectContainer* const box = getBox()) {
    const GfObjectContainer& container = *box->getGfObjectContainer();
    field = filledArea(
        chart, [&](GfRect& rect) { return container.fill(ContainerAttr::fieldRect, rect, name_); });
    const BoxArea area = chart_->getProject().getObjectContainerHandler().getArea(*box);
    // A box that is not shown leaves `object` empty, and so the whole answer.
    if (box->isShown()) object = WorldArea{{area.left, area.top}, {area.right, area.bottom}};
  } else if (const auto* const row = dynamic_cast<const GfBox*>(shown)) {
    field =
        filledArea(chart, [&](GfRect& rect) { return row->fill(BoxAttr::fieldRect, rect, name_); });
    object = areaBetween(row->getCoord(chart, BoxMeasure::topLeft),
                         row->getCoord(chart, BoxMeasure::bottomRight));
  } else {
    // getBar needs no check in this branch, as getShowingObject finds a layer only where there is
    // a bar.
    const auto* const layer = static_cast<const GfLayer*>(shown);
    field = filledArea(chart, [&](GfRect& rect) {
      return getBar()->in(chart).fill(ChartNodeAttr::layerFieldRect, rect, name_, layer);
    });
    object = areaBetween(getBar()->getCoord(chart, BoxMeasure::topLeft, layer),
                         getBar()->getCoord(chart, BoxMeasure::bottomRight, layer));
  }
  if (!field || !object) return {};
  const RyBarChartComponent pane =
      getBox() ? RyBarChartComponent::Diagram : paneOfRow(view, side_, *object);
  return inPane(view, pane, *field, *object);
}

Point ShownField::getMiddle(RyBarView& view) const {
  // The middle of the visible part, so that the point lies within the pane even if the field is
  // partly scrolled out. An x of 10 with a width of 5 gives 12.
  const PixelArea place = getRects(view).value_or(FieldRects()).visibleField;
  return {place.x + place.width / 2, place.y + place.height / 2};
}

bool ShownField::isInHiddenColumn(RyBarView& view) const {
  if (side_ == RyTablePosition::none) return false;
  const std::optional<FieldRects> rects = getRects(view);
  // The whole width counts here, not the visible one: a column that is scrolled out of sight still
  // has a width and is not hidden. Where nothing can be measured the answer is false.
  return rects && rects->field.width == 0;
}

bool ShownField::isCut(RyBarView& view) const {
  const GfFormat* const format = getGfFormat();
  const std::optional<FieldRects> rects = getRects(view);
  if (!format || !rects || !getNode()) return false;
  const AspectOf<FieldAttr> field = format->field(name_);
  if (field.get(FieldAttr::kind) != FieldKind::text ||
      field.get(FieldAttr::overflow) == TextOverflow::asFarAsNeeded)
    return false;
  int level = 0;
  // The indentation takes room from the text. With "3" in the level field, an offset of 1 and a
  // symbol field, the level is 3 - 1 + 1 = 3, so three indent widths are added to what is needed.
  // A level below the offset counts as 0.
  if (const int levelField = field.get(FieldAttr::levelField); levelField >= 0) {
    level = toInt(getNode()->readEntry(levelField).value_or(Text())) -
            field.get(FieldAttr::levelOffset);
    level = std::max(level, 0) + (field.get(FieldAttr::symbolDataField) >= 0);  // as wide as a sign
  }
  // The text is measured for the object it belongs to: the bar for a label, the row for a cell.
  const GfObject* const owner = side_ == RyTablePosition::none ? getBar() : getShowingObject();
  const int needed = field.get(FieldAttr::textWidth, owner) + field.get(FieldAttr::leftMargin) +
                     field.get(FieldAttr::rightMargin) + level * field.get(FieldAttr::indentWidth);
  // Each further line may stay half empty, as words are kept together.
  const int lines =
      std::max({1, field.get(FieldAttr::lineCount), field.get(FieldAttr::maxLineCount)});
  return needed * view.getPixelScale().x > rects->visibleField.width * (lines + 1) / 2;
}

FieldInView ShownField::describe(RyBarView& view, Point pixel) const {
  return {
      .node = getNode(),
      .location = side_ == RyTablePosition::none ? RyLocationEnum::diagram : RyLocationEnum::table,
      .box = getBox(),
      .fieldIndex = getIndex(),
      .at = pixel,
      .rects = getRects(view).value_or(FieldRects())};
}

void ShownField::scrollIntoView(RyBarView& view) const {
  const auto* const row = dynamic_cast<const GfBandBox*>(getShowingObject());
  // Labels and boxes are not scrolled to; their fields stay where they are.
  if (!row || side_ == RyTablePosition::none) return;
  scrollRowIntoView(view, *getNode());
  // Measured after the row has been scrolled to, since the field is looked up in the row's present
  // place.
  const std::optional<WorldArea> field = filledArea(chart_->getGfChart(), [&](GfRect& rect) {
    return row->fill(BoxAttr::fieldRect, rect, name_);
  });
  if (!field) return;
  scrollTableTo(view, side_, field->bottomRight.x);
  // The left edge comes second, so that it is the one in view where the column is wider than its
  // pane.
  scrollTableTo(view, side_, field->topLeft.x);
}

void ShownField::mark() const {
  if (getBox()) return void(getBox()->markFormatField(name_));
  GfObject* const shown = getShowingObject();
  // The mark is kept under the node that is drawn, which for a summary bar is not node_. The
  // constructor maps it back to the group's node when `marked` reads it.
  GfNode* const owner = side_ == RyTablePosition::none ? getBar() : getNode();
  if (!shown) return;
  chart_->markedField().setMarkedField(owner, shown, name_);
  shown->delegateSetFieldMarkType(*owner, chart_->getGfChart(), name_, MarkType::shaded);
}

}  // namespace app

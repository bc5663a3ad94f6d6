// The attributes that a node has in one chart; those of bars are in bar_node_attributes.cpp.

#include "api/objects/boxes/box_attributes.h"
#include "api/objects/project/items.h"
#include "engine/core/chart/blinking.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/node_graph.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/collapsing.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"

namespace api {
namespace {

YcAreaObject& bodyOf(const YcStructNode& node) { return *node.getCompoundObject(); }

// Places

void removeFromChart(YcStructNode& node) {
  // The node goes out of the chart first and is then taken from its project node as well; placeAt
  // without a position stops after the first step. The second call still reads the node, so the
  // first must leave it usable.
  removeNodeFromChart(node);
  projectNodeOf(node)->removeChartNode(*node.getChart());
}

// The link that keeps the place of a member while the position's cluster is collapsed, or null.
YcChartLink* linkFromCluster(const YcStructNode& node, const LinkList& clusterLinks) {
  for (YcProjectLink* link : clusterLinks) {
    if (link->getSuccessor() == projectNodeOf(node)) return &link->getChartLink(*node.getChart());
  }
  return nullptr;
}

// Has three outcomes: without a position the node is taken out, in a collapsed cluster only a
// point is noted on the link to the node, and otherwise the node is really placed. The row asks
// for no chart node, so this function finds or makes it itself.
int placeAt(YcProjectNode& projectNode, YcPosition* position, Call& call) {
  YcChart& chart = *call.chart;
  if (!position) {
    // Looks the node up without making one, so removing a node that isn't in the chart answers ok
    // and leaves nothing behind.
    if (YcStructNode* const node = projectNode.findChartNode(chart)) removeNodeFromChart(*node);
    return Result::ok;
  }
  YcStructNode* const node = projectNode.getChartNode(chart);
  if (!node) return Result::unknownChartKind;
  // Has to come before the cell check and the placing, which are both skipped while the cluster is
  // collapsed. If none of the links leads to the node, nothing is stored and the answer is still
  // ok.
  if (const auto links = linksOfCollapsedCluster(*position, chart)) {
    if (YcChartLink* const link = linkFromCluster(*node, *links))
      link->labelPoint = position->stored;
    return Result::ok;
  }
  if (chart.settings.checksCells && isCellTaken(*node, *position)) return Result::cellOccupied;
  placeNodeAtPosition(*node, *position, Reroute::yes);
  return Result::ok;
}

// The counterpart of placeAt. The position is read as well as filled: what it holds on entry tells
// whether a collapsed cluster is meant.
void fillPosition(YcStructNode& node, YcPosition& position) {
  const auto links = linksOfCollapsedCluster(position, *node.getChart());
  if (const YcChartLink* const link = links ? linkFromCluster(node, *links) : nullptr) {
    // Only y is compared with the mark for a missing point; a link without a stored point gives
    // -1, -1 instead of that mark.
    const bool hasPlace = link->labelPoint.y != YcChartLink::noLabelPoint.y;
    position.stored = hasPlace ? link->labelPoint : PointWd{-1, -1};
    return;
  }
  // Comes after the collapsed case, because placeAt doesn't place a member there, and its stored
  // point is answered even if the node isn't shown.
  if (!node.isShown()) refuse(Result::nodeNotPlaced);
  node.getPosition(position);
}

void fillRect(YcStructNode& node, YcRect& rect) {
  if (!node.isShown()) refuse(Result::nodeNotPlaced);
  rect.setRect(node.getBoundingBox());
}

// `change` is collapseNode or expandNode. Charts other than net charts answer unknownAttribute,
// and a structure of another project is refused before anything changes.
template <auto change>
void changeCluster(YcClusterNode& cluster, YcStructure& clusters, Call& call) {
  auto& chart = objectAs<YcNetChart>(*call.chart, Result::unknownAttribute);
  if (clusters.getProject() != chart.getProject()) refuse(Result::foreignObject);
  change({chart, clusters}, cluster);
}

// Looks

int setNodeFormat(YcStructNode& node, YcFormat* format) {
  YcChart& chart = *node.getChart();
  // Bar charts take formats of kind layer only. The class is judged before the owner, so a foreign
  // format of the wrong kind answers wrongClass, not foreignObject. Null passes both tests and is
  // handed on to setFormat.
  if (format && chart.isBarChart() && format->getKind() != FormatKind::layer) {
    return Result::wrongClass;
  }
  if (format && format->getChart() != &chart) return Result::foreignObject;
  node.setFormat(format);
  return Result::ok;
}

YcFormat* ownFormatOf(const YcStructNode& node) {
  // Tree nodes are asked for their own format directly; for other nodes the body may have one, and
  // then its shared format is answered. Null becomes noFormat through the row.
  if (const auto* const inTree = dynamic_cast<const YcWBSNode*>(&node))
    return inTree->getOwnFormat();
  YcFormat* const format = bodyOf(node).getOwnFormat();
  return format ? format->getSharedFormat() : nullptr;
}

// Tells whether that was a change.
bool changeVisibility(YcAreaObject& body, int shown) {
  const Visibility visibility = shown > 0 ? Visibility::shown : Visibility::hidden;
  if (visibility == body.getVisibility()) return false;
  body.setVisibility(visibility);
  return true;
}

bool isVisible(const YcAreaObject& body) { return body.getVisibility() == Visibility::shown; }

void setVisible(YcAreaObject& body, Call& call) {
  // When hiding, the area is reported while the body still counts as shown, and once more after
  // the change. When showing, only the second report applies, and a body that was shown already
  // causes none.
  if (call.value <= 0 && !body.isHidden()) call.chart->invalidateGraphObject(&body);
  if (changeVisibility(body, call.value)) call.chart->invalidateGraphObject(&body);
}

// The priority that callers see is a tenth of the stored one: 7 is stored as 70, and a stored 75
// would read as 7. The row limits values to -999 to 1000, so the product stays within -9990 to
// 10000 and fits int16_t.
constexpr int kPriorityStep = 10;

void setPriority(YcAreaObject& body, Call& call) {
  call.chart->setObjectPriority(body, static_cast<int16_t>(call.value * kPriorityStep));
}

// The count of the walk is kept on the project node, not on the chart node, so a walk in one chart
// should end before another starts for the same node in a second chart.
template <bool first>
YcHilite* walkNodeHilites(YcProjectNode& node, Call& call) {
  const YcStructNode* const chartNode = node.findChartNode(*call.chart);
  if (!chartNode) refuse(Result::noHighlight);
  return nextHiliteOf(node, chartNode->getHilite(), first);
}

void setBlinkHilite(YcAreaObject& body, YcHilite* hilite, Call& call) {
  YcChart& chart = *call.chart;
  body.setBlinkHilite(hilite ? &ofChart(*hilite, &chart) : nullptr);
  if (!hilite) return chart.removeBlinkingObject(body);
  // A body that joins during the lit phase is switched on at once, so that it is in step with the
  // chart's blinking.
  if (chart.blinking().isLit()) body.blinkOn();
  chart.addBlinkingObject(body);
}

// Marks and fields

int markWithLinks(YcStructNode& node, MarkType type) {
  // The links get byFormat looked up by markLinksOf, while the node receives the type just as it
  // was given.
  markLinksOf(*projectNodeOf(node), *node.getChart(), type);
  return node.setMarkType(type);
}

// `mark` is setActiveField or setFieldMarkType. The type is also kept on the project node, from
// where editField restores it when editing ends.
template <auto mark>
void markNodeField(YcStructNode& node, MarkType type, std::u16string_view field) {
  (bodyOf(node).*mark)(type, field);
  projectNodeOf(node)->fieldMarkType = type;
}

void editField(YcStructNode& node, bool edits, std::u16string_view field) {
  const YcFormat* const format = node.getFormat();
  const bool hasText = format && dynamic_cast<const YcTextField*>(format->getField(field));
  // Starting to edit needs a text field of that name in the node's format. Ending isn't refused
  // here, so it still works when the format no longer has the field.
  if (edits && !hasText) refuse(Result::unknownField);
  bodyOf(node).setActiveField(edits ? MarkType::editing : projectNodeOf(node)->fieldMarkType,
                              field);
}

void setFieldColor(YcAreaObject& body, int color, std::u16string_view field) {
  color != 0 ? body.setFieldColor(color, field) : body.removeFieldColor(field);
}

// `step` gets the first or the next color. An empty field name marks the end of the walk, and then
// no color is answered.
template <auto step>
void walkFieldColors(YcAreaObject& body, Call& call) {
  const YcAreaObject::NamedColor found = (body.*step)();
  call.answerText(found.field);
  if (!found.field.empty()) call.answer(found.color);
}

// The rectangle is input too: getFieldRect is handed its present content, and it is changed only
// when the result is ok.
int fillFieldRect(YcStructNode& node, YcRect& rect, std::u16string_view field) {
  RectWd box = rect.getRect();
  const int result = node.getFieldRect(field, box);
  if (result == Result::ok) rect.setRect(box);
  return result;
}

// Rows

constexpr Needs kOfNode = Needs::chartNode | Needs::noLegend;
// Needs::picture only brings waiting layouts up to date and doesn't prove that the node is shown,
// so fillPosition and fillRect test isShown themselves.
constexpr Needs kOfShownNode = kOfNode | Needs::picture;
constexpr Needs kOfBody = Needs::body | Needs::noLegend;
constexpr uint32_t kRepaint = 1;

// The needs of a row decide what its handler receives: with Needs::chart alone the project node,
// with chartNode the YcStructNode, with body its YcAreaObject. Whoever changes the needs of a row
// may have to change the handler's parameter too.
constexpr AttributeRows kChartNodeRows = attributes({
    gets(ChartNodeAttr::isInChart,
         [](YcProjectNode& node, Call& call) { return node.findChartNode(*call.chart) != nullptr; })
        .on(Needs::chart),
    gets(ChartNodeAttr::isShown,
         [](YcProjectNode& node, Call& call) { return node.isShownIn(*call.chart); })
        .on(Needs::chart | Needs::picture),
    sets<removeFromChart>(ChartNodeAttr::removeFromChart)
        .on(kOfShownNode | Needs::noTemplate | Needs::optional),
    sets<placeAt>(ChartNodeAttr::placeAt)
        .on(Needs::chart | Needs::picture | Needs::noLegend | Needs::noTemplate),
    gets<fillPosition>(ChartNodeAttr::position).on(kOfShownNode),
    value(
        ChartNodeAttr::liesInCell,
        [](YcStructNode& node, bool inCell) {
          // Lying in a cell is the opposite of free placement, hence the negation; the getter
          // concludes the same from a missing placement container.
          setChartNodeFreePlacement(node, !inCell);
          node.invalidate();
        },
        [](YcStructNode& node) { return !node.getPlacementContainer(); })
        .on(kOfShownNode),
    gets<fillRect>(ChartNodeAttr::rect).on(kOfShownNode),

    value<setNodeFormat, ownFormatOf>(ChartNodeAttr::format)
        .on(Needs::chartNode)
        .noneIs(Result::noFormat),
    sets(ChartNodeAttr::refitFormat, [](YcStructNode& node) { node.followFormat(); })
        .on(Needs::chartNode | Needs::optional),
    value<setVisible, isVisible>(ChartNodeAttr::visible).on(kOfBody),
    sets<changeVisibility>(ChartNodeAttr::visibleWithoutRepaint).on(kOfBody),
    value<&YcStructNode::setSuppressed, &YcStructNode::isSuppressed>(ChartNodeAttr::suppressed)
        .onOff()
        .on(kOfNode),
    sets<setPriority>(ChartNodeAttr::drawingPriority).in<-999, 1000>().on(kOfBody).then(kRepaint),
    gets(ChartNodeAttr::drawingPriority,
         [](YcAreaObject& body) { return body.getDrawingPriority() / kPriorityStep; })
        .on(kOfBody),
    gets(ChartNodeAttr::expansion,
         [](YcStructNode& node) {
           return node.hasStructureFlag() ? Expansion::collapsed : Expansion::expanded;
         })
        .on(Needs::chartNode),

    sets(ChartNodeAttr::addHilite,
         [](YcStructNode& node, YcHilite& hilite) {
           node.addHilite(&ofChart(hilite, node.getChart()));
         })
        .on(Needs::chartNode)
        .then(kRepaint),
    sets(ChartNodeAttr::removeHilite,
         [](YcStructNode& node, YcHilite& hilite) {
           node.removeHilite(&ofChart(hilite, node.getChart()));
         })
        .on(Needs::chartNode)
        .then(kRepaint),
    gets<walkNodeHilites<true>>(ChartNodeAttr::firstHilite).on(Needs::chart),
    gets<walkNodeHilites<false>>(ChartNodeAttr::nextHilite).on(Needs::chart),
    value<setBlinkHilite, &YcAreaObject::getBlinkHilite>(ChartNodeAttr::blinkHilite)
        .on(Needs::body)
        .noneIs(Result::noHighlight)
        .then(kRepaint),

    value<&YcStructNode::setMarkType, &YcStructNode::getMarkType>(ChartNodeAttr::markType)
        .on(kOfNode),
    sets<markWithLinks>(ChartNodeAttr::markWithLinks).on(kOfShownNode),
    sets<markNodeField<&YcAreaObject::setActiveField>>(ChartNodeAttr::markedField)
        .on(kOfNode)
        .then(kRepaint),
    gets(ChartNodeAttr::markedField,
         [](YcAreaObject& body, Call& call) { return answerMarkedField(&body, call); })
        .on(kOfBody),
    sets<markNodeField<&YcAreaObject::setFieldMarkType>>(ChartNodeAttr::fieldMarkType)
        .on(kOfNode)
        .then(kRepaint),
    gets<&YcAreaObject::getFieldMarkType>(ChartNodeAttr::fieldMarkType).on(kOfBody),
    sets<editField>(ChartNodeAttr::editField).on(kOfShownNode).then(kRepaint),
    sets(ChartNodeAttr::editWindow,
         [](YcAreaObject& body, Call& call) {
           body.setEditValue(call.chart->editValue = call.pointer);
         })
        .on(kOfBody),
    sets<setFieldColor>(ChartNodeAttr::fieldColor).on(Needs::body).then(kRepaint),
    gets<&YcAreaObject::getFieldColor>(ChartNodeAttr::fieldColor).on(kOfBody),
    gets<walkFieldColors<&YcAreaObject::getFirstFieldColor>>(ChartNodeAttr::firstFieldColor)
        .on(kOfBody),
    gets<walkFieldColors<&YcAreaObject::getNextFieldColor>>(ChartNodeAttr::nextFieldColor)
        .on(kOfBody),
    gets<fillFieldRect>(ChartNodeAttr::fieldRect).on(kOfShownNode),

    sets(ChartNodeAttr::attach,
         [](YcAreaObject& body, YcFreeOC& container, Call& call) {
           return attachContainer(body, call.chart, container);
         })
        .on(kOfBody | Needs::picture),
    sets(ChartNodeAttr::detach,
         [](YcAreaObject& body, YcFreeOC& container) {
           return body.detachObject(&container) ? Result::ok : Result::notDetached;
         })
        .on(kOfBody | Needs::optional),
    sets<&YcAreaObject::detachAllObjects>(ChartNodeAttr::detachAll).on(kOfBody | Needs::optional),
    gets<&YcAreaObject::getFirstAttachedObject>(ChartNodeAttr::firstAttached).on(kOfBody),
    gets<&YcAreaObject::getNextAttachedObject>(ChartNodeAttr::nextAttached).on(kOfBody),

    gets(ChartNodeAttr::clusterFrame,
         [](YcClusterNode& cluster, Call& call) { return getClusterFrame(*call.chart, cluster); })
        .on(Needs::chart)
        .noneIs(Result::noFrame),
    sets<changeCluster<collapseNode>>(ChartNodeAttr::collapseCluster).on(Needs::chart),
    sets<changeCluster<expandNode>>(ChartNodeAttr::expandCluster).on(Needs::chart),
});

void repaintNode(Call& call, uint32_t effect) {
  if (effect != kRepaint) return;
  // call.object is no longer the project node here, since findChartNodeFor has put in the chart
  // node or its body. A node invalidates itself, a body goes through the chart.
  if (auto* const node = dynamic_cast<YcStructNode*>(call.object)) return node->invalidate();
  call.chart->invalidateGraphObject(&objectAs<YcAreaObject>(*call.object));
}

}  // namespace

// The refusals that need no chart node come first, so a call that fails there makes none. On
// success call.object may have been exchanged, and the handler and repaintNode work on the new
// object.
int findChartNodeFor(Call& call, uint32_t needs) {
  auto& node = static_cast<YcProjectNode&>(*call.object);
  if (const int result = checkChart(node, call, needs)) return result;
  if (asks(needs, Needs::noLegend) && node.isLegend()) return Result::unknownAttribute;
  if (asks(needs, Needs::noTemplate) && !node.getProject()) return Result::wrongClass;
  if (asks(needs, Needs::picture)) layOutWaitingTrees(YcCmdSystem::of(&call.system));
  if (!asks(needs, Needs::chartNode)) return Result::ok;

  // Only a set that isn't optional makes a missing chart node. Setting markType on an absent node
  // asks for a new one, reading markType answers nodeNotPlaced, and detach, being optional,
  // answers kNothingToSet.
  const bool makes = call.sets && !asks(needs, Needs::optional);
  YcStructNode* const chartNode =
      makes ? node.getChartNode(*call.chart) : node.findChartNode(*call.chart);
  if (!chartNode && makes) return Result::unknownChartKind;
  if (!chartNode) return call.sets ? kNothingToSet : Result::nodeNotPlaced;
  call.object = chartNode;
  if (asks(needs, Needs::body)) call.object = &bodyOf(*chartNode);
  return Result::ok;
}

// `before` exchanges the object, the row handles it, and `after` gets the effect that the row
// named with `then`; repaintNode relies on that exchange.
constexpr Attributes kChartNodeAttributes{
    .rows = kChartNodeRows,
    .base = &kTreeNodeAttributes,
    .before = findChartNodeFor,
    .after = repaintNode,
};

}  // namespace api

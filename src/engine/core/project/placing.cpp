/*
 * Puts chart nodes into the cells of a raster, lifts them out to lie freely, takes them out again,
 * and gathers the nodes in a row or rectangle. cellFor turns a position into a crossing of row and
 * column, and placeChartNodeInCell makes the move, whether a point, the search for a free cell or
 * the end of free placement led to it. A node with a placement container lies freely; otherwise
 * its bands tell where it is. Taking a node out detaches its chart links by default, and they stay
 * unrouted until a later step routes them, so after Reroute::no that is left to the caller.
 */
#include "engine/core/project/placing.h"

#include <algorithm>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/handles.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "engine/layers/compound.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// In all structures, as its chart shows them.
LinkList linksOf(const YcStructNode& chartNode) {
  const YcProjectNode* const node = nodeWithLinksAt(chartNode);
  // Without a project there are no structures to ask, so the node counts as having no links.
  if (!node || !node->getProject()) return {};
  LinkList links;
  for (const YcStructure* structure : node->getProject()->getStructures()) {
    const LinkList own = structure->graphIn(chartNode.getChart()).links(*node);
    links.insert(links.end(), own.begin(), own.end());
  }
  return links;
}

// Links that still have a route keep it; those that detachNodeLinks took out of the picture get a
// new one.
void routeWaitingLinks(YcStructNode& node) { rerouteNodeLinks(node, {.onlyUnrouted = true}); }

// Null, for a node in no band, lies within nothing. A sub-row counts as part of its root row, but
// not the other way round: a bar in sub-row S of row R lies within R, while a bar in R itself does
// not lie within S.
bool liesWithin(const YcBand* own, const YcBand& band) {
  return own && (own == &band || own->getRootBand() == &band);
}

Sides<int32_t> marginsOf(const YcStructNode& node) {
  return node.getFormat() ? node.getFormat()->getMargins() : Sides<int32_t>{};
}

// Sub-rows

YcBand& subRowAt(YcBand& row, int32_t y) {
  for (YcGraphObjBand* subRow : subRowsOf(row)) {
    if (subRow->span().contains(y)) return *subRow;
  }
  // No sub-row holds y, or there are none. The caller tells this case by the missing parent band.
  return row;
}

// Siblings that are no content bands are passed over. Null means that there is no further sub-row
// on that side.
YcBand* neighbourSubRow(const YcBand& subRow, Placement side) {
  const auto step = side == Placement::before ? &YcBand::getPrevSibling : &YcBand::getNextSibling;
  YcBand* neighbour = (subRow.*step)();
  while (neighbour && !neighbour->is(BandType::content)) neighbour = (neighbour->*step)();
  return neighbour;
}

// Whether the bar would lie on another one in a sub-row, its own or not.
bool meetsAnotherBar(const YcCompoundObj& bar, const YcBand& subRow) {
  // The box is tested where it would lie in the sub-row, so the bar need not be moved first, but
  // it must have a row. With its row centred at 100 and the sub-row at 130 the box moves down by
  // 30; in its own sub-row it moves by 0.
  const RectWd box =
      moved(bar.getBoundingBox(), {0, subRow.getCenter() - bar.getRow()->getCenter()});
  return std::ranges::any_of(subRow.getObjects(), [&](const Ref<YcGraphObject>& other) {
    return other.get() != &bar && other->isKindOf(YcCompoundObj::classId) &&
           other->overlapsRect(box);
  });
}

// Towards the nearer edge of its sub-row, seen from y.
void stepAsideFromOverlap(YcBarNode& node, int32_t y, Reroute reroute) {
  // Reads the row the bar lies in, so the bar has to be placed before this is called.
  YcBand& subRow = *node.getRow();
  if (!subRow.getParentBand() || !meetsAnotherBar(node.getBar(), subRow)) return;
  // In a sub-row whose middle is at 110, a y of 104 leads to the one before, and 110 or more to
  // the one after.
  const Placement side = y < subRow.span().middle() ? Placement::before : Placement::after;
  YcBand* target = neighbourSubRow(subRow, side);
  // Just the next sub-row on that side is tried. If it is missing, has another code or is taken at
  // this place too, a new one is made right beside the present one.
  if (!target || !matchesSubRowCode(*target, node.subRowCode) ||
      meetsAnotherBar(node.getBar(), *target)) {
    target = &createSubRowBand(node.getBarChart(), *subRow.getParentBand(), side, &subRow);
  }
  placeChartNodeInCell(node, target, node.getColumn(), reroute);
}

// Cells

Crossing cellFor(const YcPosition& position, const YcChart& chart) {
  // Either band of the result may be null, where the position meets none or the search below runs
  // past the last band. placeChartNodeInCell refuses such a cell.
  const YcRaster& raster = chart.getRaster();
  Crossing cell = position.getRasterPosition(raster);
  if (!cell.row || !cell.column) return cell;
  for (const Axis axis : bothAxes) {
    if (chart.isNetChart() && !cell[axis]->is(BandType::nodesOrLinks)) {
      cell[axis] = raster.getNextBand(axis, cell[axis], BandType::nodesOrLinks);
    }
  }
  // Asked again for null, as the search above may have found nothing. The row alone is tested for
  // being a rank, but both bands are exchanged for their node bands.
  if (position.cellFlag && cell.row && cell.column && cell.row->is(BandType::rank)) {
    cell = {cell.row->getNodeBand(), cell.column->getNodeBand()};
  }
  return cell;
}

// Along the flow a cluster border counts as well, so that a cluster at the very start is noticed:
// the node then gets a new band in front of the border instead of the first node band behind it.
// Across the flow borders are not looked at.
YcBand* firstBandForNodes(YcChart& chart, Axis axis) {
  const bool alongFlow = axis == chart.getOrientation();
  const BandType types = alongFlow ? BandType::nodes | BandType::clusterBorder : BandType::nodes;
  YcBand* const first = chart.getRaster().getFirstBand(axis, types);
  if (first && !first->is(BandType::clusterBorder)) return first;
  return chart.createBand(axis, Placement::atStart, nullptr);
}

// Makes a band at the edge when there is no further one, so the result can be used without a test
// for null.
YcBand* nextBandForNodes(YcChart& chart, const YcBand& band, bool backwards) {
  const YcRaster& raster = chart.getRaster();
  const Axis axis = band.getOrientation();
  const auto step = backwards ? &YcRaster::getPrevBand : &YcRaster::getNextBand;
  YcBand* const next = (raster.*step)(axis, band.getRootBand(), BandType::nodesOrLinks, {});
  if (next) return next;
  return chart.createBand(axis, backwards ? Placement::atStart : Placement::atEnd, nullptr);
}

// Free placement

void liftOutOfCell(YcStructNode& node) {
  YcChart& chart = *node.getChart();
  for (YcProjectLink* link : linksOf(node)) {
    // The far end decides: a link whose other node is not shown in this chart is left as it is.
    const bool isStart = link->getPredecessor() == projectNodeOf(node);
    if (!link->getEnd(isStart ? LinkEnd::end : LinkEnd::start)->isShownIn(chart)) continue;
    if (YcChartLink* const chartLink = link->findChartLink(chart)) chartLink->detach();
    setRoutingKind(chart, *link, RoutingKind::direct);
  }

  const YcAreaObject& body = *node.getCompoundObject();
  // Place and size are taken while the node still lies in its cell, so that it stays where it was
  // seen once the container takes over.
  const RectWd box = body.getBoundingBox();
  const SizeWd size{body.getWidth(), body.getHeight()};
  // The links to be drawn anew were detached in the loop above, hence no marking here.
  removeNodeFromChart(node, false);

  const auto container = make<YcFreeRectOC>(chart.getSystem());
  container->setFreeObject(&node);
  container->reportFreeObject = true;
  // The node must know its container before the container goes into the chart and gets its place,
  // for from here on this is what marks the node as free.
  node.setPlacementContainer(container.get());
  container->insertIntoChart();
  container->setPlacement(ContainerValues::world, {box.x1, box.y1}, size);
}

// The middle of the box chooses the cell: a box from 100 to 140 in x and 20 to 40 in y goes into
// the cell at (120, 30). If there is no cell, the placing refuses before it changes anything and
// the node stays free. Links are left to setChartNodeFreePlacement, which routes them afterwards.
void dropIntoCell(YcStructNode& node) {
  const RectWd box = node.getBoundingBox();
  Local<YcCellPosition> position(node.getChart()->getSystem());
  position.setPositionViaWd(node.getChart()->getRaster(),
                            {along(box, Axis::x).middle(), along(box, Axis::y).middle()});
  const Crossing cell = cellFor(position, *node.getChart());
  placeChartNodeInCell(node, cell.row, cell.column, Reroute::no);
}

// The corner is that of the shape inside the margins, while the container includes them: for
// corner (200, 100) with margins of 5 at the left and 3 at the top it goes to (195, 97). The node
// must have a container.
void moveFreeNode(YcStructNode& node, PointWd corner) {
  YcFreeRectOC& container = *node.getPlacementContainer();
  const Sides<int32_t> margins = marginsOf(node);
  container.setPlacement(ContainerValues::world, {corner.x - margins.left, corner.y - margins.top},
                         container.getOwnSize());
  // No link was detached for this move, so routing the waiting ones would not be enough.
  rerouteNodeLinks(node);
}

// Null for what is no bar of a node.
YcProjectNode* findNodeOfBar(YcGraphObject* object) {
  const YcCompoundObj* const bar = asBar(object);
  auto* const node = bar ? dynamic_cast<YcProjectNode*>(bar->getOwner()) : nullptr;
  return node && node->isA() != YcBundleNode::classId ? node : nullptr;
}

}  // namespace

// The tests come before the first change, which is what lets a refusal leave the node in place.
void placeChartNodeInCell(YcStructNode& node, YcBand* row, YcBand* column, Reroute reroute) {
  if (!row || !column) refuse(Result::noBand);
  YcChart& chart = *node.getChart();
  if (row->getChart() != &chart || column->getChart() != &chart) refuse(Result::foreignObject);
  if (chart.isBarChart() && !column->is(BandType::time)) refuse(Result::noTimeBand);
  // A bar in a sub-row of the given row counts as lying there, so naming the root row does not
  // pull it out of its sub-row.
  if (liesWithin(node.getRow(), *row) && liesWithin(node.getColumn(), *column)) return;
  YcAreaObject& body = *node.getCompoundObject();
  {
    // Asked before the removal, after which the node is no longer shown.
    const bool movesInNet = node.isShown() && chart.isNetChart();
    const SuspendUpdates frames(chart, movesInNet ? Updates::frames : Updates::none);
    if (node.isShown()) {
      // The node may move within its own row or column and be the last object there. The bands it
      // leaves are therefore kept while it is taken out, and a sub-row that is the target is held
      // as well.
      const KeepEmptiedBands keep(chart.getRaster());
      const HoldBand hold(row->getParentBand() ? row : nullptr);
      removeNodeFromChart(node);
    }
    // Makes up for removeNodeFromChart, which has just struck a shown body off the list of
    // prioritized objects.
    if (body.getDrawingPriority() != 0) chart.addPrioritizedObject(body);
    chart.placeNode(node, *row, *column);
  }
  const auto* const bar = kindCast<YcCompoundObj>(&body);
  if (bar && bar->blinks) chart.addBlinkingObject(body);
  if (reroute == Reroute::yes) routeWaitingLinks(node);
}

void placeNodeAtPosition(YcStructNode& node, const YcPosition& position, Reroute reroute) {
  // A free node has its links routed at once by the move, whatever `reroute` says.
  if (node.getPlacementContainer()) return moveFreeNode(node, position.getWorldPosition());
  Crossing cell = cellFor(position, *node.getChart());
  auto* const barNode = kindCast<YcBarNode>(&node);
  // The point has a say in the sub-row just for bars, in charts with that setting. Other cases, a
  // missing row among them, go straight to the placing, which also does the refusing.
  if (!barNode || !barNode->getBarChart().barSettings.pointChoosesSubRow || !cell.row ||
      position.getKind() != PositionKind::point) {
    return placeChartNodeInCell(node, cell.row, cell.column, reroute);
  }
  const int32_t y = position.getWorldPosition().y;
  YcBand& row = subRowAt(*cell.row, y);
  const bool isSubRow = row.getParentBand();
  placeChartNodeInCell(node, &row, cell.column, reroute);
  // Comes after the placing because the test for overlap needs the bar at its new x. It is also
  // made when the bar already lay in this sub-row.
  if (isSubRow) stepAsideFromOverlap(*barNode, y, reroute);
}

// Works on the raster position as it is, without the corrections of cellFor. A missing band means
// not taken, dummy cells do not count, and objects in the sub-rows do.
bool isCellTaken(const YcStructNode& node, const YcPosition& position) {
  const Crossing cell = position.getRasterPosition(node.getChart()->getRaster());
  if (!cell.row || !cell.column) return false;
  const auto liesThere = [&](const Ref<YcGraphObject>& object) {
    return object != node.getCompoundObject() && dynamic_cast<YcAreaObject*>(object.get()) &&
           object->isA() != YcDummyCell::classId && liesWithin(object->getColumn(), *cell.column);
  };
  const auto holdsOne = [&](const Ref<YcBand>& band) {
    return std::ranges::any_of(band->getObjects(), liesThere);
  };
  return holdsOne(cell.row) || std::ranges::any_of(cell.row->subBands(), holdsOne);
}

void insertChartNodeAtCell(YcStructNode& node, YcBand* row, YcBand* column, bool backwards,
                           Reroute reroute) {
  YcChart& chart = *node.getChart();
  Crossing cell{row, column};
  for (const Axis axis : bothAxes) {
    // If one band is missing, the other is not used either: both axes start at their first band.
    if (!row || !column) cell[axis] = firstBandForNodes(chart, axis);
    cell[axis] = cell[axis]->getNodeBand();
  }
  // A reference into `cell`, so that the loop moves the cell itself while the band across the flow
  // stays.
  YcBand*& alongFlow = cell[chart.getOrientation()];
  // An object may be known to its row or to its column, so both are asked. With bands 3 and 4
  // taken the search from 3 ends at 5, or at 2 when it runs backwards from 4. It comes to an end
  // because nextBandForNodes adds an empty band at the edge.
  while (cell.row->getObjectInCrossband(*cell.column) ||
         cell.column->getObjectInCrossband(*cell.row)) {
    alongFlow = nextBandForNodes(chart, *alongFlow, backwards)->getNodeBand();
  }
  placeChartNodeInCell(node, cell.row, cell.column, reroute);
}

void setChartNodeFreePlacement(YcStructNode& node, bool free) {
  const bool isFree = node.getPlacementContainer();
  if (free != isFree) free ? liftOutOfCell(node) : dropIntoCell(node);
  // Done even if the placement stays as it is, so links that wait from an earlier step are routed
  // too.
  routeWaitingLinks(node);
}

void detachNodeLinks(YcStructNode& node) {
  for (const YcProjectLink* link : linksOf(node)) {
    if (YcChartLink* const chartLink = link->findChartLink(*node.getChart())) chartLink->detach();
  }
}

// A body leaves the list of prioritized objects even when its node is not shown. After that a free
// node loses its container, and another one leaves the raster.
void removeNodeFromChart(YcStructNode& node, bool markLinks) {
  YcChart& chart = *node.getChart();
  YcAreaObject& body = *node.getCompoundObject();
  if (body.getDrawingPriority() != 0) chart.removePrioritizedObject(body);
  if (!node.isShown()) return;
  if (markLinks) detachNodeLinks(node);
  if (node.getPlacementContainer()) return dropPlacementContainer(node);
  chart.removeNode(node);
}

void dropPlacementContainer(YcStructNode& node) {
  // Holds the container while the node lets go of it, which could otherwise be its end.
  const Ref<YcFreeRectOC> container = node.getPlacementContainer();
  if (!container) return;
  container->removeFromChart();
  node.setPlacementContainer(nullptr);
}

// An empty list and nothing are different answers: the first means a collapsed cluster without
// outgoing links, the second that the position is to be treated like others.
std::optional<LinkList> linksOfCollapsedCluster(const YcPosition& position, const YcChart& chart) {
  const auto* const inCluster = dynamic_cast<const YcClusterPosition*>(&position);
  if (!inCluster || !inCluster->getClusterStructure()) return std::nullopt;
  const YcProjectNode* const cluster = inCluster->getClusterNode();
  if (!cluster || !cluster->isCollapsedIn(chart)) return std::nullopt;
  return inCluster->getClusterStructure()->graph().links(*cluster, LinkDirection::outgoing);
}

std::vector<YcStructNode*> collectShownChartNodes(const YcChart& chart) {
  std::vector<YcStructNode*> shown;
  if (!chart.getProject()) return shown;
  for (const YcProjectNode* node : chart.getProject()->getNodes()) {
    if (node->isShownIn(chart)) shown.push_back(node->findChartNode(chart));
  }
  return shown;
}

std::vector<YcProjectNode*> collectNodesInRow(const YcBand& row) {
  NodeList nodes;
  const auto collect = [&](const YcBand& band) {
    for (const Ref<YcGraphObject>& object : band.getObjects()) {
      if (YcProjectNode* const node = findNodeOfBar(object.get())) nodes.push_back(node);
    }
  };
  // Bars in the row itself come before those in its sub-rows.
  collect(row);
  for (const Ref<YcBand>& subRow : row.subBands()) collect(*subRow);
  return nodes;
}

std::vector<YcProjectNode*> collectNodesInRow(YcBand& row, Span x) {
  NodeList nodes;
  const auto collect = [&](YcBand& band) {
    auto* const bars = kindCast<YcGraphObjBand>(&band);
    if (!bars) return;
    const std::size_t own = nodes.size();
    bars->findLastNear(x, [&](YcGraphObject& object) {
      if (YcProjectNode* const node = findNodeOfBar(&object)) nodes.push_back(node);
      // False keeps the search going, so that it does not stop at the first bar found.
      return false;
    });
    // The search runs from the last bar to the first, so what this band added is turned round. If
    // the row gave a and the sub-row gives c and b, reversing from index 1 yields a, b, c.
    std::reverse(nodes.begin() + own, nodes.end());
  };
  collect(row);
  for (const Ref<YcBand>& subRow : row.subBands()) collect(*subRow);
  return nodes;
}

std::vector<YcProjectNode*> collectNodesInRect(YcChart& chart, const RectWd& rect, bool inside) {
  NodeList nodes;
  for (const YcStructNode* node : collectShownChartNodes(chart)) {
    // A free node lies in no row, so the row is asked for just when the node is placed in one.
    if (node->isPlaced() && node->getRow()->isHidden()) continue;
    const RectWd box = node->getBoundingBox();
    const Sides<int32_t> margins = marginsOf(*node);
    const RectWd shape{box.x1 + margins.left, box.y1 + margins.top, box.x2 - margins.right,
                       box.y2 - margins.bottom};
    // Margins wider than the box would turn the shape inside out: a width of 10 less 6 on either
    // side is -2. Such nodes, and those with an empty box, have no shape to find.
    if (box == RectWd{} || widthOf(shape) < 0 || heightOf(shape) < 0) continue;
    // A shape lies inside if uniting it with the rectangle does not enlarge the rectangle. For x
    // from 0 to 50, a shape from 40 to 60 gives 0 to 60: it touches, but is not inside.
    if (inside ? unite(shape, rect) == rect : touches(shape, rect)) {
      nodes.push_back(projectNodeOf(*node));
    }
  }
  return nodes;
}

// The layers come first, since the ends of the links depend on where the layers are.
void showChangedBar(YcBarNode& node) {
  node.getBar().layersChanged();
  node.invalidate();
  rerouteLinksOfNode(node);
}

void invalidateNodeInCharts(const YcProjectNode& node) {
  for (const Ref<YcStructNode>& chartNode : node.getChartNodes()) {
    chartNode->invalidate();
    const auto* const barNode = dynamic_cast<const YcBarNode*>(chartNode.get());
    // An attached box is invalidated by itself, in addition to its node.
    if (barNode && barNode->getBox()) barNode->getBox()->invalidate();
  }
}

}  // namespace engine

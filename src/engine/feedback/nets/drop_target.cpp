/*
 * Finds where a drop lands from the bands of the raster around the pointer. With track snapping
 * off on both axes the answer is the centre of the cell; otherwise a DropSearch is made for one
 * call. It first picks a lane on both axes, then looks for the neighbouring band on the pointer's
 * side, and from what occupies the two decides between the middle of a cell, a track and a link.
 * The lanes are shared state: looking up an occupant on one axis reads the lane of the other. The
 * overload with a limit repeats the search at two corners and compares the results.
 */
#include "engine/feedback/nets/drop_target.h"

#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/feedback/phantom.h"
#include "engine/graph/chart_node.h"
#include "engine/links/annotated_section.h"
#include "engine/links/port.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"

namespace engine {
namespace {

constexpr BandType kNodesOrBorders = BandType::nodes | BandType::clusterBorder;
constexpr BandType kDropBands = BandType::nodesOrLinks | BandType::clusterBorder;

// Null counts as no border, so loops that step from band to band also end where the bands do.
bool isClusterBorder(const YcBand* band) { return band && band->is(BandType::clusterBorder); }

// Null for an object that is no cell, and for a cell whose owner is not a project node.
YcProjectNode* nodeOfCell(YcGraphObject& object) {
  auto* const cell = dynamic_cast<YcCell*>(&object);
  return cell ? dynamic_cast<YcProjectNode*>(cell->getOwner()) : nullptr;
}

// The head of the link that a section or an annotation belongs to.
YcUnqLinkSect* headOfLinkPart(YcGraphObject& object) {
  // An annotation knows its section directly; any other part has to be a section, which is either
  // the head itself or finds it along the chain.
  if (auto* const cell = dynamic_cast<YcLinkAnnCell*>(&object)) return cell->getOwnerSection();
  auto* const section = dynamic_cast<YcLinkSection*>(&object);
  if (!section) return nullptr;
  return section->asUnique() ? section->asUnique() : section->findInChain();
}

// It leads from one band of that axis to the next.
bool crossesBands(const YcUnqLinkSect* head, Axis axis) {
  return head && head->getBand() && head->getBand()->getOrientation() == across(axis);
}

// A node's 6 × 6 hot regions have its margins as their rim.
bool isInsideOfMargins(HotRegion region) {
  // Regions count from 1, row by row. Region 8 has index 7, so row 1 and column 1, and is inside;
  // region 7 has index 6, so row 1 and column 0, and lies on the rim. A value of 0 gives index -1
  // and is not inside.
  constexpr int side = 6;
  const int index = static_cast<int>(region) - 1;
  const auto isInner = [](int place) { return place >= 1 && place < side - 1; };
  return index >= 0 && isInner(index / side) && isInner(index % side);
}

class DropSearch {
 public:
  DropSearch(const YcChart& chart, PointWd pointer, const DropRules& rules)
      : chart_(chart), raster_(chart.getRaster()), pointer_(pointer), rules_(rules) {}

  DropTarget run() {
    // Both lanes have to be known before a neighbour is sought, because occupantOf dereferences
    // the band of the crossing lane.
    for (const Axis axis : bothAxes) lanes_[axis] = laneAtPointer(axis);
    DropTarget target{.point = {lanes_.column.place, lanes_.row.place}};
    for (const Axis axis : bothAxes) {
      lanes_[axis].neighbour = findNeighbour(axis);
      target.onTrack[axis] = rules_.trackSnapEnabled[axis] && liesBetweenOccupants(axis);
    }
    // Has to come before the choice between two tracks: it skips an axis while the other one is on
    // a track, so it changes nothing when both are.
    if (rules_.findsLinks) dropOnLink(target);
    // Near a corner of a cell both axes may qualify. Keeping to the track of the last drop stops
    // the result from flipping between them as the pointer moves about there.
    if (target.onTrack.row && target.onTrack.column) {
      target.onTrack =
          rules_.wasOnTrack != PerAxis<bool>{} ? rules_.wasOnTrack : PerAxis<bool>{true, false};
    }
    // The coordinate on the other axis stays at the place of its lane, normally the middle of the
    // cell.
    for (const Axis axis : bothAxes) {
      if (target.onTrack[axis]) return ontoTrack(target, axis);
    }
    // No track was chosen, so a lane that is a cluster border gives way to the band beyond it, and
    // the drop lands in the middle of that one.
    for (const Axis axis : bothAxes) {
      const Lane& lane = lanes_[axis];
      if (lane.neighbour && isClusterBorder(lane.band) && !isClusterBorder(lane.neighbour)) {
        along(target.point, axis) = lane.neighbour->getCenter();
      }
    }
    return target;
  }

 private:
  // The row or the column of the drop.
  struct Lane {
    // Null where there is no band to drop into; the range is then that of a cell of default size.
    YcBand* band = nullptr;
    Span range;
    int32_t place = 0;            // where a drop into it lands
    YcBand* neighbour = nullptr;  // on the pointer's side of that place
  };

  int32_t pointerOn(Axis axis) const { return along(pointer_, axis); }
  // Needs the place of the lane. A pointer exactly on it counts as being on the start side.
  Edge sideOfPointer(Axis axis) const {
    return lanes_[axis].place < pointerOn(axis) ? Edge::end : Edge::start;
  }

  // A border band runs through the whole chart, but a frame need not have its border where the
  // pointer is. Null if there is none at that spot.
  YcFrame* frameAtPointer(YcBand& border) const {
    const int32_t at = pointerOn(across(border.getOrientation()));
    return dynamic_cast<YcFrame*>(border.getObjectInCrossrange({at, at}));
  }

  YcBand* bandAtPointer(Axis axis) const {
    YcBand* band = raster_.getBandAt(axis, pointerOn(axis));
    if (band && band->is(BandType::fixed)) {
      const int number = raster_.getBandNo(*band);
      // Leading fixed bands are passed over: the first row if its extent is at most 2, and the
      // first two columns. Other fixed bands are kept, and laneAtPointer gives them a default
      // range.
      const bool leads = axis == Axis::row ? number == 0 && band->extent() <= 2 : number < 2;
      if (leads) band = raster_.getNextBand(axis, band, kDropBands);
    }
    if (isClusterBorder(band) && !rules_.stopsAtClusterBorders) {
      return raster_.getNextBand(axis, band, BandType::nodesOrLinks);
    }
    // A border is returned only if a frame has its edge there at the pointer. laneAtPointer relies
    // on this when it dereferences the frame.
    while (isClusterBorder(band) && !frameAtPointer(*band)) {
      band = raster_.getNextBand(axis, band, kDropBands);
    }
    return band;
  }

  // Outside of the bands the cells go on in their default size.
  Lane laneAtPointer(Axis axis) const {
    YcBand* band = bandAtPointer(axis);
    // A link band cannot hold the drop, so the next node band takes it. The pointer may then lie
    // before the range of its own lane.
    if (band && band->is(BandType::link)) band = raster_.getNextBand(axis, band, BandType::nodes);
    const Span range =
        band && band->is(kDropBands) ? band->span() : getRangeAt(raster_, axis, pointerOn(axis));
    if (!isClusterBorder(band)) return {band, range, range.middle()};
    const int32_t border = frameAtPointer(*band)->getSpaceInBand(*band);
    // The place is set off by the frame's space from the far end of an opening border, or from the
    // near end of another one. With a span from 100 to 160 and a space of 20 that is 140 or 120.
    return {band, range, band->is(BandType::opening) ? range.to - border : range.from + border};
  }

  // The crossing lane must have a band. Bands whose node band is of no suitable type count as
  // empty; otherwise the rules' own lookup takes precedence over the raster's.
  YcGraphObject* occupantOf(YcBand& band, Axis axis) const {
    YcBand &own = *band.getNodeBand(), &cross = *lanes_[across(axis)].band->getNodeBand();
    constexpr BandType withCells = kDropBands | BandType::center;
    if (!own.is(withCells) || !cross.is(withCells)) return nullptr;
    if (rules_.occupantOf) return rules_.occupantOf(own, cross);
    YcGraphObject* const object = cross.getObjectInCrossband(own);
    return object ? object : own.getObjectInCrossband(cross);
  }

  // A link is recognised by the project link of its head, an area object by its owner.
  bool showsDragged(YcGraphObject& object) const {
    if (auto* const head = dynamic_cast<YcUnqLinkSect*>(&object)) {
      return head->getProjectLink() == rules_.dragged;
    }
    const auto* const area = dynamic_cast<const YcAreaObject*>(&object);
    return area && area->getOwner() == rules_.dragged;
  }

  // Well inside of a node the pointer means the node itself, so no track beside it is offered.
  bool isPointedAt(YcGraphObject& object) const {
    const YcProjectNode* const node = nodeOfCell(object);
    const YcStructNode* const shown = node ? node->findChartNode(chart_) : nullptr;
    return shown && isInsideOfMargins(shown->identifyHotRegion(pointer_));
  }

  // Null unless the pointer is beside another object than the dragged one, and off its middle.
  YcBand* findNeighbour(Axis axis) const {
    const Lane& lane = lanes_[axis];
    const YcBand* const cross = lanes_[across(axis)].band;
    // Rows need a node band for the crossing column, while columns also accept a border for the
    // crossing row.
    if (!lane.band || !lane.band->is(kNodesOrBorders) || !cross ||
        !cross->is(axis == Axis::row ? BandType::nodes : kNodesOrBorders)) {
      return nullptr;
    }
    YcGraphObject* const occupant = occupantOf(*lane.band, axis);
    if (!occupant || showsDragged(*occupant) || isPointedAt(*occupant)) return nullptr;

    const Edge side = sideOfPointer(axis);
    const int32_t toEdge =
        side == Edge::end ? lane.range.to - pointerOn(axis) : pointerOn(axis) - lane.range.from;
    // In a range from 100 to 200, a pointer at 150 is 50 away from the edge and finds no
    // neighbour; at 170 it is 30 away and does. Outside of the range the distance is negative,
    // which passes too. A border has its place off the middle, so the test does not apply to it.
    if (!isClusterBorder(lane.band) && toEdge >= lane.range.length() / 2) return nullptr;
    YcBand* band = raster_.getNeighbor(*lane.band, side, BandType::any);
    while (isClusterBorder(band) && !frameAtPointer(*band)) {
      band = raster_.getNeighbor(*band, side, BandType::any);
    }
    // Fixed and adjusting bands are no place to drop beside.
    return band && !band->is(BandType::fixed | BandType::adjust) ? band : nullptr;
  }

  bool liesBetweenOccupants(Axis axis) const {
    const Lane& lane = lanes_[axis];
    if (!lane.neighbour) return false;
    if (!rules_.stopsAtClusterBorders && !lane.neighbour->is(BandType::nodes)) return false;
    // Between two adjoining borders there is a track whatever occupies them.
    if (isClusterBorder(lane.band) && isClusterBorder(lane.neighbour)) return true;
    // Not null, since findNeighbour returns a band only when this cell is occupied.
    YcGraphObject* const own = occupantOf(*lane.band, axis);
    YcGraphObject* const other = occupantOf(*lane.neighbour, axis);
    // One object that covers both cells leaves no room for a track between them.
    return other && other != own && !showsDragged(*other) && !belongTogether(*own, *other, axis);
  }

  // Two parts of one link, or a node and a link that leads from it into the other cell.
  static bool belongTogether(YcGraphObject& a, YcGraphObject& b, Axis axis) {
    // Two link parts are settled by their heads alone. With a single link part the other object
    // has to be a node at one end of that link; with none, head stays null and the answer is no.
    const YcUnqLinkSect *const headA = headOfLinkPart(a), *const headB = headOfLinkPart(b);
    if (headA && headB) return headA == headB;
    const YcUnqLinkSect* const head = headA ? headA : headB;
    const YcProjectNode* const node = nodeOfCell(headA ? b : a);
    const YcProjectLink* const link = crossesBands(head, axis) ? head->getProjectLink() : nullptr;
    return node && link && (link->getPredecessor() == node || link->getSuccessor() == node);
  }

  // The link that runs through the cell, or the first one that comes into the node there.
  const YcUnqLinkSect* linkInto(Axis axis) const {
    if (!lanes_.row.band || !lanes_.column.band) return nullptr;
    YcGraphObject* const occupant = occupantOf(*lanes_[axis].band, axis);
    if (!occupant) return nullptr;
    if (const YcUnqLinkSect* const head = headOfLinkPart(*occupant)) {
      return crossesBands(head, axis) ? head : nullptr;
    }
    const YcProjectNode* const node = nodeOfCell(*occupant);
    const YcStructNode* const shown = node ? node->findChartNode(chart_) : nullptr;
    if (!shown) return nullptr;
    for (const Ref<YcPort>& port : shown->getPorts()) {
      // Links come into a node from the top when rows are concerned, and from the left for
      // columns.
      if (port->getCode().side() != (axis == Axis::row ? Side::top : Side::left)) continue;
      if (const YcUnqLinkSect* const head = port->findInChain()) return head;
    }
    return nullptr;
  }

  void dropOnLink(DropTarget& target) const {
    for (const Axis axis : bothAxes) {
      // Once a link is found between rows, its track also keeps the columns from being tried. An
      // axis that is already on a track itself is not skipped: the link then replaces that track.
      if (!rules_.trackSnapEnabled[axis] || target.onTrack[across(axis)]) continue;
      const YcUnqLinkSect* const head = linkInto(axis);
      const YcAreaObject* const annotation = head ? head->getAnnotationObject() : nullptr;
      const YcBand* const band = annotation ? annotation->getRowOrColumn(axis) : nullptr;
      if (!band) continue;
      along(target.point, axis) = band->to();
      target.onTrack[axis] = target.isOnLink = true;
    }
  }

  DropTarget ontoTrack(DropTarget target, Axis axis) const {
    if (target.isOnLink) {
      // The place may be set off from the middle by a cluster border, which does not matter for a
      // drop on a link.
      along(target.point, across(axis)) = lanes_[across(axis)].range.middle();
      return target;
    }
    const Lane& lane = lanes_[axis];
    // The drop belongs before the border if the lane is a border itself, or if the neighbouring
    // border lies on the start side of the pointer's cell.
    if (isClusterBorder(lane.band) ||
        (isClusterBorder(lane.neighbour) && pointerOn(axis) < lane.place)) {
      target.sideOfClusterBorder = Placement::before;
    }
    along(target.point, axis) =
        sideOfPointer(axis) == Edge::end ? lane.band->to() : lane.band->from();
    return target;
  }

  const YcChart& chart_;
  const YcRaster& raster_;
  const PointWd pointer_;
  // Held by reference, so the rules have to outlive the search.
  const DropRules& rules_;
  PerAxis<Lane> lanes_;
};

}  // namespace

DropTarget computeDropPosition(const YcChart& chart, PointWd pointer, const DropRules& rules) {
  if (rules.trackSnapEnabled == PerAxis<bool>{}) return {.point = getCellCentre(chart, pointer)};
  return DropSearch(chart, pointer, rules).run();
}

DropTarget computeDropPosition(const YcChart& chart, PointWd pointer, const DropRules& rules,
                               const RectWd& limit) {
  DropTarget target = computeDropPosition(chart, pointer, rules);
  const DropTarget first = computeDropPosition(chart, {limit.x1, limit.y1}, rules);
  const DropTarget last = computeDropPosition(chart, {limit.x2, limit.y2}, rules);
  for (const Axis axis : bothAxes) {
    const int32_t at = along(target.point, axis);
    // The comparison is with the drops at the corners, not with the limit itself, so the result
    // still is a cell or a track. If the first corner drops at 500, a target at 300 becomes 500
    // and takes over that corner's track on this axis; the other axis keeps its own.
    const DropTarget* const corner = at < along(first.point, axis)  ? &first
                                     : at > along(last.point, axis) ? &last
                                                                    : nullptr;
    if (!corner) continue;
    along(target.point, axis) = along(corner->point, axis);
    target.onTrack[axis] = corner->onTrack[axis];
    target.sideOfClusterBorder = corner->sideOfClusterBorder;
    target.isOnLink = false;
  }
  return target;
}

}  // namespace engine

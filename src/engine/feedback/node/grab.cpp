/*
 * Works out what a drag has taken hold of: the times under the pointer, and the rectangles and
 * lines to show around it. GrabbedTimes keeps the pointer's time and two dates from the grab and
 * derives those for a later point through a TimeRuler. For shapes, rectOfObject looks for a
 * rectangle in the chart; outlineAround falls back to a size when there is none, while
 * figureOfList leaves such a member out. Both give coordinates relative to the pointer, so the
 * shape can be moved along with it.
 */
#include "engine/feedback/node/grab.h"

#include <set>
#include <tuple>
#include <unordered_set>

#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/links/band_lines.h"
#include "engine/links/chart_link.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/rect.h"

namespace engine {
namespace {

constexpr SizeWd kUnknownNodeSize{1000, 1000};

RectWd aroundMiddle(SizeWd size) {
  // Both halves round towards zero, so the origin stays in the middle: a width of 5 goes from -2
  // to 2.
  return {-size.width / 2, -size.height / 2, size.width / 2, size.height / 2};
}

YcStructNode* chartNodeOf(const KlObject* object, const YcChart& chart) {
  const auto* const node = dynamic_cast<const YcProjectNode*>(object);
  return node ? node->findChartNode(chart) : nullptr;
}

// Empty for a link that is not shown or not drawn, which then adds no lines.
std::vector<PointWd> routeOf(const YcProjectLink& link, const YcChart& chart) {
  const YcChartLink* const shown = link.findChartLink(chart);
  return shown && shown->isDrawn() ? shown->getSection()->getPoints() : std::vector<PointWd>{};
}

std::vector<Line> linksAmong(std::span<KlObject* const> members, const YcChart& chart,
                             const YcStructure& structure) {
  const std::unordered_set<const KlObject*> listed(members.begin(), members.end());
  const NodeGraph graph = structure.graphIn(&chart);
  std::set<std::tuple<int32_t, int32_t, int32_t, int32_t>> seen;
  std::vector<Line> lines;
  for (const KlObject* const member : members) {
    const auto* const node = dynamic_cast<const YcProjectNode*>(member);
    if (!node) continue;
    // Following just the outgoing links meets a link from its predecessor's side alone. It counts
    // if its successor is listed too.
    for (const YcProjectLink* const link : graph.links(*node, LinkDirection::outgoing)) {
      if (!listed.contains(link->getSuccessor())) continue;
      const std::vector<PointWd> route = routeOf(*link, chart);
      for (std::size_t i = 1; i < route.size(); ++i) {
        const PointWd from = route[i - 1], to = route[i];
        // Links may share part of their route; a segment with the same two ends in the same order
        // is added once.
        if (seen.emplace(from.x, from.y, to.x, to.y).second) lines.push_back({from, to});
      }
    }
  }
  return lines;
}

}  // namespace

Seconds TimeRuler::timeAt(PointWd point) const {
  // In a grid the same x stands for another time in every row, so y has to select the row.
  return band.worldToTime(point.x, grid ? grid->getGridRowAt(point.y) : 0).time;
}

int32_t TimeRuler::xOf(Seconds time) const {
  return band.timeToWorld(time, YcTimeBand::Outside::tolerated).x;
}

// Moves the grab to another time. The height and the two dates stay as they are.
void GrabbedTimes::takeAt(Seconds time, const TimeRuler& ruler) {
  pointer = time;
  point.x = ruler.xOf(time);
}

PointerTimes GrabbedTimes::timesAt(PointWd to, const TimeRuler& ruler) const {
  // Without a grid, a purely vertical move changes nothing. An unmoved pointer gets the stored
  // times back, with no detour through x that might round them.
  const bool hasMoved = ruler.grid ? to != point : to.x != point.x;
  if (!hasMoved) return {pointer, dates};
  PointerTimes times{ruler.timeAt(to), {}};
  const int32_t way = to.x - ruler.xOf(pointer);  // the band may have moved since the grab
  for (const Bound bound : {Bound::start, Bound::end}) {
    // An end without an x of its own keeps its distance in time.
    const Seconds date = dates[bound];
    const bool hasX =
        !ruler.grid && ruler.band.getStartTime() <= date && date <= ruler.band.getEndTime();
    // An end with an x moves by the same distance as the pointer: from x 200 and a way of 50, it
    // takes the time at 250. Any other end moves by the same duration: if the pointer goes from
    // 1000 to 1600, it shifts by 600. The difference is taken in 64 bits so that it cannot
    // overflow.
    times.edges[bound] = hasX ? ruler.timeAt({ruler.xOf(date) + way, to.y})
                              : elapse(date, int64_t{times.pointer} - pointer);
  }
  return times;
}

std::optional<RectWd> ListFigure::box() const {
  std::optional<RectWd> all;
  // The first rectangle starts the union, so the origin is not drawn in by an empty one. Without
  // rectangles and lines the result is empty.
  for (const RectWd& rect : rects) all = unite(all.value_or(rect), rect);
  for (const Line& line : lines) {
    const RectWd rect = rectAround(line.start, line.end);
    all = unite(all.value_or(rect), rect);
  }
  return all;
}

YcCompoundObj* barOf(const KlObject* node, const YcChart& chart) {
  const YcStructNode* const shown = chartNodeOf(node, chart);
  return shown ? asBar(shown->getCompoundObject()) : nullptr;
}

std::optional<RectWd> rectOfObject(const KlObject& object, const YcChart& chart) {
  // All zeros stand for no rectangle. Hidden nodes, and containers with neither a reference object
  // nor priority, leave it that way.
  RectWd rect;
  if (const YcStructNode* const node = chartNodeOf(&object, chart)) {
    const YcCompoundObj* const bar = node->isPlaced() ? asBar(node->getCompoundObject()) : nullptr;
    if (node->isShown()) rect = bar ? bar->getLayerBox() : node->getInnerBox();
  } else if (const auto* const box = dynamic_cast<const YcBox*>(&object)) {
    rect = box->bandObject().getBoundingBox();
  } else if (const auto* const corners = dynamic_cast<const YcRect*>(&object)) {
    rect = rectAround(corners->first.point, corners->second.point);
  } else if (const auto* const container = dynamic_cast<const YcFreeRectOC*>(&object)) {
    if (container->getReferenceObject() || container->hasPriority())
      rect = container->getBoundingBox();
  }
  return rect == RectWd{} ? std::nullopt : std::optional(rect);
}

RectWd outlineAround(PointWd pointer, const KlObject& object, const YcChart& chart) {
  if (const std::optional<RectWd> rect = rectOfObject(object, chart)) {
    // With a left edge at 300 and the pointer at 320, the outline starts at -20.
    return moved(*rect, {-pointer.x, -pointer.y});
  }
  // Known by size alone, the object is centred on the pointer.
  if (const auto* const box = dynamic_cast<const YcBox*>(&object)) {
    return aroundMiddle({box->getWidth(), box->getHeight()});
  }
  if (const auto* const container = dynamic_cast<const YcFreeRectOC*>(&object)) {
    return aroundMiddle(container->getSize());
  }
  const YcStructNode* const node = chartNodeOf(&object, chart);
  const YcFormat* const format = node ? node->getFormat() : nullptr;
  if (!format) return aroundMiddle(kUnknownNodeSize);
  const Sides<int32_t> toEdges =
      format->getPortPosition(PortCode(Side::top), PortCode(Side::right));
  // The distances to the edges open up a rectangle around the origin, from which the margins are
  // then taken off.
  return narrowed(widened(RectWd{}, toEdges), format->getMargins());
}

ListFigure figureOfList(PointWd pointer, std::span<KlObject* const> members, const YcChart& chart,
                        const YcStructure* links) {
  ListFigure figure;
  // Members must not be null, since they are dereferenced here.
  for (const KlObject* const member : members) {
    if (const std::optional<RectWd> rect = rectOfObject(*member, chart)) {
      figure.rects.push_back(moved(*rect, {-pointer.x, -pointer.y}));
    }
  }
  if (links) figure.lines = linksAmong(members, chart, *links);
  // Routes come in chart coordinates and need the same shift as the rectangles, or the two would
  // drift apart.
  for (Line& line : figure.lines) {
    for (PointWd* const point : {&line.start, &line.end}) {
      *point = {point->x - pointer.x, point->y - pointer.y};
    }
  }
  return figure;
}

}  // namespace engine

#include "engine/links/connector_route.h"

#include <algorithm>
#include <cstdlib>
#include <initializer_list>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/project/project_node.h"
#include "engine/layers/compound.h"
#include "engine/links/band_lines.h"
#include "engine/links/bars_in_rows.h"
#include "engine/links/passage.h"
#include "engine/links/port.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"

namespace engine {
namespace {

using ConnectionEnd = Connection::End;

// A link whose end lies less than this to the left of its start needs no stub to turn back with.
constexpr int32_t kLeastWayBack = 10;

struct Corridor {
  int32_t y;
  bool inHiddenRow;
  bool atRowEdge = false;
};

Side sideOfEnd(const ConnectionEnd& end) { return end.port->getCode().side(); }

// The stub ends no further out than in the middle of the margin of its node's band.
void keepStubInBand(ConnectionEnd& end) {
  const PortCode code = end.port->getCode();
  const Axis axis = across(code.bandAxis());
  const YcBand* const band = end.port->getRowOrColumn(axis);
  if (!band) return;
  int32_t& at = along(end.stub, axis);
  at = code.outwardSign() < 0 ? std::max(at, band->from() + band->getMargin(Edge::start) / 2)
                              : std::min(at, band->to() - (band->getMargin(Edge::end) + 1) / 2);
}

bool liesInHiddenBands(const Connection& connection, Axis axis) {
  const auto hidden = [&](const ConnectionEnd& end) {
    const YcBand* const band = end.port->getRowOrColumn(axis);
    return band && band->isHidden();
  };
  return along(connection.start.stub, axis) == along(connection.end.stub, axis) &&
         hidden(connection.start) && hidden(connection.end);
}

// Two top ports close to each other move apart, until their symbols have room.
void spreadTopPorts(Connection& connection) {
  auto& [start, end] = connection;
  if (start.point.y != end.point.y || sideOfEnd(start) != Side::top ||
      sideOfEnd(end) != Side::top) {
    return;
  }
  const YcChart& chart = *start.port->getChart();
  const int symbols = (start.port->getSymbolType() != 0) + (end.port->getSymbolType() != 0);
  const int32_t lacking =
      symbols * (chart.getPortSymbolSize() / 2) - std::abs(start.point.x - end.point.x);
  if (lacking <= 0) return;
  const int32_t shift = start.point.x <= end.point.x ? lacking / 2 : -lacking / 2;
  start.point.x = start.stub.x = start.point.x - shift;
  end.point.x = end.stub.x = std::min(end.point.x + shift, chart.getRaster().getWidth());
}

// Bars that follow each other in a row too closely for two stubs: the arrow lies over the first
// one.
bool areNeighbours(const ConnectionEnd& start, const ConnectionEnd& end) {
  return start.row == end.row && start.point.y == end.point.y && sideOfEnd(start) == Side::right &&
         sideOfEnd(end) == Side::left && start.point.x <= end.point.x && end.stub.x < start.stub.x;
}

// Where the name of another bar reaches the stub, it ends at the port's symbol.
void keepStubOffNames(ConnectionEnd& end) {
  if (!end.row || end.rowHidden || end.stub.y != end.point.y) return;
  const RectWd corner = rectAround(end.stub, {end.stub.x + 1, end.stub.y + 1});
  const auto levels = levelsPassed(*end.port->getChart(), along(corner, Axis::y));
  const YcGraphObject* const own = end.port->getNode()->getCompoundObject();
  if (std::ranges::any_of(levels, [&](auto* level) { return findObstacleOn(*level, corner, own); }))
    end.stub = end.port->getStubEnd(end.point, 0);
}

// The name of its own bar, which leaves room for the stub, stands on the level way to x.
bool hasNameOnWayTo(int32_t x, const ConnectionEnd& end) {
  const YcCompoundObj* const bar = asBar(end.port->getNode()->getCompoundObject());
  const int32_t room = end.port->getCode().outwardSign() * kRoomBesideNames;
  return bar && end.stub.y == end.point.y &&
         bar->hasLabelAt(rectAround(end.point, {x + room, end.point.y + 1}));
}

// From the stub the link runs upright. Where a bar begins within the stub, as that of the next day
// does beside a milestone, it would run along the inside of its edge: so it passes before the bar,
// where there is room for a line.
void keepStubBeforeBars(ConnectionEnd& own, const ConnectionEnd& other) {
  const int outwards = own.port->getCode().outwardSign();
  const int32_t room = outwards * kRoomBesideNames;
  const auto [left, right] = std::minmax({own.point.x + room, own.stub.x + room});
  int32_t nearest = own.stub.x;
  forEachBarIn(*own.port->getChart(), rectAround({left, own.stub.y}, {right, other.stub.y}),
               [&](const YcCompoundObj& bar) {
                 const RectWd box = bar.getLayerBox();
                 const int32_t edge = outwards > 0 ? box.x1 : box.x2;
                 if (left <= edge && edge <= right)
                   nearest = outwards > 0 ? std::min(nearest, (own.point.x + edge) / 2)
                                          : std::max(nearest, (own.point.x + edge) / 2);
               });
  own.stub.x = nearest;
}

// False when nothing is to be seen of the link.
bool prepareForCorridor(Connection& connection) {
  auto& [start, end] = connection;
  if (start.rowHidden && end.rowHidden && start.point.y == end.point.y) return false;
  spreadTopPorts(connection);
  if (areNeighbours(start, end)) {
    start.stub = start.point;
    end.stub = end.point;
  }
  if (start.point.x - end.stub.x < kLeastWayBack && start.point.y == start.stub.y &&
      start.port->getSymbolType(LinkEnd::start) == 0) {
    start.stub = start.point;
  }
  return true;
}

// From stub to stub, at that height.
bool isFree(const Connection& connection, int32_t y) {
  return isLevelWayFree(*connection.start.port->getChart(), {connection.start.stub.x, y},
                        {connection.end.stub.x, y});
}

// The stub points to that side.
bool leadsTowards(const ConnectionEnd& from, int32_t x) {
  return (sideOfEnd(from) == Side::right && x >= from.stub.x) ||
         (sideOfEnd(from) == Side::left && x <= from.stub.x);
}

// Where the chart says so, links within a sub-row run straight through whatever lies between.
bool runsStraightInSubRow(const Connection& connection) {
  const auto& [start, end] = connection;
  const auto* const from = dynamic_cast<const YcBarNode*>(start.port->getNode());
  if (!from || !from->getBarChart().barSettings.straightLinksInRow) return false;
  const auto* const to = dynamic_cast<const YcBarNode*>(end.port->getNode());
  return to && start.point.y == end.point.y && !start.port->getCode().isTopOrBottom() &&
         !end.port->getCode().isTopOrBottom() && from->subRowCode == to->subRowCode &&
         from->subRowCode != SubRowCode::automatic && from->subRowCode != SubRowCode::unplaced;
}

// In a row whose bars lie on several levels: directly above or below the start's own level.
std::optional<int32_t> corridorBetweenLevels(const Connection& connection, int32_t edge) {
  const auto& [start, end] = connection;
  const auto* const chart = dynamic_cast<const YcBarChart*>(start.port->getChart());
  const auto* const row = dynamic_cast<const YcGraphObjBand*>(start.row);
  const auto [low, high] = std::minmax(start.point.y, edge);
  if (!chart || !row || start.row != end.row || row->optimizationState == PackingState::unpacked ||
      end.point.y <= low || end.point.y >= high) {
    return {};
  }
  const RectWd box = start.port->getNode()->getInnerBox();
  const int32_t distance = chart->getSubRowGap() / 2 + heightOf(box) / 2;
  return along(box, Axis::y).middle() + (edge < start.point.y ? -distance : distance);
}

int32_t corridorBesideStart(const Connection& connection) {
  const auto& [start, end] = connection;
  const bool above = end.point.y <= start.point.y;
  if (!start.row) {
    const RectWd box = start.port->getNode()->getBoundingBox();
    return above ? box.y1 : box.y2;
  }
  const int32_t edge = corridorAtEdge(*start.row, above ? Side::top : Side::bottom);
  return corridorBetweenLevels(connection, edge).value_or(edge);
}

Corridor chooseCorridor(const Connection& connection) {
  const auto& [start, end] = connection;
  if (runsStraightInSubRow(connection)) return {start.point.y, false};
  const bool mayStayLevel = start.row != end.row
                                ? leadsTowards(start, end.stub.x)
                                : start.point.y == end.point.y && sideOfEnd(start) == Side::right &&
                                      sideOfEnd(end) == Side::left;
  if (mayStayLevel && isFree(connection, start.stub.y)) return {start.stub.y, start.rowHidden};
  if (leadsTowards(end, start.stub.x) && isFree(connection, end.stub.y)) {
    return {end.stub.y, end.rowHidden};
  }
  return {corridorBesideStart(connection), start.rowHidden, true};
}

// To the passage and from there at the height of each end, or else along the edge of its row.
Route routeThrough(const Connection& connection, const Passage& passage) {
  const auto& [start, end] = connection;
  const auto heightAt = [&](const ConnectionEnd& own, int32_t x, int32_t edge) {
    const bool staysLevel =
        leadsTowards(own, x) && isLevelWayFree(*own.port->getChart(), own.stub, {x, own.stub.y});
    return staysLevel ? own.stub.y : edge;
  };
  const FacingEdges edges = findFacingEdges(connection);
  const PointWd first{passage.atStart, heightAt(start, passage.atStart, edges.atStart)};
  const PointWd last{passage.atEnd, heightAt(end, passage.atEnd, edges.atEnd)};
  Route route;
  route.passage = {first, last};
  const auto add = [&](std::initializer_list<PointWd> points) {
    for (const PointWd point : points) {
      if (route.empty() || route.points().back() != point) route.add(point);
    }
  };
  add({start.point, start.stub, {start.stub.x, first.y}, first});
  if (first.x != last.x) add({{first.x, passage.change}, {last.x, passage.change}});
  add({last, {end.stub.x, last.y}, end.stub, end.point});
  return route;
}

// A name beside the start leaves room for a stub: there the link turns, even if it needs none.
void turnBeforeOwnName(Connection& connection, PointWd wholeStub) {
  auto& [start, end] = connection;
  const int outwards = start.port->getCode().outwardSign();
  const bool leadsOn = outwards * (end.stub.x - wholeStub.x) >= 0;
  if (!leadsOn || !hasNameOnWayTo(end.stub.x, start)) return;
  start.stub = wholeStub;
  keepStubOffNames(start);
  keepStubBeforeBars(start, end);
}

// From stub to stub through the corridor, and upright beside it.
Route routeAlong(Connection connection, const Corridor& corridor) {
  auto& [start, end] = connection;
  const bool turnsAtStart = corridor.y == end.stub.y;
  if (corridor.atRowEdge && start.stub.y != start.point.y) {
    start.stub.y = start.stub.y < start.point.y ? std::max(start.stub.y, corridor.y)
                                                : std::min(start.stub.y, corridor.y);
  }
  const bool level = start.stub.y == end.stub.y;
  if (end.stub.y != corridor.y && end.stub.y != end.point.y) keepStubInBand(end);

  Route route;
  route.passage = turnsAtStart ? std::array{start.stub, PointWd{start.stub.x, end.stub.y}}
                               : std::array{PointWd{end.stub.x, corridor.y}, end.stub};
  if (!start.rowHidden) {
    route.add(start.point);
    if (start.stub != start.point) route.add(start.stub);
  }
  if (start.stub.y != corridor.y) route.add({start.stub.x, corridor.y});
  if (end.stub.x != start.stub.x && !(corridor.inHiddenRow && level)) {
    route.add({end.stub.x, corridor.y});
  }
  if (end.stub.y != corridor.y) route.add(end.stub);
  if (end.point != end.stub && !end.rowHidden) route.add(end.point);
  return route;
}

// A link to the first bar turns before the table that stands there.
PointWd keptInTimes(const YcPort& port, PointWd point) {
  if (const auto* const times = dynamic_cast<const YcTimeBand*>(port.getColumn())) {
    const Span whole = times->getWholeSpan();
    point.x = std::clamp(point.x, whole.from, whole.to);
  }
  return point;
}

}  // namespace

Route Route::movedBy(PointWd distance) const {
  Route moved = *this;
  const auto move = [distance](PointWd& point) {
    point = {point.x + distance.x, point.y + distance.y};
  };
  std::ranges::for_each(moved.points_, move);
  std::ranges::for_each(moved.passage, move);
  return moved;
}

std::optional<Connection> connect(const YcPort& start, const YcPort& end, int32_t stubLength) {
  const auto endAt = [&](const YcPort& port) -> std::optional<ConnectionEnd> {
    const std::optional<PointWd> point = port.findPoint();
    // The bars of earlier pages lie to the left of the one that is printed.
    if (!point || (point->x < 0 && !port.getChart()->isOutputActive())) return {};
    YcBand* const row = port.getRow();
    return ConnectionEnd{&port, *point, keptInTimes(port, port.getStubEnd(*point, stubLength)), row,
                         row && row->isHidden()};
  };
  const std::optional<ConnectionEnd> first = endAt(start);
  const std::optional<ConnectionEnd> second = first ? endAt(end) : std::nullopt;
  if (!second) return {};
  return Connection{*first, *second};
}

Route directRoute(Connection connection) {
  keepStubInBand(connection.start);
  keepStubInBand(connection.end);
  if (liesInHiddenBands(connection, Axis::x) || liesInHiddenBands(connection, Axis::y)) return {};
  Route route;
  const auto& [start, end] = connection;
  for (const PointWd point : {start.point, start.stub, end.stub, end.point}) route.add(point);
  return route;
}

Route corridorRoute(Connection connection) {
  const PointWd wholeStub = connection.start.stub;
  if (!prepareForCorridor(connection)) return {};
  keepStubOffNames(connection.start);
  keepStubOffNames(connection.end);
  const Corridor corridor = chooseCorridor(connection);
  const bool turnsAtStart = corridor.y == connection.end.stub.y;
  if (turnsAtStart || corridor.atRowEdge) turnBeforeOwnName(connection, wholeStub);

  const int32_t upright = (turnsAtStart ? connection.start : connection.end).stub.x;
  const Passage passage = findPassage(connection, upright);
  return passage == Passage{upright, upright} ? routeAlong(connection, corridor)
                                              : routeThrough(connection, passage);
}

std::optional<RectWd> corridorReach(Connection connection) {
  if (!prepareForCorridor(connection)) return {};
  const auto& [start, end] = connection;
  RectWd reach = unite(rectAround(start.point, start.stub), rectAround(end.point, end.stub));
  const Span row = start.row ? start.row->getRootBand()->span()
                             : along(start.port->getNode()->getBoundingBox(), Axis::y);
  return rectOf(Axis::x, along(reach, Axis::x), unite(along(reach, Axis::y), row));
}

// A sub-row without a margin there shares the room that its row leaves around it.
int32_t corridorAtEdge(const YcBand& row, Side edge) {
  const auto* const chart = dynamic_cast<const YcBarChart*>(row.getChart());
  const bool hasGaps = chart && chart->getSubRowGap() >= 1 && row.getParentBand();
  const int32_t margin = row.getMargin(edge == Side::top ? Edge::start : Edge::end);
  const YcBand& outer = hasGaps && margin == 0 ? *row.getParentBand() : row;
  return limited(edge == Side::top ? (int64_t{outer.from()} + row.from() + margin) / 2
                                   : (int64_t{outer.to()} + row.to() - margin) / 2);
}

}  // namespace engine

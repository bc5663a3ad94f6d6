/*
 * Builds the figure of a dragged node's links. neighboursOf collects the nodes that it is linked
 * to and findLinkTo picks a link for each; the neighbour then gets a straight line, or the
 * connector of a link that was made for a subject. To measure or draw a connector, the subjects
 * are put at their phantoms' places for a moment, so that it runs to where the bars would land.
 * Connectors are drawn later by a callback that refers to the phantom, which therefore has to
 * outlive the figure.
 */
#include "engine/feedback/node/phantom_links.h"

#include <array>
#include <unordered_set>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/core/views/view.h"
#include "engine/feedback/node/node_phantom.h"
#include "engine/feedback/node/phantom_row.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/links/layer_port.h"
#include "engine/links/link_type.h"
#include "engine/links/port_connector.h"

namespace engine {
namespace {

constexpr int32_t kConnectorFringe = 8;  // pixels, for thick lines

struct Neighbour {
  YcProjectNode* node;
  LinkEnd end;             // of the link, at the neighbour
  YcPhantomNode* phantom;  // null unless it moves in the same group
  YcProjectLink* link;
  bool isOfSubjects;  // the link is one of a subject, not of the dragged node
};

YcProjectNode* subjectNodeOf(const YcPhantomNode* phantom) {
  // Null is allowed, since a neighbour outside the group has no phantom. A subject that is not
  // drawn in place does not count either.
  const bool inPlace = phantom && phantom->getChart() && phantom->isSubjectInPlace();
  return inPlace ? dynamic_cast<YcProjectNode*>(phantom->getSubject()) : nullptr;
}

// Subjects go before the nodes that they stand for.
void findLinkTo(Neighbour& neighbour, const YcPhantomNode& phantom, const NodeGraph& graph) {
  // The cast holds because neighboursOf returns early when the phantom's node is not a project
  // node.
  auto* const node = static_cast<YcProjectNode*>(phantom.getNode());
  YcProjectNode* const own = subjectNodeOf(&phantom);
  YcProjectNode* const other = subjectNodeOf(neighbour.phantom);
  // The first pair with a link wins: both subjects, then one subject with the node at the other
  // side, and the two nodes themselves last.
  const std::pair<YcProjectNode*, YcProjectNode*> pairs[] = {
      {own, other}, {node, other}, {own, neighbour.node}, {node, neighbour.node}};
  for (const auto& pair : pairs) {
    const auto [near, far] = pair;
    if (!near || !far) continue;
    // A neighbour at the end of the link is a successor, so the link is looked for from near to
    // far, otherwise the other way round.
    const LinkList links = neighbour.end == LinkEnd::end ? graph.linksBetween(*near, *far)
                                                         : graph.linksBetween(*far, *near);
    if (links.empty()) continue;
    neighbour.link = links.front();
    // The loop runs by reference, so the address tells the pair. Only the last one has no subject
    // in it.
    neighbour.isOfSubjects = &pair != &pairs[std::size(pairs) - 1];
    return;
  }
}

// Each once. Of two phantoms the later one has their link: it is drawn when both have moved.
std::vector<Neighbour> neighboursOf(YcPhantomNode& phantom) {
  const auto* const node = dynamic_cast<YcProjectNode*>(phantom.getNode());
  const YcStructure* const structure =
      node && phantom.getChart() ? phantom.getShownLinks() : nullptr;
  if (!structure) return {};
  const NodeGraph graph = structure->graphIn(phantom.getChart());
  std::vector<Neighbour> neighbours;
  // The node itself counts as seen, so a link from it to itself is left out. A neighbour that is
  // both predecessor and successor appears once.
  std::unordered_set<const YcProjectNode*> seen{node};
  for (const LinkEnd end : bothEnds) {
    for (YcProjectNode* const other :
         end == LinkEnd::start ? graph.predecessors(*node) : graph.successors(*node)) {
      if (!seen.insert(other).second) continue;
      const GroupMember* const member = phantom.group().findMemberFor(*other);
      // With serials 1 and 2 and links shown by both, the phantom with 1 skips the link and the
      // one with 2 keeps it. If the other shows no links, this one keeps it whatever the order.
      if (member && member->phantom().showsLinks && phantom.group().joinedBefore(*member)) continue;
      Neighbour neighbour{other, end, member ? &member->phantom() : nullptr, nullptr, false};
      findLinkTo(neighbour, phantom, graph);
      neighbours.push_back(neighbour);
    }
  }
  return neighbours;
}

YcChartLink* chartLinkTo(const Neighbour& neighbour, const YcChart& chart) {
  return neighbour.link ? neighbour.link->findChartLink(chart) : nullptr;
}

// Straight lines

PortCode portCodeOf(const YcChartLink& link, LinkEnd end) {
  const YcLinkType& type = *link.getLinkType();
  // A code set at the link itself goes first, matched through the link type; without one the first
  // code of the type is taken, and an empty code if it has none.
  if (link.getPortCode(end) != PortCode{}) return type.findCode(end, link.getPortCode(end));
  const std::vector<PortCode> codes = type.getCodes(end);
  return codes.empty() ? PortCode{} : codes.front();
}

// A port on top or below counts for the end that it can reach, else for the middle.
int32_t xOfPort(const YcChartLink& link, LinkEnd end, Span bar) {
  const PortCode code = portCodeOf(link, end);
  if (!code.isTopOrBottom()) return code.side() == Side::left ? bar.from : bar.to;
  // The tolerance widens the reach. If maxOffset were 100, an offset of 80 with a tolerance of 20
  // would reach the right end, while 50 with 20 would give the middle. A port that reaches both
  // ends counts as left, which is tested first.
  if (code.offset() - code.tolerance() <= -PortCode::maxOffset) return bar.from;
  return code.offset() + code.tolerance() >= PortCode::maxOffset ? bar.to : bar.middle();
}

std::optional<PointWd> endAtNeighbour(YcPhantomNode& phantom, const Neighbour& neighbour,
                                      const YcChartLink* atPorts) {
  const YcChart& chart = *phantom.getChart();
  std::optional<RectWd> rect = rectOfObject(*neighbour.node, chart);
  if (YcPhantomNode* const other = rect ? neighbour.phantom : nullptr) {
    // A member that joined later has not been given the present pointer yet, so its place is
    // worked out ahead; an earlier one has already moved.
    rect = phantom.group().joinedBefore(other->group()) ? other->rectFollowing(phantom)
                                                        : other->peekRect();
  }
  if (!rect || *rect == RectWd{}) return std::nullopt;
  PointWd point{along(*rect, Axis::x).middle(), along(*rect, Axis::y).middle()};
  if (!atPorts) return point;

  const auto* const port = dynamic_cast<const YcLayerPort*>(atPorts->getPort(neighbour.end));
  const YcCompoundObj* const bar = barOf(neighbour.node, chart);
  // The port's layer may be shorter than the whole bar, so its own extent is used. That does not
  // hold for a neighbour in the group, whose bar still lies at its old place in the chart.
  if (port && port->getLayerDef() && bar && !neighbour.phantom) {
    YcLayerDef* const layer[] = {port->getLayerDef()};
    rect = bar->getExtentOfLayers(layer).value_or(*rect);
  }
  point.x = xOfPort(*atPorts, neighbour.end, along(*rect, Axis::x));
  return point;
}

void addStraightLine(Figure& figure, YcPhantomNode& phantom, PointWd own,
                     const Neighbour& neighbour, const YcView& view) {
  const YcChart& chart = *phantom.getChart();
  const YcChartLink* const atPorts = phantom.linksAtPorts ? chartLinkTo(neighbour, chart) : nullptr;
  const std::optional<PointWd> other = endAtNeighbour(phantom, neighbour, atPorts);
  if (!other) return;
  // Without a chart link the line keeps the centre that was passed in. With one it starts at the
  // side where the phantom's own port lies, at the opposite end from the neighbour's.
  if (atPorts) {
    const RectWd rect = phantom.peekRect();
    own = {xOfPort(*atPorts, opposite(neighbour.end), along(rect, Axis::x)),
           along(rect, Axis::y).middle()};
  }
  PointDv from = view.getCanvas().wdToDv(*other);
  // A neighbour outside the drawing area has its end of the line moved to the edge of that area.
  // The phantom's end is left as it is.
  if (chart.isBarChart()) from = clamped(from, drawingAreaOf(view));
  figure.addStroke({from, view.getCanvas().wdToDv(own)});
}

// Connectors

YcPortConnector* connectorTo(const Neighbour& neighbour, const YcChart& chart) {
  // A link between the dragged nodes themselves gives null here and so becomes a straight line.
  const YcChartLink* const link = neighbour.isOfSubjects ? chartLinkTo(neighbour, chart) : nullptr;
  return link ? dynamic_cast<YcPortConnector*>(link->getSection()) : nullptr;
}

bool hasBothPorts(const YcPortConnector& connector) {
  return connector.getStartPort() && connector.getEndPort();
}

// The subjects at both ends of a link lie at their phantoms' places for a scope.
struct PlacedEnds {
  // Either side is null when there is no subject in place. The objects have to stay alive while
  // the connector is measured or drawn.
  PlacedEnds(YcPhantomNode& phantom, const Neighbour& neighbour)
      : own(subjectNodeOf(&phantom) ? phantom.placeSubject() : nullptr),
        other(subjectNodeOf(neighbour.phantom) ? neighbour.phantom->placeSubject() : nullptr) {}

  const std::unique_ptr<BarInPhantomRow> own;
  const std::unique_ptr<BarInPhantomRow> other;
};

// The way that a link would take if its subjects lay in the chart. Its ports are made for the
// question only.
Route routeOfWaitingLink(const YcProjectLink& link, const YcChart& chart) {
  // A chart link exists here, because connectorTo has already found one for the same link.
  const YcChartLink& shown = *link.findChartLink(chart);
  std::array<Ref<YcLayerPort>, 2> ports;
  for (const LinkEnd end : bothEnds) {
    YcStructNode* const node = link.getEnd(end)->findChartNode(chart);
    // An end without a node in this chart gives an empty route, and nothing is drawn.
    if (!node) return {};
    ports[int(end)] =
        make<YcLayerPort>(chart.getSystem(), portCodeOf(shown, end).withoutTolerance(), end, *node,
                          shown.getLayerDef(end));
  }
  const std::optional<Connection> connection = connect(*ports[0], *ports[1], stubLengthIn(chart));
  if (!connection) return {};
  return shown.getLinkKind() == RoutingKind::direct ? directRoute(*connection)
                                                    : corridorRoute(*connection);
}

void addWaitingLink(Figure& figure, const YcProjectLink& link, const YcChart& chart,
                    const YcView& view) {
  const Route route = routeOfWaitingLink(link, chart);
  const std::span<const PointWd> points = route.points();
  // Four points give three strokes; an empty route or a single point gives none.
  for (std::size_t i = 1; i < points.size(); ++i) {
    figure.addStroke({view.getCanvas().wdToDv(points[i - 1]), view.getCanvas().wdToDv(points[i])});
  }
}

// It asks anew, since links may have gone since the figure was built.
void drawConnectors(YcPhantomNode& phantom, YcView& view) {
  for (const Neighbour& neighbour : neighboursOf(phantom)) {
    YcPortConnector* const connector = connectorTo(neighbour, *phantom.getChart());
    if (!connector || !hasBothPorts(*connector)) continue;
    const PlacedEnds placed(phantom, neighbour);
    connector->drawItself(view);
  }
}

}  // namespace

Figure figureOfLinks(YcPhantomNode& phantom, PointWd centre, const YcView& view) {
  const YcChart& chart = *phantom.getChart();
  Figure figure;
  std::optional<RectWd> connectors;
  for (const Neighbour& neighbour : neighboursOf(phantom)) {
    const YcPortConnector* const connector = connectorTo(neighbour, chart);
    if (!connector) {
      addStraightLine(figure, phantom, centre, neighbour, view);
      continue;
    }
    // A hidden connector gets no straight line in its stead.
    if (connector->isHidden()) continue;
    // The subjects are placed before the box is read, as it would otherwise be that of their old
    // places.
    const PlacedEnds placed(phantom, neighbour);
    if (!hasBothPorts(*connector)) {
      addWaitingLink(figure, *neighbour.link, chart, view);
    } else if (const RectWd box = connector->getBoundingBox(); box != RectWd{}) {
      // One box covers all connectors. Empty boxes were left out above, since they would stretch
      // it to the origin.
      connectors = unite(connectors.value_or(box), box);
    }
  }
  if (connectors) {
    // The fringe is added after the conversion, so it stays the same number of pixels at any zoom.
    figure.objects.push_back({widened(view.getCanvas().rectWdToDv(*connectors), kConnectorFringe),
                              [&phantom](YcView& shown) { drawConnectors(phantom, shown); }});
  }
  return figure;
}

}  // namespace engine

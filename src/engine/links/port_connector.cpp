/*
 * Draws, measures and hit-tests a link between two ports from where those ports stand when it is
 * asked. Most calls begin with getConnection; the connection then goes to getRoute for the points
 * or to measure for the boxes, and during output a saved route takes the place of a computed one.
 * Of the geometry only reach_ is kept between calls, under the chart's layout stamp.
 * placeAnnotation moves the annotation even from const methods, and has to run before the
 * annotation is measured or drawn.
 */
#include "engine/links/port_connector.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/output/diagram_clip.h"
#include "engine/core/project/project_link.h"
#include "engine/core/views/painting.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/layout/routing_queue.h"
#include "engine/links/band_lines.h"
#include "engine/links/passage.h"
#include "engine/links/port.h"
#include "engine/raster/areas/annotation.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// The answer when nothing narrower is certain: each rectangle then passes the test by x, and the
// exact tests decide.
constexpr Span kEverywhere{INT32_MIN, INT32_MAX};

// Its ends and the rectangle's edges count.
bool meets(const Line& line, const RectWd& rect) {
  // The test of sides below takes the line as endless; this one keeps it to the piece between its
  // ends. For a line without length all sides come out as 0, and this test alone decides.
  if (!touches(rectAround(line.start, line.end), rect)) return false;
  const auto sideOfLine = [&](int32_t x, int32_t y) {
    // Zero on the line, and of opposite sign on its two sides. For a line from (0, 0) to (10, 10)
    // the corner (4, 0) gives 40 and (0, 4) gives −40. In double, since the product of two such
    // differences can exceed 64 bits.
    return (double(x) - line.start.x) * (double(line.end.y) - line.start.y) -
           (double(y) - line.start.y) * (double(line.end.x) - line.start.x);
  };
  const auto [least, most] =
      std::minmax({sideOfLine(rect.x1, rect.y1), sideOfLine(rect.x2, rect.y1),
                   sideOfLine(rect.x1, rect.y2), sideOfLine(rect.x2, rect.y2)});
  // Corners on both sides, or one on the line itself. If all four have the same sign, the line
  // passes by.
  return least <= 0 && most >= 0;
}

std::optional<RectWd> boxOfRoute(const Route& route) {
  if (route.empty()) return {};
  const PointWd first = route.points().front();
  RectWd box = rectAround(first, first);
  for (const PointWd point : route.points()) box = unite(box, rectAround(point, point));
  return box;
}

}  // namespace

// The corner radius that a chart has set; else the client's, not the small one of links on bands.
int32_t stubLengthIn(const YcChart& chart) {
  constexpr int32_t usual = 150;
  // Before any radius is asked for, so that one set in the chart has no effect with straight
  // tracks.
  if (chart.settings.links.straightTracks) return 0;
  // Negative stands for not set, while 0 is a length of its own. With −1 here and 200 at the
  // client the stub is 200, with −1 at both it is 150.
  if (const int32_t own = chart.getLinkCornerRadius(false); own >= 0) return own;
  const int32_t clients = chart.getChartSystem().defaults.linkCornerRadius;
  return clients >= 0 ? clients : usual;
}

YcPortConnector::YcPortConnector(KlSystem* system, YcBand* fromBand, YcProjectLink* link)
    : YcUnqLinkSect(system, fromBand, link) {}

YcPortConnector::~YcPortConnector() noexcept = default;

void YcPortConnector::insertIntoRaster(YcBand* row, YcBand*) {
  // Only the first placing takes a number. It must not change later, or compare would send a link
  // that is routed again to the end of its equals.
  if (serialNumber_ == 0 && !getBand())
    serialNumber_ = ++getChart()->routingQueue().placedConnectors;
  leaveToChart();  // first
  YcUnqLinkSect::insertIntoRaster(row);
}

// So that its row neither draws nor finds it. Else it would be in its own way.
void YcPortConnector::leaveToChart() {
  // Priority 0 would leave the connector to its row, and isPlaced would take one without a band as
  // not placed. So 0 in the settings becomes 1.
  const int16_t priority = getChart()->settings.links.priority;
  getChart()->setObjectPriority(*this, priority == 0 ? 1 : priority);
}

void YcPortConnector::reorganize() {
  YcUnqLinkSect::reorganize();
  if (getBand() && getDrawingPriority() == 0) leaveToChart();  // in a damaged file
}

int YcPortConnector::compare(const KlObject* other) const {
  const int order = YcUnqLinkSect::compare(other);
  // The numbers count only among equals of exactly this class; the cast below relies on that test.
  if (order != 0 || other->isA() != classId) return order;
  const uint64_t others = static_cast<const YcPortConnector*>(other)->serialNumber_;
  // −1, 0 or 1. A difference of the unsigned numbers would wrap around: 3 − 5 is huge, not
  // negative.
  return (serialNumber_ > others) - (serialNumber_ < others);
}

// The annotation

YcAreaObject* YcPortConnector::getAnnotationObject() const { return annotation_.get(); }

YcAreaObject* YcPortConnector::ensureAnnotation() {
  // The anchor is set just once, at creation, so that one changed later survives further calls.
  if (!annotation_) {
    annotation_ = make<YcFreeAnnotation>(getSystem());
    annotation_->anchor = NinePoint::bottom;
  }
  return annotation_.get();
}

void YcPortConnector::setAnnotationPercent(int32_t percent) {
  if (percent <= 100) annotationPercent_ = percent;
}

YcFreeAnnotation* YcPortConnector::placeAnnotation(const Connection& connection) const {
  // Null stands for nothing to draw. One without a format is not moved either.
  if (!annotation_ || !annotation_->getFormat()) return nullptr;
  for (const Axis axis : bothAxes) {
    const int64_t from = along(connection.start.point, axis);
    const int64_t to = along(connection.end.point, axis);
    // Each axis by itself: from 1000 to 3000, 25 percent gives 1500. In 64 bits, since a long
    // distance times 100 would not fit into 32.
    along(annotation_->point, axis) = limited(from + (to - from) * annotationPercent_ / 100);
  }
  return annotation_.get();
}

std::optional<RectWd> YcPortConnector::getAnnotationBox() const {
  const std::optional<Connection> connection = annotation_ ? getConnection() : std::nullopt;
  if (!connection) return {};
  placeAnnotation(*connection);
  return annotation_->getBoundingBox();
}

// The route

std::optional<Connection> YcPortConnector::getConnection() const {
  const YcPort* const start = asPort(getFirstObj());
  const YcPort* const end = asPort(getNextObj());
  if (!start || !end || !start->getChart()) return {};
  // A suppressed link has no stubs. The chart is that of the start port, which was tested above,
  // not the connector's own.
  return connect(*start, *end, isSuppressed() ? 0 : stubLengthIn(*start->getChart()));
}

std::optional<Route> YcPortConnector::getSavedRoute() const {
  const YcChart& chart = *getChart();
  return chart.isOutputActive() ? chart.output().getSavedRoute(*this) : std::nullopt;
}

Route YcPortConnector::getRoute(const Connection& connection) const {
  // Before the kind is looked at: a saved route holds for direct links too.
  if (const auto saved = getSavedRoute()) return *saved;
  return kind_ == RoutingKind::direct ? directRoute(connection) : corridorRoute(connection);
}

std::optional<YcPortConnector::Course> YcPortConnector::getCourseFrom(LinkEnd bar) const {
  if (!isShown() || isSuppressed() || kind_ == RoutingKind::direct) return {};
  const std::optional<Connection> connection = getConnection();
  // An annotation that is drawn rules the course out, since it shows more than the line.
  if (!connection || placeAnnotation(*connection)) return {};
  const Route route = getRoute(*connection);
  const auto& [first, last] = route.passage;
  // The passage has to be vertical, and there must be a point next to the one at the bar.
  if (route.points().size() < 2 || first.x != last.x) return {};
  // The neighbour of the end in question: of the points A, B, C, D it is B from the start and C
  // from the end.
  const PointWd turn = bar == LinkEnd::start ? route.points()[1] : route.points().rbegin()[1];
  const PointWd passage = route.passage[int(bar)];
  const KlLineAttributes line = getLineStyle();
  return Course{getPort(bar), turn.x, passage.x, passage.y, {line.width, line.type, line.color}};
}

Route YcPortConnector::getRoute() const {
  const std::optional<Connection> connection = getConnection();
  return connection ? getRoute(*connection) : Route();
}

std::vector<PointWd> YcPortConnector::getPoints() const {
  const Route route = getRoute();
  return {route.points().begin(), route.points().end()};
}

RectWd YcPortConnector::getBoundingBox() const {
  const std::optional<Connection> connection = getConnection();
  return connection ? measure(*connection).box : RectWd{};
}

UpdateBox YcPortConnector::getUpdateBox() const {
  const std::optional<Connection> connection = getConnection();
  return connection ? withWaysAside(measure(*connection)) : UpdateBox{};
}

std::optional<YcPortConnector::Extent> YcPortConnector::getExtent() const {
  const std::optional<Connection> connection = getConnection();
  if (!connection) return {};
  const UpdateBox own = measure(*connection);
  return Extent{*connection, own.box, withWaysAside(own)};
}

// Names can lead it there.
UpdateBox YcPortConnector::withWaysAside(UpdateBox update) const {
  const YcPort* const start = getPort(LinkEnd::start);
  const YcPort* const end = getPort(LinkEnd::end);
  // Callers have found a connection, so both ports exist here. An empty box stays empty, for
  // widening would make it look like a place.
  if (kind_ == RoutingKind::direct || update.box == RectWd{} || start->getRow() == end->getRow()) {
    return update;
  }
  if (const auto* const times = dynamic_cast<const YcTimeBand*>(start->getColumn())) {
    // Only the x range grows; the height stays as measured.
    const Span between = along(update.box, Axis::x);
    update.box =
        rectOf(Axis::x, unite(between, reachAside(between, *times)), along(update.box, Axis::y));
  }
  return update;
}

Span YcPortConnector::getReach() const {
  const YcChart& chart = *getChart();
  if (chart.isOutputActive() || (annotation_ && annotation_->getFormat())) return kEverywhere;
  // A new layout stamp makes the remembered span out of date, and so does forgetReach.
  if (reach_.stamp != chart.getLayoutStamp()) reach_ = {chart.getLayoutStamp(), measureReach()};
  return reach_.x;
}

Span YcPortConnector::measureReach() const {
  std::optional<Span> reach;
  for (const LinkEnd end : bothEnds) {
    const YcPort* const port = getPort(end);
    const auto* const times = port ? dynamic_cast<const YcTimeBand*>(port->getColumn()) : nullptr;
    const YcCompoundObj* const bar =
        times && port->getNode() ? asBar(port->getNode()->getCompoundObject()) : nullptr;
    const LayerDates dates = bar && times->isComplete() ? bar->getDates() : LayerDates{};
    // One end without known dates is enough to give up. A span too wide costs only time, one too
    // narrow would lose hits.
    if (dates.isEmpty()) return kEverywhere;
    const auto xOf = [&](Seconds time) {
      return times->timeToWorld(time, KlTimeAxis::Outside::tolerated).x;
    };
    // Symbols stand beside dates, and layers can be set off from theirs by half their length.
    const Span own{xOf(dates.start), xOf(dates.end)};
    // For a bar from 20000 to 30000 the room is 5000 + 5000, so the span goes from 10000 to 40000
    // before the ways aside are added.
    const int32_t room = 5000 + own.length() / 2;
    const Span around = reachAside({own.from - room, own.to + room}, *times);
    reach = reach ? unite(*reach, around) : around;
  }
  return *reach;
}

UpdateBox YcPortConnector::measure(const Connection& connection) const {
  const std::optional<Route> saved = getSavedRoute();
  // A corridor route is not worked out here: its whole reach is taken, which also holds when other
  // nodes push the line elsewhere.
  std::optional<RectWd> box = saved                          ? boxOfRoute(*saved)
                              : kind_ == RoutingKind::direct ? boxOfRoute(directRoute(connection))
                                                             : corridorReach(connection);
  if (!box) return {};
  for (const Connection::End& end : {connection.start, connection.end}) {
    box = unite(*box, end.port->getSymbolBox(end.point));
  }
  if (const YcFreeAnnotation* const annotation = placeAnnotation(connection)) {
    box = unite(*box, annotation->getBoundingBox());
  }
  return {*box, getHilite() ? getHilite()->getLineThickness() : 0};
}

bool YcPortConnector::overlapsRange(Span range, Axis axis) const {
  // Passes over the version of the sections, which reckons with from band and end band; this line
  // does not run on bands.
  return YcGraphObject::overlapsRange(range, axis);
}

// Hits

bool YcPortConnector::isHitBy(const RectWd& rect) const {
  // The cheap tests come first: the remembered span by x, then the boxes, and the route only for
  // what is left.
  if (!isShown() || !touches(getReach(), along(rect, Axis::x))) return false;
  const std::optional<Extent> extent = getExtent();
  if (!extent || !overlaps(extent->update.box, rect)) return false;
  const YcFreeAnnotation* const annotation = placeAnnotation(extent->ends);
  if (annotation && overlaps(annotation->getBoundingBox(), rect)) return true;
  const Route route = getRoute(extent->ends);
  const auto hit = [&](PointWd a, PointWd b) { return meets({a, b}, rect); };
  // Takes each two neighbouring points as a piece of the line. A route of a single point has no
  // piece and is not hit.
  return std::ranges::adjacent_find(route.points(), hit) != route.points().end();
}

KlObject* YcPortConnector::identify(const RectWd& rect) {
  // Added on both sides: a width of 4 gives 10 to the left and 10 to the right. The 2 keeps a
  // rectangle without width from having no margin. In 64 bits until limited cuts it.
  const int64_t x = 2 * int64_t{widthOf(rect)} + 2;
  const int64_t y = 2 * int64_t{heightOf(rect)} + 2;
  const RectWd near{limited(rect.x1 - x), limited(rect.y1 - y), limited(rect.x2 + x),
                    limited(rect.y2 + y)};
  return isHitBy(near) ? getProjectLink() : nullptr;
}

bool YcPortConnector::touchesRectAlongLink(const RectWd& rect, Reach reach) {
  return reach == Reach::contains ? touchesRect(rect, reach) : isHitBy(rect);
}

// Names may have led it into the picture, but few have.
bool YcPortConnector::isInSight(const Route& route, YcView& view) const {
  if (getChart()->isOutputActive() || (annotation_ && annotation_->getFormat())) return true;
  constexpr int32_t room = DrawList::kReachBeyondRows;  // for its symbols and its width
  // The route must not be empty, or there is no box to dereference; drawBetween tests that first.
  return touches(widenedWithinLimits(*boxOfRoute(route), room), view.getCanvas().getRectWd());
}

KlLineAttributes YcPortConnector::getLineStyle() const {
  return getDrawnHilite().getLineStyle(annotation_ ? &annotation_->getDC() : nullptr);
}

void YcPortConnector::drawItself(YcView& view) {
  if (const std::optional<Connection> ends = getConnection()) drawBetween(*ends, view);
}

void YcPortConnector::drawBetween(const Connection& ends, YcView& view) {
  if (!view.showsLinks || !isShown()) return;
  const Route route = getRoute(ends);
  if (route.empty() || !isInSight(route, view)) return;

  KlPainter& painter = view.getPainter();
  const Clip clip = clipToDiagram(*getChart(), painter);
  if (view.showsOutlines) drawOutline(view, Color::blue, Color::yellow);
  YcHilite& hilite = getDrawnHilite();
  const KlLineAttributes line = getLineStyle();
  painter.setLineAttributes(line);
  // A single point gives no line, but the ports still draw their joins there.
  if (route.points().size() > 1) painter.drawPolylineWd(route.points(), openPolyline);
  // Taken from the route and not from the ports, so that symbols and line meet on a saved route
  // too.
  const PointWd tips[] = {route.points().front(), route.points().back()};
  for (const LinkEnd end : bothEnds)
    getPort(end)->drawJoinAt(view, tips[end == LinkEnd::end], end, getSymbol(end), line);
  if (YcFreeAnnotation* const annotation = placeAnnotation(ends)) {
    annotation->drawWithHilite(view, &hilite);
  }
}

void YcPortConnector::fields(Fields& fields) {
  YcUnqLinkSect::fields(fields);
  // The order is that of the file. The serial number is not stored, so a connector that is read
  // has 0.
  fields.i8(kind_);
  fields.since(18, 8, 1997).ref(annotation_).i32(annotationPercent_);
}

}  // namespace engine

/*
 * Shows a link while its annotation, its middle section or one of its ports is dragged. setLink
 * comes first: it records the course of the link, without which the phantom is not drawable and
 * the other methods have nothing to dereference. On a draw, followPointer turns the pointer into
 * the centre and the box of the annotation, and buildFigure makes outlines and strokes from these
 * two and the course. The drop found in cells is stored as well, since the next search starts from
 * its track.
 */
#include "engine/feedback/nets/link_phantom.h"

#include <algorithm>

#include "engine/core/handles.h"
#include "engine/core/project/project_link.h"
#include "engine/core/views/view.h"
#include "engine/links/annotated_section.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/raster/bands/band.h"

namespace engine {
namespace {

YcUnqLinkSect* headOfLink(const YcProjectLink& link, const YcChart* chart) {
  const YcChartLink* const shown = chart ? link.findChartLink(*chart) : nullptr;
  return shown ? shown->getSection() : nullptr;
}

PointWd pointOfPort(const YcUnqLinkSect& head, LinkEnd end) {
  const YcPort* const port = head.getPort(end);
  const std::optional<PointWd> point = port ? port->findPoint() : std::nullopt;
  if (!point) refuse(Result::linkNotShown);
  return *point;
}

}  // namespace

// The kind only sets the region to begin with; the region can be changed afterwards and decides
// what moves.
YcPhantomLinkAnn::YcPhantomLinkAnn(YcChart& chart, PhantomKind kind)
    : DropPhantom(chart),
      region(kind == PhantomKind::linkSection ? LinkRegion::ownSection : LinkRegion::annotation),
      kind_(kind) {}

YcPhantomLinkAnn::~YcPhantomLinkAnn() noexcept = default;

Span YcPhantomLinkAnn::Course::middleSection() const {
  // Sorted, because the last track lies before the first one when the link runs backwards.
  return {std::min(firstTrack, lastTrack), std::max(firstTrack, lastTrack)};
}

void YcPhantomLinkAnn::setLink(YcProjectLink* link) {
  link_ = link;
  // Cleared before the checks below, so that a refused link leaves nothing to draw.
  course_.reset();
  box_.reset();
  if (!link) return;
  const YcUnqLinkSect* const head = headOfLink(*link, getChart());
  if (!head || !head->getBand() || !head->getFromBand() || !head->getEndBand()) {
    refuse(Result::linkNotShown);
  }
  const Axis run = across(head->getBand()->getOrientation());
  const PointWd start = pointOfPort(*head, LinkEnd::start), end = pointOfPort(*head, LinkEnd::end);
  // A link that runs straight has the bands of its nodes for tracks.
  const Span first = head->getFromBand()->span(), last = head->getEndBand()->span();
  // A port past the middle of its band gets the band's edge for a track. With a first band from
  // 100 to 200, a port at 180 gives 200, and one at 150 gives 150. At the end it is mirrored: in a
  // band from 400 to 500, a port at 420 gives 400.
  course_ = {run, start, end, first.middle() < along(start, run) ? first.to : first.middle(),
             along(end, run) < last.middle() ? last.from : last.middle()};
}

bool YcPhantomLinkAnn::dragsPort() const {
  return region == LinkRegion::atStartPort || region == LinkRegion::atEndPort;
}

// Looked up anew on each call, so it reflects the chart as it is now. Null unless the annotation
// is placed.
const YcAreaObject* YcPhantomLinkAnn::findAnnotation() const {
  const YcUnqLinkSect* const head = headOfLink(*link_, getChart());
  const auto* const cell =
      head ? dynamic_cast<YcLinkAnnCell*>(head->getAnnotationObject()) : nullptr;
  return cell && cell->isPlaced() ? cell : nullptr;
}

// Without an annotation, a point halfway.
RectWd YcPhantomLinkAnn::annotationBox() const {
  if (const YcAreaObject* const annotation = findAnnotation()) return annotation->getBoundingBox();
  const int32_t middle = course_->middleSection().middle();
  const int32_t level = along(course_->start, across(course_->run));
  return rectOf(course_->run, {middle, middle}, {level, level});
}

// All along the middle section there has to be room.
PointWd YcPhantomLinkAnn::dropPoint() {
  DropRules rules = dropRulesFor(link_.get());
  // Tracks are considered only across the middle section, not along it.
  rules.trackSnapEnabled[course_->run] = false;
  // A band counts as occupied if anything lies in it along the whole middle section, not just in
  // the pointer's cell.
  rules.occupantOf = [this](YcBand& band, YcBand&) {
    return band.getObjectInCrossrange(course_->middleSection());
  };
  drop_ = computeDropPosition(*getChart(), current_.world, rules);
  return drop_.point;
}

void YcPhantomLinkAnn::followPointer(YcView&, Cause) {
  const RectWd own = annotationBox();
  PointWd centre{along(own, Axis::x).middle(), along(own, Axis::y).middle()};
  // The annotation stays where it is; the pointer is left as it came.
  if (dragsPort()) {
    std::tie(centre_, box_) = std::pair(centre, own);
    return;
  }

  const Axis run = course_->run;
  const PointWd pointer = isInCells() ? dropPoint() : current_.world;
  const bool isFree = region == LinkRegion::annotation;
  // With a section the coordinate along it is kept, and just the one across follows the pointer.
  centre = isFree ? pointer : pointOf(run, along(centre, run), along(pointer, across(run)));
  const YcAreaObject* const annotation = findAnnotation();
  RectWd box = widened({centre.x, centre.y, centre.x, centre.y},
                       annotation ? annotation->getHalfExtents() : Sides<int32_t>{});
  if (!isFree) box = rectOf(run, along(own, run), along(box, across(run)));

  const Span section = course_->middleSection();
  // A box from 450 to 550 on a section from 100 to 500 widens the union to 550, so it leaves the
  // section. It then keeps its last place, unless there is none yet, while the centre and with it
  // the route still move on.
  const bool leavesSection = unite(section, along(box, run)) != section;
  if (!isFree || !staysOnSection || !box_ || !leavesSection) box_ = box;
  current_.world = centre_ = centre;
}

void YcPhantomLinkAnn::addRoute(Figure& figure, const YcView& view) const {
  const auto& [run, start, end, firstTrack, lastTrack] = *course_;
  const auto add = [&, beside = run == Axis::x ? PointDv{0, 1} : PointDv{1, 0}](
                       PointWd from, PointWd to, bool isDragged) {
    figure.addStroke({view.getCanvas().wdToDv(from), view.getCanvas().wdToDv(to)},
                     isDragged && doublesLines() ? std::optional(beside) : std::nullopt);
  };
  const bool dragsSection = region == LinkRegion::ownSection;
  // A dragged port gets straight lines whatever orthogonalRoute says, and its own line is the one
  // that may be doubled.
  if (!orthogonalRoute || dragsPort()) {
    add(start, centre_, dragsSection || region == LinkRegion::atStartPort);
    add(end, centre_, dragsSection || region == LinkRegion::atEndPort);
    return;
  }
  const auto onTrack = [run = run](int32_t track, PointWd level) {
    return pointOf(run, track, along(level, across(run)));
  };
  // With tracks at 200 and 400, a start at (100, 50), an end at (500, 60) and the centre at y 80,
  // the route turns at (200, 50), (200, 80), (400, 80) and (400, 60).
  add(start, onTrack(firstTrack, start), false);
  add(onTrack(firstTrack, start), onTrack(firstTrack, centre_), false);
  add(onTrack(firstTrack, centre_), onTrack(lastTrack, centre_), dragsSection);
  add(onTrack(lastTrack, centre_), onTrack(lastTrack, end), false);
  add(onTrack(lastTrack, end), end, false);
}

Figure YcPhantomLinkAnn::buildFigure(YcView& view) {
  Figure figure;
  // The link may have left the chart since setLink, so it is looked up again.
  if (!box_ || !headOfLink(*link_, getChart())) return figure;
  const bool isFree = region == LinkRegion::annotation;
  // showsBox has no say when the annotation itself is dragged: its box is then drawn in any case.
  if (!dragsPort() && (showsBox || isFree)) {
    figure.addOutline({view.getCanvas().rectWdToDv(*box_)}, isFree && doublesLines());
  }
  if (showsRoute || dragsPort()) addRoute(figure, view);
  return figure;
}

}  // namespace engine

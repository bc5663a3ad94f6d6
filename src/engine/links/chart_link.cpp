/*
 * Keeps what is set for a link in one chart and passes it on to the head of its chain of sections,
 * which holds highlight, visibility, annotation and project link. Link and head refer to each
 * other, and setSection, the destructor and loading keep both sides in step. Changes that move or
 * resize something invalidate before and after, so that the old and the new area are both
 * repainted. Loading takes two steps: fields reads the values, and reorganize later joins the link
 * to the counts and the head to the chart.
 */
#include "engine/links/chart_link.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/chart/chart_system.h"
#include "engine/formats/format.h"
#include "engine/layers/layer_definition.h"
#include "engine/layout/routing_queue.h"
#include "engine/links/link_type.h"
#include "engine/links/path_remains.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Nothing of it stays, even when an error stops it on the way.
void removePath(YcUnqLinkSect& head) {
  const auto nodeAt = [&](LinkEnd end) {
    const YcPort* const port = head.getPort(end);
    return port ? port->getNode() : nullptr;
  };
  YcStructNode* const from = nodeAt(LinkEnd::start);
  YcStructNode* const to = nodeAt(LinkEnd::end);
  // Guards run in reverse order: on an error the sections get their second try first, and then the
  // remains are cleared. That needs both nodes, which are read beforehand, while the head still
  // has its ports.
  const OnFailure remainsGo([&] { removePathRemains(head, from, to); });
  const OnFailure secondTry([&] { head.removeSections(); });  // goes on where it stopped
  head.removeSections();
}

// What a new head has of the old one.
void takeOver(const YcUnqLinkSect& old, YcUnqLinkSect& head) {
  head.copyHiliteFrom(old);
  const YcAreaObject* const shown = old.getAnnotationObject();
  // Without an annotation on the old head none is made for the new one. Format and mark type are
  // the annotation's own, so that what was unset stays unset.
  if (YcAreaObject* const annotation = shown ? head.ensureAnnotation() : nullptr) {
    annotation->setFormat(shown->getOwnFormat());
    annotation->setDC(shown->getDC());
    annotation->setMarkType(shown->getOwnMarkType());
  }
  head.setVisibility(old.getVisibility());
  head.setSuppressed(old.isSuppressed());
}

}  // namespace

struct YcChartLink::Walk {
  std::vector<PointWd> points;
  int at;

  bool isInside(int index) const { return index >= 0 && index < std::ssize(points); }

  void advance(int step, PathPoints wanted) {
    const PointWd from = points[at];
    at += step;
    // For corners, points on a straight stretch are passed over. Along (0, 0), (50, 0), (100, 0),
    // (100, 40), a step from the first point goes on to (100, 0), because x changes before it and
    // y behind it. The outermost points always stop the walk, as nothing lies beyond them to
    // compare with.
    while (wanted == PathPoints::corners && isInside(at) && isInside(at + step)) {
      const PointWd here = points[at];
      const PointWd next = points[at + step];
      if ((from.x != here.x || here.x != next.x) && (from.y != here.y || here.y != next.y)) break;
      at += step;
    }
  }
};

YcChartLink::YcChartLink() {
  setPortCode(LinkEnd::start, PortCode(Side::right));
  setPortCode(LinkEnd::end, PortCode(Side::left));
}

YcChartLink::YcChartLink(YcChart& chart, YcLinkType* type) : YcChartLink() {
  chart_ = &chart;
  type_ = type;
  // The link shares ownership of the counts, so the destructor can count down without asking the
  // chart. They must be set before the first count, which does nothing without them.
  counts_ = chart.routingQueue().counts;
  count(1);
}

YcChartLink::~YcChartLink() noexcept {
  count(-1);
  // Others may still hold the head, so it must forget this link. The path isn't taken out of the
  // chart here; detach does that.
  if (!head_) return;
  head_->chartLink = nullptr;
  head_->setProjectLink(nullptr);
}

// The head

void YcChartLink::setSection(Ref<YcUnqLinkSect> head) {
  // The old path goes while head_ still leads to it. The new head must not be null, as it is used
  // at once.
  if (isDrawn()) detach();
  head->setChart(chart_);
  for (const LinkEnd end : bothEnds) head->setSymbol(end, getPortSymbol(end));
  if (head_) takeOver(*head_, *head);
  // This reference keeps the old head alive until its project link has been handed on and its ways
  // back are cleared.
  const Ref<YcUnqLinkSect> old = std::exchange(head_, std::move(head));
  head_->chartLink = this;
  if (!old) return;
  head_->setProjectLink(old->getProjectLink());
  old->chartLink = nullptr;
  old->setProjectLink(nullptr);
}

YcProjectLink* YcChartLink::getProjectLink() const {
  return head_ ? head_->getProjectLink() : nullptr;
}

void YcChartLink::setProjectLink(YcProjectLink* link) {
  if (head_) head_->setProjectLink(link);
}

// Routing

void YcChartLink::count(int change) {
  if (counts_) counts_->count(kind_, change);
}

void YcChartLink::setRoutingState(RoutingState state) {
  routingState_ = state;
  // Nothing here sets this back: it tells that some link was routed at one time, not that one is
  // now.
  if (counts_ && state != RoutingState::never) counts_->anyRouted = true;
}

void YcChartLink::setLinkKind(RoutingKind kind) {
  // The count is kept by kind, so the link leaves the old kind before the number changes and joins
  // the new one after.
  count(-1);
  kind_ = kind;
  count(1);
}

bool YcChartLink::isDrawn() const { return head_ && head_->isPlaced(); }

void YcChartLink::detach() {
  // Runs on each way out, also when nothing was drawn or an error stops the removal.
  const OnExit unrouted([this] { setRouted(false); });
  if (isDrawn()) {
    const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
    // Must come before the removal: afterwards the link no longer counts as drawn, and nothing
    // would be repainted.
    invalidate();
    chart_->notePathRemoved(*this);
    YcRaster& raster = chart_->getRaster();
    // The flag set below holds for this removal alone; the raster gets its former setting back on
    // leaving.
    const Restore deleting(raster.deleteEmptiedBands);
    // The wish is used up by one detach of a drawn link, even if the head has no band. The
    // orientation is read while the band is still known.
    if (std::exchange(dropsEmptiedBand, false) && head_->getBand()) {
      raster.deleteEmptiedBands[head_->getBand()->getOrientation()] = true;
    }
    removePath(*head_);
  }
}

void YcChartLink::discardSections() {
  // Set before detaching, so that it already holds while the sections are removed.
  if (head_) head_->holdRefresh = true;
  detach();
}

// The ends

YcPort* YcChartLink::getPort(LinkEnd end) const { return head_ ? head_->getPort(end) : nullptr; }

void YcChartLink::setPortSymbol(LinkEnd end, int32_t symbol) {
  if (symbol == getPortSymbol(end)) return;
  invalidate();
  // Kept here even without a head; setSection passes it on when one comes.
  ends_[int(end)].symbol = symbol;
  if (head_) head_->setSymbol(end, symbol);
  relayoutBands();
  invalidate();
}

void YcChartLink::setLayerDef(LinkEnd end, YcLayerDef* layer) { ends_[int(end)].layer = layer; }

YcLinkType* YcChartLink::getLinkType() const {
  return type_ ? type_.get()
               : &chart_->getChartSystem().getDefaultLinkType(chart_->getOrientation());
}

void YcChartLink::setLinkType(YcLinkType* type) { type_ = type; }

// Appearance

YcHilite* YcChartLink::getHilite() const { return head_ ? head_->getHilite() : nullptr; }

// Links can share sections. Memory must not run out when only some of those have it.
void YcChartLink::addHilite(YcHilite* hilite) {
  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  if (head_) head_->addHilite(hilite);
  invalidate();
}

void YcChartLink::removeHilite(YcHilite* hilite) {
  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  invalidate();
  if (head_) head_->removeHilite(hilite);
}

void YcChartLink::setOnlyHilite(YcHilite& hilite) {
  // A copy, because removeHilite changes the components that the loop would otherwise be running
  // over.
  std::vector<YcHilite*> present;
  if (const YcHilite* const own = getHilite(); own && !own->isDefault()) {
    present.assign(own->getComponents().begin(), own->getComponents().end());
  }
  for (YcHilite* const other : present) {
    if (other != &hilite) removeHilite(other);
  }
  // With A and B present and B wanted, A has been removed above and B is left alone, so nothing is
  // added.
  if (std::ranges::count(present, &hilite) == 0) addHilite(&hilite);
}

Visibility YcChartLink::getVisibility() const {
  return head_ ? head_->getVisibility() : Visibility::unset;
}

void YcChartLink::setVisibility(Visibility visibility) {
  if (head_) head_->setVisibility(visibility);
}

bool YcChartLink::isSuppressed() const { return head_ && head_->isSuppressed(); }

void YcChartLink::setSuppressed(bool suppressed) {
  if (!head_) return;
  invalidate();
  head_->setSuppressed(suppressed);
  relayoutBands();
  invalidate();
}

void YcChartLink::invalidate() {
  if (!isDrawn()) return;
  for (YcLinkSection* const section : head_->collectLinkSections()) {
    chart_->invalidateGraphObject(section);
  }
  YcAreaObject* const annotation = getAnnotation();
  if (annotation && annotation->isPlaced()) chart_->invalidateGraphObject(annotation);
}

void YcChartLink::relayoutBands() {
  if (!isDrawn()) return;
  YcRaster& raster = chart_->getRaster();
  for (const YcLinkSection* const section : head_->collectLinkSections()) {
    raster.updateBandWidth(section->getBand());
  }
  // The sections' own bands are done above. The annotation also takes room in the band that runs
  // across the head's, and that one must be fitted separately.
  if (const YcAreaObject* const annotation = getAnnotation(); annotation && head_->getBand()) {
    raster.updateBandWidth(annotation->getRowOrColumn(across(head_->getBand()->getOrientation())));
  }
}

// The annotation

YcAreaObject* YcChartLink::getAnnotation() const {
  return head_ ? head_->getAnnotationObject() : nullptr;
}

std::optional<RectWd> YcChartLink::getAnnotationBox() const {
  return isDrawn() ? head_->getAnnotationBox() : std::nullopt;
}

YcGraphObject* YcChartLink::drawnObject() const { return getAnnotation(); }

YcFormat* YcChartLink::currentFormat() const {
  return getAnnotation() ? getAnnotation()->getOwnFormat() : nullptr;
}

YcFormat* YcChartLink::getFormat() const {
  if (!getAnnotation()) return nullptr;
  YcFormat* const own = currentFormat();
  return own ? own : &chart_->getChartSystem().getDefaultFormat();
}

void YcChartLink::setFormat(YcFormat* format) {
  // Only a real format creates an annotation. Null for a link without one changes no annotation,
  // as showFormat then returns at once.
  if (format && head_) head_->ensureAnnotation();
  showFormat(format, false);
  followFormat();
}

void YcChartLink::showFormat(YcFormat* format, bool keepFieldData) {
  YcAreaObject* const annotation = getAnnotation();
  if (!annotation) return;
  invalidate();
  annotation->setFormat(format, keepFieldData);
  if (annotation->isPlaced()) {
    YcRaster& raster = chart_->getRaster();
    // A new format can change both the height and the width of the annotation, so its row and its
    // column are measured again before the columns are laid out.
    for (const Axis axis : bothAxes) raster.remeasureBand(annotation->getRowOrColumn(axis));
    raster.recalcLayout(Axis::column);
  }
  invalidate();
}

const DataRecord* YcChartLink::getDCArray() const {
  return getAnnotation() ? &getAnnotation()->getDC() : nullptr;
}

void YcChartLink::setDCArray(const DataRecord& data) {
  // Empty data creates no annotation, but it does replace the data of one that is there.
  if (data.size() > 0 && head_) head_->ensureAnnotation();
  if (!getAnnotation()) return;
  getAnnotation()->setDC(data);
  followFormat();
}

MarkType YcChartLink::getMarkType() const {
  return getAnnotation() ? getAnnotation()->getMarkType() : MarkType::none;
}

void YcChartLink::setMarkType(MarkType type) {
  const bool wasMarked = isMarked();
  // Unmarking an unmarked link ends here, before an annotation would be created just to hold
  // nothing.
  if (!head_ || (!wasMarked && type == MarkType::none)) return;
  YcAreaObject* const annotation = head_->ensureAnnotation();
  if (!annotation) return;
  annotation->setMarkType(type);
  head_->updatePortMarks();
  // A change from one mark type to another keeps the highlight; it comes and goes only with the
  // first and last mark.
  if (isMarked() != wasMarked) showMarkingHilite(isMarked());
  invalidate();
}

void YcChartLink::showMarkingHilite(bool show) {
  YcHilite* const marking = chart_->hilites().linkMarking.get();
  // Asking for what is already so does nothing, so the highlight isn't added twice. The same holds
  // if the chart has none for marked links.
  if (!marking || show == (getHilite() && getHilite()->containsComponent(marking))) return;
  show ? addHilite(marking) : removeHilite(marking);
}

MarkType YcChartLink::getFieldMarkType(std::u16string_view name) const {
  return getAnnotation() ? getAnnotation()->getFieldMarkType(name) : MarkType::none;
}

void YcChartLink::setFieldMarkType(MarkType type, std::u16string_view name) {
  if (getAnnotation()) getAnnotation()->setFieldMarkType(type, name);
  invalidate();
}

void YcChartLink::setActiveField(MarkType type, std::u16string_view name) {
  if (getAnnotation()) getAnnotation()->setActiveField(type, name);
  invalidate();
}

int YcChartLink::getFieldRect(RectWd& rect, std::u16string_view name) const {
  const std::optional<RectWd> box = getAnnotationBox();
  return box ? getAnnotation()->getFieldRect(*box, name, rect) : Result::linkNotShown;
}

KlObject* YcChartLink::identifyField(KlPainter& painter, const RectWd& rect, KlString& name) {
  name.clear();
  const std::optional<RectWd> box = getAnnotationBox();
  return box ? getAnnotation()->identifyField(*box, painter, rect, name) : nullptr;
}

void YcChartLink::computeAnnotationOffsets(const YcAreaObject& from, bool absolute) {
  const YcAreaObject* const annotation = getAnnotation();
  if (!annotation || !annotation->isPlaced() || !from.isPlaced()) return;
  const auto distance = [&](Axis axis) {
    // An annotation in column 7, seen from an object in column 4, gets a distance of 3; to the
    // left or above it is negative.
    return annotation->getBandNumber(*chart_, axis) - from.getBandNumber(*chart_, axis);
  };
  annotationOffsets = {distance(Axis::column), distance(Axis::row), !absolute};
}

std::optional<PointWd> YcChartLink::nextCoordinate(PathStep step) {
  if (step == PathStep::first || step == PathStep::last) {
    // The walk has its own copy of the points, so later changes to the path don't reach it.
    // Without a drawn path it is empty, and the position, 0 or -1, lies outside.
    std::vector<PointWd> points = isDrawn() ? head_->getPoints() : std::vector<PointWd>();
    const int at = step == PathStep::first ? 0 : static_cast<int>(points.size()) - 1;
    walk_ = std::make_unique<Walk>(Walk{std::move(points), at});
  } else if (walk_ && (step == PathStep::next || step == PathStep::previous)) {
    walk_->advance(step == PathStep::next ? 1 : -1, coordinateMode);
  } else {
    // Also reached by a step to the next or previous point when no walk has begun.
    walk_.reset();
  }
  if (walk_ && walk_->isInside(walk_->at)) return walk_->points[walk_->at];
  // Whoever steps beyond an end must begin again with the first or last point. This also ensures
  // that advance always starts from a valid position.
  walk_.reset();
  return {};
}

// Files

void YcChartLink::fields(Fields& fields) {
  // Loading may replace the head, so the present one forgets this link first. Whichever head is
  // there afterwards is told of it below.
  if (head_ && fields.loading()) head_->chartLink = nullptr;
  fields.u8(routingState_).ref(type_).ref(head_).link(chart_);
  if (head_) head_->chartLink = this;
  portFields(fields);
  (routed_ ? fields : fields.since(11, 5, 1993)).i32(routed_);  // see classes.cpp
  fields.since(14, 5, 1994).u8(kind_);
  fields.since(27, 9, 1994).i32(labelPoint.x).i32(labelPoint.y);
  fields.since(26, 4, 1996).i32(coordinateMode);
  fields.since(30, 4, 1996).i32(annotationOffsets.columns).i32(annotationOffsets.rows);
  for (const LinkEnd end : bothEnds) fields.since(6, 5, 1996).ref(ends_[int(end)].layer);
  // What follows is for loading only. Counting and joining the head to the chart wait for
  // reorganize, for which the link is registered here.
  if (!fields.loading()) return;
  if (!chart_) fields.archive().missingObject();
  fields.archive().addToReorganize(this, 1);
}

void YcChartLink::portFields(Fields& fields) {
  for (const LinkEnd end : bothEnds) {
    Fields codes = fields.since(27, 4, 1993);
    // Loading and saving share these lines: the variable starts with the present value, which is
    // then either written or overwritten. Where a file lacks the field, the present value stays.
    auto code = static_cast<uint16_t>(getPortCode(end).packed());
    codes.u16(code);
    // Only codes actually read from an older archive can be in the decimal form. Those that
    // convert with a tolerance of 0 are taken as such; others are read as packed.
    const bool decimal =
        fields.loading() && !codes.absent() && fields.archive().isVersionBefore(11, 12, 1998);
    const PortCode converted = PortCode::fromOldLinkCode(static_cast<int16_t>(code));
    setPortCode(end, decimal && converted.tolerance() == 0 ? converted.withoutTolerance()
                                                           : PortCode::fromPacked(code));
  }
  End& start = ends_[int(LinkEnd::start)];
  End& end = ends_[int(LinkEnd::end)];
  constexpr int startFixed = 1, endFixed = 2;
  // One bit for each end: with only the end fixed this is 2, with both 3.
  uint8_t fixed =
      (isPortFixed(LinkEnd::start) ? startFixed : 0) | (isPortFixed(LinkEnd::end) ? endFixed : 0);
  fields.since(10, 5, 1993).i32(start.symbol).i32(end.symbol).u8(fixed);
  setPortFixed(LinkEnd::start, fixed & startFixed);
  setPortFixed(LinkEnd::end, fixed & endFixed);
}

void YcChartLink::reorganize() {
  counts_ = chart_->routingQueue().counts;
  // Sets the same state again for its side effect: loading wrote the member directly, so the
  // counts don't know yet that a link was routed.
  setRoutingState(routingState_);
  // The default constructor has no counts, so a loaded link is counted here for the first time,
  // under the kind read from the file.
  count(1);
  if (head_) head_->setChart(chart_);
  joinFormat();
  // Older files don't tell them of the head.
  for (const LinkEnd end : bothEnds) {
    if (head_) head_->setSymbol(end, getPortSymbol(end));
  }
}

}  // namespace engine

/*
 * Provides what objects in the bands of a raster have in common: derived geometry, order within a
 * band, marking, attached containers and storage. Basic questions such as box, size and bands
 * raise an error here, and the other methods are built on the answers that subclasses give. An
 * attachment is recorded twice, in the list here and as the container's reference object, and the
 * attach and detach methods change both sides together.
 */
#include "engine/graph/graph_object.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/handles.h"
#include "engine/core/views/view.h"
#include "engine/graph/mark_drawing.h"
#include "engine/layers/overlap.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/scales/curves/curve.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// The range test depends on the order of the enumerators in MarkType: one inserted between
// byFormat and brightenedMore would be accepted here without further change.
bool suitsGraphObjects(MarkType type) {
  if (type >= MarkType::byFormat && type <= MarkType::brightenedMore) {
    return type != MarkType::shaded;
  }
  return type == MarkType::frameInside || type == MarkType::halo || type == MarkType::bandOnly;
}

// A curve in a chart that draws curves over all other objects of their band.
bool comesLast(const YcGraphObject& object) {
  // The class test has to precede the static_cast. A curve that belongs to no chart is sorted like
  // other objects.
  if (!object.isKindOf(YcCurve::classId)) return false;
  const YcChart* const chart = ownerOf<YcChart>(static_cast<const YcCurve&>(object));
  return chart && !chart->settings.curvesInBandOrder;
}

}  // namespace

YcGraphObject::YcGraphObject(KlSystem* system) : system_(system) {}

// Containers may be held elsewhere and live on, so their pointers to this object are cleared.
YcGraphObject::~YcGraphObject() noexcept { detachAllObjects(); }

// Geometry

RectWd YcGraphObject::getBoundingBox() const { notImplemented("YcGraphObject::getBoundingBox"); }
int32_t YcGraphObject::getWidth() const { notImplemented("YcGraphObject::getWidth"); }
int32_t YcGraphObject::getHeight() const { notImplemented("YcGraphObject::getHeight"); }

// A width of 7 and a height of 4 give 3 and 2 before the centre lines, 4 and 2 after them.
Sides<int32_t> YcGraphObject::getHalfExtents() const {
  const int32_t width = getWidth(), height = getHeight();
  return {width / 2, height / 2, width - width / 2, height - height / 2};
}

bool YcGraphObject::overlapsRect(const RectWd& rect) const {
  return overlaps(getBoundingBox(), rect);
}

bool YcGraphObject::overlapsRange(Span range, Axis axis) const {
  const Span own = along(getBoundingBox(), axis);
  // A span may run backwards, so its ends are put in order first: 30 to 10 is compared as 10 to
  // 30.
  return overlaps({std::min(own.from, own.to), std::max(own.from, own.to)}, range);
}

// Bands

void YcGraphObject::setBand(YcBand&) { notImplemented("YcGraphObject::setBand"); }
void YcGraphObject::clearBand(YcBand&) { notImplemented("YcGraphObject::clearBand"); }
YcBand* YcGraphObject::getRow() const { notImplemented("YcGraphObject::getRow"); }
YcBand* YcGraphObject::getColumn() const { notImplemented("YcGraphObject::getColumn"); }
YcBand* YcGraphObject::getRowOrColumn(Axis) const {
  notImplemented("YcGraphObject::getRowOrColumn");
}
bool YcGraphObject::occupiesSpaceIn(const YcBand&) const {
  notImplemented("YcGraphObject::occupiesSpaceIn");
}
int YcGraphObject::getRowLayer() const { notImplemented("YcGraphObject::getRowLayer"); }
void YcGraphObject::setRowLayer(int) { notImplemented("YcGraphObject::setRowLayer"); }

bool YcGraphObject::liesInBand(const YcBand& band) const {
  const Axis axis = band.getOrientation();
  // An own band counts even when the box does not reach into it; the box is needed only for other
  // bands.
  return getRowOrColumn(axis) == &band || overlapsRange(band.span(), axis);
}

int YcGraphObject::getBandNumber(YcChart& chart, Axis axis) const {
  const YcBand* const band = getRowOrColumn(axis);
  return band ? chart.getRaster().getBandNo(*band) : -1;
}

int YcGraphObject::compare(const KlObject* object) const {
  if (!object || !object->isKindOf(YcGraphObject::classId)) {
    fail(Result::notFound, this, "YcGraphObject::compare");
  }
  const auto& other = static_cast<const YcGraphObject&>(*object);
  if (other.isKindOf(YcFrame::classId)) return 1;
  if (other.isKindOf(YcOverlapBar::classId)) return -1;
  const bool last = comesLast(*this);
  // Decides only when exactly one of the two is such a curve. Two of them go on to the comparison
  // by bands.
  if (last != comesLast(other)) return last ? 1 : -1;

  // Objects in the same row are ordered by their columns, others by their rows.
  const Axis axis = getRow() == other.getRow() ? Axis::column : Axis::row;
  const YcBand* const own = axis == Axis::row ? getRow() : getColumn();
  const YcBand* const others = axis == Axis::row ? other.getRow() : other.getColumn();
  if (own == others) return 0;
  // Past this line exactly one of the two has no band, as two nulls were equal above. For an
  // ordinary object without a band the last expression is false != false, giving -1; for a late
  // curve it is false != true, giving 1.
  if (own && others) return own->compare(others);
  // One without a band goes first, but among the curves that come last it goes last.
  return (own != nullptr) != last ? 1 : -1;
}

// Drawing

int YcGraphObject::getRelativePriority() const {
  notImplemented("YcGraphObject::getRelativePriority");
}

void YcGraphObject::draw(YcView& view, YcBand&) {
  // Objects with a priority are painted by the chart through drawPrioritized(), so drawing them
  // here as well would paint them twice.
  if (priority_ == 0) drawItself(view);
}

YcHilite* YcGraphObject::getHilite() const { return &YcHilite::getDefaultHilite(system_); }

void YcGraphObject::drawOutline(YcView& view, int32_t lineColor, int32_t fillColor) const {
  KlPainter& painter = view.getPainter();
  const bool filled = fillColor != Color::none;
  painter.setLineAttributes({.color = lineColor});
  if (filled) painter.setFillAttributes({.color1 = fillColor});
  painter.drawRectWd(getBoundingBox(), filled ? allEdges : allEdges | noFill);
}

// Marking

int YcGraphObject::setMarkType(MarkType type) {
  // Tested before anything changes, so a refused type leaves the mark and the band untouched.
  if (!suitsGraphObjects(type)) return Result::outOfRange;
  invalidateMarkedBand();
  markType_ = type;
  invalidateMarkedBand();
  return Result::ok;
}

int YcGraphObject::setBandMarking(BandMarking marking) {
  using enum BandMarking;
  if (marking != none && marking != row && marking != column) return Result::outOfRange;
  // The two calls may concern different bands: on a change from row to column the first repaints
  // the row's marking and the second the column's.
  invalidateMarkedBand();
  bandMarking_ = marking;
  invalidateMarkedBand();
  return Result::ok;
}

// The band is looked up anew at each call from the current bandMarking_. An object that lacks that
// band is passed over.
void YcGraphObject::invalidateMarkedBand() const {
  if (bandMarking_ == BandMarking::none) return;
  if (YcBand* const band = bandMarking_ == BandMarking::row ? getRow() : getColumn()) {
    band->invalidateMarking();
  }
}

YcHilite* YcGraphObject::getMarkingHilite(YcChart& chart) const {
  return chart.hilites().marking.get();
}

void YcGraphObject::drawMarking(YcView& view, const RectWd& rect, MarkType type) const {
  // Types up to byFormat in the enumeration are replaced by getMarkType(), which is virtual, so a
  // subclass can answer from its format. Only after that is `none` tested.
  if (type <= MarkType::byFormat) type = getMarkType();
  if (!view.showsMarkings || type == MarkType::none) return;
  YcChart& chart = *view.getChart();
  const YcHilite* const own = getHilite();
  drawMarkFigure(view.getPainter(), rect, type,
                 {.hilite = getMarkingHilite(chart),
                  .distance = chart.getMarkingWidth(),
                  .lineWidth = own ? own->getLineThickness() : 1,
                  .haloColor = chart.getMarkColorIndex()});
}

void YcGraphObject::drawOrDeferMarking(YcView& view, const RectWd& rect, MarkType type) {
  // The type is tested as passed: byFormat is not resolved here but goes to drawMarking().
  if (type != MarkType::handles && type != MarkType::handlesInside) {
    drawMarking(view, rect, type);
  } else if (view.showsMarkings) {
    view.deferMarking(*this, rect, type);
  }
}

// Attached containers

bool YcGraphObject::attachObject(YcFreeOC* container) {
  if (!container) return false;
  // The previous owner's list may hold the last reference, so the container is held here while it
  // changes hands. Attaching it again to the same object moves it to the end of the list.
  const Ref<YcFreeOC> held(container);
  if (YcGraphObject* const before = container->getReferenceObject()) {
    before->detachObject(container);
  }
  if (!attached_) attached_ = make<KlOrdCltn>();
  attached_->add(container);
  container->setReferenceObject(this);
  return true;
}

bool YcGraphObject::detachObject(YcFreeOC* container) {
  if (!container || !attached_ || !attached_->includes(container)) return false;
  // Cleared before the removal, which may destroy the container if the list held the last
  // reference.
  container->setReferenceObject(nullptr);
  attached_->removeIdentical(container);
  return true;
}

bool YcGraphObject::detachAllObjects() {
  // The list keeps the containers alive while their pointers are cleared; it is released only
  // afterwards. The copied pointers must not be followed after that.
  const std::vector<YcFreeOC*> containers = getAttachedObjects();
  for (YcFreeOC* container : containers) container->setReferenceObject(nullptr);
  attached_ = nullptr;
  return !containers.empty();
}

std::vector<YcFreeOC*> YcGraphObject::getAttachedObjects() const {
  std::vector<YcFreeOC*> containers;
  if (!attached_) return containers;
  for (KlObject* member : *attached_) {
    if (auto* const container = dynamic_cast<YcFreeOC*>(member)) containers.push_back(container);
  }
  return containers;
}

// The list itself keeps the place of the walk, so getNextAttachedObject() continues from here and
// a second walk at the same time would disturb it. getAttachedObjects() gives an independent copy.
YcFreeOC* YcGraphObject::getFirstAttachedObject() {
  return attached_ ? dynamic_cast<YcFreeOC*>(attached_->getFirst()) : nullptr;
}

YcFreeOC* YcGraphObject::getNextAttachedObject() {
  return attached_ ? dynamic_cast<YcFreeOC*>(attached_->getNext()) : nullptr;
}

void YcGraphObject::extendByAttachedObjects(UpdateBox& update) const {
  for (const YcFreeOC* container : getAttachedObjects()) {
    const UpdateBox attached = container->getUpdateBox();
    // A box from x 0 to 10 with a container from 5 to 20 becomes 0 to 20 and is no longer plain.
    // The thicker of the two outlines is kept.
    const RectWd both = unite(update.box, attached.box);
    update = {both, std::max(update.lineWidth, attached.lineWidth),
              update.plain && both == update.box};
  }
}

void YcGraphObject::fields(Fields& f) {
  constexpr int visibilityBits = 3, suppressedBit = 4;
  if (f.loading()) system_ = f.archive().getSystem();
  // One byte holds both states: visibility in the two low bits, suppression in the next.
  // Visibility 1 and suppressed make 5, which is split again below by & 3 and & 4.
  int flags = static_cast<int>(visibility_) | (suppressed_ ? suppressedBit : 0);
  int identifiable = identifiable_;
  // The same calls load and store, in archive order. The locals start from the current members, so
  // a value that an older archive lacks keeps what the constructor set.
  f.u8(flags).i16(markType_);
  f.since(26, 3, 1994).i16(priority_);
  f.since(26, 2, 1997).ref(attached_);
  f.since(12, 4, 2013).i32(identifiable);
  visibility_ = static_cast<Visibility>(flags & visibilityBits);
  suppressed_ = flags & suppressedBit;
  identifiable_ = identifiable == 1;
}

}  // namespace engine

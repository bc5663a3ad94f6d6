/*
 * Shows a free object, such as a box or a picture, at an offset from a reference object, and
 * finds, clips and draws it there. The offset is what is stored: reading a position adds the
 * reference point and setting one subtracts it. While an output is active, the place on the page
 * and held reference positions come from the chart's output rather than from the screen. A
 * container takes part in the chart only while it has a drawing priority, which inserting gives
 * and removing takes away.
 */
#include "engine/raster/areas/free_container.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"
#include "engine/formats/format_system.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/areas/nine_points.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// The area object that has the format of a box or node; null for pictures and symbols.
YcAreaObject* areaObjectOf(KlFreeObject* object) {
  return object ? dynamic_cast<YcAreaObject*>(object->getBandObject()) : nullptr;
}

// By how much an output has moved the diagram.
PointWd paddingOf(const YcChart* chart) {
  return chart && chart->isOutputActive() ? chart->output().getPadding() : PointWd{};
}

// Touching does not count: a span from 10 to 20 crosses 15, but neither 10 nor 20.
bool crosses(Span span, int32_t line) { return span.from < line && line < span.to; }

}  // namespace

YcFreeOC::YcFreeOC(KlSystem* system) : YcGraphObject(system), KlRObj(system) {}

// Releases a node that still names this container as its place, so it keeps no pointer to an
// object that has ended.
YcFreeOC::~YcFreeOC() noexcept { setFreeObject(nullptr); }

YcChart* YcFreeOC::getChart() const {
  // A container that no chart owns can still belong to one through the node it shows.
  if (YcChart* const owner = ownerOf<YcChart>(*this)) return owner;
  const auto* const node = dynamic_cast<const YcChartNode*>(object_.get());
  return node ? node->getChart() : nullptr;
}

void YcFreeOC::setFreeObject(KlFreeObject* object) {
  // Setting the same object again leaves its link to the container alone.
  auto* const node = object_ == object ? nullptr : dynamic_cast<YcStructNode*>(object_.get());
  // The node may meanwhile have been given another container, whose link must stay.
  if (node && node->getPlacementContainer() == this) node->setPlacementContainer(nullptr);
  object_ = object;
}

void YcFreeOC::detachFromReference() {
  if (reference_) reference_->detachObject(this);
}

PointWd YcFreeOC::getReferencePoint() const {
  // Without a reference the offset counts from zero and is thus the position itself.
  if (!reference_) return {};
  if (const YcChart* const chart = getChart(); chart && chart->isOutputActive()) {
    // A position held by the output goes before the present rectangle of the reference.
    if (const auto held = chart->output().getSavedPosition(*this)) return *held;
  }
  return pointOf(reference_->getBoundingBox(), referencePointCode);
}

void YcFreeOC::insertIntoChart() {
  YcChart* const chart = getChart();
  if (!chart) return;
  // The sum of base and relative priority has to fit into 16 bits. The priority is set before
  // invalidate, which does nothing without one.
  chart->setObjectPriority(*this, static_cast<int16_t>(priorityBase + getRelativePriority()));
  invalidate();
}

void YcFreeOC::removeFromChart() {
  YcChart* const chart = getChart();
  if (!chart || !hasPriority()) return;
  // Has to happen while the priority is still set, or the area would not be repainted.
  invalidate();
  setMarkType(MarkType::byFormat);
  chart->setObjectPriority(*this, 0);
}

void YcFreeOC::invalidate() {
  if (YcChart* const chart = hasPriority() ? getChart() : nullptr)
    chart->invalidateGraphObject(this);
}

void YcFreeOC::setClipRect(const RectWd& rect) {
  // The clip is stored without the padding of an output: with a padding of 100, x from 300 to 500
  // is kept as 200 to 400. Zeros mean no clip and must not be moved, or they would become one.
  const PointWd padding = rect == RectWd{} ? PointWd{} : paddingOf(getChart());
  // Once for the old clip and once for the new, since either may show what the other hides.
  invalidate();
  clipRect_ = moved(rect, {-padding.x, -padding.y});
  invalidate();
}

void YcFreeOC::fields(Fields& fields) {
  // Files without this part leave the values of the base class as constructed.
  if (Fields graph = fields.since(5, 7, 1996); !graph.absent()) YcGraphObject::fields(graph);
  fields.ref(object_);
  fields.since(1, 7, 1996).i16(priorityBase).i32(extentMode);
  hilite_.fields(fields.since(15, 8, 1996));
  fields.since(2, 1, 1997).link(reference_).i32(referencePointCode).i32(originCode);
  // In older files the centre stands for the top left corner. Files that have this part mean the
  // centre when they say so, and keep it.
  if (fields.since(9, 6, 1997).absent()) {
    for (NinePoint* const code : {&referencePointCode, &originCode}) {
      if (*code == NinePoint::center) *code = NinePoint::topLeft;
    }
  }
  fields.since(8, 8, 1997).i32(reportFreeObject);
  if (!fields.loading()) return;
  Archive& archive = fields.archive();
  // The attachment is registered only from within a first callback, so it cannot come before that
  // one. The archive is held by reference and must last until then.
  archive.whenLoaded([this, &archive] { archive.whenLoaded([this] { attachToLoaded(); }); });
}

// It may only know a reference object that will tell it when it ends.
void YcFreeOC::attachToLoaded() {
  YcGraphObject* const reference = reference_;
  // A reference that already lists the container needs no second entry.
  if (!reference || std::ranges::count(reference->getAttachedObjects(), this) > 0) return;
  // Cleared first, so that attachObject starts from a container without a reference.
  reference_ = nullptr;
  reference->attachObject(this);
}

YcFreeRectOC::YcFreeRectOC(KlSystem* system, PointWd position, SizeWd size)
    : YcFreeOC(system), position_(position), size_(size) {
  referencePointCode = originCode = NinePoint::topLeft;
}

// Place and size

void YcFreeRectOC::setRect(PointWd offset, SizeWd size) {
  // Repaints nothing; setPlacement invalidates before and after, so that both places are redrawn.
  position_ = offset;
  size_ = size;
}

void YcFreeRectOC::setPlacement(ContainerValues mode, PointWd position, SizeWd size) {
  invalidate();
  setRect(position, size);
  // In other modes the position is absolute. With the reference at (100, 40), a position of (150,
  // 60) is stored as (50, 20); as an offset it is stored unchanged and shows at (250, 100).
  if (mode != ContainerValues::offsets) setPosition(position);
  invalidate();
}

PointWd YcFreeRectOC::getOwnPosition() const {
  const PointWd reference = getReferencePoint();
  return {position_.x + reference.x, position_.y + reference.y};
}

FreePlaces::Place YcFreeRectOC::getPlace() const {
  const YcChart* const chart = getChart();
  const auto onPage =
      chart && chart->isOutputActive() ? chart->output().getPlaceOnPage(*this) : std::nullopt;
  return onPage ? *onPage : FreePlaces::onScreen(*this);
}

void YcFreeRectOC::setPosition(PointWd position) {
  const PointWd reference = getReferencePoint();
  position_ = {position.x - reference.x, position.y - reference.y};
}

SizeWd YcFreeRectOC::getSize() const {
  KlFreeObject* const object = getFreeObject();
  // An empty container, or one with its own extent, has the stored size; otherwise the object
  // decides, as a box does from its format.
  if (!object || extentMode == ExtentRule::own) return size_;
  return object->adjustExtent(nullptr, const_cast<YcFreeRectOC*>(this), int(extentMode), size_);
}

RectWd YcFreeRectOC::getBoundingBox() const { return boxAt(getPosition(), originCode, getSize()); }

UpdateBox YcFreeRectOC::getUpdateBox() const {
  RectWd box = getBoundingBox();
  if (getReferenceObject() && connectToReference) {
    // The line to the reference is drawn with the container, so the area to repaint must reach the
    // reference point.
    box = unite(box, boxAt(getReferencePoint(), NinePoint::topLeft, {}));
  }
  const RectWd clip = getPlace().clip;
  return {clip == RectWd{} ? box : intersect(box, clip)};
}

// What lies under the mouse

KlObject* YcFreeRectOC::identify(const RectWd& rect) {
  if (!isIdentifiable() || getVisibility() != Visibility::shown) return nullptr;
  const FreePlaces::Place place = getPlace();
  // Parts cut off by the clip cannot be hit; a clip of zeros cuts nothing.
  if (!place.isOnPage || (place.clip != RectWd{} && !overlaps(rect, place.clip))) return nullptr;
  if (!overlaps(rect, getBoundingBox())) return nullptr;
  if (!reportFreeObject) return this;
  const auto* const node = dynamic_cast<const YcStructNode*>(getFreeObject());
  // A node is reported as the owner of its compound object. Without an object the answer is null,
  // even though the container was hit.
  return node ? node->getCompoundObject()->getOwner() : getFreeObject();
}

HotRegion YcFreeRectOC::identifyHotRegion(PointWd point) const {
  const RectWd box = getBoundingBox();
  if (!overlaps(box, boxAt(point, NinePoint::topLeft, {}))) return HotRegion::none;
  const auto marginOf = [&](int32_t length) {
    // Keeps a middle region in small boxes. With a margin of 50, a length of 80 gets margins of 20
    // and a middle of 40, and a length of 200 gets 50 and 100.
    return length / 2 < hotRegionMargin ? length / 4 : hotRegionMargin;
  };
  const int32_t x = marginOf(widthOf(box));
  const int32_t y = marginOf(heightOf(box));
  const std::optional<int> code =
      YcFormatSystem::of(getSystem())
          .defaultActivationSchema.identifyRegion({point.x - box.x1, point.y - box.y1},
                                                  {widthOf(box) - 2 * x, heightOf(box) - 2 * y},
                                                  {x, y, x, y});
  return HotRegion{code.value_or(0)};
}

KlObject* YcFreeRectOC::identifyField(KlPainter& painter, const RectWd& rect,
                                      KlString& name) const {
  name.clear();
  YcAreaObject* const shown = areaObjectOf(getFreeObject());
  return shown ? shown->identifyField(getBoundingBox(), painter, rect, name) : nullptr;
}

int YcFreeRectOC::getFieldRect(RectWd& rect, std::u16string_view name) const {
  if (!getFreeObject()) return Result::notFound;
  const YcAreaObject* const shown = areaObjectOf(getFreeObject());
  // Pictures and symbols have no fields, nor has an object without a format; an empty container
  // was answered above.
  if (!shown || !shown->getFormat()) return Result::wrongClass;
  return shown->getFieldRect(getBoundingBox(), name, rect);
}

// Drawing

// One that lies in the diagram is cut where the page's part of the diagram ends.
bool YcFreeRectOC::needsPageClip(const YcChart& chart, const RectWd& box) const {
  if (getClipRect() != RectWd{}) return true;
  const std::optional<RectWd> page = chart.output().getPageClip();
  const YcRaster& raster = chart.getRaster();
  const YcBand& right = raster.getAdjustBand(Axis::column);
  const YcBand& bottom = raster.getAdjustBand(Axis::row);
  const RectWd diagram{raster.getBandAtIndex(Axis::column, 0)->to(),
                       raster.getBandAtIndex(Axis::row, 1)->to(), right.to(), bottom.to()};
  // A container that sticks out of the diagram on any side is not cut at the page.
  if (!page || unite(diagram, box) != diagram) return false;
  const Span x = along(box, Axis::x);
  const Span y = along(box, Axis::y);
  // Cuts at the left edge if the box does not begin above the page, at the bottom edge if it does
  // not begin left of it, and where the last column or row for adjustment begins.
  return (crosses(x, page->x1) && y.from >= page->y1) ||
         (crosses(y, page->y2) && x.from >= page->x1) || crosses(x, right.from()) ||
         crosses(y, bottom.from());
}

void YcFreeRectOC::drawItself(YcView& view) {
  // Comes before the tests below, so that outlines also show containers that are invisible.
  if (view.showsOutlines) drawOutline(view, Color::black, Color::none);
  const FreePlaces::Place place = getPlace();
  if (getVisibility() != Visibility::shown || !place.isShown) return;
  const YcChart& chart = *view.getChart();
  const bool onPage = chart.isOutputActive();
  const YcGraphObject* const reference = getReferenceObject();
  // A reference with a rectangle of zeros has no place on the screen, so neither has the
  // container. In an output the place found above decides instead.
  if (!onPage && reference && reference->getBoundingBox() == RectWd{}) return;
  const RectWd box = getBoundingBox();
  KlPainter& painter = view.getPainter();
  // Both clips last to the end of the method. The inner one is declared later and so ends first,
  // before the outer one is undone.
  std::optional<Clip> outer;
  std::optional<Clip> inner;
  if (onPage && needsPageClip(chart, box)) {
    outer.emplace(painter, chart.output().applyPageClip(painter));
  } else if (!onPage && clipToBox) {
    outer.emplace(painter, box);
  }
  if (place.clip != RectWd{}) inner.emplace(painter, place.clip);

  if (getHilite() && reference && connectToReference) {
    painter.setLineAttributes(getHilite()->getLineStyle());
    // Drawn before the test for the page, because the line can cross a page on which the object
    // itself does not lie.
    painter.drawLineWd(place.position, getReferencePoint());
  }
  if (!place.isOnPage) return;
  if (KlFreeObject* const object = getFreeObject()) drawWithOwnHilite(*object, view, this, box);
  // The frame is drawn over the object and the marking over both, so this order must stay.
  if (getHilite()) drawFrame(painter, box);
  // If the free object is what identify reports, the container shows no marking of its own.
  if (!reportFreeObject && isMarked()) drawOrDeferMarking(view, box, getMarkType());
}

// Only a highlight that has a fill colour of its own covers what the container shows.
void YcFreeRectOC::drawFrame(KlPainter& painter, const RectWd& box) const {
  const YcHilite& hilite = *getHilite();
  const bool filled = hilite.values.fill[0].index > 0;
  painter.setLineAttributes(hilite.getLineStyle());
  if (filled) painter.setFillAttributes(hilite.getFillStyle());
  painter.drawRectWd(box, filled ? uint32_t{allEdges} : allEdges | noFill);
}

void YcFreeRectOC::fields(Fields& fields) {
  YcFreeOC::fields(fields);
  fields.i32(position_.x).i32(position_.y).i32(size_.width).i32(size_.height);
  // Older files lack this part; it is then skipped, so that nothing is read in its place.
  if (Fields named = fields.since(30, 6, 1996); !named.absent()) KlRObj::fields(named);
}

}  // namespace engine

/*
 * Works out which rows and columns a frame spans and keeps it registered in those border bands.
 * setFrameRect joins the rectangles of the members, the bands of the box and the explicit bands
 * into a first and a last crossing, and setBands moves the frame there. Changes of members or box
 * lead back to setFrameRect. The drawn rectangle is not stored but read from the current positions
 * of the bands, so it follows when they move.
 */
#include "engine/raster/frame.h"

#include <algorithm>

#include "canvas/pictures/included_graphic.h"
#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/loaded_bands.h"
#include "engine/raster/raster.h"
#include "foundation/collections/set.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// A box counts up to the end of the bands that it spans.
RectWd rectOfBox(const YcBox& box) {
  const YcBandObj& object = box.bandObject();
  RectWd rect = object.getBoundingBox();
  // An all-zero rectangle stays so. A last column would otherwise give it an x2, and uniteMembers
  // would take the box for a placed one.
  if (const YcBand* const last = object.getLastBand(); last && rect != RectWd{}) {
    (last->isRow() ? rect.y2 : rect.x2) = last->to();
  }
  return rect;
}

// Moves the ends of a run of bands outwards, as far as there are bands to move them to.
void widenRun(Crossing& first, Crossing& last, Crossing newFirst, Crossing newLast) {
  // A null band leaves its side as it is, and a side still null takes whatever comes. The run can
  // thus only grow, whatever the order of the calls. Root bands are stored.
  for (const Axis axis : bothAxes) {
    if (YcBand* const band = newFirst[axis]) {
      if (!first[axis] || band->compare(*first[axis]) < 0) first[axis] = band->getRootBand();
    }
    if (YcBand* const band = newLast[axis]) {
      if (!last[axis] || band->compare(*last[axis]) > 0) last[axis] = band->getRootBand();
    }
  }
}

Crossing presentBands(const PerAxis<BandRef>& bands) {
  return {bands.row.get(), bands.column.get()};
}

}  // namespace

YcFrame::YcFrame(KlSystem* system) : YcGraphObject(system), KlRObj(system) {}

// The box points back to its frame, so that pointer must go before the frame does.
YcFrame::~YcFrame() noexcept { releaseBox(); }

YcChart* YcFrame::getChart() const { return ownerOf<YcChart>(*this); }

void YcFrame::invalidate() {
  // Without all four bands its rectangle is empty, and there is nothing to repaint.
  if (hasAllBands()) first_.row->getChart()->invalidateGraphObject(this);
}

// It lies once in a band that is both its first and its last one.
void YcFrame::setBorderBand(Axis axis, Edge edge, YcBand* band) {
  // The bands hold the frame, so leaving the old one could otherwise release it in the middle of
  // this method.
  const Ref<YcFrame> self = this;
  const YcBand* const other = getBand(axis, opposite(edge));
  YcBand*& border = (edge == Edge::start ? first_ : last_)[axis];
  YcBand* const old = std::exchange(border, band);
  if (old == band) return;
  if (band && band != other) {
    // If the new band fails to take the frame, the old border is put back. The counts and the old
    // band are touched only after that point.
    const OnFailure unmoved([&] { border = old; });
    band->getRaster().insertGraphObject(*this, band);
  }
  // A frame is counted in its first row alone, so that it counts once however many bands it lies
  // in. clearBand keeps to the same rule.
  if (axis == Axis::row && edge == Edge::start) {
    if (old) old->countFrame(-1);
    if (band) band->countFrame(1);
  }
  if (old && old != other) old->getRaster().removeGraphObject(*this, old);
}

void YcFrame::setBands(Crossing first, Crossing last) {
  if (first == first_ && last == last_) return;
  // A band that the frame leaves on one side may be the one that it needs on the other.
  const HoldBand lastRow(last.row != last_.row ? last.row : nullptr);
  const HoldBand lastColumn(last.column != last_.column ? last.column : nullptr);
  // The first call covers the rectangle that the frame leaves, the one at the end its new one.
  invalidate();
  // Going from rows 5 to 7 to rows 3 to 5, the first loop takes the frame out of row 5 and the
  // second puts it in again. The holds above keep that row in between.
  for (const Axis axis : bothAxes) setBorderBand(axis, Edge::start, first[axis]);
  for (const Axis axis : bothAxes) setBorderBand(axis, Edge::end, last[axis]);
  invalidate();
}

void YcFrame::clearBands() { setBands({}, {}); }

void YcFrame::remeasureBands() {
  for (YcBand* const band : getAllBands()) {
    if (band) band->getRaster().remeasureBand(band);
  }
}

// The band is letting go by itself, so the pointers are only dropped and the frame is not removed
// from the band. A border also matches when `band` is its node band.
void YcFrame::clearBand(YcBand& band) {
  const auto isThat = [&](YcBand* own) {
    return own && (own == &band || own->getNodeBand() == &band);
  };
  // Counted down while the pointer is still set; setBorderBand later finds no old band and leaves
  // the count alone.
  if (isThat(first_.row)) first_.row->countFrame(-1);
  for (YcBand** own : {&first_.row, &first_.column, &last_.row, &last_.column}) {
    if (isThat(*own)) *own = nullptr;
  }
}

void YcFrame::setExplicitBands(Crossing first, Crossing last) {
  explicitFirst_ = {first.row, first.column};
  explicitLast_ = {last.row, last.column};
}

std::pair<Crossing, Crossing> YcFrame::takeExplicitBands() {
  return {presentBands(std::exchange(explicitFirst_, {})),
          presentBands(std::exchange(explicitLast_, {}))};
}

// Nothing while no member is placed.
std::optional<RectWd> YcFrame::uniteMembers() {
  std::optional<RectWd> all;
  if (!members_) return all;
  for (const Ref<KlObject>& member : members_->members()) {
    RectWd rect;
    if (const auto* const node = dynamic_cast<YcStructNode*>(member.get())) {
      rect = node->getBoundingBox();
      // A node without a project node counts this one time and is then dropped.
      if (!projectNodeOf(*node)) members_->remove(node);
    } else if (const auto* const box = dynamic_cast<YcBox*>(member.get())) {
      rect = rectOfBox(*box);
    } else if (const auto* const link = dynamic_cast<YcChartLink*>(member.get())) {
      if (link->getSection()) rect = link->getSection()->getBoundingBox();
      members_->remove(link);
    } else {
      fail(Result::wrongClass, this, "YcFrame::setFrameRect");
    }
    // x1 and x2 both 0 stand for a member without a place. Joining it would stretch the frame to
    // the origin.
    if (rect.x1 != 0 || rect.x2 != 0) all = unite(all.value_or(rect), rect);
  }
  return all;
}

void YcFrame::setFrameRect() {
  Crossing first;
  Crossing last;
  const std::optional<RectWd> members = uniteMembers();
  if (members && getChart()) {
    // A member that ends on a border does not reach into the next band.
    first = getChart()->getRaster().getBandsAtPoint({members->x1 + 1, members->y1 + 1});
    // If a column ends at 200 and the member's x2 is 200 as well, the point at 199 still finds
    // that column.
    last = getChart()->getRaster().getBandsAtPoint({members->x2 - 1, members->y2 - 1});
  }
  // The box only widens what the members have found. Without a placed member it gives the frame no
  // bands.
  if (first.row && box_ && box_->isPlaced()) {
    const YcBandObj& caption = box_->bandObject();
    const Crossing start{caption.getRow(), caption.getColumn()};
    Crossing end = start;
    // A caption in a row band runs on over columns, and one in a column band over rows, so its
    // last band belongs to the other axis.
    end[across(caption.getBand()->getOrientation())] = caption.getLastBand();
    widenRun(first, last, start, end);
  }
  // These count without members too. If nothing is found at all, setBands gets null bands and
  // takes the frame out of its old ones.
  widenRun(first, last, presentBands(explicitFirst_), presentBands(explicitLast_));
  setBands(first, last);
}

bool YcFrame::hasMembers() const { return members_ && !members_->isEmpty(); }

bool YcFrame::hasMember(const KlObject& object) const {
  return members_ && members_->contains(&object);
}

KlSet& YcFrame::getMemberSet() {
  if (!members_) members_ = make<KlSet>();
  return *members_;
}

std::vector<YcStructNode*> YcFrame::getNodes() const {
  std::vector<YcStructNode*> nodes;
  if (!members_) return nodes;
  for (KlObject* member : *members_) {
    auto* const node = dynamic_cast<YcStructNode*>(member);
    // Nodes without a project node stay in the set until the next uniteMembers, so they are left
    // out here.
    if (node && projectNodeOf(*node)) nodes.push_back(node);
  }
  return nodes;
}

void YcFrame::addMembers(std::span<KlObject* const> members) {
  for (KlObject* member : members) getMemberSet().add(member);
  // Once for the whole batch, as it goes through all members.
  setFrameRect();
}

void YcFrame::removeMembers(std::span<KlObject* const> members) {
  if (!members_) return;
  for (const KlObject* member : members) members_->remove(member);
  setFrameRect();
}

void YcFrame::releaseBox() {
  const Ref<YcBox> old = std::exchange(box_, nullptr);
  // The box may already belong to another frame, whose claim must not be wiped out.
  if (old && old->getClusterFrame() == this) old->setClusterFrame(nullptr);
}

void YcFrame::setBox(YcBox* box) {
  if (box_ != box) {
    releaseBox();
    box_ = box;
  }
  // Also done for the box that it already has, so calling this again renews the link and the
  // bands.
  if (box) box->setClusterFrame(this);
  setFrameRect();
}

RectWd YcFrame::getBoxBoundingBox() const {
  return box_ ? box_->bandObject().getBoundingBox() : RectWd{};
}

YcFrame::Overhang YcFrame::getBoxOverhang(Axis axis) const {
  if (!box_ || !box_->isPlaced() || !last_[axis]) return {};
  // A box ending at 250 over a last band ending at 200 gives 50; one ending at 180 gives -20.
  return {along(getBoxBoundingBox(), axis).to - last_[axis]->to(), last_[axis]};
}

void YcFrame::setGraphic(KlInclGraphic* graphic) { graphic_ = graphic; }

// Falls back to a default, so it is not null; getOwnHilite tells whether one was set.
YcHilite* YcFrame::getHilite() const { return &hilite_.orDefault(getSystem()); }

void YcFrame::setHilite(YcHilite* hilite) {
  invalidate();
  hilite_ = hilite;
  invalidate();
}

void YcFrame::addHilite(YcHilite* hilite) {
  if (!hilite) return;
  if (!hilite_.add(*hilite)) fail(Result::highlightAssigned, this, "Highlight already assigned");
  invalidate();
}

void YcFrame::removeHilite(YcHilite* hilite) {
  if (!hilite) return;
  invalidate();
  if (hilite_ && !hilite_.remove(*hilite)) {
    fail(Result::highlightNotAssigned, this, "Highlight not assigned");
  }
}

void YcFrame::copyAttributesTo(YcFrame& target,
                               const std::function<YcHilite*(YcHilite*)>& hiliteThere) {
  if (target.getChart() == getChart()) {
    // Within one chart both frames share the highlight. In another chart, the target is left
    // without one if `hiliteThere` is not given.
    target.setHilite(hilite_.get());
  } else {
    target.setHilite(hilite_ && hiliteThere ? hiliteThere(hilite_.get()) : nullptr);
  }
  // The target's bands are not worked out here; the added members count from its next setFrameRect
  // on. Its box stays as it was.
  if (members_) target.getMemberSet().addAll(*members_);
  target.margins = margins;
  target.graphic_ = graphic_;
  if (target.getChart()) target.getChart()->setObjectPriority(target, getDrawingPriority());
}

RectWd YcFrame::getBoundingBox() const {
  if (!hasAllBands()) return {};
  // With a first column from 100 and a left margin of 10, the rectangle starts at 105.
  return {first_.column->from() + margins.left / 2, first_.row->from() + margins.top / 2,
          last_.column->to() - margins.right / 2, last_.row->to() - margins.bottom / 2};
}

UpdateBox YcFrame::getUpdateBox() const {
  return {getBoundingBox(), getHilite()->getLineThickness()};
}

// By the right edge, then by the left one backwards; then the same for the rows.
int YcFrame::compare(const KlObject* other) const {
  const auto* const frame = dynamic_cast<const YcFrame*>(other);
  if (!frame || !hasAllBands() || !frame->hasAllBands()) return -1;
  for (const Axis axis : {Axis::column, Axis::row}) {
    if (const int order = last_[axis]->compare(*frame->last_[axis])) return order;
    // The operands are swapped to turn the order round: of two frames with the same last column,
    // the one starting at column 5 comes before the one starting at column 3.
    if (const int order = frame->first_[axis]->compare(*first_[axis])) return order;
  }
  return 0;
}

void YcFrame::drawItself(YcView& view) {
  constexpr int32_t smallestSide = 3;
  const RectWd rect = getBoundingBox();
  // A frame without all its bands has an all-zero rectangle and ends here too.
  if (isHidden() || widthOf(rect) < smallestSide || heightOf(rect) < smallestSide) return;

  KlPainter& painter = view.getPainter();
  painter.setFillAttributes(getHilite()->getFillStyle());
  painter.setLineAttributes(getHilite()->getLineStyle());
  const KlInclGraphic::Type picture =
      graphic_ ? graphic_->getGraphicType() : KlInclGraphic::unknown;
  // An image takes the place of the rectangle, other pictures are drawn over it. Without a graphic
  // the type is unknown, so `graphic_` is not used below.
  if (picture != KlInclGraphic::image) painter.drawRectWd(rect, allEdges);
  if (picture != KlInclGraphic::unknown) {
    graphic_->drawYourself(&view, nullptr, painter, {rect.x1, rect.y1},
                           {widthOf(rect), heightOf(rect)});
  }
  drawOrDeferMarking(view, rect, getMarkType());
}

void YcFrame::detach() {
  if (getDrawingPriority() != 0 && getChart()) getChart()->setObjectPriority(*this, 0);
  clearBands();
  detachAllObjects();
}

void YcFrame::fields(Fields& f) {
  YcGraphObject::fields(f);
  // Loading fills these copies. The frame's own bands are set only by the callback below, once the
  // crossings can be taken.
  Crossing first = first_, last = last_;
  f.link(first.row).link(first.column).link(last.row).link(last.column);
  hilite_.fields(f);
  f.ref(box_).ref(members_);
  for (PerAxis<BandRef>* corner : {&explicitFirst_, &explicitLast_}) {
    for (const Axis axis : bothAxes) (*corner)[axis].fields(f);
  }
  // The same calls store and load, so their order is the layout of the archive and must stay.
  f.since(10, 2, 1994).i32(margins.left).i32(margins.top).i32(margins.right).i32(margins.bottom);
  f.since(2, 1, 1997).ref(graphic_);
  KlRObj::fields(f);
  if (!f.loading()) return;
  takeCrossingsWhenLoaded(f.archive(), *this, {first, last},
                          [=, this] { first_ = first, last_ = last; });
  f.archive().addToReorganize(this, 1);
}

void YcFrame::reorganize() {
  // Renews the pointer from the box to its frame after loading.
  if (box_) box_->setClusterFrame(this);
}

}  // namespace engine

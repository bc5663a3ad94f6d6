/*
 * Lays out, searches, draws and stores two kinds of bands for net charts. The rank passes its
 * object calls on to its node band and sets its sub-bands one behind the other; an optional centre
 * band outside that stack is dragged along by fitCenterBand, moveBy and reorganize. The cluster
 * border instead keeps its own list of frames and derives contentWidth_ from what they need. In
 * both, calcMaxWidth prepares the figures that adjustWidth then turns into an extent. Loading has
 * a second step: reorganize checks and links the rank, and a whenLoaded callback fills the frames.
 */
#include "engine/raster/bands/net_bands.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/chart/chart_system.h"
#include "engine/raster/bands/band_contents.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/fields.h"

namespace engine {

YcRankBand::YcRankBand(YcChart* chart, Axis axis)
    : YcGraphObjBand(chart, axis, BandType::rank),
      nodeBand_(make<YcGraphObjBand>(chart, axis, BandType::content)) {
  // The node band is held twice, by nodeBand_ and as a sub-band. The loops over subBands()
  // therefore meet it too, and compare with nodeBand_ wherever it needs other treatment than a
  // track.
  insertSubBand(*nodeBand_, Placement::atEnd);
  setSymmetric(false);
}

YcRankBand::~YcRankBand() noexcept {
  // The centre band's pointer to its rank is a plain one, and others may still hold that band when
  // the rank goes.
  if (centerBand_) centerBand_->setPartnerBand(nullptr);
}

YcCenterBand& YcRankBand::createCenterBand() {
  centerBand_ = make<YcCenterBand>(chart_, getOrientation(), this);
  fitCenterBand();
  return *centerBand_;
}

void YcRankBand::fitCenterBand() {
  if (!centerBand_) return;
  // The width has to be set first, since followPartner computes the span from it.
  centerBand_->setWidth(extent() == 0 ? 0 : YcCenterBand::usualWidth);
  centerBand_->followPartner();
}

bool YcRankBand::isEmpty(Depth depth) const { return !keepFlag && YcGraphObjBand::isEmpty(depth); }

bool YcRankBand::removeSubBand(YcBand& subBand) {
  // The node band is refused with false, because the object calls below use nodeBand_ unchecked.
  return &subBand != nodeBand_.get() && YcBand::removeSubBand(subBand);
}

void YcRankBand::addGraphObj(YcGraphObject& object) { nodeBand_->addGraphObj(object); }
void YcRankBand::removeGraphObj(YcGraphObject& object) { nodeBand_->removeGraphObj(object); }
void YcRankBand::changedPosition(YcGraphObject&) { illegalMessage("YcRankBand::changedPosition"); }
int YcRankBand::getObjectCount() const { return nodeBand_->getObjectCount(); }
std::vector<Ref<YcGraphObject>> YcRankBand::getObjects() const { return nodeBand_->getObjects(); }
void YcRankBand::setWidth(int32_t width) { nodeBand_->setWidth(width); }

ContentKinds YcRankBand::getContentKinds(const ObjectSet* except) const {
  return nodeBand_->getContentKinds(except);
}

void YcRankBand::calcMaxWidth() {
  isLayoutActive() ? YcGraphObjBand::calcMaxWidth() : takeProvisionalWidths();
}

void YcRankBand::takeProvisionalWidths() {
  // The stack starts where the first sub-band already lies. Each to() is read after setExtent, so
  // that the next one joins without a gap.
  int32_t start = subBands().front()->from();
  for (const Ref<YcBand>& subBand : subBands()) {
    subBand->moveBy(start - subBand->from());
    subBand->setExtent(subBand == nodeBand_ ? provisionalNodeExtent : provisionalTrackExtent);
    start = subBand->to();
  }
  nodeBand_->setCenterLine(nodeBand_->span().middle());
  // The count includes the node band: with two tracks the rank takes provisionalNodeExtent plus
  // three track extents, or provisionalExtent if that is more.
  const auto tracks = static_cast<int32_t>(subBands().size());
  setExtent(std::max(provisionalExtent, provisionalNodeExtent + tracks * provisionalTrackExtent));
}

// Stacks the sub-bands again with their adjusted extents and returns the change of the rank's own.
// Starting at 100 with margins of 10 and sub-bands of 200 and 50, end runs from 110 over 310 to
// 360, and the rank becomes 360 - 100 + 10 = 270 wide. A hidden rank leaves out both margins.
int32_t YcRankBand::adjustWidth() {
  const bool hidden = isHidden();
  int32_t end = hidden ? from() : from() + marginBefore_;
  for (const Ref<YcBand>& subBand : subBands()) {
    subBand->moveBy(end - subBand->from());
    subBand->adjustWidth();
    // This comes after adjustWidth, which would otherwise give the empty node band an extent
    // again, and before to() is read for the next sub-band.
    if (keepFlag && subBand == nodeBand_ && nodeBand_->isEmpty()) subBand->setExtent(0);
    end = subBand->to();
  }
  const int32_t change = resizeTo(end - from() + (hidden ? 0 : marginAfter_));
  setCenterLine(getInnerCenter());
  return change;
}

void YcRankBand::moveBy(int32_t delta) {
  YcGraphObjBand::moveBy(delta);
  // The centre band ignores moveBy, so this call is what takes it along with the rank.
  if (centerBand_) centerBand_->followPartner();
}

Hit YcRankBand::identify(const RectWd& rect) { return nodeBand_->identify(rect); }

Hit YcRankBand::identifyAll(const RectWd& rect, Depth depth) {
  // The node band wins over the tracks, and with Depth::own the tracks are not asked at all.
  if (const Hit hit = identify(rect); hit || depth == Depth::own) return hit;
  for (const Ref<YcBand>& track : subBands()) {
    if (track == nodeBand_) continue;
    if (const Hit hit = track->identify(rect)) return hit;
  }
  return {};
}

YcGraphObject* YcRankBand::getObjectInCrossband(const YcBand& cross) {
  return askSubBandsForCrossband(cross);
}

YcGraphObject* YcRankBand::getObjectInCrossrange(Span range, const ObjectSet* except) {
  return askSubBandsForCrossrange(range, except);
}

void YcRankBand::draw(YcView& view, Span painted, Span visible) {
  if (isSelfHidden()) return;
  // The node band is drawn first, so tracks that overlap it appear on top.
  nodeBand_->draw(view, painted, visible);
  for (const Ref<YcBand>& track : subBands()) {
    if (track != nodeBand_) track->draw(view, painted, visible);
  }
}

void YcRankBand::fields(Fields& f) {
  YcGraphObjBand::fields(f);
  // Reading may replace centerBand_, so the present one has to lose its pointer to this rank
  // first. The loaded one gets its pointer in reorganize.
  if (f.loading() && centerBand_) centerBand_->setPartnerBand(nullptr);
  f.required(nodeBand_);
  f.since(13, 3, 1997).ref(centerBand_);
  f.since(26, 10, 1997).u16(keepFlag);
}

void YcRankBand::reorganize() {
  // A centre band is accepted only in a raster and at the index right behind its rank: for a rank
  // at index 4 it must be at 5. The check precedes the linking, so a corrupt archive fails before
  // any pointer is set.
  const bool centerFollows =
      !centerBand_ || (isInRaster() && getRaster().getBandIndex(*centerBand_) ==
                                           getRaster().getBandIndex(*this) + 1);
  if (nodeBand_->getParentBand() != this || !centerFollows)
    fail(Result::corruptedArchive, this, "");
  if (centerBand_) centerBand_->setPartnerBand(this);
  YcGraphObjBand::reorganize();
}

YcClusterBand::YcClusterBand(YcChart* chart, Axis axis, BandType type)
    : YcBand(chart, axis, type) {}

YcClusterBand::~YcClusterBand() noexcept = default;

void YcClusterBand::addGraphObj(YcGraphObject& object) {
  auto* const frame = dynamic_cast<YcFrame*>(&object);
  if (!frame) fail(Result::wrongClass, this, "YcClusterBand::addGraphObj");
  frames_.emplace_back(frame);
  // Outside the layout the width is left alone; calcMaxWidth later collects it from all frames.
  if (isLayoutActive()) contentWidth_ = std::max(contentWidth_, frame->getSpaceInBand(*this));
}

void YcClusterBand::removeGraphObj(YcGraphObject& object) {
  const auto found = std::ranges::find_if(frames_, [&](auto& frame) { return &*frame == &object; });
  if (found == frames_.end()) return;
  frames_.erase(found);
  if (frames_.empty()) {
    contentWidth_ = 0;
  } else {
    // The frame that left may have been the widest, so the maximum has to be found anew. The frame
    // itself is not told, unlike in removeGraphObjects.
    calcMaxWidth();
  }
}

void YcClusterBand::removeGraphObjects() {
  // The list is emptied before the frames are told, so a call back into this band cannot disturb
  // the loop, and the list taken out keeps the frames alive meanwhile.
  for (const Ref<YcFrame>& frame : std::exchange(frames_, {})) frame->clearBand(*this);
}

std::vector<Ref<YcGraphObject>> YcClusterBand::getObjects() const {
  return {frames_.begin(), frames_.end()};
}

void YcClusterBand::shiftLevelMargins(int level, int delta) {
  for (const Ref<YcFrame>& frame : frames_) {
    if (frame->getLevelInBand(*this) == level) frame->shiftLevel(delta);
  }
}

void YcClusterBand::setWidth(int32_t width) {
  width_ = width;
  // This can only raise the content width: setting 30 where the frames need 50 leaves 50.
  contentWidth_ = std::max(contentWidth_, width);
}

void YcClusterBand::calcMaxWidth() {
  if (!isLayoutActive() || chart_->isOutputActive()) return;
  // The maximum starts afresh here and does not consider width_. Even frames that need nothing
  // leave a width of 1, unless the chart system drops it.
  contentWidth_ = chart_->getChartSystem().defaults.dropsLeastHalfWidth ? 0 : 1;
  for (const Ref<YcFrame>& frame : frames_) {
    contentWidth_ = std::max(contentWidth_, frame->getSpaceInBand(*this));
  }
}

int32_t YcClusterBand::adjustWidth() {
  return isHidden() ? collapse() : resizeTo(contentWidth_ + marginBefore_ + marginAfter_);
}

// Returns the first frame in list order that passes the test, or null.
template <class Test>
YcFrame* YcClusterBand::findFrame(Test test) const {
  const auto found = std::ranges::find_if(frames_, [&](auto& frame) { return test(*frame); });
  return found != frames_.end() ? found->get() : nullptr;
}

Hit YcClusterBand::identify(const RectWd& rect) {
  Hit hit;
  // The test stores its hit as a side effect and ends the search at the first real one, so the
  // frame found is not needed.
  if (!isHidden()) findFrame([&](YcFrame& frame) { return bool(hit = hitOf(frame, rect)); });
  return hit;
}

YcGraphObject* YcClusterBand::getObjectInCrossband(const YcBand& cross) {
  return findFrame([&](const YcFrame& frame) {
    const YcBand* const first = frame.getBand(cross.getOrientation(), Edge::start);
    const YcBand* const last = frame.getBand(cross.getOrientation(), Edge::end);
    // The first band is matched by identity, which also works for a frame without a last band. For
    // a frame from band 2 to band 5, the comparison then adds 3, 4 and 5.
    return first == &cross ||
           (first && last && first->compare(cross) < 0 && last->compare(cross) >= 0);
  });
}

YcGraphObject* YcClusterBand::getObjectInCrossrange(Span range, const ObjectSet* except) {
  return findFrame([&](const YcFrame& frame) {
    if (except && except->contains(&frame)) return false;
    const YcBand* const first = frame.getBand(across(getOrientation()), Edge::start);
    const YcBand* const last = frame.getBand(across(getOrientation()), Edge::end);
    // A frame without a first band counts as being in any range. Equal starts suffice even if the
    // last band is missing.
    return !first || first->from() == range.from ||
           (last && overlaps(Span{first->from(), last->to()}, range));
  });
}

YcGraphObject* YcClusterBand::getObjectInRect(const RectWd& rect) {
  return findFrame([&](const YcFrame& frame) { return frame.overlapsRect(rect); });
}

int32_t YcClusterBand::getFrom(const YcBand& cross) {
  const YcGraphObject* const frame = getObjectInCrossband(cross);
  const RectWd box = frame ? frame->getBoundingBox() : RectWd{};
  // Without a frame, or while its box is still empty, the band's own answer is used. getTo returns
  // 0 when there is no frame.
  return box == RectWd{} ? YcBand::getFrom(cross) : along(box, getOrientation()).from;
}

int32_t YcClusterBand::getTo(const YcBand& cross) {
  const YcGraphObject* const frame = getObjectInCrossband(cross);
  return frame ? along(frame->getBoundingBox(), getOrientation()).to : 0;
}

YcHilite* YcClusterBand::getDefaultHilite(bool alternate) const {
  return (alternate ? chart_->hilites().alternateRow : chart_->hilites().band).get();
}

void YcClusterBand::draw(YcView& view, Span painted, Span /*visible*/) {
  if (!isOccupied()) return;
  for (const Ref<YcFrame>& frame : frames_) {
    if (touches(along(frame->getBoundingBox(), across(getOrientation())), painted)) {
      frame->draw(view, *this);
    }
  }
}

void YcClusterBand::fields(Fields& f) {
  YcBand::fields(f);
  auto list = make<KlOrdCltn>();
  for (const Ref<YcFrame>& frame : frames_) list->add(frame.get());
  f.i16(type_).required(list);
  if (!f.loading()) return;

  frames_.clear();
  // Only the border bits of the stored type are kept; a type without them becomes an opening
  // border.
  type_ = is(BandType::clusterBorder) ? type_ & BandType::clusterBorder : BandType::opening;
  contentWidth_ = std::max(getInnerRange().length(), 0);
  // The members are cast only once the archive has loaded, and the captured list keeps them until
  // then. A member that is no frame makes the archive corrupt.
  f.archive().whenLoaded([this, list, &archive = f.archive()] {
    for (KlObject* member : *list) {
      frames_.emplace_back(dynamic_cast<YcFrame*>(member));
      if (!frames_.back()) archive.corrupted();
    }
  });
}

}  // namespace engine

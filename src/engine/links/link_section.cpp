// The place of a section in its bands and in its chain, its highlights and its visibility.
#include "engine/links/link_section.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/links/annotated_section.h"
#include "engine/links/port.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Tree charts delete their bands themselves, and a band that is kept needs no users.
bool countsSections(const YcBand* band) {
  // hasUsers lets a count that has begun be taken down again, even where goesWhenEmptied doesn't
  // hold. Null gives false, so callers may pass a missing band.
  return band && band->isInRaster() && !band->getChart()->isTreeChart() &&
         (band->hasUsers() || band->goesWhenEmptied());
}

// The tracks of a rank exist for their sections alone, and in a bar chart the port bands too.
void deleteIfUnusedTrack(YcBand& band) {
  const YcBand* const parent = band.getParentBand();
  if (band.isInRaster() && parent &&
      (band.getChart()->isBarChart() || parent->is(BandType::rank)) && band.is(BandType::link) &&
      band.goesWhenEmptied() && band.isEmpty(Depth::withSubBands)) {
    band.getRaster().deleteBandIfEmpty(&band);
  }
}

}  // namespace

YcLinkSection* asSection(YcLinkableObj* object) {
  return object && object->isKindOf(YcLinkSection::classId) ? static_cast<YcLinkSection*>(object)
                                                            : nullptr;
}

YcPort* asPort(YcLinkableObj* object) {
  return object && object->isKindOf(YcPort::classId) ? static_cast<YcPort*>(object) : nullptr;
}

YcLinkSection::YcLinkSection(KlSystem* system, YcBand* fromBand) : YcLinkableObj(system) {
  setFromBand(fromBand);
}

YcLinkSection::~YcLinkSection() noexcept {
  // Only gives back its count. Deleting an emptied track is left to setFromBand and leaveRaster.
  if (countsSections(fromBand_.get())) fromBand_->removeUser();
}

// Bands

void YcLinkSection::setFromBand(YcBand* band) {
  if (band && !chart_) chart_ = band->getChart();
  if (fromBand_ == band) return;
  // The new band has its user before the old one can be deleted.
  if (countsSections(band)) band->addUser();
  // The reference keeps the old band alive until deleteIfUnusedTrack is done with it, and
  // changedPosition already sees the new fromBand_.
  const Ref<YcBand> old = std::exchange(fromBand_, band);
  if (band_) band_->changedPosition(*this);
  if (countsSections(old.get())) {
    old->removeUser();
    deleteIfUnusedTrack(*old);
  }
}

void YcLinkSection::setBand(YcBand& band) {
  band_ = &band;
  chart_ = band.getChart();
}

void YcLinkSection::clearBand(YcBand& band) {
  // band_ goes first, so that setFromBand doesn't call changedPosition on the band that is letting
  // go.
  band_ = nullptr;
  if (fromBand_ == &band) setFromBand(nullptr);
}

YcBand* YcLinkSection::getRowOrColumn(Axis axis) const {
  if (!band_) return nullptr;
  // If band_ is a row, asking for the row gives band_ and asking for the column gives fromBand_,
  // which may be null.
  return band_->getOrientation() == axis ? band_.get() : fromBand_.get();
}

// The chain

void YcLinkSection::lead(Lead& lead, YcLinkableObj* object, bool straight) {
  YcLinkSection* const section = asSection(object);
  // An unchanged object ends it here, so a different value of straight alone has no effect. Nor
  // does a chain lead on to a unique section.
  if (object == lead.get() || (section && section->asUnique())) return;
  lead.set(object);
  if (!section) return;
  if (straight) {
    section->straight_ = this;
  } else if (section->straight_ == nullptr) {
    // straight_ has three states: empty means not looked up yet, null means that none was found,
    // else it is the straight predecessor. A null no longer holds once another predecessor
    // arrives, so it goes back to empty.
    section->straight_.reset();
  }
}

void YcLinkSection::predecessorLeft(YcLinkSection& section) {
  // Emptied rather than set to null: another predecessor may now be the straight one, and
  // getMidPrecObj searches again.
  if (straight_ == &section) straight_.reset();
}

void YcLinkSection::setNextObj(YcLinkableObj* object, bool straight) {
  lead(next_, object, straight);
}

bool YcLinkSection::replaceNextObj(YcLinkableObj& old, YcLinkableObj& replacement) {
  // The result tells whether old was the follower, not whether it was replaced: a replacement
  // without a band leaves the chain as it is.
  if (getNextObj() != &old) return false;
  if (const YcBand* const band = replacement.getBand()) {
    setNextObj(&replacement, band_ && band_->getOrientation() == band->getOrientation());
  }
  return true;
}

YcLinkSection* YcLinkSection::getMidPrecObj() const {
  // The result is kept even if it is null, so the search isn't repeated until lead or
  // predecessorLeft empties straight_.
  if (!straight_) straight_ = findPredecessor(0);
  return *straight_;
}

// The first one that arrives in this section's direction, turned by so many quarters.
YcLinkSection* YcLinkSection::findPredecessor(int turn) const {
  if (getPredecessors().empty()) return nullptr;
  const Direction wanted = turned(getDirection(), turn);
  if (wanted == Direction::none) return nullptr;
  for (YcLinkSection* const before : getPredecessors()) {
    const Direction direction = before->getDirection();
    // A predecessor that doesn't have this section as its next object is joined the other way
    // round, so its direction is reversed. With turn 0, one that leads here must share this
    // section's direction, and one that leads elsewhere must run against it.
    const Direction arriving = before->getNextObj() == this ? direction : opposite(direction);
    if (arriving == wanted && straight_ != before) return before;
  }
  return nullptr;
}

// True only if no predecessor held the section. In a chain it can go only from between a single
// straight predecessor and a follower, which are then joined; the result is false in that case
// too.
bool YcLinkSection::remove() {
  // Leaving the raster may drop the last other reference, so the section holds itself until it
  // returns.
  const Ref<YcLinkSection> self = this;
  if (getPredecessors().empty()) {
    leaveRaster();
    return true;
  }
  YcLinkSection* const straight = getMidPrecObj();
  const Ref<YcLinkableObj> follower = getNextObj();
  if (!straight || getPredecessors().hasSeveral() || !follower) return false;

  // Asked before the replacement, which changes the answer.
  const bool towardsStart = straight->getNextObj() != this;
  straight->replaceNextObj(*this, *follower);
  // The predecessor still leads here if the follower had no band to join it to; then the section
  // stays.
  if (!getPredecessors().empty()) return false;
  leaveRaster();
  if (towardsStart && asPort(follower.get())) straight->setFromBand(follower->getFromBand());
  return false;
}

void YcLinkSection::leaveRaster() {
  if (chart_ && getDrawingPriority() != 0) chart_->setObjectPriority(*this, 0);
  // A reference of its own, since band_ may be cleared and the band deleted during the removal.
  const Ref<YcBand> band = band_;
  if (band && band->isInRaster()) {
    YcRaster& raster = band->getRaster();
    const bool bandWent = raster.removeGraphObject(*this, band.get());
    const bool ownBand = chart_->settings.links.bandOption != 0 && asUnique() &&
                         band->is(BandType::link) && band->goesWhenEmptied();
    if (!bandWent && ownBand) raster.deleteBandIfEmpty(band.get());
    deleteIfUnusedTrack(*band);
  } else if (band) {
    band->removeGraphObj(*this);
  }
  band_ = nullptr;
  // With band_ already empty, setFromBand reports no change of position; it may still delete the
  // track that the section came from.
  setNextObj(nullptr);
  setFromBand(nullptr);
}

// Highlights

int32_t YcLinkSection::getHiliteCount() const {
  // repeated_ counts the additions beyond the first, per component. Two components repeated twice
  // each give 4 / 2 = 2, and with the first one 3.
  if (!hilite_ || !repeated_) return 1;
  int64_t repeats = 0;
  for (const Repeats& each : *repeated_) repeats += each.count;
  return 1 + static_cast<int32_t>(repeats / std::ssize(hilite_->getComponents()));
}

void YcLinkSection::repeat(YcHilite* component, int32_t times) {
  if (times <= 0) return;
  if (!repeated_) repeated_ = std::make_unique<std::vector<Repeats>>();
  const auto known = std::ranges::find(*repeated_, component, &Repeats::component);
  if (known == repeated_->end()) return repeated_->push_back({component, times});
  known->count += times;
}

void YcLinkSection::addHilite(YcHilite* hilite, bool refresh) {
  if (!hilite) return;
  const Ref<YcHilite> held = hilite;
  for (YcHilite* const component : hilite->getComponents()) {
    // A component that is already there is counted instead, so it takes as many removals as
    // additions to get rid of it.
    if (!hilite_.add(*component)) repeat(component, 1);
  }
  if (refresh) adoptPredecessorHilite();
}

bool YcLinkSection::removeRepeat(const YcHilite* component) {
  if (!repeated_) return false;
  const auto known = std::ranges::find(*repeated_, component, &Repeats::component);
  if (known == repeated_->end()) return false;
  // Entries at zero are erased, so a stored count is at least 1. After three additions it is 2:
  // two removals use it up, and the third takes out the component itself.
  if (--known->count == 0) repeated_->erase(known);
  return true;
}

void YcLinkSection::removeHilite(YcHilite* hilite, bool refresh) {
  if (!hilite) return;
  const Ref<YcHilite> held = hilite;
  for (YcHilite* const component : hilite->getComponents()) {
    if (!removeRepeat(component)) hilite_.remove(*component);
  }
  if (refresh) adoptPredecessorHilite();
}

void YcLinkSection::copyHiliteFrom(const YcLinkSection& other) {
  addHilite(other.getHilite());
  if (!other.repeated_) return;
  for (const Repeats& each : *other.repeated_) repeat(each.component, each.count);
}

void YcLinkSection::adoptPredecessorHilite() {
  // With fewer than two components there is no order to adopt.
  if (holdRefresh || !band_ || !hilite_ || hilite_->getComponents().size() < 2) return;
  if (chart_->isNetChart() && chart_->isSuspended(Updates::formatRelayout)) return;

  const YcPort* const port = asPort(getNextObj());
  const bool atPort = port && port->getConnectedObj() == this;
  const YcLinkSection* leading = nullptr;
  for (const YcLinkSection* const before : {getRightPrecObj(), getLeftPrecObj(), getMidPrecObj()}) {
    if (!before || !before->isShown()) continue;
    const bool annotated = before->isKindOf(YcAnnLinkSect::classId);
    // At a port any shown predecessor will do, and the later one wins, so the middle one comes
    // before the sides. An annotated section isn't displaced by one without annotation; away from
    // a port only annotated ones count.
    if (annotated || (atPort && !(leading && leading->isKindOf(YcAnnLinkSect::classId)))) {
      leading = before;
    }
  }
  if (!leading || !leading->hilite_) return;
  for (YcHilite* const component : leading->hilite_->getComponents()) {
    // Components that this section lacks aren't added, as remove fails for them. Shared ones are
    // put in anew in the predecessor's order, and their repeats stay untouched because hilite_ is
    // changed directly.
    if (hilite_.remove(*component)) hilite_.add(*component);
  }
}

// Visibility

bool YcLinkSection::isShown() const {
  return !isHidden() && (!isSuppressed() || (chart_ && chart_->settings.links.showsSuppressed));
}

void YcLinkSection::setVisibility(Visibility visibility) {
  if (visibility == Visibility::shown) {
    YcLinkableObj::setVisibility(visibility);
  } else if (band_ && std::ranges::all_of(getPredecessors(), &YcLinkSection::isHidden)) {
    // A section hides only after all its predecessors, so a chain has to be hidden from its start.
    // One without predecessors hides at once; one without a band ignores the call.
    YcLinkableObj::setVisibility(Visibility::hidden);
  }
}

void YcLinkSection::setSuppressed(bool suppressed) {
  if (suppressed == isSuppressed()) return;
  // Suppressing follows the same order as hiding; lifting it has no condition.
  if (suppressed &&
      !(band_ && std::ranges::all_of(getPredecessors(), &YcLinkSection::isSuppressed))) {
    return;
  }
  YcLinkableObj::setSuppressed(suppressed);
  if (band_ && !holdRefresh) band_->calcMaxWidth();
}

// Files

void YcLinkSection::fields(Fields& fields) {
  YcLinkableObj::fields(fields);
  // Older files hold one more number here, which is read only to keep the place in the stream.
  if (fields.loading() && fields.archive().isVersionBefore(2, 7, 1993)) fields.archive().readLong();
  fields.ref(band_).ref(fromBand_);
  hilite_.fields(fields);
  next_.fields(fields);
  int32_t hiliteCount = fields.loading() ? 1 : getHiliteCount();  // its highlight is empty yet
  fields.since(1, 12, 1993).i32(hiliteCount);
  fields.since(4, 6, 1998).link(chart_);
  // The chart stands for a straight predecessor that is not known yet.
  KlObject* straight = straight_ ? static_cast<KlObject*>(*straight_) : chart_;
  Fields recent = fields.since(3, 12, 1998);
  recent.link(straight);
  if (!fields.loading()) return;

  Archive& archive = fields.archive();
  // Predecessors are known only once the other sections are loaded too, so the checks and the
  // search wait until then.
  archive.whenLoaded([this, &archive, hiliteCount, straight] {
    checkLoaded(archive);
    repeatHilite(hiliteCount - 1);
    // The chart or null is never among the predecessors; straight_ then stays empty, and
    // reorganize or getMidPrecObj settles it.
    const auto found = std::ranges::find(getPredecessors(), straight);
    if (found != getPredecessors().end()) straight_ = *found;
  });
  archive.addToReorganize(this, 1);
}

void YcLinkSection::repeatHilite(int32_t times) {
  constexpr int32_t mostRepeats = 0xFFFFFF;  // against a damaged count
  if (!hilite_) return;
  // Files hold one count for the whole highlight, so each component gets the same number of
  // repeats. A count of 3 gives 2 repeats each, from which getHiliteCount gets 3 again.
  for (YcHilite* const component : hilite_->getComponents()) {
    repeat(component, std::min(times, mostRepeats));
  }
}

// These bands take no sections, and so couldn't let go of one. And no walk along a chain that runs
// in a circle would ever end.
void YcLinkSection::checkLoaded(Archive& archive) const {
  if (band_ && band_->is(BandType::adjust | BandType::rank | BandType::clusterBorder)) {
    archive.corrupted();
  }
  // One pointer takes single steps and the other double ones: they can meet only in a circle,
  // while an open chain ends the loop.
  const YcLinkableObj* slow = this;
  for (const YcLinkableObj* fast = getNextObj(); fast && fast->getNextObj();) {
    if (fast == slow) archive.corrupted();
    slow = slow->getNextObj();
    fast = fast->getNextObj()->getNextObj();
  }
}

void YcLinkSection::reorganize() {
  if (band_) chart_ = band_->getChart();
  if (getPredecessors().empty() || straight_) return;
  // A predecessor in the same band lies in line with this section. If there is none, straight_
  // stays empty and getMidPrecObj goes by direction.
  const auto inLine = std::ranges::find(getPredecessors(), band_.get(), &YcLinkSection::getBand);
  if (inLine != getPredecessors().end()) straight_ = *inLine;
}

}  // namespace engine

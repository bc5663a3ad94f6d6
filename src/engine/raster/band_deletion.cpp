/*
 * Removes empty bands from a raster, singly or in runs. deleteEmptyBands picks one of three walks,
 * each of which goes backwards over a copy of the list and offers candidates to deleteBandIfEmpty.
 * That one checks whether a band may go and hands it to deleteSubBand or deleteListedBand. A
 * sub-band can take its parent with it, so these methods call each other. A listed band gives up
 * its extent before it leaves, so that those behind it close up.
 */
#include "engine/core/chart/chart.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

bool isOfType(const YcBand* band, BandType types) { return band && band->is(types); }

// A centre band behind the rank is skipped: with an opening band at 4, the rank at 5, its centre
// at 6 and a closing band at 7, next goes from 6 to 7 and the answer is true. Past the ends of the
// list at() gives null, which matches no type.
bool isOnlyRankOfCluster(const YcRaster& raster, const YcBand& band) {
  const BandList& list = raster.bands(band.getOrientation());
  const int index = list.indexOf(band);
  int next = index + 1;
  if (isOfType(list.at(next), BandType::center)) ++next;
  return band.is(BandType::rank) && isOfType(list.at(index - 1), BandType::opening) &&
         isOfType(list.at(next), BandType::closing);
}

// Two borders of one kind have become neighbours. The frames of the outer one move into the inner
// one, where no frame stands in their way.
void joinClusterBorders(YcBand* before, YcBand* after) {
  if (!isOfType(before, BandType::clusterBorder) || !isOfType(after, before->getBandType())) return;
  const Edge edge = after->is(BandType::opening) ? Edge::start : Edge::end;
  const Ref<YcBand> outer = edge == Edge::start ? before : after;
  const Ref<YcBand> inner = edge == Edge::start ? after : before;
  const Axis axis = inner->getOrientation();

  // getObjects answers with a vector of its own, so a frame may change its bands during the loop.
  for (const Ref<YcGraphObject>& object : outer->getObjects()) {
    auto* const frame = dynamic_cast<YcFrame*>(object.get());
    if (!frame || frame->clusterOptions.sizing == FrameSizing::fixed) continue;
    const YcBand* const first = frame->getBand(across(axis), Edge::start);
    const YcBand* const last = frame->getBand(across(axis), Edge::end);
    if (first && last && !inner->getObjectInCrossrange({first->from(), last->to()})) {
      frame->setBorderBand(axis, edge, inner.get());
    }
  }
}

// Deletions change the list, so the walks need indexes that stay put and bands that stay alive.
std::vector<Ref<YcBand>> copyOf(const BandList& list) {
  std::vector<Ref<YcBand>> copy;
  for (YcBand* band : list) copy.emplace_back(band);
  return copy;
}

bool isDeletable(const YcBand& band) { return band.is(BandType::nodesOrLinks); }
bool isVacant(const YcBand& band) { return band.isEmpty(Depth::withSubBands); }

// A cluster without contents keeps its first band.
int deleteAllEmptyBands(YcRaster& raster, Axis axis) {
  const std::vector<Ref<YcBand>> bands = copyOf(raster.bands(axis));
  int count = 0;
  // True while the walk, coming from a closing band, has met no contents. With opening, A, B,
  // closing and both empty, B goes, and A stays because it follows the opening band. If B has
  // contents, the flag falls and A goes.
  bool inEmptyCluster = false;
  for (size_t i = bands.size(); i-- > 0;) {
    YcBand& band = *bands[i];
    if (band.is(BandType::clusterBorder)) inEmptyCluster = band.is(BandType::closing);
    if (!isDeletable(band)) continue;
    if (!isVacant(band)) {
      inEmptyCluster = false;
    } else if (!inEmptyCluster || i == 0 || !bands[i - 1]->is(BandType::opening)) {
      raster.deleteBandIfEmpty(&band);
      ++count;
    }
  }
  return count;
}

// Deletes the empty bands of a run that is walked backwards. Outside of the range, the empty band
// in front of a rank stays: it is that rank's channel.
class Trimmer {
 public:
  Trimmer(YcRaster& raster, Axis axis)
      : raster_(raster), holdsRanks_(axis != raster.getChart().getOrientation()) {}

  void visit(YcBand& band, bool insideRange) {
    const bool vacant = isVacant(band);
    if (vacant && !keepsNext_) {
      raster_.deleteBandIfEmpty(&band);
      ++count_;
    } else {
      keepsNext_ = !insideRange && !vacant && holdsRanks_;
    }
  }
  int count() const { return count_; }

 private:
  YcRaster& raster_;
  const bool holdsRanks_;
  bool keepsNext_ = false;
  int count_ = 0;
};

int deleteTrailingBands(YcRaster& raster, Axis axis) {
  const std::vector<Ref<YcBand>> bands = copyOf(raster.bands(axis));
  const YcBand* const reference = raster.getRangeReference(axis, Edge::end);
  bool insideRange = !reference;
  size_t i = bands.size();
  while (i > 0 && !isDeletable(*bands[i - 1])) --i;

  Trimmer trimmer(raster, axis);
  // Before the reference is met, occupied bands are passed over; behind it in the walk, the first
  // occupied one ends it. In the order A, B, R, C, with A and the reference R occupied: C goes, R
  // stays, B goes, A stops the walk.
  for (; i > 0 && isDeletable(*bands[i - 1]); --i) {
    YcBand& band = *bands[i - 1];
    if (insideRange && !isVacant(band)) break;
    insideRange |= &band == reference;
    trimmer.visit(band, insideRange);
  }
  return trimmer.count();
}

int deleteLeadingBands(YcRaster& raster, Axis axis) {
  const std::vector<Ref<YcBand>> bands = copyOf(raster.bands(axis));
  const YcBand* const reference = raster.getRangeReference(axis, Edge::start);
  const BandType passed = BandType::nodesOrLinks | BandType::center;
  bool insideRange = !reference;
  size_t i = 0;
  while (i < bands.size() && !isDeletable(*bands[i])) ++i;
  // This pass only looks for the end of the run. Trimmer then walks backwards, as it must see an
  // occupied band before the empty one in front of it.
  for (; i < bands.size() && bands[i]->is(passed); ++i) {
    if (insideRange && !isVacant(*bands[i])) break;
    insideRange |= bands[i] == reference;
  }

  Trimmer trimmer(raster, axis);
  for (; i > 0 && bands[i - 1]->is(passed); --i) {
    YcBand& band = *bands[i - 1];
    if (&band == reference) insideRange = false;
    if (isDeletable(band)) trimmer.visit(band, insideRange);
  }
  return trimmer.count();
}

}  // namespace

bool YcRaster::deleteBandIfEmpty(YcBand* band) {
  if (!band || band->hasUsers() || getBandIndex(*band) < 0) return false;
  // The list or the parent may hold the last reference, and the band is still used after leaving
  // them.
  const Ref<YcBand> held = band;
  if (band->is(BandType::fixed | BandType::adjust)) {
    if (!band->getParentBand()) noteRemoval(*band);
    return false;
  }
  if (!isVacant(*band) || kindCast<YcCenterBand>(band)) return false;
  return band->getParentBand() ? deleteSubBand(*band) : deleteListedBand(*band);
}

// Outside of bar charts the parent goes with its last sub-band, unless emptied bands are kept.
bool YcRaster::deleteSubBand(YcBand& band) {
  const Ref<YcBand> parent = band.getParentBand();
  if (const auto* const rank = kindCast<YcRankBand>(parent.get())) {
    if (rank->hasUsers() || (rank->keepFlag && band.is(BandType::content))) return false;
    // The node band doesn't leave alone: the request becomes one for the whole rank, which must
    // then be vacant in all its sub-bands.
    if (&band == parent->getNodeBand()) {
      return !isOnlyRankOfCluster(*this, *rank) && deleteBandIfEmpty(parent.get());
    }
  }
  band.removeGraphObjects();
  parent->removeSubBand(band);
  if (!chart_->isLayoutSuspended() && adjustBandWidth(parent.get()) != 0) {
    followChange(band.getOrientation());
  }
  const bool parentGoes = !chart_->isBarChart() && deleteEmptiedBands[band.getOrientation()];
  // A fixed parent is not even asked, because deleteBandIfEmpty drops the raster's references to
  // such a band although it stays.
  if (parentGoes && !parent->is(BandType::fixed)) deleteBandIfEmpty(parent.get());
  return true;
}

bool YcRaster::deleteListedBand(YcBand& band) {
  const Axis axis = band.getOrientation();
  auto* const rank = kindCast<YcRankBand>(&band);
  YcBand* const center = rank ? rank->getCenterBand() : nullptr;
  if (center && (center->hasUsers() || !isVacant(*center))) return false;

  // The centre band goes with its rank: with a rank from 100 to 140 and its centre up to 160, 60
  // are freed.
  const int32_t freed = (center ? center->to() : band.to()) - band.from();
  band.setExtent(0);
  if (rank) rank->fitCenterBand();
  if (freed != 0) {
    shiftBandsAfter(band, -freed);
    followChange(axis);
  }
  // The only rank of a cluster stays in the list, but has no extent any more.
  if (isOnlyRankOfCluster(*this, band)) return false;

  const int index = getBandIndex(band);
  noteRemoval(band);
  band.removeGraphObjects();
  // The centre leaves first; being behind, it doesn't change the index of its rank. Once both are
  // out, their follower is at index.
  if (center) leaveList(*center);
  leaveList(band);

  YcBand* const next = bands(axis).at(index);
  // Recalculation still due at this band falls to its follower, unless that one is marked as
  // needed already.
  const RecalcState state = band.getRecalcState();
  if (next && state != RecalcState::done && next->getRecalcState() != RecalcState::needed) {
    overlaps.noteChange(*next, state);
  }
  if (rank) joinClusterBorders(bands(axis).at(index - 1), next);
  return true;
}

void YcRaster::noteRemoval(YcBand& band) {
  for (Ref<YcBand>& reference : of(band.getOrientation()).references) {
    if (reference == &band) reference = nullptr;
  }
  chart_->noteBandRemoved(band);
}

int YcRaster::deleteEmptyBands(Axis axis, std::optional<Placement> where) {
  if (where == Placement::atStart) return deleteLeadingBands(*this, axis);
  if (where == Placement::atEnd) return deleteTrailingBands(*this, axis);
  return deleteAllEmptyBands(*this, axis);
}

}  // namespace engine

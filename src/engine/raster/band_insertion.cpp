/*
 * Puts new bands into a raster and changes the order of those it has. insertBand settles whether a
 * band becomes a sub-band of another or goes into the list; insertIntoList then works out
 * neighbour, index and coordinate, and adds a centre band where ranks get one. While the layout is
 * suspended, new bands receive provisional extents and push their followers along. insertBands
 * makes many through the chart, and moveBands reorders the list and lays the bands end to end
 * again.
 */
#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/draw_list.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/table_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/dummy_cells.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

[[noreturn]] void refuseMoreBands(const YcRaster& raster, Axis axis) {
  fail(Result::tooManyBands, &raster,
       axis == Axis::row ? "No insertion of additional row bands possible."
                         : "No insertion of additional column bands possible.");
}

Ref<YcBand> makeBand(YcChart& chart, Axis axis, BandType type, bool isSubBand) {
  if (has(type, BandType::clusterBorder)) return make<YcClusterBand>(&chart, axis, type);
  if (type == BandType::rank) return make<YcRankBand>(&chart, axis);
  // The next three kinds are not told the axis, since they have one of their own.
  if (type == BandType::numeric) return make<YcNumericBand>(&chart);
  if (type == BandType::time) return make<YcTimeBand>(&chart);
  if (type == BandType::table) return make<YcTableBand>(&chart);
  if (type == BandType::content && axis == Axis::row && !isSubBand && chart.isBarChart()) {
    return make<YcBarSuperRowBand>(&chart);
  }
  return make<YcGraphObjBand>(&chart, axis, type);
}

// A centre band stands for its rank; a band that has gone, or lies the other way, for none.
YcBand* usableReference(YcBand* band, Axis axis) {
  if (const auto* const center = kindCast<YcCenterBand>(band)) band = center->getPartnerBand();
  return band && band->isInRaster() && band->getOrientation() == axis ? band : nullptr;
}

// Where a new band goes in a list.
struct Beside {
  YcBand* neighbor;
  Edge edge;  // of the neighbour
};

Beside findNeighbor(const YcRaster& raster, Axis axis, Placement placement, YcBand* reference) {
  if (placement == Placement::atEnd) return {&raster.getAdjustBand(axis), Edge::start};
  if (placement == Placement::before) {
    return {reference ? reference : &raster.getAdjustBand(axis), Edge::start};
  }
  // Without a reference, "after" means the same as "at the start", behind the last fixed band,
  // just as "before" means the end.
  if (placement != Placement::atStart && reference) return {reference, Edge::end};
  return {raster.getBandAtIndex(axis, fixedBandsOf(axis) - 1), Edge::end};
}

// Nothing goes between a rank and its centre band, or among the outer bands.
int indexBeside(const BandList& list, Beside place) {
  const Axis axis = place.neighbor->getOrientation();
  int index = list.indexOf(*place.neighbor);
  if (place.edge == Edge::end) {
    const auto* const rank = kindCast<YcRankBand>(place.neighbor);
    // Behind a rank at 5 that has a centre band at 6 the index is 7, otherwise 6.
    index += rank && rank->getCenterBand() ? 2 : 1;
  }
  // The upper limit is the index of the adjust band itself: what is inserted there pushes it back
  // and so lies in front of it.
  return std::clamp(index, fixedBandsOf(axis), adjustBandIndex(axis, list.size()));
}

}  // namespace

YcBand* YcRaster::insertBand(Axis axis, BandType type, Placement placement, YcBand* reference) {
  if (bands(axis).size() >= maxBands) refuseMoreBands(*this, axis);
  overlaps.noteBandsAdded(axis);

  reference = usableReference(reference, axis);
  YcBand* parent = reference ? reference->getParentBand() : nullptr;
  // At the start or end of a listed reference means inside it, so it becomes the parent. Before or
  // after it means beside it in the list. If the reference is a sub-band, its parent takes the new
  // band in either case.
  if (!parent && (placement == Placement::atStart || placement == Placement::atEnd)) {
    parent = reference;
  }
  const Ref<YcBand> band = makeBand(*chart_, axis, type, parent != nullptr);
  // A rank is never a sub-band. If the reference is one, the rank goes beside the root band above
  // it.
  if (!parent || type == BandType::rank) {
    insertIntoList(*band, placement, reference ? reference->getRootBand() : nullptr);
    return band.get();
  }

  parent->insertSubBand(*band, placement, reference == parent ? nullptr : reference);
  // The provisional extent of a band has room for this many tracks.
  constexpr size_t tracksWithRoom =
      (provisionalExtent - provisionalNodeExtent) / provisionalTrackExtent;
  // The new sub-band is counted already. If there were room for 3 tracks, the fourth would be the
  // first to widen the parent. Only a parent in the list has followers there to shift.
  if (chart_->isLayoutSuspended() && parent->subBands().size() > tracksWithRoom) {
    parent->setExtent(parent->extent() + provisionalTrackExtent);
    if (!parent->getParentBand()) shiftBandsAfter(*parent, provisionalTrackExtent);
  }
  return band.get();
}

void YcRaster::insertIntoList(YcBand& band, Placement placement, YcBand* reference) {
  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  const Axis axis = band.getOrientation();
  const BandList& list = bands(axis);
  const Beside place = findNeighbor(*this, axis, placement, reference);
  const int index = indexBeside(list, place);
  // Taken from the list at the final index, not from the neighbour: behind a rank that ends at 140
  // with a centre up to 160, the new band starts at 160. It has to be read before enterList, which
  // puts the new band at this index.
  const int32_t start = place.edge == Edge::end ? list.at(index - 1)->to() : list.at(index)->from();
  const bool provisional = chart_->isLayoutSuspended() && !band.is(BandType::clusterBorder);

  band.setSpan({start, start});
  if (provisional) band.setExtent(provisionalExtent);
  enterList(band, index);

  auto* const rank = kindCast<YcRankBand>(&band);
  if (rank) {
    rank->getNodeBand()->setSpan({start, start});
    if (provisional) rank->getNodeBand()->setExtent(provisionalNodeExtent);
    if (getsCenterBands(axis)) enterList(rank->createCenterBand(), index + 1);
  }
  // Followers move by rank and centre together: with a start of 200 and a centre ending at 280, by
  // 80. Bands without a provisional extent come in with none and push nobody.
  if (provisional) shiftBandsAfter(band, (rank ? rank->getEndWithCenterBand() : band.to()) - start);
  if (rank && rank->getCenterBand()) {
    // Rank and centre have taken index and index + 1, so the band that was at index is now two
    // further on.
    if (auto* const next = kindCast<YcRankBand>(list.at(index + 2))) {
      handOverDummyCells(*this, *next, *rank);
    }
  }
}

bool YcRaster::getsCenterBands(Axis axis) const {
  return chart_->settings.links.hasLinkBands && axis == chart_->getOrientation();
}

int32_t YcRaster::getDefaultSize(Axis axis) const {
  return std::max(chart_->getDefaultBandSize(axis), 1);
}

int YcRaster::roomForBands(Axis axis) const {
  // A rank with its centre band takes two places, so 7 free places have room for 3 ranks.
  const bool inPairs = getsCenterBands(axis) && chart_->getContentBandType() == BandType::rank;
  return (maxBands - bands(axis).size()) / (inPairs ? 2 : 1);
}

YcBand* YcRaster::insertBands(int count, Axis axis, Placement placement, YcBand* reference) {
  if (count > 0 && bands(axis).size() > maxBands) refuseMoreBands(*this, axis);
  // A larger count is cut to the room there is, without an error. With a count of zero or less the
  // loop doesn't run and the reference is the answer.
  count = std::min(count, roomForBands(axis));
  const bool answersFirst = chart_->settings.links.hasLinkBands &&
                            (placement == Placement::before || placement == Placement::after);
  YcBand* answer = reference;
  for (int made = 1; made <= count; ++made) {
    YcBand* const band = chart_->createBand(axis, placement, reference);
    band->setWidth(getDefaultSize(axis));
    updateBandWidth(band);
    if (made == 1 || !answersFirst) answer = band;
    if (made % 10 == 0 && progressCallback) progressCallback();
  }
  return answer;
}

void YcRaster::addLinkBands() {
  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  const Axis axis = chart_->getOrientation();
  int32_t shift = 0;
  for (int index = 0; YcBand* const band = bands(axis).at(index); ++index) {
    band->moveBy(shift);
    auto* const rank = dynamic_cast<YcRankBand*>(band);
    // Ranks that have a centre band keep it, so a second call adds none.
    if (!rank || rank->getCenterBand()) continue;
    enterList(rank->createCenterBand(), index + 1);
    shift += rank->getCenterBand()->extent();
  }
  overlaps.noteBandsAdded(axis);
  bandsHaveMoved(axis, {});
}

void YcRaster::moveBands(std::span<const Ref<YcBand>> moved, Placement placement, YcBand& target) {
  const Axis axis = target.getOrientation();
  BandList& list = of(axis).bands;
  if (list.indexOf(target) < 0) return;
  const int start = fixedBandsOf(axis);
  const int end = adjustBandIndex(axis, list.size());
  const int before =
      indexBeside(list, {&target, placement == Placement::before ? Edge::start : Edge::end});

  std::vector<Ref<YcBand>> moving;
  std::vector<bool> moves(list.size());
  for (const Ref<YcBand>& band : moved) {
    const int index = list.indexOf(*band);
    // Strangers have the index −1 and fall out here with the outer bands. The flag keeps a band
    // that is named twice from moving twice.
    if (index < start || index >= end || moves[index]) continue;
    if (band->is(BandType::center) || list.at(index + 1)->is(BandType::center)) continue;
    moves[index] = true;
    moving.push_back(band);
  }
  std::vector<Ref<YcBand>> order;
  // The loop includes end, so that bands can also go behind the last one. With A, B, C, D from
  // index 2 on and D to go before A, before is 2 and the order becomes D, A, B, C. With C to go
  // before D nothing changes, and the method returns below.
  for (int index = start; index <= end; ++index) {
    if (index == before) order.insert(order.end(), moving.begin(), moving.end());
    if (index < end && !moves[index]) order.emplace_back(list.at(index));
  }
  int first = start;
  while (first < end && order[first - start] == list.at(first)) ++first;
  if (first == end) return;

  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  // Read before the reordering, as another band is at first afterwards. The extents stay the same,
  // so only the bands between first and end are laid out anew.
  int32_t from = list.at(first)->from();
  list.reorder(first, std::span(order).subspan(first - start));
  for (int index = first; index < end; ++index) {
    YcBand& band = *list.at(index);
    band.moveBy(from - band.from());
    from = band.to();
  }
  if (axis == Axis::row) stripes.forget(first);
  for (YcBand* cross : bands(across(axis))) cross->sortObjects();
  DrawList& drawList = chart_->drawList();
  for (const Ref<YcGraphObject>& object : drawList.all()) drawList.noteMoved(*object);
  chart_->noteTableChanged();
  chart_->noteBandsReordered();
  chart_->advanceChangeStamp();
  chart_->invalidateAll();
}

}  // namespace engine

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

bool getsCenterBands(const YcChart& chart, Axis axis) {
  return chart.settings.links.hasLinkBands && axis == chart.getOrientation();
}

Ref<YcBand> makeBand(YcChart& chart, Axis axis, BandType type, bool isSubBand) {
  if (has(type, BandType::clusterBorder)) return make<YcClusterBand>(&chart, axis, type);
  if (type == BandType::rank) return make<YcRankBand>(&chart, axis);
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
  if (placement == Placement::atEnd) {
    if (YcBand* const last = raster.getRangeEnd(axis, Edge::end)) return {last, Edge::end};
    return {&raster.getAdjustBand(axis), Edge::start};
  }
  if (placement == Placement::before) {
    return {reference ? reference : &raster.getAdjustBand(axis), Edge::start};
  }
  if (placement != Placement::atStart && reference) return {reference, Edge::end};
  if (YcBand* const first = raster.getRangeEnd(axis, Edge::start)) {
    return {first, first->getBandType() == BandType::closing ? Edge::end : Edge::start};
  }
  return {raster.getBandAtIndex(axis, fixedBandsOf(axis) - 1), Edge::end};
}

// Nothing goes between a rank and its centre band, or among the outer bands.
int indexBeside(const BandList& list, Beside place) {
  const Axis axis = place.neighbor->getOrientation();
  int index = list.indexOf(*place.neighbor);
  if (place.edge == Edge::end) {
    const auto* const rank = kindCast<YcRankBand>(place.neighbor);
    index += rank && rank->getCenterBand() ? 2 : 1;
  }
  return std::clamp(index, fixedBandsOf(axis), adjustBandIndex(axis, list.size()));
}

}  // namespace

YcBand* YcRaster::insertBand(Axis axis, BandType type, Placement placement, YcBand* reference) {
  if (bands(axis).size() >= maxBands) refuseMoreBands(*this, axis);
  noteOverlapChange(axis);

  reference = usableReference(reference, axis);
  YcBand* parent = reference ? reference->getParentBand() : nullptr;
  if (!parent && (placement == Placement::atStart || placement == Placement::atEnd)) {
    parent = reference;
  }
  const Ref<YcBand> band = makeBand(*chart_, axis, type, parent != nullptr);
  if (!parent || type == BandType::rank) {
    insertIntoList(*band, placement, reference ? reference->getRootBand() : nullptr);
    return band.get();
  }

  parent->insertSubBand(*band, placement, reference == parent ? nullptr : reference);
  // The provisional extent of a band has room for this many tracks.
  constexpr size_t tracksWithRoom =
      (provisionalExtent - provisionalNodeExtent) / provisionalTrackExtent;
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
  const int32_t start = place.edge == Edge::end ? list.at(index - 1)->to() : list.at(index)->from();
  const bool provisional = chart_->isLayoutSuspended() && !band.is(BandType::clusterBorder);

  band.setSpan({start, start});
  if (provisional) band.setExtent(provisionalExtent);
  enterList(band, index);
  if (place.neighbor == getRangeEnd(axis, place.edge)) setRangeEnd(axis, place.edge, &band);

  auto* const rank = kindCast<YcRankBand>(&band);
  if (rank) {
    rank->getNodeBand()->setSpan({start, start});
    if (provisional) rank->getNodeBand()->setExtent(provisionalNodeExtent);
    if (getsCenterBands(*chart_, axis)) enterList(rank->createCenterBand(), index + 1);
  }
  if (provisional) shiftBandsAfter(band, (rank ? rank->getEndWithCenterBand() : band.to()) - start);
  if (rank && rank->getCenterBand()) {
    if (auto* const next = kindCast<YcRankBand>(list.at(index + 2))) {
      handOverDummyCells(*this, *next, *rank);
    }
  }
}

int32_t YcRaster::getDefaultSize(Axis axis) const {
  return std::max(chart_->getDefaultBandSize(axis), 1);
}

// How many of the chart's own bands still fit into the list.
int YcRaster::roomForBands(Axis axis) const {
  const bool inPairs =
      getsCenterBands(*chart_, axis) && chart_->getContentBandType() == BandType::rank;
  return (maxBands - bands(axis).size()) / (inPairs ? 2 : 1);
}

YcBand* YcRaster::insertBands(int count, Axis axis, Placement placement, YcBand* reference) {
  if (count > 0 && bands(axis).size() > maxBands) refuseMoreBands(*this, axis);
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

// Makes the bands that are missing in both directions, or none when one list has too little room.
bool YcRaster::grow(PerAxis<Shortage> shortages) {
  for (const Axis axis : bothAxes) {
    if (shortages[axis].count > std::max(roomForBands(axis), 0)) return false;
  }
  for (const Axis axis : bothAxes) {
    insertBands(static_cast<int>(shortages[axis].count), axis, shortages[axis].placement);
  }
  return true;
}

YcRaster::Shortage YcRaster::shortageForNumber(Axis axis, int number) const {
  const YcBand* const first = getRangeEnd(axis, Edge::start);
  const int64_t firstNumber = first ? getBandNo(*first) : fixedBandsOf(axis);
  if (number < firstNumber) return {firstNumber - number, Placement::atStart};

  const YcBand* const last = getRangeEnd(axis, Edge::end);
  const int lastIndex = last ? getBandIndex(*last) : getBandIndex(getAdjustBand(axis)) - 1;
  // A cluster's border has the number of the band behind it, which is missing then.
  const int lastNumber =
      numberAt(axis, lastIndex) - bands(axis).at(lastIndex)->is(BandType::clusterBorder);
  return {std::max<int64_t>(int64_t{number} - lastNumber, 0), Placement::atEnd};
}

YcRaster::Shortage YcRaster::shortageForCoordinate(Axis axis, int32_t coordinate) const {
  const int64_t step = int64_t{getDefaultSize(axis)} +
                       (getsCenterBands(*chart_, axis) ? YcCenterBand::usualWidth : 0);
  const Span content = getContentSpan(axis).value_or(Span{});
  if (coordinate < 0) {
    return {std::max<int64_t>(int64_t{content.from} - coordinate, 0) / step + 1,
            Placement::atStart};
  }
  if (coordinate <= content.to) return {};
  return {(int64_t{coordinate} - content.to) / step + 1, Placement::atEnd};
}

int YcRaster::ensureBandNo(Axis axis, int number) {
  PerAxis<Shortage> missing;
  missing[axis] = shortageForNumber(axis, number);
  return grow(missing) ? missing[axis].renumber(number) : number;
}

PerAxis<int> YcRaster::ensureBandNumbers(PerAxis<int> numbers) {
  PerAxis<Shortage> missing;
  for (const Axis axis : bothAxes) {
    if (numbers[axis] >= 0) missing[axis] = shortageForNumber(axis, numbers[axis]);
  }
  if (!grow(missing)) return numbers;
  return {missing.row.renumber(numbers.row), missing.column.renumber(numbers.column)};
}

void YcRaster::ensureCell(int column, int row) {
  grow({shortageForNumber(Axis::row, row), shortageForNumber(Axis::column, column)});
}

void YcRaster::ensureWorldPoint(PointWd point) {
  grow({shortageForCoordinate(Axis::y, point.y), shortageForCoordinate(Axis::x, point.x)});
}

YcBand* YcRaster::getSecondContentBand(Axis axis, Placement placement, YcBand* band) {
  const BandType types = BandType::nodes | BandType::clusterBorder;
  for (int counted = 0; counted < 2;) {
    YcBand* const next = placement == Placement::after ? getNextBand(axis, band, types)
                                                       : getPrevBand(axis, band, types);
    band = next ? next : chart_->createBand(axis, placement, band);
    if (!band->is(BandType::clusterBorder)) ++counted;
  }
  return band;
}

void YcRaster::addLinkBands() {
  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  const Axis axis = chart_->getOrientation();
  int32_t shift = 0;
  for (int index = 0; YcBand* const band = bands(axis).at(index); ++index) {
    band->moveBy(shift);
    auto* const rank = dynamic_cast<YcRankBand*>(band);
    if (!rank || rank->getCenterBand()) continue;
    enterList(rank->createCenterBand(), index + 1);
    shift += rank->getCenterBand()->extent();
  }
  noteOverlapChange(axis);
  if (takeExtent(axis)) reportExtent(axis);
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
    if (index < start || index >= end || moves[index]) continue;
    if (band->is(BandType::center) || list.at(index + 1)->is(BandType::center)) continue;
    moves[index] = true;
    moving.push_back(band);
  }
  std::vector<Ref<YcBand>> order;
  for (int index = start; index <= end; ++index) {
    if (index == before) order.insert(order.end(), moving.begin(), moving.end());
    if (index < end && !moves[index]) order.emplace_back(list.at(index));
  }
  int first = start;
  while (first < end && order[first - start] == list.at(first)) ++first;
  if (first == end) return;

  const MemoryReserve::Use memory(chart_->getChartSystem().reserve);
  int32_t from = list.at(first)->from();
  list.reorder(first, std::span(order).subspan(first - start));
  for (int index = first; index < end; ++index) {
    YcBand& band = *list.at(index);
    band.moveBy(from - band.from());
    from = band.to();
  }
  if (axis == Axis::row) forgetStripes(first);
  for (YcBand* cross : bands(across(axis))) cross->sortObjects();
  DrawList& drawList = chart_->drawList();
  for (const Ref<YcGraphObject>& object : drawList.all()) drawList.noteMoved(*object);
  chart_->noteTableChanged();
  chart_->noteBandsReordered();
  chart_->advanceChangeStamp();
  chart_->invalidateAll();
}

}  // namespace engine

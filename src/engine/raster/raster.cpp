#include "engine/raster/raster.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/fixed_bands.h"

namespace engine {

YcRaster::YcRaster() = default;

YcRaster::YcRaster(YcChart& chart, PerAxis<bool> overlapping) : chart_(&chart) {
  for (const Axis axis : bothAxes) {
    BandList& list = of(axis).bands;
    for (int i = 0; i < 2 * fixedBandsOf(axis); ++i) {
      list.insert(i, *make<YcGraphObjBand>(&chart, axis, BandType::fixed));
    }
    list.insert(fixedBandsOf(axis), *make<YcAdjustBand>(&chart, axis));
    of(axis).overlapping = overlapping[axis];
  }
}

YcRaster::~YcRaster() noexcept = default;

int YcRaster::getBandIndex(const YcBand& band) const {
  const YcBand& root = *band.getRootBand();
  return bands(root.getOrientation()).indexOf(root);
}

int YcRaster::numberAt(Axis axis, int index) const {
  if (!chart_->settings.links.hasLinkBands) return index - bands(axis).sectionOf(index);
  const int fixed = fixedBandsOf(axis);
  if (axis != chart_->getOrientation() || index < fixed) return index;
  return (index - bands(axis).sectionOf(index) - fixed) / 2 + fixed;
}

int YcRaster::getBandNo(const YcBand& band) const {
  return numberAt(band.getOrientation(), getBandIndex(band));
}

YcBand* YcRaster::getBandByNo(Axis axis, int number) const {
  const BandList& list = bands(axis);
  if (number < 0 || number >= list.size()) return nullptr;
  // The first index with a higher number. No number is higher than its index.
  int behind = number + 1;
  if (behind < list.size() && numberAt(axis, behind) <= number) {
    for (int end = list.size(); behind < end;) {
      const int middle = behind + (end - behind) / 2;
      if (numberAt(axis, middle) <= number) {
        behind = middle + 1;
      } else {
        end = middle;
      }
    }
  }
  if (behind == list.size()) return nullptr;
  int index = behind - 1;
  while (index >= 0 && list.at(index)->is(BandType::center)) --index;
  return index >= 0 && numberAt(axis, index) == number ? list.at(index) : nullptr;
}

YcAdjustBand& YcRaster::getAdjustBand(Axis axis) const {
  return static_cast<YcAdjustBand&>(*bands(axis).at(adjustBandIndex(axis, bands(axis).size())));
}

// Looks at the bands from an index on, up to that end of the range.
YcBand* YcRaster::walk(Axis axis, int index, Edge towards, BandType types, BandType stop) const {
  const int step = towards == Edge::end ? 1 : -1;
  const YcBand* const rangeEnd = getRangeEnd(axis, towards);
  for (; YcBand* const band = bands(axis).at(index); index += step) {
    if (band->is(types)) return band;
    if (band->is(stop) || band == rangeEnd) break;
  }
  return nullptr;
}

YcBand* YcRaster::getFirstBand(Axis axis, BandType types) const {
  const YcBand* const first = getRangeEnd(axis, Edge::start);
  return walk(axis, first ? getBandIndex(*first) : 0, Edge::end, types, BandType::none);
}

YcBand* YcRaster::getLastBand(Axis axis, BandType types) const {
  const YcBand* const last = getRangeEnd(axis, Edge::end);
  const int index = last ? getBandIndex(*last) : bands(axis).size() - 1;
  return walk(axis, index, Edge::start, types, BandType::none);
}

YcBand* YcRaster::getNeighbor(const YcBand& band, Edge towards, BandType types,
                              BandType stop) const {
  if (band.getParentBand()) {
    const auto step = towards == Edge::end ? &YcBand::getNextSibling : &YcBand::getPrevSibling;
    YcBand* sibling = (band.*step)();
    while (sibling && !sibling->is(types | stop)) sibling = (sibling->*step)();
    return sibling && sibling->is(types) ? sibling : nullptr;
  }
  const Axis axis = band.getOrientation();
  const int index = getBandIndex(band);
  if (index < 0 || &band == getRangeEnd(axis, towards)) return nullptr;
  return walk(axis, towards == Edge::end ? index + 1 : index - 1, towards, types, stop);
}

YcBand* YcRaster::getNextBand(Axis axis, const YcBand* band, BandType types, BandType stop) const {
  return band ? getNeighbor(*band, Edge::end, types, stop) : getFirstBand(axis, types);
}

YcBand* YcRaster::getPrevBand(Axis axis, const YcBand* band, BandType types, BandType stop) const {
  return band ? getNeighbor(*band, Edge::start, types, stop) : getLastBand(axis, types);
}

std::vector<YcBand*> YcRaster::getBandsBetween(const YcBand& first, const YcBand& last) const {
  const BandList& list = bands(first.getOrientation());
  std::vector<YcBand*> between;
  for (int i = list.indexOf(first); i >= 0 && i <= list.indexOf(last); ++i) {
    between.push_back(list.at(i));
  }
  return between;
}

std::vector<YcBand*> YcRaster::getOccupiedBandsBetween(const YcBand& first, const YcBand& last,
                                                       BandType types) const {
  std::vector<YcBand*> between = getBandsBetween(first, last);
  std::erase_if(between, [=](const YcBand* band) {
    return !band->is(types) || band->isEmpty() || band->isSelfHidden();
  });
  return between;
}

int YcRaster::countBandsBetween(const YcBand& after, const YcBand& last, BandType types) const {
  const auto counts = [&](const YcBand* band) { return band != &after && band->is(types); };
  return static_cast<int>(std::ranges::count_if(getBandsBetween(after, last), counts));
}

std::optional<Span> YcRaster::getSpanOf(Axis axis, BandType types) const {
  const YcBand* const first = getFirstBand(axis, types);
  const YcBand* const last = first ? getLastBand(axis, types) : nullptr;
  if (!last) return std::nullopt;
  return Span{first->from(), last->to()};
}

std::optional<Span> YcRaster::getTimeBandRange() const {
  return chart_->isBarChart() ? getSpanOf(Axis::column, BandType::time) : std::nullopt;
}

void YcRaster::setRangeEnd(Axis axis, Edge edge, YcBand* band) {
  of(axis).end(edge).band = band ? band->getRootBand() : nullptr;
}

void YcRaster::findRangeEnd(Axis axis, Edge edge) {
  YcBand* band = nullptr;
  if (YcBand* const reference = getRangeReference(axis, edge)) {
    const bool atStart = edge == Edge::start;
    band = getNeighbor(*reference, atStart ? Edge::end : Edge::start, BandType::nodes);
    if (!band) {
      band = insertBand(axis, BandType::rank, atStart ? Placement::after : Placement::before,
                        reference);
    }
  }
  setRangeEnd(axis, edge, band);
}

void YcRaster::enterList(YcBand& band, int index) {
  of(band.getOrientation()).bands.insert(index, band);
  if (band.isRow()) forgetStripes(index);
}

Ref<YcBand> YcRaster::leaveList(YcBand& band) {
  if (band.isRow()) forgetStripes(getBandIndex(band));
  return of(band.getOrientation()).bands.take(getBandIndex(band));
}

void YcRaster::removeAllBands() {
  for (const Axis axis : bothAxes) {
    for (YcBand* band : bands(axis)) band->removeGraphObjects();
  }
  for (const Axis axis : bothAxes) {
    for (RangeEnd& end : of(axis).ends) end = {};
    BandList& list = of(axis).bands;
    // The outer bands stay, so that whatever the chart still lets go of finds a whole raster.
    for (int i = adjustBandIndex(axis, list.size()) - 1; i >= fixedBandsOf(axis); --i) list.take(i);
    getAdjustBand(axis).forgetMinimumBox();
  }
  forgetStripes();
}

}  // namespace engine

/*
 * Keeps the rows and columns of a chart as two ordered lists and finds bands in them by index,
 * number, type or coordinate. Searches by type along a list share one walk, which ends where the
 * list answers null for an index outside it. Searches by coordinate start from the first band
 * whose end reaches the place. Bands enter and leave through a pair of methods that also tell the
 * row stripes, and at shutdown the lists shrink to their outer bands.
 */
#include "engine/raster/raster.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/fixed_bands.h"

namespace engine {
namespace {

int32_t insideRaster(int32_t coordinate) { return coordinate < 0 ? 1 : coordinate; }

}  // namespace

YcRaster::YcRaster() = default;

YcRaster::YcRaster(YcChart& chart, bool columnsOverlap) : chart_(&chart) {
  overlaps.areAllowed = columnsOverlap;
  for (const Axis axis : bothAxes) {
    BandList& list = of(axis).bands;
    for (int i = 0; i < 2 * fixedBandsOf(axis); ++i) {
      list.insert(i, *make<YcGraphObjBand>(&chart, axis, BandType::fixed));
    }
    // Lands in the middle of the fixed bands: at index 2 among four rows, at index 1 between two
    // columns.
    list.insert(fixedBandsOf(axis), *make<YcAdjustBand>(&chart, axis));
  }
}

YcRaster::~YcRaster() noexcept = default;

int YcRaster::getBandIndex(const YcBand& band) const {
  const YcBand& root = *band.getRootBand();
  return bands(root.getOrientation()).indexOf(root);
}

// With link bands, a rank and its centre band share a number in the chart's own direction. With
// one fixed band and section 0, indexes 1 and 2 both give 1, and 3 and 4 give 2. In the other
// direction the index is the number.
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
  // Mostly a shortcut: when the next band already has a higher number, nothing has to be searched.
  // The halving needs numbers that never fall along the list. With ranks and centre bands in pairs
  // from index 1, number 2 starts at 3 and ends at 5; one step back is the centre band at 4, and
  // the loop below goes on to its rank at 3.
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
  // The number is compared again because a number that no band has would otherwise get the nearest
  // lower one.
  return index >= 0 && numberAt(axis, index) == number ? list.at(index) : nullptr;
}

// The cast is unchecked. It relies on the adjust band keeping its fixed distance from the end of
// the list, so whatever inserts or takes bands must keep that place.
YcAdjustBand& YcRaster::getAdjustBand(Axis axis) const {
  return static_cast<YcAdjustBand&>(*bands(axis).at(adjustBandIndex(axis, bands(axis).size())));
}

YcBand* YcRaster::walk(Axis axis, int index, Edge towards, BandType types, BandType stop) const {
  const int step = towards == Edge::end ? 1 : -1;
  for (; YcBand* const band = bands(axis).at(index); index += step) {
    // Tested before the stop, so a band that matches both is still an answer.
    if (band->is(types)) return band;
    if (band->is(stop)) break;
  }
  return nullptr;
}

YcBand* YcRaster::getFirstBand(Axis axis, BandType types) const {
  return walk(axis, 0, Edge::end, types, BandType::none);
}

YcBand* YcRaster::getLastBand(Axis axis, BandType types) const {
  return walk(axis, bands(axis).size() - 1, Edge::start, types, BandType::none);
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
  // Without this, a band that is not in the list would start a forward search at −1 + 1, the first
  // band.
  if (index < 0) return nullptr;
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
  // A band that is not in the list has index −1, so a missing first or last band gives an empty
  // result.
  for (int i = list.indexOf(first); i >= 0 && i <= list.indexOf(last); ++i) {
    between.push_back(list.at(i));
  }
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

// The bands at a place

int YcRaster::firstIndexReaching(Axis axis, int32_t coordinate) const {
  // Where columns may overlap, an earlier one can end beyond a later one. Ends then need not rise
  // along the list, so the bands are tried one by one.
  if (!overlaps.areAllowedIn(axis)) return bands(axis).firstReaching(coordinate);
  int index = 0;
  while (index < bands(axis).size() && bands(axis).at(index)->to() < coordinate) ++index;
  return index;
}

std::vector<YcBand*> YcRaster::getBandsIn(Axis axis, Span range) const {
  std::vector<YcBand*> found;
  for (int i = firstIndexReaching(axis, range.from); YcBand* const band = bands(axis).at(i); ++i) {
    if (band->from() > range.to) break;
    // An overlapping column can start later than the one found first and still end before the
    // range, hence this second test. Both limits count: for 100 to 100, bands of 0 to 100 and 100
    // to 200 are both found.
    if (band->to() >= range.from) found.push_back(band);
  }
  return found;
}

std::vector<YcBand*> YcRaster::getBandsAt(Axis axis, int32_t coordinate) const {
  return getBandsIn(axis, {insideRaster(coordinate), insideRaster(coordinate)});
}

YcBand* YcRaster::getBandAt(Axis axis, int32_t coordinate) const {
  coordinate = insideRaster(coordinate);
  YcBand* const band = bands(axis).at(firstIndexReaching(axis, coordinate));
  return band && band->from() <= coordinate ? band : nullptr;
}

Crossing YcRaster::getBandsAtPoint(PointWd point) const {
  return {getBandAt(Axis::row, point.y), getBandAt(Axis::column, point.x)};
}

// Their lists

void YcRaster::enterList(YcBand& band, int index) {
  of(band.getOrientation()).bands.insert(index, band);
  if (band.isRow()) stripes.forget(index);
}

Ref<YcBand> YcRaster::leaveList(YcBand& band) {
  // Has to come before the band is taken, as it has no index afterwards.
  if (band.isRow()) stripes.forget(getBandIndex(band));
  return of(band.getOrientation()).bands.take(getBandIndex(band));
}

void YcRaster::removeAllBands() {
  for (const Axis axis : bothAxes) {
    // Both directions let go of their objects before either list loses a band, since an object
    // lies in a row and a column at once.
    for (YcBand* band : bands(axis)) band->removeGraphObjects();
  }
  for (const Axis axis : bothAxes) {
    for (Ref<YcBand>& reference : of(axis).references) reference = nullptr;
    // Bands are taken from the back, so the indexes still to come stay valid. Of ten rows, 6 down
    // to 2 go, and the two at the start and the three at the end remain.
    BandList& list = of(axis).bands;
    // The outer bands stay, so that whatever the chart still lets go of finds a whole raster.
    for (int i = adjustBandIndex(axis, list.size()) - 1; i >= fixedBandsOf(axis); --i) list.take(i);
    getAdjustBand(axis).forgetMinimumBox();
  }
  stripes.forget();
}

}  // namespace engine

/*
 * Makes the bands that a raster lacks for a given number, cell or point. For each direction a
 * shortage is worked out first: how many bands are missing and at which end. Growing then checks
 * the room in both lists before it inserts into either, so a refused request changes nothing.
 * Bands added at the start push the others back, which is why a requested number is renumbered
 * afterwards.
 */
#include "engine/raster/raster_growth.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

struct Shortage {
  int64_t count = 0;  // of missing bands
  Placement placement = Placement::atEnd;

  int renumber(int number) const {
    // With one fixed band, number −1 lacks 1 + 1 = 2 bands and becomes 1, the first number behind
    // the fixed band.
    return placement == Placement::atStart ? static_cast<int>(number + count) : number;
  }
};

// Makes the bands that are missing in both directions, or none when one list has too little room.
bool grow(YcRaster& raster, PerAxis<Shortage> shortages) {
  for (const Axis axis : bothAxes) {
    // Room below 0 counts as 0, so a direction that needs nothing never blocks the other.
    if (shortages[axis].count > std::max(raster.roomForBands(axis), 0)) return false;
  }
  for (const Axis axis : bothAxes) {
    raster.insertBands(static_cast<int>(shortages[axis].count), axis, shortages[axis].placement);
  }
  return true;
}

Shortage shortageForNumber(const YcRaster& raster, Axis axis, int number) {
  const int64_t firstNumber = fixedBandsOf(axis);
  if (number < firstNumber) return {firstNumber - number, Placement::atStart};

  // The number of a cluster's border stands for the band behind it, which may be missing.
  int last = raster.getBandIndex(raster.getAdjustBand(axis)) - 1;
  while (raster.getBandAtIndex(axis, last)->is(BandType::clusterBorder)) --last;
  const int lastNumber = raster.getBandNo(*raster.getBandAtIndex(axis, last));
  // With 4 as the last number, 7 lacks three bands, and a number up to 4 lacks none.
  return {std::max<int64_t>(int64_t{number} - lastNumber, 0), Placement::atEnd};
}

Shortage shortageForCoordinate(const YcRaster& raster, Axis axis, int32_t coordinate) {
  // Reckoned in 64 bits, as the distance between two coordinates can exceed 32. A rank takes up
  // its centre band's width as well.
  const int64_t step = int64_t{raster.getDefaultSize(axis)} +
                       (raster.getsCenterBands(axis) ? YcCenterBand::usualWidth : 0);
  const Span content = raster.getContentSpan(axis).value_or(Span{});
  // The division rounds down and one band is added, so the place ends up inside. With content from
  // 0 and a step of 100, −250 needs three bands. Places from 0 up to the content need none.
  if (coordinate < 0) {
    return {std::max<int64_t>(int64_t{content.from} - coordinate, 0) / step + 1,
            Placement::atStart};
  }
  if (coordinate <= content.to) return {};
  return {(int64_t{coordinate} - content.to) / step + 1, Placement::atEnd};
}

}  // namespace

int ensureBandNo(YcRaster& raster, Axis axis, int number) {
  PerAxis<Shortage> missing;
  missing[axis] = shortageForNumber(raster, axis, number);
  return grow(raster, missing) ? missing[axis].renumber(number) : number;
}

PerAxis<int> ensureBandNumbers(YcRaster& raster, PerAxis<int> numbers) {
  PerAxis<Shortage> missing;
  for (const Axis axis : bothAxes) {
    // Below 0 means no request here, whereas ensureBandNo adds bands at the start for such a
    // number.
    if (numbers[axis] >= 0) missing[axis] = shortageForNumber(raster, axis, numbers[axis]);
  }
  if (!grow(raster, missing)) return numbers;
  return {missing.row.renumber(numbers.row), missing.column.renumber(numbers.column)};
}

void ensureCell(YcRaster& raster, int column, int row) {
  grow(raster, {shortageForNumber(raster, Axis::row, row),
                shortageForNumber(raster, Axis::column, column)});
}

void ensureWorldPoint(YcRaster& raster, PointWd point) {
  grow(raster, {shortageForCoordinate(raster, Axis::y, point.y),
                shortageForCoordinate(raster, Axis::x, point.x)});
}

YcBand* getSecondContentBand(YcRaster& raster, Axis axis, Placement placement, YcBand* band) {
  const BandType types = BandType::nodes | BandType::clusterBorder;
  for (int counted = 0; counted < 2;) {
    YcBand* const next = placement == Placement::after ? raster.getNextBand(axis, band, types)
                                                       : raster.getPrevBand(axis, band, types);
    // Cluster borders are stepped over without being counted. After a band followed by a border
    // and one last node band, the second step that counts makes a new band and answers it.
    band = next ? next : raster.getChart().createBand(axis, placement, band);
    if (!band->is(BandType::clusterBorder)) ++counted;
  }
  return band;
}

}  // namespace engine

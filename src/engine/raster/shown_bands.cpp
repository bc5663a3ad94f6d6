/*
 * Collects the bands that reach into a rectangle and aren't hidden. Bar charts walk their rows
 * themselves to leap over collapsed groups; otherwise the raster finds the bands and the hidden
 * ones are removed afterwards.
 */
#include "engine/raster/shown_bands.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Behind a hidden row, those without a height count as hidden too.
std::vector<YcBand*> shownBarRowsIn(const BandList& rows, Span range) {
  std::vector<YcBand*> shown;
  for (int index = rows.firstReaching(range.from); YcBand* const row = rows.at(index); ++index) {
    if (row->from() > range.to) break;
    if (row->isHidden()) {
      // If the hidden row 3 ends at 200 and row 40 is the first to reach 201, index becomes 39 and
      // the loop goes on with 40. std::max keeps it from going back.
      index = std::max(index, rows.firstReaching(row->to() + 1) - 1);
    } else {
      shown.push_back(row);
    }
  }
  return shown;
}

}  // namespace

std::vector<YcBand*> shownBandsIn(const YcRaster& raster, Axis axis, const RectWd& rect) {
  if (axis == Axis::row && raster.getChart().isBarChart()) {
    return shownBarRowsIn(raster.bands(axis), along(rect, axis));
  }
  std::vector<YcBand*> bands = raster.getBandsIn(axis, along(rect, axis));
  std::erase_if(bands, [](const YcBand* band) { return band->isHidden(); });
  return bands;
}

}  // namespace engine

/*
 * Works out the alternate colour row by row and keeps the answers, so that a question computes
 * just the rows not yet known. After a change at a row, forget must be called with it, as the rows
 * below build on it.
 */
#include "engine/raster/row_stripes.h"

#include "engine/raster/band_list.h"
#include "engine/raster/bands/bar_bands.h"

namespace engine {
namespace {

bool restartsStripes(const YcBand& row) {
  return row.isA() == YcBarSuperRowBand::classId &&
         !static_cast<const YcBarSuperRowBand&>(row).isStriped();
}

}  // namespace

bool RowStripes::counts(const YcBand& row) { return row.isKindOf(YcGraphObjBand::classId); }

void RowStripes::forget(int firstRow) {
  if (firstRow < std::ssize(known_)) known_.resize(std::max(firstRow, 0));
}

bool RowStripes::isAlternate(const BandList& rows, int wanted) {
  for (int index = static_cast<int>(known_.size()); index <= wanted; ++index) {
    const YcBand* const above = rows.at(index - 1);
    // The first row restarts as well, which keeps back() from being asked while nothing is known.
    const bool restarts = !above || restartsStripes(*above) || restartsStripes(*rows.at(index));
    // Below a counting row the colour flips, below another it carries on: false, counting, gives
    // true; true, not counting, stays true.
    known_.push_back(!restarts && known_.back() != counts(*above));
  }
  return known_[wanted];
}

}  // namespace engine

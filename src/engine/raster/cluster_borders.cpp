/*
 * Keeps the cluster borders beside a band in the order of their levels: one function finds or
 * inserts the border for a level, the other shifts level margins along a whole run of borders of
 * one type.
 */
#include "engine/raster/cluster_borders.h"

#include "engine/raster/bands/net_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"

namespace engine {

YcBand& getOrInsertClusterBand(YcRaster& raster, YcBand& band, BandType type, int level) {
  const Axis axis = band.getOrientation();
  const BandList& list = raster.bands(axis);
  const bool opens = type == BandType::opening;
  const int inwards = opens ? 1 : -1;
  const auto insertBeside = [&](YcBand* neighbor) -> YcBand& {
    return *raster.insertBand(axis, type, opens ? Placement::after : Placement::before, neighbor);
  };

  int index = raster.getBandIndex(band);
  // Goes to the far end of the adjoining borders first; the loop below then comes back through
  // them.
  while (list.at(index + inwards) && list.at(index + inwards)->is(BandType::clusterBorder)) {
    index += inwards;
  }
  // The fixed bands at both ends of the list end the walk.
  for (;; index -= inwards) {
    auto* const border = dynamic_cast<YcClusterBand*>(list.at(index));
    if (!border || border->getBandType() != type) return insertBeside(list.at(index));
    // Without a frame it has no level to compare, so it serves for any.
    if (border->isEmpty()) return *border;
    const int difference = border->frames().front()->getLevelInBand(*border) - level;
    if (difference == 0) return *border;
    // Levels rise with the index for both types. With openings at levels 1 and 3, level 2 passes 3
    // and is inserted after 1; with closings it passes 1 and is inserted before 3.
    if (difference * inwards < 0) return insertBeside(border);
  }
}

void shiftClusterLevels(YcRaster& raster, YcBand& border, int level, int delta) {
  const BandList& list = raster.bands(border.getOrientation());
  const auto inRun = [&](int index) {
    auto* const band = dynamic_cast<YcClusterBand*>(list.at(index));
    return band && band->getBandType() == border.getBandType() ? band : nullptr;
  };
  int index = list.indexOf(border);
  while (inRun(index - 1)) --index;
  // The given border may stand anywhere in its run, so the shift starts at the first one.
  for (; YcClusterBand* const band = inRun(index); ++index) band->shiftLevelMargins(level, delta);
}

}  // namespace engine

#pragma once

#include <cstdint>
#include <vector>

#include "engine/raster/bands/band.h"

namespace engine {

// The columns of a tree may slide into those before them, see YcBand::setOverlap. How far depends
// on what lies in all of them, so a change is only noted, and worked out once they have their
// widths.
class ColumnOverlaps {
 public:
  explicit ColumnOverlaps(YcRaster& raster) : raster_(raster) {}

  bool areAllowed = false;
  bool areAllowedIn(Axis axis) const { return areAllowed && axis == Axis::column; }

  void noteBandsAdded(Axis axis) { changed_ |= areAllowedIn(axis); }
  void noteChange(YcBand& band, RecalcState state);
  void noteLoaded() { resolved_ = false; }
  // Puts the columns behind each other again, as they are before a layout.
  void resolve();
  void update();

 private:
  int32_t updateOne(YcBand& column, int32_t drift, const std::vector<int32_t>& reaches);
  int32_t slide(YcBand& column, YcBand& predecessor, const std::vector<int32_t>& reaches);

  YcRaster& raster_;
  bool resolved_ = true;
  bool changed_ = false;
};

}  // namespace engine

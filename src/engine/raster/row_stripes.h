#pragma once

#include <vector>

#include "engine/raster/bands/band.h"

namespace engine {

class BandList;

// Which rows have the alternate colour. Each goes by the one above it, so it remembers them.
class RowStripes {
 public:
  static bool counts(const YcBand& row);  // else it only goes on with the colours

  bool isAlternate(const BandList& rows, int index);
  void forget(int firstRow = 0);

 private:
  std::vector<bool> known_;  // of the first rows
};

}  // namespace engine

#pragma once

#include <cstdint>
#include <optional>

#include "canvas/geometry.h"
#include "foundation/core/text.h"

namespace canvas {

class KlPainter;

// Reads QMF pictures, text files of drawing commands, and plays them back on a painter. Files that
// cannot be read draw nothing.
class KlQmfImportFilter {
 public:
  explicit KlQmfImportFilter(const foundation::KlString& fileName) : fileName_(fileName) {}

  bool isQmfFile() const;
  std::optional<SizeWd> getSize() const;

  struct Placement {
    PointWd corner;
    SizeWd size;
    std::int32_t alignment = 25;  // 21 to 29, row by row: where a smaller picture stands in the box
    bool stretched = false;       // fills the box, whatever the proportions
  };
  void play(KlPainter& painter, const Placement& placement) const;

 private:
  foundation::KlString fileName_;
};

}  // namespace canvas

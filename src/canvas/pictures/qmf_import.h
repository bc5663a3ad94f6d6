#pragma once

#include <optional>
#include <string>

#include "canvas/geometry.h"
#include "foundation/core/text.h"
#include "vocabulary/nine_point.h"

namespace canvas {

class KlPainter;

// Reads a QMF picture, a text file of drawing commands, and plays it back on painters. A file that
// cannot be read draws nothing.
class KlQmfImportFilter {
 public:
  explicit KlQmfImportFilter(const foundation::KlString& fileName);

  bool isQmfFile() const { return !text_.empty(); }
  std::optional<SizeWd> getSize() const;

  struct Placement {
    PointWd corner;
    SizeWd size;
    std::int32_t alignment = int(vocabulary::NinePoint::center);  // of a smaller picture in the box
    bool stretched = false;  // fills the box, whatever the proportions
  };
  // One that takes too long is left unfinished, and draws nothing from then on.
  void play(KlPainter& painter, const Placement& placement);

 private:
  std::string text_;
};

}  // namespace canvas

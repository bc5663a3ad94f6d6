#pragma once

#include <cstdint>

#include "app/engine_names.h"
#include "vocabulary/flags.h"
#include "vocabulary/nine_point.h"
#include "wrapper/core/object.h"

namespace app {

// A rectangle in world units.
struct BoxArea {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;

  Point pointAt(NinePoint point) const;
  bool operator==(const BoxArea&) const = default;
};

// Offsets may be any numbers: their sums stop far outside of every chart, and never overflow.
Point addOffset(Point point, Point offset);

struct BoxSize {
  int32_t width = 0;
  int32_t height = 0;

  Point offsetOf(NinePoint point) const;  // from the top left corner
};

// The edges of an area that a box reaches. Both of a pair mean that it lies wholly beyond one.
enum class AreaEdges : uint32_t {
  none = 0,
  left = 1,
  right = 2,
  top = 4,
  bottom = 8,
  beside = left | right,
  aboveOrBelow = top | bottom,
};
VOCABULARY_FLAGS(AreaEdges);

struct ClampedBox {
  Point position;
  AreaEdges edges;

  bool wasOutside() const;
};

// Shifts a box, whose point `reference` is at `position`, into the area.
ClampedBox clampToReferenceArea(const BoxArea& area, Point position, NinePoint reference,
                                BoxSize size);

}  // namespace app

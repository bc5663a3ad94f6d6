/*
 * Copies a fill's pattern first, because the new pattern decides how many colours follow.
 */
#include "canvas/drawing_attributes.h"

namespace canvas {

void KlFillAttributes::set(const KlFillAttributes& other) {
  pattern = other.pattern;
  const int count = getColorCount();
  color1 = other.color1;
  if (count > 1) color2 = other.color2;
  if (count > 2) color3 = other.color3;
}

}  // namespace canvas

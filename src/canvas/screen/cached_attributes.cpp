/*
 * Compares and hashes the attributes by which ToolCache finds a tool that was already made. Keys
 * that compare equal must give the same hash, so a field added to one side of a key has to be
 * weighed for the other.
 */
#include "canvas/screen/cached_attributes.h"

#include <functional>

#include "canvas/font.h"

namespace canvas {

std::size_t KlCachablePenAttr::hash() const {
  return static_cast<std::size_t>(line.endCap * 13 + line.startCap * 11 + line.type * 7 +
                                  line.color * 17LL + line.width);
}

bool KlCachableBrushAttr::operator==(const KlCachableBrushAttr& other) const {
  // Taken from this fill alone, which is enough: the colours are compared only once the patterns
  // match.
  const int count = fill.getColorCount();
  return fill.pattern == other.fill.pattern && fill.color1 == other.fill.color1 &&
         (count < 2 || fill.color2 == other.fill.color2) &&
         (count < 3 || fill.color3 == other.fill.color3);
}

std::size_t KlCachableBrushAttr::hash() const {
  const int count = fill.getColorCount();
  long long sum = fill.pattern + fill.color1 * 13LL;
  // An unused colour must stay out of the sum, or equal brushes would get different hashes and be
  // made twice.
  if (count > 1) sum += fill.color2 * 17LL;
  if (count > 2) sum += fill.color3 * 19LL;
  return static_cast<std::size_t>(sum);
}

void KlCachableFontAttr::assign(const KlFont& font) {
  color = font.getColorIndex();
  heightDv = font.getHeightDv();
  faceName = font.getFaceName().view();
  style = font.getStyle();
}

std::size_t KlCachableFontAttr::hash() const {
  return std::hash<std::u16string>()(faceName) + static_cast<std::size_t>(color * 3LL + style * 7) +
         std::hash<double>()(heightDv);
}

}  // namespace canvas

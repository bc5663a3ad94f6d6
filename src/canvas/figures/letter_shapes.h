#pragma once

#include <string_view>
#include <vector>

#include "canvas/geometry.h"

namespace canvas {

class KlFont;

// The letters of a text and the lines below or through them, as polygons to be filled: for files
// that lack these letters or have no turned texts.
// A polygon has no holes: it walks to the edge of each, around it and back. The text starts at its
// upper left corner and runs in the angle of the font.
std::vector<std::vector<PointDv>> letterShapes(std::u16string_view text, const KlFont& font,
                                               PointDv corner, bool rightToLeft = false);

}  // namespace canvas

#pragma once

#include <string>

#include "platform/graphics/text/font_face.h"

namespace platform {

// What other systems call a font: those of this one that stand in for theirs get the usual names.
std::u16string commonFontName(const FontFace& face);

}  // namespace platform

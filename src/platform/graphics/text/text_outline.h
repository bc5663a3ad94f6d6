#pragma once

#include "platform/graphics/path.h"
#include "platform/graphics/text/text_layout.h"

namespace platform {

// The shapes of the glyphs, for files that hold no fonts. Parts of a glyph may overlap: to be
// filled also where they do.
Path outlineOf(const TextLayout& layout);

}  // namespace platform

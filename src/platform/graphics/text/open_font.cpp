/*
 * Opens a font file with a FreeType library of its own, and closes both together.
 */
#include "platform/graphics/text/open_font.h"

#include <stdexcept>

namespace platform {

OpenFont::OpenFont(const std::filesystem::path& file, int indexInFile) {
  if (FT_Init_FreeType(&library_) != 0) throw std::runtime_error("FreeType does not start");
  if (FT_New_Face(library_, file.c_str(), indexInFile, &face_) != 0 || !FT_IS_SCALABLE(face_)) {
    // The destructor does not run when the constructor throws; this also frees a face that was
    // opened.
    FT_Done_FreeType(library_);
    throw std::runtime_error("No font that can be scaled: " + file.string());
  }
}

OpenFont::~OpenFont() { FT_Done_FreeType(library_); }

}  // namespace platform

#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <filesystem>

namespace platform {

// An open font file. FreeType's objects belong to one thread at a time.
class OpenFont {
 public:
  // Throws std::runtime_error when the file is no font that can be scaled.
  OpenFont(const std::filesystem::path& file, int indexInFile);
  ~OpenFont();
  OpenFont(const OpenFont&) = delete;
  OpenFont& operator=(const OpenFont&) = delete;

  FT_Face operator->() const { return face_; }
  FT_Face get() const { return face_; }

 private:
  FT_Library library_ = nullptr;  // one for each, as fonts share what is in it
  FT_Face face_ = nullptr;
};

}  // namespace platform

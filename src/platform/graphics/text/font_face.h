#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct FontFile;

// One font file in one style. Faces are found once, shared by the whole process and never change;
// references to them stay valid. All measures are in font units, of which em() make the font size.
class FontFace {
 public:
  // Names that are not known, and "Arial", give Liberation Sans. A style that the family lacks is
  // made from its upright face. Throws std::runtime_error, which names the missing package, on a
  // machine without Liberation Sans.
  static const FontFace& find(std::u16string_view family, bool bold, bool italic);

  FontFace(const FontFace&) = delete;
  FontFace& operator=(const FontFace&) = delete;

  int em() const { return em_; }
  int ascent() const { return ascent_; }
  int descent() const { return descent_; }  // below the baseline, positive
  int lineSpacing() const { return lineSpacing_; }

  // A line of this thickness, with its middle so far above the baseline (below: negative).
  struct Bar {
    int middle;
    int thickness;
  };
  Bar underline() const { return underline_; }
  Bar strikeout() const { return strikeout_; }

  // 0 when this face cannot show the character.
  std::uint32_t glyph(char32_t character) const {
    const std::size_t page = character >> 8;
    return page < pageNumbers_.size() ? pages_[pageNumbers_[page]][character & 0xFF] : 0;
  }
  int advance(std::uint32_t glyph) const { return glyph < advances_.size() ? advances_[glyph] : 0; }
  // Another face that shows the character; this one when there is none.
  const FontFace& faceFor(char32_t character) const;

  // For writers of documents. Each opens the file on its own: FreeType's faces belong to one
  // thread.
  const std::u16string& family() const { return family_; }  // as the file calls it
  bool bold() const { return bold_; }
  bool italic() const { return italic_; }
  const std::filesystem::path& file() const { return file_; }
  int indexInFile() const { return indexInFile_; }
  // What the file lacks of the style, and drawing must add.
  double slant() const { return slant_; }        // pixels to the right for each pixel upwards
  double embolden() const { return embolden_; }  // additional stroke width, as a part of the size

 private:
  friend class FaceRegistry;
  FontFace(const FontFile& file, bool bold, bool italic);

  std::u16string family_;
  std::filesystem::path file_;
  int indexInFile_;
  bool bold_;
  bool italic_;
  double slant_;
  double embolden_;

  int em_;
  int ascent_;
  int descent_;
  int lineSpacing_;
  Bar underline_;
  Bar strikeout_;

  // The glyphs of 256 characters each; the first page has none.
  using Page = std::array<std::uint16_t, 256>;
  std::array<std::uint16_t, 0x1100> pageNumbers_{};
  std::vector<Page> pages_;
  std::vector<std::uint16_t> advances_;
};

// What a text is drawn with. A plain value.
struct Font {
  const FontFace* face = nullptr;
  double size = 0;  // of the em square, in world units (pixels when nothing is scaled)
  bool underline = false;
  bool strikeout = false;

  // Style bits: 1 bold, 2 italic, 4 underline, 8 strikeout.
  static Font make(std::u16string_view family, double size, int style = 0);
  // The size is chosen so that lines are `height` apart.
  static Font ofLineHeight(std::u16string_view family, double height, int style = 0);

  double ascent() const { return size * face->ascent() / face->em(); }
  double descent() const { return size * face->descent() / face->em(); }
  double lineSpacing() const { return size * face->lineSpacing() / face->em(); }

  bool operator==(const Font&) const = default;
};

}  // namespace platform

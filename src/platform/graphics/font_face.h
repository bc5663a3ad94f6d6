#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace platform {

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

  int em() const;
  int ascent() const;
  int descent() const;  // below the baseline, positive
  int lineSpacing() const;

  // A line of this thickness, with its middle so far above the baseline (below: negative).
  struct Bar {
    int middle;
    int thickness;
  };
  Bar underline() const;
  Bar strikeout() const;

  // 0 when this face cannot show the character.
  std::uint32_t glyph(char32_t character) const;
  int advance(std::uint32_t glyph) const;
  // Another face that shows the character; this one when there is none.
  const FontFace& faceFor(char32_t character) const;

  // For writers of documents. Each opens the file on its own: FreeType's faces belong to one
  // thread.
  const std::u16string& family() const;  // as the file calls it
  bool bold() const;
  bool italic() const;
  const std::filesystem::path& file() const;
  int indexInFile() const;
  // What the file lacks of the style, and drawing must add.
  double slant() const;     // pixels to the right for each pixel upwards
  double embolden() const;  // additional stroke width, as a part of the font size

 private:
  friend class FaceRegistry;
  FontFace() = default;
  ~FontFace();
  struct Data;
  Data* data_ = nullptr;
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

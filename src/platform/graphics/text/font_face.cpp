/*
 * Finds the face for a family name or for a character, and reads its measures, character table and
 * advances from the file. Each of the four styles has one registry, which asks findFontFile for a
 * file and keeps one FontFace per file and index. Names and characters only point to these faces,
 * so many names can share one. The font file is open just while the constructor runs; afterwards
 * the copied tables answer without FreeType.
 */
#include "platform/graphics/text/font_face.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/graphics/text/font_file.h"
#include "platform/graphics/text/growing_map.h"
#include "platform/graphics/text/open_font.h"

#include FT_ADVANCES_H
#include FT_TRUETYPE_TABLES_H

namespace platform {
namespace {

constexpr std::u16string_view standardFamily = u"Liberation Sans";

// Fonts that are not free, and those that have the same measures or at least the same look.
constexpr std::pair<std::u16string_view, std::u16string_view> replacements[] = {
    {u"arial", standardFamily},           {u"times new roman", u"Liberation Serif"},
    {u"courier new", u"Liberation Mono"}, {u"verdana", u"DejaVu Sans"},
    {u"tahoma", u"DejaVu Sans"},
};

// Folds only A to Z of `name`, so `lowerCase` must be in lower case already. The lengths must
// agree too: "ARIAL" matches u"arial", "Arial Black" does not.
bool isNamed(std::u16string_view name, std::u16string_view lowerCase) {
  const auto equal = [](char16_t a, char16_t b) {
    return (a >= u'A' && a <= u'Z' ? a + (u'a' - u'A') : a) == b;
  };
  return std::equal(name.begin(), name.end(), lowerCase.begin(), lowerCase.end(), equal);
}

std::u16string_view installedFamily(std::u16string_view name) {
  for (const auto& [asked, used] : replacements) {
    if (isNamed(name, asked)) return used;
  }
  return name;
}

// The advances of all glyphs. Neither hinting nor the size changes them.
std::vector<std::uint16_t> readAdvances(const OpenFont& font) {
  std::vector<FT_Fixed> advances(static_cast<std::size_t>(font->num_glyphs));
  FT_Get_Advances(font.get(), 0, static_cast<FT_UInt>(advances.size()), FT_LOAD_NO_SCALE,
                  advances.data());
  return {advances.begin(), advances.end()};
}

}  // namespace

// The faces of one style, and the answers to all questions for one.
class FaceRegistry {
 public:
  static FaceRegistry& ofStyle(bool bold, bool italic) {
    // Never destroyed, as threads may draw until the process ends.
    static FaceRegistry* const registries[2][2] = {
        {new FaceRegistry(false, false), new FaceRegistry(false, true)},
        {new FaceRegistry(true, false), new FaceRegistry(true, true)}};
    return *registries[bold][italic];
  }

  // The key is the name as asked, so "Arial" and "ARIAL" become two entries that lead to one face.
  const FontFace& named(std::u16string_view family) {
    if (const FontFace* const* const known = byName_.find(family)) return **known;
    const FontFace& face =
        open(findFontFile(installedFamily(family), bold_, italic_).value_or(standard_));
    // Strangers may think of any number of names. Those beyond are looked up each time.
    constexpr std::size_t longestName = 100, mostNames = 10'000;
    if (family.size() <= longestName && byName_.size() < mostNames) {
      byName_.get(family, [&face] { return &face; });
    }
    return face;
  }

  // Null when no font has the character.
  const FontFace* having(char32_t character) {
    // A null is kept as well, so a character without a font is searched for once. The lambda runs
    // under this map's lock and may fill faces_, which is another map with its own lock.
    return byCharacter_.get(character, [&]() -> const FontFace* {
      const FontFace& face = open(findFontFile(character, bold_, italic_).value_or(standard_));
      // The best match may still lack the character, so the face's own table decides.
      return face.glyph(character) != 0 ? &face : nullptr;
    });
  }

 private:
  FaceRegistry(bool bold, bool italic) : bold_(bold), italic_(italic) {
    std::optional<FontFile> standard = findFontFile(standardFamily, bold, italic);
    // Next, the best match for a plain letter will do; the exception comes only when there is none
    // either.
    if (!standard) standard = findFontFile(U'A', bold, italic);
    if (!standard) {
      throw std::runtime_error(
          "The font Liberation Sans is missing. Install the package fonts-liberation2.");
    }
    standard_ = *standard;
  }

  const FontFace& open(const FontFile& file) {
    // The style is not in the key, as one registry has one style. The second font of a collection
    // ends in "#1".
    return faces_.get(file.path.string() + '#' + std::to_string(file.index),
                      [&] { return FontFace(file, bold_, italic_); });
  }

  const bool bold_;
  const bool italic_;
  FontFile standard_;
  GrowingMap<std::string, FontFace> faces_;  // by file
  GrowingMap<std::u16string, const FontFace*, std::hash<std::u16string_view>> byName_;
  GrowingMap<char32_t, const FontFace*> byCharacter_;
};

const FontFace& FontFace::find(std::u16string_view family, bool bold, bool italic) {
  return FaceRegistry::ofStyle(bold, italic).named(family);
}

const FontFace& FontFace::faceFor(char32_t character) const {
  if (glyph(character) != 0) return *this;
  const FontFace* other = FaceRegistry::ofStyle(bold_, italic_).having(character);
  return other != nullptr ? *other : *this;
}

FontFace::FontFace(const FontFile& file, bool bold, bool italic)
    : family_(file.family),
      file_(file.path),
      indexInFile_(file.index),
      bold_(bold),
      italic_(italic) {
  const OpenFont font(file.path, file.index);
  // Only what the file lacks is added: bold italic from a bold upright file gets the slant 0.2 but
  // no extra stroke.
  slant_ = italic && (font->style_flags & FT_STYLE_FLAG_ITALIC) == 0 ? 0.2 : 0;
  embolden_ = bold && (font->style_flags & FT_STYLE_FLAG_BOLD) == 0 ? 1.0 / 24 : 0;
  em_ = font->units_per_EM;
  ascent_ = font->ascender;
  descent_ = -font->descender;
  lineSpacing_ = font->height;
  underline_ = {font->underline_position, font->underline_thickness};
  strikeout_ = {ascent_ * 3 / 10, font->underline_thickness};
  if (const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(font.get(), FT_SFNT_OS2))) {
    // What Windows takes as the measures of a line.
    if (os2->usWinAscent + os2->usWinDescent > 0) {
      ascent_ = os2->usWinAscent;
      descent_ = os2->usWinDescent;
      // Ascent 900 and descent 300 raise a spacing of 1100 to 1200; a larger spacing stays.
      lineSpacing_ = std::max<int>(lineSpacing_, ascent_ + descent_);
    }
    if (os2->yStrikeoutSize > 0) {
      // The table gives the top of the stroke: position 500 with size 100 has its middle at 450.
      strikeout_ = {os2->yStrikeoutPosition - os2->yStrikeoutSize / 2, os2->yStrikeoutSize};
    }
  }

  // Page 0 stays all zeros, so characters whose page number is still 0 give glyph 0.
  pages_.emplace_back();
  FT_UInt glyph;
  for (FT_ULong character = FT_Get_First_Char(font.get(), &glyph); glyph != 0;
       character = FT_Get_Next_Char(font.get(), character, &glyph)) {
    // The 0x1100 page numbers end with 0x10FFFF, the last code point; glyph() looks up nothing
    // beyond.
    if (character >= pageNumbers_.size() << 8) continue;
    std::uint16_t& page = pageNumbers_[character >> 8];
    if (page == 0) {
      page = static_cast<std::uint16_t>(pages_.size());
      pages_.emplace_back();
    }
    pages_[page][character & 0xFF] = static_cast<std::uint16_t>(glyph);
  }
  advances_ = readAdvances(font);
}

Font Font::make(std::u16string_view family, double size, int style) {
  enum Bit { boldBit = 1, italicBit = 2, underlineBit = 4, strikeoutBit = 8 };
  const auto has = [style](Bit bit) { return (style & bit) != 0; };
  return {&FontFace::find(family, has(boldBit), has(italicBit)), size, has(underlineBit),
          has(strikeoutBit)};
}

Font Font::ofLineHeight(std::u16string_view family, double height, int style) {
  Font font = make(family, 0, style);
  // The face had to be known first: with an em of 1000 and a spacing of 1200, a height of 24 gives
  // size 20.
  font.size = height * font.face->em() / font.face->lineSpacing();
  return font;
}

}  // namespace platform

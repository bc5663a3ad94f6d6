/*
 * Asks fontconfig for font files. A search builds a pattern of the wanted style, adds a family or
 * a character, and takes the one best match. Since that match comes even when it lacks what was
 * asked, the family search compares names afterwards, while the character search leaves the check
 * to its caller. Fontconfig's objects are held by unique_ptr with Destroy, and the results are
 * copied out before these go.
 */
#include "platform/graphics/text/font_file.h"

#include <fontconfig/fontconfig.h>

#include <memory>

#include "platform/utf8.h"

namespace platform {
namespace {

struct Destroy {
  void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
  void operator()(FcObjectSet* objects) const { FcObjectSetDestroy(objects); }
  void operator()(FcFontSet* fonts) const { FcFontSetDestroy(fonts); }
  void operator()(FcCharSet* characters) const { FcCharSetDestroy(characters); }
};
using Pattern = std::unique_ptr<FcPattern, Destroy>;

// These are wishes that rank the fonts, not conditions: a family without bold still matches with
// its regular file.
Pattern patternOf(bool bold, bool italic) {
  Pattern pattern(FcPatternCreate());
  FcPatternAddInteger(pattern.get(), FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
  FcPatternAddInteger(pattern.get(), FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
  FcPatternAddBool(pattern.get(), FC_COLOR, FcFalse);
  FcPatternAddBool(pattern.get(), FC_VARIABLE, FcFalse);
  return pattern;
}

// There is always a best match, as long as any font is installed.
Pattern match(const Pattern& wanted) {
  // Fills in what the pattern leaves open, so whatever the caller wants must be in the pattern
  // before.
  FcDefaultSubstitute(wanted.get());
  FcResult ignored;
  return Pattern(FcFontMatch(nullptr, wanted.get(), &ignored));
}

FontFile fileOf(const Pattern& found) {
  FcChar8* path = nullptr;
  FcChar8* family = nullptr;
  int index = 0;
  FcPatternGetString(found.get(), FC_FILE, 0, &path);
  FcPatternGetString(found.get(), FC_FAMILY, 0, &family);
  FcPatternGetInteger(found.get(), FC_INDEX, 0, &index);
  // The strings belong to `found`; a property that it lacks leaves the pointer null and becomes
  // empty text.
  const auto text = [](const FcChar8* bytes) {
    return bytes == nullptr ? "" : reinterpret_cast<const char*>(bytes);
  };
  return {text(path), index, fromUtf8(text(family))};
}

bool hasFamily(const Pattern& font, const FcChar8* family) {
  FcChar8* name = nullptr;
  // A font can have several names, such as one per language; the index runs until fontconfig has
  // no more.
  for (int i = 0; FcPatternGetString(font.get(), FC_FAMILY, i, &name) == FcResultMatch; ++i) {
    if (FcStrCmpIgnoreCase(name, family) == 0) return true;
  }
  return false;
}

}  // namespace

std::optional<FontFile> findFontFile(std::u16string_view family, bool bold, bool italic) {
  const std::string utf8 = toUtf8(family);
  const auto* name = reinterpret_cast<const FcChar8*>(utf8.c_str());
  const Pattern wanted = patternOf(bold, italic);
  FcPatternAddString(wanted.get(), FC_FAMILY, name);
  const Pattern found = match(wanted);
  // Without the comparison, an unknown family would give some other font here.
  if (!found || !hasFamily(found, name)) return std::nullopt;
  return fileOf(found);
}

std::optional<FontFile> findFontFile(char32_t character, bool bold, bool italic) {
  const Pattern wanted = patternOf(bold, italic);
  const std::unique_ptr<FcCharSet, Destroy> characters(FcCharSetCreate());
  FcCharSetAddChar(characters.get(), character);
  FcPatternAddCharSet(wanted.get(), FC_CHARSET, characters.get());
  // The order of the user's configuration decides between several fonts.
  FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
  // Applies the configuration's rules, and must come before the defaults that match() fills in.
  // The search by family leaves this out, so that no alias stands in for the name.
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  const Pattern found = match(wanted);
  if (!found) return std::nullopt;
  return fileOf(found);
}

std::set<std::u16string> installedFontFamilies() {
  const Pattern wanted(FcPatternCreate());
  FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
  FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
  const std::unique_ptr<FcObjectSet, Destroy> asked(FcObjectSetBuild(FC_FAMILY, nullptr));
  const std::unique_ptr<FcFontSet, Destroy> fonts(FcFontList(nullptr, wanted.get(), asked.get()));
  std::set<std::u16string> families;
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    FcChar8* name = nullptr;
    // Only the first name of each font counts, and the set drops repeated ones.
    if (FcPatternGetString(fonts->fonts[i], FC_FAMILY, 0, &name) == FcResultMatch) {
      families.insert(fromUtf8(reinterpret_cast<const char*>(name)));
    }
  }
  return families;
}

}  // namespace platform

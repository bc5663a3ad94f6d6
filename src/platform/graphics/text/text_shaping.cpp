/*
 * Lays out lines whose characters cannot simply follow one another, such as right-to-left texts,
 * joining scripts and marks. The text becomes whole characters, FriBidi gives each a level, and
 * neighbours that agree in level, script and face form runs. The runs are put in order from left
 * to right and shaped by HarfBuzz one at a time. The place of each character in the UTF-16 text is
 * carried along, so that glyphs can be traced back to it. Directions and visually ordered letters
 * come from the same levels without any shaping.
 */
#include "platform/graphics/text/text_shaping.h"

#include <fribidi.h>
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <new>

#include "platform/graphics/text/growing_map.h"
#include "platform/utf8.h"

namespace platform {
namespace {

// All characters that are drawn one glyph after the other, in ascending ranges.
constexpr struct {
  char16_t first;
  char16_t last;
} plainCharacters[] = {
    {0x0000, 0x00AC}, {0x00AE, 0x02FF}, {0x0370, 0x0482}, {0x048A, 0x058F}, {0x10A0, 0x10FF},
    {0x1E00, 0x200A}, {0x2010, 0x2027}, {0x202F, 0x205F}, {0x2070, 0x20CF}, {0x2100, 0x2DDF},
    {0x2E00, 0x3029}, {0x3030, 0x3098}, {0x309B, 0xA4CF}, {0xAC00, 0xD7A3}, {0xE000, 0xFB06},
    {0xFF01, 0xFFDC}, {0xFFE0, 0xFFFD},
};

// Finds the first range that does not end before the character, so only its start is left to
// check. 0x0300 finds 0x0370 to 0x0482 and lies before it: not plain. This needs ranges that
// ascend and do not overlap. Surrogates are in none of them, so characters beyond 0xFFFF are
// always shaped.
bool isPlain(char16_t character) {
  const auto range = std::lower_bound(
      std::begin(plainCharacters), std::end(plainCharacters), character,
      [](const auto& range, char16_t character) { return range.last < character; });
  return range != std::end(plainCharacters) && character >= range->first;
}

struct ReleaseShaper {
  void operator()(hb_blob_t* blob) const { hb_blob_destroy(blob); }
  void operator()(hb_face_t* face) const { hb_face_destroy(face); }
  void operator()(hb_font_t* font) const { hb_font_destroy(font); }
  void operator()(hb_buffer_t* buffer) const { hb_buffer_destroy(buffer); }
};
template <class Object>
using Owned = std::unique_ptr<Object, ReleaseShaper>;

// HarfBuzz's fonts serve many threads once they cannot change any more.
hb_font_t* shapingFont(const FontFace& face) {
  static auto& fonts = *new GrowingMap<const FontFace*, Owned<hb_font_t>>;
  return fonts
      .get(&face,
           [&] {
             // Blob and face may be released at the end of this function: HarfBuzz counts
             // references, and the font holds its face as the face holds its data.
             const Owned<hb_blob_t> blob(hb_blob_create_from_file(face.file().c_str()));
             const Owned<hb_face_t> data(
                 hb_face_create(blob.get(), static_cast<unsigned>(face.indexInFile())));
             Owned<hb_font_t> font(hb_font_create(data.get()));
             hb_ot_font_set_funcs(font.get());
             hb_font_make_immutable(font.get());
             return font;
           })
      .get();
}

constexpr char32_t kUnseen = 0x200B;

// The text as whole characters, with the places of their code units. Control characters become a
// blank or nothing that can be seen.
struct Characters {
  std::vector<FriBidiChar> values;
  std::vector<unsigned> places;

  // "a", a surrogate pair and "b" give three values with the places 0, 1 and 3.
  explicit Characters(std::u16string_view text) {
    for (std::size_t i = 0; i < text.size();) {
      places.push_back(static_cast<unsigned>(i));
      char32_t value = nextCharacter(text, i);
      if (value < u' ') value = value == u'\t' ? u' ' : kUnseen;
      values.push_back(value);
    }
  }
};

// A number keeps its sign at the left, from right to left as well. Among letters it stands as in
// any other program, and so as in the field where it was typed.
void joinSigns(std::vector<FriBidiCharType>& types) {
  if (std::ranges::any_of(types, [](auto type) { return FRIBIDI_IS_LETTER(type); })) return;
  for (std::size_t i = 0; i + 1 < types.size(); ++i) {
    // In "-5" the sign takes the type of a digit and belongs to the number. Otherwise it would
    // follow the direction of the paragraph and land at the right of the 5 when that runs from
    // right to left. Of "--5" only the second sign is joined.
    if (types[i] == FRIBIDI_TYPE_ES && types[i + 1] == FRIBIDI_TYPE_EN) types[i] = types[i + 1];
  }
}

std::vector<FriBidiLevel> levelsOf(const Characters& characters, bool rightToLeft) {
  const auto count = static_cast<FriBidiStrIndex>(characters.values.size());
  std::vector<FriBidiCharType> types(characters.values.size());
  std::vector<FriBidiBracketType> brackets(characters.values.size());
  std::vector<FriBidiLevel> levels(characters.values.size());
  fribidi_get_bidi_types(characters.values.data(), count, types.data());
  fribidi_get_bracket_types(characters.values.data(), count, types.data(), brackets.data());
  joinSigns(types);
  FriBidiParType direction = rightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  // On success the result is the highest level plus one, so 0 can only mean failure. Even levels
  // run from left to right, odd ones from right to left.
  if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction,
                                          levels.data()) == 0) {
    throw std::bad_alloc();
  }
  return levels;
}

// Characters that are shaped together: of one direction, script and face.
struct Run {
  std::size_t begin;
  std::size_t end;
  FriBidiLevel level;
  hb_script_t script;
  const FontFace* face;
};

bool isScript(hb_script_t script) {
  return script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED && script != HB_SCRIPT_UNKNOWN;
}

std::vector<Run> runsOf(const Characters& characters, const std::vector<FriBidiLevel>& levels,
                        const FontFace& face) {
  hb_unicode_funcs_t* const unicode = hb_unicode_funcs_get_default();
  std::vector<Run> runs;
  for (std::size_t i = 0; i < levels.size(); ++i) {
    const char32_t character = characters.values[i];
    const hb_script_t script = hb_unicode_script(unicode, character);
    const FriBidiCharType type = fribidi_get_bidi_type(character);
    // Marks and joiners stay with the character that they belong to.
    const bool joined = type == FRIBIDI_TYPE_NSM || FRIBIDI_IS_EXPLICIT_OR_BN(type);
    Run* const run = runs.empty() ? nullptr : &runs.back();
    const FontFace* const used = joined && run != nullptr ? run->face : &face.faceFor(character);
    // Blanks, digits and punctuation have no script of their own and fit into any run of their
    // level and face. A run that starts with them takes the first real script that follows: a
    // bracket before Arabic letters of the same level becomes part of an Arabic run.
    if (run != nullptr && run->level == levels[i] && run->face == used &&
        (!isScript(script) || !isScript(run->script) || run->script == script)) {
      run->end = i + 1;
      if (isScript(script)) run->script = script;
    } else {
      runs.push_back({i, i + 1, levels[i], script, used});
    }
  }
  return runs;
}

// Runs in reading order become runs from left to right: from the highest level down to the lowest
// odd one, what lies at that level or above is turned around.
void reorder(std::vector<Run>& runs) {
  FriBidiLevel highest = 0;
  for (const Run& run : runs) highest = std::max(highest, run.level);
  for (int level = highest; level > 0; --level) {
    const auto within = [level](const Run& run) { return run.level >= level; };
    for (auto begin = runs.begin(); begin != runs.end();) {
      begin = std::find_if(begin, runs.end(), within);
      const auto end = std::find_if_not(begin, runs.end(), within);
      std::reverse(begin, end);
      begin = end;
    }
  }
}

}  // namespace

bool needsShaping(std::u16string_view text) {
  // Everything below 0xAD is plain, so the comparison spares common texts the search. An empty
  // text needs no shaping.
  return !std::all_of(text.begin(), text.end(),
                      [](char16_t character) { return character < 0xAD || isPlain(character); });
}

bool readsRightToLeft(std::u16string_view text, bool usually) {
  bool hasLetters = false;
  for (std::size_t i = 0; i < text.size();) {
    const FriBidiCharType type = fribidi_get_bidi_type(nextCharacter(text, i));
    if (!FRIBIDI_IS_LETTER(type)) continue;
    // Without `usually` the first letter decides. With it a single right-to-left letter anywhere
    // is enough, and only a text whose letters all run from left to right is read that way. Latin
    // before Hebrew thus gives false without `usually` and true with it; digits alone give
    // `usually`.
    if (!usually || FRIBIDI_IS_RTL(type)) return FRIBIDI_IS_RTL(type);
    hasLetters = true;
  }
  return usually && !hasLetters;
}

std::vector<bool> directionsIn(std::u16string_view text, bool rightToLeft) {
  std::vector<bool> directions(text.size());
  if (!rightToLeft && !needsShaping(text)) return directions;
  const Characters characters(text);
  const std::vector<FriBidiLevel> levels = levelsOf(characters, rightToLeft);
  std::size_t character = 0;
  for (std::size_t unit = 0; unit < text.size(); ++unit) {
    // Steps on only where the next character starts, so both halves of a surrogate pair get the
    // direction of their character.
    const bool isNext = character + 1 < levels.size() && characters.places[character + 1] == unit;
    character += isNext;
    directions[unit] = levels[character] % 2 != 0;
  }
  return directions;
}

std::u16string lettersFromLeft(std::u16string_view text, bool rightToLeft) {
  if (!rightToLeft && !needsShaping(text)) return std::u16string(text);
  Characters characters(text);
  const auto count = static_cast<FriBidiStrIndex>(characters.values.size());
  std::vector<FriBidiLevel> levels = levelsOf(characters, rightToLeft);
  // Fetched again, as levelsOf keeps its types to itself and may have changed the signs among
  // them.
  std::vector<FriBidiCharType> types(levels.size());
  fribidi_get_bidi_types(characters.values.data(), count, types.data());
  // Has to come before the reordering, while levels and characters still match by index. An
  // opening bracket on an odd level becomes a closing one, so that it still faces its text once
  // turned around.
  fribidi_shape_mirroring(levels.data(), count, characters.values.data());
  if (fribidi_reorder_line(0, types.data(), count, 0,
                           rightToLeft ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR, levels.data(),
                           characters.values.data(), nullptr) == 0) {
    throw std::bad_alloc();
  }
  std::u16string letters;
  for (const FriBidiChar character : characters.values) {
    // Drops what stands for control characters, and with it any U+200B of the text itself. Tabs
    // come out as blanks.
    if (character != kUnseen) letters += static_cast<char16_t>(character);
  }
  return letters;
}

// Appends to `glyphs` and returns the width of the line. `x` runs on through all runs, so they
// must be in their order from left to right by then.
double shapeLine(std::u16string_view text, const Font& font, bool rightToLeft,
                 std::vector<TextLayout::Glyph>& glyphs) {
  const Characters characters(text);
  std::vector<Run> runs = runsOf(characters, levelsOf(characters, rightToLeft), *font.face);
  reorder(runs);

  // Switched off so that letters keep their own widths, as in lines that are not shaped. Ligatures
  // that a script requires have another tag and still form.
  constexpr hb_feature_t features[] = {
      {HB_TAG('k', 'e', 'r', 'n'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
      {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
      {HB_TAG('c', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
  };
  static const hb_language_t undetermined = hb_language_from_string("und", -1);
  const Owned<hb_buffer_t> buffer(hb_buffer_create());
  double x = 0;
  for (const Run& run : runs) {
    // Also forgets direction, script and language, which is why they are set again for each run.
    hb_buffer_clear_contents(buffer.get());
    // Gets the whole text and not just the run: HarfBuzz looks at the neighbours, so an Arabic
    // letter at the edge of a run still takes its joined form. Clusters then count from the start
    // of the text, as `places` does.
    hb_buffer_add_utf32(buffer.get(), characters.values.data(),
                        static_cast<int>(characters.values.size()),
                        static_cast<unsigned>(run.begin), static_cast<int>(run.end - run.begin));
    hb_buffer_set_direction(buffer.get(), run.level % 2 == 0 ? HB_DIRECTION_LTR : HB_DIRECTION_RTL);
    hb_buffer_set_script(buffer.get(), run.script);
    hb_buffer_set_language(buffer.get(), undetermined);
    hb_shape(shapingFont(*run.face), buffer.get(), features, std::size(features));

    unsigned count;
    const hb_glyph_info_t* const infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* const positions =
        hb_buffer_get_glyph_positions(buffer.get(), &count);
    // Taken for each run, since faces that stand in for the font's own can have another em.
    const double scale = font.size / run.face->em();
    for (unsigned i = 0; i < count; ++i) {
      const double advance = scale * positions[i].x_advance;
      // Offsets shift only the glyph itself, not those after it. With scale 0.02, a letter of
      // advance 500 ends at 10, and a mark after it with offset -300 lies at 10 - 6 = 4. HarfBuzz
      // counts y upwards, the layout downwards.
      glyphs.push_back({run.face, x + scale * positions[i].x_offset, -scale * positions[i].y_offset,
                        advance, infos[i].codepoint, characters.places[infos[i].cluster]});
      x += advance;
    }
  }
  return x;
}

}  // namespace platform

/*
 * Looks up the family of a font face in a short table, by its exact name, and gives the common
 * name beside it, or the family itself when it isn't there.
 */
#include "platform/graphics/metafile/common_font_name.h"

#include <string_view>
#include <utility>

namespace platform {

std::u16string commonFontName(const FontFace& face) {
  constexpr std::pair<std::u16string_view, std::u16string_view> names[] = {
      {u"Liberation Sans", u"Arial"},
      {u"Liberation Serif", u"Times New Roman"},
      {u"Liberation Mono", u"Courier New"},
      {u"DejaVu Sans", u"Verdana"},
  };
  for (const auto& [own, common] : names) {
    if (face.family() == own) return std::u16string(common);
  }
  return face.family();
}

}  // namespace platform

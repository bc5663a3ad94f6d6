/*
 * Maps the codes of the Symbol font to Unicode through two tables, which are indexed by the code's
 * distance from 0x20 or 0xA0.
 */
#include "platform/graphics/metafile/symbol_font.h"

#include <algorithm>

namespace platform {
namespace {

// Both tables need exactly 96 characters of one char16_t each, as the index is not checked against
// their length.
constexpr std::u16string_view symbolsFrom0x20 =
    u" !∀#∃%&∋()∗+,−./0123456789:;<=>?"
    u"≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_"
    u"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼ ";
constexpr std::u16string_view symbolsFrom0xA0 =
    u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵"
    u"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓"
    u"◊⟨®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪ ⟩∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭ ";

}  // namespace

bool isSymbolFont(std::u16string_view family) {
  constexpr char16_t lowerCase = u'a' - u'A';
  // Setting this bit turns S into s.
  return std::ranges::equal(family, std::u16string_view(u"symbol"),
                            [](char16_t a, char16_t b) { return (a | lowerCase) == b; });
}

char16_t fromSymbolFont(char16_t code) {
  constexpr char16_t privateArea = 0xF000;
  // Both 0xF061 and 0x61 lead to index 0x41, which is α. Codes outside the tables come back
  // unchanged, with 0xF000 still in them.
  const int place = code >= privateArea ? code - privateArea : code;
  if (place >= 0x20 && place < 0x80) return symbolsFrom0x20[place - 0x20];
  if (place >= 0xA0 && place < 0x100) return symbolsFrom0xA0[place - 0xA0];
  return code;
}

}  // namespace platform

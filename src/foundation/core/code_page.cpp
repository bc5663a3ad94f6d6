/*
 * Translates between 8-bit text and UTF-16, one byte for one unit, so lengths stay equal. Both
 * directions share one table per code page: decoding indexes it, encoding searches it.
 */
#include "foundation/core/code_page.h"

namespace foundation {
namespace {

// The characters of the upper half that have a table, and the byte of the first one. In
// windows-1252 all from 0xA0 on stand for themselves.
struct UpperHalf {
  std::u16string_view characters;
  unsigned first;
};

constexpr UpperHalf kWindows1252{
    u"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f"
    u"\x90‘’“”•–—˜™š›œ\x9džŸ",
    0x80};
constexpr UpperHalf kDos850{
    u"ÇüéâäàåçêëèïîìÄÅ"
    u"ÉæÆôöòûùÿÖÜø£Ø×ƒ"
    u"áíóúñÑªº¿®¬½¼¡«»"
    u"░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
    u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤"
    u"ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
    u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´"
    u"\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0",
    0x80};
// A character's place gives its byte, so one lost or extra unit would shift all that follow.
static_assert(kWindows1252.characters.size() == 32 && kDos850.characters.size() == 128);

constexpr const UpperHalf& upperHalf(CodePage page) {
  return page == CodePage::dos850 ? kDos850 : kWindows1252;
}

}  // namespace

std::u16string decode(CodePage page, std::string_view bytes) {
  const UpperHalf& upper = upperHalf(page);
  std::u16string text(bytes.size(), u'\0');
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const unsigned byte = static_cast<unsigned char>(bytes[i]);
    // Wraps round to a huge number for bytes below the table; the next condition keeps those out.
    const std::size_t place = byte - upper.first;
    text[i] = byte >= upper.first && place < upper.characters.size() ? upper.characters[place]
                                                                     : static_cast<char16_t>(byte);
  }
  return text;
}

std::optional<char> encode(CodePage page, char16_t unit) {
  const UpperHalf& upper = upperHalf(page);
  const std::size_t end = upper.first + upper.characters.size();
  // In windows-1252 the table ends before 0xA0, so é (0xE9) keeps its value. In dos850 it reaches
  // 0xFF, so é is searched, found at place 2 and becomes 0x82.
  if (unit < upper.first || (unit >= end && unit <= 0xFF)) return static_cast<char>(unit);
  const std::size_t place = upper.characters.find(unit);
  if (place == std::u16string_view::npos) return std::nullopt;
  return static_cast<char>(upper.first + place);
}

std::string encode(CodePage page, std::u16string_view text) {
  std::string bytes(text.size(), '\0');
  // A surrogate pair is two units and becomes two question marks.
  for (std::size_t i = 0; i < text.size(); ++i) bytes[i] = encode(page, text[i]).value_or('?');
  return bytes;
}

}  // namespace foundation

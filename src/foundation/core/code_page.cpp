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
static_assert(kWindows1252.characters.size() == 32 && kDos850.characters.size() == 128);

constexpr const UpperHalf& upperHalf(CodePage page) {
  return page == CodePage::dos850 ? kDos850 : kWindows1252;
}

constexpr char16_t kReplacement = 0xFFFD;

constexpr bool isHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
constexpr bool isLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }

// How many bytes follow the first one of a UTF-8 sequence, and between what the next one lies.
struct Sequence {
  int following;
  unsigned lowest = 0x80;
  unsigned highest = 0xBF;
};

constexpr Sequence sequenceOf(unsigned first) {
  if (first >= 0xC2 && first <= 0xDF) return {1};
  if (first == 0xE0) return {2, 0xA0};
  if (first == 0xED) return {2, 0x80, 0x9F};
  if (first >= 0xE1 && first <= 0xEF) return {2};
  if (first == 0xF0) return {3, 0x90};
  if (first >= 0xF1 && first <= 0xF3) return {3};
  if (first == 0xF4) return {3, 0x80, 0x8F};
  return {0};
}

}  // namespace

std::u16string decode(CodePage page, std::string_view bytes) {
  const UpperHalf& upper = upperHalf(page);
  std::u16string text(bytes.size(), u'\0');
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const unsigned byte = static_cast<unsigned char>(bytes[i]);
    const std::size_t place = byte - upper.first;
    text[i] = byte >= upper.first && place < upper.characters.size() ? upper.characters[place]
                                                                     : static_cast<char16_t>(byte);
  }
  return text;
}

std::optional<char> encode(CodePage page, char16_t unit) {
  const UpperHalf& upper = upperHalf(page);
  const std::size_t end = upper.first + upper.characters.size();
  if (unit < upper.first || (unit >= end && unit <= 0xFF)) return static_cast<char>(unit);
  const std::size_t place = upper.characters.find(unit);
  if (place == std::u16string_view::npos) return std::nullopt;
  return static_cast<char>(upper.first + place);
}

std::string encode(CodePage page, std::u16string_view text) {
  std::string bytes(text.size(), '\0');
  for (std::size_t i = 0; i < text.size(); ++i) bytes[i] = encode(page, text[i]).value_or('?');
  return bytes;
}

std::string toUtf8(std::u16string_view text) {
  std::string bytes;
  bytes.reserve(text.size());
  const auto add = [&bytes](char32_t value) { bytes += static_cast<char>(value); };
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t character = text[i];
    if (isHighSurrogate(text[i]) && i + 1 < text.size() && isLowSurrogate(text[i + 1])) {
      character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
    } else if (isHighSurrogate(text[i]) || isLowSurrogate(text[i])) {
      character = kReplacement;
    }
    if (character < 0x80) {
      add(character);
      continue;
    }
    if (character < 0x800) {
      add(0xC0 | character >> 6);
    } else {
      if (character < 0x10000) {
        add(0xE0 | character >> 12);
      } else {
        add(0xF0 | character >> 18);
        add(0x80 | (character >> 12 & 0x3F));
      }
      add(0x80 | (character >> 6 & 0x3F));
    }
    add(0x80 | (character & 0x3F));
  }
  return bytes;
}

std::u16string fromUtf8(std::string_view bytes) {
  std::u16string text;
  text.reserve(bytes.size());
  for (std::size_t i = 0; i < bytes.size();) {
    const unsigned first = static_cast<unsigned char>(bytes[i++]);
    if (first < 0x80) {
      text += static_cast<char16_t>(first);
      continue;
    }
    Sequence sequence = sequenceOf(first);
    char32_t character = first & (0x3F >> sequence.following);
    bool whole = sequence.following > 0;
    for (; whole && sequence.following > 0; --sequence.following) {
      const unsigned next = i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0;
      whole = next >= sequence.lowest && next <= sequence.highest;
      if (!whole) break;
      character = character << 6 | (next & 0x3F);
      sequence.lowest = 0x80;
      sequence.highest = 0xBF;
      ++i;
    }
    if (!whole) {
      text += kReplacement;
    } else if (character < 0x10000) {
      text += static_cast<char16_t>(character);
    } else {
      text += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
      text += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
    }
  }
  return text;
}

}  // namespace foundation

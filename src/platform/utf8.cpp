#include "platform/utf8.h"

#include <algorithm>

namespace platform {
namespace {

constexpr char16_t replacement = 0xFFFD;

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

char32_t nextCharacter(std::u16string_view text, std::size_t& place) {
  const char16_t unit = text[place++];
  if (isHighSurrogate(unit) && place < text.size() && isLowSurrogate(text[place])) {
    return 0x10000 + ((unit - 0xD800u) << 10) + (text[place++] - 0xDC00u);
  }
  return isHighSurrogate(unit) || isLowSurrogate(unit) ? replacement : unit;
}

std::size_t previousCharacter(std::u16string_view text, std::size_t place) {
  const bool isPair =
      place > 1 && isLowSurrogate(text[place - 1]) && isHighSurrogate(text[place - 2]);
  return place - std::min<std::size_t>(place, isPair ? 2 : 1);
}

std::string toUtf8(std::u16string_view text) {
  const auto isAscii = [](char16_t unit) { return unit < 0x80; };
  std::string bytes(text.begin(), std::ranges::find_if_not(text, isAscii));
  if (bytes.size() == text.size()) return bytes;  // as most are
  bytes.reserve(text.size());
  const auto add = [&bytes](char32_t value) { bytes += static_cast<char>(value); };
  for (std::size_t i = bytes.size(); i < text.size();) {
    const char32_t character = nextCharacter(text, i);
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
  const auto isAscii = [](char byte) { return static_cast<unsigned char>(byte) < 0x80; };
  std::u16string text(bytes.begin(), std::find_if_not(bytes.begin(), bytes.end(), isAscii));
  if (text.size() == bytes.size()) return text;  // as most are
  text.reserve(bytes.size());
  for (std::size_t i = text.size(); i < bytes.size();) {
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
      text += replacement;
    } else if (character < 0x10000) {
      text += static_cast<char16_t>(character);
    } else {
      text += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
      text += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
    }
  }
  return text;
}

}  // namespace platform

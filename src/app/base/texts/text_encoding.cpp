/*
 * Turns the bytes of text files into UTF-16 and back, and guesses the encoding when asked to.
 * Detection looks in turn for a mark, for the zeros of UTF-16 and for letters of UTF-8, and falls
 * back to ANSI. The checks for UTF-8 rest on one test, whether bytes survive decoding and encoding
 * unchanged; it serves to measure letters, find strays and recognize a cut end. UTF-16 with the
 * high byte first takes the little-endian way with its bytes swapped.
 */
#include "app/base/texts/text_encoding.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <optional>

namespace app {
namespace {

using foundation::CodePage;

static_assert(std::endian::native == std::endian::little, "UTF-16 texts are copied as they are");

constexpr char16_t kReplacement = 0xFFFD;  // where there is no letter
constexpr std::string_view kUtf16Mark = "\xFF\xFE";
constexpr std::string_view kHighByteFirstMark = "\xFE\xFF";
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";

CodePage pageOf(Encoding encoding) {
  return encoding == Encoding::oem ? CodePage::dos850 : CodePage::windows1252;
}

bool isAscii(char byte) { return static_cast<unsigned char>(byte) < 0x80; }

bool isValidUtf8(std::string_view bytes) {
  // Invalid bytes decode to a replacement character, which encodes to other bytes than were there.
  // A genuine U+FFFD survives the round trip and counts as valid.
  return std::ranges::all_of(bytes, isAscii) || toUtf8(fromUtf8(bytes)) == bytes;
}

// How many bytes the letter at the start has; 0 when its first byte is a stray one.
constexpr std::size_t kLongestLetter = 4;
std::size_t letterLength(std::string_view bytes) {
  for (std::size_t length = 1; length <= std::min(kLongestLetter, bytes.size()); ++length) {
    // The shortest valid start is exactly one letter: for C3 A9 one byte fails and two pass, so
    // the answer is 2.
    if (isValidUtf8(bytes.substr(0, length))) return length;
  }
  return 0;
}

std::size_t findStray(std::string_view bytes) {
  for (std::size_t place = 0; place < bytes.size();) {
    const std::size_t length = letterLength(bytes.substr(place));
    if (length == 0) return place;
    place += length;
  }
  return bytes.npos;
}

bool isUtf8BeyondAscii(std::string_view bytes) {
  // ASCII reads the same in UTF-8 and ANSI, so it is no sign of either.
  if (std::ranges::all_of(bytes, isAscii)) return false;
  if (isValidUtf8(bytes)) return true;
  int letters = 0, strays = 0;
  // A sample may end within a letter, whose bytes would otherwise count as strays.
  for (bytes = withoutCutLetter(bytes); !bytes.empty();) {
    const std::size_t length = letterLength(bytes);
    letters += length > 1;
    strays += length == 0;
    bytes.remove_prefix(std::max<std::size_t>(length, 1));
  }
  // Two letters of several bytes and one stray still mean UTF-8, and so does a tie.
  return letters > 0 && letters >= strays;
}

Text decodeUtf8(std::string_view bytes) {
  Text text = fromUtf8(bytes);
  // Without a replacement character nothing was lost. One that the text itself holds only leads to
  // the slower way, which finds no stray there and keeps it.
  if (text.find(kReplacement) == text.npos) return text;

  text.clear();
  for (;;) {
    const std::size_t stray = findStray(bytes);
    text += fromUtf8(bytes.substr(0, stray));
    if (stray == bytes.npos) return text;
    // For "a", E9, "b" this reads E9 as "é", and the loop goes on with "b".
    text += foundation::decode(CodePage::windows1252, bytes.substr(stray, 1));
    bytes.remove_prefix(stray + 1);
  }
}

// A letter of ASCII has a zero for its high byte. A single zero among other bytes is damage.
std::optional<Encoding> utf16WithoutMark(std::string_view bytes) {
  constexpr std::size_t kExamined = 6000;
  constexpr std::size_t kCharactersForOneZero = 8;
  bytes = bytes.substr(0, kExamined);
  std::size_t zeros[2] = {};  // at even and at odd places
  for (std::size_t place = 0; place < bytes.size(); ++place) zeros[place % 2] += bytes[place] == 0;
  // One side needs more than one zero in 16 bytes: of 6000 bytes, 375 zeros are too few and 376
  // enough. An empty text ends here too.
  if (std::max(zeros[0], zeros[1]) * 2 * kCharactersForOneZero <= bytes.size()) return std::nullopt;
  // With the low byte first, the zeros of ASCII letters stand at odd places.
  return zeros[1] >= zeros[0] ? Encoding::unicode : Encoding::unicodeHighByteFirst;
}

Text withBytesSwapped(TextView text) {
  Text swapped(text);
  // Swapping twice restores the text, so decoding and encoding share this. The cast drops the bits
  // that the shift moves beyond 16.
  for (char16_t& unit : swapped) unit = static_cast<char16_t>(unit << 8 | unit >> 8);
  return swapped;
}

std::string_view markOf(Encoding encoding) {
  switch (encoding) {
    case Encoding::utf8:
      return kUtf8Mark;
    case Encoding::unicode:
      return kUtf16Mark;
    case Encoding::unicodeHighByteFirst:
      return kHighByteFirstMark;
    default:
      return {};
  }
}

}  // namespace

Encoding detectEncoding(std::string_view bytes) {
  for (const Encoding marked :
       {Encoding::utf8, Encoding::unicode, Encoding::unicodeHighByteFirst}) {
    if (bytes.starts_with(markOf(marked))) return marked;
  }
  // Has to come before the test for UTF-8: "H", 0, "i", 0 has no byte above 0x7F and would pass
  // for ANSI.
  if (const std::optional<Encoding> utf16 = utf16WithoutMark(bytes)) return *utf16;
  return isUtf8BeyondAscii(bytes) ? Encoding::utf8 : Encoding::ansi;
}

std::string_view withoutCutLetter(std::string_view bytes) {
  // Goes back over three bytes at most, since a letter with three continuing bytes is already
  // complete. A text that is nothing but a cut letter stays as it is.
  for (std::size_t length = 1; length < std::min(kLongestLetter, bytes.size()); ++length) {
    const std::string_view end = bytes.substr(bytes.size() - length);
    const auto first = static_cast<unsigned char>(end[0]);
    const bool continuesLetter = first >= 0x80 && first < 0xC0;
    if (continuesLetter) continue;
    // "Caf" with a C3 behind it becomes "Caf", while a complete C3 A9 is valid and stays. An end
    // that decodes to anything but a single replacement character stays too.
    const bool isCut = first >= 0xC2 && first <= 0xF4 && !isValidUtf8(end) &&
                       fromUtf8(end) == Text(1, kReplacement);
    return isCut ? bytes.substr(0, bytes.size() - length) : bytes;
  }
  return bytes;
}

std::size_t findStrayByte(std::string_view bytes) {
  // Testing the whole first spares valid texts the walk letter by letter.
  return isValidUtf8(bytes) ? bytes.npos : findStray(bytes);
}

std::size_t markLength(std::string_view bytes, Encoding encoding) {
  const std::string_view mark = markOf(encoding);
  // Encodings without a mark have an empty one here; every text starts with it, and its size is 0
  // as well.
  return bytes.starts_with(mark) ? mark.size() : 0;
}

Text decodeText(std::string_view bytes, Encoding encoding) {
  if (encoding == Encoding::detect) {
    encoding = detectEncoding(bytes);
    bytes.remove_prefix(markLength(bytes, encoding));
  }
  switch (encoding) {
    case Encoding::utf8:
      return decodeUtf8(bytes);
    case Encoding::unicode: {
      // An odd last byte is dropped. The bytes are copied because they need not be aligned for
      // char16_t.
      Text text(bytes.size() / sizeof(char16_t), u'\0');
      std::memcpy(text.data(), bytes.data(), text.size() * sizeof(char16_t));
      return text;
    }
    case Encoding::unicodeHighByteFirst:
      return withBytesSwapped(decodeText(bytes, Encoding::unicode));
    default:
      return foundation::decode(pageOf(encoding), bytes);
  }
}

std::string encodeText(TextView text, Encoding encoding) {
  switch (encoding) {
    case Encoding::utf8:
      return toUtf8(text);
    case Encoding::unicode:
    case Encoding::detect:
      // Copies the units as they lie in memory; a mark is written only if the text itself holds
      // U+FEFF.
      return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
    case Encoding::unicodeHighByteFirst:
      return encodeText(withBytesSwapped(text), Encoding::unicode);
    default:
      return foundation::encode(pageOf(encoding), text);
  }
}

}  // namespace app

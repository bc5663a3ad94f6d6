#pragma once

#include "app/base/texts/text.h"

namespace app {

// How the characters of a text file are stored: the old code page of DOS, that of Windows (ANSI),
// UTF-16 (little endian), UTF-8, and UTF-16 with the high byte first. `detect` lets a text that is
// read decide; written is then UTF-16.
enum class Encoding {
  detect = 1,
  oem = 2,
  ansi = 3,
  unicode = 4,
  utf8 = 5,
  unicodeHighByteFirst = 6,
};
constexpr bool isUtf16(Encoding encoding) {
  return encoding == Encoding::unicode || encoding == Encoding::unicodeHighByteFirst;
}

// What the first bytes of a text tell: a mark at the start, or zeros in every other byte, as nearly
// every UTF-16 text has some. Without either, a text with letters of several bytes is UTF-8, unless
// more bytes are none; anything else is ANSI.
Encoding detectEncoding(std::string_view bytes);

// Of a text in UTF-8: the first byte that is none, or npos; and the text without a letter that is
// cut off at its end.
std::size_t findStrayByte(std::string_view bytes);
std::string_view withoutCutLetter(std::string_view bytes);

// The length of the mark that a text in this encoding starts with; 0 without one.
std::size_t markLength(std::string_view bytes, Encoding encoding);

// A mark belongs to the text, unless the encoding is still to be found out. Stray bytes in UTF-8
// are read as ANSI.
Text decodeText(std::string_view bytes, Encoding encoding = Encoding::detect);

// Characters that the encoding lacks become "?".
std::string encodeText(TextView text, Encoding encoding);

}  // namespace app

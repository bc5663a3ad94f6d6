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
// every UTF-16 text has some. Without either, valid UTF-8 that is not plain ASCII is UTF-8, and
// anything else ANSI.
Encoding detectEncoding(std::string_view bytes);

// The length of the mark that a text in this encoding starts with; 0 without one.
std::size_t markLength(std::string_view bytes, Encoding encoding);

// A mark belongs to the text, unless the encoding is still to be found out.
Text decodeText(std::string_view bytes, Encoding encoding = Encoding::detect);

// Characters that the encoding lacks become "?".
std::string encodeText(TextView text, Encoding encoding);

}  // namespace app

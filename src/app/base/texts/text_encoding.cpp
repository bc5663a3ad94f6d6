#include "app/base/texts/text_encoding.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace app {
namespace {

using foundation::CodePage;

static_assert(std::endian::native == std::endian::little, "UTF-16 texts are copied as they are");

constexpr std::string_view kUtf16Mark = "\xFF\xFE";
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";

CodePage pageOf(Encoding encoding) {
  return encoding == Encoding::oem ? CodePage::dos850 : CodePage::windows1252;
}

bool isUtf8BeyondAscii(std::string_view bytes) {
  const bool ascii = std::ranges::all_of(bytes, [](unsigned char byte) { return byte < 0x80; });
  return !ascii && toUtf8(fromUtf8(bytes)) == bytes;
}

}  // namespace

Encoding detectEncoding(std::string_view bytes) {
  constexpr std::size_t kExamined = 6000;
  if (bytes.starts_with(kUtf8Mark)) return Encoding::utf8;
  const bool unicode = bytes.starts_with(kUtf16Mark) ||
                       bytes.substr(0, kExamined).find('\0') != std::string_view::npos;
  if (unicode) return Encoding::unicode;
  return isUtf8BeyondAscii(bytes) ? Encoding::utf8 : Encoding::ansi;
}

std::size_t markLength(std::string_view bytes, Encoding encoding) {
  const std::string_view mark = encoding == Encoding::unicode ? kUtf16Mark
                                : encoding == Encoding::utf8  ? kUtf8Mark
                                                              : std::string_view();
  return bytes.starts_with(mark) ? mark.size() : 0;
}

Text decodeText(std::string_view bytes, Encoding encoding) {
  if (encoding == Encoding::detect) {
    encoding = detectEncoding(bytes);
    bytes.remove_prefix(markLength(bytes, encoding));
  }
  switch (encoding) {
    case Encoding::utf8:
      return fromUtf8(bytes);
    case Encoding::unicode: {
      Text text(bytes.size() / sizeof(char16_t), u'\0');
      std::memcpy(text.data(), bytes.data(), text.size() * sizeof(char16_t));
      return text;
    }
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
      return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
    default:
      return foundation::encode(pageOf(encoding), text);
  }
}

}  // namespace app

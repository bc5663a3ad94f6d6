/*
 * Converts text between UTF-16 and the code pages of WMF fonts by means of iconv. Encoding tries
 * the charsets in the order of the table, and lengthInOneCodePage goes through the same table to
 * find where a text must be split. Decoding looks the code page up by its charset number. All of
 * them rest on convertStart, which reports how much of the source it could not convert; for
 * encoding and decoding, anything left over counts as failure.
 */
#include "platform/graphics/metafile/wmf/wmf_text.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <iterator>
#include <memory>
#include <new>
#include <optional>

namespace platform {
namespace {

// The memory of char16_t strings is passed as it is, so this has to be the byte order of the
// machine. Naming the order also keeps a byte order mark out of the result.
constexpr const char* wideCharacters = "UTF-16LE";

// The order matters: the first match wins, the first entry is the fallback, and the East Asian
// ones must stay last, because lengthInOneCodePage stops at the first of them.
constexpr struct {
  std::uint8_t number;
  const char* codePage;
} charsets[] = {
    {0, "CP1252"},   {238, "CP1250"}, {204, "CP1251"}, {161, "CP1253"}, {162, "CP1254"},
    {186, "CP1257"}, {177, "CP1255"}, {178, "CP1256"}, {163, "CP1258"}, {222, "CP874"},
    {128, "CP932"},  {134, "CP936"},  {129, "CP949"},  {136, "CP950"},
};

bool isEastAsian(std::uint8_t charset) { return charset >= 128 && charset <= 136; }

struct Converted {
  std::string bytes;
  std::size_t sourceLeft;
};

// Ends before the first character that the target lacks, or where the source is broken.
Converted convertStart(const char* to, const char* from, std::string_view bytes) {
  const iconv_t state = ::iconv_open(to, from);
  if (state == reinterpret_cast<iconv_t>(-1)) {
    if (errno == ENOMEM) throw std::bad_alloc();
    return {{}, bytes.size()};  // a machine without that code page
  }
  const std::unique_ptr<void, int (*)(iconv_t)> owner(state, ::iconv_close);
  // Four bytes for each one of the source are room enough, so the conversion stops because of the
  // source and not for lack of space.
  std::string result(4 * bytes.size(), '\0');
  // The interface of iconv asks for a plain pointer, though it does not write to the source.
  char* source = const_cast<char*>(bytes.data());
  char* target = result.data();
  std::size_t sourceLeft = bytes.size();
  std::size_t targetLeft = result.size();
  ::iconv(state, &source, &sourceLeft, &target, &targetLeft);
  // Where marks can join a letter, the last one is held back until it is known that none follows.
  ::iconv(state, nullptr, nullptr, &target, &targetLeft);
  result.resize(result.size() - targetLeft);
  return {std::move(result), sourceLeft};
}

// All or nothing: one character that the target lacks gives no result. An empty text succeeds with
// empty bytes.
std::optional<std::string> convert(const char* to, const char* from, std::string_view bytes) {
  Converted result = convertStart(to, from, bytes);
  return result.sourceLeft == 0 ? std::optional(std::move(result.bytes)) : std::nullopt;
}

std::string_view bytesOf(std::u16string_view text) {
  return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
}

}  // namespace

WmfText encodeWmfText(std::u16string_view text) {
  for (const auto& charset : charsets) {
    if (auto bytes = convert(charset.codePage, wideCharacters, bytesOf(text))) {
      return {charset.number, std::move(*bytes)};
    }
  }
  WmfText result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const auto byte = convert(charsets[0].codePage, wideCharacters, bytesOf(text.substr(i, 1)));
    result.bytes += byte.value_or("?");
  }
  return result;
}

std::size_t lengthInOneCodePage(std::u16string_view text) {
  constexpr char16_t firstEastAsian = 0x2E80;
  std::size_t most = 0;
  for (const auto& charset : charsets) {
    // East Asian code pages are tried only if no earlier one took even the first character and
    // that character is from 0x2E80 on. An empty text leaves the loop in its first round, so front
    // is not called on it.
    if (isEastAsian(charset.number) && (most > 0 || text.front() < firstEastAsian)) break;
    const Converted start = convertStart(charset.codePage, wideCharacters, bytesOf(text));
    // What is left is in bytes: of 5 units with 4 bytes left, 5 - 4 / 2 = 3 were converted. The
    // result is 0 if no code page tried has the first character.
    most = std::max(most, text.size() - start.sourceLeft / sizeof(char16_t));
    if (most == text.size()) break;
  }
  return most;
}

std::u16string decodeWmfText(const WmfText& text) {
  const auto charset =
      std::ranges::find(charsets, text.charset, [](const auto& c) { return c.number; });
  const char* codePage = charset == std::end(charsets) ? charsets[0].codePage : charset->codePage;
  if (const auto units = convert(wideCharacters, codePage, text.bytes)) {
    std::u16string result(units->size() / sizeof(char16_t), u'\0');
    std::ranges::copy(*units, reinterpret_cast<char*>(result.data()));
    return result;
  }
  std::u16string result;
  // Takes the bytes as the first 256 characters of Unicode. Without the cast a signed char would
  // turn 0xE9 into 0xFFE9 instead of 0x00E9.
  for (const char byte : text.bytes) result += static_cast<unsigned char>(byte);
  return result;
}

}  // namespace platform

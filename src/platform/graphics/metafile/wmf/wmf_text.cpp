#include "platform/graphics/metafile/wmf/wmf_text.h"

#include <iconv.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>

namespace platform {
namespace {

constexpr const char* wideCharacters = "UTF-16LE";

constexpr struct {
  std::uint8_t number;
  const char* codePage;
} charsets[] = {
    {0, "CP1252"},   {238, "CP1250"}, {204, "CP1251"}, {161, "CP1253"}, {162, "CP1254"},
    {186, "CP1257"}, {177, "CP1255"}, {178, "CP1256"}, {163, "CP1258"}, {222, "CP874"},
    {128, "CP932"},  {134, "CP936"},  {129, "CP949"},  {136, "CP950"},
};

// Nothing when the target lacks a character, or the source is broken.
std::optional<std::string> convert(const char* to, const char* from, std::string_view bytes) {
  const iconv_t state = ::iconv_open(to, from);
  if (state == reinterpret_cast<iconv_t>(-1)) return {};
  const std::unique_ptr<void, int (*)(iconv_t)> owner(state, ::iconv_close);
  std::string result(4 * bytes.size(), '\0');
  char* source = const_cast<char*>(bytes.data());
  char* target = result.data();
  std::size_t sourceLeft = bytes.size();
  std::size_t targetLeft = result.size();
  if (::iconv(state, &source, &sourceLeft, &target, &targetLeft) != 0) return {};
  result.resize(result.size() - targetLeft);
  return result;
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
  for (const char byte : text.bytes) result += static_cast<unsigned char>(byte);
  return result;
}

}  // namespace platform

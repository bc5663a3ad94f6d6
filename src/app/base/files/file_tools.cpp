#include "app/base/files/file_tools.h"

#include <dlfcn.h>
#include <link.h>

#include <algorithm>

#include "app/base/texts/path_text.h"

namespace app::KlBATool {
namespace {

namespace fs = std::filesystem;

bool startsWithIgnoringCase(TextView text, TextView start) {
  return equalIgnoringCase(text.substr(0, start.size()), start);
}

std::string decodePercents(std::string_view text) {
  const auto digit = [](char c) {
    const std::size_t value = std::string_view("0123456789ABCDEFabcdef").find(c);
    return value < 16 ? static_cast<int>(value) : value < 22 ? static_cast<int>(value) - 6 : -1;
  };
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '%' && i + 2 < text.size() && digit(text[i + 1]) >= 0 &&
        digit(text[i + 2]) >= 0) {
      result += static_cast<char>(digit(text[i + 1]) * 16 + digit(text[i + 2]));
      i += 2;
    } else {
      result += text[i];
    }
  }
  return result;
}

fs::path modulePath() {
  Dl_info info;
  link_map* module = nullptr;
  const auto address = reinterpret_cast<const void*>(&modulePath);
  if (!::dladdr1(address, &info, reinterpret_cast<void**>(&module), RTLD_DL_LINKMAP)) return {};
  // The program itself has no name there.
  const fs::path named = module->l_name[0] ? module->l_name : "/proc/self/exe";
  std::error_code failed;
  return fs::canonical(named, failed);
}

}  // namespace

bool isPathRelative(TextView path) { return toPath(path).is_relative(); }

bool isValidURL(Text& text) {
  constexpr TextView kFile = u"file://";
  if (startsWithIgnoringCase(text, kFile)) {
    text = fromUtf8(decodePercents(toUtf8(TextView(text).substr(kFile.size()))));
    return false;
  }
  for (const TextView scheme : {TextView(u"http://"), TextView(u"https://")}) {
    if (!startsWithIgnoringCase(text, scheme)) continue;
    const TextView rest = TextView(text).substr(scheme.size());
    const TextView host = rest.substr(0, rest.find_first_of(u"/?#"));
    return !host.empty() && host.front() != u':' && std::none_of(host.begin(), host.end(), isSpace);
  }
  return false;
}

Text getModuleFileName(bool withSlash) {
  static const fs::path& folder = *new fs::path(modulePath().parent_path());
  return fromPath(withSlash ? folder / "" : folder);
}

FileError::Cause copyFileAndMakeWritable(TextView source, TextView target) {
  std::error_code failed;
  fs::copy_file(toPath(source), toPath(target), fs::copy_options::overwrite_existing, failed);
  if (!failed) {
    fs::permissions(toPath(target), fs::perms::owner_write, fs::perm_options::add, failed);
  }
  return FileError(toPath(source), failed.value()).cause();
}

}  // namespace app::KlBATool

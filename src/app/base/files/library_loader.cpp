#include "app/base/files/library_loader.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "app/base/files/file_tools.h"
#include "app/base/texts/path_text.h"

namespace app::KlBATool {
namespace {

namespace fs = std::filesystem;

std::vector<fs::path> searchedFolders(TextView libraryFolder) {
  std::vector<fs::path> folders;
  const auto add = [&folders](const fs::path& folder) {
    const fs::path plain = (folder / "").lexically_normal();
    const bool known = std::find(folders.begin(), folders.end(), plain) != folders.end();
    if (folder.is_absolute() && !known) folders.push_back(plain);
  };
  add(toPath(getModuleFileName(true)));
  add(toPath(libraryFolder));
  const char* value = std::getenv("PATH");
  std::string_view entries = value ? value : "";
  while (!entries.empty()) {
    const std::size_t end = std::min(entries.find(':'), entries.size());
    add(entries.substr(0, end));
    entries.remove_prefix(std::min(end + 1, entries.size()));
  }
  return folders;
}

}  // namespace

LoadedLibrary loadLibraryFromSearchPath(TextView fileName, TextView libraryFolder) {
  LoadedLibrary result;
  const fs::path name = toPath(fileName);
  if (name.empty() || name != name.filename()) return result;
  for (const fs::path& folder : searchedFolders(libraryFolder)) {
    const fs::path file = folder / name;
    std::error_code ignored;
    if (!fs::exists(file, ignored)) continue;
    result.handle = ::dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (result.handle) return {result.handle, {}};
    if (result.error.empty()) result.error = fromUtf8(::dlerror());
  }
  return result;
}

}  // namespace app::KlBATool

/*
 * Lists a folder through the C directory functions, with a unique_ptr that closes the handle.
 */
#include "platform/folder.h"

#include <dirent.h>

#include <memory>

namespace platform {

std::vector<std::string> namesIn(const std::filesystem::path& folder) {
  struct Close {
    void operator()(DIR* entries) const { ::closedir(entries); }
  };
  std::vector<std::string> names;
  const std::unique_ptr<DIR, Close> entries(::opendir(folder.c_str()));
  // A folder that can't be opened leaves the handle null, which ends the loop before its first
  // pass.
  while (const dirent* const entry = entries ? ::readdir(entries.get()) : nullptr) {
    std::string name = entry->d_name;
    if (name != "." && name != "..") names.push_back(std::move(name));
  }
  return names;
}

}  // namespace platform

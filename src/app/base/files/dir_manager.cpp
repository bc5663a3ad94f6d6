#include "app/base/files/dir_manager.h"

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/path_text.h"

namespace app::KlBADirManager {
namespace {

Text withEnding(const std::filesystem::path& folder, bool slash) {
  Text text = fromPath(folder);
  while (text.size() > 1 && text.ends_with(u'/')) text.pop_back();
  if (slash && !text.ends_with(u'/')) text += u'/';
  return text;
}

}  // namespace

Text getWorkingDirectory(KlBAGlobalDataHolder& holder, TextView configuration, bool withSlash) {
  return readDirectory(holder, configuration, u"WorkingDirectory", withSlash);
}

Text getInstallDirectory(KlBAGlobalDataHolder& holder, TextView configuration, bool withSlash) {
  return readDirectory(holder, configuration, u"InstallDirectory", withSlash);
}

Text readDirectory(KlBAGlobalDataHolder& holder, TextView configuration, TextView key,
                   bool withSlash) {
  KlBAIniFile ini(holder, configuration);
  ini.setSection(u"Settings");
  const Text folder(trimRight(ini.readString(key)));
  return folder.empty() ? getCurrentDirectory(withSlash) : withEnding(toPath(folder), withSlash);
}

Text getCurrentDirectory(bool withSlash) {
  std::error_code failed;
  return withEnding(std::filesystem::current_path(failed), withSlash);
}

bool checkFileExistence(TextView path) {
  std::error_code failed;
  const auto status = std::filesystem::status(toPath(path), failed);
  return std::filesystem::exists(status) && !std::filesystem::is_directory(status);
}

}  // namespace app::KlBADirManager

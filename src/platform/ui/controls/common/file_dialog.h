#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "platform/ui/controls/desktop.h"

namespace controls {

struct FileType {
  Text name;                     // "PNG pictures (*.png)"
  std::vector<Text> extensions;  // without the point; none for all files
};

struct FileRequest {
  enum class Purpose { open, save };

  std::filesystem::path folder;  // the user sees nothing but this and what lies below it
  Purpose purpose = Purpose::open;
  Text title = {};
  std::vector<FileType> types = {};
  int type = 0;
  Text name = {};  // at first; a folder in front of it is not shown
};

struct ChosenFile {
  std::filesystem::path path;  // absolute, and without links
  int type;
};

// A file to open exists, and before one is overwritten the user is asked. A new name without an
// extension gets that of its type. Without a folder it says so, and answers nothing.
std::optional<ChosenFile> chooseFile(Desktop& desktop, const FileRequest& request);

}  // namespace controls

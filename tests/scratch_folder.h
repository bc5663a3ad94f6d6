/*
 * Makes a uniquely named folder in the system's temporary directory when constructed and removes
 * it with its contents when destroyed; in between, files are read and written by names relative to
 * it.
 */
#pragma once

#include <stdlib.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

// An empty folder of a test's own, gone at its end.
class ScratchFolder {
 public:
  ScratchFolder() {
    // mkdtemp writes the unique part over the X's in place, so it needs a string that may be
    // changed.
    std::string name = (std::filesystem::temp_directory_path() / "gantt-test-XXXXXX").string();
    path_ = ::mkdtemp(name.data());
  }
  ~ScratchFolder() {
    // With an error_code, a failed removal is not thrown out of the destructor.
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  const std::filesystem::path& path() const { return path_; }
  std::filesystem::path operator/(const std::filesystem::path& name) const { return path_ / name; }

  std::string read(const std::filesystem::path& name) const {
    std::ifstream file(path_ / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  void write(const std::filesystem::path& name, const std::string& bytes) const {
    // The temporary stream closes the file at the end of the statement, so a following read()
    // finds the bytes.
    std::ofstream(path_ / name, std::ios::binary) << bytes;
  }
  std::vector<std::string> names() const {
    std::vector<std::string> found;
    for (const auto& entry : std::filesystem::directory_iterator(path_)) {
      found.push_back(entry.path().filename().string());
    }
    // Directory order is unspecified; sorting makes the list comparable.
    std::sort(found.begin(), found.end());
    return found;
  }

 private:
  std::filesystem::path path_;
};

#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

namespace app {

// A file that can't be read or written.
class FileError : public std::runtime_error {
 public:
  enum class Cause { none, generic, notFound, accessDenied, badSeek, diskFull, endOfFile };

  FileError(Cause cause, const std::filesystem::path& path, int systemError = 0);
  // With the cause that belongs to an errno value.
  FileError(const std::filesystem::path& path, int systemError);
  // For contents that can't be taken.
  FileError(const std::filesystem::path& path, const std::string& reason);

  Cause cause() const { return cause_; }
  const std::filesystem::path& path() const { return path_; }
  int systemError() const { return systemError_; }

 private:
  Cause cause_;
  std::filesystem::path path_;
  int systemError_;
};

// The whole file, up to 4 GiB; throws FileError.
std::string readFile(const std::filesystem::path& path);

}  // namespace app

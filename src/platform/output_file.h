#pragma once

#include <cstddef>
#include <filesystem>
#include <string_view>
#include <vector>

namespace platform {

// A file that appears whole or not at all. The text goes to a temporary file beside the target;
// commit() renames it over the target, whose permissions stay. Without a commit the destructor
// removes it, and what stood there before is untouched.
//
// Two kinds of target are written in place, and then may stay half written: one that is no regular
// file (a device, a pipe), and a file in a folder that takes no new files.
//
// Every failure throws std::system_error with the errno value.
class OutputFile {
 public:
  explicit OutputFile(const std::filesystem::path& target);
  ~OutputFile();
  OutputFile(const OutputFile&) = delete;
  OutputFile& operator=(const OutputFile&) = delete;

  void write(const void* data, std::size_t size);
  void write(std::string_view text) { write(text.data(), text.size()); }

  void commit();

 private:
  [[noreturn]] void fail(int error) const;
  void writeThrough(const char* data, std::size_t size);
  void flush();

  std::filesystem::path target_;     // behind all symbolic links
  std::filesystem::path temporary_;  // empty when the target is written in place
  int descriptor_ = -1;
  std::vector<char> buffer_;
};

}  // namespace platform

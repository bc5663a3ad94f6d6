#pragma once

#include <filesystem>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

namespace platform {

// A file that appears whole or not at all, and that outlasts a power failure once it is committed.
// The bytes go to a new file beside the target. commit() gives it the target's name; permissions
// and, where this process may set them, owner and group stay. Without a commit the destructor
// removes it, and what stood there before is untouched. What a killed process has left is removed
// by the next OutputFile in the same folder.
//
// A file that must keep its place, since its folder takes no new files or since it is a mount
// point, is overwritten by the commit. It gets its old bytes back when that fails, but a process
// that is killed meanwhile leaves it half written. So does one that writes to a device or a pipe,
// which take the bytes at once.
//
// Every failure throws std::system_error with the errno value.
class OutputFile {
 public:
  explicit OutputFile(const std::filesystem::path& target);
  ~OutputFile();
  OutputFile(const OutputFile&) = delete;
  OutputFile& operator=(const OutputFile&) = delete;

  void write(std::string_view bytes);
  void write(const void* data, std::size_t size) { write({static_cast<const char*>(data), size}); }

  void commit() { commit({this}); }
  // All of these files change, or none. They change one right after the other: only when the
  // process is killed or the power fails just then, some are new and the others old.
  static void commit(std::initializer_list<OutputFile*> files);

  // Takes the bytes until the commit. There is one for each kind of target.
  class Destination;

 private:
  void flush();

  std::unique_ptr<Destination> destination_;
  std::string buffer_;
};

}  // namespace platform

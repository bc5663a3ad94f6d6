#include "app/base/files/file_access.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <system_error>

namespace app {
namespace {

using Cause = FileError::Cause;

Cause causeOf(int systemError) {
  switch (systemError) {
    case 0:
      return Cause::none;
    case ENOENT:
    case ENOTDIR:
      return Cause::notFound;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
      return Cause::accessDenied;
    case ENOSPC:
    case EDQUOT:
      return Cause::diskFull;
    default:
      return Cause::generic;
  }
}

std::string describe(Cause cause, int systemError) {
  if (systemError != 0) return std::generic_category().message(systemError);
  switch (cause) {
    case Cause::badSeek:
      return "Position outside the file";
    case Cause::endOfFile:
      return "End of the file";
    default:
      return "File error";
  }
}

std::string messageOf(const std::filesystem::path& path, const std::string& reason) {
  return path.empty() ? "The file has no name" : path.string() + ": " + reason;
}

}  // namespace

FileError::FileError(Cause cause, const std::filesystem::path& path, int systemError)
    : std::runtime_error(messageOf(path, describe(cause, systemError))),
      cause_(cause),
      path_(path),
      systemError_(systemError) {}

FileError::FileError(const std::filesystem::path& path, int systemError)
    : FileError(causeOf(systemError), path, systemError) {}

FileError::FileError(const std::filesystem::path& path, const std::string& reason)
    : std::runtime_error(messageOf(path, reason)),
      cause_(Cause::generic),
      path_(path),
      systemError_(0) {}

std::string readFile(const std::filesystem::path& path) {
  constexpr std::size_t kPiece = 64 * 1024;
  constexpr off_t kTooLarge = off_t{1} << 32;
  const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) throw FileError(path, errno);
  struct Closer {
    int descriptor;
    ~Closer() { ::close(descriptor); }
  } closer{descriptor};

  struct stat status {};
  const bool sized = ::fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode);
  if (sized && status.st_size >= kTooLarge) throw FileError(FileError::Cause::badSeek, path);
  std::string bytes(sized ? static_cast<std::size_t>(status.st_size) + 1 : kPiece, '\0');
  std::size_t size = 0;
  while (true) {
    const ssize_t count = ::read(descriptor, bytes.data() + size, bytes.size() - size);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) throw FileError(path, errno);
    if (count == 0) break;
    size += static_cast<std::size_t>(count);
    if (size == bytes.size()) bytes.resize(size * 2);
  }
  bytes.resize(size);
  return bytes;
}

}  // namespace app

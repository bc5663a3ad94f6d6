#include "app/base/file_error.h"

#include <cerrno>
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

}  // namespace

FileError::FileError(Cause cause, const std::filesystem::path& path, int systemError)
    : std::runtime_error(path.string() + ": " + describe(cause, systemError)),
      cause_(cause),
      path_(path),
      systemError_(systemError) {}

FileError::FileError(const std::filesystem::path& path, int systemError)
    : FileError(causeOf(systemError), path, systemError) {}

}  // namespace app

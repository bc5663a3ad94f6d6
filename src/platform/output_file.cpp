#include "platform/output_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <string>
#include <system_error>

namespace platform {
namespace {

constexpr std::size_t bufferSize = 64 * 1024;

std::filesystem::path behindLinks(std::filesystem::path path) {
  constexpr int mostLinks = 40;  // as the system follows
  std::error_code error;
  const auto leadsNowhere = [&] { return is_symlink(path, error) && !exists(path, error); };
  for (int links = 0; links < mostLinks && leadsNowhere(); ++links) {
    path = path.parent_path() / std::filesystem::read_symlink(path, error);
  }
  const std::filesystem::path real = std::filesystem::canonical(path, error);
  return error ? path : real;
}

std::filesystem::path temporaryName(const std::filesystem::path& target) {
  static std::atomic<unsigned> count{0};
  return target.parent_path() /
         (".new-" + std::to_string(getpid()) + "-" + std::to_string(++count));
}

}  // namespace

OutputFile::OutputFile(const std::filesystem::path& target) : target_(behindLinks(target)) {
  buffer_.reserve(bufferSize);
  struct stat old {};
  const bool exists = ::stat(target_.c_str(), &old) == 0;
  if (exists && S_ISDIR(old.st_mode)) fail(EISDIR);

  if (!exists || S_ISREG(old.st_mode)) {
    if (exists && ::access(target_.c_str(), W_OK) != 0) fail(errno);
    do {  // a process of the same number may have been killed, and left its file
      temporary_ = temporaryName(target_);
      descriptor_ = ::open(temporary_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    } while (descriptor_ < 0 && errno == EEXIST);
    if (descriptor_ >= 0) {
      if (exists) (void)!::fchmod(descriptor_, old.st_mode & 07777);
      return;
    }
    temporary_.clear();
    if (!exists || (errno != EACCES && errno != EPERM)) fail(errno);
  }
  descriptor_ = ::open(target_.c_str(), O_WRONLY | O_TRUNC | O_CLOEXEC);
  if (descriptor_ < 0) fail(errno);
}

OutputFile::~OutputFile() {
  if (descriptor_ >= 0) ::close(descriptor_);
  if (!temporary_.empty()) ::unlink(temporary_.c_str());
}

void OutputFile::fail(int error) const {
  throw std::system_error(error, std::generic_category(), target_.string());
}

void OutputFile::writeThrough(const char* data, std::size_t size) {
  while (size > 0) {
    const ssize_t written = ::write(descriptor_, data, size);
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) fail(errno);
    data += written;
    size -= static_cast<std::size_t>(written);
  }
}

void OutputFile::flush() {
  writeThrough(buffer_.data(), buffer_.size());
  buffer_.clear();
}

void OutputFile::write(const void* data, std::size_t size) {
  const char* bytes = static_cast<const char*>(data);
  if (buffer_.size() + size > bufferSize) flush();
  if (size >= bufferSize) {
    writeThrough(bytes, size);
  } else {
    buffer_.insert(buffer_.end(), bytes, bytes + size);
  }
}

void OutputFile::commit() {
  flush();
  const int descriptor = descriptor_;
  descriptor_ = -1;
  if (::close(descriptor) != 0) fail(errno);
  if (temporary_.empty()) return;
  if (::rename(temporary_.c_str(), target_.c_str()) != 0) fail(errno);
  temporary_.clear();
}

}  // namespace platform

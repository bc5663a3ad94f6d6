/*
 * Reads and writes files through POSIX descriptors, with a small buffer in between. Readers refill
 * the buffer when it is used up, or load the file into it at opening and then work without a
 * descriptor. Writers pass the buffer on whenever it is full and remember a failure until a flush
 * or close throws it. Failures to open become result codes.
 */
#include "foundation/archive/file_stream.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "foundation/core/error.h"

namespace foundation {
namespace {

constexpr std::size_t bufferSize = 1024;

// A name without a folder part is relative to the current directory, so its folder counts as
// present.
bool hasFolder(const KlString& name) {
  const std::filesystem::path folder = std::filesystem::path(name.toUtf8()).parent_path();
  std::error_code ignored;
  return folder.empty() || std::filesystem::is_directory(folder, ignored);
}

}  // namespace

int openErrorCode(int error, const KlString& name) {
  switch (error) {
    case ENOENT:
      // The system reports ENOENT for a missing file and for a missing folder alike; looking for
      // the folder tells them apart.
      return hasFolder(name) ? Result::fileNotFound : Result::badPath;
    case ENOTDIR:
      return Result::badPath;
    case EMFILE:
    case ENFILE:
      return Result::tooManyOpenFiles;
    case EACCES:
    case EPERM:
    case EISDIR:
      return Result::accessDenied;
    case EBADF:
      return Result::invalidHandle;
    case ENOMEM:
      return Result::outOfMemory;
    case EROFS:
      return Result::readOnlyDevice;
    case EIO:
      return Result::readFailed;
    default:
      return Result::deviceFailed;
  }
}

KlFileStream::~KlFileStream() { KlFileStream::close(); }

void KlFileStream::openFile(const KlString& name, int flags, std::string_view failure) {
  // Runs before name_ changes, so that a failure while closing an output file still names the old
  // file.
  close();
  name_ = name;
  const int descriptor = ::open(name.toUtf8().c_str(), flags | O_CLOEXEC, 0666);
  struct stat state {};
  // Opening a directory for reading succeeds, so it has to be recognized here; it ends as EISDIR,
  // which means accessDenied.
  if (descriptor >= 0 && ::fstat(descriptor, &state) == 0 && !S_ISDIR(state.st_mode)) {
    descriptor_ = descriptor;
    return;
  }
  // errno is saved before anything else can overwrite it.
  const int error = descriptor < 0 ? errno : EISDIR;
  if (descriptor >= 0) ::close(descriptor);
  fail(openErrorCode(error, name), this, failure);
}

void KlFileStream::close() {
  if (descriptor_ >= 0) ::close(descriptor_);
  descriptor_ = -1;
}

std::int64_t KlFileStream::tell() const { return ::lseek(descriptor_, 0, SEEK_CUR); }

void KlFileStream::seek(std::int64_t offset) { ::lseek(descriptor_, offset, SEEK_SET); }

bool KlFileStream::fileExists(const KlString& name) {
  std::error_code ignored;
  return std::filesystem::exists(name.toUtf8(), ignored);
}

void KlIFStream::open(const KlString& name) {
  openFile(name, O_RDONLY, "Error open/read file " + name.toUtf8() + "!\n");
}

void KlIFStream::close() {
  buffer_.clear();
  next_ = 0;
  KlFileStream::close();
}

void KlIFStream::seek(std::int64_t offset) {
  buffer_.clear();
  next_ = 0;
  KlFileStream::seek(offset);
}

// May deliver fewer bytes than asked for. It goes past the buffer, so bytes waiting there are not
// part of the answer. A call interrupted by a signal is repeated.
std::size_t KlIFStream::read(void* data, std::size_t size) {
  ssize_t count = 0;
  do {
    count = ::read(descriptor_, data, size);
  } while (count < 0 && errno == EINTR);
  if (count < 0) fail(Result::readFailed, this, "Error reading file " + name_.toUtf8() + "!\n");
  return static_cast<std::size_t>(count);
}

bool KlIFStream::fill() {
  char block[bufferSize];
  // Reads into a block of its own, so the old buffer stays intact at the end of the file or when
  // reading throws.
  const std::size_t count = read(block, bufferSize);
  if (count == 0) return false;
  buffer_.assign(block, count);
  next_ = 0;
  return true;
}

int KlIFStream::getChar() {
  if (next_ == buffer_.size() && !fill()) return -1;
  // The cast keeps a byte FF apart from the end: it is returned as 255, not as -1.
  return static_cast<unsigned char>(buffer_[next_++]);
}

std::string KlIFStream::readBytes(std::size_t size) {
  std::string bytes;
  while (bytes.size() < size) {
    const int byte = getChar();
    if (byte < 0) break;
    bytes += static_cast<char>(byte);
  }
  return bytes;
}

// An empty text and no text differ: "a\n\nb" gives "a", "", "b" and then nothing. A delimiter at
// the very end of the file does not produce another empty text.
std::optional<std::string> KlIFStream::readUntil(char delimiter) {
  int byte = getChar();
  if (byte < 0) return std::nullopt;
  std::string bytes;
  for (; byte >= 0 && static_cast<char>(byte) != delimiter; byte = getChar()) {
    bytes += static_cast<char>(byte);
  }
  return bytes;
}

std::optional<std::string> KlIFStream::readLine() {
  std::optional<std::string> line = readUntil('\n');
  if (line) std::erase(*line, '\r');
  return line;
}

std::string KlIFStream::readRest() {
  std::string bytes = buffer_.substr(next_);
  next_ = buffer_.size();
  struct stat state {};
  if (::fstat(descriptor_, &state) == 0) {
    // The extra byte leaves room for the last read, the one that finds the end, without growing
    // the string. The size is just a hint; the loop goes on until a read returns 0.
    bytes.reserve(bytes.size() + static_cast<std::size_t>(state.st_size) + 1);
  }
  while (true) {
    const std::size_t end = bytes.size();
    // There must be room left: a read of 0 bytes would return 0 and pass for the end of the file.
    if (end == bytes.capacity()) bytes.reserve(2 * end);
    bytes.resize(bytes.capacity());
    const std::size_t count = read(bytes.data() + end, bytes.size() - end);
    bytes.resize(end + count);
    if (count == 0) return bytes;
  }
}

// While bytes are held, another open leaves them and the reading place as they are.
void KlBufIFStream::open(const KlString& name) {
  if (!buffer_.empty()) return;
  KlIFStream::open(name);
  // readRest starts with the block that fill has just loaded, so the result is the file from its
  // first byte.
  if (fill() && buffer_.starts_with(sign_)) buffer_ = readRest();
  next_ = 0;
  // Calls the base class by name, as this class's own close does nothing.
  KlFileStream::close();
}

std::size_t KlBufIFStream::read(void* data, std::size_t size) {
  // Once the descriptor is closed this returns 0, which getChar meets as the end when the bytes in
  // memory are used up.
  return isValid() ? KlIFStream::read(data, size) : 0;
}

void KlBufIFStream::seek(std::int64_t offset) {
  if (offset >= 0 && static_cast<std::size_t>(offset) < buffer_.size()) {
    next_ = static_cast<std::size_t>(offset);
  }
}

void KlOFStream::open(const KlString& name) {
  openFile(name, O_WRONLY | O_CREAT | O_TRUNC, "Error open/write file " + name.toUtf8() + "!\n");
}

void KlOFStream::openAppend(const KlString& name) {
  // Without O_CREAT a missing file is an error, not a new file.
  openFile(name, O_RDWR, "Error open/write file " + name.toUtf8() + "!\n");
  ::lseek(descriptor_, 0, SEEK_END);
}

bool KlOFStream::write(const void* data, std::size_t size) {
  const char* bytes = static_cast<const char*>(data);
  while (size > 0 && !failed_) {
    // The system may accept a part of the bytes; the loop continues with the remainder. After a
    // failure, further writes are skipped until checkWrites has reported it.
    const ssize_t written = ::write(descriptor_, bytes, size);
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) {
      failed_ = true;
    } else {
      bytes += written;
      size -= static_cast<std::size_t>(written);
    }
  }
  return !failed_;
}

void KlOFStream::writeAndReopen(std::string_view text) {
  try {
    writeText(text);
    // Forgets the failure so that close does not throw for it. If closing or reopening fails, the
    // stream is left closed.
    failed_ = false;
    close();
    openAppend(KlString(name_));
  } catch (const KlError&) {
  }
}

void KlOFStream::writeBytes(std::string_view bytes) {
  while (!bytes.empty()) {
    // With 1000 bytes waiting and 100 more given, 24 fill the buffer, which is written, and 76
    // wait. As a full buffer is emptied at once, there is room in each round.
    const std::size_t part = std::min(bytes.size(), bufferSize - buffer_.size());
    buffer_ += bytes.substr(0, part);
    bytes.remove_prefix(part);
    if (buffer_.size() == bufferSize) writeBuffer();
  }
}

void KlOFStream::writeLine(std::string_view text) {
  writeBytes(text);
  writeBytes("\r\n");
}

void KlOFStream::writeBuffer() {
  if (buffer_.empty()) return;
  // The call is virtual, so a derived class can transform the bytes on their way. A failure stays
  // in failed_, although the buffer is cleared.
  write(buffer_.data(), buffer_.size());
  buffer_.clear();
}

void KlOFStream::checkWrites() {
  // Resets the failure, so it is thrown once.
  if (!std::exchange(failed_, false)) return;
  fail(Result::writeFailed, this, "Error writing file " + name_.toUtf8() + "!\n");
}

void KlOFStream::flush() {
  writeBuffer();
  checkWrites();
}

void KlOFStream::close() {
  writeBuffer();
  // The descriptor is released before the check, so that a throw does not leave the file open.
  KlFileStream::close();
  checkWrites();
}

}  // namespace foundation

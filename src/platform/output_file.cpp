#include "platform/output_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <system_error>
#include <utility>

#include "platform/folder.h"

namespace platform {

namespace fs = std::filesystem;

class OutputFile::Destination {
 public:
  virtual ~Destination() = default;

  virtual void write(std::string_view bytes) = 0;
  virtual void finish() = 0;            // after the last byte: finds out whether all have room
  virtual void replace() = 0;           // changes the target, or fails and leaves it
  virtual void confirm() = 0;           // waits until the disk knows of the change
  virtual void putBack() noexcept = 0;  // what the target was before replace()
};

namespace {

constexpr std::string_view leftoverName = ".new-";

[[noreturn]] void fail(int error, const fs::path& file) {
  throw std::system_error(error, std::generic_category(), file.string());
}

bool isOneOf(int error, std::initializer_list<int> errors) {
  return std::ranges::find(errors, error) != errors.end();
}

class OpenFile {
 public:
  // Errors tell the user about `name`, by which he knows the file.
  OpenFile(const fs::path& path, int flags, mode_t mode, fs::path name)
      : name_(std::move(name)), descriptor_(::open(path.c_str(), flags | O_CLOEXEC, mode)) {}
  OpenFile(const fs::path& path, int flags) : OpenFile(path, flags, 0, path) {}
  ~OpenFile() {
    if (isOpen()) ::close(descriptor_);
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool isOpen() const { return descriptor_ >= 0; }
  int descriptor() const { return descriptor_; }
  [[noreturn]] void fail() const { platform::fail(errno, name_); }

  struct stat status() const {
    struct stat status {};
    if (::fstat(descriptor_, &status) != 0) fail();
    return status;
  }

  void write(std::string_view bytes) const {
    while (!bytes.empty()) {
      const ssize_t written = ::write(descriptor_, bytes.data(), bytes.size());
      if (written < 0 && errno == EINTR) continue;
      if (written < 0) fail();
      bytes.remove_prefix(static_cast<std::size_t>(written));
    }
  }

  std::string readAll() const {
    std::string bytes(static_cast<std::size_t>(status().st_size), '\0');
    std::size_t size = 0;
    while (size < bytes.size()) {
      const ssize_t count =
          ::pread(descriptor_, bytes.data() + size, bytes.size() - size, static_cast<off_t>(size));
      if (count < 0 && errno == EINTR) continue;
      if (count < 0) fail();
      if (count == 0) break;
      size += static_cast<std::size_t>(count);
    }
    bytes.resize(size);
    return bytes;
  }

  // Waits until the disk has it. Devices and some file systems can't tell.
  void sync() const {
    if (::fsync(descriptor_) != 0 && !isOneOf(errno, {EINVAL, ENOTSUP, EROFS})) fail();
  }

 private:
  fs::path name_;
  int descriptor_;
};

// A device or a pipe.
class Stream : public OutputFile::Destination {
 public:
  explicit Stream(const fs::path& target) : file_(target, O_WRONLY) {
    if (!file_.isOpen()) file_.fail();
  }

  void write(std::string_view bytes) override { file_.write(bytes); }
  void finish() override { file_.sync(); }
  void replace() override {}
  void confirm() override {}
  void putBack() noexcept override {}

 private:
  OpenFile file_;
};

// A file that must keep its place. The new bytes wait in memory.
class OverwrittenFile : public OutputFile::Destination {
 public:
  explicit OverwrittenFile(const fs::path& target) : file_(target, O_RDWR) {
    if (!file_.isOpen()) file_.fail();
  }

  void write(std::string_view bytes) override { new_ += bytes; }

  void finish() override {
    old_ = file_.readAll();
    const auto size = static_cast<off_t>(new_.size());
    if (size == 0 || ::fallocate(file_.descriptor(), FALLOC_FL_KEEP_SIZE, 0, size) == 0) return;
    if (isOneOf(errno, {ENOSPC, EDQUOT})) file_.fail();
  }

  void replace() override {
    try {
      overwrite(new_);
    } catch (...) {
      putBack();
      throw;
    }
  }

  void confirm() override {}

  void putBack() noexcept override {
    try {
      overwrite(old_);
    } catch (const std::exception&) {
      // Its room was not given away, so only a broken disk comes here.
    }
  }

 private:
  void overwrite(std::string_view bytes) const {
    if (::lseek(file_.descriptor(), 0, SEEK_SET) != 0) file_.fail();
    file_.write(bytes);
    if (::ftruncate(file_.descriptor(), static_cast<off_t>(bytes.size())) != 0) file_.fail();
    file_.sync();
  }

  OpenFile file_;
  std::string new_;
  std::string old_;
};

// A new file in the folder of its target. While it is written it is locked, which tells it from one
// that a killed process has left.
class NewFile : public OutputFile::Destination {
 public:
  // `old` is the target's present file, if there is one.
  NewFile(const fs::path& target, const struct stat* old) : target_(target), replaces_(old) {
    do {
      static std::atomic<unsigned> count{0};
      path_ = target.parent_path() / (std::string(leftoverName) + std::to_string(::getpid()) + "-" +
                                      std::to_string(++count));
      file_ =
          std::make_unique<OpenFile>(path_, O_RDWR | O_CREAT | O_EXCL, old ? 0600 : 0666, target);
      if (!file_->isOpen() && errno != EEXIST) fail(errno, target);
    } while (!file_->isOpen() || !lock());
    if (old) takeOver(*old);
  }
  ~NewFile() override { ::unlink(path_.c_str()); }

  void write(std::string_view bytes) override { file_->write(bytes); }
  void finish() override { file_->sync(); }

  void replace() override {
    if (replaces_) keepOldFile();
    // With both names exchanged, the old file can come back.
    if (::renameat2(AT_FDCWD, path_.c_str(), AT_FDCWD, target_.c_str(),
                    replaces_ ? RENAME_EXCHANGE : 0) != 0 &&
        ::rename(path_.c_str(), target_.c_str()) != 0) {
      if (!replaces_ || !isOneOf(errno, {EBUSY, EPERM, EACCES, EXDEV})) fail(errno, target_);
      overwritten_ = std::make_unique<OverwrittenFile>(target_);
      overwritten_->write(file_->readAll());
      overwritten_->finish();
      overwritten_->replace();
    }
  }

  void confirm() override {
    const OpenFile folder(target_.parent_path(), O_RDONLY | O_DIRECTORY);
    if (folder.isOpen()) folder.sync();  // some may be written but not read
  }

  void putBack() noexcept override {
    if (overwritten_) return overwritten_->putBack();
    ::renameat2(AT_FDCWD, target_.c_str(), AT_FDCWD, path_.c_str(),
                replaces_ ? RENAME_EXCHANGE : 0);
  }

 private:
  // False when another process has just taken the file for a leftover.
  bool lock() const {
    const int locked = ::flock(file_->descriptor(), LOCK_EX | LOCK_NB);
    return (locked == 0 || errno != EWOULDBLOCK) && file_->status().st_nlink > 0;
  }

  void takeOver(const struct stat& old) const {
    const int descriptor = file_->descriptor();
    if (::fchown(descriptor, old.st_uid, old.st_gid) != 0) {
      (void)!::fchown(descriptor, static_cast<uid_t>(-1), old.st_gid);
    }
    (void)!::fchmod(descriptor, old.st_mode & 0777);
  }

  // It is about to get the name of a leftover, and must not be taken for one.
  void keepOldFile() {
    old_ = std::make_unique<OpenFile>(target_, O_RDONLY | O_NONBLOCK);
    if (old_->isOpen()) (void)::flock(old_->descriptor(), LOCK_SH | LOCK_NB);
  }

  fs::path target_;
  bool replaces_;
  fs::path path_;
  std::unique_ptr<OpenFile> file_;
  std::unique_ptr<OpenFile> old_;
  std::unique_ptr<OverwrittenFile> overwritten_;  // when the target turns out to keep its place
};

void removeLeftovers(const fs::path& folder) {
  for (const std::string& name : namesIn(folder)) {
    if (!name.starts_with(leftoverName) ||
        name.find_first_not_of("0123456789-", leftoverName.size()) != name.npos) {
      continue;
    }
    const fs::path path = folder / name;
    const OpenFile file(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK);
    if (file.isOpen() && ::flock(file.descriptor(), LOCK_EX | LOCK_NB) == 0) {
      ::unlink(path.c_str());
    }
  }
}

fs::path behindLinks(fs::path path) {
  constexpr int mostLinks = 40;  // as the system follows
  std::error_code error;
  const auto leadsNowhere = [&] { return is_symlink(path, error) && !exists(path, error); };
  for (int links = 0; links < mostLinks && leadsNowhere(); ++links) {
    path = path.parent_path() / fs::read_symlink(path, error);
  }
  const fs::path real = fs::canonical(path, error);
  return error ? fs::absolute(path) : real;
}

std::unique_ptr<OutputFile::Destination> destinationFor(const fs::path& target) {
  struct stat old {};
  const bool exists = ::stat(target.c_str(), &old) == 0;
  if (!exists && errno == ENAMETOOLONG) fail(errno, target);
  if (exists && S_ISDIR(old.st_mode)) fail(EISDIR, target);
  if (exists && !S_ISREG(old.st_mode)) return std::make_unique<Stream>(target);
  if (exists && ::access(target.c_str(), W_OK) != 0) fail(errno, target);
  removeLeftovers(target.parent_path());
  try {
    return std::make_unique<NewFile>(target, exists ? &old : nullptr);
  } catch (const std::system_error& error) {
    if (!exists || !isOneOf(error.code().value(), {EACCES, EPERM, EROFS})) throw;
    return std::make_unique<OverwrittenFile>(target);
  }
}

}  // namespace

OutputFile::OutputFile(const fs::path& target)
    : destination_(destinationFor(behindLinks(target))) {}
OutputFile::~OutputFile() = default;

void OutputFile::flush() {
  destination_->write(buffer_);
  buffer_.clear();
}

void OutputFile::write(std::string_view bytes) {
  constexpr std::size_t bufferSize = 64 * 1024;
  if (buffer_.size() + bytes.size() > bufferSize) flush();
  if (bytes.size() >= bufferSize) {
    destination_->write(bytes);
  } else {
    buffer_ += bytes;
  }
}

void OutputFile::commit(std::initializer_list<OutputFile*> files) {
  for (OutputFile* const file : files) {
    file->flush();
    file->destination_->finish();
  }
  auto next = files.begin();
  try {
    for (; next != files.end(); ++next) (*next)->destination_->replace();
    for (OutputFile* const file : files) file->destination_->confirm();
  } catch (...) {
    while (next != files.begin()) (*--next)->destination_->putBack();
    throw;
  }
  for (OutputFile* const file : files) file->destination_.reset();
}

}  // namespace platform

#pragma once

// Lets one call of the operating system fail while a file is saved. These definitions stand before
// those of the C library for the whole program, so one source file alone includes this header.

#include <fcntl.h>
#include <stdio.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <functional>

// While it lives, the nth call that writes, renames or waits for the disk fails, and something else
// happens just then.
class DiskFault {
 public:
  explicit DiskFault(int nth, std::function<void()> event = {}) {
    callsUntilFault = nth;
    meanwhile = std::move(event);
  }
  ~DiskFault() { callsUntilFault = 0; }
  DiskFault(const DiskFault&) = delete;
  DiskFault& operator=(const DiskFault&) = delete;

  static bool happened() { return callsUntilFault < 0; }

  // The result of a call: that of the fault, or of the operating system.
  template <class... Arguments>
  static long call(long number, Arguments... arguments) {
    if (callsUntilFault > 0 && --callsUntilFault == 0) {
      callsUntilFault = -1;
      if (meanwhile) meanwhile();
      errno = EIO;
      return -1;
    }
    return ::syscall(number, arguments...);
  }

 private:
  static inline int callsUntilFault = 0;
  static inline std::function<void()> meanwhile;
};

// What a folder refuses while this lives.
struct StubbornFolder {
  enum Refusal { newFiles = 1, otherNames = 2 };
  explicit StubbornFolder(int refusals) { refused = refusals; }
  ~StubbornFolder() { refused = 0; }
  StubbornFolder(const StubbornFolder&) = delete;
  StubbornFolder& operator=(const StubbornFolder&) = delete;

  static bool refuses(Refusal refusal, int error) {
    if ((refused & refusal) == 0) return false;
    errno = error;
    return true;
  }

 private:
  static inline int refused = 0;
};

extern "C" {

ssize_t write(int file, const void* bytes, size_t size) {
  return DiskFault::call(SYS_write, file, bytes, size);
}
int fsync(int file) { return static_cast<int>(DiskFault::call(SYS_fsync, file)); }
int ftruncate(int file, off_t size) noexcept {
  return static_cast<int>(DiskFault::call(SYS_ftruncate, file, size));
}
int renameat2(int oldFolder, const char* oldName, int newFolder, const char* newName,
              unsigned flags) noexcept {
  if (StubbornFolder::refuses(StubbornFolder::otherNames, EBUSY)) return -1;
  return static_cast<int>(
      DiskFault::call(SYS_renameat2, oldFolder, oldName, newFolder, newName, flags));
}
int rename(const char* oldName, const char* newName) noexcept {
  return renameat2(AT_FDCWD, oldName, AT_FDCWD, newName, 0);
}
int open(const char* name, int flags, ...) {
  if ((flags & O_CREAT) != 0 && StubbornFolder::refuses(StubbornFolder::newFiles, EACCES))
    return -1;
  __builtin_va_list arguments;
  __builtin_va_start(arguments, flags);
  const int mode = (flags & O_CREAT) != 0 ? __builtin_va_arg(arguments, int) : 0;
  __builtin_va_end(arguments);
  return static_cast<int>(::syscall(SYS_openat, AT_FDCWD, name, flags, mode));
}
}

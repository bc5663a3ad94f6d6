#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"

namespace foundation {

// The error code of a file that cannot be opened, from its errno value.
int openErrorCode(int error, const KlString& name);

// A file that is read or written through a buffer.
class KlFileStream : public KlObject {
  KL_CLASS(1)

 public:
  KlFileStream() = default;
  ~KlFileStream() override;  // closes the file, but drops output that still waits: close first
  KlFileStream(const KlFileStream&) = delete;
  KlFileStream& operator=(const KlFileStream&) = delete;

  virtual void open(const KlString& name) = 0;  // closes the one before
  virtual void close();
  virtual bool isValid() const { return descriptor_ >= 0; }
  // The place in the file itself: what stands in the buffer does not count.
  virtual std::int64_t tell() const;
  virtual void seek(std::int64_t offset);

  static bool fileExists(const KlString& name);

 protected:
  void openFile(const KlString& name, int flags, std::string_view failure);

  int descriptor_ = -1;
  KlString name_;
};

class KlIFStream : public KlFileStream {
  KL_CLASS(86)

 public:
  void open(const KlString& name) override;
  void close() override;
  void seek(std::int64_t offset) override;
  void rewind() { seek(0); }

  // Straight from the file: the number of bytes read, 0 at the end. Result::readFailed.
  virtual std::size_t read(void* data, std::size_t size);

  int getChar();                            // −1 at the end
  std::string readBytes(std::size_t size);  // fewer at the end
  // Up to the delimiter, which is consumed, or to the end; nothing when already there.
  std::optional<std::string> readUntil(char delimiter);
  std::optional<std::string> readLine();  // without carriage returns
  std::string readRest();

 protected:
  bool fill();  // the buffer, anew; false at the end, where it stays

  std::string buffer_;
  std::size_t next_ = 0;
};

// Holds the whole file in memory. With a sign of two characters, a file that does not begin with
// it is loaded only so far that one can look at its beginning.
class KlBufIFStream : public KlIFStream {
  KL_CLASS(1031)

 public:
  explicit KlBufIFStream(std::string_view sign = {}) : sign_(sign.substr(0, 2)) {}

  void open(const KlString& name) override;
  void close() override {}  // the bytes stay
  void seek(std::int64_t offset) override;

  std::size_t read(void* data, std::size_t size) override;

 private:
  std::string sign_;
};

// Writes in place. The first failure of any write is thrown by the next `flush` or `close`
// (Result::writeFailed).
class KlOFStream : public KlFileStream {
  KL_CLASS(87)

 public:
  void open(const KlString& name) override;       // creates or empties the file
  virtual void openAppend(const KlString& name);  // an existing file, at its end
  void close() override;

  // Straight to the file, past the buffer: flush first. False when it failed.
  virtual bool write(const void* data, std::size_t size);
  bool writeText(std::string_view text) { return write(text.data(), text.size()); }
  // Leaves the text on the disk, whatever happens to the process. Ignores failures.
  void writeAndReopen(std::string_view text);

  void writeBytes(std::string_view bytes);
  void writeLine(std::string_view text);  // ends with carriage return and line feed
  void flush();

 protected:
  void writeBuffer();
  void checkWrites();  // Result::writeFailed when one failed

  bool failed_ = false;

 private:
  std::string buffer_;
};

}  // namespace foundation

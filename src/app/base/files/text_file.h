#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "app/base/files/download.h"
#include "app/base/texts/text_encoding.h"

namespace platform {
class OutputFile;
}

namespace app {

// A text that is read line by line, or written. Positions count the bytes of a text that is read.
// What fails throws FileError.
class KlBATextFileBase {
 public:
  enum class Origin { begin, current, end };

  virtual ~KlBATextFileBase() = default;

  // The next line, without its line end; false when there is none left.
  bool readLine(Text& line);
  Text readRest();  // with line ends as they stand
  std::string_view readBytes(std::size_t count);

  virtual void writeText(TextView text) { writeBytes(encodeText(text, encoding_)); }
  virtual void writeBytes(std::string_view bytes) = 0;

  // Both answer the former position. A position outside the text is set to its end by the first,
  // and is a failure of the second.
  std::size_t setPosition(std::size_t position);
  std::size_t seek(std::ptrdiff_t offset, Origin origin);

  Encoding getEncoding() const { return encoding_; }

 protected:
  void startReading(std::string_view bytes, Encoding encoding);  // the bytes stay with the caller
  void startWriting(Encoding encoding);

 private:
  std::string_view bytes_;
  std::size_t position_ = 0;
  Encoding encoding_ = Encoding::unicode;
};

// A file on disk, or behind an http or https address.
class KlBAStdioTextFile : public KlBATextFileBase {
 public:
  enum class Mode { read, write };

  KlBAStdioTextFile();
  ~KlBAStdioTextFile() override;

  // A name may begin with "*A*" (ANSI), "*D*" or "*U*" (both UTF-16): it then says how to write.
  void open(TextView name, Mode mode, Encoding encoding = Encoding::detect);

  void writeText(TextView text) override;  // "\n" becomes "\r\n"
  void writeBytes(std::string_view bytes) override;

  // A written file appears only now; one that is never closed leaves no trace.
  void close();
  // The same for two files that belong together: both appear, or neither.
  static void close(KlBAStdioTextFile& first, KlBAStdioTextFile& second);

 private:
  void forget();

  std::filesystem::path path_;
  std::string contents_;
  std::optional<TemporaryFile> downloaded_;
  std::unique_ptr<platform::OutputFile> output_;
};

// A text in memory.
class KlBAMemoryTextFile : public KlBATextFileBase {
 public:
  // Reads a block that stays with the caller. Zeros that end it don't belong to the text.
  void open(std::string_view block, Encoding encoding = Encoding::detect);
  void open(TextView text);

  void writeBytes(std::string_view bytes) override { contents_ += bytes; }
  const std::string& contents() const { return contents_; }

 private:
  std::string contents_;
};

}  // namespace app

/*
 * Reads and writes texts through a byte view with a position and an encoding, which the base class
 * keeps. Opening for reading loads a whole file or borrows a block, settles the encoding and steps
 * over a byte order mark; later reads decode from the position on. On disk, writing goes to an
 * output that takes effect only with its commit, so open, write and close belong in this order.
 * The view points into the contents string or the caller's memory, and neither may change while it
 * is read.
 */
#include "app/base/files/text_file.h"

#include <algorithm>
#include <iterator>
#include <system_error>
#include <utility>

#include "app/base/files/file_access.h"
#include "app/base/files/file_tools.h"
#include "app/base/texts/path_text.h"
#include "platform/output_file.h"

namespace app {
namespace {

// Where the line feed of the next line stands; npos when the text ends first.
std::size_t findLineFeed(std::string_view bytes, Encoding encoding) {
  const std::string lineFeed = encodeText(u"\n", encoding);
  std::size_t found = bytes.find(lineFeed);
  // In UTF-16 the two bytes of a line feed can also meet across two letters. U+0A05 and U+0100 are
  // stored as 05 0A 00 01: the match at offset 1 is odd, so the search goes on.
  while (found != std::string_view::npos && found % lineFeed.size() != 0) {
    found = bytes.find(lineFeed, found + 1);
  }
  return found;
}

// A single zero goes only when it is the first in the block; otherwise zeros go in pairs, from an
// even size. So "ab" in UTF-16 with its terminator, 6 bytes, shrinks to 4 and keeps the zero that
// belongs to the "b".
std::string_view withoutTerminators(std::string_view block) {
  const std::size_t firstZero = block.find('\0');
  while (!block.empty() && block.back() == '\0') {
    const std::size_t size = block.size();
    if (firstZero == size - 1) {
      block.remove_suffix(1);
    } else if (size % 2 == 0 && block[size - 2] == '\0') {
      block.remove_suffix(2);
    } else {
      break;
    }
  }
  return block;
}

// Runs a step of writing a file.
template <class Step>
void orFileError(const std::filesystem::path& path, Step step) {
  try {
    step();
  } catch (const std::system_error& error) {
    throw FileError(path, error.code().value());
  }
}

}  // namespace

void KlBATextFileBase::startReading(std::string_view bytes, Encoding encoding) {
  bytes_ = bytes;
  encoding_ = encoding == Encoding::detect ? detectEncoding(bytes) : encoding;
  position_ = markLength(bytes, encoding_);
}

void KlBATextFileBase::startWriting(Encoding encoding) {
  bytes_ = {};
  position_ = 0;
  // There are no bytes yet to detect anything from, so an open choice becomes UTF-16.
  encoding_ = encoding == Encoding::detect ? Encoding::unicode : encoding;
}

bool KlBATextFileBase::readLine(Text& line) {
  if (position_ >= bytes_.size()) return false;
  const std::string_view rest = bytes_.substr(position_);
  const std::size_t unit = isUtf16(encoding_) ? sizeof(char16_t) : 1;
  // Without a line feed the line runs to the end. "a\r\nb" in single bytes gives "a" and position
  // 3, then "b" and position 4, then false. A line feed at the very end starts no further empty
  // line.
  const std::size_t end = std::min(findLineFeed(rest, encoding_), rest.size());
  position_ += std::min(end + unit, rest.size());
  line = decodeText(rest.substr(0, end), encoding_);
  if (line.ends_with(u'\r')) line.pop_back();
  return true;
}

Text KlBATextFileBase::readRest() { return decodeText(readBytes(bytes_.size()), encoding_); }

std::string_view KlBATextFileBase::readBytes(std::size_t count) {
  const std::string_view bytes = bytes_.substr(position_, count);
  position_ += bytes.size();
  return bytes;
}

std::size_t KlBATextFileBase::setPosition(std::size_t position) {
  // Clipping matters to readBytes: its substr would throw from a position behind the end.
  return std::exchange(position_, std::min(position, bytes_.size()));
}

std::size_t KlBATextFileBase::seek(std::ptrdiff_t offset, Origin origin) {
  const std::size_t base = origin == Origin::begin     ? 0
                           : origin == Origin::current ? position_
                                                       : bytes_.size();
  // Signed, so that a step before the start shows as a negative number and doesn't wrap. The end
  // itself is a valid position.
  const std::ptrdiff_t position = static_cast<std::ptrdiff_t>(base) + offset;
  if (position < 0 || position > std::ssize(bytes_)) throw FileError(FileError::Cause::badSeek, {});
  return setPosition(static_cast<std::size_t>(position));
}

// Defined here, where OutputFile is a complete type, as the unique_ptr needs for deleting it.
KlBAStdioTextFile::KlBAStdioTextFile() = default;
KlBAStdioTextFile::~KlBAStdioTextFile() = default;

void KlBAStdioTextFile::open(TextView name, Mode mode, Encoding encoding) {
  output_.reset();
  downloaded_.reset();
  // Any letter between the asterisks is cut off, but only A, D and U change the encoding, and only
  // for writing. They win over the argument.
  if (name.size() > 3 && name[0] == u'*' && name[2] == u'*') {
    if (mode == Mode::write && name[1] == u'A') encoding = Encoding::ansi;
    if (mode == Mode::write && (name[1] == u'D' || name[1] == u'U')) encoding = Encoding::unicode;
    name.remove_prefix(3);
  }
  Text address(name);
  const bool isUrl = KlBATool::isValidURL(address);
  path_ = toPath(address);
  if (mode == Mode::write) {
    startWriting(encoding);
    orFileError(path_, [&] { output_ = std::make_unique<platform::OutputFile>(path_); });
    if (isUtf16(getEncoding())) writeBytes(encodeText(u"\uFEFF", getEncoding()));
    return;
  }
  if (isUrl) {
    downloaded_ = download(address);
    path_ = downloaded_->path();
  }
  contents_ = readFile(path_);
  startReading(contents_, encoding);
}

void KlBAStdioTextFile::writeText(TextView text) {
  KlBATextFileBase::writeText(replaceAll(text, u"\n", u"\r\n"));
}

void KlBAStdioTextFile::writeBytes(std::string_view bytes) {
  if (output_) orFileError(path_, [&] { output_->write(bytes); });
}

void KlBAStdioTextFile::close() {
  // Taken out first, so that a failed commit leaves no output behind for a second close.
  const std::unique_ptr<platform::OutputFile> output = std::move(output_);
  if (output) orFileError(path_, [&] { output->commit(); });
  forget();
}

void KlBAStdioTextFile::close(KlBAStdioTextFile& first, KlBAStdioTextFile& second) {
  orFileError(first.path_, [&] {
    platform::OutputFile::commit({first.output_.get(), second.output_.get()});
  });
  first.forget();
  second.forget();
}

void KlBAStdioTextFile::forget() {
  output_.reset();
  // The view lets go of the contents before they are cleared.
  startReading({}, Encoding::unicode);
  contents_.clear();
  downloaded_.reset();
}

void KlBAMemoryTextFile::open(std::string_view block, Encoding encoding) {
  startReading(withoutTerminators(block), encoding);
}

void KlBAMemoryTextFile::open(TextView text) {
  startReading({reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)},
               Encoding::unicode);
}

}  // namespace app

/*
 * Reads a file into its text together with the way it is stored, and writes such a text back in
 * that way. Writing first settles on an encoding that gives the same text again, then opens the
 * file and passes the bytes on, leaving the close to the caller.
 */
#include "app/base/files/whole_file.h"

#include <algorithm>

#include "app/base/files/file_access.h"

namespace app {
namespace {

// UTF-16 gets its mark from the file.
std::string bytesOf(const WholeFile& contents) {
  const bool marksItself = contents.encoding == Encoding::utf8 && contents.hasByteOrderMark;
  return (marksItself ? encodeText(u"\uFEFF", Encoding::utf8) : std::string()) +
         encodeText(contents.text, contents.encoding);
}

// Tries the bytes by decoding them again. ANSI gives way to UTF-8 and that to UTF-16, where the
// loop ends without a test; a change also sets the mark.
void widenEncodingIfNeeded(WholeFile& contents) {
  while (!isUtf16(contents.encoding) && decodeText(bytesOf(contents)) != contents.text) {
    contents.encoding = contents.encoding == Encoding::utf8 ? Encoding::unicode : Encoding::utf8;
    contents.hasByteOrderMark = true;
  }
}

}  // namespace

WholeFile readWholeFile(TextView name) {
  KlBAStdioTextFile file;
  file.open(name, KlBAStdioTextFile::Mode::read);
  // Opening has moved the position behind a mark, so anything above 0 means that there was one.
  const bool hasMark = file.seek(0, KlBATextFileBase::Origin::current) > 0;
  const bool isUtf8 = file.getEncoding() == Encoding::utf8;
  std::string_view bytes = file.readBytes(std::string_view::npos);
  if (isUtf8) bytes = withoutCutLetter(bytes);
  WholeFile contents{decodeText(bytes, file.getEncoding()), file.getEncoding(), hasMark};
  if (const std::size_t stray = isUtf8 ? findStrayByte(bytes) : bytes.npos; stray != bytes.npos)
    contents.strayLine = 1 + static_cast<int>(std::ranges::count(bytes.substr(0, stray), '\n'));
  const auto isAscii = [](char16_t unit) { return unit < 0x80; };
  if (contents.encoding == Encoding::ansi && std::ranges::all_of(contents.text, isAscii))
    contents.encoding = Encoding::utf8;
  return contents;
}

WholeFile readWholeFileIfThere(TextView name) {
  try {
    return readWholeFile(name);
  } catch (const FileError& error) {
    // A file that is there but can't be read must not pass for a new one, so other failures go on
    // to the caller.
    if (error.cause() != FileError::Cause::notFound) throw;
    return {};
  }
}

void writeWholeFile(KlBAStdioTextFile& file, TextView name, WholeFile contents) {
  widenEncodingIfNeeded(contents);
  file.open(name, KlBAStdioTextFile::Mode::write, contents.encoding);
  contents.encoding = file.getEncoding();  // the name may ask for another
  file.writeBytes(bytesOf(contents));
}

}  // namespace app

/*
 * Checks how text files are decoded, positioned, written and replaced. Reading is tested on bytes
 * in memory, with the encoding detected from the contents or given by the caller. Writing goes
 * through a real file in a scratch folder, whose raw bytes are then compared. The last tests cover
 * a file that is never closed and the causes reported when opening fails.
 */
#include "app/base/files/text_file.h"

#include <gtest/gtest.h>

#include "app/base/files/file_access.h"
#include "app/base/texts/path_text.h"
#include "scratch_folder.h"

namespace app {
namespace {

using Lines = std::vector<Text>;

// Collects lines until readLine reports that there are no more.
Lines linesOf(KlBATextFileBase& file) {
  Lines lines;
  for (Text line; file.readLine(line);) lines.push_back(line);
  return lines;
}

std::string utf16(TextView text) { return encodeText(text, Encoding::unicode); }

TEST(TextFile, DetectsHowATextIsStored) {
  // Line ends in UTF-16 are sought by whole characters: U+0A0A and U+010A contain the byte 0A but
  // do not end a line. Text can count as UTF-8 in spite of single bytes that do not fit, and these
  // are read as ANSI, so E9 becomes é.
  const struct {
    const char* what;
    std::string bytes;
    Encoding encoding;
    // Lines contain neither their line end nor a byte order mark nor a closing zero. A line end at
    // the very end opens no further line, so "a\nb\n" gives two.
    Lines lines;
  } cases[] = {
      {"ANSI", "\xE4\r\n\x80", Encoding::ansi, {u"ä", u"€"}},
      {"UTF-16 without a mark", utf16(u"a\nb\n"), Encoding::unicode, {u"a", u"b"}},
      {"UTF-16 with a mark",
       utf16(u"\uFEFFж\r\n\u0A0A\u010A"),
       Encoding::unicode,
       {u"ж", u"\u0A0A\u010A"}},
      {"UTF-8 with a mark", "\xEF\xBB\xBF[\xC3\xA4]", Encoding::utf8, {u"[ä]"}},
      {"UTF-8 without a mark", "M\xC3\xBCller", Encoding::utf8, {u"Müller"}},
      {"ANSI that starts like UTF-8", "\xC3\xBC\xFC\xE9.", Encoding::ansi, {u"Ã¼üé."}},
      {"UTF-8 with stray bytes",
       "\xC3\xBC\xE6\xBC\xA2\xE9\n\xFC",
       Encoding::utf8,
       {u"ü漢é", u"ü"}},
      {"UTF-8 that is cut within a letter", "\xC3\xBC\n\xE6\xBC", Encoding::utf8, {u"ü", u"æ¼"}},
      {"empty lines", "\n\r\n\n", Encoding::ansi, {u"", u"", u""}},
      {"nothing", "", Encoding::ansi, {}},
      {"ANSI with its terminator", std::string("ab\0", 3), Encoding::ansi, {u"ab"}},
      {"UTF-16 with its terminator", utf16(TextView(u"ab\0", 3)), Encoding::unicode, {u"ab"}},
  };
  for (const auto& c : cases) {
    KlBAMemoryTextFile file;
    file.open(c.bytes);
    EXPECT_EQ(file.getEncoding(), c.encoding) << c.what;
    EXPECT_EQ(linesOf(file), c.lines) << c.what;
  }
  KlBAMemoryTextFile oem;
  // The OEM encoding is named by the caller here. In it the byte 84 is ä, which ANSI stores as E4.
  oem.open(std::string_view("\x84"), Encoding::oem);
  EXPECT_EQ(linesOf(oem), Lines{u"ä"});
}

TEST(TextFile, KeepsPositionsInsideTheText) {
  KlBAMemoryTextFile file;
  file.open(std::string_view("abcdef"));
  // The result is the position that is left, 0, and not the new one, 4. Of the nine bytes asked
  // for, only the last two exist.
  EXPECT_EQ(file.seek(-2, KlBATextFileBase::Origin::end), 0u);
  EXPECT_EQ(file.readBytes(9), "ef");
  // A position behind the end is no error here and leaves nothing to read, whereas seek throws.
  // With six bytes, -7 from the end would be -1 and +1 would be 7.
  EXPECT_EQ(file.setPosition(99), 6u);
  EXPECT_EQ(file.readBytes(1), "");
  for (const std::ptrdiff_t outside : {-7, 1}) {
    EXPECT_THROW(file.seek(outside, KlBATextFileBase::Origin::end), FileError);
  }
}

TEST(TextFile, WritesInTheEncodingAskedFor) {
  ScratchFolder folder;
  // The path ends in a backslash on purpose: it has to work as a separator.
  const Text path = fromPath(folder.path()) + u"\\";
  const struct {
    // A prefix of *A* or *U* before the path outweighs the encoding that is passed.
    TextView prefix;
    Encoding encoding;
    std::string bytes;
  } cases[] = {
      {u"", Encoding::ansi, "\xE4?\r\nx"},
      {u"", Encoding::oem, "\x84?\r\nx"},
      {u"*A*", Encoding::unicode, "\xE4?\r\nx"},
      {u"*U*", Encoding::ansi, utf16(u"\uFEFFäж\r\nx")},
      {u"", Encoding::detect, utf16(u"\uFEFFäж\r\nx")},
  };
  for (const auto& c : cases) {
    KlBAStdioTextFile file;
    file.open(Text(c.prefix) + path + u"file", KlBAStdioTextFile::Mode::write, c.encoding);
    // Each \n is written as \r\n. The letter ж exists in neither ANSI nor OEM and becomes a
    // question mark.
    file.writeText(u"äж\nx");
    file.close();
    EXPECT_EQ(folder.read("file"), c.bytes);
    // The ANSI and OEM results have five bytes and have lost the ж, so they cannot give the text
    // back. The UTF-16 results have twelve: a mark and five characters of two bytes each.
    if (c.bytes.size() < 9) continue;
    file.open(Text(c.prefix) + path + u"file", KlBAStdioTextFile::Mode::read);
    EXPECT_EQ(linesOf(file), (Lines{u"äж", u"x"}));
  }
  // Neither the prefix nor the backslash has become part of a file name, and no other file is
  // left.
  EXPECT_EQ(folder.names(), std::vector<std::string>{"file"});
}

TEST(TextFile, ReplacesAFileOnlyWhenItIsClosed) {
  ScratchFolder folder;
  folder.write("file", "old");
  {
    KlBAStdioTextFile file;
    file.open(fromPath(folder / "file"), KlBAStdioTextFile::Mode::write, Encoding::ansi);
    file.writeText(u"new");
  }
  // The object ended without close, so the new text was given up.
  EXPECT_EQ(folder.read("file"), "old");
}

TEST(TextFile, NamesTheCauseOfAFailure) {
  ScratchFolder folder;
  const auto causeOf = [&](const char* name, KlBAStdioTextFile::Mode mode) {
    try {
      KlBAStdioTextFile().open(fromPath(folder / name), mode);
    } catch (const FileError& error) {
      EXPECT_NE(std::string(error.what()).find(folder.path().string()), std::string::npos);
      return error.cause();
    }
    return FileError::Cause::none;
  };
  using Mode = KlBAStdioTextFile::Mode;
  EXPECT_EQ(causeOf("none", Mode::read), FileError::Cause::notFound);
  EXPECT_EQ(causeOf("none/below", Mode::write), FileError::Cause::notFound);
  // An empty name leaves the folder itself, which cannot be opened as a file.
  EXPECT_EQ(causeOf("", Mode::read), FileError::Cause::accessDenied);
  EXPECT_EQ(causeOf("", Mode::write), FileError::Cause::accessDenied);
}

}  // namespace
}  // namespace app

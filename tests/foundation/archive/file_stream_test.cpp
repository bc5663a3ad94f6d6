/*
 * Drives plain, buffered and gzip streams through real files in a scratch folder and checks both
 * the bytes and the error codes. Where classes share a base, a loop runs the same checks through
 * base pointers. Output waits in a buffer, so the writing tests read the file between calls to see
 * how much has reached it by then.
 */
#include "foundation/archive/file_stream.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <memory>

#include "file_size_limit.h"
#include "foundation/archive/gzip_stream.h"
#include "foundation/error_code.h"
#include "scratch_folder.h"

namespace foundation {
namespace {

KlString nameOf(const std::filesystem::path& path) { return KlString(path.c_str()); }

std::string unzipped(const std::filesystem::path& path) {
  const gzFile file = ::gzopen(path.c_str(), "rb");
  // The buffer caps what can be compared: CompressAsGzip produces 75,374 bytes, and a text above
  // 100,000 would come back cut.
  std::string bytes(100'000, '\0');
  bytes.resize(static_cast<std::size_t>(::gzread(file, bytes.data(), 100'000)));
  EXPECT_EQ(::gzclose_r(file), Z_OK);
  return bytes;
}

TEST(FileStreams, ReadAgainWhatTheyRead) {
  const ScratchFolder folder;
  for (const std::size_t size : {0, 1, 1024, 1025, 5000}) {
    // Byte n is n % 251, so a block taken from 1024 bytes too far on is noticed: byte 1024 is 20,
    // not 0.
    std::string bytes;
    while (bytes.size() < size) bytes += static_cast<char>(bytes.size() % 251);
    folder.write("file", bytes);
    KlIFStream plain;
    KlBufIFStream whole;
    for (KlIFStream* stream : {&plain, static_cast<KlIFStream*>(&whole)}) {
      stream->open(nameOf(folder / "file"));
      for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(stream->readBytes(size + 1), bytes);
        EXPECT_EQ(stream->getChar(), -1);
        stream->rewind();
      }
      // A seek to before the start lands on the first byte, which is 0 in a filled file; an empty
      // file answers -1 for its end.
      stream->seek(-1);
      EXPECT_EQ(stream->getChar(), size ? 0 : -1) << size;
    }
  }
}

TEST(FileStreams, ReadTokensAndLines) {
  const ScratchFolder folder;
  folder.write("file", "12,,x\r\nab\r\n\ncd");
  KlIFStream stream;
  stream.open(nameOf(folder / "file"));
  EXPECT_EQ(stream.readUntil(','), "12");
  // The first call consumed its comma, so the second one stops at once and yields an empty token.
  EXPECT_EQ(stream.readUntil(','), "");
  for (const char* line : {"x", "ab", "", "cd"}) EXPECT_EQ(stream.readLine(), line);
  // A blank line is an empty string, so the end needs an answer of its own.
  EXPECT_EQ(stream.readLine(), std::nullopt);
}

TEST(FileStreams, LoadOnlyTheBeginningOfAFileWithAnotherSign) {
  const ScratchFolder folder;
  folder.write("file", "IX" + std::string(10'000, ' '));
  KlBufIFStream right("IX"), wrong("ID");
  right.open(nameOf(folder / "file"));
  wrong.open(nameOf(folder / "file"));
  EXPECT_EQ(right.readRest().size(), 10'002u);
  EXPECT_EQ(wrong.readUntil(' '), "IX");
  EXPECT_LT(wrong.readRest().size(), 10'000u);
}

TEST(FileStreams, TellWhyAFileDoesNotOpen) {
  const ScratchFolder folder;
  folder.write("file", "");
  const struct {
    const char* name;
    int reading;
    int writing;
  } cases[] = {
      {"absent", 450, 0}, {"absent/file", 262, 262}, {"file/x", 262, 262}, {".", 452, 452}};
  for (const auto& c : cases) {
    const KlString name = nameOf(folder / c.name);
    // Reading is tried first, because opening for output may create the absent file, and reading
    // it would then no longer fail with 450.
    EXPECT_EQ(errorOf([&] { KlIFStream().open(name); }), c.reading) << c.name;
    EXPECT_EQ(errorOf([&] { KlBufIFStream().open(name); }), c.reading) << c.name;
    EXPECT_EQ(errorOf([&] { KlCompressedIFStream().open(name); }), c.reading) << c.name;
    EXPECT_EQ(errorOf([&] { KlOFStream().open(name); }), c.writing) << c.name;
    EXPECT_EQ(errorOf([&] { KlCompressedOFStream().open(name); }), c.writing) << c.name;
  }
}

TEST(FileStreams, WriteInPlace) {
  const ScratchFolder folder;
  const KlString name = nameOf(folder / "file");
  KlOFStream stream;
  stream.open(name);
  stream.writeLine("x");
  stream.close();
  stream.close();
  stream.openAppend(name);
  // Its text is in the file without close or flush: 3 bytes of line and 5 of trace make the 8
  // counted below.
  stream.writeAndReopen("trace");
  EXPECT_EQ(folder.read("file"), "x\r\ntrace");
  stream.writeBytes(std::string(1025, 'y'));
  // Of the 1025 bytes, 1024 have gone out with a full buffer; the last one waits for the flush.
  EXPECT_EQ(folder.read("file").size(), 8u + 1024);
  stream.flush();
  EXPECT_EQ(folder.read("file").size(), 8u + 1025);
}

TEST(FileStreams, ReportTheFirstFailedWrite) {
  const ScratchFolder folder;
  KlOFStream plain;
  KlCompressedOFStream compressed;
  for (KlOFStream* stream : {&plain, static_cast<KlOFStream*>(&compressed)}) {
    stream->open(nameOf(folder / "file"));
    {
      const FileSizeLimit fullDisk(8);
      // This only fills the buffer, so the failure surfaces in close.
      stream->writeBytes("more than eight bytes");
      EXPECT_EQ(errorOf([&] { stream->close(); }), 463);
    }
    // The failure is told once. The limit ended with the block above, and a second close has
    // nothing left to write.
    EXPECT_EQ(errorOf([&] { stream->close(); }), 0);
  }
  plain.open(nameOf(folder / "file"));
  const FileSizeLimit fullDisk(4);
  // A trace that cannot be written raises no error and leaves the stream usable.
  plain.writeAndReopen("a trace that does not fit");
  EXPECT_TRUE(plain.isValid());
}

TEST(FileStreams, DropWhatWaitsWhenNobodyClosesThem) {
  const ScratchFolder folder;
  {
    // The inner block destroys both streams before the files are read; their destructors discard
    // the buffers, and not even a gzip header is written.
    KlOFStream plain;
    plain.open(nameOf(folder / "plain"));
    plain.writeBytes("lost");
    KlCompressedOFStream compressed;
    compressed.open(nameOf(folder / "compressed"));
    compressed.writeBytes("lost");
  }
  EXPECT_EQ(folder.read("plain"), "");
  EXPECT_EQ(folder.read("compressed"), "");
}

TEST(FileStreams, CompressAsGzip) {
  const ScratchFolder folder;
  const KlString name = nameOf(folder / "file");
  std::string bytes;
  for (int i = 0; i < 10'000; ++i) bytes += std::to_string(i * i);
  KlCompressedOFStream output;
  output.open(name);
  output.writeBytes(bytes);
  output.close();
  EXPECT_EQ(unzipped(folder / "file"), bytes);

  KlCompressedIFStream input;
  input.open(name);
  EXPECT_EQ(input.readRest(), bytes);

  std::string file = folder.read("file");
  // Nine bytes less removes the 8-byte gzip trailer and the last byte of the compressed data.
  folder.write("file", file.substr(0, file.size() - 9));
  input.open(name);
  EXPECT_EQ(errorOf([&] { input.readRest(); }), 464);
  // The flipped bit goes into the uncut copy, so this error comes from damage and not from a
  // missing end.
  file[file.size() / 2] ^= 1;
  folder.write("file", file);
  input.open(name);
  EXPECT_EQ(errorOf([&] {
              while (input.getChar() >= 0) continue;
            }),
            464);
}

}  // namespace
}  // namespace foundation

/*
 * Sends pictures through the encoders and decoders of five formats and compares what comes back
 * with what went in. Pictures are encoded into memory or saved in a scratch folder, and files of
 * other programs are made by ImageMagick or put together byte by byte with the small builders for
 * BMP, icons and TIFF. The later tests feed the decoder cut, damaged and oversized files, for
 * which ImageError is the one exception it may throw. Lossy formats are given a tolerance, the
 * others must match exactly.
 */
#include "platform/graphics/formats/image_codec.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <string>
#include <system_error>

#include "command_output.h"
#include "file_size_limit.h"
#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/pixel_dump.h"
#include "scratch_folder.h"

namespace platform {
namespace {

using Bytes = std::vector<std::byte>;

constexpr ImageKind allKinds[] = {ImageKind::png, ImageKind::jpeg, ImageKind::gif, ImageKind::tiff,
                                  ImageKind::bmp};

// Bars on white, and a part with many colours.
Bitmap chart(int width, int height, Bitmap::Format format = Bitmap::Format::rgb) {
  // The left eighth repeats after 16 columns and 8 rows, so it has at most 128 colours. With the
  // bars and white that makes 130, which fits the 256 of a GIF and lets that format be compared
  // exactly.
  Bitmap bitmap(width, height, format);
  bitmap.clear(0xFFFFFFFF);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      if (y % 8 < 5 && x > width / 4) bitmap.setPixel(x, y, 0xFF3366CC);
      if (x < width / 8) bitmap.setPixel(x, y, argb(255, x * 16 % 256, y % 8 * 32, 128));
    }
  }
  return bitmap;
}

Bytes encode(const Bitmap& bitmap, ImageKind kind) {
  ByteWriter file;
  // The encoder hands out its bytes in pieces, which are joined here in the order in which they
  // come.
  encodeImage(bitmap, kind, [&file](std::span<const std::byte> bytes) { file.append(bytes); });
  return file.take();
}

// Walks over the size of the first picture, so callers compare the sizes beforehand where these
// may differ. Alpha counts like a colour.
int largestDifference(const Bitmap& a, const Bitmap& b) {
  int largest = 0;
  for (int y = 0; y < a.height(); ++y) {
    for (int x = 0; x < a.width(); ++x) {
      const Argb p = a.pixel(x, y);
      const Argb q = b.pixel(x, y);
      largest = std::max({largest, std::abs(alphaOf(p) - alphaOf(q)), std::abs(redOf(p) - redOf(q)),
                          std::abs(greenOf(p) - greenOf(q)), std::abs(blueOf(p) - blueOf(q))});
    }
  }
  return largest;
}

TEST(ImageCodec, ReadsWhatItSaved) {
  const ScratchFolder folder;
  Bitmap opaque = chart(150, 70);
  // The two resolutions differ, so that a codec that swaps them is noticed.
  opaque.setDpi(150, 75);
  for (const ImageKind kind : allKinds) {
    SCOPED_TRACE(static_cast<int>(kind));
    saveImage(opaque, kind, folder / "picture");
    const Bitmap read = loadImage(folder / "picture");
    ASSERT_EQ(read.size(), opaque.size());
    EXPECT_EQ(read.format(), Bitmap::Format::rgb);
    EXPECT_LE(largestDifference(read, opaque), kind == ImageKind::jpeg ? 60 : 0);
    if (kind != ImageKind::gif) {  // which has no place for it
      // PNG, for one, stores whole pixels per metre: 150 dpi are 5905.5 of them, and rounding to
      // 5906 gives 150.01 dpi.
      EXPECT_NEAR(read.dpiX(), 150, 0.03);
      EXPECT_NEAR(read.dpiY(), 75, 0.03);
    }
  }
}

TEST(ImageCodec, KeepsAlphaOrPutsThePictureOnWhite) {
  Bitmap bitmap(3, 1);
  bitmap.setPixel(1, 0, 0x80FF0000);
  bitmap.setPixel(2, 0, 0xFF0000FF);
  for (const ImageKind kind : allKinds) {
    SCOPED_TRACE(static_cast<int>(kind));
    // JPEG is decoded as well, but its colours are not compared, as it is lossy.
    const Bitmap read = decodeImage(encode(bitmap, kind));
    if (kind == ImageKind::png || kind == ImageKind::tiff) {
      EXPECT_EQ(read.pixel(0, 0), 0u);
      EXPECT_EQ(read.pixel(1, 0), 0x80FF0000);
      EXPECT_EQ(read.pixel(2, 0), 0xFF0000FF);
    } else if (kind != ImageKind::jpeg) {
      EXPECT_EQ(read.pixel(0, 0), 0xFFFFFFFF);
      // Half-transparent red on white: green and blue become 255 * (255 - 128) / 255 = 127 = 0x7F,
      // and red stays at 255.
      EXPECT_EQ(read.pixel(1, 0), 0xFFFF7F7F);
      EXPECT_EQ(read.pixel(2, 0), 0xFF0000FF);
    }
  }
}

TEST(ImageCodec, TellsWhichJpegsCanBeEmbedded) {
  const ScratchFolder folder;
  const std::string file = (folder / "picture.jpg").string();
  // Grey and RGB files count as plain, CMYK does not. The PNG below shows that other formats are
  // turned down rather than reported as errors.
  for (const auto& [colors, isPlain] : {std::pair("sRGB", true), {"Gray", true}, {"CMYK", false}}) {
    outputOf("convert -size 9x5 xc:white -colorspace " + std::string(colors) + " " + file);
    EXPECT_EQ(isPlainJpeg(readImageFile(file)), isPlain) << colors;
  }
  EXPECT_FALSE(isPlainJpeg(encode(chart(9, 5), ImageKind::png)));
}

TEST(ImageCodec, ShrinksWhatHasMorePixelsThanAreNeeded) {
  constexpr int side = 3;  // of the squares, the last of which are cut
  // 151 x 69 pixels, so the last column of squares is one pixel wide, and its mean must be taken
  // over the pixels that exist.
  Bitmap large(50 * side + 1, 23 * side, Bitmap::Format::rgb);
  Bitmap means(51, 23, Bitmap::Format::rgb);
  for (int y = 0; y < large.height(); ++y) {
    for (int x = 0; x < large.width(); ++x) {
      // Within a square blue takes the values 0, 90 and 180 equally often, so its mean is 90. That
      // holds in the narrow last column too, as its three rows differ.
      large.setPixel(x, y, argb(255, x, y, (x + y) % side * 90));
      // The mean of three neighbouring columns is the middle one: 3, 4 and 5 give 4. For the last
      // column the formula gives 151, which is cut to 150, the one column there.
      const int middle = std::min(x / side * side + 1, 150);
      means.setPixel(x / side, y / side, argb(255, middle, y / side * side + 1, 90));
    }
  }
  for (const ImageKind kind : allKinds) {
    SCOPED_TRACE(static_cast<int>(kind));
    // The second argument is the number of pixels needed, here 51 * 23 = 1173. The file has 10419,
    // nearly nine times as many, so the decoder can shrink it by three each way.
    const Bitmap read = decodeImage(encode(large, kind), means.width() * means.height());
    // The shrunken picture still knows the size that it had in the file.
    EXPECT_EQ(read.fileSize(), large.size());
    ASSERT_EQ(read.size(), means.size());
    const bool isExact = kind != ImageKind::jpeg && kind != ImageKind::gif;
    EXPECT_LE(largestDifference(read, means), isExact ? 0 : 24);
  }
}

TEST(ImageCodec, GifKeepsLargeAreasWhenThereAreTooManyColors) {
  Bitmap bitmap = chart(200, 200);
  for (int y = 0; y < 64; ++y) {
    // These are 64 * 64 = 4096 different colours, far more than the 256 that a GIF can hold, so
    // near ones have to share an entry.
    for (int x = 0; x < 64; ++x) bitmap.setPixel(x, y, argb(255, x * 4, y * 4, (x + y) * 2));
  }
  const Bitmap read = decodeImage(encode(bitmap, ImageKind::gif));
  // Row 199 is 7 in its group of eight and thus white, while row 0 belongs to a bar. Both colours
  // cover large areas and must survive unchanged.
  EXPECT_EQ(read.pixel(199, 199), 0xFFFFFFFF);
  EXPECT_EQ(read.pixel(199, 0), 0xFF3366CC);
  EXPECT_LE(largestDifference(read, bitmap), 24);
}

TEST(ImageCodec, ReportsAFullDiskAndLeavesNoPartOfTheFile) {
  const ScratchFolder folder;
  const Bitmap bitmap = chart(300, 200);
  for (const ImageKind kind : allKinds) {
    SCOPED_TRACE(static_cast<int>(kind));
    // Writes to this device fail as if the disk were full, though opening it succeeds.
    EXPECT_THROW(saveImage(bitmap, kind, "/dev/full"), std::system_error);
    // Each picture takes more than 100 bytes, so writing breaks off in the middle of the file.
    const FileSizeLimit limit(100);
    EXPECT_THROW(saveImage(bitmap, kind, folder / "picture"), std::system_error);
    // Neither the picture nor a temporary file may be left behind.
    EXPECT_TRUE(folder.names().empty());
  }
}

struct BmpHeader {
  std::int32_t width;
  // A negative height means that the rows run from the top down; otherwise the bottom row comes
  // first.
  std::int32_t height;
  std::uint16_t bits;
  // As the cases below use it: 0 is unpacked, 1 are runs of 8-bit pixels, 2 are runs of 4-bit
  // pixels, and 3 are colours by masks.
  std::uint32_t packing = 0;
  std::vector<std::uint32_t> masksAndColors = {};
  // With 56 the four masks count as a part of the header, as 40 + 4 * 4 = 56; with 40 masks and
  // colours follow it.
  std::uint32_t headerSize = 40;
};

Bytes bmp(const BmpHeader& header, std::initializer_list<int> pixels) {
  ByteWriter file;
  const std::size_t behindHeader = 4 * header.masksAndColors.size();
  file.put({'B', 'M'});
  // The size of the file stays 0. The pixels start behind 14 bytes of file header, the 40 bytes
  // that are written here, and the masks or colours, whatever headerSize claims.
  file.put<std::uint32_t>({0, 0, static_cast<std::uint32_t>(14 + 40 + behindHeader)});
  file.put(header.headerSize);
  file.put({header.width, header.height});
  file.put<std::uint16_t>({1, header.bits});
  // The zero for the number of colours stands for a full table, so callers must pass 2, 16 or 256
  // of them for 1, 4 or 8 bits.
  file.put<std::uint32_t>({header.packing, 0, 0, 0, 0, 0});
  file.append(std::as_bytes(std::span(header.masksAndColors)));
  for (const int byte : pixels) file.put(static_cast<std::uint8_t>(byte));
  return file.take();
}

TEST(ImageCodec, ReadsAllKindsOfBmp) {
  std::vector<std::uint32_t> colors(16);
  colors[1] = 0xFF0000;
  colors[2] = 0x00FF00;
  colors[3] = 0xFFFFFF;
  std::vector<std::uint32_t> manyColors = colors;
  manyColors.resize(256);
  // Rows are padded to four bytes. In the case of one bit, 0xAA 0x80 is 1010101010, the lower row,
  // and 0x0F 0x40 is 0000111101, the upper one. In the first case of 8-bit runs, 3 1 2 2 gives
  // rrrgg, 0 0 ends the row, 0 2 1 0 jumps one pixel to the right, 0 3 brings three single pixels
  // and a byte of padding, and 1 3 adds the last w.
  const struct {
    const char* what;
    Bytes file;
    const char* picture;
  } cases[] = {
      {"one bit", bmp({10, 2, 1, 0, {0, 0xFFFFFF}}, {0xAA, 0x80, 0, 0, 0x0F, 0x40, 0, 0}),
       "####wwww#w\nw#w#w#w#w#\n"},
      {"four bits", bmp({3, 1, 4, 0, colors}, {0x12, 0x30, 0, 0}), "rgw\n"},
      {"24 bits from the top", bmp({1, -2, 24}, {0, 0, 255, 0, 255, 0, 0, 0}), "r\nb\n"},
      {"15 bits", bmp({2, 1, 16}, {0x00, 0x7C, 0xE0, 0x03}), "rg\n"},
      {"16 bits by masks", bmp({2, 1, 16, 3, {0xF800, 0x07E0, 0x001F}}, {0x00, 0xF8, 0xE0, 0x07}),
       "rg\n"},
      {"32 bits, whose last byte is no alpha", bmp({2, 1, 32}, {0, 0, 255, 0, 0, 255, 0, 7}),
       "rg\n"},
      {"32 bits with alpha",
       bmp({2, 1, 32, 3, {0xFF0000, 0xFF00, 0xFF, 0xFF000000}, 56}, {0, 0, 0, 0, 0, 0, 255, 255}),
       ".r\n"},
      {"runs of eight bits, a jump and single pixels",
       bmp({5, 2, 8, 1, manyColors}, {3, 1, 2, 2, 0, 0, 0, 2, 1, 0, 0, 3, 1, 2, 3, 0, 1, 3, 0, 1}),
       "#rgww\nrrrgg\n"},
      {"runs of four bits", bmp({5, 1, 4, 2, colors}, {3, 0x12, 0, 2, 0, 0, 2, 0x33, 0, 1}),
       "rgrww\n"},
      {"runs that fill up their rows",
       bmp({5, 2, 8, 1, manyColors}, {5, 1, 3, 0, 0, 0, 8, 2, 0, 0, 0, 1}), "ggggg\nrrrrr\n"},
  };
  for (const auto& c : cases) EXPECT_EQ(dump(decodeImage(c.file)), c.picture) << c.what;
}

Bytes icon(std::initializer_list<std::pair<int, Bytes>> pictures) {
  ByteWriter file;
  file.put<std::uint16_t>({0, 1, static_cast<std::uint16_t>(pictures.size())});
  // The pictures follow a header of 6 bytes and 16 bytes for each entry, so the first of two
  // starts at 38.
  std::uint32_t offset = 6 + 16 * static_cast<std::uint32_t>(pictures.size());
  for (const auto& [size, bytes] : pictures) {
    // The size in the entry is whatever the caller claims and need not match the picture itself.
    file.put({static_cast<std::uint8_t>(size), static_cast<std::uint8_t>(size)});
    file.put<std::uint16_t>({0, 1, 32});
    file.put({static_cast<std::uint32_t>(bytes.size()), offset});
    offset += static_cast<std::uint32_t>(bytes.size());
  }
  for (const auto& [size, bytes] : pictures) file.append(bytes);
  return file.take();
}

// Pictures in icons lack the 14 bytes in front of the BMP header, so those are cut off. The file
// must have at least that many.
Bytes withoutFileHeader(const Bytes& bmp) { return {bmp.begin() + 14, bmp.end()}; }

TEST(ImageCodec, ReadsTheUsualSizeOfAnIcon) {
  // The height in an icon counts colours and mask together: 4 stands for two rows of each. The
  // mask bits 0x40 and 0x80 hide the right pixel below and the left one above.
  const Bytes masked = withoutFileHeader(
      bmp({2, 4, 24}, {0,    0, 255, 0, 255,  0, 0, 0, 255, 0, 0, 255, 255, 255, 0, 0,  //
                       0x40, 0, 0,   0, 0x80, 0, 0, 0}));
  const Bytes withAlpha = withoutFileHeader(bmp({2, 2, 32}, {0, 0, 0, 0, 0, 0, 255, 255, 0}));
  // All alpha bytes are 0 here, so the mask has to decide; otherwise the whole picture would
  // vanish.
  const Bytes noAlpha =
      withoutFileHeader(bmp({2, 2, 32}, {0, 255, 0, 0, 0, 0, 255, 0, 0x40, 0, 0, 0}));
  const Bytes png = encode(chart(32, 32), ImageKind::png);
  EXPECT_EQ(dump(decodeImage(icon({{2, masked}}))), ".w\nr.\n");
  EXPECT_EQ(dump(decodeImage(icon({{2, withAlpha}}))), ".r\n");
  EXPECT_EQ(dump(decodeImage(icon({{2, noAlpha}}))), "g.\n");
  // The masked pictures are really 2 pixels wide, so a width of 32 proves that the middle entry
  // was taken.
  EXPECT_EQ(decodeImage(icon({{16, masked}, {32, png}, {48, masked}})).width(), 32);
}

// One strip of 8 x 8 pixels in 8 bits of grey, which starts at byte 98.
struct TiffTags {
  std::uint32_t width = 8;
  std::uint32_t height = 8;
  std::uint32_t packing = 1;
  // 8 bytes of header, 2 for the number of tags, 7 * 12 for the tags and 4 for the end of the list
  // make 98. Another tag would move it by 12.
  std::uint32_t stripStart = 98;
  std::uint32_t stripSize = 64;
};

Bytes tiff(const TiffTags& tags, int pixel) {
  // TIFF wants its tags in ascending order, so a new one has to go in its place by number.
  const std::pair<int, std::uint32_t> all[] = {
      {256, tags.width},      {257, tags.height},   {258, 8}, {259, tags.packing}, {262, 1},
      {273, tags.stripStart}, {279, tags.stripSize}};
  ByteWriter file;
  file.put({'I', 'I', '*', '\0'});
  file.put(std::uint32_t{8});
  file.put(static_cast<std::uint16_t>(std::size(all)));
  for (const auto& [tag, value] : all) {
    // A tag takes 12 bytes: its number, the type 4 for 32 bits, a count of 1 and the value.
    file.put<std::uint16_t>({static_cast<std::uint16_t>(tag), 4});
    file.put<std::uint32_t>({1, value});
  }
  file.put(std::uint32_t{0});
  for (int i = 0; i < 64; ++i) file.put(static_cast<std::uint8_t>(pixel));
  return file.take();
}

Bytes text(std::string_view bytes) {
  // Goes by the length of the view, so zero bytes within a literal are kept if it is written with
  // the suffix sv.
  const auto span = std::as_bytes(std::span(bytes));
  return {span.begin(), span.end()};
}

TEST(ImageCodec, ReadsTiffOfOtherPrograms) {
  EXPECT_EQ(decodeImage(tiff({}, 255)).pixel(7, 7), 0xFFFFFFFF);
  // As a packed run, 0xF9 is -7 and repeats the next byte 1 + 7 = 8 times. Each pair of bytes thus
  // fills one row with 0xF9.
  EXPECT_EQ(decodeImage(tiff({.packing = 32773}, 0xF9)).pixel(7, 7), 0xFFF9F9F9);
}

TEST(ImageCodec, ReadsTilesOfGreyWithAlpha) {
  const ScratchFolder folder;
  const std::string tiff = folder / "a.tif", png = folder / "a.png";
  // The rotated picture is 20 x 37, which 16 x 16 tiles do not divide evenly, so tiles at the
  // right and bottom are partly used. Empty output means that the command had nothing to complain
  // about.
  ASSERT_EQ(
      outputOf("convert -size 37x20 gradient:#FFFC-#000C -rotate 90 -colorspace gray -depth 8 " +
               png + " && convert " + png + " -define tiff:tile-geometry=16x16 " + tiff),
      "");
  EXPECT_LE(largestDifference(loadImage(tiff), loadImage(png)), 1);
}

TEST(ImageCodec, ReadsPngOfEveryDepthAlike) {
  const ScratchFolder folder;
  // 5 columns of 8 colours each and two more are at most 42, so the variant with a palette is
  // exact as well.
  const Bitmap original = chart(40, 20);
  saveImage(original, ImageKind::bmp, folder / "a.bmp");
  for (const std::string how :
       {"PNG48:", "-interlace PNG PNG48:", "-interlace PNG PNG64:", "PNG8:"}) {
    // The second choice drops the chunks that a decoder can do without.
    for (const std::string chunks : {" ", " -define png:exclude-chunks=all "}) {
      const std::string png = folder / "a.png";
      ASSERT_EQ(outputOf("convert " + (folder / "a.bmp").string() + chunks + how + png), "");
      EXPECT_EQ(largestDifference(loadImage(png), original), 0) << chunks << how;
    }
  }
}

TEST(ImageCodec, RefusesHostilePicturesQuicklyAndWithLittleMemory) {
  using namespace std::string_view_literals;
  // This is the peak so far and never falls, so a difference tells how far a case has raised it,
  // on Linux in units of 1024 bytes.
  const auto memory = [] {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
  };
  const Bytes png = encode(chart(8, 8), ImageKind::png);
  Bytes hugePng = png;
  // Both are the third of four bytes, highest first, of width and height: 8 becomes 0xEA08 =
  // 59912.
  for (const std::size_t at : {18, 22}) hugePng[at] = std::byte{0xEA};  // 59904 x 59904 or more
  // The signature takes 8 bytes and the header chunk 25. A text chunk follows that claims
  // 0x7F000000 bytes and has one.
  Bytes pngWithHugeText(png.begin(), png.begin() + 33);                 // behind the header
  for (const char byte : "\x7F\0\0\0tEXta"sv) pngWithHugeText.push_back(std::byte(byte));
  // The sizes are chosen where arithmetic or allocation would go wrong: INT32_MIN, for instance,
  // has no positive counterpart in 32 bits. In the packed TIFF 0x81 asks for 128 copies, where the
  // picture has 64 pixels.
  const struct {
    const char* what;
    Bytes file;
  } cases[] = {
      {"BMP of 0x7FFFFFFF pixels", bmp({0x7FFFFFFF, 1, 24}, {0, 0, 0, 0})},
      {"BMP of 0x7FFFFFFF rows", bmp({1, INT32_MIN, 24}, {0, 0, 0, 0})},
      {"packed BMP of 15000 x 15000", bmp({15000, 15000, 8, 1}, {0, 1})},
      {"BMP with a run that is too long",
       bmp({2, 1, 4, 2, std::vector<std::uint32_t>(16)}, {9, 0, 0, 1})},
      {"BMP with runs of 24 bits", bmp({1, 1, 24, 1}, {1, 0, 0, 1})},
      {"PNG that claims to be huge", hugePng},
      {"PNG with a text that claims to be huge", pngWithHugeText},
      {"TIFF with a strip beyond the end", tiff({.stripStart = 5000}, 0)},
      {"TIFF with packed runs that are too long", tiff({.packing = 32773}, 0x81)},
      {"TIFF of 60000 x 60000", tiff({.width = 60000, .height = 60000, .packing = 4}, 0)},
      {"TIFF of 15000 x 15000", tiff({.width = 15000, .height = 15000, .packing = 5}, 0)},
      {"GIF without frames", text("GIF89a\4\0\4\0\0\0\0;"sv)},
      {"GIF of 65535 x 65535",
       text("GIF89a\xFF\xFF\xFF\xFF\0\0\0,\0\0\0\0\xFF\xFF\xFF\xFF\0\2\1\1\0;"sv)},
      {"icon file without icons", text("\0\0\1\0\0\0"sv)},
      {"icon beyond the end", icon({{16, {}}})},
      {"text", text("no picture")},
      {"nothing", {}},
  };
  for (const auto& c : cases) {
    const std::clock_t start = std::clock();  // of this process, as others may keep it waiting
    const long before = memory();
    EXPECT_THROW(decodeImage(c.file), ImageError) << c.what;
    // At most a tenth of a second of processor time and 8 MB, so the sizes must be refused before
    // memory for them is filled.
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 10) << c.what;
    EXPECT_LT(memory() - before, 8 * 1024) << c.what;
  }
}

// All but the last bytes, which tell nothing about pixels.
TEST(ImageCodec, RefusesFilesThatAreCutAnywhere) {
  for (const ImageKind kind : allKinds) {
    const Bytes file = encode(chart(60, 40), kind);
    for (std::size_t length = 0; length + 16 < file.size(); length += 5) {
      EXPECT_THROW(decodeImage(std::span(file).first(length)), ImageError)
          << static_cast<int>(kind) << ", " << length << " of " << file.size() << " bytes";
    }
  }
}

TEST(ImageCodec, SurvivesDamagedFiles) {
  std::uint32_t random = 1;
  // Starts from a fixed number, so a failure can be repeated. The lowest bits of such a generator
  // repeat soon and are dropped.
  const auto next = [&random](std::size_t limit) {
    random = random * 1664525 + 1013904223;
    return (random >> 8) % limit;
  };
  for (const ImageKind kind : allKinds) {
    const Bytes file = encode(chart(30, 20), kind);
    for (int round = 0; round < 500; ++round) {
      Bytes damaged = file;
      for (int i = 0; i < 3; ++i) {
        // Even rounds hit the first 64 bytes, odd ones any place in the file.
        const std::size_t reach = round % 2 == 0 ? 64 : damaged.size();  // headers matter most
        damaged[next(std::min(reach, damaged.size()))] = static_cast<std::byte>(next(256));
      }
      try {
        // The damaged picture may still be readable, so both a result and an ImageError are fine.
        // Another exception ends the test as failed.
        decodeImage(damaged);
      } catch (const ImageError&) {
      }
    }
  }
}

}  // namespace
}  // namespace platform

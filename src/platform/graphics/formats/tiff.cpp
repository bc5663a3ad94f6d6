/*
 * Reads and writes TIFF through libtiff, with bytes in memory in place of a file. For reading, the
 * sizes that the file claims are checked against its length before the pixels get their memory;
 * libtiff then unpacks one piece of rows after another to 32-bit pixels, which are reordered and
 * stored row by row in a BitmapRows. For writing, libtiff fills a growing buffer that is complete
 * only once the TIFF is closed, and the sink gets it in one call. What goes wrong inside a
 * callback is kept as a flag in MemoryFile and looked at afterwards.
 */
#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/graphics/formats/bitmap_rows.h"
#include "platform/graphics/formats/image_formats.h"

namespace platform {
namespace {

// In bytes, 1 GiB. It limits each single allocation of libtiff, not their sum, so that a size
// claimed by a damaged file can't ask for more.
constexpr tmsize_t mostMemoryAtOnce = tmsize_t{1} << 30;

// Bytes in memory that libtiff takes for a file. It grows when written to.
class MemoryFile {
 public:
  MemoryFile() = default;
  // Only borrows the bytes: they must outlive this object and the TIFF that is opened on it.
  explicit MemoryFile(std::span<const std::byte> source) : bytes_(source) {}

  // Null when libtiff refuses the file.
  std::unique_ptr<TIFF, void (*)(TIFF*)> open(const char* mode) {
    // libtiff copies what it needs from the options while it opens the file, so they can be freed
    // on return.
    const std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(
        TIFFOpenOptionsAlloc(), TIFFOpenOptionsFree);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), mostMemoryAtOnce);
    // The handlers and the file callbacks get the address of this object, so it must stay in place
    // until TIFFClose is done, which still writes.
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), handleError, this);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), handleWarning, this);
    return {TIFFClientOpenExt(
                "", mode, this, read, write, seek, [](thandle_t) { return 0; },
                [](thandle_t file) -> toff_t { return self(file).bytes_.size(); }, map,
                [](thandle_t, void*, toff_t) {}, options.get()),
            TIFFClose};
  }

  std::span<const std::byte> bytes() const { return bytes_; }
  bool damaged() const { return damaged_; }
  bool lackedMemory() const { return lackedMemory_; }

 private:
  static MemoryFile& self(thandle_t file) { return *static_cast<MemoryFile*>(file); }

  static tmsize_t read(thandle_t file, void* to, tmsize_t size) {
    MemoryFile& memory = self(file);
    // A seek may have gone past the end; then nothing is copied, and 0 tells libtiff so. With 100
    // bytes, position 90 and size 20, the last 10 are copied.
    const std::size_t start = std::min(memory.position_, memory.bytes_.size());
    const std::size_t count = std::min(memory.bytes_.size() - start, std::size_t(size));
    std::copy_n(memory.bytes_.data() + start, count, static_cast<std::byte*>(to));
    memory.position_ = start + count;
    return static_cast<tmsize_t>(count);
  }

  static tmsize_t write(thandle_t file, void* from, tmsize_t size) {
    MemoryFile& memory = self(file);
    // libtiff goes back to fill in offsets, so a write may lie within what is there: 4 bytes at
    // position 8 of 100 leave the length at 100. Beyond the end, resize fills the gap with zeros.
    const std::size_t end = memory.position_ + static_cast<std::size_t>(size);
    try {
      if (end > memory.written_.size()) memory.written_.resize(end);
    } catch (const std::bad_alloc&) {  // which can't travel through libtiff
      memory.lackedMemory_ = true;
      return -1;
    }
    std::copy_n(static_cast<const std::byte*>(from), size,
                memory.written_.data() + memory.position_);
    memory.position_ = end;
    // Growing may have moved the vector's memory, so the view is taken anew.
    memory.bytes_ = memory.written_;
    return size;
  }

  static toff_t seek(thandle_t file, toff_t offset, int from) {
    MemoryFile& memory = self(file);
    // toff_t has no sign: a negative offset arrives as a huge number, and the sum wraps round to
    // the right place, so that 10 and -4 give 6.
    if (from == SEEK_CUR) offset += memory.position_;
    if (from == SEEK_END) offset += memory.bytes_.size();
    return memory.position_ = offset;
  }

  static int map(thandle_t file, void** base, toff_t* size) {
    // Lets libtiff read the source in place instead of copying it through read(). Nothing has to
    // be released later, hence the empty unmap callback in open().
    const auto bytes = self(file).bytes_;
    *base = const_cast<std::byte*>(bytes.data());  // libtiff only reads there
    *size = bytes.size();
    return 1;
  }

  // The 1 means that the message is dealt with, which keeps libtiff from passing it on to its
  // global handler. Failures show in what its functions return.
  static int handleError(TIFF*, void*, const char*, const char*, va_list) { return 1; }
  // Runs that are too long for their row are only worth a warning to libtiff.
  static int handleWarning(TIFF*, void* file, const char* module, const char*, va_list) {
    if (std::string_view(module) == "PackBitsDecode") self(file).damaged_ = true;
    return 1;
  }

  // The source, or a view of written_ once something is written.
  std::span<const std::byte> bytes_;
  std::vector<std::byte> written_;
  // May lie beyond the end after a seek.
  std::size_t position_ = 0;
  bool damaged_ = false;
  bool lackedMemory_ = false;
};

[[noreturn]] void tiffEndsEarly() {
  throw ImageError(ImageError::Cause::truncated, "The TIFF file's pixels are incomplete.");
}

// What the packing can do at best, for pixels of one bit.
std::int64_t pixelsPerPackedByte(TIFF* tiff) {
  std::uint16_t packing = COMPRESSION_NONE;
  TIFFGetFieldDefaulted(tiff, TIFFTAG_COMPRESSION, &packing);
  switch (packing) {
    case COMPRESSION_NONE:
      return 8;
    case COMPRESSION_PACKBITS:
      // Two packed bytes become at most 128 equal ones, thus 64 for each.
      return 8 * 64;
    case COMPRESSION_LZW:
      // A code has at least 9 bits and stands for fewer than 4096 bytes, since the table has 4096
      // entries and each is at most one byte longer than an earlier one.
      return 8 * 4096;
    case COMPRESSION_ADOBE_DEFLATE:
    case COMPRESSION_DEFLATE:
      return deflatedPixelsPerByte;
    default:
      return anyPixelsPerByte;
  }
}

void checkPieces(TIFF* tiff, std::size_t fileLength) {
  const std::uint32_t count =
      TIFFIsTiled(tiff) ? TIFFNumberOfTiles(tiff) : TIFFNumberOfStrips(tiff);
  for (std::uint32_t i = 0; i < count; ++i) {
    const std::uint64_t offset = TIFFGetStrileOffset(tiff, i);
    // Comparing the offset first keeps the subtraction from wrapping, and no sum can overflow: in
    // a file of 1000 bytes, a piece at 900 may have 100.
    if (offset > fileLength || TIFFGetStrileByteCount(tiff, i) > fileLength - offset)
      tiffEndsEarly();
  }
}

void readResolution(TIFF* tiff, Bitmap& bitmap) {
  float x = 0;
  float y = 0;
  std::uint16_t unit = RESUNIT_INCH;
  TIFFGetFieldDefaulted(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
  if (!TIFFGetField(tiff, TIFFTAG_XRESOLUTION, &x) ||
      !TIFFGetField(tiff, TIFFTAG_YRESOLUTION, &y)) {
    return;
  }
  // From pixels per centimetre to pixels per inch: 40 become 101.6.
  const double perInch = unit == RESUNIT_CENTIMETER ? 2.54 : 1;
  if (unit != RESUNIT_NONE && x > 0 && y > 0) bitmap.setDpi(x * perInch, y * perInch);
}

// What is unpacked at once: the rows that the file packs together, or all when they must be turned
// or mirrored. Tiles are taken whole, as libtiff mixes up grey ones with alpha when it cuts them.
Size pieceSize(const TIFFRGBAImage& image) {
  std::int64_t width = image.width;
  std::uint32_t rows = image.height;
  if (image.orientation == ORIENTATION_TOPLEFT && TIFFIsTiled(image.tif)) {
    std::uint32_t tile = 0;
    TIFFGetField(image.tif, TIFFTAG_TILEWIDTH, &tile);
    TIFFGetField(image.tif, TIFFTAG_TILELENGTH, &rows);
    if (tile == 0 || tile > INT32_MAX / 2) tiffEndsEarly();
    // Rounded up to whole tiles: 600 pixels in tiles of 256 become 768.
    width = (width + tile - 1) / tile * tile;
  } else if (image.orientation == ORIENTATION_TOPLEFT) {
    TIFFGetFieldDefaulted(image.tif, TIFFTAG_ROWSPERSTRIP, &rows);
  }
  // The file may claim no rows for a strip, or far more than the picture has. readTiff divides by
  // this height, so it must not be zero.
  rows = std::clamp<std::uint32_t>(rows, 1, image.height);
  return BitmapRows::sizeFor({static_cast<int>(width), static_cast<int>(rows)}, wholePicture);
}

// libtiff gives 0xAABBGGRR, multiplied by alpha but for these.
bool isGreyWithStraightAlpha(const TIFFRGBAImage& image) {
  return image.alpha == EXTRASAMPLE_UNASSALPHA && image.bitspersample == 8 &&
         (image.photometric == PHOTOMETRIC_MINISBLACK ||
          image.photometric == PHOTOMETRIC_MINISWHITE);
}

}  // namespace

Bitmap readTiff(std::span<const std::byte> file, std::int64_t enough) {
  MemoryFile memory(file);
  const auto tiff = memory.open("r");
  if (!tiff) tiffEndsEarly();

  char message[1024] = "";
  TIFFRGBAImage image{};
  // The 1 makes libtiff stop at the first error while it unpacks, so that TIFFRGBAImageGet reports
  // damaged pixels.
  if (!TIFFRGBAImageOK(tiff.get(), message) ||
      !TIFFRGBAImageBegin(&image, tiff.get(), 1, message)) {
    throw ImageError(ImageError::Cause::unsupported, std::string("TIFF: ") + message);
  }
  // Declared after `tiff`, so that it is released before the TIFF is closed.
  const std::unique_ptr<TIFFRGBAImage, void (*)(TIFFRGBAImage*)> end(&image, TIFFRGBAImageEnd);
  checkPackedSize(image.width, image.height, file.size(), pixelsPerPackedByte(tiff.get()));
  checkPieces(tiff.get(), file.size());

  const Size size{static_cast<int>(image.width), static_cast<int>(image.height)};
  const Size piece = pieceSize(image);
  std::vector<std::uint32_t> pixels(static_cast<std::size_t>(piece.width) * piece.height);
  BitmapRows rows(size, image.alpha != 0 ? Bitmap::Format::argb : Bitmap::Format::rgb, enough);
  // TIFFRGBAImageBegin asks for rows from the bottom up, while the loop below needs them from the
  // top down.
  image.req_orientation = ORIENTATION_TOPLEFT;
  // Whole tiles, as pieceSize() counts them. `size` keeps the true width, and the loop copies only
  // that much of each row.
  image.width = static_cast<std::uint32_t>(piece.width);
  const bool multiplied = !isGreyWithStraightAlpha(image);
  for (int y = 0; y < size.height; ++y) {
    // 100 rows in pieces of 40 are unpacked at y = 0, 40 and 80, the last time only 20 rows.
    if (y % piece.height == 0) {
      const int height = std::min(piece.height, size.height - y);
      image.row_offset = y;
      if (!TIFFRGBAImageGet(&image, pixels.data(), piece.width, height) || memory.damaged()) {
        tiffEndsEarly();
      }
    }
    const std::uint32_t* const row = &pixels[std::size_t(y % piece.height) * piece.width];
    std::transform(row, row + size.width, rows.row(y), [multiplied](std::uint32_t pixel) {
      // Red and blue change places, alpha and green stay: 0x80112233 becomes 0x80332211.
      const Argb color = (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
      return multiplied ? color : premultiplied(color);
    });
  }
  Bitmap bitmap = rows.finish();
  readResolution(tiff.get(), bitmap);
  return bitmap;
}

void writeTiff(const Bitmap& bitmap, const ByteSink& sink) {
  const bool alpha = bitmap.format() == Bitmap::Format::argb;
  const std::uint16_t samples = alpha ? 4 : 3;
  const std::uint16_t alphaKind = EXTRASAMPLE_UNASSALPHA;
  MemoryFile memory;
  {
    // The inner block ends with TIFFClose, which writes the last strip and the directory. Only
    // then are the bytes a whole file.
    const auto tiff = memory.open("w");
    if (!tiff) throw std::bad_alloc();
    TIFFSetField(tiff.get(), TIFFTAG_IMAGEWIDTH, bitmap.width());
    TIFFSetField(tiff.get(), TIFFTAG_IMAGELENGTH, bitmap.height());
    TIFFSetField(tiff.get(), TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(tiff.get(), TIFFTAG_SAMPLESPERPIXEL, samples);
    if (alpha) TIFFSetField(tiff.get(), TIFFTAG_EXTRASAMPLES, 1, &alphaKind);
    TIFFSetField(tiff.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(tiff.get(), TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(tiff.get(), TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    // Belongs to the LZW codec, so libtiff knows this tag only after the compression is set.
    TIFFSetField(tiff.get(), TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    // libtiff derives its default from the bytes in a row, so width, samples, bits and planes must
    // be set before.
    TIFFSetField(tiff.get(), TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff.get(), 0));
    TIFFSetField(tiff.get(), TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    TIFFSetField(tiff.get(), TIFFTAG_XRESOLUTION, bitmap.dpiX());
    TIFFSetField(tiff.get(), TIFFTAG_YRESOLUTION, bitmap.dpiY());

    std::vector<std::uint8_t> row(static_cast<std::size_t>(bitmap.width()) * samples);
    for (int y = 0; y < bitmap.height(); ++y) {
      std::uint8_t* to = row.data();
      for (int x = 0; x < bitmap.width(); ++x, to += samples) {
        const std::uint32_t color = straight(bitmap.row(y)[x]);
        to[0] = static_cast<std::uint8_t>(redOf(color));
        to[1] = static_cast<std::uint8_t>(greenOf(color));
        to[2] = static_cast<std::uint8_t>(blueOf(color));
        if (alpha) to[3] = static_cast<std::uint8_t>(alphaOf(color));
      }
      // The predictor may work within the buffer itself and change it, so the row is filled anew
      // each time.
      TIFFWriteScanline(tiff.get(), row.data(), static_cast<std::uint32_t>(y));
    }
  }
  // Checked after closing, as the last writes happen there; the sink then gets no partial file.
  if (memory.lackedMemory()) throw std::bad_alloc();
  sink(memory.bytes());
}

}  // namespace platform

/*
 * Reads PNG files into bitmaps with libpng, and writes bitmaps through PngWriter. Reading first
 * walks over the chunks before the pixels, then lets libpng read the header, checks the size, and
 * has all kinds of pixels converted to the bitmap's form. libpng's errors jump back into
 * `PngFile::run` and leave it as an ImageError. Writing has two ways: a drawing gets a palette if
 * IndexedPicture finds one, and all else is stored in full colours.
 */
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <new>
#include <string>

#include "platform/graphics/formats/bitmap_rows.h"
#include "platform/graphics/formats/byte_reader.h"
#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/formats/indexed_picture.h"
#include "platform/graphics/formats/png_writer.h"

namespace platform {
namespace {

// libpng's state for reading one file. It reports errors by a call that must not return.
class PngFile {
 public:
  explicit PngFile(std::span<const std::byte> file)
      : rest_(file),
        png(png_create_read_struct(PNG_LIBPNG_VER_STRING, this, giveUp,
                                   [](png_structp, const char*) {})),
        info(png_create_info_struct(png)) {
    png_set_read_fn(png, this, read);
  }
  ~PngFile() { png_destroy_read_struct(&png, &info, nullptr); }
  PngFile(const PngFile&) = delete;
  PngFile& operator=(const PngFile&) = delete;

  // Calls `work`, which must not make any object with a destructor.
  template <class Work>
  void run(const Work& work) {
    // Without `png` there is no `info` either, so this covers both.
    if (!info) throw std::bad_alloc();
    if (setjmp(png_jmpbuf(png)) != 0) {
      throw ImageError(ImageError::Cause::truncated, "The PNG file is damaged: " + message_);
    }
    work();
  }

 private:
  static void giveUp(png_structp png, const char* message) {
    // Copied before the jump, as the text may lie in a part of the stack that the jump gives up.
    static_cast<PngFile*>(png_get_error_ptr(png))->message_ = message;
    png_longjmp(png, 1);
  }
  static void read(png_structp png, png_bytep to, std::size_t size) {
    std::span<const std::byte>& rest = static_cast<PngFile*>(png_get_io_ptr(png))->rest_;
    // Does not return, so nothing is copied beyond the end of the file.
    if (size > rest.size()) png_error(png, "it ends early");
    std::memcpy(to, rest.data(), size);
    rest = rest.subspan(size);
  }

  std::span<const std::byte> rest_;
  std::string message_;

 public:
  // Declared after `message_`, which giveUp needs, and in this order, as `info` is made from
  // `png`.
  png_structp png;
  png_infop info;
};

// Whatever the file has, its rows arrive as those of a bitmap. A file that tells no gamma is taken
// as it stands. Answers how often the rows have to be read.
int askForBitmapRows(png_structp png, png_infop info) {
  // Palettes, small greys and transparent colours become whole bytes here. With the steps below
  // each pixel arrives as B, G, R, A, which is 0xAARRGGBB in a little-endian word.
  png_set_expand(png);
  png_set_scale_16(png);
  png_set_gray_to_rgb(png);
  png_set_bgr(png);
  png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
  png_set_alpha_mode(png, PNG_ALPHA_PNG, PNG_DEFAULT_sRGB);
  const int passes = png_set_interlace_handling(png);
  // Puts the requests above into force, so it must follow them all.
  png_read_update_info(png, info);
  return passes;
}

// libpng takes memory for what a chunk claims to be long, so each must lie within the file.
void checkChunksBeforePixels(std::span<const std::byte> file) {
  constexpr std::size_t signature = 8, checksum = 4;
  ByteReader reader(file);
  for (reader.skip(signature);;) {
    const std::size_t length = __builtin_bswap32(reader.u32());
    if (std::ranges::equal(reader.take(4), std::as_bytes(std::span("IDAT", 4)))) return;
    // The length counts only the data: for an IHDR of 13 bytes this skips 13 + 4, having read
    // length and type already.
    reader.skip(length + checksum);
  }
}

PngHeader headerFor(const Bitmap& bitmap, const Rect& part) {
  return {part.width, part.height, bitmap.format() == Bitmap::Format::argb, bitmap.dpiX(),
          bitmap.dpiY()};
}

}  // namespace

Bitmap readPng(std::span<const std::byte> bytes, std::int64_t enough) {
  checkChunksBeforePixels(bytes);
  PngFile file(bytes);
  png_structp png = file.png;
  png_infop info = file.info;
  file.run([&] { png_read_info(png, info); });

  const std::uint32_t width = png_get_image_width(png, info);
  const std::uint32_t height = png_get_image_height(png, info);
  checkPackedSize(width, height, bytes.size(), deflatedPixelsPerByte);
  // A transparent colour or a palette with alpha counts too, as it is expanded to an alpha byte.
  const bool alpha = (png_get_color_type(png, info) & PNG_COLOR_MASK_ALPHA) != 0 ||
                     png_get_valid(png, info, PNG_INFO_tRNS) != 0;
  // An interlaced file comes back to its rows in later passes, so they all have to be kept in
  // full.
  const bool inOrder = png_get_interlace_type(png, info) == PNG_INTERLACE_NONE;
  BitmapRows rows({static_cast<int>(width), static_cast<int>(height)},
                  alpha ? Bitmap::Format::argb : Bitmap::Format::rgb,
                  inOrder ? enough : wholePicture);
  file.run([&] {
    for (int passes = askForBitmapRows(png, info); passes > 0; --passes) {
      for (std::uint32_t y = 0; y < height; ++y) {
        std::uint32_t* const row = rows.row(static_cast<int>(y));
        png_read_row(png, reinterpret_cast<png_bytep>(row), nullptr);
        // Only after the last pass, as libpng adds to what earlier ones left in the row.
        // Multiplying in each would take 200 at alpha 128 to 100, and then to 50.
        if (alpha && passes == 1) std::transform(row, row + width, row, premultiplied);
      }
    }
  });

  Bitmap bitmap = rows.finish();
  const double perMetreX = png_get_x_pixels_per_meter(png, info);
  const double perMetreY = png_get_y_pixels_per_meter(png, info);
  // Both are 0 if the file gives no resolution in metres. 3780 pixels per metre become 96.01 dpi.
  if (perMetreX > 0 && perMetreY > 0) bitmap.setDpi(perMetreX * 0.0254, perMetreY * 0.0254);
  return bitmap;
}

void encodeDrawing(const Bitmap& bitmap, const Rect& part, const ByteSink& sink) {
  const std::optional<IndexedPicture> indexed = IndexedPicture::of(bitmap, part);
  PngHeader header = headerFor(bitmap, part);
  // Must be set before the writer is made, whose constructor writes the palette and derives the
  // size of a row from it.
  if (indexed) header.palette = indexed->palette();
  PngWriter writer(sink, header);
  indexed ? writer.writeIndexed(*indexed) : writer.writeRows(bitmap, part);
  writer.finish();
}

void writePng(const Bitmap& bitmap, const ByteSink& sink) {
  PngWriter writer(sink, headerFor(bitmap, bitmap.bounds()));
  writer.writeRows(bitmap, bitmap.bounds());
  // Packs the rows that still wait and writes the closing chunk, which the destructor does not do.
  writer.finish();
}

}  // namespace platform

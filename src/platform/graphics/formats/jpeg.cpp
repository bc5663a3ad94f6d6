/*
 * Reads JPEG files into bitmaps and writes bitmaps as JPEG, through libjpeg. The calls that can
 * fail are made inside `Codec::run`, where an error jumps back and becomes an ImageError, so
 * objects with destructors are made before it. Reading takes the header in a first run, checks the
 * size it claims, and decodes row by row in a second. Writing sends the packed bytes through
 * Target to the caller's sink, and what the sink throws is kept there until libjpeg has been left.
 */
#include <csetjmp>
#include <cstdio>  // jpeglib.h needs it
// jpeglib.h comes first
#include <jpeglib.h>
// and then
#include <jerror.h>

#include <algorithm>
#include <cmath>
#include <exception>
#include <string>
#include <vector>

#include "platform/graphics/formats/bitmap_rows.h"
#include "platform/graphics/formats/image_formats.h"

namespace platform {
namespace {

// Charts are full of thin lines and texts, so the colours keep their full resolution.
constexpr int quality = 90;
// A scan of a few bytes can still cost a pass over the whole picture, so their number bounds the
// time.
constexpr int mostScans = 200;               // of a progressive picture
constexpr std::int64_t pixelsPerByte = 512;  // one bit for a block of 8 x 8
constexpr long mostMemory = 256L << 20;      // a progressive picture is kept whole while it is read

// libjpeg's state for reading or writing. It reports errors by a call that must not return.
template <class State>
class Codec : public State {
 public:
  // The zeroed state lets the destructor run even if libjpeg never got to create its part. The
  // error handlers must be set before that, as creating can already fail.
  Codec() : State{} {
    this->err = jpeg_std_error(&errors_);
    errors_.error_exit = [](j_common_ptr state) {
      Codec* codec = reinterpret_cast<Codec*>(state);
      // The jump skips destructors, which is why the message lies in a plain array.
      codec->errors_.format_message(state, codec->message_);
      std::longjmp(codec->jump_, 1);
    };
    errors_.emit_message = [](j_common_ptr state, int level) {
      // Warnings have a negative level. Only the one for a file that ends early becomes an error,
      // or libjpeg would make up the rest and go on.
      if (level < 0 && state->err->msg_code == JWRN_JPEG_EOF) state->err->error_exit(state);
    };
  }
  ~Codec() { jpeg_destroy(reinterpret_cast<j_common_ptr>(this)); }
  Codec(const Codec&) = delete;
  Codec& operator=(const Codec&) = delete;

  // Calls `work`, which must not make any object with a destructor.
  template <class Work>
  void run(ImageError::Cause cause, const Work& work) {
    // The place to jump to is valid only while this call lasts, so each run sets it anew.
    if (setjmp(jump_) != 0) throw ImageError(cause, std::string("JPEG: ") + message_);
    work();
  }

 private:
  jpeg_error_mgr errors_;
  std::jmp_buf jump_;
  char message_[JMSG_LENGTH_MAX] = "";
};

// Of four inks, where 255 is none.
std::uint32_t colorOfInks(std::uint32_t inks) {
  // Each part is the light that its ink and black both let through: 128 with black 255 gives 128,
  // and black 0 gives 0 for all three.
  const std::uint32_t black = inks >> 24;
  const auto part = [&](int shift) { return (inks >> shift & 0xFF) * black / 255; };
  return 0xFF000000 | part(0) << 16 | part(8) << 8 | part(16);
}

// Hands the file on piece by piece. What the sink throws can't pass through libjpeg, and waits.
class Target : public jpeg_destination_mgr {
 public:
  explicit Target(const ByteSink& sink) : jpeg_destination_mgr{}, sink_(sink) {
    init_destination = [](j_compress_ptr state) { of(state).startPiece(); };
    empty_output_buffer = [](j_compress_ptr state) -> boolean {
      // libjpeg wants the whole buffer taken here, whatever `free_in_buffer` says.
      of(state).passOn(state, pieceSize);
      return TRUE;
    };
    term_destination = [](j_compress_ptr state) {
      of(state).passOn(state, pieceSize - of(state).free_in_buffer);
    };
  }

  void rethrow() const {
    if (failure_) std::rethrow_exception(failure_);
  }

 private:
  static constexpr std::size_t pieceSize = 16 * 1024;

  static Target& of(j_compress_ptr state) { return static_cast<Target&>(*state->dest); }

  void startPiece() {
    next_output_byte = piece_;
    free_in_buffer = pieceSize;
  }

  void passOn(j_compress_ptr state, std::size_t count) {
    try {
      sink_(std::as_bytes(std::span(piece_, count)));
    } catch (...) {
      failure_ = std::current_exception();
    }
    // Raised after the catch block has ended, as a jump out of it would leave the exception
    // unfinished.
    if (failure_) ERREXIT(state, JERR_FILE_WRITE);
    startPiece();
  }

  const ByteSink& sink_;
  std::exception_ptr failure_;
  JOCTET piece_[pieceSize];
};

}  // namespace

Bitmap readJpeg(std::span<const std::byte> file, std::int64_t enough) {
  Codec<jpeg_decompress_struct> codec;
  jpeg_progress_mgr progress{};
  progress.progress_monitor = [](j_common_ptr state) {
    if (reinterpret_cast<j_decompress_ptr>(state)->input_scan_number > mostScans) {
      ERREXIT(state, JERR_BAD_PROGRESSION);
    }
  };
  codec.run(ImageError::Cause::truncated, [&] {
    jpeg_create_decompress(&codec);
    // Creating clears the state except for `err`, so these settings must follow it.
    codec.progress = &progress;
    codec.mem->max_memory_to_use = mostMemory;
    jpeg_mem_src(&codec, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&codec, TRUE);
  });
  // Arithmetic coding can spend less than a bit on a block, so it has a limit of its own.
  checkPackedSize(codec.image_width, codec.image_height, file.size(),
                  codec.arith_code ? anyPixelsPerByte : pixelsPerByte);

  BitmapRows rows({static_cast<int>(codec.image_width), static_cast<int>(codec.image_height)},
                  Bitmap::Format::rgb, enough);
  const bool inks = codec.num_components == 4;
  // libjpeg does not turn CMYK into RGB, so colorOfInks does. Both forms take four bytes a pixel
  // and fit the bitmap's row.
  codec.out_color_space = inks ? JCS_CMYK : JCS_EXT_BGRA;
  // With that marker 255 means no ink, without it 0 does, and the flip turns 0 into 255.
  const std::uint32_t flip = codec.saw_Adobe_marker ? 0 : 0xFFFFFFFF;
  codec.run(ImageError::Cause::truncated, [&] {
    jpeg_start_decompress(&codec);
    while (codec.output_scanline < codec.output_height) {
      std::uint32_t* const pixels = rows.row(static_cast<int>(codec.output_scanline));
      JSAMPROW row = reinterpret_cast<JSAMPROW>(pixels);
      jpeg_read_scanlines(&codec, &row, 1);
      if (inks) {
        std::transform(pixels, pixels + codec.image_width, pixels,
                       [flip](std::uint32_t pixel) { return colorOfInks(pixel ^ flip); });
      }
    }
    // Reads on to the end marker, so a file cut off after its last row fails too.
    jpeg_finish_decompress(&codec);
  });
  Bitmap bitmap = rows.finish();
  // Unit 0 tells only the shape of a pixel, not its size. 118 dots per centimetre become 299.72
  // dpi.
  if (codec.density_unit != 0 && codec.X_density > 0 && codec.Y_density > 0) {
    const double perInch = codec.density_unit == 2 ? 2.54 : 1;  // 2: dots per centimetre
    bitmap.setDpi(codec.X_density * perInch, codec.Y_density * perInch);
  }
  return bitmap;
}

void writeJpeg(const Bitmap& bitmap, const ByteSink& sink) {
  std::vector<std::uint32_t> colors(static_cast<std::size_t>(bitmap.width()));
  Target target(sink);
  Codec<jpeg_compress_struct> codec;
  const auto write = [&] {
    jpeg_create_compress(&codec);
    codec.dest = &target;
    codec.image_width = static_cast<JDIMENSION>(bitmap.width());
    codec.image_height = static_cast<JDIMENSION>(bitmap.height());
    codec.input_components = 4;
    codec.in_color_space = JCS_EXT_BGRX;
    // Goes by the colour space set above, and resets the sampling and density, which therefore
    // come after it.
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, quality, TRUE);
    codec.comp_info[0].h_samp_factor = codec.comp_info[0].v_samp_factor = 1;
    codec.density_unit = 1;  // dots per inch
    codec.X_density = static_cast<UINT16>(std::lround(bitmap.dpiX()));
    codec.Y_density = static_cast<UINT16>(std::lround(bitmap.dpiY()));

    jpeg_start_compress(&codec, TRUE);
    for (int y = 0; y < bitmap.height(); ++y) {
      std::transform(bitmap.row(y), bitmap.row(y) + bitmap.width(), colors.begin(), onWhite);
      JSAMPROW row = reinterpret_cast<JSAMPROW>(colors.data());
      jpeg_write_scanlines(&codec, &row, 1);
    }
    jpeg_finish_compress(&codec);
  };
  try {
    codec.run(ImageError::Cause::tooLarge, write);
  } catch (const ImageError&) {
    // If the sink has failed, its own exception goes to the caller instead of libjpeg's.
    target.rethrow();
    throw;
  }
}

}  // namespace platform

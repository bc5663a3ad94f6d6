#include "platform/graphics/formats/png_writer.h"

#include <isa-l/crc.h>
#include <isa-l/igzip_lib.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <string_view>
#include <vector>

#include "platform/graphics/formats/image_formats.h"

namespace platform {
namespace {

constexpr std::size_t packedSize = 64 * 1024;
constexpr std::uint8_t filterUp = 2;  // each byte is stored as its difference to the one above

void putBigEndian(std::uint8_t* to, std::uint32_t value) {
  const std::uint32_t swapped = __builtin_bswap32(value);
  std::memcpy(to, &swapped, sizeof swapped);
}

std::uint32_t pixelsPerMetre(double dpi) { return static_cast<std::uint32_t>(dpi * 100 / 2.54); }

// Subtracts each of the four bytes on its own.
std::uint32_t bytewiseDifference(std::uint32_t a, std::uint32_t b) {
  constexpr std::uint32_t high = 0x80808080;
  return ((a | high) - (b & ~high)) ^ ((a ^ ~b) & high);
}

}  // namespace

struct PngWriter::State {
  ByteSink sink;
  bool alpha;
  std::vector<std::uint32_t> above;    // the row before, in the file's colours
  std::vector<std::uint8_t> filtered;  // the row as it is packed, and room for one more byte
  std::vector<std::uint8_t> packed = std::vector<std::uint8_t>(packedSize);
  std::vector<std::uint8_t> memory = std::vector<std::uint8_t>(ISAL_DEF_LVL1_DEFAULT);
  isal_zstream stream;

  State(ByteSink sink, const PngHeader& header)
      : sink(std::move(sink)),
        alpha(header.alpha),
        above(static_cast<std::size_t>(header.width)),
        filtered(1 + above.size() * (alpha ? 4 : 3) + 1) {
    filtered[0] = filterUp;
    isal_deflate_init(&stream);
    stream.level = 1;
    stream.level_buf = memory.data();
    stream.level_buf_size = static_cast<std::uint32_t>(memory.size());
    stream.gzip_flag = IGZIP_ZLIB;
    emptyPacked();
  }

  void emptyPacked() {
    stream.next_out = packed.data();
    stream.avail_out = packedSize;
  }

  void writeChunk(std::string_view type, const std::uint8_t* data, std::size_t size) {
    std::uint8_t head[8];
    putBigEndian(head, static_cast<std::uint32_t>(size));
    std::memcpy(head + 4, type.data(), 4);
    std::uint8_t check[4];
    putBigEndian(check, crc32_gzip_refl(crc32_gzip_refl(0, head + 4, 4), data, size));
    sink(std::as_bytes(std::span(head)));
    sink(std::as_bytes(std::span(data, size)));
    sink(std::as_bytes(std::span(check)));
  }

  // The packer's output depends on how its input is cut, so it gets one row a call, always.
  void pack(std::uint8_t* data, std::size_t size, bool last) {
    stream.next_in = data;
    stream.avail_in = static_cast<std::uint32_t>(size);
    stream.end_of_stream = last;
    for (;;) {
      isal_deflate(&stream);
      if (stream.avail_out > 0) break;
      writeChunk("IDAT", packed.data(), packedSize);
      emptyPacked();
    }
  }

  // Files without alpha show the picture on white.
  std::uint32_t fileColor(std::uint32_t pixel) const {
    if (pixel >> 24 == 255) return pixel;
    return alpha ? straight(pixel) : onWhite(pixel);
  }

  void writeRow(const std::uint32_t* row) {
    std::uint32_t* const before = above.data();
    std::uint8_t* to = filtered.data() + 1;
    const std::size_t width = above.size();
    const int step = alpha ? 4 : 3;
    for (std::size_t x = 0; x < width; ++x, to += step) {
      const std::uint32_t color = fileColor(row[x]);
      const std::uint32_t difference = bytewiseDifference(color, before[x]);
      before[x] = color;
      // From 0xAARRGGBB to the bytes R, G, B, A. Without alpha, the next pixel covers the A.
      const std::uint32_t bytes = __builtin_bswap32(std::rotl(difference, 8));
      std::memcpy(to, &bytes, sizeof bytes);
    }
    pack(filtered.data(), filtered.size() - 1, false);
  }

  // Charts have many rows that equal the one above, and for these there is little to do.
  void repeatRow() {
    std::fill(filtered.begin() + 1, filtered.end(), 0);
    pack(filtered.data(), filtered.size() - 1, false);
  }
};

PngWriter::PngWriter(ByteSink sink, const PngHeader& header)
    : state_(std::make_unique<State>(std::move(sink), header)) {
  constexpr std::uint8_t signature[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
  state_->sink(std::as_bytes(std::span(signature)));

  std::uint8_t format[13] = {};
  putBigEndian(format, static_cast<std::uint32_t>(header.width));
  putBigEndian(format + 4, static_cast<std::uint32_t>(header.height));
  format[8] = 8;                     // bits of each colour
  format[9] = header.alpha ? 6 : 2;  // RGBA or RGB
  state_->writeChunk("IHDR", format, sizeof format);

  std::uint8_t resolution[9];
  putBigEndian(resolution, pixelsPerMetre(header.dpiX));
  putBigEndian(resolution + 4, pixelsPerMetre(header.dpiY));
  resolution[8] = 1;  // per metre
  state_->writeChunk("pHYs", resolution, sizeof resolution);
}

PngWriter::~PngWriter() = default;

void PngWriter::writeRows(const Bitmap& rows, int first, int count) {
  const std::size_t width = state_->above.size();
  for (int y = first; y < first + count; ++y) {
    if (y > first && std::equal(rows.row(y), rows.row(y) + width, rows.row(y - 1))) {
      state_->repeatRow();
    } else {
      state_->writeRow(rows.row(y));
    }
  }
}

void PngWriter::finish() {
  state_->pack(nullptr, 0, true);
  state_->writeChunk("IDAT", state_->packed.data(), packedSize - state_->stream.avail_out);
  state_->writeChunk("IEND", nullptr, 0);
}

}  // namespace platform

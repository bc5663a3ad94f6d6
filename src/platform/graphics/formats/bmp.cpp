/*
 * Reads and writes Windows bitmaps, with or without the file header. readBmp() finds the pixels'
 * offset, DibHeader::read() takes in size, packing, masks and colours, and readPixels() turns each
 * row into 32-bit pixels that go through BitmapRows, which may shrink them. Packed rows come from
 * RunReader, others from unpackRow(). The writers produce plain rows of 24 bits and pass them on
 * piece by piece.
 */
#include "platform/graphics/formats/bmp.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>

#include "platform/graphics/formats/bitmap_rows.h"
#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/formats/image_formats.h"

namespace platform {
namespace {

enum Packing : std::uint32_t { plain = 0, runs8 = 1, runs4 = 2, bitFields = 3, alphaBitFields = 6 };

constexpr std::size_t fileHeaderSize = 14;
constexpr std::uint32_t coreHeaderSize = 12;
constexpr std::uint32_t infoHeaderSize = 40;
constexpr std::array<std::uint32_t, 4> usualMasks{0xFF0000, 0x00FF00, 0x0000FF, 0};
constexpr std::array<std::uint32_t, 4> fiveBitMasks{0x7C00, 0x03E0, 0x001F, 0};  // of 16 bits
constexpr double inchesPerMetre = 1 / 0.0254;

[[noreturn]] void unsupported() {
  throw ImageError(ImageError::Cause::unsupported, "The bitmap is of an unknown kind.");
}

[[noreturn]] void truncated() {
  throw ImageError(ImageError::Cause::truncated, "The bitmap's pixels are incomplete.");
}

double dpi(std::int32_t pixelsPerMetre) {
  // 3780 pixels per metre are about 96 dpi, which is also the answer when the file gives no usable
  // number.
  return pixelsPerMetre > 0 ? pixelsPerMetre / inchesPerMetre : 96;
}

// The bits of `mask` in `value`, stretched to 0 to 255.
std::uint32_t component(std::uint32_t value, std::uint32_t mask) {
  // The mask must not be 0. With mask 0x03E0, the value 0x0200 is shifted by 5 to 16, and 16 * 255
  // / 31 gives 131. The product needs 64 bits when a mask is wide.
  const int shift = std::countr_zero(mask);
  const std::uint64_t part = (value & mask) >> shift;
  return static_cast<std::uint32_t>(part * 255 / (mask >> shift));
}

std::uint32_t maskedPixel(std::uint32_t value, const std::array<std::uint32_t, 4>& masks) {
  // In the order red, green, blue, alpha. A colour without a mask is 0, but a missing alpha means
  // opaque.
  std::array<std::uint32_t, 4> parts{0, 0, 0, 255};
  for (int i = 0; i < 4; ++i) {
    if (masks[i] != 0) parts[i] = component(value, masks[i]);
  }
  return premultiplied(parts[3] << 24 | parts[0] << 16 | parts[1] << 8 | parts[2]);
}

// Unpacks runs of 4 or 8 bits, row by row in the order of the file.
class RunReader {
 public:
  // Some programs fill up the rows, as those of plain pixels are.
  RunReader(const DibHeader& header, std::span<const std::byte> bytes)
      : bits_(header.bits),
        reader_(bytes),
        values_(static_cast<std::size_t>(header.rowBytes() * 8 / header.bits)) {}

  // One value for each pixel. Those that the file leaves out are 0.
  const std::vector<std::uint8_t>& nextRow() {
    // The buffer is used again for each row, so a result is good only until the next call.
    // Commands are read only while they write to this row: after a jump from row 2 to row 5, rows
    // 3 and 4 come out blank without reading anything.
    std::ranges::fill(values_, std::uint8_t{0});
    while (y_ == row_ && !ended_) readCommand();
    ++row_;
    return values_;
  }

 private:
  void readCommand() {
    const std::uint8_t count = reader_.u8();
    const std::uint8_t value = reader_.u8();
    if (count > 0) {
      // A run of 4-bit pixels alternates between the halves of its byte: five times 0x12 gives 1,
      // 2, 1, 2, 1.
      put(count, [&](std::size_t i) { return bits_ == 8 ? value : half(value, i); });
    } else if (value == 0) {  // end of the row
      x_ = 0;
      ++y_;
    } else if (value == 1) {  // end of the bitmap
      ended_ = true;
    } else if (value == 2) {  // onwards
      x_ += reader_.u8();
      y_ += reader_.u8();
      // Standing right behind the last value is allowed, as after a full row. Anything further
      // would make the subtraction in put() wrap around.
      if (x_ > values_.size()) truncated();
    } else {  // so many pixels as they are, filled up to a pair of bytes
      const std::size_t size = bits_ == 8 ? value : (value + 1u) / 2;
      // Five pixels of 4 bits take three bytes, and a fourth is skipped.
      const auto pixels = reader_.take(size + size % 2);
      put(value, [&](std::size_t i) {
        return bits_ == 8 ? std::to_integer<std::uint8_t>(pixels[i])
                          : half(std::to_integer<std::uint8_t>(pixels[i / 2]), i);
      });
    }
  }

  template <class ValueAt>
  void put(std::size_t count, ValueAt valueAt) {
    if (count > values_.size() - x_) truncated();
    for (std::size_t i = 0; i < count; ++i) values_[x_++] = valueAt(i);
  }

  static std::uint8_t half(std::uint8_t pair, std::size_t i) {
    // The high half is the left pixel.
    return i % 2 == 0 ? pair >> 4 : pair & 15;
  }

  int bits_;
  ByteReader reader_;
  std::vector<std::uint8_t> values_;  // of the row
  // Counts the rows handed out, while y_ is the row where the next command writes; y_ is never
  // behind when a row is begun.
  std::size_t row_ = 0;
  std::size_t x_ = 0;  // where the next command writes
  std::size_t y_ = 0;
  bool ended_ = false;
};

void unpackRow(const DibHeader& header, const std::uint8_t* from, std::uint32_t* to) {
  const std::size_t width = static_cast<std::size_t>(header.width);
  const std::size_t bits = static_cast<std::size_t>(header.bits);
  if (bits <= 8) {
    for (std::size_t x = 0; x < width; ++x) {
      const std::size_t place = x * bits;
      // The leftmost pixel is in the highest bits: with 4 bits, x = 1 is at place 4 and shifted by
      // 0. DibHeader::read() fills all 1 << bits colours, so no index can miss.
      to[x] = header.colors[from[place / 8] >> (8 - bits - place % 8) & ((1u << bits) - 1)];
    }
    return;
  }
  const bool usual = bits >= 24 && header.masks == usualMasks;
  for (std::size_t x = 0; x < width; ++x) {
    std::uint32_t value = 0;
    std::memcpy(&value, from + x * bits / 8, bits / 8);
    // The usual masks name no alpha, so the fourth byte of a 32-bit pixel is overruled with
    // opaque. Pixels that are already multiplied are taken as they are.
    if (!header.multiplied) value = usual ? 0xFF000000 | value : maskedPixel(value, header.masks);
    to[x] = value;
  }
}

// Runs go with one depth each, and masks only with whole bytes. Later steps rely on this check, as
// they handle no other depths.
bool isKnown(int bits, std::uint32_t packing) {
  const bool full = bits == 16 || bits == 24 || bits == 32;
  switch (packing) {
    case plain:
      return full || bits == 1 || bits == 4 || bits == 8;
    case runs4:
      return bits == 4;
    case runs8:
      return bits == 8;
    case bitFields:
    case alphaBitFields:
      return full;
    default:
      return false;
  }
}

// Headers that are longer than usual hold the masks, and that of alpha. Behind the usual one stand
// three or four.
std::array<std::uint32_t, 4> readMasks(const DibHeader& header, std::uint32_t headerSize,
                                       ByteReader& reader) {
  if (header.bits <= 8) return {};
  if (header.packing == plain) return header.bits == 16 ? fiveBitMasks : usualMasks;
  const bool alpha = header.packing == alphaBitFields || headerSize >= infoHeaderSize + 16;
  std::array<std::uint32_t, 4> masks{};
  for (int i = 0; i < (alpha ? 4 : 3); ++i) masks[i] = reader.u32();
  return masks;
}

// Answers `most` colours; those that the file lacks are black.
std::vector<Argb> readColors(ByteReader& reader, std::uint32_t count, std::uint32_t most,
                             bool packed) {
  std::vector<Argb> colors(most, 0xFF000000);
  // 0 stands for a full table. A larger count is cut down to what the pixels can refer to.
  if (count == 0 || count > most) count = most;
  for (std::uint32_t i = 0; i < count; ++i) {
    const std::uint32_t blue = reader.u8();
    const std::uint32_t green = reader.u8();
    const std::uint32_t red = reader.u8();
    // Entries have a fourth, unused byte, except behind the short core header.
    if (!packed) reader.skip(1);
    colors[i] = 0xFF000000 | red << 16 | green << 8 | blue;
  }
  return colors;
}

}  // namespace

DibHeader DibHeader::read(ByteReader& reader) {
  DibHeader header;
  const std::size_t start = reader.position();
  const std::uint32_t size = reader.u32();
  const bool core = size == coreHeaderSize;
  if (!core && (size < infoHeaderSize || size > 1024)) unsupported();

  header.width = core ? reader.u16() : reader.i32();
  // Held in 64 bits, because the lowest 32-bit height has no positive counterpart; it is cut to
  // INT32_MAX below. A negative height means that the top row comes first.
  const std::int64_t height = core ? reader.u16() : reader.i32();
  header.topDown = height < 0;
  header.height = static_cast<std::int32_t>(std::min<std::int64_t>(std::abs(height), INT32_MAX));
  const int planes = reader.u16();
  header.bits = reader.u16();
  if (header.width <= 0 || height == 0 || planes != 1) unsupported();

  std::uint32_t colorCount = 0;
  if (!core) {
    header.packing = reader.u32();
    reader.skip(4);  // size of the pixels
    header.dpiX = dpi(reader.i32());
    header.dpiY = dpi(reader.i32());
    colorCount = reader.u32();
    reader.skip(4);  // important colours
  }
  if (!isKnown(header.bits, header.packing)) unsupported();

  header.masks = readMasks(header, size, reader);
  // Masks may stand inside a long header or behind a usual one. With 40 bytes and three masks the
  // reader is already at 52 and stays there; with 124 bytes it skips the rest of the header.
  reader.seek(std::max(reader.position(), start + size));
  if (header.bits <= 8) header.colors = readColors(reader, colorCount, 1u << header.bits, core);
  return header;
}

Bitmap DibHeader::readPixels(std::span<const std::byte> bytes, std::int64_t enough) const {
  const bool packed = packing == runs8 || packing == runs4;
  if (packed) {
    checkPackedSize(width, height, bytes.size(), 128);
  } else if (rowBytes() > static_cast<std::int64_t>(bytes.size()) / height) {
    truncated();
  }

  const bool alpha = masks[3] != 0 || multiplied;
  BitmapRows rows({width, height}, alpha ? Bitmap::Format::argb : Bitmap::Format::rgb, enough);
  std::optional<RunReader> runs;
  if (packed) runs.emplace(*this, bytes);
  for (int y = 0; y < height; ++y) {
    // Rows are read in the order of the file, so BitmapRows gets them strictly downwards or
    // strictly upwards, as it needs when it shrinks.
    std::uint32_t* const to = rows.row(topDown ? y : height - 1 - y);
    if (runs) {
      const std::vector<std::uint8_t>& values = runs->nextRow();
      for (int x = 0; x < width; ++x) to[x] = colors[values[x]];
    } else {
      const auto row = bytes.subspan(static_cast<std::size_t>(rowBytes()) * y);
      unpackRow(*this, reinterpret_cast<const std::uint8_t*>(row.data()), to);
    }
  }
  Bitmap bitmap = rows.finish();
  bitmap.setDpi(dpiX, dpiY);
  return bitmap;
}

Bitmap readBmp(std::span<const std::byte> file, std::int64_t enough) {
  ByteReader reader(file);
  reader.skip(10);
  const std::uint32_t pixels = reader.u32();
  const DibHeader header = DibHeader::read(reader);
  // The offset counts from the start of the file, wherever the header and its colours ended.
  reader.seek(pixels);
  return header.readPixels(reader.take(reader.left()), enough);
}

void writeDib(const Bitmap& bitmap, const ByteSink& sink) {
  constexpr std::size_t pixelSize = 3;
  const std::size_t rowSize = (std::size_t(bitmap.width()) * pixelSize + 3) / 4 * 4;
  // A row of four pixels has 12 bytes, but the last pixel is written to bytes 9 to 12, which takes
  // a thirteenth. Going from left to right, each pixel overwrites the surplus zero of the one
  // before.
  std::vector<std::uint8_t> row(rowSize + 1);  // pixels are written as four bytes
  const auto pixelsPerMetre = [](double dpi) {
    return static_cast<std::int32_t>(std::lround(dpi * inchesPerMetre));
  };

  ByteWriter header;
  header.put(infoHeaderSize);
  header.put<std::int32_t>({bitmap.width(), bitmap.height()});
  header.put<std::uint16_t>({1, static_cast<std::uint16_t>(8 * pixelSize)});
  header.put<std::uint32_t>({plain, static_cast<std::uint32_t>(rowSize * bitmap.height())});
  header.put<std::int32_t>({pixelsPerMetre(bitmap.dpiX()), pixelsPerMetre(bitmap.dpiY()), 0, 0});
  sink(header.bytes());

  // The height in the header is positive, which means that the bottom row comes first.
  for (int y = bitmap.height() - 1; y >= 0; --y) {
    for (std::size_t x = 0; x < std::size_t(bitmap.width()); ++x) {
      const std::uint32_t pixel = bitmap.row(y)[x];
      const std::uint32_t color = onWhite(pixel) & 0xFFFFFF;
      std::memcpy(&row[x * pixelSize], &color, sizeof color);
    }
    sink(std::as_bytes(std::span(row).first(rowSize)));
  }
}

void writeBmp(const Bitmap& bitmap, const ByteSink& sink) {
  constexpr std::uint32_t start = fileHeaderSize + infoHeaderSize;
  // Must agree with the row size in writeDib(), since the file size is announced before the rows
  // are written: 5 by 2 pixels have rows of 16 bytes, so 54 + 32 = 86.
  const std::size_t rowSize = (std::size_t(bitmap.width()) * 3 + 3) / 4 * 4;
  ByteWriter header;
  header.put({'B', 'M'});
  header.put<std::uint32_t>(
      {static_cast<std::uint32_t>(start + rowSize * bitmap.height()), 0, start});
  sink(header.bytes());
  writeDib(bitmap, sink);
}

}  // namespace platform

/*
 * Reads one picture out of an icon file: the directory is read whole, the entry of the best rank
 * chosen, and its bytes decoded as a PNG or as a bitmap with a mask. The mask makes pixels
 * transparent where the colours bring no alpha of their own.
 */
#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "platform/graphics/formats/bmp.h"
#include "platform/graphics/formats/image_formats.h"

namespace platform {
namespace {

constexpr int usualSize = 32;

// Of the widths 16, 32 and 48, 32 wins. Without it 48 does: both others are 16 away, and the wider
// goes first.
struct Entry {
  int width;
  int bits;
  std::uint32_t size;
  std::uint32_t offset;

  // The first is best: as wide as icons usually are, then with the most colours.
  auto rank() const { return std::tuple(std::abs(width - usualSize), -width, -bits); }
};

// Goes through the pixels as one block, so the rows have to lie in memory without gaps.
bool hasAlpha(const Bitmap& bitmap) {
  const std::uint32_t* pixels = bitmap.row(0);
  const std::size_t count = std::size_t(bitmap.width()) * bitmap.height();
  return std::any_of(pixels, pixels + count, [](std::uint32_t pixel) { return pixel >> 24 != 0; });
}

// The colours and below them a mask, in which a 1 is a transparent pixel. Colours of 32 bits have
// alpha, unless all of it is 0.
Bitmap readColorsAndMask(std::span<const std::byte> bytes) {
  ByteReader reader(bytes);
  DibHeader header = DibHeader::read(reader);
  // The header counts the rows of colours and mask together: 64 for an icon 32 high.
  header.height /= 2;
  if (header.height == 0 || header.packing != 0) {
    throw ImageError(ImageError::Cause::unsupported, "The icon is of an unknown kind.");
  }
  const auto pixels = reader.take(reader.left());
  if (header.bits == 32) {
    header.masks[3] = 0xFF000000;
    Bitmap icon = header.readPixels(pixels);
    if (hasAlpha(icon)) return icon;
    // Without alpha the colours are read again as opaque, and the mask decides.
    header.masks[3] = 0;
  }
  const Bitmap colors = header.readPixels(pixels);

  DibHeader maskHeader = header;
  maskHeader.bits = 1;
  maskHeader.masks = {};
  maskHeader.colors = {0xFF000000, 0xFFFFFFFF};
  // The mask follows the padded rows of colours: 32 x 32 pixels of 4 bits take 16 bytes a row, so
  // it begins at 512. Reading the colours first has made sure that so many bytes exist; subspan()
  // doesn't check.
  const Bitmap mask = maskHeader.readPixels(
      pixels.subspan(static_cast<std::size_t>(header.rowBytes() * header.height)));

  Bitmap icon(header.width, header.height);
  for (int y = 0; y < icon.height(); ++y) {
    for (int x = 0; x < icon.width(); ++x) {
      icon.row(y)[x] = mask.row(y)[x] == 0xFF000000 ? colors.row(y)[x] : 0;
    }
  }
  return icon;
}

}  // namespace

Bitmap readIco(std::span<const std::byte> file, std::int64_t enough) {
  ByteReader reader(file);
  reader.skip(4);
  std::vector<Entry> entries(reader.u16());
  for (Entry& entry : entries) {
    entry.width = reader.u8();
    // The width is a single byte, in which 0 stands for 256.
    if (entry.width == 0) entry.width = 256;
    reader.skip(5);  // height, colours, planes
    entry.bits = reader.u16();
    entry.size = reader.u32();
    entry.offset = reader.u32();
  }
  const auto best = std::ranges::min_element(entries, {}, &Entry::rank);
  if (best == entries.end()) {
    throw ImageError(ImageError::Cause::unsupported, "The icon file holds no icon.");
  }
  reader.seek(best->offset);
  const auto icon = reader.take(best->size);
  // 0x89 is the first byte of a PNG file. The size and offset come from the file, and the reader
  // throws if they lead beyond its end.
  return icon.size() > 0 && icon[0] == std::byte{0x89} ? readPng(icon, enough)
                                                       : readColorsAndMask(icon);
}

}  // namespace platform

/*
 * Reads the first frame of a GIF and writes a bitmap as a GIF of one frame, both through giflib
 * and in memory. Reading goes to the frame's description, checks the sizes, then turns each line
 * of indexes into colours and puts it at its place on the screen. giflib keeps its place in the
 * data, so descriptions and lines have to be fetched in the order of the file. Writing reduces the
 * colours to a palette, and the sink gets the finished file in one piece.
 */
#include <gif_lib.h>

#include <algorithm>
#include <bit>
#include <memory>
#include <vector>

#include "platform/graphics/formats/bitmap_rows.h"
#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/formats/palette.h"

namespace platform {
namespace {

constexpr int largestSide = 65535;
// With this, a frame of 4096 x 4096 pixels needs a file of at least 4096 bytes.
constexpr std::int64_t gifPixelsPerByte = 4096;

[[noreturn]] void gifEndsEarly() {
  throw ImageError(ImageError::Cause::truncated, "The GIF file ends early.");
}

// UserData points to the span of bytes not yet read, and each call cuts off what it hands over. At
// the end the count is smaller than asked for, from which giflib sees that the data is over.
int readBytes(GifFileType* gif, GifByteType* to, int size) {
  auto& rest = *static_cast<std::span<const std::byte>*>(gif->UserData);
  const std::size_t count = std::min(rest.size(), static_cast<std::size_t>(size));
  std::copy_n(rest.data(), count, reinterpret_cast<std::byte*>(to));
  rest = rest.subspan(count);
  return static_cast<int>(count);
}

// Goes to the first frame and gives its transparent index, or -1.
int findFrame(GifFileType* gif) {
  int transparent = NO_TRANSPARENT_COLOR;
  for (;;) {
    GifRecordType type;
    if (DGifGetRecordType(gif, &type) == GIF_ERROR) gifEndsEarly();
    if (type == IMAGE_DESC_RECORD_TYPE) break;
    if (type == TERMINATE_RECORD_TYPE) {
      throw ImageError(ImageError::Cause::unsupported, "The GIF file holds no picture.");
    }
    int code = 0;
    GifByteType* extension = nullptr;
    if (DGifGetExtension(gif, &code, &extension) == GIF_ERROR) gifEndsEarly();
    // An extension is a chain of blocks that has to be read to its end before the next record. The
    // first byte of a block is its length, so the data begins at 1. If several blocks tell a
    // transparent index, the last before the frame counts.
    while (extension != nullptr) {
      GraphicsControlBlock control;
      if (code == GRAPHICS_EXT_FUNC_CODE &&
          DGifExtensionToGCB(extension[0], extension + 1, &control) == GIF_OK) {
        transparent = control.TransparentColor;
      }
      if (DGifGetExtensionNext(gif, &extension) == GIF_ERROR) gifEndsEarly();
    }
  }
  // Fills gif->Image, from which readGif() and colorsOf() take the frame's place and colours.
  if (DGifGetImageDesc(gif) == GIF_ERROR) gifEndsEarly();
  return transparent;
}

// The frame's rows in the order in which the file holds them.
std::vector<int> rowOrder(const GifImageDesc& frame) {
  std::vector<int> rows;
  if (!frame.Interlace) {
    for (int y = 0; y < frame.Height; ++y) rows.push_back(y);
    return rows;
  }
  // Ten interlaced rows come as 0, 8, 4, 2, 6, 1, 3, 5, 7, 9.
  constexpr struct {
    int first;
    int step;
  } passes[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
  for (const auto& pass : passes) {
    for (int y = pass.first; y < frame.Height; y += pass.step) rows.push_back(y);
  }
  return rows;
}

// The frame's own colours go before those of the screen. There are 256 entries whatever the map
// holds, so that an index of one byte can't lead outside; those without a colour are opaque black.
std::vector<std::uint32_t> colorsOf(const GifFileType& gif, int transparent) {
  const ColorMapObject* map = gif.Image.ColorMap != nullptr ? gif.Image.ColorMap : gif.SColorMap;
  std::vector<std::uint32_t> colors(256, 0xFF000000);
  for (int i = 0; map != nullptr && i < map->ColorCount; ++i) {
    colors[i] = argb(255, map->Colors[i].Red, map->Colors[i].Green, map->Colors[i].Blue);
  }
  if (transparent >= 0) colors[transparent] = 0;
  return colors;
}

int writeBytes(GifFileType* gif, const GifByteType* from, int size) {
  auto& bytes = *static_cast<std::vector<std::byte>*>(gif->UserData);
  const auto* start = reinterpret_cast<const std::byte*>(from);
  bytes.insert(bytes.end(), start, start + size);
  return size;
}

}  // namespace

Bitmap readGif(std::span<const std::byte> file, std::int64_t enough) {
  // giflib keeps a pointer to this span, so it has to live longer than `gif`.
  std::span<const std::byte> rest = file;
  const std::unique_ptr<GifFileType, void (*)(GifFileType*)> gif(
      DGifOpen(&rest, readBytes, nullptr), [](GifFileType* open) { DGifCloseFile(open, nullptr); });
  if (!gif) gifEndsEarly();
  const int transparent = findFrame(gif.get());
  const GifImageDesc& frame = gif->Image;
  const Rect place{frame.Left, frame.Top, frame.Width, frame.Height};
  // A screen without a size becomes just large enough for the frame at its offset.
  const Rect screen{0, 0, gif->SWidth > 0 ? gif->SWidth : place.right(),
                    gif->SHeight > 0 ? gif->SHeight : place.bottom()};
  // The frame decides the length of `line` and the screen that of the bitmap, so both are checked
  // before memory is taken.
  checkPackedSize(place.width, place.height, file.size(), gifPixelsPerByte);
  checkPackedSize(screen.width, screen.height, file.size(), gifPixelsPerByte);

  const Rect shown = intersection(place, screen);
  // A frame of 10 x 10 on a screen of 20 x 20 leaves pixels uncovered, which needs alpha even
  // without a transparent index.
  const bool opaque = transparent < 0 && shown == screen;
  // Interlaced rows don't come from top to bottom, so such a picture is read whole instead of
  // being shrunk on the way.
  BitmapRows rows({screen.width, screen.height},
                  opaque ? Bitmap::Format::rgb : Bitmap::Format::argb,
                  frame.Interlace ? wholePicture : enough);
  const std::vector<std::uint32_t> colors = colorsOf(*gif, transparent);
  std::vector<GifPixelType> line(static_cast<std::size_t>(place.width));
  for (const int row : rowOrder(frame)) {
    if (DGifGetLine(gif.get(), line.data(), place.width) == GIF_ERROR) gifEndsEarly();
    const int y = place.y + row;
    // Not the end of the loop: if five rows are shown of ten interlaced ones, row 8 is outside,
    // but row 4 comes after it. The line had to be decoded all the same to reach the next.
    if (y >= shown.bottom()) continue;
    std::uint32_t* const to = rows.row(y);
    for (int x = shown.x; x < shown.right(); ++x) to[x] = colors[line[x - place.x]];
  }
  return rows.finish();
}

void writeGif(const Bitmap& bitmap, const ByteSink& sink) {
  const int width = bitmap.width();
  const int height = bitmap.height();
  if (std::max(width, height) > largestSide) {
    throw ImageError(ImageError::Cause::tooLarge, "The picture is too large for a GIF file.");
  }
  const Palette palette(bitmap);
  std::vector<GifColorType> colors;
  for (const Argb color : palette.colors()) {
    colors.push_back({static_cast<GifByteType>(redOf(color)),
                      static_cast<GifByteType>(greenOf(color)),
                      static_cast<GifByteType>(blueOf(color))});
  }
  // giflib takes maps whose length is a power of two: five colours are filled up to eight, a
  // single one to two.
  colors.resize(std::bit_ceil(std::max<std::size_t>(colors.size(), 2)));
  const int colorCount = static_cast<int>(colors.size());
  const std::unique_ptr<ColorMapObject, void (*)(ColorMapObject*)> map(
      GifMakeMapObject(colorCount, colors.data()), GifFreeMapObject);

  std::vector<std::byte> bytes;
  GifFileType* gif = EGifOpen(&bytes, writeBytes, nullptr);
  if (!map || gif == nullptr) throw std::bad_alloc();
  // The frame gets no map of its own and so uses that of the screen.
  EGifPutScreenDesc(gif, width, height, GifBitSize(colorCount), 0, map.get());
  EGifPutImageDesc(gif, 0, 0, width, height, false, nullptr);
  std::vector<GifPixelType> line(static_cast<std::size_t>(width));
  for (int y = 0; y < height; ++y) {
    std::transform(bitmap.row(y), bitmap.row(y) + width, line.begin(),
                   [&palette](std::uint32_t pixel) { return palette.indexOf(onWhite(pixel)); });
    EGifPutLine(gif, line.data(), width);
  }
  // Writes the end of the file and frees `gif`, so the bytes are complete only after it.
  EGifCloseFile(gif, nullptr);
  sink(bytes);
}

}  // namespace platform

/*
 * Paints into a white bitmap in memory and answers questions about its pixels. Painting happens
 * once, in the constructor; what follows only reads the bitmap.
 */
#include "support/picture.h"

#include <algorithm>
#include <ostream>

#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"

namespace support {

Picture::Picture(YcClientId client, Handle view, int width, int height)
    : Picture(width, height, [&](int64_t context) {
        check(ycRepaintViewHDC(client, view, context, 0, 0, 0, 0), "painting");
      }) {}

Picture::Picture(int width, int height, const std::function<void(int64_t)>& paint)
    : bitmap_(width, height, platform::Bitmap::Format::rgb) {
  bitmap_.clear(0xFFFFFFFF);
  platform::BitmapContext context(bitmap_);
  paint(context.handle());
}

std::optional<Picture::Box> Picture::boxOf(uint32_t rgb, Box within) const {
  std::optional<Box> box;
  for (int y = within.top; y <= std::min(within.bottom, bitmap_.height() - 1); ++y) {
    for (int x = within.left; x <= std::min(within.right, bitmap_.width() - 1); ++x) {
      if (rgbAt(x, y) != rgb) continue;
      if (!box) box = Box{x, y, x, y};
      // Rows come from the top down, so the top stays as first found and the current y is the
      // lowest so far. Pixels at (3, 1) and (1, 2) give 1,1 to 3,2.
      box = Box{std::min(box->left, x), box->top, std::max(box->right, x), y};
    }
  }
  return box;
}

int Picture::count(uint32_t rgb) const {
  // The stored pixels are opaque, so the colour gets its top byte filled before it is compared.
  return static_cast<int>(
      std::count(bitmap_.row(0), bitmap_.row(bitmap_.height()), rgb | 0xFF000000));
}

void Picture::save(const std::filesystem::path& png) const {
  platform::saveImage(bitmap_, platform::ImageKind::png, png);
}

bool Picture::operator==(const Picture& other) const {
  // The widths have to be compared too, because the ranges differ only in their number of pixels:
  // 2 by 6 and 3 by 4 both have 12.
  return bitmap_.width() == other.bitmap_.width() &&
         std::equal(bitmap_.row(0), bitmap_.row(bitmap_.height()), other.bitmap_.row(0),
                    other.bitmap_.row(other.bitmap_.height()));
}

std::ostream& operator<<(std::ostream& out, const Picture::Box& box) {
  return out << box.left << ',' << box.top << " to " << box.right << ',' << box.bottom;
}

}  // namespace support

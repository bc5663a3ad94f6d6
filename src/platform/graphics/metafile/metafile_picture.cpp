/*
 * Tells EMF and WMF files by their first bytes and plays them through the reader that fits. The
 * constructor settles which bytes are kept, and size_ is taken from these. The kind is not stored:
 * draw() finds it anew from file_, so both must stay as the constructor left them.
 */
#include "platform/graphics/metafile/metafile_picture.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "platform/graphics/metafile/emf/emf_reader.h"
#include "platform/graphics/metafile/wmf/wmf_reader.h"
#include "platform/graphics/raster_graphics.h"

namespace platform {
namespace {

using namespace std::string_view_literals;

std::string_view textOf(std::span<const std::byte> file) {
  return {reinterpret_cast<const char*>(file.data()), file.size()};
}

bool isEmf(std::span<const std::byte> file) {
  const std::string_view text = textOf(file);
  // The literal needs its sv, as a plain one would end at the first zero byte. The length is
  // tested before substr, which throws when it starts beyond the end.
  return text.starts_with("\1\0\0\0"sv) && text.size() > 44 && text.substr(40, 4) == " EMF";
}

bool isWmf(std::span<const std::byte> file) {
  // The first is placeableKey with its lowest byte in front.
  const auto starts = {"\xD7\xCD\xC6\x9A"sv, "\1\0\x09\0\0\1"sv, "\1\0\x09\0\0\3"sv,
                       "\2\0\x09\0\0\3"sv};
  return std::ranges::any_of(starts,
                             [text = textOf(file)](auto start) { return text.starts_with(start); });
}

}  // namespace

bool MetafilePicture::recognises(std::span<const std::byte> file) {
  return isEmf(file) || isWmf(file);
}

MetafilePicture::MetafilePicture(std::vector<std::byte> file) : file_(std::move(file)) {
  if (isWmf(file_)) {
    std::vector<std::byte> emf = embeddedEmf(file_);
    // From here on the picture is the EMF, also for bytes() and draw(). What does not start like
    // an EMF is dropped, and the WMF stays.
    if (isEmf(emf)) file_ = std::move(emf);
  }
  size_ = isEmf(file_) ? sizeOfEmf(file_) : sizeOfWmf(file_);
}

void MetafilePicture::draw(Graphics& graphics, const RectF& target) const {
  const SavedState saved(graphics);
  graphics.turnBack(target);
  if (isEmf(file_)) {
    drawEmf(file_, graphics, target);
  } else {
    drawWmf(file_, graphics, target);
  }
}

Bitmap MetafilePicture::toPixels(Size size) const {
  Bitmap bitmap(size.width, size.height);
  RasterGraphics graphics(bitmap);
  graphics.setSmoothing(true);
  draw(graphics, {0, 0, 1.0 * size.width, 1.0 * size.height});
  return bitmap;
}

}  // namespace platform

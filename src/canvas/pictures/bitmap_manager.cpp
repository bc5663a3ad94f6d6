/*
 * Decodes one picture, from a file or from the bitmap of a device context, and draws it into a box
 * given in world units. getSize and draw both go through load, which reads the file on first need
 * and keeps the result in picture_. A screen painter gets the picture on its graphics, as metafile
 * records or as pixels; other painters are handed a bitmap. Pixel files are decoded to a limited
 * number of pixels and read again when a larger box needs more. An image error while drawing stays
 * with the picture until that is replaced.
 */
#include "canvas/pictures/bitmap_manager.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <system_error>
#include <utility>
#include <vector>

#include "canvas/color.h"
#include "canvas/painter.h"
#include "canvas/pictures/bitmap.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/metafile/metafile_picture.h"

namespace canvas {
namespace {

KlBmManager::Status statusOf(platform::ImageError::Cause cause) {
  switch (cause) {
    case platform::ImageError::Cause::truncated:
      return KlBmManager::truncated;
    case platform::ImageError::Cause::tooLarge:
      return KlBmManager::outOfMemory;
    default:
      return KlBmManager::unsupported;
  }
}

std::optional<platform::Argb> transparentColorOf(const platform::Bitmap& bitmap,
                                                 std::int32_t option) {
  // The special values are tested before the split, since they would split too: 333444555 into
  // 333, 444 and 555.
  if (option == KlBmManager::opaque) return std::nullopt;
  if (option != KlBmManager::likeFirstPixel) {
    // 255128000 gives red 255, green 128 and blue 0.
    return KlColor(option / 1000000, option / 1000 % 1000, option % 1000).getARGBValue();
  }
  if (bitmap.format() == platform::Bitmap::Format::argb) return std::nullopt;
  return bitmap.pixel(0, 0);
}

}  // namespace

// make_unique fills the fields by position, in read and in setImage, so their order must stay.
struct KlBmManager::Picture {
  foundation::KlString fileName;
  std::optional<platform::MetafilePicture> metafile;
  platform::Bitmap bitmap;           // of a file: no more pixels than were needed
  std::vector<std::byte> jpeg = {};  // the file, when it can be embedded
  std::int64_t enough = enoughForScreen;
  Status status = success;  // another once drawing it has failed

  static constexpr std::int64_t enoughForScreen = 1 << 20;

  static std::unique_ptr<Picture> read(const foundation::KlString& fileName) {
    std::vector<std::byte> file = platform::readImageFile(fileName.toUtf8());
    auto picture = std::make_unique<Picture>(fileName);
    if (platform::MetafilePicture::recognises(file)) {
      picture->metafile.emplace(file);
    } else {
      picture->bitmap = platform::decodeImage(file, enoughForScreen);
      // The bytes are moved only after decoding, which still needs them.
      if (platform::isPlainJpeg(file)) picture->jpeg = std::move(file);
    }
    return picture;
  }

  platform::Size size() const { return metafile ? metafile->size() : bitmap.fileSize(); }

  // About so many pixels, whatever size the file claims for itself.
  const platform::Bitmap& pixels(SizeDv wanted) {
    constexpr int largestSide = 4096;
    const platform::Size size{std::clamp(wanted.width, 1, largestSide),
                              std::clamp(wanted.height, 1, largestSide)};
    // A metafile is rendered at exactly the size asked for and the result is kept, so drawing at
    // that size again needs no new rendering.
    if (metafile && bitmap.size() != size) bitmap = metafile->toPixels(size);
    if (bitmap.size() != bitmap.fileSize()) refine(std::int64_t{size.width} * size.height);
    return bitmap;
  }

  // Reads the file once more when it was shrunk too far. One that has gone since stays as it is.
  void refine(std::int64_t wanted) {
    if (wanted <= enough) return;
    // From the first limit of 1048576, a wish for 1200 x 1000 pixels raises it to 2400000, and
    // 1500 x 1500 later needs no reading. It is raised before the file is read, so a failed
    // reading is not repeated for the same size.
    enough = 2 * wanted;  // the next ones may be a little larger
    try {
      bitmap = platform::loadImage(fileName.toUtf8(), enough);
    } catch (const platform::ImageError&) {
    } catch (const std::system_error&) {
    }
  }

  // For a file that holds pixels: no finer than print, nor than the picture's own.
  const platform::Bitmap& pixelsForFile(SizeWd box) {
    const platform::Size own = size();
    // A box 1000 units wide comes to 118.1 dots, rounded up to 119; a picture of 80 pixels still
    // gives only 80.
    const SizeDv dots = inPrint(box);
    return pixels({std::min(own.width, dots.width), std::min(own.height, dots.height)});
  }

  void draw(const KlCanvas& canvas, const AreaDv& area, SizeWd size,
            std::int32_t transparentColor) {
    platform::Graphics& graphics = *canvas.graphics();
    const platform::RectF target{double(area.x), double(area.y), double(area.width),
                                 double(area.height)};
    // The units of a metafile are far finer than print.
    const bool isInMetafile = canvas.isPrinterCanvas() && canvas.getOutputType() != printerOutput;
    const SizeDv wanted = isInMetafile ? inPrint(size) : SizeDv{area.width, area.height};
    const bool grey = canvas.isMonochrome();
    // Greying is done by drawImage, so a monochrome canvas gets pixels even from a metafile.
    if (metafile && !grey && !isLongerThanPixels(wanted)) {
      return metafile->draw(graphics, target);
    }
    const platform::Bitmap& image = pixels(wanted);
    // The decoded image can be smaller than the file's picture, so the source is measured on the
    // image itself.
    const platform::RectF source{0, 0, double(image.width()), double(image.height())};
    graphics.drawImage(
        image, target, source,
        {.transparent = transparentColorOf(image, transparentColor), .grey = grey, .jpeg = jpeg});
  }

 private:
  static SizeDv inPrint(SizeWd box) {
    constexpr double dotsPerUnit = 300 / 2540.0;
    const auto dots = [](double length) {
      return static_cast<int>(std::ceil(length * dotsPerUnit));
    };
    return {dots(box.width), dots(box.height)};
  }

  // What is printed or exported takes in all records of a metafile, wherever that is shown. So a
  // chart that shows its own export several times would grow with each further one. On the screen
  // it would take longer with each.
  bool isLongerThanPixels(SizeDv dots) const {
    // At 100 x 100 dots the pixels take 40000 bytes, so the limit is 65536; at 400 x 300 it is
    // 480000. A metafile of 100000 bytes is thus drawn as pixels in the first case and as records
    // in the second.
    constexpr std::int64_t harmless = 64 * 1024, bytesPerPixel = 4;
    const std::int64_t pixels = std::int64_t{dots.width} * dots.height;
    return static_cast<std::int64_t>(metafile->bytes()) >
           std::max(harmless, pixels * bytesPerPixel);
  }
};

KlBmManager::KlBmManager() = default;
// Defined here because the unique_ptr needs the complete Picture to delete it.
KlBmManager::~KlBmManager() = default;

void KlBmManager::setFileName(const foundation::KlString& name) {
  if (name == fileName_) return;
  fileName_ = name;
  // With a bitmap by handle, picture_ holds that bitmap and must stay; the new name counts once
  // setImage(0) has dropped it.
  if (image_ == 0) picture_.reset();
}

bool KlBmManager::setImage(std::int64_t handle) {
  platform::BitmapContext* context = nullptr;
  if (handle != 0) {
    context = dynamic_cast<platform::BitmapContext*>(platform::DeviceContext::find(handle));
    // Tested before a member changes, so a bad handle leaves the old picture in place. The cast
    // also gives null for a device context of another kind.
    if (!context || context->bitmap().empty()) return false;
  }
  image_ = handle;
  picture_ =
      context ? std::make_unique<Picture>(foundation::KlString(), std::nullopt, context->bitmap())
              : nullptr;
  return true;
}

bool KlBmManager::load() {
  // A picture that failed while drawing keeps failing here. A failed reading leaves picture_ null
  // instead, so the next call tries the file again.
  status_ = picture_ ? picture_->status : success;
  if (picture_) return status_ == success;
  try {
    picture_ = Picture::read(fileName_);
  } catch (const platform::ImageError& error) {
    status_ = statusOf(error.cause());
  } catch (const std::system_error&) {
    status_ = unsupported;
  } catch (const std::bad_alloc&) {
    status_ = outOfMemory;
  }
  return status_ == success;
}

std::optional<SizeDv> KlBmManager::getSize() {
  if (!load()) return std::nullopt;
  const platform::Size size = picture_->size();
  return SizeDv{size.width, size.height};
}

bool KlBmManager::draw(KlPainter& painter, PointWd corner, SizeWd size,
                       std::int32_t transparentColor) {
  if (size.width == 0 || size.height == 0) {
    status_ = emptyTarget;
    return false;
  }
  constexpr int smallest = 3;
  const KlCanvas& canvas = painter.getCanvas();
  const PointDv at = canvas.wdToDv(corner);
  const SizeDv extent{canvas.lengthWdToDvX(size.width), canvas.lengthWdToDvY(size.height)};
  // Too small to show: the file is not even read, and status_ keeps its earlier value.
  if (extent.width < smallest || extent.height < smallest) return false;

  if (!load()) return false;
  AreaDv area{at.x, at.y, extent.width + 1, extent.height + 1};
  try {
    if (!painter.isScreenPainter()) {
      // at is the top corner; where y grows upwards, the area has to start at the lower edge.
      if (canvas.has(KlCanvas::yUpwards)) area.y -= extent.height;
      painter.drawBitmap(KlBitmap(picture_->pixelsForFile(size)), area);
      return true;
    }
    if (!canvas.graphics()) return false;
    picture_->draw(canvas, area, size, transparentColor);
    return true;
  } catch (const platform::ImageError& error) {
    // Stored in the picture as well, because load resets status_ from there at the next call.
    status_ = picture_->status = statusOf(error.cause());
    return false;
  }
}

}  // namespace canvas

/*
 * Draws a chart or its pages into bitmaps and saves them as picture files. prepareOutput settles
 * the size in pixels and the height of a stripe; then beginDrawing and endDrawing alternate for as
 * long as endDrawing answers 1. A PNG is written stripe by stripe, so it never needs the whole
 * picture in memory, while the other formats get one bitmap that is saved at the end. Errors are
 * kept by setError, and the later steps check for them before they go on.
 */
#include "canvas/files/export_canvas.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <limits>
#include <new>
#include <optional>
#include <stdexcept>
#include <system_error>

#include "canvas/files/file_name.h"
#include "canvas/print/printer_properties.h"
#include "foundation/core/format_number.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/formats/png_writer.h"
#include "platform/graphics/raster_graphics.h"
#include "platform/output_file.h"
#include "platform/side_thread.h"
#include "platform/utf8.h"

namespace canvas {
namespace {

constexpr std::int32_t notSaved = 8;
constexpr std::uint32_t paperWhite = 0xFFFFFFFF;
constexpr int bytesPerPixel = 3;

struct Format {
  std::int32_t kind;
  std::u16string_view extension;
  platform::ImageKind image;
};
constexpr Format formats[] = {{jpegOutput, u".jpg", platform::ImageKind::jpeg},
                              {bmpOutput, u".bmp", platform::ImageKind::bmp},
                              {tiffOutput, u".tif", platform::ImageKind::tiff},
                              {gifOutput, u".gif", platform::ImageKind::gif},
                              {pngOutput, u".png", platform::ImageKind::png}};

// Null for a kind without a picture format: splitName then adds no extension, and saveBitmap
// reports an error.
const Format* findFormat(std::int32_t kind) {
  const auto found = std::find_if(std::begin(formats), std::end(formats),
                                  [kind](const Format& format) { return format.kind == kind; });
  return found == std::end(formats) ? nullptr : found;
}

// The length of a format such as "%03d" at the start of the text; 0 when there is none.
std::size_t pageFormatLength(std::u16string_view text) {
  // The result is used as a format for one number, so a second percent sign anywhere rules it out.
  if (!text.starts_with(u'%') || text.find(u'%', 1) != text.npos) return 0;
  // In "%03d_a" this stops at the d, index 3, and the length is 4. "%03ld" has 5, and "%s" has 0.
  std::size_t end = text.find_first_not_of(u"0123456789-+#", 1);
  if (end != text.npos && text[end] == u'l') ++end;
  return end < text.size() && text[end] == u'd' ? end + 1 : 0;
}

foundation::KlString withReason(const char* message, const std::system_error& error) {
  return foundation::KlString(message + ("\n--\nOS returned: " + error.code().message()));
}

// Pixels, or bytes of them: numbers that are checked before they are used.
struct PixelSize {
  double width;
  double height;

  double bytes() const { return width * height * bytesPerPixel; }
  // A chart of many metres would be drawn for hours, and no program opens its picture.
  bool isPossible() const {
    constexpr double longest = std::numeric_limits<std::int32_t>::max();
    constexpr double mostPixels = std::int64_t{1} << 33;
    // A world without width or height leads to infinity or NaN here, and both fail these
    // comparisons.
    return width >= 1 && height >= 1 && std::max(width, height) <= longest &&
           width * height <= mostPixels;
  }
};

// A wanted width goes first, and a missing side follows from the proportions of the world. Without
// either, a width below -50 is a negated resolution and anything else means 100 dpi. The world has
// 2540 units to the inch: at -300, a world of 2540 x 1270 becomes 300 x 150 pixels.
PixelSize pixelSize(SizeDv wanted, SizeWd world) {
  const double width = world.width;
  const double height = world.height;
  if (wanted.width > 0) {
    return {double(wanted.width),
            wanted.height > 0 ? wanted.height : std::trunc(wanted.width * height / width)};
  }
  if (wanted.height > 0) {
    return {std::trunc(wanted.height * width / height), double(wanted.height)};
  }
  const int dpi = wanted.width < -50 ? -wanted.width : 100;
  return {std::ceil(width / 2540 * dpi), std::ceil(height / 2540 * dpi)};
}

// The largest of these proportions that keeps to a number of bytes.
PixelSize largestPixelSize(SizeWd world, double largestBytes) {
  const double ratio = double(world.width) / world.height;
  // From width * height * 3 = bytes and height = width / ratio. 12,000,000 bytes at a ratio of 4
  // give 4000 x 1000. Cutting off the fractions keeps the product below the limit.
  const double width = std::trunc(std::sqrt(largestBytes / bytesPerPixel * ratio));
  return {width, std::trunc(width / ratio)};
}

// A stripe that stays in the processor's cache is drawn and packed fastest.
double mostRowsOfStripe(double width, double largestBytes) {
  constexpr double handyPixels = 500'000, fewestRows = 64;
  // 2000 pixels of width give 250 rows; 10,000 would give 50 and are raised to 64. The limit of
  // bytes has the last word and can push the result down to 0, which prepareOutput refuses.
  const double handy = std::max(handyPixels / width, fewestRows);
  return std::trunc(std::min(handy, largestBytes / width / bytesPerPixel));
}

}  // namespace

struct KlExportCanvas::Picture {
  explicit Picture(SizeDv size)
      : bitmap(size.width, size.height, platform::Bitmap::Format::rgb), graphics(bitmap) {}

  // Declared before the graphics, which are constructed from it.
  platform::Bitmap bitmap;
  platform::RasterGraphics graphics;
};

struct KlExportCanvas::PngFile {
  // The writer's callback keeps `this`, so the object must stay where it is; the canvas holds it
  // by pointer.
  PngFile(const std::string& name, const platform::PngHeader& header)
      : file(name),
        writer([this](auto bytes) { file.write(bytes.data(), bytes.size()); }, header) {}

  // Packs a stripe while the next one is drawn. Answers the picture of the one before, for that.
  std::unique_ptr<Picture> packAside(std::unique_ptr<Picture> drawn, const platform::Rect& part) {
    // Until this returns, the thread may still read `packed`, so the swap has to come after it.
    packer.wait();
    std::swap(drawn, packed);
    packer.start([this, part] { writer.writeRows(packed->bitmap, part); });
    // Null the first time. beginDrawing then makes a second picture, and from there the two take
    // turns.
    return drawn;
  }

  platform::OutputFile file;
  platform::PngWriter writer;
  std::unique_ptr<Picture> packed;
  // Declared last and so destroyed first, before the picture and the writer that its job uses.
  platform::SideThread packer;
};

KlExportCanvas::KlExportCanvas(foundation::KlSystem* system, KlPrinterProperties* properties)
    : KlCanvas(system, properties->getOutputType()),
      fileName_(splitName(properties->getOutputFileName())) {}

// Defined here, where Picture and PngFile are complete types, as their unique_ptrs need.
KlExportCanvas::~KlExportCanvas() noexcept = default;

// File names

KlExportCanvas::FileName KlExportCanvas::splitName(const foundation::KlString& name) const {
  const std::u16string_view path = name;
  const std::size_t extension = extensionStart(path);
  FileName result;
  result.end = path.substr(extension);
  if (const Format* const format = findFormat(getOutputKind()); format && result.end.empty()) {
    result.end = format->extension;
  }
  // Without a percent sign, or with the first one inside the extension, the tail is empty and the
  // name has no page number.
  const std::size_t number = std::min(path.find(u'%'), extension);
  const std::u16string_view tail = path.substr(number, extension - number);
  const std::size_t length = pageFormatLength(tail);
  if (length == 0) {
    result.start = path.substr(0, extension);
  } else {
    // "out%03d_a.png" splits into "out", "%03d" and "_a.png".
    result.start = path.substr(0, number);
    result.pageFormat = platform::toUtf8(tail.substr(0, length));
    result.end.insert(0, tail.substr(length));
  }
  return result;
}

// In page mode each call counts a page, so it may be called just once per file: when a PNG is
// created, or when another format is saved.
std::string KlExportCanvas::nextFileName() {
  std::string name = platform::toUtf8(fileName_.start);
  if (has(usesPageMode)) name += foundation::formatNumber(fileName_.pageFormat, ++page_);
  return name + platform::toUtf8(fileName_.end);
}

// The size of the picture

void KlExportCanvas::prepareOutput(KlPrinterProperties* properties, SizeWd size) {
  SizeDv wanted = properties->bitmapSize;
  if (has(usesPageMode)) {
    size = {properties->getSheetWidthWd(), properties->getSheetHeightWd()};
    // The height then follows from the proportions of the sheet, even if one was asked for.
    if (wanted.width > 0) wanted.height = -1;
  }
  PixelSize pixels = pixelSize(wanted, size);
  const double limit = double(largestBitmap_);
  // Only a size that comes from a resolution is reduced, not one the caller asked for in pixels. A
  // PNG keeps its size, since the limit applies to its stripes.
  if (!isPng() && wanted.width <= 0 && wanted.height <= 0 && pixels.bytes() > limit) {
    pixels = largestPixelSize(size, limit);
  }
  const double rows = isPng() ? mostRowsOfStripe(pixels.width, limit) : pixels.height;
  // Has to come before the casts below, which are undefined for numbers that don't fit.
  if (size.width < 1 || size.height < 1 || !pixels.isPossible() || rows < 1) {
    foundation::KlString reason("Bitmap could not be allocated! It would have ");
    reason.appendDouble(pixels.width, "%.0f");
    reason.append(u" x ");
    reason.appendDouble(pixels.height, "%.0f");
    reason.append(u" pixels.");
    return setError(Result::outOfMemory, reason);
  }
  size_ = {static_cast<std::int32_t>(pixels.width), static_cast<std::int32_t>(pixels.height)};
  paper_ = size;
  // All stripes but the last are as high as each other.
  const double stripes = std::ceil(pixels.height / rows);
  // 1001 rows at no more than 300 need 4 stripes: three of 251 and a last one of 248. Rounding up
  // can't exceed `rows`, which is a whole number.
  stripeHeight_ = static_cast<std::int32_t>(std::ceil(pixels.height / stripes));

  setDeviceSize(size_);
  if (!has(usesPageMode)) {
    fitZoom(false, {size.width + 1, size.height + 1});
    return;
  }
  setExtentWd(size);
  setScale({pixels.width / size.width, pixels.height / size.height});
  setPrinterProperties(properties);
  set(hasMargins, true);
}

std::int32_t KlExportCanvas::rowsOfStripe() const {
  // The last stripe may be lower than the others.
  return std::min(stripeHeight_, size_.height - drawnRows_);
}

// Drawing

void KlExportCanvas::makePicture() {
  try {
    // As high as a full stripe, even if fewer rows are left, so that the picture can be used
    // again.
    picture_ = std::make_unique<Picture>(SizeDv{size_.width, stripeHeight_});
  } catch (const std::bad_alloc&) {
    return setError(Result::outOfMemory, "Bitmap could not be allocated!");
  } catch (const std::length_error&) {
    return setError(Result::outOfMemory, "Bitmap could not be allocated!");
  }
  const auto dpi = [](std::int32_t pixels, std::int32_t world) {
    // The pixels per inch of paper, rounded: 800 pixels on 20320 units, which are 8 inches, give
    // 100.
    return std::floor(double(pixels) / world * 2540 + 0.5);
  };
  picture_->bitmap.setDpi(dpi(size_.width, paper_.width), dpi(size_.height, paper_.height));
}

// Answers -1 after an error, 0 when the picture is drawn in one go, and otherwise the height of
// the stripe in world units.
int KlExportCanvas::beginDrawing() {
  KlCanvas::beginDrawing();
  if (!has(usesPageMode)) {
    set(supportsAlpha, true);
    set(supportsGradients, true);
  }
  if (!picture_ && getErrorCode() == 0) makePicture();
  // The file is opened with the first stripe and stays open for the rest, so the page is counted
  // once.
  if (getErrorCode() == 0 && isPng() && !png_) {
    const platform::Bitmap& bitmap = picture_->bitmap;
    const std::string fileName = nextFileName();
    try {
      png_ = std::make_unique<PngFile>(fileName, platform::PngHeader{.width = size_.width,
                                                                     .height = size_.height,
                                                                     .dpiX = bitmap.dpiX(),
                                                                     .dpiY = bitmap.dpiY()});
    } catch (const std::system_error& error) {
      // It is the file that cannot be made.
      setError(Result::outOfMemory, foundation::KlString(fileName + ": " + error.code().message()));
    }
  }
  if (getErrorCode() != 0) return -1;

  platform::RasterGraphics& graphics = picture_->graphics;
  // A picture that is used again still shows an earlier stripe or page.
  graphics.clear(paperWhite);
  // Shifts the page up by the rows that are done, so that drawing code can use the coordinates of
  // the whole page for each stripe.
  graphics.setTransform(platform::Matrix::translation(0, -drawnRows_));
  setGraphics(&graphics);
  if (stripeHeight_ == size_.height) return 0;

  const bool margins = has(hasMargins);
  set(hasMargins, false);
  // Both edges are converted, not the height. The bottom of one stripe is then the top of the
  // next, and rounding leaves no gap between them.
  const std::int32_t top = dvToWd(PointDv{0, drawnRows_}).y;
  const std::int32_t bottom = dvToWd(PointDv{0, drawnRows_ + rowsOfStripe()}).y;
  set(hasMargins, margins);
  return bottom - top;
}

int KlExportCanvas::endDrawing() {
  // Before the picture is written, as writePng may hand it to the thread and put another in its
  // place.
  setGraphics(nullptr);
  KlCanvas::endDrawing();
  if (getErrorCode() == 0) {
    if (isPng()) {
      writePng();
    } else {
      saveBitmap();
    }
  }
  // After an error the PNG is given up without a commit, and the answer 0 ends the stripes.
  if (getErrorCode() != 0) png_.reset();
  return png_ ? 1 : 0;
}

void KlExportCanvas::writePng() {
  constexpr int fewStripes = 10;  // for which no thread pays
  const platform::Rect part{0, 0, size_.width, rowsOfStripe()};
  try {
    // Neither number changes between the stripes of a page, so all of them take the same way.
    if (size_.height > fewStripes * stripeHeight_) {
      picture_ = png_->packAside(std::move(picture_), part);
    } else {
      png_->writer.writeRows(picture_->bitmap, part);
    }
    drawnRows_ += part.height;
    if (drawnRows_ < size_.height) return;
    // The last stripe may still be in work, and the file can't be finished before its rows are
    // written.
    png_->packer.wait();
    png_->writer.finish();
    png_->file.commit();
    // Tells endDrawing that the page is complete, and lets beginDrawing open a new file for the
    // next one.
    png_.reset();
    drawnRows_ = 0;
  } catch (const std::system_error& error) {
    setError(Result::outOfMemory, withReason("Libpng could not write the file!", error));
  }
}

void KlExportCanvas::saveBitmap() {
  const Format* const format = findFormat(getOutputKind());
  if (!format) return setError(notSaved, "Unknown export format!");
  // The numbers in the message are those that callers know from their system.
  const auto fail = [this](std::int32_t code, int status, const std::string& reason) {
    std::string message = "Gdiplus::Bitmap->Save returned " + std::to_string(status) + "!";
    if (!reason.empty()) message += "\n--\nOS returned: " + reason;
    setError(code, foundation::KlString(message));
  };
  try {
    platform::saveImage(picture_->bitmap, format->image, nextFileName());
  } catch (const std::system_error& error) {
    // A refusal by the system gets its own error code and status 12; other system errors count as
    // not saved, with status 7.
    const bool denied = error.code().value() == EACCES || error.code().value() == EPERM;
    fail(denied ? Result::accessDenied : notSaved, denied ? 12 : 7, error.code().message());
  } catch (const std::bad_alloc&) {
    fail(Result::outOfMemory, 3, {});
  } catch (const platform::ImageError&) {
    fail(notSaved, 2, {});
  }
}

}  // namespace canvas

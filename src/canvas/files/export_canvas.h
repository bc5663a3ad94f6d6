#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "canvas/canvas.h"

namespace canvas {

// Draws into a bitmap and saves it as PNG, GIF, TIFF, BMP or JPEG; in page mode one file for each
// page. Large PNG files are drawn in stripes: endDrawing answers 1 until the last one. Nothing is
// thrown; failures leave an error code, and beginDrawing then answers −1.
class KlExportCanvas : public KlCanvas {
  KL_CLASS(1205, 1205)

 public:
  KlExportCanvas(foundation::KlSystem* system, KlPrinterProperties* properties);
  ~KlExportCanvas() noexcept override;

  void prepareOutput(KlPrinterProperties* properties, SizeWd size) override;
  int beginDrawing() override;
  int endDrawing() override;

  // How many bytes of 24-bit pixels are drawn at once.
  static constexpr std::int64_t largestBitmap = 50'000'000;
  void setLargestBitmap(std::int64_t bytes) { largestBitmap_ = bytes; }

 private:
  struct Picture;  // what is drawn on
  struct PngFile;

  // A name like "plan%03d_new.png": pages are numbered in the place of the format.
  struct FileName {
    std::u16string start;
    std::string pageFormat = "%d";
    std::u16string end;
  };
  FileName splitName(const foundation::KlString& name) const;
  std::string nextFileName();

  bool isPng() const { return getOutputKind() == pngOutput; }
  std::int32_t rowsOfStripe() const;  // the last one can be lower
  void makePicture();
  void writePng();
  void saveBitmap();

  std::int64_t largestBitmap_ = largestBitmap;
  FileName fileName_;
  std::int64_t page_ = 0;
  SizeDv size_;   // in pixels
  SizeWd paper_;  // as large as the file says that the picture is
  std::int32_t stripeHeight_ = 0;
  std::int32_t drawnRows_ = 0;  // those of earlier stripes
  std::unique_ptr<Picture> picture_;
  std::unique_ptr<PngFile> png_;
};

}  // namespace canvas

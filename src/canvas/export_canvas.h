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
  struct Picture;  // bitmap, graphics and the PNG file that is being written

  std::int64_t largestBitmap_ = largestBitmap;
  std::unique_ptr<Picture> picture_;
};

}  // namespace canvas

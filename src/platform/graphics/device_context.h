#pragma once

#include <span>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pen.h"
#include "platform/graphics/raster_graphics.h"
#include "platform/handle_table.h"

namespace platform {

// What a device answers about itself. The numbers are those that callers use.
enum class Capability {
  widthMillimetres = 4,
  heightMillimetres = 6,
  widthPixels = 8,  // of the part that can be printed on
  heightPixels = 10,
  bitsPerPixel = 12,
  planes = 14,
  colors = 24,  // -1 when there are more than 256
  dpiX = 88,
  dpiY = 90,
  pageWidth = 110,  // of the whole sheet, in pixels
  pageHeight = 111,
  pageOffsetX = 112,  // from the edge of the sheet to the part that can be printed on
  pageOffsetY = 113,
  blending = 120,  // bits of Blending
};

enum Blending { blendsPixelAlpha = 2, blendsGradients = 16 };

// Something to draw on, as it is handed to callers and comes back from them: a bitmap, a window or
// a printer.
class DeviceContext {
 public:
  DeviceContext();
  virtual ~DeviceContext();
  DeviceContext(const DeviceContext&) = delete;
  DeviceContext& operator=(const DeviceContext&) = delete;

  Handle handle() const { return handle_; }
  static DeviceContext* find(Handle handle);

  // Null while a printer has no job. Users save its state and restore it.
  virtual Graphics* graphics() = 0;
  // 0 for numbers that are not listed in Capability.
  virtual int capability(Capability what) const = 0;

 private:
  Handle handle_;
};

// The context of a bitmap, or of a window through its bitmap. Its capabilities are the display's.
class BitmapContext final : public DeviceContext {
 public:
  // The bitmap must stay where it is and outlive the context.
  explicit BitmapContext(Bitmap& bitmap) : graphics_(bitmap) {}

  Bitmap& bitmap() { return graphics_.target(); }
  Graphics* graphics() override { return &graphics_; }
  int capability(Capability what) const override;

  // Lines of one pixel whose colour bits are flipped into the pixels: drawn twice, they are gone.
  // Dashes count in pixels. The last point of the lines is left out, and so are the right column
  // and the bottom row of the rectangle.
  void flipLines(std::span<const Point> points, Argb color, const Dashes& dashes = {});
  void flipRectangle(const Rect& rect, Argb color, const Dashes& dashes = {});

 private:
  RasterGraphics graphics_;
};

}  // namespace platform

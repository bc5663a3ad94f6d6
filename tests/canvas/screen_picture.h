#pragma once

#include <string>

#include "canvas/graphics_system.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/screen/screen_painter.h"
#include "platform/graphics/pixel_dump.h"
#include "platform/graphics/raster_graphics.h"

namespace canvas {

// A drawing pass of the screen painter on a transparent picture. World units are pixels, unless it
// is zoomed.
struct ScreenPicture {
  ScreenPicture(int width, int height, double zoom = 22) : bitmap(width, height) {
    canvas.setOutsideTarget({.graphics = &graphics});
    canvas.setDeviceRect({0, 0, width, height});
    canvas.setZoom(zoom);
    painter->beginDrawing();
  }
  ~ScreenPicture() { painter->endDrawing(); }

  // The pixels since the last call, see platform::dump.
  std::string taken() {
    const std::string pixels = platform::dump(bitmap);
    bitmap.clear(0);
    return pixels;
  }

  foundation::Ref<KlTGISystem> system = new KlTGISystem;
  platform::Bitmap bitmap;
  platform::RasterGraphics graphics{bitmap};
  foundation::Local<KlScreenCanvas> canvas{system.get()};
  foundation::Ref<KlScreenPainter> painter = new KlScreenPainter(&canvas);
};

}  // namespace canvas

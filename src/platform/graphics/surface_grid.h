#pragma once

#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/cairo_support.h"
#include "platform/graphics/region.h"

namespace platform {

// Cairo on a bitmap. Its images end at 32,767 pixels, so several lie side by side over the same
// pixels.
class SurfaceGrid {
 public:
  explicit SurfaceGrid(Bitmap& bitmap);

  void setClip(const Region& clip);

  // Calls draw(context, offset) for each surface that has a part of `area`; adding the offset leads
  // from the bitmap's coordinates to those of the context.
  template <class Draw>
  void draw(const Rect& area, Draw&& draw) {
    for (const Surface& surface : surfaces_) {
      if (intersection(surface.area, area).empty()) continue;
      draw(surface.context.get(), Point{-surface.area.x, -surface.area.y});
    }
  }

  // After pixels have been written without Cairo.
  void pixelsChanged();

 private:
  struct Surface {
    Rect area;
    CairoSurface surface;
    CairoContext context;
  };
  std::vector<Surface> surfaces_;
  Region clip_;
};

// A part of a bitmap as an image of Cairo, which must not outlive it. At most
// maximumImageSide pixels wide and high.
constexpr int maximumImageSide = 32'000;
CairoSurface imageOf(const Bitmap& bitmap, const Rect& part);

}  // namespace platform

#pragma once

#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/cairo/cairo_support.h"
#include "platform/graphics/region.h"

namespace platform {

// Cairo on a bitmap. Its images end at 32,767 pixels, so several lie side by side over the same
// pixels. They do not smooth edges, and leave holes where figures overlap.
class SurfaceGrid {
 public:
  explicit SurfaceGrid(Bitmap& bitmap);

  void setClip(const Region& clip);

  // A part of the bitmap as Cairo sees it.
  struct Surface {
    Rect area;  // in the bitmap
    CairoSurface image;
    CairoContext context;

    // From the bitmap's pixels, whose centres are whole numbers, to Cairo's, whose corners are.
    Matrix matrix() const { return Matrix::translation(0.5 - area.x, 0.5 - area.y); }
    Rect bounds() const { return {0, 0, area.width, area.height}; }
  };

  // Calls draw(surface, context) for each surface that has a part of `area`.
  template <class Draw>
  void draw(const Rect& area, Draw&& draw) {
    bitmap_.row(0);  // so that it knows that its pixels change
    for (Surface& surface : surfaces_) {
      if (intersection(surface.area, area).empty()) continue;
      draw(surface, surface.context.get());
      const cairo_status_t status = cairo_status(surface.context.get());
      checkMemory(status, bytesOf(surface.area));
      // Numbers that Cairo refuses, such as infinite ones, would stop it for good.
      if (status != CAIRO_STATUS_SUCCESS) start(surface);
    }
  }

  // After pixels have been written without Cairo.
  void pixelsChanged();

 private:
  void start(Surface& surface) const;
  void applyClip(const Surface& surface) const;

  static constexpr int surfaceSide = 32'000;
  Bitmap& bitmap_;
  std::vector<Surface> surfaces_;
  Region clip_;
};

// A part of a bitmap as an image of Cairo, which must not outlive it. At most maximumImageSide
// pixels wide and high.
constexpr int maximumImageSide = 32'767;
CairoSurface imageOf(const Bitmap& bitmap, const Rect& part);

}  // namespace platform

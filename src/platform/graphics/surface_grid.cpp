/*
 * Lays Cairo images side by side over the memory of a bitmap, each with a context of its own, so
 * that drawing goes straight into its pixels. The clip arrives in the bitmap's coordinates and is
 * moved to those of each image.
 */
#include "platform/graphics/surface_grid.h"

#include <algorithm>

namespace platform {

SurfaceGrid::SurfaceGrid(Bitmap& bitmap) {
  for (int y = 0; y < bitmap.height(); y += maximumImageSide) {
    for (int x = 0; x < bitmap.width(); x += maximumImageSide) {
      // The last column and row take what is left: a width of 40,000 gives 32,000 and 8,000.
      const Rect area = intersection({x, y, maximumImageSide, maximumImageSide}, bitmap.bounds());
      CairoSurface surface = imageOf(bitmap, area);
      CairoContext context(cairo_create(surface.get()));
      surfaces_.push_back({area, std::move(surface), std::move(context)});
    }
  }
}

void SurfaceGrid::setClip(const Region& clip) {
  // clip_ starts without bounds, which suits new contexts that have no clip yet.
  if (clip == clip_) return;
  clip_ = clip;
  for (const Surface& surface : surfaces_) {
    cairo_t* const context = surface.context.get();
    cairo_reset_clip(context);
    if (clip.isRectangle() && intersection(clip.bounds(), surface.area) == surface.area) continue;
    for (const Rect& rect : clip.rectangles()) {
      const Rect part = intersection(rect, surface.area);
      cairo_rectangle(context, part.x - surface.area.x, part.y - surface.area.y, part.width,
                      part.height);
    }
    // With an empty clip the path is empty too, and Cairo then draws nothing.
    cairo_clip(context);
  }
}

void SurfaceGrid::pixelsChanged() {
  for (const Surface& surface : surfaces_) cairo_surface_mark_dirty(surface.surface.get());
}

CairoSurface imageOf(const Bitmap& bitmap, const Rect& part) {
  // Cairo takes no constant pixels, but only writes to those of a surface that is drawn on.
  auto* const pixels = const_cast<std::uint32_t*>(bitmap.row(part.y) + part.x);
  // The stride is that of the whole bitmap, so each row of the part skips the pixels beside it.
  return CairoSurface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels),
                                                          CAIRO_FORMAT_ARGB32, part.width,
                                                          part.height, bitmap.width() * 4));
}

}  // namespace platform

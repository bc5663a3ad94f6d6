#include "platform/graphics/cairo/surface_grid.h"

#include <algorithm>

namespace platform {

SurfaceGrid::SurfaceGrid(Bitmap& bitmap) {
  for (int y = 0; y < bitmap.height(); y += surfaceSide) {
    for (int x = 0; x < bitmap.width(); x += surfaceSide) {
      const Rect area = intersection({x, y, surfaceSide, surfaceSide}, bitmap.bounds());
      CairoSurface image = imageOf(bitmap, area);
      CairoContext context(cairo_create(image.get()));
      cairo_set_antialias(context.get(), CAIRO_ANTIALIAS_NONE);
      cairo_set_fill_rule(context.get(), CAIRO_FILL_RULE_EVEN_ODD);
      surfaces_.push_back({area, std::move(image), std::move(context)});
    }
  }
}

void SurfaceGrid::setClip(const Region& clip) {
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
    cairo_clip(context);
  }
}

void SurfaceGrid::pixelsChanged() {
  for (const Surface& surface : surfaces_) cairo_surface_mark_dirty(surface.image.get());
}

CairoSurface imageOf(const Bitmap& bitmap, const Rect& part) {
  // Cairo takes no constant pixels, but only writes to those of a surface that is drawn on.
  auto* const pixels = const_cast<std::uint32_t*>(bitmap.row(part.y) + part.x);
  return CairoSurface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels),
                                                          CAIRO_FORMAT_ARGB32, part.width,
                                                          part.height, bitmap.width() * 4));
}

}  // namespace platform

/*
 * Lays Cairo surfaces side by side over the memory of one bitmap, without copying pixels. Each has
 * its own context, whose origin is the corner of its area, and all share the clip kept in clip_.
 * start() sets up a surface at first and again after an error, so it must restore everything a
 * context needs, the clip included.
 */
#include "platform/graphics/cairo/surface_grid.h"

#include <algorithm>

namespace platform {

SurfaceGrid::SurfaceGrid(Bitmap& bitmap) : bitmap_(bitmap) {
  for (int y = 0; y < bitmap.height(); y += surfaceSide) {
    for (int x = 0; x < bitmap.width(); x += surfaceSide) {
      // The last ones are cut off at the edge: a width of 70,000 gives 32,000, 32,000 and 6,000.
      const Rect area = intersection({x, y, surfaceSide, surfaceSide}, bitmap.bounds());
      surfaces_.push_back({area, nullptr, nullptr});
      start(surfaces_.back());
    }
  }
}

void SurfaceGrid::start(Surface& surface) const {
  surface.image = imageOf(bitmap_, surface.area);
  surface.context = takeNew(cairo_create(surface.image.get()));
  cairo_set_antialias(surface.context.get(), CAIRO_ANTIALIAS_NONE);
  cairo_set_fill_rule(surface.context.get(), CAIRO_FILL_RULE_EVEN_ODD);
  applyClip(surface);
}

void SurfaceGrid::setClip(const Region& clip) {
  if (clip == clip_) return;
  clip_ = clip;
  for (const Surface& surface : surfaces_) applyClip(surface);
}

void SurfaceGrid::applyClip(const Surface& surface) const {
  cairo_t* const context = surface.context.get();
  // Cairo can only narrow a clip, so the old one has to go first.
  cairo_reset_clip(context);
  if (clip_.isRectangle() && intersection(clip_.bounds(), surface.area) == surface.area) return;
  for (const Rect& rect : clip_.rectangles()) {
    const Rect part = intersection(rect, surface.area);
    cairo_rectangle(context, part.x - surface.area.x, part.y - surface.area.y, part.width,
                    part.height);
  }
  // The contexts fill by the even-odd rule, so overlapping rectangles would cancel out here.
  // Without any rectangle, nothing can be drawn.
  cairo_clip(context);
}

void SurfaceGrid::pixelsChanged() {
  for (const Surface& surface : surfaces_) cairo_surface_mark_dirty(surface.image.get());
}

CairoSurface imageOf(const Bitmap& bitmap, const Rect& part) {
  // Cairo takes no constant pixels, but only writes to those of a surface that is drawn on.
  auto* const pixels = const_cast<std::uint32_t*>(bitmap.row(part.y) + part.x);
  // The stride is that of the whole bitmap, as the rows of the part lie that far apart.
  return takeNew(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels),
                                                     CAIRO_FORMAT_ARGB32, part.width, part.height,
                                                     bitmap.width() * 4));
}

}  // namespace platform

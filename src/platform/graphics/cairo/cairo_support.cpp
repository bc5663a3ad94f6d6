/*
 * Turns brushes, paths and matrices into Cairo calls. setSource() sets a plain colour directly,
 * while a gradient or hatch becomes a pattern whose matrix leads from the context back to the
 * pattern. New objects pass through takeNew(), so a lack of memory is thrown at once, and their
 * owners here drop just their own reference.
 */
#include "platform/graphics/cairo/cairo_support.h"

#include "platform/graphics/bitmap.h"

namespace platform {
namespace {

CairoPattern gradientPattern(const Gradient& gradient) {
  const RectF& rect = gradient.rect();
  const bool vertical = gradient.direction() == Gradient::Direction::vertical;
  CairoPattern pattern = takeNew(cairo_pattern_create_linear(
      rect.x, rect.y, vertical ? rect.x : rect.right(), vertical ? rect.bottom() : rect.y));
  for (const Gradient::Stop& stop : gradient.stops()) {
    cairo_pattern_add_color_stop_rgba(pattern.get(), stop.position, redOf(stop.color) / 255.0,
                                      greenOf(stop.color) / 255.0, blueOf(stop.color) / 255.0,
                                      alphaOf(stop.color) / 255.0);
  }
  // Cairo would otherwise go on with the end colours outside of the rectangle.
  cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_REFLECT);
  return pattern;
}

// Null for an unknown style.
CairoPattern hatchPattern(const Hatch& hatch) {
  if (hatch.style < 0 || hatch.style >= hatchStyles) return nullptr;
  const CairoSurface surface = takeNew(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 8, 8));
  const std::uint64_t rows = hatchRows(hatch.style);
  // Indexed by the bit. Cairo's ARGB32 expects premultiplied colours too.
  const std::uint32_t colors[] = {premultiplied(hatch.background), premultiplied(hatch.foreground)};
  // Cairo wants a flush before its pixels are touched directly and mark_dirty afterwards, or it
  // may work with outdated contents.
  cairo_surface_flush(surface.get());
  auto* const pixels =
      reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(surface.get()));
  // Bit 63 is the top left pixel, and i = 8 reads bit 55, the start of the second row. Rows of
  // eight such pixels have no padding, so one index runs through all of them.
  for (int i = 0; i < 64; ++i) pixels[i] = colors[rows >> (63 - i) & 1];
  cairo_surface_mark_dirty(surface.get());

  // The pattern holds a reference of its own, so the surface outlives the variable here.
  CairoPattern pattern = takeNew(cairo_pattern_create_for_surface(surface.get()));
  cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_REPEAT);
  // Keeps the edges of enlarged hatch pixels sharp.
  cairo_pattern_set_filter(pattern.get(), CAIRO_FILTER_NEAREST);
  return pattern;
}

}  // namespace

void checkMemory(cairo_status_t status, std::size_t bytes) {
  // Calls the allocation function itself, as a compiler may leave out a new-expression whose
  // memory isn't used.
  if (status == CAIRO_STATUS_NO_MEMORY) ::operator delete(::operator new(bytes));
}

void addPath(cairo_t* context, const Path& path, const Matrix& matrix) {
  const PointF* next = path.points().data();
  // Moves on by one point per call, so the path must hold as many points as its steps use.
  const auto take = [&] { return matrix.map(*next++); };
  for (const Path::Step step : path.steps()) {
    switch (step) {
      case Path::Step::move: {
        const PointF to = take();
        cairo_move_to(context, to.x, to.y);
        break;
      }
      case Path::Step::line: {
        const PointF to = take();
        cairo_line_to(context, to.x, to.y);
        break;
      }
      case Path::Step::curve: {
        // Declarators are evaluated from left to right, which function arguments are not, so the
        // points keep their order.
        const PointF a = take(), b = take(), to = take();
        cairo_curve_to(context, a.x, a.y, b.x, b.y, to.x, to.y);
        break;
      }
      case Path::Step::close:
        cairo_close_path(context);
        break;
    }
  }
}

void setColor(cairo_t* context, Argb color) {
  cairo_set_source_rgba(context, redOf(color) / 255.0, greenOf(color) / 255.0,
                        blueOf(color) / 255.0, alphaOf(color) / 255.0);
}

void setMatrix(cairo_pattern_t* pattern, const Matrix& matrix) {
  const cairo_matrix_t cairo{matrix.xx, matrix.yx, matrix.xy, matrix.yy, matrix.dx, matrix.dy};
  cairo_pattern_set_matrix(pattern, &cairo);
}

bool setSource(cairo_t* context, const Brush& brush, const Matrix& matrix, const HatchGrid& grid) {
  if (const Argb* const color = std::get_if<Argb>(&brush)) {
    setColor(context, *color);
    return true;
  }
  CairoPattern pattern;
  if (const Gradient* const gradient = std::get_if<Gradient>(&brush)) {
    pattern = gradientPattern(*gradient);
    // Cairo asks which pattern point lies under a context point, the opposite way to `matrix`.
    setMatrix(pattern.get(), matrix.inverse());
  } else {
    pattern = hatchPattern(std::get<Hatch>(brush));
    if (pattern == nullptr) return false;
    // With the origin at 10 and pixels of size 2, x = 14 falls on pattern column 2, or on -2 when
    // mirrored.
    setMatrix(pattern.get(),
              Matrix::scaling((grid.isMirrored ? -1 : 1) / grid.pixel, 1 / grid.pixel) *
                  Matrix::translation(-grid.origin.x, -grid.origin.y));
  }
  cairo_set_source(context, pattern.get());
  return true;
}

}  // namespace platform

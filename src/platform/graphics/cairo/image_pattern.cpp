/*
 * Turns part of a bitmap into a Cairo pattern. imagePattern() maps the visible area back into the
 * image and cuts it with the source. It then wraps those pixels in place or, when a side exceeds
 * Cairo's limit, averages blocks of them into a new surface. The pattern's matrix makes up for
 * both the cut and the shrinking, so callers need not know which way was taken.
 */
#include "platform/graphics/cairo/image_pattern.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/cairo/surface_grid.h"

namespace platform {
namespace {

RectF toRectF(const Rect& rect) {
  return {1.0 * rect.x, 1.0 * rect.y, 1.0 * rect.width, 1.0 * rect.height};
}

// The pixels of an image that a rectangle touches, with a margin around it.
Rect pixelsTouched(const RectF& rect, double margin, const Bitmap& image) {
  const auto clamped = [](double value, int high) {
    return std::clamp(clampedToInt(value), 0, high);
  };
  // Starts are rounded down and ends up, so pixels touched in part count too: 2.3 to 5.1 gives 2
  // to 6, a width of 4. A rectangle beside the image is clamped to an empty one.
  const int left = clamped(std::floor(rect.x - margin), image.width());
  const int top = clamped(std::floor(rect.y - margin), image.height());
  return {left, top, clamped(std::ceil(rect.right() + margin), image.width()) - left,
          clamped(std::ceil(rect.bottom() + margin), image.height()) - top};
}

// The mean of a block of pixels.
std::uint32_t mean(const Bitmap& image, const Rect& block) {
  std::uint64_t sums[4] = {};
  for (int y = block.y; y < block.bottom(); ++y) {
    for (int x = block.x; x < block.right(); ++x) {
      for (int i = 0; i < 4; ++i) sums[i] += image.row(y)[x] >> 8 * i & 0xFF;
    }
  }
  const std::uint64_t count = static_cast<std::uint64_t>(block.width) * block.height;
  std::uint32_t pixel = 0;
  for (int i = 0; i < 4; ++i) pixel |= static_cast<std::uint32_t>(sums[i] / count) << 8 * i;
  return pixel;
}

// A part of an image, made smaller by whole factors.
CairoSurface shrunk(const Bitmap& image, const Rect& part, int factorX, int factorY) {
  // Rounded up, so the last block may be smaller: 40,001 columns by 2 give 20,001, the last from a
  // single column. Each block still starts inside the part, so mean() never divides by zero.
  const int width = (part.width + factorX - 1) / factorX;
  const int height = (part.height + factorY - 1) / factorY;
  CairoSurface surface = takeNew(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
  unsigned char* row = cairo_image_surface_get_data(surface.get());
  for (int y = 0; y < height; ++y, row += cairo_image_surface_get_stride(surface.get())) {
    for (int x = 0; x < width; ++x) {
      const Rect block{part.x + x * factorX, part.y + y * factorY, factorX, factorY};
      reinterpret_cast<std::uint32_t*>(row)[x] = mean(image, intersection(block, part));
    }
  }
  cairo_surface_mark_dirty(surface.get());
  return surface;
}

bool keepsPixels(const Matrix& matrix) {
  const auto whole = [](double value) { return std::abs(value - std::round(value)) < 1e-6; };
  return matrix.xx == 1 && matrix.yy == 1 && matrix.xy == 0 && matrix.yx == 0 && whole(matrix.dx) &&
         whole(matrix.dy);
}

}  // namespace

CairoPattern imagePattern(const Bitmap& image, const RectF& source, const Matrix& matrix,
                          const Rect& visible) {
  constexpr double filterReach = 4;
  const Matrix back = matrix.inverse();
  // The source gets no margin, so that pixels beyond it stay out of smoothed edges; the visible
  // area gets one, because smoothing also reads neighbours.
  const Rect part = intersection(pixelsTouched(source, 0, image),
                                 pixelsTouched(back.map(toRectF(visible)), filterReach, image));
  if (part.empty()) return nullptr;

  // The smallest whole factor that fits: 32,767 pixels give 1, 32,768 give 2.
  const int factorX = (part.width + maximumImageSide - 1) / maximumImageSide;
  const int factorY = (part.height + maximumImageSide - 1) / maximumImageSide;
  const CairoSurface surface =
      factorX == 1 && factorY == 1 ? imageOf(image, part) : shrunk(image, part, factorX, factorY);
  CairoPattern pattern = takeNew(cairo_pattern_create_for_surface(surface.get()));
  cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_PAD);
  cairo_pattern_set_filter(pattern.get(),
                           keepsPixels(matrix) ? CAIRO_FILTER_NEAREST : CAIRO_FILTER_GOOD);
  // Cairo wants the way from the context to the pattern, read here from the right: back into the
  // image, to the corner of the part, then down to the shrunk size.
  setMatrix(pattern.get(), Matrix::scaling(1.0 / factorX, 1.0 / factorY) *
                               Matrix::translation(-part.x, -part.y) * back);
  return pattern;
}

}  // namespace platform

#pragma once

#include <cairo.h>

#include <algorithm>
#include <memory>
#include <new>

#include "platform/graphics/brush.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"

namespace platform {

struct CairoDestroy {
  void operator()(cairo_t* context) const { cairo_destroy(context); }
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
  void operator()(cairo_pattern_t* pattern) const { cairo_pattern_destroy(pattern); }
};
using CairoContext = std::unique_ptr<cairo_t, CairoDestroy>;
using CairoSurface = std::unique_ptr<cairo_surface_t, CairoDestroy>;
using CairoPattern = std::unique_ptr<cairo_pattern_t, CairoDestroy>;

// Where Cairo runs out of memory, it draws no more and says so only to who asks. It says the same
// of numbers that it can't bear, and then only leaves something out: so this throws std::bad_alloc
// unless as many bytes can be had as were needed at most.
void checkMemory(cairo_status_t status, std::size_t bytes);
inline std::size_t bytesOf(const Rect& pixels) {
  return std::size_t{4} * std::max(pixels.width, 0) * std::max(pixels.height, 0);
}

inline cairo_status_t statusOf(cairo_t* context) { return cairo_status(context); }
inline cairo_status_t statusOf(cairo_surface_t* surface) { return cairo_surface_status(surface); }
inline cairo_status_t statusOf(cairo_pattern_t* pattern) { return cairo_pattern_status(pattern); }
template <class Object>
std::unique_ptr<Object, CairoDestroy> takeNew(Object* object) {
  std::unique_ptr<Object, CairoDestroy> owner(object);
  if (statusOf(object) == CAIRO_STATUS_NO_MEMORY) throw std::bad_alloc();
  return owner;
}

// Adds the figures, mapped by the matrix, to the context's path.
void addPath(cairo_t* context, const Path& path, const Matrix& matrix);

void setColor(cairo_t* context, Argb color);

// From the context's coordinates to those of the pattern.
void setMatrix(cairo_pattern_t* pattern, const Matrix& matrix);

// Where the pixels of a hatch begin, and how big they are, in the context's coordinates. Mirrored
// ones run to the left.
struct HatchGrid {
  PointF origin;
  double pixel = 1;
  bool isMirrored = false;
};

// Makes the brush the context's source. The matrix leads from world units to the context. False
// when the brush draws nothing.
bool setSource(cairo_t* context, const Brush& brush, const Matrix& matrix, const HatchGrid& grid);

}  // namespace platform

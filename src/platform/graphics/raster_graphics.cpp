#include "platform/graphics/raster_graphics.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/cairo/cairo_support.h"
#include "platform/graphics/cairo/cutting.h"
#include "platform/graphics/cairo/image_pattern.h"
#include "platform/graphics/cairo/stroke.h"
#include "platform/graphics/cairo/surface_grid.h"
#include "platform/graphics/pixel_boxes.h"
#include "platform/graphics/text/glyph_blending.h"
#include "platform/graphics/text/glyph_store.h"

namespace platform {
namespace {

// The pixels that a path can touch with a margin around it.
Rect pixelsAround(const Path& path, const Matrix& matrix, double margin) {
  if (path.empty()) return {};
  PointF low = matrix.map(path.points().front()), high = low;
  for (const PointF& point : path.points()) {
    const PointF at = matrix.map(point);
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  const int left = clampedToInt(std::floor(low.x - margin));
  const int top = clampedToInt(std::floor(low.y - margin));
  return {left, top, clampedToInt(std::ceil(high.x + margin)) + 1 - left,
          clampedToInt(std::ceil(high.y + margin)) + 1 - top};
}

// Everything becomes a line or a point.
bool isFlat(const Matrix& matrix) { return matrix.xx * matrix.yy == matrix.xy * matrix.yx; }

void fill(cairo_t* context, const Path& path, const Matrix& matrix) {
  constexpr RectF manageable{-1 << 20, -1 << 20, 1 << 21, 1 << 21};
  if (!reachesOut(path, matrix, manageable)) {
    addPath(context, path, matrix);
  } else {
    for (Polyline& figure : flattened(path, matrix)) {
      for (const PointF& point : cutPolygon(std::move(figure.points), manageable)) {
        cairo_line_to(context, point.x, point.y);
      }
      cairo_new_sub_path(context);
    }
  }
  cairo_fill(context);
}

// What draw(context, toContext, visible) draws in a piece of the bitmap, for cairo_mask_surface.
template <class Draw>
CairoSurface drawAlone(const Rect& piece, bool smooth, Draw draw) {
  CairoSurface mask =
      takeNew(cairo_image_surface_create(CAIRO_FORMAT_A8, piece.width, piece.height));
  const CairoContext context = takeNew(cairo_create(mask.get()));
  cairo_set_fill_rule(context.get(), CAIRO_FILL_RULE_EVEN_ODD);
  if (!smooth) cairo_set_antialias(context.get(), CAIRO_ANTIALIAS_NONE);
  draw(context.get(), Matrix::translation(0.5 - piece.x, 0.5 - piece.y),
       Rect{0, 0, piece.width, piece.height});
  checkMemory(cairo_status(context.get()), bytesOf(piece));
  return mask;
}

}  // namespace

RasterGraphics::RasterGraphics(Bitmap& target)
    : Graphics(Matrix::scaling(target.pixelRatio(), target.pixelRatio())),
      target_(target),
      surfaces_(std::make_unique<SurfaceGrid>(target)) {}

RasterGraphics::~RasterGraphics() = default;

// The middle of a line of even width lies between two units, and that of a unit in the middle of
// its pixels.
Matrix RasterGraphics::strokeTransform(const Pen& pen) const {
  const double ratio = target_.pixelRatio();
  const bool even = clampedToInt(strokeWidth(pen, transform())) % 2 == 0;
  const double shift = (even ? ratio / 2 : 0) - (ratio - 1) / 2;
  return deviceTransform(smoothing() ? shift : shift + (even ? -hair : hair));
}

// So that lines look alike wherever they are, though a unit may have one pixel and a half.
Pen RasterGraphics::withWholePixels(Pen pen) const {
  if (target_.pixelRatio() == 1 || smoothing()) return pen;
  const double width = strokeWidth(pen, deviceTransform());
  pen.width *= std::round(width) / width;
  return pen;
}

Rect RasterGraphics::prepareClip() {
  if (isFlat(deviceTransform())) return {};
  surfaces_->setClip(clip());
  return intersection(clip().bounds(), target_.bounds());
}

void RasterGraphics::clear(Argb color) {
  for (const Rect& rect : clip().rectangles()) target_.fill(rect, color);
  surfaces_->pixelsChanged();
}

bool RasterGraphics::invert(const RectF& rect) {
  const SavedState saved(*this);
  clipTo(rect);
  for (const Rect& part : clip().rectangles()) target_.invert(part);
  surfaces_->pixelsChanged();
  return true;
}

void RasterGraphics::drawPath(const Pen& wanted, const Path& path) {
  const Pen pen = withWholePixels(wanted);
  const Matrix matrix = strokeTransform(pen);
  if (fillsPixels(pen.color) && strokeWidth(pen, matrix) == 1) {
    boxes_.clear();
    if (addBoxesOfLines(path, matrix, pen, target_.bounds(), boxes_)) return fillBoxes(pen.color);
  }
  // Mitred corners reach out up to ten times the half width.
  const Rect box = pixelsAround(path, matrix, 1 + 5 * strokeWidth(pen, matrix));
  drawShape(pen.color, box, [&](cairo_t* context, const Matrix& toContext, const Rect& visible) {
    stroke(context, path, toContext * matrix, pen, visible);
  });
}

void RasterGraphics::fillPath(const Brush& brush, const Path& path) {
  const Matrix matrix = shapeTransform();
  const Argb* const color = std::get_if<Argb>(&brush);
  if (color != nullptr && fillsPixels(*color)) {
    if (const std::optional<Rect> box = boxWithin(path, matrix)) {
      boxes_.assign(1, *box);
      return fillBoxes(*color);
    }
  }
  const Rect box = pixelsAround(path, matrix, 1);
  drawShape(brush, box, [&](cairo_t* context, const Matrix& toContext, const Rect&) {
    fill(context, path, toContext * matrix);
  });
}

// Whether a colour replaces what is there, and only whole pixels of it.
bool RasterGraphics::fillsPixels(Argb color) const {
  return alphaOf(color) == 255 && !smoothing() && !isFlat(deviceTransform());
}

void RasterGraphics::fillBoxes(Argb color) {
  for (const Rect& part : clip().rectangles()) {
    for (const Rect& box : boxes_) target_.fill(intersection(box, part), color);
  }
  surfaces_->pixelsChanged();
}

template <class Draw>
void RasterGraphics::drawShape(const Brush& brush, const Rect& box, Draw draw) {
  const Rect visible = intersection(box, prepareClip());
  if (smoothing()) {
    drawSmoothly(brush, box, visible, draw);
    return;
  }
  surfaces_->draw(visible, [&](const SurfaceGrid::Surface& surface, cairo_t* context) {
    if (!setSource(context, brush, surface.matrix())) return;
    const Rect part = intersection(visible, surface.area);
    if (part.x == box.x && part.width == box.width && clip().isRectangle()) {
      draw(context, surface.matrix(), surface.bounds());
      return;
    }
    // Cairo moves slanted edges by a pixel where it has to stop at a side. So that the pixels stay
    // those of the whole shape, it is drawn alone first, up to the next column.
    const Rect piece{part.x - 1, part.y, part.width + 2, part.height};
    const CairoSurface mask = drawAlone(piece, false, draw);
    cairo_mask_surface(context, mask.get(), piece.x - surface.area.x, piece.y - surface.area.y);
  });
}

// Cairo's smooth edges depend on where it has to stop. So that a shape looks the same through every
// clip and wherever it is moved, it is drawn alone first, in pieces that count from its own corner.
template <class Draw>
void RasterGraphics::drawSmoothly(const Brush& brush, const Rect& box, const Rect& visible,
                                  Draw draw) {
  constexpr int side = 256;
  const int firstX = box.x + (visible.x - box.x) / side * side;
  const int firstY = box.y + (visible.y - box.y) / side * side;
  for (int y = firstY; y < visible.bottom(); y += side) {
    for (int x = firstX; x < visible.right(); x += side) {
      const Rect piece = intersection({x, y, side, side}, box);
      const CairoSurface mask = drawAlone(piece, true, draw);
      surfaces_->draw(piece, [&](const SurfaceGrid::Surface& surface, cairo_t* context) {
        if (!setSource(context, brush, surface.matrix())) return;
        cairo_mask_surface(context, mask.get(), piece.x - surface.area.x, piece.y - surface.area.y);
      });
    }
  }
}

bool RasterGraphics::setSource(cairo_t* context, const Brush& brush,
                               const Matrix& toContext) const {
  const Matrix matrix = toContext * deviceTransform();
  const PointF origin = matrix.map(hatchOrigin());
  const double left = std::floor(origin.x);
  return platform::setSource(
      context, brush, matrix,
      {{isMirrored() ? left + 1 : left, std::floor(origin.y)}, target_.pixelRatio(), isMirrored()});
}

void RasterGraphics::drawLayout(const TextLayout& layout, Argb color) {
  Region visible = clip();
  visible.combine(target_.bounds(), Combine::intersect);
  if (visible.empty()) return;

  for (const TextLayout::Line& line : layout.lines()) {
    drawGlyphs(layout.glyphs(line), line.start, layout.font().size, premultiplied(color), visible);
  }
  surfaces_->pixelsChanged();
  for (const RectF& bar : layout.bars()) {
    const double middle = bar.y + bar.height / 2;
    drawLine({.color = color, .width = bar.height}, {bar.x, middle}, {bar.right() - 1, middle});
  }
}

void RasterGraphics::drawGlyphs(std::span<const TextLayout::Glyph> glyphs, PointF start,
                                double fontSize, std::uint32_t color, const Region& visible) {
  const Matrix matrix = deviceTransform();
  const Matrix shape = matrix * Matrix::scaling(fontSize, fontSize);
  const bool level = std::abs(matrix.xx) >= std::abs(matrix.yx);
  // Places are counted in quarters of a pixel. The start of the line is rounded on its own, so that
  // a text looks the same wherever it is moved by whole pixels.
  constexpr int quarters = GlyphSet::quarters;
  const auto inQuarters = [](double pixels) {
    return clampedToInt(std::floor(pixels * quarters + 0.5));
  };
  const PointF origin = matrix.map(start);
  const Point first{inQuarters(origin.x), inQuarters(origin.y)};

  const bool areKept = GlyphStore::keeps(shape);
  std::shared_ptr<GlyphStore> store = areKept ? glyphs_.lock() : std::make_shared<GlyphStore>();
  const FontFace* face = nullptr;
  const GlyphSet* set = nullptr;
  for (const TextLayout::Glyph& glyph : glyphs) {
    if (!store || store->isFull()) {
      glyphs_ = store = GlyphStore::current();
      face = nullptr;
    }
    if (glyph.face != face) {
      face = glyph.face;
      set = &store->find(*face, shape);
    }
    const int x = first.x + inQuarters(matrix.xx * glyph.x + matrix.xy * glyph.y);
    const int y = first.y + inQuarters(matrix.yx * glyph.x + matrix.yy * glyph.y);
    // The mask takes care of the quarters along the baseline; across it the nearest pixel counts.
    const int along = level ? x : y, across = (level ? y : x) + quarters / 2;
    const int pixelAlong = along >> 2, pixelAcross = across >> 2;
    const GlyphMask& mask = set->mask(glyph.index, along & 3);
    const Point pixel = level ? Point{pixelAlong, pixelAcross} : Point{pixelAcross, pixelAlong};
    for (const Rect& part : visible.rectangles()) blendGlyph(target_, mask, pixel, color, part);
  }
}

void RasterGraphics::drawPart(const Bitmap& image, const RectF& target, const RectF& source) {
  const Matrix toDevice = deviceTransform(0.5) * Matrix::between(source, target);
  Path path;
  path.addRectangle(target);
  const Rect area = intersection(pixelsAround(path, deviceTransform(), 1), prepareClip());
  surfaces_->draw(area, [&](const SurfaceGrid::Surface& surface, cairo_t* context) {
    const CairoPattern pattern =
        imagePattern(image, source, surface.matrix() * toDevice, surface.bounds());
    if (pattern == nullptr) return;
    cairo_set_source(context, pattern.get());
    fill(context, path, surface.matrix() * deviceTransform(hair));
  });
}

}  // namespace platform

/*
 * Reduces the many drawing calls to a few virtual ones that each target supplies: shapes become a
 * path, texts a layout and images a part to be drawn. The state behind them, with transform, page
 * matrix and clip, is kept here together with a stack of saved ones. Texts and images change it
 * for their own box only and restore it at the end. Shapes share one path and texts one layout,
 * which each call overwrites.
 */
#include "platform/graphics/graphics.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace platform {
namespace {

Bitmap applied(const ImageOptions& options, const Bitmap& image) {
  Bitmap result(image.width(), image.height(),
                options.transparent ? Bitmap::Format::argb : image.format());
  for (int y = 0; y < image.height(); ++y) {
    const std::uint32_t* const row = image.row(y);
    std::transform(row, row + image.width(), result.row(y), [&options](std::uint32_t pixel) {
      // Pixels are stored multiplied by alpha, so they are converted before they are compared with
      // the option's colour.
      if (options.transparent && straight(pixel) == *options.transparent) return 0u;
      if (!options.grey) return pixel;
      const int grey = greyOf(pixel);
      return argb(alphaOf(pixel), grey, grey, grey);
    });
  }
  return result;
}

}  // namespace

int Graphics::save() {
  saved_.push_back(state_);
  return static_cast<int>(saved_.size());
}

void Graphics::restore(int state) {
  // Numbers are depths of the stack, from 1. After three saves, restore(2) brings back the second
  // state and leaves one; a second restore(2) then does nothing.
  if (state < 1 || state > static_cast<int>(saved_.size())) return;
  saved_.resize(static_cast<std::size_t>(state));
  state_ = std::move(saved_.back());
  saved_.pop_back();
}

void Graphics::mirror(const RectF& area) {
  if (isMirrored()) return;
  const RectF pixels = deviceTransform().map(area);
  // Pixel centres lie on whole numbers, so column x goes to left + right - 1 - x: between the
  // edges 10 and 20, columns 10 and 19 change places. Rounded edges keep pixels on pixels.
  const double edges = std::round(pixels.x) + std::round(pixels.right());
  state_.page = Matrix{-1, 0, 0, 1, edges - 1, 0} * state_.page;
}

// By whole pixels, so that what is drawn looks the same as elsewhere.
void Graphics::turnBack(const RectF& box) {
  if (!isMirrored()) return;
  // The column where the mirrored box starts must be taken before the page is replaced. The second
  // pixelsOf() already uses the plain page: if it gives 30 and `left` is 12, the page moves by
  // -18.
  const int left = pixelsOf(box).x;
  state_.page = page_;
  state_.page.dx += left - pixelsOf(box).x;
}

Matrix Graphics::deviceTransform(double shift) const {
  const Matrix matrix = state_.page * state_.transform;
  // The length of a world unit in pixels along each axis. The shift takes place in world units, so
  // it is divided by that: at scale 2, half a pixel is 0.25. A flattened axis has no such length.
  const double unitX = std::hypot(matrix.xx, matrix.yx), unitY = std::hypot(matrix.xy, matrix.yy);
  if (unitX == 0 || unitY == 0) return matrix;
  return matrix * Matrix::translation(-shift / unitX, -shift / unitY);
}

Rect Graphics::pixelsOf(const RectF& rect) const {
  const RectF device = deviceTransform(hair).map(rect);
  // The first pixel centre at or after an edge. From 0 to 10, less a hair, the edges give 0 and
  // 10, thus columns 0 to 9; rectangles that touch share no pixel.
  const auto firstPixelFrom = [](double edge) { return clampedToInt(std::ceil(edge)); };
  const int left = firstPixelFrom(device.x), top = firstPixelFrom(device.y);
  return {left, top, firstPixelFrom(device.right()) - left, firstPixelFrom(device.bottom()) - top};
}

void Graphics::clipTo(const RectF& rect, Combine how) { state_.clip.combine(pixelsOf(rect), how); }

RectF Graphics::clipBounds() const {
  const Rect& bounds = state_.clip.bounds();
  // Pixels reach half a pixel to either side of their centre. Without a transform, columns 0 to 9
  // start at -0.5, and the shift of 0.5 makes that 0 again, with a width of 10.
  return deviceTransform(0.5).inverse().map(
      RectF{bounds.x - 0.5, bounds.y - 0.5, 1.0 * bounds.width, 1.0 * bounds.height});
}

void Graphics::drawLine(const Pen& pen, PointF from, PointF to) {
  path_.clear();
  path_.addLine(from, to);
  drawPath(pen, path_);
}

void Graphics::drawLines(const Pen& pen, std::span<const PointF> points) {
  path_.clear();
  path_.addLines(points);
  drawPath(pen, path_);
}

void Graphics::drawPolygon(const Pen& pen, std::span<const PointF> points) {
  path_.clear();
  path_.addPolygon(points);
  drawPath(pen, path_);
}

void Graphics::drawRectangle(const Pen& pen, const RectF& rect) {
  path_.clear();
  path_.addRectangle(rect);
  drawPath(pen, path_);
}

void Graphics::drawEllipse(const Pen& pen, const RectF& box) {
  path_.clear();
  path_.addEllipse(box);
  drawPath(pen, path_);
}

void Graphics::drawArc(const Pen& pen, const RectF& box, double start, double sweep) {
  path_.clear();
  path_.addArc(box, start, sweep);
  drawPath(pen, path_);
}

void Graphics::fillRectangle(const Brush& brush, const RectF& rect) {
  path_.clear();
  path_.addRectangle(rect);
  fillPath(brush, path_);
}

void Graphics::fillPolygon(const Brush& brush, std::span<const PointF> points) {
  path_.clear();
  path_.addPolygon(points);
  fillPath(brush, path_);
}

void Graphics::fillEllipse(const Brush& brush, const RectF& box) {
  path_.clear();
  path_.addEllipse(box);
  fillPath(brush, path_);
}

void Graphics::drawText(std::u16string_view text, const Font& font, Argb color, const RectF& box,
                        const TextFormat& format) {
  layout_.arrange(text, font, box, format);
  drawText(layout_, color);
}

void Graphics::drawText(const TextLayout& layout, Argb color) {
  const SavedState saved(*this);
  // A text drawn from a point has a box without width, so the bounds of the text itself are turned
  // back. The clip must follow, as its pixels depend on the page.
  turnBack(layout.box().width > 0 ? layout.box() : layout.bounds());
  if (layout.clip() != nullptr) clipTo(*layout.clip());
  drawLayout(layout, color);
}

void Graphics::drawImage(const Bitmap& image, const RectF& target, const RectF& source,
                         const ImageOptions& options) {
  if (target.width == 0 || target.height == 0 || source.width <= 0 || source.height <= 0) return;
  const SavedState saved(*this);
  turnBack(target);
  // From the image's units to its pixels: with a ratio of 2, a width of 50 is 100 pixels.
  const RectF pixels = Matrix::scaling(image.pixelRatio(), image.pixelRatio()).map(source);
  const bool isWhole = pixels == RectF{0, 0, 1.0 * image.width(), 1.0 * image.height()};
  // Asked before the options are applied, as the target gets the image unchanged together with
  // them.
  if (isWhole && holdImage(image, target, options)) return;
  if (options.transparent || options.grey) {
    drawPart(applied(options, image), target, pixels);
  } else {
    drawPart(image, target, pixels);
  }
}

void Graphics::drawImage(const Bitmap& image, PointF at) {
  const double width = image.width() / image.pixelRatio();
  const double height = image.height() / image.pixelRatio();
  drawImage(image, {at.x, at.y, width, height}, {0, 0, width, height});
}

}  // namespace platform

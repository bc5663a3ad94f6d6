#pragma once

#include <memory>
#include <vector>

#include "platform/graphics/graphics.h"

struct _cairo;

namespace platform {

class GlyphStore;
class SurfaceGrid;

// Draws on a bitmap, which must stay where it is and outlive this object, in the units of its pixel
// ratio: what would cover one pixel covers all those of a unit. The pixels are up to date after
// every call. Several threads can draw at the same time, each on a bitmap of its own.
class RasterGraphics final : public Graphics {
 public:
  explicit RasterGraphics(Bitmap& target);
  ~RasterGraphics() override;

  Bitmap& target() { return target_; }
  double dpiX() const override { return target_.dpiX(); }
  double dpiY() const override { return target_.dpiY(); }
  double pixelRatio() const override { return target_.pixelRatio(); }

  void clear(Argb color) override;
  bool invert(const RectF& rect) override;
  void drawPath(const Pen& pen, const Path& path) override;
  void fillPath(const Brush& brush, const Path& path) override;

 private:
  void drawLayout(const TextLayout& layout, Argb color) override;
  void drawPart(const Bitmap& image, const RectF& target, const RectF& source) override;
  Matrix shapeTransform() const { return deviceTransform(smoothing() ? 0 : hair); }
  Matrix strokeTransform(const Pen& pen) const;
  Pen withWholePixels(Pen pen) const;
  bool fillsPixels(Argb color) const;
  void fillBoxes(Argb color);
  // Hands the clip to Cairo, and returns the pixels that it leaves.
  Rect prepareClip();
  // Calls draw(context, toContext, visible), where the matrix leads from device pixels to those of
  // the context. `box` is around everything that it draws.
  template <class Draw>
  void drawShape(const Brush& brush, const Rect& box, Draw draw);
  template <class Draw>
  void drawSmoothly(const Brush& brush, const Rect& box, const Rect& visible, Draw draw);
  // False when the brush draws nothing.
  bool setSource(_cairo* context, const Brush& brush, const Matrix& toContext) const;
  void drawGlyphs(std::span<const TextLayout::Glyph> glyphs, PointF start, double fontSize,
                  std::uint32_t color, const Region& visible);

  Bitmap& target_;
  std::unique_ptr<SurfaceGrid> surfaces_;
  std::weak_ptr<GlyphStore> glyphs_;  // a full one can go, however long this object stays
  std::vector<Rect> boxes_;           // kept for its memory
};

}  // namespace platform

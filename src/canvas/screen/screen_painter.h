#pragma once

#include <cstdint>
#include <vector>

#include "canvas/figures/arranged_text.h"
#include "canvas/painter.h"
#include "canvas/screen/cached_attributes.h"
#include "platform/graphics/graphics.h"

namespace canvas {

// Draws on everything that has a graphics object: windows, bitmaps, printed pages, metafiles. For
// this library only; others get one from KlCanvas::createPainter.
class KlScreenPainter final : public KlPainter {
  KL_CLASS(142, 142)

 public:
  explicit KlScreenPainter(KlCanvas* canvas);

  bool isScreenPainter() const override { return true; }
  int beginDrawing() override;
  void setFont(KlFont* font) override;
  double getLineWidthDv(int width = currentLine) override;

  // screen_painter_shapes.cpp
  void drawLineDv(PointDv from, PointDv to, unsigned style) override;
  void drawRectDv(const RectDv& rect, std::uint32_t flags, CornerRadii radii) override;
  void drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                     std::span<const bool> edges) override;
  void drawEllipseDv(const RectDv& rect, bool fill) override;
  void drawArcDv(const RectDv& rect, int start, int sweep) override;
  std::int32_t getRoundedEdgeCoord(PointDv point, bool takeX, const RectWd& rect,
                                   std::uint32_t flags, std::int32_t radius) override;
  void moveTo(PointDv point) override { current_ = point; }
  void lineTo(PointDv point) override;
  void drawMarkingFrameDv(const RectDv& rect, int growth) override;
  void drawMarkingHandlesDv(const RectDv& rect, HandleFlag kind) override;
  void drawMarkingOverlayDv(const RectDv& rect, int kind) override;
  void drawReadable(const RectDv& area, const std::function<void()>& draw) override;
  Clip setClipRect(const RectDv& rect, Combine how) override;
  Clip removeClip() override;
  void restoreClip(const Clip& clip) override;

  // screen_painter_text.cpp
  std::int32_t getTextWidthWd(std::u16string_view text, int lessDv) override;
  double measureTextWidthDv(std::u16string_view text) override;
  void drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor) override;
  RectWd drawTextInRectWd(std::u16string_view text, const RectWd& rect,
                          const TextOptions& options) override;
  RectDv drawTextInRectDv(std::u16string_view text, const RectDv& rect,
                          const TextOptions& options) override;

  // The colour as this canvas shows it: grey on monochrome ones, opaque without alpha.
  platform::Argb getArgbForColorIndex(std::int32_t index) const;

 protected:
  void drawFillSimpleRectDv(const RectDv& rect,
                            std::uint32_t flags) override;  // Result::illegalMessage
  void restoreGraphics() override;

 private:
  platform::Graphics* graphics() const { return getCanvas().graphics(); }

  // What the attributes stand for; null when they draw nothing. A gradient runs over the shape
  // unless the attributes bring a rectangle for it.
  const platform::Pen* pen();
  const platform::Brush* brush(const platform::RectF& shape);
  bool prepareFont();
  platform::Pen makePen();
  platform::Brush makeBrush(const platform::RectF& shape) const;

  platform::PointF toDevicePointF(PointDv point);
  bool smoothsLines() const;
  template <class Draw>
  void drawSmoothly(platform::PointF from, platform::PointF to, double width, Draw draw);
  void fillPoints(bool outlined);
  bool hasClips() const { return graphics() && getCanvas().has(KlCanvas::enhancedDrawing); }
  bool shrink(platform::Font& font, std::u16string_view text, const RectDv& rect,
              const TextOptions& options);

  PointDv current_;      // of moveTo and lineTo
  int stateBefore_ = 0;  // of the graphics, before this pass
  ToolCache<KlCachablePenAttr, platform::Pen, 200> pens_;
  ToolCache<KlCachableBrushAttr, platform::Brush, 50> brushes_;
  ToolCache<KlCachableFontAttr, platform::Font, 100> fonts_;
  KlCachableFontAttr fontKey_;  // kept for its memory, like the last four
  const platform::Pen* pen_ = nullptr;
  const platform::Brush* brush_ = nullptr;
  platform::Brush gradient_;
  platform::Font font_;
  platform::Argb textColor_ = 0;
  std::uint32_t fontRevision_ = 0;

  std::vector<platform::PointF> points_;
  platform::Path path_;
  platform::TextLayout measured_;
  ArrangedText text_;
};

}  // namespace canvas

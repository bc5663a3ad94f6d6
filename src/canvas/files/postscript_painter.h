#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "canvas/painter.h"
#include "platform/graphics/path.h"

namespace canvas {

// Writes an EPS file: plain shapes, single-line texts and pictures, without clips. A
// platform::Underlay stands in for translucent areas. The file appears when endDrawing has
// succeeded; failures are Result::writeFailed.
class KlPostscriptPainter final : public KlPainter {
  KL_CLASS(384, 384)

 public:
  explicit KlPostscriptPainter(KlCanvas* canvas);
  ~KlPostscriptPainter() noexcept override;

  int beginDrawing() override;
  int endDrawing() override;
  void setFont(KlFont* font) override;
  void drawLineDv(PointDv from, PointDv to, unsigned style) override;
  void drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                     std::span<const bool> edges) override;
  void drawEllipseDv(const RectDv& rect, bool fill) override;
  void drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor) override;
  void moveTo(PointDv point) override;
  void lineTo(PointDv point) override;
  using KlPainter::drawBitmap;
  // As y grows upwards, the area starts with its lowest row.
  void drawBitmap(const KlBitmap& bitmap, const AreaDv& target) override;
  void drawReadable(const RectDv& area, const std::function<void()>& draw) override;

 protected:
  void drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) override;

 private:
  struct Output;

  KlColor getColor(std::int32_t index) const;  // transparent where nothing is to be drawn
  void useColor(KlColor color, KlColor below = KlColor(255, 255, 255));
  bool useLine();  // false when there is none
  std::int32_t lineWidth() const;
  std::vector<platform::PointF> onPage(std::span<const PointDv> points) const;
  void addPath(std::span<const platform::PointF> points);
  // As much of them as is to be drawn.
  void addArea(std::span<const PointDv> points);
  void strokeOutline(std::span<const PointDv> points);
  void drawOutline(std::span<const PointDv> points);
  // `addShape` adds the shape to the path. That of a rectangle may be left out here.
  void fill(const RectDv& box, const platform::Path& shape, std::function<void()> addShape);
  // Draws, and answers what draws the same again.
  std::function<void()> drawn(std::function<void()> draw);
  std::function<void()> repeatable(std::function<void()> draw);
  void drawStroke(const RectDv& box, std::function<void()> draw);
  // Draws within a box of the underlay.
  std::function<void(const platform::RectF&, const std::function<void()>&)> within();

  std::unique_ptr<Output> output_;  // in a drawing pass
};

}  // namespace canvas

#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "canvas/painter.h"

namespace canvas {

// Writes a ZMF file, a compressed row of binary records; each drawing pass has a file of its own.
// A platform::Underlay stands in for translucent areas. The file appears when endDrawing has
// succeeded; failures are Result::writeFailed.
class KlZmfPainter final : public KlPainter {
  KL_CLASS(1204, 1204)

 public:
  explicit KlZmfPainter(KlCanvas* canvas);
  ~KlZmfPainter() noexcept override;

  int beginDrawing() override;
  int endDrawing() override;
  void setFont(KlFont* font) override;
  void drawLineDv(PointDv from, PointDv to, unsigned style) override;
  void drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                     std::span<const bool> edges) override;
  void drawEllipseDv(const RectDv& rect, bool fill) override;
  void drawTextDv(std::u16string_view text, PointDv at, TextAnchor anchor) override;
  void drawMarkingOverlayDv(const RectDv& rect, int kind) override;
  using KlPainter::drawBitmap;
  void drawBitmap(std::u16string_view fileName, PointWd corner, SizeWd size) override;
  // Texts for viewers: kind 0 and 1; others write nothing.
  void beginObjectRecord(int kind, std::u16string_view text, const RectDv& box) override;
  void setObjectId(std::int32_t id) override { objectId_ = id; }
  void drawReadable(const RectDv& area, const std::function<void()>& draw) override;

 protected:
  void drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) override;

 private:
  class Record;
  struct Output;

  KlColor colorAt(std::int32_t index) const;
  std::int32_t colorValue(std::int32_t index) const;
  // The words that tell how a shape is filled and outlined.
  void addFill(Record& record, bool filled) const;
  void addLine(Record& record, std::int32_t width) const;
  bool isFilled() const;
  std::int32_t visibleLineWidth() const;
  Record startShape(const char* tag, const RectDv& box) const;
  void write(Record& record);
  void writeLine(const KlLineAttributes& line, PointDv from, PointDv to);
  // Of texts and pictures, which are written once more as they are.
  void writeDetail(const RectDv& box, Record record);
  // Whether it was translucent, and is filled now; an opaque shape is only remembered for others.
  bool fillTranslucent(const char* tag, const RectDv& box, std::vector<PointDv> points = {});
  PointDv onPage(PointDv point) const;
  RectDv onPage(const RectDv& box) const;
  void writeHead();
  void writePanes(const AreaDv& area);
  void writeText(std::u16string_view text, PointDv at, std::int32_t width, TextAnchor anchor);
  bool encodesAll(std::u16string_view text) const;
  std::string encodeText(std::u16string_view text) const;

  std::int32_t objectId_ = 0;
  std::int32_t objectKind_ = 0;
  int passes_ = 0;
  std::unique_ptr<Output> output_;  // in a drawing pass that has a file
};

}  // namespace canvas

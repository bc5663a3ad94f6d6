#pragma once

#include <sstream>
#include <string>

#include "canvas/painter.h"
#include "foundation/core/text.h"

namespace canvas {

// Writes down what the base asks a painter to draw: one line for each call.
class RecordingPainter : public KlPainter {
 public:
  explicit RecordingPainter(KlCanvas* canvas) : KlPainter(canvas) {}

  // What was drawn since the last call.
  std::string taken() {
    const std::string text = out_.str();
    out_.str({});
    return text;
  }

  void drawLineDv(PointDv from, PointDv to, unsigned style) override {
    out_ << "line " << from.x << ',' << from.y << ' ' << to.x << ',' << to.y;
    if (style) out_ << " style " << style;
    out_ << '\n';
  }
  void drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                     std::span<const bool>) override {
    out_ << (flags & openPolyline ? "polyline" : "polygon");
    for (const PointDv point : points) out_ << ' ' << point.x << ',' << point.y;
    out_ << '\n';
  }
  void drawEllipseDv(const RectDv& rect, bool) override { write("ellipse", rect); }
  void drawTextDv(std::u16string_view text, PointDv at, TextAnchor) override {
    out_ << "text " << foundation::KlString(text).toUtf8() << ' ' << at.x << ',' << at.y << '\n';
  }
  void moveTo(PointDv to) override { out_ << "move " << to.x << ',' << to.y << '\n'; }
  void lineTo(PointDv to) override { out_ << "to " << to.x << ',' << to.y << '\n'; }

 protected:
  void drawFillSimpleRectDv(const RectDv& rect, std::uint32_t flags) override {
    if (!(flags & noFill)) write("fill", rect);
    if (flags & allEdges) write("frame", rect);
  }

 private:
  void write(const char* what, const RectDv& rect) {
    out_ << what << ' ' << rect.x1 << ',' << rect.y1 << ' ' << rect.x2 << ',' << rect.y2 << '\n';
  }

  std::ostringstream out_;
};

}  // namespace canvas

#pragma once

#include <string>
#include <vector>

#include "canvas/painter.h"

namespace support {

// One operation that reached the painter, with the attributes that it had then.
struct Drawn {
  enum class Kind { line, polyline, polygon, fill, frame, ellipse, text, marking };

  Kind kind;
  std::vector<canvas::PointDv> points;  // of a rectangle two corners, of a text its top left one
  std::u16string text;
  canvas::KlLineAttributes line;
  canvas::KlFillAttributes fill;

  canvas::RectDv bounds() const;
  bool operator==(const Drawn&) const = default;
};

// Writes down what is drawn, on a canvas of its own that has one device unit for each world unit.
class RecordingPainter : public canvas::KlPainter {
 public:
  explicit RecordingPainter(foundation::KlSystem* system, canvas::SizeWd size = {100'000, 100'000});

  std::vector<Drawn> drawn;
  // Claims to wrap and trim texts itself, as the painter of screens does.
  bool actsAsScreen = false;

  std::vector<Drawn> only(Drawn::Kind kind) const;
  std::vector<std::u16string> texts() const;
  // The kinds in their order: "fill text line frame".
  std::string summary() const;

  bool isScreenPainter() const override { return actsAsScreen; }
  void drawLineDv(canvas::PointDv from, canvas::PointDv to, unsigned style) override;
  void drawPolygonDv(std::span<const canvas::PointDv> points, std::uint32_t flags,
                     std::span<const bool> edges) override;
  void drawEllipseDv(const canvas::RectDv& rect, bool fill) override;
  void drawTextDv(std::u16string_view text, canvas::PointDv at, canvas::TextAnchor) override;
  void drawMarkingFrameDv(const canvas::RectDv& rect, int) override;
  void drawMarkingHandlesDv(const canvas::RectDv& rect, canvas::HandleFlag) override;
  void drawMarkingOverlayDv(const canvas::RectDv& rect, int) override;

 protected:
  void drawFillSimpleRectDv(const canvas::RectDv& rect, std::uint32_t flags) override;

 private:
  void note(Drawn::Kind kind, std::vector<canvas::PointDv> points, std::u16string_view text = {});
  void note(Drawn::Kind kind, const canvas::RectDv& rect);
};

}  // namespace support

#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/core/geometry.h"

namespace canvas {
class KlScreenCanvas;
}

namespace engine {

class YcView;

// What a phantom looks like in one view, in pixels. It is a value: what was drawn can be measured,
// compared with what comes next, and flipped out of a window exactly as it was flipped in.
struct Figure {
  struct Outline {
    RectDv rect;
    uint32_t roundCorners = 0;  // RectFlags
    int32_t radius = 0;         // as for KlPainter::drawRectWd
    bool operator==(const Outline&) const = default;
  };
  struct Stroke {
    PointDv from;
    PointDv to;
    bool operator==(const Stroke&) const = default;
  };
  // A grey veil with a line along its left or its right edge.
  struct Shade {
    RectDv rect;
    Side edge = Side::left;
    bool fades = false;  // away from that edge
    bool operator==(const Shade&) const = default;
  };
  // An object of the chart. It may look different every time, and cannot draw beyond its extent.
  struct SelfDrawn {
    RectDv extent;
    std::function<void(YcView&)> draw;
    bool operator==(const SelfDrawn&) const { return false; }
  };

  std::vector<Shade> shades;
  std::vector<SelfDrawn> objects;
  std::vector<Outline> outlines;
  std::vector<Stroke> strokes;
  bool operator==(const Figure&) const = default;

  // With a second one just inside of it, or beside it, where `doubled`.
  void addOutline(Outline outline, bool doubled = false);
  void addStroke(Stroke stroke, std::optional<PointDv> doubledAt = {});

  bool empty() const;
  // Holds every pixel that it touches; nothing for an empty one.
  std::optional<RectDv> extent() const;

  // With the painter's line.
  void paint(YcView& view) const;
  // Outlines and strokes only. Done twice, it leaves the window as it was.
  void flip(KlScreenCanvas& canvas, int32_t color, uint8_t lineType) const;
  // The outlines and strokes, as far as they lie in the area.
  Figure linesWithin(const RectDv& area) const;
};

// The part of a line that lies in a rectangle, edges included; nothing when they do not meet.
std::optional<Figure::Stroke> clipLine(Figure::Stroke line, const RectDv& clip);

RectDv ordered(const RectDv& rect);
RectDv unite(const RectDv& a, const RectDv& b);
bool touches(const RectDv& a, const RectDv& b);
RectDv widened(const RectDv& rect, int32_t by);
PointDv clamped(PointDv point, const RectDv& into);
RectDv clamped(const RectDv& rect, const RectDv& into);
// The pixels of a view inside of its borders.
RectDv drawingAreaOf(const YcView& view);

}  // namespace engine

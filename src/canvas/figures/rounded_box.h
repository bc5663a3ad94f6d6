#pragma once

#include <cstdint>

#include "platform/graphics/path.h"

namespace canvas {

// A rectangle of which some corners are round and some edges are drawn; both by RectFlag.
class RoundedBox {
 public:
  // Each round corner is a quarter of an ellipse of that size.
  RoundedBox(const platform::RectF& rect, std::uint32_t flags, double ellipseWidth,
             double ellipseHeight)
      : rect_(rect), flags_(flags), width_(ellipseWidth), height_(ellipseHeight) {}

  // The edges that are drawn. Neighbouring ones become one line, and its free ends reach `overhang`
  // beyond their corners.
  void addEdges(platform::Path& path, double overhang) const;
  // What there is to fill: up to the middle of each edge that is drawn, and to the outer side of
  // the last pixels where none is.
  void addArea(platform::Path& path) const;

 private:
  // Clockwise from the top left: edge i leads from corner i to the next one.
  bool hasEdge(int edge) const;
  bool isRound(int corner) const;
  platform::PointF cornerAt(int corner) const;
  void addCorner(platform::Path& path, int corner) const;
  void addOutline(platform::Path& path) const;

  platform::RectF rect_;
  std::uint32_t flags_;
  double width_;
  double height_;
};

}  // namespace canvas

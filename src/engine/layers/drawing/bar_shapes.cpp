/*
 * Builds the polygons of triangles and summary bars. outlineOf chooses between the two builders,
 * which both go round from the top left corner over the right end and back along the underside.
 * Each point is added with a flag for the edge that leaves it, and close() must come last, as it
 * sets the flag of the final edge and repeats the first point.
 */
#include "engine/layers/drawing/bar_shapes.h"

#include <algorithm>

namespace engine {
namespace {

// A triangle is a rectangle from which a wedge is cut: none of it at one end, all at the tip.
Outline triangleOutline(LayerShape shape, const RectWd& rect, ClosedEnds ends, BarShare share) {
  using enum LayerShape;
  // Avoids a division by zero: the piece is then cut as a whole bar.
  if (share.whole == 0) share = {};
  const int32_t height = heightOf(rect);
  const bool tipLeft =
      shape == triangleTopLeft || shape == triangleLeft || shape == triangleBottomLeft;
  const auto sideAt = [&](int64_t place) -> Span {
    // With height 90 and a whole of 300, place 100 gives 30. That is the cut with the tip at the
    // right; with the tip at the left it is 60. The 64-bit place keeps the product from
    // overflowing.
    const auto passed = static_cast<int32_t>(height * place / share.whole);
    const int32_t cut = tipLeft ? height - passed : passed;
    if (shape == triangleTopLeft || shape == triangleTopRight) return {rect.y1, rect.y2 - cut};
    if (shape == triangleLeft || shape == triangleRight) {
      return {rect.y1 + cut / 2, rect.y2 - cut / 2};
    }
    return {rect.y1 + cut, rect.y2};
  };
  const Span left = sideAt(share.from), right = sideAt(share.to);

  Outline outline;
  outline.add({rect.x1, left.from});
  outline.add({rect.x2, right.from}, ends.right);
  outline.add({rect.x2, right.to});
  outline.add({rect.x1, left.to});
  outline.close(ends.left);
  return outline;
}

// A beam with a foot under each closed end. The tip of a foot lies at the bar's date.
Outline summaryOutline(LayerShape shape, const RectWd& rect, ClosedEnds ends) {
  // At most half the width, so that the two feet of a short bar do not cross.
  const int32_t foot = std::min(widthOf(rect) / 2, heightOf(rect) / 2);
  const int32_t underside = rect.y2 - foot;
  // Taken from the foot, not from the height, so it shrinks with a short bar. A foot of 100
  // reaches out 100 for summaryBar2 and summaryBar4, and 50 for summaryBar3.
  const int32_t outwards = reachOf(shape, 2 * foot);
  const int32_t inwards =
      shape == LayerShape::summaryBar2 || shape == LayerShape::summaryBar3 ? foot / 2 : foot;
  const bool shoulders = shape == LayerShape::summaryBar3 || shape == LayerShape::summaryBar4;

  Outline outline;
  outline.add({rect.x1 - (ends.left ? outwards : 0), rect.y1});
  outline.add({rect.x2 + (ends.right ? outwards : 0), rect.y1}, ends.right);
  if (ends.right) {
    if (shoulders) outline.add({rect.x2 + outwards, underside});
    outline.add({rect.x2, rect.y2});
  }
  outline.add({rect.x2 - (ends.right ? inwards : 0), underside});
  outline.add({rect.x1 + (ends.left ? inwards : 0), underside});
  if (ends.left) {
    outline.add({rect.x1, rect.y2});
    if (shoulders) outline.add({rect.x1 - outwards, underside});
  }
  outline.close(ends.left);
  return outline;
}

}  // namespace

void Outline::add(PointWd point, bool lined) {
  // There is no check of the size. A summary bar with two feet and shoulders has 8 corners, and
  // with the closing point it fills the array of 9.
  points_[size_] = point;
  edges_[size_++] = lined;
}

void Outline::close(bool lined) {
  edges_[size_ - 1] = lined;
  add(points_[0]);
}

int32_t reachOf(LayerShape shape, int32_t height) {
  if (shape == LayerShape::summaryBar3) return height / 4;
  return shape == LayerShape::summaryBar2 || shape == LayerShape::summaryBar4 ? height / 2 : 0;
}

Outline outlineOf(LayerShape shape, const RectWd& rect, ClosedEnds ends, BarShare share) {
  return isSummaryBar(shape) ? summaryOutline(shape, rect, ends)
                             : triangleOutline(shape, rect, ends, share);
}

}  // namespace engine

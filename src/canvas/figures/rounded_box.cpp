/*
 * Builds the paths for the border and the filling of a box with partly rounded corners and partly
 * drawn edges. Both addEdges and addArea string corners together through addCorner, which adds an
 * arc or a plain point as isRound decides. Corner and edge numbers may run past 3, since they are
 * taken modulo 4.
 */
#include "canvas/figures/rounded_box.h"

#include "canvas/drawing_attributes.h"

namespace canvas {

using platform::Path;
using platform::PointF;

bool RoundedBox::hasEdge(int edge) const {
  constexpr std::uint32_t flags[] = {edgeTop, edgeRight, edgeBottom, edgeLeft};
  return flags_ & flags[edge % 4];
}

// Where only one of its edges is drawn, a corner has nothing to round.
bool RoundedBox::isRound(int corner) const {
  constexpr std::uint32_t flags[] = {cornerTopLeft, cornerTopRight, cornerBottomRight,
                                     cornerBottomLeft};
  // Corner i lies between edge i - 1, written as i + 3, and edge i. Without drawn edges the corner
  // flags alone decide.
  return flags_ & flags[corner % 4] && width_ > 0 && height_ > 0 &&
         (!(flags_ & allEdges) || (hasEdge(corner) && hasEdge(corner + 3)));
}

PointF RoundedBox::cornerAt(int corner) const {
  const int place = corner % 4;
  return {place == 1 || place == 2 ? rect_.right() : rect_.x,
          place >= 2 ? rect_.bottom() : rect_.y};
}

void RoundedBox::addCorner(Path& path, int corner) const {
  const PointF at = cornerAt(corner);
  if (isRound(corner)) {
    // The ellipse lies inside the box and touches both sides of the corner. Its quarter runs
    // clockwise: corner 0 from 180 degrees, the left, to 270, the top.
    path.addArc({at.x > rect_.x ? at.x - width_ : at.x, at.y > rect_.y ? at.y - height_ : at.y,
                 width_, height_},
                180 + 90 * corner, 90);
  } else {
    path.addLines({&at, 1});
  }
}

void RoundedBox::addOutline(Path& path) const {
  path.startFigure();
  for (int corner = 0; corner < 4; ++corner) addCorner(path, corner);
  path.closeFigure();
}

void RoundedBox::addEdges(Path& path, double overhang) const {
  if ((flags_ & allEdges) == allEdges) {
    addOutline(path);
    return;
  }
  const auto addEnd = [&](int corner, int edge, double distance) {
    constexpr PointF directions[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const PointF along = directions[edge % 4], at = cornerAt(corner);
    const PointF end{at.x + along.x * distance, at.y + along.y * distance};
    path.addLines({&end, 1});
  };
  for (int first = 0; first < 4; ++first) {
    // A line begins only at an edge with none before it, so each row is drawn once. For left and
    // top it begins at edge 3, goes around corner 4, which is 0, and ends beyond corner 1.
    if (!hasEdge(first) || hasEdge(first + 3)) continue;
    path.startFigure();
    addEnd(first, first, -overhang);
    int last = first;
    while (hasEdge(last + 1)) addCorner(path, ++last);
    addEnd(last + 1, last, overhang);
  }
}

void RoundedBox::addArea(Path& path) const {
  const auto reach = [this](int edge) { return hasEdge(edge) ? 0 : 0.5; };
  const double top = reach(0), right = reach(1), bottom = reach(2), left = reach(3);
  // Without edges the box grows by half a unit on each side, so by 1 in all, and the ellipses grow
  // with it.
  const double more = flags_ & allEdges ? 0 : 1;
  RoundedBox(
      {rect_.x - left, rect_.y - top, rect_.width + left + right, rect_.height + top + bottom},
      flags_, width_ + more, height_ + more)
      .addOutline(path);
}

}  // namespace canvas

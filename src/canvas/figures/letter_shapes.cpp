/*
 * Converts a laid out text into filled polygons without holes. The outlines are flattened and
 * placed, then split by walking direction into letters and holes, and each hole is spliced into a
 * letter that contains it. The bars of the layout follow as shapes of their own, and at the end
 * the coordinates are rounded to device units.
 */
#include "canvas/figures/letter_shapes.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "canvas/font.h"
#include "foundation/core/rounding.h"
#include "platform/graphics/text/text_outline.h"

namespace canvas {
namespace {

using platform::Matrix;
using platform::PointF;
using platform::Polyline;

// Twice the area; below 0 when it is walked around the other way.
double areaOf(const Polyline& figure) {
  // The figure must have a point, which letterShapes sees to. A unit square gives 2, or -2 the
  // other way around.
  double area = 0;
  PointF last = figure.points.back();
  for (const PointF point : figure.points) {
    area += last.x * point.y - point.x * last.y;
    last = point;
  }
  return area;
}

bool contains(const Polyline& figure, PointF point) {
  platform::Path path;
  path.addPolygon(figure.points);
  return path.contains(point);
}

}  // namespace

std::vector<std::vector<PointDv>> letterShapes(std::u16string_view text, const KlFont& font,
                                               PointDv corner, bool rightToLeft) {
  const Matrix place = Matrix::translation(corner.x, corner.y) * Matrix::rotation(-font.getAngle());
  const platform::TextLayout layout(text, font.fontDv(), {}, platform::fromLeft(rightToLeft));
  std::vector<Polyline> figures = flattened(platform::outlineOf(layout), place);
  std::erase_if(figures, [](const Polyline& figure) { return figure.points.empty(); });

  // Holes are smaller than the letters around them, so the sign of the sum is the direction of the
  // letters, whichever way the font walks them.
  double whole = 0;
  for (const Polyline& figure : figures) whole += areaOf(figure);
  // `holes` is the rear part of `figures`, so `figures` itself must not grow or shrink before the
  // holes are erased.
  const auto holes = std::ranges::partition(
      figures, [whole](const Polyline& figure) { return areaOf(figure) * whole > 0; });
  for (const Polyline& hole : holes) {
    const auto letter = std::find_if(figures.begin(), holes.begin(), [&hole](const Polyline& one) {
      return contains(one, hole.points.front());
    });
    // A hole outside all letters is dropped.
    if (letter == holes.begin()) continue;
    // Letter A B C and hole P Q R become A B C A P Q R P. The way from A to P is walked in both
    // directions and encloses nothing.
    letter->points.push_back(letter->points.front());
    letter->points.insert(letter->points.end(), hole.points.begin(), hole.points.end());
    letter->points.push_back(hole.points.front());
  }
  figures.erase(holes.begin(), figures.end());

  // Added after the search for holes, where their direction could make them look like one.
  platform::Path bars;
  for (const platform::RectF& bar : layout.bars()) bars.addRectangle(bar);
  std::ranges::move(flattened(bars, place), std::back_inserter(figures));

  std::vector<std::vector<PointDv>> shapes;
  for (const Polyline& figure : figures) {
    std::vector<PointDv>& shape = shapes.emplace_back();
    for (const PointF point : figure.points) {
      shape.push_back({foundation::truncToInt32(std::round(point.x)),
                       foundation::truncToInt32(std::round(point.y))});
    }
  }
  return shapes;
}

}  // namespace canvas

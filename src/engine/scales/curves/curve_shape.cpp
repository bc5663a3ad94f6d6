/*
 * Turns lists of curve points into polylines, in values or in world coordinates, and builds the
 * polygons that lie between two such lines. Each point goes through a vertexOf function, outline
 * joins the results by the kind of the curve, and toWorld later flips y back and rounds. For
 * areas, both lines are first limited to the x range they share. fillPieces then moves two
 * LineReaders in step from corner to corner and hands the slices to a PieceBuilder. The functions
 * for areas expect lines that run from left to right.
 */
#include "engine/scales/curves/curve_shape.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

// Drops a vertex equal to the last one, so that level steps and adjoining slices leave no segments
// without length.
void extend(Polyline& line, Vertex vertex) {
  if (line.empty() || line.back() != vertex) line.push_back(vertex);
}

// `vertexOf` places a point; the steps of a step curve stand half-way between two such places, and
// its last level goes on to `end`.
template <class Place>
Polyline outline(std::span<const CurvePoint> points, CurveKind kind, const CurvePoint& end,
                 const Place& vertexOf) {
  Polyline line;
  Vertex before{};
  for (const CurvePoint& point : points) {
    const Vertex at = vertexOf(point);
    // The first point only sets the start, whatever the kind, since `before` means nothing until
    // then.
    if (line.empty() || kind == CurveKind::line) {
      line.push_back(at);
    } else if (kind == CurveKind::capacity) {
      // The old level is held up to the new x and changes there: (0, 5) and (10, 8) give (0, 5),
      // (10, 5), (10, 8).
      extend(line, {at.x, before.y});
      extend(line, at);
    } else {
      // Truncated to a whole number, so that both corners share one whole x: between 10 and 15 the
      // step stands at 12.
      const double middle = std::trunc((before.x + at.x) / 2);
      line.insert(line.end(), {{middle, before.y}, {middle, at.y}});
    }
    before = at;
  }
  if (kind == CurveKind::step) line.push_back({vertexOf(end).x, before.y});
  return line;
}

// Values of hidden time would stand as spikes at its place: only the first and the last of the
// vertices that lie there count. `hidden` rises.
void levelHiddenTime(Polyline& line, const std::vector<double>& hidden) {
  auto kept = line.begin();
  for (auto run = line.cbegin(); run != line.cend();) {
    const auto end = std::find_if(run, line.cend(), [run](Vertex v) { return v.x != run->x; });
    // The exact search works because `hidden` has the very x values that vertexOf gave to the
    // line, sorted. Four vertices at such an x with y 3, 9, 0 and 4 are reduced to 3 and 4.
    if (end - run > 2 && std::ranges::binary_search(hidden, run->x)) {
      const Vertex last = end[-1];
      *kept++ = *run;
      *kept++ = last;
    } else {
      kept = std::copy(run, end, kept);
    }
    run = end;
  }
  line.erase(kept, line.end());
}

// Reads a polyline from left to right. Where it turns back, as on a folded axis, it stands still.
class LineReader {
 public:
  // Passes the corners before x and stops on the near side of x; corners at x itself are left for
  // climb. The line needs a vertex and must outlive the reader, which holds only a reference.
  LineReader(const Polyline& line, double x) : line_(line), at_(line.front()) {
    while (next_ < line_.size() && line_[next_].x < x) at_ = line_[next_++];
    moveTo(x);
  }

  Vertex at() const { return at_; }
  // After the last corner this is infinite, so that in a minimum the other bound wins.
  double nextCorner() const { return next_ < line_.size() ? line_[next_].x : HUGE_VAL; }

  // To the near side of an x that is not behind the next corner.
  void moveTo(double x) {
    if (next_ < line_.size() && x > at_.x) {
      // On the corner its own y is taken, not a computed one, so that no rounding creeps in.
      // Half-way from (0, 0) to (10, 20) the reader stands at y 10.
      const Vertex& corner = line_[next_];
      at_.y =
          x == corner.x ? corner.y : at_.y + (corner.y - at_.y) * (x - at_.x) / (corner.x - at_.x);
    }
    at_.x = x;
  }
  // To the far side of its x; tells each corner on the way.
  template <class Visit>
  void climb(const Visit& visit) {
    // Corners further left are passed as well: their y is taken over, but x stays, which is how a
    // line that turns back stands still.
    for (; next_ < line_.size() && line_[next_].x <= at_.x; ++next_) {
      at_.y = line_[next_].y;
      visit(at_);
    }
  }
  void climb() {
    climb([](Vertex) {});
  }

 private:
  const Polyline& line_;
  Vertex at_;
  std::size_t next_ = 1;
};

struct SharedStretch {
  double from;
  double to;
};

std::optional<SharedStretch> sharedBy(const Polyline& a, const Polyline& b) {
  if (a.empty() || b.empty()) return std::nullopt;
  // Relies on the first and last vertices being the outermost in x. Lines that only touch at one x
  // share nothing.
  const SharedStretch shared{std::max(a.front().x, b.front().x), std::min(a.back().x, b.back().x)};
  return shared.from < shared.to ? std::optional(shared) : std::nullopt;
}

Polyline cutTo(const Polyline& line, SharedStretch stretch) {
  if (line.front().x >= stretch.from && line.back().x <= stretch.to) return line;
  LineReader reader(line, stretch.from);
  Polyline part{reader.at()};
  while (reader.at().x < stretch.to) {
    reader.climb([&](Vertex corner) { extend(part, corner); });
    // climb has passed each corner up to here, so the next one lies further right and the loop
    // moves on. A jump at the start of the stretch is kept whole; at its end the near side is the
    // last vertex.
    reader.moveTo(std::min(reader.nextCorner(), stretch.to));
    extend(part, reader.at());
  }
  return part;
}

// Follows the curve to the right and the reference back to the left, then repeats the first vertex
// to close the ring. The curve must not be empty.
Polyline enclosedBy(Polyline curve, const Polyline& reference) {
  for (auto vertex = reference.rbegin(); vertex != reference.rend(); ++vertex) {
    extend(curve, *vertex);
  }
  curve.push_back(curve.front());
  return curve;
}

// Both lines at one x. Sums of tenths are never exact: 0.1 and 0.2 fill 0.3, and don't exceed it.
struct Gap {
  double x;
  double curve;
  double reference;

  double height() const {
    constexpr double kRounding = 1e-9;
    const double height = curve - reference;
    // The tolerance grows with the values but never falls below that for 1: near 1000000,
    // differences up to 0.001 count as 0. The exact 0 lets addSlice compare without a tolerance.
    const double size = std::max({1.0, std::abs(curve), std::abs(reference)});
    return std::abs(height) > kRounding * size ? height : 0;
  }
};

// Joins the slices in which both lines are straight, and the curve stays on one side.
class PieceBuilder {
 public:
  explicit PieceBuilder(double referenceAtStart) : referenceBefore_(referenceAtStart) {}

  // The heights at both ends must not have opposite signs; fillPieces splits such slices first.
  // Their sum then tells the side, even if the lines meet at one end.
  void addSlice(const Gap& left, const Gap& right) {
    const double height = left.height() + right.height();
    const bool goesOn = left.height() != 0 && (height > 0) == isAbove_;
    if (!goesOn) finishPiece();
    if (height != 0) {
      if (curve_.empty()) {
        isAbove_ = height > 0;
        // If the curve jumps from 2 to 9 across a reference at 4, the piece is entered at 4, where
        // the curve crosses, and not at 9.
        entry_ = {left.x, std::min(left.curve, referenceBefore_)};
      }
      for (const Gap& gap : {left, right}) {
        extend(curve_, {gap.x, gap.curve});
        extend(reference_, {gap.x, gap.reference});
      }
    }
    if (right.height() == 0) finishPiece();
    referenceBefore_ = right.reference;
  }

  std::vector<FillPiece> finish() {
    finishPiece();
    return std::move(pieces_);
  }

 private:
  void finishPiece() {
    if (curve_.empty()) return;
    pieces_.push_back({isAbove_, enclosedBy(curve_, reference_), entry_, reference_.back()});
    curve_.clear();
    reference_.clear();
  }

  std::vector<FillPiece> pieces_;
  Polyline curve_;
  Polyline reference_;
  bool isAbove_ = false;
  Vertex entry_{};
  double referenceBefore_;
};

bool isNearSegment(PointWd from, PointWd to, PointWd point, int32_t tolerance) {
  const double dx = double(to.x) - from.x;
  const double dy = double(to.y) - from.y;
  const double px = double(point.x) - from.x;
  const double py = double(point.y) - from.y;
  const auto within = [tolerance](double at, double end) {
    return at >= std::min(0.0, end) - tolerance && at <= std::max(0.0, end) + tolerance;
  };
  if (!within(px, dx) || !within(py, dy)) return false;
  // A segment this flat, steep or short is hit anywhere in its widened box. This also keeps a
  // length of 0 from the divisions below.
  if (std::abs(dx) < tolerance || std::abs(dy) < tolerance) return true;
  const double length = std::hypot(dx, dy);
  // Distance along the segment, then across it. From (0, 0) to (300, 400), the point (100, 200)
  // lies 220 ahead and 40 aside, a hit within 75.
  const double ahead = (px * dx + py * dy) / length;
  return ahead >= 0 && ahead <= length && std::abs(px * dy - py * dx) / length <= tolerance;
}

}  // namespace

// fmax passes over a NaN, so a value that is not a number ends up at the minimum.
double CurveCell::limited(double value) const {
  return std::fmin(std::fmax(value, values.getMinValue()), values.getMaxValue());
}

Vertex CurveCell::vertexOf(const CurvePoint& point) const {
  return {double(times.timeToWorld(point.time, YcTimeBand::Outside::tolerated).x),
          -double(values.valueToWorld(limited(point.value)))};
}

std::vector<PointWd> toWorld(std::span<const Vertex> line) {
  std::vector<PointWd> points;
  points.reserve(line.size());
  for (const Vertex& vertex : line) {
    points.push_back({truncToInt32(std::round(vertex.x)), truncToInt32(std::round(-vertex.y))});
  }
  return points;
}

Polyline outlineInValues(CurveCourse curve) {
  if (curve.points.empty()) return {};
  return outline(curve.points, curve.kind, curve.points.back(), [](const CurvePoint& point) {
    return Vertex{double(point.time), point.value};
  });
}

// `first` and `last` are both included and must be valid indices with first <= last.
CurveOutline outlineInWorld(CurveCourse curve, const CurveCell& cell, std::size_t first,
                            std::size_t last) {
  std::span<const CurvePoint> points = curve.points.subspan(first, last - first + 1);
  // A staircase leaves the band on its level, without the step that lies behind it.
  std::vector<CurvePoint> levelled;
  if (curve.kind == CurveKind::capacity && points.size() > 1 &&
      points.back().time > cell.times.getEndTime()) {
    levelled.assign(points.begin(), points.end());
    levelled.back().value = levelled.end()[-2].value;
    points = levelled;
  }
  std::vector<double> hidden;
  // The end is the last point of the whole curve, not of the range, so the last level of a step
  // curve runs on beyond the range.
  Polyline line = outline(points, curve.kind, curve.points.back(), [&](const CurvePoint& point) {
    const Vertex vertex = cell.vertexOf(point);
    if (cell.times.isInNonWorkPeriod(point.time)) hidden.push_back(vertex.x);
    return vertex;
  });
  std::ranges::sort(hidden);
  if (!hidden.empty()) levelHiddenTime(line, hidden);
  return {std::move(line), first, last};
}

Polyline withoutNarrowDips(const Polyline& steps, double width) {
  Polyline starts;  // of the levels
  for (Vertex level : steps) {
    // `starts` is a stack; a new level can close several dips. With width 4, levels 5 at 0, 1 at
    // 10 and 5 at 12 become a single 5. If the last is 3 instead, it starts at 10, where the dip
    // began.
    while (starts.size() > 1 && starts.back().y < std::min(starts.end()[-2].y, level.y) &&
           level.x - starts.back().x < width) {
      if (starts.end()[-2].y > level.y) level.x = starts.back().x;
      starts.pop_back();
    }
    if (starts.empty() || starts.back().y != level.y) starts.push_back(level);
  }
  Polyline line;
  for (const Vertex& start : starts) {
    if (!line.empty()) extend(line, {start.x, line.back().y});
    extend(line, start);
  }
  if (!steps.empty()) extend(line, {steps.back().x, line.back().y});
  return line;
}

Polyline wholeArea(const Polyline& curve, const Polyline& reference) {
  const auto shared = sharedBy(curve, reference);
  if (!shared) return {};
  return enclosedBy(cutTo(curve, *shared), cutTo(reference, *shared));
}

std::vector<FillPiece> fillPieces(const Polyline& curve, const Polyline& reference) {
  const auto shared = sharedBy(curve, reference);
  if (!shared) return {};
  LineReader upper(curve, shared->from);
  LineReader lower(reference, shared->from);
  const auto gap = [&] { return Gap{upper.at().x, upper.at().y, lower.at().y}; };

  // A jump of the reference at the very start is taken first, so that the first entry is measured
  // from its far side.
  lower.climb();
  PieceBuilder pieces(lower.at().y);
  while (upper.at().x < shared->to) {
    upper.climb();
    lower.climb();
    const Gap left = gap();
    // Up to the nearest corner of either line both are straight, so the two ends describe the
    // slice fully.
    const double x = std::min({upper.nextCorner(), lower.nextCorner(), shared->to});
    upper.moveTo(x);
    lower.moveTo(x);
    const Gap right = gap();

    if (left.height() * right.height() < 0) {
      // Heights of 2 and -1 cross at two thirds of the slice. Both lines get the same y there, so
      // the height is exactly 0 and the piece ends.
      const double share = left.height() / (left.height() - right.height());
      const double y = std::lerp(left.reference, right.reference, share);
      const Gap crossing{std::lerp(left.x, right.x, share), y, y};
      pieces.addSlice(left, crossing);
      pieces.addSlice(crossing, right);
    } else {
      pieces.addSlice(left, right);
    }
  }
  return pieces.finish();
}

std::optional<std::size_t> findHitSegment(std::span<const PointWd> line, const RectWd& rect) {
  const int32_t tolerance = getHitTolerance(rect);
  const PointWd centre{along(rect, Axis::x).middle(), along(rect, Axis::y).middle()};
  // Written as i + 1 because size() - 1 would wrap round for an empty line.
  for (std::size_t i = 0; i + 1 < line.size(); ++i) {
    if (isNearSegment(line[i], line[i + 1], centre, tolerance)) return i;
  }
  return std::nullopt;
}

}  // namespace engine

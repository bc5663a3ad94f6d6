#include "engine/links/passage.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/links/bars_in_rows.h"
#include "engine/links/port.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// For a place where an upright line over a range of y meets neither names nor milestones. It passes
// them at the distance.
class UprightSearch {
 public:
  UprightSearch(const YcChart& chart, Span range, int32_t distance)
      : range_(range), distance_(distance), levels_(levelsPassed(chart, range)) {}

  // For a link that comes from x and leads on to another one: x, or where the way over there is
  // shortest within the limits.
  std::optional<int32_t> findPlace(int32_t x, int32_t onwards, Span limits) const {
    if (isFree(x)) return x;
    const std::optional<int32_t> left = findNext(x, -1, {limits.from, x});
    // Further to the right, the way is longer than over the left.
    const int64_t last = left ? int64_t{x} + onwards - *left : limits.to;
    const auto right = findNext(x, +1, {x, std::min(limited(last), limits.to)});
    return right ? right : left;
  }

 private:
  bool isFree(int32_t x) const {
    return std::ranges::none_of(
        levels_, [&](YcGraphObjBand* level) { return findObstacleOn(*level, lineAt(x)); });
  }

  // The first one that way, within the limits. It goes on from level to level until none has an
  // objection.
  std::optional<int32_t> findNext(int32_t x, int direction, Span limits) const {
    std::size_t free = 0;
    for (std::size_t i = 0; free < levels_.size(); i = (i + 1) % levels_.size()) {
      const YcCompoundObj* const bar = findObstacleOn(*levels_[i], lineAt(x));
      free = bar ? 0 : free + 1;
      if (!bar) continue;
      const Span obstacle = extentOfObstacle(*bar, lineAt(x));
      x = direction < 0 ? obstacle.from - distance_ : obstacle.to + distance_;
      if (!limits.contains(x)) return {};
    }
    return x;
  }

  // A name within its bar, or all of the bar, with room for its links.
  static Span extentOfObstacle(const YcCompoundObj& bar, const RectWd& line) {
    const Span body = along(bar.getLayerBox(), Axis::x);
    const RectWd* const label = bar.findLabelAt(line);
    const Span name = label ? along(*label, Axis::x) : body;
    if (label && unite(body, name) == body) return name;
    const YcBarNode* const node = bar.getBarNode();
    const Sides<int32_t> links = node ? node->getRoomForLinks() : Sides<int32_t>{};
    return unite(name, {body.from - links.left, body.to + links.right});
  }

  RectWd lineAt(int32_t x) const {
    return {x - kRoomBesideNames, range_.from, x + kRoomBesideNames, range_.to};
  }

  const Span range_;
  const int32_t distance_;
  const std::vector<YcGraphObjBand*> levels_;
};

// How far a link runs across that takes it.
int64_t lengthAcross(const Connection& connection, const Passage& passage) {
  const auto distance = [](int64_t a, int64_t b) { return std::abs(a - b); };
  return distance(connection.start.stub.x, passage.atStart) +
         distance(passage.atStart, passage.atEnd) + distance(passage.atEnd, connection.end.stub.x);
}

// Links that lead past the same bar don't lie on each other, unless they come from the same row.
// Those that come from further away pass outside of the others.
int32_t distanceFromBars(const Connection& connection) {
  constexpr int lanes = 4;
  constexpr int32_t laneWidth = 100;
  const auto& [start, end] = connection;
  const int lane = start.row->getRaster().getBandIndex(*start.row->getRootBand()) % lanes;
  const bool falls = start.point.y < end.point.y;
  return 2 * kRoomBesideNames + laneWidth * (falls ? lanes - 1 - lane : lane);
}

}  // namespace

FacingEdges findFacingEdges(const Connection& connection) {
  const auto& [start, end] = connection;
  const bool falls = start.point.y < end.point.y;
  return {corridorAtEdge(*start.row, falls ? Side::bottom : Side::top),
          corridorAtEdge(*end.row, falls ? Side::top : Side::bottom)};
}

Span reachAside(Span ends, const YcTimeBand& times) {
  constexpr int32_t furthest = 30'000;
  const Span whole = times.getWholeSpan();
  return {std::max(limited(int64_t{ends.from} - furthest), whole.from),
          std::min(limited(int64_t{ends.to} + furthest), whole.to)};
}

Passage findPassage(const Connection& connection, int32_t usual) {
  const auto& [start, end] = connection;
  const Passage direct{usual, usual};
  const auto* const times = dynamic_cast<const YcTimeBand*>(end.port->getColumn());
  const bool lieInRows = start.row && end.row && !start.rowHidden && !end.rowHidden;
  const bool areAtSides = start.stub.y == start.point.y && end.stub.y == end.point.y;
  if (!times || !lieInRows || !areAtSides || start.row == end.row) return direct;

  const YcChart& chart = *start.port->getChart();
  const int32_t distance = distanceFromBars(connection);
  const auto [left, right] = std::minmax(start.point.x, end.point.x);
  const Span limits = reachAside({left, right}, *times);
  const auto find = [&](int32_t x, int32_t onwards, int32_t from, int32_t to) {
    const Span range{std::min(from, to), std::max(from, to)};
    return UprightSearch(chart, range, distance).findPlace(x, onwards, limits);
  };
  constexpr int64_t worthTwoCorners = 2500;
  const auto [atStart, atEnd] = findFacingEdges(connection);
  const int32_t other = usual == start.stub.x ? end.stub.x : start.stub.x;
  const std::optional<int32_t> x = find(usual, other, atStart, atEnd);
  const Passage single = x ? Passage{*x, *x} : direct;
  const int64_t length = lengthAcross(connection, single);
  if (x && length <= lengthAcross(connection, direct) + worthTwoCorners) return single;

  // At the height at which others come in that end halfway, as those from the same start do.
  const bool falls = atStart < atEnd;
  const YcBand* const middle =
      chart.getRaster().getBandAt(Axis::row, (atStart + atEnd) / 2 + falls);
  const int32_t change =
      middle ? corridorAtEdge(*middle, falls ? Side::top : Side::bottom) : atStart;
  const auto first = find(start.stub.x, end.stub.x, atStart, change);
  const auto last = first ? find(end.stub.x, *first, change, atEnd) : std::nullopt;
  if (!last) return single;
  const Passage changing{*first, *last, change};
  return !x || lengthAcross(connection, changing) + worthTwoCorners < length ? changing : single;
}

}  // namespace engine

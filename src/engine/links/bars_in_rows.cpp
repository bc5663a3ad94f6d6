#include "engine/links/bars_in_rows.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/core/bars/bar_node.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_definition.h"
#include "engine/links/band_lines.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// Mostly the row itself.
std::vector<YcGraphObjBand*> levelsIn(YcBand& row, Span y) {
  std::vector<YcGraphObjBand*> levels = subRowsOf(row);
  if (auto* const whole = levels.empty() ? kindCast<YcGraphObjBand>(&row) : nullptr) return {whole};
  std::erase_if(levels, [&](const YcGraphObjBand* level) { return !touches(level->span(), y); });
  return levels;
}

const YcCompoundObj* findObstacleOn(YcGraphObjBand& level, const RectWd& rect,
                                    const YcGraphObject* except = nullptr) {
  return findBarIn(level, along(rect, Axis::x), [&](const YcCompoundObj& bar) {
    return &bar != except &&
           (bar.hasLabelAt(rect) || (isMilestone(bar) && overlaps(bar.getLayerBox(), rect)));
  });
}

class UprightSearch {
 public:
  UprightSearch(const YcChart& chart, Span range, int32_t distance)
      : range_(range), distance_(distance), levels_(levelsPassed(chart, range)) {}

  bool isFree(int32_t x) const {
    return std::ranges::none_of(
        levels_, [&](YcGraphObjBand* level) { return findObstacleOn(*level, lineAt(x)); });
  }

  // The first one that way, within the limits. It goes on from level to level until none has an
  // objection.
  std::optional<int32_t> findPlace(int32_t x, int direction, Span limits) const {
    std::size_t free = 0;
    for (std::size_t i = 0; free < levels_.size(); i = (i + 1) % levels_.size()) {
      const YcCompoundObj* const bar = findObstacleOn(*levels_[i], lineAt(x));
      free = bar ? 0 : free + 1;
      if (!bar) continue;
      const Span obstacle = findObstacle(*bar, lineAt(x));
      x = direction < 0 ? obstacle.from - distance_ : obstacle.to + distance_;
      if (!limits.contains(x)) return {};
    }
    return x;
  }

 private:
  // A name within its bar, or all of the bar, with room for its links.
  static Span findObstacle(const YcCompoundObj& bar, const RectWd& line) {
    const Span layers = along(bar.getLayerBox(), Axis::x);
    const RectWd* const label = bar.findLabelAt(line);
    if (label && unite(layers, along(*label, Axis::x)) == layers) return along(*label, Axis::x);
    const YcBarNode* const node = bar.getBarNode();
    const Sides<int32_t> links = node ? node->getRoomForLinks() : Sides<int32_t>{};
    const RectWd body = bar.getLayerBox();
    return unite(along(bar.getBoundingBox(), Axis::x),
                 {body.x1 - links.left, body.x2 + links.right});
  }

  RectWd lineAt(int32_t x) const {
    return {x - kRoomBesideNames, range_.from, x + kRoomBesideNames, range_.to};
  }

  const Span range_;
  const int32_t distance_;
  const std::vector<YcGraphObjBand*> levels_;
};

}  // namespace

bool isMilestone(const YcCompoundObj& bar) {
  const auto layers = bar.getLayerObjs();
  return !layers.empty() && std::ranges::all_of(layers, [](const Ref<YcLayerObj>& layer) {
    return layer->getLayerDef().isSymbol();
  });
}

std::vector<YcGraphObjBand*> levelsPassed(const YcChart& chart, Span y) {
  constexpr int32_t longest = 60'000;
  std::vector<YcGraphObjBand*> passed;
  if (y.length() > longest) return passed;
  for (YcBand* const row : chart.getRaster().getBandsIn(Axis::row, y)) {
    const std::vector<YcGraphObjBand*> levels = levelsIn(*row, y);
    passed.insert(passed.end(), levels.begin(), levels.end());
  }
  return passed;
}

const YcCompoundObj* findBarIn(YcGraphObjBand& level, Span x,
                               const std::function<bool(const YcCompoundObj&)>& test) {
  return asBar(level.findLastNear(x, [&](YcGraphObject& object) {
    const YcCompoundObj* const bar = asBar(&object);
    return bar && touches(along(bar->getBoundingBox(), Axis::x), x) && test(*bar);
  }));
}

const YcCompoundObj* findObstacleIn(YcBand& row, const RectWd& rect, const YcGraphObject* except) {
  for (YcGraphObjBand* const level : levelsIn(row, along(rect, Axis::y))) {
    if (const auto* const bar = findObstacleOn(*level, rect, except)) return bar;
  }
  return nullptr;
}

bool isLevelWayFree(const YcChart& chart, PointWd from, PointWd to, const YcGraphObject* except) {
  YcBand* const row = chart.getRaster().getBandAt(Axis::row, from.y);
  const RectWd line = rectAround(from, to);
  if (!row || widthOf(line) < 2) return true;
  const RectWd near = widened(line, {.left = kRoomBesideNames, .right = kRoomBesideNames});
  const auto isStruck = [&](const YcCompoundObj& bar) {
    return &bar != except && (overlaps(bar.getLayerBox(), line) || bar.hasLabelAt(near));
  };
  return std::ranges::none_of(levelsIn(*row, along(line, Axis::y)), [&](YcGraphObjBand* level) {
    return findBarIn(*level, along(near, Axis::x), isStruck);
  });
}

void forEachBarIn(const YcChart& chart, const RectWd& rect,
                  const std::function<void(const YcCompoundObj&)>& visit) {
  for (YcGraphObjBand* const level : levelsPassed(chart, along(rect, Axis::y))) {
    findBarIn(*level, along(rect, Axis::x), [&](const YcCompoundObj& bar) {
      visit(bar);
      return false;  // all of them
    });
  }
}

std::optional<int32_t> findFreePlace(const YcChart& chart, const UprightWay& way, Span limits,
                                     int32_t distance) {
  const int32_t x = way.from;
  const UprightSearch search(chart, way.range, distance);
  if (search.isFree(x)) return x;
  const std::optional<int32_t> left = search.findPlace(x, -1, {limits.from, x});
  // Further to the right, the way is longer than over the left.
  const int64_t last = left ? int64_t{x} + way.onwards - *left : limits.to;
  const auto right = search.findPlace(x, +1, {x, std::min(limited(last), limits.to)});
  return right ? right : left;
}

}  // namespace engine

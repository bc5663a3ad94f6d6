/*
 * Answers each question in two steps: levelsPassed picks the bands that a line's height touches,
 * and findBarIn then searches each of them along x. The callers differ in the test they hand to
 * findBarIn. An obstacle check is content with one bar that passes, while forEachBarIn refuses
 * each bar so that the search goes on.
 */
#include "engine/links/bars_in_rows.h"

#include <algorithm>
#include <vector>

#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_definition.h"
#include "engine/links/band_lines.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {

bool isMilestone(const YcCompoundObj& bar) {
  const auto layers = bar.getLayerObjs();
  // Without layers all_of would hold, so a bar that has none is ruled out first.
  return !layers.empty() && std::ranges::all_of(layers, [](const Ref<YcLayerObj>& layer) {
    return layer->getLayerDef().isSymbol();
  });
}

std::vector<YcGraphObjBand*> levelsPassed(const YcChart& chart, Span y) {
  constexpr int32_t most = 60'000;
  std::vector<YcGraphObjBand*> passed;
  const auto addLevelsOf = [&](YcBand& row) {
    bool hasLevels = false;
    for (const Ref<YcBand>& subBand : row.subBands()) {
      YcGraphObjBand* const level = asSubRow(subBand.get());
      if (level && touches(level->span(), y)) passed.push_back(level);
      hasLevels |= level != nullptr;
    }
    // A row stands for itself only when none of its sub-bands is a level. One that has levels, but
    // none that touches y, adds nothing.
    if (auto* const whole = hasLevels ? nullptr : kindCast<YcGraphObjBand>(&row))
      passed.push_back(whole);
  };
  const auto addWithin = [&](Span part) {
    const std::vector<YcBand*> rows = chart.getRaster().getBandsIn(Axis::row, part);
    passed.reserve(passed.size() + rows.size());
    for (YcBand* const row : rows) addLevelsOf(*row);
  };
  if (y.length() <= most) {
    addWithin(y);
  } else {
    // Of a span from 0 to 100'000 this looks at 0 to 30'000 and at 70'000 to 100'000.
    addWithin({y.from, y.from + most / 2});
    addWithin({y.to - most / 2, y.to});
  }
  return passed;
}

const YcCompoundObj* findBarIn(YcGraphObjBand& level, Span x,
                               const std::function<bool(const YcCompoundObj&)>& test) {
  if (!level.mayHaveBarsIn(x)) return nullptr;
  return asBar(level.findLastNear(x, [&](YcGraphObject& object) {
    const YcCompoundObj* const bar = asBar(&object);
    // The caller's test sees only bars whose bounding box touches x, and need not check that
    // itself.
    return bar && touches(along(bar->getBoundingBox(), Axis::x), x) && test(*bar);
  }));
}

const YcCompoundObj* findObstacleOn(YcGraphObjBand& level, const RectWd& rect,
                                    const YcGraphObject* except) {
  return findBarIn(level, along(rect, Axis::x), [&](const YcCompoundObj& bar) {
    return &bar != except &&
           (bar.hasLabelAt(rect) || (isMilestone(bar) && overlaps(bar.getLayerBox(), rect)));
  });
}

bool isLevelWayFree(const YcChart& chart, PointWd from, PointWd to, const YcGraphObject* except) {
  const RectWd line = rectAround(from, to);
  if (widthOf(line) < 2) return true;
  // Names need this room at both ends, bars don't: a line from x 200 to 500 must strike no bar
  // there, and no name from 140 to 560.
  const RectWd near = widened(line, {.left = kRoomBesideNames, .right = kRoomBesideNames});
  const auto isStruck = [&](const YcCompoundObj& bar) {
    return &bar != except && (overlaps(bar.getLayerBox(), line) || bar.hasLabelAt(near));
  };
  return std::ranges::none_of(levelsPassed(chart, along(line, Axis::y)), [&](auto* level) {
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

}  // namespace engine

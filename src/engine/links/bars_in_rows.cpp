#include "engine/links/bars_in_rows.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/core/bars/sub_rows.h"
#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/links/band_lines.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

class UprightSearch {
 public:
  UprightSearch(const YcChart& chart, Span range)
      : range_(range), rows_(chart.getRaster().getBandsIn(Axis::row, range)) {}

  bool isFree(int32_t x) const {
    return std::ranges::none_of(rows_,
                                [&](YcBand* row) { return findNameIn(*row, lineIn(*row, x)); });
  }

  // The first one that way, within the limits. It goes on from row to row until none has an
  // objection. Lines that give way to the same bar keep their order, and some distance.
  std::optional<int32_t> findPlace(int32_t x, int direction, Span limits) const {
    constexpr int32_t share = 8;
    std::size_t free = 0;
    for (std::size_t i = 0; free < rows_.size(); i = (i + 1) % rows_.size()) {
      const YcCompoundObj* const bar = findNameIn(*rows_[i], lineIn(*rows_[i], x));
      free = bar ? 0 : free + 1;
      if (!bar) continue;
      const Span whole = along(bar->getBoundingBox(), Axis::x);
      x = direction < 0 ? whole.from - 2 * kRoomBesideNames - (whole.to - x) / share
                        : whole.to + 2 * kRoomBesideNames + (x - whole.from) / share;
      if (!limits.contains(x)) return {};
    }
    return x;
  }

 private:
  RectWd lineIn(const YcBand& row, int32_t x) const {
    return {x - kRoomBesideNames, std::max(range_.from, row.from()), x + kRoomBesideNames,
            std::min(range_.to, row.to())};
  }

  const Span range_;
  const std::vector<YcBand*> rows_;
};

}  // namespace

std::vector<YcGraphObjBand*> levelsOf(YcBand& row) {
  std::vector<YcGraphObjBand*> levels = subRowsOf(row);
  if (auto* const whole = levels.empty() ? kindCast<YcGraphObjBand>(&row) : nullptr) {
    levels.push_back(whole);
  }
  return levels;
}

// The bars of a level come before its links, in the order of their dates. A name is no longer than
// the way to the next few bars.
const YcCompoundObj* findBarIn(const YcGraphObjBand& level, Span x,
                               const std::function<bool(const YcCompoundObj&)>& test) {
  constexpr int few = 8;
  const int behind = level.objects().partitionPoint([&](const YcGraphObject& object) {
    return object.isA() == YcCompoundObj::classId && object.getBoundingBox().x1 <= x.to;
  });
  for (int i = behind - 1, missed = 0; i >= 0 && missed < few; --i) {
    const auto& bar = static_cast<const YcCompoundObj&>(*level.objects().at(i));
    const bool isNear = touches(along(bar.getBoundingBox(), Axis::x), x);
    if (isNear && test(bar)) return &bar;
    missed = isNear ? 0 : missed + 1;
  }
  return nullptr;
}

const YcCompoundObj* findNameIn(YcBand& row, const RectWd& rect, const YcGraphObject* except) {
  const auto isThere = [&](const YcCompoundObj& bar) {
    return &bar != except && bar.hasLabelAt(rect);
  };
  for (const YcGraphObjBand* const level : levelsOf(row)) {
    if (const auto* const bar = findBarIn(*level, along(rect, Axis::x), isThere)) return bar;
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
  return std::ranges::none_of(levelsOf(*row), [&](const YcGraphObjBand* level) {
    return findBarIn(*level, along(near, Axis::x), isStruck);
  });
}

std::optional<int32_t> findPlaceBesideNames(const YcChart& chart, int32_t x, Span range,
                                            Span limits) {
  constexpr int32_t longest = 60'000;
  if (range.length() > longest) return x;
  const UprightSearch search(chart, range);
  if (search.isFree(x)) return x;
  const std::optional<int32_t> left = search.findPlace(x, -1, {limits.from, x});
  const int32_t farthest = left ? std::min(2 * x - *left, limits.to) : limits.to;
  const std::optional<int32_t> right = search.findPlace(x, +1, {x, farthest});
  return right ? right : left;
}

}  // namespace engine

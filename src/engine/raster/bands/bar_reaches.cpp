#include "engine/raster/bands/bar_reaches.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/raster/bands/band_contents.h"

namespace engine {

BarReaches::BarReaches(const YcBand& row, const SortedObjects& objects)
    : stamp_(row.getChart()->getChangeStamp()) {
  int32_t rightmost = INT32_MIN;
  for (int index = 0; index < objects.size(); ++index) {
    const YcGraphObject& object = *objects.at(index);
    if (object.isA() != YcCompoundObj::classId) {
      if (!isGuestIn(row, object)) others_.push_back(index);
    } else if (const RectWd box = object.getBoundingBox(); box != RectWd{}) {
      rightmost = std::max(rightmost, box.x2);
      bars_.push_back({index, rightmost, box.x1});
    }
  }
  int32_t leftmost = INT32_MAX;
  for (auto bar = bars_.rbegin(); bar != bars_.rend(); ++bar) {
    bar->leftmostFromHereOn = leftmost = std::min(leftmost, bar->leftmostFromHereOn);
  }
}

std::vector<int> BarReaches::within(Span x) const {
  std::vector<int> indexes = others_;
  auto bar = std::ranges::lower_bound(bars_, x.from, {}, &Bar::rightmostSoFar);
  for (; bar != bars_.end() && bar->leftmostFromHereOn <= x.to; ++bar)
    indexes.push_back(bar->index);
  std::ranges::inplace_merge(indexes, indexes.begin() + std::ssize(others_));
  return indexes;
}

}  // namespace engine

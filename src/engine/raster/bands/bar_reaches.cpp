/*
 * Builds a tree over the x ranges of a row's objects and searches it for the last one that may
 * touch a range. The leaves follow the order of the objects, and each inner node unites its two
 * children. The search skips every subtree whose united range does not touch the one asked for.
 */
#include "engine/raster/bands/bar_reaches.h"

#include <algorithm>
#include <bit>

#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/raster/bands/band_contents.h"

namespace engine {
namespace {

Span reachOf(const YcBand& row, const YcGraphObject& object) {
  if (object.isA() != YcCompoundObj::classId) {
    return isGuestIn(row, object) ? kNowhereAlong : Span{INT32_MIN, INT32_MAX};
  }
  const RectWd box = object.getBoundingBox();
  return box == RectWd{} ? kNowhereAlong : along(box, Axis::x);
}

}  // namespace

BarReaches::BarReaches(const YcBand& row, const SortedObjects& objects)
    : stamp_(row.getChart()->getLayoutStamp()) {
  // Five objects get 8 leaves at nodes 8 to 15, of which the last three keep the reach of nothing.
  // An empty row gets one such leaf, which is also the root.
  const std::size_t leaves = std::bit_ceil(static_cast<std::size_t>(objects.size()));
  reaches_.assign(2 * leaves, kNowhereAlong);
  for (int index = 0; index < objects.size(); ++index) {
    reaches_[leaves + index] = reachOf(row, *objects.at(index));
  }
  // From the highest node down, so that both children are complete before they are united.
  for (std::size_t node = leaves - 1; node > 0; --node) {
    reaches_[node] = unite(reaches_[2 * node], reaches_[2 * node + 1]);
  }
}

int BarReaches::findLast(std::size_t node, Span x, const std::function<bool(int)>& test) const {
  if (!touches(reaches_[node], x)) return -1;
  const std::size_t leaves = reaches_.size() / 2;
  if (node >= leaves) {
    const int index = static_cast<int>(node - leaves);
    return test(index) ? index : -1;
  }
  // The right half holds the higher indices, so the left one is asked only when nothing there
  // passes.
  const int right = findLast(2 * node + 1, x, test);
  return right >= 0 ? right : findLast(2 * node, x, test);
}

}  // namespace engine

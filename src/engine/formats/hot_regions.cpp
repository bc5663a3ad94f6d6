/*
 * Finds the code of the region that a point hits, on a grid of six columns and six rows: a margin,
 * four quarters of the middle, a margin. Regions count from 1, row by row, and each has its own
 * number as code until setEntry changes it.
 */
#include "engine/formats/hot_regions.h"

#include <algorithm>
#include <numeric>

namespace engine {
namespace {

constexpr int regionsPerSide = 6;

std::size_t indexOfRegion(int region) {
  if (region < 1 || region > YcActivationSchema::regionCount) fail(Result::badIndex, nullptr, "");
  return static_cast<std::size_t>(region - 1);
}

// The column or row of a coordinate, from 0.
std::optional<int> stripeAt(int64_t at, int64_t before, int64_t middle, int64_t after) {
  if (at < 0 || at > before + middle + after) return {};
  // With 10, 100 and 10 for the three lengths, the stripes end at 10, 35, 60, 85 and 110, ends
  // included. So 40 gives 2, and 115, past all of them, gives 5.
  const int64_t ends[] = {0, middle / 4, middle / 2, middle / 2 + middle / 4, middle};
  return int(std::ranges::find_if(ends, [&](int64_t end) { return at <= before + end; }) - ends);
}

}  // namespace

YcActivationSchema::YcActivationSchema() { std::iota(codes_.begin(), codes_.end(), int16_t{1}); }

void YcActivationSchema::setEntry(int region, int16_t code) {
  codes_[indexOfRegion(region)] = code;
}

int YcActivationSchema::getEntry(int region) const { return codes_[indexOfRegion(region)]; }

std::optional<int> YcActivationSchema::identifyRegion(PointWd point, SizeWd middle,
                                                      const Sides<int32_t>& margins) const {
  const std::optional<int> column = stripeAt(point.x, margins.left, middle.width, margins.right);
  const std::optional<int> row = stripeAt(point.y, margins.top, middle.height, margins.bottom);
  if (!column || !row) return {};
  // Row 1 and column 2 give region 9.
  return getEntry(regionsPerSide * *row + *column + 1);
}

}  // namespace engine

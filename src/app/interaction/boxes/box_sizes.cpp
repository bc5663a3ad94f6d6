/*
 * Works out which part of a box the pointer holds and what area the box gets when that part is
 * pulled. A region of the engine becomes one of nine zones, which is then reduced to what the box
 * permits; pullBox() turns the zone and the pointer into a placement. All of it is plain
 * arithmetic without state, and zones are split into a column and a row from 0 to 2, where 1
 * leaves that direction alone.
 */
#include "app/interaction/boxes/box_sizes.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace app {
namespace {

constexpr int kMiddleThird = 1;

// Zone 6 lies in column 5 % 3 = 2 and row 5 / 3 = 1, the right edge.
int columnOfZone(HotRegion zone) { return (static_cast<int>(zone) - 1) % 3; }
int rowOfZone(HotRegion zone) { return (static_cast<int>(zone) - 1) / 3; }

// From the fixed edge towards the pointer.
std::pair<int32_t, int32_t> spanTowards(int32_t fixed, int32_t pointer, int32_t length) {
  return pointer < fixed ? std::pair(fixed - length, fixed) : std::pair(fixed, fixed + length);
}

}  // namespace

HotRegion zoneOfRegion(int region) {
  constexpr int stripes = 6;
  if (region < 1) return HotRegion::none;
  // The first and last of six stripes are edges, the four between them the middle. Region 12 has
  // column stripe 5 and row stripe 1, so it is the right edge.
  const auto thirdOf = [](int stripe) { return stripe == 0 ? 0 : stripe < stripes - 1 ? 1 : 2; };
  return hotRegionAt(thirdOf((region - 1) % stripes), thirdOf((region - 1) / stripes));
}

HotRegion effectiveZone(HotRegion zone, int resizing, bool isMoveable) {
  // A box that can't be resized becomes all middle, even where no zone was hit. Otherwise a
  // missing zone stays missing, as it has no column or row.
  if (zone != HotRegion::none || resizing == BoxResizing::kNone) {
    const bool keepsWidth = resizing == BoxResizing::kNone || resizing == BoxResizing::kHeight;
    const bool keepsHeight = resizing == BoxResizing::kNone || resizing == BoxResizing::kWidth;
    zone = hotRegionAt(keepsWidth ? kMiddleThird : columnOfZone(zone),
                       keepsHeight ? kMiddleThird : rowOfZone(zone));
  }
  return zone == HotRegion::center && !isMoveable ? HotRegion::none : zone;
}

int linesForHeight(int32_t height, const BoxLimits& limits) {
  const int32_t step = limits.twoLines - limits.oneLine;
  // Also keeps the division below from a step of zero.
  if (height <= limits.oneLine || step <= 0) return 1;
  // A line that is begun counts in full. With one line at 20 and two at 35, a height of 40 gives
  // 20 / 15 + 2 = 3 lines.
  return std::min((height - limits.oneLine) / step, kMostBoxLines - 2) + 2;
}

BoxPlacement pullBox(const BoxArea& box, HotRegion zone, Point pointer, const BoxLimits& limits) {
  BoxPlacement pulled{.area = box, .setsWidth = columnOfZone(zone) != kMiddleThird, .lines = {}};
  BoxArea& area = pulled.area;
  if (pulled.setsWidth) {
    // The edge opposite the pulled one. Pulling the left edge of a box from 100 to 180 over to 210
    // keeps 180 and gives 180 to 210.
    const int32_t fixed = columnOfZone(zone) < kMiddleThird ? box.right : box.left;
    const int32_t width = std::min(std::abs(pointer.x - fixed), limits.widest);
    std::tie(area.left, area.right) = spanTowards(fixed, pointer.x, width);
  }
  if (rowOfZone(zone) != kMiddleThird) {
    const int32_t fixed = rowOfZone(zone) < kMiddleThird ? box.bottom : box.top;
    pulled.lines = linesForHeight(std::abs(pointer.y - fixed), limits);
    // The height follows from the lines, not the pointer, so it grows in whole lines: three lines
    // of the example above make 20 + 2 * 15 = 50.
    const int32_t height =
        limits.oneLine + (*pulled.lines - 1) * (limits.twoLines - limits.oneLine);
    std::tie(area.top, area.bottom) = spanTowards(fixed, pointer.y, height);
  }
  return pulled;
}

}  // namespace app

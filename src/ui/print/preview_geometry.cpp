/*
 * Works out where pages lie in the preview window, which of them an area meets, and which part of
 * the chart a dragged band covers. arrangePages() makes the PageGrid that the lookups read; a grid
 * without columns stands for nothing to show. Nothing here keeps state.
 */
#include "ui/print/preview_geometry.h"

#include <algorithm>
#include <cmath>

namespace ui {

Rect PageGrid::rectOf(int index) const {
  return {corner.x + index % columns * (page.width + gap),
          corner.y + index / columns * (page.height + gap), page.width, page.height};
}

std::optional<int> PageGrid::pageAt(Point point) const {
  // With a page of 4 pixels and a gap of 5, a point 2 pixels beside the page still hits it. If
  // several pages are met, the lowest index wins.
  const int reachX = page.width < gap ? gap / 2 : 0, reachY = page.height < gap ? gap / 2 : 0;
  const std::vector<int> hit = pagesTouching(inset({point.x, point.y, 1, 1}, -reachX, -reachY));
  return hit.empty() ? std::nullopt : std::optional(hit.front());
}

std::vector<int> PageGrid::pagesTouching(const Rect& area) const {
  std::vector<int> touched;
  // An empty grid has neither page size nor gap, so the divisions below would be by zero.
  if (columns == 0 || rows == 0) return touched;
  const int across = page.width + gap, down = page.height + gap;
  const int lastRow = std::min((area.bottom() - corner.y) / down, rows - 1);
  const int lastColumn = std::min((area.right() - corner.x) / across, columns - 1);
  // Division rounds towards zero and a cell includes its gap, so these are only candidates; the
  // intersection drops those that the area misses.
  for (int y = std::max((area.y - corner.y) / down, 0); y <= lastRow; ++y) {
    for (int x = std::max((area.x - corner.x) / across, 0); x <= lastColumn; ++x) {
      const int index = y * columns + x;
      if (!platform::intersection(rectOf(index), area).empty()) touched.push_back(index);
    }
  }
  return touched;
}

PageGrid arrangePages(Size window, int columns, int rows, Size sheet) {
  if (columns <= 0 || rows <= 0 || sheet.width <= 0 || sheet.height <= 0) return {};
  // The tighter direction decides. In a window of 800 by 600, two columns of a 21000 by 29700
  // sheet with a gap of 10 give pages of 385 by 544. The tiny addend keeps a whole number from
  // being cut to the one below.
  const auto pageWith = [&](int gap) {
    const double scale = std::min((window.width - (columns + 1.0) * gap) / columns / sheet.width,
                                  (window.height - (rows + 1.0) * gap) / rows / sheet.height);
    return Size{static_cast<int>(sheet.width * scale + 1e-9),
                static_cast<int>(sheet.height * scale + 1e-9)};
  };
  // The gap gives way first: it shrinks, down to 0, while a page would be under a pixel.
  int gap = std::clamp(std::min(window.width / 2 / columns, window.height / 2 / rows), 5, 10);
  while (gap > 0 && std::min(pageWith(gap).width, pageWith(gap).height) < 1) --gap;

  const Size page{std::max(pageWith(gap).width, 1), std::max(pageWith(gap).height, 1)};
  const auto start = [gap](int room, int count, int length) {
    return std::max((room - count * (length + gap) + gap) / 2, 0);
  };
  return {columns,
          rows,
          {start(window.width, columns, page.width), start(window.height, rows, page.height)},
          page,
          gap};
}

int steppedZoom(int percent, bool larger) {
  // 95 goes up to 110, as 100 is too near, and down to 80.
  return std::clamp((larger ? percent + 19 : percent - 10) / 10 * 10, 10, 300);
}

std::vector<PageRange> rangesOfMarks(const std::set<int>& marks) {
  std::vector<PageRange> ranges;
  for (const int index : marks) {
    // The last page counted from 1 equals the index of its neighbour counted from 0. So 0, 1 and 4
    // become 1 to 2 and 5 to 5; a new range starts one short because the next line adds its page.
    if (ranges.empty() || ranges.back().last != index) ranges.push_back({index + 1, index});
    ++ranges.back().last;
  }
  return ranges;
}

Rect rectBetween(Point one, Point other) {
  return {std::min(one.x, other.x), std::min(one.y, other.y), std::abs(one.x - other.x) + 1,
          std::abs(one.y - other.y) + 1};
}

Rect proportionalBand(Point start, Point end, const Rect& area, bool staysInside) {
  if (area.empty()) return {};
  const bool leftwards = end.x < start.x, upwards = end.y < start.y;
  const double width = area.width, height = area.height;
  // The direction dragged further, relative to the area, sets both sides: 50 of 200 across and 10
  // of 100 down give a quarter, so 50 across and 25 down.
  double share = std::max(std::abs(end.x - start.x) / width, std::abs(end.y - start.y) / height);
  if (staysInside) {
    // This counts on a start within the area; outside it a share could turn negative.
    share = std::min({share, (leftwards ? start.x - area.x : area.right() - 1 - start.x) / width,
                      (upwards ? start.y - area.y : area.bottom() - 1 - start.y) / height});
  }
  const auto reach = [&](double length, bool back) {
    return static_cast<int>(std::lround(share * (back ? -length : length)));
  };
  return rectBetween(start, {start.x + reach(width, leftwards), start.y + reach(height, upwards)});
}

Rect bandInChart(const Rect& band, const Rect& pixels, const Rect& part) {
  if (band.empty() || pixels.empty() || part.empty()) return {};
  const auto scaled = [](int distance, int to, int from) {
    // The product is taken as a double because it could overflow an int. A short distance may
    // round to 0, so the result can be empty even for a band that is not.
    return platform::clampedToInt(std::round(static_cast<double>(distance) * to / from));
  };
  return {part.x + scaled(band.x - pixels.x, part.width, pixels.width),
          part.y + scaled(band.y - pixels.y, part.height, pixels.height),
          scaled(band.width, part.width, pixels.width),
          scaled(band.height, part.height, pixels.height)};
}

}  // namespace ui

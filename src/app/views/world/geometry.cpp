/*
 * Works out scales and rectangles from numbers alone and keeps no state. One part fits a chart
 * into a small window, whole or cut along one axis. The other follows a drag: findGrip tells what
 * the pointer holds, and dragFrame or dragWindow turns that grip and the way of the pointer into a
 * new rectangle within its limits.
 */
#include "app/views/world/geometry.h"

#include <algorithm>
#include <cmath>

namespace app {
namespace {

constexpr int kSmallestFrame = 6;  // along the edge that is pulled

int rightOf(const PixelArea& area) { return area.x + area.width; }
int bottomOf(const PixelArea& area) { return area.y + area.height; }

int roundedProduct(double length, double factor) {
  return static_cast<int>(std::lround(length * factor));
}

int placeWithin(int start, int length, int from, int to) {
  // The lower bound is applied last and wins if the length doesn't fit: 120 pixels between 0 and
  // 100 start at 0 and stick out at the end.
  return std::max(from, std::min(start, to - length));
}

// The size along the edge that is held gives that across it.
PixelSize resizedFrame(const PixelArea& frame, Grip grip, Point way, const PixelArea& limits) {
  // A corner counts as sideways, so only the horizontal way of the pointer resizes it.
  const bool isSideways = has(grip, Grip::left | Grip::right);
  const double shape = double(std::max(frame.width, 1)) / std::max(frame.height, 1);
  // Reaches from the edge that stays to the limit on the side that is pulled.
  const int room = has(grip, Grip::left)    ? rightOf(frame) - limits.x
                   : has(grip, Grip::right) ? rightOf(limits) - frame.x
                   : has(grip, Grip::top)   ? bottomOf(frame) - limits.y
                                            : bottomOf(limits) - frame.y;
  // Outwards is positive for each edge: a left edge pulled by -10 makes the frame 10 wider.
  const int growth = has(grip, Grip::left)    ? -way.x
                     : has(grip, Grip::right) ? way.x
                     : has(grip, Grip::top)   ? -way.y
                                              : way.y;
  const auto lengthOf = [&](int before) {
    // The upper bound is raised to the smallest size where there is less room, since clamp needs
    // its bounds in order.
    return std::clamp(before + growth, kSmallestFrame, std::max(room, kSmallestFrame));
  };
  PixelSize size;
  if (isSideways) {
    size.width = lengthOf(frame.width);
    // A frame of 40 by 20 whose right edge is pulled by 30 becomes 70 by 35. If the limits are
    // only 30 high, the height stops there and the width is worked out back from it as 60.
    size.height = std::min(roundedProduct(size.width, 1 / shape), limits.height);
    if (size.height == limits.height) size.width = roundedProduct(size.height, shape);
  } else {
    size.height = lengthOf(frame.height);
    size.width = std::min(roundedProduct(size.height, shape), limits.width);
    if (size.width == limits.width) size.height = roundedProduct(size.width, 1 / shape);
  }
  // Rounding can bring the side of a very long frame down to 0.
  return {std::max(size.width, 1), std::max(size.height, 1)};
}

}  // namespace

OverviewFit fitOverview(PixelSize window, PixelSize chart, AdditionalViewScrolling scrolling) {
  using enum AdditionalViewScrolling;
  const double across = double(window.width) / std::max(chart.width, 1);
  const double down = double(window.height) / std::max(chart.height, 1);
  // A chart that is cut along one axis fills the window along the other, beside its scroll bar.
  const ScrollAxis longer = across < down ? ScrollAxis::horizontal : ScrollAxis::vertical;
  const bool isWide = longer == ScrollAxis::horizontal;
  // A setting for the other axis leads to the whole chart being shown.
  if (scrolling == automatic || scrolling == (isWide ? horizontal : vertical)) {
    const auto scaleBesideBar = [](int room, int length) {
      return std::clamp(double(room - kScrollBarThickness) / std::max(length, 1), 0.0, 1.0);
    };
    const double scale = isWide ? scaleBesideBar(window.height, chart.height)
                                : scaleBesideBar(window.width, chart.width);
    // For a window of 200 by 100, a chart of 4000 by 1000 and a bar of 10, the scale is 90 / 1000.
    // The chart is then 360 wide, more than 200, so it is cut. One that fits beside the bar needs
    // none and is shown whole below.
    const bool isCut =
        isWide ? chart.width * scale > window.width : chart.height * scale > window.height;
    if (isCut) return {scale, longer};
  }
  return {std::min({across, down, 1.0})};
}

Grip findGrip(const PixelArea& frame, Point pixel, Grip freeEdges, PixelSize reach) {
  const auto [x, y] = pixel;
  const auto sideAt = [](int place, int from, int to, int reach, Grip first, Grip last) {
    // For a frame from 10 to 50 with a reach of 3, 8 holds the first edge, 30 the inside and 52
    // the last edge, while 54 is too far away.
    if (place < from - reach || place > to + reach) return Grip::none;
    return place < from ? first : place > to ? last : Grip::inside;
  };
  const Grip across = sideAt(x, frame.x, rightOf(frame), reach.width, Grip::left, Grip::right);
  const Grip down = sideAt(y, frame.y, bottomOf(frame), reach.height, Grip::top, Grip::bottom);
  if (across == Grip::none || down == Grip::none) return Grip::none;
  // Beside an edge, inside only says that the other axis is between its edges. Left with inside is
  // the left edge; left with top is the corner.
  const Grip edges = (across | down) & ~Grip::inside;
  if (edges == Grip::none) return Grip::inside;
  // A corner needs both of its edges free; with only one of them free it isn't held at all.
  return (edges & freeEdges) == edges ? edges : Grip::none;
}

PixelArea dragFrame(const PixelArea& frame, Grip grip, Point way, const PixelArea& limits) {
  PixelArea moved = frame;
  if (grip == Grip::inside) {
    moved.x += way.x;
    moved.y += way.y;
  } else {
    const auto [width, height] = resizedFrame(frame, grip, way, limits);
    const auto startOf = [&](int start, int growth, Grip atStart, Grip atEnd) {
      // With a growth of 5, a start of 10 goes to 5 if that edge is held and stays if the opposite
      // one is. If neither is, half of it, rounded to 3, gives 7.
      if (has(grip, atStart)) return start - growth;
      return has(grip, atEnd) ? start : start - static_cast<int>(std::lround(growth / 2.0));
    };
    moved = {startOf(frame.x, width - frame.width, Grip::left, Grip::right),
             startOf(frame.y, height - frame.height, Grip::top, Grip::bottom), width, height};
  }
  // Growing to both sides can cross a limit on one of them, so the frame is shifted back without
  // changing its size.
  moved.x = placeWithin(moved.x, moved.width, limits.x, rightOf(limits));
  moved.y = placeWithin(moved.y, moved.height, limits.y, bottomOf(limits));
  return moved;
}

PixelArea dragWindow(const PixelArea& window, Grip grip, Point way, PixelSize least,
                     PixelSize picture) {
  if (grip == Grip::inside)
    return dragFrame(window, grip, way, {0, 0, picture.width, picture.height});
  int left = window.x, top = window.y, right = rightOf(window), bottom = bottomOf(window);
  // The least size is applied first and the picture's border last, so the border wins. With the
  // right edge at 120 and a least width of 50, a left edge pulled from 20 by 80 stops at 70.
  if (has(grip, Grip::left)) left = std::max(std::min(left + way.x, right - least.width), 0);
  if (has(grip, Grip::top)) top = std::max(std::min(top + way.y, bottom - least.height), 0);
  if (has(grip, Grip::right))
    right = std::min(std::max(right + way.x, left + least.width), picture.width);
  if (has(grip, Grip::bottom))
    bottom = std::min(std::max(bottom + way.y, top + least.height), picture.height);
  return {left, top, right - left, bottom - top};
}

}  // namespace app

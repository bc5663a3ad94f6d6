// The room that scroll bars take in the margins of a pane's view.

#include "api/panes/pane.h"
#include "vocabulary/view.h"

namespace api {
namespace {

// A bar that scrolls along an axis lies in a margin across it.
Side sideOfBar(Axis axis, bool atStart) {
  if (axis == Axis::x) return atStart ? Side::top : Side::bottom;
  return atStart ? Side::left : Side::right;
}

int32_t borderWidthOf(const Pane& pane, Side side) {
  // A border takes room only if it is shown and borders cross the margins. Its width may be -1,
  // which stands for the view's default.
  if (pane.viewAttribute(ViewAttr::bordersCrossMargins) != 1 ||
      pane.viewAttribute(ViewAttr::borderShown[indexOf(side)]) == 0) {
    return 0;
  }
  const int32_t width = pane.viewAttribute(ViewAttr::borderWidth[indexOf(side)]);
  return width == -1 ? pane.viewAttribute(ViewAttr::defaultBorderWidth) : width;
}

// The margins at the right and the bottom also hold the view's own frame lines.
int32_t freeMarginOf(const Pane& pane, Side side) {
  const bool holdsFrameLine = side == Side::right || side == Side::bottom;
  return pane.viewAttribute(ViewAttr::margin[indexOf(side)]) -
         (holdsFrameLine ? pane.frameLineWidth(side) : 0);
}

Span areaOf(const Pane& pane, Axis axis) {
  const bool isX = axis == Axis::x;
  const int32_t start = pane.viewAttribute(isX ? ViewAttr::areaX : ViewAttr::areaY);
  return {start, start + pane.viewAttribute(isX ? ViewAttr::width : ViewAttr::height)};
}

Span lengthOfBar(const Pane& pane, Axis axis) {
  // The sides at the two ends of the bar: left and right for one along x, top and bottom for one
  // along y.
  const Side first = sideOfBar(across(axis), true);
  const Side last = sideOfBar(across(axis), false);
  const Span area = areaOf(pane, axis);
  const int32_t start =
      area.from + borderWidthOf(pane, first) - (axis == Axis::x ? freeMarginOf(pane, first) : 0);
  // Border and free margin of both ends are taken off the length. An area of 0 to 500 without
  // borders or a left margin, but with 17 free at the right, gives 0 to 483.
  return {start, start + area.length() - borderWidthOf(pane, first) - borderWidthOf(pane, last) -
                     freeMarginOf(pane, first) - freeMarginOf(pane, last)};
}

Span thicknessOfBar(const Pane& pane, Axis axis, bool atStart) {
  const Span area = areaOf(pane, across(axis));
  const int32_t margin = freeMarginOf(pane, sideOfBar(axis, atStart));
  if (!atStart) return {area.to - margin, area.to};
  // At the start, a margin of 17 with a frame line of 1 gives a bar 16 thick, or 17 if it fills
  // the margin.
  const bool fills = pane.barLayout == BarLayout::fillsMargin;
  return {area.from,
          area.from + margin - (fills ? 0 : pane.frameLineWidth(sideOfBar(axis, false)))};
}

}  // namespace

void setScrollBar(Pane& pane, Axis axis, bool atStart, bool on) {
  std::unique_ptr<Pane::ScrollBar>& bar = pane.tracks[axis].bar;
  // Also leaves a bar where it is when it is asked for at the opposite side; it has to be removed
  // first.
  if (on == (bar != nullptr)) return;
  const Side side = sideOfBar(axis, on ? atStart : bar->atStart);
  const bool holdsFrameLine = side == Side::right || side == Side::bottom;
  // Replaces the margin instead of adding to it. With a thickness of 17 and a frame line of 1, the
  // right margin is 18 with a bar and 1 without, the left one 17 and 0.
  pane.setViewAttribute(
      ViewAttr::margin[indexOf(side)],
      (on ? pane.barThickness : 0) + (holdsFrameLine ? pane.frameLineWidth(side) : 0));
  bar = on ? std::make_unique<Pane::ScrollBar>(atStart) : nullptr;
}

void placeScrollBar(Pane& pane, Axis axis) {
  // The bar must exist. Its record points into the bar itself, so it is valid only as long as the
  // bar.
  Pane::ScrollBar& bar = *pane.tracks[axis].bar;
  const RectWd rect =
      rectOf(axis, lengthOfBar(pane, axis), thicknessOfBar(pane, axis, bar.atStart));
  bar.record = {&bar.info, rect.x1, rect.y1, rect.x2, rect.y2};
}

}  // namespace api

/*
 * Paints a view with its scroll bars and additional views into a bitmap, packs bitmaps as PNG, and
 * converts places between a view and its picture. Painting keeps to the view's left-to-right
 * coordinates, and one mirror transform on the graphics turns the result for charts that run from
 * right to left. PictureMap does the same turn in numbers, so the two must agree on the width.
 */
#include "app/views/picture.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/views/bar_view.h"
#include "app/views/scroll_bars.h"
#include "app/views/world/additional_view.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"

namespace app {
namespace {

// Caps the pixel ratio, not the size: a side of 10000 units at ratio 2 gets 1.6384, but one of
// 20000 keeps ratio 1 and exceeds this length.
constexpr double kLongestSide = 16384;

void drawScrollBars(RyBarView& view, platform::Graphics& graphics) {
  const ScrollBarColors colors = getScrollBarColors(view.getChart());
  for (const RyBarChartComponent component : kComponents) {
    const RyViewComponent& pane = view.getViewComponent(component);
    const auto horizontal = pane.getScrollBar(ScrollAxis::horizontal);
    const auto vertical = pane.getScrollBar(ScrollAxis::vertical);
    if (horizontal) drawScrollBar(graphics, colors, *horizontal, ScrollAxis::horizontal);
    if (vertical) drawScrollBar(graphics, colors, *vertical, ScrollAxis::vertical);
    if (horizontal && vertical)
      drawScrollCorner(graphics, colors, horizontal->place, vertical->place);
  }
}

}  // namespace

bool isMirrored(GfClient& client) { return client.get(ClientAttr::rightToLeft) > 0; }

PictureMap PictureMap::of(RyBarView& view) {
  // The qualifier is needed because the member function and this variable hide the free function
  // of the same name.
  const bool isMirrored = app::isMirrored(view.getGlobalDataHolder().getGfClient());
  // Without mirroring the width is unused. Leaving it 0 makes such maps compare equal whatever the
  // size of the view.
  return {isMirrored ? view.getPictureSize().width : 0, isMirrored};
}

// Pixels count from 0, so in a width of 100 column 10 becomes 89.
PicturePoint PictureMap::inPicture(Point ofView) const {
  return {isMirrored_ ? width_ - 1 - ofView.x : ofView.x, ofView.y};
}

// An area turns by its edges, without the 1 that a pixel needs: in a width of 100, x 10 with width
// 20 becomes x 70 and still covers the turned pixel 89.
PictureArea PictureMap::inPicture(const PixelArea& ofView) const {
  const auto [x, y, width, height] = ofView;
  return {isMirrored_ && width > 0 ? width_ - x - width : x, y, width, height};
}

Point PictureMap::inView(PicturePoint point) const {
  return {isMirrored_ ? width_ - 1 - point.x : point.x, point.y};
}

PixelArea PictureMap::inView(const PictureArea& area) const {
  const bool turns = isMirrored_ && area.width > 0;
  return {turns ? width_ - area.right() : area.x, area.y, area.width, area.height};
}

// Relies on the three points of a row having consecutive values: the left one moves up by 2, the
// right one down by 2, and the middle one stays.
NinePoint PictureMap::turned(NinePoint point) const {
  const int fromMiddle = columnOf(point) - 1;
  return isMirrored_ ? NinePoint(int(point) - 2 * fromMiddle) : point;
}

// What was left over after the page becomes the position: length 1000, page 200 and position 100
// give 700. Turning twice restores the range.
ScrollRange PictureMap::turned(ScrollRange range, ScrollAxis axis) const {
  if (isMirrored_ && axis == ScrollAxis::horizontal) {
    range.position = range.length - range.page - range.position;
  }
  return range;
}

platform::Bitmap makePicture(const RyBarView& view, PixelSize size) {
  const double longest = std::max({size.width, size.height, 1});
  const double ratio = std::min(view.getPixelRatio(), std::max(1.0, kLongestSide / longest));
  return platform::Bitmap::ofUnits({size.width, size.height}, ratio, platform::Bitmap::Format::rgb);
}

platform::Bitmap paintPicture(RyBarView& view, Windows windows) {
  view.handlePaneUpdate(PaneUpdate::scrollRanges);
  const PixelSize size = view.getPictureSize();
  platform::Bitmap picture = makePicture(view, size);
  {
    platform::BitmapContext context(picture);
    platform::Graphics& graphics = *context.graphics();
    // Has to be set before anything is drawn.
    if (PictureMap::of(view).isMirrored()) graphics.mirror({0, 0, double(size.width), 0});
    view.paintPanes(context.handle());
    drawScrollBars(view, graphics);
    for (const auto& additional : view.getAdditionalViews()) {
      // Additional views that don't float are painted in either case.
      if (windows == Windows::shown || !additional->isFloating()) additional->paint(graphics);
    }
  }
  return picture;
}

std::string packPng(const platform::Bitmap& picture, const platform::Rect& part) {
  std::string file;
  // Appending lets the encoder deliver the file in several pieces.
  platform::encodeDrawing(picture, part, [&](std::span<const std::byte> bytes) {
    file.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  });
  return file;
}

std::string renderPng(RyBarView& view, Windows windows) {
  const platform::Bitmap picture = paintPicture(view, windows);
  return packPng(picture, picture.bounds());
}

}  // namespace app

#include "app/views/picture.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/views/bar_view.h"
#include "app/views/scroll_bars.h"
#include "app/views/world/world_view.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"

namespace app {
namespace {

constexpr double kLongestSide = 16384;

void drawScrollBars(RyBarView& view, platform::Graphics& graphics) {
  for (int number = 0; number < kComponentCount; ++number) {
    const RyViewComponent& component = view.getViewComponent(RyBarChartComponent{number});
    const auto horizontal = component.getScrollBar(ScrollAxis::horizontal);
    const auto vertical = component.getScrollBar(ScrollAxis::vertical);
    if (horizontal) drawScrollBar(graphics, *horizontal, ScrollAxis::horizontal);
    if (vertical) drawScrollBar(graphics, *vertical, ScrollAxis::vertical);
    if (horizontal && vertical) drawScrollCorner(graphics, horizontal->place, vertical->place);
  }
}

}  // namespace

bool isMirrored(const RyBarView& view) {
  return view.getGlobalDataHolder().getGfClient().get(ClientAttr::rightToLeft) > 0;
}

void mirrorWithin(platform::Graphics& graphics, const PixelArea& area) {
  graphics.translate(2 * area.x + area.width, 0);
  graphics.scale(-1, 1);
}

platform::Bitmap makePicture(const RyBarView& view, PixelSize size) {
  const double longest = std::max({size.width, size.height, 1});
  const double ratio = std::min(view.getPixelRatio(), std::max(1.0, kLongestSide / longest));
  return platform::Bitmap::ofUnits({size.width, size.height}, ratio, platform::Bitmap::Format::rgb);
}

platform::Bitmap paintPicture(RyBarView& view, Windows windows) {
  view.handlePaneUpdate(PaneUpdate::scrollRanges);
  const RyWorldView* const world = view.getWorldView();
  const bool showsWorld = world && (windows == Windows::shown || !world->isFloating());
  platform::Bitmap picture = makePicture(view, view.getPictureSize());
  {
    platform::BitmapContext context(picture);
    view.paintPanes(context.handle());  // they mirror themselves
    platform::Graphics& graphics = *context.graphics();
    const platform::SavedState saved(graphics);
    if (isMirrored(view)) mirrorWithin(graphics, {0, 0, view.getPictureSize().width, 0});
    drawScrollBars(view, graphics);
    if (showsWorld) view.getWorldView()->paint(graphics);
  }
  return picture;
}

std::string packPng(const platform::Bitmap& picture, const platform::Rect& part) {
  std::string file;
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

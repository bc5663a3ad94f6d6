#include "app/views/picture.h"

#include "app/model/chart/bar_chart.h"
#include "app/views/bar_view.h"
#include "app/views/scroll_bars.h"
#include "app/views/world/world_view.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"

namespace app {
namespace {

void drawScrollBars(RyBarView& view, platform::Bitmap& picture) {
  for (int number = 0; number < kComponentCount; ++number) {
    const RyViewComponent& component = view.getViewComponent(RyBarChartComponent{number});
    const auto horizontal = component.getScrollBar(ScrollAxis::horizontal);
    const auto vertical = component.getScrollBar(ScrollAxis::vertical);
    if (horizontal) drawScrollBar(picture, *horizontal, ScrollAxis::horizontal);
    if (vertical) drawScrollBar(picture, *vertical, ScrollAxis::vertical);
    if (horizontal && vertical) drawScrollCorner(picture, horizontal->place, vertical->place);
  }
}

}  // namespace

platform::Bitmap paintPicture(RyBarView& view, Windows windows) {
  view.handlePaneUpdate(PaneUpdate::scrollRanges);
  const RyWorldView* const world = view.getWorldView();
  const bool showsWorld = world && (windows == Windows::shown || !world->isFloating());
  const PixelSize size = view.getPictureSize();
  platform::Bitmap picture(size.width, size.height, platform::Bitmap::Format::rgb);
  {
    platform::BitmapContext context(picture);
    view.paintPanes(context.handle());
  }
  drawScrollBars(view, picture);
  if (showsWorld) view.getWorldView()->paint(picture);
  return picture;
}

std::string packPng(const platform::Bitmap& picture) {
  std::string file;
  platform::encodeImage(picture, platform::ImageKind::png, [&](std::span<const std::byte> bytes) {
    file.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  });
  return file;
}

std::string renderPng(RyBarView& view, Windows windows) {
  return packPng(paintPicture(view, windows));
}

}  // namespace app

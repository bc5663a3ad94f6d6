/*
 * Paints a part of a chart into a picture that is kept between calls. An engine view draws for a
 * window whose invalid region tells what is out of date, and paint repaints just that. With a
 * pixel ratio of 1 the result is the window's own pixels, otherwise a bitmap of that ratio, while
 * the window still keeps count of the changes.
 */
#include "app/views/world/chart_picture.h"

#include <optional>
#include <utility>

#include "app/model/chart/bar_chart.h"
#include "app/settings/client.h"
#include "app/views/panes.h"
#include "app/views/picture.h"
#include "wrapper/chart.h"

namespace app {

ChartPicture::ChartPicture(RyBarChart& chart)
    : chart_(chart), view_(std::make_unique<GfChartView>(chart.getGfChart())) {
  view_->set(ViewAttr::window, window_.handle());
  view_->set(ViewAttr::showsMarkings, false);
}

ChartPicture::~ChartPicture() = default;

void ChartPicture::show(const Part& part) {
  window_.setBounds({0, 0, part.size.width, part.size.height});
  view_->resize({0, 0, part.size.width, part.size.height});
  GfPointPosition corner(chart_.getGfChart());
  corner.setViaWorldCoordinates(part.corner);
  view_->set(ViewAttr::centerOn, &corner);  // else it goes on to fit the whole chart
  view_->set(ViewAttr::zoomTo, part.zoom);
  view_->set(ViewAttr::left, part.corner.x);
  view_->set(ViewAttr::top, part.corner.y);
  part_ = part;
}

const platform::Bitmap& ChartPicture::paint(const Part& part, double pixelRatio) {
  const QuietErrors quiet(chart_.getClient());
  const int background = getWindowBackground(chart_);
  // The exchange stores the new colour and compares the former one, so the engine hears of it only
  // when it differs.
  if (std::exchange(background_, background) != background) {
    view_->set(ViewAttr::backgroundColor, background);
  }
  const bool isSharp = pixelRatio != 1;
  if (part != part_ || pixelRatio != sharp_.pixelRatio()) {
    show(part);
    // With a ratio of 1 the bitmap is empty but still carries the ratio, which the comparison
    // above needs the next time.
    sharp_ =
        platform::Bitmap::ofUnits(isSharp ? window_.clientSize() : platform::Size(), pixelRatio);
    // The new bitmap has nothing in it yet, so all of it has to be painted, even where the window
    // was up to date.
    if (isSharp) window_.invalidate(false);
  }
  if (!isUpToDate()) {
    platform::WindowPaint painting(window_);
    const PictureMap map(part.size.width, isMirrored(chart_.getClient()));
    const auto [x, y, width, height] = map.inView(PictureArea(painting.rect()));
    std::optional<platform::BitmapContext> sharpContext;
    if (isSharp) sharpContext.emplace(sharp_);
    platform::DeviceContext& context = isSharp ? *sharpContext : painting.context();
    // The engine takes the last pixel, not the length: 5 pixels from 10 on end at 14.
    view_->repaintHDC(context.handle(),
                      {x, y, x + width - 1, y + height - 1});
  }
  return isSharp ? sharp_ : window_.pixels();
}

}  // namespace app

/*
 * Shows the chart's legend as an additional view. The sheet holds a small chart with the legend's
 * box in its one added row and column, measures it and paints it to a bitmap at a scale that fits.
 * The measured size is what the view wants unless the settings give one, and it is needed again
 * for painting, so getWantedSize has to run before paintContents; each placement of the view sees
 * to that. The ground comes from the view, since the sheet itself is transparent.
 */
#include "app/views/world/legend_view.h"

#include <algorithm>
#include <cmath>

#include "app/appearance/box.h"
#include "app/appearance/legend/legend.h"
#include "app/appearance/legend/legend_box.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/views/bar_view.h"
#include "app/views/panes.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/graphics.h"
#include "vocabulary/drawing.h"
#include "wrapper/boxes.h"
#include "wrapper/chart.h"

namespace app {
namespace {

constexpr int kLegendText = 15100;

}  // namespace

// The engine draws boxes on charts only, so the legend has one for itself. It belongs to the same
// project, whose symbols and pictures the samples show.
class RyLegendView::Sheet {
 public:
  explicit Sheet(RyBarChart& source) : source_(source) {
    box_.set(BoxAttr::lineType, LineType::none);
    box_.set(BoxAttr::fillColor, Color::none);
    container_.set(ContainerAttr::object, &box_);
    container_.set(ContainerAttr::extentRule, ExtentRule::sizeOfObject);
    container_.set(ContainerAttr::origin, NinePoint::topLeft);
    // There is no window to paint to: the view draws only when paint hands it a context.
    view_.set(ViewAttr::window, kNoWindow);
    view_.set(ViewAttr::backgroundColor, Color::none);
  }

  // Of the legend as it is now, at 100 %.
  PixelSize measure() {
    // Only a legend that has changed is laid out and measured anew; otherwise the former size
    // holds.
    if (legend_.renew(source_)) {
      chart_.update(&container_);
      const auto [x, y, width, height] =
          container_.getValues(ContainerValues::world).value_or(GfObjectContainer::Values());
      // Moves the box to the origin, where paint lets its view start, and the row and column then
      // get the size of the box.
      container_.setValues(ContainerValues::world, {0, 0, width, height});
      GfCellPosition cell(chart_);
      cell.setViaBandNumbers(1, 1);
      chart_.band(cell).set(BandAttr::columnWidth, width);
      chart_.band(cell).set(BandAttr::rowHeight, height);
      const PixelScale scale = measurePixelScale(chart_);
      // Rounded up with one pixel to spare, so that nothing is cut off at the right or the foot:
      // 100.2 becomes 102.
      size_ = {static_cast<int>(std::ceil(width * scale.x)) + 1,
               static_cast<int>(std::ceil(height * scale.y)) + 1};
    }
    return size_;
  }

  platform::Bitmap paint(PixelSize size, double pixelRatio) {
    // Shrinks the legend to fit but never enlarges it: one of 200 by 100 in an area of 100 by 100
    // gets 0.5. It divides by the size from measure, which therefore has to come first.
    const double share =
        std::min({1.0, double(size.width) / size_.width, double(size.height) / size_.height});
    view_.resize({0, 0, size.width, size.height});
    GfPointPosition corner(chart_);
    corner.setViaWorldCoordinates({});
    view_.set(ViewAttr::centerOn, &corner);  // else it goes on to fit the whole chart
    // Cutting off the fraction keeps the legend within the area, and the 1 keeps the zoom from
    // becoming 0 in a tiny one.
    view_.set(ViewAttr::zoomTo, std::max(static_cast<int>(share * kFullZoom), 1));
    view_.set(ViewAttr::left, 0);
    view_.set(ViewAttr::top, 0);
    platform::Bitmap picture = platform::Bitmap::ofUnits({size.width, size.height}, pixelRatio);
    platform::BitmapContext context(picture);
    view_.repaintHDC(context.handle());
    return picture;
  }

 private:
  RyBarChart& source_;
  // The order of these members matters, as they are constructed from top to bottom and destroyed
  // the other way round: the chart needs the source, the others need the chart, and the legend
  // needs the box.
  GfBarChart chart_{source_.getGfProject()};
  GfRowBand row_{chart_, Placement::atEnd};
  GfBand column_{chart_, BandKind::tableColumn, Placement::atEnd};
  RyBox box_{chart_, BoxMode::inRow, RyBox::Use::legend};
  GfObjectContainer container_{chart_};
  LegendBox legend_{box_};
  GfChartView view_{chart_};
  PixelSize size_;
};

RyLegendView::RyLegendView(RyBarView& view)
    : RyAdditionalView(view, AdditionalViewType::legend),
      sheet_(std::make_unique<Sheet>(view.getChart())) {}

RyLegendView::~RyLegendView() = default;

Text RyLegendView::getTitle() const {
  const Text& given =
      view_.getChart().getProject().getTextPlotData().getLegendData().getLegendTitle();
  return given.empty() ? view_.getGlobalDataHolder().getText(kLegendText) : given;
}

PixelSize RyLegendView::getWantedSize() {
  const auto [width, height] = sheet_->measure();
  const auto given = [&](Slot slot, int otherwise) {
    // An empty string means that no size is given, and the view then follows its contents. Width
    // and height are told apart, so one can be fixed while the other still grows.
    return settings().getString(slot).empty() ? otherwise : settings().getInt(slot);
  };
  return {given(RyAdditionalViewData::kWidth, width), given(RyAdditionalViewData::kHeight, height)};
}

// Nothing to do, because the legend is fitted to the area whenever it is painted.
void RyLegendView::arrangeContents() {}

void RyLegendView::paintContents(platform::Graphics& graphics) {
  // A window that is hardly larger than its caption leaves no area, and a bitmap needs one.
  if (area_.width <= 0 || area_.height <= 0) return;
  RyBarChart& chart = view_.getChart();
  const uint32_t ground = getBorderGround(chart);
  // Has to come before the picture, which is transparent; without it the colour of the window's
  // edge would show through. A ground of 0 counts as none, and the window's background takes its
  // place.
  graphics.fillRectangle(
      ground != 0 ? ground : chart.getClient().getGFCOLOR(getWindowBackground(chart)),
      toRectF(area_));
  graphics.drawImage(sheet_->paint({area_.width, area_.height}, graphics.pixelRatio()),
                     platform::PointF{double(area_.x), double(area_.y)});
}

}  // namespace app

/*
 * Works out what a chart asks of its panes: the pixel size of each component, scroll bars, sashes,
 * zoom and colours. The world areas of the chart are surveyed first, then scaled to pixels and
 * passed on as wishes for the pane layout. The fitting zoom is found by running that same layout
 * on two trial sets of wishes, so a change to the wishes also changes the zoom that fits. Colours
 * fall back step by step until one is set.
 */
#include "app/views/panes.h"

#include <algorithm>
#include <cmath>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/components.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "platform/graphics/color.h"
#include "vocabulary/drawing.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// A negative length counts as 0. The bound is applied before rounding, because a product beyond
// the range of int could not be converted.
int pixelsOf(int32_t length, double scale) {
  constexpr double farTooMany = 1e9;
  return static_cast<int>(std::lround(std::clamp(length * scale, 0.0, farTooMany)));
}

// An empty text is taken as Color::none without asking the client. An index no greater than
// Color::unset counts as no choice and gives way to the fallback.
int colorOr(RyBarChart& chart, TextView color, int otherwise) {
  const int index = color.empty() ? Color::none : chart.getClient().getColorIndex(color);
  return index > Color::unset ? index : otherwise;
}

}  // namespace

ChartSurvey surveyChart(RyBarChart& chart) {
  ChartSurvey survey{};
  for (const RyBarChartComponent component : kComponents) {
    if (chart.components().hasComponent(component))
      survey[component] = chart.areas().getWorldArea(component);
  }
  // The flag works only if there is a histogram to show. Without one the list and the diagram
  // stay, so the flag alone can't empty the chart.
  if (chart.getLayoutAttributesData().getBarHistogramOnlyFlag() &&
      survey[RyBarChartComponent::Histogram]) {
    survey[RyBarChartComponent::List] = survey[RyBarChartComponent::Diagram] = std::nullopt;
  }
  return survey;
}

PixelScale measurePixelScale(GfChart& chart) {
  const GfChartView view(chart);
  return {view.get(ViewAttr::horizontalScale) / double{kFullZoom},
          view.get(ViewAttr::verticalScale) / double{kFullZoom}};
}

PaneWishes getPaneWishes(RyBarChart& chart, const ChartSurvey& survey, PixelSize picture,
                         PixelScale scale) {
  const RyLayoutAttributesData& layout = chart.getLayoutAttributesData();
  const auto barsOf = [&](RyBarChartComponent component) {
    return ScrollBarModes{layout.getHorizontalScrollBarMode(component),
                          layout.getVerticalScrollBarMode(component)};
  };
  const bool showsSashes = chart.getParameterData().getFlag(ParameterFlag::barShowSashes);
  // Hidden sashes need an explicit 0 here, since the default thickness in PaneWishes is 4.
  const auto thicknessOf = [&](RySashType sash) {
    return showsSashes ? layout.getBarSashThickness(sash) : 0;
  };
  // The tables get a bar of their own, as needed, only where the diagram's horizontal bar isn't
  // off. The additional diagram's height is left unset here.
  PaneWishes wishes{
      .picture = picture,
      .histogramsAbove = chart.components().areHistogramsAboveDiagram(),
      .leftTableRatio = layout.getTableDiagramWidthRatio(),
      .rightTableRatio = layout.getRightTableDiagramWidthRatio(),
      .heightRatio = layout.getBarDiagramHistogramHeightRatio(),
      .sashes{thicknessOf(RySashType::leftTable), thicknessOf(RySashType::rightTable),
              thicknessOf(RySashType::histogram), thicknessOf(RySashType::additional)},
      .diagramBars = barsOf(RyBarChartComponent::Diagram),
      .histogramBars = barsOf(RyBarChartComponent::Histogram),
      .tableBars = barsOf(RyBarChartComponent::Diagram).horizontal == RyBarScrollBarMode::off
                       ? RyBarScrollBarMode::off
                       : RyBarScrollBarMode::automatic,
      .adaptsWidth = layout.getAdaptViewWidthToChartFlag(),
      .adaptsHeight = layout.getAdaptViewHeightToChartFlag()};
  for (const RyBarChartComponent component : kComponents) {
    if (const std::optional<WorldArea>& area = survey[component]) {
      wishes.contents[component] = {pixelsOf(area->width(), scale.x),
                                    pixelsOf(area->height(), scale.y)};
    }
  }
  return wishes;
}

// Needed room grows linearly with the zoom: a fixed trim plus a share of the content. With 802
// pixels of room, a trim of 100 and 1500 needed at full zoom, the share is (802 - 100 - 2) / 1400
// = 0.5, which is half of kFullZoom. A zoom that is to fit overrides the configured one.
int32_t getPaneZoom(RyBarChart& chart, const ChartSurvey& survey, PixelSize picture,
                    PixelScale unzoomed) {
  const RyLayoutAttributesData& layout = chart.getLayoutAttributesData();
  if (!layout.getFitDiagramIntoWindowFlag()) {
    return layout.getInitialZoomFactor() > 0 ? layout.getInitialZoomFactor() : kFullZoom;
  }
  // What the panes would take in a picture without bounds. Sashes and scroll bars don't zoom.
  const auto needAt = [&](int32_t zoom) {
    // A quarter of the range leaves the layout room to add lengths without overflow.
    constexpr int endless = INT32_MAX / 4;
    PaneWishes wishes = getPaneWishes(chart, survey, {endless, endless}, unzoomed.zoomed(zoom));
    // Configured ratios would tie the sizes to the endless picture instead of to the contents.
    wishes.leftTableRatio = wishes.rightTableRatio = wishes.heightRatio = PaneWishes::kOwnSize;
    wishes.adaptsWidth = wishes.adaptsHeight = true;
    return layOutPanes(wishes).picture;
  };
  // At zoom 0 all contents are 0 pixels, so what remains is the part that doesn't zoom.
  const PixelSize trim = needAt(0);
  const PixelSize whole = needAt(kFullZoom);
  const auto shareThatFits = [](int room, int trim, int whole) {
    constexpr int forRounding = 2;
    // The lower bound of 1 prevents a division by zero when the contents take no room.
    return double(room - trim - forRounding) / std::max(whole - trim, 1);
  };
  // The tighter direction decides. If the trim alone exceeds the room, the share is negative and
  // the clamp below makes it kLeastZoom.
  const double share = std::min(shareThatFits(picture.width, trim.width, whole.width),
                                shareThatFits(picture.height, trim.height, whole.height));
  return static_cast<int32_t>(std::clamp<double>(share * kFullZoom, kLeastZoom, kGreatestZoom));
}

int getWindowBackground(RyBarChart& chart) {
  return colorOr(chart, chart.getLayoutAttributesData().getBarWindowBackgroundColor(),
                 Color::white);
}

// The component's own colour comes first, then the general one of the master settings, then the
// window's background.
int getPaneBackground(RyBarChart& chart, RyBarChartComponent component) {
  const int general = chart.getGlobalDataHolder().getMasterSettingsData().getPaneColorIndex();
  return colorOr(chart, chart.getLayoutAttributesData().getPaneColor(component),
                 general > Color::unset ? general : getWindowBackground(chart));
}

int getSashColor(RyBarChart& chart) {
  return chart.getClient().getColorIndex(getWindowShade(chart, 0.13));
}

// Moves each channel of the background towards an ink that contrasts with it. On white with a
// share of 0.13, red goes from 255 towards 31 and becomes 226. The share should lie between 0 and
// 1, as the channels aren't clamped.
uint32_t getWindowShade(RyBarChart& chart, double share) {
  constexpr uint32_t darkInk = 0xFF1F2F4F, paleInk = 0xFFEBF0F5;
  const uint32_t ground = chart.getClient().getGFCOLOR(getWindowBackground(chart));
  const uint32_t ink = platform::greyOf(ground) < 128 ? paleInk : darkInk;
  const auto mixed = [share](int from, int to) {
    return static_cast<int>(std::lround(from + (to - from) * share));
  };
  return platform::argb(255, mixed(platform::redOf(ground), platform::redOf(ink)),
                        mixed(platform::greenOf(ground), platform::greenOf(ink)),
                        mixed(platform::blueOf(ground), platform::blueOf(ink)));
}

}  // namespace app

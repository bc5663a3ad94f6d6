/*
 * Keeps the legend in a box up to date without building it anew each time. Each call of renew
 * takes a snapshot of the revisions and settings that a legend depends on and compares it with the
 * last one. Only if they differ is the old legend dropped and a new one made, whose layout goes
 * into the box's format before its fields are filled.
 */
#include "app/appearance/legend/legend_box.h"

#include <tuple>

#include "app/appearance/box.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/legend/legend.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "wrapper/chart.h"

namespace app {

// All that a legend is made from.
struct LegendBox::State {
  explicit State(RyBarChart& chart)
      : State(chart, chart.getProject().getTextPlotData().getLegendData()) {}

  State(RyBarChart& chart, const RyLegendData& settings)
      : shownLayers(chart.layers().getRevision()),
        looks(0),
        grid(settings.getArrangement(), settings.getMaxRows(), settings.getMaxColumns()),
        sizes(settings.getTopMargin(), settings.getBottomMargin(), settings.getMaxLayerWidth()),
        title(settings.getLegendTitle(), settings.isLegendTitleVisible()),
        fonts(settings.getLegendTitleFont(), settings.getLegendFont()) {
    // One sum stands for all definitions and their highlights. As long as revisions only grow, no
    // change can cancel another: 3 + 2 and 5 + 1 make 11, and one more change makes 12.
    for (RyLayerBase& layer : chart.getLayerHandler())
      looks += layer.revision() + layer.getHighlight()->revision();
  }

  // Members are compared in the order of their declaration, so the two numbers come before the
  // texts and fonts. A new setting that affects the legend needs a member here, or renew will miss
  // its changes.
  bool operator==(const State&) const = default;

  std::uint64_t shownLayers;
  std::uint64_t looks;
  std::tuple<LegendArrangement, int, int> grid;
  std::tuple<int, int, int> sizes;
  std::pair<Text, bool> title;
  std::pair<KlBAFontData, KlBAFontData> fonts;
};

LegendBox::LegendBox(RyBox& box) : box_(box) {}
// Defined here because State and RyLegend are incomplete types in the header.
LegendBox::~LegendBox() = default;

bool LegendBox::renew(RyBarChart& chart) {
  auto now = std::make_unique<const State>(chart);
  if (state_ && *state_ == *now) return false;
  state_ = std::move(now);
  // The old legend resets the format of this same box when it goes, so it has to be gone before
  // the new layout is set.
  legend_.reset();  // which empties the format
  legend_ = std::make_unique<RyLegend>(chart, chart.getProject().getTextPlotData().getLegendData());

  const Text layout = legend_->getLayoutString();
  // A legend without items is still a change, but the box gets no layout.
  if (layout.empty()) return true;
  // Any width below 1 makes buildLegend give each column the largest sample width.
  constexpr int kNaturalWidth = 0;
  GfFormat& format = box_.getFormat();
  const FormatLayoutSuspension suspension(format);
  // The layout creates the fields that buildLegend addresses, so it comes first.
  format.set(FormatAttr::layoutDefinition, layout);
  format.field().set(FieldAttr::allMargins, 0);
  legend_->buildLegend(box_, kNaturalWidth);
  return true;
}

}  // namespace app

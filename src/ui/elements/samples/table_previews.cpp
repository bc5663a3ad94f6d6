#include "ui/elements/samples/table_previews.h"

#include <algorithm>

#include "app/appearance/appearance.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/tables/row_appearances.h"
#include "app/appearance/tables/table.h"
#include "app/data/data_table_handler.h"
#include "app/elements/engine_context.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/document/project.h"
#include "app/settings/layout_attributes.h"
#include "ui/controls/samples/sample_chart.h"
#include "wrapper/boxes.h"

namespace ui {
namespace {

using namespace vocabulary;

struct SampleRow {
  SampleRow(const app::EngineContext& context, const app::RyAppearance& original,
            const app::RyDataTableHandler& tables)
      : look(original.getRyFormat(), original.getHighlight()), box(context.chart) {
    app::RyHighlight& highlight = look.getHighlight();
    app::GfFormat& format =
        look.getRyFormat().getOrCreateGfFormat(context.chart, FormatKind::table);
    format.set(FormatAttr::sizesColumns, false);
    app::modifyGfFormat(context, format, look.getRyFormat(), app::kAllSlots, {.frame = &highlight});
    tables.convertFormatFieldTexts(format, app::FieldConversion::toNames);
    app::GfHighlight& colors = highlight.getOrCreateGfHighlight(context.chart);
    app::clearTableHighlight(colors);
    app::modifyGfHighlight(context.client, colors, highlight);
    box.set(BoxAttr::format, &format);
    box.set(BoxAttr::addHilite, &colors);
  }

  app::RyAppearance look;
  app::GfBandBox box;
};

}  // namespace

std::optional<RyPreview::Picture> RyTableAppearancePreview::draw(Size pixels) {
  const Rows rows = rows_();
  if (rows.empty()) return {};
  SampleChart sample(chart().getGlobalDataHolder());
  const app::EngineContext context = contextOf(sample, chart());

  // The columns stand before the time scale, and the rows above it.
  const app::RyFormat& caption = rows.front()->getRyFormat();
  const int columns = caption.getNoOfTableColumns();
  int width = 0;
  for (int column = columns - 1; column >= 0; --column) {
    const int own = caption.getInt(app::RyFormat::kColumnWidths, column);
    app::GfColumnBand(context.chart, Placement::atStart).set(BandAttr::columnWidth, own);
    width += own;
  }
  for (std::size_t row = 0; row < rows.size(); ++row) {
    app::GfRowBand(context.chart, Placement::atStart)
        .set(BandAttr::rowHeight, chart().getLayoutAttributesData().getBarRowHeight());
  }

  std::vector<std::unique_ptr<SampleRow>> shown;
  app::Cell cell(context.chart, 1, 1);
  sample.startAt(cell);
  for (const app::RyAppearance* const row : rows) {
    shown.push_back(
        std::make_unique<SampleRow>(context, *row, chart().getProject().getDataTableHandler()));
    cell.moveTo(1, static_cast<int>(shown.size()));
    shown.back()->box.set(BoxAttr::placeAt, &cell);
    cell.moveTo(columns, static_cast<int>(shown.size()));
    shown.back()->box.set(BoxAttr::extendTo, &cell);
  }
  constexpr int64_t kWeakestZoom = kFullZoom / 2;
  const int64_t zoom = int64_t{kFullZoom} * sample.fit(pixels).width / std::max(width, 1);
  sample.fit(pixels, static_cast<int>(std::clamp<int64_t>(zoom, kWeakestZoom, kFullZoom)));

  const auto placesOfRows = [&] {
    std::vector<Rect> places;
    for (const auto& row : shown) {
      places.push_back(
          sample.pixelsBetween(row->box.getCoord(context.chart, BoxMeasure::topLeft),
                               row->box.getCoord(context.chart, BoxMeasure::bottomRight)));
    }
    return places;
  };
  const std::vector<Rect> fromTop = placesOfRows();
  const int row = selected ? selected() : -1;
  if (row >= 0 && row < std::ssize(fromTop)) {
    const int overhang = fromTop[row].y + fromTop[row].height - pixels.height;
    const auto first =
        std::ranges::find_if(fromTop, [=](const Rect& place) { return place.y >= overhang; });
    cell.moveTo(1, static_cast<int>(first - fromTop.begin()) + 1);
    sample.startAt(cell);
  }
  return Picture{sample.paint(), placesOfRows()};
}

RyTablePreview::RyTablePreview(app::RyBarChart& chart, std::function<const app::RyTable*()> table)
    : RyTableAppearancePreview(chart, [this, table] {
        const app::RyTable* const original = table();
        samples_ = original ? app::RyTable(*original).getAppearanceSamples()
                            : std::vector<std::unique_ptr<app::RyAppearance>>();
        Rows rows;
        for (const auto& sample : samples_) rows.push_back(sample.get());
        return rows;
      }) {}

RyTablePreview::~RyTablePreview() = default;

}  // namespace ui

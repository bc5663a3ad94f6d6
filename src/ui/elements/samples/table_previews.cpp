/*
 * Draws the kinds of rows of a table in a sample chart, with one box for each row and field names
 * instead of data. The first row's format sets the columns; every row then gets a box across them,
 * filled from a copy of its appearance. The zoom follows from the total width, and only then are
 * the rows measured, to choose the first one shown so that the selection is in view.
 * RyTablePreview supplies the rows from a copy of a table and owns them, as the drawing gets plain
 * pointers.
 */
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
#include "wrapper/appearance.h"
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
    // The columns have the widths set by addBands, so the format must not size them.
    format.set(FormatAttr::sizesColumns, false);
    app::modifyGfFormat(context, format, look.getRyFormat(), app::kAllSlots, {.frame = &highlight});
    tables.convertFormatFieldTexts(format, app::FieldConversion::toNames);
    app::GfHighlight& colors = highlight.getOrCreateGfHighlight(context.chart);
    // Cleared before the highlight's own settings are written, as the order decides which of them
    // remain.
    app::clearTableHighlight(colors);
    app::modifyGfHighlight(context.client, colors, highlight);
    box.set(BoxAttr::format, &format);
    box.set(BoxAttr::addHilite, &colors);
  }

  // Declared before the box, so that the box, which was given the format and highlight taken from
  // here, is destroyed first.
  app::RyAppearance look;
  app::GfBandBox box;
};

using SampleRows = std::vector<std::unique_ptr<SampleRow>>;

// The columns stand before the time scale, and the rows above it. Answers the width of all columns.
int addBands(app::RyBarChart& original, app::GfChart& chart, const app::RyFormat& caption,
             std::size_t rows) {
  int width = 0;
  // Each column is put at the start, before those already there, so the last one has to be added
  // first: 2, 1, 0 ends up as 0, 1, 2.
  for (int column = caption.getNoOfTableColumns() - 1; column >= 0; --column) {
    const int own = caption.getInt(app::RyFormat::kColumnWidths, column);
    app::GfColumnBand(chart, Placement::atStart).set(BandAttr::columnWidth, own);
    width += own;
  }
  for (; rows > 0; --rows) {
    app::GfRowBand(chart, Placement::atStart)
        .set(BandAttr::rowHeight, original.getLayoutAttributesData().getBarRowHeight());
  }
  return width;
}

// Columns are shrunk to fit, but to no less than half, and never enlarged. With room for 6000, a
// width of 8000 gives 0.75 of the full zoom, 20000 gives half instead of 0.3, and 3000 stays at
// full. A width of 0 counts as 1 to avoid a division by zero.
void zoomToWidth(SampleChart& sample, Size pixels, int width) {
  constexpr int64_t kWeakestZoom = kFullZoom / 2;
  const int64_t zoom = int64_t{kFullZoom} * sample.fit(pixels).width / std::max(width, 1);
  sample.fit(pixels, static_cast<int>(std::clamp<int64_t>(zoom, kWeakestZoom, kFullZoom)));
}

std::vector<Rect> placesOf(const SampleRows& rows, SampleChart& sample, app::GfChart& chart) {
  std::vector<Rect> places;
  for (const auto& row : rows) {
    places.push_back(sample.pixelsBetween(row->box.getCoord(chart, BoxMeasure::topLeft),
                                          row->box.getCoord(chart, BoxMeasure::bottomRight)));
  }
  return places;
}

// The first row from which on the selected one fits into the height.
int firstRowToShow(const std::vector<Rect>& places, int selected, int height) {
  // With rows 30 high and a height of 100, selecting row 3 gives an overhang of 120 - 100 = 20,
  // and row 1 at 30 is the first to start beyond it. A selection that fits anyway gives no
  // positive overhang, hence row 0, as does no selection.
  if (selected < 0 || selected >= std::ssize(places)) return 0;
  const int overhang = places[selected].y + places[selected].height - height;
  const auto first =
      std::ranges::find_if(places, [=](const Rect& place) { return place.y >= overhang; });
  return static_cast<int>(first - places.begin());
}

}  // namespace

std::optional<RyPreview::Picture> RyTableAppearancePreview::draw(Size pixels) {
  const Rows rows = rows_();
  if (rows.empty()) return {};
  SampleChart sample(chart().getGlobalDataHolder());
  const app::EngineContext context = contextOf(sample, chart());
  const app::RyFormat& caption = rows.front()->getRyFormat();
  const int width = addBands(chart(), context.chart, caption, rows.size());

  SampleRows shown;
  app::Cell cell(context.chart, 1, 1);
  sample.startAt(cell);
  for (const app::RyAppearance* const row : rows) {
    shown.push_back(
        std::make_unique<SampleRow>(context, *row, chart().getProject().getDataTableHandler()));
    cell.moveTo(1, static_cast<int>(shown.size()));
    shown.back()->box.set(BoxAttr::placeAt, &cell);
    cell.moveTo(caption.getNoOfTableColumns(), static_cast<int>(shown.size()));
    shown.back()->box.set(BoxAttr::extendTo, &cell);
  }
  zoomToWidth(sample, pixels, width);

  // Measured in pixels, so this needs the final zoom, and with the first row still at the top.
  const int first = firstRowToShow(placesOf(shown, sample, context.chart),
                                   selected ? selected() : -1, pixels.height);
  cell.moveTo(1, first + 1);
  sample.startAt(cell);
  // The places are taken again, because the new start has moved the rows. Rows out of view keep
  // their entries, so that a part's index remains the index of its row.
  return Picture{sample.paint(pixelRatio()), placesOf(shown, sample, context.chart)};
}

// The base is constructed before samples_ exists; that works because it merely stores the
// callback, which runs at a drawing.
RyTablePreview::RyTablePreview(app::RyBarChart& chart, std::function<const app::RyTable*()> table)
    : RyTableAppearancePreview(chart, [this, table] {
        const app::RyTable* const original = table();
        // Each drawing replaces the samples, so row pointers from an earlier one are no longer
        // valid. Without a table there are no rows and thus no picture.
        samples_ = original ? app::RyTable(*original).getAppearanceSamples()
                            : std::vector<std::unique_ptr<app::RyAppearance>>();
        Rows rows;
        for (const auto& sample : samples_) rows.push_back(sample.get());
        return rows;
      }) {}

RyTablePreview::~RyTablePreview() = default;

}  // namespace ui

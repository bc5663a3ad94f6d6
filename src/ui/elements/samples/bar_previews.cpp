/*
 * Draws the sample pictures for a bar and for date lines. Each call of draw asks the owner's
 * function what to show, builds a temporary chart for it, fits that to the size in pixels and
 * paints it, so no picture depends on an earlier one.
 */
#include "ui/elements/samples/bar_previews.h"

#include "app/appearance/formats/formats_highlights.h"
#include "app/elements/engine_context.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/document/project.h"
#include "app/scales/grids/date_line.h"
#include "app/settings/tools.h"
#include "ui/elements/samples/sample_bar.h"

namespace ui {

std::optional<RyPreview::Picture> RyLayerPreview::draw(Size pixels) {
  SampleBar sample(chart(), bar_());
  sample.fitRow(pixels);
  return Picture{sample.paint(pixelRatio())};
}

namespace {

// The lines look up their formats in copies of the document's.
struct SampleLines : SampleChart {
  SampleLines(app::RyBarChart& real, app::DateSpan dates)
      : SampleChart(real.getGlobalDataHolder(), dates, vocabulary::TimeUnit::hour),
        formats(real.getFormatsHighlights()) {}

  app::RyFormatsHighlights formats;
  std::vector<std::unique_ptr<app::RyDateLine>> lines;
};

}  // namespace

std::optional<RyPreview::Picture> RyDateLinePreview::draw(Size pixels) {
  using app::RyDateLine;
  const Lines lines = lines_();
  std::optional<app::DateSpan> dates;
  for (const RyDateLine* const line : lines) {
    // A date that reads as 0 doesn't widen the span. If no line has another date, the usual sample
    // dates are shown.
    const uint32_t date =
        app::RyTool::dateStringToULong(chart().getProject(), line->getString(RyDateLine::kDate));
    if (date != 0) widen(dates, {date, date});
  }
  SampleLines sample(chart(), withMargins(dates.value_or(kSampleDates)));
  sample.fit(pixels);

  const app::EngineContext plain = contextOf(sample, chart());
  // Equals the plain context except for the formats, which are the sample's copies.
  const app::EngineContext context{plain.holder,   plain.client, plain.project, plain.chart,
                                   sample.formats, plain.maps,   plain.model};
  const app::CellRect cell(sample.chart(), {1, 1}, {1, 1});
  for (const RyDateLine* const original : lines) {
    // Works on a copy, so a hidden line can be made visible here without changing the document.
    // The sample owns the copies, because they must still exist when it is painted.
    RyDateLine& line = *sample.lines.emplace_back(std::make_unique<RyDateLine>(*original));
    line.setYesNoString(RyDateLine::kVisible, true);
    line.install(context);
    line.showIn(cell);
  }
  return Picture{sample.paint(pixelRatio())};
}

}  // namespace ui

/*
 * Answers what a chart's output looks like (pages, zoom, width, status) and sets what its page
 * layout and ZMF settings hold. Page counts first make sure that there is an output and are 0
 * without one. Most page settings go to the chart's page layout, but the printed diagram and
 * columns can be sent to the outputs of bar charts instead, which addressedOutputs decides from
 * the text given along. Names not found here lead on to the bar chart table.
 */
#include "api/objects/charts/chart_attributes.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/output/bar_output.h"
#include "engine/core/views/view.h"
#include "vocabulary/chart.h"

namespace api {
namespace {

YcPageLayout* ownPageLayout(const YcChart& chart) {
  YcPageLayout& layout = chart.getPageLayout();
  // Layouts are compared by address: a chart that uses the chart system's default layout has none
  // of its own, and the null becomes Result::noFormat in the pageLayout row.
  return &layout != &chart.getChartSystem().getDefaultPageLayout() ? &layout : nullptr;
}

template <Axis axis>
int32_t countPagesAlong(YcChart& chart) {
  // The output has to be ensured before its pages are read; if that fails, the answer is 0 instead
  // of an error.
  return chart.output().ensureOutput() ? chart.output().getPages()[axis] : 0;
}

// The value type is taken from the member itself, inside decltype, so no PageSettings is built for
// it. In a chart without its own layout, `set` is called on the default layout.
template <auto setting>
constexpr Attribute settingOfPageLayout(const auto& name) {
  using Value = std::remove_cvref_t<decltype(PageSettings().*setting)>;
  return value(
      name, [](YcChart& chart, Value given) { chart.getPageLayout().set(setting, given); },
      [](YcChart& chart) { return chart.getPageLayout().settings().*setting; });
}

// The outputs of the bar charts that a value is meant for; none when it is the page layout's.
std::optional<std::vector<BarOutput*>> addressedOutputs(YcChart& chart, std::u16string_view text) {
  auto* const parent = dynamic_cast<YcParentChart*>(&chart);
  // An empty optional sends the value to the page layout. An empty vector is something else: the
  // outputs were meant, but none is a BarOutput, and nothing gets set.
  if (text != kOwnOutputSetting || !(parent || chart.isBarChart())) return {};
  YcChart* const self[] = {&chart};
  std::vector<BarOutput*> outputs;
  // A parent chart passes the value to its children, any other chart to itself alone. Children
  // whose output is no BarOutput are skipped.
  for (YcChart* const each : parent ? parent->getChildren() : self) {
    if (auto* const output = dynamic_cast<BarOutput*>(&each->output())) outputs.push_back(output);
  }
  return outputs;
}

void setPrintsDiagram(YcChart& chart, bool prints, std::u16string_view text) {
  const auto outputs = addressedOutputs(chart, text);
  if (!outputs) return chart.getPageLayout().set(&PageSettings::printsDiagram, prints);
  for (BarOutput* const output : *outputs) output->setOwnPrintsDiagram(prints);
}

void setPrintedColumns(YcChart& chart, int32_t count, std::u16string_view text) {
  const auto outputs = addressedOutputs(chart, text);
  // The text has two uses: it is either the marker for the outputs or the column list of the
  // layout. Outputs therefore get the count alone.
  if (!outputs) return chart.getPageLayout().setTableColumns(count, KlString(text));
  for (BarOutput* const output : *outputs) output->setOwnTableColumns(count);
}

template <int which>
constexpr Attribute zmfTextField(const auto& name) {
  constexpr int32_t perContainer = 10000;
  return value(
      name,
      [](YcChart& chart, int32_t field) {
        // Container and entry share one number: 30012 is split into container 3 and entry 12.
        // Negative values are kept whole as the entry, with container 0.
        chart.settings.zmfTexts[which] = {int16_t(field < 0 ? 0 : field / perContainer),
                                          int16_t(field < 0 ? field : field % perContainer)};
      },
      [](YcChart& chart) {
        // A negative entry is returned as it was given; otherwise 3 and 12 make 30012 again.
        const auto [container, entry] = chart.settings.zmfTexts[which];
        return entry < 0 ? entry : container * perContainer + entry;
      });
}

int32_t bothZmfColors(const YcChart& chart) {
  // The first colour fills the lower 16 bits, the second the upper: 5 and 2 give 131077. Without
  // the uint16_t cast a negative first colour would set all the upper bits as well.
  return uint16_t(chart.settings.zmfColors[0]) | uint32_t(chart.settings.zmfColors[1]) << 16;
}

constexpr AttributeRows kChartOutputRows = attributes({
    value<&YcChart::setPageLayout, ownPageLayout>(ChartAttr::pageLayout).noneIs(Result::noFormat),
    gets(ChartAttr::pageCount,
         [](YcChart& chart) {
           return chart.output().ensureOutput() ? chart.output().getPageCount() : 0;
         }),
    gets<countPagesAlong<Axis::row>>(ChartAttr::pageRows),
    gets<countPagesAlong<Axis::column>>(ChartAttr::pageColumns),
    gets(ChartAttr::outputZoom,
         [](YcChart& chart) { return toZoomSteps(chart.output().getOutputZoom()); }),
    gets(ChartAttr::outputWidth, [](YcChart& chart) { return chart.output().getOutputWidth(); }),
    gets(ChartAttr::outputPossible, [](YcChart& chart) { return chart.output().ensureOutput(); }),
    gets(ChartAttr::outputImpossible,
         [](YcChart& chart) { return !chart.output().ensureOutput(); }),
    gets(ChartAttr::outputStatus,
         [](YcChart& chart, Call& call) {
           call.answerText(chart.output().getStatusText());
           return chart.output().getStatus();
         }),
    gets(ChartAttr::outputAligned, [](YcChart& chart) { return chart.output().isAligned(); }),
    chartSetting<&ChartSettings::printsMarkings>(ChartAttr::printsMarkings),
    sets(ChartAttr::zmfColors,
         [](YcChart& chart, RangeIndex which, int16_t color) {
           // Colours are set one at a time by index, but read both at once through bothZmfColors.
           chart.settings.zmfColors[which.value] = color;
         }),
    gets<bothZmfColors>(ChartAttr::zmfColors),
    zmfTextField<0>(ChartAttr::zmfNodeTextField),
    zmfTextField<1>(ChartAttr::zmfSecondTextField),
    sets<setPrintsDiagram>(ChartAttr::printsDiagram),
    sets<setPrintedColumns>(ChartAttr::printedColumns),
    settingOfPageLayout<&PageSettings::fitsTimeScale>(ChartAttr::fitsTimeScale),
    settingOfPageLayout<&PageSettings::repacksRows>(ChartAttr::repacksRowsForOutput),
    settingOfPageLayout<&PageSettings::numbering>(ChartAttr::pageNumbering),
});

}  // namespace

// There is no `before` here, so these rows serve charts of every kind, and setters such as
// addressedOutputs' callers must look at the kind themselves.
constexpr Attributes kChartOutputAttributes{.rows = kChartOutputRows, .base = &kBarChartAttributes};

}  // namespace api

#include "app/print/chart_printer.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "app/print/settings_file.h"
#include "app/settings/client.h"
#include "vocabulary/output_type.h"
#include "wrapper/core/put_back.h"

namespace app {
namespace {

constexpr TextView kLayoutSection = u"YC_PrintLayoutSettings";

// While this lives, the chart has the layout. Taking it back ends the chart's output, and so brings
// back the rows and times that the last page has hidden.
class [[nodiscard]] SelectedChart {
 public:
  SelectedChart(GfChart& chart, GfPageLayout& layout) : chart_(chart) {
    const QuietErrors quiet(*chart.getClient());
    if (chart.tryGet(ChartAttr::pageLayout)) former_ = chart.getCode(ChartAttr::pageLayout);
    constexpr int kFrameOfChart = 255;
    if (layout.get(PageLayoutAttr::frame) == kFrameOfChart) {
      layout.set(PageLayoutAttr::frame, int{chart.get(ChartAttr::frameShown)});
    }
    chart.set(ChartAttr::pageLayout, &layout);
  }
  ~SelectedChart() {
    putBack([&] { chart_.set(ChartAttr::pageLayout, Code{former_}); });
  }
  SelectedChart(const SelectedChart&) = delete;
  SelectedChart& operator=(const SelectedChart&) = delete;

 private:
  GfChart& chart_;
  Handle former_ = 0;
};

// While this lives, also a single picture shows only the layout's columns and diagram.
class [[nodiscard]] HandedOverContents {
 public:
  HandedOverContents(GfChart& chart, const GfPageLayout& layout) : chart_(chart) {
    show(layout.get(PageLayoutAttr::printsDiagram),
         layout.getWithText(PageLayoutAttr::tableColumns).value);
  }
  ~HandedOverContents() {
    putBack([&] { show(true, kAllColumns); });
  }
  HandedOverContents(const HandedOverContents&) = delete;
  HandedOverContents& operator=(const HandedOverContents&) = delete;

 private:
  static constexpr int kAllColumns = -1;

  void show(bool diagram, int columns) {
    chart_.setWithText(ChartAttr::printsDiagram, diagram, kOwnOutputSetting);
    chart_.setWithText(ChartAttr::printedColumns, columns, kOwnOutputSetting);
  }

  GfChart& chart_;
};

bool PrintOptions::*flagOf(PrintDialogOption option) {
  switch (option) {
    case PrintDialogOption::adjustTimeScale:
      return &PrintOptions::showsAdjustTimeScale;
    case PrintDialogOption::tableColumnRange:
      return &PrintOptions::showsTableColumnRange;
    case PrintDialogOption::timeColumnStartEnd:
      return &PrintOptions::showsTimeColumnStartEnd;
    case PrintDialogOption::adoptTableWidthOfView:
      return &PrintOptions::showsAdoptTableWidth;
    case PrintDialogOption::foldingMarks:
      return &PrintOptions::showsFoldingMarks;
    case PrintDialogOption::previewZoomFactor:
      break;
  }
  return &PrintOptions::showsPreviewZoomFactor;
}

}  // namespace

QuoPrintControl::QuoPrintControl(RyClient& client)
    : client_(client),
      printer_(client),
      layout_(client, printer_.getHandle()),
      settings_(client, layout_, options_) {}

QuoPrintControl::~QuoPrintControl() = default;

// Settings

void QuoPrintControl::showOption(PrintDialogOption option) { options_.*flagOf(option) = true; }

void QuoPrintControl::pcReadSettings(TextView file, TextView section) {
  settings_.read(readSettingsSection(file, section));
}

int QuoPrintControl::pcWriteSettings(TextView file, TextView section) {
  const bool written =
      writeSettingsSection(file, section, settings_.write(), options_.encodingOfNewFiles);
  return written ? Result::ok : Result::deviceFailed;
}

// The printer

bool QuoPrintControl::goesToPrinter() const {
  return layout_.get(PageLayoutAttr::outputType) == printerOutput;
}

bool QuoPrintControl::lacksPrinter() const {
  return goesToPrinter() && layout_.get(PageLayoutAttr::deviceContext) == 0;
}

// In a dialog the default printer stands in for one that isn't there.
bool QuoPrintControl::findPrinter() {
  if (!lacksPrinter()) return true;
  const Text standIn = layout_.get(PageLayoutAttr::defaultPrinterName);
  if (!standIn.empty()) layout_.set(PageLayoutAttr::printerName, standIn);
  return !lacksPrinter();
}

// Actions

int QuoPrintControl::pcPrintChart(GfChart& chart, const LegendRefresh& refreshLegend) {
  const SelectedChart selected(chart, layout_);
  if (!lacksPrinter()) return runPrint(chart, refreshLegend);
  chart.get(ChartAttr::outputPossible);  // leaves the reason in the chart's status
  return layout_.get(PageLayoutAttr::printerName).empty() ? kNoPrinterInstalled : kPrinterNotFound;
}

void QuoPrintControl::measurePages(GfChart& chart, const LegendRefresh& refreshLegend,
                                   const std::function<void()>& ask) {
  const SelectedChart selected(chart, layout_);
  refreshLayout(chart, refreshLegend);
  ask();
}

PrintObject::DialogResult QuoPrintControl::pcExecuteAction(GfChart& chart, PrintDialog dialog,
                                                           const PrintDialogContext& context) {
  const SelectedChart selected(chart, layout_);
  if (!options_.integrationMode) layout_.set(PageLayoutAttr::outputType, int{printerOutput});
  if (dialog != PrintDialog::exportGraphic && !findPrinter()) return {kNoPrinterForDialog};
  if (inAction_) return {};
  const Restore running(inAction_, true);

  if (!showDialog) return {Result::unknownAttribute};

  const Text file = options_.layoutSettingsFile;
  if (!file.empty()) pcReadSettings(file, kLayoutSection);
  if (dialog == PrintDialog::preview || dialog == PrintDialog::pageSetup) {
    refreshLayout(chart, context.refreshLegend);
  }
  const Text before = getSettings();
  const auto show = showDialog;  // a nested action replaces it for a while
  show(chart, dialog, context);
  const bool changed = getSettings() != before;
  return {file.empty() ? Result::ok : pcWriteSettings(file, kLayoutSection), changed};
}

void QuoPrintControl::refreshLayout(GfChart& chart, const LegendRefresh& refreshLegend) {
  if (!refreshLegend) return;
  const Restore working(isAtWork_, true);
  constexpr std::size_t kMostPasses = 20;
  constexpr int kNarrowest = 100;  // so that at first the chart alone decides the width
  const bool repeatsTable = layout_.get(PageLayoutAttr::repeat) == PageRepeat::edges;
  std::vector<int> zooms;
  for (int width = kNarrowest, pages = 1;;) {
    // The output that begins at the end of this step lays the links, once for all changes.
    chart.set(ChartAttr::linkRoutingOn, false);
    const OnExit routed([&] { putBack([&] { chart.set(ChartAttr::linkRoutingOn, true); }); });
    refreshLegend(width, pages);

    width = chart.get(ChartAttr::outputWidth);  // this one begins the output
    if (repeatsTable) pages = chart.get(ChartAttr::pageColumns);
    const int zoom = chart.get(ChartAttr::outputZoom);
    if (zoom == 0 || std::ranges::count(zooms, zoom) != 0) return;
    zooms.push_back(zoom);
    if (zooms.size() == kMostPasses) return;
  }
}

void QuoPrintControl::withPrintedContents(GfChart& chart, const std::function<void()>& work) {
  std::optional<HandedOverContents> contents;
  if (options_.integrationMode && !goesToPrinter()) contents.emplace(chart, layout_);
  work();
}

int QuoPrintControl::runPrint(GfChart& chart, const LegendRefresh& refreshLegend,
                              std::span<const PageRange> pages) {
  const Restore working(isAtWork_, true);
  const QuietErrors quiet(client_);
  int result = Result::outputNotBegun;
  withPrintedContents(chart, [&] {
    refreshLayout(chart, refreshLegend);
    if (chart.get(ChartAttr::outputImpossible)) return;
    layout_.set(PageLayoutAttr::showsProgress, options_.showsProgress);
    result = chart.print(printer_, pages);
  });
  return result;
}

}  // namespace app

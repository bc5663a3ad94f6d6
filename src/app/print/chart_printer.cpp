/*
 * Prints a chart, exports it, answers its zoom and page counts, and runs the dialogs for that. An
 * action first calls prepareLayout, which synchronizes the settings and names the document, and
 * then works inside showOnPaper, where SelectedChart gives the chart the control's page layout.
 * There refreshLayout lays out until the zoom settles, and runPrint begins its output after that.
 * Temporary changes are held by scope objects, so the order of their declarations decides in which
 * order they are undone.
 */
#include "app/print/chart_printer.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/chart_state.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/print/paper_look.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/text_entries.h"
#include "vocabulary/output_type.h"
#include "wrapper/core/put_back.h"

namespace app {
namespace {

constexpr TextView kApplicationName = u"Gantt chart";
constexpr TextView kLayoutSection = u"YC_PrintLayoutSettings";
// Begins with a full stop because print() appends it directly to the reason that the engine gives.
constexpr const char16_t* kWayToPrintWideTables = u". YcPrinter::SetFitToPage(true) prints it.";

// While this lives, the chart has the layout. Taking it back ends the chart's output, and so brings
// back the rows and times that the last page has hidden.
class [[nodiscard]] SelectedChart {
 public:
  // Remembers the handle of the layout that the chart had. Without one, former_ stays 0, and the
  // destructor sets that.
  SelectedChart(GfChart& chart, GfPageLayout& layout) : chart_(chart) {
    const QuietErrors quiet(*chart.getClient());
    if (chart.tryGet(ChartAttr::pageLayout)) former_ = chart.getCode(ChartAttr::pageLayout);
    constexpr int kFrameOfChart = 255;
    // A layout with the frame 255 takes over whether the chart itself shows a frame. This has to
    // happen before the chart gets the layout.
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
    // Puts back fixed values, the diagram and the listed columns, and not what the chart had
    // before.
    putBack([&] { show(true, PrintSettings::kListedColumns); });
  }
  HandedOverContents(const HandedOverContents&) = delete;
  HandedOverContents& operator=(const HandedOverContents&) = delete;

 private:
  void show(bool diagram, int columns) {
    chart_.setWithText(ChartAttr::printsDiagram, diagram, kOwnOutputSetting);
    chart_.setWithText(ChartAttr::printedColumns, columns, kOwnOutputSetting);
  }

  GfChart& chart_;
};

// Afterwards the layout has its device again: a print dialog may be open, and goes on with it.
auto keepDevice(GfPageLayout& layout) {
  // Type and file are copied when the guard is made, so it must exist before the caller directs
  // the layout elsewhere.
  return OnExit([&layout, type = int{layout.get(PageLayoutAttr::outputType)},
                 file = Text(layout.get(PageLayoutAttr::outputFile))] {
    putBack([&] {
      layout.set(PageLayoutAttr::outputFile, file);
      // The type comes last, so that it holds whatever setting the file does to it.
      layout.set(PageLayoutAttr::outputType, type);
    });
  });
}

// The functions in the context hold references and pointers to the chart, its time scale, the view
// and the text handler, so the context must not outlive them. Without a view the font keeps its
// default and a request for help does nothing.
PrintDialogContext dialogContextOf(RyBarChart& chart, HostView* view) {
  RyGlobalDataHolder& holder = chart.getGlobalDataHolder();
  PrintDialogContext context;
  context.documentPath = chart.getProject().getPathName();
  context.caption = holder.getCaption(kApplicationName);
  const RyProjectData& project = chart.getProject().getProjectData();
  context.projectTimes = {project.getUnifiedVisibleProjectStart(),
                          project.getUnifiedVisibleProjectEnd()};
  if (view) context.font = view->getDialogFontNameAndSize();
  context.setBeforeChanges = [&chart](std::function<void()> prepare) {
    chart.updates().setBeforeChanges(std::move(prepare));
  };
  context.keepEndOfScale = [&scale = chart.getTimeScaleHandler()] {
    // The outer call remembers the end, and the function that it returns puts it back. If the end
    // was 500 and a page has moved it to 620, 500 is set again; if it is still 500, nothing is
    // set, and the scale isn't touched.
    return [&scale, end = scale.getScaleEnd()] {
      if (scale.getScaleEnd() != end) scale.setEndDate(static_cast<uint32_t>(end));
    };
  };
  context.showHelp = [view](int topic) {
    constexpr int kPageSetupHelp = 4097;
    constexpr int kPreviewHelp = 4098;  // has no page of its own
    if (view) view->eventHelpRequested(topic == kPreviewHelp ? kPageSetupHelp : topic);
  };
  const KlBATextEntryHandler* texts = holder.getTextEntryHandler();
  // Otherwise supplyText stays an empty function, which must be tested before it is called.
  if (texts && texts->getEnableSupplyTextEventFlag()) {
    context.supplyText = [texts](int textId, Text& text) {
      texts->retrieveSuppliedText(TextContext::engine, textId, text);
    };
  }
  return context;
}

}  // namespace

QuoPrintControl::QuoPrintControl(RyPrintControl& control, RyBarChart& chart)
    : control_(control), chart_(chart) {}

GfChart& QuoPrintControl::engineChart() const { return chart_.getGfChart(); }

// Comes before anything else in an action, and before keepDevice in particular: the guard should
// remember the device of the synchronized settings, not an earlier one.
void QuoPrintControl::prepareLayout() {
  control_.synchronizeSettings();
  // Skipped when the chart is already in another output mode, as in a query made while a dialog is
  // open: what is shown then is the look of the paper.
  if (chart_.state().outputMode == OutputMode::screen) chart_.timeRange().followWhatIsShown();
  const Text& name = control_.documentName;
  pageLayout().set(PageLayoutAttr::documentName,
                   name.empty() ? chart_.getGlobalDataHolder().getCaption(kApplicationName) : name);
  engineChart().set(ChartAttr::zmfNodeTextField,
                    chart_.getParameterData().getEncryptedYcDCEntry(PseudoField::tooltipText));
}

// The diagram is left out only if the chart is set to histograms alone and a histogram is shown.
// With the flag but no histogram it stays, as the page would have neither otherwise.
bool QuoPrintControl::hasDiagram() const {
  return !chart_.getLayoutAttributesData().getBarHistogramOnlyFlag() ||
         !chart_.histograms().getShownHandler();
}

int QuoPrintControl::onPaper(const std::function<int()>& action) {
  // The layout is selected inside the paper look and so is taken back first. Hidden rows and times
  // have returned by the time showOnPaper undoes the rest.
  return showOnPaper(chart_, hasDiagram(), [&] {
    const SelectedChart selected(engineChart(), pageLayout());
    return action();
  });
}

// Without a dialog

int QuoPrintControl::printWithoutDialog(TextView file) {
  prepareLayout();
  control_.expectOtherDevice();  // printers come and go
  // Lives until print() has returned, so the output and the report of a failure still see the
  // file.
  const auto device = keepDevice(pageLayout());
  pageLayout().set(PageLayoutAttr::outputFile, file);
  return print();
}

int QuoPrintControl::exportToFile(const ExportRequest& request) {
  prepareLayout();
  control_.expectOtherDevice();  // so that the next action finds the printer again
  const auto device = keepDevice(pageLayout());
  const int result = directIntoFile(request);
  // No output was tried here, so there is no reason from the engine, and the view gets the bare
  // error number.
  return result == Result::ok ? print() : reportFailure(result, {});
}

int QuoPrintControl::directIntoFile(const ExportRequest& request) {
  GfPageLayout& layout = pageLayout();
  const QuietErrors quiet(chart_.getClient());
  layout.set(PageLayoutAttr::bitmapWidth, request.width);
  layout.set(PageLayoutAttr::bitmapHeight, request.height);
  // The file comes before the type, and if it is refused, the type isn't touched. The caller's
  // keepDevice undoes what was set up to then.
  const int result = layout.set(PageLayoutAttr::outputFile, request.fileName);
  return result != Result::ok ? result : layout.set(PageLayoutAttr::outputType, request.format);
}

int QuoPrintControl::print() {
  const int result = onPaper([&] {
    const HiddenErrorMessages hidden(chart_.getClient());  // one reason is enough
    // A missing printer matters only if the layout's type is the printer; an export goes straight
    // on to runPrint.
    if (!lacksPrinter()) return runPrint();
    engineChart().get(ChartAttr::outputPossible);  // leaves the reason in the chart's status
    return pageLayout().get(PageLayoutAttr::printerName).empty() ? kNoPrinterInstalled
                                                                 : kPrinterNotFound;
  });
  // A cancelled output is the user's choice and isn't reported as a failure.
  if (result == Result::ok || result == Result::cancelled) return result;
  const auto [status, reason] = engineChart().getWithText(ChartAttr::outputStatus);
  using enum vocabulary::OutputStatus;
  // These three statuses concern the width, which fitting to the page can cure, so the reason gets
  // the hint. Other reasons are passed on as they are.
  const bool isTooWide =
      status == tableTooWide || status == noSpaceAcross || status == tooFewPagesAcross;
  return reportFailure(result, isTooWide ? reason + kWayToPrintWideTables : reason);
}

// Answers the result unchanged, so that callers can return the call itself. An empty reason with
// the result -4 becomes "Error -4"; without a current view nobody is told.
int QuoPrintControl::reportFailure(int result, TextView reason) {
  if (HostView* const view = chart_.getGlobalDataHolder().getCurrentView()) {
    view->throwInternalError(reason.empty() ? u"Error " + toText(result) : Text(reason));
  }
  return result;
}

int QuoPrintControl::queryPages(const ChartAttr::Get<int>& what) {
  prepareLayout();
  return onPaper([&] {
    // Zoom and page counts depend on titles and legend, so the layout must have settled before the
    // attribute is read.
    refreshLayout();
    return engineChart().get(what);
  });
}

double QuoPrintControl::getCurrentZoomFactor() {
  // The engine counts in thousandths of a percent: 85000 becomes 85.0.
  return queryPages(ChartAttr::outputZoom) / 1000.0;
}
int QuoPrintControl::getCurrentHorizontalPageCount() { return queryPages(ChartAttr::pageColumns); }
int QuoPrintControl::getCurrentVerticalPageCount() { return queryPages(ChartAttr::pageRows); }

// Dialogs

int QuoPrintControl::runDialog(PrintDialog dialog, HostView* view,
                               const std::function<void(const PrintDialogContext&)>& show) {
  // Answers ok without calling show, so a caller can't tell from the result that no dialog of its
  // own has run.
  if (control_.isInDialog()) return Result::ok;  // the other one goes on
  prepareLayout();
  const auto inDialog = control_.openDialog();
  control_.expectOtherDevice();  // once it is closed
  // Dialogs that only set something up keep the diagram even where the pages would show histograms
  // alone.
  const bool onlySetsUp = dialog == PrintDialog::printerSetup || dialog == PrintDialog::pageSetup;
  return showOnPaper(chart_, onlySetsUp || hasDiagram(), [&] {
    // Declared out here so that errors stay quiet for the whole export dialog, not just for the
    // block of the if.
    std::optional<QuietErrors> quiet;
    if (dialog == PrintDialog::exportGraphic) quiet.emplace(chart_.getClient());
    const SelectedChart selected(engineChart(), pageLayout());
    // Must come before findPrinter, which looks for a printer only if the type asks for one. With
    // integrationMode the type stays as the host has set it.
    if (!control_.settings().integrationMode) {
      pageLayout().set(PageLayoutAttr::outputType, int{printerOutput});
    }
    if (dialog != PrintDialog::exportGraphic && !findPrinter()) return kNoPrinterForDialog;

    // Read once, so that the settings go back into the file they came from even if the dialog
    // changes the control's settings.
    const Text file = control_.settings().layoutSettingsFile;
    if (!file.empty()) control_.pcReadSettings(file, kLayoutSection);
    // These two dialogs get a finished layout from the start.
    if (dialog == PrintDialog::preview || dialog == PrintDialog::pageSetup) refreshLayout();
    storeChangesOf([&] { show(dialogContextOf(chart_, view)); });
    // Written after storeChangesOf, so that the file receives what the dialog has changed. The
    // result of writing becomes the answer of the dialog.
    return file.empty() ? Result::ok : control_.pcWriteSettings(file, kLayoutSection);
  });
}

// Compares the settings before and after the dialog and takes them over only if they differ.
// Colour is compared on its own, in the page layout.
void QuoPrintControl::storeChangesOf(const std::function<void()>& dialog) {
  const auto isColored = [this] { return pageLayout().get(PageLayoutAttr::colored); };
  const Text before = control_.getSettings();
  const bool wasColored = isColored();
  dialog();
  if (control_.getSettings() != before) control_.takeOverSettings();
  if (isColored() == wasColored) return;
  using Colors = PrintSettings::Colors;
  // Reached only if the colour has changed, so the new value is the opposite of the old one: a
  // layout that was coloured is now black and white.
  control_.set(&PrintSettings::colors, wasColored ? Colors::blackAndWhite : Colors::color);
}

// The printer

bool QuoPrintControl::goesToPrinter() const {
  return pageLayout().get(PageLayoutAttr::outputType) == printerOutput;
}

bool QuoPrintControl::lacksPrinter() const {
  // A device context of 0 means that the layout has no printer to draw on. Output into a file
  // never lacks one.
  return goesToPrinter() && pageLayout().get(PageLayoutAttr::deviceContext) == 0;
}

// In a dialog the default printer stands in for one that isn't there.
bool QuoPrintControl::findPrinter() {
  if (!lacksPrinter()) return true;
  const Text standIn = pageLayout().get(PageLayoutAttr::defaultPrinterName);
  if (!standIn.empty()) pageLayout().set(PageLayoutAttr::printerName, standIn);
  // Asked again because the default printer may be missing too, or may give no device either.
  return !lacksPrinter();
}

// The steps of an action

void QuoPrintControl::refreshLayout() {
  const auto working = control_.beginWork();
  // Only a table that repeats on each page makes the layout depend on how many pages lie side by
  // side.
  const bool repeatsTable = pageLayout().get(PageLayoutAttr::repeat) == PageRepeat::edges;
  layOutUntilZoomStands(engineChart(), repeatsTable, [this](int width, int pages) {
    layOutPages(chart_, pageLayout(), width, pages);
  });
}

void QuoPrintControl::withPrintedContents(const std::function<void()>& work) {
  std::optional<HandedOverContents> contents;
  // The optional outlives work(), so the contents are restored after it. On the way to a printer,
  // or without integrationMode, work runs on the chart as it is.
  if (control_.settings().integrationMode && !goesToPrinter()) {
    contents.emplace(engineChart(), pageLayout());
  }
  work();
}

int QuoPrintControl::runPrint(std::span<const PageRange> pages) {
  const auto working = control_.beginWork();
  const QuietErrors quiet(chart_.getClient());
  // Stays the answer if the chart says below that output is impossible.
  int result = Result::outputNotBegun;
  withPrintedContents([&] {
    // Runs with the contents already restricted, since the columns and the diagram that are shown
    // decide the width and so the zoom.
    refreshLayout();
    if (engineChart().get(ChartAttr::outputImpossible)) return;
    pageLayout().set(PageLayoutAttr::showsProgress, control_.settings().showsProgress);
    result = engineChart().print(control_.printer(), pages);
  });
  return result;
}

// Each pass lays out for the width and pages that the last one led to. With zooms of 80000, 75000
// and 80000 it ends after the third pass.
void layOutUntilZoomStands(GfChart& chart, bool repeatsTable,
                           const std::function<void(int width, int pages)>& layOut) {
  constexpr std::size_t kMostPasses = 20;
  constexpr int kNarrowest = 100;  // so that at first the chart alone decides the width
  std::vector<int> zooms;
  for (int width = kNarrowest, pages = 1;;) {
    // The output that begins at the end of this step lays the links, once for all changes.
    chart.set(ChartAttr::linkRoutingOn, false);
    const OnExit routed([&] { putBack([&] { chart.set(ChartAttr::linkRoutingOn, true); }); });
    layOut(width, pages);

    width = chart.get(ChartAttr::outputWidth);  // this one begins the output
    // Without a repeated table, pages stays 1 in all passes.
    if (repeatsTable) pages = chart.get(ChartAttr::pageColumns);
    const int zoom = chart.get(ChartAttr::outputZoom);
    // Looks through all earlier zooms, not just the last, since two layouts can lead to each other
    // in turn for ever. A zoom of 0 gives nothing to go on with.
    if (zoom == 0 || std::ranges::count(zooms, zoom) != 0) return;
    zooms.push_back(zoom);
    // Zooms that keep changing end here after 20 passes, with the last layout in place.
    if (zooms.size() == kMostPasses) return;
  }
}

}  // namespace app

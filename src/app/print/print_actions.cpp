/*
 * Runs print dialogs, prints, exports and measures pages through the print object of the settings.
 * The public actions test that object, prepare the page layout and hand their work to onPaper. It
 * puts the chart into its paper look, passes the work a function that lays out anew for a width
 * and a number of pages, and afterwards restores the screen. The print object gets that function,
 * since titles, legend and the diagram's end depend on the page width that it finds. Scope objects
 * undo the temporary changes in reverse order of their declaration.
 */
#include "app/print/print_actions.h"

#include <algorithm>
#include <optional>

#include "app/appearance/tables/table_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/print/print_control.h"
#include "app/settings/print/print_object.h"
#include "app/settings/project_data.h"
#include "app/settings/text_entries.h"
#include "vocabulary/drawing.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/core/put_back.h"
#include "wrapper/printing.h"
#include "wrapper/scales.h"
#include "wrapper/view.h"

namespace app {
namespace {

constexpr TextView kApplicationName = u"Gantt chart";
// Appended to the engine's reason as it stands, hence the full stop at its beginning.
constexpr const char16_t* kWayToPrintWideTables = u". YcPrinter::SetFitToPage(true) prints it.";
// The chart keeps its pane colour in the place of this one.
constexpr int kPaneColorIndex = Color::lightGrey;

// While this lives, the views of a chart show no markings and have the pane's own colour. A view
// may go meanwhile, since the host of a dialog can change the size of the picture.
class [[nodiscard]] ViewsForPaper {
 public:
  explicit ViewsForPaper(RyBarChart& chart) {
    GfSelector selector(chart.getGfProject());
    selector.setReferenceChart(chart.getGfChart());
    selector.select(Criterion::views);
    for (GfView* view : selector.items<GfView>()) {
      // Views of another kind are left alone, and so are not in the list that the destructor works
      // through.
      if (view->get(ViewAttr::kind) != ViewKind::chart) continue;
      // Keeps an object of its own for the handle, because the selector and its items end with
      // this constructor. The former values have to be read before the two calls below overwrite
      // them.
      views_.push_back({std::make_unique<GfView>(chart.getClient(), view->getHandle()),
                        view->get(ViewAttr::showsMarkings), view->get(ViewAttr::backgroundColor)});
      view->set(ViewAttr::showsMarkings, false);
      view->set(ViewAttr::backgroundColor, kPaneColorIndex);
    }
  }
  ~ViewsForPaper() {
    for (const Former& former : views_) {
      putBack([&] {
        former.view->set(ViewAttr::showsMarkings, former.showedMarkings);
        former.view->set(ViewAttr::backgroundColor, former.background);
      });
    }
  }
  ViewsForPaper(const ViewsForPaper&) = delete;
  ViewsForPaper& operator=(const ViewsForPaper&) = delete;

 private:
  struct Former {
    std::unique_ptr<GfView> view;
    bool showedMarkings;
    int background;
  };
  std::vector<Former> views_;
};

// While this lives, the rows of the diagram take no room.
class [[nodiscard]] HiddenDiagram {
 public:
  // An area of the engine's chart is placed over the diagram's rectangle. It is a member because
  // the rows must stay covered as long as this object lives; removing it gives them their room
  // again.
  explicit HiddenDiagram(RyBarChart& chart) : cover_(chart.getGfChart()) {
    chart.getGfChart().set(ChartAttr::areaSize, 0);
    cover_.set(AreaAttr::placeOverRows, &chart.areas().getDiagramAreaRect());
  }
  ~HiddenDiagram() {
    putBack([&] { cover_.set(AreaAttr::remove); });
  }

 private:
  GfArea cover_;
};

// While this lives, no histogram is higher than a sheet of paper. One of costs would be kilometres
// high otherwise, and nothing beside it could be read.
class [[nodiscard]] HistogramsForPaper {
 public:
  explicit HistogramsForPaper(RyBarChart& chart) {
    const RyHistogramHandler* const histograms = chart.getHistogramHandler();
    // A chart without histograms has nothing to shrink, and former_ stays empty.
    if (!histograms) return;
    for (const RyHistogram& histogram : *histograms) {
      const ValueRange values = histogram.getNumericScaleHandler().getStartEndValues();
      for (GfSection* const section : histogram.getNumericScaleHandler().getEngineSections()) {
        // The cast comes before the subtraction, so that the span is worked out in double and
        // can't overflow an integer.
        shrink(*section, double(values.highest) - values.lowest);
      }
    }
  }
  // former_ lists just the sections that were shrunk; the others still have their width.
  ~HistogramsForPaper() {
    for (const auto& former : former_) {
      putBack([&] { former.first->setBasicUnitWidth(former.second); });
    }
  }
  HistogramsForPaper(const HistogramsForPaper&) = delete;
  HistogramsForPaper& operator=(const HistogramsForPaper&) = delete;

 private:
  // Works out the height of the whole span and scales the unit width down if that is too much.
  // With 1,000,000 values, 10 values per unit and a width of 5, the height is 500,000; the width
  // becomes 5 * 25,000 / 500,000 = 0.25, which gives exactly 25,000.
  void shrink(GfSection& section, double values) {
    constexpr double kMostHeight = 25'000;
    const double width = section.getBasicUnitWidth();
    // A divisor of 0 counts as 1, so that nothing is divided by 0 here.
    const double valuesPerUnit = double(section.get(SectionAttr::valueUnit)) /
                                 std::max(section.get(SectionAttr::valueUnitDivisor), 1);
    const double height = values / valuesPerUnit * width;
    // Written as a negation so that a height that is no number, as from 0 values at 0 per unit,
    // also leaves the section alone.
    if (!(height > kMostHeight)) return;
    section.setBasicUnitWidth(width * kMostHeight / height);
    // Stores the width from before the change, with a section object of its own that doesn't
    // depend on the list being walked through.
    former_.emplace_back(std::make_unique<GfSection>(*section.getClient(), section.getHandle()),
                         width);
  }

  std::vector<std::pair<std::unique_ptr<GfSection>, double>> former_;
};

// Afterwards the layout has its device again: a print dialog may be open, and goes on with it.
auto keepDevice(GfPageLayout& layout) {
  // The values are copied at this moment, so callers make the guard after prepareLayout and before
  // they set a file or type of their own.
  return OnExit([&layout, type = int{layout.get(PageLayoutAttr::outputType)},
                 file = Text(layout.get(PageLayoutAttr::outputFile))] {
    putBack([&] {
      layout.set(PageLayoutAttr::outputFile, file);
      layout.set(PageLayoutAttr::outputType, type);
    });
  });
}

// Fills in what the dialog needs except refreshLegend, which runDialog adds. Chart, time scale,
// view and text handler are held by reference or pointer and must outlive the context.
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
    // Remembers the end of the scale at the time of the outer call. The returned function sets it
    // again only if it has moved meanwhile, so calling it for each page costs nothing when the end
    // is the same.
    return [&scale, end = scale.getScaleEnd()] {
      if (scale.getScaleEnd() != end) scale.setEndDate(static_cast<uint32_t>(end));
    };
  };
  context.showHelp = [view](int topic) {
    constexpr int kPageSetupHelp = 4097;
    constexpr int kPreviewHelp = 4098;  // has no page of its own
    // Help for the preview, 4098, is asked for as 4097; other topics go through unchanged. Without
    // a view the request is dropped.
    if (view) view->eventHelpRequested(topic == kPreviewHelp ? kPageSetupHelp : topic);
  };
  const KlBATextEntryHandler* texts = holder.getTextEntryHandler();
  // Without this flag supplyText is left unset, and the dialogs keep their built-in texts.
  if (texts && texts->getEnableSupplyTextEventFlag()) {
    context.supplyText = [texts](int textId, Text& text) {
      texts->retrieveSuppliedText(TextContext::engine, textId, text);
    };
  }
  return context;
}

}  // namespace

PrintActions::PrintActions(RyPrintControl& settings, RyBarChart& chart)
    : settings_(settings), printObject_(settings.getPrintObject()), chart_(chart) {}

// Uses printObject_ without a test, so callers must have made sure that there is one.
void PrintActions::prepareLayout() {
  // While a dialog is open, its layout is being edited. An action that starts meanwhile works with
  // it as it stands.
  if (!settings_.isInDialog()) settings_.synchronizeSettings();
  const Text name = settings_.getPrintControlStringAttribute(PrintAttribute::documentName);
  printObject_->pageLayout().set(
      PageLayoutAttr::documentName,
      name.empty() ? chart_.getGlobalDataHolder().getCaption(kApplicationName) : name);
  chart_.getGfChart().set(ChartAttr::zmfNodeTextField,
                          chart_.getParameterData().getNodeTooltipTextFieldID());
}

// Sets up the paper look, runs the action and answers its result. The function that the action
// receives refers to local variables here, so it must not be kept beyond the action.
int PrintActions::onPaper(ActionNeeds needs,
                          const std::function<int(const LegendRefresh&)>& action) {
  chart_.getTableHandler().makeAllRows();
  std::optional<HiddenDiagram> hiddenDiagram;
  // An action that needs the settings alone keeps its diagram, even if the chart is set to show
  // just its histograms.
  if (needs == ActionNeeds::pages && chart_.getLayoutAttributesData().getBarHistogramOnlyFlag()) {
    hiddenDiagram.emplace(chart_);
  }
  const HistogramsForPaper histograms(chart_);
  DiagramEnd& diagram = chart_.diagramEnd();
  // The application may change the chart during a dialog.
  const auto layOut = [&](int width, int pages) {
    // Must be read before endOutput: afterwards the diagram no longer has the width that it has on
    // a page.
    const int32_t widthOnPage = diagram.getWidth();
    chart_.getGfChart().endOutput();  // all else is for the whole chart, not for a page of it
    chart_.getTableHandler().makeAllRows();
    const int32_t end = diagram.getEndOfAll();
    const GfPageLayout& layout = printObject_->pageLayout();
    // Either the setting itself or a zoom with horizontal fit asks for the time scale to be
    // fitted.
    const bool fitsTimeScale =
        layout.get(PageLayoutAttr::fitsTimeScale) ||
        layout.get(PageLayoutAttr::scaling) == Scaling::zoomWithHorizontalFit;
    const bool hasLimits =
        layout.get(PageLayoutAttr::startTime) != 0 || layout.get(PageLayoutAttr::endTime) != 0;
    // Labels can only push the end further out. If everything ends at 400 and labels reach 430, it
    // moves to 430; if they reach 380, it stays at 400.
    diagram.moveTo(fitsTimeScale ? std::max(end, diagram.getEndOfLabels(widthOnPage, pages)) : end);
    // The rest of the last page is filled only if the time scale isn't fitted and neither a start
    // nor an end time limits it.
    if (!fitsTimeScale && !hasLimits) diagram.fillPages(widthOnPage, pages);
    // Gets the width that was passed in, not widthOnPage, which is the diagram's share alone.
    chart_.decoration().updateTextPlotLegend(width);
  };
  const auto leavePaper = [&] {
    diagram.moveTo(0);  // no page may have shown its end
    chart_.decoration().destroyTextPlotLegend();
    chart_.updates().updatePanes(PaneUpdate::widths);
  };
  const ViewsForPaper views(chart_);
  // Declared last and so undone first: the chart has its former output mode again before its
  // views, histograms and diagram are restored.
  const Restore printing(chart_.state().outputMode, OutputMode::printing);
  // Taking the legend out raises events, which may throw: it is no destructor's job.
  int result = 0;
  // leavePaper runs on both ways out, while the mode is still printing and the scope objects above
  // still hold. An exception of the action is passed on afterwards.
  try {
    result = action(layOut);
  } catch (...) {
    leavePaper();
    throw;
  }
  leavePaper();
  return result;
}

int PrintActions::runDialog(PrintDialog dialog, HostView* view) {
  if (!printObject_) return kNoPrintObject;
  // Has to come before openDialog, because prepareLayout synchronizes the settings only while no
  // dialog is open.
  prepareLayout();
  const auto inDialog = settings_.openDialog();
  const bool onlySetsUp = dialog == PrintDialog::printerSetup || dialog == PrintDialog::pageSetup;
  const ActionNeeds needs = onlySetsUp ? ActionNeeds::settingsOnly : ActionNeeds::pages;
  return onPaper(needs, [&](const LegendRefresh& refreshLegend) {
    PrintDialogContext context = dialogContextOf(chart_, view);
    // This function is valid only inside onPaper, which is why the context is built in here.
    context.refreshLegend = refreshLegend;
    // Lives until the dialog has returned, so that errors stay quiet throughout an export and no
    // longer.
    std::optional<QuietErrors> quiet;
    if (dialog == PrintDialog::exportGraphic) {
      quiet.emplace(chart_.getClient());
      settings_.expectOtherDevice();
    }
    const auto [code, changedSettings] =
        printObject_->pcExecuteAction(chart_.getGfChart(), dialog, context);
    // Changes are taken over whatever code the dialog answers, so they are kept even if the output
    // itself fails.
    if (changedSettings) settings_.takeOverSettings();
    return code;
  });
}

int PrintActions::printWithoutDialog(TextView file) {
  if (!printObject_) return kNoPrintObject;
  prepareLayout();
  settings_.expectOtherDevice();  // printers come and go
  // Put back after output() has returned, and thus after a failure has been reported.
  const auto device = keepDevice(printObject_->pageLayout());
  printObject_->pageLayout().set(PageLayoutAttr::outputFile, file);
  return output();
}

int PrintActions::exportToFile(const ExportRequest& request) {
  if (!printObject_) return kNoPrintObject;
  prepareLayout();
  settings_.expectOtherDevice();  // so that the next action finds the printer again
  const auto device = keepDevice(printObject_->pageLayout());
  const int result = directIntoFile(request);
  // A refused file or type ends the export before the chart is put into its paper look. The view
  // then gets the number of the error, as there is no reason in words.
  return result == Result::ok ? output() : reportFailure(result, {});
}

int PrintActions::output() {
  const int result = onPaper(ActionNeeds::pages, [&](const LegendRefresh& refreshLegend) {
    const HiddenErrorMessages hidden(chart_.getClient());  // one reason is enough
    return printObject_->pcPrintChart(chart_.getGfChart(), refreshLegend);
  });
  // Success and a cancelled output need no message.
  if (result == Result::ok || result == Result::cancelled) return result;
  // Asks for the reason after onPaper has restored the chart, so the view is told while everything
  // is back in place.
  const auto [status, reason] = chart_.getGfChart().getWithText(ChartAttr::outputStatus);
  using enum vocabulary::OutputStatus;
  const bool isTooWide =
      status == tableTooWide || status == noSpaceAcross || status == tooFewPagesAcross;
  return reportFailure(result, isTooWide ? reason + kWayToPrintWideTables : reason);
}

int PrintActions::reportFailure(int result, TextView reason) {
  // The result is passed through, with or without a view to tell. An empty reason is replaced by
  // the word Error and the number.
  if (HostView* const view = chart_.getGlobalDataHolder().getCurrentView()) {
    view->throwInternalError(reason.empty() ? u"Error " + toText(result) : Text(reason));
  }
  return result;
}

int PrintActions::directIntoFile(const ExportRequest& request) {
  GfPageLayout& layout = printObject_->pageLayout();
  const QuietErrors quiet(chart_.getClient());
  layout.set(PageLayoutAttr::bitmapWidth, request.width);
  layout.set(PageLayoutAttr::bitmapHeight, request.height);
  // The type is set only if the file was accepted, and its own result is then the answer.
  const int result = layout.set(PageLayoutAttr::outputFile, request.fileName);
  return result != Result::ok ? result : layout.set(PageLayoutAttr::outputType, request.format);
}

int PrintActions::queryPages(const ChartAttr::Get<int>& what) {
  if (!printObject_) return kNoPrintObject;
  prepareLayout();
  return onPaper(ActionNeeds::pages, [&](const LegendRefresh& refreshLegend) {
    GfChart& engineChart = chart_.getGfChart();
    int answer = 0;
    // The attribute is read inside the callback, where the pages are laid out. If it is never
    // called, the answer stays 0.
    printObject_->measurePages(engineChart, refreshLegend, [&] { answer = engineChart.get(what); });
    return answer;
  });
}

double PrintActions::getCurrentZoomFactor() {
  // Tests the object itself, since the error code from queryPages would otherwise be divided by
  // 1000 too. A zoom of 85000 is answered as 85.0.
  return printObject_ ? queryPages(ChartAttr::outputZoom) / 1000.0 : kNoPrintObject;
}

// Without a print object this is kNoPrintObject and not a count, so callers have to tell the two
// apart.
int PrintActions::getCurrentHorizontalPageCount() { return queryPages(ChartAttr::pageColumns); }

int PrintActions::getCurrentVerticalPageCount() { return queryPages(ChartAttr::pageRows); }

}  // namespace app

/*
 * Prints, exports and lays out a loaded chart through short-lived QuoPrintControl objects and
 * compares the chart, its views and the page layout before, during and after. A lambda takes the
 * place of the dialog, so the state that holds while one is open can be looked at from inside.
 * What is changed for paper must be undone afterwards, also when an exception ends the dialog,
 * while choices made in the dialog must reach the stored settings.
 */
#include "app/print/chart_printer.h"

#include <gtest/gtest.h>

#include "app/base/texts/path_text.h"
#include "app/model/chart/decoration.h"
#include "app/settings/client.h"
#include "app/settings/layout_attributes.h"
#include "support/app/chart_fixture.h"
#include "vocabulary/output_type.h"
#include "wrapper/view.h"

namespace app {
namespace {

// The references point into plan, so plan has to stay declared before them. In the same way file
// is derived from path and has to follow it.
struct ChartPrinterTest : testing::Test {
  ChartPrinterTest() {
    plan.load({{u"A", 1, 4}, {u"B", 4, 6}});
    // Loading may leave entries in the list, and the tests count the errors that come from
    // printing.
    plan.view.errors.clear();
  }
  // Removing a file that is not there is no error, so tests without an export need no case of
  // their own.
  ~ChartPrinterTest() override { std::filesystem::remove(path); }

  int runDialog(PrintDialog dialog, const std::function<void(const PrintDialogContext&)>& show) {
    return QuoPrintControl(print, chart).runDialog(dialog, &plan.view, show);
  }

  support::ChartFixture plan{
      u"[TextPlotBox1]\nContents=TEXT\nTextLine1=Plan\n"
      u"[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n[HISTOGRAM_1]\nName=Load\n"
      u"[Settings]\nEnableSupplyTextEntryEvent=YES\nErrorHandler=1"};
  RyBarChart& chart = plan.chart();
  GfChart& engineChart = chart.getGfChart();
  RyPrintControl& print = plan.holder.getPrintControl();
  GfPageLayout& layout = print.pageLayout();
  // The process number keeps test processes that run side by side from using the same file.
  const std::filesystem::path path =
      testing::TempDir() + "printed-" + std::to_string(::getpid()) + ".tmp";
  const Text file = fromPath(path);
};

TEST_F(ChartPrinterTest, ChartAndViewsAreAsTheyWereAlsoAfterAFailure) {
  GfPageLayout own(engineChart);
  // Gives the chart a layout other than that of the print control, so that the exchange and the
  // return of the pointer can both be seen.
  engineChart.set(ChartAttr::pageLayout, &own);
  GfView view(engineChart, ViewKind::chart);
  view.set(ViewAttr::backgroundColor, 3);
  chart.getLayoutAttributesData().setBarHistogramOnlyFlag(true);
  // Taken after the flag was set, since the height to come back to is the one with the diagram.
  const int height = engineChart.get(ChartAttr::height);

  // Runs while the dialog is open, which is when the changes for paper have to be in force. The
  // exception then leaves through runDialog, so the clean-up cannot depend on a normal return.
  const auto fail = [&](const PrintDialogContext&) {
    EXPECT_LT(engineChart.get(ChartAttr::height), height) << "without the diagram";
    EXPECT_NE(chart.decoration().getTextPlotLegend(), nullptr);
    EXPECT_EQ(chart.state().outputMode, OutputMode::printing);
    EXPECT_FALSE(view.get(ViewAttr::showsMarkings));
    EXPECT_EQ(view.get(ViewAttr::backgroundColor), 16);
    EXPECT_NE(engineChart.get(ChartAttr::pageLayout), &own);
    throw std::runtime_error("out of paper");
  };
  EXPECT_THROW(runDialog(PrintDialog::preview, fail), std::runtime_error);

  EXPECT_EQ(engineChart.get(ChartAttr::height), height);
  EXPECT_EQ(chart.decoration().getTextPlotLegend(), nullptr);
  EXPECT_EQ(chart.state().outputMode, OutputMode::screen);
  EXPECT_TRUE(view.get(ViewAttr::showsMarkings));
  EXPECT_EQ(view.get(ViewAttr::backgroundColor), 3);
  EXPECT_EQ(engineChart.get(ChartAttr::pageLayout), &own);
  EXPECT_FALSE(print.isInDialog());
  // Comes from ErrorHandler=1 in the settings and has to be in force again after the failure.
  EXPECT_TRUE(chart.getClient().get(ClientAttr::reportsAllErrors));
}

TEST_F(ChartPrinterTest, AnExportLeadsIntoItsFileOnceAndReportsAFailure) {
  const auto exportInto = [&](const Text& name) {
    return QuoPrintControl(print, chart).exportToFile({name, pngOutput, 640});
  };
  EXPECT_EQ(exportInto(file), Result::ok);
  EXPECT_TRUE(std::filesystem::exists(path));
  // File and type are set back after the export; otherwise the next print would go into the file
  // again.
  EXPECT_EQ(layout.get(PageLayoutAttr::outputFile), u"");
  EXPECT_EQ(layout.get(PageLayoutAttr::outputType), printerOutput);
  EXPECT_EQ(plan.view.errors.size(), 0u);
  // The path lies below a regular file, so it cannot be created. The failure has to come back as a
  // result and also add exactly one error to the view.
  EXPECT_NE(exportInto(file + u"/below"), Result::ok);
  EXPECT_EQ(plan.view.errors.size(), 1u);

  print.set(&PrintSettings::printerName, u"Nowhere");
  EXPECT_EQ(QuoPrintControl(print, chart).printWithoutDialog(), QuoPrintControl::kPrinterNotFound);
}

TEST_F(ChartPrinterTest, WhatADialogChangesIsStoredAndAnotherOneWaits) {
  // The comma expression answers with the number that was asked for and returns true, so the text
  // shows which index reached the view: 213 in the dialog becomes 2565.
  plan.view.onTextEntryNeeded = [](int index, Text& text) { return text = toText(index), true; };
  print.set(&PrintSettings::printerName, u"Nowhere");
  Text supplied;
  EXPECT_EQ(runDialog(PrintDialog::pageSetup,
                      [&](const PrintDialogContext& host) {
                        host.supplyText(213, supplied);
                        EXPECT_NE(layout.get(PageLayoutAttr::printerName), u"Nowhere")
                            << "the default one stands in";
                        layout.set(PageLayoutAttr::cropMarks, true);
                        layout.set(PageLayoutAttr::colored, false);
                        // While the first dialog is open a second one must not be shown, so its
                        // lambda fails the test if it is called.
                        runDialog(PrintDialog::print, [](auto&) { ADD_FAILURE(); });
                      }),
            Result::ok);
  EXPECT_EQ(supplied, u"2565");
  EXPECT_TRUE(print.stored().cropMarks);
  EXPECT_EQ(print.stored().colors, PrintSettings::Colors::blackAndWhite);
}

TEST_F(ChartPrinterTest, PagesAreLaidOutUntilTheirZoomStands) {
  engineChart.set(ChartAttr::pageLayout, &layout);
  std::vector<int> widths;
  // The first pass works with a width of 100 and the second with at least that of the chart. The
  // zoom does not change in between, so no third pass follows.
  layOutUntilZoomStands(engineChart, false, [&](int width, int) { widths.push_back(width); });
  ASSERT_EQ(widths.size(), 2u);
  EXPECT_EQ(widths[0], 100);
  EXPECT_GE(widths[1], engineChart.get(ChartAttr::width));

  int passes = 0;
  layout.set(PageLayoutAttr::scaling, Scaling::zoom);
  // Each pass sets another zoom, 11, 12 and so on, so it would not settle. The limit of 20 passes
  // is what ends the loop.
  layOutUntilZoomStands(engineChart, false,
                        [&](int, int) { layout.set(PageLayoutAttr::zoomPercent, 10 + ++passes); });
  EXPECT_EQ(passes, 20);
}

TEST_F(ChartPrinterTest, AnIntegratingHostGetsPicturesWithoutTheDiagram) {
  print.set(&PrintSettings::printsDiagram, false);
  // The size of the file stands for the size of the picture. Although printsDiagram is off for all
  // three exports, it takes effect only in integration mode, and that mode must leave nothing
  // behind for the last export.
  const auto sizeOfExport = [&](bool integrated) {
    print.settings().integrationMode = integrated;
    EXPECT_EQ(QuoPrintControl(print, chart).exportToFile({file, bmpOutput}), Result::ok);
    return std::filesystem::file_size(path);
  };
  const auto whole = sizeOfExport(false);
  EXPECT_LT(sizeOfExport(true), whole);
  EXPECT_TRUE(print.getSettings().starts_with(u"ZoomFactor=100\n"));
  EXPECT_EQ(sizeOfExport(false), whole);
}

}  // namespace
}  // namespace app

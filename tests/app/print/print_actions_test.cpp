#include "app/print/print_actions.h"

#include <gtest/gtest.h>

#include "app/model/chart/decoration.h"
#include "app/settings/client.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/print/stand_in.h"
#include "support/app/chart_fixture.h"
#include "wrapper/chart.h"
#include "wrapper/view.h"

namespace app {
namespace {

using enum printControlAttributesEnum;

// The references point into plan, which has to be declared before them. The errors of loading are
// dropped, so that later comparisons see those of the actions alone.
struct PrintActionsTest : testing::Test {
  PrintActionsTest() {
    plan.load({{u"A", 1, 4}, {u"B", 4, 6}});
    plan.view.errors.clear();
  }

  support::ChartFixture plan{
      u"[TextPlotBox1]\nContents=TEXT\nTextLine1=Plan\n[PrinterSettings]\nMultiChart=1\nOld=1\n"
      u"[Settings]\nEnableSupplyTextEntryEvent=YES\nErrorHandler=1"};
  RyBarChart& chart = plan.chart();
  RyPrintControl& print = plan.holder.getPrintControl();
  // Makes a new object for each call, so nothing can carry over from one action to the next except
  // through print and chart.
  PrintActions actions() { return {print, chart}; }
};

TEST_F(PrintActionsTest, NeedAPrintObject) {
  EXPECT_EQ(actions().printWithoutDialog(), -1);
  EXPECT_EQ(actions().exportToFile({u"a.png", 12}), -1);
  EXPECT_EQ(actions().runDialog(PrintDialog::print, nullptr), -1);
  EXPECT_EQ(actions().getCurrentVerticalPageCount(), -1);
}

TEST_F(PrintActionsTest, LeaveChartAndViewsAsTheyWereAlsoAfterAFailure) {
  StandIn& object = attachStandIn(plan.holder);
  GfView view(chart.getGfChart(), ViewKind::chart);
  view.set(ViewAttr::backgroundColor, 3);
  chart.getLayoutAttributesData().setBarHistogramOnlyFlag(true);
  const int height = chart.getGfChart().get(ChartAttr::height);

  // Called in the middle of the output. The height is compared with the one taken after the flag
  // was set, so it must be smaller by the diagram.
  object.onOutput = [&](const LegendRefresh& refreshLegend) -> int {
    EXPECT_LT(chart.getGfChart().get(ChartAttr::height), height) << "without the diagram";
    // The legend is made through this callback, so it has to be called before the legend is looked
    // for.
    refreshLegend(20000, 1);
    EXPECT_NE(chart.decoration().getTextPlotLegend(), nullptr);
    EXPECT_EQ(chart.state().outputMode, OutputMode::printing);
    EXPECT_FALSE(view.get(ViewAttr::showsMarkings));
    EXPECT_EQ(view.get(ViewAttr::backgroundColor), 16);
    // Leaves in the middle of the output, so what follows checks the clean-up on the way of an
    // exception.
    throw std::runtime_error("out of paper");
  };
  EXPECT_THROW(actions().printWithoutDialog(), std::runtime_error);

  EXPECT_EQ(chart.getGfChart().get(ChartAttr::height), height);
  EXPECT_EQ(chart.decoration().getTextPlotLegend(), nullptr);
  EXPECT_EQ(chart.state().outputMode, OutputMode::screen);
  EXPECT_TRUE(view.get(ViewAttr::showsMarkings));
  EXPECT_EQ(view.get(ViewAttr::backgroundColor), 3);
  EXPECT_TRUE(chart.getClient().get(ClientAttr::reportsAllErrors));
}

TEST_F(PrintActionsTest, AnExportLeadsIntoItsFileOnceAndReportsAFailure) {
  StandIn& object = attachStandIn(plan.holder);
  print.setPrintControlAttribute(documentName, u"Plan");
  // The result comes back unchanged in each case, but success and cancelling are not errors. So
  // the three exports together leave a single entry, the one for 87.
  for (const int result : {Result::ok, Result::cancelled, 87}) {
    object.onOutput = [&](auto&) {
      // Looked at during the output, because the file name is taken out of the layout again
      // afterwards.
      EXPECT_EQ(object.layout.get(PageLayoutAttr::outputFile), u"a.png");
      EXPECT_EQ(object.layout.get(PageLayoutAttr::bitmapWidth), 640);
      EXPECT_EQ(object.layout.get(PageLayoutAttr::documentName), u"Plan");
      return result;
    };
    EXPECT_EQ(actions().exportToFile({u"a.png", 12, 640}), result);
  }
  EXPECT_EQ(plan.view.errors, std::vector<std::string>{"Error 87"});

  // Returns the output type as the result, which lets the test see the type that a plain print
  // uses after the exports: it must no longer be the 12 they asked for.
  object.onOutput = [&](auto&) { return object.layout.get(PageLayoutAttr::outputType); };
  EXPECT_NE(actions().printWithoutDialog(), 12);
  EXPECT_EQ(object.layout.get(PageLayoutAttr::outputFile), u"");
}

TEST_F(PrintActionsTest, WhatADialogHasChangedIsStored) {
  StandIn& object = attachStandIn(plan.holder);
  plan.view.onTextEntryNeeded = [](int index, Text& text) { return text = toText(index), true; };
  // What the object holds after the dialog, with lines ended by CR and LF. A line is split at its
  // first equals sign and the blanks of the value are kept, so the second one yields " a=b ".
  object.settings = u"PaperSize=8\r\nPageDescriptionString= a=b \r\n";
  EXPECT_EQ(actions().runDialog(PrintDialog::pageSetup, &plan.view), 0);
  EXPECT_EQ(object.suppliedText, u"2565");
  EXPECT_EQ(print.getPrintControlLongAttribute(paperSize), 8);
  EXPECT_EQ(print.getPrintControlStringAttribute(pageDescriptionString), u" a=b ");
  // The dialog's text does not mention MultiChart, so the value loaded from the configuration has
  // to survive the storing.
  EXPECT_TRUE(print.getPrintControlBoolAttribute(multiChart));
}

}  // namespace
}  // namespace app

/*
 * Holds the control to its promises about event handlers: when they run, what they may do inside,
 * and what is left after a refusal or an exception. Each test builds a chart of its own, hands it
 * a lambda through the method that bears the event's name, and sets it off by updating a node,
 * printing or drawing. A second call of that method replaces the handler, and an empty function
 * takes it away. The lambdas mostly write to locals by reference, which the tests then compare.
 */
#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

void rename(const YcNode& node, const std::string& name) {
  node.SetDataField(kName, name);
  node.Update();
}

TEST(Events, ARefusalHolds) {
  YcGantt chart = smallPlan();
  std::string seen;
  chart.YcDataRecordModifying([&](YcDataRecordModifyingEventArgs& event) {
    seen = std::get<std::string>(event.OldDataRecord.DataField(kName)) + '>' +
           std::get<std::string>(event.DataRecord.DataField(kName));
    EXPECT_THROW(event.OldDataRecord.SetDataField(kName, "x"), YcReadOnlyException);
    event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  // Records are written in two modes, and a refusal has to put "Survey" back in both of them.
  for (const bool directly : {false, true}) {
    seen.clear();
    chart.SetDirectDataWritingModeEnabled(directly);
    const YcNode node = chart.NodeByID("1");
    node.SetDataField(kName, "Other");
    EXPECT_FALSE(node.Update());
    EXPECT_EQ(seen, "Survey>Other");
    EXPECT_EQ(node.DataField(kName), FieldValue("Survey"));
  }
}

TEST(Events, AHandlerThatWritesAFixedValueComesToAnEnd) {
  for (const bool directly : {false, true}) {
    YcGantt chart = smallPlan();
    chart.SetDirectDataWritingModeEnabled(directly);
    int told = 0;
    chart.YcNodeModified([&](YcNodeModifiedEventArgs& event) {
      // The first call writes "Checked" and so causes the second, which writes the same value
      // again. An unchanged value is not told, so the count ends at 2. The limit of 9 only keeps a
      // failure from recursing without end.
      if (++told < 9) rename(event.Node, "Checked");
    });
    rename(chart.NodeByID("1"), "Soil survey");
    EXPECT_EQ(told, 2);
  }
}

TEST(Events, ThoseThatTellWaitForTheEndOfASuspension) {
  YcGantt chart = smallPlan();
  std::string told;
  chart.YcNodeModified([&](YcNodeModifiedEventArgs& event) {
    told += event.Node.ID() + (event.IsLast ? "." : ",");
  });
  chart.SuspendUpdate(true);
  // While nothing is told, the names are "1x", "2x" and "1x" again. Node 1 is updated twice but
  // told once, and the full stop marks the last event.
  for (const char* id : {"1", "2", "1"}) rename(chart.NodeByID(id), told + id + "x");
  EXPECT_EQ(told, "");
  chart.SuspendUpdate(false);
  EXPECT_EQ(told, "1,2.");
}

TEST(Events, WhatAHandlerOfErrorsChangesIsToldBeforeTheCallEnds) {
  YcGantt chart = smallPlan();
  int told = 0;
  chart.YcNodeModified([&](auto&) { ++told; });
  // Printing fails because the folder doesn't exist. The renaming happens within that call, and
  // its own event has to arrive before the call returns.
  chart.YcErrorOccurred([&](auto&) { rename(chart.NodeByID("1"), "Not printed"); });
  EXPECT_NE(chart.PrintToPdf("/nowhere/plan.pdf"), YcPrintResultState::ycPrintingSucceeded);
  EXPECT_EQ(told, 1);
}

TEST(Events, WhatAHandlerThrowsReachesTheCaller) {
  YcGantt chart = smallPlan();
  const std::string picture = chart.RenderPng();
  chart.YcDataRecordModifying([](auto&) { throw std::logic_error("no"); });
  EXPECT_THROW(rename(chart.NodeByID("1"), "Other"), std::logic_error);
  // The exception leaves the rename halfway, yet the old name must still be drawn. The same rename
  // works once the handler is gone.
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
  chart.YcDataRecordModifying({});
  rename(chart.NodeByID("1"), "Other");
  EXPECT_FALSE(chart.RenderPng() == picture);
}

TEST(Events, AHandlerMayReplaceItselfOrDestroyTheControl) {
  auto chart = std::make_unique<YcGantt>(smallPlan());
  const YcNode node = chart->NodeByID("1");
  const auto text = std::make_shared<std::string>();
  // This handler replaces itself while it runs and then uses its captured text, so the control
  // must keep the running function alive until it returns. The next one destroys the control in
  // the midst of an update, after which the node's handle is empty.
  chart->YcDataRecordModifying([&, text](auto&) {
    chart->YcDataRecordModifying([&](auto&) { chart = nullptr; });
    *text = "still here";
  });
  rename(node, "Once");
  EXPECT_EQ(*text, "still here");
  rename(node, "Twice");
  EXPECT_FALSE(chart);
  EXPECT_FALSE(node);
}

TEST(Events, TheApplicationSuppliesTheNamesOfMonths) {
  YcGantt chart = smallPlan();
  const std::string english = chart.RenderPng();
  chart.YcTextEntrySupplying([](YcTextEntrySupplyingEventArgs& event) {
    if (event.ControlIndex == YcTextEntryIndex::ycTXERibMon2) event.Text = "Lenz";
  });
  EXPECT_FALSE(chart.RenderPng() == english);
  chart.SetTextEntrySupplyingEventEnabled(false);
  EXPECT_TRUE(areSame(chart.RenderPng(), english));
  // The reset turns the event on again, which had been switched off above, but keeps the handler.
  // The plan is loaded anew before the comparison.
  chart.Reset(YcResetAction::ycReloadConfiguration);
  loadSmallPlan(chart);
  EXPECT_FALSE(chart.RenderPng() == english) << "the handler stays";
  chart.YcTextEntrySupplying({});
  EXPECT_TRUE(areSame(chart.RenderPng(), english));
}

}  // namespace
}  // namespace support

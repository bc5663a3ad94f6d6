#include "app/model/chart/update_suspension.h"

#include <gtest/gtest.h>

#include <array>
#include <stdexcept>

#include "app/model/chart/raster/diagram_rows.h"
#include "support/app/chart_fixture.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using support::ChartFixture;
using Kinds = std::vector<Update>;

// The real order, with actions that only write down that they have run. Scheduling knows itself
// whether anything is due, and gets its turn each time.
class RecordedUpdates : public testing::Test {
 protected:
  RecordedUpdates() : table_(makeTable(std::make_index_sequence<kUpdateCount>())) {
    performed.clear();
    failing.reset();
  }

  inline static Kinds performed;
  inline static std::optional<Update> failing;
  ChartFixture plan;

 private:
  template <std::size_t place>
  static void record(RyBarChart&) {
    if (failing == owedUpdates()[place].kind) throw std::runtime_error("refused");
    performed.push_back(owedUpdates()[place].kind);
  }
  template <std::size_t... place>
  static std::array<OwedUpdate, kUpdateCount> makeTable(std::index_sequence<place...>) {
    return {OwedUpdate{owedUpdates()[place].kind, record<place>}...};
  }
  std::array<OwedUpdate, kUpdateCount> table_;

 protected:
  UpdateSuspension updates{plan.chart(), table_};
};

TEST_F(RecordedUpdates, RunOnceEachInTheirOrderWhenTheOutermostSuspensionEnds) {
  using enum Update;
  EXPECT_FALSE(updates.defer(chart));
  for (int level = 0; level < 3; ++level) updates.suspend();
  for (const Update kind :
       {groupGraphics, groupSorting, diagramRows, chart, structureCodes, dataFilter, chart}) {
    EXPECT_TRUE(updates.defer(kind));
  }
  updates.resume();
  updates.resume();
  EXPECT_EQ(performed, Kinds{});
  updates.resume();
  updates.resume();
  EXPECT_EQ(performed, (Kinds{dataFilter, scheduling, chart, structureCodes, diagramRows,
                              filteredNodes, groupSorting, groupGraphics}));
  EXPECT_EQ(updates.getPerfImproverActivationCount(), 0);
}

TEST_F(RecordedUpdates, StayOwedWhenTheWorkOrAnUpdateThrows) {
  const auto work = [&] {
    updates.defer(Update::layers);
    updates.defer(Update::groupSorting);
    throw std::runtime_error("stopped");
  };
  EXPECT_THROW(updates.whileSuspended(work), std::runtime_error);
  failing = Update::layers;
  EXPECT_THROW(updates.whileSuspended([] {}), std::runtime_error);
  EXPECT_FALSE(updates.isSuspended());
  EXPECT_EQ(plan.chart().getGfChart().get(ChartAttr::suspendedUpdates), Updates::none);

  failing.reset();
  performed.clear();
  updates.whileSuspended([] {});
  EXPECT_EQ(performed, (Kinds{Update::scheduling, Update::layers, Update::filteredNodes,
                              Update::groupSorting}));
}

TEST(UpdateSuspension, TellsWhichWayTheChartHasChanged) {
  const ChartSizes before;
  EXPECT_EQ(paneUpdateBetween(before, before), PaneUpdate::none);
  EXPECT_EQ(paneUpdateBetween(before, {.leftTableWidth = 5}), PaneUpdate::tables);
  EXPECT_EQ(paneUpdateBetween(before, {.legendHeight = 5}), PaneUpdate::rows);
  EXPECT_EQ(paneUpdateBetween(before, {.leftTableWidth = 5, .legendHeight = 5}),
            PaneUpdate::tables | PaneUpdate::rows);
}

TEST(UpdateSuspension, TellsTheViewOnceWhatHasChangedAndOnPaperWhatMayHave) {
  ChartFixture plan;
  plan.load({{u"A"}});
  RyBarChart& chart = plan.chart();
  const auto toldAfter = [&](auto work) {
    plan.view.paneUpdates.clear();
    chart.updates().whileSuspended(work);
    return plan.view.paneUpdates;
  };
  const auto addTwoRows = [&] {
    chart.rows().appendDiagramRows(1);
    chart.rows().appendDiagramRows(1);
  };
  EXPECT_EQ(toldAfter([] {}), std::vector<PaneUpdate>{});
  EXPECT_EQ(toldAfter(addTwoRows), std::vector{PaneUpdate::rows});
  EXPECT_EQ(
      toldAfter([&] {
        chart.getGfChart().band(Cell(chart.getGfChart(), 1, 1)).set(BandAttr::columnWidth, 9000);
      }),
      std::vector{PaneUpdate::tables});
  chart.state().outputMode = OutputMode::printing;
  EXPECT_EQ(toldAfter([] {}), std::vector{PaneUpdate::tables | PaneUpdate::rows});
}

TEST(UpdateSuspension, HoldsTheEnginesLayoutOnlyForManyChanges) {
  ChartFixture plan;
  UpdateSuspension& updates = plan.chart().updates();
  const auto isLayoutHeld = [&] {
    return has(plan.chart().getGfChart().get(ChartAttr::suspendedUpdates), Updates::layout);
  };
  EXPECT_FALSE(updates.whileChanging(2, isLayoutHeld));
  EXPECT_TRUE(updates.whileChanging(1000, isLayoutHeld));

  updates.suspend(Hold::layoutIfMany);
  updates.whileChanging(2, [] {});
  EXPECT_FALSE(isLayoutHeld());
  for (int change = 0; change < 1000; ++change) updates.whileChanging(1, [] {});
  EXPECT_TRUE(isLayoutHeld());
  updates.resume();
  EXPECT_FALSE(isLayoutHeld());
}

}  // namespace
}  // namespace app

// Servers call a chart from whichever thread is free, or from a new one each time. It does not
// show.

#include <gtest/gtest.h>

#include <iterator>
#include <thread>

#include "support/control/random_changes.h"

namespace support::changing_threads {
namespace {

using namespace gantt;

// Its teams put tasks of equal dates into shared rows, where the older one comes first.
struct Plan : RandomPlan {
  // Groups by team into shared rows unless the variant brings its own grouping, so both
  // arrangements meet the same random calls. Twelve tasks are loaded before the first call.
  explicit Plan(const Variant& variant) : RandomPlan(variant) {
    chart.SetSize(900, 640);
    if (!variant.has("GroupingOn")) {
      chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
      chart.SetGroupingField(0, kTeam);
      chart.GroupNodes(true);
      const YcGroupLevelLayout level = *chart.GroupLevelLayoutCollection().begin();
      level.SetAllNodesInOneRow(true);
      level.SetNodesArrangedOptimized(true);
    }
    for (int i = 0; i < 12; ++i) insert();
    chart.EndLoading();
  }

  // The code numbers the tasks in threes: the first gets 1.1, the fifth 2.2. count_ only grows, so
  // no code comes back after a deletion. EndLoading() is left to the caller.
  void insert() {
    const std::string code = std::to_string(count_ / 3 + 1) + '.' + std::to_string(count_ % 3 + 1);
    chart.InsertNodeRecord(task(count_++, code, {'T', char('a' + upTo(2))}));
  }
  YcNode any() {
    // The collection is taken before a missing task is inserted and counted again afterwards, so
    // it has to see the new record. Otherwise the bound for upTo() would be -1.
    const YcNodeCollection nodes = chart.NodeCollection();
    if (nodes.Count() == 0) insert();
    return *std::next(nodes.begin(), upTo(nodes.Count() - 1));
  }
  void link() {
    const std::string from = any().ID(), to = any().ID();
    // The IDs are compared as texts and the link runs from the smaller to the larger, so these
    // links can't form a cycle or join a task to itself.
    if (from < to) chart.UpdateLinkRecord({from, to, "FS", upTo(2)});
  }

 private:
  int count_ = 0;
};

// clang-format off
constexpr RandomChange<Plan> kCalls[] = {
    CHANGE("insert", plan.insert()),
    CHANGE("insert", plan.insert(); plan.chart.EndLoading()),
    CHANGE("insert one of equal dates",
           FieldValues values = plan.any().AllData();
           values[kId] = std::to_string(500 + plan.upTo(99));
           values[kDone] = plan.upTo(100);
           plan.chart.UpdateNodeRecord(values); plan.chart.EndLoading()),
    CHANGE("dates", plan.changeDates(plan.any())),
    CHANGE("team", plan.write(plan.any(), kTeam, plan.oneOf({"Ta", "Tb", "Td"}))),
    CHANGE("name", plan.write(plan.any(), kName, std::string(plan.upTo(30), 'n'))),
    CHANGE("delete", plan.any().Delete()),
    CHANGE("link", plan.link()),
    CHANGE("drag", plan.drag(plan.upTo(900), 48 + plan.upTo(400), plan.upTo(300) - 150)),
    CHANGE("group", plan.chart.GroupNodes(plan.heads())),
    CHANGE("sort", plan.chart.SortNodes()),
    CHANGE("filter", plan.chart.SetDataFilter(
                         plan.chart.FilterCollection().FilterByName("Milestones"))),
    CHANGE("no filter", plan.chart.SetDataFilter({})),
    CHANGE("layer", plan.chart.LayerCollection().LayerByName("Task").SetVisible(plan.heads())),
    CHANGE("histogram",
           plan.chart.HistogramCollection().HistogramByIndex(0).SetVisible(plan.heads())),
    CHANGE("draw", plan.chart.RenderPng()),
};
// clang-format on

std::string pictureOf(YcGantt& chart) {
  // Takes the filter off and groups first, so that no task is missing because of the last random
  // call. Both settings stay, and the next seed goes on from there.
  chart.SetDataFilter({});
  chart.GroupNodes(true);
  return chart.RenderPng();
}

// Joins the saved plan and the configuration, to find differences that no picture shows.
std::string filesOf(YcGantt& chart) {
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  const YcConfigurationStorage look = chart.ConfigurationStorage();
  return readBytes(folder / "plan.csv") + look.Configuration + look.InterfaceDefinition;
}

TEST(ChangingThreads, MakeNoOtherChart) {
  const Variant variants[] = {
      {"teams", ""},
      {"outline", "[Grouping]\nGroupingOn=YES\n"},
  };
  for (const Variant& variant : variants) {
    // The plans are made once per variant, so the seeds build on one another.
    Plan staying(variant), moving(variant);
    for (int seed = 0; seed < 5; ++seed) {
      for (const RandomStep<Plan>& step : randomSteps(kCalls, seed, {})) {
        step.take(staying);
        // join() comes before the next step, so the chart changes threads but is never used by two
        // at once. State kept per thread would be lost between the steps.
        std::thread([&] { step.take(moving); }).join();
      }
      ASSERT_EQ(pictureOf(staying.chart), pictureOf(moving.chart)) << variant.name << seed;
      ASSERT_EQ(filesOf(staying.chart), filesOf(moving.chart)) << variant.name << seed;
    }
  }
}

}  // namespace
}  // namespace support::changing_threads

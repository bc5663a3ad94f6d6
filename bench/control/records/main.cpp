// How the work with single records grows with the chart.
//
// bench_control_records [COUNT] runs each case at that count and at twice as many.

#include <cstdlib>
#include <deque>
#include <memory>
#include <stdexcept>

#include "bench/control/plans.h"
#include "bench/growth.h"
#include "support/control/plans.h"

namespace {

using namespace bench;
using namespace gantt;

constexpr int kChanges = 1'000;
constexpr int kEdits = 100;

YcDataRecordCollection tasksOf(const YcGantt& chart) {
  return chart.DataTableCollection().DataTableByName("Maindata").DataRecordCollection();
}

// The control ends after the time has been taken.
auto onLoadedChart(void (*work)(YcGantt&, int count)) {
  // Loading and the first picture come before the returned function, so it holds only the work on
  // a chart that has already been drawn.
  return [work](int count) {
    const auto chart = std::make_shared<YcGantt>(screenOf());
    load(*chart, count);
    chart->RenderPng();
    return [=] { work(*chart, count); };
  };
}

// Here the loading itself is the work. The preparation leaves an empty chart, and the records come
// in through the data table instead of InsertNodeRecord.
auto addAll(bool extendedTables) {
  return [=](int count) {
    const auto chart = std::make_shared<YcGantt>(screenOf());
    chart->SetExtendedDataTablesEnabled(extendedTables);
    return [=] {
      const YcDataRecordCollection tasks = tasksOf(*chart);
      for (int i = 0; i < count; ++i) tasks.Add(activity(i, count));
      chart->EndLoading();
    };
  };
}

// The answers are thrown away, since reading them is the work.
void walkAll(YcGantt& chart, int) {
  for (const YcNode& node : chart.NodeCollection()) {
    node.DataField(support::kName);
    node.OutgoingLinks().Count();
  }
}

void changeSome(YcGantt& chart, int count) {
  const YcDataRecordCollection tasks = tasksOf(chart);
  for (int i = 0; i < kChanges; ++i) {
    // Spreads the changes over the whole chart: among 30,000 records the step is 30, so records 0,
    // 30 and so on to 29970 are changed. The number of changes stays the same when the chart
    // grows.
    const YcDataRecord task = tasks.DataRecordByID(i * (count / kChanges));
    // Activities start by day 699 and last 25 days at most, so none ends after day 724. Day 730 is
    // therefore a new value for every record it is written to.
    task.SetDataField(support::kEnd, day(730));
    task.Update();
  }
}

// In the record editor: types a value into the first field, and confirms it with Enter.
void editSome(YcGantt& chart, int count) {
  constexpr int kEnter = 13;
  for (int i = 0; i < kEdits; ++i) {
    // The typed number is count or more, while the loaded IDs end at count - 1, so it can't repeat
    // one of those. The queue is filled anew for each dialog.
    std::deque<YcInput> inputs{{.Kind = YcInputKind::ycText, .Text = std::to_string(i + count)},
                               {.Kind = YcInputKind::ycKeyDown, .Key = kEnter},
                               {.Kind = YcInputKind::ycKeyDown, .Key = kEnter}};
    // Hands out the three inputs in order, one per call, and then an empty answer.
    chart.SetInputSource([&](auto) -> std::optional<YcInput> {
      if (inputs.empty()) return {};
      const YcInput next = inputs.front();
      inputs.pop_front();
      return next;
    });
    const YcNode node = chart.NodeByID(std::to_string(i * (count / kEdits)));
    // Without this, dialogs that close unconfirmed would be timed as if they had edited something.
    if (!chart.EditNode(node)) throw std::runtime_error("the dialog was not confirmed");
  }
}

// A leaf of the outline from the middle of the chart, for the first time after loading.
void deleteOne(YcGantt& chart, int count) {
  // The division comes first, so the result is a multiple of 20 plus 1. For 30,000 that is 750 *
  // 20 + 1 = 15001, with the outline code 751.1; the multiples of 20 themselves are the chapters.
  chart.NodeByID(std::to_string(count / 40 * 20 + 1)).Delete();
}

void insertOne(YcGantt& chart, int count) {
  // For 30,000 this copies activity 15019, the last leaf of chapter 751. The new record thus has
  // the outline code 751.19 as well, and needs an ID of its own.
  FieldValues values = activity(count / 40 * 20 + 19, count);
  values[support::kId] = "new";
  chart.InsertNodeRecord(values);
  chart.EndLoading();
}

// Like onLoadedChart, but grouping is switched on before loading, and the filter is set before the
// first picture, so neither belongs to the timed work.
auto onFilteredOutline(void (*work)(YcGantt&, int count)) {
  return [work](int count) {
    const auto chart = std::make_shared<YcGantt>(screenOf());
    chart->GroupNodes(true);
    load(*chart, count);
    chart->SetDataFilter(chart->FilterCollection().FilterByName("Tasks"));
    chart->RenderPng();
    return [=] { work(*chart, count); };
  };
}

void deleteAll(YcGantt& chart, int) {
  // Holds updates back until the last node is gone, so that the deletions aren't each followed by
  // one.
  chart.SuspendUpdate(true);
  for (const YcNode& node : chart.NodeCollection()) node.Delete();
  chart.SuspendUpdate(false);
}

void evaluateAll(YcGantt& chart, int) {
  const YcFilter filter = chart.FilterCollection().FirstFilter();
  for (const YcNode& node : chart.NodeCollection()) filter.Evaluate(node);
}

// Makes a group of every ten activities: the team is replaced by i / 10, so 30,000 records give
// the groups 0 to 2999. The timed part looks up each of these names once.
auto findEachGroup(int count) {
  const auto chart = std::make_shared<YcGantt>(screenOf());
  chart->SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart->GroupNodes(true);
  for (int i = 0; i < count; ++i) {
    FieldValues values = activity(i, count);
    values[support::kTeam] = i / 10;
    chart->InsertNodeRecord(values);
  }
  chart->EndLoading();
  return [=] {
    for (int i = 0; i < count / 10; ++i)
      chart->GroupCollection().GroupByName(std::to_string(i)).Name();
  };
}

}  // namespace

int main(int argc, char** argv) {
  const int count = argc > 1 ? std::atoi(argv[1]) : 30'000;
  growth("Add all, then EndLoading", count, addAll(false), 1);
  growth("  with extended data tables", count, addAll(true), 1);
  growth("walk all nodes and their links", count, onLoadedChart(walkAll), 1);
  // The cases that must not grow pass one more number at the end, which is how many changes,
  // edits, deletions or insertions their work does.
  growth("change 1,000 records (must not grow)", count, onLoadedChart(changeSome), 1, kChanges);
  growth("edit 100 nodes in the dialog (must not grow)", count, onLoadedChart(editSome), 1, kEdits);
  growth("delete one after loading (must not grow)", count, onLoadedChart(deleteOne), 3, 1);
  growth("  in a filtered outline", count, onFilteredOutline(deleteOne), 3, 1);
  growth("insert one there (must not grow)", count, onFilteredOutline(insertOne), 3, 1);
  growth("delete all nodes, suspended", count, onLoadedChart(deleteAll), 1);
  growth("evaluate a filter on every node", count, onLoadedChart(evaluateAll), 1);
  growth("find each group of ten by its name", count, findEachGroup, 1);
}

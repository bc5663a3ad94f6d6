// How tables, filters and anchored boxes grow with the records.

#include <memory>

#include "app/appearance/tables/table_handler.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/node_collections.h"
#include "bench/growth.h"
#include "support/app/chart_fixture.h"

namespace {

using namespace app;
using support::ChartFixture;

// The first column takes its colour from the team, and a box is anchored to the first node.
constexpr TextView kTenColumns =
    uR"(
[Table_1_Format_1]
LayoutString=[[$00//$01//$02//$03//$04//$05//$06//$07//$08//$09]]
NoOfTableColumns=10
[Table_1_Format_2]
LayoutString=[[$00//$01//$02//$03//$04//$05//$06//$07//$08//$09]]
Fields=0,1,2,3,4,5,6,7,8,YC_USE_ROW_NUMBER
ForegroundColorFields=7
ForegroundColorFieldMaps=Teams
[Map_1]
Name=Teams
1=T0,RGB(200,0,0)
2=T1,RGB(0,0,200)
[BAR_OC_1]
Name=Note
Visible=YES
NodeID=N0
)";

// The round changes the team and nothing else: node 4 is in T1 in round 0 and in T2 in round 1.
// The map colours T0 and T1 but has no entry for T2.
support::Task taskNumber(int i, int round = 0) {
  return {.id = u"N" + toText(i),
          .start = 1 + i % 50,
          .end = 6 + i % 50,
          .name = u"Activity number " + toText(i),
          .team = u"T" + toText((i + round) % 3)};
}

std::shared_ptr<ChartFixture> planOf(int nodes) {
  auto plan = std::make_shared<ChartFixture>(kTenColumns);
  for (int i = 0; i < nodes; ++i) plan->addNode(taskNumber(i));
  plan->endLoading();
  return plan;
}

// The growth measured here is over the number of changes. How the size of the plan matters shows
// when the results of two calls are compared.
void changeRowsAmong(int nodes) {
  const auto plan = planOf(nodes);
  int round = 0;
  const std::string name = "change a row among " + std::to_string(nodes);
  bench::growth(name.c_str(), 200, [&](int changes) {
    return [&, changes] {
      // A new round for each run gives every record a team that differs from its current one, so
      // no update is without effect.
      ++round;
      for (int i = 0; i < changes; ++i) plan->updateNode(taskNumber(i, round));
    };
  });
}

}  // namespace

int main() {
  constexpr int kRows = 15'000;
  // Built once and shared by all cases below, since loading takes long. The index n / kRows - 1
  // turns 15,000 into 0 and 30,000 into 1, so only these two sizes may be asked for.
  const std::shared_ptr<ChartFixture> plans[] = {planOf(kRows), planOf(2 * kRows)};
  const auto onPlan = [&](const char* name, const auto& work) {
    bench::growth(
        name, kRows, [&](int n) { return [&, n] { work(*plans[n / kRows - 1]); }; }, 3);
  };

  onPlan("renew all rows of ten columns",
         [](ChartFixture& plan) { plan.chart().getTableHandler().update(); });
  onPlan("remove the table and fill it again", [](ChartFixture& plan) {
    plan.chart().getTableHandler().removeTableFromChart(RyTablePosition::left);
    // Filling the table again leaves the plan as the next run and the next case need it.
    plan.chart().getTableHandler().updateTable(RyTablePosition::left);
  });
  onPlan("filter by a number, a pattern and a date", [](ChartFixture& plan) {
    // Works on a copy, so the plan's own filter keeps its condition. The condition is compiled
    // once and then evaluated for each node.
    RyFilter filter(*plan.project().getFilterHandler().at(0));
    filter.setCondition(u"[4]in{3,5}&[1]=\"*number*\"&[2]+01.04.2027");
    filter.compileCondition();
    for (const RyLogicNode* node : plan.chart().nodes().getAllNodes())
      filter.evaluateFilterForDCUser(node);
  });
  changeRowsAmong(1'000);
  changeRowsAmong(70'000);
}

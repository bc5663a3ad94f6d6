// How layers grow with the nodes that show them, and with their own number.

#include <memory>

#include "app/appearance/layers/layer_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/decoration.h"
#include "bench/growth.h"
#include "support/app/chart_fixture.h"

namespace {

using namespace app;
using support::ChartFixture;

// Also the number of teams that taskNumber deals out, so every team has an entry in the map.
constexpr int kColors = 10;

// All three layers apply to every node, and the first takes its colour from the team.
Text tenColors() {
  Text text =
      u"[Layer_3]\nFilterName=\n[Layer_Highlight_1]\nPatternBackgroundField=7\n"
      u"PatternBackgroundFieldMap=Teams\n[Map_1]\nName=Teams\n";
  // For i = 2 this adds "3=T2,RGB(40,100,200)". The red part, 20 * i, stays within 255 up to i =
  // 12, so kColors can be 13 at most.
  for (int i = 0; i < kColors; ++i) {
    text += toText(i + 1) + u"=T" + toText(i) + u",RGB(" + toText(20 * i) + u",100,200)\n";
  }
  return text;
}

// The code is the height.
constexpr TextView kOwnHeights = u"[Layer_1]\nHeightField=6\n[TextPlotBox4]\nContents=LEGEND\n";

// Starts repeat after 50 tasks and each task ends 5 after its start. The code differs for every i,
// which gives each node a height of its own under kOwnHeights.
support::Task taskNumber(int i, int team) {
  return {.id = u"N" + toText(i),
          .start = 1 + i % 50,
          .end = 6 + i % 50,
          .code = toText(100 + i),
          .team = u"T" + toText(team % kColors)};
}

std::shared_ptr<ChartFixture> planOf(int nodes, TextView configuration) {
  auto plan = std::make_shared<ChartFixture>(configuration);
  for (int i = 0; i < nodes; ++i) plan->addNode(taskNumber(i, i));
  plan->endLoading();
  return plan;
}

void changeRecordsAmong(int nodes) {
  constexpr int kChanges = 200;
  const auto plan = planOf(nodes, tenColors());
  // Shifts the teams by one more in each run: task 3 is loaded with T3, then gets T4, then T5.
  // Without it a second run would write what is already there.
  int round = 0;
  const std::string name = "change a record's colour among " + std::to_string(nodes);
  // All runs share one plan, so only the number of changes varies. The inner closure copies
  // changes, which ends with this lambda, and refers to plan and round, which live on in the
  // function.
  bench::growth(name.c_str(), kChanges, [&](int changes) {
    return [&, changes] {
      ++round;
      for (int i = 0; i < changes; ++i) plan->updateNode(taskNumber(i, i + round));
    };
  });
  std::printf("  copies of the layer: %zu\n",
              plan->chart().getLayerHandler().at(0)->engine().countCopies());
}

}  // namespace

int main() {
  bench::growth(
      "three layers in ten colours, built anew", 15'000,
      [](int n) {
        return [plan = planOf(n, tenColors())] { plan->chart().layers().updateLayers(); };
      },
      3);
  bench::growth(
      "a height for each node, with the legend", 2'500,
      [](int n) {
        return [plan = planOf(n, kOwnHeights)] {
          plan->chart().layers().updateLayers();
          plan->chart().decoration().updateTextPlotLegend();
        };
      },
      3);
  changeRecordsAmong(1'000);
  changeRecordsAmong(70'000);

  const ChartFixture plan;
  bench::growth("save and read layers", 250, [&plan](int n) {
    auto layers = std::make_shared<RyLayerHandler>(plan.project());
    for (int i = 0; i < n; ++i) layers->addWithDefaults(u"L" + toText(i));
    return [layers] {
      // A new scratch file for each run; the layers must be written first, as the reading takes
      // back just these settings.
      KlBAIniFile ini = KlBAIniFile::scratch();
      layers->writeSettings(ini);
      layers->readSettings(ini);
    };
  });
}

#include <memory>

#include "app/appearance/layers/layer_handler.h"
#include "bench/growth.h"
#include "platform/graphics/device_context.h"
#include "support/app/chart_fixture.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/layers/layers.h"

namespace {

using namespace ui;

// The layers of a chart with so many nodes, in their dialog.
struct Scene {
  explicit Scene(int nodes) {
    std::vector<support::Task> tasks;
    for (int node = 0; node < nodes; ++node) {
      const int day = node % 60;
      tasks.push_back({app::toText(node), day + 1, day + 9});
    }
    plan.load(tasks);
  }
  void open() {
    editing.emplace(context, plan.chart());
    dialog.emplace(*editing, layers());
    dialog->show();
    paint();
  }
  void paint() {
    const Size size = desktop.size;
    platform::Bitmap picture(size.width, size.height, platform::Bitmap::Format::rgb);
    platform::BitmapContext context(picture);
    desktop.paint(*context.graphics());
  }
  void press(TextView name) {
    for (Control* const control : dialog->descendants()) {
      if (control->toolTip == name || control->caption == name) return control->activate();
    }
    std::abort();
  }

  support::ChartFixture plan;
  Desktop desktop;
  DialogContext context{desktop, plan.holder};
  std::optional<EditContext> editing;
  std::optional<RyAssignmentDialog> dialog;
};

constexpr int kSteps = 100;

}  // namespace

int main() {
  bench::growth("opening the layers of so many nodes", 30'000, [](int nodes) {
    return [scene = std::make_shared<Scene>(nodes)] { scene->open(); };
  });
  const auto step = [](int nodes) {
    const auto scene = std::make_shared<Scene>(nodes);
    scene->open();
    return [scene] {
      for (int step = 0; step < kSteps; ++step) {
        scene->press(u"Next node");
        scene->desktop.update();
        scene->paint();
      }
    };
  };
  bench::growth("100 steps to the next node", 30'000, step, 5, kSteps);
  bench::growth("OK after a change", 30'000, [](int nodes) {
    const auto scene = std::make_shared<Scene>(nodes);
    scene->open();
    scene->press(u"Add layer");
    return [scene] { scene->press(u"OK"); };
  });
}

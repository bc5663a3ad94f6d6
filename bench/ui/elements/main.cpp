/*
 * Measures how dialogs above a chart slow down as the chart or a calendar grows: opening them,
 * stepping through nodes, confirming a change and editing cells. The derived scenes supply the
 * data, and work the dialog by pressing its controls or putting values into its grid. Opening,
 * each step and each changed cell end with a painted picture, so their times include drawing.
 * Where opening isn't the question, it happens before the clock starts.
 */
#include <memory>

#include "app/appearance/layers/layer_handler.h"
#include "app/calendars/calendar.h"
#include "app/histograms/overload_calendar.h"
#include "bench/growth.h"
#include "platform/graphics/device_context.h"
#include "support/app/chart_fixture.h"
#include "support/ui/grids.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/base/element_grid.h"
#include "ui/elements/calendars/interval_dialog.h"
#include "ui/elements/layers/layers.h"

namespace {

using namespace ui;

// A chart, and a dialog above it.
struct Scene {
  void open(std::unique_ptr<KlBADialog> opened) {
    dialog = std::move(opened);
    dialog->show();
    paint();
  }
  void paint() {
    const Size size = desktop.size;
    platform::Bitmap picture(size.width, size.height, platform::Bitmap::Format::rgb);
    platform::BitmapContext context(picture);
    desktop.paint(*context.graphics());
  }

  support::ChartFixture plan;
  Desktop desktop;
  DialogContext context{desktop, plan.holder};
  // Empty until a derived scene fills it. Declared before `dialog`, which is built on it and so
  // must be destroyed first.
  std::optional<EditContext> editing;
  std::unique_ptr<KlBADialog> dialog;
};

// The layers of a chart with so many nodes.
struct LayerScene : Scene {
  explicit LayerScene(int nodes) {
    std::vector<support::Task> tasks;
    for (int node = 0; node < nodes; ++node) {
      // Starts repeat every 60 nodes, so a larger chart has more tasks on the same days, not a
      // longer time span.
      const int day = node % 60;
      tasks.push_back({app::toText(node), day + 1, day + 9});
    }
    plan.load(tasks);
  }
  void open() {
    editing.emplace(context, plan.chart());
    Scene::open(std::make_unique<RyAssignmentDialog>(*editing, layers()));
  }
  void press(TextView name) {
    for (Control* const control : dialog->descendants()) {
      if (control->toolTip == name || control->caption == name) return control->activate();
    }
    // A missing control ends the program, rather than let a step without effect be timed.
    std::abort();
  }
};

// The intervals of a calendar that holds so many times of overload.
struct CalendarScene : Scene {
  explicit CalendarScene(int intervals) {
    constexpr uint32_t kHour = 60 * 60;
    std::vector<app::DateSpan> overloads;
    // One hour of overload, then one without: 3 intervals give the hours 0, 2 and 4, which don't
    // touch.
    for (uint32_t hour = 0; hour < 2u * intervals; hour += 2) {
      overloads.push_back({hour * kHour, (hour + 1) * kHour});
    }
    app::setOverloads(calendar, overloads, plan.chart().getGfProject());
    editing.emplace(context, plan.chart());
  }
  void open() {
    Scene::open(std::make_unique<RyIntervalAssignmentDialog>(*editing, calendar, calendar));
  }
  void setWorkTime(int row, bool works) {
    auto& grid = static_cast<RyAssignmentDialogGridCtrl&>(support::findGrid(desktop));
    const Text profile(works ? app::RyInterval::kWork : app::RyInterval::kNonWork);
    if (grid.take({kProfileColumn, row}, profile) == Answer::refuse) std::abort();
    desktop.update();
    paint();
  }

  static constexpr int kProfileColumn = 1;
  app::RyCalendar calendar;
};

// Given to `growth` as the number of operations, so that the rate counts steps, not nodes or
// intervals. A ratio near 1 means that a step costs the same at twice the size.
constexpr int kSteps = 100;

}  // namespace

int main() {
  bench::growth("opening the layers of so many nodes", 30'000, [](int nodes) {
    return [scene = std::make_shared<LayerScene>(nodes)] { scene->open(); };
  });
  const auto step = [](int nodes) {
    const auto scene = std::make_shared<LayerScene>(nodes);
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
    const auto scene = std::make_shared<LayerScene>(nodes);
    scene->open();
    // The change that OK has to deal with, made before the clock starts.
    scene->press(u"Add layer");
    return [scene] { scene->press(u"OK"); };
  });
  bench::growth("opening a calendar of so many intervals", 10'000, [](int intervals) {
    return [scene = std::make_shared<CalendarScene>(intervals)] { scene->open(); };
  });
  const auto change = [](int intervals) {
    const auto scene = std::make_shared<CalendarScene>(intervals);
    scene->open();
    return [scene] {
      // Each step takes another row: even ones become free time, odd ones work time.
      for (int step = 0; step < kSteps; ++step) scene->setWorkTime(step, step % 2);
    };
  };
  bench::growth("100 of its cells changed", 10'000, change, 5, kSteps);
}

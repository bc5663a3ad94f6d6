#pragma once

namespace app {

enum class OutputMode { screen, printing, alternate };  // no view switches to the last one

// What a chart is in the middle of. Set a flag with a guard:
//
//   const Restore loading(chart.state().loading, true);
struct ChartState {
  bool loading = false;  // a whole set of nodes is built in: single ones get no rows and no curves
  bool arranging = false;  // all nodes are laid out anew
  bool resetting = false;
  bool destroying = false;
  OutputMode outputMode = OutputMode::screen;  // off the screen, the view hears of no new sizes
};

enum class ManualSelection { off, on };

}  // namespace app

#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "control/dialogs/dialog_host.h"
#include "support/control/plans.h"

// The gallery has every dialog. What is checked stands in gallery_test.cpp.
namespace gallery {

// A chart with a few records, and a folder with a few files for its dialogs.
struct Sample {
  explicit Sample(const std::string& configuration = {});

  support::ScratchFolder folder;
  gantt::YcGantt chart;

  controls::Desktop& desktop() const;
  // For a dialog that no member of the public classes opens directly.
  bool open(
      const std::function<bool(gantt::detail::ActXBaseControl&, const ui::DialogContext&)>& run) {
    return gantt::detail::callDialog(chart, run);
  }
};

struct Row {
  // What OK does when the user has changed nothing.
  enum class Ok { changesNothing, acts };

  std::string name;  // of its tests and pictures
  // Runs the dialog and, as its real callers do, takes over what was confirmed.
  std::function<bool(Sample&)> open;
  Ok ok = Ok::changesNothing;
  std::optional<ui::DialogId> id = {};  // filled in by `rows`
  bool commitsOnTheWay = false;         // what `open` does not tell
};

std::vector<Row> rows();

}  // namespace gallery

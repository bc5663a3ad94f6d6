#pragma once

#include "ui/elements/base/assignment_dialog.h"

namespace app {
class RySection;
}

namespace ui {

// The width of a stretch of the time scale, and its ribbons and grids.
class RyRibbonGridAssignmentDialog : public KlBADialog {
 public:
  // Edits the section itself, which is a copy of the one in the chart.
  RyRibbonGridAssignmentDialog(EditContext& context, app::RySection& section);

 private:
  Layout content() override;

  EditContext& editing_;
  app::RySection& section_;
  OwnedPane ribbons_;
  OwnedPane lineGrids_;
  OwnedPane calendarGrids_;
};

}  // namespace ui

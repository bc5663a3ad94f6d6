#pragma once

#include "ui/elements/base/assignment_dialog.h"

namespace app {
class RyHistogram;
}

namespace ui {

// The numeric scales of one histogram with their ribbons, and its curves.
class RyCurveNumericScaleAssignmentDialog : public KlBADialog {
 public:
  // Edits the histogram itself, which is a copy of the one in the chart.
  RyCurveNumericScaleAssignmentDialog(EditContext& context, app::RyHistogram& histogram);

 private:
  Layout content() override;
  bool commit() override;

  EditContext& editing_;
  app::RyHistogram& histogram_;
  OwnedPane scales_;
  OwnedPane ribbons_;  // of the current scale
  OwnedPane curves_;
};

}  // namespace ui

#pragma once

#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/grouping/edited_grouping.h"

namespace ui {

// The whole grouping of a chart: whether it is on and of which kind, the outline, the levels of
// groups, and the rows of nodes.
class RyBarGroupLevelInfoAssignmentDialog : public KlBADialog {
 public:
  RyBarGroupLevelInfoAssignmentDialog(EditContext& context, const Text& selectedLevel);

 private:
  Layout content() override;
  bool isModified() const override { return grouping_.isModified(); }
  bool commit() override { return grouping_.commit(); }
  void refresh() override;

  EditContext& editing_;
  EditedGrouping grouping_;
  RyAssignmentDialogGridCtrl outline_;
  ElementPane levels_;
  RyAssignmentDialogGridCtrl nodeRows_;
  Text selectedLevel_;
};

DialogOutcome editGrouping(EditContext& context, const DialogRequest& request);

}  // namespace ui

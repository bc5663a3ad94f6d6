#pragma once

#include "ui/elements/base/assignment_dialog.h"

namespace app {
class RyCalendar;
}

namespace ui {

// Those that every calendar may use.
ElementKind profiles();

// The profiles that only one calendar has. It is a working copy, which changes with OK.
class RyProfileAssignmentDialog : public KlBADialog {
 public:
  RyProfileAssignmentDialog(EditContext& context, app::RyCalendar& calendar, Text selected);
  ~RyProfileAssignmentDialog() override;

  // The one to which the user has moved before OK.
  std::optional<Text> choose();

 private:
  Layout content() override;
  bool commit() override;

  app::RyCalendar& calendar_;
  std::unique_ptr<app::RyCalendar> copy_;
  EditContext::EditedCopy editing_;
  OwnedPane profiles_;
  Text selected_;
};

}  // namespace ui

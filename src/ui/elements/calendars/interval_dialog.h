#pragma once

#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/base/usual_columns.h"

namespace app {
class RyCalendar;
class RyCalendarAndProfileBase;
}  // namespace app

namespace ui {

// A calendar or profile that gets another type starts anew with the defaults for it: the intervals
// that it had say nothing there.
TypeChange startAnew();

// The intervals of a calendar or of a profile. What they say depends on its type.
class RyIntervalAssignmentDialog : public KlBADialog {
 public:
  // Edits the owner itself, which is a copy of the one in the chart. The intervals can name the
  // profiles of that calendar, and the global ones.
  RyIntervalAssignmentDialog(EditContext& context, app::RyCalendar& calendar,
                             app::RyCalendarAndProfileBase& owner);

 private:
  Layout content() override { return intervals_.content(); }

  OwnedPane intervals_;
};

}  // namespace ui

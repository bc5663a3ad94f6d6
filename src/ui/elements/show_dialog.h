#pragma once

#include "app/elements/attribute.h"
#include "ui/controls/dialog/dialog.h"

namespace app {
class RyBarChart;
}

// The dialogs in which the elements of a configuration are administered: docs/elements.md shows how
// one is made.
namespace ui {

class EditContext;

struct DialogRequest {
  app::ElementType type;
  Text selected = {};             // the element that is the current one at first
  int subType = app::kNoSubType;  // of new elements, in the place of the usual one
};

struct DialogOutcome {
  bool changed = false;             // something has been written
  std::optional<Text> chosen = {};  // the element to which the user has moved before OK
};

// Whether there is a dialog for such elements of that chart.
bool canShowDialog(app::RyBarChart& chart, app::ElementType type);
// Without such a dialog nothing happens. `from` is that of the dialog that opens it.
DialogOutcome showDialog(const DialogContext& dialog, app::RyBarChart& chart,
                         const DialogRequest& request, EditContext* from = nullptr);

}  // namespace ui

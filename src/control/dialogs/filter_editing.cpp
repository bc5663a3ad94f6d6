/*
 * Opens the filter dialog in two roles, for editing a filter and for asking its missing input
 * values. The dialog holds its own values, and they reach the filter only after a confirmation.
 */
#include "control/dialogs/filter_editing.h"

#include <algorithm>

#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "control/dialogs/dialog_host.h"
#include "ui/dialogs/filters/filter_dialogs.h"

namespace gantt::detail {

using FilterRole = ui::RyFilterEditDlg::Role;

bool editInFilterDialog(const ElementBinding& filter) {
  filter.control().endLoading();
  return runDialog(filter.control(), [&](auto&, const ui::DialogContext& context) {
    ui::RyFilterEditDlg dialog(context, filterOf(filter), filter.project().getFilterHandler(),
                               FilterRole::editing);
    if (!dialog.doModalWithFont() || !dialog.isModified()) return false;

    RyFilter& edited = filterOf(filter);
    // Goes from the last condition down, so that the remaining indexes stay valid: from five to
    // three it reports 4, then 3. It has to run before the new values are set, while the filter
    // still has the old count.
    for (int index = edited.getEditedValues().getNoOfSubconditions();
         index > dialog.values().getNoOfSubconditions(); --index) {
      subConditionsOf(filter).removed(index - 1);
    }
    edited.setCaseSensitive(dialog.isCaseSensitive());
    edited.setEditedValues(dialog.values());
    return true;
  });
}

void askForFilterInput(const ElementBinding& filter) {
  if (!filterOf(filter).awaitsInput()) return;
  // A copy, to notice after the dialog whether the filter is still the one that was asked about.
  const RyFilterValueArr asked = filterOf(filter).getValueArr();
  runDialog(filter.control(), [&](auto&, const ui::DialogContext& context) {
    filterOf(filter).cancelInput();  // unless it is answered; nobody else is to ask meanwhile
    ui::RyFilterEditDlg dialog(context, filterOf(filter), filter.project().getFilterHandler(),
                               FilterRole::askingForInput);
    // The application may have changed the filter meanwhile.
    if (!dialog.doModalWithFont() || filterOf(filter).getValueArr() != asked) return false;

    RyFilterValueArr answered = dialog.values();
    for (int i = 0; i < asked.getNoOfSubconditions(); ++i) {
      // Only conditions that asked are marked as answered; the others keep their state.
      if (asked.subconditions[i].inputBox == InputBox::none) continue;
      answered.subconditions[i].inputBox = InputBox::answered;
    }
    filterOf(filter).answerInput(std::move(answered));
    // Comes after the answer, so that the nodes are tested with the new values.
    filter.chart().nodes().handleFilterChanged(filterOf(filter).getName());
    return true;
  });
}

}  // namespace gantt::detail

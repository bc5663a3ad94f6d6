/*
 * Shows a chart's grouping in one dialog: the switches, the outline, the list of levels and the
 * rows of nodes. The controls are bound to the working copies in EditedGrouping, which also
 * answers whether something is modified and does the commit. The outline and the node rows are
 * single elements, so they appear as grids of one row beside the real list of levels.
 */
#include "ui/elements/grouping/grouping_dialog.h"

#include "platform/ui/controls/buttons.h"
#include "ui/elements/grouping/levels.h"

namespace ui {
namespace {

using app::RyArrangementTypeEnum;
using Level = app::RyBarGroupLevelInfo;

int oneRow() { return 1; }

}  // namespace

// levels_ is bound to grouping_.levels, so grouping_ has to be declared before it.
RyBarGroupLevelInfoAssignmentDialog::RyBarGroupLevelInfoAssignmentDialog(EditContext& context,
                                                                         const Text& selectedLevel)
    : KlBADialog(context.dialog, u"Grouping", DialogId::grouping, {.help = true}),
      editing_(context),
      grouping_(context),
      outline_(context, oneRow),
      levels_(grouping_.levels),
      nodeRows_(context, oneRow),
      selectedLevel_(selectedLevel) {}

Layout RyBarGroupLevelInfoAssignmentDialog::content() {
  const auto show = [this](RyAssignmentDialogGridCtrl& grid, Level& level) {
    grid.look.rows = 1;
    // The row number is ignored, as the one row stands for this level. The reference makes edits
    // go straight into grouping_.
    grid.setColumns(bound<Level>(levelColumns(editing_, level.getElementType(), grouping_.grids),
                                 [&level](int) { return &level; }));
    return place(grid);
  };
  const Layout outline = show(outline_, grouping_.outline);
  const Layout levels = levels_.content().grow();
  const Layout nodeRows = show(nodeRows_, grouping_.nodeRows);
  // The selection follows levels_.content(), which sets up the pane that shows it.
  levels_.select(selectedLevel_);
  return column(
      row(check(u"On", value(grouping_.switches.isOn)),
          radios<RyArrangementTypeEnum>(value(grouping_.switches.arrangement),
                                        {{u"Hierarchy", RyArrangementTypeEnum::hierarchical},
                                         {u"Groupwise", RyArrangementTypeEnum::groupwise}})),
      group(u"Hierarchy", outline),
      group(u"Groupwise",
            check(u"Generate Table Formats", value(grouping_.switches.generatesTableFormats)),
            levels)
          .grow(),
      group(u"Node", nodeRows));
}

// What was committed from within can't be taken back.
void RyBarGroupLevelInfoAssignmentDialog::refresh() {
  if (editing_.hasCommitted() && !hasApplied()) noteApplied();
  KlBADialog::refresh();
}

DialogOutcome editGrouping(EditContext& context, const DialogRequest& request) {
  RyBarGroupLevelInfoAssignmentDialog(context, request.selected).doModalWithFont();
  // Asks the context, not how the dialog was closed, since changes may have been applied before a
  // cancel.
  return {.changed = context.hasCommitted()};
}

}  // namespace ui

#pragma once

#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/samples/table_previews.h"

namespace app {
class RyTable;
}

namespace ui {

// The columns of a table, and the looks of its kinds of rows.
class RyTableModify final : public KlBADialog {
 public:
  // Edits the table itself, which is a copy of the one in the chart.
  RyTableModify(EditContext& context, app::RyTable& table);

 private:
  struct TableColumn {
    app::RyTable& table;
    int number;
  };

  Layout content() override;
  bool commit() override;

  Layout columnPane();
  TableColumn* columnAt(int row);
  void moveColumn(int by);
  void goToCopyOf(int column);

  EditContext& editing_;
  app::RyTable& table_;
  std::vector<std::unique_ptr<TableColumn>> columns_;  // of as many as there have been
  RyAssignmentDialogGridCtrl columnGrid_;
  OwnedPane rows_;
  RyTablePreview preview_;
};

}  // namespace ui

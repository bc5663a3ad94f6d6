#pragma once

#include "ui/elements/base/editor_helper.h"
#include "ui/elements/base/element_grid.h"
#include "ui/elements/show_dialog.h"

namespace ui {

// One list of a dialog: its grid, with the buttons below it.
class ElementPane {
 public:
  explicit ElementPane(RyEditorHelper& list);

  Layout content();
  RyAssignmentDialogGridCtrl& grid() { return grid_; }
  RyEditorHelper& list() { return list_; }
  app::RyAttribute* getCurrent() const { return list_.getElement(grid_.getCurrentRow()); }
  void select(TextView name);

 private:
  Layout buttons();
  Layout rowButton(Icon icon, int toolTip, std::function<bool(int row)> applies,
                   std::function<void(int row)> act, TextView keys = {});
  void goTo(int row);
  void goToNew();
  void add();
  void copy(int row);
  void remove(int row);
  bool addElement();
  bool copyElement(int row);

  RyEditorHelper& list_;
  RyAssignmentDialogGridCtrl grid_;
  std::optional<int> names_;  // their column; some kinds have none, and Delete works in the first
};

// The same for a list of what an element owns; see RyEditorHelper.
struct OwnedPane {
  OwnedPane(EditContext& context, ElementKind kind, RyEditorHelper::Owner owner,
            std::function<app::RyHandler&(app::RyAttribute&)> listOf,
            RyEditorHelper* ownersList = nullptr)
      : list(context, std::move(kind), std::move(owner), std::move(listOf), ownersList),
        pane(list) {}

  Layout content() { return pane.content(); }

  RyEditorHelper list;
  ElementPane pane;
};

// Administers the elements of one kind, as that describes them, with the lists of what they own.
class RyAssignmentDialog : public KlBADialog {
 public:
  RyAssignmentDialog(EditContext& context, ElementKind kind, Text selected = {});

  DialogOutcome administer();

 protected:
  Layout content() override;
  bool isModified() const override { return list_.isModified(); }
  bool commit() override;
  void refresh() override;

 private:
  EditContext& editing_;
  RyEditorHelper list_;
  ElementPane pane_;
  std::vector<std::unique_ptr<OwnedPane>> details_;
  Text selected_;
  const app::RyAttribute* first_ = nullptr;  // the current element until the user goes to another
};

}  // namespace ui

#pragma once

#include "ui/elements/base/element_grid.h"
#include "ui/elements/formats/format_columns.h"
#include "ui/elements/samples/field_previews.h"

namespace ui {

// Edits the fields of a format: where they stand, what they show and how they look. It works on the
// format itself, which is its caller's copy.
class RyFormatModify final : public KlBADialog {
 public:
  RyFormatModify(EditContext& context, app::RyFormat& format, const FormatUse& use);
  ~RyFormatModify() override;

  // True when the user has confirmed a change.
  bool edit() { return doModalWithFont() && isChanged_; }

 private:
  Layout content() override;
  bool commit() override;

  FormatField* fieldAt(int row);
  int current() const { return grid_.getCurrentRow(); }
  void select(int field);
  EditedFormat::Insertion insertionAt(app::FieldPosition side) const;
  void insert(app::FieldPosition side);
  void remove();
  void askAndRemove();
  Layout fieldButtons();

  EditContext& editing_;
  EditedFormat format_;
  std::vector<std::unique_ptr<FormatField>> fields_;  // of as many rows as there have been
  RyAssignmentDialogGridCtrl grid_;
  RyFormatPreview preview_;
  bool isChanged_ = false;
};

}  // namespace ui

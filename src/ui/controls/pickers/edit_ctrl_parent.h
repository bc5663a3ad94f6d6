#pragma once

#include "ui/controls/pickers/date_time_ctrl.h"

namespace ui {

// The in-place editor, as the controls over its field see it.
class EditedField {
 public:
  virtual ~EditedField() = default;

  virtual Text getCurrentFieldText() const = 0;
  virtual bool setCurrentFieldText(TextView text) = 0;  // false when it is refused
  // Both write nothing, and may take the control away.
  virtual void changeEditField(bool backwards) = 0;
  virtual void close() = 0;
};

// The window over a field of the chart. It is filled by one control: an edit, a spin or a date.
class RyEditCtrlParent final : public TopWindow {
 public:
  // In the place of the one that it had. Over a low row it is as high as a line of text needs.
  void show(Desktop& desktop, const Rect& field, std::shared_ptr<Control> control);
  void hide();

 private:
  void arrange() override;
};

// Edits the date of a field. Tab writes it and goes on, Enter writes it and closes, and so does the
// calendar; a refused date stays to be corrected. Delete empties the field, and Escape leaves it.
class FieldDateCtrl final : public RyDateTimeCtrl {
 public:
  // `layout` is that of the field's text.
  FieldDateCtrl(app::RyGlobalDataHolder& holder, EditedField& field, TextView layout);

  bool keyDown(const Input& input) override;

 private:
  bool handOver();
  void commitToEditor();

  EditedField& field_;
  std::optional<DateTime> original_;
};

}  // namespace ui

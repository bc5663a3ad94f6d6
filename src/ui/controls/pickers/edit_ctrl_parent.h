#pragma once

#include "ui/controls/dialog/spin.h"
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

  // Tab, and Enter without Shift, leave the field once `write` has succeeded. False for other keys.
  bool leaveByKey(const Input& input, const std::function<bool()>& write);
};

// The window over a field of the chart. It is filled by one of the controls below.
class RyEditCtrlParent final : public TopWindow {
 public:
  // In the place of the one that it had. Over a low row it is as high as a line of text needs.
  void show(Desktop& desktop, const Rect& field, std::shared_ptr<Control> control);
  void hide();

 private:
  void arrange() override;
  bool pressedBeside(Point onDesktop) override;
};

// Edits the text of a field. Tab writes it and goes on, Enter writes it and closes, and so does a
// press beside it; a refused text stays to be corrected. With several lines, Shift and Enter begin
// a new one. Escape writes nothing.
class RyEditCtrl final : public Edit {
 public:
  explicit RyEditCtrl(EditedField& field, EditOptions options = {});

  bool keyDown(const Input& input) override;

 private:
  void focusChanged(bool has) override;

  EditedField& field_;
};

// The same for a number, which can also be changed in steps. Escape first brings back the one that
// was there.
class RySpinCtrl final : public KlBASpinControl {
 public:
  RySpinCtrl(EditedField& field, const KlBASpinControlInfo& info);

  bool keyDown(const Input& input) override;

 private:
  void focusChanged(bool has) override;
  bool handOver();

  EditedField& field_;
  int original_;
  int number_;
};

// Edits the date of a field. Tab writes it and goes on, Enter writes it and closes, and so does the
// calendar; a refused date stays to be corrected. Delete empties the field while all of it is
// marked, and Escape leaves it.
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

#pragma once

#include "ui/elements/base/element_grid.h"
#include "ui/elements/samples/field_previews.h"

namespace ui {

// The texts and pictures in the fields of a box.
class RyObjectContainerModify final : public KlBADialog {
 public:
  // Edits the box itself, which is a copy of the one in the chart.
  RyObjectContainerModify(EditContext& context, app::RyObjectContainer& box);

 private:
  struct Field {
    app::RyObjectContainer& box;
    int number;
    bool isPicture;
  };

  Layout content() override;
  static Value<Text> contentsOf(Field& field);

  EditContext& editing_;
  std::vector<Field> fields_;
  RyAssignmentDialogGridCtrl grid_;
  RyObjectContainerPreview preview_;
};

}  // namespace ui

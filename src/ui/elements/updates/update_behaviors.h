#pragma once

#include "app/settings/interaction/update_behaviors.h"
#include "ui/elements/base/element_grid.h"
#include "ui/elements/base/element_kind.h"

namespace ui {

ElementKind updateBehaviors();

// When the chart follows, for each kind of drag. The built-in behaviours are only shown.
class RyUpdateBehaviorModify final : public KlBADialog {
 public:
  RyUpdateBehaviorModify(EditContext& context, app::RyUpdateBehavior& behavior);

 private:
  // A context, or the heading of a group of them.
  struct Row {
    Text name;
    app::UpdateContext context;
    bool isHeading;
  };
  Columns<Row> columns() const;
  app::UpdateTiming timingOf(const Row& row) const;
  void setTiming(const Row& row, const app::UpdateTiming& timing) const;

  Layout content() override;

  app::RyUpdateBehavior& behavior_;
  std::vector<Row> rows_;
  RyAssignmentDialogGridCtrl grid_;
  Text applyToAllTip_;
};

}  // namespace ui

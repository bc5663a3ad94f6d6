#pragma once

#include "app/scales/ribbon.h"
#include "ui/elements/base/edit_context.h"

namespace ui {

// Whether a ribbon of values shows numbers, or five texts at fixed heights.
class RyRibbonTypeModify : public KlBADialog {
 public:
  RyRibbonTypeModify(EditContext& context, app::RyRibbon& ribbon);

 private:
  Layout content() override;
  bool commit() override;

  app::RyRibbon& ribbon_;
  app::RyRibbon copy_;
};

}  // namespace ui

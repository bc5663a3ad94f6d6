#pragma once

#include "ui/controls/samples/layer_painter.h"
#include "ui/elements/base/edit_context.h"
#include "ui/elements/samples/bar_previews.h"

namespace ui {

// A text needs a place, and without a text there is none.
Value<Text> labelOfDateLine(app::RyDateLine& line);

// The line and the label of one date line.
class RyDateLineModify : public KlBADialog {
 public:
  // Edits the line itself, which is a copy of the one in the chart.
  RyDateLineModify(EditContext& context, app::RyDateLine& line);

 private:
  Layout content() override;
  Layout lineFields();
  Layout labelFields();
  void editFont();

  EditContext& editing_;
  app::RyDateLine& line_;
  RyLayerPainter painter_;
  RyDateLinePreview preview_;
};

}  // namespace ui

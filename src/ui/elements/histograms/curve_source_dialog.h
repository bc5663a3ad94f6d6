#pragma once

#include "app/histograms/curve.h"
#include "ui/elements/base/edit_context.h"

namespace ui {

// Where the values of a curve come from: the bars of a layer, or the application.
class RyCurveSourceModify : public KlBADialog {
 public:
  RyCurveSourceModify(EditContext& context, app::RyCurve& curve);

 private:
  Layout content() override;
  bool commit() override;
  bool isBy(app::Determination source) const { return copy_.getCurveDeterminationType() == source; }

  EditContext& editing_;
  app::RyCurve& curve_;
  app::RyCurve copy_;
};

}  // namespace ui

#pragma once

#include "app/histograms/curve_values.h"
#include "app/scales/scale_handler.h"

namespace app {

// The scales of one histogram's values.
class RyNumericScaleHandler : public RyScaleHandlerBase {
 public:
  explicit RyNumericScaleHandler(const RyHistogram& histogram);
  RyNumericScaleHandler(const RyHistogram& histogram, const RyNumericScaleHandler& other);

  // The values that are shown. Unless forced, setting is false when nothing changes. An end below
  // the start is raised to it.
  ValueRange getStartEndValues() const;
  bool setStartEndValues(ValueRange range, bool force = false);
  // Where only some values have a number, 0 is one of them.
  ValueRange withWholeSteps(ValueRange range) const;

 private:
  void fitValues();
  void afterInstalling() override { fitValues(); }
  void beforeReadElements(KlBAIniFile& ini) override;
  void noteChangeByUser() override;
  Range getAxisRange() const override;
  Range getShownRange() const override;
  Text chooseAutomatically(const std::vector<Text>& rules) const override;
  std::unique_ptr<GfScale> createEngineScale(ScalePlace place) const override;
  std::vector<const GfRect*> getGridAreas(GridKind kind) const override;

  const RyHistogram& histogram_;
};

}  // namespace app

#pragma once

#include "engine/core/output/chart_output.h"

namespace engine {

class YcParentChart;

// Prints the children of a parent chart as one picture that is cut into tiles. The parent finds the
// zoom and the pages; each child then has an output of its own with these, for its time scale.
class ParentOutput : public ChartOutput {
 public:
  explicit ParentOutput(YcParentChart& chart);

  void restartOutput(YcPageLayout&) override { endOutput(); }

 protected:
  void adaptSettings(PageSettings& settings) override;
  void adjustForOutput() override;
  bool calcOutputPages() override;
  void beforeZoomToFit() override;
  void layOutPage() override;
  void restoreAfterOutput() override;

 private:
  std::vector<ChartOutput*> children() const;
  void endMeasuring();
  bool beginChildren();

  YcParentChart& parent_;
  bool measuring_ = false;  // the children are adjusted, but have no outputs yet
};

}  // namespace engine

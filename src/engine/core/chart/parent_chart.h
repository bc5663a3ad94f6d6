#pragma once

#include <span>
#include <vector>

#include "engine/core/chart/chart.h"

namespace engine {

// Shows other charts one below the other, so that they can be printed together. It does not hold
// them: a chart that ends leaves its parent.
class YcParentChart : public YcChart {
  KL_CLASS(1615, 1615, YcChart::classId)

 public:
  explicit YcParentChart(KlSystem* system) : YcChart(system) {}
  ~YcParentChart() noexcept override;

  ChartKind getKind() const override { return ChartKind::parent; }
  int32_t getWidth() const override;
  int32_t getHeight() const override;
  void setAutoExtend(bool on) override;  // also that of the children

  // Nothing happens to a chart that has a parent already, or is this one or above it.
  void addChild(YcChart& chart);
  void removeChild(YcChart& chart);
  std::span<YcChart* const> getChildren() const { return children_; }
  // A caller's walk; null at its end.
  YcChart* getFirstChild();
  YcChart* getNextChild();

  int32_t childSpacing = 0;

 protected:
  std::unique_ptr<ChartOutput> makeOutput() override;

 private:
  std::vector<YcChart*> children_;
  std::size_t walked_ = 0;
};

// A chart in the picture of another one. Moving a place of that picture by `shift` gives the place
// in this chart.
struct ShownChart {
  Ref<YcChart> chart;
  PointWd shift;
};

// The chart itself, or of a parent those below it that are no parents, from the top down.
std::vector<ShownChart> chartsShownBy(YcChart& chart);

}  // namespace engine

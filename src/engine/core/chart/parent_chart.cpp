/*
 * Stacks charts from top to bottom and treats them as one picture. Sizes are worked out from the
 * children at each request, so nothing has to be kept up to date when a child changes. The list of
 * children and each child's `parent_` change together, in `addChild` and `removeChild`.
 */
#include "engine/core/chart/parent_chart.h"

#include <algorithm>

#include "engine/core/output/parent_output.h"

namespace engine {

// This ends because each listed child has this chart as its parent; `removeChild` would otherwise
// leave the list as it is.
YcParentChart::~YcParentChart() noexcept {
  while (!children_.empty()) removeChild(*children_.back());
}

int32_t YcParentChart::getWidth() const {
  int32_t width = 0;
  for (const YcChart* const child : children_) width = std::max(width, child->getWidth());
  return width;
}

int32_t YcParentChart::getHeight() const {
  if (children_.empty()) return 0;
  // Starting one spacing below zero leaves gaps between children only: heights 100 and 200 with
  // spacing 10 give -10 + 110 + 210 = 310.
  int64_t height = -int64_t{childSpacing};
  for (const YcChart* const child : children_) height += int64_t{child->getHeight()} + childSpacing;
  return limited(height);
}

void YcParentChart::setAutoExtend(bool on) {
  YcChart::setAutoExtend(on);
  for (YcChart* const child : children_) child->setAutoExtend(on);
}

void YcParentChart::addChild(YcChart& chart) {
  if (chart.parent_) return;
  // A chart below itself would make the size methods call each other without end.
  for (const YcChart* above = this; above; above = above->parent_) {
    if (above == &chart) return;
  }
  if (isOutputActive()) output().endOutput();
  children_.push_back(&chart);
  chart.parent_ = this;
}

void YcParentChart::removeChild(YcChart& chart) {
  if (chart.parent_ != this) return;
  if (isOutputActive()) output().endOutput();
  std::erase(children_, &chart);
  chart.parent_ = nullptr;
}

YcChart* YcParentChart::getFirstChild() {
  walked_ = 0;
  return getNextChild();
}

YcChart* YcParentChart::getNextChild() {
  return walked_ < children_.size() ? children_[walked_++] : nullptr;
}

std::unique_ptr<ChartOutput> YcParentChart::makeOutput() {
  return std::make_unique<ParentOutput>(*this);
}

std::vector<ShownChart> chartsShownBy(YcChart& chart) {
  const auto* const parent = dynamic_cast<const YcParentChart*>(&chart);
  if (!parent) return {{&chart, {}}};
  std::vector<ShownChart> all;
  int32_t top = 0;
  for (YcChart* const child : parent->getChildren()) {
    for (ShownChart& shown : chartsShownBy(*child)) {
      // Shifts of nested parents add up. For a child that starts at 110, the place 150 becomes 40.
      shown.shift.y -= top;
      all.push_back(std::move(shown));
    }
    top += child->getHeight() + parent->childSpacing;
  }
  return all;
}

}  // namespace engine

#pragma once

#include <bitset>
#include <vector>

#include "app/chart_types.h"

namespace app {

class RyLayoutAttributesData;

// The components stand in a grid: a column of it is a vertical stripe, a row a horizontal one.
enum class Stripe { vertical = 1, horizontal = 2 };
enum class StripeEnd { first, last };

// Which components a Gantt chart shows, and how they stand to each other.
class Components {
 public:
  void readComponentSwitches(const RyLayoutAttributesData& layout);

  bool hasComponent(RyBarChartComponent component) const;
  void setComponent(RyBarChartComponent component, bool on);

  bool areHistogramsAboveDiagram() const { return histogramsAbove_; }
  void setHistogramsAboveDiagram(bool above) { histogramsAbove_ = above; }

  // All of the stripe in which a component stands, from the top or from the left, on or not.
  std::vector<RyBarChartComponent> getStripeComponents(RyBarChartComponent component,
                                                       Stripe stripe) const;
  // The outermost one that is on; `None` when none is.
  RyBarChartComponent getComponentInStripe(RyBarChartComponent component, StripeEnd end,
                                           Stripe stripe) const;

 private:
  std::bitset<kComponentCount> on_;
  bool histogramsAbove_ = false;
};

// The components that show the table of one side.
struct TableComponents {
  RyBarChartComponent title;
  RyBarChartComponent body;
  RyBarChartComponent bottomTitle;
};
TableComponents componentsOfTable(RyTablePosition side);
inline RyBarChartComponent getTableBodyComponentByTablePosition(RyTablePosition side) {
  return componentsOfTable(side).body;
}
RyTablePosition getTablePositionOfComponent(RyBarChartComponent component);

}  // namespace app

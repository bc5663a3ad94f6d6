/*
 * Keeps a switch for each chart component and answers questions about neighbours from one fixed
 * grid. Stripes are read from a copy of that grid, turned when the histograms stand above the
 * diagram. `getStripeComponents` ignores the switches, and `getComponentInStripe` then drops what
 * is off.
 */
#include "app/model/chart/raster/components.h"

#include <algorithm>
#include <array>

#include "app/settings/layout_attributes.h"

namespace app {
namespace {

using enum RyBarChartComponent;

// The grid of the components, with the histograms below the diagram.
using ComponentRow = std::array<RyBarChartComponent, 3>;
// `None` fills the gaps so that a component's index in its row is its column in the whole grid.
constexpr std::array<ComponentRow, 6> kComponentGrid = {{
    {ListTitle, TimeScale, RightListTitle},
    {List, Diagram, RightList},
    {AdditionalList, AdditionalDiagram, None},
    {BottomListTitle, BottomTimeScale, BottomRightListTitle},
    {HistogramVerScale, Histogram, None},
    {HistogramHorScaleTitle, HistogramHorScale, None},
}};
// These must be the last rows of the grid, because the rotation takes them from its end.
constexpr int kHistogramGridRows = 2;

}  // namespace

void Components::readComponentSwitches(const RyLayoutAttributesData& layout) {
  for (int i = 0; i < kComponentCount; ++i)
    on_[i] = layout.getBarComponentSwitch(RyBarChartComponent{i});
}

bool Components::hasComponent(RyBarChartComponent component) const {
  return component != None && on_.test(static_cast<int>(component));
}

void Components::setComponent(RyBarChartComponent component, bool on) {
  on_.set(static_cast<int>(component), on);
}

std::vector<RyBarChartComponent> Components::getStripeComponents(RyBarChartComponent component,
                                                                 Stripe stripe) const {
  // Otherwise the search would find a gap of the grid and return its stripe.
  if (component == None) return {};
  auto grid = kComponentGrid;
  // The vertical stripe of `Diagram` then begins with `Histogram`, `HistogramHorScale`,
  // `TimeScale` instead of `TimeScale`, `Diagram`, `AdditionalDiagram`.
  if (histogramsAbove_) std::ranges::rotate(grid, grid.end() - kHistogramGridRows);

  std::vector<RyBarChartComponent> members;
  for (const ComponentRow& row : grid) {
    const std::size_t column = std::ranges::find(row, component) - row.begin();
    // A component that stands nowhere in the grid ends up with an empty list.
    if (column == row.size()) continue;
    if (stripe == Stripe::horizontal) {
      members.assign(row.begin(), row.end());
    } else {
      for (const ComponentRow& each : grid) members.push_back(each[column]);
    }
  }
  // Gaps go last, as the column index above needs them in place.
  std::erase(members, None);
  return members;
}

RyBarChartComponent Components::getComponentInStripe(RyBarChartComponent component, StripeEnd end,
                                                     Stripe stripe) const {
  std::vector<RyBarChartComponent> members = getStripeComponents(component, stripe);
  std::erase_if(members, [&](RyBarChartComponent member) { return !hasComponent(member); });
  if (members.empty()) return None;
  return end == StripeEnd::first ? members.front() : members.back();
}

TableComponents componentsOfTable(RyTablePosition side) {
  switch (side) {
    case RyTablePosition::left:
      return {ListTitle, List, BottomListTitle};
    case RyTablePosition::right:
      return {RightListTitle, RightList, BottomRightListTitle};
    default:
      return {None, None, None};
  }
}

RyTablePosition getTablePositionOfComponent(RyBarChartComponent component) {
  for (const RyTablePosition side : kTablePositions) {
    const auto [title, body, bottomTitle] = componentsOfTable(side);
    if (component == title || component == body || component == bottomTitle) return side;
  }
  return RyTablePosition::none;
}

}  // namespace app

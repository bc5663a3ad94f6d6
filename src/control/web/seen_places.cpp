/*
 * Records which named places lie where in a view, and compares what a visitor pointed at with what
 * is there now. SeenPlaces::of() collects panes, dates, rows and bars; at() picks those under a
 * pixel, and readSpot() gets the same kind of Spot from text. isSame() then decides whether the
 * two agree well enough for the step at hand. Within one kind the order of the list matters, as
 * at() takes the first place that fits.
 */
#include "control/web/seen_places.h"

#include <algorithm>
#include <charconv>
#include <ranges>

#include "app/data/record_collection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "app/interaction/editing/row_name.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"
#include "app/views/world/world_view.h"
#include "wrapper/chart.h"

namespace gantt::detail {
namespace {

constexpr RyBarChartComponent kDiagram = RyBarChartComponent::Diagram;

uint32_t nameOf(const RyLogicNode& node) { return hashOfText(rowNameOf(node)); }

std::optional<uint32_t> find(const Spot& spot, PlaceKind kind) {
  const auto found = spot.find(kind);
  return found == spot.end() ? std::nullopt : std::optional(found->second);
}

bool hasRows(std::optional<uint32_t> pane) {
  using enum RyBarChartComponent;
  constexpr RyBarChartComponent kWithRows[] = {List, AdditionalList, Diagram, AdditionalDiagram,
                                               RightList};
  return pane && std::ranges::count(kWithRows, RyBarChartComponent(*pane)) > 0;
}

// A floating world view lies over the others.
void addPanes(std::vector<SeenPlaces::Place>& places, RyBarView& view) {
  const auto add = [&](RyBarChartComponent pane, const PixelArea& area) {
    places.push_back({area, PlaceKind::pane, static_cast<uint32_t>(pane)});
  };
  // The world view has to come before the panes that it covers, or at() would name the pane below
  // it.
  if (const RyWorldView* const world = view.getWorldView()) add(kWorldViewPane, world->getArea());
  for (const RyBarChartComponent pane : kComponents) {
    const PanePlace& place = view.getViewComponent(pane).getViewRect();
    if (place.isShown()) add(pane, place.inner);
  }
}

uint32_t nameOfDates(RyBarView& view, const PixelArea& diagram) {
  Text numbers;
  // The space after each number keeps 1, 23 apart from 12, 3. As the area counts too, a moved or
  // resized diagram gets another name even if its dates are the same.
  for (const int64_t number :
       {int64_t{dateAtPixel(view, diagram.x)},
        int64_t{dateAtPixel(view, diagram.x + diagram.width)}, int64_t{diagram.x},
        int64_t{diagram.y}, int64_t{diagram.width}, int64_t{diagram.height}}) {
    numbers += toText(number) + u' ';
  }
  return hashOfText(numbers);
}

void addBar(std::vector<SeenPlaces::Place>& places, const RyLogicNode& node, Point first,
            Point last, const PixelArea& diagram) {
  // The bar is cut to the diagram. One from pixel 80 to 120 in a diagram that starts at 100 and is
  // 200 wide gets left 100 and right 121, thus a width of 21. One that ends at 99 has nothing left
  // and is skipped.
  const int left = std::max(first.x, diagram.x), top = std::max(first.y, diagram.y);
  const int right = std::min(last.x + 1, diagram.x + diagram.width);
  const int bottom = std::min(last.y + 1, diagram.y + diagram.height);
  if (left >= right || top >= bottom) return;
  places.push_back({{left, top, right - left, bottom - top}, PlaceKind::bar, nameOf(node)});
}

}  // namespace

std::string nameOf(const SeenPlaces::Place& place) {
  return static_cast<char>(place.kind) + std::to_string(place.name);
}

Spot readSpot(std::string_view names) {
  Spot spot;
  while (!names.empty()) {
    const std::string_view name = names.substr(0, names.find(' '));
    // At least one character goes each time, even for an empty name between two spaces, so the
    // loop ends.
    names.remove_prefix(std::min(name.size() + 1, names.size()));
    uint32_t number = 0;
    if (name.size() < 2) continue;
    const auto [end, error] = std::from_chars(name.data() + 1, name.data() + name.size(), number);
    // A number that is missing or too big for 32 bits is left out. If a kind comes twice, the
    // first one counts.
    if (error == std::errc()) spot.try_emplace(PlaceKind{name[0]}, number);
  }
  return spot;
}

bool isSame(const Spot& then, const Spot& now, Step step) {
  const auto areSame = [&](auto... kinds) {
    return ((find(then, kinds) == find(now, kinds)) && ...);
  };
  using enum PlaceKind;
  // A kind that is missing on both sides counts as the same, one that is missing on one side
  // doesn't.
  if (!areSame(pane)) return false;
  if (!hasRows(find(now, pane))) return true;
  // If a bar was or is there, it alone decides: it may have moved with its row, but a press on a
  // bar that has gone, or on one that has come since, fails.
  if (step == Step::press && (find(then, bar) || find(now, bar))) return areSame(bar);
  // If the row is the same but the dates have moved, a release fails while a change of row passes.
  // In a list neither side has dates, so the row decides.
  return areSame(row) && (step == Step::changeRow || areSame(dates));
}

SeenPlaces SeenPlaces::of(RyBarView& view) {
  SeenPlaces seen{.map = PictureMap::of(view)};
  addPanes(seen.places, view);
  const PixelArea diagram = view.getViewComponent(kDiagram).getViewRect().inner;
  const auto [left, top, width, height] = diagram;
  seen.places.push_back({diagram, PlaceKind::dates, nameOfDates(view, diagram)});
  RyBarChart& chart = view.getChart();
  const std::optional<PaneMap> pane = PaneMap::of(view, kDiagram);
  // Without a map of the diagram there are no rows or bars to place; panes and dates are enough
  // then.
  if (!pane) return seen;
  const int widthOfPicture = view.getPictureSize().width;
  // One pixel more on either side, so that a bar at the very edge isn't missed. addBar() drops
  // those of which nothing is in sight.
  const std::pair inSight{pane->pointAt({left - 1, top}).x, pane->pointAt({left + width, top}).x};
  // Goes down row by row. The first may begin above the diagram and counts from its top; the last
  // may reach below it.
  for (int y = top; y < top + height;) {
    const std::optional<PointedRow> at = rowAt(view, kDiagram, {left, y});
    if (!at) break;
    int bottom = pane->pixelOf(pointOfRow(chart, at->row, CellAnchor::end)).y;
    if (bottom < y) break;  // below the last one
    // Rounding may leave it the pixel at which it ends.
    const std::optional<PointedRow> next = rowAt(view, kDiagram, {left, bottom});
    // This also keeps the loop going: a row that ends at y itself is found there again, so bottom
    // becomes y + 1.
    if (next && next->row == at->row) ++bottom;
    const std::vector<RyLogicNode*> owners = chart.placement().getOwnersOfRow(at->row);
    if (!owners.empty()) {
      // The first owner gives the row its name; a row without owners gets no place, though its
      // bars do.
      seen.places.push_back(
          {{0, y, widthOfPicture, bottom - y}, PlaceKind::row, nameOf(*owners.front())});
    }
    // Of bars that overlap, the later one lies on top.
    const auto bars = chart.getGfChart().getBarsInRow(at->row, inSight.first, inSight.second);
    for (const auto& [node, first, last] : bars | std::views::reverse) {
      if (const auto* const bar = dynamic_cast<RyLogicNode*>(node))
        addBar(seen.places, *bar, pane->pixelOf(first), pane->pixelOf(last), diagram);
    }
    y = bottom;
  }
  return seen;
}

Spot SeenPlaces::at(Point pixel) const {
  Spot spot;
  for (const Place& place : places) {
    if (contains(place.area, pixel)) spot.try_emplace(place.kind, place.name);
  }
  return spot;
}

}  // namespace gantt::detail

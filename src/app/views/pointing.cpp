/*
 * Tells what lies at a pixel of a view and converts between pixels and world coordinates.
 * Conversions go through a PaneMap, built anew for each call from the pane's place, its visible
 * area and the scale. Identification first finds the pane under the pixel, then asks the engine's
 * view of that pane for the object, field or interval, and finally maps the answer back to the
 * application's own objects. An empty result means that nothing suitable was there.
 */
#include "app/views/pointing.h"

#include <algorithm>
#include <cmath>

#include "app/appearance/boxes/object_container.h"
#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/row_appearances.h"
#include "app/appearance/tables/table.h"
#include "app/calendars/calendar_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/components.h"
#include "app/model/document/project.h"
#include "app/scales/grids/grid.h"
#include "app/views/bar_view.h"
#include "wrapper/calendars.h"
#include "wrapper/grids.h"

namespace app {
namespace {

// Box fields are identified in this component only.
constexpr RyBarChartComponent kWithBoxes = RyBarChartComponent::Diagram;

// Bounded before rounding so that the result fits into 32 bits. A point far outside stays on its
// own side instead of wrapping around.
int32_t nearestCoordinate(double value) {
  constexpr double farOutside = 1e9;
  return static_cast<int32_t>(std::lround(std::clamp(value, -farOutside, farOutside)));
}

// A pixel as the engine's view of one pane counts it.
struct PanePixel {
  RyBarChartComponent component;
  GfView& view;
  Point point;

  // An empty field name from the engine means that no field was hit.
  std::optional<int> fieldOf(const GfObject* object) const {
    const Text name = view.identifyField(point, object).field;
    return name.empty() ? std::nullopt : std::optional(getFieldIndexByName(name));
  }
};

// Nothing between the panes, or where a pane has no engine view. The pixel is passed on unchanged,
// not made relative to the pane.
std::optional<PanePixel> panePixelAt(RyBarView& view, Point pixel) {
  const RyBarChartComponent component = view.getViewComponent(pixel);
  if (component == RyBarChartComponent::None) return {};
  GfView* const child = view.getViewComponent(component).getGfChildView();
  return child ? std::optional(PanePixel{component, *child, pixel}) : std::nullopt;
}

}  // namespace

// Ties the pane's inner corner to the world point shown there. This holds for the present scroll
// position and scale, so take a new map after either changes.
std::optional<PaneMap> PaneMap::of(RyBarView& view, RyBarChartComponent component) {
  const std::optional<WorldArea> shown = view.getVisibleArea(component);
  if (!shown) return {};
  const PixelArea pane = view.getViewComponent(component).getViewRect().inner;
  return PaneMap({pane.x, pane.y}, shown->topLeft, view.getPixelScale());
}

// With the corner at 40, the world starting at 1000 and a scale of 0.1, world 1500 gives 40 + 500
// * 0.1 = 90. Subtracting as double avoids integer overflow between distant points.
Point PaneMap::pixelOf(Point world) const {
  return {nearestCoordinate(corner_.x + (double(world.x) - world_.x) * scale_.x),
          nearestCoordinate(corner_.y + (double(world.y) - world_.y) * scale_.y)};
}

// The inverse of pixelOf, except for rounding: in the example there, 1504 also lands on pixel 90,
// which leads back to 1500. The scale must not be 0.
Point PaneMap::pointAt(Point pixel) const {
  return {nearestCoordinate(world_.x + (double(pixel.x) - corner_.x) / scale_.x),
          nearestCoordinate(world_.y + (double(pixel.y) - corner_.y) / scale_.y)};
}

std::optional<Point> pixelOfPoint(RyBarView& view, RyBarChartComponent component, Point world) {
  const std::optional<PaneMap> pane = PaneMap::of(view, component);
  return pane ? std::optional(pane->pixelOf(world)) : std::nullopt;
}

// The caller names the component, so a pixel outside that pane is converted too, as if the pane
// went on.
std::optional<Point> pointAtPixel(RyBarView& view, RyBarChartComponent component, Point pixel) {
  const std::optional<PaneMap> pane = PaneMap::of(view, component);
  return pane ? std::optional(pane->pointAt(pixel)) : std::nullopt;
}

std::optional<Point> pixelOfDiagramPoint(RyBarView& view, Point world) {
  return pixelOfPoint(view, RyBarChartComponent::Diagram, world);
}

std::optional<Point> diagramPointAt(RyBarView& view, Point pixel) {
  return pointAtPixel(view, RyBarChartComponent::Diagram, pixel);
}

std::optional<int> identifyBoxField(RyBarView& view, const RyObjectContainer& box, Point pixel) {
  const std::optional<PanePixel> at = panePixelAt(view, pixel);
  if (!at || at->component != kWithBoxes || !box.isShown()) return {};
  return at->fieldOf(box.getGfObject());
}

std::optional<TableField> identifyTableField(RyBarView& view, const RyTable& table, Point pixel) {
  const std::optional<PanePixel> at = panePixelAt(view, pixel);
  // The pane decides which table position is meant, and the table must be installed there.
  if (!at || !table.isTableInstalled(getTablePositionOfComponent(at->component))) return {};
  const auto* const box = dynamic_cast<GfBox*>(at->view.identifyObject(at->point).object);
  const std::optional<int> field = at->fieldOf(box);
  if (!field) return {};
  const auto* const row = dynamic_cast<const RyBandBox*>(box);
  // A band box belongs to a row, whose node leads to the entry. Other hits count as the caption.
  RyHighlight* const entry = row ? getEntryOfRow(view.getChart(), table, *row->getOwnerNode())
                                 : table.getStandardCaptionHighlight();
  return entry ? std::optional(TableField{*entry, *field}) : std::nullopt;
}

std::optional<ShadedInterval> identifyInterval(RyBarView& view, const RyGrid& grid, Point pixel) {
  RyCalendarHandler& calendars = view.getChart().getProject().getCalendarHandler();
  // Comes before the lookup, so that the periods found are compared with up-to-date calendars.
  calendars.applyPendingIntervals();
  const std::optional<PanePixel> at = panePixelAt(view, pixel);
  if (!at) return {};
  GfUniqueTime start(view.getChart().getGfProject()), end(view.getChart().getGfProject());
  // The first grid or copy whose period belongs to a known interval of a known calendar wins;
  // other periods are passed over. The engine fills in start and end with each call, so they must
  // be read before the next one.
  for (const GfGrid* const shown : grid.getGfGridAndCopies()) {
    const GfInterval* const period = at->view.identifyInterval(at->point, *shown, &start, &end);
    const RyCalendar* const calendar =
        period ? calendars.findCalendar(shown->get(GridAttr::calendar)) : nullptr;
    if (RyInterval* const interval = calendar ? calendar->findInterval(*period) : nullptr) {
      return ShadedInterval{*interval, start.get(TimeAttr::seconds), end.get(TimeAttr::seconds)};
    }
  }
  return {};
}

}  // namespace app

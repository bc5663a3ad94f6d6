#pragma once

#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/views/panes.h"
#include "wrapper/core/object.h"

// What lies at a pixel of a view's picture.
namespace app {

class RyBarView;
class RyGrid;
class RyHighlight;
class RyInterval;
class RyObjectContainer;
class RyTable;

// Between pixels and the world as a pane shows it, also beyond its edges. It holds until the view
// changes.
class PaneMap {
 public:
  // Nothing while there is no such pane.
  static std::optional<PaneMap> of(RyBarView& view, RyBarChartComponent pane);

  Point pixelOf(Point world) const;
  Point pointAt(Point pixel) const;

 private:
  PaneMap(Point corner, Point world, PixelScale scale)
      : corner_(corner), world_(world), scale_(scale) {}

  Point corner_;  // of the pane, in pixels
  Point world_;   // what is shown there
  PixelScale scale_;
};

// The same for a single point.
std::optional<Point> pixelOfPoint(RyBarView& view, RyBarChartComponent pane, Point world);
std::optional<Point> pointAtPixel(RyBarView& view, RyBarChartComponent pane, Point pixel);
// In the diagram.
std::optional<Point> pixelOfDiagramPoint(RyBarView& view, Point world);
std::optional<Point> diagramPointAt(RyBarView& view, Point pixel);

// The field of the box's format.
std::optional<int> identifyBoxField(RyBarView& view, const RyObjectContainer& box, Point pixel);

struct TableField {
  RyHighlight& entry;  // names the format of the row or caption
  int field;
};
std::optional<TableField> identifyTableField(RyBarView& view, const RyTable& table, Point pixel);

struct ShadedInterval {
  RyInterval& interval;
  uint32_t start;  // of the period in which it is shown there
  uint32_t end;
};
// What a calendar grid, or a row's copy of it, shades. See RyCalendar::findInterval.
std::optional<ShadedInterval> identifyInterval(RyBarView& view, const RyGrid& grid, Point pixel);

}  // namespace app

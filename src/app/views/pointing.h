#pragma once

#include <optional>

#include "app/engine_names.h"
#include "wrapper/core/object.h"

// What lies at a pixel of a view's picture.
namespace app {

class RyBarView;
class RyHighlight;
class RyObjectContainer;
class RyTable;

// Between pixels and the world as the diagram's pane shows it, also beyond its edges. Nothing while
// there is no such pane.
std::optional<Point> pixelOfDiagramPoint(RyBarView& view, Point world);
std::optional<Point> diagramPointAt(RyBarView& view, Point pixel);

// The field of the box's format.
std::optional<int> identifyBoxField(RyBarView& view, const RyObjectContainer& box, Point pixel);

struct TableField {
  RyHighlight& entry;  // names the format of the row or caption
  int field;
};
std::optional<TableField> identifyTableField(RyBarView& view, const RyTable& table, Point pixel);

}  // namespace app

#pragma once

#include "api/commands/object_kind.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"

namespace engine {
class YcPosition;
}

// What the commands of scales, grids, value lines and curves share. All of these belong to a chart.
namespace api {

YcChart& chartOf(const YcGraphObject& object);  // refuses with `noChart`
void repaint(YcGraphObject& object);

// The bands that a position names, which may be missing. Those of another chart are refused.
Crossing cellOf(const YcPosition& position, const YcChart& chart);
Crossing checkedCell(Crossing cell, const YcChart& chart);

// The chart draws the object from now on, or no longer. It keeps the priority that it was given.
void enterDrawList(YcGraphObject& object);
void leaveDrawList(YcGraphObject& object);
void deleteDrawnObject(KlObject& object);

// Callers count in tens of the drawing priority, from that of the object's kind.
void setCallersPriority(YcGraphObject& object, int32_t priority);
int32_t getCallersPriority(const YcGraphObject& object);

void setVisible(YcGraphObject& object, bool visible);
bool isVisible(const YcGraphObject& object);

// For the rows that change what an object covers: it is repainted before and after them.
inline constexpr uint32_t kRepaint = 1;
constexpr Attribute repainting(const Attribute& row) { return row.on(kRepaint).then(kRepaint); }
int repaintBefore(Call& call, uint32_t needs);
void repaintAfter(Call& call, uint32_t effect);
constexpr Attributes repaintingTable(Attributes::Rows rows,
                                     const Attributes* base = &kObjectAttributes) {
  return {.rows = rows, .base = base, .before = repaintBefore, .after = repaintAfter};
}

}  // namespace api

#pragma once

#include <string>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/layers/compound.h"
#include "support/gantt.h"
#include "vocabulary/calendar.h"

// More parts for a Gantt, and the engine's objects behind its handles.
namespace support {

engine::YcBarChart& barChartOf(const Gantt& gantt);
engine::YcBarNode& barNodeOf(const Gantt& gantt, Handle node);
engine::YcCompoundObj& barOf(const Gantt& gantt, Handle node);

// World coordinates.
inline int32_t worldX(double day) {
  return static_cast<int32_t>(Gantt::left + Gantt::tableWidth + day * Gantt::dayWidth);
}
inline int32_t worldMiddleOf(int row) {
  return Gantt::top + (row - 1) * Gantt::rowHeight + Gantt::rowHeight / 2;
}

// From the start entry to the end entry, as high as the chart's own layer.
Object<LayerAttr> newLayer(const Gantt& gantt, LayerKind kind, uint32_t rgb);
// Its fields show the name, and are as wide as that.
Object<FormatAttr> newLabel(const Gantt& gantt, const std::u16string& layoutDefinition);
// Monday to Friday, between these hours.
Object<CalendarAttr> newWorkWeek(const Gantt& gantt, int fromHour = 0, int toHour = 24);

// Lays the days of each week on top of each other, in seven grid rows of a row.
void foldWeeks(const Gantt& gantt, int row, int32_t gridRowHeight);

}  // namespace support

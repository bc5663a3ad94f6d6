#pragma once

#include "app/model/chart/dates/node_dates.h"

// How the user's drags write the dates of a node. The chart is not told.
namespace app {

class RyBarChart;
class RyLayerBase;

// The layer that a node has of a definition; null when it has none.
GfLayer* findLayerOf(RyBarChart& chart, const GfNode& node, const RyLayerBase& definition);

// By units of the project's work time. A layer takes those along that depend on it; without one,
// the whole bar goes.
void shiftBar(RyBarChart& chart, GfNode& node, const RyLayerBase* layer, BarPart part,
              const DateShift& shift);

// The same for an edge that the user drags. Past the other one, it leaves a bar of one step, which
// can be taken hold of and made longer again, unless an order of dates has the other one follow.
void dragEdge(RyBarChart& chart, GfNode& node, const RyLayerBase* layer, BarPart edge,
              const DateShift& shift);
// How far it goes then; nothing while it goes where it is dragged.
std::optional<DateShift> keepLength(RyBarChart& chart, const GfNode& node, const GfLayer* layer,
                                    BarPart edge, const DateShift& shift);

// What a new bar gets that was drawn from one date to another; nothing when there is no work
// between the two.
std::optional<DateSpan> datesOfNewNode(RyBarChart& chart, const GfCalendar& calendar,
                                       DateSpan drawn);
// Fills the fields that new nodes take their dates in.
void writeDatesOfNewNode(RyBarChart& chart, GfNode& node, DateSpan dates);

// Where one date has been moved past another that it must not pass, that one follows. False when
// the order cannot be restored so.
bool restoreDateOrders(RyBarChart& chart, GfNode& node, const GfDCUser& before);

}  // namespace app

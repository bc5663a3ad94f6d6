#pragma once

#include "app/engine_names.h"

// Gives the nodes of an outline the places that their data tell: those that come late, and after a
// run of changes those that have changed. Where that depends on the order of all nodes, or many
// have changed, the whole outline is laid out.
namespace app {

class RyBarChart;
class RyGroupHandler;
class RyLogicNode;

// Puts a new node where its data say; nodes that were there before may be its children. False when
// the whole outline has to be laid out to tell its place.
bool insertByData(RyGroupHandler& groups, RyLogicNode& node);

// At the end of a run of changes; see waitsForLayout. Parents stay open or closed.
void layOutChangedOutline(RyBarChart& chart);
// That, if it is owed, before a step or a copy starts from what the changes have made of it.
void catchUpWithOutline(RyBarChart& chart);
void layOutWholeOutline(RyBarChart& chart);

}  // namespace app

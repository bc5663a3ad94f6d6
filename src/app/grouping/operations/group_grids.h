#pragma once

#include <span>

#include "app/grouping/rows/node_grids.h"

// The grids, date lines and calendars of all groups and rows, for those who have changed their
// definitions or the time scale. These work in every grouping state, also without groups.
namespace app {

class RyBarGroup;
class RyGroupHandler;

// Makes them anew, and lays them over their rows.
void updateGridAndLineBases(RyGroupHandler& groups, GridSelection which = {});
// Only lays those that are there over their rows again.
void updateGridAndLineBasePositions(RyGroupHandler& groups, GridSelection which = {});
void removeGridAndLineBases(RyGroupHandler& groups, GridSelection which = {});

// The groups of a level, or with −1 of all, read their calendars again.
void changeGroupCalendar(RyGroupHandler& groups, int level = -1);

// Offers the grids of these groups and of their parents as snap targets, or takes them back. True
// when one of the groups themselves has any.
bool updateGroupwiseGridsOfGroups(RyGroupHandler& groups, std::span<RyBarGroup* const> chosen,
                                  bool on);

}  // namespace app

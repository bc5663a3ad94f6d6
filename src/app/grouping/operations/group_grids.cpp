/*
 * Passes work on grids and line bases to a RyBarLayouter, marks the grids of chosen groups, and
 * makes groups read their calendars again. The first three functions share one call of the
 * layouter and differ in which of its steps, remove, add and place, they switch off. The marking
 * goes through the chart instead, type by type.
 */
#include "app/grouping/operations/group_grids.h"

#include <unordered_set>

#include "app/grouping/group_handler.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/bar_layouter.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"

namespace app {
namespace {

// Below an open group only the grids that reach to its last child lie under the nodes.
bool markGridsOf(GfChart& chart, const RyBarGroup& group, bool on) {
  const RyBarGroupLevelInfo* const level = group.getInfo();
  // A group without level information has no definition of grids to follow, so it has none to
  // mark.
  if (!level) return false;
  bool any = false;
  for (const GridAndLineType type : kGridAndLineTypes) {
    if (group.areNodesBelow() && !level->getGridAndLineBaseUpToLastChild(type)) continue;
    // Gathered with |= so that finding one type doesn't keep the others from being marked.
    any |= markGridAndLineBases(chart, *group.getNode(), type, on);
  }
  return any;
}

}  // namespace

void updateGridAndLineBases(RyGroupHandler& groups, GridSelection which) {
  RyBarLayouter(groups.getChart()).updateGridAndLineBases({}, which);
}

void updateGridAndLineBasePositions(RyGroupHandler& groups, GridSelection which) {
  RyBarLayouter(groups.getChart()).updateGridAndLineBases({.remove = false, .add = false}, which);
}

void removeGridAndLineBases(RyGroupHandler& groups, GridSelection which) {
  RyBarLayouter(groups.getChart()).updateGridAndLineBases({.add = false, .place = false}, which);
}

void changeGroupCalendar(RyGroupHandler& groups, int level) {
  groups.change([&] {
    for (const RyBarGroup* group : groups.getGroups()) {
      if (level >= 0 && group->getLevel() != level) continue;
      // Touching the entries is all that happens here; the enclosing change deals with them
      // together.
      groups.tree().touch(*group->entry());
    }
  });
}

bool updateGroupwiseGridsOfGroups(RyGroupHandler& groups, std::span<RyBarGroup* const> chosen,
                                  bool on) {
  GfChart& chart = groups.getChart().getGfChart();
  bool any = false;
  // Starts with the chosen groups, so a parent that is itself chosen isn't marked again, and one
  // shared by several groups is marked once.
  std::unordered_set<const RyBarGroup*> done(chosen.begin(), chosen.end());
  for (const RyBarGroup* group : chosen) {
    any |= markGridsOf(chart, *group, on);
    const RyBarGroup* const parent = group->getParent();
    // What the parent has is left out of the answer, which concerns the chosen groups alone.
    if (parent && done.insert(parent).second) markGridsOf(chart, *parent, on);
  }
  return any;
}

}  // namespace app

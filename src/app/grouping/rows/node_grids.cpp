/*
 * Gives nodes and group titles copies of the grids and date lines that their level names, and lays
 * these over raster rows. Definitions are looked up by name in the handlers or taken from the time
 * scale; a definition makes, finds and forgets the copy for a node, and the node lists its copies
 * by type. An update removes the old copies, adds those now named, and then places them, since new
 * copies need an area. Positions alone can be updated without making anything anew.
 */
#include "app/grouping/rows/node_grids.h"

#include <algorithm>
#include <vector>

#include "app/base/texts/comma_list.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/grids/grid.h"
#include "app/scales/time_scale_handler.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"

namespace app {
namespace {

using Definitions = std::vector<RyGridAndLineBase*>;

bool selects(GridSelection which, GridAndLineType type) {
  // Without a type in the selection, value_or yields the type asked about, so each type matches.
  return which.type.value_or(type) == type;
}

const RyBarGroupLevelInfo& levelOfGrids(const RyBarChart& chart, const RyLogicNode& node) {
  const RyBarGroup* const group = node.getHeadedGroup();
  // Only a title row in a chart grouped by levels follows its group's level. Other nodes, and
  // title rows under another kind of grouping, follow the level of nodes.
  const bool ofLevel = group && chart.isGroupedByLevels();
  return ofLevel ? *group->getInfo() : *chart.getGroupHandler().getNodeLevelInfo();
}

RyGrid* gridOfScale(const RyBarChart& chart, GridAndLineType type) {
  RyScale* const scale = chart.getTimeScaleHandler().getCurrRyScale();
  // The grid comes from the first section of the current scale. Date lines have no counterpart
  // there, so they give null, as does a missing scale, section or handler.
  RySection* const section = scale ? scale->getSection(0) : nullptr;
  if (!section || type == GridAndLineType::dateLine) return nullptr;
  RyGridHandler* const grids = section->getGridHandler(
      type == GridAndLineType::lineGrid ? GridKind::dateLines : GridKind::calendar);
  return grids ? grids->getProxyGrid(GridUser::rows) : nullptr;
}

RyGridAndLineBase* definitionNamed(const RyBarChart& chart, GridAndLineType type, TextView name) {
  // This name is reserved: it is tested before the handlers are asked for a definition.
  if (name == kFromScale) return gridOfScale(chart, type);
  if (type == GridAndLineType::dateLine) return chart.getDateLineHandler().find(name);
  return chart.getGroupHandler().getGroupingGridHandler(type)->find(name);
}

// Those that the node's level shows.
Definitions definitionsFor(const RyBarChart& chart, const RyLogicNode& node, GridAndLineType type,
                           TextView onlyName) {
  const RyBarGroupLevelInfo& level = levelOfGrids(chart, node);
  Definitions definitions;
  if (!level.getGridAndLineBaseVisible(type)) return definitions;
  for (const Text& item : KlBATool::splitList(level.getGridAndLineBaseName(type))) {
    // The names come from a comma list, so one after a comma may start with blanks; untrimmed, it
    // would match neither onlyName nor a definition. A name without a definition is skipped.
    const TextView name = trimLeft(item);
    if (!onlyName.empty() && name != onlyName) continue;
    if (RyGridAndLineBase* const definition = definitionNamed(chart, type, name))
      definitions.push_back(definition);
  }
  return definitions;
}

// All that may have given the node a copy, whatever its level says by now.
Definitions allDefinitions(const RyBarChart& chart, GridAndLineType type, TextView onlyName) {
  Definitions definitions;
  if (!onlyName.empty()) {
    definitions.push_back(definitionNamed(chart, type, onlyName));
  } else if (type == GridAndLineType::dateLine) {
    for (RyDateLine& line : chart.getDateLineHandler()) definitions.push_back(&line);
  } else {
    for (RyGrid& grid : *chart.getGroupHandler().getGroupingGridHandler(type))
      definitions.push_back(&grid);
    definitions.push_back(gridOfScale(chart, type));
  }
  // The lookups above may have added null, for an unknown name or a scale without a grid. Callers
  // use the pointers unchecked.
  std::erase(definitions, nullptr);
  return definitions;
}

// Empty when the node or its group has no rows at present. A group from row 4 with its last member
// in row 7 and its end in row 12 gives 4, 7, 12 when grouped by levels, otherwise 4, 4, 12. An
// ordinary node in row 9 gives 9 three times.
std::optional<GridReach> presentReach(RyBarChart& chart, const RyLogicNode& node) {
  if (const RyBarGroup* const group = node.getHeadedGroup()) {
    if (!group->isShown()) return std::nullopt;
    const bool ofLevel = chart.isGroupedByLevels();
    return GridReach{group->getStartRow(),
                     ofLevel ? group->getLastMemberRow() : group->getStartRow(),
                     group->getEndRow()};
  }
  const std::optional<int> row =
      hasOwnTableRow(chart, node) ? chart.placement().positionOf(node) : std::nullopt;
  return row ? std::optional(GridReach{*row, *row, *row}) : std::nullopt;
}

}  // namespace

bool hasOwnTableRow(RyBarChart& chart, const RyLogicNode& node) {
  if (!chart.isGroupedByLevels() || node.getHeadedGroup()) return true;
  // A node that no group holds counts as having its own row.
  const RyBarGroup* const group = chart.getGroupHandler().getMappedGroupForNode(&node);
  return !group || group->haveNodesOwnRows();
}

bool doNodesHaveGrids(const RyBarChart& chart) {
  const RyBarGroupLevelInfo& level = *chart.getGroupHandler().getNodeLevelInfo();
  return std::ranges::any_of(kGridAndLineTypes, [&](GridAndLineType type) {
    return level.getGridAndLineBaseVisible(type);
  });
}

void addGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridSelection which) {
  // Without this, nodes that share a row would each put their copies over the same cells.
  if (!hasOwnTableRow(chart, node)) return;
  for (const GridAndLineType type : kGridAndLineTypes) {
    if (!selects(which, type)) continue;
    for (RyGridAndLineBase* const definition : definitionsFor(chart, node, type, which.name)) {
      definition->applyToGroup(chart, node);
    }
  }
}

void removeGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridSelection which, bool keep) {
  // A chart that ends deletes them with their definitions.
  if (chart.state().destroying || !node.hasGridAndLineBases()) return;
  for (const GridAndLineType type : kGridAndLineTypes) {
    if (!selects(which, type) || node.getGridAndLineBases(type).empty()) continue;
    // The loop runs over definitions and not over the node's own list, because forgetNode may
    // change that list. The level isn't consulted: it may have stopped naming a grid whose copy
    // still exists.
    for (RyGridAndLineBase* const definition : allDefinitions(chart, type, which.name)) {
      if (GfGridAndLineBase* const copy = definition->getCopyOf(node)) {
        // Clearing the areas takes the copy out of the chart. With `keep` it stays known to its
        // definition and node, ready to be placed again.
        copy->set(GridAndLineAttr::removeAllAreas);
        if (!keep) definition->forgetNode(node);
      }
    }
  }
}

void placeGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridReach reach,
                           GridSelection which) {
  const RyBarGroupLevelInfo& level = levelOfGrids(chart, node);
  for (const GridAndLineType type : kGridAndLineTypes) {
    if (!selects(which, type) || node.getGridAndLineBases(type).empty()) continue;
    // A page break after each group has the same effect as the level's own setting. With a reach
    // of 4, 7, 12 the area then covers rows 4 to 12 when grouped by levels, otherwise 4 to 7.
    const bool toLastChild = level.getGridAndLineBaseUpToLastChild(type) ||
                             level.getPagebreakAfterEachGroup() != GroupPageBreak::none;
    const bool ofLevel = chart.isGroupedByLevels();
    const int column = chart.rows().getDiagramColumn();
    const CellRect area(chart.getGfChart(), {column, reach.firstRow},
                        {column, toLastChild && ofLevel ? reach.lastRow : reach.lastNodeRow});
    for (GfGridAndLineBase* const base : node.getGridAndLineBases(type)) {
      // Areas add up, so the former one must go first, or the grid would also remain in its old
      // rows.
      base->set(GridAndLineAttr::removeAllAreas);
      base->set(GridAndLineAttr::addArea, &area);
    }
  }
}

void updateGridAndLineBasePositions(RyBarChart& chart, RyLogicNode& node, GridSelection which) {
  if (!node.hasGridAndLineBases()) return;
  if (const std::optional<GridReach> reach = presentReach(chart, node)) {
    placeGridAndLineBases(chart, node, *reach, which);
  } else {
    // The copies are kept, so that a group that is expanded again needs only a new placement.
    removeGridAndLineBases(chart, node, which, true);
  }
}

void updateGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridSelection which) {
  removeGridAndLineBases(chart, node, which);
  addGridAndLineBases(chart, node, which);
  updateGridAndLineBasePositions(chart, node, which);
}

bool markGridAndLineBases(GfChart& chart, const RyLogicNode& node, GridAndLineType type, bool on) {
  bool any = false;
  for (const GfGridAndLineBase* const base : node.getGridAndLineBases(type)) {
    // The conditions apply only to offering. Taking back covers the whole list, since a line may
    // have been hidden or moved out after it was offered.
    if (on && !(base->get(GridAndLineAttr::isSnapTarget) && base->get(GridAndLineAttr::visible) &&
                base->get(GridAndLineAttr::isPlaced))) {
      continue;
    }
    chart.set(on ? ChartAttr::addNotchSource : ChartAttr::removeNotchSource, base);
    any = true;
  }
  return any;
}

}  // namespace app

/*
 * Tells for each kind of update that was put off how the chart makes up for it. owedUpdates()
 * hands out a constant table whose entries pair an `Update` with a function that takes the chart.
 * Where one call is enough it stands in the table itself, while updates of several steps have a
 * function above it. Several kinds share a function: structure codes, summary bars and group
 * sorting all end in the same call to the group handler.
 */
#include "app/appearance/tables/table_handler.h"
#include "app/calendars/calendar_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/level_changes.h"
#include "app/grouping/operations/outline_layout.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/filtered_rows.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/links/chart_links.h"

namespace app {
namespace {

// The group handler knows what it has put off.
void catchUpWithGroups(RyBarChart& chart) { chart.getGroupHandler().updateGraphicalObjects(); }

// The stale row is asked for after the groups have caught up, so that lines which go stale during
// that step are renewed as well. Without such a row the lines stay as they are.
void catchUpWithGroupGraphics(RyBarChart& chart) {
  catchUpWithGroups(chart);
  if (const std::optional<int> row = chart.rows().takeStaleLines())
    updateNodeSeparationLines(chart, *row);
}

// The nodes are separated last, so that this works on what the groups have made of the rows.
void catchUpWithPacking(RyBarChart& chart) {
  catchUpWithGroups(chart);
  chart.placement().separateNodes();
}

// The rows are topped up first, so that the waiting nodes find some to take.
void catchUpWithRows(RyBarChart& chart) {
  chart.rows().topUpRows();
  giveRowsToWaitingNodes(chart);
}

// The overlap layer follows the renewal, so that it is applied to the new rows and not to those
// they replace.
void catchUpWithGroupLevels(RyBarChart& chart) {
  renewRowsOfAllLevels(chart.getGroupHandler());
  chart.layers().applyOverlapLayer();
}

// The update is a template argument, so each instance takes the chart alone, like the other
// functions of the table. While no handler is shown there is nothing to do.
template <void (RyHistogramHandler::*update)()>
void catchUpWithHistograms(RyBarChart& chart) {
  if (RyHistogramHandler* const histograms = chart.histograms().getShownHandler())
    (histograms->*update)();
}

// clang-format off
constexpr OwedUpdate kOwedUpdates[] = {
    {Update::recordConnections, [](RyBarChart& c) { c.nodes().updateAllDataRecordConnections(); }},
    {Update::changedRecords,    [](RyBarChart& c) { c.nodes().handleDataRecordChanged(); }},
    {Update::outline,           layOutChangedOutline},
    {Update::dataFilter,        [](RyBarChart& c) { c.nodes().reapplyDataFilter(); }},
    {Update::scheduling,        [](RyBarChart& c) { c.getProject().scheduling().scheduleProject(); }},
    {Update::chart,             [](RyBarChart& c) { c.update(); }},
    {Update::linkAppearances,   [](RyBarChart& c) { c.links().updateAllLinkAppearances(); }},
    {Update::links,             [](RyBarChart& c) { c.links().updateAllLinks(); }},
    {Update::structureCodes,    catchUpWithGroups},
    {Update::leftTable,         [](RyBarChart& c) { c.getTableHandler().updateTable(RyTablePosition::left); }},
    {Update::rightTable,        [](RyBarChart& c) { c.getTableHandler().updateTable(RyTablePosition::right); }},
    {Update::calendars,         [](RyBarChart& c) { c.getProject().getCalendarHandler().updateSuspendedObjects(); }},
    {Update::diagramRows,       catchUpWithRows},
    {Update::curveValues,       catchUpWithHistograms<&RyHistogramHandler::flushPendingSetExternCurves>},
    {Update::layersWithRecords, [](RyBarChart& c) { c.layers().updateLayers(); }},
    {Update::layers,            [](RyBarChart& c) { c.layers().updateLayers(); }},
    {Update::groupLevels,       catchUpWithGroupLevels},
    {Update::summaryBars,       catchUpWithGroups},
    {Update::filteredNodes,     [](RyBarChart& c) { c.changes().followFilter(); }},
    {Update::timeRange,         [](RyBarChart& c) { c.timeRange().catchUp(); }},
    {Update::currentCurves,     catchUpWithHistograms<&RyHistogramHandler::finishUpdates>},
    {Update::allCurves,         [](RyBarChart& c) { c.histograms().updateTimesOfCurves(); }},
    {Update::optimizedGroups,   catchUpWithPacking},
    {Update::groupSorting,      catchUpWithGroups},
    {Update::groupGraphics,     catchUpWithGroupGraphics},
    {Update::gridCopies,        renewGridCopies},
    {Update::diagramCover,      [](RyBarChart& c) { c.areas().renewDiagramCover(); }},
    {Update::panes,             [](RyBarChart& c) { c.updates().updatePanes(PaneUpdate::scrollRanges); }},
};
// clang-format on
static_assert(std::size(kOwedUpdates) == kUpdateCount);

}  // namespace

// The check above compares counts alone: it would accept one kind entered twice and another left
// out. Whoever adds a kind has to enter each exactly once.
std::span<const OwedUpdate> owedUpdates() { return kOwedUpdates; }

}  // namespace app

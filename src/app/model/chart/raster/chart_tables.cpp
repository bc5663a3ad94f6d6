/*
 * Brings the tables beside the diagram in line with the component switches and fills them from the
 * nodes of the diagram rows. `updateTable` runs both steps with updates suspended, or leaves them
 * owed if they already are.
 */
#include "app/model/chart/raster/chart_tables.h"

#include "app/appearance/tables/table_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/selection/selection.h"

namespace app {

void ChartTables::createTableSection(RyTablePosition side) {
  const Components& components = chart_.components();
  const TableComponents parts = componentsOfTable(side);
  if (!components.hasComponent(parts.body)) {
    chart_.getTableHandler().removeTableFromChart(side);
    return;
  }
  TableTitles titles = TableTitles::none;
  if (components.hasComponent(parts.title)) titles |= TableTitles::top;
  if (components.hasComponent(parts.bottomTitle)) titles |= TableTitles::bottom;
  chart_.getTableHandler().installTable(side, titles);
}

bool ChartTables::fillTable(RyTablePosition side) {
  InstalledTable* const table = chart_.getTableHandler().installedAt(side);
  if (!table) return false;
  chart_.updates().whileSuspended([&] {
    table->swapRowBuffers();
    // The end is taken once before the loop; rows from the first free one on hold no nodes to fill
    // from.
    for (int row = chart_.rows().getFirstDiagramRow(), end = chart_.rows().getFirstFreeRow();
         row < end; ++row) {
      // A row can have several owners, and each is passed to the table.
      for (RyLogicNode* const node : chart_.placement().getOwnersOfRow(row)) {
        table->updateTableRowsForNode(*node, row, RowLook::renewed);
      }
    }
    table->releaseOtherBuffer();
    chart_.selection().refreshMarks();
  });
  return true;
}

void ChartTables::updateTable(RyTablePosition side) {
  if (chart_.updates().defer(side == RyTablePosition::left ? Update::leftTable
                                                           : Update::rightTable))
    return;
  chart_.updates().whileSuspended([&] {
    // Must come first, since `fillTable` looks for the installed table. With the body off, the
    // table is removed here and `fillTable` does nothing.
    createTableSection(side);
    fillTable(side);
    chart_.updates().updatePanes(PaneUpdate::tables);
  });
}

}  // namespace app

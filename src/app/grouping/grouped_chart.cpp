/*
 * Carries out what groups ask of their chart, by passing it on to the chart's rows, placement,
 * layers, tables, selection and engine. Callers count rows from the diagram's first; each call
 * that takes a row converts it to a raster row here. Calls that show something in a row do nothing
 * for one past the end, and some removals are skipped while the chart is being destroyed. The one
 * state kept here is the set of bars that were given a rank, so that removeBar can reset them.
 */
#include "app/grouping/grouped_chart.h"

#include <algorithm>
#include <ranges>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/chart_view.h"
#include "app/grouping/display/row_look.h"
#include "app/grouping/group.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/rows/node_grids.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "vocabulary/bars.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// Caps the sum of the chart's basic priority and a bar's rank, not the rank alone.
constexpr int kHighestBarRank = 1000;

// Looks only at which lines have a level; their highlights are found in setLook.
SeparatorKind separatorsOf(const GroupRowLook& look) {
  if (look.lineAbove) return look.lineBelow ? SeparatorKind::both : SeparatorKind::atStart;
  return look.lineBelow ? SeparatorKind::atEnd : SeparatorKind::none;
}

}  // namespace

// Asked for anew on each call and not stored, so rows added above the diagram are taken into
// account. With a first row of 3, diagram row 2 is raster row 5.
int GroupedChart::firstRasterRow() const { return chart_.rows().getFirstDiagramRow(); }

void GroupedChart::insertRows(int row, int count) {
  if (count > 0) chart_.rows().insertDiagramRows(inRaster(row), count);
}

void GroupedChart::deleteRows(int row, int count) {
  // A count of 0 or less is ignored, so callers may pass a computed difference as it is.
  if (count > 0 && !chart_.state().destroying) {
    chart_.rows().deleteDiagramRows(inRaster(row), count);
  }
}

void GroupedChart::deleteAllRows() { deleteRows(0, chart_.rows().getNoOfDiagramRows()); }

void GroupedChart::fitRows() { chart_.rows().topUpRows(); }

void GroupedChart::setLook(int row, const GroupRowLook& look) {
  if (!hasRow(row)) return;
  // A missing level gives the handle 0, which stands for no highlight. The line below is asked for
  // without the node, unlike the background and the line above.
  const auto highlightOf = [&](RyBarGroupLevelInfo* level, const RyLogicNode* node) {
    return level ? level->provideGfHighlight(chart_.context(), node).getHandle() : Handle{0};
  };
  chart_.getGfChart().setRowLook(
      inRaster(row), {.overlaidHilite = highlightOf(look.background, look.node),
                      .lines = {highlightOf(look.lineAbove, look.node),
                                highlightOf(look.lineBelow, nullptr), separatorsOf(look)},
                      .pageBreak = look.pageBreak});
}

void GroupedChart::placeBar(GfNode& node, int row, BarRole role) {
  // A bar that is already shown is refreshed where it is and the row is ignored; to move it, call
  // removeBar first.
  if (chart_.placement().isNodeShown(node)) return refreshBar(node, role);
  // Adopted before the row is checked, so a node whose row doesn't exist yet still belongs to the
  // chart, only without a place.
  chart_.placement().adoptNode(node, role);
  if (!hasRow(row)) return;
  chart_.placement().placeNode(node, inRaster(row));
  // Summary bars that aren't logic nodes carry no selection mark, so the cast skips them.
  if (auto* const activity = dynamic_cast<RyLogicNode*>(&node)) {
    chart_.selection().refreshSelectionMark(*activity);
  }
}

void GroupedChart::refreshBar(GfNode& node, BarRole role) {
  chart_.placement().adoptNode(node, role);
  GfChart& chart = chart_.getGfChart();
  // When drawing goes on, all is repainted.
  if (!has(chart.get(ChartAttr::suspendedUpdates), Updates::drawing)) node.delegateUpdate(chart);
}

void GroupedChart::removeBar(GfNode& node) {
  if (chart_.state().destroying) return;  // the engine's chart takes its bars along
  // The set doesn't say for which kind a bar was ranked, so both go back to the basic value;
  // otherwise an old rank would still count when the bar is placed again.
  if (ranked_.erase(&node)) {
    setRank(node, SharedRow::overlaid, 0);
    setRank(node, SharedRow::optimized, 0);
  }
  chart_.placement().unplaceNode(node);
}

void GroupedChart::rankBar(GfNode& node, SharedRow kind, int rank) {
  ranked_.insert(&node);
  setRank(node, kind, rank);
}

void GroupedChart::stackByLayers(GfNode& one, GfNode& other) {
  // Gives the highest place in the layer handler whose layer shows the bar, or −1 if there is
  // none. Matches at places 0 and 3 give 3, in whatever order the bar lists its layers.
  const auto placeOfLastLayer = [&](const GfNode& bar) {
    const std::vector<GfLayer*> layers = chart_.layers().getLayersOf(bar);
    int last = -1;
    for (const int place : std::views::iota(0, static_cast<int>(chart_.getLayerHandler().size())))
      if (std::ranges::any_of(layers, [&](const GfLayer* layer) {
            return chart_.getLayerHandler().at(place)->isShownBy(*layer);
          }))
        last = place;
    return last;
  };
  // The result serves as rank 1 or 0. With last places 3 and 1, the first bar gets 1 and lies
  // above; when they are equal, the second does.
  const bool isOneAbove = placeOfLastLayer(one) > placeOfLastLayer(other);
  rankBar(one, SharedRow::overlaid, isOneAbove);
  rankBar(other, SharedRow::overlaid, !isOneAbove);
}

void GroupedChart::arrangeRow(int row, SharedRow kind) {
  if (!hasRow(row)) return;
  // Set for both kinds, so a row that changes from overlaid to optimized loses its overlap before
  // it is packed. Rank the bars beforehand, as packing goes by their ranks.
  chart_.layers().setOverlapBarsInRow(inRaster(row), kind == SharedRow::overlaid);
  if (kind == SharedRow::optimized)
    chart_.getGfChart().optimizeBand(chart_.rows().cell(inRaster(row)), RowPacking::pack);
}

void GroupedChart::showTableRow(RyLogicNode& node, int row) {
  const RyBarGroup* const group = node.getHeadedGroup();
  // Its grids need its calendar, also where it has no bar.
  if (group && !chart_.placement().isNodeShown(node)) chart_.placement().adoptNode(node);
  // Checked only after the adoption, so a group without a row gets its calendar too.
  if (!hasRow(row)) return;
  chart_.getTableHandler().updateTableRows(node, inRaster(row), RowLook::renewed);
  chart_.selection().refreshSelectionMark(node);
}

void GroupedChart::removeTableRow(RyLogicNode& node) {
  chart_.getTableHandler().removeNodeFromTables(node);
}

bool GroupedChart::hides(const RyLogicNode& node) const { return chart_.nodes().hides(node); }

void GroupedChart::showMark(RyLogicNode& node, bool marked) {
  chart_.selection().markNode(node, marked);
}

void GroupedChart::renewGrids(RyLogicNode& node) { updateGridAndLineBases(chart_, node); }
void GroupedChart::stretchGrids(RyLogicNode& node) { updateGridAndLineBasePositions(chart_, node); }
// Shares its function with removeGrids; the extra arguments make the difference between lifting
// and removing.
void GroupedChart::liftGrids(RyLogicNode& node) { removeGridAndLineBases(chart_, node, {}, true); }
void GroupedChart::removeGrids(RyLogicNode& node) { removeGridAndLineBases(chart_, node); }

// Call this while the node still exists. The view's interactions, the selection and the marked
// field let go of it first, and its place goes last. Only the view is left out while the chart is
// being destroyed.
void GroupedChart::forgetNode(GfNode& node) {
  if (ChartView* const view = chart_.getView(); view && !chart_.state().destroying) {
    view->terminateInteractionsOnObject(node);
  }
  if (const auto* const groupNode = dynamic_cast<RyLogicNode*>(&node)) {
    chart_.selection().removeFromSelection(*groupNode);
  }
  chart_.markedField().unmarkFieldOf(node);
  chart_.placement().unplaceNode(node, false);
}

void GroupedChart::runAsOneChange(const std::function<void()>& work) {
  chart_.updates().whileSuspended(work, Hold::updatesOnly);
}

// The engine's layout goes on only when the outermost suspension ends.
void GroupedChart::holdLayout() { chart_.updates().holdLayoutIfSuspended(); }

bool GroupedChart::defers(Update kind) {
  const ChartView* const view = chart_.getView();
  // The chart is asked first, and when it defers the work the view isn't asked at all. Asking
  // isn't a mere query, since the chart then notes that the work is due, so call this only when
  // the work is really wanted.
  return chart_.updates().defer(kind) || (view && view->isPutOffByInteraction(kind));
}

// Tests the upper end only, so callers must not pass a negative row.
bool GroupedChart::hasRow(int row) const { return row < chart_.rows().getNoOfDiagramRows(); }

void GroupedChart::setRank(GfNode& node, SharedRow kind, int rank) {
  const int base = chart_.getGlobalDataHolder().getGraphicAttributesData().getNODDrawingPriority();
  // Bars whose sums reach the cap become equal: with a base of 990, ranks 10 and 15 both give
  // 1000, and their order is no longer told apart by this value.
  const int value = std::min(base + rank, kHighestBarRank);
  auto bar = node.in(chart_.getGfChart());
  // The two kinds use separate attributes, so a rank for drawing leaves the one for packing as it
  // is.
  if (kind == SharedRow::overlaid) {
    bar.set(ChartNodeAttr::drawingPriority, value);
  } else {
    bar.set(ChartNodeAttr::rowKey, value);
  }
}

}  // namespace app

/*
 * Carries out what the groups ask of their chart by passing it on to the rows, placement, layers,
 * tables and selection of the bar chart. Groups count rows from the first diagram row, and
 * inRaster translates each of their numbers. Requests for the look or content of a row that
 * doesn't exist are dropped, though a bar or a title node may still be adopted. Several methods do
 * less while the chart is being destroyed, as its parts then go anyway.
 */
#include <algorithm>
#include <unordered_set>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/chart_view.h"
#include "app/grouping/display/row_look.h"
#include "app/grouping/group.h"
#include "app/grouping/grouped_chart.h"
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

// An upper limit for the configured priority and a bar's rank together.
constexpr int kHighestBarRank = 1000;

SeparatorKind separatorsOf(const GroupRowLook& look) {
  if (look.lineAbove) return look.lineBelow ? SeparatorKind::both : SeparatorKind::atStart;
  return look.lineBelow ? SeparatorKind::atEnd : SeparatorKind::none;
}

// The Gantt chart, as its groups see it.
class GroupedBarChart final : public GroupedChart {
 public:
  explicit GroupedBarChart(RyBarChart& chart) : chart_(chart) {}

  int firstRasterRow() const override { return chart_.rows().getFirstDiagramRow(); }

  // A count of 0 or less does nothing, so callers may pass a computed difference without testing
  // it.
  void insertRows(int row, int count) override {
    if (count > 0) chart_.rows().insertDiagramRows(inRaster(row), count);
  }

  void deleteRows(int row, int count) override {
    if (count > 0 && !chart_.state().destroying) {
      chart_.rows().deleteDiagramRows(inRaster(row), count);
    }
  }

  // Starts at the groups' row 0, so rows of the raster above the diagram stay.
  void deleteAllRows() override { deleteRows(0, chart_.rows().getNoOfDiagramRows()); }

  void fitRows() override { chart_.rows().topUpRows(); }

  void setLook(int row, const GroupRowLook& look) override {
    if (!hasRow(row)) return;
    // The background and the line above may depend on the node; the line below is asked for
    // without one. A level that is null gives the handle 0, that is, no highlight.
    chart_.getGfChart().setRowLook(
        inRaster(row), {.overlaidHilite = highlightOf(look.background, look.node),
                        .lines = {highlightOf(look.lineAbove, look.node),
                                  highlightOf(look.lineBelow, nullptr), separatorsOf(look)},
                        .pageBreak = look.pageBreak});
  }

  void placeBar(GfNode& node, int row, BarRole role) override {
    // A bar that is already shown is only refreshed and keeps its place, even if another row is
    // given. To move it, removeBar has to come first.
    if (chart_.placement().isNodeShown(node)) return refreshBar(node, role);
    // Adopted before the row is tested, so that the node belongs to the chart even when it can't
    // be placed yet.
    chart_.placement().adoptNode(node, role);
    if (!hasRow(row)) return;
    chart_.placement().placeNode(node, inRaster(row));
    if (auto* const activity = dynamic_cast<RyLogicNode*>(&node)) {
      chart_.selection().refreshSelectionMark(*activity);
    }
  }

  void refreshBar(GfNode& node, BarRole role) override {
    chart_.placement().adoptNode(node, role);
    GfChart& chart = chart_.getGfChart();
    // When drawing goes on, all is repainted.
    if (!has(chart.get(ChartAttr::suspendedUpdates), Updates::drawing)) node.delegateUpdate(chart);
  }

  void removeBar(GfNode& node) override {
    if (chart_.state().destroying) return;  // the engine's chart takes its bars along
    // Ranks stay with a bar in this chart, so they are taken back to the configured base. The set
    // doesn't tell which kind was used, hence both are reset; bars that never had a rank are
    // spared this.
    if (ranked_.erase(&node)) {
      setRank(node, SharedRow::overlaid, 0);
      setRank(node, SharedRow::optimized, 0);
    }
    chart_.placement().unplaceNode(node);
  }

  void rankBar(GfNode& node, SharedRow kind, int rank) override {
    ranked_.insert(&node);
    setRank(node, kind, rank);
  }

  void arrangeRow(int row, SharedRow kind) override {
    if (!hasRow(row)) return;
    // Set for each kind of row, not just for overlaid ones, so that a row which changes its kind
    // loses the old setting.
    chart_.layers().setOverlapBarsInRow(inRaster(row), kind == SharedRow::overlaid);
    if (kind == SharedRow::optimized)
      chart_.getGfChart().optimizeBand(chart_.rows().cell(inRaster(row)), RowPacking::pack);
  }

  void showTableRow(RyLogicNode& node, int row) override {
    const RyBarGroup* const group = node.getHeadedGroup();
    // Its grids need its calendar, also where it has no bar.
    if (group && !chart_.placement().isNodeShown(node)) chart_.placement().adoptNode(node);
    if (!hasRow(row)) return;
    chart_.getTableHandler().updateTableRows(node, inRaster(row), RowLook::renewed);
    chart_.selection().refreshSelectionMark(node);
  }

  void removeTableRow(RyLogicNode& node) override {
    chart_.markedField().unmarkFieldOf(node);
    chart_.getTableHandler().removeNodeFromTables(node);
  }

  bool hides(const RyLogicNode& node) const override { return chart_.nodes().hides(node); }

  void showMark(RyLogicNode& node, bool marked) override {
    chart_.selection().markNode(node, marked);
  }

  void renewGrids(RyLogicNode& node) override { updateGridAndLineBases(chart_, node); }
  void stretchGrids(RyLogicNode& node) override { updateGridAndLineBasePositions(chart_, node); }
  void liftGrids(RyLogicNode& node) override { removeGridAndLineBases(chart_, node, {}, true); }
  void removeGrids(RyLogicNode& node) override { removeGridAndLineBases(chart_, node); }

  // Takes the node out of whatever may still refer to it: a running interaction, the selection,
  // the marked field and its placement. Unlike removeBar it goes on while the chart is being
  // destroyed, and then leaves out just the view.
  void forgetNode(GfNode& node) override {
    if (ChartView* const view = chart_.getView(); view && !chart_.state().destroying) {
      view->terminateInteractionsOnObject(node);
    }
    if (const auto* const groupNode = dynamic_cast<RyLogicNode*>(&node)) {
      chart_.selection().removeFromSelection(*groupNode);
    }
    chart_.markedField().unmarkFieldOf(node);
    chart_.placement().unplaceNode(node, false);
  }

  void runAsOneChange(const std::function<void()>& work) override {
    chart_.updates().whileSuspended(work, Hold::updatesOnly);
  }

  // The engine's layout goes on only when the outermost suspension ends.
  void holdLayout() override { chart_.updates().holdLayoutIfSuspended(); }

  bool defers(Update kind) override {
    const ChartView* const view = chart_.getView();
    // The suspension is asked first. If it takes the update, the view isn't asked, so the update
    // is not put off twice.
    return chart_.updates().defer(kind) || (view && view->isPutOffByInteraction(kind));
  }

 private:
  // With a first diagram row of 2, row 3 of the groups is row 5 of the raster.
  int inRaster(int row) const { return firstRasterRow() + row; }
  bool hasRow(int row) const { return chart_.rows().countRowsFrom(inRaster(row)) > 0; }

  Handle highlightOf(RyBarGroupLevelInfo* level, const RyLogicNode* node) const {
    return level ? level->provideGfHighlight(chart_.context(), node).getHandle() : 0;
  }

  void setRank(GfNode& node, SharedRow kind, int rank) {
    const int base =
        chart_.getGlobalDataHolder().getGraphicAttributesData().getNODDrawingPriority();
    // With a base of 990, rank 4 gives 994, but ranks 10 and 15 both give 1000, so bars beyond the
    // limit are no longer told apart.
    const int value = std::min(base + rank, kHighestBarRank);
    auto bar = node.in(chart_.getGfChart());
    // Overlaid bars need an order of drawing, while for other kinds the rank becomes the key by
    // which the row is laid out.
    if (kind == SharedRow::overlaid) {
      bar.set(ChartNodeAttr::drawingPriority, value);
    } else {
      bar.set(ChartNodeAttr::rowKey, value);
    }
  }

  RyBarChart& chart_;
  // Bars that have been given a rank. The pointers serve as keys and are not followed.
  std::unordered_set<const GfNode*> ranked_;
};

}  // namespace

std::unique_ptr<GroupedChart> makeGroupedChart(RyBarChart& chart) {
  return std::make_unique<GroupedBarChart>(chart);
}

}  // namespace app

/*
 * Finds the table column under the pointer in a caption and turns that into a resize, a sort or a
 * fitted width. columnAt() is the common base: determineAction(), beginDrag() and handleClick()
 * each run it anew on their own input, and the latter two rely on it finding a column. ColumnDrag
 * keeps the column as it was at the press. Its prepare() works out the new width, which ask(),
 * apply() and report() then share, so it has to run before them.
 */
#include "app/interaction/lines/caption_manager.h"

#include <algorithm>
#include <cmath>

#include "app/appearance/tables/table_handler.h"
#include "app/interaction/lines/line_drag.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/raster/components.h"
#include "app/settings/parameter_flags.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"

namespace app {
namespace {

constexpr int kResizeColumnText = 15069;
// Counts to both sides: a border between two columns at pixel 200 is caught from 195 to 205.
constexpr int kReachOfBorders = 5;  // pixels
constexpr int kReachOfLines = 2;    // within which the line itself is meant

// The pixels are those at the time of the search and do not follow later scrolling or resizing. A
// column without a width has equal `left` and `right`.
struct CaptionColumn {
  RyTablePosition side;
  int index;
  int left;  // pixels; the right one is that of the next column
  int right;
  bool onBorder = false;  // on its right one
};

// A point just behind a border counts for the column before it. Where columns without a width lie
// between, that is the last of these, so that it can be pulled out; but whoever points at the line
// means the column that he sees.
std::optional<CaptionColumn> columnAt(RyBarView& view, const MouseInput& input) {
  const RyBarChartComponent pane = input.hit.component;
  const RyTablePosition side = getTablePositionOfComponent(pane);
  const InstalledTable* const table = view.getChart().getTableHandler().installedAt(side);
  const std::optional<WorldArea> area = view.getComponentArea(pane);
  if (!table || !area) return {};

  const int x = input.at.x;
  // Summed in world units and converted only for each border. Adding up converted widths would let
  // rounding errors grow from column to column, and a right border might differ from the next left
  // one.
  int32_t edge = area->topLeft.x;
  std::optional<CaptionColumn> before, seenBefore;
  for (int index = 0; index < table->getNoOfColumns(); ++index) {
    const int left = pixelOfPoint(view, pane, {edge, 0})->x;
    edge += table->getColumnWidthFromChart(index);
    CaptionColumn column{side, index, left, pixelOfPoint(view, pane, {edge, 0})->x};
    // The last column also takes whatever lies to the right of it, so the search fails only for a
    // table without columns.
    if (x < column.right || index + 1 == table->getNoOfColumns()) {
      const bool isAtLeftEdge = x <= left + kReachOfBorders;
      if (isAtLeftEdge && before) {
        // Say A ends at 100, B has no width and C starts at 100. Pixel 101 then means A, the last
        // column seen, while pixel 104 means B and can pull it out.
        column = x <= left + kReachOfLines ? seenBefore.value_or(*before) : *before;
      }
      column.onBorder = isAtLeftEdge || x >= column.right - kReachOfBorders;
      return column;
    }
    before = column;
    if (column.right > left) seenBefore = column;
  }
  return {};
}

// Drags a column's right border. The table is watched, as it may go or lose columns during the
// drag; hasItsObjects() checks both.
class ColumnDrag final : public LineDrag {
 public:
  ColumnDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, CaptionColumn column)
      : LineDrag(mouse, action, press, LineDirection::vertical),
        column_(column),
        table_(tables().getCurrentTable(column.side)) {
    registerUpdateContext(UpdateContext::tableColumnWidth,
                          table_.get()->getString(RyTable::kUpdateBehaviorName));
  }

 private:
  RyTableHandler& tables() const { return chart().getTableHandler(); }

  bool hasItsObjects() const override {
    const InstalledTable* const shown =
        table_.get() ? table_.get()->installedAt(column_.side) : nullptr;
    return shown && column_.index < shown->getNoOfColumns();
  }

  // Nothing lies beyond the right table, so its borders stay in the picture.
  int constrainPosition(int pointer) const override {
    // The column's left border is the lower limit, so a column can be closed completely but never
    // gets a negative width.
    const bool isRight = column_.side == RyTablePosition::right;
    const PixelArea panes = view().getPaneArea();
    return PixelRange{column_.left, isRight ? panes.x + panes.width : INT16_MAX}.clamp(pointer);
  }

  std::vector<RyBarChartComponent> getCrossedPanes() const override {
    return chart().components().getStripeComponents(
        getTableBodyComponentByTablePosition(column_.side), Stripe::vertical);
  }

  bool prepare() override {
    // The pixel under the pointer belongs to the column. With `left` at 100, position 149 gives 50
    // pixels and position 100 gives 0.
    const int pixels = position() > column_.left ? position() - column_.left + 1 : 0;
    // The scale is in pixels per world unit: 50 pixels at a scale of 0.5 make a width of 100.
    width_ = static_cast<int>(std::lround(pixels / view().getPixelScale().x));
    // A press a few pixels beside the border must not resize anything by itself, nor must a
    // position that gives the old width.
    return position() != pressPosition() && pixels != column_.right - column_.left;
  }

  EventStatus ask() override {
    return view().eventResizeColumnWidth(column_.side, column_.index, width_);
  }

  void apply() override {
    // Noted before the change, because it reads the old width. The undo step does nothing if the
    // table has gone by then.
    undo().note([&tables = tables(), table = table_, index = column_.index,
                 before = table_.get()->getInteractiveColumnWidth(column_.index)] {
      if (table.get()) tables.setInteractiveColumnWidth(*table.get(), index, before);
    });
    tables().setInteractiveColumnWidth(*table_.get(), column_.index, width_);
    if (position() >= column_.right) keepRightBorderInSight();
  }

  void report() override {
    view().eventResizeColumnWidthComplete(column_.side, column_.index, width_);
  }

  // Adds up the widths afresh, the dragged column included, because `column_.right` is still the
  // old border. It therefore has to follow the setting of the new width.
  void keepRightBorderInSight() {
    const InstalledTable* const table = tables().installedAt(column_.side);
    const RyBarChartComponent pane = getTableBodyComponentByTablePosition(column_.side);
    const std::optional<WorldArea> all = view().getComponentArea(pane);
    if (!table || !all) return;
    int32_t border = all->topLeft.x;
    for (int index = 0; index <= column_.index; ++index) {
      border += table->getColumnWidthFromChart(index);
    }
    noteScrollPosition();
    scrollTableTo(view(), column_.side, border);
  }

  CaptionColumn column_;
  Watched<RyTable> table_;
  int width_ = 0;  // world units
};

// Without a table, or with a field index below 0, the nodes keep their order.
void sortByCaptionField(RyBarChart& chart, RyTablePosition side, TextView fieldName) {
  const RyTable* const table = chart.getTableHandler().getCurrentTable(side);
  const int field = table ? table->getDataFieldOfFormatField(fieldName) : kNoField;
  if (field >= 0) sortNodesByField(chart, field);
}

}  // namespace

// A border takes precedence over sorting. Where sorting is switched off, a column still yields an
// offer, but one with no action.
std::optional<Offer> RyTableHeaderFooterInteractionManager::determineAction(
    const MouseInput& input) {
  const std::optional<CaptionColumn> column = columnAt(view(), input);
  if (!column) return {};
  if (!column->onBorder) {
    const bool sorts = mouse().getFlag(ParameterFlag::sortNodesViaTableTitle);
    return Offer{sorts ? Action::sortByColumn : Action::none};
  }
  return Offer{.action = column->side == RyTablePosition::left ? Action::resizeLeftTableColumn
                                                               : Action::resizeRightTableColumn,
               .statusText = kResizeColumnText};
}

std::unique_ptr<Drag> RyTableHeaderFooterInteractionManager::beginDrag(Action action,
                                                                       const MouseInput& press) {
  return std::make_unique<ColumnDrag>(mouse(), action, press, *columnAt(view(), press));
}

void RyTableHeaderFooterInteractionManager::handleClick(RyClickType type, Action action,
                                                        const MouseInput& input) {
  const CaptionColumn column = *columnAt(view(), input);
  // The event goes out for every type of click, and a refusal stops both the sorting and the
  // fitting.
  if (!accepts(view().eventTableCaptionClick({type, input.at}, column.side, column.index))) return;

  // The flag needs no second check, as determineAction() offers this action only where sorting is
  // switched on.
  if (type == RyClickType::left && action == Action::sortByColumn) {
    sortByCaptionField(chart(), column.side, input.hit.field);
  } else if (type == RyClickType::twice && column.onBorder &&
             mouse().getFlag(ParameterFlag::allowTableColumnWidthOptimization) &&
             accepts(view().eventOptimizeTableColumnWidth(column.side, column.index))) {
    // The second event is sent only once the click, the border and the flag all fit, so it
    // announces a change that would really follow.
    chart().getTableHandler().optimizeColumnWidth(column.side, column.index);
  }
}

}  // namespace app

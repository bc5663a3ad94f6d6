#include "ui/elements/tables/tables.h"

#include "app/appearance/tables/table_handler.h"
#include "app/model/chart/bar_chart.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/samples/table_previews.h"
#include "ui/elements/tables/table_dialog.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyTable;
using app::RyTablePosition;

Columns<RyTable> tableColumns(RyEditorHelper& list) {
  return {Column<RyTable>::check(u"Tree view style", yesNo(RyTable::kTreeViewStyle)),
          updateBehaviorColumn(list, RyTable::kUpdateBehaviorName)};
}

// The names are written with the list.
const ElementMark kLeftTable = {
    .read =
        [](app::RyBarChart& chart) {
          return chart.getTableHandler().getCurrentTableName(RyTablePosition::left);
        },
    .write =
        [](app::RyBarChart& chart, app::KlBAIniFile&, TextView name) {
          chart.getTableHandler().setCurrentTableName(RyTablePosition::left, name);
        }};
// When it has gone, the left one takes its place.
const ElementMark kRightTable = {
    .read =
        [](app::RyBarChart& chart) {
          return chart.getTableHandler().getCurrentTableName(RyTablePosition::right);
        },
    .write =
        [](app::RyBarChart& chart, app::KlBAIniFile&, TextView name) {
          chart.getTableHandler().setCurrentTableName(
              RyTablePosition::right, name.empty() ? kLeftTable.read(chart) : Text(name));
        },
    .isRequired = false};

void takeOut(app::RyBarChart& chart, app::RyHandler&) {
  for (const RyTablePosition side : app::kTablePositions) {
    chart.getTableHandler().removeTableFromChart(side);
  }
}

void putBack(app::RyBarChart& chart, app::RyHandler&) {
  for (const RyTablePosition side : app::kTablePositions) chart.getTableHandler().updateTable(side);
}

}  // namespace

ElementKind tables() {
  return {
      .type = ElementType::table,
      .columns = columnsOf<RyTable>(tableColumns),
      .leastCount = 1,
      .renamesUsers = true,
      .edit =
          [](RyEditorHelper& list, app::RyAttribute& table) {
            return RyTableModify(list.context(), static_cast<RyTable&>(table)).doModalWithFont();
          },
      .marks = {kLeftTable, kRightTable},
      .sample =
          [](ElementPane& pane) {
            return std::make_shared<RyTablePreview>(pane.list().context().chart, [&pane] {
              return static_cast<const RyTable*>(pane.getCurrent());
            });
          },
      .takeOut = takeOut,
      .putBack = putBack};
}

}  // namespace ui

/*
 * Describes filters to the element editor: what the list shows, how a filter is edited and what
 * the chart does afterwards. The preview column and the edit dialog both work with the filter
 * handler behind the list. The dialog's result is written to the filter that edit() is given, and
 * applyToChart makes the nodes react once the list is put back.
 */
#include "ui/elements/filters/filters.h"

#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "ui/dialogs/filters/filter_dialogs.h"
#include "ui/elements/base/editor_helper.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyFilter;

app::RyFilterHandler& handlerIn(const RyEditorHelper& list) {
  return static_cast<app::RyFilterHandler&>(*list.handler());
}

Columns<RyFilter> columns(RyEditorHelper& list) {
  using In = Column<RyFilter>;
  Columns<RyFilter> all;
  // The table is named only without extended data tables. It is looked up by the filter's table
  // type, and the cell stays empty if none is found.
  if (!list.context().chart.getInterface().hasExtendedDataTables()) {
    all.push_back(In::shown(u"Data definition table", [&list](RyFilter& filter) {
      const app::RyDataTable* const table =
          list.context().project().getRyDataTableByContext(filter.getTableType());
      return table ? table->getName() : Text();
    }));
  }
  all.push_back(In::shown(u"Preview for filter condition", [&list](RyFilter& filter) {
                  return handlerIn(list).getConditionDisplayText(filter);
                }).width(350));
  return all;
}

bool edit(RyEditorHelper& list, app::RyAttribute& copy) {
  auto& filter = static_cast<RyFilter&>(copy);
  RyFilterEditDlg dialog(list.context().dialog, filter, handlerIn(list),
                         RyFilterEditDlg::Role::editing);
  // A cancel and an OK without changes end the same way: false is returned and nothing is written
  // to the filter here.
  if (!dialog.doModalWithFont() || !dialog.isModified()) return false;
  filter.setCaseSensitive(dialog.isCaseSensitive());
  filter.setEditedValues(dialog.values());
  return true;
}

void applyToChart(app::RyBarChart& chart, app::RyHandler&) {
  // Passes the name of the data filter that is already in use. The name may be the same as before
  // while the condition behind it has changed, so the nodes have to be told anyway.
  chart.nodes().handleFilterChanged(chart.nodes().getDataFilterName());
}

}  // namespace

ElementKind filters() {
  return {
      .type = ElementType::filter,
      .columns = columnsOf<RyFilter>(columns),
      .renamesUsers = true,
      .edit = edit,
      .putBack = applyToChart,
  };
}

}  // namespace ui

/*
 * Gives callers the chart's tables with their titles, widths, side and visibility, and finds the
 * table field under a point. The side isn't kept with the handle: currentSideOf works it out anew
 * from the table handler, so it follows a switch of tables. Columns count from 1 outside and from
 * 0 inside, and indexOfColumn checks and converts them before anything is changed. Titles and
 * widths are read from the table itself, while changes of width and visibility go through the
 * handler.
 */
#include "gantt/table.h"

#include <algorithm>

#include "app/appearance/formats/format_translation.h"
#include "app/appearance/tables/table_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "control/appearance/formats.h"
#include "control/base/picture.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

constexpr int kWidestColumn = 1'000'000;

RyTableHandler& tablesOf(const Binding& binding) { return binding.chart().getTableHandler(); }

RyTable& tableOf(ElementBinding& binding) { return binding.as<RyTable>(); }

// `none` for a table that is the current one on neither side.
RyTablePosition currentSideOf(ElementBinding& table) {
  for (const RyTablePosition side : kTablePositions) {
    // Tables are compared by address, and the first match in kTablePositions counts if one is
    // current on both sides.
    if (tablesOf(table).getCurrentTable(side) == &table.object()) return side;
  }
  return RyTablePosition::none;
}

// From a public column number.
int indexOfColumn(ElementBinding& table, int column) {
  const int count = tableOf(table).getNoOfColumns();
  // With 5 columns, 1 becomes 0 and 5 becomes 4, while 0 and 6 are refused.
  if (column < 1 || column > count) {
    refuseWith<YcIndexOutOfRangeException>(formatText(
        u"%s (there are %s columns; the configuration can have more)",
        {formatText(kTextOf<YcIndexOutOfRangeException>, {toText(column)}), toText(count)}));
  }
  return column - 1;
}

// The active table of this list is the one on the left; the right side has no part in it.
class TableList : public ElementList {
 public:
  explicit TableList(ActXBaseControl& control)
      : ElementList(control, control.chart().getTableHandler()) {}

 private:
  Text activeName() const override {
    return tablesOf(*this).getCurrentTableName(RyTablePosition::left);
  }
  void activate(RyAttribute& table) override {
    // The cast relies on the list holding nothing but tables, as it is built over the table
    // handler.
    tablesOf(*this).switchTable(RyTablePosition::left, static_cast<RyTable&>(table));
  }
};

constexpr Property kTableVisible{Accessors<ElementBinding, bool>{
    [](ElementBinding& table) { return tablesOf(table).getTableIsVisible(currentSideOf(table)); },
    [](ElementBinding& table, bool visible) {
      // Visibility is kept by side, so setting it does nothing for a table that is current on
      // neither.
      const RyTablePosition side = currentSideOf(table);
      if (side != RyTablePosition::none) table.chart().getTableHandler().showTable(side, visible);
    }}};

}  // namespace

YcTableCollection YcGantt::TableCollection() const {
  return handleFor<YcTableCollection>(
      call(*this, [](ActXBaseControl& control) { return std::make_shared<TableList>(control); }));
}

GANTT_ELEMENTS(YcTableCollection, YcTable, Table)
GANTT_ADMIN(YcTableCollection)
GANTT_ACTIVE(YcTableCollection, YcTable)

GANTT_PROPERTY(YcTable, Visible, bool, kTableVisible)

std::string YcTable::Name() const { return getElementName(*this); }

YcTablePosition YcTable::Position() const {
  return call(*this, [](ElementBinding& table) {
    // A table that is current on neither side is reported as left too.
    return currentSideOf(table) == RyTablePosition::right ? YcTablePosition::ycRightTable
                                                          : YcTablePosition::ycLeftTable;
  });
}

YcTableFormatCollection YcTable::TableFormatCollection() const {
  return call(*this, [](ElementBinding& table) { return tableFormatsOf(table); });
}

int YcTable::NoOfColumns() const {
  return call(*this, [](ElementBinding& table) { return tableOf(table).getNoOfColumns(); });
}

std::string YcTable::ColumnTitle(int column) const {
  return toUtf8(call(*this, [&](ElementBinding& table) {
    const int index = indexOfColumn(table, column);
    return withLineFeeds(tableOf(table).getColumnTitle(index));
  }));
}

void YcTable::SetColumnTitle(int column, const std::string& title) const {
  call(*this, [&](ElementBinding& table) {
    const int index = indexOfColumn(table, column);
    if (!tableOf(table).setColumnTitle(index, fromUtf8(title))) {
      refuse<YcIllegalCharsFoundException>();
    }
    // The captions are updated only once the title is accepted.
    tablesOf(table).updateCaptions(tableOf(table));
  });
}

int YcTable::ColumnWidth(int column) const {
  return call(*this, [&](ElementBinding& table) {
    const int index = indexOfColumn(table, column);
    return tableOf(table).getInteractiveColumnWidth(index);
  });
}

void YcTable::SetColumnWidth(int column, int width) const {
  call(*this, [&](ElementBinding& table) {
    const int index = indexOfColumn(table, column);
    // There is no lower limit: -5 is passed on as 0, but 1'000'001 is refused.
    checkRange(width, INT_MIN, kWidestColumn);
    tablesOf(table).setInteractiveColumnWidth(tableOf(table), index, std::max(width, 0));
  });
}

void YcTable::OptimizeColumnWidth(int column) const {
  call(*this, [&](ElementBinding& table) {
    // 0 stands for all columns. Column 3 gives the single index 2, as end is one past the last.
    const int first = column == 0 ? 0 : indexOfColumn(table, column);
    const int end = column == 0 ? tableOf(table).getNoOfColumns() : first + 1;
    table.control().endLoading();
    for (int index = first; index < end; ++index) {
      // A run over all columns leaves those of width 0 as they are; naming such a column still
      // optimizes it.
      if (column == 0 && tableOf(table).getInteractiveColumnWidth(index) == 0) continue;
      tablesOf(table).optimizeColumnWidth(currentSideOf(table), index);
    }
  });
}

std::optional<YcTableFieldHit> YcTable::IdentifyFormatField(int x, int y) const {
  return call(*this, [&](ElementBinding& table) -> std::optional<YcTableFieldHit> {
    table.control().endLoading();
    // The point is given in the picture and has to be converted to the view before the search.
    const std::optional<TableField> hit =
        identifyTableField(table.control().view(), tableOf(table),
                           pictureOf(table.control()).inView(PicturePoint{x, y}));
    if (!hit) return {};
    return YcTableFieldHit{tableFormatOf(table, hit->entry), hit->field};
  });
}

}  // namespace gantt

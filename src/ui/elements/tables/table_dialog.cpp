/*
 * Lets the user edit the columns and rows of one table beside a preview. The columns are shown in
 * a grid whose rows are made on demand by columnAt, the rows of the table in an ordinary list
 * pane, and both change table_ directly. Column edits are made through free functions such as
 * copyColumn and swapColumns, after which the grid's selection is moved along where needed.
 * Formats are completed when the dialog opens and unused ones dropped on commit.
 */
#include "ui/elements/tables/table_dialog.h"

#include "app/appearance/tables/table.h"
#include "app/appearance/tables/table_editing.h"
#include "app/base/texts/number_text.h"
#include "ui/elements/tables/table_rows.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyTable;

enum DialogText {
  kCaption = 14630,
  kElements = 14633,
  kCopy = 14623,
  kRemove = 14624,
  kUp = 14625,
  kDown = 14626,
};

constexpr int kWidestColumn = 32767;

}  // namespace

RyTableModify::RyTableModify(EditContext& context, RyTable& table)
    : KlBADialog(context.dialog, context.textOf(kCaption, ElementType::table, {table.getName()}),
                 DialogId::editTable, {.help = true}),
      editing_(context),
      table_(table),
      columnGrid_(context, [this] { return table_.getNoOfColumns(); }),
      rows_(
          context, tableRows(table), [this] { return &table_; },
          [](app::RyAttribute& own) -> app::RyHandler& {
            return static_cast<RyTable&>(own).highlights();
          }),
      preview_(context.chart, [this] { return &table_; }) {
  // The panes are built before this runs, but they reach the table through callbacks or a
  // reference, so they work with the completed formats.
  completeFormats(table_);
}

RyTableModify::TableColumn* RyTableModify::columnAt(int row) {
  // Callers use the null pointer as a test for whether a row stands for a column, for instance
  // when nothing is selected.
  if (row < 0 || row >= table_.getNoOfColumns()) return nullptr;
  // An entry holds only the table and a number, so it stands for a position and stays usable when
  // columns are moved or removed. With none made yet, row 2 creates the entries 0, 1 and 2. They
  // are held by pointer, so their addresses survive the growth of the list.
  while (std::ssize(columns_) <= row) {
    columns_.push_back(
        std::make_unique<TableColumn>(table_, static_cast<int>(std::ssize(columns_))));
  }
  return columns_[row].get();
}

void RyTableModify::moveColumn(int by) {
  // The selection goes along with the moved column, so that it can be moved again at once. The
  // neighbour must exist, which the conditions of the two buttons see to.
  const int column = columnGrid_.getCurrentRow();
  swapColumns(table_, column, column + by);
  columnGrid_.setCurrentCell({columnGrid_.getCurrentColumn(), column + by});
}

// What the user types now is its width.
void RyTableModify::goToCopyOf(int column) {
  copyColumn(table_, column);
  columnGrid_.refresh();
  // The copy is the last column of the table, and cell 1 is Width, after No. at 0. The refresh
  // comes first, as the grid has one row more now.
  columnGrid_.setCurrentCell({1, table_.getNoOfColumns() - 1});
  columnGrid_.focus();
}

Layout RyTableModify::columnPane() {
  using In = Column<TableColumn>;
  const auto width = [](TableColumn& column) -> Value<int> {
    return {[&column] { return column.table.getInteractiveColumnWidth(column.number); },
            [&column](int to) { setColumnWidth(column.table, column.number, to); }};
  };
  // Widths are kept in thousandths of a centimetre: the widest, 32767, reads 32.767 cm, and a step
  // of 100 is 0.1 cm. A width of 0 is allowed.
  const KlBASpinControlInfo kCentimetres{u"%5.3f cm", 1000, 100, 0, kWidestColumn};
  columnGrid_.setColumns(bound<TableColumn>(
      {In::shown(u"No.", [](TableColumn& column) { return app::toText(column.number + 1); }),
       In::spin(u"Width", width, kCentimetres).width(90),
       In::shown(u"Title",  // by which one without a width is known
                 [](TableColumn& column) { return column.table.getColumnTitle(column.number); })
           .width(90)
           .takesRest()},
      [this](int row) { return columnAt(row); }));
  // Inserting means copying the current column, and needs a real column and a table without rows
  // of several lines.
  columnGrid_.onInsert = [this] {
    const int column = columnGrid_.getCurrentRow();
    if (columnAt(column) && !hasRowOfSeveralLines(table_)) goToCopyOf(column);
  };

  // The fields of a row with several lines don't follow the columns.
  const auto columnButton = [this](Icon icon, int toolTip, std::function<bool(int)> applies,
                                   std::function<void(int)> act) {
    // The current row is read anew both for the state of the button and for the click, so nothing
    // is kept from the time when the toolbar was built. The shared conditions are tested here, and
    // columnAt comes first, so that applies only sees existing columns.
    return iconButton(icon, editing_.textOf(toolTip, ElementType::column),
                      [this, act] { act(columnGrid_.getCurrentRow()); })
        .enabledIf([this, applies] {
          const int column = columnGrid_.getCurrentRow();
          return columnAt(column) && applies(column) && !hasRowOfSeveralLines(table_);
        });
  };
  return column(
      place(columnGrid_).grow(),
      toolbar(columnButton(
                  Icon::copy, kCopy,
                  [this](int) { return table_.getNoOfColumns() < app::kMaxTableColumns; },
                  [this](int column) { goToCopyOf(column); }),
              columnButton(
                  Icon::remove, kRemove, [this](int) { return table_.getNoOfColumns() > 1; },
                  [this](int column) { removeColumn(table_, column); }),
              columnButton(
                  Icon::up, kUp, [](int column) { return column > 0; },
                  [this](int) { moveColumn(-1); }),
              columnButton(
                  Icon::down, kDown, [this](int column) { return columnAt(column + 1) != nullptr; },
                  [this](int) { moveColumn(1); })));
}

Layout RyTableModify::content() {
  // Ties the preview and the list of rows together in both directions: the preview marks the
  // current row of the list, and a click on a row in it selects the element of that name in the
  // list.
  preview_.selected = [this] { return rows_.pane.grid().getCurrentRow(); };
  preview_.onSelect = [this](int row) { rows_.pane.select(rows_.list.getElement(row)->getName()); };

  std::vector<Layout> parts{
      row(group(editing_.textOf(kElements, ElementType::column), columnPane().grow()),
          group(u"Preview", place(preview_).grow()).grow())
          .grow(),
      group(editing_.textOf(kElements, ElementType::tableRow), rows_.content().grow()).grow()};
  // The switch for the +/- column is added only if the table has the tree view style when the
  // layout is built.
  if (table_.isTreeViewStyle()) {
    parts.push_back(
        check(u"+/- column manually", yesNo(table_, RyTable::kTreeViewStyleColumnManually)));
  }
  return controls::column(std::move(parts));
}

bool RyTableModify::commit() {
  // This waits until the commit, since a format that is unused in between may be needed again
  // while the user is still editing.
  dropUnusedFormats(table_);
  return true;
}

}  // namespace ui

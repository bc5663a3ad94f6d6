/*
 * Runs two grid dialogs, one for the subconditions of a filter and one for the values of a
 * subcondition whose operator takes a list. Each works on its own copy. Grid events arrive in
 * listener methods, which admit or refuse an editor, parse what was entered and pass it to take,
 * which stores it and shows the rows again. The base supplies row buttons, the empty last row and
 * the preparation of date editors. The first dialog opens the second from an operand cell and
 * stores its list as one operand.
 */
#include "ui/dialogs/filters/filter_dialogs.h"

#include <algorithm>

#include "app/base/dates/date_format.h"
#include "app/base/texts/resource_text.h"
#include "app/filters/literals.h"

namespace ui {

using app::FilterType;
using app::Operand;
using app::RyFilterValue;
using app::SingleOperand;

// The base

RyFltDlgBase::RyFltDlgBase(const DialogContext& context, TextView caption, DialogId id,
                           std::shared_ptr<const FilterCells> cells)
    : KlBADialog(context, caption, id, {.help = id == DialogId::editFilter}),
      cells_(std::move(cells)),
      grid_(context, this) {
  grid_.marksCurrentRow = true;
}

// Each button pairs a test of the current row, which enables it, with a change of the rows. The
// nouns and tool tips are all that differs between the dialogs.
Layout RyFltDlgBase::rowButtons(TextView noun, TextView up, TextView down) {
  // `change` answers the row that is the current one afterwards.
  const auto rowButton = [this](Icon icon, TextView toolTip, std::function<bool(int)> applies,
                                std::function<int(int)> change) {
    const auto act = [=, this] {
      // showRows has to come before setCurrentCell, because the new current row may not be in the
      // grid until then.
      const int row = change(grid_.getCurrentRow());
      showRows();
      grid_.setCurrentCell({0, row});
      grid_.focus();
    };
    return iconButton(icon, toolTip, act).enabledIf([=, this] {
      return applies(grid_.getCurrentRow());
    });
  };
  // False for the empty last row, so that row can't be copied, deleted or moved.
  const auto exists = [this](int row) { return row >= 0 && row < count(); };
  // Add changes no data: it goes to the empty row at index count(). Copy goes on to row + 1.
  // Delete keeps the index, which is then the following row: of three rows, deleting row 2 leaves
  // the empty one current. Up from row 2 swaps rows 1 and 2 and follows the moved row to 1.
  return toolbar(rowButton(
                     Icon::add, u"Add " + Text(noun), [](int) { return true; },
                     [this](int) { return count(); }),
                 rowButton(Icon::copy, u"Copy " + Text(noun), exists,
                           [this](int row) { return copyRow(row), row + 1; }),
                 rowButton(Icon::remove, u"Delete " + Text(noun), exists,
                           [this](int row) { return removeRow(row), row; }),
                 rowButton(
                     Icon::up, up, [=](int row) { return exists(row) && exists(row - 1); },
                     [this](int row) { return swapWithNext(row - 1), row - 1; }),
                 rowButton(
                     Icon::down, down, [=](int row) { return exists(row) && exists(row + 1); },
                     [this](int row) { return swapWithNext(row), row + 1; }));
}

// Brings the grid to count() + 1 rows, so 3 entries give 4 rows, and then writes all of them
// again. Row count() is the empty one, and rowShowing must cope with it.
void RyFltDlgBase::showRows() {
  while (grid_.getNoOfRows() <= count()) grid_.InsertItem();
  while (grid_.getNoOfRows() > count() + 1) grid_.DeleteItem(grid_.getNoOfRows() - 1);
  for (int row = 0; row <= count(); ++row) rowShowing(grid_, row);
}

// The kind belongs to the column, not to a cell. Where rows differ in type, it has to be set again
// for the cell that becomes current.
void RyFltDlgBase::editAsDate(int column, bool isDate) {
  grid_.setRyColumnType(column, isDate ? ColumnKind::dateTimeOrNone : ColumnKind::plain);
}

// The editor's text is in the default date format, whatever format is displayed. A present operand
// that is no date gives an empty text.
void RyFltDlgBase::prepareDateEditor(DateEditorInfo& info, const app::FilterField& field,
                                     const SingleOperand& present, bool withHourAndMinute) const {
  const auto* const date = std::get_if<app::FilterDate>(&present);
  info.dataFormat = app::kDefaultDateFormat;
  info.displayFormat = cells_->dateFormat(withHourAndMinute);
  info.fieldFormat = cells_->dateFormatOf(field);
  info.text = date ? app::convertDateToDateString(date->time) : Text();
}

// Reads the editor's data text, and stores with the time a mask that tells whether hour and minute
// count.
app::FilterDate RyFltDlgBase::dateOf(const DateChange& change, bool withHourAndMinute) {
  constexpr int kAnyBaseYear = 1970;  // the text has all digits of its year
  return {app::convertDateStringToDate(change.dataText, kAnyBaseYear),
          Text(app::makeDateMask(withHourAndMinute))};
}

// The subconditions

RyFilterEditDlg::RyFilterEditDlg(const DialogContext& context, const app::RyFilter& filter,
                                 const app::RyFilterHandler& handler, Role role)
    : RyFltDlgBase(context, app::formatText(u"Edit Filter \"%s\"", {filter.getName()}),
                   DialogId::editFilter, std::make_shared<FilterCells>(filter, handler)),
      role_(role),
      rows_(role == Role::editing ? filter.getEditedValues() : filter.getValueArr()),
      formerRows_(rows_),
      isCaseSensitive_(filter.isCaseSensitive()),
      wasCaseSensitive_(isCaseSensitive_),
      goesToNextInput_(role == Role::askingForInput) {}

Layout RyFilterEditDlg::content() {
  constexpr struct {
    TextView heading;
    int width;
  } kColumns[FilterRows::kColumns] = {
      {u"Fieldname", 170}, {u"Operator", 150}, {u"Comparison value", 200}, {u"And/Or", 80}};
  for (int column = 0; column < FilterRows::kColumns; ++column) {
    // Only comparison values can be typed; the other columns take theirs from the list.
    const Traits typing = column == FilterRows::kOperand ? Traits::none : Traits::readOnly;
    grid_.InsertColumn(column, kColumns[column].heading, kColumns[column].width,
                       Traits::dropDown | typing);
  }
  grid_.adjustColumnWidth(FilterRows::kOperand);
  showRows();

  // When input is asked for, the row buttons are hidden and case sensitivity is fixed, but hour
  // and minute can still be switched if there are dates.
  const auto edits = [this] { return role_ == Role::editing; };
  const Value<bool> exact{[this] { return rows_.comparesHourAndMinute(); },
                          [this](bool on) { rows_.compareHourAndMinute(on); }};
  return column(
      place(grid_).grow(),
      rowButtons(u"subcondition", u"Evaluate subcondition earlier", u"Evaluate subcondition later")
          .shownIf(edits),
      row(check(u"C&ompare hour/min", exact).enabledIf([this] { return rows_.hasDates(); }),
          check(u"&Case sensitive", value(isCaseSensitive_)).enabledIf(edits)));
}

// Compares with the state at the start, so a change that was undone again doesn't count.
bool RyFilterEditDlg::isModified() const {
  return values() != formerRows_.values() || isCaseSensitive_ != wasCaseSensitive_;
}

// When input is asked for, the first value still open is reported before the rows are checked. In
// editing, open inputs are no obstacle of their own. Any reason is shown and makes the result
// false.
bool RyFilterEditDlg::commit() {
  const std::optional<int> open = role_ == Role::editing ? std::nullopt : firstOpenInput();
  const std::optional<Text> reason = open ? incompleteLineMessage(*open) : rows_.check();
  if (reason) showMessage(home(), *reason);
  return !reason;
}

// The order of the test matters: while a cell is being edited, the flag isn't read and so stays
// set for a later refresh. Once editing has ended it is cleared, and the current cell moves a
// single time to the next open input, if there is one.
void RyFilterEditDlg::refresh() {
  if (!grid_.isEditing() && std::exchange(goesToNextInput_, false)) {
    if (const auto row = firstOpenInput()) grid_.setCurrentCell({FilterRows::kOperand, *row});
  }
  RyFltDlgBase::refresh();
}

std::optional<int> RyFilterEditDlg::firstOpenInput() const {
  for (int row = 0; row < count(); ++row) {
    if (rows_.at(row).inputBox == app::InputBox::open) return row;
  }
  return std::nullopt;
}

// The empty row accepts only a field name, which begins a new subcondition. When input is asked
// for, the rows as they were at the start decide, so a value already filled in can still be
// corrected. The row numbers agree because that role has no buttons to add, delete or move rows.
bool RyFilterEditDlg::mayEdit(CellPosition cell) const {
  if (!grid_.isValidCell(cell)) return false;
  if (cell.row >= count()) return cell.column == FilterRows::kField && role_ == Role::editing;
  return role_ == Role::editing || (cell.column == FilterRows::kOperand &&
                                    formerRows_.at(cell.row).inputBox == app::InputBox::open);
}

// mayEdit comes before the access to the row: it refuses the operand of the empty row, for which
// there is no subcondition yet.
bool RyFilterEditDlg::holdsDate(CellPosition cell) const {
  return cell.column == FilterRows::kOperand && mayEdit(cell) &&
         rows_.at(cell.row).field.type == FilterType::date && !rows_.at(cell.row).op.takesList();
}

// Fields and connections don't depend on the row, so they are answered before it is accessed; this
// lets the empty row offer its fields. Operators and operands depend on the type of the row's
// operator.
std::vector<RyFilterValue> RyFilterEditDlg::choicesFor(CellPosition cell) const {
  if (cell.column == FilterRows::kField) return cells_->fields();
  if (cell.column == FilterRows::kConnection) return {app::ConnOp::all, app::ConnOp::any};
  const app::Subcondition& one = rows_.at(cell.row);
  return cell.column == FilterRows::kOperator ? FilterCells::operators(one.op.type)
                                              : cells_->operands(one.op.type);
}

// No column is passed: the value itself has to tell which part of the row it replaces. When input
// is asked for, each entry also arranges the move to the next open one, which refresh carries out.
void RyFilterEditDlg::take(int row, const RyFilterValue& value) {
  rows_.set(row, value);
  goesToNextInput_ = role_ == Role::askingForInput;
  showRows();
}

// Starts with the items present, or with none if the operand isn't a list yet. The row changes
// only if the dialog answers true; otherwise its copy is dropped.
void RyFilterEditDlg::editList(int row) {
  const app::Subcondition& one = rows_.at(row);
  const auto* const list = std::get_if<app::OperandList>(&one.operand);
  RyFilterEditListDlg dialog(context(), cells_, one.field,
                             {one.op.type, list ? list->items : std::vector<SingleOperand>()},
                             rows_.comparesHourAndMinute());
  // The cell's place is relative to the grid, so both are added: a grid at x 100 and a cell at x
  // 30 open the dialog at 130.
  const Rect grid = grid_.boundsOnDesktop();
  const Rect cell = grid_.getCellRect({FilterRows::kOperand, row});
  dialog.openAt({grid.x + cell.x, grid.y + cell.y});
  if (dialog.doModalWithFont()) take(row, Operand(dialog.list()));
}

// The values lie in one sequence, row after row. With four columns, column 1 of row 2 is value 2 *
// 4 + 1 = 9.
void RyFilterEditDlg::rowShowing(KlBAGridCtrl&, int row) {
  for (int column = 0; column < FilterRows::kColumns; ++column) {
    grid_.setText({column, row},
                  cells_->show(values().getValue(row * FilterRows::kColumns + column)));
  }
}

// Deleting puts an empty date into a date cell; other cells are left alone here.
void RyFilterEditDlg::deleteRequested(KlBAGridCtrl&, CellPosition cell) {
  if (holdsDate(cell)) take(cell.row, Operand(SingleOperand(app::FilterDate())));
}

// The operand column takes the kind that the next cell needs before that cell becomes current,
// since each row may have a field of another type.
Answer RyFilterEditDlg::currentCellChanging(KlBAGridCtrl&, CellPosition cell) {
  editAsDate(FilterRows::kOperand, holdsDate(cell));
  return accept;
}

// Dates have the date editor and lists a dialog of their own, so neither is typed as text.
Answer RyFilterEditDlg::editorOpening(KlBAGridCtrl&, CellPosition cell) {
  return mayEdit(cell) && !holdsDate(cell) && !rows_.at(cell.row).op.takesList() ? accept : refuse;
}

// The type of the operator decides how the text is read. If it can't be read, the reason is handed
// back and the row stays as it was.
Answer RyFilterEditDlg::textChanging(KlBAGridCtrl&, TextChange& change) {
  const auto constant = cells_->parse(rows_.at(change.cell.row).op.type, change.text);
  if (!constant) {
    change.reason = invalidCellMessage(change.cell.column, change.cell.row);
    return refuse;
  }
  take(change.cell.row, Operand(*constant));
  return accept;
}

Answer RyFilterEditDlg::buttonShowing(KlBAGridCtrl&, const EditorRequest& request) {
  return mayEdit(request.cell) ? accept : refuse;
}

// For an operator with a list, the dialog takes the place of the drop-down list, which is
// therefore refused even after a successful edit. Other cells have their entries filled anew at
// each opening, because they can differ from row to row.
Answer RyFilterEditDlg::listOpening(KlBAGridCtrl&, CellPosition cell) {
  if (cell.column == FilterRows::kOperand && rows_.at(cell.row).op.takesList()) {
    editList(cell.row);
    return refuse;
  }
  ComboEntries& entries = grid_.getColumnDescription(cell.column).entries;
  entries.clear();
  for (const RyFilterValue& choice : choicesFor(cell)) {
    // The size before adding is the entry's index: 0 for the first. entryChosen uses it to find
    // the value again.
    entries.add({.text = cells_->show(choice), .data = entries.size()});
  }
  return accept;
}

// Builds the choices again instead of keeping them, so choicesFor must give the same order as when
// the list was opened.
Answer RyFilterEditDlg::entryChosen(KlBAGridCtrl&, const ComboSelection& selection) {
  take(selection.cell.row, choicesFor(selection.cell).at(selection.entry.data));
  return accept;
}

Answer RyFilterEditDlg::dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) {
  if (!holdsDate(info.cell)) return refuse;
  const app::Subcondition& one = rows_.at(info.cell.row);
  const auto* const present = std::get_if<SingleOperand>(&one.operand);
  // An operand that isn't a single value, such as a list, opens the editor empty.
  prepareDateEditor(info, one.field, present ? *present : SingleOperand(),
                    rows_.comparesHourAndMinute());
  return accept;
}

Answer RyFilterEditDlg::dateChanging(KlBAGridCtrl&, DateChange& change) {
  take(change.cell.row, Operand(SingleOperand(dateOf(change, rows_.comparesHourAndMinute()))));
  return accept;
}

// The list of values

RyFilterEditListDlg::RyFilterEditListDlg(const DialogContext& context,
                                         std::shared_ptr<const FilterCells> cells,
                                         const app::FilterField& field, app::OperandList list,
                                         bool withHourAndMinute)
    : RyFltDlgBase(context, u"{ ... }", DialogId::filterValueList, std::move(cells)),
      field_(field),
      list_(std::move(list)),
      withHourAndMinute_(withHourAndMinute) {}

Layout RyFilterEditListDlg::content() {
  grid_.look.showsHeading = false;
  grid_.InsertColumn(0, {}, 240);
  grid_.adjustColumnWidth(0);
  // All values share the type of the list, so the kind of the column is set once.
  editAsDate(0, list_.type == FilterType::date);
  showRows();
  return column(place(grid_).grow(), rowButtons(u"value", u"Move value up", u"Move value down"));
}

// The copy goes in before the row, which pushes the original to row + 1, where the Copy button
// then goes. Both are equal, so it looks as if the copy came after.
void RyFilterEditListDlg::copyRow(int row) {
  list_.items.insert(list_.items.begin() + row, SingleOperand(list_.items[row]));
}

// A value for the empty row, whose index is count(), first makes the list one longer. With 3
// items, row 3 becomes the fourth.
void RyFilterEditListDlg::take(int row, const SingleOperand& value) {
  if (row == count()) list_.items.emplace_back();
  list_.items.at(row) = value;
  showRows();
}

void RyFilterEditListDlg::rowShowing(KlBAGridCtrl&, int row) {
  grid_.setText({0, row}, row < count() ? cells_->show(Operand(list_.items[row])) : Text());
}

// Text that can't be read as the list's type is refused with a reason, before anything is added to
// the list.
Answer RyFilterEditListDlg::textChanging(KlBAGridCtrl&, TextChange& change) {
  const auto constant = cells_->parse(list_.type, change.text);
  if (!constant) {
    change.reason = invalidCellMessage(change.cell.column, change.cell.row);
    return refuse;
  }
  take(change.cell.row, *constant);
  return accept;
}

Answer RyFilterEditListDlg::dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) {
  const int row = info.cell.row;
  // The empty row has no item to read, so its editor starts without a date.
  prepareDateEditor(info, field_, row < count() ? list_.items[row] : SingleOperand(),
                    withHourAndMinute_);
  return accept;
}

Answer RyFilterEditListDlg::dateChanging(KlBAGridCtrl&, DateChange& change) {
  take(change.cell.row, dateOf(change, withHourAndMinute_));
  return accept;
}

}  // namespace ui

/*
 * Shows one record at a time as rows of a grid and collects the user's changes in records_. Text
 * that is typed, chosen from a list, spun or picked as a date goes through take(), which parses
 * it, stores the value and answers the text to show. Each row carries an index into fields_, so
 * showRecord() renews the rows and fields_ together. commit() checks everything, saves the display
 * settings and then applies the values. refresh() deals with a current record that has gone, which
 * the other methods leave to it.
 */
#include "ui/dialogs/records/record_dialog.h"

#include <algorithm>

#include "app/base/dates/date_format.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table.h"
#include "app/data/record_transfer.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/node_edit_data.h"
#include "app/settings/text_entries.h"
#include "platform/ui/controls/label.h"

namespace ui {
namespace {

struct RecordTextId {
  static constexpr int fields = 13000, values = 13001, visible = 15848;
  static constexpr int first = 11021, last = 11022, next = 11023, previous = 11024;
  static constexpr int markAll = 15851, markNone = 15852;
  // `position` is a pattern with two places: the number of the record, counted from 1, and how
  // many there are.
  static constexpr int position = 15168, invalidId = 15268;
};

struct RecordModeTexts {
  int caption;
  int title;
  DialogId id;
};

// Nodes and groups share a dialog ID and differ only in their texts.
RecordModeTexts textsOfMode(RecordMode mode) {
  constexpr RecordModeTexts kNodes{14391, 14394, DialogId::editDataRecord};
  constexpr RecordModeTexts kLinks{14392, 14395, DialogId::editLinkRecord};
  constexpr RecordModeTexts kGroups{14390, 14393, DialogId::editDataRecord};
  return mode == RecordMode::nodes ? kNodes : mode == RecordMode::links ? kLinks : kGroups;
}

Answer acceptOnlyIf(bool holds) { return holds ? Answer::accept : Answer::refuse; }

}  // namespace

// The base class reads `records` before it is moved into records_; the later initialisers must use
// records_, as settings() does. records_ therefore has to stay declared before texts_ and
// sortsFields_. New records get no Apply.
RyDCEditDialog::RyDCEditDialog(const DialogContext& context, EditedRecords records)
    : KlBADialog(context, app::loadString(textsOfMode(records.mode()).caption),
                 textsOfMode(records.mode()).id,
                 {.apply = !records.areNew(),
                  .help = true,
                  .textCategory = app::TextContext::recordDialog}),
      records_(std::move(records)),
      texts_(records_.chart().getProject()),
      sortsFields_(settings().getSortEntries()),
      grid_(context, this) {
  suppliedId = textsOfMode(records_.mode()).caption;
  // For links and groups the flags stay empty, which isVisible() takes as "everything is visible".
  if (records_.mode() != RecordMode::nodes) return;
  const auto* const table =
      records_.chart().getProject().getRyDataTableByContext(app::TableKind::mainData);
  visible_ = settings().getVisibleInDlgFlags();
  // The stored flags may not match the number of fields. With three flags and five fields,
  // positions 3 and 4 become visible; surplus flags are cut off.
  visible_.resize(table->getDataTableFieldCount(), true);
  // Taken after the resizing, so that the added flags alone don't make the dialog count as
  // modified.
  storedVisible_ = visible_;
}

app::RyNodeEditData& RyDCEditDialog::settings() const {
  return records_.chart().getProject().getNodeEditData();
}

// If this is false for nodes, showRecord() leaves out the rows of invisible fields instead of
// offering a check box for them.
bool RyDCEditDialog::choosesFields() const {
  return records_.mode() == RecordMode::nodes && settings().getShowAllFields();
}

bool RyDCEditDialog::isVisible(const RecordField& field) const {
  return field.position >= std::ssize(visible_) || visible_[field.position];
}

Layout RyDCEditDialog::content() {
  using Id = RecordTextId;
  grid_.marksCurrentRow = true;
  grid_.InsertColumn(kName, getSuppliedText(Id::fields), 180, Traits::readOnly);
  grid_.InsertColumn(kValue, getSuppliedText(Id::values), 260,
                     Traits::spin | Traits::takesEntryText | Traits::editsAtOnce);
  if (choosesFields()) {
    grid_.InsertColumn(kVisible, getSuppliedText(Id::visible), 50,
                       Traits::readOnly | Traits::checkBox | Traits::centredImage);
  }
  grid_.adjustColumnWidth(kValue);
  // Needs the columns above, and fills fields_, from which the next line takes the number of rows:
  // 2 fields still get 4 rows, and 30 get 16.
  showRecord();
  grid_.look.rows = std::clamp<int>(fields_.size(), 4, 16);

  const auto title = std::make_shared<Label>();
  title->isBold = true;
  // A record that has gone no longer has a name. The title therefore remembers its last text until
  // refresh() has moved on to another record.
  title->source = [this, last = std::make_shared<Text>()] {
    if (!records_.isCurrentGone()) *last = header();
    return *last;
  };
  const auto markButton = [this](Icon icon, int toolTipId, bool visible) {
    return iconButton(icon, getSuppliedText(toolTipId),
                      [=, this] { visible_.assign(visible_.size(), visible); })
        .shownIf([this] { return choosesFields(); });
  };
  return column(
      Layout(title).shownIf([source = title->source] { return !source().empty(); }),
      place(grid_).grow(),
      row(stepButton(Icon::first, Id::first, [] { return 0; }),
          stepButton(Icon::previous, Id::previous, [this] { return records_.index() - 1; }),
          stepButton(Icon::next, Id::next, [this] { return records_.index() + 1; }),
          stepButton(Icon::last, Id::last, [this] { return records_.size() - 1; }), space(),
          markButton(Icon::checkAll, Id::markAll, true),
          markButton(Icon::checkNone, Id::markNone, false)));
}

// `target` is evaluated at each use, so it follows the current index. leadsOn keeps moveTo()
// within range: on the first record "previous" gives -1, on the last one "next" gives size(), and
// "first" gives the index already shown, all of which disable the button.
Layout RyDCEditDialog::stepButton(Icon icon, int toolTipId, std::function<int()> target) {
  const auto leadsOn = [=, this] {
    return target() >= 0 && target() < records_.size() && target() != records_.index();
  };
  const auto step = [=, this] {
    records_.moveTo(target());
    showRecord();
  };
  return iconButton(icon, getSuppliedText(toolTipId), step).enabledIf(leadsOn);
}

// A single record without a name gets no title. For one of several, the position follows the name
// in brackets, or stands alone without them when there is no name, as with links.
Text RyDCEditDialog::header() const {
  const Text name = records_.name();
  if (name.empty() && records_.size() < 2) return {};
  const Text title = getSuppliedText(textsOfMode(records_.mode()).title) + u' ';
  const Text named = name.empty() ? Text() : title + u'"' + name + u'"';
  if (records_.size() < 2) return named;
  const Text position =
      title + app::formatText(getSuppliedText(RecordTextId::position),
                              {app::toText(records_.index() + 1), app::toText(records_.size())});
  return named.empty() ? position : named + u" (" + position + u')';
}

void RyDCEditDialog::showRecord() {
  // Read before the rows are deleted; the maximum turns "no current row" into the first one.
  const int row = std::max(grid_.getCurrentRow(), 0);
  grid_.DeleteAllItems();
  fields_ = records_.fields();
  // Has to happen before the rows are made, since they store indices into the filtered list.
  if (!choosesFields()) std::erase_if(fields_, [&](auto& field) { return !isVisible(field); });
  for (const RecordField& field : fields_) {
    const int added = grid_.InsertItem(KlBAGridCtrl::kAtEnd, field.name, &field - fields_.data());
    if (!field.isEditable) grid_.getCell({kValue, added}).textColor = Theme::kSoftInk;
    // Called directly to fill in the value and the check box of the new row.
    rowShowing(grid_, added);
  }
  sortFields();
  // Keeps the row number, not the field. If row 9 was current and only 6 rows are left, row 5
  // becomes current.
  if (!fields_.empty()) grid_.setCurrentCell({kValue, std::min(row, grid_.getNoOfRows() - 1)});
}

// Moves only the rows. fields_ keeps its order, because fieldAt() goes by the data of a row and
// not by its number.
void RyDCEditDialog::sortFields() {
  sortsFields_ ? grid_.sortByColumn(kName) : grid_.restoreRowOrder();
}

// The fields are still those of the former record.
void RyDCEditDialog::tellLost(const std::vector<std::pair<int, app::FieldValue>>& values) {
  const app::RyGlobalDataHolder& holder = context().holder;
  Text message = holder.getText(app::RefusalText::recordGone);
  for (const auto& [id, value] : values) {
    const auto field = std::ranges::find(fields_, id, &RecordField::id);
    // A field without a row, such as one left out as invisible, has no known kind here and is
    // shown as text.
    const Text text = texts_.show(field == fields_.end() ? FieldKind::text : field->kind, value);
    if (text.empty()) continue;
    message += u' ' + app::formatText(holder.getText(app::RefusalText::notStored), {text});
  }
  context().tell(message);
}

void RyDCEditDialog::refresh() {
  // Without the test of the size, an empty list would count as gone at each refresh and be told
  // again.
  if (records_.size() > 0 && records_.isCurrentGone()) {
    // Editing ends before the entries are dropped, since take() still accepts text for a record
    // that has gone, and dropGone() then returns it. The message comes before showRecord(), which
    // replaces the fields it needs.
    grid_.endTextEditing();
    tellLost(records_.dropGone());
    records_.size() == 0 ? end(false) : showRecord();
  }
  KlBADialog::refresh();
}

// A changed sort order doesn't count as a modification; commit() stores it along with the rest.
bool RyDCEditDialog::isModified() const {
  return records_.isModified() || visible_ != storedVisible_;
}

bool RyDCEditDialog::commit() {
  if (records_.isCurrentGone()) return false;  // which the next refresh tells
  // Here only other records can have gone, so the current one stays current, though its index may
  // shift.
  if (const auto lost = records_.dropGone(); !lost.empty()) tellLost(lost);
  // check() has made the offending record the current one, so it is shown before the message
  // appears.
  if (const std::optional<Text> reason = records_.check()) {
    showRecord();
    showMessage(home(), *reason);
    return false;
  }
  // The display settings are saved once the check has passed, even if the application then refuses
  // a record.
  settings().setSortEntries(sortsFields_);
  if (visible_ != storedVisible_) settings().setVisibleInDlgFlags(storedVisible_ = visible_);
  const bool isAccepted = records_.apply();
  // Applying may itself remove records. If the current one is among them, the entries stay for
  // refresh(), which tells the user and shows the next one.
  if (!records_.isCurrentGone()) records_.dropGone();
  if (isAccepted) return true;
  showRecord();
  showMessage(home(), context().holder.getText(app::RefusalText::notAccepted));
  return false;
}

// The grid

const RecordField& RyDCEditDialog::fieldAt(CellPosition cell) const {
  // Goes by the data stored in the name column, so it finds the right field after sorting too. The
  // row must exist.
  return fields_.at(grid_.getCellData({kName, cell.row}));
}

std::optional<Text> RyDCEditDialog::take(CellPosition cell, TextView typed, Text& reason) {
  const RecordField& field = fieldAt(cell);
  std::optional<app::FieldValue> value = texts_.parse(field.kind, typed, records_.get(field.id));
  // Text that doesn't parse is kept as typed for a record that has gone, so that tellLost() can
  // quote it.
  if (!value && records_.isCurrentGone()) value = Text(typed);
  if (value && records_.set(field.id, *value)) return texts_.show(field.kind, *value);
  const auto problem = field.kind == FieldKind::integer ? app::ValueMessage::notWhole
                                                        : app::ValueMessage::notDecimal;
  // A value that exists was refused by set(), because the link would lead to no node; without one,
  // the text could not be parsed.
  reason = value ? Text(app::loadString(RecordTextId::invalidId))
                 : reporter().formatMessageWithText(static_cast<int>(problem), typed);
  return std::nullopt;
}

Answer RyDCEditDialog::takeChosen(CellPosition cell, TextView text) {
  Text reason;
  return acceptOnlyIf(take(cell, text, reason).has_value());
}

void RyDCEditDialog::rowShowing(KlBAGridCtrl&, int row) {
  // The old contents stay in place until refresh() has dealt with the record.
  if (records_.isCurrentGone()) return;
  const RecordField& field = fieldAt({kName, row});
  grid_.setText({kValue, row}, texts_.show(field.kind, records_.get(field.id)));
  // The third column exists only if choosesFields() held when the grid was built.
  if (grid_.isValidCell({kVisible, row})) grid_.setCheck({kVisible, row}, isVisible(field));
}

// The column of values takes on the kind of its current cell.
Answer RyDCEditDialog::currentCellChanging(KlBAGridCtrl&, CellPosition cell) {
  // The validity is tested first, because fieldAt() needs an existing row.
  const bool isDate = grid_.isValidCell(cell) && fieldAt(cell).kind == FieldKind::date;
  grid_.setRyColumnType(kValue, isDate ? ColumnKind::dateTimeOrNone : ColumnKind::plain);
  return accept;
}

Answer RyDCEditDialog::headingClicked(KlBAGridCtrl&, int column) {
  if (column != kName) return refuse;
  sortsFields_ = !sortsFields_;
  sortFields();
  return accept;
}

void RyDCEditDialog::deleteRequested(KlBAGridCtrl&, CellPosition cell) {
  if (!grid_.isValidCell(cell) || cell.column != kValue) return;
  const RecordField& field = fieldAt(cell);
  // Stores the empty value directly, the same one that empty text gives for a date.
  if (field.isEditable && field.kind == FieldKind::date) records_.set(field.id, {});
}

Answer RyDCEditDialog::editorOpening(KlBAGridCtrl&, CellPosition cell) {
  const RecordField& field = fieldAt(cell);
  // A calendar can only be chosen from its list, while a link type can also be typed.
  return acceptOnlyIf(field.isEditable && field.kind != FieldKind::calendar);
}

Answer RyDCEditDialog::textChanging(KlBAGridCtrl&, TextChange& change) {
  const std::optional<Text> shown = take(change.cell, change.text, change.reason);
  if (shown) change.text = *shown;
  return acceptOnlyIf(shown.has_value());
}

void RyDCEditDialog::checkToggled(KlBAGridCtrl&, const CheckChange& former) {
  // `former` has the state before the click, hence the negation. The flag is found by the position
  // in the table, not by the row.
  visible_.at(fieldAt(former.cell).position) = !former.state;
}

Answer RyDCEditDialog::buttonShowing(KlBAGridCtrl&, const EditorRequest& request) {
  const RecordField& field = fieldAt(request.cell);
  if (!field.isEditable) return refuse;
  if (request.button == CellButton::dropDown) {
    return acceptOnlyIf(field.kind == FieldKind::linkType || field.kind == FieldKind::calendar);
  }
  // Buttons other than the list and the spin are offered for dates alone.
  if (request.button != CellButton::spin) return acceptOnlyIf(field.kind == FieldKind::date);
  // A number that the spin can't read would start again from 0.
  const KlBASpinControlInfo info = texts_.spinOf(field.kind);
  const bool isNumber = field.kind == FieldKind::integer || field.kind == FieldKind::decimal ||
                        field.kind == FieldKind::floatingPoint;
  return acceptOnlyIf(isNumber && std::holds_alternative<int>(readSpinValue(
                                      info, grid_.getText(request.cell), reporter())));
}

Answer RyDCEditDialog::listOpening(KlBAGridCtrl&, CellPosition cell) {
  // The entries belong to the whole column, so they are replaced for the kind of the cell that
  // opens.
  ComboEntries& entries = grid_.getColumnDescription(kValue).entries;
  entries.clear();
  for (const Text& choice : texts_.choices(fieldAt(cell).kind)) entries.add({.text = choice});
  return accept;
}

Answer RyDCEditDialog::entryChosen(KlBAGridCtrl&, const ComboSelection& selection) {
  // The shown text takes the same way as typed text; parse() turns the display name of a link type
  // back into its stored value.
  return takeChosen(selection.cell, selection.entry.text);
}

Answer RyDCEditDialog::spinPreparing(KlBAGridCtrl&, CellPosition cell, KlBASpinControlInfo& info) {
  info = texts_.spinOf(fieldAt(cell).kind);
  return accept;
}

Answer RyDCEditDialog::spinChanging(KlBAGridCtrl&, SpinChange& change) {
  return takeChosen(change.cell, change.text);
}

Answer RyDCEditDialog::dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) {
  const RecordField& field = fieldAt(info.cell);
  // parseFieldDate() reads the text that comes back in this same format, whatever format is
  // displayed.
  info.dataFormat = app::kDefaultDateFormat;
  const app::FieldValue value = records_.get(field.id);
  info.displayFormat = texts_.dateFormat(value);
  info.fieldFormat = field.dateFormat;
  info.text = app::toDisplayText(value);
  return acceptOnlyIf(field.isEditable);
}

Answer RyDCEditDialog::dateChanging(KlBAGridCtrl&, DateChange& change) {
  Text reason;
  const std::optional<Text> shown = take(change.cell, change.dataText, reason);
  if (shown) change.displayText = *shown;
  return acceptOnlyIf(shown.has_value());
}

}  // namespace ui

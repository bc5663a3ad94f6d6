#include "ui/elements/base/element_grid.h"

#include "app/base/dates/date_time.h"
#include "app/settings/date_texts.h"
#include "ui/controls/samples/highlight_dialogs.h"
#include "ui/elements/maps/map_dialog.h"

namespace ui {
namespace {

Text dateAsShown(const EditContext& context, const Text& stored, TextView format) {
  if (stored.empty()) return {};
  const auto date = app::KlBADateTime(stored, app::kDefaultDateFormat).getLocalTime();
  return date ? app::writeShownDate(context.holder(), *date, format) : stored;
}

}  // namespace

RyAssignmentDialogGridCtrl::RyAssignmentDialogGridCtrl(EditContext& context,
                                                       std::function<int()> rowCount)
    : RyGridCtrl(context.dialog, this), editing_(context), rowCount_(std::move(rowCount)) {
  marksCurrentRow = true;
  editMap = [&context](const MapValue& present) { return editMapReference(context, present); };
}

void RyAssignmentDialogGridCtrl::setColumns(std::vector<BoundColumn> columns) {
  columns_ = std::move(columns);
  for (const BoundColumn& column : columns_) {
    const int index =
        InsertColumn(kAtEnd, column.look.heading, column.look.width, column.look.traits);
    if (column.look.kind != ColumnKind::plain) setRyColumnType(index, column.look.kind);
    if (column.look.isMapped) setColumnMapped(index);
    if (column.look.takesRest) adjustColumnWidth(index);
  }
}

void RyAssignmentDialogGridCtrl::refresh() {
  const int count = rowCount_();
  while (getNoOfRows() < count) InsertItem();
  while (getNoOfRows() > count) DeleteItem(getNoOfRows() - 1, /*force=*/true);
  RyGridCtrl::refresh();
}

// What is shown

void RyAssignmentDialogGridCtrl::rowShowing(KlBAGridCtrl&, int row) {
  for (int column = 0; column < getNoOfColumns(); ++column) showCell({column, row});
}

void RyAssignmentDialogGridCtrl::showCell(CellPosition at) {
  const ColumnCell cell = cellAt(at);
  KlBAGridCell& shown = getCell(at);
  shown.icon = cell.icon;
  shown.enabled = cell.enabled;
  if (cell.map) shown.map = cell.map->get();
  if (!cell.get) return;
  const CellContent content = cell.get();
  if (const auto* const value = std::get_if<CellValue>(&content)) return setCellValue(at, *value);
  if (const auto* const isOn = std::get_if<bool>(&content); isOn && !cell.show) {
    shown.checked = *isOn;
  } else if (cell.show) {
    shown.text = cell.show(content);
  } else if (const auto* const number = std::get_if<int>(&content)) {
    shown.text = formatSpinValue(cell.limits, *number);
  } else {
    const Text& text = std::get<Text>(content);
    shown.text = cell.dateFormat.empty() ? text : dateAsShown(editing_, text, cell.dateFormat);
  }
}

void RyAssignmentDialogGridCtrl::drawCell(const KlBAGridCtrl&, const CellDrawInfo& info) {
  const ColumnCell cell = cellAt(info.cell);
  if (cell.paint) cell.paint(info);
}

Text RyAssignmentDialogGridCtrl::getToolTipText(const ToolTipRequest& request) const {
  const Text toolTip = cellAt(request.cell).toolTip;
  return toolTip.empty() ? RyGridCtrl::getToolTipText(request) : toolTip;
}

// What is changed

Answer RyAssignmentDialogGridCtrl::take(CellPosition at, const CellContent& content) {
  const ColumnCell cell = cellAt(at);
  if (!cell.enabled || !cell.set || !cell.set(content)) return refuse;
  if (onEdited) onEdited(at.row);
  return accept;
}

Answer RyAssignmentDialogGridCtrl::cellClicked(KlBAGridCtrl&, CellPosition cell) {
  if (isValidCell(cell) && onClick) onClick();
  return accept;
}

Answer RyAssignmentDialogGridCtrl::cellDoubleClicked(KlBAGridCtrl&, CellPosition cell) {
  if (isValidCell(cell) && onDoubleClick) onDoubleClick();
  return accept;
}

void RyAssignmentDialogGridCtrl::insertRequested(KlBAGridCtrl&, CellPosition) {
  if (onInsert) onInsert();
}

void RyAssignmentDialogGridCtrl::deleteRequested(KlBAGridCtrl&, CellPosition cell) {
  if (isValidCell(cell) && columns_.at(cell.column).look.kind == ColumnKind::dateTimeOrNone) {
    take(cell, Text());
  } else if (onDelete) {
    onDelete();
  }
}

Answer RyAssignmentDialogGridCtrl::editorOpening(KlBAGridCtrl&, CellPosition at) {
  const ColumnCell cell = cellAt(at);
  return cell.enabled && cell.set ? accept : refuse;
}

Answer RyAssignmentDialogGridCtrl::textChanging(KlBAGridCtrl&, TextChange& change) {
  const ColumnCell cell = cellAt(change.cell);
  if (!cell.get) return refuse;
  if (cell.read) {
    const std::variant<CellContent, Text> read = cell.read(change.text);
    if (const auto* const value = std::get_if<CellContent>(&read)) return take(change.cell, *value);
    change.reason = std::get<Text>(read);
    return refuse;
  }
  if (!std::holds_alternative<int>(cell.get())) return take(change.cell, change.text);
  const std::variant<int, Text> read = readSpinValue(cell.limits, change.text, reporterOf(*this));
  if (const auto* const number = std::get_if<int>(&read)) {
    change.text = formatSpinValue(cell.limits, *number);
    return take(change.cell, *number);
  }
  change.reason = std::get<Text>(read);
  return refuse;
}

Answer RyAssignmentDialogGridCtrl::checkToggling(KlBAGridCtrl&, const CheckChange& change) {
  return take(change.cell, change.state);
}

Answer RyAssignmentDialogGridCtrl::buttonShowing(KlBAGridCtrl&, const EditorRequest& request) {
  const ColumnCell cell = cellAt(request.cell);
  const bool isChoice = cell.show != nullptr;
  const bool acts = request.button == CellButton::icon       ? cell.map && cell.map->set
                    : request.button == CellButton::ellipsis ? cell.press || (cell.set && !isChoice)
                    : request.button == CellButton::dropDown ? cell.set && (cell.offer || !isChoice)
                                                             : cell.set != nullptr;
  return cell.enabled && acts ? accept : refuse;
}

Answer RyAssignmentDialogGridCtrl::buttonPressed(KlBAGridCtrl&, const EditorRequest& request) {
  const ColumnCell cell = cellAt(request.cell);
  if (request.button != CellButton::ellipsis || !cell.press) return accept;
  if (cell.enabled && cell.press() && onEdited) onEdited(request.cell.row);
  return refuse;  // it has been done
}

Answer RyAssignmentDialogGridCtrl::listOpening(KlBAGridCtrl&, CellPosition at) {
  const ColumnCell cell = cellAt(at);
  if (!cell.enabled || !cell.offer) return refuse;
  ComboEntries& entries = getColumnDescription(at.column).entries;
  entries.clear();
  for (const Choice<CellContent>& choice : cell.offer()) {
    const auto* const look = std::get_if<CellValue>(&choice.value);
    entries.add({choice.text, entries.size(), look ? *look : CellValue()});
  }
  return accept;
}

Answer RyAssignmentDialogGridCtrl::entryChosen(KlBAGridCtrl&, const ComboSelection& selection) {
  const ColumnCell cell = cellAt(selection.cell);
  const std::vector<Choice<CellContent>> choices =
      cell.offer ? cell.offer() : std::vector<Choice<CellContent>>();
  const auto index = static_cast<std::size_t>(selection.entry.data);
  return index < choices.size() ? take(selection.cell, choices[index].value) : refuse;
}

Answer RyAssignmentDialogGridCtrl::spinPreparing(KlBAGridCtrl&, CellPosition at,
                                                 KlBASpinControlInfo& info) {
  info = cellAt(at).limits;
  return accept;
}

Answer RyAssignmentDialogGridCtrl::spinChanging(KlBAGridCtrl&, SpinChange& change) {
  return take(change.cell, change.value);
}

Answer RyAssignmentDialogGridCtrl::valueChanging(KlBAGridCtrl&, ValueChange& change) {
  return take(change.cell, change.value);
}

void RyAssignmentDialogGridCtrl::offerMaps(CellPosition cell, HighlightDialog& dialog) {
  if (cellAt(cell).offersMaps) dialog.editMapping = mappingEditor(editing_);
}

Answer RyAssignmentDialogGridCtrl::lineDialogOpening(KlBAGridCtrl&, CellPosition cell,
                                                     RyLineTypeDialog& dialog) {
  if (cellAt(cell).offersNoLine) dialog.typeChoices = usualLineTypes();
  return offerMaps(cell, dialog), accept;
}

Answer RyAssignmentDialogGridCtrl::patternDialogOpening(KlBAGridCtrl&, CellPosition cell,
                                                        RyPatternDialog& dialog) {
  return offerMaps(cell, dialog), accept;
}

Answer RyAssignmentDialogGridCtrl::mapChanging(KlBAGridCtrl&, CellPosition at, MapValue& map) {
  const ColumnCell cell = cellAt(at);
  if (!cell.enabled || !cell.map) return refuse;
  cell.map->set(map);
  if (onEdited) onEdited(at.row);
  return accept;
}

Answer RyAssignmentDialogGridCtrl::dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) {
  const ColumnCell cell = cellAt(info.cell);
  if (!cell.enabled || !cell.get) return refuse;
  info.dataFormat = app::kDefaultDateFormat;
  info.displayFormat = cell.dateFormat;
  info.text = std::get<Text>(cell.get());
  return accept;
}

Answer RyAssignmentDialogGridCtrl::dateChanging(KlBAGridCtrl&, DateChange& change) {
  return take(change.cell, change.dataText);
}

// All rows at once

bool RyAssignmentDialogGridCtrl::canApplyToAll() const {
  const CellPosition current = getCurrentCell();
  if (!isValidCell(current) || getNoOfRows() < 2 ||
      !columns_.at(current.column).look.appliesToAll) {
    return false;
  }
  const ColumnCell cell = cellAt(current);
  return cell.get && cell.set && cell.enabled;
}

void RyAssignmentDialogGridCtrl::applyToAll(ApplyTo which) {
  const CellPosition source = getCurrentCell();
  const ColumnCell cell = cellAt(source);
  const CellContent content = cell.get();
  for (CellPosition at{source.column, 0}; at.row < getNoOfRows(); ++at.row) {
    if (at.row == source.row) continue;
    const ColumnCell target = cellAt(at);
    if (!target.enabled && target.set && which == ApplyTo::allRows) target.set(content);
    if (take(at, content) == Answer::refuse || !cell.map) continue;
    MapValue map = cell.map->get();
    mapChanging(*this, at, map);
  }
}

Layout RyAssignmentDialogGridCtrl::applyToAllButton(TextView toolTip) {
  return iconButton(Icon::applyToAll, toolTip, [this] { applyToAll(); }).enabledIf([this] {
    return canApplyToAll();
  });
}

}  // namespace ui

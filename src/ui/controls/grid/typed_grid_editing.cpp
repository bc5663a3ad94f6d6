/*
 * Opens the editor that suits the kind of the current cell and brings its result back. Buttons
 * lead to the kind's open function, which shows a picker, a dialog or a date editor; the outcome
 * goes through offerValue, offerDate or openMap, which ask the listener before they write and then
 * call changed. Rows and columns may come and go while a dialog or the listener runs, so cells are
 * remembered as anchors and looked up again before they are written.
 */
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "ui/controls/grid/typed_grid.h"
#include "ui/controls/pickers/date_time_ctrl.h"
#include "ui/controls/pickers/font_dialogs.h"
#include "ui/controls/samples/highlight_dialogs.h"

namespace ui {
namespace {

// A text that the listener has left is that of the cell, and so in the layout for the user.
void setUpDateEditor(RyDateTimeCtrl& editor, const DateEditorInfo& info, bool isOfCell) {
  editor.setDisplayLayout(info.displayFormat, info.fieldFormat);
  editor.setValueLayout(info.dataFormat);
  editor.setRangeText({info.minimum, info.maximum});
  // Tries the display layout first, then the data layout. With hh:mm shown and hhmmss as data, a
  // cell's 14:30 is read at once, and 143000 at the second attempt. The data layout is put back in
  // either case, as getValueText is read later.
  if (isOfCell) editor.setValueLayout(info.displayFormat);
  const bool isRead = editor.setValueText(info.text);
  editor.setValueLayout(info.dataFormat);
  if (!isRead) editor.setValueText(info.text);
}

}  // namespace

// What opens an editor

void RyGridCtrl::onEditorButton(CellButton button) {
  if (button == CellButton::icon) return openMap();
  if (const auto open = currentKind().open) (this->*open)(button);
}

void RyGridCtrl::openDropDown() {
  if (!isValidCell(getCurrentCell())) return;
  const Kind& kind = currentKind();
  if (kind.open == &RyGridCtrl::openCalendar) return startDateTimeEdit();
  const Traits traits = kind.traits | getColumnType(getCurrentColumn());
  // The second button comes first, so a font cell opens its palette and not the font dialog. Lists
  // have neither this nor an arrow in their kind, so for them the column's own traits decide
  // between dropDown and ellipsis.
  pressEditorButton(hasAny(kind.traits, Traits::secondButton)  ? CellButton::second
                    : hasAny(kind.traits, Traits::arrowButton) ? CellButton::arrow
                    : hasAny(traits, Traits::dropDown)         ? CellButton::dropDown
                                                               : CellButton::ellipsis);
}

void RyGridCtrl::activateCurrentCell() {
  const auto open = currentKind().open;
  if (open != &RyGridCtrl::openCalendar && open != &RyGridCtrl::openColors) {
    KlBAGridCtrl::activateCurrentCell();
  }
}

// The click marks a part of the date.
void RyGridCtrl::onCurrentCellClicked(const Input& input) {
  const std::shared_ptr<RyDateTimeCtrl> editor = openDateEditor();
  if (!editor) return;
  // The editor expects positions relative to itself: a click at x 130 in an editor that starts at
  // 100 becomes 30.
  const Input click{.at = {input.at.x - editor->bounds().x, input.at.y - editor->bounds().y}};
  editor->press(click);
  editor->release(click);
}

bool RyGridCtrl::keyDown(const Input& input) {
  const CellPosition cell = getCurrentCell();
  const bool steps = (input.key == Key::up || input.key == Key::down) && !opensDropDown(input);
  if (!steps || !isIdle() || currentKind().open != &RyGridCtrl::openSymbols ||
      !isCellEnabled(cell)) {
    return KlBAGridCtrl::keyDown(input);
  }
  // Without a symbol in the cell, or without a next one, nothing changes, but the key still counts
  // as handled and does not reach the base class.
  const std::optional<SymbolValue> symbol = getCellValue<SymbolValue>(cell);
  const std::optional<int> next =
      symbol ? portSymbolAfter(currentKind().symbols(), symbol->code, input.key == Key::up ? -1 : 1)
             : std::nullopt;
  if (next) offerValue(cell, SymbolValue{*next});
  return true;
}

// A date is typed at once over the one that is there.
bool RyGridCtrl::type(TextView text) {
  const bool isDate = isIdle() && currentKind().open == &RyGridCtrl::openCalendar;
  const std::shared_ptr<RyDateTimeCtrl> editor = isDate ? openDateEditor() : nullptr;
  return editor ? editor->type(text) : KlBAGridCtrl::type(text);
}

void RyGridCtrl::offerValue(std::optional<CellPosition> cell, CellValue value) {
  if (!cell || !isValidCell(*cell)) return;
  ValueChange change{*cell, std::move(value)};
  // The listener may move or remove rows, so from here on only the position that ifAccepted
  // returns is valid. What change holds after the question is what gets written.
  cell = ifAccepted(*cell, [&] { return listener().valueChanging(*this, change); });
  if (!cell) return;
  // What the owner has written on the former colour is no longer true.
  if (std::holds_alternative<ColorValue>(change.value)) setText(*cell, {});
  // This follows the clearing of the text, because for colour 0 in a column that allows none it
  // writes the words for that, which would otherwise be erased.
  setCellValue(*cell, std::move(change.value));
  changed();
}

// Colours, fonts and symbols

void RyGridCtrl::openPalette(Argb present, const ColorOffer& offer) {
  app::RyClient& client = context_.holder.getGfClient();
  dropDown(colors_, present == 0 ? vocabulary::Color::none : client.getColorIndex(present), offer);
}

void RyGridCtrl::openColors(CellButton) {
  const Kind& kind = currentKind();
  openPalette(getCellValue<ColorValue>(getCurrentCell()).value_or(ColorValue()).color,
              {kind.has(Kind::translucent),
               Text(kind.has(Kind::orNone) ? notSpecifiedText() : TextView())});
}

void RyGridCtrl::colorPicked(int index) {
  becomeIdle();
  const CellPosition cell = getCurrentCell();
  const Argb color = context_.holder.getGfClient().getGFCOLOR(index);
  // One palette serves colour cells and the text colour of fonts, and the kind tells them apart.
  // For a font, its other parts are kept.
  if (currentKind().kind != ColumnKind::font) return offerValue(cell, ColorValue{color});
  FontValue font = getCellValue<FontValue>(cell).value_or(FontValue());
  font.textColor = color;
  offerValue(cell, font);
}

void RyGridCtrl::openFont(CellButton button) {
  const CellPosition cell = getCurrentCell();
  FontValue font = getCellValue<FontValue>(cell).value_or(FontValue());
  if (button == CellButton::second) return openPalette(font.textColor, {});
  const Anchor anchor = anchorAt(cell);
  if (!ifAccepted(cell, [&] { return listener().fontDialogOpening(*this, cell, font); })) return;
  RyFontDialogCaller dialog(context_.desktop, {font.face, font.size, font.style});
  if (!dialog.run()) return;
  const app::RyTool::FontAttributes& chosen = dialog.getFont();
  // The dialog yields face, size and style, so both colours are carried over. If the cell has gone
  // meanwhile, find gives nothing and offerValue returns at once.
  offerValue(find(anchor), FontValue{chosen.name, chosen.size, chosen.style, font.textColor,
                                     font.backgroundColor});
}

void RyGridCtrl::openSymbols(CellButton) {
  constexpr SymbolValue kNoSymbol{-1};
  dropDown(symbols_, currentKind().symbols(),
           getCellValue<SymbolValue>(getCurrentCell()).value_or(kNoSymbol).code);
}

// Highlights and maps

void RyGridCtrl::openLineDialog(CellButton) {
  RyLineTypeDialog dialog(context_, *getCellHighlight(getCurrentCell()));
  runHighlightDialog(dialog,
                     [&] { return listener().lineDialogOpening(*this, getCurrentCell(), dialog); });
}

void RyGridCtrl::openPatternDialog(CellButton) {
  RyPatternDialog dialog(context_, *getCellHighlight(getCurrentCell()));
  dialog.offersAllColors = currentKind().has(Kind::translucent);
  dialog.allowsNotSpecified = currentKind().has(Kind::orNone);
  runHighlightDialog(
      dialog, [&] { return listener().patternDialogOpening(*this, getCurrentCell(), dialog); });
}

void RyGridCtrl::runHighlightDialog(HighlightDialog& dialog, const std::function<Answer()>& ask) {
  const Anchor anchor = anchorAt(getCurrentCell());
  // Taken before the listener can touch the dialog, so its changes count as differences too. A
  // cell without a highlight compares with the default one, and confirming that unchanged leaves
  // the cell as it was.
  const HighlightValue former = getCellHighlight(getCurrentCell());
  if (ifAccepted(getCurrentCell(), ask) && dialog.doModalWithFont() &&
      !dialog.getHighlight().isEqual(*former)) {
    offerValue(find(anchor), std::make_shared<const app::RyHighlight>(dialog.getHighlight()));
  }
}

void RyGridCtrl::openMap() {
  if (!editMap || !getColumnDescription(getCurrentColumn()).isMapped) return;
  const Anchor anchor = anchorAt(getCurrentCell());
  // The map is passed as a copy, since a reference into the cell would dangle if rows changed
  // while editMap runs.
  std::optional<MapValue> map = editMap(MapValue(getCell(getCurrentCell()).map));
  std::optional<CellPosition> cell = find(anchor);
  if (!map || !cell) return;
  cell = ifAccepted(*cell, [&] { return listener().mapChanging(*this, *cell, *map); });
  if (!cell) return;
  getCell(*cell).map = *map;
  changed();
}

// Dates

void RyGridCtrl::openCalendar(CellButton) {
  if (const std::shared_ptr<RyDateTimeCtrl> editor = openDateEditor()) editor->openCalendar();
}

// Null for another kind of cell, and after a refusal.
std::shared_ptr<RyDateTimeCtrl> RyGridCtrl::openDateEditor() {
  // These run before currentKind is asked, so that the kind is that of the cell which is current
  // afterwards.
  if (!desktop() || !endTextEditing() || !readCurrentRow()) return nullptr;
  const Kind& kind = currentKind();
  if (kind.open != &RyGridCtrl::openCalendar) return nullptr;

  const auto editor = std::make_shared<RyDateTimeCtrl>(context_.holder);
  editor->mayBeEmpty = kind.has(Kind::orNone);
  DateEditorInfo info{getCurrentCell(), editor->getValueLayout(),
                      kind.has(Kind::timeOnly) ? u"hh:mm:ss" : u"DD.MM.YYYY hh:mm:ss",
                      getText(getCurrentCell())};
  if (!staysCurrent([&] { return listener().dateEditorOpening(*this, info); })) return nullptr;
  setUpDateEditor(*editor, info, info.text == getText(getCurrentCell()));

  const auto change = std::make_shared<DateChange>(DateChange{getCurrentCell(), {}, {}});
  // Ending the edit first lets closed fill the shared change, which calendarClosed then reports;
  // without a new date its texts stay empty. The function holds the change and not the editor, as
  // an editor that owned itself would not be freed.
  editor->onCloseUp = [this, change] {
    endTextEditing();
    listener().calendarClosed(*this, *change);
  };
  // The former date is read after the set-up, so an edit that ends on the same date offers nothing
  // and leaves the cell's text alone.
  const auto closed = [this, editor, change, former = editor->getDate()](bool keeps) {
    if (!keeps || editor->getDate() == former) return;
    *change = {getCurrentCell(), editor->getDisplayText(), editor->getValueText()};
    offerDate(*change);
  };
  openEditor(editor, closed, /*hidesButtons=*/true);
  return editor;
}

void RyGridCtrl::offerDate(DateChange& change) {
  const auto cell = ifAccepted(change.cell, [&] { return listener().dateChanging(*this, change); });
  if (!cell) return;
  setText(*cell, change.displayText);
  changed();
}

}  // namespace ui

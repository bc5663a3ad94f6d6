/*
 * Gives grid columns a kind and looks up in one table what that kind means: the column's traits,
 * who paints its cells, what opens their editor and what their tool tips say. setRyColumnType
 * stores the kind and adds the traits; drawing, tool tips and editing later find the table row and
 * call the member function in it, if there is one. The values lie in the cells as a variant, and a
 * painter draws nothing for a type it does not expect. The marked row is held as an anchor, which
 * follows it when rows move.
 */
#include "ui/controls/grid/typed_grid.h"

#include <algorithm>
#include <utility>

#include "app/base/texts/color_text.h"
#include "app/base/texts/resource_text.h"
#include "app/elements/highlight.h"
#include "app/settings/symbolic_names.h"
#include "platform/ui/controls/pickers/font_dialog.h"
#include "ui/controls/pickers/font_dialogs.h"

namespace ui {
namespace {

enum CellTip { fontColorTip = 11004, fontStyleTip = 11005, colorTip = 14508, mappingTip = 14509 };

constexpr Argb kMarkedRow = 0xFFE9F1F9;

}  // namespace

RyGridCtrl::RyGridCtrl(const DialogContext& context, GridListener* listener)
    : KlBAGridCtrl(listener), context_(context), painter_(context.holder), colors_(context.holder) {
  colors_.onCancel = symbols_.onCancel = [this] { becomeIdle(); };
  colors_.onChoose = [this](int index) { colorPicked(index); };
  symbols_.onChoose = [this](int code) {
    becomeIdle();
    offerValue(getCurrentCell(), SymbolValue{code});
  };
}

// The kinds of columns

const RyGridCtrl::Kind& RyGridCtrl::describe(ColumnKind kind) {
  using enum ColumnKind;
  using G = RyGridCtrl;
  constexpr Traits painted = Traits::readOnly | Traits::ownerDrawn | Traits::framedFocus;
  constexpr Traits picked = painted | Traits::arrowButton;
  constexpr Traits listed = painted | Traits::ownerDrawnEntries;
  constexpr Traits inDialog = painted | Traits::ellipsisButton;
  constexpr Traits dated = Traits::readOnly | Traits::arrowButton;
  constexpr int translucent = Kind::translucent, orNone = Kind::orNone, timeOnly = Kind::timeOnly;
  // What a row leaves out is null or 0, and callers test the function pointers before they call.
  // Options are bits: translucentColorOrNone has 1 | 2 = 3, so has(orNone) tests 3 & 2 and is
  // true, while has(timeOnly) tests 3 & 4 and is false.
  static constexpr Kind kKinds[] = {
      {plain, Traits::none},
      {color, picked, &G::paintColor, &G::openColors, &G::colorToolTip},
      {colorOrNone, picked, &G::paintColor, &G::openColors, &G::colorToolTip, orNone},
      {translucentColor, picked, &G::paintColor, &G::openColors, &G::colorToolTip, translucent},
      {translucentColorOrNone, picked, &G::paintColor, &G::openColors, &G::colorToolTip,
       translucent | orNone},
      {font, inDialog | Traits::secondButton, nullptr, &G::openFont, &G::fontToolTip},
      {fontWithoutColor, inDialog, nullptr, &G::openFont, &G::fontToolTip},
      {lineList, listed, &G::paintLine},
      {lineDialog, inDialog, &G::paintLine, &G::openLineDialog},
      {patternList, listed, &G::paintPattern},
      {patternDialog, inDialog, &G::paintPattern, &G::openPatternDialog},
      {translucentPatternDialog,
       inDialog,
       &G::paintPattern,
       &G::openPatternDialog,
       {},
       translucent},
      {patternDialogOrNone, inDialog, &G::paintPattern, &G::openPatternDialog, {}, orNone},
      {position, listed, &G::paintPosition},
      {predecessorSymbol, picked, &G::paintSymbol, &G::openSymbols},
      {successorSymbol, picked, &G::paintSymbol, &G::openSymbols, {}, Kind::successor},
      {layerShape, listed, &G::paintLayerShape},
      {dataTable, Traits::readOnly | Traits::takesEntryText},
      {dateTime, dated, {}, &G::openCalendar},
      {dateTimeOrNone, dated, {}, &G::openCalendar, {}, orNone},
      {time, dated, {}, &G::openCalendar, {}, timeOnly},
      {timeOrNone, dated, {}, &G::openCalendar, {}, timeOnly | orNone},
  };
  // The result is used without a test for the end of the table, so a new ColumnKind needs its row
  // above before a column can have it.
  return *std::ranges::find(kKinds, kind, &Kind::kind);
}

// The row of plain has no painter, opener or tool tip, so callers can ask for the current cell's
// kind without first checking that there is such a cell.
const RyGridCtrl::Kind& RyGridCtrl::kindAt(CellPosition cell) const {
  return describe(isValidCell(cell) ? getColumnDescription(cell.column).kind : ColumnKind::plain);
}

void RyGridCtrl::setRyColumnType(int column, ColumnKind kind) {
  // The former traits go before the new ones come. Both color and font have readOnly, for
  // instance, and taking the old traits away last would strip the new kind of it.
  const ColumnKind former = std::exchange(getColumnDescription(column).kind, kind);
  removeColumnType(column, completed(describe(former).traits));
  // The traits of plain are none, which setColumnType takes as an order to remove all of them,
  // even the iconButton from setColumnMapped.
  if (kind != ColumnKind::plain) setColumnType(column, describe(kind).traits);
}

void RyGridCtrl::setColumnMapped(int column) {
  getColumnDescription(column).isMapped = true;
  setColumnType(column, Traits::iconButton);
}

void RyGridCtrl::fillDataTableCombo(int column, const std::vector<Choice<int>>& choices) {
  getColumnDescription(column).entries.clear();
  for (const Choice<int>& choice : choices) addComboEntry(column, {choice.text, choice.value});
}

// Values

void RyGridCtrl::setCellValue(CellPosition at, CellValue value) {
  KlBAGridCell& cell = getCell(at);
  if (auto* const font = std::get_if<FontValue>(&value)) {
    const FontValue usual;
    if (font->face.empty()) font->face = usual.face;
    if (font->size < 1) font->size = usual.size;
    // Styles count from 1, as styleOf takes style - 1 for its bits. A 0 would become -1 there,
    // with all bits set, and show as bold and italic.
    if (font->style < 1) font->style = usual.style;
    cell.text = app::toText(font->size) + u" pt, " + font->face;
  } else if (const auto* const color = std::get_if<ColorValue>(&value);
             color && kindAt(at).has(Kind::orNone)) {
    // Colour 0 stands for none. Where the kind allows that, the cell says so in words, and loses
    // its text with a real colour; other colour columns keep the text they have.
    cell.text = color->color == 0 ? notSpecifiedText() : TextView();
  }
  // This comes last because font and color point into value, which must not be read after the
  // move.
  cell.value = std::move(value);
}

void RyGridCtrl::setCellHighlight(CellPosition cell, const app::RyHighlight& highlight) {
  setCellValue(cell, std::make_shared<const app::RyHighlight>(highlight));
}

HighlightValue RyGridCtrl::getCellHighlight(CellPosition cell) const {
  // A value of another type and a null pointer both lead to the default, so the result is never
  // null and the dialogs can dereference it at once.
  if (HighlightValue own = getCellValue<HighlightValue>(cell).value_or(nullptr)) return own;
  const auto usual = std::make_shared<app::RyHighlight>();
  usual->setDefaults();
  return usual;
}

// Patterns are listed once, whatever the colours of a cell.
int RyGridCtrl::presentEntry(CellPosition cell) const {
  const ComboEntries& entries = getColumnDescription(cell.column).entries;
  const CellValue& value = getCell(cell).value;
  if (!kindAt(cell).paint) return KlBAGridCtrl::presentEntry(cell);
  for (int index = 0; index < entries.size(); ++index) {
    if (entries.at(index).value == value) return index;
  }
  // Reached only when no entry is equal. A FillLook is then matched by its pattern alone: in a
  // list of patterns 3 and 5, a cell with pattern 5 in other colours gets index 1. For other
  // values own is null, and the loop ends before its first step.
  const auto* const own = std::get_if<FillLook>(&value);
  for (int index = 0; own && index < entries.size(); ++index) {
    const auto* const listed = std::get_if<FillLook>(&entries.at(index).value);
    if (listed && listed->pattern == own->pattern) return index;
  }
  return -1;
}

void RyGridCtrl::onComboSelection(const ComboSelection& selection) {
  if (kindAt(selection.cell).paint) setCellValue(selection.cell, selection.entry.value);
}

// Rows

void RyGridCtrl::setMarkedRow(std::optional<int> row) {
  const Anchor former = std::exchange(marked_, anchorAt({0, row.value_or(-1)}));
  // The serial tells a different row, the position tells the same row in another place. Marking a
  // row again where it already stands marked therefore calls nobody.
  if (marked_.row != former.row || marked_.formerly.row != former.formerly.row) {
    onMarkedRowChanged(getMarkedRow());
  }
}

std::optional<int> RyGridCtrl::getMarkedRow() const {
  const std::optional<int> row = findRow(marked_);
  // Written even in a const method, because groundOf asks for the mark while painting and
  // setMarkedRow compares with this position. It is -1 once the row has gone.
  marked_.formerly.row = row.value_or(-1);
  return row;
}

void RyGridCtrl::resetCurrentCell() {
  if (marksCurrentRow) marked_ = {};
  KlBAGridCtrl::resetCurrentCell();
}

void RyGridCtrl::onCurrentCellChanged() {
  if (marksCurrentRow) setMarkedRow(getCurrentRow());
}

// How cells look

Argb RyGridCtrl::groundOf(CellPosition at) const {
  // The first that applies wins: the background in a font value, a colour of the cell or a greyed
  // column, the mark, the usual ground. The mark thus does not cover a colour set for a single
  // cell.
  const KlBAGridCell& cell = getCell(at);
  const auto* const font = std::get_if<FontValue>(&cell.value);
  if (font && font->backgroundColor) return font->backgroundColor;
  const bool hasOwn = cell.bkColor || hasColumnType(at.column, Traits::greyed);
  if (!hasOwn && at.row == getMarkedRow()) return kMarkedRow;
  return KlBAGridCtrl::groundOf(at);
}

TextStyle RyGridCtrl::styleOf(CellPosition cell) const {
  TextStyle style = KlBAGridCtrl::styleOf(cell);
  if (const Argb swatch = getCellValue<ColorValue>(cell).value_or(ColorValue()).color) {
    style.color = inkOn(swatch);
  } else if (const std::optional<FontValue> font = getCellValue<FontValue>(cell)) {
    style.font = fillLogFont({font->face, font->size, font->style});
    if (fontPreview.usualHeight) style.font.size = theme().font.size;
    // Style 1 gives bits 0, neither bold nor italic. The theme is asked for the face that goes
    // with these bits, so that a bold font gets the bold face in the preview too.
    if (const int bits = font->style - 1; fontPreview.usualFace) {
      style.font.face = theme().styled(bits & FontChoice::kBold, bits & FontChoice::kItalic).face;
    }
    if (font->textColor) style.color = font->textColor;
  }
  return style;
}

Icon RyGridCtrl::buttonIconOf(CellPosition cell) const {
  if (!getColumnDescription(cell.column).isMapped) return KlBAGridCtrl::buttonIconOf(cell);
  return getCell(cell).map.index >= 0 ? Icon::mapped : Icon::unmapped;
}

void RyGridCtrl::drawCellContents(const CellDrawInfo& info) {
  const Kind& kind = kindAt(info.cell);
  if (!kind.paint) return;
  Rect area = inset(info.area, theme().scaled(4), theme().scaled(3));
  --area.height;  // the line below the row
  (this->*kind.paint)({kind.kind, getCell(info.cell).value, info.graphics, area, info.style});
}

void RyGridCtrl::drawComboItem(const EntryDrawInfo& info) {
  const GridColumn& column = getColumnDescription(info.column);
  if (const auto paint = describe(column.kind).paint) {
    (this->*paint)({column.kind, column.entries.at(info.index).value, info.graphics,
                    inset(info.area, 0, theme().scaled(3)), info.style});
  }
}

// Where its button does not tell of the map.
void RyGridCtrl::onCellDrawn(const CellDrawInfo& info) {
  const KlBAGridCell& cell = getCell(info.cell);
  // The icon button already tells whether there is a map, but it counts only on the current cell
  // and while its rectangle is not empty.
  const bool showsButton =
      info.cell == getCurrentCell() && !getButtonRect(CellButton::icon).empty();
  if (!getColumnDescription(info.cell.column).isMapped || cell.map.index < 0 || !cell.enabled ||
      showsButton) {
    return;
  }
  const int side = theme().iconSize();
  // The corner is worked out in mirrored terms and then mirrored back, so one calculation serves
  // both reading directions. With a right edge of 180 and a side of 16, x is 163, which leaves one
  // pixel free.
  const Rect place = mirrored(info.area);
  drawIcon(info.graphics, *this, Icon::mappedCorner,
           mirrored({place.right() - side - 1, place.y, side, side}), Theme::kAccent);
}

void RyGridCtrl::paintColor(const Sample& sample) {
  const auto* const value = std::get_if<ColorValue>(&sample.value);
  if (value && value->color != 0) paintFramedSwatch(sample.graphics, sample.area, value->color);
}

void RyGridCtrl::paintLine(const Sample& sample) {
  if (const auto* const line = std::get_if<LineLook>(&sample.value)) {
    painter_.draw(sample.graphics, sample.area, *line, sample.style);
  } else if (const auto* const of = std::get_if<HighlightValue>(&sample.value); of && *of) {
    painter_.draw(sample.graphics, sample.area, painter_.lineOf(**of), sample.style);
  }
}

void RyGridCtrl::paintPattern(const Sample& sample) {
  if (const auto* const look = std::get_if<FillLook>(&sample.value)) {
    painter_.draw(sample.graphics, sample.area, *look, sample.style);
  } else if (const auto* const of = std::get_if<HighlightValue>(&sample.value); of && *of) {
    painter_.draw(sample.graphics, sample.area, painter_.fillOf(**of), sample.style);
  }
}

void RyGridCtrl::paintPosition(const Sample& sample) {
  if (const auto* const point = std::get_if<vocabulary::NinePoint>(&sample.value)) {
    drawNinePoint(sample.graphics, *this, *point, sample.area);
  }
}

void RyGridCtrl::paintSymbol(const Sample& sample) {
  if (const auto* const symbol = std::get_if<SymbolValue>(&sample.value)) {
    // The kind decides whether the code is looked up among the predecessor or the successor
    // symbols, which is why a sample carries it.
    const Icon icon = iconOfPortSymbol(describe(sample.kind).symbols(), symbol->code);
    drawIcon(sample.graphics, *this, icon, sample.area);
  }
}

void RyGridCtrl::paintLayerShape(const Sample& sample) {
  if (const auto* const form = std::get_if<LayerForm>(&sample.value)) {
    painter_.draw(sample.graphics, sample.area, *form, sample.style);
  }
}

// Tool tips

Text RyGridCtrl::getToolTipText(const ToolTipRequest& request) const {
  // Answered before the kind is asked, since a column of whatever kind can be mapped and the
  // kind's own tip would otherwise speak for this button.
  if (request.button == CellButton::icon && getColumnDescription(request.cell.column).isMapped) {
    return Text(app::loadString(mappingTip));
  }
  const auto toolTip = kindAt(request.cell).toolTip;
  return toolTip ? (this->*toolTip)(request) : request.text;
}

Text RyGridCtrl::textOfValue(int column, const CellValue& value) const {
  if (const auto* const of = std::get_if<HighlightValue>(&value); of && *of) {
    const bool isLine = getColumnDescription(column).kind == ColumnKind::lineDialog;
    return isLine ? painter_.textOf(painter_.lineOf(**of)) : painter_.textOf(painter_.fillOf(**of));
  }
  if (const auto* const point = std::get_if<vocabulary::NinePoint>(&value))
    return app::RyDefineMapper::inWords(app::YCDefineContext::referencePoint, int(*point));
  if (const auto* const symbol = std::get_if<SymbolValue>(&value)) return app::toText(symbol->code);
  // For each type in the variant the compiler checks whether the painter has a textOf; a type
  // without one yields an empty text. A new type of value thus needs an overload there or a case
  // above.
  return std::visit(
      [this](const auto& look) {
        if constexpr (requires { painter_.textOf(look); }) return painter_.textOf(look);
        return Text();
      },
      value);
}

Text RyGridCtrl::colorToolTip(const ToolTipRequest& request) const {
  if (request.button) return Text(app::loadString(colorTip));
  // Words written on the colour come before the colour's own name; a cell with neither gives an
  // empty tip.
  const Text text = getText(request.cell);
  const Argb color = getCellValue<ColorValue>(request.cell).value_or(ColorValue()).color;
  return text.empty() && color != 0 ? app::KlBATool::getColorString(color) : text;
}

Text RyGridCtrl::fontToolTip(const ToolTipRequest& request) const {
  if (!request.button) return request.text;
  return Text(app::loadString(request.button == CellButton::second ? fontColorTip : fontStyleTip));
}

}  // namespace ui

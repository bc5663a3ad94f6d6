#pragma once

#include "ui/controls/dialog/dialog.h"
#include "ui/controls/grid/grid.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/pickers/symbol_picker.h"

namespace ui {

class HighlightDialog;
class RyDateTimeCtrl;

// The grid of the application's dialogs, whose columns may hold more than texts:
//
//   ColumnKind     its cells hold   and are edited in
//   …color…        ColorValue       the palette
//   font           FontValue        the font dialog, and the palette for the text's colour
//   lineList       LineLook         the column's list; see `addValueEntries`
//   patternList    FillLook         likewise
//   position       NinePoint        likewise
//   layerShape     LayerForm        likewise
//   …Dialog…       HighlightValue   the line or the pattern dialog
//   …Symbol        SymbolValue      the symbol picker, or with Up and Down
//   dataTable      their text       the column's list; see `fillDataTableCombo`
//   date…, time…   their text       a date picker
class RyGridCtrl : public KlBAGridCtrl {
 public:
  explicit RyGridCtrl(const DialogContext& context, GridListener* listener = nullptr);

  // What font cells take from the dialog's font, in the place of their own.
  struct FontPreview {
    bool usualHeight = false;
    bool usualFace = false;
  };
  FontPreview fontPreview;
  bool marksCurrentRow = false;  // also while the focus is elsewhere
  // Lets the user choose another map, for the button of a mapped column. Nothing after Cancel.
  std::function<std::optional<MapValue>(const MapValue&)> editMap;

  // ---- Columns. They get the traits that their kind needs.

  void setRyColumnType(int column, ColumnKind kind);
  void setColumnMapped(int column);

  template <class Look>
  void addValueEntries(int column, const std::vector<Look>& looks) {
    ComboEntries& entries = getColumnDescription(column).entries;
    for (const Look& look : looks) entries.add({.data = entries.size(), .value = look});
  }
  // With fields or tables, as `listFields` and `listTables` give them.
  void fillDataTableCombo(int column, const std::vector<Choice<int>>& choices);

  // ---- Values

  void setCellValue(CellPosition cell, CellValue value);  // and the text that goes with it
  template <class T>
  std::optional<T> getCellValue(CellPosition cell) const {
    const T* const value = std::get_if<T>(&getCell(cell).value);
    return value ? std::optional(*value) : std::nullopt;
  }
  void setCellHighlight(CellPosition cell, const app::RyHighlight& highlight);  // a copy of it
  HighlightValue getCellHighlight(CellPosition cell) const;  // without one, a default one

  // ---- Rows

  // The mark goes with its row, wherever that moves. A row that is not there is none.
  void setMarkedRow(std::optional<int> row);
  std::optional<int> getMarkedRow() const;
  void resetCurrentCell() override;

  // ---- In the user's name

  void startDateTimeEdit() { openDateEditor(); }
  void openDropDown() override;
  void activateCurrentCell() override;

 protected:
  virtual void onMarkedRowChanged(std::optional<int> /*row*/) {}

  void onCurrentCellChanged() override;
  void onCurrentCellClicked(const Input& input) override;
  void onEditorButton(CellButton button) override;
  void onComboSelection(const ComboSelection& selection) override;
  int presentEntry(CellPosition cell) const override;
  Text getToolTipText(const ToolTipRequest& request) const override;
  Text textOfValue(int column, const CellValue& value) const override;
  Argb groundOf(CellPosition cell) const override;
  TextStyle styleOf(CellPosition cell) const override;
  Icon buttonIconOf(CellPosition cell) const override;
  void drawCellContents(const CellDrawInfo& info) override;
  void drawComboItem(const EntryDrawInfo& info) override;
  void onCellDrawn(const CellDrawInfo& info) override;
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;

 private:
  // A value, and where it is painted.
  struct Sample {
    ColumnKind kind;
    const CellValue& value;
    Graphics& graphics;
    Rect area;
    const TextStyle& style;
  };
  // One row of the table of kinds.
  struct Kind {
    enum Option { translucent = 1, orNone = 2, timeOnly = 4, successor = 8 };

    ColumnKind kind;
    Traits traits;
    void (RyGridCtrl::*paint)(const Sample&) = nullptr;
    void (RyGridCtrl::*open)(CellButton) = nullptr;
    Text (RyGridCtrl::*toolTip)(const ToolTipRequest&) const = nullptr;
    int options = 0;

    bool has(Option option) const { return options & option; }
    PortSymbols symbols() const {
      return has(successor) ? PortSymbols::successor : PortSymbols::predecessor;
    }
  };
  static const Kind& describe(ColumnKind kind);
  const Kind& kindAt(CellPosition cell) const;  // plain where there is no cell
  const Kind& currentKind() const { return kindAt(getCurrentCell()); }

  void paintColor(const Sample& sample);
  void paintLine(const Sample& sample);
  void paintPattern(const Sample& sample);
  void paintPosition(const Sample& sample);
  void paintSymbol(const Sample& sample);
  void paintLayerShape(const Sample& sample);

  Text colorToolTip(const ToolTipRequest& request) const;
  Text fontToolTip(const ToolTipRequest& request) const;

  // typed_grid_editing.cpp
  void openColors(CellButton);
  void openFont(CellButton button);
  void openLineDialog(CellButton);
  void openPatternDialog(CellButton);
  void openSymbols(CellButton);
  void openCalendar(CellButton);
  void openMap();
  void openPalette(Argb present, const ColorOffer& offer);
  void colorPicked(int index);
  void runHighlightDialog(HighlightDialog& dialog, const std::function<Answer()>& ask);
  std::shared_ptr<RyDateTimeCtrl> openDateEditor();
  void offerDate(DateChange& change);
  void offerValue(std::optional<CellPosition> cell, CellValue value);

  DialogContext context_;
  RyLayerPainter painter_;
  RyColorPickerPopup colors_;
  RyPortSymbolPicker symbols_;
  mutable Anchor marked_;  // kept up to date, so that it is searched for only once
};

}  // namespace ui

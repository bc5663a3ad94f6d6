#pragma once

#include "ui/controls/dialog/spin.h"
#include "ui/controls/grid/cell.h"
#include "ui/controls/grid/column.h"

namespace ui {

class KlBAGridCtrl;
class RyLineTypeDialog;
class RyPatternDialog;

enum class Answer { accept, refuse };

struct EditorRequest {
  CellPosition cell;
  CellButton button;
};

struct TextChange {
  CellPosition cell;
  Text text;
  Text reason = {};  // for a refusal
};

struct CheckChange {
  CellPosition cell;
  bool state;
};

struct ComboSelection {
  CellPosition cell;
  ComboEntry entry;
  int index;
};

struct SpinChange {
  CellPosition cell;
  int value;
  Text text;
};

struct ValueChange {
  CellPosition cell;
  CellValue value;
};

struct CellDrawInfo {
  CellPosition cell;
  Graphics& graphics;  // clipped to the cell
  Rect area;           // without its buttons; its ground is painted
  TextStyle style;
};

struct EntryDrawInfo {
  int column;
  int index;
  Graphics& graphics;
  Rect area;
  TextStyle style;
};

struct ToolTipRequest {
  CellPosition cell;                 // may be a heading
  std::optional<CellButton> button;  // under the pointer
  Text text;                         // at first that of the cell, if it is cut
};

struct DateEditorInfo {
  CellPosition cell;
  Text dataFormat;
  Text displayFormat;
  Text text;
  Text minimum = {};
  Text maximum = {};
  Text fieldFormat = {};  // that of a data field, in which a date may be typed too
};

struct DateChange {
  CellPosition cell;
  Text displayText;
  Text dataText;
};

// Hears what the user does in a grid, and may refuse it. A record that is not const may be changed,
// and the grid goes on with that.
//
// Except while drawing, a listener may change or refill the grid. What was asked about is then done
// to the same cell wherever that has gone, and not at all when it is no more.
class GridListener {
 public:
  using enum Answer;
  virtual ~GridListener() = default;

  // After each input for the rows in sight, and before a cell is edited for its row: where cells
  // mirror other data, they are read here.
  virtual void rowShowing(KlBAGridCtrl&, int /*row*/) {}

  // ---- Mouse and keys

  // The grid has the new one already. It is none when the last row has been deleted.
  virtual Answer currentCellChanging(KlBAGridCtrl&, CellPosition) { return accept; }
  virtual Answer cellClicked(KlBAGridCtrl&, CellPosition) { return accept; }  // none: beside all
  virtual Answer cellDoubleClicked(KlBAGridCtrl&, CellPosition) { return accept; }
  virtual Answer headingClicked(KlBAGridCtrl&, int /*column*/) { return accept; }
  virtual Answer keyPressed(KlBAGridCtrl&, const Input&) { return accept; }
  virtual void insertRequested(KlBAGridCtrl&, CellPosition) {}  // by the Insert key
  virtual void deleteRequested(KlBAGridCtrl&, CellPosition) {}
  virtual Answer toolTipShowing(KlBAGridCtrl&, ToolTipRequest&) { return accept; }

  // ---- Texts

  virtual Answer editorOpening(KlBAGridCtrl&, CellPosition) { return accept; }
  // A refusal keeps the editor open.
  virtual Answer textChanging(KlBAGridCtrl&, TextChange&) { return accept; }
  virtual void textRefused(KlBAGridCtrl& grid, const TextChange& change);  // shows the reason
  // Also after Escape. A refusal brings back the former text, and opens the editor again.
  virtual Answer editorClosed(KlBAGridCtrl&, CellPosition) { return accept; }
  // In the place of `textChanging`, on the line for new rows.
  virtual Answer rowAdding(KlBAGridCtrl&, TextChange&) { return accept; }

  // ---- Check boxes

  virtual Answer checkToggling(KlBAGridCtrl&, const CheckChange& /*toCome*/) { return accept; }
  virtual void checkToggled(KlBAGridCtrl&, const CheckChange& /*former*/) {}
  // In the place of `checkToggling`, in a RyCheckBoxGridCtrl.
  virtual Answer optionToggling(KlBAGridCtrl&, int /*item*/, bool /*toCome*/) { return accept; }

  // ---- Buttons and lists

  // Asked after each input. A refused button can't be pressed by keys either.
  virtual Answer buttonShowing(KlBAGridCtrl&, const EditorRequest&) { return accept; }
  virtual Answer buttonPressed(KlBAGridCtrl&, const EditorRequest&) { return accept; }
  virtual Answer listOpening(KlBAGridCtrl&, CellPosition) { return accept; }
  virtual Answer entryChosen(KlBAGridCtrl&, const ComboSelection&) { return accept; }
  // Before each step, with the settings of the column. A refusal leaves those as they are.
  virtual Answer spinPreparing(KlBAGridCtrl&, CellPosition, KlBASpinControlInfo&) { return accept; }
  virtual Answer spinChanging(KlBAGridCtrl&, SpinChange&) { return accept; }

  // ---- Drawing, where a column is owner-drawn

  virtual void drawCell(const KlBAGridCtrl&, const CellDrawInfo&) {}
  virtual void drawEntry(const KlBAGridCtrl&, const EntryDrawInfo&) {}

  // ---- The typed columns of a RyGridCtrl

  // The user has chosen a colour, a font, a symbol, or a highlight in a dialog.
  virtual Answer valueChanging(KlBAGridCtrl&, ValueChange&) { return accept; }
  virtual Answer mapChanging(KlBAGridCtrl&, CellPosition, MapValue&) { return accept; }
  virtual Answer fontDialogOpening(KlBAGridCtrl&, CellPosition, FontValue&) { return accept; }
  virtual Answer lineDialogOpening(KlBAGridCtrl&, CellPosition, RyLineTypeDialog&) {
    return accept;
  }
  virtual Answer patternDialogOpening(KlBAGridCtrl&, CellPosition, RyPatternDialog&) {
    return accept;
  }
  virtual Answer dateEditorOpening(KlBAGridCtrl&, DateEditorInfo&) { return accept; }
  virtual Answer dateChanging(KlBAGridCtrl&, DateChange&) { return accept; }
  // The texts are empty when the date is the same as before.
  virtual void calendarClosed(KlBAGridCtrl&, const DateChange&) {}
};

}  // namespace ui

#pragma once

#include "ui/elements/base/columns.h"

namespace ui {

class EditContext;

// Shows rows as its columns describe them, and writes what the user changes. It keeps no values:
// the rows in sight are read after each input.
class RyAssignmentDialogGridCtrl final : public RyGridCtrl, private GridListener {
 public:
  RyAssignmentDialogGridCtrl(EditContext& context, std::function<int()> rowCount);

  void setColumns(std::vector<BoundColumn> columns);
  std::function<void(int row)> onEdited;  // after each change
  std::function<void()> onClick;          // on a cell
  std::function<void()> onDoubleClick;
  std::function<void()> onInsert;  // the Insert key
  std::function<void()> onDelete;  // the Delete key, where it doesn't empty a date

  // What the column makes of the row now.
  ColumnCell cellAt(CellPosition cell) const { return columns_.at(cell.column).at(cell.row); }
  // As when the user has changed it.
  Answer take(CellPosition cell, const CellContent& content);

  // Copies the value of the current cell, and its map, to all rows in which that can be edited, or
  // to the others too: there it waits until they can.
  enum class ApplyTo { editableRows, allRows };
  bool canApplyToAll() const;
  void applyToAll(ApplyTo which = ApplyTo::editableRows);
  Layout applyToAllButton(TextView toolTip);

  void refresh() override;
  Text getToolTipText(const ToolTipRequest& request) const override;

 private:
  void showCell(CellPosition at);

  void rowShowing(KlBAGridCtrl&, int row) override;
  void drawCell(const KlBAGridCtrl&, const CellDrawInfo& info) override;
  Answer cellClicked(KlBAGridCtrl&, CellPosition cell) override;
  Answer cellDoubleClicked(KlBAGridCtrl&, CellPosition cell) override;
  void insertRequested(KlBAGridCtrl&, CellPosition cell) override;
  void deleteRequested(KlBAGridCtrl&, CellPosition cell) override;
  Answer editorOpening(KlBAGridCtrl&, CellPosition cell) override;
  Answer textChanging(KlBAGridCtrl&, TextChange& change) override;
  Answer checkToggling(KlBAGridCtrl&, const CheckChange& change) override;
  Answer buttonShowing(KlBAGridCtrl&, const EditorRequest& request) override;
  Answer buttonPressed(KlBAGridCtrl&, const EditorRequest& request) override;
  Answer listOpening(KlBAGridCtrl&, CellPosition cell) override;
  Answer entryChosen(KlBAGridCtrl&, const ComboSelection& selection) override;
  Answer spinPreparing(KlBAGridCtrl&, CellPosition cell, KlBASpinControlInfo& info) override;
  Answer spinChanging(KlBAGridCtrl&, SpinChange& change) override;
  Answer valueChanging(KlBAGridCtrl&, ValueChange& change) override;
  Answer lineDialogOpening(KlBAGridCtrl&, CellPosition cell, RyLineTypeDialog& dialog) override;
  Answer patternDialogOpening(KlBAGridCtrl&, CellPosition cell, RyPatternDialog& dialog) override;
  void offerMaps(CellPosition cell, HighlightDialog& dialog);
  Answer mapChanging(KlBAGridCtrl&, CellPosition cell, MapValue& map) override;
  Answer dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) override;
  Answer dateChanging(KlBAGridCtrl&, DateChange& change) override;

  EditContext& editing_;
  std::function<int()> rowCount_;
  std::vector<BoundColumn> columns_;
};

}  // namespace ui

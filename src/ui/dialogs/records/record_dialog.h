#pragma once

#include "ui/controls/grid/typed_grid.h"
#include "ui/dialogs/records/edited_records.h"

namespace app {
class RyNodeEditData;
}

namespace ui {

// Edits the records of nodes, links or groups, one at a time, in a grid of fields and values.
// Nothing is written before Apply or OK. It closes when all of its records have gone, and tells
// what was entered for them.
class RyDCEditDialog final : public KlBADialog, private GridListener {
 public:
  RyDCEditDialog(const DialogContext& context, EditedRecords records);

  Text header() const;  // Node "2" (Node 2 of 3)

 private:
  enum Column { kName, kValue, kVisible };

  Layout content() override;
  Layout stepButton(Icon icon, int toolTipId, std::function<int()> target);
  bool isModified() const override;
  bool commit() override;
  void refresh() override;

  app::RyNodeEditData& settings() const;
  bool choosesFields() const;  // it has the column "Visible"
  bool isVisible(const RecordField& field) const;
  void showRecord();
  void tellLost(const std::vector<std::pair<int, app::FieldValue>>& values);
  void sortFields();
  const RecordField& fieldAt(CellPosition cell) const;
  // What the cell is to show for it; or nothing, and the reason.
  std::optional<Text> take(CellPosition cell, TextView typed, Text& reason);
  Answer takeChosen(CellPosition cell, TextView text);

  void rowShowing(KlBAGridCtrl&, int row) override;
  Answer currentCellChanging(KlBAGridCtrl&, CellPosition cell) override;
  Answer headingClicked(KlBAGridCtrl&, int column) override;
  void deleteRequested(KlBAGridCtrl&, CellPosition cell) override;
  Answer editorOpening(KlBAGridCtrl&, CellPosition cell) override;
  Answer textChanging(KlBAGridCtrl&, TextChange& change) override;
  void checkToggled(KlBAGridCtrl&, const CheckChange& former) override;
  Answer buttonShowing(KlBAGridCtrl&, const EditorRequest& request) override;
  Answer listOpening(KlBAGridCtrl&, CellPosition cell) override;
  Answer entryChosen(KlBAGridCtrl&, const ComboSelection& selection) override;
  Answer spinPreparing(KlBAGridCtrl&, CellPosition cell, KlBASpinControlInfo& info) override;
  Answer spinChanging(KlBAGridCtrl&, SpinChange& change) override;
  Answer dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) override;
  Answer dateChanging(KlBAGridCtrl&, DateChange& change) override;

  EditedRecords records_;
  FieldTexts texts_;
  std::vector<RecordField> fields_;  // the data of a row is an index into these
  std::vector<bool> visible_;        // by the position of a field of the nodes
  std::vector<bool> storedVisible_;
  bool sortsFields_;
  RyGridCtrl grid_;
};

}  // namespace ui

/*
 * Declares a base for dialogs that edit rows in a grid, and two dialogs built on it. The base
 * moves, copies and deletes rows through four virtual methods, so each dialog can keep its rows in
 * its own form: one in FilterRows, the other in an operand list. Both receive the grid's events as
 * its listener. Callers read the result from values(), isCaseSensitive() or list() after the
 * dialog has run.
 */
#pragma once

#include "ui/controls/grid/typed_grid.h"
#include "ui/dialogs/filters/filter_model.h"

namespace ui {

// A grid whose rows are added, copied, deleted and moved. Below them lies an empty one, in which
// the next is begun.
class RyFltDlgBase : public KlBADialog, protected GridListener {
 protected:
  RyFltDlgBase(const DialogContext& context, TextView caption, DialogId id,
               std::shared_ptr<const FilterCells> cells);

  // Without the empty row, so it is also that row's index.
  virtual int count() const = 0;
  virtual void copyRow(int row) = 0;
  virtual void removeRow(int row) = 0;
  // Needs a row after this one: row + 1 must be less than count().
  virtual void swapWithNext(int row) = 0;

  Layout rowButtons(TextView noun, TextView up, TextView down);
  // Has to follow each change of the rows, as the grid holds only texts made from them.
  void showRows();
  void editAsDate(int column, bool isDate);
  void prepareDateEditor(DateEditorInfo& info, const app::FilterField& field,
                         const app::SingleOperand& present, bool withHourAndMinute) const;
  static app::FilterDate dateOf(const DateChange& change, bool withHourAndMinute);

  // Shared, because the dialog for a list uses the same cells as the one that opens it.
  std::shared_ptr<const FilterCells> cells_;
  RyGridCtrl grid_;
};

// The subconditions of a filter. It changes only its own copy of them.
class RyFilterEditDlg final : public RyFltDlgBase {
 public:
  // To ask for input, only the values "<input>" can be edited, and all of them have to be.
  enum class Role { editing, askingForInput };
  // The role also chooses what is copied: getEditedValues() for editing, getValueArr() to ask for
  // input.
  RyFilterEditDlg(const DialogContext& context, const app::RyFilter& filter,
                  const app::RyFilterHandler& handler, Role role);

  const app::RyFilterValueArr& values() const { return rows_.values(); }
  bool isCaseSensitive() const { return isCaseSensitive_; }
  bool isModified() const override;

 private:
  Layout content() override;
  bool commit() override;
  void refresh() override;

  int count() const override { return rows_.size(); }
  void copyRow(int row) override { rows_.copy(row); }
  void removeRow(int row) override { rows_.remove(row); }
  void swapWithNext(int row) override { rows_.swapWithNext(row); }

  bool mayEdit(CellPosition cell) const;
  bool holdsDate(CellPosition cell) const;
  // The first row whose input is still open, or nothing when all are filled in.
  std::optional<int> firstOpenInput() const;
  std::vector<app::RyFilterValue> choicesFor(CellPosition cell) const;
  void take(int row, const app::RyFilterValue& value);
  void editList(int row);

  void rowShowing(KlBAGridCtrl&, int row) override;
  void deleteRequested(KlBAGridCtrl&, CellPosition cell) override;
  Answer currentCellChanging(KlBAGridCtrl&, CellPosition cell) override;
  Answer editorOpening(KlBAGridCtrl&, CellPosition cell) override;
  Answer textChanging(KlBAGridCtrl&, TextChange& change) override;
  Answer buttonShowing(KlBAGridCtrl&, const EditorRequest& request) override;
  Answer listOpening(KlBAGridCtrl&, CellPosition cell) override;
  Answer entryChosen(KlBAGridCtrl&, const ComboSelection& selection) override;
  Answer dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) override;
  Answer dateChanging(KlBAGridCtrl&, DateChange& change) override;

  Role role_;
  FilterRows rows_;
  // Initialized from rows_, so it must stay declared after it. It serves to detect changes and to
  // know which operands were open at the start.
  const FilterRows formerRows_;
  bool isCaseSensitive_;
  const bool wasCaseSensitive_;
  // Set at the start and after each entry when input is asked for; refresh clears it once no cell
  // is being edited.
  bool goesToNextInput_;
};

// The values of a subcondition with "in" or "not in" for this field.
class RyFilterEditListDlg final : public RyFltDlgBase {
 public:
  RyFilterEditListDlg(const DialogContext& context, std::shared_ptr<const FilterCells> cells,
                      const app::FilterField& field, app::OperandList list, bool withHourAndMinute);

  const app::OperandList& list() const { return list_; }

 private:
  Layout content() override;

  int count() const override { return static_cast<int>(list_.items.size()); }
  void copyRow(int row) override;
  // The row must exist; the button is disabled on the empty one.
  void removeRow(int row) override { list_.items.erase(list_.items.begin() + row); }
  void swapWithNext(int row) override { std::swap(list_.items[row], list_.items[row + 1]); }
  void take(int row, const app::SingleOperand& value);

  void rowShowing(KlBAGridCtrl&, int row) override;
  Answer textChanging(KlBAGridCtrl&, TextChange& change) override;
  Answer dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) override;
  Answer dateChanging(KlBAGridCtrl&, DateChange& change) override;

  // A copy, used only to find the format for the date editor.
  app::FilterField field_;
  app::OperandList list_;
  bool withHourAndMinute_;
};

}  // namespace ui

/*
 * Gives the grid tests a listener that writes down events, a dialog around a grid and a helper
 * that reads a column. The overrides of Recorder mostly pass their event under a short name to
 * hear(), which logs it, lets the test interfere and then answers. A test fills refused or meddle
 * beforehand, plays its input, and afterwards compares what take() returns with the lines it
 * expects.
 */
#pragma once

#include <gtest/gtest.h>

#include <set>

#include "app/base/texts/text.h"
#include "platform/ui/controls/dialog.h"
#include "support/controls/gallery.h"
#include "support/ui/grids.h"

namespace ui {

using support::pointOf;
using support::Script;
using Log = std::vector<std::string>;

// Gives "column,row" both in failure messages and in the log, since hear() prints cells through
// the test library.
inline void PrintTo(const CellPosition& cell, std::ostream* out) {
  *out << cell.column << ',' << cell.row;
}

// Writes down what it hears, and refuses or does more where a test says so.
class Recorder : public GridListener {
 public:
  // An event named here is refused but still logged. Names shared by several events, such as
  // "open", "value" and "dialog", refuse them all.
  std::set<std::string> refused;
  // Runs after the event is logged and before the answer is chosen, so it can change refused for
  // that same event.
  std::function<void(const std::string& name)> meddle;

  // Those of these names since the last call, as "name column,row detail".
  Log take(const std::set<std::string>& names) {
    // The whole log is emptied, including the lines that aren't asked for. So take({}) just clears
    // it, and a second call can't find what the first one left out.
    Log taken = std::exchange(log_, {});
    std::erase_if(taken,
                  [&](auto& line) { return !names.contains(line.substr(0, line.find(' '))); });
    return taken;
  }

 protected:
  using Grid = KlBAGridCtrl;

  // Makes lines such as "text 1,1 SHOUT"; without a detail there is no blank at the end, which
  // matters to exact comparisons.
  Answer hear(const std::string& name, CellPosition cell, TextView detail = {}) {
    log_.push_back(name + ' ' + testing::PrintToString(cell) + (detail.empty() ? "" : " ") +
                   app::toUtf8(detail));
    if (meddle) meddle(name);
    return refused.contains(name) ? refuse : accept;
  }

 private:
  Answer currentCellChanging(Grid&, CellPosition cell) override { return hear("current", cell); }
  Answer cellClicked(Grid&, CellPosition cell) override { return hear("click", cell); }
  Answer cellDoubleClicked(Grid&, CellPosition cell) override { return hear("double", cell); }
  Answer headingClicked(Grid&, int column) override { return hear("heading", {column}); }
  Answer keyPressed(Grid& grid, const Input&) override {
    return hear("key", grid.getCurrentCell());
  }
  // The events without an answer are logged and can be meddled with, but refusing them has no
  // effect.
  void insertRequested(Grid&, CellPosition cell) override { hear("insert", cell); }
  void deleteRequested(Grid&, CellPosition cell) override { hear("delete", cell); }
  // Events that know only a row or an item put 0 for the column, as in "row 0,894".
  void rowShowing(Grid&, int row) override { hear("row", {0, row}); }
  Answer toolTipShowing(Grid&, ToolTipRequest& tip) override { return hear("tip", tip.cell); }
  Answer editorOpening(Grid&, CellPosition cell) override { return hear("open", cell); }
  Answer editorClosed(Grid&, CellPosition cell) override { return hear("closed", cell); }
  Answer rowAdding(Grid&, TextChange& to) override { return hear("add", to.cell, to.text); }
  Answer textChanging(Grid&, TextChange& to) override {
    // Changes the text in place, to show that the grid stores what the listener leaves there. The
    // log has the changed text.
    if (to.text == u"shout") to.text = u"SHOUT";
    // Refuses with a reason, which the user gets as a message. It returns before hear(), so this
    // refusal never appears in the log.
    if (to.text == u"taken") return to.reason = u"That name is taken.", refuse;
    return hear("text", to.cell, to.text);
  }
  Answer checkToggling(Grid&, const CheckChange& to) override {
    return hear("toggle", to.cell, to.state ? u"on" : u"off");
  }
  // Gets the state before the change, where checkToggling gets the one after it. Switching a box
  // on thus logs "toggle 2,1 on" and then "toggled 2,1 off".
  void checkToggled(Grid&, const CheckChange& from) override {
    hear("toggled", from.cell, from.state ? u"on" : u"off");
  }
  Answer optionToggling(Grid&, int item, bool) override { return hear("option", {0, item}); }
  Answer buttonShowing(Grid&, const EditorRequest& of) override { return hear("show", of.cell); }
  Answer buttonPressed(Grid&, const EditorRequest& of) override { return hear("press", of.cell); }
  Answer listOpening(Grid&, CellPosition cell) override { return hear("list", cell); }
  Answer entryChosen(Grid&, const ComboSelection& of) override {
    // Logs the number stored with the entry, not its text.
    return hear("entry", of.cell, app::toText(of.entry.data));
  }
  Answer spinPreparing(Grid&, CellPosition cell, KlBASpinControlInfo& info) override {
    // Only row 2 gets this step; the other rows keep the one of their column. It shows that the
    // listener can adjust a spin button for each cell.
    if (cell.row == 2) info.step = 50;
    return hear("prepare", cell);
  }
  Answer spinChanging(Grid&, SpinChange& to) override { return hear("spin", to.cell, to.text); }
  Answer valueChanging(Grid&, ValueChange& to) override { return hear("value", to.cell); }
  Answer mapChanging(Grid&, CellPosition cell, MapValue&) override { return hear("value", cell); }
  Answer fontDialogOpening(Grid&, CellPosition cell, FontValue&) override {
    return hear("dialog", cell);
  }
  Answer lineDialogOpening(Grid&, CellPosition cell, RyLineTypeDialog&) override {
    return hear("dialog", cell);
  }
  Answer patternDialogOpening(Grid&, CellPosition cell, RyPatternDialog&) override {
    return hear("dialog", cell);
  }
  Answer dateEditorOpening(Grid&, DateEditorInfo& of) override { return hear("open", of.cell); }
  Answer dateChanging(Grid&, DateChange& to) override {
    return hear("date", to.cell, to.displayText);
  }
  void calendarClosed(Grid&, const DateChange& to) override {
    hear("calendar", to.cell, to.displayText);
  }

  Log log_;
};

class GridDialog : public Dialog {
 public:
  GridDialog(Desktop& desktop, KlBAGridCtrl& grid) : Dialog(desktop, u"Parts"), grid_(grid) {}

  bool isUrgent = false;

 private:
  Layout content() override {
    // The check box gives the focus somewhere to go besides the grid and the buttons.
    return column(place(grid_).grow(), check(u"Urgent", value(isUrgent)));
  }

  KlBAGridCtrl& grid_;
};

// Joins the rows with bars, as in "Top|Leg|Rail". Empty cells keep their place, so "|a|b" has an
// empty first row.
inline Text textsOf(const KlBAGridCtrl& grid, int column) {
  Text all;
  for (int row = 0; row < grid.getNoOfRows(); ++row) {
    all += (row > 0 ? u"|" : u"") + grid.getText({column, row});
  }
  return all;
}

}  // namespace ui

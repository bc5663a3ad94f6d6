/*
 * Drives a grid in a dialog with scripted mouse and keyboard input, and checks its contents, its
 * current cell and the events that its listener hears. The fixture sets up six columns and three
 * parts. Each test queues steps in user, then runs them with play(), which shows the dialog and
 * returns, or with dialog.run(), which lasts until OK or Cancel. Checks that belong between two
 * steps go into look(), since code after a queued step runs before that step does.
 */
#include <random>

#include "grid_fixture.h"
#include "platform/graphics/device_context.h"
#include "ui/controls/grid/check_box_grid.h"

namespace ui {
namespace {

using namespace std::chrono_literals;
using enum Key;

// These are the places of the columns in the grid too, so logged cells such as "4,1" mean kWidth
// in row 1.
enum { kNumber, kName, kStocked, kWood, kWidth, kDrawing };

struct GridInput : testing::Test {
  Desktop desktop;
  // The order of the members matters: the grid takes the listener's address, and the dialog and
  // the script refer to what stands above them.
  Recorder heard;
  KlBAGridCtrl grid{&heard};
  GridDialog dialog{desktop, grid};
  Script user{desktop};

  GridInput() {
    using enum Traits;
    grid.InsertColumn(kNumber, u"No.", 0, readOnly | greyed | numbersFrom1 | rightAligned);
    grid.InsertColumn(kName, u"Name", 120, sortable);
    grid.InsertColumn(kStocked, u"In stock", 20, readOnly | checkBox | centredImage | fixedWidth);
    grid.InsertColumn(kWood, u"Wood", 90, readOnly | takesEntryText);
    grid.InsertColumn(kWidth, u"Width", 90, readOnly | spin | rightAligned);
    grid.InsertColumn(kDrawing, u"Drawing", 130, ellipsisButton | pathEllipsis);
    // Format, factor, step, minimum and maximum: the value 100 shows as "1.0 mm", and one step
    // adds 10, or 0.1 mm.
    grid.getColumnDescription(kWidth).spin = {u"%.1f mm", 100, 10, 0, 200};
    // The entries get the numbers 1 to 3, which the recorder logs when one is chosen.
    for (int data = 0; const Text wood : {u"Ash", u"Beech", u"Oak"}) {
      grid.addComboEntry(kWood, {wood, ++data});
    }
    for (const Text name : {u"Top", u"Leg", u"Rail"}) addPart(name);
  }

  // Parts differ only in their names, so tests can tell at once which cells have been edited.
  void addPart(TextView name) {
    const int row = grid.InsertItem();
    grid.setText({kName, row}, name);
    grid.setText({kWood, row}, u"Beech");
    grid.setSpinCellText({kWidth, row}, 100);
  }
  void play() {
    dialog.show();
    user.play();
  }
  // What the refusal test compares before and after. Of the check boxes it covers only the first
  // row's.
  Text all() const {
    Text texts = app::toText(grid.getCheck({kStocked, 0}));
    for (const int column : {kName, kWood, kWidth}) texts += textsOf(grid, column);
    return texts;
  }
  // The visible part equals the whole cell only when nothing of it is cut off.
  bool isInSight(CellPosition cell) const {
    return grid.getVisibleCellRect(cell) == grid.getCellRect(cell);
  }
  CellPosition at(int column, int row) const { return {column, row}; }
};

// Window systems send the character of each key too.
TEST_F(GridInput, EnterMayComeWithItsText) {
  // Enter closes the editor, and the character that follows it must not start a new one that would
  // replace "Foot".
  user.cell(kName, 1).type(u"Foot").key(enter).type(u"\r");
  play();
  EXPECT_EQ(grid.getText(at(kName, 1)), u"Foot");
}

TEST_F(GridInput, EveryKindOfCellIsEditedWithTheMouse) {
  // The click on the next cell commits the text, and toggles the check box that it hits.
  user.cell(kName, 1).cell(kName, 1).type(u"shout").cell(kStocked, 1);
  user.cell(kWood, 1).clickAt(pointOf(grid, CellButton::dropDown));
  user.look([&] { support::writeGalleryPicture(dialog, "grid_list"); });
  // The grid has no row 4. The point lies in the open list, which hangs below row 1 and has its
  // entries at the height of rows 2, 3 and 4, so this takes the third one, Oak.
  user.clickAt(pointOf(grid, at(kWood, 4)));
  // A double click on the spin button counts as two steps: 1.1 mm and then 1.2 mm. In row 2 a
  // single click gives 1.5 mm, as the recorder sets a step of 50 there.
  user.cell(kWidth, 1).doubleClickAt(pointOf(grid, CellButton::spin));
  user.cell(kWidth, 2).clickAt(pointOf(grid, CellButton::spin));
  user.look([&] { support::writeGalleryPicture(dialog, "grid_spin"); });
  user.cell(kDrawing, 0).clickAt(pointOf(grid, CellButton::ellipsis));
  user.doubleClickAt(pointOf(grid, at(kDrawing, 2))).type(u"rail.png");
  // OK must commit the text of the open editor before the dialog closes.
  user.look([&] { support::writeGalleryPicture(dialog, "grid_editor"); }).click(u"OK");
  EXPECT_TRUE(dialog.run());

  EXPECT_EQ(heard.take({"text", "toggle", "toggled", "entry", "spin", "press"}),
            (Log{"text 1,1 SHOUT", "toggle 2,1 on", "toggled 2,1 off", "press 3,1", "entry 3,1 3",
                 "spin 4,1 1.1 mm", "spin 4,1 1.2 mm", "spin 4,2 1.5 mm", "press 5,0",
                 "text 5,2 rail.png"}));
  EXPECT_EQ(textsOf(grid, kName), u"Top|SHOUT|Rail");
  EXPECT_EQ(textsOf(grid, kWood), u"Beech|Oak|Beech");
  EXPECT_EQ(grid.getSpinCellValue({kWidth, 1}), 120);
  EXPECT_EQ(grid.getText({kDrawing, 2}), u"rail.png");
}

TEST_F(GridInput, AndWithKeysAlone) {
  const Modifiers control{.control = true};
  // Copies "Top" from row 0 to row 1.
  user.key(keyOf('C'), control).key(down).key(keyOf('V'), control);
  // The key for the blank adds no character by itself; only type() does, so the name becomes "Rail
  // 2" with one blank. Tab then commits it and goes on to the check box, which the next blank
  // switches on.
  user.key(down).key(f2).key(end).key(space).type(u" 2").key(tab).key(space);
  // In the list, up goes from Beech to Ash, and Tab takes it. Control with down spins the width
  // one step down, from 100 by 50 to 0.5 mm.
  user.key(right).key(f4).key(up).key(tab).key(down, control).key(insert).key(remove);
  // Home returns to the name, where Alt and Enter stand for a double click. From the last column
  // Tab goes to the check box of the dialog, and Enter then means OK.
  user.key(home).key(enter, {.alt = true}).key(end).key(tab).key(space).key(enter);
  EXPECT_TRUE(dialog.run());

  EXPECT_EQ(textsOf(grid, kName), u"Top|Top|Rail 2");
  EXPECT_TRUE(grid.getCheck({kStocked, 2}));
  EXPECT_EQ(grid.getText({kWood, 2}), u"Ash");
  EXPECT_EQ(grid.getText({kWidth, 2}), u"0.5 mm");
  EXPECT_EQ(heard.take({"insert", "delete", "double"}),
            (Log{"insert 4,2", "delete 4,2", "double 1,2"}));
  EXPECT_TRUE(dialog.isUrgent) << "Tab leaves after the last column";
}

TEST_F(GridInput, EveryRefusalHolds) {
  const auto typeOver = [&] { user.type(u"x").key(enter); };
  // Typing "o" in the open list selects Oak, and Tab takes it. Four events lie on this way, and
  // refusing any one of them must stop it.
  const auto chooseOak = [&] { user.cell(kWood, 0).key(f4).type(u"o").key(tab); };
  // Followed by the delete key and Tab, this empties the name, unless the click or the double
  // click is refused.
  const auto doubleClickName = [&] { user.doubleClickAt(pointOf(grid, at(kName, 1))); };
  const std::pair<std::string, std::function<void()>> cases[] = {
      {"click", [&] { user.cell(kStocked, 0); }},
      {"toggle", [&] { user.cell(kStocked, 0); }},
      {"current", [&] { user.cell(kStocked, 0); }},
      {"current", [&] { doubleClickName(), user.key(remove).key(tab); }},
      {"double", [&] { doubleClickName(), user.key(remove).key(tab); }},
      {"key", [&] { user.key(right).key(space); }},
      {"heading", [&] { user.clickAt(pointOf(grid, at(kName, CellPosition::kHeading))); }},
      {"open", [&] { user.key(f2).type(u"x").key(tab); }},
      {"open", [&] { user.key(keyOf('V'), {.control = true}); }},
      {"text", [&] { user.key(f2), typeOver(); }},
      {"closed", [&] { user.key(f2), typeOver(); }},
      {"show", chooseOak},
      {"press", chooseOak},
      {"list", chooseOak},
      {"entry", chooseOak},
      {"spin", [&] { user.cell(kWidth, 0).clickAt(pointOf(grid, CellButton::spin)); }},
  };
  for (const auto& [name, act] : cases) {
    // Each act runs twice. With the refusal nothing may change; without it something must, which
    // proves that the act gets as far as the event in question.
    for (const bool refuses : {true, false}) {
      // Refusals of the previous round are lifted before the rows are built again, and new ones
      // start only after the contents have been noted.
      heard.refused.clear();
      grid.DeleteAllItems();
      for (const Text part : {u"Top", u"Leg"}) addPart(part);
      grid.focus();
      const Text before = all();
      if (refuses) heard.refused = {name};
      act();
      play();
      EXPECT_EQ(all() == before, refuses) << name;
    }
  }
}

TEST_F(GridInput, ARefusedTextKeepsItsEditorUntilEscape) {
  // After the message the editor still has the focus and its text, and the current cell hasn't
  // moved.
  const auto staysOpen = [&] {
    user.expectMessage(u"That name is taken.").look([&] {
      EXPECT_TRUE(grid.isEditing());
      EXPECT_EQ(dynamic_cast<Edit&>(*desktop.getFocus()).text(), u"taken");
      EXPECT_EQ(grid.getCurrentCell(), at(kName, 0));
    });
  };
  // Five ways to leave the editor follow: Enter, an arrow key, another cell, another control and
  // OK. Each one tries to commit and meets the same refusal.
  user.key(f2).type(u"taken").key(enter), staysOpen();
  user.key(down), staysOpen();
  user.cell(kStocked, 1), staysOpen();
  user.click(u"Urgent"), staysOpen();
  user.click(u"OK"), staysOpen();
  // The first Escape closes only the editor, and the second one cancels the dialog.
  user.key(escape).look([&] { EXPECT_EQ(heard.take({"closed"}), Log{"closed 1,0"}); }).key(escape);
  EXPECT_FALSE(dialog.run());
  EXPECT_EQ(grid.getText({kName, 0}), u"Top");
  EXPECT_FALSE(dialog.isUrgent);
}

TEST_F(GridInput, ASilentRefusalKeepsTheClickFromOtherControlsAndCancelCommitsNothing) {
  // This refusal gives no reason, so the script expects no message. Still, the click must not
  // reach the check box, nor may OK close the dialog.
  heard.refused = {"text"};
  user.key(f2).type(u"x").click(u"Urgent").click(u"OK");
  // The text would be accepted from here on, so the old name at the end is due to Cancel alone.
  user.look([&] { heard.refused.clear(); }).click(u"Cancel");
  EXPECT_FALSE(dialog.run());
  EXPECT_EQ(grid.getText({kName, 0}), u"Top");
  EXPECT_FALSE(dialog.isUrgent);
}

TEST_F(GridInput, KeysSkipWhatIsDisabledAndAColumnForTypingOpensAtOnce) {
  grid.enableCell({kName, 1}, false);
  grid.setColumnType(kDrawing, Traits::editsAtOnce);
  // Drops what the set-up has logged, so that the list below starts with the first key.
  heard.take({});
  // Down skips the disabled row 1 and lands in row 2, where the second one changes nothing. Left
  // finds no cell to go to, page up returns to row 0, and the click on the disabled cell is
  // ignored.
  user.key(down).key(down).key(left).key(pageUp).cell(kName, 1);
  // The click on the row's number leads to the typing column of that row. There "a" goes straight
  // into an editor, and down commits it and moves on to row 2.
  user.cell(kNumber, 1).type(u"a").key(down).type(u"b").key(enter);
  play();
  EXPECT_EQ(heard.take({"current"}),
            (Log{"current 1,2", "current 1,0", "current 5,1", "current 5,2"}));
  EXPECT_EQ(textsOf(grid, kDrawing), u"|a|b");
}

TEST_F(GridInput, KeysFindACellWhenTheCurrentOneIsNoLongerThereForThem) {
  // The type changes under the current cell. Keys then go on from there to the nearest column that
  // takes them.
  user.look([&] { grid.setColumnType(kName, Traits::readOnly); }).key(down).key(down);
  play();
  EXPECT_EQ(grid.getCurrentCell(), at(kStocked, 1));
  // A width of 0 hides the column, and the current cell moves on at once, within its row and
  // without any input.
  grid.setColumnWidth(kStocked, 0);
  EXPECT_EQ(grid.getCurrentCell(), at(kWood, 1));

  for (int column = 0; column < grid.getNoOfColumns(); ++column)
    grid.enableCell({column, 0}, false);
  // With no current cell and row 0 disabled, down has to search: in row 1 the name is read-only
  // and the check box hidden, which leaves the wood.
  grid.resetCurrentCell();
  user.key(down).play();
  EXPECT_EQ(grid.getCurrentCell(), at(kWood, 1));
}

TEST_F(GridInput, ARowThatWasNeverInSightIsReadBeforeItIsEdited) {
  struct Mirror : GridListener {
    // The texts live in the listener, and the grid gets each one only when its row is about to
    // show.
    void rowShowing(KlBAGridCtrl& grid, int row) override {
      grid.setText({kName, row}, names[row]);
    }
    Answer textChanging(KlBAGridCtrl&, TextChange& to) override {
      return names[to.cell.row] = to.text, accept;
    }
    // One name for each of the 30 rows of the grid, so that a row can serve as index.
    std::vector<Text> names = std::vector<Text>(30, u"Dowel");
  } mirror;
  while (grid.getNoOfRows() < 30) grid.InsertItem();
  grid.setListener(&mirror);
  grid.setColumnType(kName, Traits::editsAtOnce);
  // A page is 8 rows, so the keys go from row 0 to 8 and then 16, which has not been shown before.
  // Had its editor opened before the name was read, "s" alone would be stored instead of "Dowels".
  user.key(pageDown).key(pageDown).key(end).type(u"s").key(enter);
  play();
  EXPECT_EQ(mirror.names[8], u"Dowel");
  EXPECT_EQ(mirror.names[16], u"Dowels");
}

TEST_F(GridInput, TypingReplacesTheTextOfTheCell) {
  // Enter leaves the cell current, so "Back" replaces "Seat" and isn't added to it.
  user.cell(kName, 1).type(u"Seat").key(enter).type(u"Back").key(enter);
  // Escape brings "Back" again. The letter "x" does nothing in the check box column, and matches
  // no entry of the wood.
  user.type(u"Arm").key(escape).cell(kStocked, 1).type(u"x").cell(kWood, 1).type(u"x");
  play();
  EXPECT_EQ(textsOf(grid, kName), u"Top|Back|Rail");
  EXPECT_EQ(textsOf(grid, kWood), u"Beech|Beech|Beech");
}

TEST_F(GridInput, OnlyOneLineIsPasted) {
  // The paste ends at the line break, and the second line goes nowhere, not even into the next
  // row.
  desktop.clipboard = u"Seat\r\nBack";
  user.key(keyOf('V'), {.control = true});
  play();
  EXPECT_EQ(grid.getText({kName, 0}), u"Seat");
}

TEST_F(GridInput, ImagesCountForWidthsAndToolTips) {
  const auto tipAt = [&](CellPosition cell) {
    // The point is worked out when the step runs, after changes of width have taken effect.
    user.step([=, this] { return Script::Inputs{{Input::Kind::move, pointOf(grid, cell)()}}; });
    user.wait(350ms).play();
    return desktop.getToolTip().value_or(ToolTip());
  };
  const auto picture = std::make_shared<platform::Bitmap>(20, 40, platform::Bitmap::Format::rgb);
  play();
  grid.setText({kName, 1}, u"A very long leg");
  // The width now fits the text alone. The icon and picture added next take some of that room, so
  // the text is cut and gets a tool tip.
  grid.optimizeColumnWidth(kName, 0);
  grid.getCell({kName, 1}).icon = Icon::modified;
  grid.getCell({kName, 1}).picture = picture;
  EXPECT_EQ(tipAt({kName, 1}).text, u"A very long leg");
  EXPECT_EQ(tipAt({kName, 2}).picture, nullptr);
  // This time the images are counted in the width, and the tip has the picture to show.
  grid.optimizeColumnWidth(kName, 0);
  EXPECT_EQ(tipAt({kName, 1}).picture, picture);

  grid.setColumnHeading(kWood, u"The kind of wood that it is made of");
  desktop.update();
  EXPECT_EQ(tipAt({kWood, CellPosition::kHeading}).text, u"");
  support::writeGalleryPicture(dialog, "grid_images");
}

TEST_F(GridInput, TheListenerDrawsTheCellsInSightAndTheEntriesOfItsColumn) {
  struct Painter : GridListener {
    void drawCell(const KlBAGridCtrl&, const CellDrawInfo& info) override {
      cells.push_back(info.cell);
    }
    void drawEntry(const KlBAGridCtrl&, const EntryDrawInfo& info) override {
      entries.push_back({info.column, info.index});
    }
    std::vector<CellPosition> cells, entries;
  } painter;
  while (grid.getNoOfRows() < 100) addPart(u"Dowel");
  grid.setListener(&painter);
  // Two rows in sight out of 100, so only two cells may be drawn, while all three entries of the
  // open list are.
  grid.look.rows = 2;
  grid.setColumnType(kWood, Traits::ownerDrawn | Traits::ownerDrawnEntries);
  user.cell(kWood, 0).key(f4);
  play();
  platform::Bitmap picture(desktop.size.width, desktop.size.height, platform::Bitmap::Format::rgb);
  // Both lists below are exact, so the desktop must be painted just once, here.
  desktop.paint(*platform::BitmapContext(picture).graphics());
  EXPECT_EQ(painter.cells, (std::vector{at(kWood, 0), at(kWood, 1)}));
  EXPECT_EQ(painter.entries, (std::vector{at(kWood, 0), at(kWood, 1), at(kWood, 2)}));
}

TEST_F(GridInput, TheLineForNewRowsAdvancesUpToTheLimit) {
  grid.showNewRowLine(kName, 5);
  // Row 3 is the line for new rows. Neither swapping nor copying may touch it, and all three parts
  // are still there afterwards.
  grid.swapRows(2, 3);
  grid.copyRow(3, 0);
  heard.refused = {"add"};
  user.cell(kStocked, 3).cell(kName, 3).key(f2).type(u"No").key(enter);
  // The heading sorts the parts by name, but the line for new rows stays last. The refused "No"
  // has left it unchanged, and the click on its check box had no effect.
  user.clickAt(pointOf(grid, at(kName, CellPosition::kHeading))).look([&] {
    EXPECT_EQ(textsOf(grid, kName), u"Leg|Rail|Top|New...");
    EXPECT_FALSE(grid.getCheck({kStocked, 3}));
    heard.refused.clear();
  });
  // Down adds "Peg" as row 3 and moves to the new line in row 4. "Wedge" fills that one, and with
  // the limit of five rows reached no further line appears.
  user.key(f2).type(u"Peg").key(down).key(f2).type(u"Wedge").key(enter);
  play();
  EXPECT_EQ(textsOf(grid, kName), u"Leg|Rail|Top|Peg|Wedge");
  EXPECT_FALSE(grid.isNewRowLine(4));
}

TEST_F(GridInput, ItScrollsTheLeastThatShowsTheCurrentCellAndReadsOnlyWhatIsInSight) {
  while (grid.getNoOfRows() < 1000) addPart(u"Dowel");
  // Narrower than the columns together, so that the grid has to scroll sideways too.
  grid.look.widest = 300;
  grid.setCurrentCell({kName, 500});
  play();
  EXPECT_TRUE(isInSight({kName, 500}));
  grid.setCurrentCell({kDrawing, 900});
  // Coming from above and from the left, the least scrolling puts the cell exactly at the bottom
  // right corner.
  EXPECT_EQ(grid.getCellRect({kDrawing, 900}).bottom(), grid.getCellArea().bottom());
  EXPECT_EQ(grid.getCellRect({kDrawing, 900}).right(), grid.getCellArea().right());

  // Page up goes back by 8 rows, from 900 to 892. The log is cleared inside the next step, so it
  // holds only the rows that the wheel brings.
  user.key(pageUp).step([&] {
    heard.take({});
    return Script::Inputs{
        {.kind = Input::Kind::wheel, .at = support::middleOf(grid), .notches = 2}};
  });
  play();
  // The wheel moves the view and not the current row, which is now out of sight: the eight rows
  // read begin at 894.
  EXPECT_EQ(grid.getCurrentRow(), 892);
  const Log rows = heard.take({"row"});
  EXPECT_EQ(rows.size(), 8u);
  EXPECT_EQ(rows.at(0), "row 0,894");
  support::writeGalleryPicture(dialog, "grid_scrolled");

  while (grid.getNoOfRows() > 20) grid.DeleteItem(grid.getNoOfRows() - 1);
  // With rows gone below, the view must move back until the last row sits at the bottom, instead
  // of showing empty space.
  EXPECT_EQ(grid.getCellRect({0, 19}).bottom(), grid.getCellArea().bottom());
}

TEST_F(GridInput, BordersAreDraggedUnlessTheColumnIsFixed) {
  dialog.rightToLeft = true;
  const auto endOf = [&](int column) {
    // In a mirrored grid a column ends at its left edge, so the point lies just inside that edge,
    // in the line of headings.
    return [=, this] {
      const Rect heading = grid.getCellRect({column, CellPosition::kHeading});
      return Point{grid.boundsOnDesktop().x + heading.x + 2, grid.boundsOnDesktop().y + 5};
    };
  };
  play();
  const Rect before = dialog.bounds();
  const int fixed = grid.getColumnWidth(kStocked);
  // Only 20 was asked for, but the column is made wide enough for its bold heading.
  EXPECT_GT(fixed, measureText(u"In stock", desktop.theme.bold).width);
  // Dragging left widens a mirrored column, so the name goes from 120 to 160. The same drag on the
  // fixed column must change neither its width nor the place of the dialog.
  user.drag(endOf(kName), {-40, 0}).drag(endOf(kStocked), {-40, 0}).cell(kWood, 1);
  play();
  EXPECT_EQ(grid.getColumnWidth(kName), 160);
  EXPECT_EQ(grid.getColumnWidth(kStocked), fixed);
  EXPECT_EQ(grid.getCurrentCell(), at(kWood, 1));
  EXPECT_TRUE(dialog.bounds() == before);
  support::writeGalleryPicture(dialog, "grid_mirrored");
}

TEST_F(GridInput, ACutTextHasAToolTipThroughWhichAClickReachesTheCell) {
  const Text path = u"/drawings/of/the/table/with/its/legs.png";
  grid.setText({kDrawing, 1}, path);
  const auto rest = [&](CellPosition cell, auto time, Text tip) {
    user.step([=, this] { return Script::Inputs{{Input::Kind::move, pointOf(grid, cell)()}}; });
    // The expected text is captured by value, as these checks run only in play(), long after this
    // call has returned.
    user.wait(time).look(
        [=, this] { EXPECT_EQ(desktop.getToolTip().value_or(ToolTip()).text, tip); });
  };
  rest({kName, 1}, 350ms, u"");
  // The tip takes 350 ms. After 349 ms there is none, and moving to the same point doesn't start
  // the time again, so one more millisecond brings it.
  rest({kDrawing, 1}, 349ms, u"");
  rest({kDrawing, 1}, 1ms, path);
  // The tip of row 1 lies over this cell, and the click has to go through it.
  user.cell(kDrawing, 2);
  play();
  EXPECT_EQ(grid.getCurrentCell(), at(kDrawing, 2));
}

TEST_F(GridInput, ItIsTidyInAllItsLooks) {
  // Another font and size, so that nothing can depend on the measures of the default theme.
  desktop.theme = Theme(u"Arial", 19.5);
  for (const int column : {6, 7}) {
    grid.InsertColumn(column, u"Level", 70, Traits::connectors | Traits::longRightLine);
    grid.getColumnDescription(column).connectorText = u"-";
    grid.setText({column, 0}, column == 6 ? u"A" : u"-");
  }
  grid.look.highlightsWholeRow = true;
  grid.getCell({kName, 0}).bold = grid.getCell({kName, 1}).italic = true;
  grid.getCell({kName, 1}).icon = Icon::modified;
  grid.getCell({kWood, 1}).bkColor = 0xFFFFF3C4;
  grid.setText({kDrawing, 1}, u"/drawings/of/the/table/legs.png");
  grid.setCheck({kStocked, 1}, true);
  for (const int column : {kName, kStocked}) grid.enableCell({column, 2}, false);
  grid.showNewRowLine(kName);
  play();
  support::writeGalleryPicture(dialog, "grid_looks");
  support::expectTidy(dialog);
}

// For the sanitizers, too.
TEST_F(GridInput, AListenerMayDoAnythingAtAnyTime) {
  // The fixed seed gives the same run each time, so a failure can be repeated.
  std::mt19937 random(7);
  const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
  bool isMeddling = false;
  int meddlings = 0;
  heard.meddle = [&](const std::string& name) {
    // What a deed sets off is heard here as well, and the flag keeps it from meddling in turn
    // without end. Rows and buttons are shown so often that they meddle once in 100 times, other
    // events once in 4.
    if (isMeddling || below(name == "row" || name == "show" ? 100 : 4) > 0) return;
    isMeddling = true;
    // Deeds that pick an existing row check the count first, since below(0) would divide by zero.
    const int rows = grid.getNoOfRows(), columns = grid.getNoOfColumns();
    const std::function<void()> deeds[] = {
        [&] { grid.DeleteAllItems(); },
        [&] { rows > 0 && grid.DeleteItem(below(rows), true); },
        [&] {
          rows > 0 && grid.setCurrentCell({below(columns), below(rows)});
        },
        [&] { grid.InsertItem(below(rows + 1)); },
        [&] { grid.sortByColumn(kName); },
        [&] { grid.swapRows(below(rows + 1), below(rows + 1)); },
        [&] { grid.setColumnWidth(below(columns), below(3) * 50); },
        [&] { grid.enableColumn(below(columns), below(4) > 0); },
        [&] { grid.showNewRowLine(kName); },
        [&] { columns > 6 ? grid.DeleteColumn(6) : void(grid.InsertColumn(6, u"More", 30)); },
        [&] { heard.refused = below(2) ? std::set{name} : std::set<std::string>(); }};
    deeds[below(std::size(deeds))]();
    ++meddlings;
    isMeddling = false;
  };
  dialog.show();
  // Tab stands here twice, which makes it twice as likely.
  const Key keys[] = {tab, tab, up, down, left, right, pageDown, f2, f4, space, enter};
  for (int step = 0; step < 3000; ++step) {
    while (grid.getNoOfRows() < 3 && below(4)) grid.InsertItem();
    const Rect box = grid.boundsOnDesktop();
    // Only the upper part of the grid is hit, where the headings and the first rows are.
    const Point point{box.x + below(box.width), box.y + below(120)};
    const std::function<void()> inputs[] = {[&] { user.clickAt([=] { return point; }); },
                                            [&] { user.doubleClickAt([=] { return point; }); },
                                            [&] { user.key(keys[below(std::size(keys))]); },
                                            [&] { user.key(f2).type(app::toText(below(9))); }};
    inputs[below(std::size(inputs))]();
    play();
    // The log would otherwise grow through all 3000 steps.
    heard.take({});
    // Whatever has happened, the current cell either exists or is the default position that means
    // none.
    ASSERT_TRUE(grid.isValidCell(grid.getCurrentCell()) || grid.getCurrentCell() == CellPosition());
  }
  // Guards the test itself: if the listener hardly ever interfered, the steps would prove little.
  EXPECT_GT(meddlings, 500);
}

TEST(CheckBoxGrid, KnowsItsRowsByTheirItems) {
  Desktop desktop;
  Recorder heard;
  RyCheckBoxGridCtrl options(&heard);
  GridDialog dialog(desktop, options);
  Script user(desktop);
  // Items 10 to 19 fill rows 0 to 9, so no item's number equals its row.
  for (int item = 10; item < 20; ++item)
    options.addItem(item, u"Allow option " + app::toText(item));
  options.enableItem(11, false);
  options.checkItem(12, true);
  // There is no item 99, so this must be ignored, and it counts as unchecked below.
  options.checkItem(99, true);
  dialog.show();
  // The first click checks item 10, and the second one hits the disabled item 11 and does nothing.
  // Down skips that row to item 12, which the blank unchecks.
  user.cell(0, 0).cell(0, 1).key(down).key(space).play();

  // The listener hears of items and not of cells: the second number is the item, and no "toggle"
  // comes besides.
  EXPECT_EQ(heard.take({"option", "toggle"}), (Log{"option 0,10", "option 0,12"}));
  for (const int item : {10, 11, 12, 99}) EXPECT_EQ(options.isItemChecked(item), item == 10);
  // The column of texts reaches to the right edge of the grid.
  EXPECT_EQ(options.getCellRect({1, 0}).right(), options.getCellArea().right());
  support::writeGalleryPicture(dialog, "grid_options");
}

}  // namespace
}  // namespace ui

/*
 * Drives a grid that has one column for each of twelve kinds of value, mostly as a user would,
 * inside a dialog on a simulated desktop. Clicks, keys and checks are queued as steps and carried
 * out by dialog.run(), so whatever a step refers to must live until then. Row 0 is edited while
 * row 1 keeps a copy to compare with. The recording listener logs what the grid asks or tells, and
 * can refuse a question or interfere while it is being told.
 */
#include "ui/controls/grid/typed_grid.h"

#include <random>

#include "app/base/texts/color_text.h"
#include "app/elements/highlight.h"
#include "grid_fixture.h"
#include "platform/graphics/device_context.h"
#include "platform/utf8.h"
#include "support/app/chart_fixture.h"
#include "ui/controls/samples/sample_combos.h"

namespace ui {
namespace {

using vocabulary::NinePoint;

constexpr Argb kRed = 0xFFFF0000;

// The order of the members matters: the grid is built from the desktop, the chart and the
// listener, and the dialog and the script from what stands above them, so each is destroyed before
// the things it uses.
struct TypedGrid : testing::Test {
  support::ChartFixture plan;
  Desktop desktop;
  Recorder heard;
  RyGridCtrl grid{{desktop, plan.holder}, &heard};
  GridDialog dialog{desktop, grid};
  Script user{desktop};

  TypedGrid() {
    using enum ColumnKind;
    const std::tuple<ColumnKind, Text, int> columns[] = {
        {colorOrNone, u"Colour", 130},   {font, u"Font", 130},
        {lineList, u"Line", 70},         {lineDialog, u"Frame", 70},
        {patternList, u"Pattern", 70},   {patternDialog, u"Fill", 70},
        {position, u"At", 50},           {successorSymbol, u"End", 50},
        {layerShape, u"Shape", 70},      {dataTable, u"Field", 80},
        {dateTimeOrNone, u"Start", 170}, {time, u"Time", 100}};
    // The column widths above add up to 1060, so all columns fit in.
    grid.look.widest = 1200;
    for (const auto& [kind, heading, width] : columns) {
      grid.setRyColumnType(grid.InsertColumn(grid.kAtEnd, heading, width), kind);
      // The kind serves as the column's ID, which lets at() find a column without knowing its
      // index. The logs do show indices, in the order of the table above: 10 for dateTimeOrNone,
      // 11 for time.
      grid.getColumnDescription(grid.getNoOfColumns() - 1).id = static_cast<int>(kind);
    }
    grid.setColumnMapped(at(colorOrNone).column);
    // Raises the index on each call, so an accepted mapping differs from the one before.
    grid.editMap = [](const MapValue& map) { return MapValue{map.index + 1, u"Red, or late"}; };
    grid.addValueEntries(at(lineList).column, usualLineTypes());
    grid.addValueEntries(at(patternList).column, usualPatterns());
    // Two entries are enough: the cell starts on the first, and one step down reaches another
    // value. The data table column below works the same way.
    grid.addValueEntries(at(position).column, std::vector{NinePoint::topLeft, NinePoint::right});
    grid.addValueEntries(at(layerShape).column, usualLayerForms());
    grid.fillDataTableCombo(at(dataTable).column, {{u"Name", 1}, {u"Cost", 7}});
    fill();
  }

  CellPosition at(ColumnKind kind, int row = 0) const {
    return {grid.getColumnByID(static_cast<int>(kind)), row};
  }

  // Starts by deleting all rows, so it can be called again at any time, even by a listener in the
  // middle of an edit.
  void fill() {
    using enum ColumnKind;
    app::RyHighlight look;
    look.setDefaults();
    look.setFillPattern(usualPatterns()[3].pattern);
    look.setString(look.kPatternBackground, u"255,220,120");
    grid.DeleteAllItems();
    grid.InsertItem();
    grid.setCellValue(at(colorOrNone), ColorValue{kRed});
    grid.setCellValue(at(font), FontValue{u"", 0, 0, kRed});
    grid.setCellValue(at(lineList), usualLineTypes()[1]);
    grid.setCellHighlight(at(lineDialog), look);
    grid.setCellValue(at(patternList),
                      FillLook{usualPatterns()[3].pattern, vocabulary::Color::blue});
    grid.setCellHighlight(at(patternDialog), look);
    grid.setCellValue(at(position), NinePoint::topLeft);
    grid.setCellValue(at(successorSymbol), SymbolValue{32});
    grid.setCellValue(at(layerShape), usualLayerForms()[0]);
    grid.setText(at(dataTable), u"Name");
    grid.setText(at(dateTimeOrNone), u"17.03.2025 08:30:00");
    grid.setText(at(time), u"08:30:00");
    // Has to come last, as differs() takes this second row for the unedited state of the first.
    grid.copyRow(grid.InsertItem(), 0);
  }

  // From the copy in the second row.
  bool differs(ColumnKind kind) const {
    const KlBAGridCell &cell = grid.getCell(at(kind)), &copy = grid.getCell(at(kind, 1));
    // The mapping is compared too, because the icon button of a colour cell changes that and not
    // necessarily the text or the value.
    return cell.text != copy.text || cell.value != copy.value || cell.map != copy.map;
  }
  Script& goTo(ColumnKind kind) { return user.cell(at(kind).column, 0); }
  Script& press(ColumnKind kind, CellButton button) {
    // The cell is clicked first because pointOf() is told no cell and goes by the current one. The
    // point is worked out when the step runs, after that click.
    return goTo(kind).clickAt(pointOf(grid, button));
  }
  Script& picture(const std::string& name) {
    // Captures the name by value, since the step runs after the caller's string may be gone.
    return user.look([=, this] { support::writeGalleryPicture(dialog, name); });
  }
};

TEST_F(TypedGrid, SaysWhatItPaints) {
  using enum ColumnKind;
  const std::pair<ColumnKind, Text> cells[] = {
      {colorOrNone, u"Colour, RGB(255,0,0)"},
      {lineList, u"Line, solid, 1"},
      {lineDialog, u"Frame, solid, 1"},
      {patternList, u"Pattern, diagcross pattern, RGB(0,0,255), RGB(255,255,255)"},
      {patternDialog, u"Fill, diagcross pattern, RGB(0,0,0), RGB(255,220,120)"},
      {position, u"At, top left"},
      {successorSymbol, u"End, 32"},
      {layerShape, u"Shape, rectangle"}};
  const Control& control = grid;
  for (const auto& [kind, text] : cells) {
    // Runs after the loop has ended. The captured references stay valid because they lead to
    // elements of the array, not to copies made for one round.
    goTo(kind).look([&] {
      const Text said = control.shownValue();
      EXPECT_TRUE(said.ends_with(text)) << platform::toUtf8(said);
    });
  }
  // Ends the dialog without OK, so that run() returns once the steps are done.
  user.leave();
  dialog.run();
}

TEST_F(TypedGrid, EveryKindIsEditedUnlessThatIsRefused) {
  using enum ColumnKind;
  using enum Key;
  // F4 opens the list in the cell, whereas Space in the next helper opens a separate dialog. Down
  // then moves off the present value, and Enter takes the new one.
  const auto nextEntry = [&](ColumnKind kind) { goTo(kind).key(f4).key(down).key(enter); };
  const auto inDialog = [&](ColumnKind kind) { goTo(kind).key(space).key(down).key(enter); };
  const struct {
    ColumnKind kind;
    std::string question;
    std::function<void(ColumnKind)> edit;
  } cases[] = {
      {colorOrNone, "value", nextEntry},
      {colorOrNone, "value", [&](auto kind) { press(kind, CellButton::icon); }},
      {font, "value", nextEntry},
      {font, "value", [&](auto kind) { goTo(kind).key(space).click(u"Bold").key(enter); }},
      {lineList, "entry", nextEntry},
      {lineDialog, "value", inDialog},
      {patternList, "entry", nextEntry},
      {patternDialog, "value", inDialog},
      {position, "entry", nextEntry},
      {successorSymbol, "value", nextEntry},
      {successorSymbol, "value", [&](auto kind) { goTo(kind).key(down); }},
      {layerShape, "entry", nextEntry},
      {dataTable, "entry", nextEntry},
      {dateTimeOrNone, "date",
       [&](auto kind) { press(kind, CellButton::arrow).key(down).key(enter); }},
      {dateTimeOrNone, "date", [&](auto kind) { goTo(kind).key(f4).key(remove).key(enter); }},
      {time, "date", nextEntry},
  };
  for (const auto& c : cases) {
    // Each edit is made twice from a fresh grid. Both times the listener must be asked exactly
    // once, and the cell may differ from its copy only if the answer was yes.
    for (const bool refuses : {true, false}) {
      SCOPED_TRACE(testing::Message() << "case " << &c - cases << ", refused: " << refuses);
      fill();
      heard.refused = {refuses ? c.question : ""};
      // A step of its own, so that it happens in the running dialog just before the edit,
      // whichever cell the previous case ended in.
      user.look([&] { grid.resetCurrentCell(); });
      c.edit(c.kind);
      user.click(u"OK");
      ASSERT_TRUE(dialog.run());
      EXPECT_EQ(heard.take({c.question}).size(), 1u);
      EXPECT_EQ(differs(c.kind), !refuses);
    }
  }
}

TEST_F(TypedGrid, NothingOpensThatIsRefusedAndNothingUnchangedIsOffered) {
  using enum ColumnKind;
  for (const ColumnKind kind : {lineDialog, patternDialog}) goTo(kind).key(Key::space).click(u"OK");
  goTo(successorSymbol).key(Key::up);
  // The first round confirms the time as it was, the second changes it but gives it up with
  // Escape. Neither may lead to a question.
  goTo(time).key(Key::f4).key(Key::enter).key(Key::f4).key(Key::up).key(Key::escape);
  // Set within a step, since setting it at once would also refuse the edits queued above.
  user.look([&] { heard.refused = {"dialog", "open"}; });
  for (const ColumnKind kind : {font, lineDialog, patternDialog}) goTo(kind).key(Key::space);
  press(dateTimeOrNone, CellButton::arrow).look([&] {
    // The one window left is the dialog itself, so no calendar has opened.
    EXPECT_EQ(desktop.windows().size(), 1u);
    EXPECT_FALSE(grid.isEditing());
  });
  user.click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(heard.take({"value", "date"}), Log());
}

TEST_F(TypedGrid, TheDateEditorHasTheLayoutOfItsColumn) {
  using enum ColumnKind;
  // Escape closes the calendar without a date, which accounts for the first log entry. In the
  // second round Down moves on by a week, from the 17th to the 24th, and the time of day is kept.
  press(dateTimeOrNone, CellButton::arrow).key(Key::escape);
  user.clickAt(pointOf(grid, CellButton::arrow)).key(Key::down);
  picture("typed_grid_calendar").key(Key::enter);
  // The digits replace the hour alone, turning 08:30:00 into 14:30:00, and the click on OK commits
  // the edit.
  goTo(time), goTo(time).type(u"14").click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(heard.take({"date", "calendar"}),
            (Log{"calendar 10,0", "date 10,0 24.03.2025 08:30:00",
                 "calendar 10,0 24.03.2025 08:30:00", "date 11,0 14:30:00"}));
}

TEST_F(TypedGrid, TheListenerGivesTheDateEditorItsLayoutsAndRange) {
  struct Owner : GridListener {
    Answer dateEditorOpening(KlBAGridCtrl&, DateEditorInfo& info) override {
      // The comma operator fills in the whole structure, keeping the cell, and then returns
      // accept. The first layout is the one in which values are passed to and from the listener,
      // the second the one the user sees.
      return info = {info.cell, u"YYYY-MM-DD", u"DD.MM.YY", u"2025-03-17", u"", u"2025-03-20"},
             accept;
    }
    Answer dateChanging(KlBAGridCtrl&, DateChange& change) override {
      return stored = change.dataText, accept;
    }
    Text stored;
  } owner;
  grid.setListener(&owner);
  // The 28th lies past the upper limit, so this OK brings a message and the dialog stays open. The
  // next attempt enters the limit itself, which is allowed.
  goTo(ColumnKind::dateTimeOrNone).type(u"28").click(u"OK").expectMessage(u"20.03.2025");
  user.key(keyOf('A'), {.control = true}).type(u"20").click(u"OK");
  EXPECT_TRUE(dialog.run());
  // One date in two layouts: the listener receives the data text, and the cell keeps the display
  // text.
  EXPECT_EQ(owner.stored, u"2025-03-20");
  EXPECT_EQ(grid.getText(at(ColumnKind::dateTimeOrNone)), u"20.03.25");
}

TEST_F(TypedGrid, CellsShowTheirValuesAndTellOfThem) {
  using enum ColumnKind;
  using namespace std::chrono_literals;
  while (grid.getNoOfRows() < 50) grid.copyRow(grid.InsertItem(), 0);
  grid.setCellValue(at(colorOrNone, 2), ColorValue());
  grid.setCellValue(at(font, 2), FontValue{u"Courier New", 9, 2, 0xFFFFFFFF, 0xFF305070});
  // Row 0 stays unmapped, which a negative index stands for, so 0 is already a real mapping.
  grid.getCell(at(colorOrNone, 1)).map = {0, u"Late"};
  grid.marksCurrentRow = true;
  EXPECT_EQ(grid.getText(at(font)), u"10 pt, Arial");
  EXPECT_EQ(grid.getText(at(colorOrNone, 2)), u"<not specified>");
  EXPECT_LT(grid.getCell(at(colorOrNone)).map.index, 0);

  // Both parameters are captured by value because the steps outlive this call. The wait gives the
  // tip time to appear before it is read.
  const auto expectTip = [&](support::LatePoint point, Text tip) {
    user.step([=] { return Script::Inputs{{Input::Kind::move, point()}}; }).wait(350ms);
    user.look([=, this] { EXPECT_EQ(desktop.getToolTip().value_or(ToolTip()).text, tip); });
  };
  expectTip(pointOf(grid, CellButton::icon), u"Configure mapping");
  expectTip(pointOf(grid, CellButton::arrow), u"Choose color");
  // This cell is mapped, yet its tip still names the colour.
  expectTip(pointOf(grid, at(colorOrNone, 1)), app::KlBATool::getColorString(kRed));
  goTo(font);
  expectTip(pointOf(grid, CellButton::second), u"Font color");
  press(colorOrNone, CellButton::arrow), picture("typed_grid_colors");
  press(patternList, CellButton::dropDown), picture("typed_grid_patterns");
  // Escape closes the list, so that the tidiness check and the click on OK meet the plain dialog.
  press(successorSymbol, CellButton::arrow), picture("typed_grid_symbols").key(Key::escape);
  user.look([&] { support::expectTidy(dialog); }).click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(grid.getMarkedRow(), 0);
}

TEST_F(TypedGrid, AChosenColourTakesAwayTheTextOfTheFormerOne) {
  const CellPosition cell = at(ColumnKind::colorOrNone);
  grid.setRyColumnType(cell.column, ColumnKind::color);
  grid.setText(cell, u"As the table");
  // Needs no click first: after filling, the current cell is in the first row and column, which is
  // this cell.
  user.key(Key::f4).key(Key::down).key(Key::enter).click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(grid.getText(cell), u"");
}

TEST_F(TypedGrid, TheMarkGoesWithItsRowOrElseWithTheCurrentCell) {
  grid.setMarkedRow(1);
  // The mark moves from 1 to 2 as a row comes in above it, and back to 1 with the swap. Deleting
  // its row then removes it instead of handing it to a neighbour.
  grid.InsertItem(0);
  EXPECT_EQ(grid.getMarkedRow(), 2);
  grid.swapRows(1, 2);
  EXPECT_EQ(grid.getMarkedRow(), 1);
  grid.DeleteItem(1);
  EXPECT_EQ(grid.getMarkedRow(), std::nullopt);

  grid.marksCurrentRow = true;
  grid.setCurrentCell({0, 1});
  grid.InsertItem(0);
  EXPECT_EQ(grid.getMarkedRow(), 1);
  heard.refused = {"current"};
  // Goes from the bottom up, so that the first deletion does not renumber the second row. Only row
  // 0 remains, and the mark must end there even though the listener refuses to have the current
  // cell moved.
  for (const int row : {2, 1}) grid.DeleteItem(row);
  EXPECT_EQ(grid.getMarkedRow(), 0);
}

TEST_F(TypedGrid, AFontIsShownInTheUsualHeightWhereThatIsAskedFor) {
  const CellPosition cell = at(ColumnKind::font);
  grid.setCellValue(cell, FontValue{u"Arial", 72});
  grid.optimizeColumnWidth(cell.column, 0);
  const int large = grid.getColumnWidth(cell.column);
  grid.fontPreview.usualHeight = true;
  grid.optimizeColumnWidth(cell.column, 0);
  // The text is the same both times, so the height of the font makes the difference. Asking for
  // less than a third rules out a merely slight change.
  EXPECT_LT(grid.getColumnWidth(cell.column), large / 3);
}

TEST_F(TypedGrid, EveryKindPaintsSomething) {
  dialog.show();
  platform::Bitmap picture(desktop.size.width, desktop.size.height, platform::Bitmap::Format::rgb);
  platform::BitmapContext context(picture);
  desktop.paint(*context.graphics());
  const Rect whole = grid.boundsOnDesktop();
  for (int column = 0; column < grid.getNoOfColumns(); ++column) {
    // Looks at row 1 because the current cell is in row 0, where its highlighting might count as
    // content. The inset keeps the cell's borders out for the same reason.
    const Rect box = inset(grid.getCellRect({column, 1}), 2, 2);
    int painted = 0;
    for (int y = box.y; y < box.bottom(); ++y) {
      for (int x = box.x; x < box.right(); ++x) {
        // Cell rectangles are relative to the grid, the picture to the desktop, hence the offset.
        painted += picture.pixel(whole.x + x, whole.y + y) != Theme::kGround;
      }
    }
    EXPECT_GT(painted, 10) << "column " << column;
  }
}

// For the sanitizers, too.
TEST_F(TypedGrid, ARandomUserMeetsAListenerThatRefillsIt) {
  // The fixed seed makes a failure repeatable. Plain remainders are used because the standard
  // distributions may give different numbers in different libraries.
  std::mt19937 random(11);
  const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
  int refills = 0;
  heard.meddle = [&](const std::string& name) {
    // Replaces all rows while the grid is still in the middle of telling about one. Refilling
    // moves the current cell itself, so reacting to "current" could lead back here again and
    // again.
    if (name != "row" && name != "show" && name != "current" && below(5) == 0) ++refills, fill();
  };
  using enum Key;
  // Down and F4 are listed twice to make them twice as likely.
  const Key keys[] = {right, down, down, up, f4, f4, space, enter, escape};
  for (int step = 0; step < 1000; ++step) {
    // Chooses its input only when its turn comes, since that depends on the windows and editors
    // open by then.
    user.step([&]() -> Script::Inputs {
      const Key key = keys[below(std::size(keys))];
      // With nothing else open, Enter or Escape would close the dialog and cut the run short, so a
      // click takes their place. Otherwise three steps in four are keys.
      const bool wouldEnd =
          desktop.windows().size() == 1 && !grid.isEditing() && (key == enter || key == escape);
      if (!wouldEnd && below(4) > 0) return {{.kind = Input::Kind::keyDown, .key = key}};
      const Rect box = grid.boundsOnDesktop();
      // Braces evaluate from left to right, so the two random numbers are drawn in the same order
      // everywhere.
      const Point point{box.x + below(box.width), box.y + 30 + below(46)};
      return {{Input::Kind::press, point}, {Input::Kind::release, point}};
    });
  }
  user.leave();
  EXPECT_FALSE(dialog.run());
  // Makes sure that the listener did interfere often enough for the run to mean something.
  EXPECT_GT(refills, 50);
}

}  // namespace
}  // namespace ui

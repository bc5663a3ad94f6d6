/*
 * Checks how names, checks, sort order, column traits and the current cell come through when rows
 * and columns are copied, moved or deleted. The tests call the grid directly, then look at its
 * state or at what the listener has logged. Cells are given as column, then row, and copyRow takes
 * its target before its source.
 */
#include "grid_fixture.h"

namespace ui {
namespace {

struct GridRows : testing::Test {
  Recorder heard;
  KlBAGridCtrl grid{&heard};

  GridRows() {
    grid.InsertColumn(0, u"Name", 80);
    grid.InsertColumn(1, u"Key", 40, Traits::readOnly | Traits::limitedChecks);
  }
  void fill(const std::vector<Text>& names) {
    grid.DeleteAllItems();
    for (const Text& name : names) grid.InsertItem(grid.kAtEnd, name);
    // Takes out what filling has logged, so that a test finds its own entries alone.
    heard.take({});
  }
};

TEST_F(GridRows, CopiesGetNamesOfTheirOwn) {
  // Numbering skips names in use, whatever their case: "Layer 3" passes over the taken 4 and
  // becomes 5. It goes beyond the range of int, and a percent sign is plain text. A name that
  // already reads as a copy has its number raised, 7 to 8, instead of getting a second prefix.
  const struct {
    std::vector<Text> names;  // the first is copied
    bool byNumber;
    Text expected;
  } cases[] = {
      {{u"Layer 3", u"LAYER 4"}, true, u"Layer 5"},
      {{u"Layer"}, true, u"Layer0"},
      {{u"50%s"}, true, u"50%s0"},
      {{u"2147483647"}, true, u"2147483648"},
      {{u"Plan"}, false, u"Copy of Plan"},
      {{u"Plan", u"COPY OF PLAN", u"Copy (2) of Plan"}, false, u"Copy (3) of Plan"},
      {{u"copy (7) of %n"}, false, u"Copy (8) of %n"},
      {{u"Copy (x) y"}, false, u"Copy of Copy (x) y"},
  };
  for (const auto& c : cases) {
    fill(c.names);
    const CellPosition name{0, grid.InsertItem()};
    grid.copyRow(name.row, 0);
    c.byNumber ? grid.renameByNumber(name) : grid.renameAsCopy(name, u"Copy", u"of");
    EXPECT_EQ(grid.getText(name), c.expected);
  }
}

TEST_F(GridRows, ACopyHasAllButALimitedCheck) {
  fill({u"a", u"b"});
  const auto picture = std::make_shared<platform::Bitmap>(2, 2, platform::Bitmap::Format::rgb);
  grid.getCell({0, 0}).picture = picture;
  grid.setCheck({1, 0}, true);
  grid.copyRow(1, 0);
  grid.copyRow(2, 0);
  EXPECT_EQ(grid.getCell({0, 1}).picture, picture);
  EXPECT_FALSE(grid.getCheck({1, 1}));
}

TEST_F(GridRows, SortingIsOrdinalAndStableAndTheCurrentCellFollows) {
  fill({u"b", u"A", u"a"});
  grid.sortByColumn(0);
  EXPECT_EQ(textsOf(grid, 0), u"A|a|b");
  EXPECT_EQ(grid.getCurrentRow(), 2);
  // The swap leaves b, a, A, so getting b, A, a back shows that both it and the sort are undone.
  grid.swapRows(0, 2);
  EXPECT_EQ(grid.getCurrentRow(), 0);
  grid.restoreRowOrder();
  EXPECT_EQ(textsOf(grid, 0), u"b|A|a");

  // All rows are equal in the second column. Short lists often stay in order even under an
  // unstable sort, hence fifty more.
  for (int row = 0; row < 50; ++row) grid.InsertItem(0, app::toText(row));
  const Text before = textsOf(grid, 0);
  grid.sortByColumn(1);
  EXPECT_EQ(textsOf(grid, 0), before);
}

TEST_F(GridRows, DeletingTellsTheCurrentCellAndSparesTheOnlyRow) {
  fill({u"a", u"b", u"c"});
  grid.setCurrentCell({1, 1});
  EXPECT_TRUE(grid.DeleteItem(1));
  EXPECT_TRUE(grid.DeleteItem(1));
  EXPECT_FALSE(grid.DeleteItem(0));
  EXPECT_TRUE(grid.DeleteItem(0, true));
  // In turn: the cell is set, "c" moves up into its place, "a" is the last row left, no row is
  // left.
  EXPECT_EQ(heard.take({"current"}),
            (Log{"current 1,1", "current 1,1", "current 1,0", "current -1,-1"}));
  EXPECT_THROW(grid.DeleteItem(0, true), std::out_of_range);
  EXPECT_THROW(grid.getText({0, -1}), std::out_of_range);
}

TEST_F(GridRows, TraitsAndCellsGoWithTheirColumn) {
  fill({u"a"});
  grid.InsertColumn(0, u"No.", 30, Traits::readOnly);
  EXPECT_EQ(grid.getText({1, 0}), u"a");
  EXPECT_EQ(grid.getCurrentColumn(), 1);
  grid.DeleteColumn(1);
  grid.removeColumnType(1, Traits::readOnly | Traits::spin);
  // Limited checks bring the check box trait with them; taking away the absent spin trait does no
  // harm.
  EXPECT_EQ(grid.getColumnType(1), Traits::limitedChecks | Traits::checkBox);
  grid.setColumnType(grid.kAllColumns, Traits::none);
  grid.setColumnType(0, Traits::ownerDrawnEntries);
  EXPECT_EQ(grid.getColumnType(0), Traits::ownerDrawnEntries | Traits::dropDown);
  EXPECT_EQ(grid.getColumnType(1), Traits::none);
}

TEST_F(GridRows, TheLastChecksMakeRoomForANewOne) {
  fill({u"a", u"b", u"c", u"d"});
  grid.getColumnDescription(1).maxChecked = 2;
  for (const int row : {0, 1, 2}) grid.setCheck({1, row}, true);
  grid.toggleCheck({1, 3});
  // An entry gives the state before the toggle. Row 1 gives way to row 2, then row 2 to row 3,
  // which leaves rows 0 and 3 checked.
  EXPECT_EQ(heard.take({"toggled"}), (Log{"toggled 1,1 on", "toggled 1,2 on", "toggled 1,3 off"}));
  for (const int row : {0, 1, 2, 3}) EXPECT_EQ(grid.getCheck({1, row}), row % 3 == 0);
}

TEST_F(GridRows, SortedEntriesAreFoundAndRemovedByTheirText) {
  grid.setColumnType(0, Traits::dropDown | Traits::sortedEntries);
  for (const Text text : {u"Oak", u"Beech tree", u"OAK", u"Ash", u"Beech"}) {
    grid.addComboEntry(0, {text, std::ssize(text)}, true);
  }
  ComboEntries& entries = grid.getColumnDescription(0).entries;
  entries.remove(u"ASH");
  // "OAK" was not added beside "Oak". Left are Beech, Beech tree and Oak, each with its length as
  // data.
  ASSERT_EQ(entries.size(), 3);
  EXPECT_EQ(entries.at(1).data, 10);
  EXPECT_EQ(entries.find(u"beech"), 0);
  EXPECT_EQ(entries.find(u"o"), 2);
  EXPECT_EQ(entries.find(u"Ash"), -1);
}

TEST_F(GridRows, AChangeFollowsItsRowWhenTheListenerSorts) {
  fill({u"b", u"a"});
  heard.meddle = [&](const std::string& name) {
    if (name == "text") grid.sortByColumn(0);
  };
  // Sorting moves "b" to row 1 during this call. Writing to row 0 regardless would give c|b.
  EXPECT_TRUE(grid.commitCellText({0, 0}, u"c"));
  EXPECT_EQ(textsOf(grid, 0), u"a|c");
}

}  // namespace
}  // namespace ui

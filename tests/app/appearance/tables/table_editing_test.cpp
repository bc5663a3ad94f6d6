/*
 * Checks the editing of a table's columns, group rows and formats without installing the table in
 * a chart. The functions under test change the table in place, and what belongs to a column is
 * spread over the widths of the table, the fields of its formats and the mark of the tree column.
 * The tests therefore compare these after each step.
 */
#include "app/appearance/tables/table_editing.h"

#include <gtest/gtest.h>

#include "app/appearance/tables/table_handler.h"
#include "app/model/chart/bar_chart.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

// Columns A, B and C of 1000, 2000 and 3000. The tree of groups stands in the third.
class TableEditing : public testing::Test {
 protected:
  // A normalized default table has one column, so two copies make three.
  void SetUp() override {
    RyFormat& caption = *table.getStandardCaptionFormat();
    copyColumn(table, 0);
    copyColumn(table, 0);
    for (int column = 0; column < 3; ++column) {
      setColumnWidth(table, column, 1000 * (column + 1));
      table.setColumnTitle(column, Text(1, u'A' + column));
    }
    ASSERT_EQ(caption.getNoOfFields(), 3);
    rows().setString(RyFormat::kCollapseField, u"02");
  }

  RyFormat& rows() { return *table.getStandardListFormat(); }
  Text widths() { return table.getString(RyTable::kInteractiveColumnWidth); }
  Text titles() { return table.getStandardCaptionFormat()->getString(RyFormat::kFieldTexts); }
  const Text& treeColumn() { return rows().getString(RyFormat::kCollapseField); }

  support::ChartFixture plan;
  // Built from the chart of the fixture, so it has to be declared after plan.
  RyTable table{[&] {
    RyTable made(plan.chart().getInterface(), plan.chart().getProject().getDataTableHandler());
    made.setDefaults();
    made.normalize();
    return made;
  }()};
};

TEST_F(TableEditing, FormatsAndMarksFollowTheColumns) {
  // The copy goes to the end, so the tree stays in column 02.
  copyColumn(table, 0);
  EXPECT_EQ(widths(), u"1000,2000,3000,1000");
  EXPECT_EQ(titles(), u"A,B,C,A");
  EXPECT_EQ(rows().getNoOfFields(), 4);
  EXPECT_EQ(table.getNoOfColumns(), 4);

  // Columns behind the removed one move up, and the mark goes from 02 to 01 with them. The swap
  // then takes it back to 02.
  removeColumn(table, 0);
  EXPECT_EQ(widths(), u"2000,3000,1000");
  EXPECT_EQ(titles(), u"B,C,A");
  EXPECT_EQ(treeColumn(), u"01");

  swapColumns(table, 1, 2);
  EXPECT_EQ(widths(), u"2000,1000,3000");
  EXPECT_EQ(titles(), u"B,A,C");
  EXPECT_EQ(treeColumn(), u"02");

  // This is the tree column itself, so the mark is cleared instead of passing to a neighbour.
  removeColumn(table, 2);
  EXPECT_EQ(treeColumn(), u"");
  removeColumn(table, 0);
  removeColumn(table, 0);
  EXPECT_EQ(table.getNoOfColumns(), 1) << "one always remains";
}

TEST_F(TableEditing, GroupsGetTheRowsThatTheyLack) {
  // Occupies the name that the rows of level 2 would get. The new highlight has to evade to
  // "Subtitle_2x" and is found by its ID.
  table.highlights().addWithDefaults(u"Subtitle_2");
  completeFormats(table);
  EXPECT_TRUE(lacksGroupRows(table, 2));
  createGroupRows(table, 2);
  EXPECT_FALSE(lacksGroupRows(table, 2));
  EXPECT_EQ(table.highlights().findById(u"RY_GROUPED_LEVEL_2")->getName(), u"Subtitle_2x");

  const int count = table.highlights().size();
  // A second call must add nothing, as the level has its rows by now.
  createGroupRows(table, 2);
  EXPECT_EQ(table.highlights().size(), count);
  EXPECT_TRUE(lacksGroupRows(table, 3));
}

TEST_F(TableEditing, OnlyUnusedFormatsAreDropped) {
  RyHighlight& row = table.highlights().addWithDefaults(u"Mine");
  // Gives the new highlight a format, which loses its last user when the row is deleted. The two
  // formats that remain are those of the caption and the standard list.
  completeFormats(table);
  EXPECT_TRUE(table.getFormatOf(&row));
  table.highlights().deleteElement(row);
  dropUnusedFormats(table);
  EXPECT_FALSE(table.getFormat(u"Mine"));
  EXPECT_EQ(table.formats().size(), 2);
}

}  // namespace
}  // namespace app

/*
 * Drives a chart through its tables and judges the outcome by property values, rectangles, pixels
 * of the rendered picture and the exceptions thrown. Each test builds a chart from configuration
 * text, adds records where it needs them, and then reaches the tables through standard and second.
 * Many checks compare two pictures: before and after a change, by two routes to the same state, or
 * from the chart and a reloaded one. Colors such as pure red are given to a single kind of text,
 * so that its bounding box in the picture tells where that text stands.
 */
#include <gtest/gtest.h>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;

// "Short" has two columns; it is named for the right side, where no table is shown at first.
const Stage kTwoTables{.configuration = R"(
[Table]
CurrentRightTableName=Short
[Table_2]
TableName=Short
InteractiveColumnWidth=1300,2600
[Table_2_Highlight_1]
HighlightName=StandardListCaption
FormatName=StandardListCaption
[Table_2_Highlight_2]
HighlightName=StandardList
FormatName=StandardList
[Table_2_Format_1]
FormatName=StandardListCaption
LayoutString=[[$00//$01]]
Fields=0,4
[Table_2_Format_2]
FormatName=StandardList
LayoutString=[[$00//$01]]
Fields=0,4
)"};

// Looks the table up by name on each call, so a test gets the same table even after SetActive has
// changed which one stands on the left.
YcTable standard(YcGantt& chart) { return chart.TableCollection().TableByName("Standard"); }
YcTable second(YcGantt& chart) { return chart.TableCollection().TableByName("Short"); }

int widthOf(YcGantt& chart, YcComponentType part) { return chart.ComponentRect(part).Width(); }

TEST(Table, ComesAndGoesOnItsSide) {
  // Each table is switched to the reverse of how kTwoTables starts: the left one goes, the right
  // one comes.
  checkProperties(kTwoTables, {PROPERTY(standard, Visible, false, kShows),
                               PROPERTY(second, Visible, true, kShows)});
  // The left table goes once more with a histogram in the chart.
  checkProperties(
      {.configuration = "[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n"
                        "[HISTOGRAM_1]\nVisible=YES"},
      {PROPERTY(standard, Visible, false, kShows)});

  YcGantt chart = chartOn(kTwoTables);
  // A table knows its side even while it is hidden: the right one has not been shown yet at this
  // point.
  EXPECT_EQ(standard(chart).Position(), YcTablePosition::ycLeftTable);
  EXPECT_EQ(second(chart).Position(), YcTablePosition::ycRightTable);
  second(chart).SetVisible(true);
  // The columns of "Short" are 1300 and 2600 wide, 3900 together, which come out as 150 here: 26
  // units of column width to one of the rectangle.
  EXPECT_EQ(widthOf(chart, YcComponentType::ycRightListComponent), 150);
}

TEST(Table, ARowLooksTheSameWhereverItComesIntoSight) {
  // Both charts get the same nodes. In known every row is touched before the first picture, while
  // fresh meets its rows only as they are scrolled to.
  YcGantt fresh(testLook()), known(testLook());
  for (YcGantt* const chart : {&fresh, &known}) {
    chart->SetSize(600, 300);
    addStaircase(*chart, 60);
  }
  // That makes all rows.
  for (const bool marked : {true, false}) {
    // Marks are set and taken back, so that known ends without a selection and may look like
    // fresh.
    for (const YcNode& node : known.NodeCollection()) node.SetMarked(marked);
  }
  // Scrolls the node to a fixed place and draws. The position stays in the chart, so each call
  // starts from where the one before has left it.
  const auto scrolled = [](YcGantt& chart, const std::string& id) {
    chart.NodeByID(id).SetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                         YcNodeReferencePoint::ycNRPTopLeft, 100, 7);
    return chart.RenderPng();
  };
  // The order jumps down, up, to the end and back, so rows come into sight from both directions.
  // The pictures are compared inside EXPECT_TRUE because EXPECT_EQ would print the bytes of both
  // on failure.
  for (const std::string id : {"40", "12", "60", "25"}) {
    EXPECT_TRUE(scrolled(fresh, id) == scrolled(known, id)) << id;
  }
}

TEST(Table, TitlesAndWidthsShowAndAreSaved) {
  YcGantt chart = chartOn(kTwoTables);
  // Has to be visible, or the changes to its title and width below would not alter the picture.
  second(chart).SetVisible(true);
  // The changes add up on one chart, and their order matters. Width -10 ends as 0, which hides
  // column 3, and the last step fits all columns, for which 0 stands, and must leave that one
  // hidden.
  const Step changes[] = {
      [](YcGantt& chart) { standard(chart).SetColumnTitle(1, "Task, in short"); },
      [](YcGantt& chart) { standard(chart).SetColumnTitle(4, ""); },
      [](YcGantt& chart) { second(chart).SetColumnTitle(2, "Days"); },
      [](YcGantt& chart) { standard(chart).SetColumnWidth(2, 2600); },
      [](YcGantt& chart) { standard(chart).SetColumnWidth(3, -10); },
      [](YcGantt& chart) { second(chart).SetColumnWidth(1, 780); },
      [](YcGantt& chart) { standard(chart).OptimizeColumnWidth(0); },
  };
  for (const Step& change : changes) {
    // The loop variable is a reference into the array, so its distance from the start is the index
    // of the change.
    const std::string name = "table.change" + std::to_string(&change - changes);
    const std::string before = chart.RenderPng();
    change(chart);
    EXPECT_TRUE(chart.RenderPng() != before) << name;
    expectSameWhenReloaded(kTwoTables, chart, name);
  }
  EXPECT_EQ(standard(chart).ColumnTitle(1), "Task, in short");
  // Column 2 of the other table was renamed "Days"; the column with the same number here must keep
  // its title.
  EXPECT_EQ(standard(chart).ColumnTitle(2), "Start");
  EXPECT_EQ(standard(chart).ColumnWidth(3), 0) << "a hidden column stays so when all are fitted";
}

TEST(Table, AColumnFitsItsLongestText) {
  YcGantt chart = smallPlan();
  standard(chart).OptimizeColumnWidth(1);
  const int narrow = standard(chart).ColumnWidth(1);
  EXPECT_NEAR(narrow, 2250, 250);  // "Foundations" and two margins
  // Fitting column 1 leaves its neighbor alone: 1924 is 74 times 26, the units that go to one
  // pixel.
  EXPECT_EQ(standard(chart).ColumnWidth(2), 1924);

  // A longer text than the one the column was fitted to. The second fit has to measure it and give
  // more than one and a half times the first width, for 2250 more than 3375.
  chart.InsertNodeRecord({"4", "Foundations, walls and roof", march(1), march(2)});
  standard(chart).OptimizeColumnWidth(1);
  EXPECT_GT(standard(chart).ColumnWidth(1), narrow * 3 / 2);

  // The rows change their heights while the column gets its width.
  standard(chart)
      .TableFormatCollection()
      .FormatByName("StandardList")
      .FormatField(0)
      .SetMaximumTextLineCount(2);
  // Starts from less than a tenth of the fitted width, so the fit can't pass by leaving the column
  // as it is.
  standard(chart).SetColumnWidth(1, 200);
  standard(chart).OptimizeColumnWidth(1);
  EXPECT_GT(standard(chart).ColumnWidth(1), narrow);
}

TEST(Table, AColumnFitsTheTreeInItWhateverItsMargins) {
  YcGantt chart(testLookWith("[Table_1]\nTreeViewStyle=YES\n[Grouping]\nGroupingOn=YES\n"));
  chart.SetSize(1000, 300);
  chart.InsertNodeRecord({"1", "Foundations of the new house", march(1), march(6), 5, 0, "1"});
  chart.InsertNodeRecord({"2", "Roof", march(1), march(6), 5, 0, "1.1"});
  // Only the row of a parent uses this format, here that of node 1 with 1.1 below it. Red text
  // therefore marks its name alone.
  const auto name =
      standard(chart).TableFormatCollection().FormatByName("Hierarchy").FormatField(0);
  name.SetTextFontColor(0xFFFF0000);
  for (const int margin : {0, 1, 3}) {
    name.SetLeftMargin(margin);
    const auto widthOfName = [&] {
      return Png(chart.RenderPng()).boxOf(0xFF0000, {0, 0, 1000, 300}).value().Width();
    };
    // At 9000 the name has room to spare, so its measured width is the reference. After the fit it
    // must be as wide as before, which means nothing is cut off, and the column must be under
    // 6500, which means it really was narrowed.
    standard(chart).SetColumnWidth(1, 9000);
    const int whole = widthOfName();
    standard(chart).OptimizeColumnWidth(1);
    EXPECT_EQ(widthOfName(), whole) << margin;
    EXPECT_LT(standard(chart).ColumnWidth(1), 6500) << margin;
  }
}

// Of texts whose letters don't reach down to the next line.
int linesIn(const Png& picture, const YcRect& cell) {
  int lines = 0;
  bool inLine = false;
  for (int y = cell.Top; y < cell.Bottom; ++y) {
    bool isDark = false;
    // Looks at the lowest byte, blue, alone: black and pure red both count as dark, white does
    // not.
    for (int x = cell.Left; x < cell.Right; ++x) isDark |= (picture.rgbAt(x, y) & 0xFF) < 0x80;
    // Counts where a run of dark pixel rows begins. With dark rows 52 to 60 and 66 to 74 it counts
    // at 52 and at 66, which gives 2; a blank cell gives 0. The exchange runs only in dark rows,
    // so the next statement has to end a run.
    lines += isDark && !std::exchange(inLine, isDark);
    inLine = isDark;
  }
  return lines;
}

TEST(Table, ATextWrapsOnlyWhereItMay) {
  // Three lines are allowed in each case, so the limit never decides the count. A line break in
  // the text counts even where wrapping is off.
  const struct {
    const char* wraps;
    const char* text;
    int lines;
  } cases[] = {
      {"YC_YES", "Walls and doors and all windows of the new house", 2},
      {"YC_NO", "Walls and doors and all windows of the new house", 1},
      {"YC_NO", "Walls\nand doors", 2},
  };
  // The picture itself breaks the lines, or the cell by its own rules.
  for (const std::string cut : {"YC_ELLIPSIS_CHARS", "YC_WRAP_WORDS"}) {
    for (const auto& c : cases) {
      YcGantt chart = smallPlan(
          testLookWith("[Table_1_Format_2]\nFieldNoOfLines=3,1,1,1\nFieldWrapMode=" + cut +
                       "\nFieldAutoWraps=" + c.wraps));
      const YcNode node = chart.NodeByID("1");
      node.SetDataField(kName, c.text);
      node.Update();
      const std::string picture = chart.RenderPng();
      // Anything dark within the rectangle counts as a line of text, so it has to keep clear of
      // the lines around the cell.
      EXPECT_EQ(linesIn(Png(picture), {2, 50, 190, 97}), c.lines) << cut << ": " << c.text;
    }
  }
}

TEST(Table, RefusesWhatDoesNotFit) {
  // Wraps a step that must be refused because of its column number; the rows below share the
  // exception type and the argument's name.
  const auto index = [](Step step) {
    return refusalRow<YcIndexOutOfRangeException>("column", step);
  };
  // Columns count from 1. The standard table has four, so 0 and 5 are refused, and "Short" has
  // two, so 3 is. OptimizeColumnWidth accepts 0 for all columns and is therefore tried with -1.
  checkRefusals(
      kTwoTables,
      {
          index([](YcGantt& chart) { standard(chart).ColumnWidth(0); }),
          index([](YcGantt& chart) { standard(chart).SetColumnTitle(5, "x"); }),
          index([](YcGantt& chart) { standard(chart).OptimizeColumnWidth(-1); }),
          index([](YcGantt& chart) { second(chart).SetColumnWidth(3, 1); }),
          refusalRow<YcOutOfRangeException>(
              "width", [](YcGantt& chart) { standard(chart).SetColumnWidth(1, INT_MAX); }),
          refusalRow<YcIllegalCharsFoundException>(
              "quotes", [](YcGantt& chart) { standard(chart).SetColumnTitle(1, "a\",b"); }),
          refusalRow<YcElementDoesNotExistException>(
              "foreign",
              [](YcGantt& chart) {
                // The other chart calls its table "Far", a name that the tested chart lacks. It
                // lives until the step ends, so its table still exists when SetActive is called
                // with it.
                YcGantt other(
                    testLookWith("[Table]\nCurrentTableName=Far\n[Table_1]\nTableName=Far"));
                chart.TableCollection().SetActive(other.TableCollection().TableByName("Far"));
              }),
      });
}

TEST(TableCollection, TheActiveTableStandsOnTheLeft) {
  YcGantt chart = chartOn(kTwoTables);
  const YcTableCollection tables = chart.TableCollection();
  const std::string first = chart.RenderPng();
  // The exchange is made while updates are suspended, so it has to take effect when they resume.
  chart.SuspendUpdate(true);
  tables.SetActive(second(chart));
  chart.SuspendUpdate(false);
  EXPECT_EQ(tables.Active().Name(), "Short");
  // The same 150 as on the right side: the table brings its column widths along.
  EXPECT_EQ(widthOf(chart, YcComponentType::ycListComponent), 150);
  expectSameWhenReloaded(kTwoTables, chart, "table.active");

  // With "Short" on the left the standard table has no place, and SetVisible(true) does not give
  // it one. Only SetActive brings it back.
  EXPECT_FALSE(standard(chart).Visible());
  standard(chart).SetVisible(true);
  EXPECT_FALSE(standard(chart).Visible());
  tables.SetActive(standard(chart));
  EXPECT_TRUE(areSame(chart.RenderPng(), first));
}

TEST(Table, TheSignsOfATreeAreWhole) {
  YcGantt chart(testLookWith("[Grouping]\nGroupingOn=YES\n[Table_1]\nTreeViewStyle=YES"));
  chart.SetSize(1000, 240);
  chart.InsertNodeRecord({"1", "House", march(1), march(6), 5, 0, "1"});
  chart.InsertNodeRecord({"2", "Roof", march(1), march(6), 5, 0, "1.1"});
  const Png png(chart.RenderPng());
  // A narrow strip at the left of the first row, where the sign of the parent stands.
  const YcRect row{0, 49, 12, 78};
  const YcRect sign = png.boxOf(0, row).value();
  // The box encloses all black pixels in the strip, so its left side is black from top to bottom
  // only if the outline of the sign has no gap there.
  for (int y = sign.Top; y < sign.Bottom; ++y) EXPECT_EQ(png.rgbAt(sign.Left, y), 0u) << y;
}

TEST(Table, TheSignsOfATreeHaveTheColorOfItsOwnTexts) {
  // The color goes into the last section of kTwoTables, the rows of "Short", because no new
  // section header stands before it. Another section added at the end of that text would take the
  // key over.
  YcGantt chart(testLookWith(kTwoTables.configuration + "AllForegroundColor=RGB(255,0,0)\n" +
                             "[Grouping]\nGroupingOn=YES\n"));
  chart.SetSize(1000, 240);
  chart.InsertNodeRecord({"1", "House", march(1), march(6), 5, 0, "1"});
  chart.InsertNodeRecord({"2", "Roof", march(1), march(6), 5, 0, "1.1"});
  // The signs stand in the left table, so no red may show there, whether the table with red texts
  // is beside it or hidden.
  for (const bool isBesideIt : {true, false}) {
    second(chart).SetVisible(isBesideIt);
    const YcRect table = chart.ComponentRect(YcComponentType::ycListComponent);
    EXPECT_FALSE(Png(chart.RenderPng()).boxOf(0xFF0000, table)) << isBesideIt;
  }
}

// Starts with a section header, so it can follow any complete configuration text.
constexpr const char* kTeamsAsTree =
    "[Table_1]\nTreeViewStyle=YES\n[Grouping]\nGroupingOn=YES\nArrangement=1\n"
    "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n";

// Where the names of tasks begin.
int leftOfNames(YcGantt& chart) {
  const YcTableFormat rows = standard(chart).TableFormatCollection().FormatByName("StandardList");
  // The color stays in the chart after the call. A second call sets the same again, so results
  // from before and after a change can be compared.
  rows.FormatField(0).SetTextFontColor(0xFFFF0000);
  return Png(chart.RenderPng()).boxOf(0xFF0000, {0, 0, 1000, 1000}).value().Left;
}

TEST(Table, ATreeStaysAsItIsBesideATableWithoutOne) {
  YcGantt chart = chartOn({.configuration = kTwoTables.configuration + kTeamsAsTree});
  const int before = leftOfNames(chart);
  second(chart).SetVisible(true);
  // The record moves the node to another team while a table without a tree is in sight, so the
  // rows are arranged anew in that state.
  chart.UpdateNodeRecord({"1", "Survey", march(1), march(4), 3, 0, "", "Masons"});
  EXPECT_EQ(leftOfNames(chart), before);
}

TEST(Table, TheSignsOfATreeReturnWithTheirTable) {
  YcGantt chart(testLookWith(kTwoTables.configuration +
                             "[Grouping]\nGroupingOn=YES\n[Table_1]\nTreeViewStyle=YES"));
  chart.SetSize(1000, 240);
  chart.InsertNodeRecord({"1", "House", march(1), march(6), 5, 0, "1"});
  chart.InsertNodeRecord({"2", "Roof", march(1), march(6), 5, 0, "1.1"});
  chart.EndLoading();
  // The collapsed state was set by a call and is not in the starting configuration; it has to
  // outlast the exchange of tables.
  chart.GroupCollection().GroupByName("1").SetCollapsed(true);
  const std::string first = chart.RenderPng();
  chart.TableCollection().SetActive(second(chart));
  chart.TableCollection().SetActive(standard(chart));
  EXPECT_TRUE(areSame(chart.RenderPng(), first));
}

TEST(Table, ACaptionWithoutAColorTakesThatOfTheLayout) {
  const std::string green = "[LayoutAttributes]\nBarListTitleColor=RGB(0,200,0)\n";
  // Looks for the color of the layout in the strip that holds the captions.
  const auto showsGreen = [](const std::string& keys) {
    return Png(smallPlan(testLookWith(keys)).RenderPng()).boxOf(0x00C800, {0, 0, 400, 48});
  };
  // An emptied key leaves the caption without a color of its own. In the second check the caption
  // keeps its own, which goes before that of the layout.
  EXPECT_TRUE(showsGreen(green + "[Table_1_Highlight_1]\nPatternBackground="));
  EXPECT_FALSE(showsGreen(green));
}

// The IDs of the small plan count from 1 as well. Bars show their numbers too.
TEST(Table, RowNumbersCountFromTheFirstRowWhateverStandsAbove) {
  const auto drawn = [](const std::string& firstField) {
    YcGantt chart =
        smallPlan(testLookWith("[LayoutAttributes]\nBarTopTitle=YES\nBarHistogramAboveDiagram=YES\n"
                               "[Table_1_Format_2]\nFields=" +
                               firstField + ",2,3,5\n[Layer_Format_1]\nFields=" + firstField));
    // Taken before the histogram comes in above the rows, so that the comparison covers both
    // states.
    const std::string plain = chart.RenderPng();
    chart.HistogramCollection().HistogramByName("Load").SetVisible(true);
    return std::pair(plain, chart.RenderPng());
  };
  // Field 0 is the ID, and the IDs run like the row numbers, so both fields must print the same
  // digits.
  EXPECT_TRUE(drawn("YC_USE_ROW_NUMBER") == drawn("0"));
}

TEST(Table, RowNumbersKeepAnOffsetThatAConfigurationStates) {
  const auto drawn = [](const std::string& offset) {
    return smallPlan(testLookWith("[LayoutAttributes]\nBarRowNumberOffset=" + offset +
                                  "\n[Table_1_Format_2]\nFields=YC_USE_ROW_NUMBER,2,3,5"))
        .RenderPng();
  };
  // The offset is not carried over one to one: 2 and 3 draw alike, while 1 differs from both.
  EXPECT_TRUE(drawn("3") == drawn("2"));
  EXPECT_FALSE(drawn("1") == drawn("2"));
}

TEST(Table, RowsThatWereHiddenFollowAChangeToo) {
  YcGantt chart = smallPlan();
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  // Draws while the filter is on, so that the format changes at a time when the rows are really
  // hidden.
  chart.RenderPng();
  standard(chart)
      .TableFormatCollection()
      .FormatByName("StandardList")
      .SetSeparationLineColor(0xFFFF0000);
  // Goes before the comparison, because a filter is not saved and the reloaded chart would show
  // all rows.
  chart.SetDataFilter({});
  expectSameWhenReloaded({}, chart, "table.hidden");
  const auto colorOf = [&](const char* rows) {
    return standard(chart).TableFormatCollection().FormatByName(rows).SeparationLineColor();
  };
  EXPECT_EQ(colorOf("Hierarchy"), 0xFFFF0000) << "that of the parents was the same";
  EXPECT_NE(colorOf("StandardListCaption"), 0xFFFF0000);
}

TEST(Table, TellsTheFieldAtAPixel) {
  YcGantt chart(testLook());
  chart.SetSize(1000, 240);
  chart.InsertNodeRecord({"1", "House", march(1), march(6), 5, 0, "1"});
  chart.InsertNodeRecord({"2", "Roof", march(1), march(6), 5, 0, "1.1"});
  chart.GroupNodes(true);
  // Gives the name of the format and the index of the field, or an empty text where there is none.
  // This index counts from 0, unlike the numbers of columns.
  const auto at = [&](int x, int y) -> std::string {
    const auto hit = standard(chart).IdentifyFormatField(x, y);
    return hit ? hit->Format.Name() + " " + std::to_string(hit->FormatFieldIndex) : "";
  };
  EXPECT_EQ(at(200, 24), "StandardListCaption 1");
  EXPECT_EQ(at(100, 62), "Parent 0");
  EXPECT_EQ(at(390, 92), "StandardList 3");
  // Below the last row, and in the next check to the right of the last column, there is no field.
  EXPECT_EQ(at(100, 200), "");
  EXPECT_EQ(at(450, 92), "");

  // Also in a row that has come back in a run of changes.
  chart.GroupNodes(false);
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  chart.RenderPng();
  // Updates stay suspended during the query, so the answer has to include the returned row without
  // waiting for them to resume.
  chart.SuspendUpdate(true);
  chart.SetDataFilter({});
  EXPECT_EQ(at(390, 92), "StandardList 3");
}

// The rows behind the group in sight have no cells yet.
TEST(Table, DrawsTheLinesOfATreeOnToRowsOutOfSight) {
  const YcConfigurationStorage look =
      testLookWith("[Table_1]\nTreeViewStyle=YES\n[Grouping]\nGroupingOn=YES\nArrangement=2");
  // Thirty children stand between 1.1 and its sibling 1.2, so at a height of 240 the line that
  // joins those two runs on past the lower edge.
  std::vector<std::string> codes{"1", "1.1"};
  for (int i = 1; i <= 30; ++i) codes.push_back("1.1." + std::to_string(i));
  for (const char* const code : {"1.2", "1.3", "2", "3"}) codes.push_back(code);
  const auto pictureAfter = [&](std::initializer_list<const char*> steps) {
    YcGantt chart(look);
    chart.SetSize(500, 240);
    for (const std::string& code : codes)
      chart.InsertNodeRecord({code, "Task", march(1), march(6), 5, 0, code});
    chart.EndLoading();
    std::string picture;
    for (const char* const id : steps) {
      chart.NodeByID(id).SetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                           YcNodeReferencePoint::ycNRPTopLeft, 0, 0);
      picture = chart.RenderPng();
    }
    return picture;
  };
  // The second chart goes to the last node first and back, so it has met rows that the first has
  // not. Both must still draw the lines alike.
  EXPECT_EQ(pictureAfter({"1.1.8"}), pictureAfter({"3", "1.1.8"}));
}

}  // namespace
}  // namespace gantt

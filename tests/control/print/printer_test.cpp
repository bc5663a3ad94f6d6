/*
 * Prints the fixture's plan under many settings and compares the text or pictures of the pages
 * with what each setting promises. A table of settings drives the broadest test, which also checks
 * reading back, saving and that printing leaves the screen alone. The other tests cover single
 * rules, such as limits of numbers and dates, the print dialog, and titles and legends. Tests that
 * replace the chart fetch the printer again, since the fixture's one was taken from the former
 * chart.
 */
#include <cmath>
#include <functional>
#include <sstream>

#include "control/print/print_fixture.h"

namespace gantt {
namespace {

using namespace support;

// What is expected of a setting: changed pages, or unchanged ones, and in the last case also that
// a chart loaded from the configuration does not have it.
enum Effect { kShows, kInvisible, kInvisibleAndNotSaved };

// One row of the table below. The functions take the printer as an argument, so the same check
// works on the fixture's printer, a newly fetched one and that of a reloaded chart.
struct PageSetting {
  const char* name;
  Effect effect;
  std::function<void(const YcPrinter&)> set;
  std::function<bool(const YcPrinter&)> isSet;
};

// Makes a row from the name of a property: Set##Name is the setter, Name() the getter and #Name
// the label in failure messages. The value is an expression evaluated anew in each call of either
// function.
#define SETTING(Name, value, effect)                                                               \
  {                                                                                                \
#Name, effect,                                                                                 \
        [](const YcPrinter& it) { it.Set##Name(value); },                                          \
                                                       [](const YcPrinter&                         \
                                                              it) { return it.Name() == (value); } \
  }

// Each changes what those before it have left.
const PageSetting kPageSettings[] = {
    SETTING(PageFrame, false, kShows),
    SETTING(Alignment, YcPrinterAlignment::ycPBottomRight, kShows),
    SETTING(PageFrame, true, kShows),
    SETTING(PagePaddingEnabled, false, kShows),
    SETTING(CuttingMarks, true, kShows),
    SETTING(PaperSize, YcPaperSize::ycDIN_A3, kShows),
    SETTING(Orientation, YcOrientation::ycLandscape, kShows),
    SETTING(FoldingMarksType, YcFoldingMarksType::ycFMTDIN824FormA, kShows),
    SETTING(MaxVerticalPagesCount, 2, kShows),
    SETTING(PaperSize, YcPaperSize::ycUS_LETTER, kShows),
    SETTING(TimeScaleAdjustment, true, kShows),
    SETTING(MaxHorizontalPagesCount, 2, kShows),
    SETTING(ReOptimizeNodesInGroupsEnabled, true, kInvisible),  // there are no groups
    SETTING(FitToPage, false, kShows),
    SETTING(ZoomFactor, 50, kShows),
    SETTING(ZoomFactorAsDouble, 40.5, kShows),
    SETTING(ScalingMode, YcScalingMode::ycZoomWithHorizontalFit, kShows),
    SETTING(TableTimeScaleOnAllPages, true, kShows),
    SETTING(LeftMargin, 4, kShows),
    SETTING(TopMargin, 2500, kShows),
    SETTING(RightMargin, 3, kShows),
    SETTING(BottomMargin, 3, kShows),
    SETTING(PrinterName, "Plotter", kShows),
    SETTING(AbsoluteLeftMarginInCM, 3.25, kShows),
    SETTING(AbsoluteTopMarginInCM, 1.25, kShows),
    SETTING(AbsoluteRightMarginInCM, 1.25, kShows),
    SETTING(AbsoluteBottomMarginInCM, 5.25, kShows),
    SETTING(AbsoluteLeftMarginInInches, 1, kShows),
    SETTING(AbsoluteTopMarginInInches, 1, kShows),
    SETTING(AbsoluteRightMarginInInches, 1, kShows),
    SETTING(AbsoluteBottomMarginInInches, 1, kShows),
    SETTING(PageNumbers, true, kShows),
    SETTING(PageNumberMode, YcPageNumberMode::ycPageNOfM, kShows),
    SETTING(PageDescriptionString, " Grüße = \"{PAGE}\"; ", kInvisible),
    SETTING(PageDescription, true, kShows),
    SETTING(PrintDate, true, kShows),
    SETTING(TimeColumnStartDate, march(10), kShows),
    SETTING(TimeColumnEndDate, march(30), kShows),
    SETTING(TableColumnCount, 3, kShows),
    SETTING(TableColumnRanges, "1;4", kShows),
    SETTING(TableWidthAdoptionFromViewOnScreen, true, kShows),
    SETTING(DiagramEnabled, false, kShows),
    SETTING(ColorMode, YcColorMode::ycBlackAndWhite, kShows),
    SETTING(PrintPreviewWithFirstPage, true, kInvisible),
    SETTING(MarginsShownInInches, true, kInvisible),
    SETTING(DocumentName, "Roof", kInvisibleAndNotSaved),
    SETTING(DateFormat, "DD.MM.", kInvisibleAndNotSaved),
};

// The settings pile up on one chart, so the order of the table is part of the test: each step
// compares its pages with those of the step before, not with the first ones.
TEST_F(PrintedPlan, EverySettingShowsOnThePagesAndIsSaved) {
  chart.SetSize(600, 300);
  const std::string screen = chart.RenderPng();
  std::string before = picturesOfPages();
  for (const auto& [name, effect, set, isSet] : kPageSettings) {
    SCOPED_TRACE(name);
    // A row whose value is in force already would prove nothing. PageFrame can thus occur twice,
    // first with false and later with true.
    EXPECT_FALSE(isSet(printer));
    set(printer);
    // Asking a newly fetched printer shows that the value lies in the chart and not just in the
    // object it was set on.
    EXPECT_TRUE(isSet(chart.Printer()));
    const std::string after = picturesOfPages();
    EXPECT_EQ(after != before, effect == kShows);
    before = after;
    const YcGantt loaded(chart.ConfigurationStorage());
    EXPECT_EQ(isSet(loaded.Printer()), effect != kInvisibleAndNotSaved);
  }
  // The same picture as before the first setting: none of them, nor the printing itself, may alter
  // the view on the screen.
  EXPECT_TRUE(areSame(chart.RenderPng(), screen));
}

// Prints one group twice at a scale fitted to the width, without and with packing its nodes again.
// Only the pages may differ, while the screen keeps its own packing.
TEST_F(PrintedPlan, GroupsArePackedAnewForASqueezedScale) {
  chart = YcGantt(testLookWith("[GroupingLevel_1]\nNodesInOneLine=YES"));
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);
  // Ten nodes, on days 1, 21, ... 181, each starting and ending on the same day. Their long names
  // need more room than their dates once the scale is squeezed.
  for (int day = 1; day < 200; day += 20) {
    chart.InsertNodeRecord(
        {std::to_string(day), "A long milestone", march(day), march(day), 0, 0, "", "Team"});
  }
  printer = chart.Printer();
  printer.SetScalingMode(YcScalingMode::ycZoomWithHorizontalFit);
  const std::string screen = chart.RenderPng();
  const std::string overlapping = picturesOfPages();
  printer.SetReOptimizeNodesInGroupsEnabled(true);
  EXPECT_TRUE(picturesOfPages() != overlapping);
  EXPECT_TRUE(areSame(chart.RenderPng(), screen));
}

TEST_F(PrintedPlan, TheDialogsCopiesAreThoseOfOneJob) {
  const YcInput inputs[] = {{.Kind = YcInputKind::ycKeyDown, .Alt = true, .Key = 'O'},
                            {.Kind = YcInputKind::ycText, .Text = "3"},
                            {.Kind = YcInputKind::ycKeyDown, .Key = 13}};
  // After the three inputs it goes on answering with an empty input instead of none. The counter
  // lives in the lambda, while the inputs are captured by reference and must outlast the dialog.
  chart.SetInputSource([&, next = 0u](auto) mutable -> std::optional<YcInput> {
    return next < std::size(inputs) ? inputs[next++] : YcInput{};
  });
  EXPECT_TRUE(chart.OpenPrintDialog());
  EXPECT_TRUE(contains(readBytes(folder / "spooled"), "-n 3")) << readBytes(folder / "spooled");
  // The "lp" script appends, so the file now has the arguments of both jobs. Finding "-n 1" shows
  // that the 3 from the dialog was not kept for the next job.
  chart.Print();
  EXPECT_TRUE(contains(readBytes(folder / "spooled"), "-n 1"));
}

// Values out of range are moved to the nearest limit instead of being refused, and even a NaN ends
// at the lower one.
TEST_F(PrintedPlan, NumbersStayWithinWhatCanBePrinted) {
  printer.SetScalingMode(YcScalingMode::ycZoomFactor);
  printer.SetZoomFactor(0);
  EXPECT_EQ(printer.ZoomFactor(), 1);
  printer.SetZoomFactorAsDouble(std::nan(""));
  // The double is a fraction and the current factor a percentage: 0.0001 * 100 = 0.01. The
  // whole-number factor meanwhile reads 100, whatever the double is.
  EXPECT_EQ(printer.ZoomFactorAsDouble(), 0.0001);
  EXPECT_EQ(printer.ZoomFactor(), 100);
  EXPECT_EQ(printer.CurrentZoomFactor(), 0.01);
  // A setter that skipped equal values would leave the factor at 0.01 here.
  printer.SetZoomFactor(100);  // as it reads already
  EXPECT_EQ(printer.CurrentZoomFactor(), 100);

  printer.SetTopMargin(-5);
  EXPECT_EQ(printer.TopMargin(), 0);
  // 2000 reads back as 2, and in inches as 2 / 2.54 = 0.787, given to one decimal as 0.8.
  printer.SetTopMargin(2000);
  EXPECT_EQ(printer.TopMargin(), 2);
  EXPECT_EQ(printer.AbsoluteTopMarginInInches(), 0.8);
}

// A count is kept as a range from the first column, so 3 reads as "1-3", with -1 for no
// restriction given as "". Ranges that no count can express, such as "2-4", read as -1.
TEST_F(PrintedPlan, ColumnsAreACountOrRanges) {
  const std::pair<const char*, int> cases[] = {{"", -1}, {"0", 0}, {"1-3", 3}};
  for (const auto& [ranges, count] : cases) {
    printer.SetTableColumnCount(count);
    EXPECT_EQ(printer.TableColumnRanges(), ranges);
    EXPECT_EQ(printer.TableColumnCount(), count);
  }
  for (const char* ranges : {"2-4", "1-3;5"}) {
    printer.SetTableColumnRanges(ranges);
    EXPECT_EQ(printer.TableColumnCount(), -1);
  }
  const YcGantt older(testLookWith("[BarOutputSettings]\nTable=2"));
  EXPECT_EQ(older.Printer().TableColumnRanges(), "1-2");
}

TEST_F(PrintedPlan, ATableAsOnTheScreenIsMissingWhereThatShowsNone) {
  printer.SetTableWidthAdoptionFromViewOnScreen(true);
  EXPECT_TRUE(contains(pages()[0], "Task2x"));
  chart.SetLeftTableDiagramWidthRatio(0);
  EXPECT_FALSE(contains(pages()[0], "Task2x"));
}

// kNoDate removes the limit. A refused date leaves the former one in place, and the 90 minutes
// show that the time of day is kept.
TEST_F(PrintedPlan, DatesAreLimitsOrNone) {
  using namespace std::chrono;
  EXPECT_EQ(printer.TimeColumnEndDate(), kNoDate);
  const DateTime late = local_days{2036y / 7 / 1} + 90min;
  printer.SetTimeColumnEndDate(late);
  EXPECT_THROW(printer.SetTimeColumnEndDate(local_days{2500y / 1 / 1}), YcOutOfRangeException);
  EXPECT_EQ(printer.TimeColumnEndDate(), late);
  printer.SetTimeColumnEndDate(kNoDate);
  EXPECT_EQ(printer.TimeColumnEndDate(), kNoDate);
}

// Were the line breaks saved as they are, the rest of the text would be read as keys of its own.
// The width of A4, 210 / 25.4 * 72 = 595.3 points, shows that the paper size has stayed.
TEST_F(PrintedPlan, ALineBreakInATextSetsNoKey) {
  printer.SetPageDescriptionString("a\nPaperSize=8\rOrientation=2");
  pages();
  EXPECT_TRUE(contains(outputOf("pdfinfo " + pdf), " 595."));
}

// A colour can stand for several states, and a state for a colour and an outline.
TEST_F(PrintedPlan, TheLegendNamesEachStateOnceThatATaskHas) {
  chart = YcGantt();
  const YcMap states = chart.MapCollection().Add("States");
  for (const char* const state : {"Finished", "Cancelled"}) {
    const YcMapEntry entry = states.CreateEntry();
    entry.SetDataFieldValue(state);
    // Both states get one colour, so the legend has a single entry for two possible names.
    entry.SetColor(0xFF909090);
  }
  const YcLayer task = chart.LayerCollection().LayerByName("Task");
  task.SetBackgroundColorDataFieldIndex(kTeam);
  task.SetBackgroundColorMapName("States");
  task.SetLineColorDataFieldIndex(kTeam);
  task.SetLineColorMapName("States");
  chart.BorderArea()
      .BorderBox(YcBorderBoxPosition::ycBBXPBottomBottomCentered)
      .SetType(YcBorderBoxType::ycBBXTLegend);
  printer = chart.Printer();
  chart.InsertNodeRecord({"1", "Walls", march(1), march(8), {}, {}, {}, "Cancelled"});
  chart.InsertNodeRecord({"2", "Roof", march(5), march(12), {}, {}, {}, "Finished"});
  // With "Walls" cancelled and "Roof" finished the entry reads "Cancelled", though the map lists
  // "Finished" first. Once both are finished it reads "Finished". The words of the whole page are
  // counted, so a repeated name fails as well.
  for (const std::string state : {"Cancelled", "Finished"}) {
    const YcNode walls = chart.NodeByID("1");
    walls.SetDataField(kTeam, state);
    walls.Update();
    std::istringstream words(pages()[0]);
    std::vector<std::string> named;
    for (std::string word; words >> word;) {
      if (word == "Cancelled" || word == "Finished") named.push_back(word);
    }
    EXPECT_EQ(named, std::vector{state});
  }
}

// The backslashes make "as" literal text, while TM has to be replaced by parts of the date. The
// "!" after the placeholder ties the check to the title: "TM!" would mean that the format was
// copied as it stands.
TEST_F(PrintedPlan, TodaysDateInATitleIsWrittenAsInTheTable) {
  const YcBorderBox title = chart.BorderArea().BorderBox(YcBorderBoxPosition::ycBBXPTopCentered);
  title.SetType(YcBorderBoxType::ycBBXTText);
  title.SetText(0, "&[System date]!");
  chart.SetDateOutputFormat(R"(\a\s TM)");
  const std::string text = pages()[0];
  EXPECT_TRUE(contains(text, "as ") && !contains(text, "TM!")) << text;
}

TEST_F(PrintedPlan, EachPageRepeatsTitleAndLegend) {
  chart = YcGantt(
      testLookWith("[TextPlotBox2]\nContents=TEXT\nTextLine1=Sheet {PAGE}\n"
                   "[TextPlotBox7]\nContents=LEGEND\n"
                   "[BarLegend]\nLegendFont=Arial\nLegendTitle=Key\nLegendTitleVisible=YES"));
  // The new chart starts without the fixture's rows, and it takes all of them to fill two pages.
  fill(chart);
  printer = chart.Printer();
  const std::string screen = chart.RenderPng();
  printer.SetMaxVerticalPagesCount(2);
  printer.SetTableTimeScaleOnAllPages(true);
  const std::vector<std::string> texts = pages();
  ASSERT_EQ(texts.size(), 2u);
  EXPECT_EQ(printer.CurrentVerticalPagesCount(), 2);
  EXPECT_TRUE(contains(texts[1], "Sheet 2") && contains(texts[1], "Key")) << texts[1];
  EXPECT_TRUE(areSame(chart.RenderPng(), screen));
}

}  // namespace
}  // namespace gantt

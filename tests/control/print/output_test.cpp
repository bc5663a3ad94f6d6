/*
 * Prints and exports plans with many settings and checks what arrives: the text and paper of a
 * PDF, the pixels of pictures, the arguments of the print command and the errors told. The
 * PrintedPlan tests work on the chart, printer, folder and error list of their fixture, while the
 * Export tests build a plan for each case. Settings made on a printer belong to its chart and hold
 * for the outputs after them, so they come first. Pictures are judged by colours that are given to
 * one kind of thing and then searched for on the page.
 */
#include <algorithm>
#include <functional>
#include <sstream>

#include "control/print/print_fixture.h"
#include "platform/graphics/formats/image_codec.h"

namespace gantt {
namespace {

using namespace support;
using enum YcPrintOutputFormat;
using enum YcPrintResultState;
using enum YcScalingMode;

TEST_F(PrintedPlan, FitsOnOnePageAtFirst) {
  // The zoom can be asked for before anything is printed, since the layout is worked out for the
  // question too.
  EXPECT_NEAR(printer.CurrentZoomFactor(), 38, 1);
  printer.SetDocumentName("Roof");
  const std::vector<std::string> texts = pages();
  ASSERT_EQ(texts.size(), 1u);
  // The first and the last row on the only page show that the plan was made smaller and not cut
  // off.
  EXPECT_TRUE(contains(texts[0], "Task1x") && contains(texts[0], "Task90x"));
  const std::string information = outputOf("pdfinfo " + pdf);
  EXPECT_TRUE(contains(information, "(A4)") && contains(information, "Roof")) << information;
  // Comparing with an empty list, instead of asking whether it is empty, prints the errors when
  // this fails.
  EXPECT_EQ(errors, std::vector<std::string>{});
}

TEST_F(PrintedPlan, PagesAreNumberedRowByRow) {
  printer.SetScalingMode(ycZoomFactor);
  printer.SetPageNumbers(true);
  printer.SetPageNumberMode(YcPageNumberMode::ycPageNOfM);
  printer.SetPageDescription(true);
  printer.SetPageDescriptionString("Plan {ROW}.{COLUMN}");
  EXPECT_EQ(printer.CurrentHorizontalPagesCount(), 2);
  EXPECT_EQ(printer.CurrentVerticalPagesCount(), 3);
  const std::vector<std::string> texts = pages();
  ASSERT_EQ(texts.size(), 6u);
  // Index 4 is the fifth page. With two pages in a row, pages 1 and 2 make row 1 and pages 3 and 4
  // row 2, so the fifth is at row 3, column 1. Counted column by column it would be 2.2.
  EXPECT_TRUE(contains(texts[4], "5/6 Plan 3.1")) << texts[4];

  chart.ExportToFile(folder / "p%02d.png", ycPNGObservingPageLayout);
  for (const char* name : {"p01.png", "p06.png"}) {
    const Png page(readBytes(folder / name));
    EXPECT_EQ(std::pair(page.width(), page.height()), std::pair(827, 1170));
  }
  // Six pages were counted, so numbering starts at 1 and ends at 6.
  EXPECT_FALSE(std::filesystem::exists(folder / "p07.png"));
}

TEST_F(PrintedPlan, TheFooterKeepsNumberAndDate) {
  printer.SetPageNumbers(true);
  printer.SetPrintDate(true);
  printer.SetPageDescription(true);
  // Far too long for the footer. The description has to give way and end in an ellipsis, with the
  // page number before it and more text after it still there.
  printer.SetPageDescriptionString(std::string(300, 'W'));
  const std::string text = pages().front();
  EXPECT_TRUE(contains(text, "1.1 WWW") && contains(text, "WWW… ")) << text;
}

TEST_F(PrintedPlan, ALongTitleTakesMoreLines) {
  const YcBorderBox title = chart.BorderArea().BorderBox(YcBorderBoxPosition::ycBBXPTopCentered);
  title.SetType(YcBorderBoxType::ycBBXTText);
  // Too wide for one line at this font size. The words looked for come from its beginning, middle
  // and end, so a title that is cut off at the first line fails.
  title.SetText(0, "Renovation of the primary school in the park, third stage, with parking");
  title.SetTextFont(0, {.Size = 40});
  for (const bool onEachPage : {false, true}) {
    printer.SetTableTimeScaleOnAllPages(onEachPage);
    const std::string text = pages().front();
    for (const char* const word : {"Renovation", "park,", "stage,", "parking"}) {
      EXPECT_TRUE(contains(text, word)) << word;
    }
  }
}

TEST_F(PrintedPlan, EachPageCanHaveTableAndScale) {
  printer.SetScalingMode(ycZoomFactor);
  printer.SetTableTimeScaleOnAllPages(true);
  const std::vector<std::string> texts = pages();
  // Three pages across and three down. The table takes room on each page, which leaves less for
  // the diagram than on the six pages without repetition.
  ASSERT_EQ(texts.size(), 9u);
  const auto pagesWith = [&](const std::string& word) {
    return std::ranges::count_if(texts, [&](auto& text) { return contains(text, word); });
  };
  EXPECT_EQ(pagesWith("Done"), 9);
  // Each row of the plan is on one of the three rows of pages and its table repeats on all three
  // pages there. The x keeps Task9 from being found in Task90x.
  for (int row = 1; row <= 90; ++row) EXPECT_EQ(pagesWith("Task" + std::to_string(row) + "x"), 3);
}

TEST_F(PrintedPlan, LinksInBandsStayWithTheirBarsOnEachPage) {
  // The link colour is the one that the configuration below writes as RGB(1,192,2), since 192 is
  // 0xC0. Bars and links need colours that nothing else on the page has.
  constexpr uint32_t kBar = 0xFE01FD, kLink = 0x01C002;
  YcGantt plan(testLookWith(
      "[Link_Appearance_1]\nRoutingType=YC_IN_BANDS\n[LINK_HIGHLIGHT_1]\nLineColor=RGB(1,192,2)"));
  for (int i = 1; i <= 25; ++i) {
    // A staircase: bar 1 takes days 5 to 9, bar 2 days 10 to 14, and so on. Later bars lie further
    // down and to the right, so a page shows only some of them.
    plan.InsertNodeRecord({i, "Task", march(5 * i), march(5 * i + 4), 3});
    if (i > 1) plan.InsertLinkRecord({std::to_string(i - 1), std::to_string(i)});
  }
  plan.EndLoading();
  plan.LayerCollection().LayerByName("Task").SetBackgroundColor(0xFF000000 | kBar);
  plan.Printer().SetScalingMode(ycZoomFactor);
  plan.Printer().SetTableTimeScaleOnAllPages(true);
  plan.ExportToFile(folder / "page%d", ycPNGObservingPageLayout, 1000);
  for (const char* const name : {"page2.png", "page3.png"}) {
    const Png page(readBytes(folder / name));
    const YcRect all{0, 0, page.width(), page.height()};
    const auto bars = page.boxOf(kBar, all), links = page.boxOf(kLink, all);
    ASSERT_TRUE(bars && links) << name;
    // The highest link may start at most 40 pixels above the highest bar of the page. Links placed
    // by the rows of another page would stand apart from the bars.
    EXPECT_GE(links->Top + 40, bars->Top) << name;
  }
}

TEST_F(PrintedPlan, MarginsCountFromTheBorderOfTheChosenPrinter) {
  EXPECT_EQ(printer.DefaultPrinterName(), "Office");
  printer.SetLeftMargin(2);
  printer.SetPrinterName("Plotter");
  // The margin of 2 was set before the printer was chosen, and still counts from the border of the
  // new one: 2 and a border of 0.5 make 2.5.
  EXPECT_EQ(printer.AbsoluteLeftMarginInCM(), 2.5);
  EXPECT_EQ(chart.Print(), ycPrintingSucceeded);
  const std::string arguments = readBytes(folder / "spooled");
  // No paper has been set, so that of the chosen printer is used. The A4 set below has to win over
  // it, although reading the paper size gave A4 before. A setter that ignored an unchanged value
  // would break this.
  EXPECT_TRUE(contains(arguments, "-d Plotter") && contains(arguments, "media=A3")) << arguments;

  printer.SetPaperSize(YcPaperSize::ycDIN_A4);  // as it reads already
  printer.SetColorMode(YcColorMode::ycGrayShade);
  chart.Print();
  EXPECT_TRUE(contains(readBytes(folder / "spooled"), "media=A4"));
  EXPECT_TRUE(contains(readBytes(folder / "spooled"), "monochrome"));
}

TEST_F(PrintedPlan, TakesTheLargestPaper) {
  printer.SetPaperSize(YcPaperSize::ycISO_E);
  printer.SetOrientation(YcOrientation::ycLandscape);
  pages();
  // PDF sizes are in points, 72 to the inch, so this is 44 by 34 inches. Landscape puts the longer
  // side first.
  EXPECT_TRUE(contains(outputOf("pdfinfo " + pdf), "3168 x 2448 pts"));
}

TEST_F(PrintedPlan, ExportsAllFormats) {
  using namespace std::string_literals;
  // Format, ending that the chart adds to the name, and first bytes of the file. The suffix s
  // keeps the zero bytes of the EMF start. Without it the string would end after its first byte
  // and check less.
  const std::tuple<YcPrintOutputFormat, std::string, std::string> cases[] = {
      {ycZMF, ".zmf", ""},
      {ycWMF, ".wmf", "\xD7\xCD\xC6\x9A"},
      {ycBMP, ".bmp", "BM"},
      {ycEPS, ".eps", "%!PS"},
      {ycGIF, ".gif", "GIF8"},
      {ycJPG, ".jpg", "\xFF\xD8"},
      {ycPNG, ".png", "\x89PNG"},
      {ycTIF, ".tif", "II*"},
      {ycEMF, ".emf", "\1\0\0\0"s},
      {ycWMFWithEMFIncluded, ".wmf", ""},
      {ycEMFWithEMFPlusIncluded, ".emf", "\1\0\0\0"s},
      {ycEMFPlus, ".emf", "\1\0\0\0"s},
      {ycPNGObservingPageLayout, "001.png", "\x89PNG"},
  };
  for (const auto& [format, ending, start] : cases) {
    // The number of the format keeps files apart that have the same ending, as several kinds of
    // EMF do.
    const std::string name = "as" + std::to_string(static_cast<int>(format)) + "-";
    SCOPED_TRACE(name);
    // The format with page layout writes one file per page, so its name has a place for the page
    // number.
    chart.ExportToFile(folder / (format == ycPNGObservingPageLayout ? name + "%03d" : name), format,
                       400);
    const std::string bytes = readBytes(folder / (name + ending));
    EXPECT_GT(bytes.size(), 5000u);
    EXPECT_TRUE(bytes.starts_with(start));
    // The folder doesn't exist, and each format has to report that by the same exception.
    EXPECT_THROW(chart.ExportToFile(folder / "nowhere/plan", format, 400),
                 YcExportGraphicsWriteException);
  }
  EXPECT_EQ(errors.size(), 0u);  // what is thrown is enough
  // The 7 is the number of ycPNG, from the name built in the loop. The width asked for is the
  // width in pixels.
  EXPECT_EQ(Png(readBytes(folder / "as7-.png")).width(), 400);
}

TEST_F(PrintedPlan, APictureInStripesShowsAllLinks) {
  // Long links from the first bar to nearly all rows cross the whole picture, so a stripe that
  // left out links from outside of it would differ.
  for (int row = 3; row <= 90; ++row) chart.InsertLinkRecord({"1", std::to_string(row)});
  chart.ExportToFile(folder / "stripes.png", ycPNG, 1600);
  chart.ExportToFile(folder / "whole.bmp", ycBMP, 1600);
  const platform::Bitmap stripes = platform::loadImage(folder / "stripes.png");
  const platform::Bitmap whole = platform::loadImage(folder / "whole.bmp");
  // Checked first, because the loop reads both pictures with the height and width of one.
  ASSERT_EQ(stripes.height(), whole.height());
  int different = 0;
  for (int y = 0; y < whole.height(); ++y) {
    // Adds 1 for each pixel that differs, so a failure tells how much is wrong.
    for (int x = 0; x < whole.width(); ++x) different += stripes.pixel(x, y) != whole.pixel(x, y);
  }
  EXPECT_EQ(different, 0);
}

TEST(Export, ShowsThePlanWhereTheLoadAloneWouldBeShownButIsHidden) {
  const ScratchFolder folder;
  for (const char* only : {"NO", "YES"}) {
    // The value of the setting names the file too. With no load to show, YES must have no effect,
    // and the two files have to be equal byte by byte.
    smallPlan(testLookWith("[LayoutAttributes]\nBarHistogramOnly=" + std::string(only)))
        .ExportToFile(folder / only, ycPNG);
  }
  // Compared inside EXPECT_TRUE, so that a failure doesn't print the bytes of two pictures.
  EXPECT_TRUE(readBytes(folder / "NO.png") == readBytes(folder / "YES.png"));
}

TEST(Export, EachGroupBeginsAPageUnlessTheirNumberIsLimited) {
  YcGantt plan(testLook());
  for (const char* const team : {"Masons", "Painters", "Office"})
    plan.InsertNodeRecord({team, "Task", march(1), march(4), {}, {}, {}, team});
  plan.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  plan.SetGroupingField(0, kTeam);
  plan.GroupNodes(true);
  plan.GroupLevelLayoutCollection().GroupLevelLayoutByIndex(0).SetPagebreakMode(
      YcPagebreakMode::ycPagebreakAfterEachGroup);
  const YcPrinter printer = plan.Printer();
  printer.SetTableTimeScaleOnAllPages(true);
  // Three teams make three groups and so three pages. Fitting to a number of pages overrules the
  // breaks, and all groups share one page.
  for (const auto& [mode, pages] :
       {std::pair(ycZoomFactor, 3), {ycZoomWithHorizontalFit, 3}, {ycFitToPageCount, 1}}) {
    printer.SetScalingMode(mode);
    EXPECT_EQ(printer.CurrentVerticalPagesCount(), pages) << int(mode);
  }
}

// All links share one bar, and none ends on the pages in the middle.
TEST(Export, ALinkIsSeenOnEachPageThatItPasses) {
  constexpr uint32_t kRed = 0xC00000;
  constexpr int kRows = 120;
  const ScratchFolder folder;
  for (const int hub : {1, kRows}) {
    YcGantt plan(testLook());
    for (int row = 1; row <= kRows; ++row) {
      // The bar where links begin is on day 1 and those where they end on day 9. With hub 1, row 1
      // gets day 1 and the others day 9. With hub 120, row 120 gets day 9 and the others day 1.
      // Links thus run forward in time in both cases.
      const int day = (row == hub) == (hub == 1) ? 1 : 9;
      plan.InsertNodeRecord({row, "Task", march(day), march(day + 3)});
    }
    for (int row = 1; row <= kRows; ++row) {
      // Rows 41 to 80 have no link of their own, so pages in the middle can show only links that
      // pass by.
      if (row == hub || (row > 40 && row <= kRows - 40)) continue;
      // The upper row always comes first: {1, 90} with hub 1, but {30, 120} with hub 120.
      plan.InsertLinkRecord({std::min(row, hub), std::max(row, hub)});
    }
    plan.EndLoading();
    plan.LinkAppearanceCollection().LinkAppearanceByName("Standard").SetLineColor(0xFFC00000);
    plan.Printer().SetScalingMode(ycZoomFactor);
    plan.ExportToFile(folder / "page%d", ycPNGObservingPageLayout);
    int pages = 0;
    // Names the page after those already counted, so the loop ends at the first number without a
    // file.
    const auto next = [&] { return folder / ("page" + std::to_string(pages + 1) + ".png"); };
    for (; std::filesystem::exists(next()); ++pages) {
      const Png page(readBytes(next()));
      const auto lines = page.boxOf(kRed, {0, 0, page.width(), page.height()});
      ASSERT_TRUE(lines) << hub << ", page " << pages + 1;
      // A passing link has to run down a good part of the page. A short piece at its edge is not
      // enough.
      EXPECT_GT(lines->Height(), page.height() / 3) << hub << ", page " << pages + 1;
    }
    // Makes sure that the loop has seen pages between the first and the last one.
    EXPECT_GT(pages, 3);
  }
}

// The link of the first bar leads back to the last one. Others branch at the bars before that.
TEST(Export, NoPageShowsWhereALinkTurnsOnAnotherOne) {
  constexpr uint32_t kRed = 0xC00000;
  using enum YcLinkRoutingType;
  for (const YcLinkRoutingType routing : {ycLRTOrthogonal, ycLRTOrthogonalDistinguishable}) {
    const ScratchFolder folder;
    YcGantt plan(testLook());
    for (int row = 1; row <= 120; ++row) {
      // The first bar ends on day 12 and the last one begins on day 5, so the link between them
      // has to turn back in time.
      const int day = row == 1 ? 9 : 5;
      plan.InsertNodeRecord({row, "Task", march(day), march(day + 3)});
    }
    plan.InsertLinkRecord({1, 120});
    // These branch off close to the end of the long link, far below the second page.
    for (const int row : {117, 118, 119}) plan.InsertLinkRecord({116, row});
    const auto links = plan.LinkAppearanceCollection().LinkAppearanceByName("Standard");
    links.SetLineColor(0xFF000000 | kRed);
    links.SetRoutingType(routing);
    plan.EndLoading();
    plan.Printer().SetScalingMode(ycZoomFactor);
    plan.Printer().SetTableTimeScaleOnAllPages(true);
    plan.PrintToPdf(folder / "plan.pdf");
    // Draws only page 2, as page.png without a number. With smoothing switched off, the pixels of
    // a line keep the exact colour that the search needs.
    outputOf("pdftoppm -png -aaVector no -f 2 -l 2 -singlefile " + folder / "plan.pdf" + " " +
             folder / "page");
    const Png page(readBytes(folder / "page.png"));
    const auto line = page.boxOf(kRed, {0, 0, page.width(), page.height()});
    ASSERT_TRUE(line) << int(routing);
    // Only the upright part of the link passes this page. A turn would add a level piece and make
    // the box wider than 3 pixels.
    EXPECT_LE(line->Width(), 3) << int(routing);
  }
}

// The link turns behind the second bar, which begins after the printed times.
TEST(Export, NoPageShowsWhereALinkTurnsOutsideOfThePrintedTimes) {
  constexpr uint32_t kRed = 0xC00000;
  const ScratchFolder folder;
  YcGantt plan(testLook());
  plan.InsertNodeRecord({1, "Task", march(5), march(8)});
  plan.InsertNodeRecord({2, "Task", march(20), march(23)});
  // Leads from the later bar back to the earlier one. The printed times end on day 12, and the bar
  // where the link begins starts on day 20.
  plan.InsertLinkRecord({2, 1});
  plan.EndLoading();
  plan.LinkAppearanceCollection().LinkAppearanceByName("Standard").SetLineColor(0xFF000000 | kRed);
  plan.Printer().SetScalingMode(ycZoomFactor);
  plan.Printer().SetTimeScaleAdjustment(false);
  plan.Printer().SetTableTimeScaleOnAllPages(true);
  plan.Printer().SetTimeColumnEndDate(march(12));
  plan.PrintToPdf(folder / "plan.pdf");
  outputOf("pdftoppm -png -aaVector no -singlefile " + folder / "plan.pdf" + " " + folder / "page");
  const Png page(readBytes(folder / "page.png"));
  const auto line = page.boxOf(kRed, {0, 0, page.width(), page.height()});
  ASSERT_TRUE(line);
  // Looks at the last three pixel columns of the link only. A level line that leaves the page is
  // thin there, while a turn drawn at the edge would make this box tall.
  const auto edge = page.boxOf(kRed, {line->Right - 3, 0, line->Right, page.height()});
  ASSERT_TRUE(edge);
  EXPECT_LE(edge->Height(), 3);
}

// Three links share the way to the last bar, and the second has another colour.
TEST(Export, TheLastLinkStaysOnTopOnThePagesThatItPasses) {
  constexpr uint32_t kGreen = 0x00AA00;
  const ScratchFolder folder;
  YcGantt plan(testLook());
  const YcFilter filter = plan.FilterCollection().Add("From 2");
  filter.SetDataDefinitionTable(YcDataTableType::ycRelations);
  // Compares the first field of a link record, its predecessor, so that only the link from row 2
  // becomes green. The inner quotes belong to the value of the condition.
  require(filter, 0, YcOperator::ycStringEqual, "\"2\"");
  const YcLinkAppearance green = plan.LinkAppearanceCollection().Add("Green");
  green.SetFilterName("From 2");
  green.SetLineColor(0xFF000000 | kGreen);
  plan.LinkAppearanceCollection().Update();
  for (int row = 1; row <= 120; ++row) {
    // Only the last bar begins later, so the three links join on their way down to it.
    const int day = row < 120 ? 1 : 9;
    plan.InsertNodeRecord({row, "Task", march(day), march(day + 3)});
  }
  for (const int row : {1, 2, 3}) plan.InsertLinkRecord({row, 120});
  plan.EndLoading();
  plan.Printer().SetScalingMode(ycZoomFactor);
  plan.ExportToFile(folder / "page%d", ycPNGObservingPageLayout);
  for (const int number : {1, 2, 3}) {
    const Png page(readBytes(folder / ("page" + std::to_string(number) + ".png")));
    const auto lines = page.boxOf(kGreen, {0, 0, page.width(), page.height()});
    // Near its own bar on page 1 the second link is still visible. Further down it shares the way
    // with the third link, which is drawn after it and has to cover it on each page.
    EXPECT_EQ(lines.has_value(), number == 1) << number;
  }
}

TEST(Export, LeavesRoomForTheLabelOfTheLastMilestone) {
  constexpr uint32_t kRed = 0xC00000;
  const ScratchFolder folder;
  // Gives the width of the milestone's label in the picture, or 0 if it isn't there. A label that
  // is cut off at the end of the time scale is narrower. Without an end, the chart chooses one
  // itself.
  const auto widthOfLabel = [&](std::optional<DateTime> end, bool squeezed = false) {
    YcGantt plan(testLook());
    plan.InsertNodeRecord({"1", "Handover of all the keys", march(9), march(9)});
    // A bar that starts 300 days before March presses the scale together. The label then covers
    // many more days than in the plain plan, and the room for it has to grow with that.
    if (squeezed) plan.InsertNodeRecord({"2", "Build the house", march(-300), march(9)});
    plan.EndLoading();
    const YcLayer milestone = plan.LayerCollection().LayerByName("Milestone");
    milestone.Format().FormatField(1).SetTextFontColor(kRed);
    milestone.Format().FormatField(1).SetTextFont({.Size = 12, .Bold = true});
    if (end) plan.SetVisibleProjectEnd(*end);
    plan.Printer().SetScalingMode(ycZoomWithHorizontalFit);
    plan.ExportToFile(folder / "plan.png", squeezed ? ycPNGObservingPageLayout : ycPNG);
    // The name has no place for a number, so the page number goes before the ending: plan.png
    // becomes plan1.png.
    const Png sheet(readBytes(folder / (squeezed ? "plan1.png" : "plan.png")));
    const std::optional<YcRect> box = sheet.boxOf(kRed, {0, 0, sheet.width(), sheet.height()});
    return box ? box->Width() : 0;
  };
  // An end on day 60 leaves plenty of room, so an equal width means that the label is whole.
  EXPECT_EQ(widthOfLabel({}), widthOfLabel(march(60)));
  EXPECT_NE(widthOfLabel({}), widthOfLabel(march(12))) << "an end that was set stays";
  // Even an end as late as day 900 must not show more of the label than the chosen one does.
  EXPECT_NEAR(widthOfLabel({}, true), widthOfLabel(march(900), true), 1);
}

TEST(Export, FittedScalesEndWithTheLastLabelHoweverManyPagesTheyFill) {
  constexpr uint32_t kRed = 0xC00000;
  const ScratchFolder folder;
  // Pages across and table columns: one page, three pages, and one page without the table.
  for (const auto& [pages, columns] : {std::pair(1, ""), {3, ""}, {1, "0"}}) {
    YcGantt plan(testLook());
    plan.InsertNodeRecord({"1", "Build the house", march(1), march(120)});
    plan.InsertNodeRecord({"2", "Handover of all the keys", march(120), march(120)});
    plan.EndLoading();
    const YcLayer milestone = plan.LayerCollection().LayerByName("Milestone");
    milestone.Format().FormatField(1).SetTextFontColor(kRed);
    milestone.Format().FormatField(1).SetTextFont({.Size = 12, .Bold = true});
    plan.Printer().SetScalingMode(ycZoomWithHorizontalFit);
    plan.Printer().SetMaxHorizontalPagesCount(pages);
    plan.Printer().SetTableColumnRanges(columns);
    plan.ExportToFile(folder / "plan.png", ycPNGObservingPageLayout);
    // The number of pages across is also the number of the last page, where the milestone stands.
    const Png last(readBytes(folder / ("plan" + std::to_string(pages) + ".png")));
    const auto label = last.boxOf(kRed, {0, 0, last.width(), last.height()});
    ASSERT_TRUE(label) << pages;
    // The label has to reach the last tenth of the page. If it ended earlier, the scale would go
    // on with empty time behind it.
    EXPECT_GT(label->Right, last.width() * 9 / 10) << pages << ' ' << columns;
  }
}

TEST(Export, TheTimeAfterThePlanTakesNoPageOfItsOwn) {
  // Gives the number of pages across for a plan with one bar after a change to it. On the way it
  // checks that counting the pages leaves the picture in the window as it was.
  const auto pagesFor = [](int lastDay, const std::function<void(YcGantt&)>& change) {
    YcGantt plan;
    plan.InsertNodeRecord({1, "Build the house", march(1), march(lastDay)});
    plan.EndLoading();
    change(plan);
    plan.Printer().SetScalingMode(ycZoomFactor);
    plan.Printer().SetTableTimeScaleOnAllPages(true);
    const std::string window = plan.RenderPng();
    const int pages = plan.Printer().CurrentHorizontalPagesCount();
    EXPECT_TRUE(areSame(plan.RenderPng(), window)) << lastDay;
    return pages;
  };
  // The plan grows day by day, so that its end comes to lie at different distances from a page
  // break. One length alone could miss a page that holds nothing but empty time.
  for (int day = 40; day < 80; ++day) {
    const auto pagesUntil = [&](int end) {
      return pagesFor(day, [&](YcGantt& plan) { plan.SetVisibleProjectEnd(march(end)); });
    };
    // A plan without a set end needs as many pages as one whose end is set to its last day.
    EXPECT_EQ(pagesFor(day, [](YcGantt&) {}), pagesUntil(day)) << day;
    // A visible date line after the last bar is part of what has to be printed. The time then ends
    // with it, six days later.
    const auto addDeadline = [&](YcGantt& plan) {
      const YcDateLine line = plan.DateLineCollection().Add("Deadline");
      line.SetDate(march(day + 6));
      line.SetVisible(true);
      plan.DateLineCollection().Update();
    };
    EXPECT_EQ(pagesFor(day, addDeadline), pagesUntil(day + 6)) << day;
    // With a curve in a visible histogram, the printed time goes on for seven days after the last
    // bar.
    const auto addLimit = [](YcGantt& plan) {
      const YcHistogram load = plan.HistogramCollection().HistogramByName("Load");
      load.CurveCollection().Add("Limit").SetValues(march(1), "2");
      load.SetVisible(true);
    };
    EXPECT_EQ(pagesFor(day, addLimit), pagesUntil(day + 7)) << day;
  }
}

TEST(Export, PagesBesideEachOtherAreEquallyWide) {
  constexpr uint32_t kHeader = 0xF4F6F9;
  const ScratchFolder folder;
  YcGantt plan;
  plan.InsertNodeRecord({1, "Build the house", march(1), march(90)});
  plan.EndLoading();
  plan.Printer().SetScalingMode(ycZoomFactor);
  plan.Printer().SetTableTimeScaleOnAllPages(true);
  plan.ExportToFile(folder / "page%d", ycPNGObservingPageLayout);
  const auto headerOf = [&](const char* name) {
    const Png page(readBytes(folder / name));
    return page.boxOf(kHeader, {0, 0, page.width(), page.height()}).value();
  };
  // Compares whole rectangles, so the header has to begin and end at the same pixels on both
  // pages.
  EXPECT_EQ(headerOf("page1.png"), headerOf("page2.png"));
}

// Its place on paper is rounded. The name beside a milestone would reach into it.
TEST_F(PrintedPlan, APartOfTheScaleBeginsWithItsFirstDay) {
  chart = YcGantt();
  chart.InsertNodeRecord({"1", "", march(1), march(60)});
  chart.InsertNodeRecord({"2", "Milestone before all that", march(8), march(8)});
  // Taken again after the chart was replaced, so that the settings below go to the new one.
  printer = chart.Printer();
  printer.SetScalingMode(ycZoomFactor);
  printer.SetTableColumnRanges("0");
  for (int day = 9; day < 14; ++day) {
    printer.SetTimeColumnStartDate(march(day));
    std::istringstream texts(pages()[0]);
    std::string months;
    // Leading white space is skipped first, or an empty line could be read as the months. The
    // number after that line is the first day on the scale. It stays 0, which no case expects, if
    // there is none.
    std::getline(texts >> std::ws, months);
    int first = 0;
    texts >> first;
    EXPECT_EQ(first, day) << months;
    // The milestone on day 8 lies before each start tried here. Its name would stretch to the
    // right into the printed days, so not even the end of it may appear.
    EXPECT_FALSE(contains(pages()[0], "all that"));
  }
}

TEST_F(PrintedPlan, ADateThatDaysShareIsThatOfTheFirstOne) {
  chart = YcGantt();
  chart.InsertNodeRecord({"1", "", march(14), march(42)});
  chart.TimeScaleCollection().SetActive(chart.TimeScaleCollection().TimeScaleByName("Hours"));
  printer = chart.Printer();
  for (const int start : {22, 23}) {
    printer.SetTimeColumnStartDate(march(start));
    printer.SetTimeColumnEndDate(march(start + 7));
    const std::string text = pages()[0];
    // Takes the text up to the first comma and three characters after it. In "Mon, 22" the comma
    // is at index 3, so 7 characters remain, which is the first date as a whole.
    EXPECT_TRUE(contains(text.substr(0, text.find(',') + 4), start == 22 ? "Mon, 22" : "Tue, 23"))
        << text;
  }
}

// On a time axis that goes on for a year, it would have no room.
TEST_F(PrintedPlan, ACountdownFillsItsPage) {
  chart = YcGantt();
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  scales.SetActive(scales.TimeScaleByName("Hours"));
  // At 52 for each second, the ten seconds of the task take 520. A year has more than 31 million
  // seconds, which no page could show at a readable size.
  scales.Active().Section(0).SetTimeUnit(YcTimeUnit::ycSecond);
  scales.Active().Section(0).SetUnitWidth(52);
  chart.InsertNodeRecord({"1", "Ignition", march(1), march(1) + std::chrono::seconds(10)});
  printer = chart.Printer();
  EXPECT_TRUE(contains(pages()[0], "Ignition"));
}

TEST_F(PrintedPlan, WhoseTableIsWiderThanThePaperTellsHowToFitIt) {
  chart.TableCollection().Active().SetColumnWidth(1, 30000);
  for (const auto& [scaling, repeat] : {std::pair(ycZoomFactor, true),
                                        {ycZoomWithHorizontalFit, true},
                                        {ycZoomWithHorizontalFit, false}}) {
    // Also ends the fit to the page that the round before switched on at its end. Without that,
    // the next round would print and show no error.
    printer.SetScalingMode(scaling);
    printer.SetTableTimeScaleOnAllPages(repeat);
    // The list keeps growing, and each round expects exactly one error of its own.
    errors.clear();
    EXPECT_EQ(chart.PrintToPdf(pdf), YcPrintResultState::ycUnprintablePageLayout);
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(contains(errors[0], "YcPrinter::SetFitToPage(true) prints it")) << errors[0];
    // Does what the message advises, to prove that the advice works in each of the three cases.
    printer.SetFitToPage(true);
    EXPECT_EQ(chart.PrintToPdf(pdf), YcPrintResultState::ycPrintingSucceeded);
  }
}

TEST_F(PrintedPlan, RefusesWhatNamesNoFileOrFormat) {
  EXPECT_THROW(chart.PrintToPdf(""), YcOutOfRangeException);
  // The length is given, so the name is a zero byte and a letter. A plain C string would end
  // before the first character.
  EXPECT_THROW(chart.PrintToPdf(std::string("\0a", 2)), YcOutOfRangeException);
  // A picture can't be exported under a name that ends in .pdf, in small or in capital letters.
  for (const std::string& name : {std::string(), folder / "a.pdf", folder / "A.PDF"}) {
    EXPECT_THROW(chart.ExportToFile(name, ycPNG), YcExportGraphicsWriteException) << name;
  }
  EXPECT_THROW(chart.ExportToFile(folder / "a", YcPrintOutputFormat{6}), YcOutOfRangeException);
  // One more than 32767, the largest signed number of 16 bits.
  EXPECT_THROW(chart.ExportToFile(folder / "a", ycPNG, 32768), YcOutOfRangeException);
  EXPECT_FALSE(std::filesystem::exists(folder / "spooled"));
}

TEST_F(PrintedPlan, OutputsLeaveEachOtherAndTheChartAlone) {
  printer.SetScalingMode(ycZoomWithHorizontalFit);
  printer.SetTableTimeScaleOnAllPages(true);
  printer.SetTableColumnRanges("1;3");
  printer.SetTimeColumnStartDate(march(10));
  // Picture, place of the table and configuration are taken after the settings and before any
  // output, so a later difference comes from the outputs.
  const std::string picture = chart.RenderPng();
  const YcRect table = chart.ComponentRect(YcComponentType::ycListComponent);
  const YcConfigurationStorage configuration = chart.ConfigurationStorage();

  chart.ExportToFile(folder / "first.png", ycPNG, 500);
  EXPECT_EQ(chart.PrintToPdf(pdf), ycPrintingSucceeded);
  EXPECT_EQ(chart.Print(), ycPrintingSucceeded);
  // Its value isn't needed. Asking for it makes the chart work out a print layout, which must
  // leave no trace either.
  printer.CurrentZoomFactor();
  chart.ExportToFile(folder / "second.png", ycPNG, 500);

  // One line means that the print command ran once, for Print(). Writing the PDF must not call it.
  EXPECT_EQ(std::ranges::count(readBytes(folder / "spooled"), '\n'), 1);
  EXPECT_TRUE(readBytes(pdf).starts_with("%PDF"));
  // The same export before and after the printing has to give the same bytes.
  EXPECT_TRUE(readBytes(folder / "first.png") == readBytes(folder / "second.png"));
  EXPECT_EQ(chart.ComponentRect(YcComponentType::ycListComponent), table);
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
  EXPECT_TRUE(chart.ConfigurationStorage() == configuration);
}

TEST_F(PrintedPlan, AFailureTellsItsReasonAndLeavesNoTrace) {
  using Step = std::function<void()>;
  const auto listPrinters = [&](const char* list) { writeBytes(folder / "printers", list); };
  // Each case makes printing impossible in one way and can undo it, so the next one starts from a
  // chart that prints. The last one sets a margin far beyond the range of an integer, which has to
  // end in the same answer as one that is merely too wide.
  const struct {
    Step spoil, mend;
    YcPrintResultState result;
    const char* reason;
  } cases[] = {
      {[&] { printer.SetPrinterName("Nowhere"); }, [&] { printer.SetPrinterName(""); },
       ycPrinterNotFound, "Nowhere"},
      {[&] { listPrinters(""); }, [&] { listPrinters("[Office]"); }, ycNoPrinterInstalled,
       "Printer not available"},
      {[&] { printer.SetLeftMargin(25); }, [&] { printer.SetLeftMargin(1); },
       ycUnprintablePageLayout, "Zoom"},
      {[&] { printer.SetAbsoluteTopMarginInCM(1e300); }, [&] { printer.SetTopMargin(1); },
       ycUnprintablePageLayout, "Zoom"},
  };
  const std::string picture = chart.RenderPng();
  for (const auto& [spoil, mend, result, reason] : cases) {
    SCOPED_TRACE(reason);
    // An older file at the same place has to survive a print that fails, so it may not be opened
    // for writing too early.
    writeBytes(pdf, "older");
    spoil();
    EXPECT_EQ(chart.PrintToPdf(pdf), result);
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(contains(errors[0], reason)) << errors[0];
    errors.clear();
    EXPECT_EQ(readBytes(pdf), "older");
    // Without a possible layout the count of pages is 0 instead of that of an earlier one.
    EXPECT_EQ(printer.CurrentVerticalPagesCount(), 0);
    EXPECT_TRUE(areSame(chart.RenderPng(), picture));
    mend();
    // The failure must not stick: once its cause is gone, the same call on the same chart
    // succeeds.
    EXPECT_EQ(chart.PrintToPdf(pdf), ycPrintingSucceeded);
  }

  EXPECT_EQ(chart.PrintToPdf(folder / "nowhere/plan.pdf"), ycPrintingAbortedByDriver);
  // The print command now ends with an error code. That counts as aborted by the driver, just like
  // the PDF above whose folder doesn't exist.
  setSpooler("exit 1");
  EXPECT_EQ(chart.Print(), ycPrintingAbortedByDriver);
  // One for each of the two calls above, since the loop cleared the list after each failure.
  EXPECT_EQ(errors.size(), 2u);
}

}  // namespace
}  // namespace gantt

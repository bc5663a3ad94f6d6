/*
 * Checks what the boxes around an exported chart show, and which settings of the boxes and the
 * info window are accepted and saved. The boxes appear in the exported file but not in the
 * window's picture, so the tests draw by exporting and then look for colors in areas of the sheet.
 * Small accessors fetch a box from the chart at each call, which lets the same rows run on
 * different charts.
 */
#include <gtest/gtest.h>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;
using enum YcBorderBoxPosition;
using enum YcBorderBoxType;
using enum YcLegendElementsArrangement;

YcBorderBox title(YcGantt& chart) { return chart.BorderArea().BorderBox(ycBBXPTopCentered); }
YcBorderBox logo(YcGantt& chart) { return chart.BorderArea().BorderBox(ycBBXPTopRight); }
// This position stands for whichever box shows the legend at the moment. The result is empty until
// a box has the type ycBBXTLegend, so that type must be set before any legend property.
YcBorderBox legend(YcGantt& chart) { return chart.BorderArea().BorderBox(ycBBXPLegend); }
YcInfoWindow info(YcGantt& chart) { return chart.InfoWindow(); }

// The file is read while the folder still exists, since the folder is local to this call.
std::string exported(YcGantt& chart) {
  const ScratchFolder folder;
  chart.ExportToFile(folder / "plan.png", YcPrintOutputFormat::ycPNG, 700);
  return readBytes(folder / "plan.png");
}

void addTitleAndLegend(YcGantt& chart) {
  title(chart).SetType(ycBBXTText);
  title(chart).SetText(0, "Workshop");
  logo(chart).SetType(ycBBXTGraphics);
  // From here on legend() finds a box, so the two calls below must stay after this line.
  chart.BorderArea().BorderBox(ycBBXPBottomBottomLeft).SetType(ycBBXTLegend);
  legend(chart).SetLegendTitle("Key");
  legend(chart).SetLegendTitleVisible(true);
}

// Drawing by export is essential here: in the window's picture a changed box would make no
// difference.
const Stage kOnPaper{.shape = addTitleAndLegend, .draw = exported};

TEST(BorderBox, PropertiesShowInTheExportAndAreSaved) {
  const ScratchFolder folder;
  // The picture has to exist before the rows run, and the folder has to last until they are done.
  writeBytes(folder / "logo.png", smallPlan().RenderPng());
  const TextFont large{.Name = "Courier New", .Size = 18, .Bold = true, .Underline = true};
  // The limit on columns only matters when the legend is arranged by columns, so its row applies
  // this first.
  const auto byColumns = [](YcGantt& chart) {
    legend(chart).SetLegendElementsArrangement(ycLEAFixedToColumns);
  };
  // The value 1000 for rows and top margin is accepted, and so is a bottom margin of 0. The
  // refusals further down try values just outside such limits.
  checkProperties(
      kOnPaper, {
                    PROPERTY(title, Type, ycBBXTNothing, kShows),
                    PROPERTY(title, Alignment, YcBorderBoxAlignment::ycBBXALeft, kShows),
                    PROPERTY(logo, GraphicsFileName, folder / "logo.png", kShows),
                    PROPERTY(legend, LegendTitle, "Bars, \"all\"", kShows),
                    PROPERTY(legend, LegendTitleVisible, false, kShows),
                    PROPERTY(legend, LegendTitleFont, large, kShows),
                    PROPERTY(legend, LegendFont, large, kShows),
                    PROPERTY(legend, LegendElementsArrangement, ycLEAFixedToColumns, kShows),
                    PROPERTY(legend, LegendElementsMaximumRowCount, 1000, kShows),
                    PROPERTY(legend, LegendElementsMaximumColumnCount, 2, kShows).after(byColumns),
                    PROPERTY(legend, LegendElementsTopMargin, 1000, kShows),
                    PROPERTY(legend, LegendElementsBottomMargin, 0, kShows),
                });
}

TEST(BorderBox, LinesHaveTheirOwnTextsAndFonts) {
  YcGantt chart = chartOn(kOnPaper);
  const std::string window = chart.RenderPng();
  const std::string oneLine = exported(chart);
  title(chart).SetText(6, " Spring; \"2027\" ");
  const std::string twoLines = exported(chart);
  title(chart).SetTextFont(6, {.Size = 20, .Italic = true, .Strikeout = true});
  EXPECT_TRUE(twoLines != oneLine);
  EXPECT_TRUE(exported(chart) != twoLines);
  // The title has changed twice by now, yet the window must look as it did before.
  EXPECT_TRUE(areSame(chart.RenderPng(), window));

  YcGantt second(chart.ConfigurationStorage());
  EXPECT_EQ(title(second).Text(6), " Spring; \"2027\" ");
  EXPECT_EQ(title(second).TextFont(6), (TextFont{.Size = 20, .Italic = true, .Strikeout = true}));
  EXPECT_EQ(title(second).TextFont(0), TextFont());
}

TEST(BorderBox, FramesOnPaperHaveTheColourOfTheChartsBorder) {
  YcGantt chart =
      smallPlan(testLookWith("[RylixSettings]\nBarChartBorder=YC_NONE,1,RGB(255,0,255)"));
  chart.HistogramCollection().Active().SetVisible(true);
  addTitleAndLegend(chart);
  const YcBorderBox page = chart.BorderArea().BorderBox(ycBBXPBottomBottomRight);
  page.SetType(ycBBXTText);
  page.SetText(0, "Page 1");
  const Png sheet(exported(chart));
  const YcRect whole{0, 0, sheet.width(), sheet.height()};
  const std::optional<YcRect> frames = sheet.boxOf(0xFF00FF, whole);
  ASSERT_TRUE(frames);
  EXPECT_LT(frames->Top, 3) << "of the title";
  EXPECT_GT(frames->Bottom, whole.Bottom - 3) << "of the legend";
  // The strip leaves out 3 pixels at either side and the lowest 5, so the outer frame cannot be
  // found in it. On a sheet 500 high it covers 490 to 495, where only a line between the two lower
  // boxes can have the color.
  EXPECT_TRUE(sheet.boxOf(0xFF00FF, {3, whole.Bottom - 10, whole.Right - 3, whole.Bottom - 5}))
      << "between the legend and its neighbour";
}

// The constants are the configured colors in hexadecimal: RGB(20,22,28) is 0x14161C and
// RGB(232,236,242) is 0xE8ECF2. Title and legend must take both from the chart rather than use
// dark text on white.
TEST(BorderBox, TitleAndLegendOfADarkChartAreDark) {
  constexpr uint32_t kGround = 0x14161C, kInk = 0xE8ECF2;
  YcGantt chart =
      smallPlan(testLookWith("[Table_1_Highlight_2]\nPatternBackground=RGB(20,22,28)\n"
                             "[Table_1_Format_2]\nAllForegroundColor=RGB(232,236,242)"));
  addTitleAndLegend(chart);
  title(chart).SetTextFont(0, {.Size = 40, .Bold = true});
  legend(chart).SetLegendTitleFont({.Size = 40, .Bold = true});
  const Png sheet(exported(chart));
  const int width = sheet.width(), height = sheet.height();
  // The title is looked for in the top 40 pixels and the legend in the bottom 60. The ground is
  // read 5 pixels in from the corner, clear of the frame.
  for (const YcRect& row : {YcRect{0, 0, width, 40}, {0, height - 60, width, height}}) {
    EXPECT_EQ(sheet.rgbAt(5, row.Top + 5), kGround) << row.Top;
    EXPECT_TRUE(sheet.boxOf(kInk, row)) << "texts in the row at " << row.Top;
  }
}

// The color of the finished part is not written down here but read from the drawn bar, and the
// legend must then contain the same color.
TEST(BorderBox, LegendShowsProgressOnABar) {
  constexpr uint32_t kTask = 0xB5D2F4;
  YcGantt chart;
  chart.InsertNodeRecord({"1", "Walls", march(1), march(21), 15, 50});
  chart.EndLoading();
  chart.BorderArea().BorderBox(ycBBXPBottomBottomLeft).SetType(ycBBXTLegend);
  const Png sheet(exported(chart));
  const YcRect key{0, sheet.height() - 30, sheet.width(), sheet.height()};
  // The search stops above the legend's strip, because the legend contains the bar's color as well
  // and would stretch the box found.
  const std::optional<YcRect> rest = sheet.boxOf(kTask, {0, 0, key.Right, key.Top});
  ASSERT_TRUE(rest);
  // Progress fills a bar from the left, so the finished part ends where the rest begins. If the
  // rest starts at 200 and spans 40 to 60 in height, the pixel read is at 195, 50.
  const uint32_t done = sheet.rgbAt(rest->Left - 5, (rest->Top + rest->Bottom) / 2);
  // Without this check a bar drawn without progress would pass, as its plain color is in the
  // legend anyway.
  EXPECT_NE(done, kTask);
  EXPECT_TRUE(sheet.boxOf(done, key));
}

TEST(BorderBox, LegendShowsEachTeamInItsColorAlsoAPaleOne) {
  // The pale green is 0x80208040 laid over white with an alpha of 128 out of 255. For red that is
  // (32 * 128 + 255 * 127) / 255, about 143 or 0x8F; green and blue give 0xBF and 0x9F likewise.
  constexpr uint32_t kOrange = 0xE8A87C, kPaleGreen = 0x8FBF9F;  // over white
  YcGantt chart(testLook());
  const YcMap teams = chart.MapCollection().Add("Teams");
  for (const auto& [team, color] :
       {std::pair("Masons", 0xFF000000 | kOrange), std::pair("Joiners", 0x80208040u)}) {
    const YcMapEntry entry = teams.CreateEntry();
    entry.SetDataFieldValue(team);
    entry.SetColor(color);
    chart.InsertNodeRecord({team, "Task", march(1), march(12), {}, 0, {}, team});
  }
  const YcLayer task = chart.LayerCollection().LayerByName("Task");
  task.SetBackgroundColorDataFieldIndex(kTeam);
  task.SetBackgroundColorMapName("Teams");
  chart.EndLoading();
  chart.BorderArea().BorderBox(ycBBXPBottomBottomLeft).SetType(ycBBXTLegend);
  const Png sheet(exported(chart));
  const YcRect key{0, sheet.height() - 30, sheet.width(), sheet.height()};
  const auto masons = sheet.boxOf(kOrange, key), joiners = sheet.boxOf(kPaleGreen, key);
  ASSERT_TRUE(masons && joiners);
  // Equal widths, give or take a pixel, show that the pale sample is drawn as fully as the opaque
  // one.
  EXPECT_NEAR(masons->Width(), joiners->Width(), 1);
}

// Giving a second box the legend takes it from the first, whose type falls back to ycBBXTNothing.
// Positions 0 and 10 yield an empty handle instead of an exception.
TEST(BorderBox, OnlyOneShowsTheLegend) {
  YcGantt chart(testLook());
  EXPECT_FALSE(legend(chart));
  EXPECT_FALSE(chart.BorderArea().BorderBox(YcBorderBoxPosition{0}));
  EXPECT_FALSE(chart.BorderArea().BorderBox(YcBorderBoxPosition{10}));
  title(chart).SetType(ycBBXTLegend);
  logo(chart).SetType(ycBBXTLegend);
  EXPECT_TRUE(legend(chart) == logo(chart));
  EXPECT_FALSE(legend(chart) == title(chart));
  EXPECT_EQ(title(chart).Type(), ycBBXTNothing);

  const YcBorderBox orphan = logo(chart);
  // Assigning a new chart ends the old one, so the box kept from it must throw rather than read
  // what is gone.
  chart = YcGantt();
  EXPECT_THROW(orphan.Text(0), YcObjectDisposedException);
}

// Three causes need three messages: a file of an unknown kind, a missing file, and a PNG that
// breaks off. The order of the errors follows the order of the names in the loop.
TEST(BorderBox, TellsWhyItShowsNoPicture) {
  const ScratchFolder folder;
  writeBytes(folder / "logo.svg", "<svg/>");
  YcGantt chart = smallPlan();
  chart.ExportToFile(folder / "cut.png", YcPrintOutputFormat::ycPNG);
  // Half of a real export keeps the beginning of a PNG, so the file is recognised as a picture and
  // fails only while being read.
  std::filesystem::resize_file(folder / "cut.png",
                               std::filesystem::file_size(folder / "cut.png") / 2);
  std::vector<std::string> errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors.push_back(error.Text); });
  logo(chart).SetType(ycBBXTGraphics);
  for (const char* const name : {"logo.svg", "none.png", "cut.png"}) {
    logo(chart).SetGraphicsFileName(folder / name);
    exported(chart);
  }
  ASSERT_EQ(errors.size(), 3u) << "each once, though the chart is laid out twice";
  EXPECT_TRUE(errors[0].ends_with("logo.svg\" holds no picture of a known kind!")) << errors[0];
  EXPECT_TRUE(errors[1].ends_with("none.png\" not found!")) << errors[1];
  EXPECT_TRUE(errors[2].ends_with("cut.png\" is damaged!")) << errors[2];
}

TEST(BorderBox, RefusesWhatDoesNotFit) {
  using Range = YcOutOfRangeException;
  // The parentheses around the font with size 0 keep its comma from splitting the macro's
  // arguments, which braces alone do not do. The comma in "A,B" is inside a string and needs none.
  checkRefusals(
      kOnPaper,
      {
          REFUSED(legend, LegendElementsArrangement, YcLegendElementsArrangement{3}, Range),
          REFUSED(legend, LegendElementsMaximumRowCount, 0, Range),
          REFUSED(legend, LegendElementsMaximumColumnCount, 1001, Range),
          REFUSED(legend, LegendElementsTopMargin, -1, Range),
          REFUSED(legend, LegendFont, (TextFont{"Courier", 0}), Range),
          REFUSED(legend, LegendFont, TextFont{"A,B"}, YcIllegalCharsFoundException),
          refusalRow<YcIndexOutOfRangeException>(
              "line 7", [](YcGantt& chart) { title(chart).SetText(7, "x"); }),
      });
}

TEST(InfoWindow, SettingsAreCheckedAndSaved) {
  YcGantt chart(testLook());
  EXPECT_EQ(info(chart).ReferenceDate(), kNoDate);
  // Each format starts with a value other than the one its row sets, so every format row is a real
  // change.
  const auto withFormats = [](YcGantt& chart) {
    info(chart).SetOutputFormatForStartDate("DD");
    info(chart).SetOutputFormatForEndDate("MM");
    info(chart).SetOutputFormatForCenterDate("YY");
    info(chart).SetOutputFormatForDuration("hh");
  };
  // Visible is negated so that its row is a change whatever the default. The 61 seconds give the
  // reference date a minute and a second that saving must not drop.
  checkProperties(
      {.shape = withFormats},
      {
          PROPERTY(info, Visible, !info(chart).Visible(), kInvisible),
          PROPERTY(info, OutputFormatForStartDate, "DD.MM.", kInvisible),
          PROPERTY(info, OutputFormatForEndDate, "DD.MM.", kInvisible),
          PROPERTY(info, OutputFormatForCenterDate, "DD.MM.", kInvisible),
          PROPERTY(info, OutputFormatForDuration, "hh:mm", kInvisible),
          PROPERTY(info, ReferenceDate, march(5000) + std::chrono::seconds(61), kInvisible),
          PROPERTY(info, UseReferenceDate, true, kInvisible),
      });
  // The date made with 100'000 is refused although the one made with 5000 above is accepted, so
  // the limit lies between them.
  checkRefusals({}, {REFUSED(info, OutputFormatForStartDate, "", YcNoValidDateFormatException),
                     REFUSED(info, ReferenceDate, march(100'000), YcOutOfRangeException)});
}

}  // namespace
}  // namespace gantt
